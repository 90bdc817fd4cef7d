// Smoothed lines of a device context.

#include "platform/ui/native/Context.h"

namespace
{

// Places across a line are whole numbers with this many bits of fraction: rounding them costs a shift.
constexpr int fractionBits = 24;
constexpr std::int64_t onePixel = std::int64_t { 1 } << fractionBits;
std::int64_t ToFixed(double pixels) { return static_cast<std::int64_t>(pixels * onePixel); }

// Covers pixels in part. Each step along a line touches the few pixels across it.
struct Brushwork
{
    const Canvas& canvas;
    std::uint32_t redBlue;
    std::uint32_t green;

    // The part is of 256.
    void Touch(std::uint32_t& pixel, std::uint32_t part) const
    {
        const std::uint32_t keep = 256 - part;
        pixel = 0xFF000000 | (((pixel & 0xFF00FF) * keep + redBlue * part + 0x800080) >> 8 & 0xFF00FF)
            | (((pixel & 0x00FF00) * keep + green * part + 0x008000) >> 8 & 0x00FF00);
    }

    void TouchAll(std::uint32_t* line, std::ptrdiff_t across, std::int64_t begin, std::int64_t end) const
    {
        while (begin < end) {
            const std::int64_t pixel = begin >> fractionBits, next = std::min(end, (pixel + 1) * onePixel);
            Touch(line[pixel * across], PartOf(next - begin));
            begin = next;
        }
    }

    // The same for one to two pixels, as most lines are wide: always three touches, one of them often with no part at all.
    // That spares the processor a guess in every column.
    void TouchThree(std::uint32_t* line, std::ptrdiff_t across, std::int64_t begin, std::int64_t length) const
    {
        const std::int64_t pixel = begin >> fractionBits;
        const std::int64_t first = (pixel + 1) * onePixel - begin, second = std::min(length - first, onePixel);
        std::uint32_t* at = line + pixel * across;
        Touch(at[0], PartOf(first));
        Touch(at[across], PartOf(second));
        Touch(at[2 * across], PartOf(length - first - second));
    }

    static std::uint32_t PartOf(std::int64_t length) { return static_cast<std::uint32_t>(length >> (fractionBits - 8)); }

    // Steps of one pixel from `from` up to `to` along one axis, `middle` and `slope` across it.
    void Run(const CRect& clip, bool flat, int from, int to, double middle, double slope, double width) const
    {
        const int low = flat ? clip.top : clip.left;
        const int high = flat ? clip.bottom : clip.right;
        const int first = std::max(from, flat ? clip.left : clip.top);
        const int last = std::min(to, flat ? clip.right : clip.bottom);
        const std::ptrdiff_t along = flat ? 1 : canvas.stride;
        const std::ptrdiff_t across = flat ? canvas.stride : 1;
        // A slanting line is cut longer by a column than it is wide.
        const double cut = width * std::sqrt(1 + slope * slope);
        const std::int64_t length = ToFixed(cut), step = ToFixed(slope);
        std::int64_t begin = ToFixed(middle + slope * (first - from) - cut / 2);
        std::uint32_t* line = canvas.bits + first * along;
        const std::int64_t lowest = low * onePixel, highest = high * onePixel;
        const bool isThin = length >= onePixel && length <= 2 * onePixel;
        for (int at = first; at < last; ++at, line += along, begin += step) {
            if (isThin && begin >= lowest && begin < highest - 2 * onePixel)
                TouchThree(line, across, begin, length);
            else
                TouchAll(line, across, std::max(begin, lowest), std::min(begin + length, highest));
        }
    }
};

} // namespace

void CDC::Curve(std::span<const CPointF> points)
{
    State& state = *m_state;
    const CPen& pen = *state.tools.pen;
    if (pen.m_style == PS_NULL || points.size() < 2)
        return;
    const Canvas& canvas = state.Target();
    const std::uint32_t color = ToPixel(pen.m_color);
    const double width = std::max(1, pen.m_width) * state.ratio;
    const Brushwork brush { canvas, color & 0xFF00FF, color & 0x00FF00 };

    // A point stands for the middle of its pixel.
    const double ratio = state.ratio;
    const CPoint origin = state.tools.origin;
    const auto place = [&](CPointF at) {
        return PointF { (at.x + origin.x + 0.5) * ratio + state.shift.x() - 0.5, (at.y + origin.y + 0.5) * ratio + state.shift.y() };
    };
    const CRect& box = state.ClipBox();
    double top = box.bottom, bottom = box.top;
    bool hasLast = false;
    PointF last;
    for (const CPointF& point : points) {
        if (!(std::abs(point.x) < State::Far && std::abs(point.y) < State::Far)) {
            hasLast = false; // no number: the line is broken here
            continue;
        }
        const PointF next = place(point);
        if (hasLast) {
            const double dx = next.x - last.x;
            const double dy = next.y - last.y;
            top = std::min({ top, last.y, next.y });
            bottom = std::max({ bottom, last.y, next.y });
            for (const CRect& clip : canvas.clips) {
                if (std::abs(dx) >= std::abs(dy)) {
                    const PointF& left = dx >= 0 ? last : next;
                    const PointF& right = dx >= 0 ? next : last;
                    const int from = static_cast<int>(std::ceil(left.x));
                    const double slope = dx == 0 ? 0 : dy / dx;
                    brush.Run(clip, true, from, static_cast<int>(std::ceil(right.x)), left.y + slope * (from - left.x), slope, width);
                } else {
                    const PointF& upper = dy >= 0 ? last : next;
                    const PointF& lower = dy >= 0 ? next : last;
                    const int from = static_cast<int>(std::ceil(upper.y - 0.5));
                    const double slope = dx / dy;
                    brush.Run(clip, false, from, static_cast<int>(std::ceil(lower.y - 0.5)),
                        upper.x + 0.5 + slope * (from - (upper.y - 0.5)), slope, width);
                }
            }
        }
        last = next;
        hasLast = true;
    }
    const int margin = static_cast<int>(width) + 1;
    state.Touch({ box.left, static_cast<int>(std::max<double>(top, box.top)) - margin, box.right,
        static_cast<int>(std::min<double>(bottom, box.bottom)) + margin });
}
