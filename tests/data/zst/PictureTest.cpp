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
            EXPECT_GT(chart.m_minuteCount, 100) << picture.name;
            chart.m_cursorShown = scheme == 1;
            chart.DrawCursor({ 500, 200 });
            robot.SavePicture(page, std::string("build/zst-") + picture.name + (scheme ? "-light" : "-dark") + ".png");
        }
    }
    UseColorScheme(BuiltInSchemes[0]);
}
