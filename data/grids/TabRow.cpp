#include "data/grids/TabRow.h"

#include "data/grids/BlockMenus.h"
#include "data/grids/GridMenus.h"
#include "data/grids/GridMessages.h"
#include "data/grids/GridTabs.h"
#include "data/ids/GridCommands.h"
#include "data/quote/OemOptions.h"
#include "data/store/blocks/BlockCategories.h"
#include "data/store/LinkState.h"
#include "platform/base/Text.h"
#include "platform/ui/Theme.h"
#include "data/grids/GridTabSets.h"

#include <algorithm>

bool CTabRow::CreateIn(CWnd* host, int id, int style)
{
    SetNotify(host, host);
    SetStyle(style);
    SetClickHandler([this, host](CVrlnSwitchEx*, CWnd*, const CRect& item, unsigned, WPARAM, LPARAM menu) {
        OpenMenu(host, item, static_cast<int>(menu));
    });
    return Create("VRLN_SwitchEx", "", WS_CHILD | WS_VISIBLE, {}, host, id);
}

int CTabRow::Place(int left, int top, int room)
{
    MoveWindow({ left, top, left + room, top + Height }); // tabs are measured by the height of their bar
    const int width = std::min(RecalcLayout() + 1, room);
    MoveWindow({ left, top, left + width, top + Height });
    return width;
}

void CTabRow::Clear()
{
    DeleteAllItems();
    m_choices.clear();
}

void CTabRow::AddTab(std::string_view title, int command, int menu, COLORREF color)
{
    const int index = GetItemCount();
    InsertItem(index, title, WM_COMMAND, static_cast<WPARAM>(command), menu, command == CommandMenuTab ? ItemCallsHandler : PlainItem);
    SetItemTextColor(index, color);
    m_choices.push_back(GetCategoryOfCommand(command).value_or(CategoryChoice()));
}

void CTabRow::AddListedTabs(int tabSet)
{
    for (const GridTabRecord& tab : GetGridTabs()) {
        if (IsGridTabHidden(tab, tabSet))
            continue;
        const bool isWaiting = tab.kind == GridTabRecord::ExtendedMarket && !g_bDsConnected;
        const bool standsOut = tab.kind == GridTabRecord::Function || (tab.command == CommandFavorites && GetGridOptions().hasMarketMenu);
        const COLORREF color = isWaiting ? GetTheme().dimText : standsOut ? g_scheme[SchemeRise] : CLR_INVALID;
        const bool isOwnName = tab.category == CategoryBlockIndexes && !g_oemOptions.SpecIndexName.empty();
        AddTab(isOwnName ? std::string_view(g_oemOptions.SpecIndexName) : text::Field(tab.text), tab.command, tab.parameter, color);
    }
}

int CTabRow::FindTab(const CategoryChoice& choice) const
{
    const auto found = std::find(m_choices.begin(), m_choices.end(), choice);
    return found == m_choices.end() ? -1 : static_cast<int>(found - m_choices.begin());
}

int CTabRow::FindMenuTab(int menu) const
{
    for (int tab = 0; tab < GetItemCount(); ++tab) {
        if (GetItem(tab)->Has(ItemCallsHandler) && GetItem(tab)->lParam == menu)
            return tab;
    }
    return NoSelection;
}

bool CTabRow::SelectCategoryTab(const CategoryChoice& choice)
{
    int found = FindTab(choice);
    const int command = GetCommandOfCategory(choice);
    for (int tab = 0; found < 0 && tab < GetItemCount(); ++tab) {
        const SwitchItemRecord* item = GetItem(tab);
        if (item->Has(ItemCallsHandler) && item->lParam != CategoryMenu
            && BuildTabMenu(static_cast<int>(item->lParam)).GetMenuState(command, MF_BYCOMMAND) != ~0u)
            found = tab;
    }
    if (found >= 0)
        SetCurSel(found);
    return found >= 0;
}

void CTabRow::OpenMenu(CWnd* host, const CRect& item, int menu)
{
    if (menu <= 0) {
        ShowBlockPopupMenu(this, host, item, WM_COMMAND, 0, menu);
    } else {
        CPoint at = item.TopLeft();
        ClientToScreen(&at);
        BuildTabMenu(menu).TrackPopupMenu(TPM_BOTTOMALIGN | TPM_RIGHTBUTTON, at.x, at.y, host);
    }
    host->PostMessage(WM_GRID_SYNCTABS);
}
