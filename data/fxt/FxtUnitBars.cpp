// The chart's bars: from local files or the quote host, page by page; adjusted; kept current by quotes.

#include "data/bridge/ModuleBars.h"
#include "data/fxt/FxtUnit.h"
#include "data/fxt/KlineBars.h"
#include "data/pages/com/ComView.h"
#include "data/quote/LiveBar.h"
#include "data/quote/QuoteProtocol.h"
#include "data/store/table/DsMarkets.h"
#include "data/store/history/BarFiles.h"
#include "data/store/history/PeriodBars.h"
#include "data/store/settings/GlobalState.h"
#include "data/store/table/HostClock.h"
#include "data/store/table/Instruments.h"
#include "data/store/table/QuoteAge.h"
#include "data/store/LinkRules.h"
#include "data/store/LinkState.h"
#include "data/store/settings/UserSettings.h"
#include "data/store/table/SessionMinute.h"
#include "modules/formulacalc/CalcInterface.h"

#include <algorithm>
#include <bit>
#include <cmath>

namespace
{

constexpr float noPrice = 0.0003f;
constexpr int roomForToday = 600; // bars that quotes may add to the most that are loaded

// Where no quote has come, the store stands in for today with a flat bar at the close before. Nobody knows whether it is true.
// On the first day of a week that bar is a week's.
void DropUnquotedDay(std::vector<DayRecord>& bars, const CodeRecord* code, int period)
{
    QuoteRecord quote {};
    DsQuoteExtraRecord extra {};
    g_stockTable->GetQuote(code, &quote, nullptr, &extra);
    const bool hasDates = period == PeriodDay || IsLongPeriod(period);
    if (!hasDates || quote.last >= noPrice || bars.empty())
        return;
    const DayRecord& newest = bars.back();
    const bool isStandIn = newest.close == quote.prevClose; // a fund's bar of one net value is none
    if (newest.date == GetQuoteDate(extra) && newest.volume == 0 && newest.high == newest.low && isStandIn)
        bars.pop_back();
}

} // namespace

bool CFxtUnit::IsLocalData() const
{
    if (!IsHqConnected() || IsCompositeIndex || IsExtern)
        return true;
    if (IsDelisted) // only a host has its bars, and only those of days
        return m_period != PeriodDay;
    return !IsExtended && g_settings.localBars && !IsMinutePeriod();
}

// ---- Loading

// Other windows read this chart's bars through KlineCursorShare. When the bars have moved in memory, the pointer there has to
// follow.
void CFxtUnit::MoveCursorShare(const DayRecord* before) const
{
    KlineCursor& share = KlineCursorShare;
    if (!before || share.bars != before)
        return;
    share.bars = m_barCount > 0 ? m_main->bars.data() : nullptr;
    share.code = m_barCount > 0 ? Code : nullptr; // gone with the tables, when they are read anew
    share.barCount = m_barCount;
    share.bar = std::clamp(share.bar, 0, std::max(m_barCount - 1, 0));
}

void CFxtUnit::ResetPaging()
{
    const DayRecord* before = m_main->bars.data();
    m_main->bars.clear();
    m_pRawBars.clear();
    m_barCount = m_barsShown = m_firstBar = m_lastBar = 0;
    MoveCursorShare(before);
    m_historyEnd = false;
    m_trailingGap = 0;
    m_keepBar = -1;
    m_bandBars = { -1, -1 };
    UpdateBarTexts();
}

int CFxtUnit::LoadBars(int reply)
{
    if (!Code || !g_stockTable)
        return 0;
    ReapplyRememberedOverlays();
    Notify(LoadNotice);
    const bool isLocal = IsLocalData();
    if (isLocal || !m_dataReady)
        ResetPaging();
    if (m_historyEnd)
        return 0;

    if (isLocal) {
        ReadLocalBars();
    } else if (!reply) {
        RequestPage();
        if (m_requestPending)
            return 1;
    } else {
        std::vector<DayRecord> page(static_cast<size_t>(g_state.BarsPerBlock()));
        const int offset = static_cast<int>(m_pRawBars.size()) + m_trailingGap;
        const int count = !g_quoteProtocol ? 0
            : IsExtended                   ? g_quoteProtocol->DecodeExtBars(Code, page, m_period, offset)
                                           : g_quoteProtocol->DecodeBars(Code, page, m_period, offset);
        m_requestPending = false;
        TakePage(std::span(page).first(static_cast<size_t>(std::clamp(count, 0, static_cast<int>(page.size())))));
    }
    FinishLoad();
    return 1;
}

void CFxtUnit::ReadLocalBars()
{
    const int unit = GetPeriodUnitCount(m_period);
    const int count = std::min(g_stockTable->GetLocalRecordCount(Code, m_period, unit), MaximumBars);
    m_pRawBars = g_stockTable->ReadLocalRecords(Code, count, m_period, &m_quote, unit);
    if (!IsHqConnected())
        DropUnquotedDay(m_pRawBars, Code, m_period);
    CutEmptyBars();
    m_dataReady = m_localLoaded = true;
    m_historyEnd = true;
}

void CFxtUnit::RequestPage()
{
    if (!g_quoteProtocol)
        return;
    const int count = g_state.BarsPerBlock();
    // The host doesn't count a day without a trade, for which quotes have added a bar.
    const bool isAdded =
        m_period == PeriodDay && !m_pRawBars.empty() && m_quote.last < noPrice && m_pRawBars.back().date == GetTradingDate();
    const int start = static_cast<int>(m_pRawBars.size()) + m_trailingGap - isAdded;
    const int unit = GetPeriodUnitCount(m_period);
    // New quotes add to the bars what has been traded since the last one. Counted from a quote of this morning, that is there already.
    if (m_pRawBars.empty()) {
        BeginRequest(IsExtended ? ReplyOfExtQuote : ReplyOfQuote);
        if (IsExtended)
            g_quoteProtocol->RequestExt9210(Code);
        else
            g_quoteProtocol->RequestSingleQuote(Code);
    }
    std::vector<DayRecord> page(static_cast<size_t>(count));
    m_requestPending = true;
    m_lostReplies.Heard();
    m_awaitedPage = FirstPageNumber + (m_awaitedPage + 1) % PageNumbers;
    BeginRequest(m_awaitedPage);
    const int served = IsExtended ? g_quoteProtocol->RequestExtBars(Code, m_period, unit, start, count, page)
                                  : g_quoteProtocol->RequestBars(Code, start, count, m_period, unit, page);
    if (served == 0)
        return;
    // No answer will come: the page was in the local cache, or the request could not be sent.
    m_requestPending = false;
    m_dataReady = true;
    if (served < 0)
        m_historyEnd = true;
    else
        TakePage(std::span(page).first(static_cast<size_t>(std::min(served, count))));
}

// Older bars go in front of those held.
void CFxtUnit::TakePage(std::span<const DayRecord> page)
{
    if (static_cast<int>(page.size()) < g_state.BarsPerBlock()
        || static_cast<int>(m_pRawBars.size() + page.size()) + g_state.BarsPerBlock() > MaximumBars)
        m_historyEnd = true;
    // The host may have counted a new bar since the last page.
    while (!IsMinutePeriod() && !page.empty() && !m_pRawBars.empty() && page.back().date >= m_pRawBars.front().date)
        page = page.first(page.size() - 1);
    m_pRawBars.insert(m_pRawBars.begin(), page.begin(), page.end());
    CutEmptyBars();
    m_dataReady = true;
}

// Days without a price, most of them at the end. The host counts them all the same.
void CFxtUnit::CutEmptyBars() { m_trailingGap += static_cast<int>(std::erase_if(m_pRawBars, IsEmptyBar)); }

void CFxtUnit::RebuildBars()
{
    std::vector<DayRecord>& bars = m_main->bars;
    const DayRecord* before = bars.data();
    bars.reserve(m_pRawBars.size() + 64);
    bars.assign(m_pRawBars.begin(), m_pRawBars.end());
    if (const int type = GetAdjustType(); type > 0 && bars.size() > 1 && g_stockTable) {
        const int kept = g_stockTable->GetHistory(Code, bars, 0, static_cast<int>(bars.size()) - 1, type, m_period);
        bars.resize(static_cast<size_t>(std::clamp(kept, 0, static_cast<int>(bars.size()))));
    }
    ApplyRiseFallPeriod();
    m_barCount = static_cast<int>(bars.size());
    m_pEngineBars.resize(bars.size());
    ConvertRecordsForModule(Code, m_period, bars, m_pEngineBars);
    MoveCursorShare(before);
}

void CFxtUnit::ApplyRiseFallPeriod()
{
    if (m_kLineStyle > 0)
        m_main->bars = MakeRiseFallBars(m_main->bars, Code);
}

void CFxtUnit::FinishLoad()
{
    const int held = m_barCount;
    RebuildBars();
    const int added = m_barCount - held;
    for (int* bar : { &m_cursorBar, &m_rangeStart, &m_dragFirstBar, &m_bandBars.first, &m_bandBars.second }) { // older bars have come
        if (held > 0 && *bar >= 0)
            *bar += added;
    }
    if (held > 0 && m_pagesByScroll) {
        m_firstBar += added;
        m_lastBar += added;
    } else {
        if (held > 0)
            m_barsWanted = m_barCount + EmptySlots; // zooming out asked for more: all of it shows
        m_lastBar = std::max(m_barCount - 1, 0);
    }
    m_pagesByScroll = false;
    m_todayBars = CountTodaysBars();
    m_snapCode = nullptr;
    if (!m_keyCursorOn || m_cursorBar >= m_barCount)
        m_cursorBar = m_lastBar;
    RefreshOverlays();
    if (held == 0)
        RequestMineTitles();
    LoadMines();
    RequestStatistics();
    CalcAllSeries();
    UpdateBarTexts();
    m_calcDirty = true;
}

// ---- Statistics of each day, for indicators that compute with them

bool CFxtUnit::NeedsExdayCache() const
{
    if (IsExtended || IsMinutePeriod() || !IsHqLinkActive() || IsHqLinkReady())
        return false;
    bool isNeeded = false;
    ForEachSeries(
        [&isNeeded](const FxtSeries& series) { isNeeded |= series.IsIndicator() && series.info && series.info->status & NeedsStatistics; });
    return isNeeded;
}

void CFxtUnit::RequestStatistics()
{
    constexpr int days = 340;
    if (m_statisticsOf == StockIndex || !Code || !g_quoteProtocol || !g_bHqConnected || !NeedsExdayCache())
        return;
    m_statisticsOf = StockIndex;
    BeginRequest(ReplyOfStatistics);
    g_quoteProtocol->RequestExdayCache(Code, days);
}

void CFxtUnit::RefreshOverlayBars(FxtSeries& series) const
{
    const CodeRecord* code = RecordOf(series.codeIndex);
    std::vector<DayRecord> others;
    QuoteRecord quote {};
    if (code && code != Code) {
        const int unit = GetPeriodUnitCount(m_period);
        others = g_stockTable->ReadLocalRecords(
            code, std::min(g_stockTable->GetLocalRecordCount(code, m_period, unit), MaximumBars), m_period, &quote, unit);
        DropUnquotedDay(others, code, m_period);
        if (const int type = GetAdjustType(); type > 0 && others.size() > 1)
            g_stockTable->GetHistory(code, others, 0, static_cast<int>(others.size()) - 1, type, m_period);
    }
    AlignBars(m_main->bars, others, m_period, series.bars);
    series.quotedPrice = quote.last;
}

void CFxtUnit::RefreshOverlays() const
{
    ForEachSeries([this](FxtSeries& series) {
        if (series.IsOverlay())
            RefreshOverlayBars(series);
    });
}

void CFxtUnit::UpdateOverlays()
{
    bool isChanged = false;
    for (const FxtSeriesPtr& series : m_panes[0].series) {
        const float last = series->IsOverlay() && g_stockTable ? g_stockTable->GetLastPrice(RecordOf(series->codeIndex)) : 0;
        if (last < noPrice || last == series->quotedPrice)
            continue;
        RefreshOverlayBars(*series);
        isChanged = true;
    }
    if (!isChanged)
        return;
    CalcRanges();
    m_isPictureStale = true;
}

// ---- Quotes

// Backward adjustment moves the newest prices away from those of quotes, so the running bar stays as it was loaded.
bool CFxtUnit::IsKeptDuringDay() const { return IsBackward(GetAdjustType()); }

int CFxtUnit::GetElapsedBars() const
{
    if (!IsMinutePeriod())
        return 0;
    if (!IsExtended)
        return GetTodayBarCount(m_period, Sessions, g_state.minuteCount);
    const int minutes = GetMinutesPerBar(m_period, g_state.minuteCount);
    return (GetDsElapsedMinutes(DsTime, false) + minutes - 1) / minutes;
}

// Around a full minute the host may already have given the next bar, or not yet.
int CFxtUnit::CountTodaysBars() const
{
    const int elapsed = GetElapsedBars();
    if (elapsed < 1 || m_pRawBars.empty() || MinuteDateToInt(m_pRawBars.back().dateWord) != GetTradingDate())
        return elapsed;
    const int lastMinute = m_pRawBars.back().minute - 1;
    const int perBar = GetMinutesPerBar(m_period, g_state.minuteCount);
    const int held = (MinuteToTradeIndex(ToSessionMinute(lastMinute, Sessions), Sessions) + perBar - 1) / perBar;
    return std::clamp(held, elapsed - 1, elapsed + 1);
}

// The day that the quote belongs to. On a holiday that is the last day of trading, not today.
int CFxtUnit::GetTradingDate() const
{
    if (IsExtended && m_quoteExtra.date > 0)
        return m_quoteExtra.date;
    return g_state.tradingDate > 0 ? g_state.tradingDate : GetTodayDateInt();
}

// Groups of days are counted back from the newest one, so the first trade of a day changes them all.
bool CFxtUnit::HasNewDayToGroup() const
{
    const bool isOfAnotherDay = !IsExtended && g_state.isTableStale;
    if (m_period != PeriodDays || m_pRawBars.empty() || m_requestPending || isOfAnotherDay || IsKeptDuringDay())
        return false;
    const int today = GetTradingDate();
    return m_quote.last > noPrice && m_pRawBars.back().date < today && m_groupedDay != today;
}

void CFxtUnit::UpdateLastBar(bool force)
{
    const bool isOfAnotherDay = !IsExtended && g_state.isTableStale;
    const bool hasQuote = m_quote.prevClose >= noPrice && (m_quote.last >= noPrice || IsHqConnected());
    if (m_pRawBars.empty() || !hasQuote || isOfAnotherDay || IsKeptDuringDay())
        return;
    // The quote of a day that is over changes no bar, but stored bars may end before it.
    const bool isMissing = m_period == PeriodDay && m_pRawBars.back().date < m_quoteExtra.date;
    if (IsExtended && IsBarClosed(&m_quoteExtra) && !isMissing)
        return;
    const size_t before = m_pRawBars.size();
    const bool changed = IsMinutePeriod() ? UpdateMinuteBar() : UpdateDayBar();
    const bool isNew = m_pRawBars.size() != before;
    if (!changed && !isNew && !force)
        return;

    const bool wasAtEnd = IsAtEnd();
    const int held = m_barCount;
    if (m_kLineStyle > 0) {
        RebuildBars();
    } else {
        std::vector<DayRecord>& bars = m_main->bars;
        const DayRecord* place = bars.data();
        if (isNew)
            bars.insert(bars.end(), m_pRawBars.begin() + static_cast<std::ptrdiff_t>(before), m_pRawBars.end());
        else if (IsMinutePeriod() || m_period == PeriodDay)
            bars.back() = m_pRawBars.back(); // the newest prices are never adjusted here
        m_barCount = static_cast<int>(bars.size());
        MoveCursorShare(place);
        m_pEngineBars.resize(bars.size());
        const auto fresh = std::span(bars).last(isNew ? m_pRawBars.size() - before : 1);
        ConvertRecordsForModule(Code, m_period, fresh, std::span(m_pEngineBars).last(fresh.size()));
    }
    const bool isOtherCount = m_barCount != held; // a rise that turns begins a new bar, and may go on after all
    if (isOtherCount && wasAtEnd)
        m_lastBar = m_barCount - 1;
    OnBarsChanged(isOtherCount && wasAtEnd, isOtherCount);
    if (isOtherCount)
        LoadMines(); // until now the day's own stood at the bar before
    UpdateBarTexts();
}

// The last bar before a break ends there, as the host has it, not at the opening after it.
static int GetBarEnd(int bar, int minutesPerBar, const SessionTable& table)
{
    const int minute = BarIndexToMinute(bar, minutesPerBar, table);
    for (int i = 1; i < 4; ++i) {
        if (minute == table.sessions[i].open)
            return table.sessions[i - 1].close;
    }
    return minute;
}

bool CFxtUnit::UpdateMinuteBar()
{
    const int elapsed = GetElapsedBars();
    const int minutes = GetMinutesPerBar(m_period, g_state.minuteCount);
    const int wholeDay = IsExtended ? (SessionMinutes + minutes - 1) / minutes : GetTotalBarCount(m_period, Sessions, g_state.minuteCount);
    if (!IsHqConnected() || elapsed > wholeDay || elapsed < 1)
        return false;

    const int today = GetTradingDate();
    // A chart that was opened before today's first trade still ends with the day before.
    const bool isFirst = MinuteDateToInt(m_pRawBars.back().dateWord) < std::min(today, GetHostDate(IsExtended));
    if (isFirst && m_quote.last <= noPrice)
        return false;
    if (isFirst) {
        m_todayBars = std::max(std::min(m_todayBars, elapsed) - 1, 0);
        m_snapCode = Code;
        m_snapVolume = m_snapAmount = 0;
    }
    if (elapsed < m_todayBars)
        return false;

    const float price = GetCurrentPrice(m_quote);
    if (elapsed > m_todayBars) {
        DayRecord bar {};
        bar.dateWord = MakeMinuteDate(today);
        bar.open = bar.high = bar.low = bar.close = price;
        for (; m_todayBars < elapsed; ++m_todayBars) {
            bar.minute = static_cast<std::uint16_t>(GetBarEnd(m_todayBars, minutes, Sessions));
            if (static_cast<int>(m_pRawBars.size()) < MaximumBars + roomForToday)
                m_pRawBars.push_back(bar);
        }
        if (isFirst)
            UpdateMinuteTotals(m_pRawBars.back());
        return true;
    }

    DayRecord& bar = m_pRawBars.back();
    const DayRecord old = bar;
    if (m_quote.last > noPrice) {
        bar.high = std::max(bar.high, price);
        bar.low = std::min(bar.low, price);
        bar.close = price;
    }
    UpdateMinuteTotals(bar);
    return std::memcmp(&old, &bar, sizeof bar) != 0;
}

// The running bar gets what was traded today, less what today's earlier bars hold. If some of those are missing, it only gains what
// has been traded since the last quote.
void CFxtUnit::UpdateMinuteTotals(DayRecord& bar)
{
    constexpr double hundred = 100; // bars of an index count its money in hundreds
    const double lot = IsShareKind && !IsExtended ? static_cast<double>(Code->lotSize) : 1;
    const double dayVolume = GetTradedToday(m_quote) * (IsIndex ? hundred : lot);
    const double dayAmount = static_cast<double>(m_quote.amount) * static_cast<double>(Code->amountFactor);

    double volume = dayVolume, amount = dayAmount;
    int earlier = 0;
    for (size_t i = m_pRawBars.size() - 1; i-- > 0 && m_pRawBars[i].dateWord == bar.dateWord; ++earlier) {
        volume -= GetScaledCount(m_pRawBars[i]);
        amount -= static_cast<double>(m_pRawBars[i].amount);
    }
    if (earlier != m_todayBars - 1) {
        const bool isKnown = m_snapCode == Code;
        volume = bar.volume + (isKnown ? std::max(dayVolume - m_snapVolume, 0.0) : 0);
        amount = static_cast<double>(bar.amount) + (isKnown ? std::max(dayAmount - m_snapAmount, 0.0) : 0);
    }
    m_snapCode = Code;
    m_snapVolume = dayVolume;
    m_snapAmount = dayAmount;

    bar.volume = static_cast<std::uint32_t>(std::clamp(volume, 0.0, 4.29e9));
    if (IsFuture())
        std::memcpy(&bar.amount, &m_quote.openInterest, sizeof bar.amount);
    else
        bar.amount = static_cast<float>(std::max(amount, 0.0));
}

bool CFxtUnit::UpdateDayBar()
{
    const double volume = GetCodeVolume(Code, m_quote);
    const double amount = static_cast<double>(m_quote.amount) * static_cast<double>(Code->amountFactor);
    const bool isFirst = m_snapCode != Code;
    if (isFirst || m_period == PeriodDay) {
        m_snapCode = Code;
        m_snapVolume = volume;
        m_snapAmount = amount;
    }
    const int today = GetTradingDate();
    const DayRecord old = m_pRawBars.back();
    if (m_period == PeriodDay) {
        if (m_pRawBars.back().date > today)
            return false;
        if (m_pRawBars.back().date != today) {
            DayRecord bar {};
            bar.date = today;
            m_pRawBars.push_back(bar);
        }
        DayRecord& bar = m_pRawBars.back();
        RebuildLiveBar(Code, bar, m_quote, volume);
        bar.high = std::max({ bar.high, bar.open, bar.close });
        bar.low = std::min({ bar.low, bar.open, bar.close });
        return std::memcmp(&old, &bar, sizeof bar) != 0;
    }

    // A chart that was opened before the first trade of a week still ends with the week before.
    const bool hasBegun =
        m_period != PeriodDays && old.date < today && !IsSamePeriodBar(old.date, today, m_period) && m_quote.last > noPrice;
    if (hasBegun) {
        DayRecord begun {};
        begun.date = today;
        begun.open = begun.high = begun.low = begun.close = m_quote.open > noPrice ? m_quote.open : m_quote.last;
        m_pRawBars.push_back(begun);
        m_snapVolume = m_snapAmount = 0;
    }
    // Long periods count hundreds. What is less waits for the next trades.
    const double unit = (IsShareKind && !IsExtended ? static_cast<double>(Code->lotSize) : 1.0) * 0.01;
    const double hundreds = std::max(std::floor((volume - m_snapVolume) * unit + 0.0001), 0.0);
    const auto follow = [&](DayRecord& bar) {
        if (std::min({ m_quote.last, m_quote.open, m_quote.high, m_quote.low }) > noPrice) {
            bar.high = std::max({ bar.high, m_quote.high, m_quote.last });
            bar.low = std::min({ bar.low, m_quote.low, m_quote.last });
            bar.close = m_quote.last;
        }
        bar.volume = static_cast<std::uint32_t>(std::min(bar.volume + hundreds, 4.29e9));
        if (m_period != PeriodDays && hundreds > 0) // a bar has the date of its newest day
            bar.date = std::max(bar.date, today);
        if (IsFuture()) {
            bar.amount = std::bit_cast<float>(m_quote.openInterest);
            bar.tailWord = std::bit_cast<std::uint32_t>(float { m_quote.settlement });
        } else
            bar.amount += static_cast<float>(amount - m_snapAmount);
    };
    follow(m_pRawBars.back());
    DayRecord& shown = m_main->bars.back();
    const DayRecord before = shown;
    if (!hasBegun)
        follow(shown); // not the same: its earlier days may be adjusted
    m_snapVolume += hundreds / unit;
    m_snapAmount = amount;
    return std::memcmp(&before, &shown, sizeof before) != 0;
}

void CFxtUnit::OnBarsChanged(bool relayout, bool recalcOverlays)
{
    if (recalcOverlays) {
        ForEachSeries([this](FxtSeries& series) {
            if (series.IsOverlay() && series.bars.size() != m_main->bars.size())
                RefreshOverlayBars(series);
        });
    }
    CalcAllSeries();
    if (relayout)
        LayoutBars(true, true);
    else if (m_lastBar >= m_barCount - 1)
        CalcRanges();
    if (m_keyCursorOn && (m_cursorBar < m_firstBar || m_cursorBar >= m_barCount))
        PlaceKeyCursor(std::max(m_cursorBar, m_firstBar)); // a new bar has pushed its own out of view, or it is gone
    else if (m_keyCursorOn)
        m_cursorPt = BarPoint(m_cursorBar - m_firstBar); // its bar may have moved
    m_isPictureStale = true;
}

// ---- Choices

int CFxtUnit::SetPeriod(int period, bool reload, bool repaint, bool asUserChoice)
{
    if (!IsValidPeriod(period))
        return 0;
    if (asUserChoice)
        m_periodChosen = m_periodByHand = period;
    m_period = period;
    // The page's next charts begin with it, unless it shows a period in each cell.
    const bool speaksForPage = m_isCompact ? !Option3 : UnitId == 0;
    if (auto* page = dynamic_cast<CComView*>(Host); page && asUserChoice && speaksForPage)
        page->PendingPeriod = period;
    ResetPan();
    m_rangeStart = m_rangeEnd = -1;
    m_calcDirty = true;
    if (!reload)
        return 1;
    m_requestPending = m_dataReady = m_localLoaded = false;
    m_barsWanted = m_defaultBars + EmptySlots;
    ResetPaging();
    CancelCursor();
    if (!LoadBars(0))
        return 0;
    if (m_dataReady)
        LoadBarsForAverages();
    PublishCursorState(m_cursorPt.y, m_lastBar);
    Notify(BarsNotice);
    if (repaint)
        Repaint();
    return 1;
}

// All charts of a page share one way of adjusting prices. The page also switches it off when the user chooses the same way again.
int CFxtUnit::SetRightsMode(int mode)
{
    if (mode < 0 || mode > 3)
        return 0;
    g_state.adjustment.mode = mode;
    ResetPan();
    const bool wasAtEnd = IsAtEnd();
    const int held = m_barCount;
    RebuildBars();
    m_lastBar = wasAtEnd ? std::max(m_barCount - 1, 0) : std::min(m_lastBar, std::max(m_barCount - 1, 0));
    RefreshOverlays();
    if (m_barCount != held)
        LoadMines();
    CalcAllSeries();
    UpdateBarTexts();
    m_calcDirty = true;
    return 1;
}
