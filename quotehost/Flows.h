#pragma once

// Who trades: the volume of a day by the size of the orders behind it. Large orders lead the price, small ones run after it.

#include "data/records/HistoryRecords.h"
#include "data/records/Records.h"
#include "quotehost/TradingDay.h"

constexpr int OrderClasses = 4;     // the largest first
constexpr double FullCount = 50000; // the count of a whole: a value is its count times its factor, divided by this

struct OrderFlow
{
    double byOrder[OrderClasses][2]; // buys and sells; each side sums to 1
    double byDeal[OrderClasses][2];  // by the active side; all together sum to 1
};
// By the part of the volume that buyers took until then. The sizes share it alike from the first minute to the last: what
// has been bought or sold in a day never becomes less.
OrderFlow FlowOf(const Instrument& instrument, const DayBar& bar, double buyers);
OrderFlow FlowOf(const Instrument& instrument, const DayBar& bar);     // of a past day
OrderFlow FlowOf(const CInstrumentDay& day, const QuoteRecord& quote); // its net inflow is the outer volume less the inner one

// What the day had seen when these had traded.
struct FlowTotals
{
    double volume = 0; // lots
    double amount = 0;
    double deals = 0;
};
FlowStatRecord PackFlow(const OrderFlow& flow, const FlowTotals& totals);
FlowStatRecord FlowRecordAt(const CInstrumentDay& day, const QuoteRecord& quote);
FlowStatHeader FlowHeaderAt(const QuoteRecord& quote, const QuoteDepthRecord& depth);

// What a row of the quote list tells: buys and sells by class, as counts of the day's amount.
struct [[gnu::packed]] ListFlow
{
    float amount;
    FlowPair today[OrderClasses];
    FlowPair recent[OrderClasses];
    float recentTurnover; // per cent
};
ListFlow ListFlowAt(const CInstrumentDay& day, const QuoteRecord& quote, int second, int minutes);

// The value that a terminal shows in a column of the order flow; nothing for other columns.
std::optional<double> FlowColumnValue(const CInstrumentDay& day, const QuoteRecord& quote, int second, int minutes, int column);

// The flows of the past days, not counting today: over 2, 4 and 9 days.
CodeExtraBlock FlowHistoryOf(const CInstrumentDay& today);
ExdayRecord DayStatisticsOf(const CMarket& market, const Instrument& instrument, const DayBar& bar);
