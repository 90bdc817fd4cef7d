// Whole indicators that are no lines, and marks on what is selected.

#include "data/controls/GdiKit.h"
#include "data/fxt/FxtPicture.h"

#include <algorithm>
#include <cmath>

// Small squares on the selected line, at least so many pixels apart.
void CFxtPicture::DrawSelectionMarks(CDC* dc, int pane, int slot, int everyBars)
{
    // A mark must lie more than this many pixels to the right of the one before. With tested
    // points at x = 2, 32, 62, 92 and 122, only 62 and 122 get a mark, since last starts at 0.
    constexpr int distance = 40;
    if (!m_marks.selection.isActive || m_marks.selection.pane != pane || m_marks.selection.slot != slot
        || m_marks.selection.kind != IndicatorFormula)
        return;
    const FxtSeries& series = *m_layout.GetPane(pane).series[static_cast<size_t>(slot)];
    // The selection holds a plain line number, so it is checked against the lines of this series
    // before GetBlock uses it as an index.
    if (m_marks.selection.line >= static_cast<int>(series.lines.size()))
        return;
    const ValueMap map = m_layout.MapOf(pane, slot);
    // A block starts at the oldest bar. Adding m_firstBar makes index i count from the left edge
    // of the screen, as GetMiddle expects.
    const float* values = series.GetBlock(m_marks.selection.line, 0, m_bars.GetCount()) + m_layout.m_firstBar;
    for (int i = 0, last = 0; i < m_layout.m_barsShown; i += everyBars) {
        const int x = m_layout.GetMiddle(i);
        if (IsNoValue(values[i]) || x - last <= distance)
            continue;
        dc->FillSolidRect(x - 2, map(static_cast<double>(values[i])) - 2, 5, 5, g_scheme[SchemeLevel]);
        last = x;
    }
}

// The dots of a stop price. Above the close it belongs to a falling market, below it to a rising one.
void CFxtPicture::DrawSarDots(CDC* dc, int pane, int slot)
{
    constexpr double wideStep = 6;
    const ValueMap map = m_layout.MapOf(pane, slot);
    const float* values = m_layout.GetPane(pane).series[static_cast<size_t>(slot)]->GetBlock(0, 0, m_bars.GetCount()) + m_layout.m_firstBar;
    const DayRecord* bars = m_bars.GetBars().data() + m_layout.m_firstBar;
    // One pass for each colour, so that the pen is selected once and the small dots of a colour go
    // out in a single FillRects.
    for (const bool isAbove : { true, false }) {
        const COLORREF color = g_scheme[isAbove ? SchemeFall : SchemeRise];
        const CPen pen(PS_SOLID, 1, color);
        const CPen* before = dc->SelectObject(&pen);
        // The list is shared scratch space. Without clearing it the second pass would paint the
        // squares of the first again in its own colour.
        m_rects[0].clear();
        for (int i = 0; i < m_layout.m_barsShown; ++i) {
            // A close of 10.00 with a value of 10.50 belongs to the first pass. An equal or lower
            // value fails the comparison and waits for the second.
            if (IsNoValue(values[i]) || (values[i] - bars[i].close >= 0.0001f) != isAbove)
                continue;
            const int x = m_layout.GetMiddle(i), y = map(static_cast<double>(values[i]));
            if (m_layout.BarStep() >= wideStep)
                g_GdiKit.DrawCircle(dc, x, y, color, 3);
            else
                m_rects[0].push_back({ x - 1, y, x + 1, y + 2 });
        }
        dc->FillRects(m_rects[0], color);
        // The pen dies at the end of each pass, so it has to leave the device context first.
        dc->SelectObject(before);
    }
    DrawSelectionMarks(dc, pane, slot, 6);
}

// Joins points whose height is the indicator's first value and whose place, counted from the right, is its second.
void CFxtPicture::DrawTrajectory(CDC* dc, int pane, int slot)
{
    const FxtSeries& series = *m_layout.GetPane(pane).series[static_cast<size_t>(slot)];
    const ValueMap map = m_layout.MapOf(pane, slot);
    // Both values are needed for a point, and the places are read up to the last shown bar, so a
    // second line shorter than the bars draws nothing.
    if (series.lines.size() < 2 || series.lines[1].size() < static_cast<size_t>(m_bars.GetCount()) || m_layout.m_barsShown < 1)
        return;
    // The colour of each step: the row says whether the first value falls, stays or rises, the column whether the second does.
    constexpr COLORREF colors[3][3] = {
        { 0xA80000, 0xA8A800, 0x54FCFC }, { 0x0000A8, CLR_INVALID, 0xA8A800 }, { 0xA8A800, 0xC0C0C0, 0xA80000 },
    };
    const float* heights = series.GetBlock(0, 0, m_bars.GetCount()) + m_layout.m_firstBar;
    const float* places = series.GetBlock(1, 0, m_bars.GetCount()) + m_layout.m_firstBar;
    float highest = 0, lowest = 999999999.9f;
    for (int i = 0; i < m_layout.m_barsShown; ++i) {
        if (IsNoValue(places[i]))
            continue;
        highest = std::max(highest, places[i]);
        lowest = std::min(lowest, places[i]);
    }
    const CRect& plot = m_layout.GetPane(pane).rcPlot;
    const double spread = static_cast<double>(highest - lowest);
    // Places from 5 to 25 in a plot 400 pixels wide give a scale of 20: 5 lands at the right edge,
    // 15 lies 200 pixels to its left and 25 at the left edge. When all places are equal, 1 avoids
    // a division by zero.
    const double scale = std::abs(spread) >= 0.00001 ? plot.Width() / spread : 1;
    bool hasLast = false;
    CPoint last;
    COLORREF color = colors[0][0];
    int dx = 0, dy = 0;
    for (int i = 0; i < m_layout.m_barsShown; ++i) {
        if (IsNoValue(places[i]) || IsNoValue(heights[i]))
            continue;
        // The clamp comes before the cast, because converting a double outside the range of int is
        // undefined.
        const CPoint at { static_cast<int>(
                              std::clamp(plot.right - static_cast<double>(places[i] - lowest) * scale + 0.5, -32768.0, 32767.0)),
            map(static_cast<double>(heights[i])) };
        // Points that fall on the same pixel are passed over, so dx, dy and color keep the last
        // real movement for the arrow head.
        if (hasLast && at == last)
            continue;
        if (hasLast) {
            dx = at.x - last.x;
            dy = at.y - last.y;
            // A step from (100, 50) to (90, 40) has dx and dy of -10 and takes colors[0][0]. The
            // middle entry is never read, as a step without movement was skipped above.
            color = colors[dy < 0 ? 0 : dy == 0 ? 1 : 2][dx < 0 ? 0 : dx == 0 ? 1 : 2];
            g_GdiKit.DrawLineWithPen(dc, last.x, last.y, at.x, at.y, color);
        }
        last = at;
        hasLast = true;
    }
    constexpr int head = 10;
    // The head is a level and an upright stroke that end in the last point and reach back against
    // the movement. With fewer than two different points dx and dy are still 0 and there is no
    // head.
    if (dx != 0)
        g_GdiKit.DrawLineWithPen(dc, last.x - (dx > 0 ? head : -head), last.y, last.x, last.y, color);
    if (dy != 0)
        g_GdiKit.DrawLineWithPen(dc, last.x, last.y - (dy > 0 ? head : -head), last.x, last.y, color);
}
