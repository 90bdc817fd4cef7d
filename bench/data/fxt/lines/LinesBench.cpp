// Drawn lines on a K-line chart of 1200 x 800.

#include "bench/Compare.h"
#include "data/charts/lines/DrawLineStore.h"
#include "data/charts/lines/DrawTool.h"
#include "platform/base/Text.h"
#include "tests/data/fxt/ChartPage.h"

static void Mouse(CTestChart& chart, std::uint32_t message, CPoint at)
{
    chart.ProcessMsg(message, 0, MAKELPARAM(at.x, at.y));
    CPendingPaint::DrawAll();
}

static void CompareRepaints(bench::CReport& report, CTestChart& chart)
{
    constexpr int lineCount = 100000, instruments = 5000;
    CDrawLineStore full;
    for (int i = 0; i < lineCount; ++i) {
        DrawLineRecord line { .market = 1, .period = PeriodDay, .tool = DrawToolSegment };
        text::SetField(line.code, std::to_string(600000 + i % instruments));
        text::SetField(line.indicator, KlinePaneName);
        full.Add(line);
    }
    const auto paint = [&] {
        chart.ProcessMsg(WM_PAINT, 0, 0);
        CPendingPaint::DrawAll();
    };
    const auto paintWithLines = [&] {
        std::swap(g_drawLines, full);
        paint();
        std::swap(g_drawLines, full);
    };
    report.Compare("repaint beside 100,000 lines of others", 1.1, paintWithLines, paint);
}

static void CompareDragSteps(bench::CReport& report, CTestChart& chart, CTestChart& withCursor)
{
    const struct
    {
        const char* what;
        int tool;
        CPoint held;
    } cases[] = {
        { "drag a segment, against the cursor", DrawToolSegment, { 400, 250 } },
        { "drag a golden section, against the cursor", DrawToolGoldenSection, { 400, 300 } },
        { "drag a Gann fan, against the cursor", DrawToolGannFan, { 400, 250 } },
        { "drag a circle, against the cursor", DrawToolCircle, { 524, 300 } },
    };
    Mouse(withCursor, WM_LBUTTONDBLCLK, { 300, 30 });
    for (const auto& [what, tool, held] : cases) {
        g_drawLines.ReplaceAll({});
        chart.OnDrawLineCommand(tool);
        Mouse(chart, WM_LBUTTONDOWN, { 300, 300 });
        Mouse(chart, WM_LBUTTONUP, { 500, 200 });
        const LineAnchor before = g_drawLines.GetRecords()[0].GetAnchor(0);
        Mouse(chart, WM_LBUTTONDOWN, held);
        int step = 0;
        const auto move = [&step](CTestChart& on) {
            ++step;
            Mouse(on, WM_MOUSEMOVE, { 350 + step * 7 % 300, 200 + step * 3 % 150 });
        };
        report.Compare(
            what, 3, [&] { move(chart); }, [&] { move(withCursor); });
        Mouse(chart, WM_MOUSEMOVE, held + CPoint { 50, 50 });
        Mouse(chart, WM_LBUTTONUP, held + CPoint { 50, 50 });
        if (g_drawLines.GetRecords()[0].GetAnchor(0) == before)
            std::abort(); // the hand held nothing
    }
}

int main()
{
    CMadeMarket market;
    g_formulas = std::make_unique<CalcInterface>();
    g_formulas->Init("install\\", g_strUserPath, "");
    bench::CReport report;
    {
        CChartPage page, otherPage;
        CTestChart &chart = page.AddChart(), &other = otherPage.AddChart();
        page.Show(chart, g_stockTable->GetCodeIndex("000001", 0));
        page.Show(other, g_stockTable->GetCodeIndex("600000", 1));
        CompareRepaints(report, chart);
        CompareDragSteps(report, chart, other);
    }
    g_formulas.reset();
    return report.Result();
}
