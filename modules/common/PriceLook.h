#pragma once

// The colours of prices in lists, which lie on the theme's ground.

#include "platform/ui/Legible.h"
#include "platform/ui/Theme.h"

struct PriceLook
{
    COLORREF rise, fall, level;
};

inline PriceLook GetPriceLook()
{
    constexpr PriceLook dark { RGB(0xF0, 0x47, 0x4F), RGB(0x1F, 0xBF, 0x75), RGB(0xC8, 0xD0, 0xDA) };
    constexpr PriceLook light { RGB(0xD0, 0x20, 0x2A), RGB(0x08, 0x80, 0x3F), RGB(0x1C, 0x27, 0x33) };
    return GetTheme().isDark ? dark : light;
}

// While their host is gone.
inline PriceLook MakeDim(const PriceLook& look, COLORREF ground)
{
    return { MakeDim(look.rise, ground), MakeDim(look.fall, ground), MakeDim(look.level, ground) };
}
