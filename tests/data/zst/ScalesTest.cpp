/*
 * Checks how an intraday chart scales its price axis and its lower panes, and what it writes
 * beside them. The tests load an instrument, overwrite its quote, minutes, flow or limits in
 * place, and have the chart scale or paint again through PrepareScales or a message. Most results
 * are read from m_layout, where m_axisHalfRange is the reach the data ask for around m_axisCentre
 * and m_drawHalfRange is that reach widened to fit the grid. Where the layout cannot tell, the
 * tests look for texts or pixels on the page. Changes to g_charts must come before the scaling
 * they are meant to affect.
 */
#include "data/store/blocks/BlockCategories.h"
#include "data/store/table/InstrumentValues.h"
#include "tests/data/zst/ChartFixture.h"

#include <set>

// The axis reaches as far as its kind asks, and no single wild figure stretches it.
TEST_F(IntradayChart, AxisCoversWhatItMust)
{
    ASSERT_TRUE(isConnected);
    CZstUnit& chart = page.AddChart();
    Show(chart, IndexOf("000001", Shenzhen));
    const auto close = static_cast<double>(chart.m_minutes.m_quote.prevClose);
    const auto high = static_cast<double>(chart.m_minutes.m_quote.high), low = static_cast<double>(chart.m_minutes.m_quote.low);
    const double ordinary = chart.m_layout.m_axisHalfRange;
    EXPECT_DOUBLE_EQ(chart.m_layout.m_axisCentre, close);
    // The ordinary axis is centred on yesterday's close, so its half range must reach the farther
    // of high and low.
    EXPECT_GE(ordinary, std::max(std::abs(high - close), std::abs(low - close)) - 1e-6);

    g_charts.intradayAxis = LimitAxis;
    chart.ProcessMsg(WM_UNIT_REPAINTALL, 0, 0);
    // Both limits have to fit, since rounding to a price can put one farther from the close than
    // the other.
    for (const bool up : { true, false })
        EXPECT_LE(std::abs(static_cast<double>(CalcLimitPrice(chart.Code, chart.m_minutes.m_quote.prevClose, up)) - close),
            chart.m_layout.m_axisHalfRange + 1e-6);
    g_charts.intradayAxis = FullAxis;
    chart.ProcessMsg(WM_UNIT_REPAINTALL, 0, 0);
    EXPECT_NEAR(chart.m_layout.m_axisCentre, (high + low) / 2, 0.0051); // at a price
    // Centred between high and low, the axis no longer needs equal room on both sides of the
    // close, so it is narrower.
    EXPECT_LT(chart.m_layout.m_axisHalfRange, ordinary);

    g_charts.intradayAxis = OrdinaryAxis;
    // An average far from the prices is replaced by that of the minute before while repainting, so
    // the axis keeps its range.
    chart.m_minutes.m_today[100].average = 400;
    chart.ProcessMsg(WM_UNIT_REPAINTALL, 0, 0);
    EXPECT_DOUBLE_EQ(chart.m_layout.m_axisHalfRange, ordinary);
    EXPECT_EQ(chart.m_minutes.m_today[100].average, chart.m_minutes.m_today[99].average);

    // A day on which nothing moved still has an axis.
    for (ZstMinuteRecord& minute : chart.m_minutes.m_today)
        minute.price = minute.average = chart.m_minutes.m_quote.prevClose;
    // The quote's high and low count for the range as well as the minutes, so they must be
    // flattened too.
    chart.m_minutes.m_quote.high = chart.m_minutes.m_quote.low = chart.m_minutes.m_quote.prevClose;
    chart.PrepareScales();
    // The least half range is 0.4% of the close but no less than 0.07: a close of 10 would give
    // 0.04 and so gets 0.07, and the percentage takes over above 17.5.
    EXPECT_NEAR(chart.m_layout.m_axisHalfRange, std::max(close * 0.004, 0.07), 1e-6);
}

// It is that of all shares, small ones too, while the index stands still.
TEST_F(IntradayChart, TheAverageOfAQuietIndexStaysFarFromItsPrices)
{
    ASSERT_TRUE(isConnected);
    CZstUnit& chart = page.AddChart(ZST_BIG, { 0, 0, 700, 900 });
    // The market matters here: the same code in Shenzhen is a share, while this one must be an
    // index, which the check for a close above 1000 confirms.
    Show(chart, g_stockTable->GetCodeIndex("000001", Shanghai));
    CZstMinutes& minutes = chart.m_minutes;
    const float close = minutes.m_quote.prevClose, average = close * 0.95f;
    ASSERT_GT(close, 1000);
    minutes.m_quote.high = minutes.m_quote.low = close;
    for (ZstMinuteRecord& minute : minutes.m_today)
        minute.price = close;
    minutes.m_today[100].average = average;
    // An average 5% away from prices that stand still would look like the wild figure of a share.
    // For an index it is genuine and must be left alone.
    minutes.RepairAverages();
    EXPECT_EQ(minutes.m_today[100].average, average);
}

// The axis of a cheap share has more bands than there are prices.
TEST_F(IntradayChart, NoPriceStandsTwiceAtTheAxis)
{
    ASSERT_TRUE(isConnected);
    g_settings.denseAxis = true;
    constexpr double step = 0.01;
    const IndexList shares = GetCategoryCodes(-1, CategoryAShares);
    const auto closeOf = [](int stock) {
        QuoteRecord quote {};
        // A share without a quote or a close gets a huge price, so that it is not taken for the
        // cheapest.
        return g_stockTable->GetQuote(RecordOf(stock), &quote) && quote.prevClose > 0 ? quote.prevClose : 1e9f;
    };
    const int cheapest = *std::ranges::min_element(shares, {}, closeOf);
    for (const int style : { ZST_BIG, ZST_SIDE }) {
        CZstUnit& chart = page.AddChart(style, { 0, 0, 700, 900 });
        Show(chart, cheapest);
        std::vector<double> prices;
        // ZST_BIG is searched for its prices left of the chart, ZST_SIDE right of it.
        const bool isLeft = style == ZST_BIG;
        // Each text's middle is turned back into the price at that height. Eight pixels at either
        // end are left out.
        for (const int y : page.MiddlesOfTexts({ isLeft ? 0 : chart.m_layout.m_chartRight + 2, chart.m_layout.m_priceTop + 8,
                 isLeft ? chart.m_layout.m_chartLeft - 1 : chart.LocalRect.right, chart.m_layout.m_priceBottom - 8 }))
            prices.push_back(chart.m_layout.YToPrice(y));
        std::ranges::sort(prices);
        // Without enough texts the loop below would compare little or nothing and still pass.
        ASSERT_GT(prices.size(), 4u);
        for (size_t i = 1; i < prices.size(); ++i)
            EXPECT_GT(prices[i] - prices[i - 1], 0.9 * step) << style;
    }
}

TEST_F(IntradayChart, EachLineOfACheapSharesAxisStandsAtAPrice)
{
    ASSERT_TRUE(isConnected);
    CZstUnit& chart = page.AddChart();
    Show(chart, IndexOf("000001", Shenzhen));
    // With all minutes at the close, only the quote's high, raised cent by cent from 1 to 59,
    // drives the range.
    for (ZstMinuteRecord& minute : chart.m_minutes.m_today)
        minute.price = minute.average = chart.m_minutes.m_quote.prevClose;
    for (const int axis : { OrdinaryAxis, FullAxis }) {
        g_charts.intradayAxis = axis;
        for (int steps = 1; steps < 60; ++steps) {
            chart.m_minutes.m_quote.low = chart.m_minutes.m_quote.prevClose;
            chart.m_minutes.m_quote.high = chart.m_minutes.m_quote.prevClose + static_cast<float>(steps) * 0.01f;
            chart.PrepareScales();
            const CZstLayout& layout = chart.m_layout;
            // The height of one band in cents, which must be whole for each line to stand at a
            // price. A half range of 0.12 over 4 lines gives 3 cents, whereas 0.13 would give
            // 3.25.
            const double inBand = layout.m_drawHalfRange * 100 / layout.m_gridPriceLines;
            EXPECT_NEAR(inBand, std::round(inBand), 1e-6) << steps;
            EXPECT_GE(layout.m_drawHalfRange, layout.m_axisHalfRange - 1e-4) << steps;
            // Widening to whole cents may add a fifth at most, so that the curve still fills the
            // chart; very narrow ranges may reach 0.011 instead.
            EXPECT_LE(layout.m_drawHalfRange, std::max(layout.m_axisHalfRange * 1.2, 0.011)) << steps;
        }
    }
}

// Offline, and for a young share, minutes of earlier days are missing.
TEST_F(IntradayChart, ADayWithoutMinutesBendsNoIndicator)
{
    ASSERT_TRUE(isConnected);
    g_charts.today = { true, 2 };
    g_charts.mainIndicator = "MA";
    g_charts.hasMainIndicator = true;
    CZstUnit& chart = page.AddChart();
    Show(chart, IndexOf("000001", Shenzhen));
    // The earlier days arrive after the chart is shown, so the test waits until both have their
    // first minute before taking the range to compare with.
    ASSERT_TRUE(session->RunUntil([&] { return chart.m_minutes.GetRecord({ 0, 0 }) && chart.m_minutes.GetRecord({ 1, 0 }); }, 20000));
    const double ordinary = chart.m_layout.m_axisHalfRange;
    for (const size_t missing : { 0, 1 }) {
        // The day is copied, blanked and put back, so each round lacks just one day. Blank minutes
        // have a price of 0, which would drag the moving average down and stretch the axis if it
        // were counted.
        const ZstDay minutes = *chart.m_minutes.m_days[missing].minutes;
        chart.m_minutes.m_days[missing].minutes->fill({});
        chart.ProcessMsg(WM_UNIT_INDEXRELOAD, 0, 0);
        EXPECT_LE(chart.m_layout.m_axisHalfRange, ordinary + 1e-6) << missing;
        *chart.m_minutes.m_days[missing].minutes = minutes;
    }
}

TEST_F(IntradayChart, HalfTheDayFillsTheChart)
{
    ASSERT_TRUE(isConnected);
    CZstUnit& chart = page.AddChart();
    Show(chart, IndexOf("000001", Shenzhen));
    chart.ProcessMsg(WM_KEYDOWN, VK_TAB, 0);
    EXPECT_EQ(chart.m_layout.m_minutesPerDay, 120);
    // The left edge now holds minute 120, the first of the afternoon.
    EXPECT_EQ(chart.m_layout.XToPlace(chart.m_layout.m_chartLeft + 1).record, 120);
    EXPECT_EQ(chart.m_layout.RecordToX(119), chart.m_layout.RecordToX(120)); // the morning lies beyond the edge
    chart.ProcessMsg(WM_KEYDOWN, VK_HOME, 0);
    EXPECT_EQ(chart.m_layout.XToPlace(chart.m_cursor.at.x).record, 120);
    chart.ProcessMsg(WM_KEYDOWN, VK_TAB, 0);
    EXPECT_EQ(chart.m_layout.m_minutesPerDay, 240);

    g_charts.today = { true, 2 };
    Show(chart, IndexOf("000001", Shenzhen));
    chart.ProcessMsg(WM_KEYDOWN, VK_TAB, 0); // days are shown whole
    // Two earlier days and today make 3 * 240 slots; halves would give 360.
    EXPECT_EQ(chart.m_layout.m_slotCount, 720);
}

// In its first seconds an auction may match no orders, and so have no price yet.
TEST_F(IntradayChart, AnAuctionWithoutAPriceDoesNotFlattenTheDay)
{
    ASSERT_TRUE(isConnected);
    CZstUnit& chart = page.AddChart();
    Show(chart, IndexOf("000001", Shenzhen));
    const double ordinary = chart.m_layout.m_drawHalfRange;
    chart.Style = AuctionPane;
    // Minute 555 is 9:15. Taken as a real price, its 0 would stretch the axis down to zero and
    // press the day into a flat line.
    chart.m_minutes.m_auction = { { .minute = 555, .price = 0 }, { .minute = 556, .price = chart.m_minutes.m_quote.prevClose } };
    chart.PrepareScales();
    EXPECT_DOUBLE_EQ(chart.m_layout.m_drawHalfRange, ordinary);
}

TEST_F(IntradayChart, TheAuctionsOrdersDoNotFlattenThePaneOfNetOrders)
{
    ASSERT_TRUE(isConnected);
    CZstUnit& chart = page.AddChart();
    Show(chart, IndexOf("000001", Shenzhen));
    chart.Style = NetOrdersPane;
    // Paints the pane with the given amount in the first record, the auction's, and returns the
    // colours of one column of pixels just before record 2. Equal columns mean that the later
    // records were drawn to the same scale.
    const auto pane = [&](float auction) {
        chart.m_minutes.m_flow.assign(3, { .buyAdded = 100, .sellAdded = 80 });
        chart.m_minutes.m_flow[0].buyAdded = auction;
        chart.ProcessMsg(WM_UNIT_REPAINTALL, 0, 0);
        // Declared before dc so that dc is destroyed first, as a bitmap should not be deleted
        // while it is selected into a device context.
        CBitmap picture;
        CRobot().TakePicture(page, &picture);
        CDC dc;
        dc.CreateCompatibleDC(nullptr);
        dc.SelectObject(&picture);
        std::vector<COLORREF> column;
        for (int y = chart.m_layout.m_lowerTop; y < chart.m_layout.m_chartBottom; ++y)
            column.push_back(dc.GetPixel(chart.m_layout.RecordToX(2) - 1, y));
        return column;
    };
    const std::vector<COLORREF> drawn = pane(100);
    EXPECT_EQ(pane(900000), drawn);
    // Two empty panes would also be equal, so the column must show something drawn.
    EXPECT_GT(std::set(drawn.begin(), drawn.end()).size(), 2u) << "more than ground and grid";
}

TEST_F(IntradayChart, AFundsValueBeginsAtYesterdaysNotAtItsPrice)
{
    ASSERT_TRUE(isConnected);
    CZstUnit& chart = page.AddChart();
    Show(chart, IndexOf("000001", Shenzhen));
    chart.IsCheapListedFund = true; // whose minutes come without a value
    QuoteRecord quote = chart.m_minutes.m_quote;
    // Reference prices are in hundredths, so 987 stands for a value of 9.87. It has to be in the
    // table before the reload, which works out the first minute from it.
    quote.referencePrice = 987;
    g_stockTable->SetQuote(Shenzhen, chart.Code->index, &quote);
    chart.ProcessMsg(WM_UNIT_RELOAD, 0, 0);
    Settle(chart);
    EXPECT_FLOAT_EQ(float { chart.m_minutes.m_today[0].iopv }, 9.87f);
}

// Without its last digits the lowest value would look smaller than the one above it.
TEST_F(IntradayChart, TheLowerPanesAxisCutsNoNumber)
{
    ASSERT_TRUE(isConnected);
    CZstUnit& chart = page.AddChart();
    Show(chart, IndexOf("999999", Shanghai));
    // The text looked for stands three quarters of the way down: from 0 to -1359e6 that is
    // -1019.25e6, or -10.19亿, as 亿 is 1e8. The value at the cursor, near the lower end, is given
    // only by its first characters, since the rest depends on the pixel height.
    const struct { int pane; double max, min; const char *shown, *atCursor; } cases[] = {
        { IndicatorPane, 0, -1359e6, "-10.19亿", "-13.5" }, { IndicatorPane, 1e9, -3e9, "-20.00亿", "-29." },
        { IndicatorPane, 131000, 129000, "129500.0", "12901" }, { IndicatorPane, 12072, 12070, "12070.50", "12070.0" },
        { DrivePane, 0, -1600e8, "-1200亿", "-15" },
    };
    for (const auto& [pane, max, min, shown, atCursor] : cases) {
        chart.Style = pane;
        // Both pairs of limits are set, so that the same lines serve either kind of pane.
        chart.m_layout.m_paneIndicatorMax = chart.m_layout.m_flowMax = max;
        chart.m_layout.m_paneIndicatorMin = chart.m_layout.m_flowMin = min;
        // Only a paint is asked for: WM_UNIT_REPAINTALL works the scales out anew and would
        // replace the limits just set.
        chart.ProcessMsg(WM_PAINT, 0, 0);
        const CRect strip(chart.m_layout.m_chartRight + 1, chart.m_layout.m_lowerTop, chart.LocalRect.right, chart.m_layout.m_chartBottom);
        EXPECT_TRUE(page.Shows(shown, strip, SmallFont, g_scheme[pane == DrivePane ? SchemeFall : SchemeAxisText])) << shown;
        // One pixel above the bottom, so the value read is close to the minimum.
        chart.DrawCursor({ 500, chart.m_layout.m_chartBottom - 1 });
        const auto isRead = [&](int font) { return page.Shows(atCursor, strip, font, GetTheme().chosenText, GetTheme().chosen); };
        // Either font will do, as long as the number stands there uncut.
        EXPECT_TRUE(isRead(SmallFont) || isRead(ChartFont)) << atCursor;
    }

    g_charts.paneIndicator = "OBV"; // counts lots
    CZstUnit& lots = page.AddChart(IndicatorPane);
    Show(lots, IndexOf("600000", Shanghai));
    // Lots are whole numbers, so in a range of only 1.5 a value such as 27031.125, a quarter of
    // the way down, is expected as 27031.
    lots.m_layout.m_paneIndicatorMax = 27031.5;
    lots.m_layout.m_paneIndicatorMin = 27030;
    lots.ProcessMsg(WM_PAINT, 0, 0);
    const CRect strip(lots.m_layout.m_chartRight + 1, lots.m_layout.m_lowerTop, lots.LocalRect.right, lots.m_layout.m_chartBottom);
    EXPECT_TRUE(page.Shows("27031", strip, ChartFont, g_scheme[SchemeAxisText]));
}
