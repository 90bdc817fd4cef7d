/*
 * Runs one formula over an instrument's bars and returns a single result, the best of many
 * parameter sets, or the events themselves. RunParameterSet and FindBest share Evaluate, which
 * chooses between condition and trade statistics by kind, while ListEvents hands its run to the
 * record builders. FindBest sets up the bars once and uses them for each combination.
 */
#include "data/formula/test/ParamTest.h"

#include "data/store/table/StockTable.h"
#include "platform/base/Text.h"

std::optional<TestResult> ParamTest::RunParameterSet(const CodeRecord& code, const TestedValues& values) const
{
    CTestedBars bars(code, span);
    if (bars.GetBars().empty())
        return {};
    return Evaluate(bars, values, GetCostRate(code));
}

std::optional<TestResult> ParamTest::FindBest(const CodeRecord& code, const CCombinations& combinations, int target,
    CCombinationTotals& totals, const std::function<bool()>& goOn) const
{
    CTestedBars bars(code, span);
    if (bars.GetBars().empty())
        return {};
    const double costRate = GetCostRate(code);
    TestResult best;
    // With too many parameters the loop never starts, and the caller gets a result with no trades
    // instead of nothing.
    for (std::int64_t combination = 0; combinations.CanBeRun() && combination < combinations.GetCount(); ++combination) {
        TestResult result = Evaluate(bars, combinations.Decode(combination), costRate);
        if (result.trades > 0) {
            totals.Add(combination, result.targets[target]);
            // The test for no trades lets the first run that traded win even with a negative
            // score, which the initial 0 would otherwise beat.
            if (best.trades == 0 || result.targets[target] > best.targets[target])
                best = std::move(result);
        }
        // What this search has added to totals until then stays there.
        if (!goOn())
            return {};
    }
    return best;
}

std::optional<TestTradeRecords> ParamTest::ListEvents(const CodeRecord& code, const TestedValues& values) const
{
    CTestedBars bars(code, span);
    const auto run = bars.Run(kind, number, values);
    if (!run)
        return {};
    const int instrument = g_stockTable->GetGlobalIndex(&code);
    if (kind == ConditionFormula)
        return BuildConditionRecords(*run, instrument);
    return BuildTradeRecords(*run, GetCostRate(code), instrument);
}

double ParamTest::GetCostRate(const CodeRecord& code) const
{
    return deductsCosts ? TradeCostRate(text::Field(code.code), code.market) : 0;
}

TestResult ParamTest::Evaluate(CTestedBars& bars, TestedValues values, double costRate) const
{
    const auto run = bars.Run(kind, number, values);
    // A failed run looks like one without trades, so FindBest passes over it.
    if (!run)
        return {};
    TestResult result { .periodChange = CalcPeriodChange(run->bars), .values = std::move(values) };
    if (kind == ConditionFormula) {
        const ConditionStats stats = CalcConditionStats(*run, windowLength);
        // Wins and losses stay 0 for a condition.
        result.trades = stats.signals;
        result.targets = stats.values;
        return result;
    }
    const TradeStats stats = SimulateTrades(*run, costRate);
    result.trades = stats.GetTrades();
    result.wins = stats.wins;
    result.losses = stats.losses;
    for (int target = 0; target < TestTargets; ++target)
        result.targets[target] = stats.Calc(target);
    return result;
}
