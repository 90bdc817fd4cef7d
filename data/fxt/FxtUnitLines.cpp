// Lines of indicators: curves, sticks, dots.

#include "data/controls/GdiKit.h"
#include "data/fxt/LineDrawing.h"
#include "data/store/UserSettings.h"
#include "platform/base/Text.h"

#include <algorithm>
#include <cmath>
#include <limits>

namespace
{

constexpr float nowhere = std::numeric_limits<float>::quiet_NaN(); // breaks a curve
constexpr double wideStep = 6; // from here on dots are circles

// Dots of four pixels around a middle, for narrow bars.
void AddSmallDot(std::vector<CRect>& dots, int x, int y)
{
    // The middle itself stays empty. For (10, 10) these are (9, 10), (10, 9), (10, 11) and (11,
    // 10), each a rectangle of one pixel because right and bottom are not part of it.
    for (const CPoint& at : { CPoint { x - 1, y }, CPoint { x, y - 1 }, CPoint { x, y + 1 }, CPoint { x + 1, y } })
        dots.push_back({ at.x, at.y, at.x + 1, at.y + 1 });
}

} // namespace

void CFxtUnit::DrawCurve(const LineDrawing& line, bool isDotted)
{
    // The block begins at the first bar that shows, so values[i] belongs to bar m_firstBar + i.
    // The other drawing methods rely on this too.
    const float* values = line.Block(0);
    m_points.clear();
    // Below half a pixel for each bar, more than two bars fall on one column on average, and a
    // point for each would only cost time.
    const bool isCrowded = BarStep() < 0.5;
    for (int i = 0; i < m_barsShown; ++i) {
        const int x = m_pXVisible[static_cast<size_t>(i)];
        if (!isCrowded) {
            m_points.push_back(IsNoValue(values[i]) ? CPointF { nowhere, nowhere } : CPointF { static_cast<float>(x), static_cast<float>(line.y.Place(static_cast<double>(values[i]))) });
            continue;
        }
        // Of many values in one column of pixels, the highest and the lowest show.
        float low = std::numeric_limits<float>::max(), high = std::numeric_limits<float>::lowest();
        int lowAt = 0, highAt = 0;
        // This loop moves the counter of the outer one, to take in all bars of the column.
        for (; i < m_barsShown && m_pXVisible[static_cast<size_t>(i)] == x; ++i) {
            if (IsNoValue(values[i]))
                continue;
            if (values[i] < low) {
                low = values[i];
                lowAt = i;
            }
            if (values[i] > high) {
                high = values[i];
                highAt = i;
            }
        }
        // The bar that ended the column belongs to the next one. The outer loop counts up again,
        // so one is given back.
        --i;
        // Low starts at the greatest float and high at the lowest, so they are still the wrong way
        // round only if the column had no value.
        if (low > high) {
            m_points.push_back({ nowhere, nowhere });
            continue;
        }
        // The two points go in by time, so the curve enters and leaves the column on the right
        // side. For 5, 9, 3 the high comes before the low: first 9, then 3.
        const float first = lowAt < highAt ? low : high;
        m_points.push_back({ static_cast<float>(x), static_cast<float>(line.y.Place(static_cast<double>(first))) });
        // With a single value or equal ones, one point is enough.
        if (low < high)
            m_points.push_back({ static_cast<float>(x), static_cast<float>(line.y.Place(static_cast<double>(lowAt < highAt ? high : low))) });
    }
    const CPen pen(isDotted ? PS_DOT : PS_SOLID, line.width * (g_settings.boldKlines ? 2 : 1), line.color);
    const CPen* before = line.dc->SelectObject(&pen);
    if (isDotted) {
        // Polyline takes whole pixels and knows no gaps, so the points are cut into runs wherever
        // a value is missing.
        std::vector<CPoint> run;
        const auto flush = [&] {
            // A run of one point makes no line and is left out.
            if (run.size() > 1)
                line.dc->Polyline(run.data(), static_cast<int>(run.size()));
            run.clear();
        };
        for (const CPointF& at : m_points) {
            if (std::isnan(at.y))
                flush();
            else
                run.push_back({ static_cast<int>(at.x), static_cast<int>(at.y + 0.5f) });
        }
        // Nothing follows the last run that would end it, so it is drawn here.
        flush();
    } else {
        line.dc->Curve(m_points);
    }
    // The old pen goes back before the local one is destroyed at the end of the method.
    line.dc->SelectObject(before);
    DrawSelectionMarks(line);
}

void CFxtUnit::DrawSelectionMarks(const LineDrawing& line, int everyBars)
{
    // Pane, slot and line must all match, so of an indicator with several lines just the chosen
    // one gets marks.
    if (!m_selection.isActive || m_selection.pane != line.pane || m_selection.slot != line.slot || m_selection.line != line.line || m_selection.kind != IndicatorFormula)
        return;
    const float* values = line.Block(0);
    for (int i = 0, last = 0; i < m_barsShown; i += everyBars) {
        const int x = m_pXVisible[static_cast<size_t>(i)];
        // Marks are more than 40 pixels apart, and the first is as far from x = 0. With bars at 5,
        // 15, 25 and so on they stand at 45, 95 and 145.
        if (IsNoValue(values[i]) || x - last <= 40)
            continue;
        const int y = line.y(static_cast<double>(values[i]));
        line.dc->FillSolidRect(x - 2, y - 2, 5, 5, g_scheme[SchemeLevel]);
        last = x;
    }
}

// Coloured like the price bars above them.
void CFxtUnit::DrawVolumeSticks(const LineDrawing& line)
{
    const float* values = line.Block(0);
    // A stick reaches from x - half to x + half: a body of 7 gives 3 to each side and a width of
    // 7. A body below 2 gives 0, a single column.
    const int half = static_cast<int>(m_barBody * 0.5);
    const int zero = line.y(0);
    const std::vector<DayRecord>& bars = Bars();
    const auto isRising = [&](int i) {
        const DayRecord& bar = bars[static_cast<size_t>(m_firstBar + i)];
        // Prices are floats, so a difference up to 0.0001 counts as none. The close of the bar
        // before then decides, and the very first bar, which has none before it, counts as rising.
        if (std::abs(bar.close - bar.open) > 0.0001f)
            return bar.close > bar.open;
        return m_firstBar + i == 0 || bar.close + 0.0001f >= bars[static_cast<size_t>(m_firstBar + i - 1)].close;
    };
    // These lists belong to the chart and are used by the other drawing methods as well, so old
    // rectangles must go first.
    for (int i = 0; i < 4; ++i)
        m_rects[i].clear();
    const int width = g_settings.boldKlines ? 2 : 1;
    for (int i = 0; i < m_barsShown; ++i) {
        if (IsNoValue(values[i]))
            continue;
        const int x = m_pXVisible[static_cast<size_t>(i)];
        float value = values[i];
        bool rises = isRising(i);
        // Only for sticks of one column: bars that share it become one stick, with the greatest
        // value and the colour of the bar it came from. Otherwise later bars would paint over a
        // higher one.
        while (half == 0 && i + 1 < m_barsShown && m_pXVisible[static_cast<size_t>(i + 1)] == x) {
            ++i;
            if (!IsNoValue(values[i]) && values[i] > value) {
                value = values[i];
                rises = isRising(i);
            }
        }
        const int y = line.y(static_cast<double>(value));
        // A small volume can round to the zero line itself. Above 0.1 it still gets one pixel
        // more: zero at 200 and y at 200 give a top of 199.
        const int top = std::min(y, value > 0.1f ? zero - 1 : zero), bottom = std::max(y, zero);
        m_rects[rises ? 0 : 1].push_back({ x - half, top, x + half + 1, bottom + 1 });
        // The inside of a hollow stick. With a border of 1, half 3, top 100 and bottom 200, it
        // runs from x - 2 to x + 2 and from 101 to 199. A stick too small for a border stays
        // filled.
        if (rises && !g_settings.solidRise && half >= width && bottom - top > width)
            m_rects[2].push_back({ x - half + width, top + width, x + half + 1 - width, bottom + 1 - width });
    }
    line.dc->FillRects(m_rects[0], g_scheme[SchemeRise]);
    // This must follow the rising sticks, for it paints the background over their middle.
    line.dc->FillRects(m_rects[2], g_scheme[SchemeBackground]);
    line.dc->FillRects(m_rects[1], g_scheme[SchemeFallBar]);
    DrawSelectionMarks(line);
}

void CFxtUnit::DrawColorSticks(const LineDrawing& line)
{
    const float* values = line.Block(0);
    const int zero = line.y(0);
    m_lines[0].clear();
    m_lines[1].clear();
    for (int i = 0; i < m_barsShown; ++i) {
        if (IsNoValue(values[i]))
            continue;
        const int x = m_pXVisible[static_cast<size_t>(i)];
        const int y = line.y(static_cast<double>(values[i]));
        // Zero and values below 0.0001 take the falling colour. The ends are sorted because
        // negative values lie on the other side of the zero line, and the added 1 keeps a value of
        // zero visible as one pixel.
        m_lines[values[i] >= 0.0001f ? 0 : 1].push_back({ x, std::min(y, zero), std::max(y, zero) + 1 });
    }
    line.dc->VerticalLines(m_lines[0], g_scheme[SchemeRise]);
    line.dc->VerticalLines(m_lines[1], g_scheme[SchemeFallBar]);
    DrawSelectionMarks(line);
}

void CFxtUnit::DrawSticks(const LineDrawing& line)
{
    const float* values = line.Block(0);
    const int zero = line.y(0);
    m_rects[0].clear();
    for (int i = 0; i < m_barsShown; ++i) {
        if (IsNoValue(values[i]))
            continue;
        // Half of the remaining width goes to the left: 3 covers x - 1 to x + 1. An even width
        // such as 4 has its extra pixel on the right, x - 1 to x + 2.
        const int x = m_pXVisible[static_cast<size_t>(i)] - (line.width - 1) / 2;
        const int y = line.y(static_cast<double>(values[i]));
        m_rects[0].push_back({ x, std::min(y, zero), x + line.width, std::max(y, zero) + 1 });
    }
    line.dc->FillRects(m_rects[0], line.color);
    DrawSelectionMarks(line);
}

void CFxtUnit::DrawCircleDots(const LineDrawing& line)
{
    const float* values = line.Block(0);
    const CPen pen(PS_SOLID, line.width, line.color);
    const CPen* before = line.dc->SelectObject(&pen);
    m_rects[0].clear();
    for (int i = 0; i < m_barsShown; ++i) {
        if (IsNoValue(values[i]))
            continue;
        const int x = m_pXVisible[static_cast<size_t>(i)], y = line.y(static_cast<double>(values[i]));
        // Circles are drawn at once, small dots are collected for one call after the loop. The
        // list stays empty when the bars are wide.
        if (BarStep() >= wideStep)
            g_GdiKit.DrawCircle(line.dc, x, y, line.color, 3);
        else
            AddSmallDot(m_rects[0], x, y);
    }
    line.dc->FillRects(m_rects[0], line.color);
    line.dc->SelectObject(before);
    DrawSelectionMarks(line);
}

void CFxtUnit::DrawCrossDots(const LineDrawing& line)
{
    const float* values = line.Block(0);
    // The marks grow with the room between bars: a step of 4.9 gives 1, 5 gives 2, 10 gives 3.
    const int reach = BarStep() < 5 ? 1 : BarStep() < 10 ? 2 : 3;
    const CPen pen(PS_SOLID, line.width, line.color);
    const CPen* before = line.dc->SelectObject(&pen);
    for (int i = 0; i < m_barsShown; ++i) {
        if (!IsNoValue(values[i]))
            g_GdiKit.DrawXMark(line.dc, m_pXVisible[static_cast<size_t>(i)], line.y(static_cast<double>(values[i])), reach);
    }
    line.dc->SelectObject(before);
    DrawSelectionMarks(line);
}

void CFxtUnit::DrawFilledDots(const LineDrawing& line)
{
    const float* values = line.Block(0);
    // Widths up to 3 make a single pixel. From there the radius is half the width in whole pixels,
    // 2 for 4 and 5, 3 for 6.
    const int radius = line.width > 3 ? line.width / 2 : 0;
    const CPen pen(PS_SOLID, 1, line.color);
    const CPen* before = line.dc->SelectObject(&pen);
    m_rects[0].clear();
    for (int i = 0; i < m_barsShown; ++i) {
        if (IsNoValue(values[i]))
            continue;
        const int x = m_pXVisible[static_cast<size_t>(i)], y = line.y(static_cast<double>(values[i]));
        if (radius > 0)
            g_GdiKit.DrawCircle(line.dc, x, y, line.color, radius);
        else
            m_rects[0].push_back({ x, y, x + 1, y + 1 });
    }
    line.dc->FillRects(m_rects[0], line.color);
    line.dc->SelectObject(before);
    DrawSelectionMarks(line);
}

// ---- Whole indicators

// Above the close it stands against a rise, below it for one.
void CFxtUnit::DrawSarDots(const LineDrawing& line)
{
    const float* values = line.Block(0);
    // Moved on to the first bar that shows, so that bars[i] and values[i] mean the same day.
    const DayRecord* bars = Bars().data() + m_firstBar;
    // One pass for each side, so the pen and the list of dots need only one colour at a time.
    for (const bool isAbove : { true, false }) {
        const COLORREF color = g_scheme[isAbove ? SchemeFall : SchemeRise];
        const CPen pen(PS_SOLID, 1, color);
        const CPen* before = line.dc->SelectObject(&pen);
        m_rects[0].clear();
        for (int i = 0; i < m_barsShown; ++i) {
            // A dot on the close, or less than 0.0001 above it, belongs to the lower side. Each
            // value is thus drawn in exactly one of the two passes.
            if (IsNoValue(values[i]) || (values[i] - bars[i].close >= 0.0001f) != isAbove)
                continue;
            const int x = m_pXVisible[static_cast<size_t>(i)], y = line.y(static_cast<double>(values[i]));
            if (BarStep() >= wideStep)
                g_GdiKit.DrawCircle(line.dc, x, y, color, 2);
            else
                AddSmallDot(m_rects[0], x, y);
        }
        line.dc->FillRects(m_rects[0], color);
        line.dc->SelectObject(before);
    }
    // Only every sixth bar is considered for a mark; the distance of 40 pixels holds as well.
    DrawSelectionMarks(line, 6);
}

// A way through two values: the first is the height, the second runs from right to left.
void CFxtUnit::DrawTrajectory(const LineDrawing& line)
{
    // The second line is read directly from m_firstBar on, so it must have a value for every bar.
    if (line.series.lines.size() < 2 || line.series.lines[1].size() < static_cast<size_t>(m_barCount) || m_barsShown < 1)
        return;
    // By the direction of a step: down, level, up in values; back, level, on in the other one.
    constexpr COLORREF colors[3][3] = {
        { 0xA80000, 0xA8A800, 0x54FCFC }, { 0x0000A8, CLR_INVALID, 0xA8A800 }, { 0xA8A800, 0xC0C0C0, 0xA80000 },
    };
    const float* heights = line.Block(0);
    const float* places = line.series.lines[1].data() + m_firstBar;
    float highest = 0, lowest = 999999999.9f;
    for (int i = 0; i < m_barsShown; ++i) {
        if (IsNoValue(places[i]))
            continue;
        highest = std::max(highest, places[i]);
        lowest = std::min(lowest, places[i]);
    }
    const CRect& plot = m_panes[static_cast<size_t>(line.pane)].rcPlot;
    const double spread = static_cast<double>(highest - lowest);
    // Pixels for each unit. If the places hardly differ, 1 is used instead of dividing by almost
    // nothing.
    const double scale = std::abs(spread) >= 0.00001 ? plot.Width() / spread : 1;
    bool hasLast = false;
    CPoint last;
    COLORREF color = colors[0][0];
    int dx = 0, dy = 0;
    for (int i = 0; i < m_barsShown; ++i) {
        if (IsNoValue(places[i]) || IsNoValue(heights[i]))
            continue;
        // For places from 20 to 80 in a plot 600 wide the scale is 10: 20 lies at the right edge,
        // 80 at the left. The clamp comes before the cast, so the number fits the int.
        const CPoint at { static_cast<int>(std::clamp(plot.right - static_cast<double>(places[i] - lowest) * scale + 0.5, -32768.0, 32767.0)), line.y(static_cast<double>(heights[i])) };
        // Steps within one pixel are passed over. So dx and dy are never both 0 for a line, and
        // the CLR_INVALID in the middle of the table is not used.
        if (hasLast && at == last)
            continue;
        if (hasLast) {
            dx = at.x - last.x;
            dy = at.y - last.y;
            // Screen heights grow downwards, so dy below 0, a step towards the top, takes the
            // first row, and dx below 0, a step to the left, the first column. Both together give
            // 0xA80000, a blue.
            color = colors[dy < 0 ? 0 : dy == 0 ? 1 : 2][dx < 0 ? 0 : dx == 0 ? 1 : 2];
            g_GdiKit.DrawLineWithPen(line.dc, last.x, last.y, at.x, at.y, color);
        }
        last = at;
        hasLast = true;
    }
    constexpr int head = 10;
    // Two strokes of ten pixels show where the way ends, in the colour of the last step. After a
    // step to the right and up, one comes from the left and one from below, and both meet at the
    // last point. A level or upright step gets one stroke.
    if (dx != 0)
        g_GdiKit.DrawLineWithPen(line.dc, last.x - (dx > 0 ? head : -head), last.y, last.x, last.y, color);
    if (dy != 0)
        g_GdiKit.DrawLineWithPen(line.dc, last.x, last.y - (dy > 0 ? head : -head), last.x, last.y, color);
}
