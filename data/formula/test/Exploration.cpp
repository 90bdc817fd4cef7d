/*
 * Scores a system by folding its signals into trades of one share, each with a weighted purchase
 * price and a weighted sale price. WalkTrades builds them in order of time, then ScoreSystem picks
 * the evaluator for the target and counts wins and losses. The averages divide by the number of
 * trades, so ScoreSystem returns before calling an evaluator when there are none.
 */
#include "data/formula/test/Exploration.h"

namespace
{

constexpr double LastTradeShare = 0.5;

struct Trade
{
    double cost; // of one share
    // Already scaled by the trade's share, while the cost is not. A last trade from 10 to 12 at
    // half weight has a gain of 1 and a return of 0.1.
    double gain;

    double Return() const { return gain / cost; }
};
using Trades = std::span<const Trade>;

class CWeightedPrice
{
public:
    void Add(const CalcBarRecord& bar)
    {
        m_weight += bar.amount;
        m_value += static_cast<double>(bar.close) * bar.amount;
        m_latest = bar.close;
    }
    // Some instruments have no amounts: there the latest signal's price holds.
    double Get() const { return m_weight >= Negligible ? m_value / m_weight : m_latest.value_or(0); }
    // m_latest is empty until the first Add, which tells a missing signal from a price of zero.
    double GetOr(double withoutSignal) const { return m_latest ? Get() : withoutSignal; }

private:
    double m_weight = 0;
    double m_value = 0;
    std::optional<double> m_latest;
};

// A purchase begins a new trade if the one before was sold and a bar without a signal has followed. Until then it adds to that trade.
std::vector<Trade> WalkTrades(const SignalBars& run, double lastShare)
{
    std::vector<Trade> trades;
    const auto add = [&](double cost, double proceeds, double share) {
        // Keeps Return from dividing by zero; a trade without a real cost is dropped.
        if (cost > Negligible)
            trades.push_back({ cost, (proceeds - cost) * share });
    };
    CWeightedPrice bought;
    CWeightedPrice sold;
    bool hasBegun = false;
    bool wasSale = false;
    bool isClosingPending = false;
    for (size_t i = 0; i < run.bars.size(); ++i) {
        if (run.IsBuy(i)) {
            if (isClosingPending) {
                // The old trade is stored only now, because sales after the quiet bar still belong
                // to it. Buy, sell, quiet, sell, buy yields one trade with both sales averaged;
                // buy, sell, buy goes on with the same one.
                add(bought.Get(), sold.Get(), 1);
                bought = sold = {};
            }
            bought.Add(run.bars[i]);
            hasBegun = true;
            wasSale = isClosingPending = false;
        } else if (hasBegun && run.IsSell(i)) {
            sold.Add(run.bars[i]);
            wasSale = true;
        } else {
            isClosingPending = wasSale;
        }
    }
    // The last trade is stored here even if it was sold, as no later purchase came to do it.
    // Without a sale it is valued at the last close.
    if (hasBegun)
        add(bought.Get(), sold.GetOr(run.bars.back().close), lastShare);
    return trades;
}

// The values serve as signs: a gain of -2 times -1 is positive, so one comparison picks out either
// side. A gain of zero falls on neither.
enum Side { Losses = -1, Wins = 1 };

double Sum(Trades trades, Side side, double (*measure)(const Trade&))
{
    double sum = 0;
    for (const Trade& trade : trades)
        sum += trade.gain * static_cast<int>(side) > 0 ? measure(trade) : 0;
    return sum;
}

double SumOfReturns(Trades trades, Side side)
{
    return Sum(trades, side, [](const Trade& trade) { return trade.Return(); });
}

double SumOfGains(Trades trades, Side side)
{
    return Sum(trades, side, [](const Trade& trade) { return trade.gain; });
}

// The return of the trade that won or lost most on one share.
double ReturnOfLargest(Trades trades, Side side)
{
    // Yields a return of 0 when no trade lies on the wanted side; the cost of 1 only keeps the
    // division valid.
    Trade largest { .cost = 1, .gain = 0 };
    for (const Trade& trade : trades) {
        if ((trade.gain - largest.gain) * static_cast<int>(side) > 0)
            largest = trade;
    }
    return largest.Return();
}

double EvalTotalReturn(Trades trades) { return SumOfReturns(trades, Wins) + SumOfReturns(trades, Losses); }
double EvalAverageReturn(Trades trades) { return EvalTotalReturn(trades) / static_cast<double>(trades.size()); }
double EvalAverageWin(Trades trades) { return SumOfReturns(trades, Wins) / static_cast<double>(trades.size()); }
double EvalAverageLoss(Trades trades) { return SumOfReturns(trades, Losses) / static_cast<double>(trades.size()); }
double EvalMaxWin(Trades trades) { return ReturnOfLargest(trades, Wins); }
double EvalMaxLoss(Trades trades) { return ReturnOfLargest(trades, Losses); }
double EvalTrimmedReturn(Trades trades) { return EvalTotalReturn(trades) - EvalMaxWin(trades); }

double EvalProfitFactor(Trades trades)
{
    const double won = SumOfGains(trades, Wins);
    const double lost = -SumOfGains(trades, Losses);
    // Gains of 3 against losses of 1 give 2 / 4 = 0.5.
    if (won >= Negligible)
        return (won - lost) / (won + lost);
    // Losses alone are the bottom of the scale, however small they are.
    return lost >= Negligible ? -1 : 0;
}

// Indexed by TradeTarget, so both orders must change together.
constexpr double (*Evaluators[TestTargets])(Trades) = {
    EvalTotalReturn, EvalAverageReturn, EvalTrimmedReturn, EvalAverageWin, EvalAverageLoss, EvalMaxWin, EvalMaxLoss, EvalProfitFactor,
};

} // namespace

std::optional<ExploredScore> ScoreSystem(const SignalBars& run, int target)
{
    const std::vector<Trade> trades = WalkTrades(run, target == TrimmedReturn ? 1 : LastTradeShare);
    if (trades.empty())
        return {};
    ExploredScore result { Evaluators[target](trades) };
    // Breaking even is a win here, whereas TradeStats::Add books it as a loss.
    for (const Trade& trade : trades)
        ++(trade.gain >= 0 ? result.wins : result.losses);
    return result;
}
