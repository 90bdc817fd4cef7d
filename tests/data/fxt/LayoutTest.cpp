#include "data/fxt/FxtLayout.h"
#include "data/fxt/KlineBars.h"
#include "data/store/history/PeriodBars.h"
#include "data/store/table/Instruments.h"

namespace
{

DayRecord Bar(int date, float open, float high, float low, float close, unsigned volume = 100)
{
    DayRecord bar {};
    bar.date = date;
    bar.open = open;
    bar.high = high;
    bar.low = low;
    bar.close = close;
    bar.volume = volume;
    return bar;
}

// A chart without a window: so many bars in a plot so many pixels wide.
struct Chart : CFxtLayout
{
    Chart(int bars, int wanted, int width, float price = 10) : CFxtLayout(std::make_shared<FxtSeries>())
    {
        for (int i = 0; i < bars; ++i)
            m_main->bars.push_back(Bar(20200101 + i, price, price, price, price));
        m_lastBar = bars - 1;
        m_barsWanted = wanted;
        m_axisWidth = 0;
        m_rcDraw = { 0, 0, width, 416 };
        m_paneCount = 1;
        m_panes[0].series = { m_main };
        LayoutPanes(16, false, 0);
        LayoutBars();
    }
};

} // namespace

TEST(KlineLayout, BarsFillTheWidth)
{
    struct Case
    {
        int bars, wanted, width, shown, first, last;
        double body, gap;
    };
    for (const Case& one : { Case { 100, 60, 600, 57, 43, 99, 7.5, 2.5 }, { 10, 60, 600, 10, 0, 9, 7.5, 2.5 },
             { 5, 8, 600, 5, 0, 4, 36, 12 }, { 200, 100, 200, 97, 103, 199, 1, 1 }, { 500, 400, 200, 397, 103, 499, 0.5, 0 },
             { 0, 60, 600, 0, 0, 0, 7.5, 2.5 }, { 1, 60, 600, 1, 0, 0, 7.5, 2.5 } }) {
        const Chart chart(one.bars, one.wanted, one.width);
        const std::string what = std::to_string(one.bars) + " bars, " + std::to_string(one.wanted) + " wanted";
        EXPECT_EQ(chart.m_barsShown, one.shown) << what;
        EXPECT_EQ(chart.m_firstBar, one.first) << what;
        EXPECT_EQ(chart.m_lastBar, one.last) << what;
        EXPECT_DOUBLE_EQ(chart.m_barBody, one.body) << what;
        EXPECT_DOUBLE_EQ(chart.m_barGap, one.gap) << what;
    }
    EXPECT_EQ(Chart(100, 60, 600).m_middles[0], 3);
}

TEST(KlineLayout, ScrollingStopsAtBothEnds)
{
    Chart chart(100, 60, 600);
    EXPECT_EQ(chart.ScrollBars(1), 0);
    EXPECT_EQ(chart.ScrollBars(-10), 1);
    EXPECT_EQ(chart.m_firstBar, 33);
    EXPECT_EQ(chart.m_barsShown, 60); // no room is left free there
    chart.ScrollBars(-1000);
    EXPECT_EQ(chart.m_firstBar, 0);
    EXPECT_EQ(chart.ScrollBars(-1), 0);
    chart.ScrollBars(1000);
    EXPECT_EQ(chart.m_lastBar, 99);
    EXPECT_EQ(chart.m_barsShown, 57);
    EXPECT_EQ(chart.m_firstBar, 43);
}

TEST(KlineLayout, TheBarUnderTheMouseStaysThereWhileZooming)
{
    Chart chart(1000, 200, 1000);
    chart.ScrollBars(-400);
    const int bar = chart.XToBar(300);
    for (const int wanted : { 150, 60, 20, 90, 400 }) {
        chart.ZoomAt(chart.XToVisibleBar(300), wanted);
        EXPECT_NEAR(chart.XOfBar(bar), 300, chart.BarStep()) << wanted;
    }
}

TEST(KlineLayout, EveryPlaceBelongsToTheNearestBar)
{
    for (const int wanted : { 20, 60, 300, 900 }) {
        const Chart chart(1000, wanted, 900);
        for (int i = 0; i < chart.m_barsShown; i += 7) {
            const int found = chart.XToVisibleBar(chart.m_middles[static_cast<size_t>(i)]);
            EXPECT_LE(std::abs(found - i), 1) << wanted;
            EXPECT_EQ(chart.XToBar(chart.m_middles[static_cast<size_t>(i)]), chart.m_firstBar + found);
        }
    }
}

TEST(KlineLayout, FlatPricesGetARangeAroundThem)
{
    struct Case
    {
        float price;
        double top, bottom;
    };
    for (const Case& one : { Case { 10, 10.01, 9.995 }, { 0, 0.0001, 0 } }) {
        const Chart chart(30, 60, 600, one.price);
        EXPECT_NEAR(chart.m_panes[0].displayTop, one.top, 0.002) << one.price;
        EXPECT_GT(chart.m_panes[0].displayTop, chart.m_panes[0].displayBottom);
        const int y = chart.ValueToY(0, static_cast<double>(one.price), 0);
        EXPECT_TRUE(y >= chart.m_panes[0].rcPlot.top && y <= chart.m_panes[0].rcPlot.bottom) << one.price;
    }
}

TEST(KlineLayout, ValuesAndPixelsMatchInEveryScale)
{
    Chart chart(3, 10, 600);
    chart.m_main->bars = { Bar(20200101, 10, 12, 9, 11), Bar(20200102, 11, 20, 11, 18), Bar(20200103, 18, 19, 8, 9) };
    for (const bool isFlipped : { false, true }) {
        for (int mode = OrdinaryScale; mode <= GoldenScale; ++mode) {
            chart.m_isFlipped = isFlipped;
            chart.m_axisMode = mode;
            chart.LayoutBars();
            const CRect& plot = chart.m_panes[0].rcPlot;
            for (const double value : { 8.0, 10.0, 13.7, 20.0 }) {
                const int y = chart.ValueToY(0, value, 0);
                EXPECT_TRUE(y >= plot.top - 1 && y <= plot.bottom + 1) << mode << " " << value;
                EXPECT_NEAR(chart.YToValue(0, y), value, 0.06) << mode << " " << value;
            }
            EXPECT_EQ(chart.ValueToY(0, 20, 0) < chart.ValueToY(0, 8, 0), !isFlipped) << mode;
        }
    }
}

TEST(KlineLayout, NoTitleCoversTheHighestBars)
{
    Chart chart(50, 50, 600);
    for (const int title : { 16, 25 }) { // as fonts of 15 and 18 pixels have it
        for (const bool hasQuoteLine : { false, true }) {
            chart.LayoutPanes(title, hasQuoteLine, 0);
            EXPECT_GT(chart.m_panes[0].rcPlot.top - 3, title * (hasQuoteLine ? 2 : 1)); // the arrow at the highest one is 5 pixels high
        }
    }
}

TEST(KlineLayout, OverlaidInstrumentsDontFlattenTheBars)
{
    Chart chart(50, 60, 600);
    const double top = chart.m_panes[0].displayTop;
    auto other = std::make_shared<FxtSeries>();
    other->name = "OVERLAPK";
    for (int i = 0; i < 50; ++i)
        other->bars.push_back(i == 7 ? MakeGapBar() : Bar(20200101 + i, 3000, 3100, 2900, 3050));
    chart.m_panes[0].series.push_back(other);
    chart.LayoutBars();
    EXPECT_DOUBLE_EQ(chart.m_panes[0].displayTop, top);
    const int y = chart.ValueToY(0, 3000, 1);
    EXPECT_TRUE(y > chart.m_panes[0].rcPlot.top && y < chart.m_panes[0].rcPlot.bottom);

    chart.m_axisMode = PercentScale; // there both are compared
    chart.LayoutBars();
    EXPECT_EQ(chart.ValueToY(0, 3000, 1), chart.ValueToY(0, 10, 0));
}

TEST(KlineLayout, PricesOfAnIndicatorStandBesideThoseOfTheBars)
{
    Chart chart(50, 60, 600);
    tag_INDEXINFO bands;
    bands.flags = WithBars; // made for a pane of its own, chosen for the bars by a template
    auto indicator = std::make_shared<FxtSeries>();
    indicator->kind = IndicatorFormula;
    indicator->info = &bands;
    indicator->lines.assign(1, std::vector<float>(50 * 6 + 1, NoValue));
    std::fill_n(indicator->lines[0].begin(), 50, 20.0f);
    chart.m_panes[0].series.push_back(indicator);
    for (const int scale : { OrdinaryScale, PercentScale }) {
        chart.m_axisMode = scale;
        chart.LayoutBars();
        EXPECT_EQ(chart.ValueToY(0, 10, 1), chart.ValueToY(0, 10, 0));
        EXPECT_GE(chart.ValueToY(0, 20, 1), chart.m_panes[0].rcPlot.top);
    }
}

TEST(KlineLayout, AnIndicatorWithoutPricesHasItsOwnScaleOverTheBars)
{
    Chart chart(50, 60, 600, 3000);
    tag_INDEXINFO oscillator;
    auto indicator = std::make_shared<FxtSeries>();
    indicator->kind = IndicatorFormula;
    indicator->info = &oscillator;
    indicator->lines.assign(1, std::vector<float>(50 * 6 + 1, NoValue));
    for (int i = 0; i < 50; ++i)
        indicator->lines[0][static_cast<size_t>(i)] = static_cast<float>(i) / 100;
    chart.m_panes[0].series.push_back(indicator);
    const CRect& plot = chart.m_panes[0].rcPlot;
    for (const int scale : { OrdinaryScale, PercentScale, LogarithmScale }) {
        chart.m_axisMode = scale;
        chart.LayoutBars();
        EXPECT_EQ(chart.ValueToY(0, 0, 1), plot.bottom) << scale;
        EXPECT_NEAR(chart.ValueToY(0, 0.49, 1), plot.top, 1) << scale;
    }
}

TEST(KlineLayout, AxisStepsAreRoundAndFarEnoughApart)
{
    struct Case
    {
        float low, high;
        int divisor;
    };
    for (const Case& one : { Case { 3.12f, 3.47f, 0 }, { 0.44f, 0.61f, 0 }, { 2900, 3100, 0 }, { 1.2e6f, 1.45e6f, 100 },
             { 2e10f, 3e10f, 1000000 }, { 3e9f, 3.1e9f, 100000 } }) {
        Chart chart(2, 10, 600);
        for (DayRecord& bar : chart.m_main->bars) {
            bar.high = one.high;
            bar.low = one.low;
        }
        chart.LayoutBars();
        const FxtPane& pane = chart.m_panes[0];
        ASSERT_TRUE(pane.scaleValid) << one.low;
        EXPECT_EQ(pane.scaleDivisor, one.divisor) << one.low;
        EXPECT_GE(pane.gridStep * pane.scale, 29.9) << one.low;
        EXPECT_GE(pane.gridRange / pane.gridStep, 2) << one.low;
        EXPECT_GE(pane.gridFirst, pane.bottom - 1e-6) << one.low;
    }
}

TEST(KlineLayout, DatesAreFoundInEveryPeriod)
{
    Chart chart(5, 10, 600);
    EXPECT_EQ(chart.FindBarByDate(20200103), 2);
    EXPECT_EQ(chart.FindBarByDate(20211231), 4);
    EXPECT_EQ(chart.FindBarByDate(20191231), -1);
    chart.m_main->period = Period5Minutes;
    for (int i = 0; i < 5; ++i) {
        DayRecord& bar = chart.m_main->bars[static_cast<size_t>(i)];
        bar.dateWord = static_cast<std::uint16_t>(16 << 11 | 1225);
        bar.minute = static_cast<std::uint16_t>(575 + 5 * i);
    }
    DayRecord wanted {};
    wanted.dateWord = 10 << 11 | 1225; // the year doesn't count
    wanted.minute = 585;
    EXPECT_EQ(chart.FindBarByDate(wanted.date), 2);
}

TEST(KlineBars, GoOnWhileTheCloseGoesOneWay)
{
    std::vector<DayRecord> bars;
    for (const float close : { 10.0f, 11.0f, 12.0f, 11.0f, 11.0f, 10.0f, 12.0f })
        bars.push_back(Bar(20200101 + static_cast<int>(bars.size()), close, close + 1, close - 1, close));
    const std::vector<DayRecord> made = MakeRiseFallBars(bars, nullptr);
    ASSERT_EQ(made.size(), 3u);
    EXPECT_EQ(made[0].close, 12);
    EXPECT_EQ(made[0].open, 10);
    EXPECT_EQ(made[0].volume, 300u);
    EXPECT_EQ(made[1].close, 10);
    EXPECT_EQ(made[1].high, 12);
    EXPECT_EQ(made[2].date, 20200107);
    EXPECT_TRUE(MakeRiseFallBars({}, nullptr).empty());

    for (DayRecord& bar : bars)
        bar.volume = 3'000'000'000; // together more than fits the field
    EXPECT_EQ(GetScaledCount(MakeRiseFallBars(bars, nullptr)[0]), 9e9);
}

TEST(KlineBars, OfOthersStandBelowTheChartsOwn)
{
    const DayRecord chart[] = { Bar(20200106, 1, 1, 1, 1), Bar(20200107, 1, 1, 1, 1), Bar(20200109, 1, 1, 1, 1) };
    const DayRecord others[] = { Bar(20200105, 5, 5, 5, 5), Bar(20200106, 6, 6, 6, 6), Bar(20200108, 8, 8, 8, 8), Bar(20200109, 9, 9, 9, 9),
        Bar(20200110, 10, 10, 10, 10) };
    struct Case
    {
        int period;
        std::vector<float> expected;
    }; // 0: a gap
    for (const Case& one : { Case { PeriodDay, { 6, 0, 9 } }, { PeriodDays, { 8, 9, 10 } }, { Period5Minutes, { 0, 0, 0 } } }) {
        std::vector<DayRecord> aligned;
        AlignBars(chart, others, one.period, aligned);
        ASSERT_EQ(aligned.size(), 3u);
        for (size_t i = 0; i < 3; ++i)
            EXPECT_EQ(IsGapBar(aligned[i]) ? 0 : aligned[i].close, one.expected[i]) << one.period << " " << i;
    }
}
