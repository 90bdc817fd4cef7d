/*
 * Checks a chart control and its axes by what they show: tick labels, pixels read back from the
 * window, and ranges after drags and wheel turns. The fixture keeps one chart in a host window;
 * Add fills a series, refreshes the chart and lets the robot rest, so a test can look at the
 * result straight away. Places are found through PointOf, so the checks follow the chart's own
 * layout.
 */
#include "modules/qzvctrl/ChartCtrl.h"
#include "tests/modules/qzvctrl/Host.h"

namespace
{

constexpr COLORREF Red = RGB(220, 0, 0);
constexpr COLORREF White = RGB(255, 255, 255);

Texts TickTexts(const CChartAxis& axis, int most)
{
    Texts texts;
    for (const ChartTick& tick : axis.MakeTicks(most))
        texts.push_back(tick.text);
    return texts;
}

class Chart : public testing::Test
{
protected:
    Chart()
    {
        chart.Create(&host, { 0, 0, 500, 300 }, 1);
        chart.SetBackColor(White);
        across.SetPointLabels({ "Q1", "Q2", "Q3", "Q4" });
    }

    CChartSerie& Add(CChartSerie::Kind kind, std::initializer_list<CChartSerie::Point> points, bool onRight = false)
    {
        CChartSerie& serie = *chart.CreateSerie(kind, false, onRight);
        serie.SetColor(Red);
        for (const auto [x, y] : points)
            serie.AddPoint(x, y);
        chart.RefreshCtrl();
        robot.Rest();
        return serie;
    }

    CRobot robot;
    CHost host;
    CChartCtrl chart;
    // Bound before the constructor's body creates the window, by a call on chart, so it has to
    // stay declared after chart.
    CChartAxis& across = *chart.GetAxis(CChartCtrl::BottomAxis);
};

}

TEST(ChartAxis, TicksAreRoundReadableAndNeverTooMany)
{
    struct Case
    {
        double low, high, step;
        Texts ticks;
    };
    // A step of 0 asks for an automatic one. The 5 passed below still allows five steps and so six
    // labels: 0 to 1000 by 0.001 is widened to steps of 200. Limits in the wrong order, 4 and 1,
    // count as 1 to 4.
    const Case cases[] = {
        { -0.25, 0.25, 0, { "-0.2", "-0.1", "0", "0.1", "0.2" } },
        { 0, 3e8, 0, { "0", "100000000", "200000000", "300000000" } },
        { 10, 11, 0.25, { "10.00", "10.25", "10.50", "10.75", "11.00" } },
        { 0, 1000, 0.001, { "0", "200", "400", "600", "800", "1000" } },
        { 4, 1, 0, { "1", "2", "3", "4" } },
    };
    for (const Case& one : cases) {
        CChartAxis axis;
        axis.SetMinMax(one.low, one.high);
        axis.SetTickIncrement(one.step == 0, one.step);
        EXPECT_EQ(TickTexts(axis, 5), one.ticks);
    }
}

TEST_F(Chart, EveryKindOfSeriesShowsAtItsOwnPlaceAndLeavesAGapEmpty)
{
    for (const auto kind : { CChartSerie::FixedLine, CChartSerie::Line, CChartSerie::Bar, CChartSerie::Points, CChartSerie::Surface }) {
        chart.RemoveAllSeries();
        const CChartSerie& serie = Add(kind, { { 3, 40 }, { 0, -10 }, { 1, 20 } });
        EXPECT_NE(PixelOf(chart, chart.PointOf(serie, 1, 20)), White) << kind;
        // Period 2 has no point. A line from (1, 20) to (3, 40) would pass it at 30, so at 40 the
        // ground must show for each kind.
        EXPECT_EQ(PixelOf(chart, chart.PointOf(serie, 2, 40)), White) << kind;
        EXPECT_LT(chart.PointOf(serie, 3, 40).y, chart.PointOf(serie, 1, 20).y);
    }
}

TEST_F(Chart, EachVerticalAxisFitsItsOwnPointsInView)
{
    Add(CChartSerie::Line, { { 0, 1e6 }, { 2, 10 }, { 3, 20 } });
    // NAN is no value to fit, which leaves 0.5 alone; the axis must still get a range with some
    // width around it.
    Add(CChartSerie::Line, { { 2, 0.5 }, { 3, NAN } }, true);
    across.SetMinMax(2, 4);
    // Limits of 0 and 0 leave the axis automatic. It then fits 10 and 20, as the 1e6 lies at
    // period 0, outside the view.
    chart.GetAxis(CChartCtrl::LeftAxis)->SetMinMax(0, 0); // two empty fields
    chart.RefreshCtrl();

    const ChartRange left = chart.GetAxis(CChartCtrl::LeftAxis)->GetRange();
    const ChartRange right = chart.GetAxis(CChartCtrl::RightAxis)->GetRange();
    EXPECT_TRUE(left.low < 10 && left.low > 5 && left.high > 20 && left.high < 25);
    EXPECT_TRUE(right.low < 0.5 && right.high > 0.5 && right.high < 5);
}

TEST_F(Chart, DragAndWheelStayWithinThePeriodsAndCanBeSwitchedOff)
{
    // The upper end is exclusive: 2 to 4 shows the labels with indexes 2 and 3, Q3 and Q4.
    across.SetMinMax(2, 4);
    Add(CChartSerie::Line, { { 0, 1 }, { 3, 2 } });
    chart.SetPanEnabled(false);
    chart.SetZoomEnabled(false);
    robot.Drag(chart, { 100, 100 }, { 490, 100 });
    robot.Wheel(chart, { 250, 100 }, -3);
    EXPECT_EQ(TickTexts(across, 10), (Texts { "Q3", "Q4" }));

    chart.SetPanEnabled(true);
    // Two drags of 390 pixels in a chart 500 wide ask for more than the two periods that lie
    // before the view. It stops at the first and stays two periods wide.
    for (int times = 0; times < 2; ++times)
        robot.Drag(chart, { 100, 100 }, { 490, 100 });
    EXPECT_EQ(TickTexts(across, 10), (Texts { "Q1", "Q2" }));

    chart.SetZoomEnabled(true);
    robot.Wheel(chart, { 250, 100 }, -20);
    EXPECT_EQ(across.GetRange(), (ChartRange { 0, 4 }));
}

TEST_F(Chart, ASeriesInTheColourOfTheGroundStillShows)
{
    chart.SetBackColor(Red);
    const CChartSerie& serie = Add(CChartSerie::Bar, { { 1, 10 } });
    EXPECT_NE(PixelOf(chart, chart.PointOf(serie, 1, 5)), Red);
}
