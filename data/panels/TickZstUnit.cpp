/*
 * Answers the chart's messages: it loads trades page by page, lays them out as slots and moves the
 * window on them. LoadData asks for the first page; OnReply hands each page to AddOlder and then
 * asks for the next, today's first and then those of the wanted past days. Loading ends when
 * RequestNextPage leaves m_awaited at Nothing. OnPush adds single trades made from two successive
 * quotes. m_days holds the trades and m_slots what BuildPoints makes of them; SetWindow has to
 * follow BuildPoints before GetWindow is used, or the old window may reach past the new slots.
 */
#include "data/panels/TickZstUnit.h"

#include "data/ids/ChartCommands.h"
#include "data/pages/ChartStates.h"
#include "data/pages/InstrumentMenu.h"
#include "data/pages/PageServices.h"
#include "data/pages/UnitView.h"
#include "data/pages/unit/UnitTypes.h"
#include "data/quote/QuoteProtocol.h"
#include "data/store/settings/GlobalState.h"
#include "data/store/table/TradingDates.h"
#include "modules/api/IsGiven.h"
#include "platform/base/Text.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace
{

// Asked for in each request, and the size of the buffer that OnReply decodes into.
constexpr int pageTicks = 1000;
constexpr int fewestSlots = 16;

const UnitClass<CTickZstUnit> isRegistered(TICKZST_UNIT);

} // namespace

int CTickZstUnit::ProcessMsg(std::uint32_t message, WPARAM wParam, LPARAM lParam)
{
    switch (message) {
    case WM_UNIT_PLACE:
        CUnit::ProcessMsg(message, wParam, lParam);
        Layout();
        return 1;
    case WM_UNIT_SETCODE:
    case WM_UNIT_SETVALUE:
        CUnit::ProcessMsg(message, wParam, lParam);
        m_days = {};
        m_quote = {};
        m_awaited = Nothing;
        m_slots = {};
        m_pastDaysDrawn = 0;
        m_cursor = m_dragStart = std::nullopt;
        // The slots are gone, so the window has to shrink to nothing with them.
        SetWindow(0, 0);
        return 1;
    case WM_PAINT:
        if (wParam == 1 && Code)
            LoadData(lParam == 0);
        Paint();
        return 1;
    default: break;
    }
    if (!Code)
        return CUnit::ProcessMsg(message, wParam, lParam);

    // From here on points count from the unit's own corner, as m_plot and the picture do.
    const CPoint at(GET_X_LPARAM(lParam) - Rect.left, GET_Y_LPARAM(lParam) - Rect.top);
    switch (message) {
    case WM_KEYDOWN: return OnKey(static_cast<int>(wParam));
    case WM_MOUSEMOVE: OnMouseMove(at); return 1;
    case WM_LBUTTONDOWN:
        // No drag starts during loading, because each page that arrives sets the window back to
        // all slots. Setting m_mouse as well lets the drag begin with a length of zero.
        if (!IsLoading() && m_plot.PtInRect(at))
            m_dragStart = m_mouse = at;
        return 1;
    case WM_LBUTTONUP: OnLButtonUp(); return 1;
    case WM_LBUTTONDBLCLK: OnLButtonDblClk(at); return 1;
    case WM_RBUTTONUP:
        if (!IsLoading())
            ShowMenu(at);
        return 1;
    case WM_UNIT_MOUSELEFT:
        m_cursor = m_dragStart = std::nullopt;
        ShowPicture();
        return 1;
    case WM_UNIT_DAYSCHANGED: // the page has dropped all requests: what was awaited is asked for again
        if (m_awaited == FirstPage)
            RequestPage(FirstPage, 0);
        else
            RequestNextPage();
        [[fallthrough]];
    case WM_UNIT_RESETVIEW:
        BuildPoints();
        SetWindow(0, m_slots.Count());
        Paint();
        return 1;
    case WM_HQ_PUSH:
        if (static_cast<int>(wParam) == StockIndex)
            OnPush();
        return 1;
    case WM_QUOTE_REPLY: OnReply(static_cast<int>(wParam)); return 1;
    case WM_TIMER:
        // The same page is asked for again: its start comes from the trades that are held, and
        // those have not changed since.
        if (wParam == UnitTimer5s && m_lostReplies.IsLost(IsLoading(), IsExtended ? 1 : 0))
            RequestPage(m_awaited, m_dayInLoad);
        return 1;
    case WM_UNIT_RELOAD: LoadData(wParam == 0); return 1;
    case WM_UNIT_SETFLAG: m_flag = wParam != 0; return 1;
    case WM_UNIT_GETFLAG: return m_flag;
    default: return CUnit::ProcessMsg(message, wParam, lParam);
    }
}

// ---- Loading

void CTickZstUnit::LoadData(bool mayRequest)
{
    // Today is loaded anew, but past days stay as long as the date does, since their place in
    // m_days counts back from it. Without mayRequest the chart stays empty of today's trades and
    // nothing is awaited.
    const int dateBefore = m_days[0].date;
    m_days[0] = {};
    m_awaited = Nothing;
    m_dayInLoad = 0;
    ReadQuote();
    if (m_days[0].date != dateBefore)
        ForgetPastDays();
    m_pause.Begin();
    if (mayRequest) {
        RequestPushedQuote(*this);
        RequestPage(FirstPage, 0);
    }
    BuildPoints();
    SetWindow(0, m_slots.Count());
}

// With a date in Value the unit shows that past day: no quote is read, and the reference price
// comes with the reply. Otherwise date, reference and open interest come from the current quote,
// and m_quote becomes the base from which OnPush works out the next trade.
void CTickZstUnit::ReadQuote()
{
    TickZstDay& today = m_days[0];
    today.date = Value;
    if (Value != 0)
        return;
    DsQuoteExtraRecord extra {};
    g_stockTable->GetQuote(Code, &m_quote, nullptr, &extra);
    today.date = IsExtended && extra.date > 0 ? extra.date : g_state.tradingDate;
    today.reference = IsGiven(m_quote.prevClose) ? m_quote.prevClose : m_quote.last;
    today.openInterest = HasOpenInterest() ? m_quote.openInterest : 0;
}

void CTickZstUnit::ForgetPastDays() { std::fill(m_days.begin() + 1, m_days.end(), TickZstDay {}); }

void CTickZstUnit::LoadPastDates()
{
    // Index 0 is the shown day itself, so the dates go in from index 1. Each assignment also
    // empties the rest of that day, its trades included.
    const std::vector<int> dates = GetTradingDatesBefore(Code, m_days[0].date, static_cast<int>(m_days.size()) - 1);
    for (size_t i = 0; i < dates.size(); ++i)
        m_days[i + 1] = { .date = dates[i] };
}

int CTickZstUnit::WantedPastDays() const { return g_charts.today.isOn ? std::clamp(g_charts.today.days, 0, MostPastDays) : 0; }

// Goes from today backwards and asks for the first day that is not complete, so a day gets all its
// pages before an older one begins. When all wanted days are complete, m_awaited stays Nothing.
void CTickZstUnit::RequestNextPage()
{
    m_awaited = Nothing;
    for (int day = 0; day <= WantedPastDays(); ++day) {
        if (!m_days[static_cast<size_t>(day)].isComplete)
            return RequestPage(day == 0 ? OlderOfToday : OlderOfPastDay, day);
    }
}

void CTickZstUnit::RequestPage(SubCode sub, int back)
{
    if (!IsHqConnected() || !g_quoteProtocol)
        return;
    m_lostReplies.Heard();
    m_dayInLoad = back;
    // Past days are asked for by date, so the dates must be known first. If a request for them
    // goes out, OnReply goes on from there; if not, they are taken at once from what
    // GetTradingDatesBefore gives.
    if (back > 0 && m_days[0].date > 0 && m_days[1].date == 0) {
        if (RequestTradingDates(TradingDates)) {
            m_awaited = TradingDates;
            return;
        }
        LoadPastDates();
        sub = OlderOfPastDay;
    }
    const TickZstDay& day = m_days[static_cast<size_t>(back)];
    const int start = day.GetNextStart();
    const auto extStart = static_cast<std::uint32_t>(start);
    const auto host = Ask(sub);
    int isSent;
    // Only the current day has a request without a date. Day 0 needs the dated one too when Value
    // names a past day. OnReply chooses its decoder by the same conditions, so the two must change
    // together.
    if (back == 0 && Value == 0)
        isSent = IsExtended ? host->RequestExtTradeDetail(Code, extStart, pageTicks) : host->RequestTradeDetail(Code, start, pageTicks);
    else
        isSent = IsExtended ? host->RequestExtTickChartData(Code, day.date, extStart, pageTicks)
                            : host->RequestHistoryTradeDetail(Code, day.date, start, pageTicks);
    m_awaited = isSent ? sub : Nothing;
}

void CTickZstUnit::OnReply(int sub)
{
    if (sub != m_awaited) // of a load before this one
        return;
    if (sub == TradingDates) {
        TakeTradingDates();
        LoadPastDates();
        return RequestNextPage();
    }
    TickZstDay& day = m_days[static_cast<size_t>(m_dayInLoad)];
    std::vector<TickRecord> page(pageTicks);
    int count = 0;
    if (m_dayInLoad == 0 && Value == 0) {
        count = IsExtended ? g_quoteProtocol->DecodeExtTradeDetail(page) : g_quoteProtocol->DecodeTradeDetail(Code, page);
    } else if (IsExtended) {
        std::uint32_t interest = 0;
        count = g_quoteProtocol->DecodeExtTickChartData(page, &day.reference, &interest);
        day.openInterest = HasOpenInterest() ? static_cast<int>(interest) : 0;
    } else {
        count = g_quoteProtocol->DecodeHistoryTradeDetail(Code, page, &day.reference);
    }
    page.resize(static_cast<size_t>(count));
    if (sub == FirstPage && Value == 0) {
        // Quote and trades must end at the same point: the quote is read again and the page cut to
        // the trades it covers. Otherwise the next push, which adds what changed since m_quote,
        // could repeat or miss a trade.
        ReadQuote();
        page.resize(m_pause.CountTradesOfQuote(*this, m_quote, page));
    }
    AddOlder(page);
    RequestNextPage();
    Paint();
}

void CTickZstUnit::AddOlder(std::span<const TickRecord> page)
{
    TickZstDay& day = m_days[static_cast<size_t>(m_dayInLoad)];
    const size_t held = day.ticks.size();
    day.AddOlder(page, Sessions);
    // The main host takes a start of 16 bits only: a larger one would wrap around to the newest trades.
    const bool isOutOfReach = !IsExtended && day.GetNextStart() > UINT16_MAX;
    // A page that adds nothing means there is nothing older. On the main host, with 1000 trades a
    // page and none dropped, a start of 65000 is still asked for, while 66000 would arrive as 464.
    day.isComplete = day.ticks.size() == held || isOutOfReach;
    BuildPoints();
    SetWindow(0, m_slots.Count());
}

void CTickZstUnit::OnPush()
{
    // While the first page is awaited a push can be passed over, because OnReply reads the quote
    // itself.
    if (Value != 0 || m_awaited == FirstPage)
        return;
    const QuoteRecord before = m_quote;
    const int date = m_days[0].date;
    ReadQuote();
    if (m_days[0].date != date) {
        // Needed although LoadData does the same on a change of date: ReadQuote has stored the new
        // date already, so LoadData would see no change and keep days that now stand at the wrong
        // distance.
        ForgetPastDays();
        LoadData(true);
        return Paint();
    }
    m_pause.OnQuote();
    const std::optional<TickRecord> tick = MakeTickOfQuotes(*this, before, m_quote);
    if (!tick)
        return;
    if (m_pause.HidesTrades(*this, *tick, m_quote))
        return LoadData(true);
    // Both are asked before the trade goes in, since it changes the count and lastTrade. A window
    // on slots 200 to 299 with the last trade at 299 follows the end: a new trade at 300 makes it
    // 101 slots long. A window that ends before the last trade stays as it is.
    const bool showsAll = ShowsAll(), followsEnd = m_slots.lastTrade < m_first + m_count;
    m_days[0].ticks.push_back(*tick);
    // AddNewest needs a day that has trades already, so the first trade of the day takes a full
    // build.
    if (m_days[0].ticks.size() > 1)
        m_slots.AddNewest(m_days[0]);
    else
        BuildPoints();
    if (showsAll)
        SetWindow(0, m_slots.Count());
    else
        SetWindow(m_first, followsEnd ? std::max(m_count + 1, m_slots.lastTrade + 1 - m_first) : m_count);
    Paint();
}

// ---- The window

void CTickZstUnit::BuildPoints()
{
    m_slots.Begin(Code, Sessions);
    m_pastDaysDrawn = 0;
    for (int back = WantedPastDays(); back > 0; --back) {
        TickZstDay& day = m_days[static_cast<size_t>(back)];
        // Not loaded yet, so it gets no slots; a day that is complete without trades does.
        if (day.ticks.empty() && !day.isComplete)
            continue;
        day.adjusted = GetAdjustedPrices(Code, day.date, m_days[0].date);
        m_slots.AddDay(day, false);
        ++m_pastDaysDrawn;
    }
    m_slots.AddDay(m_days[0], true);
}

void CTickZstUnit::SetWindow(int first, int count)
{
    // The cross keeps its slot in the whole row while the window moves under it, as far as the new
    // window holds that slot. The count is limited before the start, whose limit depends on it: of
    // 1000 slots, a start of 950 with 100 slots becomes 900.
    const int cursorAt = m_first + m_cursorSlot;
    m_count = std::clamp(count, 0, m_slots.Count());
    m_first = std::clamp(first, 0, m_slots.Count() - m_count);
    m_areLinesStale = true;
    m_cursorSlot = std::clamp(cursorAt - m_first, 0, std::max(0, m_count - 1));
    if (m_cursor)
        m_cursor->x = IndexToX(m_cursorSlot);
}

std::span<const TickZstPoint> CTickZstUnit::GetWindow() const
{
    return GetSlots().subspan(static_cast<size_t>(m_first), static_cast<size_t>(m_count));
}

// Around the cursor, else around the newest trade that shows.
void CTickZstUnit::Zoom(bool isCloser)
{
    const int count = std::min(isCloser ? std::max(m_count / 2, fewestSlots) : m_count * 3 / 2, m_slots.Count());
    if (count == m_count || m_count == 0)
        return;
    const int newest = m_slots.lastTrade < m_first ? m_count - 1 : std::min(m_slots.lastTrade - m_first, m_count - 1);
    const int anchor = GetSlotAtCursor() ? m_cursorSlot : newest;
    // The anchor keeps its relative place. From slot 200 with 100 slots and the anchor at 80,
    // zooming in to 50 gives 200 + 80 - 40 = 240, and slot 280 is still four fifths across. The
    // product is taken in 64 bits because it could overflow an int.
    SetWindow(m_first + anchor - static_cast<int>(std::int64_t { anchor } * count / m_count), count);
    Paint();
}

// ---- Input

int CTickZstUnit::OnKey(int key)
{
    constexpr int longStep = 5;
    const bool isControl = IsKeyDown(VK_CONTROL);
    const TickZstPoint* const slot = GetSlotAtCursor();
    switch (key) {
    case VK_RETURN:
        if (!slot && IsInPage())
            PostFrameCommand(CommandShowKline);
        else if (slot && slot->isTrade && Host)
            Host->SendMessage(WM_UNIT_NOTIFY, 1, slot->minute);
        return 1;
    case VK_ESCAPE:
        if (!slot)
            return 0;
        m_isCursorOn = false;
        ShowPicture();
        return 1;
    case VK_HOME:
    case VK_END: Zoom(key == VK_HOME); break;
    case VK_LEFT:
    case VK_RIGHT: StepCursor((key == VK_LEFT ? -1 : 1) * (isControl ? longStep : 1)); break;
    case VK_UP:
    case VK_DOWN:
        if (isControl && Host) {
            // Counts from the days that are drawn, which can be fewer than those wanted while
            // pages are still missing.
            const int days = std::clamp(m_pastDaysDrawn + (key == VK_UP ? -1 : 1), 0, MostPastDays);
            Host->SendMessage(WM_COMMAND, static_cast<WPARAM>(CommandFirstLightningDayCount + days));
        }
        break;
    default: break;
    }
    return 0;
}

const TickZstPoint* CTickZstUnit::GetSlotAtCursor() const
{
    return m_isCursorOn && m_cursor && m_count > 0 ? &GetWindow()[static_cast<size_t>(m_cursorSlot)] : nullptr;
}

void CTickZstUnit::StepCursor(int slots)
{
    if (m_count == 0)
        return;
    // Without a cross it enters from the far side: a step of -1 lands on the last slot, one of 1
    // on the first. Past the edge it wraps around if all slots show; otherwise the window moves by
    // the step and the cross stays at its edge.
    int to = GetSlotAtCursor() ? m_cursorSlot + slots : slots < 0 ? m_count + slots : slots - 1;
    if (to < 0 || to >= m_count) {
        if (ShowsAll()) {
            to = to < 0 ? m_count - 1 : 0;
        } else {
            SetWindow(m_first + slots, m_count);
            Paint();
        }
    }
    m_isCursorOn = true;
    m_cursorSlot = std::clamp(to, 0, m_count - 1);
    const TickZstPoint& slot = GetWindow()[static_cast<size_t>(m_cursorSlot)];
    m_cursor = CPoint(IndexToX(m_cursorSlot), slot.isTrade ? PriceToY(slot.price) : m_middle);
    ShowPicture();
}

void CTickZstUnit::OnMouseMove(CPoint at)
{
    const std::optional<CPoint> before = std::exchange(m_mouse, at);
    if (!before || *before == at) // a hand that rests must not take the cursor from the keys
        return;
    // Asked before the cursor changes, so that a cross or frame that ends with this move is still
    // wiped from the screen.
    const bool wasShown = GetSlotAtCursor() || IsDragShown();
    if (m_plot.PtInRect(at)) {
        m_cursor = at;
        m_cursorSlot = XToIndex(at.x);
    } else {
        m_cursor = m_dragStart = std::nullopt;
    }
    if (wasShown || m_isCursorOn || m_dragStart)
        ShowPicture();
}

bool CTickZstUnit::IsDragShown() const
{
    constexpr int least = 10;
    return m_dragStart && m_mouse && std::abs(m_mouse->x - m_dragStart->x) > least;
}

void CTickZstUnit::OnLButtonUp()
{
    const bool hasMoved = IsDragShown();
    const std::optional<CPoint> start = std::exchange(m_dragStart, std::nullopt);
    if (!hasMoved)
        return;
    // A drag to the left gives a negative number and zooms nothing. With 10 pixels a slot, 200
    // pixels to the right show 20 slots from the one where the drag began, but 150 pixels are too
    // few.
    if (const double slots = (m_mouse->x - start->x) / Step(); slots > fewestSlots)
        SetWindow(m_first + XToIndex(start->x), static_cast<int>(slots));
    Paint();
}

void CTickZstUnit::OnLButtonDblClk(CPoint at)
{
    if (at.x > m_plot.right && at.y < m_plot.bottom && IsInPage())
        return PostFrameCommand(CommandShowKline);
    m_isCursorOn = !m_isCursorOn;
    m_cursor = m_plot.PtInRect(at) ? std::optional(at) : std::nullopt;
    m_cursorSlot = XToIndex(at.x);
    ShowPicture();
}

void CTickZstUnit::ShowMenu(CPoint at)
{
    if (!Host)
        return;
    CMenu days;
    days.CreatePopupMenu();
    days.AppendMenu(MF_STRING, CommandFirstLightningDayCount, "当日闪电图\tAlt+1");
    days.AppendMenu(MF_SEPARATOR);
    // The text counts today as well: past 1 reads 2 days, and past 9 reads 10 days with Alt+0
    // through the remainder.
    for (int past = 1; past <= MostPastDays; ++past)
        days.AppendMenu(MF_STRING, CommandFirstLightningDayCount + past, text::Format("最近%d日\tAlt+%d", past + 1, (past + 1) % 10));
    days.CheckMenuItem(CommandFirstLightningDayCount + WantedPastDays(), MF_CHECKED);

    CMenu menu;
    menu.CreatePopupMenu();
    menu.AppendMenu(MF_STRING, CommandResetLightning, "还原至初始状态");
    menu.AppendMenu(MF_STRING, CommandToggleLightning, "进入分时走势图\tF8");
    menu.AppendMenu(MF_STRING, std::move(days), "多日闪电图");
    menu.AppendMenu(MF_SEPARATOR);
    AppendInstrumentMenuItems(menu, Code);
    TrackUnitMenu(menu, at, *this);
}
