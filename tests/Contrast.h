#pragma once

// How well a text can be read on its ground, from 1 to 21. Below 4.5 it takes an effort.

#include "platform/base/Types.h"

#include <algorithm>
#include <cmath>

inline double Luminance(COLORREF color)
{
    const auto part = [](int value) {
        const double share = value / 255.0;
        return share <= 0.03928 ? share / 12.92 : std::pow((share + 0.055) / 1.055, 2.4);
    };
    return 0.2126 * part(GetRValue(color)) + 0.7152 * part(GetGValue(color)) + 0.0722 * part(GetBValue(color));
}

inline double Contrast(COLORREF a, COLORREF b)
{
    const double one = Luminance(a) + 0.05, other = Luminance(b) + 0.05;
    return std::max(one, other) / std::min(one, other);
}
