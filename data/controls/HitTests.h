#pragma once

// Small tests of places and pages that charts, panels and dialogs share.

#include "platform/ui/Wnd.h"

#include <cmath>

// From a point to the line through two others; to the first of them when they are one.
inline double GetPointLineDistance(double x, double y, double x1, double y1, double x2, double y2)
{
    const double length = std::hypot(x2 - x1, y2 - y1);
    return length > 0 ? std::fabs((x2 - x1) * (y1 - y) - (x1 - x) * (y2 - y1)) / length : std::hypot(x - x1, y - y1);
}

// Strictly: an edge is outside.
constexpr bool IsPointInside(int left, int top, int right, int bottom, int x, int y)
{
    return x > left && x < right && y > top && y < bottom;
}

inline bool IsPointInDlgItem(const CWnd& dialog, int id, int x, int y)
{
    const CWnd* control = dialog.GetDlgItem(id);
    if (!control)
        return false;
    CRect rect;
    control->GetWindowRect(&rect);
    dialog.ScreenToClient(&rect);
    return rect.PtInRect({ x, y });
}

// Local pages are numbered by the unit that shows them; custom layouts have numbers of their own.
constexpr int GetWebPageNo(int unit, int style) { return style == 1 ? unit + 101 : unit + 1; }
