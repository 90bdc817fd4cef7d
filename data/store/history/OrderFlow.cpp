#include "data/store/history/OrderFlow.h"

#include "data/ids/GridColumnIds.h"
#include "data/store/blocks/BlockCategories.h"
#include "data/store/settings/GlobalState.h"
#include "data/store/table/Instruments.h"
#include "data/store/table/TradingTime.h"
#include "data/store/RefreshChecks.h"
#include "platform/base/Text.h"

#include <algorithm>
#include <cmath>

constexpr double Tiny = 0.0001;

CFlowScreen g_flowScreen;
CFlowTopScreen g_flowTopScreen;

std::uint16_t GetFlowStamp()
{
    constexpr int sixOClock = 6 * 60 * 60;
    SYSTEMTIME time;
    GetServerLocalTime(&time);
    return static_cast<std::uint16_t>(std::max(1, time.wHour * 3600 + time.wMinute * 60 + time.wSecond - sixOClock));
}

bool IsFlowStampOlder(std::uint16_t stamp, int seconds)
{
    const int age = GetFlowStamp() - stamp;
    return stamp == 0 || age < 0 || age > seconds; // a later time of day is yesterday's
}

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
    if (kind == KindSzWarrant || kind == KindSzBShare || kind == KindShWarrant || kind == KindShBShare)
        return true;
    for (const char* beginning : { "15", "18", "50", "880" }) {
        if (code.starts_with(beginning))
            return true;
    }
    if (code.starts_with("510"))
        return code.size() >= 6 && code[5] == '0';
    if (code == "000001")
        return record->market == Shanghai;
    constexpr std::string_view Indexes[] = { "399001", "999999", "399300", "000300", "399005", "399006", "399903", "000903" };
    return std::find(std::begin(Indexes), std::end(Indexes), code) != std::end(Indexes);
}

bool HasFlowHistory(const CodeExtraRecord& extra) { return std::rbegin(extra.flow.history)->factor > 0; }

bool IsDerivedColumnType(int column)
{
    return (column >= 205 && column <= 210) || (column >= 221 && column <= 235) || (column >= 244 && column <= 255);
}

// Packed values

enum FlowGroup { GroupA, GroupB, GroupC };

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
        const int offset = value - run.first;
        if (offset >= 0 && offset < 8)
            return FlowValue(flow, run.group, offset / 2, run.field + offset % 2);
    }
    return 0;
}

struct Flow
{
    double buy = 0;
    double sell = 0;
};

static Flow SumClasses(const FlowPair (&block)[4], double factor, int first, int last)
{
    Flow sum;
    for (int orderClass = first; orderClass <= last; ++orderClass) {
        sum.buy += block[orderClass].buy * factor * FlowCountUnit;
        sum.sell += block[orderClass].sell * factor * FlowCountUnit;
    }
    return sum;
}

static Flow SumClasses(const FlowHistoryBlock& block, int first, int last)
{
    Flow sum;
    for (int orderClass = first; orderClass <= last; ++orderClass) {
        sum.buy += block.classes[orderClass].count.buy * static_cast<double>(block.factor) * FlowCountUnit;
        sum.sell += block.classes[orderClass].count.sell * static_cast<double>(block.factor) * FlowCountUnit;
    }
    return sum;
}

double SumFlowStatValue(const FlowStatRecord& flow, const CodeExtraBlock& past, char column)
{
    const int offset = column - '<';
    if (offset < 0 || offset >= 18)
        return GetFlowStatValue(flow, column);
    const int value = offset % 6;
    const FlowHistoryBlock& block = past.history[offset / 6];
    const Flow sum = value < 2 ? SumClasses(block, 0, 3) : SumClasses(block, value / 2 - 1, value / 2 - 1);
    return GetFlowStatValue(flow, 40 + value) + (value % 2 == 0 ? sum.buy : sum.sell);
}

// Columns

static double PriceOf(const QuoteRecord& quote) { return quote.last > Tiny ? quote.last : quote.prevClose; }

double GetFloatMarketValue(const CodeRecord* record, const CodeExtraRecord& extra, const QuoteRecord& quote)
{
    if (!record)
        return 0;
    if (IsIndexRecord(record) && extra.indexBase[1] > 1)
        return extra.indexBase[1] * 10000.0;
    return record->floatShares > 1 ? static_cast<double>(record->floatShares) * PriceOf(quote) * 10000 : 0;
}

struct FlowColumn
{
    int column;
    enum { TodayNet, SecondNet, PastNet, TodayBuy, TodaySell } source;
    int past; // which history block
    int first;
    int last; // order classes
    enum { Plain, OfAmount, OfMarketValue } share;
};
using FC = FlowColumn;

constexpr FlowColumn FlowColumns[] = {
    { 211, FC::TodayNet, 0, 0, 3, FC::Plain }, { 212, FC::TodayNet, 0, 0, 1, FC::Plain }, { 213, FC::TodayNet, 0, 2, 3, FC::Plain },
    { 214, FC::TodayNet, 0, 0, 3, FC::OfAmount }, { 215, FC::TodayNet, 0, 0, 1, FC::OfAmount },
    { 216, FC::SecondNet, 0, 0, 3, FC::Plain }, { 217, FC::SecondNet, 0, 0, 1, FC::Plain }, { 218, FC::SecondNet, 0, 2, 3, FC::Plain },
    { 219, FC::SecondNet, 0, 0, 3, FC::OfAmount }, { 220, FC::SecondNet, 0, 0, 1, FC::OfAmount },
    { 221, FC::PastNet, 0, 0, 3, FC::Plain }, { 222, FC::PastNet, 0, 0, 1, FC::Plain }, { 223, FC::PastNet, 0, 2, 3, FC::Plain },
    { 224, FC::PastNet, 0, 0, 3, FC::OfAmount }, { 225, FC::PastNet, 0, 0, 1, FC::OfAmount },
    { 226, FC::PastNet, 1, 0, 3, FC::Plain }, { 227, FC::PastNet, 1, 0, 1, FC::Plain }, { 228, FC::PastNet, 1, 2, 3, FC::Plain },
    { 229, FC::PastNet, 1, 0, 3, FC::OfAmount }, { 230, FC::PastNet, 1, 0, 1, FC::OfAmount },
    { 231, FC::PastNet, 2, 0, 3, FC::Plain }, { 232, FC::PastNet, 2, 0, 1, FC::Plain }, { 233, FC::PastNet, 2, 2, 3, FC::Plain },
    { 234, FC::PastNet, 2, 0, 3, FC::OfAmount }, { 235, FC::PastNet, 2, 0, 1, FC::OfAmount },
    { 236, FC::TodayNet, 0, 0, 0, FC::Plain }, { 237, FC::TodayNet, 0, 1, 1, FC::Plain }, { 238, FC::TodayNet, 0, 2, 2, FC::Plain }, { 239, FC::TodayNet, 0, 3, 3, FC::Plain },
    { 240, FC::SecondNet, 0, 0, 0, FC::Plain }, { 241, FC::SecondNet, 0, 1, 1, FC::Plain }, { 242, FC::SecondNet, 0, 2, 2, FC::Plain }, { 243, FC::SecondNet, 0, 3, 3, FC::Plain },
    { 244, FC::PastNet, 0, 0, 0, FC::Plain }, { 245, FC::PastNet, 0, 1, 1, FC::Plain }, { 246, FC::PastNet, 0, 2, 2, FC::Plain }, { 247, FC::PastNet, 0, 3, 3, FC::Plain },
    { 248, FC::PastNet, 1, 0, 0, FC::Plain }, { 249, FC::PastNet, 1, 1, 1, FC::Plain }, { 250, FC::PastNet, 1, 2, 2, FC::Plain }, { 251, FC::PastNet, 1, 3, 3, FC::Plain },
    { 252, FC::PastNet, 2, 0, 0, FC::Plain }, { 253, FC::PastNet, 2, 1, 1, FC::Plain }, { 254, FC::PastNet, 2, 2, 2, FC::Plain }, { 255, FC::PastNet, 2, 3, 3, FC::Plain },
    { 256, FC::TodayNet, 0, 0, 3, FC::OfMarketValue },
    { 257, FC::TodayBuy, 0, 0, 0, FC::Plain }, { 258, FC::TodaySell, 0, 0, 0, FC::Plain }, { 259, FC::TodayNet, 0, 0, 0, FC::OfMarketValue }, { 260, FC::TodayNet, 0, 0, 0, FC::OfAmount },
    { 261, FC::TodayBuy, 0, 1, 1, FC::Plain }, { 262, FC::TodaySell, 0, 1, 1, FC::Plain }, { 263, FC::TodayNet, 0, 1, 1, FC::OfMarketValue }, { 264, FC::TodayNet, 0, 1, 1, FC::OfAmount },
    { 265, FC::TodayBuy, 0, 2, 2, FC::Plain }, { 266, FC::TodaySell, 0, 2, 2, FC::Plain }, { 267, FC::TodayNet, 0, 2, 2, FC::OfMarketValue }, { 268, FC::TodayNet, 0, 2, 2, FC::OfAmount },
    { 269, FC::TodayBuy, 0, 3, 3, FC::Plain }, { 270, FC::TodaySell, 0, 3, 3, FC::Plain }, { 271, FC::TodayNet, 0, 3, 3, FC::OfMarketValue }, { 272, FC::TodayNet, 0, 3, 3, FC::OfAmount },
};

static double FlowOf(const FlowColumn& column, const CodeExtraRecord& extra)
{
    const Flow today =
        SumClasses(column.source == FC::SecondNet ? extra.secondTodayFlow : extra.todayFlow, extra.flowFactor, column.first, column.last);
    switch (column.source) {
    case FC::TodayBuy: return today.buy;
    case FC::TodaySell: return today.sell;
    case FC::PastNet: {
        const Flow past = SumClasses(extra.flow.history[column.past], column.first, column.last);
        return past.buy + today.buy - past.sell - today.sell;
    }
    default: return today.buy - today.sell;
    }
}

double GetDerivedColumnValue(const CodeRecord* record, const CodeExtraRecord& extra, const QuoteRecord& quote, int column)
{
    if (!record || column < FirstFlowColumn || column > LastFlowColumn)
        return 0;
    if (column == FirstFlowColumn)
        return extra.minuteTurnover;
    if (column <= 207) // turnover over some days, today included
    {
        if (record->floatShares <= 1 || text::Field(record->code) == "399001")
            return 0;
        return GetCodeVolume(record, quote) * record->lotSize / (record->floatShares * 100.0)
            + extra.flow.history[column - 205].turnover * 100.0;
    }
    if (column <= 210) // rise over some days, today included
    {
        const double base = quote.prevClose;
        if (base <= Tiny)
            return 0;
        const double change = quote.last < Tiny ? 0 : quote.last - base;
        return ((change / base + 1) * (extra.flow.history[column - 208].priceChange + 1) - 1) * 100;
    }

    const auto found = std::lower_bound(
        std::begin(FlowColumns), std::end(FlowColumns), column, [](const FlowColumn& each, int wanted) { return each.column < wanted; });
    const double flow = FlowOf(*found, extra);
    if (found->share == FC::Plain)
        return flow;
    if (found->share == FC::OfMarketValue) {
        const double value = GetFloatMarketValue(record, extra, quote);
        return value > 1 ? flow * 100 / value : 0;
    }
    const double past = found->source == FC::PastNet ? extra.flow.history[found->past].factor : 0;
    return quote.amount > Tiny ? flow * 100 / (quote.amount + past) : 0;
}

double GetFlowColumnValue(const CodeRecord* record, const QuoteRecord& quote, int column)
{
    FlowStatRecord flow {};
    if (!g_stockTable || !g_stockTable->GetFlowStats(record, nullptr, &flow))
        return 0;
    const auto value = [&flow](int id) { return GetFlowStatValue(flow, id); };
    const double shares = record->floatShares, total = flow.factors[GroupB], volume = quote.volume;
    switch (column) {
    case 273: return shares > 1 ? (value(30) + value(32) - value(31) - value(33)) / shares : 0;
    case 274: return total > Tiny ? (value(1) - value(0)) * 100 / total : 0;
    case 275: return total > 0 ? (value(12) + value(14) - value(13) - value(15)) * 100 / total : 0;
    case 276: return volume > 0 ? (value(30) + value(32)) * 100 / volume : 0;
    case 277: return volume > 0 ? (value(31) + value(33)) * 100 / volume : 0;
    case 278: return shares > 1 ? (value(30) + value(31) + value(32) + value(33)) / (2 * shares) : 0;
    case 279: return value(50) + value(52) - value(51) - value(53);
    case 280: return total > 0 ? (value(12) + value(14)) * 100 / total : 0;
    default: return 0;
    }
}

double GetFlowHeaderColumnValue(const CodeRecord* record, const QuoteRecord& quote, int column)
{
    FlowStatHeader header {};
    FlowStatRecord flow {};
    if (!g_stockTable || !g_stockTable->GetFlowStats(record, &header, &flow))
        return 0;
    const double volume = quote.volume;
    const double buy = std::max(0.0 + header.buyPlaced - header.buyWithdrawn - volume, 0.0);
    const double sell = std::max(0.0 + header.sellPlaced - header.sellWithdrawn - volume, 0.0);
    switch (column) {
    case 128: return buy + sell > 1 ? (buy - sell) * 100 / (buy + sell) : 0;
    case 129: return flow.factors[GroupB] >= 1 ? volume / flow.factors[GroupB] : 0;
    case 140: return buy - sell;
    case 141: return sell > 1 && record->floatShares > 1 ? sell * record->lotSize / (record->floatShares * 100.0) : 0;
    default: return 0;
    }
}

double GetRankedFlowValue(int index, int column)
{
    const CodeRecord* record = g_stockTable ? g_stockTable->GetCodeRecord(index) : nullptr;
    const CodeExtraRecord* extra = record ? g_stockTable->GetCodeExtra(record->market, record->index) : nullptr;
    QuoteRecord quote;
    if (!extra || !g_stockTable->GetQuote(record, &quote))
        return 0;
    return GetDerivedColumnValue(record, *extra, quote, column);
}

// Screens

constexpr int RefreshSeconds = 120;

static bool IsQuoted(const CodeRecord& record, QuoteRecord& quote)
{
    return IsStatisticsCode(&record, true) && g_stockTable->GetQuote(&record, &quote) && quote.prevClose >= Tiny && quote.last >= Tiny;
}

IndexList CFlowScreen::ScreenByFlow(int maximum)
{
    constexpr double Much = 3000000, Little = 0.9999;
    RefreshAllQuotesIfDue(RefreshSeconds);
    RefreshAllStatisticsIfDue(RefreshSeconds);
    const auto mode = std::find(modes.begin(), modes.end(), true) - modes.begin();
    return SelectCodes(maximum, [mode](const CodeRecord& record) {
        QuoteRecord quote;
        FlowStatRecord flow {};
        if (!IsQuoted(record, quote) || !g_stockTable->GetFlowStats(&record, nullptr, &flow))
            return false;
        const auto value = [&flow](int id) { return GetFlowStatValue(flow, id); };
        const double all = value(40) - value(41), large = value(42) + value(44) - value(43) - value(45);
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
        if (value > Tiny)
            ranked.push_back({ value, index });
    }
    std::sort(ranked.begin(), ranked.end(),
        [](const Ranked& a, const Ranked& b) { return a.value != b.value ? a.value > b.value : a.index > b.index; });
    ranked.resize(std::min(ranked.size(), TopCount));
    IndexList top;
    for (const Ranked& each : ranked)
        top.push_back(each.index);
    return top;
}

IndexList CFlowTopScreen::ScreenTopFlow()
{
    RefreshAllQuotesIfDue(RefreshSeconds);
    RefreshAllStatisticsIfDue(RefreshSeconds);
    const int pastColumn = g_state.dayChoice == 3 ? 221 : g_state.dayChoice == 5 ? 226 : 231;
    const int columns[6] = { 211, 212, 213, pastColumn, pastColumn + 1, pastColumn + 2 };

    IndexList common;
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
    std::sort(common.begin(), common.end());
    return common;
}
