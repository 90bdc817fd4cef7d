// The five kinds of series.

#include "modules/qzvctrl/ChartPicture.h"

#include <cmath>

namespace
{

constexpr double BarShare = 0.7; // of one unit across, for all bars that stand there
constexpr int WidestBar = 48;
constexpr int SurfacePercent = 28;
constexpr int HatchStep = 8;

// Which lines a fill style draws: how far they drop from one pixel to the next, and whether some stand upright.
struct Hatching
{
    std::initializer_list<int> drops;
    bool hasUprights;
};
// Indexed by m_fillStyle. A drop of 0 gives level lines, 1 lines that fall to the right, -1 lines
// that rise; two drops cross each other.
const Hatching Hatchings[CChartSerie::FillStyles] = {
    { {}, false }, { { 0 }, false }, { {}, true }, { { 1 }, false }, { { -1 }, false }, { { 1, -1 }, false },
};

int Round(double value) { return static_cast<int>(std::lround(value)); }

}

// What covers most lies lowest: surfaces, bars, then lines and their marks.
void CChartPicture::DrawSeries()
{
    // The clip to the plot must end with the series, since a legend may be drawn outside it
    // afterwards.
    const int saved = m_dc.SaveDC();
    m_dc.IntersectClipRect(m_plot);
    // Collected before any is drawn, because each series needs its place and the number of all bar
    // series to stand side by side.
    std::vector<const CChartSerie*> bars;
    for (const auto& serie : m_chart.GetSeries()) {
        if (serie->m_kind == CChartSerie::Surface)
            DrawSurface(*serie, PixelsOf(*serie));
        if (serie->m_kind == CChartSerie::Bar)
            bars.push_back(serie.get());
    }
    for (int place = 0; place < std::ssize(bars); ++place)
        DrawBars(*bars[place], place, static_cast<int>(bars.size()));

    // Surfaces come round again here: their outline is drawn as a line over the bars.
    for (const auto& serie : m_chart.GetSeries()) {
        const CChartSerie::Kind kind = serie->m_kind;
        if (kind == CChartSerie::Bar)
            continue;
        const std::vector<CPointF> points = PixelsOf(*serie);
        if (kind != CChartSerie::Points)
            DrawLine(*serie, points);
        // A line of a single point has no length, so a mark shows it.
        if (kind == CChartSerie::FixedLine || kind == CChartSerie::Points || points.size() == 1)
            for (const CPointF& point : points)
                DrawMark(*serie, { Round(point.x), Round(point.y) }, serie->m_pointSize);
    }
    m_dc.RestoreDC(saved);
}

std::vector<CPointF> CChartPicture::PixelsOf(const CChartSerie& serie) const
{
    std::vector<CPointF> pixels;
    for (const CChartSerie::Point& point : serie.m_points)
        pixels.push_back(m_chart.Project(serie, point));
    return pixels;
}

void CChartPicture::DrawLine(const CChartSerie& serie, std::span<const CPointF> points)
{
    const CPen pen(PS_SOLID, serie.m_width, ColorOf(serie));
    const CPen* before = m_dc.SelectObject(&pen);
    m_dc.Curve(points);
    // The pen is local and must leave the DC before it is destroyed.
    m_dc.SelectObject(before);
}

void CChartPicture::DrawMark(const CChartSerie& serie, CPoint at, int size)
{
    const CPen pen(PS_SOLID, 1, ColorOf(serie));
    const CBrush brush(pen.m_color);
    const int saved = m_dc.SaveDC();
    m_dc.SelectObject(&pen);
    m_dc.SelectObject(&brush);
    const int half = size / 2;
    // With size 7 the box reaches from 3 left of the point to 3 right of it, its outer edge being
    // exclusive.
    const CRect box(at - CPoint { half, half }, CSize { size, size });
    if (serie.m_pointType == CChartSerie::Triangle) {
        const CPoint corners[] = { { at.x, at.y - half }, { at.x + half, at.y + half }, { at.x - half, at.y + half } };
        m_dc.Polygon(corners, static_cast<int>(std::size(corners)));
    } else {
        serie.m_pointType == CChartSerie::Square ? m_dc.Rectangle(box) : m_dc.Ellipse(box);
    }
    // Also takes the local pen and brush out of the DC before they are destroyed.
    m_dc.RestoreDC(saved);
}

void CChartPicture::DrawBars(const CChartSerie& serie, int place, int count)
{
    // Pixels for one unit of the axis the series runs along.
    const double unit = m_plot.Width() / m_chart.AcrossOf(serie).GetRange().Span();
    // With 100 pixels to a unit and two series, each bar gets 100 * 0.7 / 2 = 35 pixels; wide
    // units stop at 48.
    const double width = std::min<double>(WidestBar, unit * BarShare / count);
    // One pixel between neighbours, unless the bars are too thin to spare it.
    const int gap = width > 4;
    for (const CChartSerie::Point& point : serie.m_points) {
        const CPointF end = m_chart.Project(serie, point);
        // Centres the group on the point: two bars of 35 begin at -35 and 0 from it.
        const int left = Round(end.x + (place - count / 2.0) * width);
        // Sorted, because a negative value hangs below the zero line. The + 1 in the height leaves
        // a value of zero one pixel high.
        const auto [top, bottom] = std::minmax({ Round(end.y), m_chart.PointOf(serie, point.x, 0).y });
        m_dc.FillSolidRect(left, top, std::max(1, Round(width) - gap), bottom - top + 1, ColorOf(serie));
    }
}

// Pixel column by pixel column, so that what lies beneath shows through.
void CChartPicture::DrawSurface(const CChartSerie& serie, std::span<const CPointF> points)
{
    const COLORREF color = ColorOf(serie);
    const COLORREF hatchColor = BlendColors(m_ground, color, 2 * SurfacePercent);
    const Hatching& hatching = Hatchings[serie.m_fillStyle];
    const int zero = m_chart.PointOf(serie, 0, 0).y;
    for (size_t next = 1; next < points.size(); ++next) {
        // Orders the two ends by pixel, whichever way the points run across the plot.
        const auto [from, to] = std::minmax(points[next - 1], points[next], [](CPointF a, CPointF b) { return a.x < b.x; });
        // The last column belongs to the next segment; filled twice, it would look darker. Two
        // points in the same column give no turn at all, so the division below never meets equal x
        // values.
        for (int x = std::max(Round(from.x), m_plot.left); x < std::min(Round(to.x), m_plot.right); ++x) {
            // The clamp is for rounding: from.x = 10.4 starts at column 10, slightly before the
            // segment.
            const int y = Round(std::lerp(from.y, to.y, std::clamp((static_cast<float>(x) - from.x) / (to.x - from.x), 0.f, 1.f)));
            const int top = std::max(std::min(y, zero), m_plot.top);
            const int bottom = std::min(std::max(y, zero), m_plot.bottom);
            if (top >= bottom)
                continue;
            m_dc.FillTranslucent({ x, top, x + 1, bottom }, color, SurfacePercent);
            if (hatching.hasUprights && x % HatchStep == 0)
                m_dc.FillSolidRect(x, top, 1, bottom - top, hatchColor);
            // The first pixel from top on where y - drop * x is a multiple of 8, so the lines join
            // across columns whatever their tops are. With drop 1 and top 10, column 3 starts at
            // 11 and column 4 at 12. The second remainder lifts negative results of the first.
            for (const int drop : hatching.drops)
                if (const int first = top + ((drop * x - top) % HatchStep + HatchStep) % HatchStep; first < bottom)
                    m_dc.DottedLine({ x, first }, { x, bottom }, HatchStep, hatchColor);
        }
    }
}
