// What reaches a quote grid through its page: keys, mouse, timers, commands, and functions of the shell by number.

#include "data/bridge/QjSwap.h"
#include "data/controls/ColorScheme.h"
#include "data/controls/HoverTipList.h"
#include "data/formula/signals/SignalTable.h"
#include "data/frame/Links.h"
#include "data/ids/FrameCommands.h"
#include "data/ids/Functions.h"
#include "data/ids/GridCommands.h"
#include "data/ids/Messages.h"
#include "data/manage/AddToBlockDlg.h"
#include "data/manage/BatchOperateDlg.h"
#include "data/manage/ChoiceDialogs.h"
#include "data/grids/GridMenus.h"
#include "data/grids/GridTabs.h"
#include "data/grids/HqGridUnit.h"
#include "data/grids/TablePage.h"
#include "data/pages/PageServices.h"
#include "data/pages/CodeMarks.h"
#include "data/pages/unit/UnitTypes.h"
#include "data/pages/UnitView.h"
#include "data/pages/ViewList.h"
#include "data/quote/RefreshQueue.h"
#include "data/store/blocks/BlockCategories.h"
#include "data/store/table/DsMarkets.h"
#include "data/store/LinkState.h"
#include "data/store/blocks/Marks.h"
#include "data/store/RefreshChecks.h"
#include "data/store/ShellServices.h"
#include "data/store/blocks/UserBlocks.h"
#include "data/store/settings/UserSettings.h"
#include "modules/api/OutsideWindows.h"
#include "modules/api/TradeRecords.h"
#include "platform/base/Text.h"
#include "platform/base/Clock.h"
#include "data/grids/list/GlhqUnit.h"

namespace
{

constexpr GridSort byRise { ChangeColumn, true };

// Rankings of a whole category by the day's rise.
int RankedCategory(int function)
{
    switch (function) {
    case FunctionSmallBoardRanking: return CategorySmallBoard;
    case FunctionWarrantRanking: return CategoryWarrants;
    case FunctionGrowthBoardRanking: return CategoryGrowthBoard;
    case FunctionBlockIndexRanking: return CategoryBlockIndexes;
    default: return function >= FunctionFirstRiseRanking && function <= FunctionLastRiseRanking ? function - FunctionFirstRiseRanking : -1;
    }
}

CPoint PointOf(LPARAM lParam) { return { static_cast<short>(LOWORD(lParam)), static_cast<short>(HIWORD(lParam)) }; }

} // namespace

int CHqGridUnit::ProcessMsg(std::uint32_t message, WPARAM wParam, LPARAM lParam)
{
    if (!m_isCreated && Style >= HQGRID_ALL && Create(true, Host, Style - HQGRID_ALL))
        SwitchCategory(GetCategory());
    if (!m_isCreated)
        return 0;
    switch (message) {
    case WM_UNIT_PLACE: {
        const CPoint at(LOWORD(wParam), HIWORD(wParam));
        SetRect({ at.x, at.y, at.x + LOWORD(lParam), at.y + HIWORD(lParam) });
        return 1;
    }
    case WM_PAINT: {
        if (wParam == 1)
            m_grid.AskWithNextPaint();
        CClientDC page(Host);
        Paint(page);
        return 1;
    }
    case WM_TIMER:
        if (!m_isEmbedded || wParam <= GridRepaintTimer)
            OnTimer(wParam);
        return 1;
    case WM_COMMAND: return OnCommand(static_cast<int>(wParam));
    case WM_KEYDOWN: OnKeyDown(static_cast<int>(wParam)); return 1;
    case WM_CHAR: return OnChar(static_cast<int>(wParam));
    case WM_LBUTTONDOWN:
    case WM_LBUTTONUP:
    case WM_LBUTTONDBLCLK:
    case WM_RBUTTONUP:
    case WM_MOUSEMOVE: OnMouse(message, lParam); return 1;
    case WM_VRLN_HSCROLL:
    case WM_VRLN_VSCROLL:
        if (m_listGrid && lParam == 1 && UnitId != 1)
            return m_listGrid->ProcessMsg(message, wParam, lParam);
        OnScroll(message == WM_VRLN_HSCROLL, static_cast<int>(wParam));
        return 1;
    case WM_UNIT_SETCODE: ShowWarrantsOf(static_cast<int>(wParam)); return 1;
    case WM_UNIT_GETCODE: return GetCurrentStock();
    case WM_PAGE_FUNCTION: OnFunction(static_cast<int>(wParam)); return 1;
    default: break;
    }
    const int answer = OnRowsMessage(message, wParam, lParam);
    return answer ? answer : OnCategoryMessage(message, wParam, lParam);
}

void CHqGridUnit::OnMouse(std::uint32_t message, LPARAM lParam)
{
    const CPoint at = PointOf(lParam);
    if (message == WM_MOUSEMOVE)
        return m_grid.OnMouseMove(at);
    if (message == WM_LBUTTONUP)
        return m_grid.OnLButtonUp(at);
    if (OnListMouse(message, lParam))
        return;
    ProcessMsg(WM_UNIT_LEAVEROW, 0, 0); // the next command is for the grid again
    if (message == WM_RBUTTONUP)
        return m_grid.OnRButtonUp(at);
    if (message == WM_LBUTTONDBLCLK)
        return m_grid.OnLButtonDblClk(at);
    m_isAutoPageOn = m_isAutoPageOn && !m_grid.IsInRows(at); // the user wants to see this one
    if (!m_isEmbedded)
        Host->SetFocus(); // the keys are the grid's again after a click into tabs or bars
    m_grid.OnLButtonDown(at);
}

// Rows, columns or quotes have changed, in this grid or in the list beside it.
int CHqGridUnit::OnRowsMessage(std::uint32_t message, WPARAM wParam, LPARAM lParam)
{
    switch (message) {
    case WM_QUOTE_REPLY: DecodeReply(static_cast<int>(lParam)); return 1; // asked for by this unit
    case WM_FETCH_BROWSE_LIST: return wParam && m_grid.FetchRows(*reinterpret_cast<GridRowList*>(wParam), lParam != 0);
    case WM_QUOTES_REFRESHED:
    case WM_HEADERS_REFRESHED:
    case WM_STATISTICS_REFRESHED:
        if (message == WM_STATISTICS_REFRESHED && m_grid.GetKind() == FlowManyDaysKind)
            UpdateMultiDayStats();
        if (message == WM_QUOTES_REFRESHED && lParam && static_cast<int>(wParam) == UnitId)
            m_grid.OnPartRefreshed(static_cast<std::uint64_t>(lParam));
        if (m_grid.GetSort().IsOn() && !m_grid.IsSortedByHost())
            m_grid.SortRows();
        m_grid.RepaintChanged();
        return 1;
    case WM_GRID_RELOAD: SwitchCategory(GetCategory(), &m_grid.GetSort()); return 1;
    case WM_REFRESH_VIEWS:
        if (IsUserBlockCategory(m_grid.GetCategory(), m_grid.GetBlock()))
            SwitchCategory(GetCategory(), &m_grid.GetSort());
        else
            m_grid.Redraw(); // names have the colours of their blocks
        return 1;
    case WM_UNIT_INFONOTIFY:
        if (wParam == TradeDealsChanged && m_grid.GetCategory() == CategoryTradeCache) // other shares are held now
            SwitchCategory(GetCategory(), &m_grid.GetSort());
        return 1;
    case WM_PAGE_RELOAD: ReloadAll(); return 1;
    case WM_GRID_COLUMNS_RESET:
    case WM_UNIT_REPAINTALL: Refresh(); return 1;
    case WM_GRID_SHOWLIST: ShowListGrid(wParam == 1); return 1;
    case WM_UNIT_LEAVEROW:
    case WM_GRID_LISTREADY: return m_listGrid ? m_listGrid->ProcessMsg(message, wParam, lParam) : 0;
    case WM_GRID_REFRESHPANE:
        if (m_pane && wParam == 1)
            m_pane->Refresh(1, 0);
        return 1;
    case WM_GRID_PANENOTICE: OnPaneNotice(wParam, lParam); return 1;
    default: return 0;
    }
}

// Which category shows, chosen by a tab or elsewhere in the program.
int CHqGridUnit::OnCategoryMessage(std::uint32_t message, WPARAM wParam, LPARAM lParam)
{
    switch (message) {
    case WM_GRID_SHOWCATEGORY: OnShowCategory(wParam); return 1;
    case WM_GRID_OPENBLOCK: OnOpenBlock(static_cast<int>(wParam), static_cast<int>(lParam)); return 1;
    case WM_GRID_BLOCKCMD:
        if (m_rowMode == 0) {
            ReturnToGrid();
            m_grid.ResetPosition();
            SwitchCategory({ static_cast<int>(lParam), static_cast<int>(wParam) });
        }
        return 1;
    case WM_FORWARD_TO_GRID: GoToCategoryOf(static_cast<int>(wParam)); return 1;
    case WM_GRID_RETURN: return ReturnToGrid();
    case WM_GRID_DEFAULTTAB: OnDefaultTab(static_cast<int>(wParam)); return 1;
    case WM_GRID_TABITEM:
    case WM_GRID_TABPAGE: OnTabClick(message == WM_GRID_TABPAGE, static_cast<int>(wParam), static_cast<int>(lParam)); return 1;
    case WM_GRID_SYNCTABS: OnTabMenuClosed(); return 1;
    case WM_GRID_RESETTABS:
        FollowOwnBlock();
        LoadGridTabs();
        FillSwitchBar(m_rowMode);
        LayOut();
        SyncTabsToCategory();
        return 1;
    default: return 0;
    }
}

void CHqGridUnit::Paint(CDC& dc)
{
    CHoverTipList::PaintOver(Host, Rect);
    if (!ShowsGrid())
        dc.FillSolidRect(Rect, g_scheme[SchemeGridBackground]); // the page's module may be missing
    PaintCaption(dc);
    if (!ShowsGrid())
        return;
    m_grid.Paint(&dc);
    if (m_showsListGrid)
        m_listGrid->ProcessMsg(WM_PAINT, 0, 0);
}

void CHqGridUnit::OnScroll(bool isHorizontal, int position)
{
    constexpr int byBar = 2;
    constexpr std::uint64_t shortestPause = 30;
    if (GetTickCount() - m_lastScroll < shortestPause)
        return OnGridMoved(); // the bar goes back to what shows
    m_lastScroll = GetTickCount();
    if (m_pane && isHorizontal)
        m_pane->Scroll(byBar, position, 0);
    else if (!m_pane)
        m_grid.OnScroll(isHorizontal, position);
}

bool CHqGridUnit::OnChar(int character)
{
    switch (character) {
    case VK_TAB: return OnCommand(CommandNextColumns);
    case '-': return OnCommand(CommandAutoPage);
    case VK_SPACE:
        if (ShowsGrid())
            m_grid.ShowCornerMenu();
        return true;
    default: return false;
    }
}

void CHqGridUnit::OnKeyDown(int key)
{
    MoveByKey(key);
    const bool withControl = IsKeyDown(VK_CONTROL);
    if (key == VK_RETURN && ShowsGrid() && !m_grid.IsCurrentInSight())
        m_grid.GoOnFrom(m_grid.GetCurrentStock(), {}); // the user sees first which one he opens
    else if (key == VK_RETURN)
        OpenCurrent(true);
    else if (key == VK_DELETE)
        OnCommand(CommandRemoveFromShownBlock);
    else if (withControl && (key == 'Z' || key == VK_F11))
        OnCommand(IsKeyDown(VK_SHIFT) ? CommandRemoveFromBlocks : CommandAddToBlock);
    else if (withControl && key == 'R')
        OnCommand(CommandOwnerBlocks);
}

void CHqGridUnit::MoveByKey(int key)
{
    if (ShowsGrid())
        return m_grid.OnKeyDown(key);
    constexpr int moves[] = { VK_UP, VK_DOWN, VK_PRIOR, VK_NEXT, VK_HOME, VK_END };
    if (!m_pane || std::ranges::find(moves, key) == std::end(moves))
        return;
    m_pane->Activate(0); // the next keys go there by themselves
    if (CWnd* list = CWnd::GetFocus(); list && list != Host)
        list->SendMessage(WM_KEYDOWN, static_cast<WPARAM>(key));
}

void CHqGridUnit::OnTimer(std::uintptr_t timer)
{
    switch (timer) {
    case GridRefreshTimer:
        if (ShowsGrid() && !(m_isEmbedded && m_grid.IsStillQueued()))
            m_grid.RequestQuotes();
        break;
    case GridPageTimer:
        if (IsAutoPageOn() && m_grid.GetLastFirstRow() > 0 && !IsBelowMenuOrDialog(*Host))
            m_grid.OnKeyDown(VK_NEXT);
        break;
    case GridRepaintTimer:
        if (m_grid.HasLeftGoneStock())
            SwitchCategory(GetCategory(), &m_grid.GetSort());
        m_grid.RepaintChanged();
        if (m_isEmbedded && !m_grid.IsStillQueued())
            m_grid.AskAgainIfUnanswered();
        break;
    case GridConnectTimer: ConnectExtendedHost(); break;
    case ListGridTimer:
        if (m_showsListGrid)
            m_listGrid->ProcessMsg(WM_TIMER, timer, 0);
        break;
    case GridPairsTimer: m_grid.QueueRelatedHkRefresh(); break;
    case GridStatisticsTimer: m_grid.QueueMarketRefresh(true); break;
    case GridSignalTimer: {
        const bool isByFlow = m_grid.GetCategory() == CategoryFlowScreen || m_grid.GetCategory() == CategoryFlowTop;
        const int category = m_grid.GetCategory();
        const bool isBySignal =
            category == CategorySignal0 || category == CategorySignal1 || (category >= CategorySignal2 && category <= CategorySignal5);
        if (isByFlow || (isBySignal && g_signalTable.HasChangedSince(m_seenSignals)))
            SwitchCategory(GetCategory(), &m_grid.GetSort());
        break;
    }
    case GridPaneTimer:
        if (m_pane && m_pane == m_scriptPane)
            m_scriptPane->Tick(0);
        break;
    case GridListTimer:
        UpdateListGrid();
        if (ShowsGrid())
            m_grid.AskAgainIfRefused();
        break;
    case GridFadeTimer:
        m_isFading = false;
        m_grid.FadeOn();
        if (!m_isFading)
            GetClock().KillTimer(GridFadeTimer);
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

// From the page of an outside module, or from tabs of another market.
bool CHqGridUnit::ReturnToGrid()
{
    const bool usesSets = GetGridOptions().usesTabSets && !m_isEmbedded;
    if (ShowsGrid() && (!usesSets || (m_tabSet <= ShareTabs && m_item == 0)))
        return false;
    OnTabClick(false, usesSets ? int { ShareTabs } : m_tabSet, 0);
    m_paneKind = QuoteGridPage;
    return true;
}

void CHqGridUnit::OnDefaultTab(int index)
{
    if (!GetGridOptions().usesTabSets || m_isEmbedded || index < 0 || index >= TabSetCount)
        return;
    if (index > ShareTabs && !g_bDsConnected && g_shell.connectExtendedHost)
        g_shell.connectExtendedHost();
    const CategoryChoice choice = GetTabCategory(index);
    ReturnToGrid();
    m_grid.ResetPosition();
    constexpr GridSort unsorted;
    SwitchCategory(choice, &unsorted);
}

void CHqGridUnit::OnFunction(int number)
{
    if (number >= 1)
        ReturnToGrid();
    if (number >= FunctionFirstCategory && number <= FunctionLastCategory) {
        m_grid.ResetPosition();
        SwitchCategory({ number - FunctionFirstCategory, -1 });
    } else if (number == FunctionOtherExchangeRanking) {
        m_grid.ResetPosition();
        SwitchCategory({ m_grid.GetCategory() == CategoryShAShares ? CategorySzAShares : CategoryShAShares, -1 }, &byRise);
    } else if (const int ranked = RankedCategory(number); ranked >= 0) {
        m_grid.ResetPosition();
        SwitchCategory({ ranked, -1 }, &byRise);
    } else if (number == FunctionFirstSort) {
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
    const CategoryChoice choice =
        kind == 0 ? CategoryChoice { number, -1 } : CategoryChoice { CategoryBlocks, blocks[std::min(kind, 7)] + number };
    ShowCategory(choice);
}

void CHqGridUnit::OnOpenBlock(int block, int stock)
{
    ShowCategory(block == -1 ? CategoryChoice { CategoryCondition, -1 }
            : block == -2    ? CategoryChoice { CategoryFavorites, -1 }
                             : CategoryChoice { CategoryBlocks, block });
    if (stock >= 0)
        m_grid.TurnTo(stock);
}

void CHqGridUnit::GoOnFrom(int stock, const GridRowList& stepped)
{
    m_grid.GoOnFrom(stock, stepped);
    if (m_showsListGrid)
        m_listGrid->SelectStock(stock);
}

void CHqGridUnit::GoToCategoryOf(int stock)
{
    if (ShowsScriptPage())
        ReturnToGrid();
    if (m_grid.SelectStock(stock, m_grid.KnowsOnlyRowsInSight()))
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
    if (ShowsGrid())
        m_isAutoPageOn = !m_isAutoPageOn && ConfirmAutoPageTurn(Host);
}

// Lists the warrants of another instrument, if the grid shows warrants of one instrument already.
void CHqGridUnit::ShowWarrantsOf(int stock)
{
    const CodeRecord* code = g_stockTable->GetCodeRecord(stock);
    if (m_grid.GetCategory() != CategoryLinks || !code)
        return;
    m_grid.ResetPosition();
    SwitchCategory(GetCategory());
    m_categoryRow->SetItemTexts(0, std::string(text::Field(code->name)) + "关联权证", {});
    LayOut();
}

// ---- Commands

bool CHqGridUnit::OnCommand(int command)
{
    if (const auto choice = GetCategoryOfCommand(command)) {
        OpenCategory(command, *choice);
        return true;
    }
    if (command >= CommandFirstMarket && command <= CommandLastMarket) { // a market that this edition sells elsewhere
        if (!g_dsOptions.address.empty())
            OpenLink(g_dsOptions.address);
        return true;
    }
    if (command >= CommandFirstClassification && command <= CommandFirstClassification + SecondIndustries) {
        SetClassification(command - CommandFirstClassification);
        return true;
    }
    if (command >= CommandFirstSort && command <= CommandLastSort) {
        OnFunction(FunctionFirstSort + command - CommandFirstSort);
        return true;
    }
    if (command >= CommandFirstColumnSet && command <= CommandLastColumnSet) {
        ShowColumnSet(command);
        return true;
    }
    if (command >= CommandFirstColumn && command <= CommandRestoreColumnWidths) {
        m_grid.OnColumnCommand(command);
        return true;
    }
    if (command >= CommandFirstStatistics && command <= CommandLastStatistics) {
        m_grid.ToggleStatistics(command - CommandFirstStatistics);
        return true;
    }
    return OnMarkCommand(command) || OnRowCommand(command);
}

void CHqGridUnit::OpenCategory(int command, const CategoryChoice& choice)
{
    if (FillSubCategoryRow(command))
        LayOut();
    ShowCategory(choice);
}

void CHqGridUnit::ShowCategory(const CategoryChoice& choice)
{
    if (choice.category == CategoryHShares && g_shell.connectExtendedHost) // half of each row comes from there
        g_shell.connectExtendedHost();
    if (choice.category >= CategoryExtended)
        m_grid.SetModes(SharesKind);
    if (ShowsScriptPage())
        ReturnToGrid();
    m_grid.ResetPosition();
    SwitchCategory(choice);
}

bool CHqGridUnit::OnRowCommand(int command)
{
    const int beside = GetStockBeside();
    const int stock = GetMeantStock();
    switch (command) {
    case CommandAutoPage: ToggleAutoPage(); return true;
    case CommandOwnerBlocks:
        if (stock >= 0)
            SendToFrame(WM_SHOW_OWNER_BLOCKS, static_cast<WPARAM>(stock));
        return true;
    case CommandPageUp: MoveByKey(VK_PRIOR); return true;
    case CommandPageDown: MoveByKey(VK_NEXT); return true;
    case CommandOpen:
    case CommandOpenInNewPage: OpenCurrent(false); return true;
    case CommandBatchOperate: OperateOnMany(); return true;
    case CommandSendInstrument: SendMarked(); return true;
    case CommandAddToBlock:
        AddToChosenBlock(Host, beside >= 0 ? IndexList { static_cast<std::int16_t>(beside) } : GetChosenStocks());
        return true;
    case CommandAddToFavorites: ShowsGrid() && beside < 0 ? m_grid.AddMarkedToFavorites() : void(AddCodeToFavorites(stock)); return true;
    case CommandRemoveFromBlocks: m_grid.ShowWhichBlocks(stock); return true;
    case CommandRemoveFromShownBlock:
        if (m_grid.DeleteFromBlock(GetChosenStocks()))
            SwitchCategory(GetCategory(), &m_grid.GetSort());
        return true;
    case CommandNextColumns: m_grid.ShowFinanceColumns(); return true;
    case CommandExport:
        if (!CheckTerminalMode())
            m_grid.Export();
        return true;
    case CommandStatisticsSettings: {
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

IndexList CHqGridUnit::GetChosenStocks() const
{
    if (ShowsGrid())
        return m_grid.GetChosenStocks();
    return GetPaneStock() < 0 ? IndexList() : IndexList { static_cast<std::int16_t>(GetPaneStock()) };
}

void CHqGridUnit::SendMarked()
{
    if (GetStockBeside() >= 0 || m_grid.GetMarks().empty())
        SendCodeToQj(GetMeantStock());
    else if (!SendCodesToQj(GetChosenStocks()))
        ShowMessageBox(Host->m_hWnd, "发送失败!", MB_ICONERROR);
}

// Works on many instruments at once. In a list that the host sorts these are the rows on the screen, otherwise the user is asked
// whether he means all rows.
void CHqGridUnit::OperateOnMany()
{
    const bool isPage = m_grid.IsSorted() && !IsSpecialCategory(m_grid.GetCategory());
    const bool isAll = !isPage && CBatchOperateDlg::AskForAllRows(*Host);
    CBatchOperateDlg dialog(Host);
    dialog.m_stocks = GetStockList(isAll);
    dialog.m_category = m_grid.GetCategory();
    dialog.m_block = m_grid.GetBlock();
    dialog.m_isBlockLocked = false;
    dialog.m_isWholeReport = isAll;
    dialog.DoModal();
    if (!dialog.m_hasRemoved)
        return;
    m_grid.ResetPosition();
    SwitchCategory(GetCategory(), &m_grid.GetSort());
}

bool CHqGridUnit::OnMarkCommand(int command)
{
    if (command < CommandRemoveMark || command > CommandLastMark)
        return false;
    const int stock = GetMeantStock();
    CodeRecord* code = stock >= 0 ? g_stockTable->GetCodeRecord(stock) : nullptr;
    if (!code || !ChangeCodeMark(Host, code, command - CommandRemoveMark))
        return true;
    m_grid.RepaintChanged();
    if (m_showsListGrid)
        m_listGrid->ProcessMsg(WM_PAINT, 0, 0);
    return true;
}

// ---- Menus

// Commands of the grid itself, of its page, and of the program.
bool CHqGridUnit::HasTarget(int command) const
{
    if (FindEntry(MessageEntry::Command, 0, command) || Host->FindEntry(MessageEntry::Command, 0, command))
        return true;
    CWnd* frame = CWnd::FromHandle(g_hMainWnd);
    CCmdUI state;
    return frame && (frame->FindEntry(MessageEntry::Command, 0, command) || frame->OnCmdMsg(command, 0, &state));
}

void CHqGridUnit::RunMenu(CMenu menu, CPoint at)
{
    Host->ClientToScreen(&at);
    menu.UpdateItems(this);
    const int command = menu.TrackPopupMenu(TPM_RETURNCMD | TPM_RIGHTBUTTON, at.x, at.y, Host);
    const bool isOfPage = m_isEmbedded && command == CommandOpen; // which links its other units to the instrument
    if (command && (isOfPage || !OnCmdMsg(command, 0, nullptr)))
        PostFrameCommand(command);
}

void CHqGridUnit::ShowRowMenu(CPoint at)
{
    RunMenu(BuildRowMenu(GetCurrentStock(), m_rowMode == 0, [this](int command) { return HasTarget(command); }), at);
}
