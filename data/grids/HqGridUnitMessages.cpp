// What reaches a quote grid through its page: keys, mouse, timers, commands, and functions of the shell by number.

#include "data/controls/HoverTipList.h"
#include "data/grids/ChoiceDialogs.h"
#include "data/grids/GridMenus.h"
#include "data/grids/GridTabs.h"
#include "data/grids/HqGridUnit.h"
#include "data/pages/PageServices.h"
#include "data/pages/CodeMarks.h"
#include "data/pages/UnitTypes.h"
#include "data/pages/UnitView.h"
#include "data/pages/ViewList.h"
#include "data/quote/RefreshQueue.h"
#include "data/store/BlockCategories.h"
#include "data/store/DsMarkets.h"
#include "data/store/Marks.h"
#include "data/store/RefreshChecks.h"
#include "data/store/ShellServices.h"
#include "data/store/UserBlocks.h"
#include "data/store/UserSettings.h"
#include "platform/base/Text.h"

namespace
{

constexpr GridSort byRise { ChangeColumn, true };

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
    case WM_LBUTTONDOWN:
        if (!m_isEmbedded)
            Host->SetFocus(); // the keys are the grid's again after a click into tabs or bars
        m_grid.OnLButtonDown(PointOf(lParam));
        return 1;
    case WM_LBUTTONUP: m_grid.OnLButtonUp(PointOf(lParam)); return 1;
    case WM_RBUTTONUP: m_grid.OnRButtonUp(PointOf(lParam)); return 1;
    case WM_LBUTTONDBLCLK: m_grid.OnLButtonDblClk(PointOf(lParam)); return 1;
    case WM_MOUSEMOVE:
        if (g_hoverTips && Host)
            g_hoverTips->TrackMouse(PointOf(lParam), Host);
        m_grid.OnMouseMove(PointOf(lParam));
        return 1;
    case WM_VRLN_HSCROLL:
    case WM_VRLN_VSCROLL: m_grid.OnScroll(message == WM_VRLN_HSCROLL, static_cast<int>(wParam)); return 1;
    case WM_GRID_RELOAD: SwitchCategory({}, &m_grid.GetSort()); return 1;
    case WM_GRID_COLUMNS_RESET:
    case WM_UNIT_REPAINTALL: Refresh(); return 1;
    case WM_GRID_SHOWCATEGORY: OnShowCategory(wParam); return 1;
    case WM_PAGE_FUNCTION: OnFunction(static_cast<int>(wParam)); return 1;
    case WM_REFRESH_VIEWS:
        if (IsUserBlockCategory(m_grid.GetCategory(), m_grid.GetBlock()))
            SwitchCategory(GetCategory(), &m_grid.GetSort());
        return 1;
    case WM_QUOTES_REFRESHED:
    case WM_STATISTICS_REFRESHED:
        if (message == WM_STATISTICS_REFRESHED && m_grid.GetKind() == FlowManyDaysKind)
            UpdateMultiDayStats();
        if (m_grid.GetSort().IsOn() && !m_grid.IsSortedByHost())
            m_grid.SortRows();
        m_grid.RepaintChanged();
        return 1;
    case WM_UNIT_GETCODE: return GetCurrentStock();
    case WM_QUOTE_REPLY: DecodeReply(static_cast<int>(lParam)); return 1; // asked for by this unit
    case WM_PAGE_RELOAD: // another table of instruments: tabs, blocks and rows may be others
        FillGroupRow();
        LoadGridTabs();
        FillCategoryRow();
        SwitchCategory(GetCategory(), &m_grid.GetSort());
        LayOut();
        SelectTab();
        return 1;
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
    const bool withControl = IsKeyDown(VK_CONTROL);
    if (key == VK_RETURN)
        OpenCurrent(true);
    else if (key == VK_DELETE)
        OnCommand(32798);
    else if (withControl && (key == 'Z' || key == VK_F11))
        OnCommand(IsKeyDown(VK_SHIFT) ? 32797 : 32795);
    else if (withControl && key == 'R')
        OnCommand(559);
}

void CHqGridUnit::OnTimer(std::uintptr_t timer)
{
    switch (timer) {
    case GridRefreshTimer:
    case UnitTimer5s: m_grid.RequestQuotes(); break;
    case GridPageTimer:
        if (m_isAutoPageOn)
            m_grid.AutoPage();
        break;
    case GridRepaintTimer: m_grid.RepaintChanged(); break;
    case UnitTimer1500ms: m_grid.FadeOn(); break;
    case GridPairsTimer: m_grid.QueueRelatedHkRefresh(); break;
    case GridStatisticsTimer: m_grid.QueueMarketRefresh(true); break;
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
    } else if (number == FirstSortFunction) {
        SortBy(CodeColumn, true);
    } else {
        for (const SortFunction& sort : GetSortFunctions()) {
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

void CHqGridUnit::ToggleAutoPage()
{
    const std::string question = text::Format("您确认自动换页吗?(换页间隔:%d秒)", g_settings.autoPageSeconds);
    if (!m_isAutoPageOn && !m_isEmbedded && ShowMessageBox(Host->m_hWnd, question, MB_OKCANCEL | MB_ICONQUESTION) != IDOK)
        return;
    m_isAutoPageOn = !m_isAutoPageOn;
}

// ---- Commands

bool CHqGridUnit::OnCommand(int command)
{
    if (const auto choice = GetCategoryOfCommand(command)) {
        m_grid.ResetPosition();
        SwitchCategory(*choice);
        return true;
    }
    if (command >= FirstSortCommand && command < FirstSortCommand + 26) {
        OnFunction(FirstSortFunction + command - FirstSortCommand);
        return true;
    }
    if (command >= 7090 && command <= 7095) {
        ShowColumnSet(command);
        return true;
    }
    if (command >= FirstColumnCommand && command <= RestoreWidths) {
        m_grid.OnColumnCommand(command);
        return true;
    }
    if (command >= FirstStatistics && command <= LastStatistics) {
        constexpr int oldestQuotes = 120; // seconds
        m_grid.ToggleStatistics(command - FirstStatistics);
        if (m_grid.HasStatisticsRow(command - FirstStatistics))
            QueueAllQuotesRequestIfDue(oldestQuotes, Host->m_hWnd, UnitId);
        return true;
    }
    return OnMarkCommand(command) || OnRowCommand(command);
}

bool CHqGridUnit::OnRowCommand(int command)
{
    const int stock = m_grid.GetCurrentStock();
    switch (command) {
    case 115: ToggleAutoPage(); return true;
    case 559:
        if (stock >= 0)
            SendToFrame(WM_SHOW_OWNER_BLOCKS, static_cast<WPARAM>(stock));
        return true;
    case 6001: m_grid.OnKeyDown(VK_PRIOR); return true;
    case 6002: m_grid.OnKeyDown(VK_NEXT); return true;
    case 32792:
    case 32793: OpenCurrent(false); return true;
    case 32794:
        for (const int each : m_grid.GetChosenStocks())
            SendCodeToQj(each);
        return true;
    case 32795: AddToBlock(); return true;
    case 32796: m_grid.AddMarkedToFavorites(); return true;
    case 32797:
        m_grid.ShowWhichBlocks(stock);
        return true;
    case 32798:
        if (m_grid.DeleteFromBlock())
            SwitchCategory(GetCategory(), &m_grid.GetSort());
        return true;
    case 33092: m_grid.ShowFinanceColumns(); return true;
    case 33233:
        if (!CheckTerminalMode())
            m_grid.Export();
        return true;
    case StatisticsSettings: {
        CStatParamDlg dialog(Host);
        dialog.m_weight = g_settings.statisticsWeight;
        if (dialog.DoModal() == IDOK) {
            g_settings.statisticsWeight = dialog.m_weight;
            m_grid.Redraw();
        }
        return true;
    }
    default: return false;
    }
}

// One instrument has a dialog of its own; several go into a block out of a list.
void CHqGridUnit::AddToBlock()
{
    const IndexList stocks = m_grid.GetChosenStocks();
    if (stocks.size() <= 1) {
        OpenAddToBlockDlgFor(m_grid.GetCurrentStock());
        return;
    }
    CChooseOneDlg dialog(Host);
    dialog.m_prompt = text::Format("将选中的%d个品种加入到板块:", static_cast<int>(stocks.size()));
    dialog.AddItem("自选股");
    for (const UserBlock& block : g_userBlocks)
        dialog.AddItem(block.name);
    if (dialog.DoModal() != IDOK)
        return;
    AddCodesToBlock(stocks, dialog.m_choice == 0 ? FavoritesBlock - FirstOwnBlock : dialog.m_choice - 1, false, false);
    m_grid.ClearMarks();
}

bool CHqGridUnit::OnMarkCommand(int command)
{
    if (command < NoMark || command > LastMark)
        return false;
    const int stock = m_grid.GetCurrentStock();
    CodeRecord* code = stock >= 0 ? g_stockTable->GetCodeRecord(stock) : nullptr;
    if (code && ChangeCodeMark(Host, code, command - NoMark))
        m_grid.RepaintChanged();
    return true;
}

// ---- Menus

// Commands of the grid itself, of its page, and of the program.
bool CHqGridUnit::HasTarget(int command) const
{
    if (Host->FindEntry(MessageEntry::Command, 0, command))
        return true;
    CWnd* frame = CWnd::FromHandle(g_hMainWnd);
    CCmdUI state;
    return frame && (frame->FindEntry(MessageEntry::Command, 0, command) || frame->OnCmdMsg(command, 0, &state));
}

void CHqGridUnit::RunMenu(CMenu menu, CPoint at)
{
    Host->ClientToScreen(&at);
    menu.UpdateItems(Host);
    const int command = menu.TrackPopupMenu(TPM_RETURNCMD | TPM_RIGHTBUTTON, at.x, at.y, Host);
    if (command && !OnCommand(command))
        PostFrameCommand(command);
}

void CHqGridUnit::ShowRowMenu(CPoint at)
{
    RunMenu(BuildRowMenu(m_grid.GetCurrentStock(), m_rowMode == 0, [this](int command) { return HasTarget(command); }), at);
}
