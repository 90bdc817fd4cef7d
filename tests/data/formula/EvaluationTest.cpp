#include "data/formula/test/Combinations.h"
#include "data/formula/test/Exploration.h"
#include "data/formula/test/PerfChart.h"

#include <gtest/gtest.h>

namespace
{

// A bar for each close, and a letter for each bar: b buys, s sells, c covers, h sells short.
class CMadeRun
{
public:
    CMadeRun(std::vector<float> closes, std::string_view signals, std::vector<float> amounts = {})
    {
        for (size_t i = 0; i < closes.size(); ++i) {
            const float close = closes[i];
            const float amount = amounts.empty() ? 100 : amounts[i];
            m_bars.push_back({ 2026, 3, static_cast<std::uint8_t>(i + 1), 0, 0, 0, close, close + 1, close - 1, close, amount, amount });
            for (size_t line = 0; line < m_lines.size(); ++line)
                m_lines[line].push_back(signals[i] == "bshc"[line] ? 1 : NoValue);
        }
    }
    operator SignalBars() const { return { m_bars, { m_lines[0], m_lines[1], m_lines[2], m_lines[3] } }; }

private:
    std::vector<CalcBarRecord> m_bars;
    std::array<std::vector<float>, SignalBars::Lines> m_lines;
};

TEST(Backtest, TargetsOfFourTradesAgreeWithThePencil)
{
    // +20 %, -10 %, 0 (a loss), and +50 % that is still held at the end. The first sale has nothing to sell.
    const TradeStats stats = SimulateTrades(CMadeRun({ 9, 10, 12, 10, 9, 8, 8, 10, 15 }, "sbschbsb."), 0);
    EXPECT_EQ(stats.wins, 2);
    EXPECT_EQ(stats.losses, 2);
    const double expected[TestTargets] = { 0.6, 0.15, 0.1, 0.175, -0.025, 0.5, -0.1, 0.75 };
    for (int target = 0; target < TestTargets; ++target)
        EXPECT_NEAR(stats.Calc(target), expected[target], 1e-9) << target;
    EXPECT_EQ(SimulateTrades(CMadeRun({ 10, 0, 12 }, "sb."), 0).GetTrades(), 0) << "no purchase without a price";
    EXPECT_EQ(SimulateTrades({}, 0).GetTrades(), 0);
}

TEST(Backtest, ThreePurchasesAreOneTradeAndPayTheirCosts)
{
    const CMadeRun run({ 10, 20, 7, 30, 25, 16 }, "bbb.sb");
    const double rate = TradeCostRate("600000", 1);
    const double first = (1 / 10. + 1 / 20. + 1 / 7.) * 25 * 0.9935 / (3 * 1.0065) - 1;
    EXPECT_NEAR(SimulateTrades(run, rate).CalcMaxWin(), first, 1e-9);
    EXPECT_NEAR(SimulateTrades(run, rate).CalcMaxLoss(), 0.9935 / 1.0065 - 1, 1e-9) << "bought on the last bar";

    const TestTradeRecords records = BuildTradeRecords(run, rate, 7);
    std::vector<std::pair<int, int>> events;
    for (const TestTradeRecord& record : records)
        events.emplace_back(int { record.kind }, int { record.volume });
    ASSERT_EQ(events, (decltype(events) { { 1, 30000 }, { 1, 15000 }, { 1, 42800 }, { 0, 87800 }, { 1, 18700 }, { -1, 18700 } }));
    const double invested = (600000 + 42800 * 7) * 1.0065;
    EXPECT_NEAR(+records[3].profit, 87800 * 25 * 0.9935 - invested, 0.2);
    EXPECT_NEAR(+records[3].bestPercent, (87800 * 31 * 0.9935 / invested - 1) * 100, 0.001);
    EXPECT_NEAR(+records[3].worstPercent, (87800 * 6 * 0.9935 / invested - 1) * 100, 0.001);
    EXPECT_NEAR(+records[5].worstPercent, (15 * 0.9935 / (16 * 1.0065) - 1) * 100, 0.001);
}

TEST(Backtest, SharesOfEveryBoardPayCostsButNotTheIndexesOfShenzhen)
{
    constexpr int shenzhen = 0, shanghai = 1;
    for (const auto& [code, market] : { std::pair { "000001", shenzhen }, { "002001", shenzhen }, { "300001", shenzhen },
             { "200011", shenzhen }, { "600000", shanghai } })
        EXPECT_GT(TradeCostRate(code, market), 0) << code;
    EXPECT_EQ(TradeCostRate("399001", shenzhen), 0);
}

// Prices are held in single precision; the dealt shares and the money must not show it.
TEST(Backtest, LotsAndMoneyAreExact)
{
    const TestTradeRecords records = BuildTradeRecords(CMadeRun({ 4.8f, 4.97f, 2.4f, 2.43f }, "bsbs"), 0.0065, 7);
    ASSERT_EQ(records.size(), 4u);
    EXPECT_EQ(+records[0].volume, 62500);
    EXPECT_NEAR(+records[1].profit, 6655.9375, 0.001);
    EXPECT_EQ(+records[2].volume, 125000);
    EXPECT_NEAR(+records[3].profit, -174.375, 0.001);
    CPerfChart chart;
    chart.SetData(records);
    EXPECT_EQ(chart.GetPoints()[0].amount, 310625);
}

TEST(Backtest, WhatIsTooDearForALotIsTradedAllTheSame)
{
    for (const auto& [price, shares] : { std::pair(3000.0f, 100), { 4000, 75 }, { 400000, 1 } }) {
        const TestTradeRecords records = BuildTradeRecords(CMadeRun({ price, price * 1.25f }, "bs"), 0, 7);
        ASSERT_EQ(records.size(), 2u) << price;
        EXPECT_EQ(+records[1].volume, shares);
        EXPECT_FLOAT_EQ(+records[1].profitPercent, 25);
    }
}

TEST(Backtest, ConditionsAreMeasuredOnTheBarsBehindThem)
{
    // The second signal has one bar left of its two, the third none.
    const ConditionStats stats = CalcConditionStats(CMadeRun({ 10, 12, 8, 20, 25 }, "b..bb", { 1, 100, 300, 1, 0 }), 2);
    EXPECT_EQ(stats.signals, 2);
    const double expected[TestTargets] = { 0.6, 0.3, -0.1, -0.05, 0.15, 0.075, 0.05, 0.025 };
    for (int target = 0; target < TestTargets; ++target)
        EXPECT_NEAR(stats.values[target], expected[target], 1e-9) << target;
}

TEST(Backtest, ExplorationWithoutAmountsDealsAtTheSignals)
{
    const auto result = ScoreSystem(CMadeRun({ 10, 8, 30 }, "bs.", { 0, 0, 0 }), TotalReturn);
    ASSERT_TRUE(result);
    EXPECT_NEAR(result->score, -0.1, 1e-9) << "the last trade counts half";
    EXPECT_EQ(result->losses, 1);
}

TEST(Backtest, ExplorationWeighsPricesByTheirAmounts)
{
    // 10.75 to 21.5, 20 to 18, and the last trade from 10 to 14. Amounts are beyond 32 bits.
    const CMadeRun run({ 5, 10, 11, 21.5, 9, 20, 18, 9, 10, 14 }, "sbbs.bs.b.", { 1, 1e10, 3e10, 5, 1, 1, 1, 1, 1, 1 });
    const double expected[TestTargets] = { 1.1, 1.1 / 3, 0.3, 0.4, -0.1 / 3, 1, -0.1, 10.75 / 14.75 };
    for (int target = 0; target < TestTargets; ++target) {
        const auto result = ScoreSystem(run, target);
        ASSERT_TRUE(result);
        EXPECT_NEAR(result->score, expected[target], 1e-6) << target;
        EXPECT_EQ(std::pair(result->wins, result->losses), std::pair(2, 1));
    }
    EXPECT_FALSE(ScoreSystem(CMadeRun({ 10, 11 }, "s."), TotalReturn));
    EXPECT_EQ(ScoreSystem(CMadeRun({ 10, 9.9f }, "b."), ProfitFactor)->score, -1);
}

tag_INDEXINFO WithRanges(std::vector<std::array<float, 3>> ranges)
{
    tag_INDEXINFO formula;
    for (const auto& [minimum, maximum, step] : ranges)
        formula.parameters[formula.parameterCount++] = { "", minimum, maximum, step };
    return formula;
}

TEST(Backtest, CombinationsEndAtTheMaximum)
{
    struct Case
    {
        std::vector<std::array<float, 3>> ranges;
        std::int64_t count;
        const char* last;
    };
    for (const auto& [ranges, count, last] : {
             Case { {}, 1, "" },
             { { { 5, 30, 5 }, { 5, 30, 5 } }, 36, "30,30" },
             { { { 0, 0.5f, 0.1f } }, 6, "0.5" },
             { { { -0.3f, 0, 0.1f } }, 4, "0" },
             { { { 1, 4, 2 }, { 1, 2.7f, 0.5f } }, 8, "3,2.5" },
             { { { 3, 9, 0 }, { 4, 9, -1 } }, 1, "3,4" },
         }) {
        const CCombinations combinations(WithRanges(ranges));
        EXPECT_EQ(combinations.GetCount(), count) << last;
        EXPECT_EQ(FormatTestedValues(combinations.Decode(count - 1)), last);
    }
    EXPECT_EQ(CCombinations(WithRanges({ { 9, 3, 1 } })).GetCount(), 0);
    EXPECT_GT(CCombinations(WithRanges({ 6, { 0, 1e30f, 1e-9f } })).GetCount(), 100'000'000);
}

TEST(Backtest, TheFirstOfTheBestTotalsWinsAndNeverOneWithoutATrade)
{
    const CCombinations combinations(WithRanges({ { 1, 2, 1 }, { 10, 30, 10 } }));
    CCombinationTotals totals;
    EXPECT_FALSE(totals.DecodeBestParams(combinations));
    for (const auto& [combination, score] : { std::pair(2, -0.25), { 4, -0.5 }, { 5, -0.5 }, { 2, -0.5 } })
        totals.Add(combination, score);
    EXPECT_EQ(totals.DecodeBestParams(combinations), (TestedValues { 2, 20 }));
}

CPerfChart ChartOf(int days)
{
    TestTradeRecords records;
    for (int day = 0; day < days; ++day)
        records.push_back({ .year = static_cast<std::uint16_t>(1900 + day), .kind = TestTradeRecord::Sell, .profitPercent = 2 });
    CPerfChart chart;
    chart.SetData(records);
    return chart;
}

TEST(PerfChart, AllSalesAddUpByDateAndKnowTheirPurchases)
{
    TestTradeRecords records = BuildTradeRecords(CMadeRun({ 10, 10, 10, 10, 10, 12 }, "bsbbbs"), 0, 1);
    std::ranges::copy(BuildTradeRecords(CMadeRun({ 10, 9 }, "bs"), 0, 2), std::back_inserter(records));
    CPerfChart chart;
    chart.SetData(records);
    ASSERT_EQ(chart.GetPoints().size(), 3u);
    const CPerfChart::Point& last = chart.GetPoints()[2];
    EXPECT_EQ(
        (std::array { last.open, last.high, last.low, last.close, last.amount }), (std::array<double, 5> { -10, 20, -20, 10, 1080000 }));
    EXPECT_EQ(chart.GetTrade(2), TestTradeRecords(records.begin() + 2, records.begin() + 6));
    EXPECT_EQ(chart.GetTrade(1), TestTradeRecords(records.begin() + 6, records.end()));
}

TEST(PerfChart, KeysNeverLeaveThePoints)
{
    CPerfChart chart = ChartOf(66);
    chart.GoToStart();
    for (const auto& expected : { std::pair(0, 59), { 4, 59 }, { 6, 59 }, { 6, 59 } }) {
        chart.MoveCursor(1, true);
        EXPECT_EQ(std::pair(chart.GetFirst(), chart.GetCursor()), expected);
    }
    for (const int days : { 1, 3, 25, 66 }) {
        chart = ChartOf(days);
        chart.GoToEnd();
        for (int step = 0; step < 20; ++step) {
            step < 10 ? chart.ZoomIn() : chart.ZoomOut();
            ASSERT_LT(chart.GetCursor(), std::ssize(chart.GetVisible()));
            EXPECT_EQ(chart.GetVisible()[chart.GetCursor()].close, days * 2);
        }
        EXPECT_EQ(std::ssize(chart.GetVisible()), days);
    }
}

} // namespace
