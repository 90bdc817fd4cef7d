/*
 * Mixes colours and makes a given one visible on its ground. ReadableOn moves the colour toward
 * white or black in steps of 5 percent until Contrast is high enough; that and the choice of
 * direction both rest on Luminance.
 */
#include "modules/qzvctrl/SchemeColors.h"

#include <cmath>

namespace
{

constexpr double LeastContrast = 3; // what a line or a mark needs
// Near this value white and black contrast about equally with a ground, 1.05 / 0.23 and 0.23 /
// 0.05, both over 4.5. So the end ReadableOn moves toward always reaches LeastContrast.
constexpr double MiddleLuminance = 0.18;
constexpr COLORREF Black = RGB(0, 0, 0);
constexpr COLORREF White = RGB(255, 255, 255);

double Luminance(COLORREF color)
{
    const auto linear = [](int channel) { return std::pow(channel / 255.0, 2.2); };
    return 0.2126 * linear(GetRValue(color)) + 0.7152 * linear(GetGValue(color)) + 0.0722 * linear(GetBValue(color));
}

double Contrast(COLORREF first, COLORREF second)
{
    constexpr double flare = 0.05;
    // The flare keeps black from dividing by zero; white on black gives 1.05 / 0.05 = 21. Taking
    // the larger ratio makes the order of the colours irrelevant.
    const double ratio = (Luminance(first) + flare) / (Luminance(second) + flare);
    return std::max(ratio, 1 / ratio);
}

}

COLORREF BlendColors(COLORREF from, COLORREF to, int percent)
{
    const auto blend = [&](int (*channel)(COLORREF)) { return channel(from) + (channel(to) - channel(from)) * percent / 100; };
    return RGB(blend(GetRValue), blend(GetGValue), blend(GetBValue));
}

bool IsDarkColor(COLORREF color) { return Luminance(color) < MiddleLuminance; }

COLORREF ReadableOn(COLORREF ground, COLORREF color)
{
    constexpr int step = 5;
    const COLORREF away = IsDarkColor(ground) ? White : Black;
    for (int percent = 0; percent < 100; percent += step) {
        const COLORREF tried = BlendColors(color, away, percent);
        if (Contrast(ground, tried) >= LeastContrast)
            return tried;
    }
    return away;
}
