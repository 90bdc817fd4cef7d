/*
 * Fills and keeps the minute records that an intraday chart draws: one day in m_today, earlier
 * days in m_days, and the series of the panes. Load starts a chart, and LoadData fills it from the
 * cache or a request; when a reply comes, TakeReply runs LoadData again to decode it. From then on
 * AskAgain calls Follow, which reads the newest quote and rewrites the last minute. These paths
 * share m_quote, m_minuteCount and m_lastVolume, so the quote must be read before gaps are filled,
 * and the count must be set before the newest minute is written.
 */
#include "data/zst/ZstMinutes.h"

#include "data/pages/ChartStates.h"
#include "data/quote/ProtocolLists.h"
#include "data/records/ExtendedMarkets.h"
#include "data/store/settings/GlobalState.h"
#include "data/store/table/DsMarkets.h"
#include "data/store/table/HostClock.h"
#include "data/store/table/Instruments.h"
#include "data/store/table/InstrumentValues.h"
#include "data/store/table/SessionMinute.h"
#include "data/store/history/IntradayCache.h"
#include "data/store/LinkState.h"
#include "data/store/table/ListedFunds.h"
#include "data/store/settings/UserSettings.h"
#include "data/zst/ZstOptions.h"
#include "platform/base/Text.h"

#include <algorithm>
#include <bit>
#include <cmath>
#include <utility>

namespace
{

// Both the number asked for in RequestPane and the room that DecodePane makes for the answer, so
// the two must stay equal.
constexpr int ZstAuctionRoom = 500;
constexpr std::uint32_t mostVolume = 4290000000u, mostVolumeOfIndex = 2100000000u; // of a minute; more is a fault of the host's
constexpr float lateAverageVersion = 2.179f; // of the second host: its quotes carry the average from here on

// Indexes whose minutes count rising and falling issues.
constexpr std::string_view breadthIndexes[] = {
    "000010", "000017", "999999", "999998", "999997", "000001", "000002", "000003", "000300", "000903", "399106", "399107",
    "399108", "399001", "399002", "399003", "399005", "399101", "399006", "399004", "399100", "399300", "399903",
};

// Besides the listed codes, those from 880 on count, except the 8800 group: 880301 does, 880001
// doesn't.
bool CountsIssues(std::string_view code)
{
    return std::ranges::find(breadthIndexes, code) != std::end(breadthIndexes) || (code.starts_with("880") && !code.starts_with("8800"));
}

template <typename Bytes>
std::span<char> BytesOf(Bytes& records, size_t size)
{
    // A view of the records, not a copy. The size is in bytes, not records, and must not exceed
    // what the container holds.
    return { reinterpret_cast<char*>(records.data()), size };
}

// The place of the last priced minute plus one, so gaps before it count, too: prices at 0, 1 and 5
// give 6. A day without prices gives 0.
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

// The host's option is only the starting value. For extended markets GetElapsedMinutes works the
// flag out again from the quote.
CZstMinutes::CZstMinutes(const CUnit& unit) : m_dayClosed(g_HostOptions.closedDay != 0), m_unit(unit) {}

// ---- What there is

int CZstMinutes::GetDayDate(int day) const
{
    // Days below m_extraDays are earlier ones, the oldest first; the number m_extraDays itself is
    // the chart's own day. An earlier day whose date isn't known yet falls through to the chart's
    // date.
    if (day < m_extraDays && m_days[static_cast<size_t>(day)].date > 0)
        return m_days[static_cast<size_t>(day)].date;
    if (m_unit.Value > 0)
        return m_unit.Value;
    return m_unit.IsExtended ? m_quoteExtra.date : g_state.tradingDate;
}

// Null for a minute that a replay still hides, and for an earlier day that has no minutes or no
// previous close yet. The pointer leads into the chart's own records, so the next load changes
// what it shows.
const ZstMinuteRecord* CZstMinutes::GetRecord(ZstPlace place) const
{
    if (place.record < 0 || place.record >= GetMinutesShown(place.day))
        return nullptr;
    const auto record = static_cast<size_t>(place.record);
    if (place.day >= m_extraDays)
        return &m_today[record];
    const ZstEarlierDay& day = m_days[static_cast<size_t>(place.day)];
    return day.minutes && IsGiven(day.prevClose) ? &(*day.minutes)[record] : nullptr;
}

float CZstMinutes::GetPrevClose(int day) const
{
    return day < m_extraDays ? m_days[static_cast<size_t>(day)].prevClose : m_quote.prevClose;
}

double CZstMinutes::GetShownPrice(int day, double price) const
{
    // Only earlier days are adjusted; the chart's own day sets the scale and passes unchanged.
    return day < m_extraDays ? m_days[static_cast<size_t>(day)].adjusted.At(price) : price;
}

int CZstMinutes::GetMinutesShown(int day) const
{
    if (day < 0 || day >= m_extraDays)
        return m_replayOn ? std::clamp(m_replayPos, 0, m_minuteCount) : m_minuteCount;
    const int whole = GetWholeDay();
    // The replay position counts from the opening of the chart's own day, so earlier days lie at
    // negative positions. With two extra days of 240 minutes and position -100, day 1 shows -100 +
    // 240 = 140 minutes, day 0 its full 240, and the chart's own day none.
    return m_replayOn ? std::clamp(m_replayPos + (m_extraDays - day) * whole, 0, whole) : whole;
}

int CZstMinutes::GetWholeDay() const { return std::clamp(CountTradeMinutes(m_unit.Sessions), 1, ZstDayRoom); }

void CZstMinutes::ShowUpTo(std::optional<int> position)
{
    // The position isn't limited here, since a negative one reaches into the earlier days;
    // GetMinutesShown clamps it for each day. Without a value the replay ends and the whole day
    // shows again.
    m_replayOn = position.has_value();
    m_replayPos = position.value_or(m_minuteCount);
}

std::vector<const CodeRecord*> CZstMinutes::GetOverlays() const
{
    std::vector<const CodeRecord*> codes;
    for (int i = 0; i < m_overlayCount; ++i) {
        // Overlays without a code are left out, so a place in the result need not be the place in
        // m_overlays.
        if (const CodeRecord* code = GetOverlayCode(i))
            codes.push_back(code);
    }
    return codes;
}

bool CZstMinutes::HasOpenInterest() const { return m_unit.IsExtended && m_unit.Code->kind == FuturesClass; }

bool CZstMinutes::IsVolumeShown() const
{
    if (IsOpenFund())
        return false;
    return !m_unit.IsExtended
        || (m_unit.Code->kind != CurrencyClass && (m_unit.Code->kind != IndexClass || m_unit.Market == HongKongIndexMarket));
}

double CZstMinutes::GetVolumeUnit() const
{
    constexpr double ofIndexes = 10000, ofHongKongIndexes = 1000;
    return m_unit.IsIndex ? ofIndexes : m_unit.IsFhMarket ? ofHongKongIndexes : 1;
}

// The average is what was paid divided by the volume. It tells nothing where there are no volumes, nor for bonds, which are traded
// in too many ways.
bool CZstMinutes::IsAverageShown() const
{
    // An index passes only if its minutes count issues, which are the same indexes for which
    // RecalcAverageLine can work out a line.
    return (!m_unit.IsIndex || m_isBreadthIndex) && !m_unit.IsHkOrHg && !m_unit.IsBondKind && IsVolumeShown();
}

bool CZstMinutes::IsOpenFund() const
{
    return m_unit.IsExtended && (m_unit.Code->kind == OpenFundClass || m_unit.Code->kind == MoneyFundClass);
}

int CZstMinutes::GetElapsedMinutes()
{
    if (!m_unit.IsExtended)
        return GetElapsedTradeMinutes(m_unit.Sessions);
    // Judged by m_quoteExtra, so ReadQuote must have run before. This side effect is why the
    // method isn't const.
    m_dayClosed = m_unit.IsBarClosed(&m_quoteExtra);
    return IsOpenFund() ? 0 : GetDsElapsedMinutes(m_unit.DsTime, m_dayClosed, m_quoteExtra.date);
}

// ---- The day

bool CZstMinutes::IsOffline() const
{
    // A local custom code counts as offline even while the link is up, so that no minutes are
    // requested for it. A missing protocol object does as well.
    return g_state.isOffline || !m_unit.IsHqConnected() || IsLocalCustomCode(m_unit.Code) || !g_quoteProtocol;
}

void CZstMinutes::ReadQuote()
{
    g_stockTable->GetQuote(m_unit.Code, &m_quote, nullptr, &m_quoteExtra);
    // Without a previous close the opening price takes its place, as the base of changes and of
    // filled gaps. If neither is known, the value stays empty and LoadToday asks for a quote.
    if (!IsGiven(m_quote.prevClose) && IsGiven(m_quote.open))
        m_quote.prevClose = m_quote.open;
}

void CZstMinutes::Forget()
{
    // While this is false KeepMinutes writes nothing, so the emptied day can't replace the minutes
    // in the cache. m_extraDays is left alone here; ShowMade and Load set it themselves.
    m_dataReady = false;
    m_awaitedPanes.reset();
    m_minuteCount = m_replayPos = 0;
    m_replayOn = false;
    m_ratioCount = 0;
    m_isBreadthKnown = false;
    m_ratios.fill(0);
    m_flow.clear();
    m_paneRecs.clear();
    m_auction.clear();
    m_today.fill({});
    m_quote = {};
    m_quoteExtra = {};
    for (ZstEarlierDay& day : m_days)
        day = {};
    for (ZstOverlay& overlay : m_overlays)
        overlay = {};
    m_overlayCount = 0;
}

// Shows minutes handed in by the caller, with no host involved. Today must hold at least one
// minute, as its first and last prices make up the quote, and no more than m_today has room for;
// the earlier days must fit into m_days. Volumes are taken as they are, without RepairVolumes.
void CZstMinutes::ShowMade(std::span<const ZstMinuteRecord> today, float prevClose, std::vector<ZstEarlierDay> earlier)
{
    Forget();
    m_extraDays = static_cast<int>(earlier.size());
    std::ranges::move(earlier, m_days.begin());
    std::ranges::copy(today, m_today.begin());
    m_minuteCount = m_replayPos = static_cast<int>(today.size());
    m_quote.prevClose = prevClose;
    m_quote.open = today.front().price;
    m_quote.high = m_quote.low = m_quote.last = today.back().price;
    CalcVolumeRatio();
    m_dataReady = true;
}

void CZstMinutes::Load(bool sendRequests, int extraDays)
{
    // Must come before LoadData, which empties m_today, and before m_dataReady is cleared, without
    // which nothing would be kept. Without a link LoadToday then reads these minutes back from the
    // cache.
    if (!m_unit.IsHqConnected())
        KeepMinutes();
    m_dataReady = false;
    m_extraDays = extraDays;
    LoadData(false, sendRequests);
}

void CZstMinutes::LoadData(bool decodeReply, bool sendRequests)
{
    // On a reply these series stay: they were asked for together with the minutes, and their own
    // replies may already have come.
    if (!decodeReply) {
        m_ratios.fill(0);
        m_ratioCount = 0;
        m_isBreadthKnown = false;
        m_flow.clear();
        m_paneRecs.clear();
        m_auction.clear();
    }
    m_today.fill({});
    // What is loaded now holds nothing that quotes have added. UpdateCurrentMinute raises the flag
    // again.
    m_isCacheStale = false;
    m_quote = {};
    m_quoteExtra = {};
    ReadQuote();
    m_isBreadthIndex = m_unit.IsIndex && CountsIssues(text::Field(m_unit.Code->code));

    UpdateOverlays();
    // On a reply this must go in as true: LoadPastDay sets it only when it reads the cache, and
    // returns 0 minutes if it is false.
    bool hasData = decodeReply;
    m_isAsked = decodeReply;
    const int loaded = m_unit.Value > 0 ? LoadPastDay(decodeReply, sendRequests, hasData) : LoadToday(decodeReply, sendRequests, hasData);
    m_minuteCount = std::clamp(loaded, 0, ZstDayRoom);
    // A running replay keeps its position while the day behind it is loaded anew.
    if (!m_replayOn)
        m_replayPos = m_minuteCount;
    m_dataReady = m_dataReady || hasData;
    // A past day has its gaps filled in LoadPastDay, from the minutes themselves instead of the
    // quote.
    if (m_unit.Value == 0)
        FillGaps();
    RepairVolumes(std::span(m_today).first(static_cast<size_t>(m_minuteCount)));
    // On a reply the overlays aren't requested again, since the load that asked for the minutes
    // has done so.
    LoadOverlays(sendRequests && !decodeReply);
    if (!decodeReply || LacksEarlierDates())
        LoadEarlierDays(sendRequests);

    m_lastVolume = 0;
    // With -1 here IsPaneDue stays quiet, so a chart without data, or of a past day, asks for no
    // panes by the clock.
    m_lastTimerSlot = m_paneMinute = m_lastForcedRefresh = -1;
    if (hasData && m_unit.Value == 0) {
        // Sums up all minutes but the newest, whose volume is the day's total less this sum. With
        // minutes of 100, 200 and 50 the sum is 300, and a quote that counts 380 makes the newest
        // minute 80.
        for (int i = 0; i + 1 < m_minuteCount; ++i)
            m_lastVolume += m_today[static_cast<size_t>(i)].volume;
        m_lastTimerSlot = GetElapsedMinutes();
        m_paneMinute = GetPaneMinute();
        // Without a link the quote may be of any later minute; and one from before the chart was opened knows less than the host's minutes.
        if (IsGiven(m_quote.last) && m_unit.IsHqConnected() && m_unit.GetTradedToday(m_quote) >= m_lastVolume)
            UpdateCurrentMinute();
    }
    CalcVolumeRatio();
    CalcArbitrageSeries();
}

int CZstMinutes::LoadToday(bool decodeReply, bool sendRequests, bool& hasData)
{
    int count = std::clamp(GetElapsedMinutes(), 0, ZstDayRoom);
    if (IsOpenFund()) {
        // These funds have no minutes to wait for, so an empty day counts as loaded.
        hasData = true;
        return 0;
    }
    if (decodeReply) {
        if (m_unit.IsExtended)
            g_quoteProtocol->DecodeExtMinuteData(m_unit.Code, m_today, &m_unit.Sessions, count, m_quoteExtra.date);
        else
            g_quoteProtocol->DecodeMinuteData(m_unit.Code, m_today);
        return GetElapsedMinutes(); // the reply may have put the clock forward
    }
    if (IsOffline()) {
        std::int32_t stamp = m_unit.IsExtended ? m_quoteExtra.date : 0;
        hasData =
            ReadIntradayCache(m_unit.Code, 0, &stamp, BytesOf(m_today, m_unit.IsExtended ? IntradayBlockSize : IntradayTodayBlockSize));
        if (!hasData)
            return 0;
        // With a link the clock tells how many minutes there are. Without one it may be far past
        // the last minute kept, so the last price decides.
        return m_unit.IsHqConnected() ? count : std::min(CountMinutes(m_today), m_unit.SessionMinutes);
    }
    if (!sendRequests)
        return 0;
    // Without the previous close no price can be drawn, so the quote is asked for first.
    if (!IsGiven(m_quote.prevClose))
        AskForQuote(m_unit.Code, ReplyQuote);
    if (m_unit.IsExtended)
        m_isAsked =
            m_unit.Ask(ReplyMinutes)->RequestExtMinuteData(m_unit.Code, &count, m_today.data(), &m_unit.Sessions, m_quoteExtra.date);
    else
        m_isAsked = m_unit.Ask(ReplyMinutes)->RequestMinuteData(m_unit.Code, &count, m_today.data(), &m_unit.Sessions);
    // The request gets count by its address and may change it. Above 0 the chart counts as having
    // data before TakeReply has decoded the reply.
    hasData = count > 0;
    RequestSeries();
    return std::max(count, 0);
}

void CZstMinutes::AskForQuote(const CodeRecord* code, int reply)
{
    const auto host = m_unit.Ask(reply);
    // The code passed in decides the form of the request, not the chart's unit, so that a code of
    // another market can be asked for as well.
    g_stockTable->IsDsRecord(code) ? host->RequestExt9210(code) : host->RequestSingleQuote(code);
}

// What the chart draws beside prices and volumes.
void CZstMinutes::RequestSeries()
{
    // A breadth index needs these figures whatever pane is open. If the ratio pane is the open
    // one, the request below covers it.
    if (m_isBreadthIndex && m_unit.Style != RatioPane)
        RequestPane(RatioPane);
    RequestPane(m_unit.Style);
}

// Asks for the whole day again. The chart keeps its minutes until the reply has come.
void CZstMinutes::RequestMissedMinutes()
{
    if (m_unit.IsExtended)
        m_unit.Ask(ReplyMinutes)->RequestExtMinuteData(m_unit.Code, nullptr, nullptr, nullptr, m_quoteExtra.date);
    else
        m_unit.Ask(ReplyMinutes)->RequestMinuteData(m_unit.Code, nullptr, nullptr, nullptr);
    RequestSeries();
    LoadOverlays(true);
}

// The minutes that quotes have added, for a chart that is opened when the link is gone.
void CZstMinutes::KeepMinutes()
{
    // The flag is taken down even if nothing gets written, and the next quote raises it again. So
    // AskAgain can call this each time, and the cache is written only after a minute has changed.
    if (!std::exchange(m_isCacheStale, false) || !m_dataReady || m_unit.Value > 0)
        return;
    std::vector<ZstMinuteRecord> minutes(m_today.begin(), m_today.begin() + m_minuteCount);
    if (!CanBeMinutesOf(m_unit.Code, minutes))
        return;
    // RepairVolumes divides the volumes of an index when minutes are loaded. The copy is
    // multiplied back, so that what LoadToday reads from the cache is in the host's unit again.
    for (ZstMinuteRecord& minute : minutes)
        minute.volume *= m_unit.IsIndex ? IndexVolumeUnit : 1;
    WriteIntradayCache(
        m_unit.Code, 0, m_unit.IsExtended ? m_quoteExtra.date : 0, BytesOf(minutes, minutes.size() * sizeof(ZstMinuteRecord)));
}

int CZstMinutes::LoadPastDay(bool decodeReply, bool sendRequests, bool& hasData)
{
    m_quote = {}; // today's would widen the axis
    float close = 0;
    if (decodeReply) {
        if (m_unit.IsExtended)
            g_quoteProtocol->DecodeExtHistoryMinuteData(
                m_unit.Code, m_today, &close, m_unit.Value, &m_unit.Sessions, m_unit.SessionMinutes);
        else
            g_quoteProtocol->DecodeHistoryMinuteData(m_unit.Code, m_today, &close, m_unit.Value);
    } else {
        std::int32_t stamp = 0;
        hasData = ReadIntradayCache(m_unit.Code, m_unit.Value, &stamp, BytesOf(m_today, IntradayBlockSize));
        // For a past day the stamp in the cache is no date but the bits of the previous close as a
        // float: a stamp of 1092616192 reads as 10.0. A plain conversion would give a price in the
        // billions.
        close = std::bit_cast<float>(stamp);
        if (!hasData && sendRequests && !IsOffline()) {
            const auto host = m_unit.Ask(ReplyMinutes);
            m_isAsked = m_unit.IsExtended ? host->RequestExtHistoryMinuteData(m_unit.Code, m_unit.Value)
                                          : host->RequestHistoryMinuteData(m_unit.Code, m_unit.Value);
        }
    }
    if (!hasData)
        return 0;
    // Without a close the day is measured from its own first price, so that there still is a base
    // line.
    m_quote.prevClose = IsGiven(close) ? close : m_today[0].price;
    // After a dividend or a change of contract the day's changes don't count from the close of the bar before.
    if (m_unit.IsPastDay() && m_unit.UnitTable && IsGiven(close) && m_unit.UnitTable->recalledBar.bar.date == m_unit.Value)
        m_unit.UnitTable->recalledBar.previousClose = close;
    const int count = std::min(CountMinutes(m_today), m_unit.SessionMinutes);
    // Starts at 1, as the first minute has none before it. Each gap is filled before the next
    // minute looks back, so a run of them takes the same price: 10, 0, 0, 10.2 becomes 10, 10, 10,
    // 10.2. The volume of a filled minute is 0.
    for (int i = 1; i < count; ++i) {
        ZstMinuteRecord& minute = m_today[static_cast<size_t>(i)];
        const ZstMinuteRecord& before = m_today[static_cast<size_t>(i - 1)];
        if (!IsGiven(minute.price))
            minute = { minute.minute, before.price, before.average };
        if (!IsGiven(minute.average))
            minute.average = before.average;
    }
    RecalcAverageLine(std::span(m_today).first(static_cast<size_t>(count)), m_quote.prevClose);
    return count;
}

float CZstMinutes::GetFirstIopv() const
{
    // The closest source comes first: the close of the fund's own value code, then the reference
    // price in the quote, and last the fund's previous close. A reference price of 123.4 gives
    // 1.234.
    if (const EtfEntry* fund = FindEtf(m_unit.Code); fund && fund->valueCode[0]) {
        QuoteRecord value {};
        if (g_stockTable->GetQuoteByCode(&value, text::Field(fund->valueCode), fund->market) && IsGiven(value.prevClose))
            return value.prevClose;
    }
    const float yesterday = m_quote.referencePrice * 0.01f; // quotes carry it a hundredfold
    return IsGiven(yesterday) ? yesterday : m_quote.prevClose;
}

// A minute without a trade keeps the price before it; before the first trade that is the previous close.
void CZstMinutes::FillGaps()
{
    const bool isFutures = HasOpenInterest();
    ZstMinuteRecord before {};
    before.price = before.average = m_quote.prevClose;
    // If the quote has no figure of the day before, the current open interest stands in, so that
    // the line doesn't start at 0.
    if (isFutures)
        before.openInterest =
            static_cast<std::uint32_t>(m_quoteExtra.prevOpenInterest ? m_quoteExtra.prevOpenInterest : m_quote.openInterest);
    else if (HasIopv())
        before.iopv = GetFirstIopv();
    for (int i = 0; i < m_minuteCount; ++i) {
        ZstMinuteRecord& minute = m_today[static_cast<size_t>(i)];
        if (!IsGiven(minute.price)) {
            // Replacing the record would set this to 0, though it may be filled in a minute
            // without a price. The minute number, 0 for now, is set below for priced and filled
            // minutes alike.
            const auto last = minute.openInterest;
            minute = { 0, before.price, before.average };
            minute.openInterest = last;
        }
        minute.minute = static_cast<std::int16_t>(BarIndexToMinute(i, 1, m_unit.Sessions));
        if (!IsGiven(minute.average))
            minute.average = before.average;
        if (isFutures ? minute.openInterest == 0 : HasIopv() && !IsGiven(minute.iopv))
            minute.openInterest = before.openInterest;
        before = minute;
    }
    RecalcAverageLine(std::span(m_today).first(static_cast<size_t>(m_minuteCount)), m_quote.prevClose);
}

double CZstMinutes::GetLeastPart() const
{
    constexpr double ofAll = 0.004, ofIndex = 0.01;
    return m_unit.IsIndex && m_quote.prevClose > 1000 ? ofIndex : ofAll;
}

// A single wild average from the host must not flatten the day. Which one is wild, the prices of the whole day tell: a replay may have
// shown hardly any of them yet.
void CZstMinutes::RepairAverages()
{
    constexpr double wild = 8;
    const auto close = static_cast<double>(m_quote.prevClose);
    const auto minutes = std::span(m_today).first(static_cast<size_t>(m_minuteCount));
    // The floor keeps a day that hardly moved from making ordinary averages look wild. With a
    // close of 10 the least reach is 0.04 and the limit eight times that, 0.32: an average of 10.3
    // stays, one of 10.4 goes.
    double reach = close * GetLeastPart();
    const auto take = [&](float price) { reach = std::max(reach, IsGiven(price) ? std::abs(static_cast<double>(price) - close) : 0); };
    take(m_quote.high);
    take(m_quote.low);
    for (const ZstMinuteRecord& minute : minutes)
        take(minute.price);
    for (float before = m_quote.prevClose; ZstMinuteRecord & minute : minutes) {
        if (std::abs(static_cast<double>(minute.average) - close) > wild * reach)
            minute.average = before;
        // Taken after the repair, so a run of wild averages repeats the last good one, or the
        // previous close if the day starts with them.
        before = minute.average;
    }
}

// Divides the volumes of an index, so it may run only once on minutes fresh from the host or the
// cache; a second run would shrink them again. A faulty volume becomes that of the minute before
// for an index, already divided, and 0 for anything else.
void CZstMinutes::RepairVolumes(std::span<ZstMinuteRecord> minutes) const
{
    for (std::uint32_t before = 0; ZstMinuteRecord & minute : minutes) {
        if (m_unit.IsIndex)
            minute.volume = minute.volume > mostVolumeOfIndex ? before : minute.volume / IndexVolumeUnit;
        else if (minute.volume > mostVolume)
            minute.volume = 0;
        before = minute.volume;
    }
}

void CZstMinutes::CalcVolumeRatio()
{
    // For an index m_ratios holds the figures that DecodePane puts there, which must not be
    // overwritten. A usual volume of 0 would be a division by zero.
    if (m_unit.IsIndex || m_unit.IsSpreadFuture() || m_unit.Code->minuteVolume <= 0)
        return;
    double volume = 0;
    for (int i = 0; i < m_minuteCount; ++i) {
        volume += m_today[static_cast<size_t>(i)].volume;
        // The mean volume per minute so far, measured against the usual one. With a usual volume
        // of 100, minutes of 100 and 300 give 1 and then 400 / 2 / 100 = 2.
        m_ratios[static_cast<size_t>(i)] = static_cast<float>(volume / (i + 1) / m_unit.Code->minuteVolume);
    }
}

// The last trades of a session come with and after its end, so that there are two minutes more than it has. Over night and before the
// opening nothing changes.
int CZstMinutes::GetPaneMinute()
{
    const int end = BarIndexToMinute(std::max(GetElapsedMinutes() - 1, 0), 1, m_unit.Sessions);
    const int now = ToSessionMinute(GetMinuteOfDay(m_unit.IsExtended), m_unit.Sessions);
    // With the last bar at 900, a clock at 900 gives 900, and 901 or anything later gives 901, so
    // the panes are asked for up to one minute past the end and then no more. A clock at 898 gives
    // 901 as well, so the hours before an opening look like the end of the last session.
    return now < end - 1 ? end + 1 : std::min(now, end + 1);
}

// ---- As time goes on

bool CZstMinutes::IsLoadLost()
{
    // Told the state on each call, even when nothing is loading, so it stands ahead of the test
    // instead of inside it. A load for which no request went out counts as lost at once.
    const bool isLost = m_lostReplies.IsLost(IsLoading() && m_isAsked, m_unit.IsExtended ? 1 : 0);
    return IsLoading() && (isLost || !m_isAsked);
}

// Returns whether the chart has to be drawn again. The pane is asked for even if Follow has
// changed nothing; its figures come later through TakeReply.
bool CZstMinutes::AskAgain()
{
    AskAgainForOthers();
    KeepMinutes();
    if (!IsPaneDue())
        return false;
    const bool hasChanged = Follow();
    if (g_bHqConnected && !m_unit.IsExtended)
        RequestPane(m_unit.Style);
    return hasChanged;
}

// Answering true uses up the turn, as the minute or the time of the refresh is stored, so it
// should be asked once per round.
bool CZstMinutes::IsPaneDue()
{
    constexpr int withinMinute = 15;
    if (m_lastTimerSlot == -1 || m_unit.Value > 0 || !IsHeardThisMinute(m_unit.IsExtended))
        return false;
    // Quotes begin new minutes, too, so the pane counts its own.
    if (const int minute = GetPaneMinute(); minute != m_paneMinute) {
        m_paneMinute = minute;
        return true;
    }
    const int now = GetTimeHHMMSS();
    const bool isQuick = m_unit.Style == AuctionPane || (m_unit.Style == DrivePane && g_zstOptions.refreshesDrive);
    // The times are numbers in the form HHMMSS, so within a minute their difference is in seconds:
    // after a refresh at 93010, 93025 is too early and 93026 is due.
    if (now - m_lastForcedRefresh <= withinMinute || !isQuick)
        return false;
    m_lastForcedRefresh = now;
    return true;
}

bool CZstMinutes::Follow()
{
    // Without a link no minute is added, whatever the clock says.
    if (m_unit.Value > 0 || !m_unit.IsHqConnected())
        return false;
    if (IsLocalCustomCode(m_unit.Code)) { // has no minutes, but the title tells its price
        ReadQuote();
        return true;
    }
    if (!m_dataReady)
        return false;
    // What was traded in minutes that the chart has not seen, only the host can tell.
    if (!IsOffline() && GetElapsedMinutes() > m_minuteCount + 1) {
        // One minute more than the chart has is the usual step and is handled below. With 30
        // minutes kept and 32 elapsed, a whole minute has passed unseen.
        RequestMissedMinutes();
        return false;
    }
    // What the quote counted last belongs to the minutes before this one. They may know more than a quote that is older than the chart.
    if (const int elapsed = GetElapsedMinutes(); elapsed > m_lastTimerSlot) {
        // Closes the minute that was the newest until now, and must do so while m_quote still is
        // the old quote. With 300 before it and 80 in it the sum is 380; if the old quote had
        // counted 385, that holds, and a new quote of 400 leaves 15 for the new minute.
        m_lastTimerSlot = elapsed;
        if (m_minuteCount > 0)
            m_lastVolume += m_today[static_cast<size_t>(m_minuteCount - 1)].volume;
        m_lastVolume = std::max(m_lastVolume, m_unit.GetTradedToday(m_quote));
    }
    ReadQuote();
    if (LacksEarlierDates())
        LoadEarlierDays(true);
    // Has to be set before UpdateCurrentMinute, which writes to the last minute of the count.
    m_minuteCount = std::clamp(GetElapsedMinutes(), 0, ZstDayRoom);
    FollowOverlays();
    UpdateCurrentMinute();
    // The minute is added during a replay, too, but what is on show doesn't change, so there is
    // nothing to draw.
    if (m_replayOn)
        return false;
    m_replayPos = m_minuteCount;
    return true;
}

// ---- The newest minute

void CZstMinutes::RecalcAverageLine(std::span<ZstMinuteRecord> minutes, float prevClose) const
{
    if (!m_isBreadthIndex || !g_settings.indexAverage)
        return;
    // Starts from the first minute each time, so the span must begin with the day. Prices of 3000
    // and 3010 with volumes of 1 and 3 give 3000 and then 12030 / 4 = 3007.5. Until there is
    // volume the line stays at the previous close.
    double volume = 0, amount = 0;
    for (ZstMinuteRecord& minute : minutes) {
        volume += minute.volume;
        amount += static_cast<double>(minute.price) * minute.volume;
        minute.average = IsGiven(volume) ? static_cast<float>(amount / volume) : prevClose;
    }
}

float CZstMinutes::GetLiveAverage(int last)
{
    const float before = last > 0 ? m_today[static_cast<size_t>(last - 1)].average : 0;
    if (!m_unit.IsExtended) {
        const float average = GetAverageLine(m_unit.Code, m_quote);
        // Without trades there is a price at most, as of the shares that a fund creates.
        const bool isKnown = m_unit.IsIndex ? average >= 0.1f : m_quote.volume != 0;
        return isKnown || last == 0 ? average : before;
    }
    if (g_secondHostVersion > lateAverageVersion && IsGiven(m_quoteExtra.averagePrice))
        return m_quoteExtra.averagePrice;
    // The average goes on from the last one that the host has sent, weighted with the volume until then.
    double volume = 0;
    // An average of 10 over a volume of 900, followed by 100 traded at 11, gives (9000 + 1100) /
    // 1000 = 10.1. The newest minute must have its price and volume by now.
    for (int i = 0; i < last; ++i)
        volume += m_today[static_cast<size_t>(i)].volume;
    const ZstMinuteRecord& now = m_today[static_cast<size_t>(last)];
    const double amount = volume * static_cast<double>(before) + static_cast<double>(now.volume) * static_cast<double>(now.price);
    volume += now.volume;
    return IsGiven(volume) ? static_cast<float>(amount / volume) : before;
}

// Writes the newest minute from m_quote. It may run many times within a minute, because the volume
// is worked out from the day's total each time instead of being added up.
void CZstMinutes::UpdateCurrentMinute()
{
    const int last = m_minuteCount - 1;
    if (last < 0 || last >= ZstDayRoom)
        return; // no trading hours are known
    m_isCacheStale = true;
    // Minutes that have passed without a quote get the price of the minute before.
    int quiet = last;
    // Goes back to the first minute without a price, but not below 1, as each is copied from the
    // one before. If 10 is the newest and 8 and 9 are empty, 8 takes over 7 and then 9 takes over
    // 8.
    while (quiet > 1 && !IsGiven(m_today[static_cast<size_t>(quiet - 1)].price))
        --quiet;
    for (int i = quiet; i < last; ++i) {
        ZstMinuteRecord& passed = m_today[static_cast<size_t>(i)];
        passed = m_today[static_cast<size_t>(i - 1)];
        // The copy brings along price, average and open interest, but nothing was traded in this
        // minute.
        passed.volume = 0;
        passed.minute = static_cast<std::int16_t>(BarIndexToMinute(i, 1, m_unit.Sessions));
        m_ratios[static_cast<size_t>(i)] = m_ratios[static_cast<size_t>(i - 1)];
    }
    const ZstMinuteRecord* before = last > 0 ? &m_today[static_cast<size_t>(last - 1)] : nullptr;
    ZstMinuteRecord& minute = m_today[static_cast<size_t>(last)];
    minute.minute = static_cast<std::int16_t>(BarIndexToMinute(last, 1, m_unit.Sessions));
    // The quote itself stays without a price: the title tells the auction's by that.
    minute.price = IsGiven(m_quote.last) ? m_quote.last : before ? before->price : m_quote.prevClose;

    if (HasOpenInterest())
        minute.openInterest = m_quote.openInterest || !before ? static_cast<std::uint32_t>(m_quote.openInterest) : before->openInterest;
    else if (HasIopv())
        minute.iopv = IsGiven(m_quote.iopv) || !before ? m_quote.iopv : before->iopv;

    if (m_unit.IsIndex) {
        minute.buyForce = static_cast<std::uint32_t>(m_quote.bidVolume[0]);
        minute.sellForce = static_cast<std::uint32_t>(m_quote.askVolume[0]);
    } else {
        // Set to 0 before adding up, as the same minute is filled again with each quote.
        minute.buyForce = minute.sellForce = 0;
        for (int i = 0; i < 5; ++i) {
            minute.buyForce += static_cast<std::uint32_t>(m_quote.bidVolume[i]);
            minute.sellForce += static_cast<std::uint32_t>(m_quote.askVolume[i]);
        }
    }

    double passed = m_lastVolume;
    // Without a sum from the load or the last change of minute, the minutes themselves are added
    // up.
    if (!IsGiven(passed)) {
        for (int i = 0; i < last; ++i)
            passed += m_today[static_cast<size_t>(i)].volume;
    }
    const double whole = m_unit.GetTradedToday(m_quote);
    const double traded = whole - passed;
    // A quote older than the minutes gives a negative difference, which can't be converted to an
    // unsigned number; it counts as no trade, as does a volume beyond the limit.
    minute.volume = traded > 0 && traded <= mostVolume ? static_cast<std::uint32_t>(traded) : 0;
    minute.average = GetLiveAverage(last);
    RecalcAverageLine(std::span(m_today).first(static_cast<size_t>(m_minuteCount)), m_quote.prevClose);

    if (m_unit.IsSpreadFuture())
        return CalcArbitrageSeries();
    float& ratio = m_ratios[static_cast<size_t>(last)];
    // Uses the total of the quote instead of the sum of the minutes, divided by the minutes so
    // far: 1200 after 4 minutes with a usual volume of 100 gives 3.
    if (!m_unit.IsIndex && m_unit.Code->minuteVolume > 0)
        ratio = static_cast<float>(whole / m_minuteCount / m_unit.Code->minuteVolume);
    else if (m_unit.IsIndex && m_isBreadthKnown) {
        // Only once the pane's reply has filled the earlier minutes. Otherwise raising
        // m_ratioCount would pass off their zeros as real figures.
        ratio = m_quote.netValue;
        m_ratioCount = m_minuteCount;
    }
}

// ---- Replies

// Without a link, the figures of another pane would read as 0 in this one.
void CZstMinutes::ChangePane()
{
    // Several panes share these two lists, so old records must go before another pane reads them.
    // The ratios and the auction have places of their own and stay.
    m_paneRecs.clear();
    m_flow.clear();
}

void CZstMinutes::RequestPane(int pane)
{
    if (!g_quoteProtocol || m_unit.IsExtended || m_unit.Value > 0)
        return;
    // Two panes may send the same request, but each under its own number, which comes back to
    // TakeReply and selects the decoding.
    const auto host = m_unit.Ask(pane);
    int isSent = 0;
    switch (pane) {
    case RatioPane: isSent = m_unit.IsIndex && host->RequestIntradayAux1308(m_unit.Code); break;
    case ForcePane: isSent = host->RequestIntradayAux1307(m_unit.Code); break;
    case AuctionPane: isSent = host->RequestIntradayAux1385(m_unit.Code, 0, ZstAuctionRoom); break;
    case DrivePane:
    case ContestPane: isSent = host->RequestIntradayAux1391(m_unit.Code); break;
    case BigOrderPane: isSent = host->RequestIntradayAux1393(m_unit.Code); break;
    case CausePane:
    case BigDifferencePane: isSent = host->RequestIntradayAux1392(m_unit.Code); break;
    case TotalPane: isSent = host->RequestIntradayAux1380(m_unit.Code); break;
    case NetOrdersPane:
    case WithdrawnPane: isSent = host->RequestIntradayAux1381(m_unit.Code); break;
    default: return;
    }
    // Stays false if the request wasn't sent, so that nobody waits for a reply that can't come.
    // DecodePane clears it.
    m_awaitedPanes[static_cast<size_t>(pane)] = isSent != 0;
}

bool CZstMinutes::TakeReply(int sub)
{
    if (sub < 0 || sub >= ReplyEnd || !g_quoteProtocol)
        return false;
    CQuoteProtocol& host = *g_quoteProtocol;
    const auto overlayOf = [this, sub](int first) -> ZstOverlay* {
        const int i = sub - first;
        // Overlays and earlier days get their reply number as a first number plus their place. For
        // a place that no longer has an overlay this is null, and nothing is written.
        return i >= 0 && i < m_overlayCount && m_overlays[static_cast<size_t>(i)].code ? &m_overlays[static_cast<size_t>(i)] : nullptr;
    };
    if (sub == ReplyMinutes) {
        m_dataReady = true;
        LoadData(true, true);
    } else if (sub == ReplyQuote) {
        m_unit.IsExtended ? host.DecodeExt9210(&m_quote, &m_quoteExtra) : host.DecodeSingleQuote(m_unit.Code, &m_quote, nullptr);
        return Follow();
    } else if (sub <= WithdrawnPane) {
        DecodePane(sub);
    } else if (sub >= ReplyEarlierDay && sub < ReplyEarlierDay + ZstMostDays) {
        ZstEarlierDay& day = m_days[static_cast<size_t>(sub - ReplyEarlierDay)];
        // A late reply for a day that has been dropped since has nowhere to go.
        if (!day.minutes || day.date == 0)
            return false;
        day.isAwaited = false;
        if (m_unit.IsExtended)
            host.DecodeExtHistoryMinuteData(m_unit.Code, *day.minutes, &day.prevClose, day.date, &m_unit.Sessions, m_unit.SessionMinutes);
        else
            host.DecodeHistoryMinuteData(m_unit.Code, *day.minutes, &day.prevClose, day.date);
        NormaliseDay(day);
    } else if (sub == ReplyTradingDates) {
        m_unit.TakeTradingDates();
        LoadEarlierDays(true, true);
    } else if (ZstOverlay* today = overlayOf(ReplyOverlay)) {
        today->isAwaited = false;
        today->received->fill({}); // it may hold the day before
        host.DecodeMinuteData(today->code, *today->received);
        AlignOverlayMinutes(*today);
    } else if (ZstOverlay* past = overlayOf(ReplyPastOverlay)) {
        if (past->pastDay == 0)
            return false;
        float close = 1;
        past->isAwaited = false;
        // An overlay may trade at other hours than the chart, so it is decoded by its own sessions
        // and fitted to the chart by AlignOverlayMinutes afterwards.
        const SessionTable sessions = GetSessionsOf(past->code);
        if (g_stockTable->IsDsRecord(past->code))
            host.DecodeExtHistoryMinuteData(past->code, *past->received, &close, past->pastDay, &sessions, CountTradeMinutes(sessions));
        else
            host.DecodeHistoryMinuteData(past->code, *past->received, &close, past->pastDay);
        past->quote.prevClose = close;
        AlignOverlayMinutes(*past);
    } else if (const ZstOverlay* quoted = overlayOf(ReplyOverlayQuote)) {
        QuoteRecord quote;
        g_stockTable->IsDsRecord(quoted->code) ? host.DecodeExt9210(&quote, nullptr)
                                               : host.DecodeSingleQuote(quoted->code, &quote, nullptr);
        FollowOverlays();
    } else if (ZstOverlay* extended = overlayOf(ReplyExtOverlay)) {
        // The overlay has moved on to a past day since the request, so today's minutes would be
        // wrong for it.
        if (extended->pastDay > 0)
            return false;
        const int count = std::clamp(GetCodeElapsedMinutes(extended->code), 0, ZstDayRoom);
        DsQuoteExtraRecord extra {};
        g_stockTable->GetDsQuote(extended->code, nullptr, nullptr, &extra);
        extended->isAwaited = false;
        extended->received->fill({});
        host.DecodeExtMinuteData(extended->code, *extended->received, nullptr, count, extra.date);
        AlignOverlayMinutes(*extended);
    }
    CalcArbitrageSeries();
    return true;
}

constexpr float leastFactor = 0.0001f; // of order flow, in a minute that has some

// A minute without data repeats the one before it.
template <typename IsEmpty>
static void FillForward(std::span<FlowStatRecord> records, IsEmpty isEmpty)
{
    // Works in place, so a run of empty minutes takes the last full one: 5, 0, 0, 7 becomes 5, 5,
    // 5, 7. Empty minutes at the start stay empty.
    for (size_t i = 1; i < records.size(); ++i) {
        if (isEmpty(records[i]))
            records[i] = records[i - 1];
    }
}

void CZstMinutes::DecodePane(int pane)
{
    m_awaitedPanes[static_cast<size_t>(pane)] = false;
    CQuoteProtocol& host = *g_quoteProtocol;
    const auto room = static_cast<size_t>(std::clamp(m_minuteCount, 1, ZstDayRoom));
    // Makes zeroed room first, lets the decoder fill it, then cuts the list to the number it
    // returns. With room for 120, a result of 100 keeps 100 records, 130 keeps 120 and a negative
    // one none.
    const auto take = [](auto& records, size_t most, auto decode) {
        records.assign(most, {});
        records.resize(static_cast<size_t>(std::clamp(decode(records), 0, static_cast<int>(most))));
    };
    switch (pane) {
    case RatioPane:
        // For anything but an index, m_ratios holds what CalcVolumeRatio has worked out, and a
        // reply must not replace it.
        if (!m_unit.IsIndex)
            break;
        m_ratioCount = std::clamp(host.DecodeIntradayAux1308(m_unit.Code, std::span(m_ratios).first(room)), 0, static_cast<int>(room));
        m_isBreadthKnown = true;
        break;
    // These figures have no list of their own; they go straight into the minutes of the day.
    case ForcePane: host.DecodeIntradayAux1307(std::span(m_today).first(room)); break;
    case AuctionPane: take(m_auction, ZstAuctionRoom, [&](auto& records) { return host.DecodeIntradayAux1385(records); }); break;
    case DrivePane:
    case ContestPane:
        take(m_paneRecs, room, [&](auto& records) { return host.DecodeIntradayAux1391(records); });
        // Which factor shows that a minute is empty depends on the kind of reply: the third here,
        // the first and the second in the cases below.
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
