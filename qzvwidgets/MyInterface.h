#pragma once

// Two ways to fill a rectangle. All in the header: the library shows nothing but its exports, and others draw with these, too.

#include "platform/ui/DC.h"

struct CMyInterface
{
    static void GradientFillRect(CDC* dc, const CRect& rect, COLORREF start, COLORREF end, bool horizontal)
    {
        dc->GradientFill(rect, start, end, !horizontal);
    }

    // A width or height of 0 is the bitmap's own. Answers the size that was drawn.
    static CSize DrawBitmap(CDC* dc, CBitmap* bitmap, CPoint at, CSize size = {})
    {
        if (!bitmap || bitmap->IsEmpty())
            return {};
        const CSize own = bitmap->GetSize();
        const CSize drawn { size.cx ? size.cx : own.cx, size.cy ? size.cy : own.cy };
        CDC source;
        source.CreateCompatibleDC(dc);
        source.SelectObject(bitmap);
        dc->StretchBlt(at.x, at.y, drawn.cx, drawn.cy, &source, 0, 0, own.cx, own.cy, SRCCOPY);
        return drawn;
    }
};
