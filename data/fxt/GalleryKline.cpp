// The K-line chart in the gallery, with made-up bars: a share, an index, a future, and each way of drawing.

#include "data/charts/GallerySample.h"
#include "data/fxt/FxtUnit.h"
#include "data/store/settings/GlobalState.h"
#include "platform/base/Clock.h"
#include "platform/ui/Gallery.h"

#include <cmath>
#include <random>

namespace
{

// Draws sample charts for the gallery from invented bars. Each page calls DrawChart, which builds
// a code record and 300 bars from one of these descriptions, hands them to a CMadeChart, lets the
// page adjust it, and paints it into the page. The fixed seed makes the bars repeat from run to
// run, so pictures can be compared. Charts read and change the global g_charts, which is why the
// pages with several charts put it back afterwards.
struct Made
{
    const char* code;
    const char* name;
    int market;
    int kind;
    float price;
    float tick;
    unsigned seed;
};
constexpr Made share { "600118", "浦江实业", 1, 0, 12.4f, 0.01f, 11 };
constexpr Made index { "999999", "上证指数", 1, 0, 3050.0f, 0.01f, 4 };
constexpr Made future { "IF2703", "沪深2703", 47, 3, 3466.0f, 0.2f, 23 };

std::vector<DayRecord> MakeBars(const Made& made, int count)
{
    std::minstd_rand random(made.seed);
    std::normal_distribution<float> step(0, 0.012f);
    std::vector<DayRecord> bars;
    // Prices snap to the tick: with 0.2, 3466.13 becomes 3466.2.
    const auto round = [&made](float price) { return std::round(price / made.tick) * made.tick; };
    float price = made.price, trend = 0;
    for (int date = 20250102; static_cast<int>(bars.size()) < count; date = AddDays(date, 1)) {
        // Drops weekdays 0 and 6. The loop counts bars and not days, so the dates run on until
        // there are enough.
        if (DateToWeekday(date) % 6 == 0)
            continue;
        // Each day keeps 95% of the trend and adds a little noise, which gives the rises and falls
        // some length.
        trend = trend * 0.95f + step(random) * 0.12f;
        DayRecord bar {};
        bar.date = date;
        bar.open = round(price * (1 + step(random) * 0.3f));
        bar.close = round(price * (1 + trend + step(random)));
        // High and low start from the outer ends of the body and move only outwards, so no bar
        // contradicts itself.
        bar.high = round(std::max(bar.open, bar.close) * (1 + std::abs(step(random)) * 0.7f));
        bar.low = round(std::min(bar.open, bar.close) * (1 - std::abs(step(random)) * 0.7f));
        // Volume grows with the body: a change of 5% multiplies it by e, about 2.7.
        bar.volume = static_cast<unsigned>(2e6f * std::exp(step(random) * 30 + std::abs(bar.close / bar.open - 1) * 20));
        bar.amount = bar.close * static_cast<float>(bar.volume);
        price = bar.close;
        bars.push_back(bar);
    }
    return bars;
}

class CMadeChart : public CFxtUnit
{
public:
    // The chart keeps a pointer to code, so the record must outlive it; DrawChart declares it
    // first for that reason. Size, code and adjustment are set before the bars arrive, because
    // OnBars works with them.
    CMadeChart(const UnitCreateBlock& block, CodeRecord& code, CSize size, std::vector<DayRecord> bars) : CFxtUnit(&block)
    {
        ProcessMsg(WM_UNIT_PLACE, 0, MAKELPARAM(size.cx, size.cy));
        Code = &code;
        g_state.adjustment.mode = 0;
        OnBars(m_bars.ShowBars(std::move(bars)));
    }
    void ShowNewest(int bars)
    {
        m_layout.m_barsWanted = bars + EmptySlots;
        m_layout.m_lastBar = m_bars.GetCount() - 1;
        Spoil(Places);
    }
    void PointAt(CPoint at) { m_marks.cursor = { .state = FxtCursor::AtPoint, .point = at }; }
    void SetAxis(int axis) { m_layout.m_axisMode = axis; }
    void SetPaneCount(int count) { OnPanesChanged(m_panes.SetPaneCount(count)); }
    // The chart goes into pane 1, so SetPaneCount must have made two panes before.
    void ShowSpecialChart(int number) { SetPaneIndex(1, number, SpecialSeries, CFxtPanes::Replace); }
    using CFxtUnit::Paint;
};

void DrawChart(CDC& dc, const CRect& place, const Made& made, int style, int bars, const std::function<void(CMadeChart&)>& prepare = {})
{
    CodeRecord code = MakeSampleCode(made.code, made.name, made.market, made.kind);
    CMadeChart chart({ .Style = style }, code, place.Size(), MakeBars(made, 300));
    if (prepare)
        prepare(chart);
    // Comes after prepare, since another K-line style can change the number of bars and the last
    // one is taken from that count.
    chart.ShowNewest(bars);
    DrawAt(dc, place.TopLeft(), [&] { chart.Paint(&dc); });
}

constexpr const char* group = "K线";
constexpr CSize size { 1200, 760 };

const GalleryPage ofShare(group, "股票", size, [](CDC& dc, const CRect& page) {
    DrawChart(dc, page, share, 100, 140, [](CMadeChart& chart) { chart.PointAt({ 740, 200 }); });
});
const GalleryPage ofIndex(group, "指数", size, [](CDC& dc, const CRect& page) { DrawChart(dc, page, index, 100, 200); });
const GalleryPage ofFuture(group, "期货", size, [](CDC& dc, const CRect& page) { DrawChart(dc, page, future, 100, 80); });

const GalleryPage drawings(group, "主图类型和坐标", { 1240, 760 }, [](CDC& dc, const CRect& page) {
    constexpr struct { int drawing; int axis; int style; } ways[] = {
        { CandleDrawing, EqualRatioScale, 0 }, { BarDrawing, LogarithmScale, 0 }, { CloseDrawing, PercentScale, 0 },
        { CloseStepDrawing, GoldenScale, 0 }, { TowerDrawing, EqualPartsScale, 0 }, { CandleDrawing, OrdinaryScale, 2 },
    };
    const ChartStates before = g_charts;
    // Three to a row, 414 by 382 apart, which leaves gaps of 10: number 4 stands at 414, 382. The
    // limit must match the number of ways.
    for (int i = 0; i < 6; ++i) {
        const CPoint at { page.left + i % 3 * 414, page.top + i / 3 * 382 };
        // Set before DrawChart creates the chart that is to use it.
        g_charts.klineDrawing = ways[i].drawing;
        DrawChart(dc, { at, CSize { 404, 372 } }, share, 100, 60, [&](CMadeChart& chart) {
            chart.SetPaneCount(2);
            chart.SetAxis(ways[i].axis);
            chart.SetKlineStyle(ways[i].style);
        });
    }
    g_charts = before;
});

const GalleryPage specials(group, "特色图", { 1240, 760 }, [](CDC& dc, const CRect& page) {
    const ChartStates before = g_charts;
    for (int i = 0; i < static_cast<int>(GetSpecialCharts().size()); ++i) {
        // The page is high enough for three rows, so nine charts fit; a tenth would start at 762,
        // below the edge at 760.
        const CPoint at { page.left + i % 3 * 414, page.top + i / 3 * 254 };
        DrawChart(dc, { at, CSize { 404, 244 } }, share, 100, 60, [i](CMadeChart& chart) {
            chart.SetPaneCount(2);
            chart.ShowSpecialChart(i);
        });
    }
    g_charts = before;
});

} // namespace
