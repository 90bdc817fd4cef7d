// What reaches a quote grid through its page: keys, mouse, timers, commands, and functions of the shell by number.

#include "data/controls/HoverTipList.h"
#include "data/grids/GridTabs.h"
#include "data/grids/HqGridUnit.h"
#include "data/pages/PageServices.h"
#include "data/pages/UnitTypes.h"
#include "data/pages/ViewList.h"
#include "data/quote/QuoteProtocol.h"
#include "data/store/BlockCategories.h"
#include "data/store/DsMarkets.h"
#include "data/store/ShellServices.h"
#include "data/store/UserBlocks.h"
#include "data/store/UserSettings.h"
#include "platform/base/Clock.h"

namespace
{

constexpr GridSort byRise { ChangeColumn, true };

// Functions that sort what shows.
struct SortFunction
{
    int number;
    int column;
    bool descending;
};
constexpr SortFunction sortFunctions[] = {
    { 202, 15, true }, { 203, 14, true }, { 204, 14, false }, { 205, 9, true }, { 206, 10, true }, { 207, 35, true }, { 208, 18, true }, { 209, 6, true },
    { 210, 11, true }, { 211, 17, false }, { 212, 36, true }, { 213, 67, true }, { 214, 59, true }, { 215, 83, true }, { 216, 81, true }, { 217, 38, true },
    { 218, 37, true }, { 219, 39, true }, { 220, 52, true }, { 221, 84, true }, { 222, 47, true }, { 223, 48, true }, { 224, 49, true }, { 225, 85, true }, { 226, 110, true },
};
constexpr int naturalOrderFunction = 201;
constexpr int firstSortCommand = 31977; // of naturalOrderFunction

// Rankings of a whole category by the day's rise.
int RankedCategory(int function)
{
    switch (function) {
    case 69: return CategorySmallBoard;
    case 611: return CategoryWarrants;
    case 612: return CategoryGrowthBoard;
    case 615: return CategoryBlockIndexes;
    default: return function >= 61 && function <= 68 ? function - 61 : -1;
    }
}

CPoint PointOf(LPARAM lParam) { return { static_cast<short>(LOWORD(lParam)), static_cast<short>(HIWORD(lParam)) }; }

} // namespace

int CHqGridUnit::ProcessMsg(std::uint32_t message, WPARAM wParam, LPARAM lParam)
{
    switch (message) {
    case WM_UNIT_PLACE: {
        if (!m_isCreated && Host && Style >= HQGRID_ALL) {
            Create(true, Host, Style - HQGRID_ALL);
            SwitchCategory(m_tabChoices.size() == 1 ? m_tabChoices.front() : CategoryChoice { CategoryAShares, -1 });
        }
        const CPoint at(LOWORD(wParam), HIWORD(wParam));
        SetRect({ at.x, at.y, at.x + LOWORD(lParam), at.y + HIWORD(lParam) });
        return 1;
    }
    case WM_PAINT: {
        if (CDC* dc = reinterpret_cast<CDC*>(wParam)) {
            m_grid.Paint(dc);
        } else if (Host) {
            CClientDC own(Host);
            m_grid.Paint(&own);
        }
        return 1;
    }
    case WM_COMMAND: return OnCommand(static_cast<int>(wParam));
    case WM_TIMER: OnTimer(wParam); return 1;
    case WM_KEYDOWN: OnKeyDown(static_cast<int>(wParam)); return 1;
    case WM_LBUTTONDOWN: m_grid.OnLButtonDown(PointOf(lParam)); return 1;
    case WM_LBUTTONUP: m_grid.OnLButtonUp(PointOf(lParam)); return 1;
    case WM_LBUTTONDBLCLK: m_grid.OnLButtonDblClk(PointOf(lParam)); return 1;
    case WM_MOUSEMOVE:
        if (g_hoverTips && Host)
            g_hoverTips->TrackMouse(PointOf(lParam), Host);
        m_grid.OnMouseMove(PointOf(lParam));
        return 1;
    case WM_VRLN_HSCROLL: m_grid.SetFirstColumn(static_cast<int>(wParam)); return 1;
    case WM_VRLN_VSCROLL: m_grid.SetFirstRow(static_cast<int>(wParam)); return 1;
    case WM_GRID_RELOAD: SwitchCategory({}, &m_grid.GetSort()); return 1;
    case WM_GRID_COLUMNS_RESET:
    case WM_UNIT_REPAINTALL: Refresh(); return 1;
    case WM_GRID_SHOWCATEGORY: OnShowCategory(wParam); return 1;
    case WM_PAGE_FUNCTION: OnFunction(static_cast<int>(wParam)); return 1;
    case WM_REFRESH_VIEWS:
        if (IsUserBlockCategory(m_grid.GetCategory(), m_grid.GetBlock()))
            SwitchCategory(GetCategory(), &m_grid.GetSort());
        return 1;
    case WM_GRID_QUOTES_HERE:
    case WM_GRID_QUOTES_SORT:
    case WM_GRID_STATISTICS_HERE:
        if (m_grid.GetSort().IsOn() && !m_grid.IsSortedByHost())
            m_grid.SortRows();
        m_grid.RepaintChanged();
        return 1;
    case WM_UNIT_GETCODE: return m_grid.GetCurrentStock();
    case WM_QUOTE_REPLY: m_grid.DecodeQuotes(static_cast<int>(lParam)); return 1; // asked for by this unit
    case WM_GRID_SYNCTABS: SelectTab(); return 1;
    case WM_GRID_RESETTABS:
        LoadGridTabs();
        FillCategoryRow();
        LayOut();
        SelectTab();
        return 1;
    case WM_FORWARD_TO_GRID: GoToCategoryOf(static_cast<int>(wParam)); return 1;
    case WM_GRID_OPENBLOCK: OnOpenBlock(static_cast<int>(wParam), static_cast<int>(lParam)); return 1;
    case WM_GRID_BLOCKCMD:
        if (m_rowMode == 0)
            SwitchCategory({ static_cast<int>(lParam), static_cast<int>(wParam) });
        return 1;
    default: return 0;
    }
}

void CHqGridUnit::OnKeyDown(int key)
{
    if (g_hoverTips)
        g_hoverTips->HideTip();
    m_grid.OnKeyDown(key);
    if (key == VK_RETURN)
        OpenCurrent(true);
}

void CHqGridUnit::OnTimer(std::uintptr_t timer)
{
    switch (timer) {
    case GridRefreshTimer: m_grid.RequestQuotes(); break;
    case GridPageTimer:
        if (m_isAutoPageOn)
            m_grid.AutoPage();
        break;
    case GridRepaintTimer: m_grid.RepaintChanged(); break;
    case GridPairsTimer: QueueRefresh(m_grid.GetRows()); break;
    case GridSignalTimer: SwitchCategory(GetCategory(), &m_grid.GetSort()); break;
    case GridFadeTimer:
        m_isFading = false;
        m_grid.FadeOn();
        if (!m_isFading)
            Host->KillTimer(GridFadeTimer);
        break;
    default: break;
    }
}

// ---- Functions by number

void CHqGridUnit::SortBy(int column, bool descending)
{
    const GridSort sort { column, descending };
    if (column == CodeColumn || m_grid.HasColumn(column)) {
        m_grid.ResetPosition();
        SwitchCategory(GetCategory(), &sort);
    }
}

void CHqGridUnit::OnFunction(int number)
{
    constexpr int lastCategory = 19;
    constexpr int otherExchange = 613;
    if (number >= 1 && number <= lastCategory) {
        m_grid.ResetPosition();
        SwitchCategory({ number - 1, -1 });
    } else if (number == otherExchange) {
        m_grid.ResetPosition();
        SwitchCategory({ m_grid.GetCategory() == CategoryShAShares ? CategorySzAShares : CategoryShAShares, -1 }, &byRise);
    } else if (const int ranked = RankedCategory(number); ranked >= 0) {
        m_grid.ResetPosition();
        SwitchCategory({ ranked, -1 }, &byRise);
    } else if (number == naturalOrderFunction) {
        SortBy(CodeColumn, true);
    } else {
        for (const SortFunction& sort : sortFunctions) {
            if (sort.number == number)
                SortBy(sort.column, sort.descending);
        }
    }
}

void CHqGridUnit::OnShowCategory(WPARAM what)
{
    const int kind = static_cast<int>(what >> 16);
    const int number = LOWORD(what);
    constexpr int blocks[] = { -1, BlockUser, BlockRegion, BlockIndustry, BlockConcept, BlockStyle, BlockIndex, BlockComposite };
    const CategoryChoice choice = kind == 0 ? CategoryChoice { number, -1 } : CategoryChoice { CategoryBlocks, blocks[std::min(kind, 7)] + number };
    m_grid.ResetPosition();
    SwitchCategory(choice);
}

void CHqGridUnit::OnOpenBlock(int block, int stock)
{
    m_grid.ResetPosition();
    SwitchCategory(block == -1 ? CategoryChoice { CategoryCondition, -1 } : block == -2 ? CategoryChoice { CategoryFavorites, -1 } : CategoryChoice { CategoryBlocks, block });
    if (stock >= 0)
        m_grid.SelectStock(stock);
}

void CHqGridUnit::GoToCategoryOf(int stock)
{
    if (m_grid.SelectStock(stock))
        return;
    const CategoryChoice choice = GetCategoryOfInstrument(stock);
    if (choice.category < 0)
        return;
    constexpr GridSort unsorted;
    SwitchCategory(choice, &unsorted);
    m_grid.SelectStock(stock);
}

void CHqGridUnit::ToggleAutoPage() { m_isAutoPageOn = !m_isAutoPageOn; }

// ---- Commands

bool CHqGridUnit::OnCommand(int command)
{
    if (const auto choice = GetCategoryOfCommand(command)) {
        m_grid.ResetPosition();
        SwitchCategory(*choice);
        return true;
    }
    if (command >= firstSortCommand && command < firstSortCommand + 26) {
        OnFunction(naturalOrderFunction + command - firstSortCommand);
        return true;
    }
    switch (command) {
    case 115: ToggleAutoPage(); return true;
    case 559:
        if (const int stock = m_grid.GetCurrentStock(); stock >= 0)
            SendToFrame(WM_SHOW_OWNER_BLOCKS, static_cast<WPARAM>(stock));
        return true;
    case 6001: m_grid.OnKeyDown(VK_PRIOR); return true;
    case 6002: m_grid.OnKeyDown(VK_NEXT); return true;
    case 32792:
    case 32793: OpenCurrent(false); return true;
    case 33092: m_grid.ShowFinanceColumns(); return true;
    default: return false;
    }
}
