#include "tests/data/zst/ChartFixture.h"

#include "data/charts/lines/DrawLineStore.h"
#include "data/ids/DrawTools.h"
#include "data/store/ShellServices.h"

namespace
{

constexpr COLORREF ink = RGB(1, 254, 3);

class IntradayLines : public IntradayChart
{
protected:
    IntradayLines()
    {
        UseColorScheme(BuiltInSchemes[0]);
        g_settings.lineColor = ink;
        Show(chart, IndexOf("000001", 0));
    }
    ~IntradayLines() override
    {
        g_shell.messageBox = {};
        g_drawLines = {};
    }

    void Click(CPoint at)
    {
        for (const std::uint32_t message : { WM_LBUTTONDOWN, WM_LBUTTONUP })
            chart.ProcessMsg(message, 0, MAKELPARAM(at.x, at.y));
    }
    bool HasInk(int x, int y)
    {
        CPendingPaint::DrawAll();
        const CClientDC shown(&page);
        return shown.GetPixel(x, y) == ink || shown.GetPixel(x - 1, y) == ink || shown.GetPixel(x + 1, y) == ink;
    }

    CZstUnit& chart = page.AddChart();
};

} // namespace

TEST_F(IntradayLines, ALineStaysAtItsMinuteAndLastsOneRun)
{
    constexpr int twoOClock = 14 * 60, y = 100;
    chart.OnDrawLineCommand(DrawToolVertical);
    Click({ chart.m_layout.MinuteToX(twoOClock), y });
    ASSERT_EQ(g_drawLines.GetCount(), 1);
    const LineAnchor anchor = g_drawLines.GetRecords()[0].GetAnchor(0);
    EXPECT_NEAR(anchor.time, 180, 1);
    EXPECT_NEAR(chart.m_layout.PriceToPoint(static_cast<double>(anchor.value)), y, 0.1);
    EXPECT_TRUE(HasInk(chart.m_layout.SlotToX(anchor.time), y));

    chart.ProcessMsg(WM_KEYDOWN, VK_TAB, 0); // the afternoon alone
    ASSERT_EQ(chart.m_layout.m_firstRecord, 120);
    EXPECT_TRUE(HasInk(chart.m_layout.SlotToX(anchor.time - 120), y));
    chart.ProcessMsg(WM_KEYDOWN, VK_TAB, 0);

    g_drawLines.KeepChartPeriods();
    chart.Repaint();
    EXPECT_FALSE(HasInk(chart.m_layout.SlotToX(anchor.time), y));
}

TEST_F(IntradayLines, ThePaneStaysWhileALineIsDrawn)
{
    const auto paneAfterKey = [this] {
        chart.ProcessMsg(WM_CHAR, '/', 0);
        return chart.Style;
    };
    chart.OnDrawLineCommand(DrawToolSegment);
    chart.ProcessMsg(WM_LBUTTONDOWN, 0, MAKELPARAM(400, 100));
    chart.ProcessMsg(WM_MOUSEMOVE, 0, MAKELPARAM(500, 120));
    EXPECT_EQ(paneAfterKey(), PlainPane);
    chart.ProcessMsg(WM_LBUTTONUP, 0, MAKELPARAM(500, 120));
    ASSERT_EQ(g_drawLines.GetCount(), 1);
    EXPECT_EQ(paneAfterKey(), IndicatorPane);
}

TEST_F(IntradayLines, OnlyThePricesAreDrawnOn)
{
    std::string told;
    g_shell.messageBox = [&told](HWND, std::string_view text, std::uint32_t, std::string_view) {
        told = text;
        return IDOK;
    };
    chart.OnDrawLineCommand(DrawToolHorizontal);
    Click({ 400, chart.m_layout.m_priceBottom + 20 });
    EXPECT_EQ(told, "目前只允许在价格区画线!");
    EXPECT_EQ(chart.GetDrawTool(), 0);

    chart.OnDrawLineCommand(DrawToolHorizontal);
    Click({ 400, 100 });
    EXPECT_TRUE(HasInk(700, 100));
    Click({ 600, 102 });
    chart.ProcessMsg(WM_KEYDOWN, VK_DELETE, 0);
    EXPECT_FALSE(HasInk(700, 100));
}
