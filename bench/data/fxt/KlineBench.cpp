// The K-line chart on a page of 1200 x 800: averages over the bars, volume and MACD below.

#include "bench/Compare.h"
#include "platform/base/Clock.h"
#include "tests/data/fxt/ChartPage.h"

#include <cmath>

static std::vector<DayRecord> MakeBars(int count)
{
    std::vector<DayRecord> bars;
    float price = 20;
    for (int i = 0; i < count; ++i) {
        DayRecord bar {};
        bar.date = AddDays(20050104, i);
        bar.open = price;
        bar.close = price * (1 + 0.02f * std::sin(static_cast<float>(i) * 0.7f) + 0.01f * std::cos(static_cast<float>(i) * 0.13f));
        bar.high = std::max(bar.open, bar.close) * 1.01f;
        bar.low = std::min(bar.open, bar.close) * 0.99f;
        bar.volume = 1000000u + static_cast<unsigned>(i % 37) * 100000u;
        bar.amount = price * static_cast<float>(bar.volume);
        price = bar.close;
        bars.push_back(bar);
    }
    return bars;
}

// A message with the picture that follows from it.
static void Draw(CTestChart& chart, std::uint32_t message, WPARAM wParam = 0)
{
    chart.ProcessMsg(message, wParam, 0);
    CPendingPaint::DrawAll();
}

int main()
{
    constexpr double ms = 1e6;
    CMadeMarket market;
    g_formulas = std::make_unique<CalcInterface>();
    g_formulas->Init("install\\", g_strUserPath, "");
    bench::CReport report;
    {
        CChartPage page;
        CTestChart& chart = page.AddChart();
        const int index = g_stockTable->GetCodeIndex("000001", 0);
        page.Show(chart, index);
        chart.m_rawBars = MakeBars(5000);
        const auto paint = [&] { Draw(chart, WM_PAINT); };
        report.Costs("load 5000 bars, three indicators", 2.5 * ms, [&] { Draw(chart, WM_UNIT_RIGHTSMODE); });
        chart.m_layout.m_lastBar = chart.m_bars.GetCount() - 1;
        chart.m_layout.m_barsWanted = 243;
        chart.m_layout.LayoutBars();
        report.Costs("redraw 240 bars", 0.6 * ms, paint);

        chart.ProcessMsg(WM_KEYDOWN, VK_LEFT, 0); // with the window of its figures
        CPendingPaint::DrawAll();
        int step = 0;
        report.Costs("move the cursor", 0.08 * ms, [&] {
            ++step;
            chart.ProcessMsg(WM_MOUSEMOVE, 0, MAKELPARAM(100 + step * 7 % 1000, 50 + step * 3 % 600));
        });
        chart.ProcessMsg(WM_UNIT_CANCEL, 0, 0);

        QuoteRecord quote {};
        quote.prevClose = quote.open = quote.low = chart.Bars().back().close;
        report.Costs("a new quote", 0.8 * ms, [&] {
            ++step;
            quote.last = quote.high = quote.prevClose * (1 + 0.0001f * static_cast<float>(step % 50));
            quote.volume = 1000 + step % 100000;
            g_stockTable->SetQuote(0, chart.Code->index, &quote);
            Draw(chart, WM_HQ_PUSH, static_cast<WPARAM>(index));
        });

        chart.m_layout.m_barsWanted = 5003;
        chart.m_layout.LayoutBars();
        report.Costs("redraw 5000 bars", 2 * ms, paint);
    }
    g_formulas.reset();
    return report.Result();
}
