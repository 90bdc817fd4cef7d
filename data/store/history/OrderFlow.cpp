/*
 * Turns packed order-flow counts into the numbers of grid columns and screens. A count becomes a
 * value when it is multiplied by the factor of its group and by FlowCountUnit; sums over order
 * classes, and over today plus past days, are built on that. Classes run from 0, the largest
 * orders, to 3, the smallest. Three functions compute columns, each from its own mix of quote,
 * statistics and history, and give 0 where data are missing. The screens refresh quotes and
 * statistics before they select A shares by net flow, since the selection reads what the tables
 * hold.
 */
#include "data/store/history/OrderFlow.h"

#include "data/ids/GridColumnIds.h"
#include "data/store/blocks/BlockCategories.h"
#include "data/store/settings/GlobalState.h"
#include "data/store/table/Instruments.h"
#include "data/store/table/TradingTime.h"
#include "data/store/table/Turnover.h"
#include "data/store/RefreshChecks.h"
#include "modules/api/IsGiven.h"
#include "platform/base/LocalTime.h"
#include "platform/base/Text.h"

#include <algorithm>
#include <cmath>

CFlowScreen g_flowScreen;
CFlowTopScreen g_flowTopScreen { { true }, {} }; // a list without a ranking would open empty

// Seconds since six o'clock, because those since midnight, up to 86399, don't fit into 16 bits,
// while 64799 at the end of the day does. 9:30 gives 34200 - 21600 = 12600. Earlier times give 1,
// as 0 stands for "no stamp".
std::uint16_t GetFlowStamp()
{
    constexpr int sixOClock = 6 * 60 * 60;
    SYSTEMTIME time;
    GetServerLocalTime(&time);
    return static_cast<std::uint16_t>(std::max(1, ToSecondOfDay(time) - sixOClock));
}

bool IsFlowStampOlder(std::uint16_t stamp, int seconds)
{
    // With 120 seconds allowed, a stamp of 12600 is still good at 12720 and old at 12721.
    const int age = GetFlowStamp() - stamp;
    return stamp == 0 || age < 0 || age > seconds; // a stamp ahead of the clock is yesterday's
}

// With sharesOnly just A shares pass; otherwise B shares, warrants and chosen funds, sectors and
// indexes do as well.
bool IsStatisticsCode(const CodeRecord* record, bool sharesOnly)
{
    if (!record || record->market > Shanghai)
        return false;
    const std::string_view code = text::Field(record->code);
    const int kind = GetCodeKind(record->market, code);
    if (IsAShareKind(kind))
        return true;
    if (sharesOnly)
        return false;
    if (IsBShareKind(kind) || IsWarrantKind(kind))
        return true;
    for (const char* beginning : { "15", "18", "50", "880" }) {
        if (code.starts_with(beginning))
            return true;
    }
    // Of the codes with 510 in front, those whose sixth digit is 0 count: 510050 does, 510051
    // doesn't.
    if (code.starts_with("510"))
        return code.size() >= 6 && code[5] == '0';
    // In Shenzhen this code is a share, which has been accepted above; in Shanghai it is the
    // index.
    if (code == "000001")
        return record->market == Shanghai;
    constexpr std::string_view Indexes[] = { "399001", "999999", "399300", "000300", "399005", "399006", "399903", "000903" };
    return std::find(std::begin(Indexes), std::end(Indexes), code) != std::end(Indexes);
}

// The last block of the history stands for all of them.
bool HasFlowHistory(const CodeExtraRecord& extra) { return std::rbegin(extra.flow.history)->factor > 0; }

bool IsDerivedColumnType(int column)
{
    return (column >= ThreeDaysTurnoverColumn && column <= TenDaysChangeColumn)
        || (column >= ThreeDaysNetInflowColumn && column <= TenDaysLargeFlowShareColumn)
        || (column >= ThreeDaysHugeOrdersColumn && column <= TenDaysSmallOrdersColumn);
}

// Packed values

enum FlowGroup { GroupA, GroupB, GroupC };

// The factor is made a double first, so that the whole product is computed in double. A factor of
// 0 makes all values of its group 0.
static double FlowValue(const FlowStatRecord& flow, FlowGroup group, int orderClass, int field)
{
    return flow.counts[group][orderClass][field] * static_cast<double>(flow.factors[group]) * FlowCountUnit;
}

static double FlowSum(const FlowStatRecord& flow, FlowGroup group, int field)
{
    double sum = 0;
    for (int orderClass = 0; orderClass < 4; ++orderClass)
        sum += FlowValue(flow, group, orderClass, field);
    return sum;
}

// The number selects a group, a class and a field. 0 to 3, 20, 21, 40 and 41 are sums over all
// classes; the runs hold single classes, with the two fields of a class side by side. Numbers in
// no run, such as 38 or 58, give 0.
double GetFlowStatValue(const FlowStatRecord& flow, int value)
{
    // Eight values each: two fields of four classes.
    struct
    {
        int first;
        FlowGroup group;
        int field;
    } constexpr Runs[] = { { 4, GroupB, 2 }, { 12, GroupB, 0 }, { 22, GroupA, 2 }, { 30, GroupA, 0 }, { 42, GroupC, 2 },
        { 50, GroupC, 0 } };

    if (value >= 0 && value <= 3)
        return FlowSum(flow, GroupB, value);
    if (value == 20 || value == 21)
        return FlowSum(flow, GroupA, value - 18);
    if (value == 40 || value == 41)
        return FlowSum(flow, GroupC, value - 38);
    for (const auto& run : Runs) {
        // Value 25 lies 3 into the run that begins at 22: class 3 / 2 = 1, field 2 + 3 % 2 = 3 of
        // GroupA.
        const int offset = value - run.first;
        if (offset >= 0 && offset < 8)
            return FlowValue(flow, run.group, offset / 2, run.field + offset % 2);
    }
    return 0;
}

// "bySize" must be the first number of a run, where buying and selling alternate. From 22 with
// sizes 0 to 1, buying adds 22 and 24, selling 23 and 25. Both ends are included.
BuySell SumFlowBySize(const FlowStatRecord& flow, FlowStatValue bySize, int first, int last)
{
    BuySell sum;
    for (int size = first; size <= last; ++size) {
        sum.buy += GetFlowStatValue(flow, bySize + 2 * size);
        sum.sell += GetFlowStatValue(flow, bySize + 2 * size + 1);
    }
    return sum;
}

// These pairs carry no factor of their own, so the caller passes the one that belongs to them.
static BuySell SumClasses(const FlowPair (&block)[4], double factor, int first, int last)
{
    BuySell sum;
    for (int orderClass = first; orderClass <= last; ++orderClass) {
        sum.buy += block[orderClass].buy * factor * FlowCountUnit;
        sum.sell += block[orderClass].sell * factor * FlowCountUnit;
    }
    return sum;
}

// A block of past days brings its own factor, which differs from today's; the two must be scaled
// before they are added.
static BuySell SumClasses(const FlowHistoryBlock& block, int first, int last)
{
    BuySell sum;
    for (int orderClass = first; orderClass <= last; ++orderClass) {
        sum.buy += block.classes[orderClass].count.buy * static_cast<double>(block.factor) * FlowCountUnit;
        sum.sell += block.classes[orderClass].count.sell * static_cast<double>(block.factor) * FlowCountUnit;
    }
    return sum;
}

// Characters from '<' on mean today plus past days: three history blocks with six values each,
// namely buying and selling of all classes, of class 0 and of class 1. They begin at 60, beyond
// the last number that GetFlowStatValue knows, so the two ranges don't collide.
double SumFlowStatValue(const FlowStatRecord& flow, const CodeExtraBlock& past, char column)
{
    const int offset = column - '<';
    if (offset < 0 || offset >= 18)
        return GetFlowStatValue(flow, column);
    // 'K' is 15 after '<': value 3 of block 2, thus class 3 / 2 - 1 = 0, and selling because 3 is
    // odd.
    const int value = offset % 6;
    const FlowHistoryBlock& block = past.history[offset / 6];
    const BuySell sum = value < 2 ? SumClasses(block, 0, 3) : SumClasses(block, value / 2 - 1, value / 2 - 1);
    return GetFlowStatValue(flow, ActiveMoney + value) + (value % 2 == 0 ? sum.buy : sum.sell);
}

// Columns

double GetFloatMarketValue(const CodeRecord* record, const CodeExtraRecord& extra, const QuoteRecord& quote)
{
    if (!record)
        return 0;
    if (IsIndexRecord(record) && extra.indexBase[1] > 1)
        return extra.indexBase[1] * 10000.0;
    // Float shares are counted in units of 10000: 5000 of them at a price of 10 make 500 million.
    // 0 means that the value isn't known.
    return record->floatShares > 1 ? static_cast<double>(record->floatShares) * GetCurrentPrice(quote) * 10000 : 0;
}

// What a column of money counts: which classes of orders, over which time, and as a share of what.
struct FlowColumn
{
    enum Time { Today, LastMinutes, PastDays }; // from PastDays on: today and the past days of one block of the history
    enum Side { Net, Bought, Sold };
    enum Share { Plain, OfAmount, OfMarketValue };

    // An int and not a Time, because it runs on beyond PastDays: 2 is the first block of the
    // history, 3 the second.
    int time;
    int first, last;
    Side side;
    Share share;
};

// Works by the order of the column ids, so a column inserted among them shifts the meaning of
// those behind it. Columns before NetInflowColumn must not come here; GetDerivedColumnValue deals
// with them first.
static FlowColumn DescribeFlowColumn(int column)
{
    using FC = FlowColumn;
    if (column < FirstOrderSizeColumn) {
        constexpr FC kinds[] = { { 0, 0, 3, FC::Net, FC::Plain }, { 0, 0, 1, FC::Net, FC::Plain }, { 0, 2, 3, FC::Net, FC::Plain },
            { 0, 0, 3, FC::Net, FC::OfAmount }, { 0, 0, 1, FC::Net, FC::OfAmount } };
        // The five kinds repeat for each time. Place 12 is kind 2, the net flow of classes 2 and
        // 3, at time 2: today with the first history block.
        const int place = column - NetInflowColumn, count = std::size(kinds);
        FC found = kinds[place % count];
        found.time = place / count;
        return found;
    }
    if (column <= LastOrderSizeColumn) {
        // Four classes for each time: place 9 is class 1 at time 2.
        const int place = column - FirstOrderSizeColumn;
        return { place / 4, place % 4, place % 4, FC::Net, FC::Plain };
    }
    if (column == NetBuyingRateColumn)
        return { FC::Today, 0, 3, FC::Net, FC::OfMarketValue };
    // Four columns for each class: place 6 is class 1, net flow as a share of the market value.
    const int place = column - HugeOrdersInColumn, orderClass = place / 4;
    switch (place % 4) {
    case 0: return { FC::Today, orderClass, orderClass, FC::Bought, FC::Plain };
    case 1: return { FC::Today, orderClass, orderClass, FC::Sold, FC::Plain };
    case 2: return { FC::Today, orderClass, orderClass, FC::Net, FC::OfMarketValue };
    default: return { FC::Today, orderClass, orderClass, FC::Net, FC::OfAmount };
    }
}

static double FlowOf(const FlowColumn& column, const CodeExtraRecord& extra)
{
    // Both flows of today share one factor. Past days start from the whole of today, not from the
    // last minutes.
    BuySell flow = SumClasses(
        column.time == FlowColumn::LastMinutes ? extra.secondTodayFlow : extra.todayFlow, extra.flowFactor, column.first, column.last);
    if (column.time >= FlowColumn::PastDays) {
        const BuySell past = SumClasses(extra.flow.history[column.time - FlowColumn::PastDays], column.first, column.last);
        flow.buy += past.buy;
        flow.sell += past.sell;
    }
    return column.side == FlowColumn::Bought ? flow.buy : column.side == FlowColumn::Sold ? flow.sell : flow.Net();
}

// The tests go up through the column ids, and each branch relies on the lower ones having been
// dealt with.
double GetDerivedColumnValue(const CodeRecord* record, const CodeExtraRecord& extra, const QuoteRecord& quote, int column)
{
    if (!record || column < FirstFlowColumn || column > LastFlowColumn)
        return 0;
    if (column == FirstFlowColumn)
        return extra.minuteTurnover;
    if (column <= TenDaysTurnoverColumn) // today included
    {
        if (record->floatShares <= 1 || text::Field(record->code) == "399001")
            return 0;
        // The history keeps turnover as a fraction, while today's is a percentage: 0.05 adds 5.
        return GetTurnoverOfLots(*record, GetCodeVolume(record, quote))
            + extra.flow.history[column - ThreeDaysTurnoverColumn].turnover * 100.0;
    }
    if (column <= TenDaysChangeColumn) // today included
    {
        const double base = quote.prevClose;
        if (!IsGiven(base))
            return 0;
        // Without a last price today counts as unchanged, and the change of the past days remains.
        const double change = IsGiven(quote.last) ? quote.last - base : 0;
        // Changes are compounded, not added: 10 to 10.5 today after a rise of 0.1 gives 1.05 * 1.1
        // - 1, or 15.5 percent.
        return ((change / base + 1) * (extra.flow.history[column - ThreeDaysChangeColumn].priceChange + 1) - 1) * 100;
    }

    const FlowColumn which = DescribeFlowColumn(column);
    const double flow = FlowOf(which, extra);
    if (which.share == FlowColumn::Plain)
        return flow;
    if (which.share == FlowColumn::OfMarketValue) {
        const double value = GetFloatMarketValue(record, extra, quote);
        return value > 1 ? flow * 100 / value : 0;
    }
    // The factor of a past block serves as the amount traded in those days. A flow of 30 million
    // against 200 million today and 400 million before is 5 percent. For the last minutes the
    // share is still of the whole amount of today.
    const double past = which.time >= FlowColumn::PastDays ? extra.flow.history[which.time - FlowColumn::PastDays].factor : 0;
    return IsGiven(quote.amount) ? flow * 100 / (quote.amount + past) : 0;
}

double GetFlowColumnValue(const CodeRecord* record, const QuoteRecord& quote, int column)
{
    FlowStatRecord flow {};
    // The record is used without a test of its own further down, so this return has to stay ahead
    // of that.
    if (!g_stockTable->GetFlowStats(record, nullptr, &flow))
        return 0;
    const BuySell volumes = SumFlowBySize(flow, VolumeBySize), deals = SumFlowBySize(flow, DealsBySize); // of large orders
    // The quote may be two minutes newer: what is counted here is a part of the volume of then.
    const double shares = record->floatShares, total = flow.factors[GroupB], volume = quote.volume ? flow.factors[GroupA] : 0;
    switch (column) {
    // No factor of 100 is needed: lots of 100 shares over units of 10000 shares give a percentage.
    // 5000 lots net on 100000 units are 0.05 percent.
    case DdxColumn: return shares > 1 ? volumes.Net() / shares : 0;
    // Counts deals of all sizes, selling minus buying: 600 sold and 400 bought of 1000 give 20.
    case DdyColumn: return IsGiven(total) ? (GetFlowStatValue(flow, DealsSold) - GetFlowStatValue(flow, DealsBought)) * 100 / total : 0;
    case DdzColumn: return total > 0 ? deals.Net() * 100 / total : 0;
    case LargeBuyingColumn: return volume > 0 ? volumes.buy * 100 / volume : 0;
    case LargeSellingColumn: return volume > 0 ? volumes.sell * 100 / volume : 0;
    // Halved, because buying and selling are added together.
    case MainActivityColumn: return shares > 1 ? (volumes.buy + volumes.sell) / (2 * shares) : 0;
    case MainNetBuyingColumn: return SumFlowBySize(flow, MoneyBySize).Net();
    case DdfColumn: return total > 0 ? deals.buy * 100 / total : 0;
    default: return 0;
    }
}

double GetFlowHeaderColumnValue(const CodeRecord* record, const QuoteRecord& quote, int column)
{
    FlowStatHeader header {};
    FlowStatRecord flow {};
    if (!g_stockTable->GetFlowStats(record, &header, &flow))
        return 0;
    // The record usually comes just after the header, while the quote may be two minutes newer than both.
    const double counted = flow.factors[GroupA];
    // The counted volume fits the header better when the record is at least as new; otherwise, and
    // for an index, the volume of the quote is taken.
    const bool isNearer = IsGiven(counted) && !IsIndexRecord(record) && record->flowRecordTime >= record->flowHeaderTime;
    const double volume = isNearer ? counted : quote.volume;
    // What still stands in the book: placed less withdrawn less traded, so 9000 - 2000 - 4000
    // leaves 3000. The leading 0.0 makes the whole sum a double, so integers can't overflow or
    // wrap, and a volume newer than the header can't push the result below 0.
    const double buy = std::max(0.0 + header.buyPlaced - header.buyWithdrawn - volume, 0.0);
    const double sell = std::max(0.0 + header.sellPlaced - header.sellWithdrawn - volume, 0.0);
    switch (column) {
    // 3000 to buy and 1000 to sell give 2000 * 100 / 4000 = 50.
    case BookOrderRatioColumn: return buy + sell > 1 ? (buy - sell) * 100 / (buy + sell) : 0;
    case VolumePerDealColumn: return flow.factors[GroupB] >= 1 ? counted / flow.factors[GroupB] : 0;
    case BookOrderDifferenceColumn: return buy - sell;
    case BookSellShareColumn: return sell > 1 && record->floatShares > 1 ? GetTurnoverOfLots(*record, sell) : 0;
    default: return 0;
    }
}

double GetRankedFlowValue(int index, int column)
{
    const CodeRecord* record = g_stockTable->GetCodeRecord(index);
    const CodeExtraRecord* extra = record ? g_stockTable->GetCodeExtra(record->market, record->index) : nullptr;
    QuoteRecord quote;
    if (!extra || !g_stockTable->GetQuote(record, &quote))
        return 0;
    return GetDerivedColumnValue(record, *extra, quote, column);
}

// Screens

constexpr int RefreshSeconds = 120;

// Requires both prices, so callers may divide by the previous close.
static bool IsQuoted(const CodeRecord& record, QuoteRecord& quote)
{
    return IsStatisticsCode(&record, true) && g_stockTable->GetQuote(&record, &quote) && IsGiven(quote.prevClose) && IsGiven(quote.last);
}

IndexList CFlowScreen::ScreenByFlow(int maximum)
{
    // Money flow, and a price change in percent. The limit just below 1 lets a change of one
    // percent pass even if the division comes out a hair lower.
    constexpr double Much = 3000000, Little = 0.9999;
    RefreshAllQuotesIfDue(RefreshSeconds);
    RefreshAllStatisticsIfDue(RefreshSeconds);
    // If several modes are set, the first one decides.
    const auto mode = std::find(modes.begin(), modes.end(), true) - modes.begin();
    return SelectCodes(maximum, [mode](const CodeRecord& record) {
        QuoteRecord quote;
        FlowStatRecord flow {};
        if (!IsQuoted(record, quote) || !g_stockTable->GetFlowStats(&record, nullptr, &flow))
            return false;
        // The difference of the two is the flow of the smaller orders: 1 million in all with 5
        // million large means -4 million small, which fits mode 4.
        const double all = SumFlowBySize(flow, ActiveMoneyBySize, 0, LastSize).Net(), large = SumFlowBySize(flow, ActiveMoneyBySize).Net();
        const double rise = (quote.last - quote.prevClose) * 100 / quote.prevClose;
        switch (mode) {
        case 0: return rise < -Little && all > Much;
        case 1: return rise < -Little && large > Much;
        case 2: return rise > Little && all < -Much;
        case 3: return rise > Little && large < -Much;
        case 4: return large > Much && all - large < -Much;
        case 5: return large < -Much && all - large > Much;
        default: return false;
        }
    });
}

static IndexList StrongestInflows(int column)
{
    constexpr size_t TopCount = 30, Candidates = 8000;
    struct Ranked
    {
        double value;
        std::int16_t index;
    };
    std::vector<Ranked> ranked;
    for (std::int16_t index : SelectCodes(Candidates, [](const CodeRecord& record) {
             QuoteRecord quote;
             return IsQuoted(record, quote);
         })) {
        const double value = GetRankedFlowValue(index, column);
        if (IsGiven(value))
            ranked.push_back({ value, index });
    }
    // Equal values are ordered by index, since std::sort alone would leave their order open.
    std::sort(ranked.begin(), ranked.end(),
        [](const Ranked& a, const Ranked& b) { return a.value != b.value ? a.value > b.value : a.index > b.index; });
    // There may be fewer than 30, and resizing to a larger number would add empty entries.
    ranked.resize(std::min(ranked.size(), TopCount));
    IndexList top;
    for (const Ranked& each : ranked)
        top.push_back(each.index);
    return top;
}

// Ranks once for each mode that is set and returns the instruments found in all of these lists.
// The single rankings stay in "tops", strongest first.
IndexList CFlowTopScreen::ScreenTopFlow()
{
    RefreshAllQuotesIfDue(RefreshSeconds);
    RefreshAllStatisticsIfDue(RefreshSeconds);
    // Any choice other than 3 or 5 means ten days.
    const int ofDays = g_state.dayChoice == 3 ? ThreeDaysNetInflowColumn
        : g_state.dayChoice == 5              ? FiveDaysNetInflowColumn
                                              : TenDaysNetInflowColumn;
    // One column for each mode, in the order of the modes. The last two rely on the ids of large
    // and small inflow following directly after that of all orders.
    const int columns[6] = { NetInflowColumn, LargeInflowColumn, SmallInflowColumn, ofDays, ofDays + 1, ofDays + 2 };

    IndexList common;
    // An empty "common" can't tell whether a list has been taken yet: two rankings without a
    // shared instrument leave it empty too, and a third must not fill it again.
    bool isFirst = true;
    for (size_t i = 0; i < modes.size(); ++i) {
        tops[i].clear();
        if (!modes[i])
            continue;
        tops[i] = StrongestInflows(columns[i]);
        if (isFirst)
            common = tops[i];
        else
            std::erase_if(common, [&](std::int16_t index) { return std::find(tops[i].begin(), tops[i].end(), index) == tops[i].end(); });
        isFirst = false;
    }
    // Ordered by table index, as the rankings may disagree about strength.
    std::sort(common.begin(), common.end());
    return common;
}
