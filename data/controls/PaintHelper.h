#pragma once

// Drawing that works with plain colours and pictures: gradients, lighter and darker colours, bitmaps with see-through parts,
// regions cut out of them, and the colours of the skin.

#include "platform/ui/DC.h"

#include <string>
#include <string_view>

class CPaintHelper
{
public:
    static void GradientFillRect(CDC* dc, const CRect& rect, COLORREF start, COLORREF end, bool horizontal);

    // Amounts are 0 to 255.
    static COLORREF LightenColor(int amount, COLORREF color);
    static COLORREF DarkenColor(int amount, COLORREF color);
    static COLORREF GrayColor(COLORREF color);
    static COLORREF MixColors(COLORREF a, int percent, COLORREF b);

    // Sizes of 0 mean the bitmap's own. The answer is the size drawn.
    static CSize GetBitmapObjectSize(const CBitmap* bitmap);
    static CSize GetBitmapSizeById(int id);
    static CSize GetBitmapSize(std::string_view name); // as FindSkinBitmap knows it
    static CSize DrawBitmap(CDC* dc, CBitmap* bitmap, int x, int y, int width = 0, int height = 0);
    static CSize DrawBitmapById(CDC* dc, int id, int x, int y, int width = 0, int height = 0);
    static void DrawTransparentBitmap(CDC* dc, int x, int y, int width, int height, COLORREF transparent, CBitmap* bitmap);
    // What a device context holds from its corner on.
    static void DrawTransparentFromDC(
        CDC* dc, int x, int y, int width, int height, const CDC* source, int sourceWidth, int sourceHeight, COLORREF transparent);

    // The pixels that are not transparent; the answer is the bitmap's size.
    static CSize CreateRegionFromBitmap(CRgn* region, const CBitmap* bitmap, COLORREF transparent);
    static CSize CreateRegionFromBitmapId(CRgn* region, int id, COLORREF transparent);

    static void DrawLineWithPen(CDC* dc, int x1, int y1, int x2, int y2, COLORREF color, int style = PS_SOLID, int width = 1);
    // A small arrow head around a middle: so many pixels long, twice as wide.
    enum Direction { Left, Up, Right, Down };
    static void DrawArrowHead(CDC* dc, CPoint middle, int length, Direction direction, COLORREF color);

    static void DrawRoundLabel(CDC* dc, int left, int top, int right, int bottom, std::string_view text, int state, COLORREF textColor);
    static void DrawGradientTextBox(
        CDC* dc, int left, int top, int right, int bottom, std::string_view text, COLORREF start, COLORREF end, COLORREF textColor);

    // A value of the skin's table: "KEY=0x..." or, with an index, "KEY_3=...". 0 when there is none.
    static std::uint32_t GetHtmlResourceValue(std::string_view resource, std::string_view key, int index = -1);
    static std::string FindKeyValue(std::string_view text, std::string_view key);
};
extern CPaintHelper g_PaintHelper;

// The skin's table of colours for the current scheme, as text.
std::string GetSkinText(std::string_view resource);

// The number of a picture that the skin knows by name, such as "IDB_DLGBAR_CLOSEBT_N"; 0: none.
int FindSkinBitmap(std::string_view name);
