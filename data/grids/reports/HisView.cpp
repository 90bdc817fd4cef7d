/*
 * Decides which report the page shows and when its figures are computed. Requests for a report go
 * through WhenIdle, which runs them at once or leaves them in m_waiting for OnTimer while
 * something is being computed. SwitchMode and ShowHotBlocks then use ShowLoaded, where m_mode
 * names the new report at once and m_drawnMode follows when it has loaded. Activation and changed
 * settings set m_loadsUnlessAsked instead, so that the current report loads after a short wait. An
 * instrument report without figures begins with the kept list; one that has figures stays with its
 * own.
 */
#include "data/grids/reports/HisView.h"

#include "data/grids/GridMessages.h"
#include "data/grids/KeptList.h"
#include "data/grids/reports/ReportCommands.h"
#include "data/ids/FrameCommands.h"
#include "data/ids/Functions.h"
#include "data/ids/GridCommands.h"
#include "data/ids/Messages.h"
#include "data/manage/IntervalStatDlg.h"
#include "data/pages/PageServices.h"
#include "data/pages/unit/UnitPaint.h"
#include "data/store/blocks/BlockCategories.h"
#include "data/store/CalcBusy.h"
#include "data/store/history/BarFiles.h"
#include "data/store/history/DataChecks.h"
#include "data/store/LifeStep.h"
#include "data/store/LinkState.h"
#include "data/store/settings/GlobalState.h"
#include "data/store/settings/UserSettings.h"
#include "data/store/table/TradingTime.h"

#include <utility>

namespace
{

const bool registered = RegisterWindowClass<CHisView>("CHisView");

const LifeStep leadsOnFromStatistics(LifeStep::AfterSettings, 0, [] {
    // Set at start, so that the statistics dialog can lead on to the hot blocks with its own two
    // days.
    CIntervalStatDlg::s_showHotBlocks = [](int start, int end) { OpenHotBlockReport({ start, end }); };
});

constexpr unsigned WaitingMilliseconds = 50, AwayMilliseconds = 1000; // while nobody is there

CHisView* BringPage() { return dynamic_cast<CHisView*>(ActivateViewByName("His")); }

// What the reports of instruments begin with, also after the next start.
CategoryChoice GetKeptList()
{
    const CategoryChoice kept = GetKeptList(ListKeeper::Reports);
    // A kept list without report figures gives way to all A shares; -1 stands for no block.
    return HasReportFigures(kept) ? kept : CategoryChoice { CategoryAShares, -1 };
}

} // namespace

// A number out of range opens the hot blocks. An open page gets the request as a message and sees
// for itself whether the days need a check. Without an open page the check comes first, so that a
// refusal opens none.
void OpenReport(int function)
{
    if (function < FunctionHotBlockReport || function > FunctionRangeSwingReport)
        function = FunctionHotBlockReport;
    if (g_viewList.GetOpenCount<CHisView>() > 0) {
        if (CHisView* page = BringPage())
            page->SendMessage(WM_HOSTVIEW_OPEN, static_cast<WPARAM>(function));
        return;
    }
    const int report = function - FunctionHotBlockReport;
    if (report != CHisView::HotBlocks && !CheckMin5DataComplete())
        return;
    // Numbers past Interval are column sets of that one report: 2 gives Strength, 3 gives Interval
    // with set 0, 4 gives Interval with set 1.
    if (CHisView* page = BringPage())
        page->SwitchMode(std::min<int>(report, CHisView::Interval), std::max(0, report - CHisView::Interval));
}

void OpenIntervalReport(const CategoryChoice& list, const DateRange& range, int columnSet)
{
    // The check comes before BringPage, so after a refusal the page in front stays there.
    if (CHisView* page = CheckMin5DataComplete() ? BringPage() : nullptr)
        page->ShowInterval(list, range, columnSet);
}

void OpenHotBlockReport(const DateRange& range)
{
    if (CHisView* page = CheckMin5DataComplete() ? BringPage() : nullptr)
        page->ShowHotBlocks(range);
}

// Both handlers go with each range, so that whatever is listed below also passes IsEnabled and
// IsTicked.
#define ON_REPORT_COMMANDS(first, last)                                                                                                    \
    ON_COMMAND_RANGE(first, last, OnAnyCommand)                                                                                            \
    ON_UPDATE_COMMAND_UI_RANGE(first, last, OnUpdateCommand)

BEGIN_MESSAGE_MAP(CHisView, CTablePage)
    ON_WM_CREATE()
    ON_WM_SIZE()
    ON_WM_TIMER()
    ON_WM_KEYDOWN()
    ON_WM_MOUSEWHEEL()
    ON_WM_LBUTTONDOWN()
    ON_WM_LBUTTONDBLCLK()
    ON_WM_RBUTTONUP()
    ON_REPORT_COMMANDS(CommandFirstReport, CommandLastReport)
    ON_REPORT_COMMANDS(CommandFirstInReport, CommandLastInReport)
    ON_REPORT_COMMANDS(CommandRemoveSortIndicator, CommandRemoveSortIndicator)
    ON_REPORT_COMMANDS(CommandFirstBlockKind, CommandLastBlockKind)
    ON_REPORT_COMMANDS(CommandFirstCategory, CommandLastCategory)
    ON_REPORT_COMMANDS(CommandFirstRegion, CommandLastRegion)
    ON_REPORT_COMMANDS(CommandFirstMarket, CommandLastMarket)
    ON_REPORT_COMMANDS(CommandFirstHongKongBlock, CommandLastHongKongBlock)
    ON_REPORT_COMMANDS(CommandFirstCompositeBlock, CommandLastCompositeBlock)
    ON_REPORT_COMMANDS(CommandFirstClass0, CommandLastIndexBlock)
    ON_REPORT_COMMANDS(CommandFirstExtendedBlock, CommandLastClass4)
    ON_REPORT_COMMANDS(CommandOpen, CommandOpenInNewPage)
    ON_REPORT_COMMANDS(CommandAddToBlock, CommandRemoveFromBlocks)
    ON_REPORT_COMMANDS(CommandRemoveMark, CommandLastMark)
    ON_REPORT_COMMANDS(CommandOwnerBlocks, CommandOwnerBlocks)
    ON_REPORT_COMMANDS(CommandBatchOperate, CommandBatchOperate)
    ON_REPORT_COMMANDS(CommandAutoPage, CommandAutoPage)
    ON_REPORT_COMMANDS(CommandExport, CommandExport)
    ON_REPORT_COMMANDS(CommandCategoriesTitle, CommandCategoriesTitle)
    ON_REPORT_COMMANDS(CommandIntervalReportsTitle, CommandIntervalReportsTitle)
END_MESSAGE_MAP()

// ---- Life

CHisView::CHisView() : CTablePage({ "His", "报表分析", "报表分析" }) {}

int CHisView::OnCreate(CREATESTRUCT*)
{
    // All four get their controls now, because tabs and placing are later done for every report,
    // also for one that has never shown.
    for (int mode = 0; mode < ModeCount; ++mode)
        GetReport(mode).CreateControls(this);
    OnSettingsChanged();
    // The timer runs whatever report shows; OnTimer acts on it only for the hot blocks on the
    // active page.
    SetTimer(RefreshTimer, CHotBlockReportGrid::RefreshMilliseconds);
    return 0;
}

void CHisView::OnSettingsChanged()
{
    CTablePage::OnSettingsChanged();
    ComputeAnewIfNeeded();
}

// Computing takes long, so a report does it again only where its figures would be others.
void CHisView::ComputeAnewIfNeeded()
{
    // A page in the background is left alone, as OnActivateView asks for old figures again when it
    // comes to the front.
    if (GetReport().HasOldFigures() && g_viewList.ActiveView() == this)
        LoadUnlessAsked();
}

void CHisView::OnMarketsChanged()
{
    RefreshLook();
    ComputeAnewIfNeeded();
}

void CHisView::OnInitialUpdate()
{
    CTablePage::OnInitialUpdate();
    KeepList(ClampStartCategory(GetKeptList()));
    PlaceReports();
    LoadUnlessAsked();
}

// Where days are missing, changes and indicators count from the wrong bar: the first report of a day asks.
bool CHisView::ChecksDays(int mode) const { return mode != HotBlocks && m_historyUsedOn != std::pair(g_nHostToday, g_state.tradingDate); }

// m_historyUsedOn begins as two zeros and is set by ShowLoaded, so the check is due at first and
// again when either the host's day or the trading day is another.
bool CHisView::MayShow(int mode) const { return !ChecksDays(mode) || CheckMin5DataComplete(); }

// Whoever brings the page to the front may ask for a certain report right afterwards. Only if nobody does, the current one is
// computed.
void CHisView::LoadUnlessAsked()
{
    m_loadsUnlessAsked = true;
    // Setting a timer that already runs restarts it, so several calls in a row end in one load.
    SetTimer(WaitingTimer, WaitingMilliseconds);
}

void CHisView::OnActivateView(bool activate, CView* activated, CView* deactivated)
{
    CTablePage::OnActivateView(activate, activated, deactivated);
    m_loadsUnlessAsked &= activate; // who has left the page is not asked about it
    if (!activate || g_viewList.ActiveView() != this)
        return;
    if (GetReport().HasOldFigures())
        return LoadUnlessAsked();
    // Today's figures went on while the page was away.
    m_waiting.push_back([this] {
        // Asked at the time of the refresh, because another report or page may have come to the
        // front during the wait.
        if (m_mode == HotBlocks && g_viewList.ActiveView() == this)
            m_hotBlocks.RefreshByTimer();
    });
    SetTimer(WaitingTimer, WaitingMilliseconds);
}

int CHisView::GetToolBar() const
{
    constexpr int firstToolBar = 5;
    // The tool bars are numbered 5 to 8 in the order of Mode.
    return firstToolBar + m_mode;
}

bool CHisView::IsComputing()
{
    // The two modes differ while ShowLoaded loads behind the old report, so what comes in then has
    // to wait.
    bool isComputing = g_bCalcBusy || m_mode != m_drawnMode;
    for (int mode = 0; mode < ModeCount; ++mode)
        isComputing = isComputing || GetReport(mode).IsComputing();
    return isComputing;
}

// The action may run after its caller has returned, so it must hold its arguments by value.
// OnTimer leaves the timer running during a computation, and the queue is tried again every 50
// milliseconds.
void CHisView::WhenIdle(std::function<void()> action)
{
    if (!IsComputing())
        return action();
    m_waiting.push_back(std::move(action));
    SetTimer(WaitingTimer, WaitingMilliseconds);
}

void CHisView::OnTimer(std::uintptr_t timer)
{
    // During a computation no page turns, no figures are refreshed and no queued action runs.
    if (IsComputing())
        return;
    if (timer == GridPageTimer && m_isAutoPageOn && !IsBelowMenuOrDialog(*this))
        GetReport().NextPageWrap();
    if (timer == RefreshTimer && m_mode == HotBlocks && g_viewList.ActiveView() == this)
        m_hotBlocks.RefreshByTimer();
    // Under a menu or dialog the timer stays set too, so the queue waits until that has closed.
    if (timer != WaitingTimer || IsBelowMenuOrDialog(*this))
        return;
    // Stopped before the actions run, because they may set it again. The queue is emptied first
    // for a like reason: what an action adds waits for the next tick and doesn't disturb the loop.
    KillTimer(WaitingTimer);
    for (const auto& action : std::exchange(m_waiting, {}))
        action();
    // One of the actions may have brought the figures up to date, and then there is nothing left
    // to load.
    if (!m_loadsUnlessAsked || !GetReport().HasOldFigures())
        return;
    // The check needs an answer. While nobody is there the flag stays set, and the page tries
    // again each second.
    if (ChecksDays(m_mode) && MustCheckWaitForUser()) {
        SetTimer(WaitingTimer, AwayMilliseconds);
        return;
    }
    // Cleared before the check, so that a refusal isn't followed by the same question on the next
    // tick.
    m_loadsUnlessAsked = false;
    if (!MayShow(m_mode))
        return;
    // With isAsked false the old figures are replaced without sorting anew, and the list isn't
    // sent back to its top.
    SwitchMode(m_mode, m_interval.GetColumnSet(), false);
}

// ---- The reports

CReportGrid& CHisView::GetReport(int mode)
{
    // The order must be that of Mode, which is the index.
    CReportGrid* const reports[ModeCount] = { &m_hotBlocks, &m_indicators, &m_strength, &m_interval };
    return *reports[mode];
}

// A report with current figures and prices is only put in front. Otherwise one that has loaded
// before computes its list again, and one that hasn't takes the kept list or, for the hot blocks,
// the current kind.
void CHisView::SwitchMode(int mode, int columnSet, bool isAsked)
{
    WhenIdle([=, this] {
        ShowLoaded(mode, [=, this] {
            // Comes ahead of the early return, so that another column set shows even where nothing
            // has to be computed.
            if (mode == Interval && columnSet != m_interval.GetColumnSet())
                m_interval.SetColumnSet(columnSet);
            // GetReport() is the new report here, since ShowLoaded sets m_mode before it calls
            // this. A category without report figures counts as old, however fresh it is.
            const bool hasFigures = mode == HotBlocks || HasReportFigures(GetReport().GetCategory());
            const bool isOld = !hasFigures || GetReport().HasOldFigures();
            if (!isOld && !GetReport().HasOldPrices())
                return;
            if (!isOld || (isAsked && mode != HotBlocks && GetReport().HasFigures()))
                GetReport().SortBy(GetReport().GetSort()); // who asks for it hours later begins at the top
            const bool wasLoaded = hasFigures && GetReport().HasFigures();
            if (mode == HotBlocks) {
                wasLoaded ? m_hotBlocks.Recalculate() : m_hotBlocks.SetReportKind(g_settings.currentBlock);
            } else {
                // SetCategory takes the block first, the other way round from CategoryChoice and
                // ShowCategory.
                wasLoaded ? GetInstrumentReport()->ReadListAgain() : GetReport().SetCategory(GetKeptList().block, GetKeptList().category);
            }
        });
    });
}

void CHisView::ShowInterval(const CategoryChoice& list, const DateRange& range, int columnSet)
{
    // The list is kept before SwitchMode, because a report without figures loads the kept list and
    // not the one it showed last.
    WhenIdle([=, this] {
        KeepList(list);
        CIntervalReportGrid::KeepDateRange(range);
        m_interval.ForgetFigures();
        m_interval.SetColumnSet(columnSet); // sorted by it, whatever the user has sorted the same list by
        SwitchMode(Interval, columnSet);
    });
}

void CHisView::ShowHotBlocks(const DateRange& range)
{
    // This doesn't go through SwitchMode, whose early return would pass over the new range if the
    // present figures were current.
    WhenIdle([this, range] {
        ShowLoaded(HotBlocks, [this, range] {
            m_hotBlocks.SetDateRange(range, true);
            if (m_hotBlocks.GetColumnCount() == 0) // without any history there is today at least
                m_hotBlocks.SetReportKind(g_settings.currentBlock);
        });
    });
}

// Changes to another report. The old one stays on the screen until the new one has been computed.
void CHisView::ShowLoaded(int mode, const std::function<void()>& load)
{
    m_mode = mode;
    // From here on ChecksDays is false until one of the two days changes.
    if (mode != HotBlocks)
        m_historyUsedOn = { g_nHostToday, g_state.tradingDate };
    // A report without figures isn't worth keeping on the screen, so the new one takes its place
    // before it loads, as at the first start.
    if (!GetReport(m_drawnMode).HasFigures()) {
        m_drawnMode = mode;
        PlaceReports();
    }
    load();
    m_drawnMode = mode;
    // The window may be gone when the load returns, and then there is nothing to place.
    if (!m_hWnd)
        return;
    PlaceReports();
    GetReport().RefreshCaption();
    // If another page has come to the front meanwhile, the tool bar is left to it.
    if (g_viewList.ActiveView() == this)
        SelectToolBar();
}

// Keeps the list in two places: in the store, and in m_keptBlock, which FollowOwnBlocks needs when
// the user's blocks change. Calling the global function alone would leave the second behind.
void CHisView::KeepList(const CategoryChoice& list)
{
    ::KeepList(ListKeeper::Reports, list);
    m_keptBlock.Remember(list);
}

void CHisView::FollowOwnBlocks()
{
    // An empty choice means there is no block left to follow, and the A shares take its place.
    const CategoryChoice kept = m_keptBlock.Follow(GetKeptList());
    KeepList(kept == CategoryChoice() ? CategoryChoice { CategoryAShares, -1 } : kept);
    for (CInstrumentReport* report : GetInstrumentReports())
        report->FollowOwnBlock();
    m_hotBlocks.FollowOwnBlocks();
    ComputeAnewIfNeeded();
    GetReport().RefreshCaption(); // the block may have another name
}

void CHisView::PlaceReports()
{
    // The others get an empty rectangle. It goes by m_drawnMode, since by m_mode the old report
    // would vanish during a computation.
    for (int mode = 0; mode < ModeCount; ++mode)
        GetReport(mode).Place(mode == m_drawnMode ? GetClientRect() : CRect());
}

bool CHisView::RefreshLook()
{
    for (int mode = 0; mode < ModeCount; ++mode) {
        GetReport(mode).FillTabs(); // some have colours of their own
        GetReport(mode).SyncTabs();
    }
    PlaceReports();
    return true;
}

// ---- Instruments

void CHisView::ShowCategory(int category, int block)
{
    WhenIdle([this, category, block] {
        KeepList({ category, block });
        // While the hot blocks show, there is no instrument report and only the kept list changes.
        if (CInstrumentReport* report = GetInstrumentReport())
            report->GetCategory() == CategoryChoice { category, block } ? report->ReadListAgain() : report->SetCategory(block, category);
    });
}

void CHisView::OnShowCategory(WPARAM what)
{
    enum Kind { OfCategory, OfUser, OfRegion };
    // The high word is the kind, the low word the number: 2 and 5 give BlockRegion + 5. A kind
    // beyond the three named counts as an industry.
    const int kind = HIWORD(what), number = LOWORD(what);
    if (kind == OfCategory)
        ShowCategory(number, -1);
    else
        ShowCategory(CategoryBlocks, number + (kind == OfUser ? BlockUser : kind == OfRegion ? BlockRegion : BlockIndustry));
}

// The rows of the hot blocks are blocks, and their numbers must not pass for instruments, hence
// -1.
int CHisView::GetCurrentStock() { return GetInstrumentReport() ? GetReport().GetCurrentItem() : -1; }

bool CHisView::ShowInstrument(int stock) { return GetInstrumentReport() && GetReport().SelectStock(stock); }

GridRowList CHisView::GetSteppingRows() { return { .rows = GetInstrumentReport() ? GetReport().GetRows() : IndexList() }; }

void CHisView::RenumberInstruments(const Numbering& numberOf)
{
    for (CInstrumentReport* report : GetInstrumentReports())
        report->Renumber(numberOf);
    ComputeAnewIfNeeded();

    // The host may have other blocks now.
    m_hotBlocks.ForgetFigures();
    // Queued even when nothing is being computed, so that the blocks are read only after the
    // caller has finished renumbering.
    m_waiting.push_back([this] {
        if (m_mode == HotBlocks)
            SwitchMode(HotBlocks);
    });
    SetTimer(WaitingTimer, WaitingMilliseconds);
}

bool CHisView::OpenCurrentStock(bool inAnotherPage)
{
    const CodeRecord* code = g_stockTable->GetCodeRecord(GetCurrentStock());
    if (!code)
        return false;
    const BrowseList list { .codes = GetSteppingRows().rows, .current = GetCurrentStock() };
    OpenCodeInComView(code, &list, inAnotherPage);
    return true;
}

void CHisView::OpenCurrent() { OnAnyCommand(m_mode == HotBlocks ? CommandOpenBlock : CommandOpen); }

// ---- Input

LRESULT CHisView::WindowProc(std::uint32_t message, WPARAM wParam, LPARAM lParam)
{
    const int number = static_cast<int>(wParam);
    switch (message) {
    case WM_VRLN_HSCROLL: GetReport().ScrollToColumn(number); return 1;
    case WM_VRLN_VSCROLL: GetReport().ScrollToRow(number); return 1;
    case WM_GRID_SYNCTABS: GetReport().SyncTabs(); return 1;
    // The own blocks are followed first, so that the tabs are filled after the reports have caught
    // up.
    case WM_GRID_RESETTABS: FollowOwnBlocks(); return RefreshLook();
    case WM_UNIT_REPAINTALL: return RefreshLook();
    case WM_REFRESH_VIEWS:
    case WM_UNIT_FORMULASCHANGED:
    case WM_UNIT_INDEXRELOAD:
        GetReport().Redraw();
        ComputeAnewIfNeeded();
        return 1;
    case WM_GRID_SHOWCATEGORY: OnShowCategory(wParam); return 1;
    case WM_HOSTVIEW_OPEN:
        if (number >= FunctionHotBlockReport && number <= FunctionRangeSwingReport)
            OnAnyCommand(CommandFirstReport + number - FunctionHotBlockReport);
        return 1;
    // The hot blocks see each remaining message before the message map does, so OnNotice must
    // return false for what isn't its own, or input would end here.
    default: return m_hotBlocks.OnNotice(message) ? 1 : CTablePage::WindowProc(message, wParam, lParam);
    }
}

int CHisView::GetCommandOfKey(const MSG& message) const
{
    if (message.message == WM_CHAR) {
        if (message.wParam == '-')
            return CommandAutoPage;
        // Tab goes round the reports: from Interval, 3, it leads to (3 + 1) % 4 = 0, the hot
        // blocks.
        return message.wParam == VK_TAB && !IsMainMenuPopupOpen() ? CommandFirstReport + (m_mode + 1) % ModeCount : 0;
    }
    if (message.message != WM_KEYDOWN)
        return 0;
    if ((message.wParam == 'Z' || message.wParam == VK_F11) && IsKeyDown(VK_CONTROL))
        return IsKeyDown(VK_SHIFT) ? CommandRemoveFromBlocks : CommandAddToBlock;
    return message.wParam == VK_F8 ? CommandRecalculate : 0;
}

bool CHisView::OnPageKey(const MSG& message)
{
    const int command = GetCommandOfKey(message);
    if (command != 0)
        OnAnyCommand(command);
    // True means that the key is used up, even if its command has to wait or is disabled.
    return command != 0;
}

void CHisView::OnKeyDown(unsigned key, unsigned, unsigned)
{
    if (key == VK_RETURN)
        OpenCurrent();
    else
        GetReport().OnKeyDown(static_cast<int>(key));
}

bool CHisView::OnMouseWheel(unsigned, short delta, CPoint)
{
    // A wheel message counts as one arrow key, however large delta is.
    GetReport().OnKeyDown(delta < 0 ? VK_DOWN : VK_UP);
    return true;
}

void CHisView::OnLButtonDown(unsigned, CPoint at)
{
    SetFocus();
    m_isAutoPageOn = m_isAutoPageOn && !GetReport().IsInRows(at); // the user wants to see this one
    GetReport().OnLButtonDown(at);
}

void CHisView::OnLButtonDblClk(unsigned, CPoint at)
{
    // Windows sends the second click as this message in place of another button-down, so the grid
    // has to get it from here.
    GetReport().OnLButtonDown(at);
    if (GetReport().RowStockAt(at.y) >= 0)
        OpenCurrent();
}

void CHisView::OnRButtonUp(unsigned, CPoint at) { GetReport().ShowContextMenu(at); }
