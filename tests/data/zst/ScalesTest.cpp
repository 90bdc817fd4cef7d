#include "data/store/table/InstrumentValues.h"
#include "tests/data/zst/ChartFixture.h"

// The axis reaches as far as its kind asks, and no single wild figure stretches it.
TEST_F(IntradayChart, AxisCoversWhatItMust)
{
    ASSERT_TRUE(isConnected);
    CZstUnit& chart = page.AddChart();
    Show(chart, IndexOf("000001", Shenzhen));
    const auto close = static_cast<double>(chart.m_quote.prevClose);
    const auto high = static_cast<double>(chart.m_quote.high), low = static_cast<double>(chart.m_quote.low);
    const double ordinary = chart.m_axisHalfRange;
    EXPECT_DOUBLE_EQ(chart.m_axisCentre, close);
    EXPECT_GE(ordinary, std::max(std::abs(high - close), std::abs(low - close)) - 1e-6);

    g_charts.intradayAxis = LimitAxis;
    chart.ProcessMsg(WM_UNIT_REPAINTALL, 0, 0);
    for (const bool up : { true, false })
        EXPECT_LE(
            std::abs(static_cast<double>(CalcLimitPrice(chart.Code, chart.m_quote.prevClose, up)) - close), chart.m_axisHalfRange + 1e-6);
    g_charts.intradayAxis = FullAxis;
    chart.ProcessMsg(WM_UNIT_REPAINTALL, 0, 0);
    EXPECT_NEAR(chart.m_axisCentre, (high + low) / 2, 1e-4);
    EXPECT_LT(chart.m_axisHalfRange, ordinary);

    g_charts.intradayAxis = OrdinaryAxis;
    chart.m_today[100].average = 400;
    chart.ProcessMsg(WM_UNIT_REPAINTALL, 0, 0);
    EXPECT_DOUBLE_EQ(chart.m_axisHalfRange, ordinary);
    EXPECT_EQ(chart.m_today[100].average, chart.m_today[99].average);

    // A day on which nothing moved still has an axis.
    for (ZstMinuteRecord& minute : chart.m_today)
        minute.price = minute.average = chart.m_quote.prevClose;
    chart.m_quote.high = chart.m_quote.low = chart.m_quote.prevClose;
    chart.PrepareScales();
    EXPECT_NEAR(chart.m_axisHalfRange, std::max(close * 0.004, 0.07), 1e-6);
}

TEST_F(IntradayChart, HalfTheDayFillsTheChart)
{
    ASSERT_TRUE(isConnected);
    CZstUnit& chart = page.AddChart();
    Show(chart, IndexOf("000001", Shenzhen));
    chart.ProcessMsg(WM_KEYDOWN, VK_TAB, 0);
    EXPECT_EQ(chart.m_minutesPerDay, 120);
    EXPECT_EQ(chart.XToPlace(chart.m_chartLeft + 1).record, 120);
    EXPECT_EQ(chart.RecordToX(119), chart.RecordToX(120)); // the morning lies beyond the edge
    chart.ProcessMsg(WM_KEYDOWN, VK_HOME, 0);
    EXPECT_EQ(chart.XToPlace(chart.m_cursor.x).record, 120);
    chart.ProcessMsg(WM_KEYDOWN, VK_TAB, 0);
    EXPECT_EQ(chart.m_minutesPerDay, 240);

    g_charts.today = { true, 2 };
    Show(chart, IndexOf("000001", Shenzhen));
    chart.ProcessMsg(WM_KEYDOWN, VK_TAB, 0); // days are shown whole
    EXPECT_EQ(chart.m_slotCount, 720);
}
