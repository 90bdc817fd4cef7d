#pragma once

// Order flow: what the packed counts of the hosts mean, the columns made from them, and the two screens that list
// instruments by them.

#include "data/records/Records.h"
#include "data/store/table/StockTable.h"

#include <array>

constexpr double FlowCountUnit = 0.00002; // what a count of a packed record stands for, times the factor beside it

bool IsStatisticsCode(const CodeRecord* record, bool sharesOnly); // takes part in the statistics of the market
bool IsDerivedColumnType(int column);                             // adds past days to today
bool HasFlowHistory(const CodeExtraRecord& extra);                // the host has sent the past days

// When an instrument's order flow last came: seconds after 06:00 of the host's clock; 0 for never.
std::uint16_t GetFlowStamp();
bool IsFlowStampOlder(std::uint16_t stamp, int seconds);

// Values of a record. Those by size are pairs of what was bought and sold, for four sizes of orders, the largest first.
enum FlowStatValue {
    DealsBought = 0,
    DealsSold = 1,
    ActiveDealsBySize = 4,
    DealsBySize = 12,
    ActiveVolumeBySize = 22,
    VolumeBySize = 30,
    ActiveMoney = 40, // the pair of all sizes
    ActiveMoneyBySize = 42,
    MoneyBySize = 50,
};
double GetFlowStatValue(const FlowStatRecord& flow, int value);

struct BuySell
{
    double buy = 0;
    double sell = 0;
    double Net() const { return buy - sell; }
};
constexpr int LastLargeSize = 1, LastSize = 3;
BuySell SumFlowBySize(const FlowStatRecord& flow, FlowStatValue bySize, int first = 0, int last = LastLargeSize);

// Value 60 and on: the active money of the last 3, 5 and 10 days, six values each.
double SumFlowStatValue(const FlowStatRecord& flow, const CodeExtraBlock& past, char column);

double GetFloatMarketValue(const CodeRecord* record, const CodeExtraRecord& extra, const QuoteRecord& quote);

// Columns of quote grids, by GridColumnId.
double GetDerivedColumnValue(const CodeRecord* record, const CodeExtraRecord& extra, const QuoteRecord& quote, int column); // of money
double GetRankedFlowValue(int index, int column);                                          // the same with the instrument's current data
double GetFlowColumnValue(const CodeRecord* record, const QuoteRecord& quote, int column); // today's, from the counts of orders
double GetFlowHeaderColumnValue(const CodeRecord* record, const QuoteRecord& quote, int column); // of the whole order book

// Lists the instruments whose price moves against the flow of money, in the way that the first set flag of "modes" stands for.
class CFlowScreen
{
public:
    IndexList ScreenByFlow(int maximum = 8000);
    std::array<bool, 6> modes = { true };
};

// Lists the instruments that stand in every chosen ranking of the strongest inflows.
class CFlowTopScreen
{
public:
    IndexList ScreenTopFlow();
    std::array<bool, 6> modes = {}; // today by all, large and small orders, then over some days
    std::array<IndexList, 6> tops;
};

extern CFlowScreen g_flowScreen;
extern CFlowTopScreen g_flowTopScreen;
