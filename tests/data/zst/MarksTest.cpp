#include "data/pages/PageServices.h"
#include "data/quote/MainConfig.h"
#include "data/store/ShellServices.h"
#include "tests/TemporaryFolder.h"
#include "tests/data/zst/ChartFixture.h"

namespace
{

int CountInRow(CChartPage& page, const CRect& row, COLORREF color)
{
    CBitmap picture;
    CRobot().TakePicture(page, &picture);
    CDC dc;
    dc.CreateCompatibleDC(nullptr);
    dc.SelectObject(&picture);
    int count = 0;
    for (int x = row.left; x < row.right; ++x)
        count += dc.GetPixel(x, row.top) == color;
    return count;
}

} // namespace

TEST_F(IntradayChart, AlarmPricesAreDrawnWhereTheAxisReaches)
{
    ASSERT_TRUE(isConnected);
    CZstUnit& chart = page.AddChart();
    Show(chart, IndexOf("000001", Shenzhen));
    const COLORREF color = RGB(192, 0, 192);
    for (const double part : { 0.55, 1.4 }) {
        const double price = chart.m_axisCentre + part * chart.m_axisHalfRange;
        g_charts.findPriceAlarm = [&](const CodeRecord* code) {
            return ChartStates::PriceAlarm { code == chart.Code ? static_cast<float>(price) : 0, 0 };
        };
        chart.ProcessMsg(WM_UNIT_REPAINTALL, 0, 0);
        const int y = std::max(chart.PriceToY(price), chart.m_priceTop);
        EXPECT_EQ(CountInRow(page, { chart.m_chartLeft, y, chart.m_chartRight, y + 1 }, color) > 100, part < 1) << part;
    }
}

TEST_F(IntradayChart, WebPagesOpenFromButtonsBesideTheVolumes)
{
    ASSERT_TRUE(isConnected);
    std::string opened;
    g_shell.openLink = [&](std::string_view address, int) { opened = address; };
    g_mainConfig.webPages = { { "资金", "http://one/" }, { "一个很长很长的名称", "http://two/" } };
    CZstUnit& chart = page.AddChart();
    Show(chart, IndexOf("000001", Shenzhen));
    chart.ProcessMsg(WM_LBUTTONDOWN, 0, MAKELPARAM(20, chart.m_chartBottom - 10));
    EXPECT_EQ(opened, "http://one/");
    chart.ProcessMsg(WM_LBUTTONDOWN, 0, MAKELPARAM(20, chart.m_chartBottom - 32));
    EXPECT_EQ(opened, "http://two/");
    opened.clear();
    chart.ProcessMsg(WM_LBUTTONDOWN, 0, MAKELPARAM(20, chart.m_chartBottom - 54));
    EXPECT_EQ(opened, "");
    g_shell.openLink = {};
    g_mainConfig.webPages.clear();
}

TEST_F(IntradayChart, DaysAndIndicatorsAreKeptOverARun)
{
    g_charts.today = { true, 4 };
    g_charts.paneIndicator = "KDJ";
    g_charts.spread = { true, 30, 20, true };
    ASSERT_TRUE(WriteUserSettings());
    g_charts = {};
    ReadUserSettings();
    EXPECT_TRUE(g_charts.today.isOn);
    EXPECT_EQ(g_charts.today.days, 4);
    EXPECT_EQ(g_charts.paneIndicator, "KDJ");
    EXPECT_EQ(g_charts.spread.above, 30);
    EXPECT_TRUE(g_charts.spread.isRatio);
}

// The first minute of a session includes the auction before it.
TEST_F(IntradayChart, StatisticsFindTheMinuteBelowAPoint)
{
    ASSERT_TRUE(isConnected);
    g_charts.today = { true, 2 };
    CZstUnit& chart = page.AddChart();
    Show(chart, IndexOf("000001", Shenzhen));
    struct Case
    {
        int record, day, daysBack, minute;
    };
    for (const Case& one :
        { Case { 0, 2, 0, 9 * 60 + 1 }, { 1, 2, 0, 9 * 60 + 32 }, { 120, 1, 1, 13 * 60 + 1 }, { 0, 0, 2, 9 * 60 + 1 } }) {
        const CZstUnit::DayMinute found = chart.XToDayMinute(chart.RecordToX(one.record, one.day));
        EXPECT_EQ(found.daysBack, one.daysBack) << one.record;
        EXPECT_EQ(found.minute, one.minute) << one.record;
    }
}
