#include "platform/ui/native/Glyphs.h"

#if defined(__SSE2__)
#include <emmintrin.h>
#endif

namespace
{

std::uint32_t Blend(std::uint32_t below, std::uint32_t color, unsigned covered)
{
    const std::uint32_t share = covered + (covered >> 7); // 0 to 256
    const std::uint32_t keep = 256 - share;
    const std::uint32_t redBlue = ((below & 0xFF00FF) * keep + (color & 0xFF00FF) * share + 0x800080) >> 8 & 0xFF00FF;
    const std::uint32_t green = ((below & 0x00FF00) * keep + (color & 0x00FF00) * share + 0x008000) >> 8 & 0x00FF00;
    return 0xFF000000 | redBlue | green;
}

// Four pixels at a time, as wide as the mask is stored.
void BlendWhole(std::uint32_t* row, std::ptrdiff_t stride, const Glyph& glyph, const std::uint8_t* mask, std::uint32_t color)
{
#if defined(__SSE2__)
    const __m128i zero = _mm_setzero_si128();
    const __m128i ink = _mm_unpacklo_epi8(_mm_set1_epi32(static_cast<int>(color)), zero);
    const __m128i whole = _mm_set1_epi16(256);
    const __m128i half = _mm_set1_epi16(128);
    for (int y = 0; y < glyph.height; ++y, row += stride) {
        for (int x = 0; x < glyph.stride; x += 4, mask += 4) {
            int four;
            std::memcpy(&four, mask, 4);
            __m128i covered = _mm_cvtsi32_si128(four);
            covered = _mm_unpacklo_epi8(covered, covered);
            covered = _mm_unpacklo_epi16(covered, covered); // each once for every byte of its pixel
            auto* place = reinterpret_cast<__m128i*>(row + x);
            const __m128i below = _mm_loadu_si128(place);
            const auto mix = [&](__m128i old, __m128i share) {
                share = _mm_add_epi16(share, _mm_srli_epi16(share, 7));
                const __m128i sum = _mm_add_epi16(_mm_mullo_epi16(old, _mm_sub_epi16(whole, share)), _mm_mullo_epi16(ink, share));
                return _mm_srli_epi16(_mm_add_epi16(sum, half), 8);
            };
            _mm_storeu_si128(place,
                _mm_packus_epi16(mix(_mm_unpacklo_epi8(below, zero), _mm_unpacklo_epi8(covered, zero)),
                    mix(_mm_unpackhi_epi8(below, zero), _mm_unpackhi_epi8(covered, zero))));
        }
    }
#else
    for (int y = 0; y < glyph.height; ++y, row += stride, mask += glyph.stride) {
        for (int x = 0; x < glyph.width; ++x)
            row[x] = Blend(row[x], color, mask[x]);
    }
#endif
}

} // namespace

void BlendGlyph(const Canvas& canvas, int x, int y, const Glyph& glyph, std::uint32_t color, bool light)
{
    const std::uint8_t* mask = glyph.Mask(light);
    x += glyph.left;
    y += glyph.top;
    for (const CRect& clip : canvas.clips) {
        if (x >= clip.left && y >= clip.top && x + glyph.width <= clip.right && y + glyph.height <= clip.bottom
            && x + glyph.stride <= canvas.stride) {
            BlendWhole(canvas.Row(y) + x, canvas.stride, glyph, mask, color);
            return;
        }
        const int left = std::max(0, clip.left - x);
        const int right = std::min(glyph.width, clip.right - x);
        const int bottom = std::min(glyph.height, clip.bottom - y);
        for (int row = std::max(0, clip.top - y); row < bottom; ++row) {
            std::uint32_t* pixel = canvas.Row(y + row) + x;
            for (int column = left; column < right; ++column)
                pixel[column] = Blend(pixel[column], color, mask[row * glyph.stride + column]);
        }
    }
}
