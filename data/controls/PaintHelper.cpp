/*
 * Drawing helpers that work on a device context given by the caller: colour arithmetic, bitmaps
 * and regions, lines, labels, and values looked up in the skin's text table. The bitmap functions
 * build on each other: a name becomes an id, an id becomes a bitmap loaded for one call, and the
 * bitmap is copied from a memory context. Where pens, brushes, fonts or bitmaps are selected, the
 * former ones are put back before the return, so the caller's context keeps its selections and no
 * local object is destroyed while still selected.
 */
#include "data/controls/PaintHelper.h"

#include "platform/base/Text.h"
#include "platform/ui/Theme.h"

#include <cstdlib>

CPaintHelper g_PaintHelper;

namespace
{

// Product over divisor, rounded to nearest.
constexpr int MulDiv(int a, int b, int divisor) { return (a * b + divisor / 2) / divisor; }

// The parts are handled separately and packed again as bytes, so change has to answer within 0 to
// 255.
template <typename Change>
COLORREF EachPart(COLORREF color, Change change)
{
    return RGB(change(GetRValue(color)), change(GetGValue(color)), change(GetBValue(color)));
}

// The two fonts of the label painters, made on first use.
const CFont& LabelFont(int height)
{
    // Slot 1 is for height 15, slot 0 for the other height, which is 14 in the callers below. A
    // third height would share slot 0 and get whichever font was made there first, so it needs a
    // slot of its own.
    static const CFont* fonts[2] = {};
    const CFont*& font = fonts[height == 15];
    if (!font) {
        auto* made = new CFont;
        made->CreateFont(height, 400, "Arial");
        font = made;
    }
    return *font;
}

void DrawLabelText(CDC* dc, const CRect& rect, std::string_view text, int fontHeight, unsigned flags, COLORREF color)
{
    const CFont* font = dc->SelectObject(&LabelFont(fontHeight));
    // Transparent mode lets the fill painted beforehand show between the letters.
    const int mode = dc->SetBkMode(TRANSPARENT);
    const COLORREF before = dc->SetTextColor(color);
    dc->DrawText(text, rect, flags | DT_CENTER | DT_SINGLELINE | DT_NOPREFIX);
    dc->SetTextColor(before);
    dc->SetBkMode(mode);
    dc->SelectObject(font);
}

} // namespace

void CPaintHelper::GradientFillRect(CDC* dc, const CRect& rect, COLORREF start, COLORREF end, bool horizontal)
{
    if (start == end)
        dc->FillSolidRect(rect, start);
    else if (!rect.IsRectEmpty())
        dc->GradientFill(rect, start, end, !horizontal);
}

// Each part moves towards 255 by amount/255 of the distance left. With amount 51 a part of 100
// becomes 100 + 31 = 131; 0 changes nothing and 255 gives white.
COLORREF CPaintHelper::LightenColor(int amount, COLORREF color)
{
    return EachPart(color, [amount](int part) { return part + MulDiv(255 - part, amount, 255); });
}

// Each part keeps (255 - amount)/255 of itself. With amount 51 a part of 100 becomes 80; 255 gives
// black.
COLORREF CPaintHelper::DarkenColor(int amount, COLORREF color)
{
    return EachPart(color, [amount](int part) { return MulDiv(part, 255 - amount, 255); });
}

// The plain mean of the parts, not weighted by how bright the eye sees them; the division drops
// the remainder, so 10, 20 and 31 give 20.
COLORREF CPaintHelper::GrayColor(COLORREF color)
{
    const int grey = (GetRValue(color) + GetGValue(color) + GetBValue(color)) / 3;
    return RGB(grey, grey, grey);
}

COLORREF CPaintHelper::MixColors(COLORREF a, int percent, COLORREF b)
{
    // The percentage is the share of the first colour: 200 and 100 at 25 give 50 + 75 = 125. Both
    // products are rounded by themselves, so 255 with 255 at 50 adds up to 128 + 128 = 256, which
    // the cap brings back into a byte.
    const auto mix = [percent](int one, int other) { return std::min(255, MulDiv(percent, one, 100) + MulDiv(100 - percent, other, 100)); };
    return RGB(mix(GetRValue(a), GetRValue(b)), mix(GetGValue(a), GetGValue(b)), mix(GetBValue(a), GetBValue(b)));
}

// ---- Bitmaps

CSize CPaintHelper::GetBitmapObjectSize(const CBitmap* bitmap) { return bitmap ? bitmap->GetSize() : CSize(); }

CSize CPaintHelper::GetBitmapSizeById(int id)
{
    CBitmap bitmap;
    // Id 0 is what FindSkinBitmap answers for an unknown name, so it ends in an empty size without
    // an attempt to load.
    return id && bitmap.LoadBitmap(id) ? bitmap.GetSize() : CSize();
}

CSize CPaintHelper::GetBitmapSize(std::string_view name) { return GetBitmapSizeById(FindSkinBitmap(name)); }

CSize CPaintHelper::DrawBitmap(CDC* dc, CBitmap* bitmap, int x, int y, int width, int height)
{
    const CSize own = GetBitmapObjectSize(bitmap);
    if (own.cx <= 0 || own.cy <= 0)
        return {};
    // Width and height fall back separately, without keeping the proportions: a 20 by 10 bitmap
    // asked for with width 40 and height 0 is drawn 40 by 10.
    const CSize drawn { width ? width : own.cx, height ? height : own.cy };
    CDC memory;
    memory.CreateCompatibleDC(dc);
    CBitmap* before = memory.SelectObject(bitmap);
    if (drawn == own)
        dc->BitBlt(x, y, own.cx, own.cy, &memory, 0, 0, SRCCOPY);
    else
        dc->StretchBlt(x, y, drawn.cx, drawn.cy, &memory, 0, 0, own.cx, own.cy, SRCCOPY);
    // GDI allows a bitmap in one memory context at a time, so it must leave this one before the
    // caller can select it elsewhere.
    memory.SelectObject(before);
    return drawn;
}

CSize CPaintHelper::DrawBitmapById(CDC* dc, int id, int x, int y, int width, int height)
{
    CBitmap bitmap;
    return id && bitmap.LoadBitmap(id) ? DrawBitmap(dc, &bitmap, x, y, width, height) : CSize();
}

// Width and height are used as given; unlike in DrawBitmap, 0 is not replaced by the bitmap's own
// size.
void CPaintHelper::DrawTransparentBitmap(CDC* dc, int x, int y, int width, int height, COLORREF transparent, CBitmap* bitmap)
{
    const CSize own = GetBitmapObjectSize(bitmap);
    if (own.cx <= 0 || own.cy <= 0)
        return;
    CDC memory;
    memory.CreateCompatibleDC(dc);
    CBitmap* before = memory.SelectObject(bitmap);
    DrawTransparentFromDC(dc, x, y, width, height, &memory, own.cx, own.cy, transparent);
    memory.SelectObject(before);
}

void CPaintHelper::DrawTransparentFromDC(
    CDC* dc, int x, int y, int width, int height, const CDC* source, int sourceWidth, int sourceHeight, COLORREF transparent)
{
    dc->TransparentBlt(x, y, width, height, source, 0, 0, sourceWidth, sourceHeight, transparent);
}

CSize CPaintHelper::CreateRegionFromBitmap(CRgn* region, const CBitmap* bitmap, COLORREF transparent)
{
    const CSize size = GetBitmapObjectSize(bitmap);
    // The region is created in either case: without a bitmap, or when cutting fails, it covers
    // nothing. After a failed cut the answer is still the bitmap's size, so a size alone doesn't
    // prove that the region has pixels.
    if (size == CSize() || !region->CreateFromBitmap(*bitmap, transparent))
        region->CreateRectRgn(0, 0, 0, 0);
    return size;
}

CSize CPaintHelper::CreateRegionFromBitmapId(CRgn* region, int id, COLORREF transparent)
{
    CBitmap bitmap;
    return CreateRegionFromBitmap(region, id && bitmap.LoadBitmap(id) ? &bitmap : nullptr, transparent);
}

// ---- Lines and labels

void CPaintHelper::DrawLineWithPen(CDC* dc, int x1, int y1, int x2, int y2, COLORREF color, int style, int width)
{
    const CPen pen(style, width, color);
    const CPen* before = dc->SelectObject(&pen);
    dc->Line(x1, y1, x2, y2);
    dc->SelectObject(before);
}

void CPaintHelper::DrawArrowHead(CDC* dc, CPoint middle, int length, Direction direction, COLORREF color)
{
    // Tip and base are offsets from the middle along the direction, negative towards the left and
    // the top. Length 5 to the right gives tip 2 and base -3, to the left tip -2 and base 3.
    const int tip = direction == Left || direction == Up ? -(length / 2) : length / 2;
    const int base = tip < 0 ? tip + length : tip - length;
    const bool isAcross = direction == Left || direction == Right;
    // Turns an offset along the arrow and one across it into x and y, so that one list of points
    // serves all four directions.
    const auto at = [&](int along, int side) {
        return isAcross ? CPoint { middle.x + along, middle.y + side } : CPoint { middle.x + side, middle.y + along };
    };
    const CPoint points[] = { at(tip, 0), at(base, -length), at(base, length) };
    const CPen pen(PS_SOLID, 1, color);
    const CBrush brush(color);
    const CPen* penBefore = dc->SelectObject(&pen);
    const CBrush* brushBefore = dc->SelectObject(&brush);
    dc->Polygon(points, 3);
    dc->SelectObject(brushBefore);
    dc->SelectObject(penBefore);
}

void CPaintHelper::DrawRoundLabel(CDC* dc, int left, int top, int right, int bottom, std::string_view text, int state, COLORREF textColor)
{
    const CRect rect(left, top, right, bottom);
    const CPen pen(PS_SOLID, 1, RGB(0, 45, 45));
    const CBrush brush(state == 1 ? RGB(244, 199, 94) : GetSysColor(COLOR_BTNFACE));
    const CPen* penBefore = dc->SelectObject(&pen);
    const CBrush* brushBefore = dc->SelectObject(&brush);
    dc->RoundRect(rect, { 4, 4 });
    dc->SelectObject(brushBefore);
    dc->SelectObject(penBefore);
    DrawLabelText(dc, rect, text, 15, DT_TOP, textColor);
}

void CPaintHelper::DrawGradientTextBox(
    CDC* dc, int left, int top, int right, int bottom, std::string_view text, COLORREF start, COLORREF end, COLORREF textColor)
{
    const CRect rect(left, top, right, bottom);
    GradientFillRect(dc, rect, start, end, false);
    DrawLabelText(dc, rect, text, 14, DT_VCENTER, textColor);
}

// ---- Colours of the skin

std::string CPaintHelper::FindKeyValue(std::string_view text, std::string_view key)
{
    // The added line end gives a last line without one a place to stop.
    const std::string whole = std::string(text) + "\r\n";
    const size_t found = text::Find(whole, key);
    if (found == std::string::npos)
        return {};
    const size_t start = found + key.size() + 1; // one separator after the key
    // The value runs up to the line feed and so still has the carriage return at its end, which is
    // left to Trim.
    const size_t end = whole.find('\n', start);
    return end == std::string::npos ? std::string() : std::string(text::Trim(std::string_view(whole).substr(start, end - start)));
}

std::uint32_t CPaintHelper::GetHtmlResourceValue(std::string_view resource, std::string_view key, int index)
{
    const std::string wanted = index < 0 ? std::string(key) : std::string(key) + "_" + std::to_string(index);
    const std::string value = FindKeyValue(GetSkinText(resource), wanted);
    // A missing key gives an empty text, which strtoul reads as 0, so it can't be told from a
    // stored 0. Only a lower-case "0x" switches to base 16: "0x1F" gives 31, "12" gives 12.
    return static_cast<std::uint32_t>(std::strtoul(value.c_str(), nullptr, value.starts_with("0x") ? 16 : 10));
}
