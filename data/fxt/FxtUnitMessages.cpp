// What the page tells the chart.

#include "data/fxt/FxtUnit.h"
#include "data/fxt/UnitTabDlg.h"
#include "data/bridge/CursorData.h"
#include "data/bridge/ModuleEntries.h"
#include "data/controls/GdiKit.h"
#include "data/ids/ChartCommands.h"
#include "data/ids/FrameCommands.h"
#include "data/ids/Messages.h"
#include "data/pages/PageServices.h"
#include "data/pages/UnitView.h"
#include "data/pages/unit/CostBars.h"
#include "data/pages/unit/UnitPaint.h"
#include "data/quote/QuoteProtocol.h"
#include "data/store/settings/GlobalState.h"
#include "data/store/ShellServices.h"
#include "data/store/settings/UserSettings.h"
#include "data/pages/IndicatorTemplates.h"
#include "data/formula/indicators/IndexDialogs.h"
#include "modules/formulacalc/CalcInterface.h"
#include "platform/base/Text.h"

#include <algorithm>
#include <utility>

namespace
{

// Takes every message for the chart and passes it on to the part that handles it. ProcessMsg sorts
// them in a fixed order: placing, painting and the instrument first, then commands, mouse, keys,
// quotes, cross-hair and changes made elsewhere; what is left goes to the base class. Handlers
// change the bars, panes or layout, call Spoil for what has to be worked out again, and end in a
// Repaint, at once or once a drag is over. Bars come by LoadBars, either at once or later through
// OnReply, and both ways must do the same work on the first ones.
constexpr std::uint32_t firstCommand = WM_UNIT_SETPERIOD;
constexpr std::uint32_t lastCommand = WM_FXT_ZOOMUNIT;

} // namespace

// Only the five messages of the first switch are handled without an instrument. Everything below
// that test may use Code without asking again, so a handler that needs an instrument belongs
// there.
int CFxtUnit::ProcessMsg(std::uint32_t message, WPARAM wParam, LPARAM lParam)
{
    switch (message) {
    case WM_UNIT_PLACE: return OnPlace(wParam, lParam);
    case WM_PAINT: return OnPaint(wParam == 1);
    case WM_UNIT_SETCODE: return OnSetCode(wParam, lParam);
    case WM_UNIT_SETFLAG: m_marks.isMarked = wParam != 0; return 1;
    case WM_UNIT_GETFLAG: return m_marks.isMarked;
    default: break;
    }
    if (!Code)
        return CUnit::ProcessMsg(message, wParam, lParam);
    // The whole range of numbers counts as commands of the chart, so a message added between these
    // two ends lands in OnCommand and no longer reaches the tests below. One that no runner knows
    // still gets to the base class from there.
    if (message >= firstCommand && message <= lastCommand)
        return OnCommand(message, wParam, lParam);
    if ((message >= WM_MOUSEMOVE && message <= WM_RBUTTONUP) || message == WM_MOUSEWHEEL)
        return OnMouse(message, wParam, { GET_X_LPARAM(lParam), GET_Y_LPARAM(lParam) });

    if (message == WM_KEYDOWN)
        return OnKey(static_cast<int>(wParam), static_cast<int>(lParam));
    // Steps only through day bars. With another period, or without bars, the message falls through
    // to the handlers below.
    if (message == WM_UNIT_STEPBAR && m_bars.GetPeriod() == PeriodDay && m_bars.GetCount() > 0)
        return OnStepBar(wParam == 1 ? 1 : -1, reinterpret_cast<RecalledBar*>(lParam));
    // These two say whether they took the message. OnChangeElsewhere says nothing, so the base
    // class hears of those changes too.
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
        if (m_dayWindow) // only pages are told of quotes
            m_dayWindow->SendToUnits(message, wParam);
        // The number in the message is that of the instrument quoted. Pushes for others are passed
        // to the day window above, but do not touch this chart.
        if (static_cast<int>(wParam) == StockIndex)
            OnTick(message == WM_HQ_PUSHFULL);
        return true;
    case WM_TIMER:
        // A lost reply is looked for first, because asking again may replace the bars that the
        // tick then updates. Other timers are swallowed without effect.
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
    // The item counts only if the selected mark is of this kind; otherwise -1 stands for no
    // particular item.
    case WM_UNIT_INFOMINE: OpenMineInfo(ThunderMine, m_marks.selection.kind == ThunderMine ? m_marks.selection.item : -1); return true;
    case WM_UNIT_CANCEL:
        m_drawnLines.OnMouseLost();
        // The mouse is set free only if a drag was really going on. The kind is reset in the same
        // step, so a button that goes up later finds no drag to finish.
        if (std::exchange(m_drag.kind, Drag::None) != Drag::None)
            ClipCursor(nullptr);
        if (wParam == 1)
            CloseDataWindow();
        else
            CancelCursor();
        return true;
    case WM_MOUSELEAVE: // the cross stays, so that the hand can reach the figures beside it
        m_tip.UpdateTipText(Host, {});
        if (std::exchange(m_hasBoxes, false))
            UpdateCursor();
        return true;
    case WM_UNIT_MOUSELEFT:
        m_tip.UpdateTipText(Host, {});
        // A cross at the mouse is cancelled, one that stands on a bar stays, and any other state
        // is dropped.
        if (m_marks.cursor.state == FxtCursor::AtPoint)
            CancelCursor();
        else if (m_marks.cursor.state != FxtCursor::OnBar)
            DropCursor();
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
        if (m_bars.IsReady() && (wParam == ']' || wParam == '[')) // also out of a period that has no bars
            CyclePeriod(wParam == ']' ? 1 : -1);
        return;
    case WM_UNIT_REPAINTALL:
        m_layout.m_isFlipped = g_charts.isKlineFlipped;
        UpdateDataWindow();
        MakeRoomForStrip();
        return Repaint();
    case WM_FXT_SETPERIOD:
        // The bars that the chart has are those of the old period. New ones are loaded when the page reloads, or else before the
        // next picture.
        if (number != m_bars.GetPeriod() && TakePeriod(number, Whose::User)) {
            // The state of the bars is read before Restart changes it. A chart that has bars,
            // awaits them or already owes a reload will owe one now; one that has never asked for
            // bars does not start here. OnPaint settles the debt.
            m_isReloadDue = m_bars.IsReady() || m_bars.IsAwaiting() || m_isReloadDue;
            OnBars(m_bars.Restart());
        }
        return;
    case WM_FXT_SETINDEX: SetPaneIndex(m_panes.GetChosenPane(), number, IndicatorFormula, CFxtPanes::Replace); return;
    case WM_UNIT_FORMULASCHANGED:
        m_panes.OnFormulasChanged();
        m_strip.Place(m_layout.m_axisWidth);
        OnPanesChanged();
        return Repaint();
    case WM_UNIT_MARKSCHANGED: LoadMines(); return Repaint();
    case WM_UNIT_INFONOTIFY:
        // Only the numbers 4 and 7 concern these marks, and only a chart that has such marks loads
        // them again.
        if (CKlineInfoMine* trades = wParam == 4 || wParam == 7 ? FindMine(CjmxMine) : nullptr) {
            trades->LoadMines(Code, m_bars.GetBars(), m_bars.GetPeriod());
            Repaint();
        }
        return;
    default: break;
    }
    // Registered messages get their numbers at run time and so cannot be cases of the switch. The
    // test for zero keeps an empty message from matching an entry that was not registered.
    if (message && message == g_registeredMessages[SendMineMessage])
        OnMineTitles(number, static_cast<int>(lParam));
    else if (message && message == g_registeredMessages[ReReadNoticeMessage])
        ReadDiary(wParam != 0);
}

// Tells whether a command makes sense for the chart as it is now. Those with a condition of their
// own are tested first, and the list holds those that need none.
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
        return m_bars.GetPeriod() == PeriodDay && m_bars.GetCount() > 0;
    if (message == WM_UNIT_RANGESTAT)
        return m_bars.GetCount() > 1;
    // A shape can be matched only after a band has been drawn with the right button, which sets
    // these bars; a negative first bar means there is none.
    if (message == WM_UNIT_SHAPEPICK)
        return m_bandBars.first >= 0;
    if (message == WM_UNIT_SENDINDEX)
        return UQJ_TransSpecialData != nullptr;
    if (message == g_registeredMessages[ReReadNoticeMessage])
        return true;
    return std::ranges::find(taken, message) != std::end(taken);
}

// The present value of a setting that has several choices. Empty means that the command is no such
// choice, which differs from a choice of 0.
std::optional<WPARAM> CFxtUnit::GetChoice(std::uint32_t message) const
{
    if (message == WM_UNIT_SETAXIS)
        return m_layout.m_axisMode;
    if (message == WM_UNIT_WINDOWS)
        return m_layout.m_paneCount;
    return {};
}

int CFxtUnit::OnPlace(WPARAM wParam, LPARAM lParam)
{
    CUnit::ProcessMsg(WM_UNIT_PLACE, wParam, lParam);
    if (IsRectEmpty())
        CloseDataWindow();
    // The rectangle just placed has its full height again. If the flag stayed true,
    // MakeRoomForStrip would think the strip's height already taken off and the two would overlap.
    m_hasStrip = false;
    MakeRoomForStrip();
    return 1;
}

// The chart gives up some height for the row of buttons below it, if the user wants that row.
void CFxtUnit::MakeRoomForStrip()
{
    // The height is tested only while the strip is not there yet. A unit one and a half strips
    // high gets its strip and keeps half a strip; testing that rest again would take the strip
    // away, and each call would switch it.
    const bool isWanted = m_strip.IsWanted() && (m_hasStrip || LocalRect.Height() > StripHeight);
    if (isWanted != m_hasStrip) {
        // The height changes only when the strip comes or goes, so further calls do not shrink the
        // unit bit by bit.
        const int height = isWanted ? -StripHeight : StripHeight;
        Rect.bottom += height;
        LocalRect.bottom += height;
        m_hasStrip = isWanted;
    }
    // Done even if the strip has not changed, because OnPlace comes here with a new rectangle as
    // well.
    m_layout.m_rcDraw = LocalRect;
    Spoil(Places);
    m_strip.Place(m_layout.m_axisWidth);
}

int CFxtUnit::OnPaint(bool reload)
{
    if (!Host || IsRectEmpty())
        return 1;
    if (!Code) {
        const CUnitDC empty(*this);
        return 1;
    }
    UpdateDataWindow(); // it has the colours of the scheme
    // A reload that was put off, as after a change of period, is made here, before the statistics
    // and the older bars are asked for. Those depend on which bars the chart holds.
    if (reload || m_isReloadDue)
        OnReload(false);
    RequestStatistics();
    LoadBarsForAverages(); // the page may have opened the costs
    Repaint();
    return 1;
}

int CFxtUnit::OnSetCode(WPARAM wParam, LPARAM lParam)
{
    // The base class overwrites these three, so they are kept to see afterwards what has changed.
    const int oldGroup = CodeGroup;
    const int oldIndex = StockIndex;
    const bool wasFund = IsHkOrHg;
    const int result = CUnit::ProcessMsg(WM_UNIT_SETCODE, wParam, lParam);
    // The same instrument again leaves bars, view and selection alone. Without any bars it goes
    // through the whole start once more.
    if (oldIndex == StockIndex && m_bars.GetCount() > 0)
        return result;
    DropCursor();
    if (StockIndex < 0) // all instruments may get other numbers now; the overlays come back with the next bars
        OnPanesChanged(m_panes.HideOverlays());
    m_marks.selection = {};
    // Marks and range refer to bars of the old instrument by number and would point at unrelated
    // ones in the new.
    m_marks.rangeStart = m_marks.rangeEnd = -1;
    m_layout.ResetPan();
    KeepZoom();
    OnBars(m_bars.BeginInstrument());
    const bool isOtherGroup = CodeGroup != oldGroup && !IsInLayout() && !m_layout.m_isCompact;
    // The order matters: a template that does not belong to this instrument goes first, then the
    // panes follow the new group, and a bound template comes last so that it has the final word.
    const int bound = FindBoundTemplate(Code);
    if (bound < 0)
        TakeTemplateOff();
    if (isOtherGroup)
        OnPanesChanged(m_panes.OnGroupChanged());
    else if (IsHkOrHg != wasFund)
        m_panes.FitMainIndicator();
    if (bound >= 0)
        ApplyTemplate(bound, false);
    Spoil(Scales);
    return result;
}

int CFxtUnit::OnReload(bool wait)
{
    m_strip.Place(m_layout.m_axisWidth);
    // Bars read from local data have nothing newer to fetch, so once loaded they are not given up.
    if (m_bars.IsLocalData() && m_bars.IsLocalLoaded())
        return 1;
    // Cleared before loading, so that the next picture does not reload a second time.
    m_isReloadDue = false;
    KeepZoom();
    OnBars(m_bars.Forget());
    // The old bars are gone by now, but new ones are not asked for in this call.
    if (wait)
        return 1;
    LoadBars(CFxtBars::ToShow);
    // Bars that were there at once get here what OnReply gives those that come later. A change to
    // one path belongs in the other.
    if (m_bars.IsReady()) {
        OnFirstBars();
        LoadBarsForAverages();
    }
    return 1;
}

void CFxtUnit::AskAgainWhenLost()
{
    // With bars on show only the lost page is asked for again, which leaves the picture as it is;
    // without them everything starts afresh.
    if (!m_bars.IsReplyLost())
        return;
    if (m_bars.IsReady())
        LoadBars(CFxtBars::Again);
    else
        OnReload(false);
}

void CFxtUnit::OnFirstBars()
{
    // The quote is read before the last bar is brought up to date, in the same order as in OnTick.
    m_bars.ReadQuote();
    UpdateLastBar(false);
    UpdateBarTexts();
    Spoil(Scales);
}

bool CFxtUnit::HasCostsBeside() const
{
    // The cast gives null for a host of another type, which then counts as a page without costs.
    const auto* page = dynamic_cast<const CUnitView*>(Host);
    return page && std::ranges::find(page->UnitTypes, CB_UNIT) != page->UnitTypes.end();
}

// Averages need bars from before the chart's left edge, and the costs beside it many more. Without them averages would begin somewhere in
// the middle, and the costs of a day change while the user zooms. A line that was drawn some days ago may begin on an older one, too; it is
// looked for as far back as the costs need them.
void CFxtUnit::LoadBarsForAverages()
{
    constexpr int longestAverage = 60;
    const auto needsMore = [&] {
        // Bars held to the left of the view. With 299 as the last bar and 250 wanted, 299 + 1 -
        // 250 leaves 50, too few for an average over 60. The result is negative if the view wants
        // more bars than there are.
        const int before = m_layout.m_lastBar + 1 - m_layout.m_barsWanted;
        const bool mayNeedMore = before < CostBars && !m_bars.HasAll();
        return mayNeedMore && (before < longestAverage || HasCostsBeside() || m_drawnLines.LackBars());
    };
    // Goes on while pages come at once. If the count stays the same, the page is still on its way
    // or cannot be had, and the loop ends instead of turning forever; OnReply calls again when the
    // page is there. Starting at -1 lets the first round run.
    for (int held = -1; needsMore() && held != m_bars.GetCount();) {
        held = m_bars.GetCount();
        LoadOlderBars(); // a page that is stored here comes at once
    }
}

// One page of them, which leaves the view as it is.
bool CFxtUnit::LoadOlderBars()
{
    // One page at a time: while a reply is awaited no other is asked for.
    const bool canLoad = m_bars.GetCount() > 0 && !m_bars.HasAll() && !m_bars.IsAwaiting() && !m_bars.IsLocalData();
    return canLoad && LoadBars(CFxtBars::ForAverages);
}

int CFxtUnit::OnReply(int sub)
{
    if (sub < FirstFxtReply || !g_quoteProtocol)
        return 1;
    if (sub == ReplyOfQuote || sub == ReplyOfExtQuote) {
        m_bars.TakeQuoteReply(sub);
        PostToUnitViews(WM_HQ_PUSH, static_cast<WPARAM>(StockIndex)); // the host tells a change only once
    } else if (sub == ReplyOfStatistics) {
        g_quoteProtocol->DecodeExdayCache();
        m_panes.CalcAllSeries();
        Spoil(Scales);
    } else if (sub == ReplyOfDays) {
        m_bars.TakeDays();
        m_panes.CalcAllSeries();
        UpdateBarTexts();
        Spoil(Scales);
    } else if (sub >= FirstOverlayReply) {
        // Any number from here upwards that is not one of the replies above counts as an
        // overlay's. Replies with pages of bars therefore need lower numbers.
        if (m_panes.TakeOverlayDays(sub))
            Spoil(Scales);
    } else if (!m_bars.IsAwaited(sub)) {
        return 1; // asked for by a period that is not shown any more
    } else {
        const BarChange change = m_bars.TakePage();
        OnBars(change);
        // Nothing was held before this page, so it is the first of a new load; later pages only
        // add to what is shown.
        if (change.held == 0)
            OnFirstBars();
        LoadBarsForAverages();
    }
    // Repainting would disturb a drag of a series, border or band. The picture then waits until
    // the button goes up, when OnButtonUp repaints.
    if (m_drag.kind == Drag::None || m_drag.kind == Drag::View)
        Repaint();
    // This cross belongs to a bar and not to a point, so it is placed again when bars or scales
    // may have moved.
    if (m_marks.cursor.state == FxtCursor::OnBar && m_bars.GetCount() > 0)
        PlaceKeyCursor(m_marks.cursor.bar);
    return 1;
}

int CFxtUnit::OnTick(bool force)
{
    if (m_bars.GetCount() == 0 || !m_bars.IsReady())
        return 1;
    // Kept before ReadQuote overwrites it, for the comparison below.
    const float last = m_bars.GetQuote().last;
    m_bars.ReadQuote();
    // A gap between bars and quote cannot be closed by changing the last bar, so all are loaded
    // again. If they are not there at once, OnReply carries on later.
    if (m_bars.MissesBars()) {
        OnReload(false);
        if (!m_bars.IsReady())
            return 1;
    }
    UpdateLastBar(force);
    if (m_panes.UpdateOverlays())
        Spoil(Scales);
    if (m_layout.m_isCompact && last != m_bars.GetQuote().last)
        Spoil(Picture);
    // During a drag the chart stays marked as stale, so a later tick or the end of the drag draws
    // it.
    if (m_stale != Fresh && m_drag.kind == Drag::None)
        Repaint();
    return 1;
}

// For outside modules: the instrument and what its indicator over the bars last gave.
void CFxtUnit::ExportCursorData() const
{
    CursorData& shared = g_cursorData;
    // Emptied first, so that nothing of the previous instrument remains when this one has fewer
    // lines or no indicator.
    shared = {};
    shared.market = static_cast<std::uint8_t>(Market);
    text::SetField(shared.code, text::Field(Code->code));
    shared.last = m_bars.GetQuote().last;
    shared.bid = m_bars.GetQuote().bid[0];
    shared.ask = m_bars.GetQuote().ask[0];
    const FxtSeries* series = m_panes.FindSeries(0, IndicatorFormula);
    // Takes the value at the newest bar from as many lines as both sides have: three lines fill
    // the first three places. A line without values gives NoValue, and any other must reach to the
    // newest bar.
    for (size_t i = 0; series && m_bars.GetCount() > 0 && i < std::min(series->lines.size(), std::size(shared.values)); ++i)
        shared.values[i] = series->lines[i].empty() ? NoValue : series->lines[i][static_cast<size_t>(m_bars.GetCount() - 1)];
}

// ---- Commands of menus and bars

int CFxtUnit::OnCommand(std::uint32_t command, WPARAM wParam, LPARAM lParam)
{
    const std::weak_ptr<bool> life = m_life; // a new login while a dialog is open replaces this chart
    const int value = static_cast<int>(wParam);
    // The three runners are asked in turn, and Unknown hands the command to the next. A command
    // known to two of them is carried out by the first.
    CommandResult result = RunIndicatorCommand(command, value, static_cast<int>(lParam));
    if (result == CommandResult::Unknown)
        result = RunTemplateCommand(command, value, lParam == 1);
    if (result == CommandResult::Unknown)
        result = RunChartCommand(command, value);
    if (result == CommandResult::Unknown)
        return CUnit::ProcessMsg(command, wParam, lParam);
    // If the chart has been replaced meanwhile, no member may be touched; the result is a local
    // value and can still be returned.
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
        SetPaneIndex(m_panes.GetChosenPane(), value, command == WM_UNIT_APPLYINDEX ? static_cast<int>(IndicatorFormula) : SpecialSeries,
            CFxtPanes::Replace);
        return Changed;
    case WM_UNIT_INDEXNOTE: {
        // 0 takes all signals off, 1 means a system formula, and any other value a colour bar
        // formula; the number then picks the formula within its kind.
        if (value == 0)
            return RunIndicatorCommand(WM_UNIT_CLEARSIGNALS, 0, 0);
        const int kind = value == 1 ? SystemFormula : ColorBarFormula;
        const tag_INDEXINFO* info = g_formulas ? g_formulas->GetIndexInfo(kind, number) : nullptr;
        if (!info || info->status & FaultyFormula)
            return Refused;
        OnPanesChanged(m_panes.SetSignalSeries(kind, info->number));
        return Changed;
    }
    case WM_UNIT_CLEARSIGNALS:
        // Both kinds are cleared, as either may be on show; -1 stands for no formula.
        for (const int kind : { SystemFormula, ColorBarFormula })
            OnPanesChanged(m_panes.SetSignalSeries(kind, -1));
        return Changed;
    case WM_UNIT_INDEXRELOAD:
        if (m_dayWindow)
            m_dayWindow->SendMessage(command);
        m_panes.CalcAllSeries();
        Spoil(Scales);
        return Changed;
    case WM_UNIT_INDEXPARAM:
    case WM_UNIT_EDITFORMULA: ShowParameters(command == WM_UNIT_EDITFORMULA); return Done;
    case WM_UNIT_FORMULANOTE:
        if (const FxtSeriesPtr series = GetMeantSeries())
            ShowUsageNote(Host, series->kind, series->info->code);
        return Done;
    case WM_UNIT_SENDINDEX: SendIndicator(); return Done;
    // Without a selection DeleteSelected cannot act on the series that was picked, while the
    // command below deletes with the selection in force.
    case WM_UNIT_DELINDEX: m_marks.selection = {}; [[fallthrough]];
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
    case WM_UNIT_GROUPCHANGED: OnPanesChanged(m_panes.OnGroupChanged()); return Changed;
    case WM_UNIT_TEMPLATESCHANGED:
        // The template bound to this instrument may just have been deleted. It is taken off before
        // the panes learn of the new list.
        if (FindBoundTemplate(Code) < 0)
            TakeTemplateOff();
        m_panes.OnTemplatesChanged();
        MakeRoomForStrip();
        return Changed;
    default: return Unknown;
    }
}

CFxtUnit::CommandResult CFxtUnit::RunChartCommand(std::uint32_t command, int value)
{
    using enum CommandResult;
    switch (command) {
    // Bars
    case WM_UNIT_SETPERIOD: SetPeriod(value); return Done;
    case WM_UNIT_RIGHTSMODE:
        CancelCursor();
        // The new mode comes from the shared state and not from the command, so it must be set
        // there before the command is sent.
        SetRightsMode(g_state.adjustment.mode);
        return Changed;
    case WM_UNIT_HISTRECALL: return OpenDay(value == 1) ? Done : Refused;
    case WM_UNIT_RANGESTAT:
        // 0 means the band drawn with the mouse, anything else all bars in view. A single bar, or
        // no band at all, shows nothing.
        if (const auto [first, last] = value == 0 ? m_bandBars : std::pair(m_layout.m_firstBar, m_layout.m_lastBar); last > first)
            ShowRangeStatistics(first, last);
        return Done;
    case WM_UNIT_SHAPEPICK: MatchBand(); return Done;
    case WM_FXT_ZOOMOUT: ZoomOut(); return Done;
    case WM_FXT_ZOOMIN: ZoomIn(); return Done;

    // Overlaid instruments
    case WM_UNIT_OVERLAYPICK:
        // The box tells the user that no more instruments can be laid over the chart.
        if (m_panes.GetOverlays().size() >= MaximumOverlays)
            ShowMessageBox(Host ? Host->m_hWnd : 0, "超过叠加的最大品种数!", MB_OK | MB_ICONWARNING);
        else
            AddOverlayByChoice();
        return Changed;
    case WM_UNIT_DELOVERLAY:
        OnPanesChanged(m_panes.RemoveOverlays());
        OverlayMemory.codes.clear();
        g_charts.klineAxis = OrdinaryScale; // of the next chart as well
        // The scale goes back to ordinary through its own command, which also remembers the
        // overlays, now none, and resets the pan.
        return RunChartCommand(WM_UNIT_SETAXIS, OrdinaryScale);

    // Panes and their look
    case WM_UNIT_SETAXIS:
        // Keeps a number from outside within the known scales: -1 becomes 0, and anything above
        // the last becomes GoldenScale.
        m_layout.m_axisMode = std::clamp(value, 0, static_cast<int>(GoldenScale));
        m_panes.RememberOverlays();
        m_layout.ResetPan();
        Spoil(Scales);
        return Changed;
    case WM_UNIT_WINDOWS: OnPanesChanged(m_panes.SetPaneCount(value)); return Changed;
    case WM_UNIT_SWITCHBAR: MakeRoomForStrip(); return Changed;
    case WM_UNIT_INDEXCMD2: ChooseDrawingColor(); return Done;
    case WM_FXT_ZOOMUNIT:
        PostFrameCommand(IsInLayout() ? CommandSwitchChart : CommandBack); // the chart alone; back to the page before
        return Done;
    default: return Unknown;
    }
}
