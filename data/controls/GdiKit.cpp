/*
 * Keeps one shared set of numbered pens, brushes and fonts, and draws lines, frames, clipped lines
 * and filled or shaded areas. The global object makes its pens and brushes at program start from
 * the scheme with thin lines; CreateFromScheme and Reload make them again with the user's settings
 * and add the fonts. Callers select an object by number, keep the returned previous one and hand
 * it back to the matching restore method. Methods that take a colour mostly make a temporary pen
 * or brush instead, and a small scope class puts the earlier object back before the temporary one
 * is destroyed.
 */
#include "data/controls/GdiKit.h"

#include "data/controls/PaintHelper.h"
#include "data/store/settings/UserSettings.h"

#include <algorithm>
#include <climits>
#include <cmath>
#include <cstdlib>

// The position is the number: entry i becomes pen PalettePen + i and brush PaletteBrush + i. That
// is why repeated colours keep places of their own, and why removing one would renumber the rest.
const COLORREF KitPalette[PaletteColors] = {
    RGB(168, 0, 0), RGB(0, 0, 168), RGB(0, 168, 0), RGB(0, 168, 168), RGB(128, 128, 128), RGB(168, 0, 168),
    RGB(150, 150, 150), RGB(168, 64, 0), RGB(0, 150, 84), RGB(0, 192, 192), RGB(150, 150, 150), RGB(168, 64, 0),
    RGB(252, 84, 84), RGB(252, 84, 252), RGB(252, 252, 84), RGB(192, 192, 192), RGB(0, 255, 255),
};

// Defined after the palette, which its constructor reads.
CGdiKit g_GdiKit;

namespace
{

// Indexes the widths array in CreateColors, so both must keep the same order.
enum Width { Thin, BoldKline, BoldIntraday };

// Pens 0 to 19; the brown one after them has a colour of its own.
constexpr struct { int word; int style; Width width; } schemePens[] = {
    { SchemeAxes, PS_SOLID, Thin }, { SchemeAxes, PS_DOT, Thin }, { SchemeText, PS_SOLID, Thin },
    { SchemeRise, PS_SOLID, BoldKline }, { SchemeFallBar, PS_SOLID, BoldKline }, { SchemeRise, PS_SOLID, BoldKline },
    { SchemeFall, PS_SOLID, BoldKline }, { SchemeLevel, PS_SOLID, BoldKline },
    { SchemeVolume, PS_SOLID, BoldIntraday }, { SchemeText, PS_SOLID, BoldIntraday }, { SchemeOutput1, PS_SOLID, BoldIntraday },
    { SchemeOutput1 + 1, PS_SOLID, Thin }, { SchemeOutput1 + 2, PS_SOLID, Thin }, { SchemeOutput1 + 3, PS_SOLID, Thin },
    { SchemeOutput1 + 4, PS_SOLID, Thin },
    { SchemeRise, PS_SOLID, Thin }, { SchemeFall, PS_SOLID, Thin }, { SchemeLevel, PS_SOLID, Thin },
    { SchemeGridLines, PS_SOLID, Thin }, { SchemeGridSelection, PS_SOLID, Thin },
};

// Colours 0 to 6, which the first brushes share.
constexpr int schemeColors[] = { SchemeRise, SchemeFallBar, SchemeRise, SchemeLevel, SchemeFall, SchemeHighlight, SchemeBackground };

// Out of a setting of the user, or a face of its own.
struct FontSource
{
    int setting; // from 1; 0: the face and height given here
    int weight;  // 0: the setting's
    int height;  // of a setting: the most that is taken of it; 0: all
    const char* face;
};
// The position is the font number. Entry 2 takes the second setting with weight 600 in place of
// the user's; entry 14 takes the fourth setting but no taller than 14.
constexpr FontSource fontSources[KitFonts] = {
    { 1, 0, 0, "" }, { 2, 0, 0, "" }, { 2, 600, 0, "" }, { 4, 0, 0, "" }, { 5, 0, 0, "" }, { 5, 600, 0, "" },
    { 0, 400, 12, "宋体" }, { 6, 0, 0, "" }, { 0, 700, 21, "楷体_GB2312" }, { 0, 700, 21, "Arial" }, { 0, 700, 20, "Arial" },
    { 0, 700, -24, "Arial" }, { 0, 400, 15, "Arial" }, { 0, 400, 14, "Arial" }, { 4, 0, 14, "" }, { 4, 0, 16, "" },
};

CFont MakeFont(const FontSource& source, bool isBigGrid)
{
    CFont font;
    if (!source.setting) {
        font.CreateFont(source.height, source.weight, source.face);
        return font;
    }
    // Settings are numbered from 1 and the array from 0. The big grid font overrides the source's
    // own number with setting 7, which is fonts[6].
    const FontSetting& setting = g_settings.fonts[(isBigGrid ? 7 : source.setting) - 1];
    // Font heights may be negative in Windows, so the limit holds on both sides: with a most of
    // 14, a setting of 20 gives 14, -20 gives -14, and 12 stays.
    const int most = source.height ? source.height : INT_MAX;
    font.CreateFont(std::clamp(setting.height, -most, most), source.weight ? source.weight : setting.weight, setting.name);
    return font;
}

// Selects an object for one drawing. Afterwards what was selected before comes back.
template <typename Object>
class Selected
{
public:
    // Keeps only pointers, so the object must outlive this one. Declaring it after the pen or
    // brush ensures that, since locals are destroyed in reverse order.
    Selected(CDC* dc, const Object& object) : m_dc(dc), m_before(dc->SelectObject(&object)) {}
    ~Selected() { m_dc->SelectObject(m_before); }
    // A copy would put the earlier object back a second time.
    Selected(const Selected&) = delete;

private:
    CDC* m_dc;
    const Object* m_before;
};

} // namespace

CGdiKit::CGdiKit()
{
    // The palette doesn't depend on the scheme, so its pens and brushes are made only here, and
    // DeleteAll leaves them alone.
    for (int i = 0; i < PaletteColors; ++i) {
        pens[static_cast<size_t>(PalettePen + i)].CreatePen(PS_SOLID, 1, KitPalette[i]);
        brushes[static_cast<size_t>(PaletteBrush + i)].CreateSolidBrush(KitPalette[i]);
    }
    CreateColors(false, false); // the settings are not there yet
}

void CGdiKit::CreateFromScheme()
{
    ReloadColors();
    CreateFonts();
}

void CGdiKit::ReloadColors() { CreateColors(g_settings.boldKlines, g_settings.boldIntraday); }

void CGdiKit::CreateColors(bool hasBoldKlines, bool hasBoldIntraday)
{
    // The colours come first because the brushes below are made from them. Entries 7 to 10 are
    // fixed and don't follow the scheme.
    for (size_t i = 0; i < std::size(schemeColors); ++i)
        colors[i] = g_scheme[schemeColors[i]];
    colors[7] = RGB(128, 128, 128);
    colors[8] = RGB(255, 0, 0);
    colors[9] = RGB(0, 128, 0);
    colors[10] = RGB(128, 128, 128);

    // With bold K-lines on, pen 3 becomes 2 pixels wide, while pen 15 has the same scheme colour
    // but is marked Thin and stays at 1.
    const int widths[] = { 1, hasBoldKlines ? 2 : 1, hasBoldIntraday ? 2 : 1 };
    for (size_t i = 0; i < std::size(schemePens); ++i)
        pens[i].CreatePen(schemePens[i].style, widths[schemePens[i].width], g_scheme[schemePens[i].word]);
    pens[BrownPen].CreatePen(PS_SOLID, 1, RGB(135, 47, 46));

    for (size_t i = 0; i < ShadedBrush; ++i)
        brushes[i].CreateSolidBrush(colors[i]);
    // The shade moves away from the background, lighter on a dark one and darker on a light one,
    // so it stands out on both.
    const COLORREF ground = g_scheme[SchemeBackground];
    brushes[ShadedBrush].CreateSolidBrush(
        IsDarkColor(ground) ? CPaintHelper::LightenColor(18, ground) : CPaintHelper::DarkenColor(18, ground));
    brushes[LightGreyBrush].CreateSolidBrush(RGB(192, 192, 192));
    brushes[AxisBrush].CreateSolidBrush(g_scheme[SchemeAxes]);
}

void CGdiKit::CreateFonts()
{
    // Starts from an empty list, so each font's index is again its number in fontSources.
    fonts.clear();
    for (int i = 0; i < KitFonts; ++i)
        fonts.push_back(MakeFont(fontSources[i], i == GridFont && g_settings.bigGridFont));
}

void CGdiKit::DeleteAll()
{
    // Empty objects take the places of the deleted ones, so the numbers of the palette behind them
    // don't shift. The fonts are really removed, which tells SelectFont to make them again.
    std::fill(pens.begin(), pens.begin() + PalettePen, CPen());
    std::fill(brushes.begin(), brushes.begin() + PaletteBrush, CBrush());
    fonts.clear();
}

void CGdiKit::Reload()
{
    DeleteAll();
    CreateFromScheme();
}

const CPen* CGdiKit::SelectPen(CDC* dc, int pen) const
{
    // A number out of range selects nothing and gives null, which RestorePen ignores, so the pair
    // of calls then leaves the DC as it was.
    return pen >= 0 && pen < KitPens ? dc->SelectObject(&pens[static_cast<size_t>(pen)]) : nullptr;
}
const CBrush* CGdiKit::SelectBrush(CDC* dc, int brush) const
{
    return brush >= 0 && brush < KitBrushes ? dc->SelectObject(&brushes[static_cast<size_t>(brush)]) : nullptr;
}
const CFont* CGdiKit::SelectFont(CDC* dc, int font)
{
    // Fonts are made on first use, because the constructor runs before the settings are there.
    // This is why the method isn't const.
    if (fonts.empty())
        CreateFonts();
    return font >= 0 && font < static_cast<int>(fonts.size()) ? dc->SelectObject(&fonts[static_cast<size_t>(font)]) : nullptr;
}
const CFont* CGdiKit::FitFont(CDC* dc, std::string_view shown, int width)
{
    // Measures in the font now selected; a text exactly as wide as the space still fits. Null
    // means no change and can go straight to RestoreFont. The small font isn't measured again, so
    // the text may still be too wide.
    return dc->GetTextExtent(shown).cx > width ? SelectFont(dc, SmallFont) : nullptr;
}
void CGdiKit::RestorePen(CDC* dc, const CPen* before) const
{
    if (before)
        dc->SelectObject(before);
}
void CGdiKit::RestoreBrush(CDC* dc, const CBrush* before) const
{
    if (before)
        dc->SelectObject(before);
}
void CGdiKit::RestoreFont(CDC* dc, const CFont* before) const
{
    if (before)
        dc->SelectObject(before);
}

// ---- Lines and frames

void CGdiKit::DrawLine(CDC* dc, int x1, int y1, int x2, int y2) const { dc->Line(x1, y1, x2, y2); }

void CGdiKit::DrawLineWithPen(CDC* dc, int x1, int y1, int x2, int y2, COLORREF color, int style, int width) const
{
    CPaintHelper::DrawLineWithPen(dc, x1, y1, x2, y2, color, style, width);
}

void CGdiKit::DrawDottedLine(CDC* dc, int x1, int y1, int x2, int y2, COLORREF color, int step) const
{
    // Sorting the ends starts the dots at the left or top whichever way the caller drew the line.
    // A step below 1 counts as 1.
    if (x1 == x2 || y1 == y2)
        return dc->DottedLine({ std::min(x1, x2), std::min(y1, y2) }, { std::max(x1, x2), std::max(y1, y2) }, std::max(1, step), color);
    // A sloping line uses the kit's dotted axis pen, so color and step count only for level and
    // upright lines.
    Selected selected(dc, pens[AxisDottedPen]);
    dc->Line(x1, y1, x2, y2);
}

void CGdiKit::FrameBox(CDC* dc, int left, int top, int right, int bottom) const
{
    // Polyline doesn't close a figure, so the first corner is repeated. The inside stays
    // untouched, and the pen is the one the DC holds.
    const CPoint corners[] = { { left, top }, { right, top }, { right, bottom }, { left, bottom }, { left, top } };
    dc->Polyline(corners, static_cast<int>(std::size(corners)));
}

void CGdiKit::FrameBoxWithPen(CDC* dc, int left, int top, int right, int bottom, COLORREF color, int style, int width) const
{
    const CPen pen(style, width, color);
    Selected selected(dc, pen);
    FrameBox(dc, left, top, right, bottom);
}

void CGdiKit::FrameRect(CDC* dc, const CRect& rect) const { FrameBox(dc, rect.left, rect.top, rect.right, rect.bottom); }

void CGdiKit::FrameRectWithPen(CDC* dc, const CRect& rect, COLORREF color, int style, int width) const
{
    FrameBoxWithPen(dc, rect.left, rect.top, rect.right, rect.bottom, color, style, width);
}

void CGdiKit::DrawDottedFrame(CDC* dc, int left, int top, int right, int bottom, COLORREF color, int step) const
{
    DrawDottedLine(dc, left, top, right, top, color, step);
    DrawDottedLine(dc, right, top, right, bottom, color, step);
    DrawDottedLine(dc, right, bottom, left, bottom, color, step);
    DrawDottedLine(dc, left, bottom, left, top, color, step);
}

void CGdiKit::DrawDottedFrameRect(CDC* dc, const CRect& rect, COLORREF color, int step) const
{
    DrawDottedFrame(dc, rect.left, rect.top, rect.right, rect.bottom, color, step);
}

void CGdiKit::DrawXMark(CDC* dc, int x, int y, int reach) const
{
    dc->Line(x - reach, y - reach, x + reach, y + reach);
    dc->Line(x + reach, y - reach, x - reach, y + reach);
}

void CGdiKit::DrawCircle(CDC* dc, int x, int y, COLORREF fill, int radius) const
{
    const CRect box(x - radius, y - radius, x + radius, y + radius);
    dc->Ellipse(box);
    // Without a fill the circle keeps the DC's own pen. With one, a second ellipse in the same box
    // covers the first, edge included.
    if (fill == CLR_INVALID)
        return;
    const CPen pen(PS_SOLID, 1, fill);
    const CBrush brush(fill);
    Selected edge(dc, pen);
    Selected inside(dc, brush);
    dc->Ellipse(box);
}

namespace
{

// Cuts the line to the part between two of the parameters 0 (its start) and 1 (its end); false when nothing is left.
struct Span
{
    double from = 0;
    double to = 1;

    bool Cut(double p, double q)
    {
        // The line runs along this edge, so it lies wholly on one side; on the edge itself counts
        // as inside.
        if (p == 0)
            return q >= 0;
        const double r = q / p;
        if (p < 0 ? r > to : r < from)
            return false;
        (p < 0 ? from : to) = p < 0 ? std::max(from, r) : std::min(to, r);
        return true;
    }
};

} // namespace

bool CGdiKit::DrawClippedLine(CDC* dc, int x1, int y1, int x2, int y2, int left, int top, int right, int bottom, COLORREF color,
    int rasterMode, int style, int width) const
{
    // As real numbers: a line may run far beyond the screen.
    const double startX = x1, startY = y1, dx = double(x2) - x1, dy = double(y2) - y1;
    Span span;
    if (!span.Cut(-dx, startX - left) || !span.Cut(dx, right - startX) || !span.Cut(-dy, startY - top) || !span.Cut(dy, bottom - startY))
        return false;
    // A whole number may come out a hair too small.
    const auto pixel = [](double at) { return static_cast<int>(at + std::copysign(1e-6, at)); };
    // Only an end that was cut is moved, so the others keep their exact coordinates. The nudge in
    // pixel matters here: 0.29 * 100 comes out just below 29 and would be cut to 28.
    if (span.to < 1) {
        x2 = pixel(startX + span.to * dx);
        y2 = pixel(startY + span.to * dy);
    }
    if (span.from > 0) {
        x1 = pixel(startX + span.from * dx);
        y1 = pixel(startY + span.from * dy);
    }
    if (rasterMode != R2_XORPEN) {
        DrawLineWithPen(dc, x1, y1, x2, y2, color, style, width);
        return true;
    }
    const int before = dc->SetROP2(R2_XORPEN);
    // XOR with the background cancels out on the screen, so the line shows in its own colour
    // there, and drawing it a second time removes it.
    DrawLineWithPen(dc, x1, y1, x2, y2, color ^ g_scheme[SchemeBackground], style, width);
    dc->SetROP2(before);
    return true;
}

// ---- Areas

// The list of colours covers only the first brushes. The others tell their colour themselves.
COLORREF CGdiKit::GetThinColor(int brush) const
{
    const auto at = static_cast<size_t>(brush);
    return at < colors.size() ? colors[at] : brushes[at].m_color;
}

void CGdiKit::FillBox(CDC* dc, int left, int top, int right, int bottom, int brush) const
{
    if (brush < 0 || brush >= KitBrushes)
        return;
    // The right edge is included but the bottom isn't, except that a box of no height still gets
    // one row. Left 52 and right 53 make a width of 2, drawn as a line at x 53.
    const int end = right + 1;
    if (std::abs(end - left) < 3) {
        const int x = (left + end) / 2;
        return DrawLineWithPen(dc, x, top, x, bottom, GetThinColor(brush));
    }
    dc->FillRect({ left, top, end, top == bottom ? bottom + 1 : bottom }, &brushes[static_cast<size_t>(brush)]);
}

void CGdiKit::FillBoxRect(CDC* dc, const CRect& rect, int brush) const { FillBox(dc, rect.left, rect.top, rect.right, rect.bottom, brush); }

void CGdiKit::FillSolidBox(CDC* dc, int left, int top, int right, int bottom, COLORREF color) const
{
    // Unlike FillBox, this leaves out the right edge and has no special case for narrow boxes.
    dc->FillSolidRect(CRect(left, top, right, bottom), color);
}

void CGdiKit::DrawShadedBox(CDC* dc, int left, int top, int right, int bottom, COLORREF color, bool vertical, bool onlyOutline) const
{
    // Also keeps third above zero, by which the loop divides.
    if (right <= left || bottom <= top)
        return;
    if (onlyOutline)
        return FrameBoxWithPen(dc, left, top, right, bottom, color);

    const int lines = vertical ? right - left : bottom - top;
    const double third = lines / 3.0;
    // Lifts a colour part towards 224: 100 at light 0.5 becomes 162. A part already above 224
    // stays, so nothing gets darker.
    const auto shade = [](int part, double light) { return static_cast<int>(part + light * (std::max(part, 224) - part)); };
    for (int i = 0; i < lines; ++i) {
        // Full colour at both edges, light at one third.
        const double light = i <= third ? 1 - std::sin(M_PI_2 - i * M_PI_2 / third) : 1 - std::sin((i - third) * M_PI_2 / third * 0.5);
        const CBrush line(RGB(shade(GetRValue(color), light), shade(GetGValue(color), light), shade(GetBValue(color), light)));
        // Each line reaches one pixel past the far edge across the shading, while the lines
        // themselves stop one short of it.
        dc->FillRect(vertical ? CRect(left + i, top, left + i + 1, bottom + 1) : CRect(left, top + i, right + 1, top + i + 1), &line);
    }
}
