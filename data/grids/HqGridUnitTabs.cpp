// The tabs below the grid.

#include "data/grids/GridTabs.h"
#include "data/grids/GridMenus.h"
#include "data/grids/HqGridUnit.h"
#include "data/pages/BlockMenus.h"
#include "data/store/BlockCategories.h"
#include "data/store/DsMarkets.h"
#include "data/store/LinkState.h"
#include "data/store/RefreshChecks.h"
#include "platform/base/Text.h"

#include <algorithm>

namespace
{

// A grid on a page of several units often shows one kind of list: its only tab, and what opens with it.
struct SingleRow
{
    const char* title;
    int category;
    int block;
    int menu; // 0: none
};
constexpr SingleRow singleRows[] = {
    { "Ａ股", 6, -1, 0 }, { "Ｂ股", 7, -1, 0 }, { "权证", 13, -1, 0 }, { "债券", 8, -1, 0 }, { "基金", 9, -1, 0 }, { "三板", 17, -1, 0 }, { "板块指数", 18, -1, 0 },
    { "自选", 15, -1, 0 }, { "地区", -1, BlockRegion, 16 }, { "行业", -1, BlockIndustry, -6 }, { "概念", -1, BlockConcept, -1 }, { "风格", -1, BlockStyle, -7 },
    { "指数", -1, BlockIndex, -8 }, { "组合", -1, BlockComposite, -2 }, { "自定", -1, BlockUser, -3 }, { "证监会行业", -1, BlockClass0, -5 }, { "持仓", 21, -1, 0 },
    { "沪Ａ", 0, -1, 0 }, { "深Ａ", 2, -1, 0 }, { "中小", 12, -1, 0 }, { "创业", 14, -1, 0 }, { "A+H对照", 19, -1, 0 }, { "港股关联权证", 22, -1, 0 },
    { "系统定义板块", -1, BlockExtended, -9 },
};
constexpr int firstGroupMode = 32; // then one for each group of extended markets

constexpr int categoryMenu = 3;

CMenu BuildTabMenu(const SwitchItemRecord& tab)
{
    return tab.lParam == categoryMenu ? BuildCategoryMenu() : BuildBlockMenu(static_cast<int>(tab.lParam), static_cast<int>(tab.wParam));
}

// Sets of columns, each with what it is sorted by.
struct ColumnSet
{
    const char* title;
    int command;
    int set;
    int sortColumn;
};
constexpr ColumnSet columnSets[] = {
    { "行情报价", 7090, 0, CodeColumn }, { "资金驱动力", 7091, 1, 256 }, { "资金搏弈", 7092, 2, 211 }, { "DDE排名", 7093, 3, 273 }, { "多空阵线", 7095, 4, 140 }, { "SUP统计", 7094, 5, 113 },
};

} // namespace

// Above the grid, where the host has order flow.
void CHqGridUnit::FillGroupRow()
{
    m_groups->DeleteAllItems();
    if (m_isEmbedded || !g_HostOptions.secondCodeSet)
        return;
    for (const ColumnSet& set : columnSets) {
        if (set.command != 7094 || g_HostOptions.secondCodeSetPush)
            m_groups->InsertItem(m_groups->GetItemCount(), set.title, WM_COMMAND, static_cast<WPARAM>(set.command));
    }
}

void CHqGridUnit::ShowColumnSet(int command)
{
    const auto set = std::find_if(std::begin(columnSets), std::end(columnSets), [command](const ColumnSet& one) { return one.command == command; });
    if (set == std::end(columnSets))
        return;
    const int kind = m_grid.GetKind();
    const bool hasFlow = kind == MixedKind || kind == SharesKind || kind >= FlowDayKind;
    m_grid.SetColumnSet(set->set);
    m_grid.ResetPosition();
    m_grid.SetModes(command == 7093, command == 7094, command == 7095);
    constexpr int firstOfStatistics = 3;
    if (set->set >= firstOfStatistics)
        m_grid.QueueMarketRefresh(false);
    const GridSort sort { set->sortColumn, true };
    SwitchCategory(set->set && !hasFlow ? CategoryChoice { CategoryAShares, -1 } : GetCategory(), &sort);
    SelectGroup();
}

void CHqGridUnit::SelectGroup()
{
    for (int i = 0; i < m_groups->GetItemCount(); ++i) {
        const int command = static_cast<int>(m_groups->GetItem(i)->wParam);
        const auto set = std::find_if(std::begin(columnSets), std::end(columnSets), [command](const ColumnSet& one) { return one.command == command; });
        if (set->set == m_grid.GetColumnSet())
            m_groups->SetCurSel(i);
    }
}

void CHqGridUnit::AddTab(std::string_view title, int command, int parameter, COLORREF color)
{
    const int index = m_categories->GetItemCount();
    const bool opensMenu = command == MenuTabCommand;
    m_categories->InsertItem(index, title, WM_COMMAND, static_cast<WPARAM>(command), parameter, opensMenu);
    m_categories->SetItemTextColor(index, color);
    const auto choice = GetCategoryOfCommand(command);
    m_tabChoices.push_back(choice ? *choice : CategoryChoice());
}

void CHqGridUnit::FillCategoryRow()
{
    m_categories->DeleteAllItems();
    m_tabChoices.clear();
    m_categories->SetClickHandler([this](CVrlnSwitchEx* bar, CWnd*, const CRect& item, unsigned message, WPARAM wParam, LPARAM lParam) {
        if (lParam == categoryMenu) {
            CPoint at = item.TopLeft();
            bar->ClientToScreen(&at);
            BuildCategoryMenu().TrackPopupMenu(TPM_BOTTOMALIGN | TPM_RIGHTBUTTON, at.x, at.y, Host);
        } else {
            ShowBlockPopupMenu(bar, Host, item, message, wParam, lParam);
        }
        Host->PostMessage(WM_GRID_SYNCTABS); // nothing may have been chosen
    });
    const int single = m_rowMode - 1;
    if (single >= 0 && single < static_cast<int>(std::size(singleRows))) {
        const SingleRow& row = singleRows[single];
        const CategoryChoice choice { row.category, row.block };
        AddTab(row.title, row.menu ? MenuTabCommand : GetCommandOfCategory(choice), row.menu);
        m_tabChoices.back() = choice;
        return;
    }
    if (const size_t group = static_cast<size_t>(m_rowMode - firstGroupMode); m_rowMode >= firstGroupMode && group < g_dsGroups.size()) {
        AddTab(g_dsGroups[group].name, MenuTabCommand, -10 - static_cast<int>(group));
        if (!g_dsGroups[group].slots.empty())
            m_tabChoices.back() = { CategoryExtended + std::max(0, FindDsMarket(g_dsGroups[group].slots.front().market)), -1 };
        return;
    }
    AddTab("分类", MenuTabCommand, categoryMenu);
    for (const GridTabRecord& tab : GetGridTabs()) {
        if (!IsLocalCommandHidden(tab.command))
            AddTab(text::Field(tab.text), tab.command, tab.parameter);
    }
}

// The tab of what shows; for a list out of a menu, the menu's tab.
void CHqGridUnit::SelectTab()
{
    if (!m_categories)
        return;
    const CategoryChoice shown = GetCategory();
    const auto found = std::find(m_tabChoices.begin(), m_tabChoices.end(), shown);
    if (found != m_tabChoices.end()) {
        m_categories->SetCurSel(static_cast<int>(found - m_tabChoices.begin()));
        return;
    }
    const int command = GetCommandOfCategory(shown);
    for (int i = 1; i < m_categories->GetItemCount(); ++i) {
        const SwitchItemRecord* item = m_categories->GetItem(i);
        if (item->isCustom && BuildTabMenu(*item).GetMenuState(command, MF_BYCOMMAND) != ~0u) {
            m_categories->SetCurSel(i);
            return;
        }
    }
    m_categories->SetCurSel(m_rowMode == 0 ? 0 : CVrlnSwitchEx::NoSelection);
}
