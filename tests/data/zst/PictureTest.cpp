/*
 * Draws intraday charts on a test page and saves them as PNG files. Its checks cover only the
 * connection and that each chart of the first round holds more than 100 minutes. One unit serves
 * for all pictures but the last, while its style, its instrument and the shared g_charts change
 * between them, so a setting lasts until a later line resets it. The last picture shows five
 * smaller units in its place.
 */
#include "tests/data/zst/ChartFixture.h"

// For the eye: build/zst-*.png
TEST_F(IntradayChart, PicturesInBothSchemes)
{
    ASSERT_TRUE(isConnected);
    CZstUnit& chart = page.AddChart();
    CRobot robot;
    const int future = static_cast<int>(g_stockTable->GetIndexFuturesCodes(1).at(0));
    const struct { const char* name; int index; int pane; } pictures[] = {
        { "share", IndexOf("000001", Shenzhen), PlainPane }, { "index", IndexOf("999999", Shanghai), RatioPane }, { "future", future, PlainPane },
        { "macd", IndexOf("600000", Shanghai), IndicatorPane },
    };
    for (const int scheme : { 0, 1 }) {
        UseColorScheme(BuiltInSchemes[scheme]);
        for (const auto& picture : pictures) {
            chart.Style = picture.pane;
            Show(chart, picture.index);
            EXPECT_GT(chart.m_minutes.m_minuteCount, 100) << picture.name;
            // Set in both rounds because the unit is reused: the pictures of scheme 0 go without
            // the cursor, those of scheme 1 have it.
            chart.m_cursor.isShown = scheme == 1;
            chart.DrawCursor({ 500, 200 });
            robot.SavePicture(page, std::string("build/zst-") + picture.name + (scheme ? "-light" : "-dark") + ".png");
        }
    }
    // Several days with the market's index over the last, and as cells of a page.
    UseColorScheme(BuiltInSchemes[0]);
    // Stays set to the end, so the later pictures are taken with it too.
    g_charts.autoOverlays = OverlayMarketIndex;
    g_charts.today = { true, 4 };
    chart.Style = IndicatorPane;
    Show(chart, IndexOf("000001", Shenzhen));
    robot.SavePicture(page, "build/zst-days.png");
    g_charts.today = {};
    chart.Style = PlainPane;
    Show(chart, IndexOf("000001", Shenzhen));
    robot.SavePicture(page, "build/zst-overlay.png");
    chart.ProcessMsg(WM_KEYDOWN, VK_ESCAPE, 0);
    // The reference chart must not be used after this, as its unit is among those deleted.
    page.DeleteAllUnits();
    page.Invalidate();
    // The places tile 1200 by 800, except for the strip below ZST_SHDP from 550 to 800, which
    // stays empty.
    const struct { int style; CRect place; int index; } cells[] = {
        { ZST_CELL, { 0, 0, 600, 400 }, IndexOf("000001", Shenzhen) }, { ZST_CELL, { 600, 0, 1200, 400 }, IndexOf("999999", Shanghai) },
        { ZST_SIDE, { 0, 400, 400, 800 }, IndexOf("399001", Shenzhen) }, { ZST_SHDP, { 400, 400, 600, 550 }, IndexOf("999999", Shanghai) },
        { ZST_BIG, { 600, 400, 1200, 800 }, future },
    };
    for (const auto& cell : cells)
        Show(page.AddChart(cell.style, cell.place, cell.style == ZST_BIG), cell.index);
    robot.SavePicture(page, "build/zst-cells.png");
}
