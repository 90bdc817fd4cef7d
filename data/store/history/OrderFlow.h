#pragma once

// Order flow: what the packed counts of the hosts mean, the columns made from them, and the two screens that list
// instruments by them.

#include "data/records/Records.h"
#include "data/store/table/StockTable.h"

#include <array>

constexpr double FlowCountUnit = 0.00002; // what a count of a packed record stands for, times the factor beside it

bool IsStatisticsCode(const CodeRecord* record, bool sharesOnly); // takes part in the statistics of the market
bool IsDerivedColumnType(int column);                             // adds past days to today
bool HasFlowHistory(const CodeExtraRecord& extra);                // the host has told them

// When an instrument's order flow last came: seconds after 06:00 of the host's clock; 0 for never.
std::uint16_t GetFlowStamp();
bool IsFlowStampOlder(std::uint16_t stamp, int seconds);

// Values 0 to 57 of a record: four classes of orders, the largest first, by volume and number.
double GetFlowStatValue(const FlowStatRecord& flow, int value);
double SumFlowStatValue(const FlowStatRecord& flow, const CodeExtraBlock& past, char column);

double GetFloatMarketValue(const CodeRecord* record, const CodeExtraRecord& extra, const QuoteRecord& quote);
double GetDerivedColumnValue(const CodeRecord* record, const CodeExtraRecord& extra, const QuoteRecord& quote, int column); // 204-272
double GetFlowColumnValue(const CodeRecord* record, const QuoteRecord& quote, int column);                                  // 273-280
double GetFlowHeaderColumnValue(const CodeRecord* record, const QuoteRecord& quote, int column); // 128, 129, 140, 141
double GetRankedFlowValue(int index, int column); // 204-272 with the instrument's current data

// Prices that move against the flow of money. The first flag that is set decides.
class CFlowScreen
{
public:
    IndexList ScreenByFlow(int maximum = 8000);
    std::array<bool, 6> modes = { true };
};

// What is among the strongest inflows of every chosen list.
class CFlowTopScreen
{
public:
    IndexList ScreenTopFlow();
    std::array<bool, 6> modes = {}; // today by all, large and small orders, then over some days
    std::array<IndexList, 6> tops;
};

extern CFlowScreen g_flowScreen;
extern CFlowTopScreen g_flowTopScreen;
