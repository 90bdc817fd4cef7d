// What stands around a chart's series: titles, legend, axes and grid.

#include "modules/qzvctrl/ChartPicture.h"

#include "platform/ui/Theme.h"

#include <cmath>
#include <numbers>
#include <utility>

namespace
{

// Margin surrounds the whole picture and separates a legend at the side from the plot; Gap is the
// small distance within and between the other parts.
constexpr int Margin = 12;
constexpr int Gap = 6;
constexpr int TickLength = 4;
constexpr int TickDistance = 32; // the least along a vertical axis
constexpr int MostTicks = 14;
constexpr int GridStep = 4;
constexpr int SampleWidth = 18;
constexpr int SampleMark = 8;
constexpr int EntryGap = 16;
// In a LOGFONT a negative height asks for the height of the characters, a positive one for that of
// the whole line cell.
constexpr int TitleHeight = -16;
constexpr int TextHeight = -12;
constexpr int Bold = 700;
constexpr int Upright = 90;
// DT_VCENTER only works together with DT_SINGLELINE, and DT_NOPREFIX keeps an ampersand in a name
// from turning into an underline.
constexpr std::uint32_t OneLine = DT_SINGLELINE | DT_VCENTER | DT_NOPREFIX | DT_END_ELLIPSIS;

CFont MakeFont(const LOGFONT& look)
{
    CFont font;
    font.CreateFontIndirect(look);
    return font;
}

const CFont& TextFont()
{
    static const CFont font = MakeFont({ .lfHeight = TextHeight });
    return font;
}

// Made once and kept for good, so its address also serves as a mark: Draw tells a main title from
// the other lines by comparing font pointers.
const CFont& TitleFont()
{
    static const CFont font = MakeFont({ .lfHeight = TitleHeight, .lfWeight = Bold });
    return font;
}

double Radians(int degrees) { return degrees * std::numbers::pi / 180; }
int Round(double value) { return static_cast<int>(std::lround(value)); }

// Writes text turned anticlockwise. The start is the upper left corner of the text in its own
// direction, so at 90 degrees the text runs upwards from there.
void DrawTurned(CDC& dc, CPoint start, std::string_view text, int degrees)
{
    // lfEscapement counts tenths of a degree.
    const CFont turned = MakeFont({ .lfHeight = TextHeight, .lfEscapement = degrees * 10 });
    dc.SelectObject(&turned);
    dc.TextOut(start.x, start.y, text);
    // The turned font dies on return and must not stay selected. Callers also go on measuring and
    // expect the text font.
    dc.SelectObject(&TextFont());
}

}

CChartPicture::CChartPicture(const CChartCtrl& chart, CDC& dc, const CRect& area) : m_chart(chart), m_dc(dc), m_area(area), m_plot(area)
{
    const bool followsScheme = chart.m_backColor == SchemeColor;
    // A ground of the chart's own decides by its darkness which theme lends the text and line
    // colours, even if the application runs in the other one.
    const Theme& theme = followsScheme ? GetTheme() : IsDarkColor(chart.m_backColor) ? DarkTheme : LightTheme;
    m_ground = followsScheme ? theme.window : chart.m_backColor;
    m_text = ReadableOn(m_ground, theme.text);
    m_dimText = ReadableOn(m_ground, theme.dimText);
    m_line = theme.strongLine;

    // All measuring below works with the selected font, so the text font must be in the DC before
    // the first size is taken.
    m_dc.SelectObject(&TextFont());
    m_lineHeight = m_dc.GetTextExtent("0").cy;
    m_plot.DeflateRect(Margin, Margin);
    PlaceTitles();
    PlaceLegend();
    PlaceAxes();
}

// Needs no check for the scheme colour, because the constructor has already made m_dimText
// readable on the ground.
COLORREF CChartPicture::ColorOf(const CChartSerie& serie) const
{
    return serie.m_color == SchemeColor ? m_dimText : ReadableOn(m_ground, serie.m_color);
}

// ---- Sharing out the room

void CChartPicture::PlaceTitles()
{
    for (const std::string& line : m_chart.m_title.m_lines) {
        if (line.empty())
            continue;
        // The address tells the first line of the list. If that one is empty, the next line does
        // not inherit the large font.
        const CFont* font = &line == m_chart.m_title.m_lines.data() ? &TitleFont() : &TextFont();
        m_dc.SelectObject(font);
        const int bottom = m_plot.top + m_dc.GetTextExtent(line).cy;
        m_titles.push_back({ line, font, { m_plot.left, m_plot.top, m_plot.right, bottom } });
        m_plot.top = bottom + Gap;
    }
    // The legend and the axes are measured next, with the text font.
    m_dc.SelectObject(&TextFont());
}

// The entries run across or downwards and begin a new line or column where the room ends.
CSize CChartPicture::ArrangeLegend(CSize room)
{
    // Appends to m_legend, with places counted from the legend's own corner, and returns the size
    // they cover. Downwards that may be wider than the room; the caller then tries again with more
    // height.
    const int height = m_lineHeight + Gap;
    CPoint next;
    CSize all;
    for (const auto& serie : m_chart.GetSeries()) {
        if (serie->m_name.empty())
            continue;
        // One long name is held to the width of the room; the drawing ends it with an ellipsis.
        const int width = std::min(room.cx, SampleWidth + Gap + m_dc.GetTextExtent(serie->m_name).cx);
        const bool runsAcross = m_chart.m_legend.m_isHorizontal;
        // In a room 200 wide, entries of 90 stand at 0 and 106; the third would begin at 212, so
        // it starts a new line below all before it. The test for next.x keeps a line from being
        // left empty.
        if (runsAcross && next.x > 0 && next.x + width > room.cx)
            next = { 0, all.cy };
        // A first entry stays at the top of its column even if the room is lower than one entry.
        if (!runsAcross && next.y > 0 && next.y + height > room.cy)
            next = { all.cx + EntryGap, 0 };
        m_legend.push_back({ serie.get(), { next, CSize { width, height } } });
        all = { std::max(all.cx, next.x + width), std::max(all.cy, next.y + height) };
        runsAcross ? next.Offset(width + EntryGap, 0) : next.Offset(0, height);
    }
    return all;
}

void CChartPicture::PlaceLegend()
{
    const CChartLegend& legend = m_chart.m_legend;
    if (!legend.m_isVisible || m_plot.IsRectEmpty())
        return;
    const bool isBeside = !legend.m_place && (legend.m_side == CChartLegend::DockLeft || legend.m_side == CChartLegend::DockRight);
    // A legend docked at a side gets at most a third of the plot's width, one above or below a
    // third of its height. One placed freely may use the whole plot.
    const CSize most = legend.m_place ? m_plot.Size()
        : isBeside                    ? CSize { m_plot.Width() / 3, m_plot.Height() }
                                      : CSize { m_plot.Width(), m_plot.Height() / 3 };

    // Above or below the plot the columns are as short as the width allows.
    constexpr int shortestColumn = 4;
    CSize size;
    // Only a docked legend above or below starts low, with room for four rows. The others begin at
    // full height and so pass the loop once.
    int height = isBeside || legend.m_place ? most.cy : std::min(most.cy, shortestColumn * (m_lineHeight + Gap));
    // Each further try allows one more row, until the columns fit the width or the height is used
    // up. The list is cleared first, as ArrangeLegend only appends.
    do {
        m_legend.clear();
        size = ArrangeLegend({ most.cx, height });
        height += m_lineHeight + Gap;
    } while (size.cx > most.cx && height <= most.cy);
    if (m_legend.empty())
        return;
    // What still does not fit is cut here; DrawLegend trims or leaves out the entries beyond this
    // size.
    size = { std::min(size.cx, most.cx), std::min(size.cy, most.cy) };

    // Starts from the centre. A docked legend then replaces one coordinate, a freely placed one
    // both.
    CPoint corner = m_plot.CenterPoint() - CPoint { size.cx / 2, size.cy / 2 };
    if (legend.m_place) {
        // The place counts from the chart's area and is kept Gap away from the edges: in an area
        // 400 wide, a legend of 100 wanted at 350 lands at 294. The outer max wins if the legend
        // is wider than the area. The plot gives up nothing here.
        corner.x = m_area.left + std::max(Gap, std::min(legend.m_place->x, m_area.Width() - size.cx - Gap));
        corner.y = m_area.top + std::max(Gap, std::min(legend.m_place->y, m_area.Height() - size.cy - Gap));
    } else if (legend.m_side == CChartLegend::DockLeft) {
        // std::exchange returns the old edge for the legend while the plot's edge moves inwards
        // past it.
        corner.x = std::exchange(m_plot.left, m_plot.left + size.cx + Margin);
    } else if (legend.m_side == CChartLegend::DockTop) {
        corner.y = std::exchange(m_plot.top, m_plot.top + size.cy + Gap);
    } else if (legend.m_side == CChartLegend::DockRight) {
        corner.x = m_plot.right - size.cx;
        m_plot.right = corner.x - Margin;
    } else {
        corner.y = m_plot.bottom - size.cy;
        m_plot.bottom = corner.y - Gap;
    }
    m_legendPlace = { corner, size };
    // Turns places within the legend into places in the DC.
    for (LegendEntry& entry : m_legend)
        entry.place.OffsetRect(corner);
}

int CChartPicture::WidestTick(AxisPos side) const
{
    int widest = 0;
    for (const ChartTick& tick : m_ticks[side])
        widest = std::max(widest, m_dc.GetTextExtent(tick.text).cx);
    return widest;
}

// From the axis to the far edge of its ticks' texts.
int CChartPicture::DepthOfTicks(AxisPos side) const
{
    if (side == CChartCtrl::LeftAxis || side == CChartCtrl::RightAxis)
        return TickLength + Gap + WidestTick(side);
    // A turned text of width w and height h reaches w * sin + h * cos downwards. At 30 degrees, 60
    // by 14 pixels need 42, with tick and gap 52.
    const double slope = Radians(m_chart.m_axes[side].m_slope);
    return TickLength + Gap + Round(WidestTick(side) * std::sin(slope) + m_lineHeight * std::cos(slope));
}

void CChartPicture::PlaceAxes()
{
    // Reads the texts in m_ticks, so it gives a useful depth only after the ticks of that side
    // were made.
    const auto depthOf = [this](AxisPos side) {
        const CChartAxis& axis = m_chart.m_axes[side];
        return axis.m_isVisible ? DepthOfTicks(side) + (axis.m_label.empty() ? 0 : m_lineHeight + Gap) : Gap;
    };
    // Each pass takes the axes' depths from this full room again; otherwise the second pass would
    // subtract them twice.
    const CRect free = m_plot;
    // The tick lists stay empty, so neither grid lines nor figures are drawn later.
    if (m_chart.m_series.empty()) // nothing to measure: axes without figures
        return m_plot.DeflateRect(Gap, Gap, Gap, Gap);
    // The ticks depend on the room, and the room on their texts: twice round settles it.
    for (int pass = 0; pass < 2; ++pass) {
        // A plot 320 high asks for 10 ticks; one 600 high would give 18 and is held to 14.
        for (const AxisPos side : { CChartCtrl::LeftAxis, CChartCtrl::RightAxis })
            m_ticks[side] = m_chart.m_axes[side].MakeTicks(std::min(MostTicks, m_plot.Height() / TickDistance));
        for (const AxisPos side : { CChartCtrl::BottomAxis, CChartCtrl::TopAxis }) {
            const CChartAxis& axis = m_chart.m_axes[side];
            // A first set at the usual distance only shows how wide the texts get; the second set
            // is spaced by that width.
            m_ticks[side] = axis.MakeTicks(m_plot.Width() / TickDistance);
            // Sloping texts may overlap sideways as long as their lines stay apart: with a line
            // height of 14 at 30 degrees, 16 / 0.5 = 32 pixels are enough, however long the texts
            // are.
            const int distance = axis.m_slope > 0 ? Round((m_lineHeight + 2) / std::sin(Radians(axis.m_slope))) : WidestTick(side) + Margin;
            m_ticks[side] = axis.MakeTicks(m_plot.Width() / std::max(1, distance));
        }
        m_plot = free;
        m_plot.DeflateRect(
            depthOf(CChartCtrl::LeftAxis), depthOf(CChartCtrl::TopAxis), depthOf(CChartCtrl::RightAxis), depthOf(CChartCtrl::BottomAxis));
    }
}

// Right and bottom lie outside a rectangle, hence the - 1: in a plot from 20 to 220 a share of 0
// falls on pixel 219 and a share of 1 on 20. Vertical axes count upwards, against the pixels.
int CChartPicture::PixelOf(AxisPos side, double value) const
{
    const CChartAxis& axis = m_chart.m_axes[side];
    const double share = axis.ShareOf(axis.PlaceOf(value));
    const bool isVertical = side == CChartCtrl::LeftAxis || side == CChartCtrl::RightAxis;
    return Round(isVertical ? m_plot.bottom - 1 - share * (m_plot.Height() - 1) : m_plot.left + share * (m_plot.Width() - 1));
}

// ---- Drawing

void CChartPicture::Draw()
{
    m_dc.IntersectClipRect(m_area);
    m_dc.FillSolidRect(m_area, m_ground);
    m_dc.SetBkMode(TRANSPARENT);
    for (const Title& title : m_titles) {
        m_dc.SelectObject(title.font);
        m_dc.SetTextColor(title.font == &TitleFont() ? m_text : m_dimText);
        m_dc.DrawText(title.text, title.place, OneLine | DT_CENTER);
    }
    m_dc.SelectObject(&TextFont());
    // Without room for a plot only the ground and the titles appear, and no legend either.
    if (m_plot.IsRectEmpty())
        return;

    m_dc.SetTextColor(m_dimText);
    // The order is the layering: grid and axes first, the series over them, the legend last
    // because it may lie on top of the plot.
    for (const AxisPos side : { CChartCtrl::LeftAxis, CChartCtrl::RightAxis }) {
        DrawGrid(side);
        DrawVerticalAxis(side);
    }
    for (const AxisPos side : { CChartCtrl::BottomAxis, CChartCtrl::TopAxis }) {
        DrawGrid(side);
        DrawHorizontalAxis(side);
    }
    DrawSeries();
    DrawLegend();
}

// Does not ask whether the axis is visible: ticks are made for hidden axes too, so a grid can
// stand without its axis.
void CChartPicture::DrawGrid(AxisPos side)
{
    if (!m_chart.m_axes[side].m_hasGrid)
        return;
    for (const ChartTick& tick : m_ticks[side]) {
        const int at = PixelOf(side, tick.value);
        if (side == CChartCtrl::LeftAxis || side == CChartCtrl::RightAxis)
            m_dc.DottedLine({ m_plot.left, at }, { m_plot.right, at }, GridStep, m_line);
        else
            m_dc.DottedLine({ at, m_plot.top }, { at, m_plot.bottom }, GridStep, m_line);
    }
}

void CChartPicture::DrawVerticalAxis(AxisPos side)
{
    const CChartAxis& axis = m_chart.m_axes[side];
    if (!axis.m_isVisible)
        return;
    const bool isLeft = side == CChartCtrl::LeftAxis;
    // The line stands one pixel outside the plot, so the series never cover it.
    const int x = isLeft ? m_plot.left - 1 : m_plot.right;
    const int depth = DepthOfTicks(side);
    // One pixel longer than the plot, to meet the line of the bottom axis in the corner.
    m_dc.FillSolidRect(x, m_plot.top, 1, m_plot.Height() + 1, m_line);
    for (const ChartTick& tick : m_ticks[side]) {
        const int y = PixelOf(side, tick.value);
        // Figures are aligned on the right at both sides. Beside a left axis that edge is next to
        // the ticks, beside a right axis it is the far end of their depth.
        const int textRight = isLeft ? x - TickLength - Gap / 2 : x + depth - Gap / 2;
        m_dc.FillSolidRect(isLeft ? x - TickLength : x + 1, y, TickLength, 1, m_line);
        m_dc.TextOut(textRight - m_dc.GetTextExtent(tick.text).cx, y - m_lineHeight / 2, tick.text);
    }
    const int labelLeft = isLeft ? x - depth - Gap - m_lineHeight : x + depth + Gap;
    // The text runs upwards from its start, so it begins half its length below the middle.
    DrawTurned(m_dc, { labelLeft, m_plot.CenterPoint().y + m_dc.GetTextExtent(axis.m_label).cx / 2 }, axis.m_label, Upright);
}

void CChartPicture::DrawHorizontalAxis(AxisPos side)
{
    const CChartAxis& axis = m_chart.m_axes[side];
    if (!axis.m_isVisible)
        return;
    const bool isBelow = side == CChartCtrl::BottomAxis;
    const int y = isBelow ? m_plot.bottom : m_plot.top - 1;
    const int depth = DepthOfTicks(side);
    const double slope = Radians(axis.m_slope);
    m_dc.FillSolidRect(m_plot.left, y, m_plot.Width(), 1, m_line);
    for (const ChartTick& tick : m_ticks[side]) {
        const int x = PixelOf(side, tick.value);
        const int width = m_dc.GetTextExtent(tick.text).cx;
        m_dc.FillSolidRect(x, isBelow ? y + 1 : y - TickLength, 1, TickLength, m_line);

        // The upper edge of the box around the turned text: close under the ticks, or at the far
        // end of the depth above them.
        const int top = isBelow ? y + TickLength + Gap / 2 : y - depth + Gap / 2;
        // TextOut wants the text's own upper left corner, which sinks below the top of that box as
        // the slope grows. At 90 degrees, 60 by 14 pixels start 7 left of the tick and 60 below
        // the top.
        const CPoint start { x - Round((width * std::cos(slope) + m_lineHeight * std::sin(slope)) / 2),
            top + Round(width * std::sin(slope)) };
        DrawTurned(m_dc, start, tick.text, axis.m_slope);
    }
    const int labelTop = isBelow ? y + depth + Gap : y - depth - Gap - m_lineHeight;
    m_dc.DrawText(axis.m_label, CRect(m_plot.left, labelTop, m_plot.right, labelTop + m_lineHeight), OneLine | DT_CENTER);
}

void CChartPicture::DrawLegend()
{
    if (m_legend.empty())
        return;
    if (m_chart.m_legend.m_place) { // it lies over the series
        CRect frame = m_legendPlace;
        frame.InflateRect(Gap, Gap / 2);
        m_dc.FillSolidRect(frame, m_ground);
        m_dc.Draw3dRect(frame, m_line, m_line);
    }
    m_dc.SetTextColor(m_text);
    // The binding copies each entry, so trimming its place leaves m_legend as it was for another
    // Draw.
    for (auto [serie, place] : m_legend) {
        place.right = std::min(place.right, m_legendPlace.right);
        // Leaves out entries with no room for a name behind the sample, and those below the height
        // the legend was cut to.
        if (place.Width() <= SampleWidth + Gap || place.bottom > m_legendPlace.bottom)
            continue;
        const CPoint middle { place.left + SampleWidth / 2, place.CenterPoint().y };
        const CChartSerie::Kind kind = serie->m_kind;
        // Samples have fixed sizes whatever the line width or point size of the series: a block
        // for areas, a thin stroke for lines, with a mark on it for a FixedLine.
        const int height = kind == CChartSerie::Bar || kind == CChartSerie::Surface ? SampleMark : 2;
        if (kind != CChartSerie::Points)
            m_dc.FillSolidRect(place.left, middle.y - height / 2, SampleWidth, height, ColorOf(*serie));
        if (kind == CChartSerie::Points || kind == CChartSerie::FixedLine)
            DrawMark(*serie, middle, SampleMark);
        place.left += SampleWidth + Gap;
        m_dc.DrawText(serie->m_name, place, OneLine);
    }
}
