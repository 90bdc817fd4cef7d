// Lines, figures and paths of a device context.

#include "platform/ui/native/Context.h"

#include <QtGui/QPainterPath>

namespace
{

Dashes DashesOf(int style, int line)
{
    static constexpr std::array<std::array<int, 6>, 5> lengths { { { 1 }, { 6, 3 }, { 1, 3 }, { 6, 3, 1, 3 }, { 6, 3, 1, 3, 1, 3 } } };
    // Limits the longest pattern, 17 units, to 102 entries.
    const int unit = std::min(line, 6);
    Dashes dashes;
    dashes.period = 0;
    bool on = true;
    // Shorter patterns are padded with zeros, which add no entries.
    for (int length : lengths[static_cast<size_t>(style)]) {
        for (int i = 0; i < length * unit; ++i)
            dashes.on[static_cast<size_t>(dashes.period++)] = on;
        on = !on;
    }
    return dashes;
}

// Wide pens count as solid whatever their style, and PS_NULL, which draws nothing, is shut out as
// well.
bool IsDashed(const CPen& pen) { return pen.m_width <= 1 && pen.m_style > PS_SOLID && pen.m_style < PS_NULL; }

// A wide line covers a pixel more to the left or above when it can't lie evenly.
double Middle(const CDC::State& state, int width) { return width % 2 ? (state.line - 1) / 2.0 : -0.5; }

// Qt works out the outline of the stroke with round ends and corners, but the filling is done here
// by spans, with the pen's ink like all other lines. The points must not be empty.
void StrokeWide(CDC::State& state, const std::vector<PointF>& points, bool closed, const CPen& pen)
{
    const double middle = Middle(state, pen.m_width);
    QPainterPath path;
    path.moveTo(points[0].x + middle, points[0].y + middle);
    for (size_t i = 1; i < points.size(); ++i)
        path.lineTo(points[i].x + middle, points[i].y + middle);
    if (closed)
        path.closeSubpath();
    QPainterPathStroker stroker;
    stroker.setWidth(pen.m_width * state.ratio);
    stroker.setJoinStyle(Qt::RoundJoin);
    stroker.setCapStyle(Qt::RoundCap);
    std::vector<std::vector<PointF>> outlines;
    for (const QPolygonF& polygon : stroker.createStroke(path).toSubpathPolygons()) {
        auto& outline = outlines.emplace_back();
        for (QPointF at : polygon)
            outline.push_back({ at.x(), at.y() });
    }
    FillSpans(state.Target(), PolygonSpans(outlines, true, state.ClipBox()), state.PenInk(pen.m_color));
}

// Reads points[0], so there must be at least one point. The extra 1 is there because right and
// bottom lie just outside.
CRect Around(const std::vector<PointF>& points, int margin)
{
    double left = points[0].x, right = left, top = points[0].y, bottom = top;
    for (PointF at : points) {
        left = std::min(left, at.x);
        right = std::max(right, at.x);
        top = std::min(top, at.y);
        bottom = std::max(bottom, at.y);
    }
    return { static_cast<int>(left) - margin, static_cast<int>(top) - margin, static_cast<int>(right) + margin + 1,
        static_cast<int>(bottom) + margin + 1 };
}

// Through points of the picture, each line without its last pixel.
void Stroke(CDC::State& state, const std::vector<PointF>& points, bool closed)
{
    const CPen& pen = *state.tools.pen;
    if (pen.m_style == PS_NULL || points.size() < 2)
        return;
    // Reported before the ways part, so that thin and wide lines are both covered. A wide pen
    // reaches beyond its points, hence the larger margin.
    state.Touch(Around(points, std::max(state.line, static_cast<int>(pen.m_width * state.ratio) + 1)));
    if (pen.m_width > 1)
        return StrokeWide(state, points, closed, pen);

    const Canvas& canvas = state.Target();
    const Ink ink = state.PenInk(pen.m_color);
    const bool dashed = IsDashed(pen);
    // A solid pen gets a table too, only for its period of 1: the remainder below needs a divisor
    // that isn't zero.
    const Dashes dashes = DashesOf(dashed ? pen.m_style : PS_SOLID, state.line);
    const auto pixel = [](PointF at) {
        // Rounds to the nearest pixel with floor, since a cast alone cuts towards zero: -1.6 must
        // become -2, not -1.
        return CPoint { static_cast<int>(std::floor(at.x + 0.5)), static_cast<int>(std::floor(at.y + 0.5)) };
    };
    int phase = 0;
    CPoint from = pixel(points[0]);
    // A closed figure takes one round more, and the remainder leads it back to the first point:
    // with four points, i = 4 draws the line from point 3 to point 0.
    for (size_t i = 1; i < points.size() + closed; ++i) {
        const CPoint to = pixel(points[i % points.size()]);
        canvas.Line(from, to, ink, state.line, dashed ? &dashes : nullptr, phase);
        // A line has as many steps as its longer side, and the pattern goes on around the corner
        // from there. With a period of 9, a side of 14 lets the next begin at 5.
        phase = (phase + std::max(std::abs(to.x - from.x), std::abs(to.y - from.y))) % dashes.period;
        from = to;
    }
}

// One line between pixels of the program.
void DrawLine(CDC::State& state, CPoint from, CPoint to)
{
    // Three ways: straight solid lines of any width are filled rectangles, wide slanting ones go
    // to Stroke, and thin slanting or dashed ones are drawn step by step. Nothing is drawn from a
    // point to itself, as the last pixel is left out anyway.
    const CPen& pen = *state.tools.pen;
    if (pen.m_style == PS_NULL || from == to)
        return;
    const Ink ink = state.PenInk(pen.m_color);
    const int width = std::max(1, pen.m_width);
    if (!IsDashed(pen) && (from.x == to.x || from.y == to.y)) {
        // The last pixel is left out, whichever way it goes.
        const bool across = from.y == to.y;
        // From 4 to 10 this covers 4 to 9. Backwards, from 10 to 4, the pixel left out is 4, so
        // the rectangle has to run from 5 up to 11.
        CRect area(from.x, from.y, to.x, to.y);
        if (across ? to.x < from.x : to.y < from.y)
            area = across ? CRect(to.x + 1, to.y, from.x + 1, from.y) : CRect(to.x, to.y + 1, from.x, from.y + 1);
        const int thick = width == 1 ? state.line : std::max(1, state.Scale(width));
        if (across) {
            // A wide line lies around its points: with width 3 it begins one pixel of the program
            // above.
            const int top = state.Y(from.y - width / 2);
            // The end is the start of the last pixel plus a line's thickness, so that the last
            // pixel is as long as a line is thick on a scaled screen.
            state.FillArea({ state.X(area.left), top, state.X(area.right - 1) + state.line, top + thick }, ink);
        } else {
            const int left = state.X(from.x - width / 2);
            state.FillArea({ left, state.Y(area.top), left + thick, state.Y(area.bottom - 1) + state.line }, ink);
        }
        return;
    }
    const CPoint start { state.X(from.x), state.Y(from.y) };
    const CPoint end { state.X(to.x), state.Y(to.y) };
    // Only slanting lines get here with a width above 1, because dashed pens are thin.
    if (width > 1)
        return Stroke(state, { { double(start.x), double(start.y) }, { double(end.x), double(end.y) } }, false);
    state.Touch({ std::min(start.x, end.x), std::min(start.y, end.y), std::max(start.x, end.x) + state.line,
        std::max(start.y, end.y) + state.line });
    if (!IsDashed(pen))
        return state.Target().Line(start, end, ink, state.line);
    // The phase lives in the state, so that lines drawn one after another carry on a single
    // pattern. MoveTo and Polyline set it back to 0, and solid lines don't advance it.
    const Dashes dashes = DashesOf(pen.m_style, state.line);
    state.Target().Line(start, end, ink, state.line, &dashes, state.dashPhase);
    state.dashPhase = (state.dashPhase + std::max(std::abs(end.x - start.x), std::abs(end.y - start.y))) % dashes.period;
}

PointF ToPicture(const CDC::State& state, CPoint at) { return { double(state.X(at.x)), double(state.Y(at.y)) }; }

std::vector<PointF> ToPicture(const CDC::State& state, const CPoint* points, int count)
{
    std::vector<PointF> result;
    for (int i = 0; i < count; ++i)
        result.push_back(ToPicture(state, points[i]));
    return result;
}

// Points are stored in pixels of the picture, converted when they are recorded and not when the
// path is drawn.
void Record(CDC::State& state, std::vector<PointF> points, bool closed) { state.path.push_back({ std::move(points), closed }); }

// Continues from the last point, which is there already.
void AddBezier(std::vector<PointF>& points, PointF b, PointF c, PointF d)
{
    // Replaces the curve by short straight lines. The points must not be empty.
    const PointF a = points.back();
    // The way by the two pulling points is never shorter than the curve. One step for every 4
    // pixels of it is therefore fine enough: a length of 100 gives 25 steps, within the limits of
    // 8 and 200.
    const double length = std::hypot(b.x - a.x, b.y - a.y) + std::hypot(c.x - b.x, c.y - b.y) + std::hypot(d.x - c.x, d.y - c.y);
    const int steps = std::clamp(static_cast<int>(length / 4), 8, 200);
    for (int i = 1; i <= steps; ++i) {
        // At the last step t is 1 and only d has weight, so the next curve starts exactly where
        // this one ends.
        const double t = double(i) / steps;
        const double s = 1 - t;
        const double wa = s * s * s, wb = 3 * s * s * t, wc = 3 * s * t * t, wd = t * t * t;
        points.push_back({ wa * a.x + wb * b.x + wc * c.x + wd * d.x, wa * a.y + wb * b.y + wc * c.y + wd * d.y });
    }
}

// The part of an ellipse between two rays from its middle, counter-clockwise; the whole where they are one.
struct Sector
{
    PointF middle;
    // Both are directions seen from the middle, not places in the picture, and their lengths may
    // differ.
    PointF start;
    PointF end;

    // As y grows downwards, the signs are the reverse of the usual ones: from (1, 0), to the
    // right, to (0, -1), upwards, gives 1.
    static double Turn(PointF a, PointF b) { return a.y * b.x - a.x * b.y; } // above 0: b lies counter-clockwise of a
    bool Holds(double x, double y) const
    {
        const PointF at { x - middle.x, y - middle.y };
        // Less than half a turn: a point must lie past the start and before the end.
        if (Turn(start, end) > 0)
            return Turn(start, at) >= 0 && Turn(at, end) >= 0;
        // Half a turn or more: it is easier to ask whether the point lies in the gap from the end
        // on to the start. With both rays in one direction that gap is empty, which gives the
        // whole ellipse.
        return !(Turn(end, at) > 0 && Turn(at, start) > 0);
    }

    // Tests each pixel by its middle and joins neighbours into runs again. One row may come out in
    // two pieces: 0 to 10 with 4 and 5 outside gives 0 to 4 and 6 to 10.
    Spans Cut(const Spans& figure) const
    {
        Spans result;
        for (const RowSpan& row : figure) {
            for (int x = row.left; x < row.right; ++x) {
                if (!Holds(x + 0.5, row.y + 0.5))
                    continue;
                if (!result.empty() && result.back().y == row.y && result.back().right == x)
                    ++result.back().right;
                else
                    result.push_back({ row.y, x, x + 1 });
            }
        }
        return result;
    }

    // Where a ray leaves the ellipse.
    CPoint Rim(PointF ray, const CRect& area) const
    {
        const double rx = (area.Width() - 1) / 2.0, ry = (area.Height() - 1) / 2.0;
        // How many times the ray reaches the rim. A ray of (20, 0) in an ellipse of radius 10
        // gives 2, and dividing by it ends on the rim. The 0.5 keeps areas one pixel wide or high
        // from dividing by zero.
        const double size = std::hypot(ray.x / std::max(rx, 0.5), ray.y / std::max(ry, 0.5));
        // A ray without length has no direction, so the middle stands in for the rim.
        if (size == 0)
            return Centre();
        return { static_cast<int>(std::floor(middle.x + ray.x / size)), static_cast<int>(std::floor(middle.y + ray.y / size)) };
    }
    CPoint Centre() const { return { static_cast<int>(std::floor(middle.x)), static_cast<int>(std::floor(middle.y)) }; }
};

Sector SectorOf(const CDC::State& state, const CRect& area, CPoint start, CPoint end)
{
    const PointF middle { (area.left + area.right) / 2.0, (area.top + area.bottom) / 2.0 };
    const auto ray = [&](CPoint at) {
        // Aims at the middle of the program's pixel, which is state.line pixels wide on the
        // screen.
        return PointF { state.X(at.x) + state.line / 2.0 - middle.x, state.Y(at.y) + state.line / 2.0 - middle.y };
    };
    return { middle, ray(start), ray(end) };
}

// The two parts are kept separate so that Arc and Pie can cut each one before DrawFigure gives the
// inside to the brush and the edge to the pen.
struct Figure
{
    Spans edge;
    Spans inside;
};

// Parts a figure into what the pen and what the brush draws.
template <typename Shape>
Figure PartFigure(const CDC::State& state, CRect area, Shape shape)
{
    // `shape` makes the spans for a rectangle. Its second argument says how far the rectangle was
    // drawn in, which rounded corners need to know.
    const CPen& pen = *state.tools.pen;
    Figure figure;
    // Without a pen the brush gets the whole figure, edge included.
    if (pen.m_style == PS_NULL) {
        figure.inside = shape(area, 0);
        return figure;
    }
    const int thick = std::max(state.line, pen.m_width > 1 ? state.Scale(pen.m_width) : 0);
    if (thick == 1) {
        SplitEdge(shape(area, 0), &figure.edge, &figure.inside);
        return figure;
    }
    // A wide edge is the difference of two figures. A pen of 4 at scale 1 grows the rectangle by 2
    // and then draws it in by 4, so that half the edge lies outside and half inside. Taking the
    // inside away from the outer figure leaves no pixel to both, which matters in XOR mode.
    const int out = pen.m_width > 1 ? state.Scale(pen.m_width / 2) : 0;
    area.InflateRect(out, out);
    const Spans outer = shape(area, 0);
    area.DeflateRect(thick, thick);
    figure.inside = shape(area, thick);
    figure.edge = Without(outer, figure.inside);
    return figure;
}

void DrawFigure(CDC::State& state, const Figure& figure, const CRect& area)
{
    state.Touch({ area.left - 16, area.top - 16, area.right + 16, area.bottom + 16 });
    state.FillSpansWithBrush(figure.inside, *state.tools.brush);
    FillSpans(state.Target(), figure.edge, state.PenInk(state.tools.pen->m_color));
}

std::vector<PointF> EllipsePoints(const CRect& area, const Sector* sector)
{
    // The points run through pixels, so 11 pixels have a radius of 5: from the first one to the
    // last one.
    const double rx = (area.Width() - 1) / 2.0, ry = (area.Height() - 1) / 2.0;
    const PointF middle { area.left + rx, area.top + ry };
    double from = 0;
    double sweep = 2 * M_PI;
    if (sector) {
        // Dividing by the radii turns the ray's direction into the angle the cosine and sine below
        // expect. In a flat ellipse the two differ.
        const auto angle = [&](PointF ray) { return std::atan2(-ray.y / std::max(ry, 0.5), ray.x / std::max(rx, 0.5)); };
        from = angle(sector->start);
        sweep = angle(sector->end) - from;
        // Brings the sweep above 0: from 170 to -170 degrees is -340, which becomes 20. Equal rays
        // become a full turn, as in Sector.
        if (sweep <= 0)
            sweep += 2 * M_PI;
    }
    // About one step for every 4 pixels or less, until the limit of 400 is reached. With both
    // radii 50 a full turn takes 157 steps.
    const int steps = std::clamp(static_cast<int>((rx + ry) * sweep / 4), 8, 400);
    std::vector<PointF> points;
    for (int i = 0; i <= steps; ++i) {
        const double angle = from + sweep * i / steps;
        // Minus, because y grows downwards while the angle runs counter-clockwise.
        points.push_back({ middle.x + rx * std::cos(angle), middle.y - ry * std::sin(angle) });
    }
    return points;
}

// Far larger than any screen: rows would take more time and room than the few points that show.
bool IsHuge(const CRect& area) { return std::max(area.Width(), area.Height()) > 1 << 14; }

// Thin rectangles are lines: on a scaled screen all are equally thick, wherever they stand.
CRect SolidArea(const CDC::State& state, const CRect& rect)
{
    // Only a size of exactly 1 is replaced; larger rectangles keep the edges of Area.
    CRect area = state.Area(rect);
    if (rect.Width() == 1)
        area.right = area.left + state.line;
    if (rect.Height() == 1)
        area.bottom = area.top + state.line;
    return area;
}

void DrawPoints(CDC::State& state, const std::vector<PointF>& points, bool closed)
{
    // An open row of points, such as an arc, has no inside for the brush.
    if (closed)
        state.FillSpansWithBrush(PolygonSpans({ points }, false, state.ClipBox()), *state.tools.brush);
    Stroke(state, points, closed);
}

} // namespace

void CDC::State::FillAreaWithBrush(const CRect& area, const CBrush& brush, bool useMode)
{
    // With useMode the brush uses the same ink as the pen's lines, as Rectangle needs. Without it
    // the colour simply covers what is there, as in FillRect, FrameRect and PatBlt. A hollow brush
    // draws nothing either way.
    if (!brush.m_hollow)
        FillArea(area, useMode ? PenInk(brush.m_color) : Ink { ToPixel(brush.m_color), false });
}

void CDC::State::FillSpansWithBrush(const Spans& spans, const CBrush& brush)
{
    if (!brush.m_hollow)
        FillSpans(Target(), spans, PenInk(brush.m_color));
}

// Starts the dash pattern afresh. While a path is recorded it also begins a new figure, whose
// single point draws no line until LineTo adds more.
CPoint CDC::MoveTo(int x, int y)
{
    m_state->dashPhase = 0;
    if (m_state->recording)
        Record(*m_state, { ToPicture(*m_state, CPoint { x, y }) }, false);
    return std::exchange(m_state->tools.at, CPoint { x, y });
}

bool CDC::LineTo(int x, int y)
{
    State& state = *m_state;
    // The position moves on even while recording, where nothing is drawn.
    const CPoint from = std::exchange(state.tools.at, CPoint { x, y });
    if (state.recording) {
        // A closed figure takes no more points. The next line starts a new one from the current
        // position.
        if (state.path.empty() || state.path.back().closed)
            Record(state, { ToPicture(state, from) }, false);
        state.path.back().points.push_back(ToPicture(state, CPoint { x, y }));
        return true;
    }
    DrawLine(state, from, { x, y });
    return true;
}

bool CDC::Polyline(const CPoint* points, int count)
{
    State& state = *m_state;
    if (count < 2)
        return false;
    if (state.recording) {
        Record(state, ToPicture(state, points, count), false);
        return true;
    }
    // A wide line is stroked in one piece, so that its corners are joined and rounded.
    if (state.tools.pen->m_width > 1) {
        Stroke(state, ToPicture(state, points, count), false);
        return true;
    }
    // Thin lines go one by one, and DrawLine carries the dash pattern around the corners. The
    // current position is neither used nor changed.
    state.dashPhase = 0;
    for (int i = 1; i < count; ++i)
        DrawLine(state, points[i - 1], points[i]);
    return true;
}

bool CDC::Polygon(const CPoint* points, int count)
{
    State& state = *m_state;
    if (count < 2)
        return false;
    const std::vector<PointF> corners = ToPicture(state, points, count);
    if (state.recording) {
        Record(state, corners, true);
        return true;
    }
    state.Touch(Around(corners, state.line));
    // The brush comes first, and the edge is drawn over it.
    if (!state.tools.brush->m_hollow)
        state.FillSpansWithBrush(PolygonSpans({ corners }, false, state.ClipBox()), *state.tools.brush);
    Stroke(state, corners, true);
    return true;
}

// The first point, then three for each curve: two that pull and the next on the curve.
bool CDC::PolyBezier(const CPoint* points, int count)
{
    State& state = *m_state;
    // Fits 4, 7, 10 and so on: with 7 points the fourth ends the first curve and starts the
    // second.
    if (count < 4 || count % 3 != 1)
        return false;
    std::vector<PointF> curve { ToPicture(state, points[0]) };
    // The curves become straight lines at once, so a recorded path holds nothing but points.
    for (int i = 1; i + 2 < count; i += 3)
        AddBezier(curve, ToPicture(state, points[i]), ToPicture(state, points[i + 1]), ToPicture(state, points[i + 2]));
    if (state.recording)
        Record(state, std::move(curve), false);
    else
        Stroke(state, curve, false);
    return true;
}

bool CDC::Rectangle(const CRect& given)
{
    State& state = *m_state;
    CRect rect = given;
    rect.NormalizeRect();
    if (rect.IsRectEmpty())
        return false;
    const CPen& pen = *state.tools.pen;
    if (state.recording) {
        // The path runs through the middle of the last pixels, hence the - 1. Polygon sees that a
        // path is being recorded and stores the corners instead of drawing.
        const CPoint corners[] = { { rect.left, rect.top }, { rect.right - 1, rect.top }, { rect.right - 1, rect.bottom - 1 },
            { rect.left, rect.bottom - 1 } };
        return Polygon(corners, 4);
    }
    CRect area = state.Area(rect);
    if (pen.m_style == PS_NULL) {
        state.FillAreaWithBrush(area, *state.tools.brush, true);
        return true;
    }
    const int thick = std::max(state.line, pen.m_width > 1 ? state.Scale(pen.m_width) : 0);
    const int out = pen.m_width > 1 ? state.Scale(pen.m_width / 2) : 0;
    // Lays the edge around the outermost pixels. At scale 1, a rectangle from 10 to 20 with a pen
    // of 3 has out = 1 and becomes 9 to 21: its sides cover 9 to 11 and 18 to 20, around pixels 10
    // and 19.
    area = { area.left - out, area.top - out, state.X(rect.right - 1) - out + thick, state.Y(rect.bottom - 1) - out + thick };
    // The fifth corner repeats the first, so that Polyline carries the dashes around all four
    // sides.
    if (IsDashed(pen) && rect.Width() > 1 && rect.Height() > 1) {
        const CPoint corners[] = { { rect.left, rect.top }, { rect.right - 1, rect.top }, { rect.right - 1, rect.bottom - 1 },
            { rect.left, rect.bottom - 1 }, { rect.left, rect.top } };
        Polyline(corners, 5);
    } else {
        const Ink ink = state.PenInk(pen.m_color);
        // No room is left inside, and opposite sides would overlap. One filling touches each pixel
        // once, which XOR mode depends on.
        if (area.Height() <= 2 * thick || area.Width() <= 2 * thick) {
            state.FillArea(area, ink);
            return true;
        }
        // Top and bottom take the corners and the sides only what lies between them, so no pixel
        // is turned twice in XOR mode.
        state.FillArea({ area.left, area.top, area.right, area.top + thick }, ink);
        state.FillArea({ area.left, area.bottom - thick, area.right, area.bottom }, ink);
        state.FillArea({ area.left, area.top + thick, area.left + thick, area.bottom - thick }, ink);
        state.FillArea({ area.right - thick, area.top + thick, area.right, area.bottom - thick }, ink);
    }
    area.DeflateRect(thick, thick);
    state.FillAreaWithBrush(area, *state.tools.brush, true);
    return true;
}

bool CDC::RoundRect(const CRect& rect, CPoint corner)
{
    State& state = *m_state;
    CRect area = state.Area(rect);
    area.NormalizeRect();
    // Limited before scaling, so that negative or very large corners do no harm.
    const CSize round { state.Scale(std::clamp(corner.x, 0, State::Far)), state.Scale(std::clamp(corner.y, 0, State::Far)) };
    // In a path, or far larger than a screen, the corners stay square.
    if (state.recording || IsHuge(area))
        return Rectangle(rect);
    DrawFigure(state,
        PartFigure(state, area,
            [&](const CRect& at, int inset) {
                // The corner is a full width and height, so drawing in by 2 takes 4 off: 10
                // becomes 6. That keeps a wide edge even around the bend.
                return RoundRectSpans(at, { std::max(0, round.cx - 2 * inset), std::max(0, round.cy - 2 * inset) });
            }),
        area);
    return true;
}

bool CDC::Ellipse(const CRect& rect)
{
    State& state = *m_state;
    CRect area = state.Area(rect);
    area.NormalizeRect();
    if (state.recording) {
        Record(state, EllipsePoints(area, nullptr), true);
        return true;
    }
    // Beyond this size the ellipse is drawn as a polygon of at most 400 sides instead of row by
    // row.
    if (IsHuge(area)) {
        DrawPoints(state, EllipsePoints(area, nullptr), true);
        return true;
    }
    DrawFigure(state, PartFigure(state, area, [](const CRect& at, int) { return EllipseSpans(at); }), area);
    return true;
}

bool CDC::Arc(const CRect& rect, CPoint start, CPoint end)
{
    State& state = *m_state;
    CRect area = state.Area(rect);
    area.NormalizeRect();
    const Sector sector = SectorOf(state, area, start, end);
    if (state.recording) {
        Record(state, EllipsePoints(area, &sector), false);
        return true;
    }
    // Comes after the recording: a path takes the arc even when no pen is selected.
    if (state.tools.pen->m_style == PS_NULL)
        return true;
    if (IsHuge(area)) {
        DrawPoints(state, EllipsePoints(area, &sector), false);
        return true;
    }
    // Takes the edge of the whole ellipse and cuts it, so that an arc covers the same pixels as
    // the matching part of Ellipse.
    Figure figure = PartFigure(state, area, [](const CRect& at, int) { return EllipseSpans(at); });
    figure.edge = sector.Cut(figure.edge);
    // An arc is never filled, whatever brush is selected.
    figure.inside.clear();
    DrawFigure(state, figure, area);
    return true;
}

bool CDC::Pie(const CRect& rect, CPoint start, CPoint end)
{
    State& state = *m_state;
    CRect area = state.Area(rect);
    area.NormalizeRect();
    const Sector sector = SectorOf(state, area, start, end);
    if (state.recording || IsHuge(area)) {
        std::vector<PointF> points = EllipsePoints(area, &sector);
        // The middle makes the arc a closed slice: the two straight sides come from the polygon.
        points.push_back(sector.middle);
        if (state.recording)
            Record(state, std::move(points), true);
        else
            DrawPoints(state, points, true);
        return true;
    }
    Figure figure = PartFigure(state, area, [](const CRect& at, int) { return EllipseSpans(at); });
    figure.edge = sector.Cut(figure.edge);
    figure.inside = sector.Cut(figure.inside);
    DrawFigure(state, figure, area);
    // The cut edge holds only the curved part, so the two straight sides are added over the
    // filling, from the middle to the rim.
    if (state.tools.pen->m_style != PS_NULL) {
        const Ink ink = state.PenInk(state.tools.pen->m_color);
        state.Target().Line(sector.Centre(), sector.Rim(sector.start, area), ink, state.line);
        state.Target().Line(sector.Centre(), sector.Rim(sector.end, area), ink, state.line);
    }
    return true;
}

bool CDC::BeginPath()
{
    // Drops a path that was never drawn. Until EndPath, lines and figures are stored instead of
    // drawn, while FillRect, FillSolidRect and the like still draw at once.
    m_state->path.clear();
    m_state->recording = true;
    return true;
}

// False if no path was being recorded. The points stay for StrokePath or FillPath.
bool CDC::EndPath() { return std::exchange(m_state->recording, false); }

bool CDC::CloseFigure()
{
    if (!m_state->recording || m_state->path.empty())
        return false;
    // Only marks the last figure; Stroke then adds the line back to its first point.
    m_state->path.back().closed = true;
    return true;
}

bool CDC::StrokePath()
{
    if (m_state->recording)
        return false;
    // Taking the path out uses it up: a second call finds nothing to draw and still returns true.
    for (const State::Subpath& part : std::exchange(m_state->path, {}))
        Stroke(*m_state, part.points, part.closed);
    return true;
}

bool CDC::FillPath()
{
    State& state = *m_state;
    if (state.recording)
        return false;
    std::vector<std::vector<PointF>> figures;
    // All figures go to PolygonSpans together, as one shape. Whether a figure was closed makes no
    // difference for filling.
    for (State::Subpath& part : std::exchange(state.path, {})) {
        // Must come before the move below, as Around needs the points.
        state.Touch(Around(part.points, state.line));
        figures.push_back(std::move(part.points));
    }
    state.FillSpansWithBrush(PolygonSpans(figures, false, state.ClipBox()), *state.tools.brush);
    return true;
}

bool CDC::StrokeAndFillPath()
{
    // FillPath uses up the path, so a copy is kept for the edge. If FillPath refuses because
    // recording still goes on, the path is untouched.
    const std::vector<State::Subpath> path = m_state->path;
    if (!FillPath())
        return false;
    m_state->path = path;
    // Filling treats every figure as closed, so the edge has to go all the way around too.
    for (State::Subpath& part : m_state->path)
        part.closed = true;
    return StrokePath();
}

void CDC::FillRect(const CRect& rect, const CBrush* brush)
{
    if (brush && !rect.IsRectEmpty())
        m_state->FillAreaWithBrush(m_state->Area(rect), *brush, false);
}

void CDC::FillSolidRect(const CRect& rect, COLORREF color)
{
    if (!rect.IsRectEmpty())
        m_state->FillArea(SolidArea(*m_state, rect), { ToPixel(color), false });
}

void CDC::FrameRect(const CRect& rect, const CBrush* brush)
{
    if (!brush || rect.IsRectEmpty())
        return;
    const CRect area = m_state->Area(rect);
    const int line = m_state->line;
    // Top and bottom take the corners, and the sides fit between them.
    m_state->FillAreaWithBrush({ area.left, area.top, area.right, area.top + line }, *brush, false);
    m_state->FillAreaWithBrush({ area.left, area.bottom - line, area.right, area.bottom }, *brush, false);
    m_state->FillAreaWithBrush({ area.left, area.top + line, area.left + line, area.bottom - line }, *brush, false);
    m_state->FillAreaWithBrush({ area.right - line, area.top + line, area.right, area.bottom - line }, *brush, false);
}

void CDC::InvertRect(const CRect& rect)
{
    // XOR with all colour bits set turns each colour into its opposite, so a second call brings
    // the picture back.
    if (!rect.IsRectEmpty())
        m_state->FillArea(m_state->Area(rect), { 0x00FFFFFF, true });
}

// Every second pixel turned over, so that drawing it again takes it away.
void CDC::DrawFocusRect(const CRect& rect)
{
    // With a single row or column, opposite sides would lie on each other and their dots could
    // cancel out.
    if (rect.Width() < 2 || rect.Height() < 2)
        return;
    State& state = *m_state;
    Dashes dots;
    const int dot = std::min(state.line, 64);
    dots.period = 2 * dot;
    // Dots and gaps are as long as the line is thick: with a thickness of 2, two pixels on and two
    // off.
    for (int i = 0; i < dots.period; ++i)
        dots.on[static_cast<size_t>(i)] = i < dot;
    const CPoint corners[] = { { state.X(rect.left), state.Y(rect.top) }, { state.X(rect.right - 1), state.Y(rect.top) },
        { state.X(rect.right - 1), state.Y(rect.bottom - 1) }, { state.X(rect.left), state.Y(rect.bottom - 1) } };
    int phase = 0;
    for (int i = 0; i < 4; ++i) {
        const CPoint from = corners[i];
        const CPoint to = corners[(i + 1) % 4];
        state.Target().Line(from, to, { 0x00FFFFFF, true }, state.line, &dots, phase);
        // Each side runs straight across or down, so one of the two differences is 0 and the sum
        // is its length. The pattern goes on around the corners.
        phase += std::abs(to.x - from.x) + std::abs(to.y - from.y);
    }
    state.Touch({ corners[0].x, corners[0].y, corners[2].x + state.line, corners[2].y + state.line });
}

void CDC::Draw3dRect(const CRect& rect, COLORREF topLeft, COLORREF bottomRight)
{
    // Top and left stop a pixel short: the top right and bottom left corners belong to the second
    // colour. In a 10 by 10 square the first two lines have 9 pixels, the last two 10.
    FillSolidRect(rect.left, rect.top, rect.Width() - 1, 1, topLeft);
    FillSolidRect(rect.left, rect.top, 1, rect.Height() - 1, topLeft);
    FillSolidRect(rect.right - 1, rect.top, 1, rect.Height(), bottomRight);
    FillSolidRect(rect.left, rect.bottom - 1, rect.Width(), 1, bottomRight);
}

void CDC::DottedLine(CPoint from, CPoint to, int step, COLORREF color)
{
    State& state = *m_state;
    const bool across = from.y == to.y;
    // Keeps its sign, which gives the direction. If the ends differ in height, the line runs down
    // at from.x.
    const int length = across ? to.x - from.x : to.y - from.y;
    const Canvas& canvas = state.Target();
    const Ink ink { ToPixel(color), false };
    const int direction = length < 0 ? -1 : 1;
    // A step of 0 or less would keep the loop from ever moving on.
    step = std::max(1, step);
    // Far ends don't matter: a picture has some thousand pixels.
    for (int i = 0; i < std::min(std::abs(length), 1 << 16); i += step) {
        // From 10 to 4 with a step of 3 the dots stand at 10 and 7; 4 is the end and stays out.
        const int x = state.X(across ? from.x + i * direction : from.x);
        const int y = state.Y(across ? from.y : from.y + i * direction);
        canvas.Fill({ x, y, x + state.line, y + state.line }, ink);
    }
    const CRect area =
        state.Area({ std::min(from.x, to.x), std::min(from.y, to.y), std::max(from.x, to.x) + 1, std::max(from.y, to.y) + 1 });
    state.Touch(area);
}

void CDC::VerticalLines(std::span<const VerticalLine> lines, COLORREF color)
{
    State& state = *m_state;
    const Canvas& canvas = state.Target();
    const Ink ink { ToPixel(color), false };
    for (const VerticalLine& line : lines) {
        const int x = state.X(line.x);
        canvas.Fill({ x, state.Y(line.top), x + state.line, state.Y(line.bottom) }, ink);
    }
    // The clip box is reported once for all lines, instead of a rectangle for each.
    if (!lines.empty())
        state.Touch(state.ClipBox());
}

void CDC::FillRects(std::span<const CRect> rects, COLORREF color)
{
    State& state = *m_state;
    const Canvas& canvas = state.Target();
    const Ink ink { ToPixel(color), false };
    // SolidArea makes bars one pixel wide as thick as FillSolidRect draws them.
    for (const CRect& rect : rects)
        canvas.Fill(SolidArea(state, rect), ink);
    if (!rects.empty())
        state.Touch(state.ClipBox());
}
