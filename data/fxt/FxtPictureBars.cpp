// Price bars: candles, bars with ticks, close lines, the tower line, crosses and circles. Bars are collected by colour and
// drawn at once; those that share a column of pixels become one.

#include "data/charts/HollowBars.h"
#include "data/controls/GdiKit.h"
#include "data/controls/PaintHelper.h"
#include "data/fxt/FxtPicture.h"
#include "data/store/settings/UserSettings.h"
#include "modules/formulacalc/CalcInterface.h"

#include <algorithm>
#include <cmath>

namespace
{

// Draws the price series of a chart and the marks of a trade system. DrawPriceBars chooses the
// scale, the colours and the form, and hands over to one of the drawing methods. Candles take two
// steps: DrawCandles empties m_lines and m_rects, has them filled by kind of bar, and then paints
// each list in one colour. The close line and the tower borrow m_rects as well, so nothing in
// these lists may be expected to outlast a call. DrawColorKlines runs the candle path again on top
// of bars that are already drawn. The signal methods share GetSignalMarks, so a mark is looked for
// where it is drawn.
constexpr float level = 0.0001f;
enum Kind { Rising, Falling, Level };
// Continues the count of Kind, as the index of a fourth list in m_rects. Shadows of hollow bars
// stay in the Rising list of m_lines.
constexpr int Hollow = 3;     // rising bars with an inside
constexpr int signalSize = 4; // of a mark, from its middle

// A difference of up to 0.0001 counts as none, so that noise in the floats does not colour a bar:
// open 10 and close 10.00005 give Level.
Kind KindOf(const DayRecord& bar) { return bar.close > bar.open + level ? Rising : bar.open > bar.close + level ? Falling : Level; }

} // namespace

struct CFxtPicture::BarStyle
{
    // Indexed by Kind, so the order here must follow the enum.
    COLORREF colors[3];   // rising, falling, level
    bool isSolid = false; // rising bodies are filled as well
    int width = 1;
};

// A negative mappedPane means the pane's own scale. Otherwise the series comes from pane "number"
// but is placed on the scale of mappedPane, and the selection is compared with that pane too.
void CFxtPicture::DrawPriceBars(CDC* dc, int number, int slot, int drawing, int mappedPane)
{
    const FxtSeries& series = *m_layout.GetPane(number).series[static_cast<size_t>(slot)];
    const bool isOverlay = series.IsOverlay();
    // Leaves before m_overlayNumber is raised, so an overlay that is not drawn uses up no colour.
    if (isOverlay && m_bars.GetStyle() > 0)
        return;
    const int pane = mappedPane < 0 ? number : mappedPane;
    const ValueMap y = m_layout.MapOf(pane, slot);
    BarStyle style { { g_scheme[SchemeRise], g_scheme[SchemeFallBar], g_scheme[SchemeLevel] }, g_settings.solidRise,
        g_settings.boldKlines ? 2 : 1 };
    // Each drawn overlay takes the next number, so its colour depends on the order in which the
    // overlays are drawn.
    if (isOverlay)
        std::ranges::fill(style.colors, GetOverlayColor(m_overlayNumber++));

    // A chart with coloured bars has all others in one colour.
    const bool isColored = pane == 0 && number == 0 && m_panes.FindSeries(0, ColorBarFormula);
    if (isColored && !isOverlay && drawing <= BarDrawing)
        std::ranges::fill(
            style.colors, IsDarkColor(g_scheme[SchemeBackground]) ? KitPalette[PaletteColors - 1] : g_scheme[SchemeOtherLines]);

    // This style wins over the form asked for in "drawing", but only in the main pane.
    if (m_bars.GetStyle() == 2 && !isOverlay && pane == 0)
        DrawCrossesAndCircles(dc, series, y);
    else if (drawing == CandleDrawing || drawing == BarDrawing)
        DrawCandles(dc, series, y, style, drawing, nullptr);
    else if (drawing == CloseDrawing || drawing == CloseStepDrawing)
        DrawCloseLine(dc, series, y, style.colors[Rising], drawing == CloseStepDrawing);
    else
        DrawTower(dc, series, y);
    // Has to follow the plain bars: it paints over them, and its calls of DrawCandles empty the
    // shared lists.
    if (isColored && !isOverlay && drawing <= BarDrawing && m_bars.GetStyle() != 2)
        DrawColorKlines(dc, series, y, drawing);

    // Bars show as selected for their own slot, and also when the colouring formula is selected,
    // because a click on such bars selects that formula.
    const bool isSelected = m_marks.selection.isActive && m_marks.selection.pane == pane
        && ((m_marks.selection.slot == slot && m_marks.selection.kind == KlineSeries)
            || (m_marks.selection.kind == ColorBarFormula && !isOverlay));
    if (!isSelected)
        return;
    // Handles of a selected series: every sixth bar is a candidate, and one is set only if it lies
    // more than 40 pixels beyond the last. With 8 pixels a bar the candidates are 48 apart and
    // each gets one; with 5 they are 30 apart and every second does.
    for (int i = 0, last = 0; i < m_layout.m_barsShown; i += 6) {
        const DayRecord& bar = series.bars[static_cast<size_t>(m_layout.m_firstBar + i)];
        const int x = m_layout.GetMiddle(i);
        if (IsGapBar(bar) || x - last <= 40)
            continue;
        const int at = y(static_cast<double>(bar.close));
        dc->FillSolidRect(x - 2, at - 2, 5, 5, g_scheme[SchemeLevel]);
        last = x;
    }
}

// With "only", a line of a formula for each bar, the others are left out.
void CFxtPicture::DrawCandles(
    CDC* dc, const FxtSeries& series, const ValueMap& y, const BarStyle& style, int drawing, const std::vector<float>* only)
{
    // The lists still hold the shapes of the last call. Left in, they would be painted again in
    // the colours of this one.
    for (auto& lines : m_lines)
        lines.clear();
    for (auto& rects : m_rects)
        rects.clear();
    const auto first = static_cast<size_t>(m_layout.m_firstBar);
    const int count = std::min(m_layout.m_barsShown, static_cast<int>(series.bars.size()) - m_layout.m_firstBar);
    const std::span shown(series.bars.data() + first, static_cast<size_t>(std::max(count, 0)));
    // Moved on by the same number of bars as "shown", so that one index serves both. The line must
    // therefore reach to the last bar shown.
    const float* onlyShown = only ? only->data() + first : nullptr;
    // Without room for a body on either side of the middle, the form of the bars no longer matters
    // and each column of pixels gets a plain line.
    if (m_layout.HalfBody() == 0)
        CollectColumns(shown, y, onlyShown);
    else
        CollectCandles(shown, y, style, drawing, onlyShown);

    // Bodies come before shadows within a kind, and level bars last, so they lie on top where
    // neighbours overlap. Hollow bodies have no colour of their own and go with the rising ones.
    for (const Kind kind : { Rising, Falling, Level }) {
        dc->FillRects(m_rects[kind], style.colors[kind]);
        if (kind == Rising)
            DrawHollowBars(dc, m_rects[Hollow], style.colors[kind], style.width);
        dc->VerticalLines(m_lines[kind], style.colors[kind]);
    }
}

// One line for each column of pixels, coloured by the first open and the last close in it.
void CFxtPicture::CollectColumns(std::span<const DayRecord> bars, const ValueMap& y, const float* only)
{
    // There is no step in this loop, because the inner one moves i on. It always takes at least
    // one bar, as the first has the column's own x. Middles of 5, 5, 6 give two rounds, with two
    // bars and one.
    for (size_t i = 0; i < bars.size();) {
        const int x = m_layout.m_middles[i];
        DayRecord whole = bars[i];
        bool isEmpty = true;
        for (; i < bars.size() && m_layout.m_middles[i] == x; ++i) {
            const DayRecord& bar = bars[i];
            if (IsGapBar(bar) || (only && !IsColored(only[i])))
                continue;
            // The first usable bar replaces the placeholder, so that its open is kept. A bar from
            // 10 to 11 followed by one from 11 to 9.5 becomes one from 10 to 9.5, which is falling
            // although it began with a rise.
            if (isEmpty)
                whole = bar;
            whole.high = std::max(whole.high, bar.high);
            whole.low = std::min(whole.low, bar.low);
            whole.close = bar.close;
            isEmpty = false;
        }
        if (isEmpty)
            continue;
        const int top = y(static_cast<double>(whole.high)), bottom = y(static_cast<double>(whole.low));
        // On a flipped scale the high lies below the low, hence the sorting. The added 1 leaves a
        // line of one pixel where both are equal.
        m_lines[KindOf(whole)].push_back({ x, std::min(top, bottom), std::max(top, bottom) + 1 });
    }
}

// Only sorts shapes into the lists and paints nothing. Bodies and ticks go to m_rects, shadows and
// stems to m_lines, both by kind; framed bodies go to the Hollow list.
void CFxtPicture::CollectCandles(std::span<const DayRecord> bars, const ValueMap& y, const BarStyle& style, int drawing, const float* only)
{
    const int half = m_layout.HalfBody();
    for (size_t i = 0; i < bars.size(); ++i) {
        const DayRecord& bar = bars[i];
        if (IsGapBar(bar) || (only && !IsColored(only[i])))
            continue;
        const Kind kind = KindOf(bar);
        const int x = m_layout.m_middles[i];
        int high = y(static_cast<double>(bar.high)), low = y(static_cast<double>(bar.low));
        const int open = y(static_cast<double>(bar.open)), close = y(static_cast<double>(bar.close));
        // Only high and low are put in order of the screen. Open and close stay as they are, since
        // the ticks of a bar must tell them apart.
        if (high > low)
            std::swap(high, low);
        const int top = std::min(open, close), bottom = std::max(open, close);
        auto& lines = m_lines[kind];
        auto& rects = m_rects[kind];
        // The open is a tick to the left, the close one to the right. With x = 50 and half = 3
        // they cover columns 47 to 49 and 50 to 53; the stem fills column 50 for both.
        if (drawing == BarDrawing) {
            lines.push_back({ x, high, low + 1 });
            rects.push_back({ x - half, open, x, open + style.width });
            rects.push_back({ x, close, x + half + 1, close + style.width });
            continue;
        }
        const bool isFramed = kind == Rising && !style.isSolid;
        // A frame needs something to enclose. At width 1 a body from 100 to 101 is filled instead,
        // while one from 100 to 102 is hollow if half is at least 1.
        const bool hasInside = bottom - top > style.width && half >= style.width;
        (isFramed && hasInside ? m_rects[Hollow] : rects).push_back({ x - half, top, x + half + 1, bottom + 1 });
        // The shadow of a framed body is cut in two, or it would run through the open inside. For
        // a body from 100 to 110 with high at 90 and low at 120, width 1 gives 90 to 100 and 111
        // to 121, ends excluded; width 2 gives 90 to 101 and 110 to 121, one pixel into the frame.
        if (isFramed) {
            const int overlap = style.width - 1; // with a wide frame, whose lower end is rounded on its own
            if (high < top)
                lines.push_back({ x, high, top + overlap });
            if (low > bottom)
                lines.push_back({ x, bottom + 1 - overlap, low + 1 });
        } else {
            // A filled body has the colour of its shadow, so one line can run through it.
            lines.push_back({ x, high, low + 1 });
        }
    }
    for (auto& lines : m_lines) {
        // The size is taken before the loop, since the loop itself appends and would otherwise
        // never end. A line at x = 50 gets a copy at 49.
        for (size_t i = 0, shadows = style.width > 1 ? lines.size() : 0; i < shadows; ++i) { // bold ones have a second column
            lines.push_back(lines[i]);
            --lines.back().x;
        }
    }
}

// Gap bars add no point, so the line runs straight on from the bar before a gap to the one after
// it. Points keep their fractions here; only the dots are rounded to pixels.
void CFxtPicture::DrawCloseLine(CDC* dc, const FxtSeries& series, const ValueMap& y, COLORREF color, bool withDots)
{
    m_points.clear();
    for (int i = 0; i < m_layout.m_barsShown; ++i) {
        const DayRecord& bar = series.bars[static_cast<size_t>(m_layout.m_firstBar + i)];
        if (!IsGapBar(bar))
            m_points.push_back({ static_cast<float>(m_layout.GetMiddle(i)), static_cast<float>(y.Place(static_cast<double>(bar.close))) });
    }
    const CPen pen(PS_SOLID, g_settings.boldKlines ? 2 : 1, color);
    const CPen* before = dc->SelectObject(&pen);
    dc->Curve(m_points);
    constexpr double wideStep = 6;
    std::vector<CRect>& dots = m_rects[0];
    // Emptied even when no dots are wanted, because the list is painted below in any case and may
    // still hold bodies of candles.
    dots.clear();
    for (size_t i = 0; withDots && i < m_points.size(); ++i) {
        const int x = static_cast<int>(m_points[i].x), top = static_cast<int>(m_points[i].y + 0.5f);
        // Where bars stand closer than six pixels, a small cross of two rectangles replaces the
        // circle. At (20, 30) it covers columns 19 to 21 of row 30 and rows 29 to 31 of column 20.
        if (m_layout.BarStep() >= wideStep)
            g_GdiKit.DrawCircle(dc, x, top, color, 3);
        else
            dots.insert(dots.end(), { { x - 1, top, x + 2, top + 1 }, { x, top - 1, x + 1, top + 2 } });
    }
    dc->FillRects(dots, color);
    dc->SelectObject(before);
}

// Red while it rises above the bar before, green below it; where it turns over, the column has both.
void CFxtPicture::DrawTower(CDC* dc, const FxtSeries& series, const ValueMap& y)
{
    const int half = m_layout.HalfBody();
    auto& red = m_rects[Rising];
    auto& green = m_rects[Falling];
    red.clear();
    green.clear();
    // A column needs the two closes before it, so the first two bars shown get none. A gap in any
    // of the three leaves the column out.
    for (int i = 2; i < m_layout.m_barsShown; ++i) {
        const size_t bar = static_cast<size_t>(m_layout.m_firstBar + i);
        if (IsGapBar(series.bars[bar]) || IsGapBar(series.bars[bar - 1]) || IsGapBar(series.bars[bar - 2]))
            continue;
        const double c0 = static_cast<double>(series.bars[bar - 2].close), c1 = static_cast<double>(series.bars[bar - 1].close),
                     c2 = static_cast<double>(series.bars[bar].close);
        const int x = m_layout.GetMiddle(i);
        const auto box = [&](std::vector<CRect>& boxes, double from, double to) {
            const int a = y(from), b = y(to);
            boxes.push_back({ x - half, std::min(a, b), x + half + 1, std::max(a, b) + 1 });
        };
        // The span of the column before, which decides where the colour changes. After closes of
        // 12 and 10, a close of 13 gives green from 10 to 12 and red from 12 to 13. After 10 and
        // 12, a close of 11 gives only red from 12 to 11.
        const double high = std::max(c1, c0), low = std::min(c1, c0);
        // Equal closes continue a rise, so three equal ones give a red box one pixel high.
        if (c1 <= c2 && c0 <= c1)
            box(red, c1, c2);
        else if (c1 > c2 && c0 > c1)
            box(green, c1, c2);
        else if (c1 <= c2) { // it turns upwards
            box(green, low, std::min(c2, high));
            if (c2 > high)
                box(red, high, c2);
        } else {
            box(red, high, std::max(c2, low));
            if (c2 < low)
                box(green, low, c2);
        }
    }
    dc->FillRects(red, g_scheme[SchemeRise]);
    dc->FillRects(green, g_scheme[SchemeFall]);
}

void CFxtPicture::DrawCrossesAndCircles(CDC* dc, const FxtSeries& series, const ValueMap& y)
{
    // One bar has no distance to a neighbour, and the division below would be by zero.
    if (m_layout.m_barsShown < 2)
        return;
    const CRect& plot = m_layout.GetPane(0).rcPlot;
    // The mean distance between bars is also the height of a row: middles from 4 to 204 with 21
    // bars give 10. At least 2 keeps the step of the loop above zero and half of it at one pixel
    // or more.
    const int size = std::max((m_layout.m_middles.back() - m_layout.m_middles.front()) / (m_layout.m_barsShown - 1), 2);
    const CPen rise(PS_SOLID, 1, g_scheme[SchemeRise]), fall(PS_SOLID, 1, g_scheme[SchemeFallBar]);
    const CPen* before = dc->SelectObject(&rise);
    for (int i = m_layout.m_barsShown - 1; i >= 0; --i) {
        const size_t number = static_cast<size_t>(m_layout.m_firstBar + i);
        const DayRecord& bar = series.bars[number];
        // Compared with the close before, not with the bar's own open. The very first bar has none
        // before it and counts as rising.
        const bool isRising = number == 0 || bar.close + level >= series.bars[number - 1].close;
        const int high = y(static_cast<double>(m_layout.m_isFlipped ? bar.low : bar.high)),
                  low = y(static_cast<double>(m_layout.m_isFlipped ? bar.high : bar.low));
        // Moves both ends to a grid of rows, counted from the plot's top and from its bottom. With
        // size 10, a plot from 20 to 220, a high at 47 and a low at 93, marks stand from 40 to
        // 100.
        const int top = plot.top + size * ((high - plot.top) / size);
        const int bottom = plot.bottom - size * ((plot.bottom - low) / size);
        dc->SelectObject(isRising ? &rise : &fall);
        for (int at = top; at <= bottom; at += size) {
            if (isRising)
                g_GdiKit.DrawXMark(dc, m_layout.GetMiddle(i), at, size / 2);
            else
                g_GdiKit.DrawCircle(dc, m_layout.GetMiddle(i), at, CLR_INVALID, size / 2); // with the selected brush
        }
    }
    dc->SelectObject(before);
}

// Bars for which a line of the coloured bars' formula holds are drawn once more, in the line's colour.
void CFxtPicture::DrawColorKlines(CDC* dc, const FxtSeries& series, const ValueMap& y, int drawing)
{
    const FxtSeries* colors = m_panes.FindSeries(0, ColorBarFormula);
    if (!colors || !colors->info)
        return;
    for (size_t j = 0; j < colors->lines.size(); ++j) {
        // DrawCandles reads the line at every bar shown without checking its length, so a shorter
        // one is passed over here.
        if (colors->lines[j].size() < static_cast<size_t>(m_bars.GetCount()))
            continue;
        const FormulaLine& line = colors->info->lines[j];
        constexpr int onLight = 70; // percent: the palette is made for a dark ground, its yellow vanishes on white
        const COLORREF own = KitPalette[std::clamp(line.style, 0, PaletteColors - 1)];
        const COLORREF color = IsDarkColor(g_scheme[SchemeBackground]) ? own : CPaintHelper::MixColors(own, onLight, RGB(0, 0, 0));
        const BarStyle style { { color, color, color }, g_settings.solidRise, g_settings.boldKlines ? 2 : 1 };
        // Lines are drawn in order, so where several hold for one bar the last one gives its
        // colour.
        DrawCandles(dc, series, y, style, drawing, &colors->lines[j]);
    }
}

// ---- Signals

int CFxtPicture::GetSignalY(size_t number, const DayRecord& bar) const
{
    const SignalMark& mark = SignalMarks[number];
    // A buy mark stands beyond the low and a sell mark beyond the high, so the way is down for one
    // and up for the other, and the reverse on a flipped scale. A low at y = 200 with a distance
    // of 10 puts the mark at 210, or at 190 if flipped.
    const int way = mark.isBuy != m_layout.m_isFlipped ? 1 : -1;
    return m_layout.ValueToY(0, static_cast<double>(mark.isBuy ? bar.low : bar.high), 0) + way * mark.distance;
}

std::vector<CPoint> CFxtPicture::GetSignalMarks(const FxtSeries& series, size_t number) const
{
    std::vector<CPoint> marks;
    // Also guards GetSignalY, which looks up SignalMarks without a check of its own.
    if (number >= std::size(SignalMarks) || series.lines[number].size() < static_cast<size_t>(m_bars.GetCount()))
        return marks;
    for (int i = 0; i < m_layout.m_barsShown; ++i) {
        const auto bar = static_cast<size_t>(m_layout.m_firstBar + i);
        if (IsSignal(series.lines[number][bar]))
            marks.emplace_back(m_layout.GetMiddle(i), GetSignalY(number, m_bars.GetBars()[bar]));
    }
    return marks;
}

// Whether a trade system's mark reaches into a place of the picture.
bool CFxtPicture::HasSignalsAt(CRect place) const
{
    const FxtSeries* system = m_panes.FindSeries(0, SystemFormula);
    // Marks are known by their middle. Widening the place by half a mark finds those that only
    // reach in: with a left edge at 100, a mark at 97 counts, as its corner is at 101.
    place.InflateRect(signalSize, signalSize);
    for (size_t j = 0; system && j < system->lines.size(); ++j) {
        if (std::ranges::any_of(GetSignalMarks(*system, j), [&](CPoint mark) { return place.PtInRect(mark); }))
            return true;
    }
    return false;
}

void CFxtPicture::DrawTradeSystem(CDC* dc, int slot)
{
    const FxtSeries& series = *m_layout.GetPane(0).series[static_cast<size_t>(slot)];
    const bool isSelected = m_marks.selection.isActive && m_marks.selection.kind == SystemFormula;
    for (size_t j = 0; j < std::min(series.lines.size(), std::size(SignalMarks)); ++j) {
        const bool isBuy = SignalMarks[j].isBuy;
        const COLORREF color = g_scheme[isBuy ? SchemeRise : SchemeFall];
        // A selection changes only the outline; the filling still tells buying from selling.
        const CPen pen(PS_SOLID, 1, isSelected ? g_scheme[SchemeLevel] : color);
        const CBrush brush(color);
        const CPen* penBefore = dc->SelectObject(&pen);
        const CBrush* brushBefore = dc->SelectObject(&brush);
        for (const auto [x, y] : GetSignalMarks(series, j)) {
            const int way = isBuy != m_layout.m_isFlipped ? signalSize : -signalSize; // the tip points at the bar
            // With a middle at y = 210 and way = 4, the tip is at 206 and the base at 214, so the
            // triangle points up to the bar above it.
            const CPoint corners[] = { { x, y - way }, { x - signalSize, y + way }, { x + signalSize, y + way } };
            dc->Polygon(corners, static_cast<int>(std::size(corners)));
        }
        // Pen and brush belong to this round of the loop, so the former ones must be selected
        // again before it ends.
        dc->SelectObject(penBefore);
        dc->SelectObject(brushBefore);
    }
}
