// The columns of the order flow in the quote list, which the host sorts by.

#include "quotehost/Flows.h"

namespace
{

// Runs of columns, by their first one.
enum Column : int {
    // The runs follow each other without gaps: 211 plus 5 spans of 5 sums is 236, 20 class columns
    // more reach 256, and 257 plus 4 classes of 4 details is 273. A longer run moves those behind
    // it.
    ColumnRecentTurnover = 204,
    ColumnTurnovers = 205, // over 3, 5 and 10 days
    ColumnRises = 208,     // the same
    ColumnSums = 211,      // for each span the five of the table below
    ColumnClasses = 236,   // for each span the four classes
    ColumnNetOfValue = 256,
    ColumnClassDetails = 257, // for each class: buys, sells, net of the market value, net of the amount
    ColumnsEnd = 273,
};

// Spans from FirstOfDays on index the blocks of the history, so span 2 reads block 0.
enum Span : int { Today, Recent, FirstOfDays };

struct Money
{
    double buys = 0;
    double sells = 0;
    double amount = 0; // of all classes

    double Net() const { return buys - sells; }
};

struct Classes
{
    // Both ends are included, and class 0 holds the largest orders.
    int first;
    int last;
};

struct SumColumn
{
    Classes classes;
    bool isOfAmount;
};
constexpr Classes AllOrders { 0, 3 }, LargeOrders { 0, 1 }, SmallOrders { 2, 3 };
constexpr SumColumn sums[] = { { AllOrders, false }, { LargeOrders, false }, { SmallOrders, false }, { AllOrders, true },
    { LargeOrders, true } };

Money MoneyOf(const CTradingDay& market, const CInstrumentDay& day, const ListFlow& flow, int span, Classes classes)
{
    // For Today and Recent the block stays zeroed and adds nothing to the sums below.
    const auto past = span >= FirstOfDays ? FlowHistoryOf(market, day).history[span - FirstOfDays] : FlowHistoryBlock {};
    Money money { .amount = double { flow.amount } + past.factor };
    for (int k = classes.first; k <= classes.last; ++k) {
        // Recent shares are also fractions of the whole day's amount, see ListFlowAt, so both
        // kinds are multiplied by flow.amount. Half of today's 1,000 and a quarter of an earlier
        // 2,000 make 500 + 500 = 1,000.
        const FlowPair now = span == Recent ? flow.recent[k] : flow.today[k], before = past.classes[k].count;
        money.buys += (now.buy * double { flow.amount } + before.buy * double { past.factor }) / FullCount;
        money.sells += (now.sell * double { flow.amount } + before.sell * double { past.factor }) / FullCount;
    }
    return money;
}

// Without a positive whole there is no value, which keeps the division from zero.
std::optional<double> PercentOf(double value, double whole) { return whole > 0 ? std::optional(value * 100 / whole) : std::nullopt; }

} // namespace

std::optional<double> FlowColumnValue(const CQuoteBoard& board, const CInstrumentDay& day, int minutes, int column)
{
    if (column < ColumnRecentTurnover || column >= ColumnsEnd)
        return {};
    const QuoteRecord& quote = board.QuoteOf(day);
    const ListFlow flow = ListFlowAt(board, day, minutes);
    // Before the first trade the previous close stands in for the price. Float shares come in
    // units of 10,000.
    const double price = quote.last > 0 ? quote.last : quote.prevClose, floatShares = day.FloatShares() * 10000.0;
    if (column == ColumnRecentTurnover)
        return floatShares > 0 ? std::optional<double>(flow.recentTurnover) : std::nullopt;
    // The history holds fractions of the float for the days before, so they are turned back into
    // shares and added to today's volume. Column 205 reads block 0.
    if (column < ColumnRises)
        return PercentOf(1.0 * quote.volume * day.Of().lotSize
                + FlowHistoryOf(board.Day(), day).history[column - ColumnTurnovers].turnover * floatShares,
            floatShares);
    // The earlier rise is compounded with today's: a price of 10.2 after a close of 10 and an
    // earlier rise of 0.05 give 10.2 * 1.05 - 10 = 0.71, so 7.1 percent.
    if (column < ColumnSums)
        return PercentOf(
            price * (1.0 + FlowHistoryOf(board.Day(), day).history[column - ColumnRises].priceChange) - quote.prevClose, quote.prevClose);
    if (column < ColumnClasses) {
        constexpr int Count = std::size(sums);
        const auto& sum = sums[(column - ColumnSums) % Count];
        // The quotient picks the span and the remainder the sum: column 218 is 7 places in, so
        // span 1 (Recent) and sum 2 (SmallOrders).
        const Money money = MoneyOf(board.Day(), day, flow, (column - ColumnSums) / Count, sum.classes);
        return sum.isOfAmount ? PercentOf(money.Net(), money.amount) : money.Net();
    }
    if (column < ColumnNetOfValue) {
        const int size = (column - ColumnClasses) % OrderClasses;
        return MoneyOf(board.Day(), day, flow, (column - ColumnClasses) / OrderClasses, { size, size }).Net();
    }
    if (column == ColumnNetOfValue)
        return PercentOf(MoneyOf(board.Day(), day, flow, Today, AllOrders).Net(), price * floatShares);

    constexpr int Details = 4;
    // Here the quotient is the class and the remainder the detail: column 262 is 5 places in, so
    // class 1 and its sells.
    const int size = (column - ColumnClassDetails) / Details;
    const Money money = MoneyOf(board.Day(), day, flow, Today, { size, size });
    const std::optional<double> details[Details] = { money.buys, money.sells, PercentOf(money.Net(), price * floatShares),
        PercentOf(money.Net(), money.amount) };
    return details[(column - ColumnClassDetails) % Details];
}
