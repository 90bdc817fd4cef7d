// Copies, gradients and pictures of a device context.

#include "platform/ui/native/Context.h"

namespace
{

// The eight bits of a raster operation's third byte are its answers for brush, source and target bits 000 to 111.
std::uint32_t Combine(std::uint32_t operation, std::uint32_t brush, std::uint32_t source, std::uint32_t target)
{
    // For SRCCOPY the third byte is 0xCC, bits 2, 3, 6 and 7: just the terms with the 2 set. Their
    // masks together give back the source, whatever brush and target hold.
    std::uint32_t result = 0;
    for (std::uint32_t term = 0; term < 8; ++term) {
        if (operation >> (16 + term) & 1)
            result |= (term & 4 ? brush : ~brush) & (term & 2 ? source : ~source) & (term & 1 ? target : ~target);
    }
    // The inverted terms may have changed the top byte, so it is set to opaque again.
    return result | 0xFF000000;
}

// Draws one row that the caller has already clipped. The common operations have loops of their
// own; others go through Combine pixel by pixel. All loops run left to right, so a source in the
// same row must not lie to the left of the target, except for SRCCOPY.
void CopyRow(std::uint32_t* to, const std::uint32_t* from, int count, std::uint32_t operation, std::uint32_t brush)
{
    switch (operation) {
    // Both ranges may overlap when a picture is moved sideways within itself, which memcpy would
    // not allow.
    case SRCCOPY: std::memmove(to, from, static_cast<size_t>(count) * 4); return;
    // The mask keeps the top byte out of the XOR: 0xFF against 0xFF would leave 0.
    case SRCINVERT:
        for (int i = 0; i < count; ++i)
            to[i] ^= from[i] & 0x00FFFFFF;
        return;
    case SRCAND:
        for (int i = 0; i < count; ++i)
            to[i] &= from[i];
        return;
    case SRCPAINT:
        for (int i = 0; i < count; ++i)
            to[i] |= from[i];
        return;
    default:
        for (int i = 0; i < count; ++i)
            to[i] = Combine(operation, brush, from[i], to[i]);
    }
}

// Source bits 1 are table entries 2, 3, 6 and 7, source bits 0 are entries 0, 1, 4 and 5. If both
// groups agree, the source doesn't matter. PATCOPY, 0xF0, gives 0x30 on both sides: no source.
// SRCCOPY, 0xCC, gives 0x33 against 0.
bool NeedsSource(std::uint32_t operation)
{
    const std::uint32_t table = operation >> 16 & 0xFF;
    return (table >> 2 & 0x33) != (table & 0x33);
}

// Points into the surface and owns nothing. The callers take null as failure.
const QImage* ImageOf(const CDC::State& state) { return state.surface && !state.surface->image.isNull() ? &state.surface->image : nullptr; }

// Copies pixels of a picture; `transparent` pixels stay out.
void Stretch(CDC::State& state, CRect to, const QImage& image, CRect from, std::uint32_t operation, const std::uint32_t* transparent)
{
    // A turned rectangle mirrors.
    const bool mirrorX = (to.right < to.left) != (from.right < from.left);
    // Two turned rectangles cancel each other out, hence the comparison. It has to come before
    // NormalizeRect, which loses the direction.
    const bool mirrorY = (to.bottom < to.top) != (from.bottom < from.top);
    to.NormalizeRect();
    from.NormalizeRect();
    if (to.IsRectEmpty() || from.IsRectEmpty())
        return;

    // Target comes before the comparison of addresses below, as it may move the picture's pixels.
    const Canvas& canvas = state.Target();
    const std::uint32_t brush = ToPixel(state.tools.brush->m_color);
    const bool isSelf = image.constBits() == reinterpret_cast<const unsigned char*>(canvas.bits);
    const QImage copy = isSelf ? image.copy() : image; // a picture may be stretched over itself
    // One buffer serves all clips, which therefore must not be wider than the clip box.
    std::vector<int> columns(static_cast<size_t>(std::max(0, state.ClipBox().Width())));
    std::vector<std::uint32_t> pixels(columns.size());
    for (const CRect& clip : canvas.clips) {
        CRect part;
        if (!part.IntersectRect(to, clip))
            continue;
        // Outside its picture a source changes nothing.
        size_t count = 0;
        // Columns run steadily one way through the source, so those inside it form one unbroken
        // stretch. `left` moves past the missing ones before it, and pixels[0] belongs there.
        int left = part.left;
        for (int x = part.left; x < part.right; ++x) {
            // Takes the source pixel under the middle of the target pixel. From 2 to 4 pixels
            // gives 0, 0, 1, 1; from 4 to 2 gives 1 and 3. The product is worked out in 64 bits so
            // that large sizes don't overflow.
            const int at = static_cast<int>((2LL * (x - to.left) + 1) * from.Width() / (2LL * to.Width()));
            const int column = mirrorX ? from.right - 1 - at : from.left + at;
            if (column >= 0 && column < copy.width())
                columns[count++] = column;
            else if (count == 0)
                left = x + 1;
        }
        for (int y = part.top; y < part.bottom; ++y) {
            const int at = static_cast<int>((2LL * (y - to.top) + 1) * from.Height() / (2LL * to.Height()));
            const int line = mirrorY ? from.bottom - 1 - at : from.top + at;
            if (line < 0 || line >= copy.height())
                continue;
            const auto* source = reinterpret_cast<const std::uint32_t*>(copy.constScanLine(line));
            // With the top byte set, a pixel equals `*transparent` by its colour alone, provided
            // that the key has 0xFF there too.
            for (size_t i = 0; i < count; ++i)
                pixels[i] = source[columns[i]] | 0xFF000000;
            std::uint32_t* row = canvas.Row(y) + left;
            // With a transparent colour the operation and the brush are not used: the remaining
            // pixels are simply copied.
            if (!transparent) {
                CopyRow(row, pixels.data(), static_cast<int>(count), operation, brush);
                continue;
            }
            for (size_t i = 0; i < count; ++i) {
                if (pixels[i] != *transparent)
                    row[i] = pixels[i];
            }
        }
    }
    state.Touch(to);
}

// Each pixel is the mean of all that fall on it. False: not possible for so large a target, or beyond the source.
bool StretchSmoothly(CDC::State& state, CRect to, const QImage& image, CRect from)
{
    // Every refusal comes before anything is drawn, so StretchBlt can still fall back to Stretch.
    const bool mirrorX = (to.right < to.left) != (from.right < from.left);
    const bool mirrorY = (to.bottom < to.top) != (from.bottom < from.top);
    to.NormalizeRect();
    from.NormalizeRect();
    constexpr int limit = 1 << 13;
    // QImage::copy would fill the part beyond the picture with zero pixels, where Stretch leaves
    // the target as it was.
    if (to.IsRectEmpty() || from.IsRectEmpty() || std::max(to.Width(), to.Height()) > limit
        || !image.rect().contains(QRect(from.left, from.top, from.Width(), from.Height())))
        return false;
    const QImage scaled = image.copy(from.left, from.top, from.Width(), from.Height())
                              .scaled(to.Width(), to.Height(), Qt::IgnoreAspectRatio, Qt::SmoothTransformation)
                              .mirrored(mirrorX, mirrorY)
                              .convertToFormat(QImage::Format_RGB32);
    // The picture now has the target's size and is mirrored already. `to` is normalized, so
    // Stretch maps pixel to pixel, doesn't mirror again and only does the clipping.
    Stretch(state, to, scaled, { 0, 0, to.Width(), to.Height() }, SRCCOPY, nullptr);
    return true;
}

} // namespace

// Handles the cases from the outside in: no source needed goes to PatBlt, another scale to
// StretchBlt, an awkward overlap within one picture to Stretch. The rest is copied row by row. A
// null source is accepted only for operations that don't read one.
bool CDC::BitBlt(int x, int y, int width, int height, const CDC* source, int sourceX, int sourceY, std::uint32_t operation)
{
    if (!NeedsSource(operation))
        return PatBlt(x, y, width, height, operation);
    const QImage* image = source ? ImageOf(*source->m_state) : nullptr;
    if (!image)
        return false;
    State& state = *m_state;
    State& other = *source->m_state;
    // The same size in the program's units is a different number of pixels on each side here, so
    // rows can't be copied one to one.
    if (state.ratio != other.ratio)
        return StretchBlt(x, y, width, height, source, sourceX, sourceY, width, height, operation);

    const CRect to = state.Area({ x, y, x + width, y + height });
    // Added to a target pixel, dx and dy give its source pixel. With the source at 10 and the
    // target at 30, dx is -20: pixel 30 reads pixel 10, and `there` begins at 20.
    const int dx = other.X(sourceX) - to.left;
    const int dy = other.Y(sourceY) - to.top;
    const CRect there(-dx, -dy, image->width() - dx, image->height() - dy); // the source, seen from here
    const Canvas& canvas = state.Target();
    image = &other.surface->image; // Target may have given a shared picture pixels of its own
    const auto* pixels = reinterpret_cast<const std::uint32_t*>(image->constBits());
    // Counted in pixels of four bytes, not in bytes.
    const std::ptrdiff_t stride = image->bytesPerLine() / 4;
    const std::uint32_t brush = ToPixel(state.tools.brush->m_color);
    const bool sameRows = pixels == canvas.bits;
    // With several clips, one could overwrite what the next still has to read. A move to the right
    // within the same rows would read pixels that CopyRow has just changed; only SRCCOPY copes
    // with that. Stretch reads from a copy instead.
    if (sameRows && (canvas.clips.size() > 1 || (dy == 0 && dx < 0 && operation != SRCCOPY))) {
        Stretch(state, to, *image, { to.left + dx, to.top + dy, to.right + dx, to.bottom + dy }, operation, nullptr);
        return true;
    }
    for (const CRect& clip : canvas.clips) {
        CRect part;
        // The second cut keeps row + dy and part.left + dx inside the source; without it the
        // pointer below would leave the picture.
        if (!part.IntersectRect(to, clip) || !part.IntersectRect(part, there))
            continue;
        // Downwards within one picture: from the last row, so that none is overwritten before it is read.
        const bool upwards = sameRows && dy < 0;
        for (int i = 0; i < part.Height(); ++i) {
            const int row = upwards ? part.bottom - 1 - i : part.top + i;
            CopyRow(canvas.Row(row) + part.left, pixels + (row + dy) * stride + part.left + dx, part.Width(), operation, brush);
        }
    }
    state.Touch(to);
    return true;
}

bool CDC::StretchBlt(int x, int y, int width, int height, const CDC* source, int sourceX, int sourceY, int sourceWidth, int sourceHeight,
    std::uint32_t operation)
{
    const QImage* image = source ? ImageOf(*source->m_state) : nullptr;
    if (!image)
        return false;
    const CRect to = m_state->Area({ x, y, x + width, y + height });
    const CRect from = source->m_state->Area({ sourceX, sourceY, sourceX + sourceWidth, sourceY + sourceHeight });
    // A mean makes sense only for a plain copy that changes size. At equal size the nearest pixel
    // is already exact.
    const bool isSmooth = m_state->tools.stretchMode == HALFTONE && operation == SRCCOPY && to.Size() != from.Size();
    if (!isSmooth || !StretchSmoothly(*m_state, to, *image, from))
        Stretch(*m_state, to, *image, from, operation, nullptr);
    return true;
}

// HALFTONE is the one value StretchBlt looks for; with any other mode it takes the nearest pixel.
int CDC::SetStretchBltMode(int mode) { return std::exchange(m_state->tools.stretchMode, mode); }

bool CDC::TransparentBlt(int x, int y, int width, int height, const CDC* source, int sourceX, int sourceY, int sourceWidth,
    int sourceHeight, COLORREF transparent)
{
    const QImage* image = source ? ImageOf(*source->m_state) : nullptr;
    if (!image)
        return false;
    // The colour to be left out. This copy is never smoothed, whatever the stretch mode: mixed
    // pixels at the edges would no longer match the colour and would show as a fringe.
    const std::uint32_t left = ToPixel(transparent);
    Stretch(*m_state, m_state->Area({ x, y, x + width, y + height }), *image,
        source->m_state->Area({ sourceX, sourceY, sourceX + sourceWidth, sourceY + sourceHeight }), SRCCOPY, &left);
    return true;
}

// With the brush and what is there; operations that need a source do nothing.
bool CDC::PatBlt(int x, int y, int width, int height, std::uint32_t operation)
{
    // BitBlt hands over only operations that pass this test, so the two never call each other in a
    // circle.
    if (NeedsSource(operation))
        return false;
    State& state = *m_state;
    CRect area = state.Area({ x, y, x + width, y + height });
    area.NormalizeRect();
    const CBrush& brush = *state.tools.brush;
    // A hollow brush leaves the area as it is here.
    if (operation == PATCOPY) {
        state.FillAreaWithBrush(area, brush, false);
        return true;
    }
    const std::uint32_t color = ToPixel(brush.m_color);
    // Both answers of each bit are known, so that the operation comes down to keeping some bits and turning others.
    const std::uint32_t zeros = Combine(operation, color, 0, 0) & 0x00FFFFFF;
    // DSTINVERT gives zeros = 0xFFFFFF and ones = 0, so each pixel becomes its opposite. PATINVERT
    // gives the brush colour and its inverse: bits set in the brush turn, the others stay.
    const std::uint32_t ones = Combine(operation, color, 0, 0x00FFFFFF) & 0x00FFFFFF;
    const Canvas& canvas = state.Target();
    for (const CRect& clip : canvas.clips) {
        CRect part;
        if (!part.IntersectRect(area, clip))
            continue;
        for (int row = part.top; row < part.bottom; ++row) {
            std::uint32_t* pixel = canvas.Row(row) + part.left;
            for (int i = 0; i < part.Width(); ++i)
                pixel[i] = (pixel[i] & ones) | (~pixel[i] & zeros) | 0xFF000000;
        }
    }
    state.Touch(area);
    return true;
}

void CDC::GradientFill(const CRect& rect, COLORREF from, COLORREF to, bool vertical)
{
    if (rect.IsRectEmpty())
        return;
    State& state = *m_state;
    const Canvas& canvas = state.Target();
    const CRect area = state.Area(rect);
    // Counted over the whole area, not the visible part, so that a partial repaint meets the
    // colours already there.
    const int steps = vertical ? area.Height() : area.Width();
    const auto color = [&](int step) {
        const auto mix = [&](int a, int b) {
            // Dividing by steps - 1 makes the last step exactly `to`: 0 to 255 in five steps gives
            // 0, 63, 127, 191, 255. A single step would divide by zero without the max.
            return a + static_cast<int>(static_cast<std::int64_t>(b - a) * step / std::max(1, steps - 1));
        };
        return ToPixel(RGB(mix(GetRValue(from), GetRValue(to)), mix(GetGValue(from), GetGValue(to)), mix(GetBValue(from), GetBValue(to))));
    };
    CRect shown;
    if (!shown.IntersectRect(area, state.ClipBox()))
        return;
    if (vertical) {
        for (int y = shown.top; y < shown.bottom; ++y)
            canvas.Fill({ area.left, y, area.right, y + 1 }, { color(y - area.top), false });
    } else {
        // All rows are alike here, so the colours are worked out once and copied into each clip.
        std::vector<std::uint32_t> row(static_cast<size_t>(shown.Width()));
        for (int x = shown.left; x < shown.right; ++x)
            row[static_cast<size_t>(x - shown.left)] = color(x - area.left);
        for (const CRect& clip : canvas.clips) {
            CRect part;
            if (!part.IntersectRect(shown, clip))
                continue;
            for (int y = part.top; y < part.bottom; ++y)
                std::memcpy(canvas.Row(y) + part.left, row.data() + (part.left - shown.left), static_cast<size_t>(part.Width()) * 4);
        }
    }
    state.Touch(shown);
}

void CDC::FillTranslucent(const CRect& rect, COLORREF color, int percent)
{
    if (rect.IsRectEmpty())
        return;
    State& state = *m_state;
    const Canvas& canvas = state.Target();
    const CRect area = state.Area(rect);
    // The percentage becomes a part of 256, so that a shift can replace the division: 50 gives
    // 128, 100 gives 256 and keeps nothing of the old colour.
    const std::uint32_t share = static_cast<std::uint32_t>(std::clamp(percent, 0, 100) * 256 / 100);
    const std::uint32_t keep = 256 - share;
    const std::uint32_t pixel = ToPixel(color);
    // Red and blue share one number, with eight free bits above each for the product. As share and
    // keep add up to 256, neither runs into the other. The added 0x80 rounds: 200 and 100 at half
    // each give 38528 >> 8 = 150.
    const std::uint32_t redBlue = (pixel & 0xFF00FF) * share + 0x800080;
    const std::uint32_t green = (pixel & 0x00FF00) * share + 0x008000;
    for (const CRect& clip : canvas.clips) {
        CRect part;
        if (!part.IntersectRect(area, clip))
            continue;
        for (int y = part.top; y < part.bottom; ++y) {
            std::uint32_t* row = canvas.Row(y);
            for (int x = part.left; x < part.right; ++x) {
                const std::uint32_t old = row[x];
                row[x] = 0xFF000000 | (((old & 0xFF00FF) * keep + redBlue) >> 8 & 0xFF00FF)
                    | (((old & 0x00FF00) * keep + green) >> 8 & 0x00FF00);
            }
        }
    }
    state.Touch(area);
}
