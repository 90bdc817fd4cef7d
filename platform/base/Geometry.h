/*
 * Small value types for pixel arithmetic, with no checks for overflow. CRect keeps its edges as
 * given, even reversed ones, which count as empty until NormalizeRect swaps them. IntersectRect
 * and UnionRect store their result in the object they are called on and return whether it is
 * non-empty.
 */
#pragma once

// Points, sizes and rectangles in pixels. Right and bottom lie just outside a rectangle.

#include <algorithm>

struct CSize
{
    int cx = 0;
    int cy = 0;
    bool operator==(const CSize&) const = default;
};

struct CPoint
{
    int x = 0;
    int y = 0;
    bool operator==(const CPoint&) const = default;
    CPoint operator+(CPoint other) const { return { x + other.x, y + other.y }; }
    CPoint operator-(CPoint other) const { return { x - other.x, y - other.y }; }
    void Offset(int dx, int dy)
    {
        x += dx;
        y += dy;
    }
};

struct CRect
{
    int left = 0;
    int top = 0;
    int right = 0;
    int bottom = 0;

    CRect() = default;
    constexpr CRect(int l, int t, int r, int b) : left(l), top(t), right(r), bottom(b) {}
    CRect(CPoint at, CSize size) : left(at.x), top(at.y), right(at.x + size.cx), bottom(at.y + size.cy) {}

    bool operator==(const CRect&) const = default;

    int Width() const { return right - left; }
    int Height() const { return bottom - top; }
    CSize Size() const { return { Width(), Height() }; }
    CPoint TopLeft() const { return { left, top }; }
    CPoint BottomRight() const { return { right, bottom }; }
    // Integer division cuts towards zero: edges 0 and 5 give 2.
    CPoint CenterPoint() const { return { (left + right) / 2, (top + bottom) / 2 }; }

    bool IsRectEmpty() const { return right <= left || bottom <= top; }
    // Narrower than empty: (5, 5, 5, 5) is empty but not null.
    bool IsRectNull() const { return *this == CRect(); }
    // From 0 to 10, 0 is inside and 10 is not, so rectangles that touch share no point.
    bool PtInRect(CPoint at) const { return at.x >= left && at.x < right && at.y >= top && at.y < bottom; }

    void SetRect(int l, int t, int r, int b) { *this = CRect(l, t, r, b); }
    void OffsetRect(int dx, int dy)
    {
        left += dx;
        right += dx;
        top += dy;
        bottom += dy;
    }
    void OffsetRect(CPoint by) { OffsetRect(by.x, by.y); }
    void InflateRect(int dx, int dy)
    {
        // Each side moves, so the width grows by twice dx: 10 to 20 with dx 3 becomes 7 to 23.
        left -= dx;
        right += dx;
        top -= dy;
        bottom += dy;
    }
    void DeflateRect(int dx, int dy) { InflateRect(-dx, -dy); }
    void DeflateRect(int l, int t, int r, int b)
    {
        // These are margins, one for each side. Margins larger than the rectangle reverse it: 0 to
        // 10 less 6 and 6 gives 6 to 4, which is empty.
        left += l;
        top += t;
        right -= r;
        bottom -= b;
    }
    void NormalizeRect()
    {
        if (left > right)
            std::swap(left, right);
        if (top > bottom)
            std::swap(top, bottom);
    }

    // The common part; empty (and false) where the two don't meet.
    bool IntersectRect(const CRect& a, const CRect& b)
    {
        // Worked out in full before the assignment, so a or b may be this rectangle itself.
        CRect common(std::max(a.left, b.left), std::max(a.top, b.top), std::min(a.right, b.right), std::min(a.bottom, b.bottom));
        *this = common.IsRectEmpty() ? CRect() : common;
        return !IsRectEmpty();
    }

    // The smallest rectangle around both; an empty one adds nothing.
    bool UnionRect(const CRect& a, const CRect& b)
    {
        // When both are empty the result is b as it stands, not necessarily all zeros.
        if (a.IsRectEmpty())
            *this = b;
        else if (b.IsRectEmpty())
            *this = a;
        else
            *this = CRect(std::min(a.left, b.left), std::min(a.top, b.top), std::max(a.right, b.right), std::max(a.bottom, b.bottom));
        return !IsRectEmpty();
    }
};
