/*
 * Draws into rows of 32-bit pixels, without blending. Fill and Line write directly, clipped to
 * each rectangle in clips; ellipses, round rectangles and polygons first become row spans, which
 * SplitEdge and Without can divide before FillSpans draws them. Right and bottom ends are excluded
 * throughout, so neighbours meet without overlap. That matters for ink with turns set: it inverts
 * by XOR, and a pixel drawn twice is back where it began, so neither clips nor spans may overlap.
 */
#include "platform/ui/native/Canvas.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>

namespace
{

void InkRow(std::uint32_t* pixel, int count, Ink ink)
{
    if (!ink.turns) {
        std::fill_n(pixel, count, ink.value);
        return;
    }
    for (int i = 0; i < count; ++i)
        pixel[i] ^= ink.value;
}

// The stride counts pixels, not bytes. A count of zero or less draws nothing, which Line relies on
// when a thick line lies outside the clip.
void InkColumn(std::uint32_t* pixel, std::ptrdiff_t stride, int count, Ink ink)
{
    if (!ink.turns) {
        for (; count > 0; --count, pixel += stride)
            *pixel = ink.value;
        return;
    }
    for (; count > 0; --count, pixel += stride)
        *pixel ^= ink.value;
}

// A line seen along its longer side: `u` runs from 0 to `length`, `v` is where it is across.
struct Slope
{
    std::int64_t run;  // of the longer side, above 0
    std::int64_t rise; // of the other side, not negative
    int direction;     // of v

    // Rounds rise * u / run to the nearest whole, with halves towards the larger v in both
    // directions. For run 4, rise 2 and u 1, going down gives 8 / 8 = 1, while going up gives 7 /
    // 8 = 0.
    int Across(std::int64_t u) const { return direction * static_cast<int>((2 * rise * u + run - (direction < 0 ? 1 : 0)) / (2 * run)); }
};

} // namespace

void Canvas::Fill(const CRect& rect, Ink ink) const
{
    for (const CRect& clip : clips) {
        const int left = std::max(rect.left, clip.left);
        const int width = std::min(rect.right, clip.right) - left;
        const int top = std::max(rect.top, clip.top);
        const int bottom = std::min(rect.bottom, clip.bottom);
        if (width <= 0 || top >= bottom)
            continue;
        std::uint32_t* row = Row(top) + left;
        // A single column needs no call of InkRow for each line.
        if (width == 1) {
            InkColumn(row, stride, bottom - top, ink);
            continue;
        }
        for (int y = top; y < bottom; ++y, row += stride)
            InkRow(row, width, ink);
    }
}

// Steps along the longer side, so no gap can open between pixels. The pixel at `to` is left out,
// and a line of no length draws nothing. Thickness grows from the line towards larger v only.
void Canvas::Line(CPoint from, CPoint to, Ink ink, int thickness, const Dashes* dashes, int phase) const
{
    const bool flat = std::abs(static_cast<std::int64_t>(to.x) - from.x) >= std::abs(static_cast<std::int64_t>(to.y) - from.y);
    const int start = flat ? from.x : from.y;
    const int end = flat ? to.x : to.y;
    if (start == end)
        return;

    // Always reckoned from the smaller end, so that back and forth are the same pixels.
    const bool forth = end > start;
    const CPoint origin = forth ? from : to;
    const CPoint far = forth ? to : from;
    const int u0 = flat ? origin.x : origin.y;
    const int v0 = flat ? origin.y : origin.x;
    const std::int64_t across = static_cast<std::int64_t>(flat ? far.y : far.x) - v0;
    const Slope slope { static_cast<std::int64_t>(flat ? far.x : far.y) - u0, std::abs(across), across < 0 ? -1 : 1 };
    // Leaves out `to`, whichever end it is. From 10 to 14 the pixels are 10 to 13; from 14 to 10
    // the count starts at 10, skips it and takes 11 to 14.
    const std::int64_t first = forth ? 0 : 1;
    const std::int64_t last = forth ? slope.run : slope.run + 1;

    for (const CRect& clip : clips) {
        const int uLow = flat ? clip.left : clip.top;
        const int uHigh = flat ? clip.right : clip.bottom;
        const int vLow = flat ? clip.top : clip.left;
        const int vHigh = flat ? clip.bottom : clip.right;
        const std::int64_t begin = std::max<std::int64_t>(first, static_cast<std::int64_t>(uLow) - u0);
        const std::int64_t stop = std::min<std::int64_t>(last, static_cast<std::int64_t>(uHigh) - u0);
        if (begin >= stop)
            continue;

        const std::ptrdiff_t uStep = flat ? 1 : stride;
        const std::ptrdiff_t vStep = flat ? stride : 1;
        // The remainder of the division in Across at the first visible step. Starting from it, a
        // clipped line takes the same pixels as the whole line would.
        std::int64_t rest = (2 * slope.rise * begin + slope.run - (slope.direction < 0 ? 1 : 0)) % (2 * slope.run);
        int v = v0 + slope.Across(begin);
        std::uint32_t* column = bits + (u0 + begin) * uStep; // at v = 0
        // Dashes are counted from `from`, even when the walk starts at the other end, so the index
        // then runs backwards. The phase must not be negative, as the remainder is used as an
        // index.
        int dash = dashes ? static_cast<int>((phase + (forth ? begin : slope.run - begin)) % dashes->period) : 0;
        for (std::int64_t u = begin; u < stop; ++u, column += uStep) {
            bool on = true;
            if (dashes) {
                on = dashes->on[static_cast<size_t>(dash)];
                if (forth)
                    dash = dash + 1 == dashes->period ? 0 : dash + 1;
                else
                    dash = dash == 0 ? dashes->period - 1 : dash - 1;
            }
            if (on) {
                if (thickness == 1) {
                    if (v >= vLow && v < vHigh) {
                        std::uint32_t& pixel = column[v * vStep];
                        pixel = ink.turns ? pixel ^ ink.value : ink.value;
                    }
                } else {
                    const int low = std::max(v, vLow);
                    const int high = std::min(v + thickness, vHigh);
                    InkColumn(column + low * vStep, vStep, high - low, ink);
                }
            }
            rest += 2 * slope.rise;
            // One subtraction is enough: rise is at most run, so v moves by no more than one a
            // step.
            if (rest >= 2 * slope.run) {
                rest -= 2 * slope.run;
                v += slope.direction;
            }
        }
    }
}

// Corners as large as the rectangle leave no straight sides.
Spans EllipseSpans(const CRect& rect) { return RoundRectSpans(rect, rect.Size()); }

// The corner is the full width and height of its ellipse, not the radii. Gives one span for each
// row from the top down, which SplitEdge and Without need, and none for an empty rectangle.
Spans RoundRectSpans(const CRect& rect, CSize corner)
{
    const int width = rect.Width();
    const int height = rect.Height();
    Spans spans;
    if (width <= 0 || height <= 0)
        return spans;
    const double rx = std::clamp(corner.cx, 0, width) / 2.0;
    const double ry = std::clamp(corner.cy, 0, height) / 2.0;
    // The smallest circle would come out as a square.
    const double reach = rx <= 1.5 && ry <= 1.5 ? 0.9 : 1;
    spans.reserve(static_cast<size_t>(height));
    for (int row = 0; row < height; ++row) {
        // Measured from the middle of the row to the nearer end, so top and bottom mirror each
        // other. In a circle of 10 by 10, row 0 has 0.5, v is 0.9 and the inset is 3, which leaves
        // columns 3 to 6.
        const double fromEdge = std::min(row, height - 1 - row) + 0.5;
        int inset = 0;
        if (fromEdge < ry && rx > 0) {
            const double v = (ry - fromEdge) / ry;
            inset = static_cast<int>(rx - rx * reach * std::sqrt(std::max(0.0, 1 - v * v / (reach * reach))) + 0.5);
            // Leaves at least one pixel in a row; SplitEdge cannot take an empty one.
            inset = std::min(inset, (width - 1) / 2);
        }
        spans.push_back({ rect.top + row, rect.left + inset, rect.right - inset });
    }
    return spans;
}

// Divides the figure into a one-pixel outline and the rest, without overlap. It adds to both lists
// and does not clear them.
void SplitEdge(const Spans& figure, Spans* edge, Spans* inside)
{
    const size_t rows = figure.size();
    for (size_t i = 0; i < rows; ++i) {
        const RowSpan& row = figure[i];
        if (i == 0 || i + 1 == rows) {
            edge->push_back(row);
            continue;
        }
        // A row's edge reaches up to where that of its outer neighbour begins.
        const RowSpan& outer = i < rows - i ? figure[i - 1] : figure[i + 1];
        // In that circle, row 1 runs from 1 to 9 and row 0 from 3 to 7, so the edge is 1 to 3 and
        // 7 to 9, the inside 3 to 7. The limits give the left edge at least one pixel; in a row
        // one pixel wide the other two parts are empty.
        const int leftEnd = std::clamp(outer.left, row.left + 1, row.right);
        const int rightStart = std::clamp(outer.right, leftEnd, std::max(leftEnd, row.right - 1));
        edge->push_back({ row.y, row.left, leftEnd });
        edge->push_back({ row.y, rightStart, row.right });
        inside->push_back({ row.y, leftEnd, rightStart });
    }
}

// Both lists must be ordered by y, as `at` only moves forward, and inner may have one span a row.
// Outer 0 to 10 without inner 2 to 8 leaves 0 to 2 and 8 to 10.
Spans Without(const Spans& outer, const Spans& inner)
{
    Spans ring;
    size_t at = 0;
    for (const RowSpan& row : outer) {
        while (at < inner.size() && inner[at].y < row.y)
            ++at;
        if (at == inner.size() || inner[at].y != row.y || inner[at].left >= inner[at].right) {
            ring.push_back(row);
            continue;
        }
        ring.push_back({ row.y, row.left, std::min(inner[at].left, row.right) });
        ring.push_back({ row.y, std::max(inner[at].right, row.left), row.right });
    }
    return ring;
}

// Finds where the sides cross each pixel row, sorts the crossings and fills between them. With
// winding set, a point is inside while the directions do not cancel out; otherwise each crossing
// switches between in and out.
Spans PolygonSpans(const std::vector<std::vector<PointF>>& polygons, bool winding, const CRect& bounds)
{
    struct Crossing
    {
        int y;
        double x;
        int direction;
    };
    std::vector<Crossing> crossings;
    for (const auto& polygon : polygons) {
        for (size_t i = 0; i < polygon.size(); ++i) {
            PointF a = polygon[i];
            PointF b = polygon[(i + 1) % polygon.size()];
            const int direction = a.y < b.y ? 1 : -1;
            if (direction < 0)
                std::swap(a, b);
            // An edge from y 1.2 to 4 takes rows 2 and 3, so a corner shared by two edges is not
            // counted twice. A level edge gets no rows, which also keeps the division below from
            // zero. Clamping comes before the cast, to keep huge values out of int.
            const int top = static_cast<int>(std::ceil(std::clamp<double>(a.y, bounds.top, bounds.bottom)));
            const int bottom = static_cast<int>(std::ceil(std::clamp<double>(b.y, bounds.top, bounds.bottom)));
            for (int y = top; y < bottom; ++y)
                crossings.push_back({ y, a.x + (b.x - a.x) * (y - a.y) / (b.y - a.y), direction });
        }
    }
    std::sort(crossings.begin(), crossings.end(), [](const Crossing& a, const Crossing& b) { return a.y != b.y ? a.y < b.y : a.x < b.x; });

    Spans spans;
    const auto column = [&](double x) { return static_cast<int>(std::ceil(std::clamp<double>(x, bounds.left, bounds.right))); };
    int depth = 0;
    for (size_t i = 0; i + 1 < crossings.size(); ++i) {
        const Crossing& here = crossings[i];
        const Crossing& next = crossings[i + 1];
        if (i == 0 || crossings[i - 1].y != here.y)
            depth = 0;
        depth = winding ? depth + here.direction : depth ^ 1;
        if (depth == 0 || next.y != here.y)
            continue;
        const int left = column(here.x);
        const int right = column(next.x);
        if (left >= right)
            continue;
        // Overlapping shapes cross inside the filled area; joining there turns 0 to 3 and 3 to 6
        // into a single span.
        if (!spans.empty() && spans.back().y == here.y && spans.back().right == left)
            spans.back().right = right;
        else
            spans.push_back({ here.y, left, right });
    }
    return spans;
}

void FillSpans(const Canvas& canvas, const Spans& spans, Ink ink)
{
    for (const RowSpan& span : spans) {
        // SplitEdge and Without can leave empty spans, and Without reversed ones.
        if (span.left < span.right)
            canvas.Fill({ span.left, span.y, span.right, span.y + 1 }, ink);
    }
}
