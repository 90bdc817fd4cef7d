#pragma once

// Who trades: the volume of a day by the size of the orders behind it. Large orders lead the price, small ones run after it.

#include "data/records/HistoryRecords.h"
#include "data/records/Records.h"
#include "quotehost/QuoteBoard.h"

constexpr int OrderClasses = 4;     // the largest first
constexpr double FullCount = 50000; // the count of a whole: a value is its count times its factor, divided by this

enum FlowMeasure { FlowVolume, FlowDeals, FlowAmount, FlowMeasures };

// What was traded in some time, by one measure. The flows of its members add up to that of a sector.
struct OrderFlow
{
    double total = 0;
    double byOrder[OrderClasses][2] = {}; // buys and sells; each side sums to the total
    double byDeal[OrderClasses][2] = {};  // by the active side; all together sum to the total

    OrderFlow& operator+=(const OrderFlow& other);
};
// Each minute's trade is shared by the price at which it begins: nothing tells where the day will end, and what has been bought
// or sold never becomes less. Before the board's second moments are whole minutes.
OrderFlow FlowBetween(const CQuoteBoard& board, const CInstrumentDay& day, FlowMeasure measure, int start, int end);
OrderFlow FlowOf(const Instrument& instrument, const DayBar& bar, FlowMeasure measure); // of a past day

void PackFlow(FlowStatRecord& record, FlowMeasure measure, const OrderFlow& flow);
FlowStatRecord FlowRecordAt(const CQuoteBoard& board, const CInstrumentDay& day);
FlowStatHeader FlowHeaderAt(const QuoteRecord& quote, const QuoteDepthRecord& depth);

// What a row of the quote list tells: buys and sells by class, as counts of the day's amount.
struct [[gnu::packed]] ListFlow
{
    float amount;
    FlowPair today[OrderClasses];
    FlowPair recent[OrderClasses];
    float recentTurnover; // per cent
};
ListFlow ListFlowAt(const CQuoteBoard& board, const CInstrumentDay& day, int minutes);

// The value that a terminal shows in a column of the order flow; nothing for other columns.
std::optional<double> FlowColumnValue(const CQuoteBoard& board, const CInstrumentDay& day, int minutes, int column);

// The flows of the past days, not counting today: over 2, 4 and 9 days.
CodeExtraBlock FlowHistoryOf(const CTradingDay& market, const CInstrumentDay& today);
ExdayRecord DayStatisticsOf(const CMarket& market, const Instrument& instrument, const DayBar& bar);
