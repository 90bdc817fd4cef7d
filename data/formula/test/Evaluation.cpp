/*
 * Turns bars and signals into statistics or into a list of single events. SimulateTrades and
 * BuildTradeRecords walk the same buy and sell signals: purchases pile up in one position, a sale
 * empties it, and the rest is sold on the last bar. The first deals in fractions of shares at raw
 * closes, the second in whole shares at OnTick prices, so their results can differ for one run.
 * CalcConditionStats and BuildConditionRecords do the like for a condition, which has signals but
 * no position. No state outlives a call.
 */
#include "data/formula/test/Evaluation.h"

#include "data/store/table/StockTable.h"
#include "modules/api/IsGiven.h"
#include "modules/formulacalc/BarSeries.h"

#include <algorithm>
#include <climits>

namespace
{

constexpr double Tranche = 100000;
constexpr double RecordedTranche = 300000;
constexpr double SharesPerLot = 100;
constexpr double LeastPosition = 1; // in money
constexpr double WildPrice = 10000000;
constexpr double Percent = 100;

struct CostRow
{
    int market;
    std::string_view beginning; // of the code
    double rate;
};
// The first row that fits both market and code holds. In Shenzhen a code that begins with 30 costs
// 0.0055 a side, while one that begins with 39 fits no row and costs nothing.
constexpr CostRow Costs[] = {
    { Shenzhen, "0", 0.0055 },
    { Shenzhen, "2", 0.0055 },
    { Shenzhen, "30", 0.0055 },
    { Shanghai, "5", 0.0025 },
    { Shanghai, "6", 0.0065 },
    { Shanghai, "9", 0.0055 },
};

struct HighLow
{
    double high;
    double low;
};

// Needs at least one bar, as the first one sets the starting range. Bars behind the first one
// without a close don't count.
HighLow ScanHighLow(std::span<const CalcBarRecord> bars)
{
    HighLow range { bars.front().high, bars.front().low };
    for (const CalcBarRecord& bar : bars) {
        if (IsNoValue(bar.close))
            break;
        range.high = std::max(range.high, static_cast<double>(bar.high));
        range.low = std::min(range.low, static_cast<double>(bar.low));
    }
    return range;
}

// The highest high, the lowest low, the weighted price and the last close.
std::array<double, TestTargets / 2> ScanSignalWindow(std::span<const CalcBarRecord> window)
{
    double money = 0;
    double volume = 0;
    for (const CalcBarRecord& bar : window) {
        const double whole = std::trunc(bar.volume);
        money += bar.close * whole;
        volume += whole;
    }
    const HighLow range = ScanHighLow(window);
    const double last = window.back().close;
    // The places must keep the order of ConditionTarget, as CalcConditionStats derives its indexes
    // from them. With closes of 10 and 13 on volumes of 100 and 200, the weighted price is 3600 /
    // 300 = 12.
    return { range.high, range.low, IsGiven(volume) ? money / volume : last, last };
}

// Whole lots. Where one lot costs more than the tranche, as with most indexes, single shares: else no trade would come about.
double CountAffordableShares(double price)
{
    // A price of 12.34 gives 24311 shares, cut to 24300. At 3500 there are 85, fewer than a lot,
    // and they stay 85. At 400000 the floor would be 0, which the maximum lifts to one share.
    const double shares = std::max(std::floor(RecordedTranche / price), 1.0);
    return shares < SharesPerLot ? shares : std::floor(shares / SharesPerLot) * SharesPerLot;
}

TestTradeRecord MakeRecord(int instrument, const CalcBarRecord& bar, TestTradeRecord::Kind kind, double shares)
{
    // Capped before the cast, since converting a double beyond the range of the integer is
    // undefined.
    const auto volume = static_cast<std::int32_t>(std::min<double>(shares, INT_MAX));
    // The four profit fields are left out here and so start at zero; only a sale fills them in.
    return { instrument, bar.year, bar.month, bar.day, bar.hour, bar.minute, bar.second, kind, bar.close, volume };
}

} // namespace

double TradeCostRate(std::string_view code, int market)
{
    const auto row =
        std::ranges::find_if(Costs, [&](const CostRow& one) { return one.market == market && code.starts_with(one.beginning); });
    return row != std::end(Costs) ? row->rate : 0;
}

// A result of 0 can also mean that there are no bars, or that the first or last close is missing.
double CalcPeriodChange(std::span<const CalcBarRecord> bars)
{
    if (bars.empty() || !IsGiven(bars.front().close) || !IsGiven(bars.back().close))
        return 0;
    return static_cast<double>(bars.back().close) / bars.front().close - 1;
}

void TradeStats::Add(double tradeReturn)
{
    // Breaking even counts as a loss, as does a gain below 0.0001.
    if (tradeReturn >= Negligible) {
        ++wins;
        sumOfWins += tradeReturn;
        largestWin = std::max(largestWin, tradeReturn);
    } else {
        ++losses;
        sumOfLosses += tradeReturn;
        largestLoss = std::min(largestLoss, tradeReturn);
    }
}

double TradeStats::Calc(int target) const
{
    // Indexed by TradeTarget, so the order here must follow that enum. The target isn't checked
    // against the range.
    static constexpr double (TradeStats::*targets[TestTargets])() const = {
        &TradeStats::CalcTotalReturn, &TradeStats::CalcAverageReturn, &TradeStats::CalcTrimmedReturn, &TradeStats::CalcAverageWin,
        &TradeStats::CalcAverageLoss, &TradeStats::CalcMaxWin, &TradeStats::CalcMaxLoss, &TradeStats::CalcProfitFactor,
    };
    return (this->*targets[target])();
}

double TradeStats::CalcProfitFactor() const
{
    // Runs from -1 with losses alone to 1 with wins alone. Wins of 0.3 and losses of -0.1 give 0.2
    // / 0.4 = 0.5.
    const double lost = std::fabs(sumOfLosses);
    return sumOfWins + lost < Negligible ? 0 : (sumOfWins - lost) / (sumOfWins + lost);
}

TradeStats SimulateTrades(const SignalBars& run, double costRate)
{
    TradeStats stats;
    double invested = 0;
    double shares = 0;
    const auto sellAt = [&](double price) {
        // Without a usable price the position stays as it is, and a later sell signal can still
        // close it.
        if (invested <= LeastPosition || !IsGiven(price))
            return;
        // Costs weigh on both sides. Bought at 10 with a rate of 0.0055, 10000 shares cost 100550;
        // sold at 11 they bring 109395, a return of about 0.088.
        stats.Add((shares * price * (1 - costRate) - invested) / invested);
        invested = shares = 0;
    };
    for (size_t i = 0; i < run.bars.size(); ++i) {
        const double close = run.bars[i].close;
        if (run.IsBuy(i) && IsGiven(close)) {
            // Further buy signals enlarge the position, and the sale that follows counts as one
            // trade however many purchases it ends.
            shares += Tranche / close;
            invested += Tranche * (1 + costRate);
        } else if (invested > 0 && run.IsSell(i)) {
            sellAt(close);
        }
    }
    // A sale on the last bar has already emptied the position, so nothing is counted twice. If the
    // last close is missing, the open position enters no statistics.
    if (!run.bars.empty())
        sellAt(run.bars.back().close);
    return stats;
}

ConditionStats CalcConditionStats(const SignalBars& run, int windowLength)
{
    ConditionStats stats;
    // Written with i + 1 because size() - 1 would wrap round on an empty run.
    for (size_t i = 0; i + 1 < run.bars.size(); ++i) {
        const double close = run.bars[i].close;
        if (!run.IsMet(i) || !IsGiven(close))
            continue;
        // The window starts behind the signal and shrinks at the end: of 10 bars, a signal on bar
        // 7 with a length of 5 gets bars 8 and 9.
        const auto later = run.bars.subspan(i + 1, std::min(run.bars.size() - i - 1, static_cast<size_t>(windowLength)));
        // Cut at the first bar without a close. If nothing is left, the signal isn't counted, so
        // it can't pull the averages down.
        const std::span window(later.begin(), std::ranges::find_if(later, [](const CalcBarRecord& bar) { return IsNoValue(bar.close); }));
        if (window.empty())
            continue;
        ++stats.signals;
        const auto prices = ScanSignalWindow(window);
        // Totals go to the even places and their averages to the odd ones behind them: measure 2,
        // the weighted price, fills 4 and then 5.
        for (size_t measure = 0; measure < prices.size(); ++measure)
            stats.values[2 * measure] += prices[measure] / close - 1;
    }
    for (size_t total = 0; stats.signals > 0 && total < stats.values.size(); total += 2)
        stats.values[total + 1] = stats.values[total] / stats.signals;
    return stats;
}

TestTradeRecords BuildTradeRecords(const SignalBars& run, double costRate, int instrument)
{
    TestTradeRecords records;
    double invested = 0;
    double shares = 0;
    size_t latestBuy = 0;
    // A bar that fails this is passed over altogether: it neither buys nor sells, nor can it close
    // the position at the end.
    const auto takesPart = [&](size_t i) { return IsGiven(run.bars[i].close) && run.bars[i].close < WildPrice; };
    const auto sellAt = [&](size_t i, TestTradeRecord::Kind kind) {
        if (invested <= LeastPosition)
            return;
        const auto profitAt = [&](double price) { return price * shares * (1 - costRate) - invested; };
        const auto percentAt = [&](double price) { return static_cast<float>(profitAt(price) * Percent / invested); };
        // Both ends are included, so a position closed on the bar of its purchase still has a
        // range.
        const HighLow range = ScanHighLow(run.bars.subspan(latestBuy, i - latestBuy + 1));
        // The reference holds only until the next record is added, since the vector may then move
        // its contents.
        TestTradeRecord& sale = records.emplace_back(MakeRecord(instrument, run.bars[i], kind, shares));
        // The purchase price went through OnTick too, so both sides of the profit are measured
        // alike. The record itself keeps the raw close.
        const double price = formula::OnTick(sale.price);
        sale.profit = static_cast<float>(profitAt(price));
        sale.profitPercent = percentAt(price);
        sale.bestPercent = percentAt(range.high);
        sale.worstPercent = percentAt(range.low);
        // Must come last: the lambdas above read both variables by reference.
        invested = shares = 0;
    };
    for (size_t i = 0; i < run.bars.size(); ++i) {
        if (!takesPart(i))
            continue;
        if (run.IsBuy(i)) {
            const double close = formula::OnTick(run.bars[i].close);
            const double bought = CountAffordableShares(close);
            records.push_back(MakeRecord(instrument, run.bars[i], TestTradeRecord::Buy, bought));
            shares += bought;
            invested += bought * close * (1 + costRate);
            latestBuy = i;
        } else if (run.IsSell(i)) {
            sellAt(i, TestTradeRecord::Sell);
        }
    }
    if (!run.bars.empty() && takesPart(run.bars.size() - 1))
        sellAt(run.bars.size() - 1, TestTradeRecord::Closing);
    return records;
}

// Lists a signal on the last bar as well, which CalcConditionStats leaves out for want of a
// sequel.
TestTradeRecords BuildConditionRecords(const SignalBars& run, int instrument)
{
    TestTradeRecords records;
    for (size_t i = 0; i < run.bars.size(); ++i) {
        if (run.IsMet(i) && IsGiven(run.bars[i].close))
            records.push_back(MakeRecord(instrument, run.bars[i], TestTradeRecord::ConditionMet, 0));
    }
    return records;
}
