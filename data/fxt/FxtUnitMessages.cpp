// What the page tells the chart.

#include "data/fxt/FxtUnit.h"
#include "data/bridge/CursorData.h"
#include "data/bridge/ModuleEntries.h"
#include "data/controls/GdiKit.h"
#include "data/ids/ChartCommands.h"
#include "data/ids/FrameCommands.h"
#include "data/ids/Messages.h"
#include "data/pages/PageServices.h"
#include "data/pages/UnitView.h"
#include "data/pages/unit/UnitPaint.h"
#include "data/quote/QuoteProtocol.h"
#include "data/store/settings/GlobalState.h"
#include "data/store/ShellServices.h"
#include "data/store/settings/UserSettings.h"
#include "modules/formulacalc/CalcInterface.h"
#include "platform/base/Text.h"

#include <algorithm>
#include <utility>

namespace
{

constexpr std::uint32_t firstCommand = WM_UNIT_SETPERIOD;
constexpr std::uint32_t lastCommand = WM_FXT_ZOOMUNIT;

} // namespace

int CFxtUnit::ProcessMsg(std::uint32_t message, WPARAM wParam, LPARAM lParam)
{
    switch (message) {
    case WM_UNIT_PLACE: return OnPlace(wParam, lParam);
    case WM_PAINT: return OnPaint(wParam == 1);
    case WM_UNIT_SETCODE: return OnSetCode(wParam, lParam);
    case WM_UNIT_SETFLAG: m_isMarked = wParam != 0; return 1;
    case WM_UNIT_GETFLAG: return m_isMarked;
    default: break;
    }
    if (!Code)
        return CUnit::ProcessMsg(message, wParam, lParam);
    if (message >= firstCommand && message <= lastCommand)
        return OnCommand(message, wParam, lParam);
    if ((message >= WM_MOUSEMOVE && message <= WM_RBUTTONUP) || message == WM_MOUSEWHEEL)
        return OnMouse(message, wParam, { GET_X_LPARAM(lParam), GET_Y_LPARAM(lParam) });

    if (message == WM_KEYDOWN)
        return OnKey(static_cast<int>(wParam), static_cast<int>(lParam));
    if (message == WM_UNIT_STEPBAR && m_period == PeriodDay && m_barCount > 0)
        return OnStepBar(wParam == 1 ? 1 : -1);
    if (OnQuoteMessage(message, wParam) || OnCursorMessage(message, wParam))
        return 1;
    OnChangeElsewhere(message, wParam, lParam);
    return CUnit::ProcessMsg(message, wParam, lParam);
}

bool CFxtUnit::OnQuoteMessage(std::uint32_t message, WPARAM wParam)
{
    switch (message) {
    case WM_UNIT_RELOAD: OnReload(wParam != 0); return true;
    case WM_QUOTE_REPLY: OnReply(static_cast<int>(wParam)); return true;
    case WM_HQ_PUSH:
    case WM_HQ_PUSHFULL:
        if (static_cast<int>(wParam) == StockIndex)
            OnTick(message == WM_HQ_PUSHFULL);
        return true;
    case WM_TIMER:
        if (wParam == UnitTimer5s) {
            AskAgainWhenLost();
            OnTick(false);
        }
        return true;
    case WM_UNIT_TICK: OnTick(false); return true;
    case WM_UNIT_REBUILD: OnTick(true); return true;
    default: return false;
    }
}

bool CFxtUnit::OnCursorMessage(std::uint32_t message, WPARAM wParam)
{
    switch (message) {
    case WM_UNIT_CURSORDATA: ExportCursorData(); return true;
    case WM_UNIT_INFOMINE: ShowMineInfo(ThunderMine, m_selection.kind == ThunderMine ? m_selection.item : -1); return true;
    case WM_UNIT_CANCEL:
        m_drawnLines.OnMouseLost();
        if (std::exchange(m_drag, Drag::None) != Drag::None)
            ClipCursor(nullptr);
        if (wParam != 1)
            CancelCursor();
        CloseDataWindow();
        return true;
    case WM_MOUSELEAVE: // the cross stays, so that the hand can reach the figures beside it
        m_tip.UpdateTipText(Host, {});
        if (std::exchange(m_hasBoxes, false))
            UpdateCursor();
        return true;
    case WM_UNIT_MOUSELEFT:
        m_tip.UpdateTipText(Host, {});
        if (m_cursorOn)
            CloseDataWindow();
        if (!m_keyCursorOn)
            CancelCursor();
        return true;
    default: return false;
    }
}

// What the user or another part of the program has changed.
void CFxtUnit::OnChangeElsewhere(std::uint32_t message, WPARAM wParam, LPARAM lParam)
{
    const int number = static_cast<int>(wParam);
    switch (message) {
    case WM_CHAR:
        if (m_dataReady && (wParam == ']' || wParam == '[')) // also out of a period that has no bars
            CyclePeriod(wParam == ']' ? 1 : -1);
        return;
    case WM_UNIT_REPAINTALL:
        m_isFlipped = g_charts.isKlineFlipped;
        UpdateDataWindow();
        MakeRoomForBars();
        return Repaint();
    case WM_FXT_SETPERIOD:
        // The bars that the chart has are those of the old period. New ones are loaded when the page reloads, or else before the
        // next picture.
        if (number != m_period && SetPeriod(number, false, false, true)) {
            m_isReloadDue = m_dataReady || m_requestPending || m_isReloadDue;
            m_dataReady = m_localLoaded = false;
            ResetPaging();
        }
        return;
    case WM_FXT_SETINDEX: SetPaneIndex(m_curPane, number, IndicatorFormula, false, true); return;
    case WM_UNIT_FORMULASCHANGED:
        for (const int kind : { SystemFormula, ColorBarFormula }) {
            if (const FxtSeries* signals = FindSeries(0, kind); signals && signals->info && signals->info->IsDeleted())
                SetSignalSeries(kind, -1, true);
        }
        ForEachSeries([this](FxtSeries& series) { RefreshSeriesInfo(series); });
        LayoutSwitchBars();
        m_calcDirty = true;
        return Repaint();
    case WM_UNIT_MARKSCHANGED: LoadMines(); return Repaint();
    case WM_UNIT_INFONOTIFY:
        if (CKlineInfoMine* trades = wParam == 4 || wParam == 7 ? FindMine(CjmxMine) : nullptr) {
            trades->LoadMines(Code, Bars(), m_period);
            Repaint();
        }
        return;
    default: break;
    }
    if (message && message == g_registeredMessages[SendMineMessage])
        OnMineTitles(number, static_cast<int>(lParam));
    else if (message && message == g_registeredMessages[ReReadNoticeMessage])
        ReadDiary(wParam != 0);
}

bool CFxtUnit::TakesCommand(std::uint32_t message) const
{
    constexpr std::uint32_t taken[] = {
        WM_UNIT_SETAXIS, WM_UNIT_WINDOWS, WM_UNIT_OVERLAYPICK, WM_UNIT_DELOVERLAY, WM_UNIT_INFOMINE, WM_UNIT_SAVETEMPLATE,
        WM_UNIT_INDEXCMD, WM_UNIT_INDEXCMD3, WM_UNIT_INDEXMENU, WM_UNIT_PICKINDEX, WM_UNIT_DELINDEX,
        WM_UNIT_INDEXPARAM, WM_UNIT_EDITFORMULA, WM_UNIT_FORMULANOTE, WM_UNIT_INDEXCMD2,
    };
    if (message == WM_UNIT_CLEARSIGNALS)
        return HasSignalSeries();
    if (message == WM_UNIT_HISTRECALL)
        return m_period == PeriodDay && m_barCount > 0;
    if (message == WM_UNIT_RANGESTAT)
        return m_barCount > 1;
    if (message == WM_UNIT_SHAPEPICK)
        return m_bandBars.first >= 0;
    if (message == WM_UNIT_SENDINDEX)
        return UQJ_TransSpecialData != nullptr;
    if (message == g_registeredMessages[ReReadNoticeMessage])
        return true;
    return std::ranges::find(taken, message) != std::end(taken);
}

std::optional<WPARAM> CFxtUnit::GetChoice(std::uint32_t message) const
{
    if (message == WM_UNIT_SETAXIS)
        return m_axisMode;
    if (message == WM_UNIT_WINDOWS)
        return m_paneCount;
    return {};
}

int CFxtUnit::OnPlace(WPARAM wParam, LPARAM lParam)
{
    CUnit::ProcessMsg(WM_UNIT_PLACE, wParam, lParam);
    if (IsRectEmpty())
        CloseDataWindow();
    m_hasBarRow = false;
    MakeRoomForBars();
    return 1;
}

// The chart gives up some height for the row of buttons below it, if the user wants that row.
void CFxtUnit::MakeRoomForBars()
{
    const bool isWanted = HasSwitchBars() && (m_hasBarRow || LocalRect.Height() > SwitchBarHeight);
    if (isWanted != m_hasBarRow) {
        const int height = isWanted ? -SwitchBarHeight : SwitchBarHeight;
        Rect.bottom += height;
        LocalRect.bottom += height;
        m_hasBarRow = isWanted;
    }
    m_rcDraw = LocalRect;
    m_layoutDirty = true;
    LayoutSwitchBars();
}

int CFxtUnit::OnPaint(bool reload)
{
    if (m_paintLock || !Host || IsRectEmpty())
        return 1;
    if (!Code) {
        const CUnitDC empty(*this);
        return 1;
    }
    UpdateDataWindow(); // it has the colours of the scheme
    if (reload || m_isReloadDue)
        OnReload(false);
    RequestStatistics();
    Repaint();
    return 1;
}

int CFxtUnit::OnSetCode(WPARAM wParam, LPARAM lParam)
{
    const int oldGroup = CodeGroup;
    const int oldIndex = StockIndex;
    if (Code && static_cast<int>(wParam) < 0) // all instruments may get other numbers now; the overlays come back with the next bars
        m_ownOverlays = ListOverlays();
    const int result = CUnit::ProcessMsg(WM_UNIT_SETCODE, wParam, lParam);
    if (oldIndex == StockIndex && m_barCount > 0)
        return result;
    CancelCursor();
    if (StockIndex < 0)
        RemoveOverlays();
    m_selection = {};
    m_dataReady = m_requestPending = m_localLoaded = false;
    m_rangeStart = m_rangeEnd = -1;
    ResetPan();
    m_barsWanted = m_defaultBars + EmptySlots;
    ResetPaging();
    m_quote = {};
    m_quoteExtra = {};
    m_groupedDay = 0;
    const bool isOtherGroup = CodeGroup != oldGroup && !HostOption && !m_isCompact;
    const int bound = FindBoundTemplate(Code);
    if (bound < 0)
        TakeTemplateOff();
    if (isOtherGroup)
        OnGroupChanged();
    if (bound >= 0)
        ApplyTemplate(bound, false);
    m_calcDirty = true;
    return result;
}

int CFxtUnit::OnReload(bool wait)
{
    LayoutSwitchBars();
    if (IsLocalData() && m_localLoaded)
        return 1;
    m_isReloadDue = false;
    m_requestPending = m_dataReady = false;
    m_barsWanted = m_defaultBars + EmptySlots;
    ResetPaging();
    if (wait)
        return 1;
    LoadBars(0);
    if (m_dataReady) {
        OnFirstBars();
        LoadBarsForAverages();
    }
    return 1;
}

void CFxtUnit::AskAgainWhenLost()
{
    if (!m_lostReplies.IsLost(m_requestPending, IsExtended ? 1 : 0))
        return;
    m_requestPending = false;
    if (m_dataReady)
        LoadBars(0);
    else
        OnReload(false);
}

void CFxtUnit::OnFirstBars()
{
    ReadQuote();
    UpdateLastBar(false);
    UpdateBarTexts();
    m_calcDirty = true;
}

// Averages need bars from before the chart's left edge. Without them they would begin somewhere in the middle.
void CFxtUnit::LoadBarsForAverages()
{
    constexpr int longestAverage = 60;
    const auto needsMore = [this] { return m_barCount > 0 && m_lastBar + 1 - m_barsWanted < longestAverage && !m_historyEnd; };
    for (int held = -1; needsMore() && held != m_barCount && !m_requestPending && !IsLocalData();) {
        held = m_barCount;
        m_pagesByScroll = true;
        LoadBars(0); // a page that is stored here comes at once
    }
}

int CFxtUnit::OnReply(int sub)
{
    if (sub < FirstFxtReply || !g_quoteProtocol)
        return 1;
    if (sub == ReplyOfQuote || sub == ReplyOfExtQuote) {
        if (sub == ReplyOfQuote)
            g_quoteProtocol->DecodeSingleQuote(Code, &m_quote, nullptr);
        else
            g_quoteProtocol->DecodeExt9210(&m_quote, &m_quoteExtra);
        PostToUnitViews(WM_HQ_PUSH, static_cast<WPARAM>(StockIndex)); // the host tells a change only once
    } else if (sub == ReplyOfStatistics) {
        g_quoteProtocol->DecodeExdayCache();
        CalcAllSeries();
        m_calcDirty = true;
    } else if (sub >= FirstPageNumber && sub != m_awaitedPage) {
        return 1; // asked for by a period that is not shown any more
    } else {
        if (!m_requestPending && m_barCount > 0)
            m_dataReady = false; // nobody asked for more: these replace what is shown
        const bool isFirst = !m_dataReady;
        LoadBars(1);
        if (isFirst)
            OnFirstBars();
        LoadBarsForAverages();
    }
    if (m_drag == Drag::None || m_drag == Drag::View)
        Repaint();
    if (m_keyCursorOn && m_barCount > 0)
        PlaceKeyCursor(m_cursorBar);
    return 1;
}

int CFxtUnit::OnTick(bool force)
{
    if (m_barCount == 0 || !m_dataReady)
        return 1;
    // What was traded in bars that the chart has not seen, only the host can tell.
    if (!IsLocalData() && !m_requestPending && GetElapsedBars() > m_todayBars + 1)
        return OnReload(false);
    const float last = m_quote.last;
    ReadQuote();
    if (HasNewDayToGroup()) {
        m_groupedDay = GetTradingDate(); // once: the host may not count the day yet
        m_localLoaded = false;
        OnReload(false);
        if (!m_dataReady)
            return 1;
    }
    UpdateLastBar(force);
    UpdateOverlays();
    if (m_isCompact && last != m_quote.last)
        m_isPictureStale = true;
    if ((m_isPictureStale || m_calcDirty) && m_drag == Drag::None)
        Repaint();
    return 1;
}

// For outside modules: the instrument and what its indicator over the bars last gave.
void CFxtUnit::ExportCursorData() const
{
    CursorData& shared = g_cursorData;
    shared = {};
    shared.market = static_cast<std::uint8_t>(Market);
    text::SetField(shared.code, text::Field(Code->code));
    shared.last = m_quote.last;
    shared.bid = m_quote.bid[0];
    shared.ask = m_quote.ask[0];
    const FxtSeries* series = FindSeries(0, IndicatorFormula);
    for (size_t i = 0; series && m_barCount > 0 && i < std::min(series->lines.size(), std::size(shared.values)); ++i)
        shared.values[i] = series->lines[i].empty() ? NoValue : series->lines[i][static_cast<size_t>(m_barCount - 1)];
}

// ---- Commands of menus and bars

int CFxtUnit::OnCommand(std::uint32_t command, WPARAM wParam, LPARAM lParam)
{
    const std::weak_ptr<bool> life = m_life; // a new login while a dialog is open replaces this chart
    const int value = static_cast<int>(wParam);
    CommandResult result = RunIndicatorCommand(command, value, static_cast<int>(lParam));
    if (result == CommandResult::Unknown)
        result = RunTemplateCommand(command, value, lParam == 1);
    if (result == CommandResult::Unknown)
        result = RunChartCommand(command, value);
    if (result == CommandResult::Unknown)
        return CUnit::ProcessMsg(command, wParam, lParam);
    if (result == CommandResult::Changed && !life.expired())
        Repaint();
    return result != CommandResult::Refused;
}

CFxtUnit::CommandResult CFxtUnit::RunIndicatorCommand(std::uint32_t command, int value, int number)
{
    using enum CommandResult;
    switch (command) {
    case WM_UNIT_INDEXCMD: ChooseMainIndicator(value); return Changed;
    case WM_UNIT_INDEXMENU: ChoosePaneIndicator(value); return Changed;
    case WM_UNIT_PICKINDEX: ChoosePaneIndicator(CommandReplacePaneIndicator); return Changed;
    case WM_UNIT_APPLYINDEX:
    case WM_UNIT_APPLYINDEX2:
        SetPaneIndex(std::max(m_curPane, m_paneCount > 1 ? 1 : 0), value,
            command == WM_UNIT_APPLYINDEX ? static_cast<int>(IndicatorFormula) : SpecialSeries, true, true);
        return Changed;
    case WM_UNIT_INDEXNOTE: {
        if (value == 0)
            return RunIndicatorCommand(WM_UNIT_CLEARSIGNALS, 0, 0);
        const int kind = value == 1 ? SystemFormula : ColorBarFormula;
        const tag_INDEXINFO* info = g_formulas ? g_formulas->GetIndexInfo(kind, number) : nullptr;
        if (!info || info->status & FaultyFormula)
            return Refused;
        SetSignalSeries(kind, info->number, true);
        return Changed;
    }
    case WM_UNIT_CLEARSIGNALS: RemoveSignalSeries(true); return Changed;
    case WM_UNIT_INDEXRELOAD:
        CalcAllSeries();
        m_calcDirty = true;
        return Changed;
    case WM_UNIT_INDEXPARAM:
    case WM_UNIT_EDITFORMULA: ShowParameters(command == WM_UNIT_EDITFORMULA); return Done;
    case WM_UNIT_FORMULANOTE: ShowUsageNote(); return Done;
    case WM_UNIT_SENDINDEX: SendIndicator(); return Done;
    case WM_UNIT_DELINDEX: m_selection = {}; [[fallthrough]];
    case WM_UNIT_INDEXCMD3: DeleteSelected(); return Done;
    default: return Unknown;
    }
}

CFxtUnit::CommandResult CFxtUnit::RunTemplateCommand(std::uint32_t command, int value, bool isKept)
{
    using enum CommandResult;
    switch (command) {
    case WM_UNIT_SAVETEMPLATE: SaveTemplate(); return Changed;
    case WM_UNIT_APPLYTEMPLATE: ApplyTemplate(value, isKept); return Changed;
    case WM_UNIT_TEMPLATEOFF: TakeTemplateOff(); return Changed;
    case WM_UNIT_GROUPCHANGED: OnGroupChanged(); return Changed;
    case WM_UNIT_TEMPLATESCHANGED: // they may have other numbers now
        m_templateKept = -1;
        if (FindBoundTemplate(Code) < 0)
            TakeTemplateOff();
        else if (m_templateIndex >= 0)
            m_templateIndex = FindBoundTemplate(Code);
        MakeRoomForBars();
        return Changed;
    default: return Unknown;
    }
}

CFxtUnit::CommandResult CFxtUnit::RunChartCommand(std::uint32_t command, int value)
{
    using enum CommandResult;
    switch (command) {
    // Bars
    case WM_UNIT_SETPERIOD: SetPeriod(value, true, true, true); return Done;
    case WM_UNIT_RIGHTSMODE:
        CancelCursor();
        SetRightsMode(g_state.adjustment.mode);
        return Changed;
    case WM_UNIT_HISTRECALL: return OpenDay(value == 1) ? Done : Refused;
    case WM_UNIT_RANGESTAT:
        if (const auto [first, last] = value == 0 ? m_bandBars : std::pair(m_firstBar, m_lastBar); last > first)
            ShowRangeStatistics(first, last);
        return Done;
    case WM_UNIT_SHAPEPICK: MatchBand(); return Done;
    case WM_FXT_ZOOMOUT: ZoomOut(); return Done;
    case WM_FXT_ZOOMIN: ZoomIn(); return Done;

    // Overlaid instruments
    case WM_UNIT_OVERLAYPICK:
        if (GetOverlays().size() >= MaximumOverlays)
            ShowMessageBox(Host ? Host->m_hWnd : 0, "超过叠加的最大品种数!", MB_OK | MB_ICONWARNING);
        else
            AddOverlayByChoice();
        return Changed;
    case WM_UNIT_DELOVERLAY:
        RemoveOverlays();
        OverlayMemory.codes.clear();
        g_charts.klineAxis = OrdinaryScale; // of the next chart as well
        return RunChartCommand(WM_UNIT_SETAXIS, OrdinaryScale);

    // Panes and their look
    case WM_UNIT_SETAXIS:
        m_axisMode = std::clamp(value, 0, static_cast<int>(GoldenScale));
        ResetPan();
        m_calcDirty = true;
        return Changed;
    case WM_UNIT_WINDOWS: SetPaneCount(value); return Changed;
    case WM_UNIT_SWITCHBAR: MakeRoomForBars(); return Changed;
    case WM_UNIT_INDEXCMD2: ChooseDrawingColor(); return Done;
    case WM_FXT_ZOOMUNIT:
        PostFrameCommand(HostOption ? CommandSwitchChart : CommandBack); // the chart alone; back to the page before
        return Done;
    default: return Unknown;
    }
}
