#pragma once

// The strips beside a chart have fixed widths, whatever font the user has set for them.

#include "data/controls/GdiKit.h"

#include <span>
#include <string>

struct AxisLabel
{
    int y;
    COLORREF color;
    std::string text;
};

// All labels of an axis come in one font: the small one, where any of them is wider than that.
inline const CFont* FitFont(CDC* dc, std::span<const AxisLabel> labels, int width)
{
    for (const AxisLabel& label : labels) {
        if (const CFont* before = g_GdiKit.FitFont(dc, label.text, width))
            return before;
    }
    return nullptr;
}
