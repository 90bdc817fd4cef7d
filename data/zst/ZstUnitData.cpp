// The minutes of the day: asked for, decoded, without gaps, and the newest one kept in step with the quote.

#include "data/bridge/ModuleBars.h"
#include "data/pages/ChartRouting.h"
#include "data/pages/RecalledBar.h"
#include "data/quote/QuoteProtocol.h"
#include "data/records/ExtendedMarkets.h"
#include "data/store/settings/GlobalState.h"
#include "data/store/table/Instruments.h"
#include "data/store/history/IntradayCache.h"
#include "data/store/LinkState.h"
#include "data/store/table/ListedFunds.h"
#include "data/store/settings/UserSettings.h"
#include "data/zst/ZstUnit.h"
#include "modules/api/IsGiven.h"
#include "platform/base/Text.h"

#include <algorithm>
#include <bit>
#include <cmath>
#include <utility>

namespace
{

// Fills the minutes of the shown day from the cache or the host and derives from them what the
// chart draws. LoadData takes either today's or a past day's path, then closes gaps, scales index
// volumes, brings the newest minute up to the quote and finally computes ratios, indicators and
// scales. Requests are tagged with a number that comes back in OnReply, which decodes into the
// matching store and recomputes what depends on it. The minutes, their count and the volume of the
// finished minutes are shared throughout, so the order of these steps matters.
constexpr std::uint32_t wildIndexVolume = 2100000000u;
constexpr float lateAverageVersion = 2.179f; // of the second host: its quotes carry the average from here on

// Indexes whose minutes count rising and falling issues.
constexpr std::string_view breadthIndexes[] = {
    "000010", "000017", "999999", "999998", "999997", "000001", "000002", "000003", "000300", "000903", "399106", "399107",
    "399108", "399001", "399002", "399003", "399005", "399101", "399006", "399004", "399100", "399300", "399903",
};

bool CountsIssues(std::string_view code)
{
    // Of the codes that begin with 880, those that go on with another 0 are left out: 880123
    // counts issues, 880012 does not.
    return std::ranges::find(breadthIndexes, code) != std::end(breadthIndexes) || (code.starts_with("880") && !code.starts_with("8800"));
}

template <typename Bytes>
std::span<char> BytesOf(Bytes& records, size_t size)
{
    return { reinterpret_cast<char*>(records.data()), size };
}

// The count runs to the last minute with a price, so gaps before it are included: prices at 0, 1
// and 5 alone give 6, and a day without prices gives 0.
int CountMinutes(const ZstDay& day)
{
    int count = 0;
    for (int i = 0; i < ZstDayRoom; ++i) {
        if (IsGiven(day[static_cast<size_t>(i)].price))
            count = i + 1;
    }
    return count;
}

} // namespace

// A missing protocol counts as offline too. LoadToday and LoadPastDay rely on this when they use
// the protocol for requests without testing it again.
bool CZstUnit::IsOffline() const { return g_state.isOffline || !IsHqConnected() || IsLocalCustomCode(Code) || !g_quoteProtocol; }

void CZstUnit::ReadQuote()
{
    g_stockTable->GetQuote(Code, &m_quote, nullptr, &m_quoteExtra);
    // The previous close is the price of minutes before the first trade and the usual centre of
    // the axis, so the open stands in when the quote has none.
    if (!IsGiven(m_quote.prevClose) && IsGiven(m_quote.open))
        m_quote.prevClose = m_quote.open;
}

void CZstUnit::LoadData(bool decodeReply, bool sendRequests)
{
    if (!Code || !g_stockTable)
        return;
    // A minutes reply carries neither pane data nor ratios of rising and falling issues. Those
    // come in replies of their own, so they are cleared on a fresh load and kept while a reply is
    // decoded.
    if (!decodeReply) {
        m_ratios.fill(0);
        m_ratioCount = 0;
        m_isBreadthKnown = false;
        m_flow.clear();
        m_paneRecs.clear();
        m_auction.clear();
    }
    m_today.fill({});
    m_isCacheStale = false;
    m_quote = {};
    m_quoteExtra = {};
    ReadQuote();

    const MultiDay& days = GetDayChoice(*this);
    m_multiDay = days.isOn && Style <= ZST_CELL;
    if (m_multiDay) {
        // Several days at once exclude the auction pane. This has to be settled before the loaders
        // run, because LoadToday requests the data of the current Style.
        m_fullDay = true;
        if (Style == AuctionPane)
            Style = PlainPane;
    }
    ArrangeSlots(-1, m_multiDay ? std::clamp(days.days, 1, ZstMostDays) : 0);
    m_isBreadthIndex = IsIndex && CountsIssues(text::Field(Code->code));

    UpdateOverlays();
    bool hasData = decodeReply;
    m_isAsked = decodeReply;
    // A positive Value is the date of a past day and zero means today. While decoding, hasData is
    // already true; otherwise the loader sets it according to what it found.
    const int loaded = Value > 0 ? LoadPastDay(decodeReply, sendRequests, hasData) : LoadToday(decodeReply, sendRequests, hasData);
    m_minuteCount = std::clamp(loaded, 0, ZstDayRoom);
    // Outside a replay the position follows the end of the minutes. During one it stays where it
    // is, although the day is loaded again.
    if (!m_replayOn)
        m_replayPos = m_minuteCount;
    m_dataReady = m_dataReady || hasData;
    if (Value == 0) {
        // Gaps are closed here for today only, as LoadPastDay has already closed its own. The
        // reference price needs the quote, which ReadQuote has filled above.
        UpdateReferencePrice();
        FillGaps();
    }
    if (IsIndex)
        DivideIndexVolumes();
    LoadOverlays(sendRequests && !decodeReply);
    if (!decodeReply || LacksEarlierDates())
        LoadEarlierDays(sendRequests);
    if (!decodeReply) {
        LoadMineTitles();
        LoadTradeRecords();
    }
    // A price that is being picked survives a reload; otherwise the pick line starts from the
    // current price.
    if (!IsPickingPrice() || !IsGiven(m_pickPrice))
        m_pickPrice = GetCurrentPrice(m_quote);

    m_lastVolume = 0;
    m_lastTimerSlot = m_paneMinute = m_lastForcedRefresh = -1;
    if (hasData && Value == 0) {
        // The newest minute is left out of the sum. UpdateCurrentMinute subtracts this sum from
        // the day's total, and what remains is the volume of the minute still running.
        for (int i = 0; i + 1 < m_minuteCount; ++i)
            m_lastVolume += m_today[static_cast<size_t>(i)].volume;
        m_lastTimerSlot = GetElapsedMinutes();
        m_paneMinute = GetPaneMinute();
        // Without a link the quote may be of any later minute; and one from before the chart was opened knows less than the host's minutes.
        if (IsGiven(m_quote.last) && IsHqConnected() && GetTradedToday(m_quote) >= m_lastVolume)
            UpdateCurrentMinute();
    }
    // These follow the update of the newest minute because they read the finished array. Run
    // earlier, they would miss the quote's last price and volume.
    CalcVolumeRatio();
    CalcArbitrageSeries();
    CalcIndicators();
    PrepareScales();
}

int CZstUnit::LoadToday(bool decodeReply, bool sendRequests, bool& hasData)
{
    int count = std::clamp(GetElapsedMinutes(), 0, ZstDayRoom);
    if (IsOpenFund()) {
        hasData = true;
        return 0;
    }
    if (decodeReply) {
        if (IsExtended)
            g_quoteProtocol->DecodeExtMinuteData(Code, m_today, &Sessions, count, m_quoteExtra.date);
        else
            g_quoteProtocol->DecodeMinuteData(Code, m_today);
        return GetElapsedMinutes(); // the reply may have put the clock forward
    }
    if (IsOffline()) {
        std::int32_t stamp = IsExtended ? m_quoteExtra.date : 0;
        hasData = ReadIntradayCache(Code, 0, &stamp, BytesOf(m_today, IsExtended ? IntradayBlockSize : IntradayTodayBlockSize));
        if (!hasData)
            return 0;
        // A chart can count as offline while the link is up, as with a local custom code; then the
        // clock gives the length. Without a link the clock says nothing about the cached day, so
        // its last priced minute does.
        return IsHqConnected() ? count : std::min(CountMinutes(m_today), SessionMinutes);
    }
    if (!sendRequests)
        return 0;
    // Without the previous close no price can be drawn, so the quote is asked for first.
    if (!IsGiven(m_quote.prevClose)) {
        // BeginRequest comes before the request it belongs to. The number given here is the one
        // that OnReply later tells replies apart by.
        BeginRequest(ReplyQuote);
        IsExtended ? g_quoteProtocol->RequestExt9210(Code) : g_quoteProtocol->RequestSingleQuote(Code);
    }
    BeginRequest(ReplyMinutes);
    m_isAsked = IsExtended ? g_quoteProtocol->RequestExtMinuteData(Code, &count, m_today.data(), &Sessions, m_quoteExtra.date)
                           : g_quoteProtocol->RequestMinuteData(Code, &count, m_today.data(), &Sessions);
    hasData = count > 0;
    RequestSeries();
    return std::max(count, 0);
}

// What the chart draws beside prices and volumes.
void CZstUnit::RequestSeries()
{
    // Such an index needs its ratios whatever pane is open, because UpdateCurrentMinute extends
    // them once they are known. The test on Style avoids asking twice.
    if (m_isBreadthIndex && Style != RatioPane)
        RequestPane(RatioPane);
    RequestPane(Style);
}

// Asks for the whole day again. The chart keeps its minutes until the reply has come.
void CZstUnit::RequestMissedMinutes()
{
    BeginRequest(ReplyMinutes);
    if (IsExtended)
        g_quoteProtocol->RequestExtMinuteData(Code, nullptr, nullptr, nullptr, m_quoteExtra.date);
    else
        g_quoteProtocol->RequestMinuteData(Code, nullptr, nullptr, nullptr);
    RequestSeries();
    LoadOverlays(true);
}

// The minutes that quotes have added, for a chart that is opened when the link is gone.
void CZstUnit::KeepMinutes()
{
    // The exchange clears the mark even when nothing is written, so a second call does no work
    // until another quote has changed the minutes.
    if (!std::exchange(m_isCacheStale, false) || !m_dataReady || Value > 0)
        return;
    std::vector<ZstMinuteRecord> minutes(m_today.begin(), m_today.begin() + m_minuteCount);
    // The cache holds index volumes undivided, as a load divides them again. The multiplication is
    // done on a copy, which leaves the chart's own minutes as they are.
    for (ZstMinuteRecord& minute : minutes)
        minute.volume *= IsIndex ? IndexVolumeUnit : 1;
    WriteIntradayCache(Code, 0, IsExtended ? m_quoteExtra.date : 0, BytesOf(minutes, minutes.size() * sizeof(ZstMinuteRecord)));
}

int CZstUnit::LoadPastDay(bool decodeReply, bool sendRequests, bool& hasData)
{
    m_quote = {}; // today's would widen the axis
    float close = 0;
    if (decodeReply) {
        if (IsExtended)
            g_quoteProtocol->DecodeExtHistoryMinuteData(Code, m_today, &close, Value, &Sessions, SessionMinutes);
        else
            g_quoteProtocol->DecodeHistoryMinuteData(Code, m_today, &close, Value);
    } else {
        std::int32_t stamp = 0;
        hasData = ReadIntradayCache(Code, Value, &stamp, BytesOf(m_today, IntradayBlockSize));
        // For a past day the cache's stamp holds the bits of the previous close as a float, not a
        // date as it does for today.
        close = std::bit_cast<float>(stamp);
        if (!hasData && sendRequests && !IsOffline()) {
            BeginRequest(ReplyMinutes);
            m_isAsked = IsExtended ? g_quoteProtocol->RequestExtHistoryMinuteData(Code, Value)
                                   : g_quoteProtocol->RequestHistoryMinuteData(Code, Value);
        }
    }
    if (!hasData)
        return 0;
    // Without a previous close the first minute's price takes its place, so that the axis still
    // has a centre.
    m_quote.prevClose = IsGiven(close) ? close : m_today[0].price;
    // After a dividend or a change of contract the day's changes don't count from the close of the bar before.
    if (Option2 && IsGiven(close) && g_recalledBar.bar.date == Value)
        g_recalledBar.previousClose = close;
    m_axisCentre = static_cast<double>(m_quote.prevClose);
    const int count = std::min(CountMinutes(m_today), SessionMinutes);
    // The loop starts at 1 because the first minute has nothing before it to copy. Each repaired
    // minute serves the next, so after 10.00 a run of three empty minutes becomes 10.00
    // throughout, without volume.
    for (int i = 1; i < count; ++i) {
        ZstMinuteRecord& minute = m_today[static_cast<size_t>(i)];
        const ZstMinuteRecord& before = m_today[static_cast<size_t>(i - 1)];
        if (!IsGiven(minute.price))
            minute = { minute.minute, before.price, before.average };
        if (!IsGiven(minute.average))
            minute.average = before.average;
    }
    return count;
}

bool CZstUnit::IsCentredOnOpen() const
{
    return Value == 0 && NoPriceLimit && g_charts.isCentredOnOpen && g_charts.intradayAxis != FullAxis && IsGiven(m_quote.open);
}

void CZstUnit::UpdateReferencePrice()
{
    if (Value > 0)
        return;
    m_axisCentre = static_cast<double>(m_quote.prevClose);
    // The full axis is centred between the extremes: a high of 10.40 and a low of 9.80 give 10.10.
    // Until the quote has both, the previous close set above remains.
    if (g_charts.intradayAxis == FullAxis && IsGiven(m_quote.high) && IsGiven(m_quote.low))
        m_axisCentre = (static_cast<double>(m_quote.high) + static_cast<double>(m_quote.low)) / 2;
    else if (IsCentredOnOpen())
        m_axisCentre = static_cast<double>(m_quote.open);
}

float CZstUnit::GetFirstIopv() const
{
    // The best source is the previous close of the code that carries the fund's value. Failing
    // that, the quote's reference price is used, where 123.4 means 1.234, and last the fund's own
    // previous close.
    if (const EtfEntry* fund = FindEtf(Code); fund && fund->valueCode[0]) {
        QuoteRecord value {};
        if (g_stockTable->GetQuoteByCode(&value, text::Field(fund->valueCode), fund->market) && IsGiven(value.prevClose))
            return value.prevClose;
    }
    const float yesterday = m_quote.referencePrice * 0.01f; // quotes carry it a hundredfold
    return IsGiven(yesterday) ? yesterday : m_quote.prevClose;
}

// A minute without a trade keeps the price before it; before the first trade that is the previous close.
void CZstUnit::FillGaps()
{
    const bool isFutures = IsExtended && Code->kind == FuturesClass;
    ZstMinuteRecord before {};
    before.price = before.average = m_quote.prevClose;
    if (isFutures)
        before.openInterest =
            static_cast<std::uint32_t>(m_quoteExtra.prevOpenInterest ? m_quoteExtra.prevOpenInterest : m_quote.openInterest);
    else if (HasIopv())
        before.iopv = GetFirstIopv();
    for (int i = 0; i < m_minuteCount; ++i) {
        ZstMinuteRecord& minute = m_today[static_cast<size_t>(i)];
        if (!IsGiven(minute.price)) {
            // Open interest is saved across the rebuilding of the record. A minute may have it
            // without having a trade, and the test further down decides whether it needs filling.
            const auto last = minute.openInterest;
            minute = { 0, before.price, before.average };
            minute.openInterest = last;
        }
        minute.minute = static_cast<std::int16_t>(BarIndexToMinute(i, 1, Sessions));
        if (!IsGiven(minute.average))
            minute.average = before.average;
        // One assignment serves both cases: for funds with an iopv it relies on that field sharing
        // its storage with openInterest. Copying into a separate field would leave the fund's gap
        // open.
        if (isFutures ? minute.openInterest == 0 : HasIopv() && !IsGiven(minute.iopv))
            minute.openInterest = before.openInterest;
        // The repaired record is carried on, not the raw one, so a long gap keeps the last known
        // price, average and open interest to its end.
        before = minute;
    }
    if (m_isBreadthIndex && g_settings.indexAverage)
        RecalcAverageLine();
}

void CZstUnit::DivideIndexVolumes()
{
    for (int i = 0; i < m_minuteCount; ++i) {
        ZstMinuteRecord& minute = m_today[static_cast<size_t>(i)];
        // An absurd volume takes that of the minute before, which is already divided and so is
        // multiplied back first. If the unit were 100, a previous 50 would become 5000 here and 50
        // again below. The first minute gets 0.
        if (minute.volume > wildIndexVolume)
            minute.volume = i > 0 ? m_today[static_cast<size_t>(i - 1)].volume * IndexVolumeUnit : 0;
        minute.volume /= IndexVolumeUnit;
    }
}

void CZstUnit::CalcVolumeRatio()
{
    if (IsIndex || IsDsClass3Tl || Code->minuteVolume <= 0)
        return;
    double volume = 0;
    for (int i = 0; i < m_minuteCount; ++i) {
        volume += m_today[static_cast<size_t>(i)].volume;
        // The ratio is the average volume per minute so far against the usual one. With a usual
        // 200, minutes of 300 and 500 give 1.5 and then 800 / 2 / 200 = 2.0.
        m_ratios[static_cast<size_t>(i)] = static_cast<float>(volume / (i + 1) / Code->minuteVolume);
    }
}

// ---- The newest minute

float CZstUnit::GetLiveAverage(int last)
{
    const float before = last > 0 ? m_today[static_cast<size_t>(last - 1)].average : 0;
    if (!IsExtended) {
        float average = GetAvgPrice(Code, m_quote);
        if (!IsIndex) // without trades there is a price at most, as of the shares that a fund creates
            return m_quote.volume == 0 && last > 0 ? before : average;
        const float yesterday = m_quote.ask[2]; // an index has no asks: hosts put the average of its last day there
        // The average is brought to the level of the index by the ratio of yesterday's close to
        // yesterday's average: 10.1 with a close of 3000 and an average of 10 gives 3030.
        if (IsGiven(yesterday))
            average *= m_quote.prevClose / yesterday;
        return average < 0.1f && last > 0 ? before : average;
    }
    if (g_secondHostVersion > lateAverageVersion && IsGiven(m_quoteExtra.averagePrice))
        return m_quoteExtra.averagePrice;
    // The average goes on from the last one that the host has sent, weighted with the volume until then.
    double volume = 0;
    for (int i = 0; i < last; ++i)
        volume += m_today[static_cast<size_t>(i)].volume;
    const ZstMinuteRecord& now = m_today[static_cast<size_t>(last)];
    // If 900 lots averaged 10.00 and the running minute has 100 at 11.00, the result is 10100 /
    // 1000 = 10.10. With no volume at all the earlier average stays, which also avoids a division
    // by zero.
    const double amount = volume * static_cast<double>(before) + static_cast<double>(now.volume) * static_cast<double>(now.price);
    volume += now.volume;
    return IsGiven(volume) ? static_cast<float>(amount / volume) : before;
}

void CZstUnit::UpdateCurrentMinute()
{
    const int last = m_minuteCount - 1;
    if (last < 0 || last >= ZstDayRoom)
        return; // no trading hours are known
    m_isCacheStale = true;
    // Minutes that have passed without a quote get the price of the minute before.
    int quiet = last;
    // The search stops at 1 so that there is a minute to copy from. If the newest is 8 and 5 is
    // the last with a price, quiet ends at 6, and 6 and 7 are filled from 5.
    while (quiet > 1 && !IsGiven(m_today[static_cast<size_t>(quiet - 1)].price))
        --quiet;
    for (int i = quiet; i < last; ++i) {
        ZstMinuteRecord& passed = m_today[static_cast<size_t>(i)];
        passed = m_today[static_cast<size_t>(i - 1)];
        passed.volume = 0;
        passed.minute = static_cast<std::int16_t>(BarIndexToMinute(i, 1, Sessions));
        // The ratio is carried along with the record, or the ratio line would drop to an old value
        // in the minutes without a quote.
        m_ratios[static_cast<size_t>(i)] = m_ratios[static_cast<size_t>(i - 1)];
    }
    const ZstMinuteRecord* before = last > 0 ? &m_today[static_cast<size_t>(last - 1)] : nullptr;
    ZstMinuteRecord& minute = m_today[static_cast<size_t>(last)];
    minute.minute = static_cast<std::int16_t>(BarIndexToMinute(last, 1, Sessions));
    // The quote itself stays without a price: the title tells the auction's by that.
    minute.price = IsGiven(m_quote.last) ? m_quote.last : before ? before->price : m_quote.prevClose;

    if (IsExtended && Code->kind == FuturesClass)
        minute.openInterest = m_quote.openInterest || !before ? static_cast<std::uint32_t>(m_quote.openInterest) : before->openInterest;
    else if (HasIopv())
        minute.iopv = IsGiven(m_quote.iopv) || !before ? m_quote.iopv : before->iopv;

    if (IsIndex) {
        // For an index the first bid and ask volumes alone are taken as the two forces; for other
        // codes the five levels are added up.
        minute.buyForce = static_cast<std::uint32_t>(m_quote.bidVolume[0]);
        minute.sellForce = static_cast<std::uint32_t>(m_quote.askVolume[0]);
    } else {
        minute.buyForce = minute.sellForce = 0;
        for (int i = 0; i < 5; ++i) {
            minute.buyForce += static_cast<std::uint32_t>(m_quote.bidVolume[i]);
            minute.sellForce += static_cast<std::uint32_t>(m_quote.askVolume[i]);
        }
    }

    double passed = m_lastVolume;
    // A stored sum of zero may mean that it was not yet worked out, so the finished minutes are
    // added up here.
    if (!IsGiven(passed)) {
        for (int i = 0; i < last; ++i)
            passed += m_today[static_cast<size_t>(i)].volume;
    }
    const double whole = GetTradedToday(m_quote);
    // A day's total of 12000 with 11700 in finished minutes leaves 300. A quote that lags behind
    // the minutes would give a negative number, hence the floor; the ceiling keeps the value
    // within 32 unsigned bits.
    minute.volume = static_cast<std::uint32_t>(std::clamp(whole - passed, 0.0, 4290000000.0));
    // The average comes after price and volume because GetLiveAverage may weigh both of them from
    // this very record.
    minute.average = GetLiveAverage(last);
    if (m_isBreadthIndex && g_settings.indexAverage)
        RecalcAverageLine();

    if (IsDsClass3Tl)
        return CalcArbitrageSeries();
    float& ratio = m_ratios[static_cast<size_t>(last)];
    // The day's total over the number of minutes is the value that CalcVolumeRatio reaches at its
    // last step, got here without adding up the day again.
    if (!IsIndex && Code->minuteVolume > 0)
        ratio = static_cast<float>(whole / m_minuteCount / Code->minuteVolume);
    else if (IsIndex && m_isBreadthKnown) {
        ratio = m_quote.netValue;
        m_ratioCount = m_minuteCount;
    }
}

// ---- Replies

void CZstUnit::RequestPane(int pane)
{
    if (!g_quoteProtocol || IsExtended || Value > 0)
        return;
    CQuoteProtocol& host = *g_quoteProtocol;
    BeginRequest(pane);
    int isSent = 0;
    switch (pane) {
    case RatioPane: isSent = IsIndex && host.RequestIntradayAux1308(Code); break;
    case ForcePane: isSent = host.RequestIntradayAux1307(Code); break;
    case AuctionPane: isSent = host.RequestIntradayAux1385(Code, 0, ZstAuctionRoom); break;
    case DrivePane:
    case ContestPane: isSent = host.RequestIntradayAux1391(Code); break;
    case BigOrderPane: isSent = host.RequestIntradayAux1393(Code); break;
    case CausePane:
    case BigDifferencePane: isSent = host.RequestIntradayAux1392(Code); break;
    case TotalPane: isSent = host.RequestIntradayAux1380(Code); break;
    case NetOrdersPane:
    case WithdrawnPane: isSent = host.RequestIntradayAux1381(Code); break;
    default: return;
    }
    // The flag is set only if the request went out, and DecodePane takes it back. Pane numbers
    // double as reply numbers, which is why OnReply can hand its number straight on.
    m_awaitedPanes[static_cast<size_t>(pane)] = isSent != 0;
}

int CZstUnit::OnReply(int sub)
{
    if (sub < 0 || sub >= ReplyEnd || !g_quoteProtocol)
        return 1;
    CQuoteProtocol& host = *g_quoteProtocol;
    // The reply number less the start of its range is the overlay's index: with a start of 40,
    // number 42 means overlay 2. An index out of range or an overlay without a code gives null,
    // and the next range is tried.
    const auto overlayOf = [this, sub](int first) -> ZstOverlay* {
        const int i = sub - first;
        return i >= 0 && i < m_overlayCount && m_overlays[static_cast<size_t>(i)].code ? &m_overlays[static_cast<size_t>(i)] : nullptr;
    };
    if (sub == ReplyMinutes) {
        m_dataReady = true;
        LoadData(true, true);
    } else if (sub == ReplyQuote) {
        IsExtended ? host.DecodeExt9210(&m_quote, &m_quoteExtra) : host.DecodeSingleQuote(Code, &m_quote, nullptr);
        // A quote reply ends in OnTick and skips the recalculation and repaint at the bottom,
        // which the other decoded replies share.
        return OnTick();
    } else if (sub <= WithdrawnPane) {
        DecodePane(sub);
    } else if (sub >= ReplyEarlierDay && sub < ReplyEarlierDay + ZstMostDays) {
        ZstEarlierDay& day = m_days[static_cast<size_t>(sub - ReplyEarlierDay)];
        // The earlier day may have been dropped since it was asked for. Without a buffer or a date
        // there is nowhere to decode to, so the reply is let go.
        if (!day.minutes || day.date == 0)
            return 1;
        day.isAwaited = false;
        if (IsExtended)
            host.DecodeExtHistoryMinuteData(Code, *day.minutes, &day.prevClose, day.date, &Sessions, SessionMinutes);
        else
            host.DecodeHistoryMinuteData(Code, *day.minutes, &day.prevClose, day.date);
        // The day is normalised before the indicators run, since BuildCalcInput reads its minutes
        // directly.
        NormaliseDay(*day.minutes);
        CalcIndicators();
    } else if (sub == ReplyTradingDates) {
        TakeTradingDates();
        LoadEarlierDays(true, true);
        CalcIndicators();
    } else if (ZstOverlay* today = overlayOf(ReplyOverlay)) {
        today->isAwaited = false;
        today->received->fill({}); // it may hold the day before
        host.DecodeMinuteData(today->code, *today->received);
        AlignOverlayMinutes(*today);
    } else if (ZstOverlay* past = overlayOf(ReplyPastOverlay)) {
        float close = 1;
        past->isAwaited = false;
        host.DecodeHistoryMinuteData(past->code, *past->received, &close, Value);
        past->quote.prevClose = close;
        AlignOverlayMinutes(*past);
    } else if (ZstOverlay* extended = overlayOf(ReplyExtOverlay)) {
        const int count = std::clamp(GetCodeElapsedMinutes(extended->code), 0, ZstDayRoom);
        DsQuoteExtraRecord extra {};
        g_stockTable->GetDsQuote(extended->code, nullptr, nullptr, &extra);
        extended->isAwaited = false;
        extended->received->fill({});
        host.DecodeExtMinuteData(extended->code, *extended->received, nullptr, count, extra.date);
        AlignOverlayMinutes(*extended);
    }
    CalcArbitrageSeries();
    PrepareScales();
    Repaint();
    return 1;
}

constexpr float leastFactor = 0.0001f; // of order flow, in a minute that has some

// A minute without data repeats the one before it.
template <typename IsEmpty>
static void FillForward(std::span<FlowStatRecord> records, IsEmpty isEmpty)
{
    // The first record has none before it and stays as it is. Going forward lets a value cross
    // several empty minutes, as each filled record feeds the next.
    for (size_t i = 1; i < records.size(); ++i) {
        if (isEmpty(records[i]))
            records[i] = records[i - 1];
    }
}

void CZstUnit::DecodePane(int pane)
{
    m_awaitedPanes[static_cast<size_t>(pane)] = false;
    CQuoteProtocol& host = *g_quoteProtocol;
    // At least one record is offered even when no minute is counted yet, so the decoders are not
    // handed an empty range.
    const auto room = static_cast<size_t>(std::clamp(m_minuteCount, 1, ZstDayRoom));
    const auto take = [](auto& records, size_t most, auto decode) {
        // The decoder writes into blank records at full size and returns how many it used; the
        // rest is cut off. With room for 120 and a result of 45, 45 remain, and a negative result
        // leaves none.
        records.assign(most, {});
        records.resize(static_cast<size_t>(std::clamp(decode(records), 0, static_cast<int>(most))));
    };
    switch (pane) {
    case RatioPane:
        if (!IsIndex)
            break;
        // For an index, m_ratios holds what this reply brings instead of volume ratios;
        // CalcVolumeRatio returns early for it and so doesn't overwrite them.
        m_ratioCount = std::clamp(host.DecodeIntradayAux1308(Code, std::span(m_ratios).first(room)), 0, static_cast<int>(room));
        m_isBreadthKnown = true;
        break;
    // The forces go straight into the day's minutes, so those must be loaded already; the other
    // panes have stores of their own.
    case ForcePane: host.DecodeIntradayAux1307(std::span(m_today).first(room)); break;
    case AuctionPane: take(m_auction, ZstAuctionRoom, [&](auto& records) { return host.DecodeIntradayAux1385(records); }); break;
    case DrivePane:
    case ContestPane:
        take(m_paneRecs, room, [&](auto& records) { return host.DecodeIntradayAux1391(records); });
        FillForward(m_paneRecs, [](const FlowStatRecord& record) { return record.factors[2] < leastFactor; });
        break;
    case BigOrderPane:
        take(m_paneRecs, room, [&](auto& records) { return host.DecodeIntradayAux1393(records); });
        FillForward(m_paneRecs, [](const FlowStatRecord& record) { return record.factors[0] < leastFactor; });
        break;
    case CausePane:
    case BigDifferencePane:
        take(m_paneRecs, room, [&](auto& records) { return host.DecodeIntradayAux1392(records); });
        FillForward(m_paneRecs, [](const FlowStatRecord& record) { return record.factors[1] < leastFactor; });
        break;
    case TotalPane: take(m_flow, room, [&](auto& records) { return host.DecodeIntradayAux1380(records); }); break;
    case NetOrdersPane:
    case WithdrawnPane: take(m_flow, room, [&](auto& records) { return host.DecodeIntradayAux1381(records); }); break;
    default: break;
    }
}

// ---- Indicators

// The bars begin with the first day whose minutes are known: an indicator would take the minutes before for a price of 0.
void CZstUnit::BuildCalcInput()
{
    m_calcBars.clear();
    m_calcStart = 0;
    const float lot = IsExtended ? 1.0f : std::max(Code->lotSize, 1.0f);
    const auto unitsPerLot = static_cast<float>(GetBarUnitsPerLot(Code));
    const auto add = [&](const ZstDay& minutes, int count, int date) {
        for (int i = 0; i < count; ++i) {
            const ZstMinuteRecord& minute = minutes[static_cast<size_t>(i)];
            if (m_calcBars.empty() && !IsGiven(minute.price)) {
                // Skipped minutes are counted, so that a bar can be matched with its slot again:
                // after three empty minutes m_calcStart is 3, and bar 0 belongs to the fourth
                // slot.
                ++m_calcStart;
                continue;
            }
            const float price = IsGiven(minute.price) ? minute.price : m_calcBars.back().close;
            CalcBarRecord bar {};
            bar.year = static_cast<std::uint16_t>(date / 10000);
            bar.month = static_cast<std::uint8_t>(date / 100 % 100);
            bar.day = static_cast<std::uint8_t>(date % 100);
            // Minutes count from midnight, so 571 is 9:31. The remainder by 24 brings a session
            // that runs past midnight back into range: 1500 becomes 1:00.
            bar.hour = static_cast<std::uint8_t>(minute.minute / 60 % 24);
            bar.minute = static_cast<std::uint8_t>(minute.minute % 60);
            bar.open = bar.high = bar.low = bar.close = price;
            const auto lots = static_cast<float>(minute.volume);
            bar.volume = lots * (IsIndex ? lot : unitsPerLot);
            // Turnover is estimated from the minute's price: 20 lots of 100 at 10.50 make 21000.
            // For an index or an IsFhMarket code the volume field itself is passed as the amount.
            bar.amount = IsIndex || IsFhMarket ? lots : price * (lots * lot);
            m_calcBars.push_back(bar);
        }
    };
    for (int day = 0; day < m_extraDays; ++day) {
        const ZstEarlierDay& earlier = m_days[static_cast<size_t>(day)];
        static const ZstDay empty {};
        // A day whose minutes haven't arrived still takes up its slots. Ahead of the first price
        // they add to m_calcStart; later they become bars that repeat the last close.
        add(earlier.minutes ? *earlier.minutes : empty, GetMinutesShown(day), earlier.date);
    }
    add(m_today, GetMinutesShown(), GetDayDate(m_extraDays));
}

void CZstUnit::CalcIndicators()
{
    // The bars are built only when an indicator is on show, and both indicators then share the
    // same bars.
    if (Style != IndicatorPane && !m_showMainIndex)
        return;
    BuildCalcInput();
    if (Style == IndicatorPane)
        m_paneIndex.SetData(m_calcBars, Code);
    if (m_showMainIndex)
        m_mainIndex.SetData(m_calcBars, Code);
}
