// What the page tells the chart: placing, keys, mouse, timers, new quotes.

#include "data/ids/ChartCommands.h"
#include "data/ids/FrameCommands.h"
#include "data/ids/Messages.h"
#include "data/pages/ChartPair.h"
#include "data/pages/ChartRouting.h"
#include "data/pages/PageServices.h"
#include "data/pages/UnitView.h"
#include "data/pages/unit/UnitPaint.h"
#include "data/quote/QuoteProtocol.h"
#include "data/store/settings/GlobalState.h"
#include "data/store/table/Instruments.h"
#include "data/store/LinkState.h"
#include "data/store/table/HostClock.h"
#include "data/zst/ZstOptions.h"
#include "data/zst/ZstUnit.h"

#include <algorithm>
#include <utility>

// Receives what the page sends to an intraday chart and turns it into loads, recalculations and
// repaints. ProcessMsg is the entrance: placing, painting and a new instrument work without a
// Code, the rest needs one, and what isn't known here goes on to CUnit. LoadData is the full path,
// from the choice of days through minutes, news and trades to indicators and scales. Replies,
// pushes and timers take the shorter way through OnMinutesChanged when m_minutes reports something
// new. Keys are offered to drawn lines, price picking and news marks before they move the cursor.
int CZstUnit::ProcessMsg(std::uint32_t message, WPARAM wParam, LPARAM lParam)
{
    const auto base = [&] { return CUnit::ProcessMsg(message, wParam, lParam); };
    const auto done = [](int result = 1) { return result; };
    const CPoint at { GET_X_LPARAM(lParam), GET_Y_LPARAM(lParam) };
    // These three come before the test of Code, since a chart must be able to get its instrument,
    // its place and a first painting while it has none.
    if (message == WM_UNIT_SETCODE)
        return OnSetCode(wParam, lParam);
    if (message == WM_UNIT_PLACE)
        return OnPlace(wParam, lParam);
    // The page uses WM_PAINT with its own parameters: wParam 1 asks for a reload, and an lParam
    // other than 0 makes that reload go without requests.
    if (message == WM_PAINT)
        return OnPaint(wParam == 1, static_cast<WPARAM>(lParam));
    // From here on Code is set, and the handlers below may use it without asking again.
    if (!Code)
        return base();

    switch (message) {
    // Small charts leave keys to the base class but swallow characters, so the pane keys * and /
    // do nothing there.
    case WM_KEYDOWN: return IsSmallChart(Style) ? base() : OnKey(static_cast<int>(wParam));
    case WM_CHAR: return IsSmallChart(Style) ? 1 : OnChar(static_cast<int>(wParam));
    case WM_TIMER: return OnTimer(wParam);
    case WM_MOUSEMOVE:
    case WM_LBUTTONDOWN:
    case WM_LBUTTONUP:
    case WM_LBUTTONDBLCLK:
    case WM_RBUTTONDOWN:
    // The handlers count from the unit's own corner: a click at (130, 90) in a unit placed at
    // (100, 50) arrives as (30, 40).
    case WM_RBUTTONUP: return OnMouse(message, at - Rect.TopLeft());
    case WM_MOUSELEAVE: // the cross stays, so that the hand can reach the figures beside it
        ShowTip({});
        if (!m_cursor.isShown)
            HideCursor();
        return 1;
    case WM_UNIT_MOUSELEFT: OnMouseLeft(); return 1;
    case WM_COMMAND: Act([this, command = static_cast<int>(wParam)] { m_trading.Run(command); }); return 1;
    case WM_UNIT_INFONOTIFY:
        m_trading.TakeNotice(wParam, lParam);
        m_hotAreas.Clear(); // they hold places in the lists that were read anew
        Repaint();
        return 1;
    case WM_UNIT_INFOMINE: ShowMineInfo(static_cast<int>(wParam)); return 1;
    case WM_ZST_RANGESTAT: return OnRangeStatistics(wParam == 1);
    case WM_ZST_REPLAY: return OnReplay(wParam == 1);
    case WM_ZST_ISREPLAY: return m_minutes.m_replayOn;
    case WM_ZST_REPLAYSTEP: return OnReplayStep(wParam);

    case WM_QUOTE_REPLY: return OnReply(static_cast<int>(wParam));
    case WM_HQ_PUSH: return OnPush(static_cast<int>(wParam));
    case WM_UNIT_TICK: return OnTick();
    case WM_UNIT_RELOAD: return OnReload(wParam == 0);
    case WM_UNIT_DAYSCHANGED:
        OnReload(true);
        Repaint();
        return 1;
    case WM_UNIT_AUTOOVERLAY:
        OnReload(true);
        Repaint();
        // Unlike a change of days, this goes on to the base class after the reload.
        return base();
    case WM_UNIT_DELOVERLAY: return RemoveOverlays();
    case WM_UNIT_REPAINTALL:
        m_trading.LeavePicking();
        RecalcAndRepaint();
        return 1;

    case WM_UNIT_SETFLAG: m_unitFlag = static_cast<int>(wParam); return 1;
    case WM_UNIT_GETFLAG: return done(m_unitFlag != 0);
    case WM_UNIT_AUXPANE: return SetPane(static_cast<int>(wParam), lParam != 0);
    case WM_UNIT_AUXPANESTEP: return StepPane(wParam != 0);
    case WM_ZST_MOREDAYS: return ChangeDays(1);
    case WM_ZST_FEWERDAYS: return ChangeDays(-1);
    case WM_ZST_BACK: PostFrameCommand(CommandBack); return 1;

    case WM_UNIT_OVERLAYPICK: return PickOverlay();
    case WM_UNIT_FORMULASCHANGED: return OnIndicatorCommand(WM_UNIT_INDEXRELOAD, 0);
    case WM_UNIT_INDEXPARAM:
    case WM_UNIT_EDITFORMULA:
    case WM_UNIT_FORMULANOTE:
    case WM_UNIT_INDEXRELOAD:
    case WM_UNIT_ZSTMAININDEX:
    case WM_UNIT_ZSTDELINDEX:
    case WM_UNIT_ZSTPICKINDEX:
    case WM_UNIT_ZSTINDEX: return OnIndicatorCommand(message, wParam);
    default: return OnOtherMessage(message, wParam, lParam);
    }
}

// Messages of the information client. Their numbers are registered when the program starts, so they can't stand in the table.
int CZstUnit::OnOtherMessage(std::uint32_t message, WPARAM wParam, LPARAM lParam)
{
    // The test for 0 keeps message 0 from matching an entry of the table that holds no number.
    if (message && message == g_registeredMessages[SendMineMessage]) {
        OnMineTitles(static_cast<int>(wParam), lParam != 0);
        return 1;
    }
    if (message && message == g_registeredMessages[ReReadNoticeMessage]) {
        ShowDiary(wParam == 1);
        return 1;
    }
    return CUnit::ProcessMsg(message, wParam, lParam);
}

// Tells whether a command would find something to act on now, without running it: the indicator
// commands need an indicator that is meant, and deleting the main one needs it to be shown. With
// no Code the answer is no.
bool CZstUnit::TakesCommand(std::uint32_t message) const
{
    if (!Code || !message)
        return false;
    switch (message) {
    case WM_UNIT_INDEXPARAM:
    case WM_UNIT_EDITFORMULA:
    case WM_UNIT_FORMULANOTE: return GetMeantIndicator() != nullptr;
    case WM_UNIT_ZSTDELINDEX: return m_indicators.m_showsMain;
    case WM_UNIT_OVERLAYPICK:
    case WM_UNIT_DELOVERLAY:
    case WM_UNIT_ZSTMAININDEX:
    case WM_UNIT_ZSTPICKINDEX:
    case WM_UNIT_ZSTINDEX:
    case WM_UNIT_INFOMINE:
    case WM_ZST_RANGESTAT: return true;
    default: return message == g_registeredMessages[ReReadNoticeMessage];
    }
}

int CZstUnit::RemoveOverlays()
{
    // On a past day the shared settings stay as they are and the chart is merely loaded again.
    if (!IsPastDay()) { // the window of a past day has an overlay of its own
        g_charts.autoOverlays = 0;
        g_charts.intradayOverlays.clear();
        EndPair();
        g_zstOptions.spreadPartner.reset();
    }
    OnReload(true);
    Repaint();
    return 1;
}

int CZstUnit::OnPlace(WPARAM wParam, LPARAM lParam)
{
    // The base class goes first, so that m_rcWhole keeps the Rect that holds after the placing.
    CUnit::ProcessMsg(WM_UNIT_PLACE, wParam, lParam);
    m_rcWhole = Rect;
    if (!IsSmallChart(Style)) {
        FillPaneTabs();
        LayoutSwitchBars();
    }
    return 1;
}

int CZstUnit::OnPaint(bool reload, WPARAM waits)
{
    if (reload && Code)
        OnReload(waits == 0);
    Repaint();
    return 1;
}

// Drops everything that belonged to the former instrument and loads nothing; the new data come
// with a later reload. The hot areas go as well, because they hold places in the lists emptied
// here.
int CZstUnit::OnSetCode(WPARAM wParam, LPARAM lParam)
{
    const int result = CUnit::ProcessMsg(WM_UNIT_SETCODE, wParam, lParam);
    m_minutes.Forget();
    m_layout.Forget();
    m_marks.clear();
    m_dragStart = m_dragEnd = {};
    m_trading.Forget();
    // Also takes back the chosen news mark, whose index would point into the former list.
    SetMineTitles({});
    SelectPaneIndicator();
    m_hotAreas.Clear();
    ShowTip({});
    return result;
}

// Shows nothing yet: the page paints once all of its units have loaded.
int CZstUnit::OnReload(bool sendRequests)
{
    if (!IsSmallChart(Style)) {
        FillPaneTabs();
        LayoutSwitchBars();
    }
    LoadData(sendRequests);
    return 1;
}

// ---- New data

void CZstUnit::LoadData(bool sendRequests)
{
    // The order below matters. The number of days decides the pane and the slots, the minutes are
    // loaded into these, the news ask m_minutes for the date of the last day, and the indicators
    // are calculated from the loaded minutes. The scales come last.
    if (!Code)
        return;
    const MultiDay& days = GetDayChoice(*this);
    // A choice of days that is switched on counts as at least 1 extra day and at most ZstMostDays;
    // otherwise it is 0, the single day.
    const int extraDays = days.isOn && Style <= ZST_CELL ? std::clamp(days.days, 1, ZstMostDays) : 0;
    if (extraDays > 0)
        m_fullDay = true;
    GiveWayToDays(extraDays);
    ArrangeSlots(-1, extraDays);
    // The flag reaches the minutes alone. LoadMineTitles may still ask the information client when
    // it is false.
    m_minutes.Load(sendRequests, extraDays);
    LoadMineTitles();
    LoadTrades();
    m_trading.FollowPrice();
    m_indicators.Calc(*this, m_minutes);
    PrepareScales();
}

void CZstUnit::LoadTrades()
{
    m_trading.Load();
    m_hotAreas.Clear(); // they hold places in its lists
}

// Beside several days there is no room for the auction. It comes back with the single day.
void CZstUnit::GiveWayToDays(int extraDays)
{
    if (extraDays > 0 && Style == AuctionPane) {
        Style = PlainPane;
        m_hidesAuction = true;
    } else if (extraDays == 0 && std::exchange(m_hidesAuction, false) && Style == PlainPane) {
        Style = AuctionPane;
    }
    ShowChosenTab();
}

void CZstUnit::OnMinutesChanged()
{
    m_trading.FollowPrice();
    RecalcAndRepaint();
}

int CZstUnit::OnReply(int number)
{
    // Taken before the reply is read, because the reply can change the first day shown, and the
    // list of trades begins at that day.
    const int firstDay = m_minutes.GetDayDate(0);
    const bool hasNew = m_minutes.TakeReply(number);
    if (m_minutes.GetDayDate(0) != firstDay)
        LoadTrades(); // those since that day
    if (hasNew)
        OnMinutesChanged();
    return 1;
}

int CZstUnit::OnTimer(WPARAM timer)
{
    if (timer == UnitTimer5s)
        return OnRefreshTimer();
    if (timer == IntradaySlowTimer && Value == 0 && m_minutes.m_dataReady) {
        LoadMineTitles();
        Repaint();
    } else if (timer == IntradayTimer && ShowsNotices()) {
        m_infoBlink = !m_infoBlink;
        Repaint();
    }
    return 1;
}

int CZstUnit::OnRefreshTimer()
{
    // A lost load is started over from the beginning. Otherwise AskAgain is tried, and the chart
    // is recalculated just when it reports a change.
    if (m_minutes.IsLoadLost()) {
        LoadData(true);
        Repaint();
    } else if (m_minutes.AskAgain()) {
        OnMinutesChanged();
    }
    return 1;
}

int CZstUnit::OnPush(int index)
{
    const bool isOther = index != StockIndex;
    // A push for another instrument matters to a warrant or to a chart with overlays. Other charts
    // answer 1 and do no work.
    const bool followsOthers = IsWarrant() || m_minutes.m_overlayCount > 0;
    return isOther && !followsOthers ? 1 : OnTick();
}

int CZstUnit::OnTick()
{
    if (m_minutes.Follow())
        OnMinutesChanged();
    return 1;
}

// ---- Panes and days

int CZstUnit::SetPane(int pane, bool load)
{
    // The user has chosen a pane, so GiveWayToDays must not bring the auction back over that
    // choice later.
    m_hidesAuction = false;
    if (std::exchange(Style, pane) != pane)
        m_minutes.ChangePane();
    // GiveWayToDays turns the auction into PlainPane while there are extra days, so the choice of
    // days is reset before the reload.
    if (pane == AuctionPane && m_layout.m_extraDays > 0) {
        g_charts.today = {};
        OnReload(true);
    }
    if (!load)
        return 1;
    if (IsHqConnected() && !IsExtended)
        m_minutes.RequestPane(pane);
    m_indicators.Calc(*this, m_minutes);
    PrepareScales();
    ShowChosenTab();
    Repaint();
    return 1;
}

int CZstUnit::StepPane(bool backward)
{
    // No step while the data of a connected chart are still on their way or a line is being drawn.
    if (IsSmallChart(Style) || (IsHqConnected() && !m_minutes.m_dataReady) || m_drawnLines.IsDrawing()) {
        ShowChosenTab(); // a click may have chosen another one
        return 1;
    }
    const int chosen = m_hasSwitchBar ? m_pSwitchPanes->GetCurSel() : -1;
    // A tab that differs from the pane shown was just clicked, and it wins over the step.
    if (chosen >= 0 && chosen != Style)
        return SetPane(chosen, true);
    const int panes = GetPaneCount();
    // Adding panes - 1 steps back without going below 0: with 4 panes, 0 goes back to (0 + 3) % 4
    // = 3, and 3 goes forward to 4 % 4 = 0.
    return SetPane((Style + (backward ? panes - 1 : 1)) % panes, true);
}

int CZstUnit::ChangeDays(int by)
{
    // Goes through the page as the menu's command would. From the single day, 1 gives
    // CommandFirstDayCount + 1, two days in all, while -1 is clamped and stays at one day.
    if (Host)
        Host->SendMessage(WM_COMMAND,
            static_cast<WPARAM>(std::clamp(CommandFirstDayCount + m_layout.m_extraDays + by, CommandFirstDayCount, CommandLastDayCount)));
    return 1;
}

// ---- Keys

int CZstUnit::OnKey(int key)
{
    const bool isControl = GetKeyState(VK_CONTROL) < 0;
    const int step = isControl ? 5 : 1;
    // Each later stage sees a key only if the earlier ones didn't use it, so Escape first cancels
    // a line being drawn and reaches OnEscape on the next press.
    if ((key == VK_ESCAPE && m_drawnLines.Cancel()) || (key == VK_DELETE && m_drawnLines.DeleteSelected()))
        return 1;
    if (m_trading.IsPickingPrice()) {
        bool isTaken = false;
        Act([&] { isTaken = m_trading.OnPickKey(key); });
        if (isTaken)
            return 1;
    }
    if ((key == VK_LEFT || key == VK_RIGHT) && GetKeyState(VK_SHIFT) < 0 && SelectMineTip(key == VK_LEFT))
        return 1;
    // Cases that return keep the key from the base class. Those that break, such as the arrows,
    // have done their work and still pass it on.
    switch (key) {
    case VK_TAB:
        if (IsMainMenuPopupOpen())
            break;
        // The half-day view exists for a single current day of an instrument that isn't extended.
        // Elsewhere Tab is swallowed without effect.
        if (m_layout.m_extraDays > 0 || IsExtended || Value > 0)
            return 1;
        m_fullDay = !m_fullDay;
        Repaint();
        return 1;
    case VK_RETURN: return OnEnter();
    case VK_ESCAPE: return OnEscape();
    case VK_SPACE: return OnIntervalMark();
    case VK_END: MoveCursor(ToLast, 0); break;
    case VK_HOME: MoveCursor(ToFirst, 0); break;
    case VK_LEFT: MoveCursor(StepLeft, step); break;
    case VK_RIGHT: MoveCursor(StepRight, step); break;
    case VK_UP:
        if (isControl)
            ChangeDays(-1);
        break;
    case VK_DOWN:
        if (isControl)
            ChangeDays(1);
        break;
    default: break;
    }
    return CUnit::ProcessMsg(WM_KEYDOWN, static_cast<WPARAM>(key), 0);
}

// Takes away the cursor and the marks. If there were none, the key is left to the page, which goes back.
int CZstUnit::OnEscape()
{
    // Read before the clearing below. The result 0 tells the page that the key is still free.
    const bool hadAny = m_cursor.isShown || !m_marks.empty();
    ShowTip({});
    m_cursor.isShown = false;
    if (m_cursor.slot > 0) { // keys have placed it: no mouse is there whose time and price the axes could go on showing
        m_cursor.slot = 0;
        m_cursor.at = {};
    }
    m_mineSel = -1;
    ClearIntervalMarks();
    return hadAny;
}

// With a cursor, Enter moves the other lists of the page to its minute. Without one, it opens the K-line chart.
int CZstUnit::OnEnter()
{
    if (GetKeyState(VK_SHIFT) < 0) {
        // A mark holds places in the list of titles and has at least one, since GroupMineTitles
        // makes it for a title. With no mark chosen, the first title of the list is taken.
        ShowMineInfo(m_mineSel < 0 ? 0 : m_mines[static_cast<size_t>(m_mineSel)].titles.front());
        return 1;
    }
    if (!m_cursor.isShown) {
        if (!IsInLayout() && !IsPastDay())
            PostFrameCommand(CommandShowKline);
        return 1;
    }
    // The notice carries a minute but no date, so it is sent for the last day shown and not for
    // the earlier ones. A cursor at the default point has no place to read a minute from.
    if (m_cursor.at != CPoint() && m_layout.XToPlace(m_cursor.at.x).day == m_layout.m_extraDays && Host)
        Host->SendMessage(WM_UNIT_NOTIFY, NotifyCursorMinute, m_layout.XToMinute(m_cursor.at.x));
    return 1;
}

int CZstUnit::OnChar(int character)
{
    switch (character) {
    case '*': return StepPane(true);
    case '/': return StepPane(false);
    case ';':
        // Posted and not sent, so the page changes the axis after this key has been dealt with.
        if (Host)
            Host->PostMessage(WM_COMMAND, CommandNextIntradayAxis);
        return 1;
    default: return CUnit::ProcessMsg(WM_CHAR, static_cast<WPARAM>(character), 0);
    }
}
