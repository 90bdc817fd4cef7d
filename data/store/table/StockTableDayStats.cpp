/*
 * Turns stored and live order flow into one row per day and sums these rows over a short and a
 * long window. Stored rows come oldest first from a code's own file or from the package in
 * g_exdayStore, and the trading day is appended from live data if it isn't stored yet. The sums of
 * past days are costly, so they are kept apart and recomputed only when due or missing, while
 * today's share is put on top at each pass. Their computation handles messages, during which the
 * table itself may be replaced.
 */
#include "data/store/table/StockTable.h"

#include "data/store/history/BarFiles.h"
#include "data/store/history/ExdayStore.h"
#include "data/store/settings/GlobalState.h"
#include "data/store/table/Instruments.h"
#include "data/store/LinkState.h"
#include "data/store/LocalStores.h"
#include "data/store/LinkRules.h"
#include "data/store/history/OrderFlow.h"
#include "data/store/Progress.h"
#include "data/store/RefreshChecks.h"
#include "data/store/ShellServices.h"
#include "data/store/table/TradingDates.h"
#include "modules/api/IsGiven.h"
#include "platform/base/Base.h"

#include <algorithm>
#include <utility>

// Order flow by day, and its sums over many days.

std::unique_ptr<CExdayStore> g_exdayStore;

namespace
{

// Together with today this makes a count over ten days.
constexpr int LastDaysCounted = 9;

// A login may come while days are merged into it: the store stays.
const bool isRegistered = AddLocalStore(20, [] {
    if (!g_exdayStore)
        g_exdayStore = std::make_unique<CExdayStore>(g_strHistoryPath);
});

template <size_t Size>
void Unpack(const std::uint16_t (&counts)[Size], double scale, float (&values)[Size])
{
    std::transform(std::begin(counts), std::end(counts), std::begin(values),
        [scale](std::uint16_t count) { return static_cast<float>(count * scale * FlowCountUnit); });
}

DayStatRecord Expand(const ExdayRecord& record)
{
    DayStatRecord row {};
    row.date = record.flow.date;
    row.scaleC = record.flow.scaleC;
    Unpack(record.flow.groupA, record.flow.scaleA, row.groupA);
    Unpack(record.flow.groupB, record.flow.scaleB, row.groupB);
    Unpack(record.flow.groupC, record.flow.scaleC, row.groupC);
    std::memcpy(row.amounts, record.amounts, sizeof row.amounts); // a reference to a packed array is one to a copy
    // What was placed, less the withdrawals and scaleA, is the rest: 1000 - 200 - 700 leaves 100.
    // A negative result becomes zero.
    row.restBuy = std::max(0.0f, row.amounts[0] - row.amounts[1] - record.flow.scaleA);
    row.restSell = std::max(0.0f, row.amounts[2] - row.amounts[3] - record.flow.scaleA);
    return row;
}

// The newest rows of the code's own file, which holds the first part of each record only.
std::vector<ExdayRecord> ReadCahFile(const CodeRecord& record, int maximum)
{
    const char* prefix = GetMarketPrefix(record.market);
    const std::string name = prefix + std::string(text::Field(record.code)) + ".cah";
    std::vector<ExdayRecord> records;
    CFile file;
    if (!file.Open(files::SafePath(g_strHistoryPath + prefix + "\\eday\\", name), CFile::modeRead))
        return records;
    // The division drops an incomplete record at the end. With 120 records and a maximum of 30,
    // reading starts after the first 90.
    const std::int64_t count = file.GetLength() / sizeof(CahRecord);
    const std::int64_t wanted = std::min<std::int64_t>(count, maximum);
    file.Seek((count - wanted) * sizeof(CahRecord), CFile::begin);
    records.resize(wanted);
    for (ExdayRecord& row : records) {
        // A failed read discards the rows already read, and the empty result makes GetDayStats
        // turn to the package.
        if (!file.ReadRecord(row.flow))
            return {};
    }
    return records;
}

std::vector<ExdayRecord> ReadPackage(const CodeRecord& record, int maximum)
{
    if (!g_exdayStore)
        return {};
    const std::string_view code = text::Field(record.code);
    const int count = g_exdayStore->CountRecords(record.market, code);
    std::vector<ExdayRecord> records(std::min(count, maximum));
    // Reading starts so far before the end that the newest records fill the vector. The second
    // resize drops places that weren't filled.
    records.resize(g_exdayStore->ReadRecords(records, record.market, code, count - static_cast<int>(records.size())));
    return records;
}

double Sum(const float* values, int step, int count)
{
    double sum = 0;
    for (int i = 0; i < count; ++i)
        sum += values[i * step];
    return sum;
}

// Large orders of a day: the two upper classes.
double LargeBuys(const DayStatRecord& day) { return Sum(day.groupA, 4, 2); }
// Each class takes four values, bought first and sold second. Starting at index 1 with a step of 4
// therefore adds the sold values of the first two classes.
double LargeSells(const DayStatRecord& day) { return Sum(day.groupA + 1, 4, 2); }

// One code's past days, newest first.
class CPastDays
{
public:
    CPastDays(MultiDayStatRecord& sums, const CodeRecord& record, int shortWindow)
        : m_sums(sums), m_record(record), m_shortWindow(shortWindow)
    {}

    // Days must be added newest first, since the windows, the run and the carried price depend on
    // which newer days came before.
    void Add(const DayStatRecord& day, std::span<const DayRecord> bars)
    {
        const double buys = LargeBuys(day);
        const double sells = LargeSells(day);
        if (m_record.floatShares > 1) {
            const double ratio = (buys - sells) / m_record.floatShares;
            AddTo(m_sums.pastRatio, ratio);
            AddTo(m_sums.pastActivity, (buys + sells) / (2 * m_record.floatShares));
            // The first day without net buying ends the run for good. The count in pastDays goes
            // on past such a day, up to the ninth.
            m_isRun &= ratio > 0;
            m_sums.pastRunDays += m_isRun;
            m_sums.pastDays += ratio > 0 && m_count < LastDaysCounted;
        }

        // A day without a bar goes by the price of the day after it.
        const auto bar =
            std::lower_bound(bars.begin(), bars.end(), day.date, [](const DayRecord& row, int date) { return row.date < date; });
        // The average price of a lot: an amount of 2000000 over 100000 shares is 20 a share, or
        // 2000 for a lot of 100. A bar without volume gives 0 instead of a division by zero.
        if (bar != bars.end() && bar->date == day.date)
            m_lotPrice = bar->volume ? double { bar->amount } / bar->volume * m_record.lotSize : 0;
        AddTo(m_sums.pastNet, (buys - sells) * m_lotPrice);

        // Odd places of groupC hold what was sold and even ones what was bought, so this is the
        // surplus of sales in percent of scaleC, like todayPercent.
        if (IsGiven(day.scaleC))
            AddTo(m_sums.pastPercent, (double { day.groupC[3] } + day.groupC[1] - day.groupC[2] - day.groupC[0]) / day.scaleC * 100);
        ++m_count;
    }

private:
    void AddTo(float (&sums)[2], double value)
    {
        // A short window of 5 takes the 4 newest past days and leaves one place for today. The
        // long sum takes each day it is given, as the caller has already limited their number.
        if (m_count < m_shortWindow - 1)
            sums[0] += static_cast<float>(value);
        sums[1] += static_cast<float>(value);
    }

    MultiDayStatRecord& m_sums;
    const CodeRecord& m_record;
    int m_shortWindow;
    int m_count = 0;
    bool m_isRun = true;
    double m_lotPrice = 0;
};

void ClearPastDays(MultiDayStatRecord& sums)
{
    for (float(*words)[2] : { &sums.pastRatio, &sums.pastPercent, &sums.pastNet, &sums.pastActivity })
        (*words)[0] = (*words)[1] = 0;
    sums.pastRunDays = sums.pastDays = 0;
}

// Sets the totals anew from the past sums instead of adding to them, so it can run repeatedly
// without counting today twice. Index 0 is the short window and 1 the long one.
void AddToday(MultiDayStatRecord& sums, const CodeRecord& record, const FlowStatRecord& flow)
{
    const double shares = record.floatShares;
    const double scale = flow.factors[1];
    const double moreSold = GetFlowStatValue(flow, DealsSold) - GetFlowStatValue(flow, DealsBought);
    const BuySell volumes = SumFlowBySize(flow, VolumeBySize);

    sums.todayRatio = shares > 1 ? static_cast<float>(volumes.Net() / shares) : 0;
    sums.todayActivity = shares > 1 ? static_cast<float>((volumes.buy + volumes.sell) / (2 * shares)) : 0;
    sums.todayPercent = IsGiven(scale) ? static_cast<float>(moreSold / scale * 100) : 0;
    sums.todayThirdPercent = scale > 0 ? static_cast<float>(SumFlowBySize(flow, DealsBySize).Net() / scale * 100) : 0;
    sums.todayNet = static_cast<float>(SumFlowBySize(flow, MoneyBySize).Net());
    sums.todayDifference = static_cast<float>(SumFlowBySize(flow, ActiveMoneyBySize, 0, LastSize).Net());
    for (int window : { 0, 1 }) {
        sums.ratio[window] = sums.pastRatio[window] + sums.todayRatio;
        sums.percent[window] = sums.pastPercent[window] + sums.todayPercent;
        sums.net[window] = sums.pastNet[window] + sums.todayNet;
        sums.activity[window] = sums.pastActivity[window] + sums.todayActivity;
    }
    const bool isPositive = sums.todayRatio > 0;
    // A past run of 3 becomes 4 with net buying today, and 0 without it.
    sums.runDays = isPositive ? static_cast<std::int16_t>(sums.pastRunDays + 1) : 0;
    sums.days = static_cast<std::int16_t>(sums.pastDays + isPositive);
}

} // namespace

bool HasNewestDays(int market)
{
    const int last = g_exdayStore ? g_exdayStore->GetLastDate(market) : 0;
    // Two bars are read because the newest may belong to the trading day. It is then removed, and
    // the day before is left to compare with the store.
    std::vector<DayRecord> bars = ReadNewestDays(GetDayFileName(Shanghai, "000001"), 2);
    std::erase_if(bars, [](const DayRecord& bar) { return bar.date >= g_state.tradingDate; });
    if (last <= 0 || (!bars.empty() && bars.back().date > last))
        return false;
    // Even if the bars know no later day, they may be outdated themselves. So unless offline or
    // without bars, the store must also reach the previous trading date.
    return bars.empty() || g_state.isOffline || last >= GetPrevTradingDate();
}

std::vector<DayStatRecord> CStockTable::GetDayStats(const CodeRecord* record, int maximum)
{
    std::vector<DayStatRecord> rows;
    if (!record || record->market > Shanghai || maximum <= 0)
        return rows;
    const bool hasOwnFile = g_HostOptions.secondCodeSet && !IsHqLinkReady();
    const int wanted = std::min(maximum, MostDayStatistics);
    std::vector<ExdayRecord> records = hasOwnFile ? ReadCahFile(*record, wanted) : std::vector<ExdayRecord>();
    if (records.empty()) // only instruments whose chart was looked at have a file of their own
        records = ReadPackage(*record, wanted);
    rows.reserve(records.size() + 1);
    std::transform(records.begin(), records.end(), std::back_inserter(rows), Expand);
    // The trading day is already stored, so no live row is made that would repeat it.
    if (!rows.empty() && rows.back().date >= g_state.tradingDate)
        return rows;

    // The live row needs a place within the maximum, so the oldest row gives way when the list is
    // full.
    if (static_cast<int>(rows.size()) == maximum)
        rows.erase(rows.begin());
    DayStatRecord& today = rows.emplace_back();
    today.date = g_state.tradingDate;
    QuoteRecord quote;
    QuoteDepthRecord depth;
    if (GetQuote(record, &quote, &depth)) {
        today.amounts[4] = depth.averageBid;
        today.amounts[5] = depth.averageAsk;
        today.restBuy = static_cast<float>(depth.totalBidVolume);
        today.restSell = static_cast<float>(depth.totalAskVolume);
    }
    FlowStatHeader header;
    FlowStatRecord flow;
    // Without flow statistics the row of today is still returned, with its groups left at zero.
    if (!GetFlowStats(record, &header, &flow))
        return rows;

    // The live groups stand where the stored ones do: A, C in the place of B, and sums of B in the place of C.
    const double scales[] = { flow.factors[0] * FlowCountUnit, flow.factors[1] * FlowCountUnit, flow.factors[2] * FlowCountUnit };
    today.scaleC = flow.factors[1];
    // Index 4 is row 1, column 0 of the counts, the place from which LargeBuys reads the second
    // class.
    for (int i = 0; i < 16; ++i) {
        today.groupA[i] = static_cast<float>(flow.counts[0][i / 4][i % 4] * scales[0]);
        today.groupB[i] = static_cast<float>(flow.counts[2][i / 4][i % 4] * scales[2]);
    }
    // Two rows are added for each value: i = 3 takes column 1 of rows 2 and 3.
    for (int i = 0; i < 4; ++i)
        today.groupC[i] = static_cast<float>((flow.counts[1][i / 2 * 2][i % 2] + flow.counts[1][i / 2 * 2 + 1][i % 2]) * scales[1]);
    const std::int32_t orders[] = { header.buyPlaced, header.buyWithdrawn, header.sellPlaced, header.sellWithdrawn };
    std::copy(std::begin(orders), std::end(orders), today.amounts);
    return rows;
}

// False when a login replaced the table while messages were handled: nothing of this one may be touched then.
bool CStockTable::ComputePastDays(int market, int shortWindow, int longWindow)
{
    MarketRows& rows = m_markets[market];
    rows.hasPastDays = HasNewestDays(market);
    if (!rows.hasPastDays) {
        std::for_each_n(rows.multiDay.begin(), rows.codeCount, ClearPastDays);
        return true;
    }
    const auto progress = OpenProgress("正在计算，请稍等...", rows.codeCount);
    for (int i = 0; i < rows.codeCount; ++i) {
        progress->Step(rows.codes[i].name);
        const bool goesOn = progress->HandleMessages();
        // This comparison has to come before any member is used again, as rows refers into this
        // table.
        if (g_stockTable.get() != this)
            return false;
        if (!goesOn) {
            ShowMessageBox(0, "计算被取消,报表数据不完整！", MB_OK | MB_ICONINFORMATION);
            // The message box handles messages too, hence the second test. After a cancel the
            // codes not reached keep the sums they had, and the market still counts as computed.
            return g_stockTable.get() == this;
        }
        // The number of codes is tested again, since the messages handled above may have changed
        // it.
        if (i >= rows.codeCount || !IsStatisticsCode(&rows.codes[i], false))
            continue;
        const CodeRecord& record = rows.codes[i];

        ClearPastDays(rows.multiDay[i]);
        std::vector<DayStatRecord> days = GetDayStats(&record, longWindow);
        // AddToday brings in the trading day from live data, so its row is taken out here.
        // Otherwise it would count twice.
        while (!days.empty() && days.back().date >= g_state.tradingDate)
            days.pop_back();
        if (days.empty())
            continue;
        const std::vector<DayRecord> bars = ReadDataFile(&record, 2 * longWindow, PeriodDay);
        CPastDays past(rows.multiDay[i], record, shortWindow);
        // A long window of 20 takes 19 past days, leaving one place for today.
        const size_t count = std::min<size_t>(days.size(), longWindow - 1);
        std::for_each(days.rbegin(), days.rbegin() + count, [&](const DayStatRecord& day) { past.Add(day, bars); });
    }
    return true;
}

// A market without flow statistics is passed over, or it would hold the answer at false.
bool CStockTable::KnowsPastDays() const
{
    return std::ranges::all_of(std::array { Shenzhen, Shanghai },
        [this](int market) { return !g_state.hasFlowStatistics[market] || m_markets[market].hasPastDays; });
}

void CStockTable::ComputeMultiDayStats(int shortWindow, int longWindow)
{
    // Puts the windows in order and raises them to at least 2, today and one day before. So 20 and
    // 5 become 5 and 20, and 0 and 10 become 2 and 10.
    std::tie(shortWindow, longWindow) = std::minmax({ std::max(shortWindow, 2), std::max(longWindow, 2) });
    const bool withPastDays = std::exchange(m_arePastDaysDue, false); // also where the user cancels
    for (int market : { Shenzhen, Shanghai }) {
        if (!g_state.hasFlowStatistics[market])
            continue;
        MarketRows& rows = m_markets[market];
        // If ComputePastDays returns false, this table is no longer the current one, so the method
        // leaves without touching a member.
        if ((withPastDays || !rows.hasPastDays) && !ComputePastDays(market, shortWindow, longWindow)) // missing ones may come at any time
            return;
        for (int i = 0; i < rows.codeCount; ++i) {
            if (IsStatisticsCode(&rows.codes[i], false))
                AddToday(rows.multiDay[i], rows.codes[i], rows.flows[i]);
        }
    }
}

int UpdateMultiDayStats()
{
    static std::pair applied { 0, 0 };
    static bool isComputing = false; // it handles messages, and other windows may ask then
    const std::pair wanted { g_state.shortWindow, g_state.longWindow };
    // A call made during a computation returns before applied is changed, so windows altered
    // meanwhile are still noticed by the next call.
    if (std::exchange(isComputing, true))
        return 1;
    // Past sums fit only the windows they were made for, so a change of either one marks them as
    // due.
    if (std::exchange(applied, wanted) != wanted)
        g_stockTable->MarkPastDaysDue();
    g_stockTable->ComputeMultiDayStats(wanted.first, wanted.second);
    isComputing = false;
    return 1;
}
