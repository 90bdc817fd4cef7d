#pragma once

// Fonts as ready masks of their characters. Each is made once for its size, then only blended into the picture.

#include "platform/ui/Gdi.h"
#include "platform/ui/native/Canvas.h"

#include <QtGui/QFont>

#include <array>

struct Glyph
{
    int advance = 0; // logical pixels
    int left = 0;    // of the mask, from where the character starts
    int top = 0;     // and from the top of the line; picture pixels
    int width = 0;
    int height = 0;
    int stride = 0;                       // a multiple of 4
    std::unique_ptr<std::uint8_t[]> mask; // coverage, once for dark and once for light text
    const std::uint8_t* Mask(bool light) const { return mask.get() + (light ? stride * height : 0); }
};

// The characters of a font at one pixel ratio.
class Strike
{
public:
    Strike(const CFont::Face& face, double ratio) : m_face(face), m_ratio(ratio) {}

    const Glyph& Get(unsigned code) // one GBK byte, or the first times 256 and the second
    {
        const auto& page = m_pages[code >> 8];
        if (page && (*page)[code & 255])
            return *(*page)[code & 255];
        return Make(code);
    }
    double Ratio() const { return m_ratio; }

private:
    const Glyph& Make(unsigned code);

    const CFont::Face& m_face;
    double m_ratio;
    std::array<std::unique_ptr<std::array<std::unique_ptr<Glyph>, 256>>, 256> m_pages;
};

struct CFont::Face
{
    explicit Face(const LOGFONT& font);

    LOGFONT font;
    bool grid = false; // every character is half or wholly as wide as the font is high
    double em = 12;    // pixels
    int height = 12;
    int ascent = 10;
    int half = 6;

    Strike& At(double ratio) const
    {
        if (m_strikes.empty() || m_strikes.front()->Ratio() != ratio)
            FindStrike(ratio);
        return *m_strikes.front();
    }
    int Width(std::string_view text) const;

private:
    void FindStrike(double ratio) const;
    mutable std::vector<std::unique_ptr<Strike>> m_strikes; // the last one used in front
    mutable std::unique_ptr<Strike> m_measure;
};

// Steps through the characters of a text.
inline unsigned NextCode(std::string_view text, size_t& at)
{
    const unsigned first = static_cast<unsigned char>(text[at++]);
    if (first < 0x81 || first == 0xFF || at == text.size())
        return first;
    return first << 8 | static_cast<unsigned char>(text[at++]);
}

// In a worker, while the program starts: reading the desktop's font settings and getting the Chinese font ready would hold up
// the first window by half.
void PrepareFonts();
void WaitForFontSettings(); // Qt would read them once more

void BlendGlyph(const Canvas& canvas, int x, int y, const Glyph& glyph, std::uint32_t color, bool light);

// For native controls, which draw their text themselves.
QFont NativeFont(const CFont& font);
