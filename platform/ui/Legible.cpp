#include "platform/ui/Legible.h"

#include <algorithm>
#include <cmath>

namespace
{

// How bright the eye finds it, from 0 to 1.
double GetLuminance(COLORREF color)
{
    const auto part = [](int value) {
        const double share = value / 255.0;
        return share <= 0.03928 ? share / 12.92 : std::pow((share + 0.055) / 1.055, 2.4);
    };
    return 0.2126 * part(GetRValue(color)) + 0.7152 * part(GetGValue(color)) + 0.0722 * part(GetBValue(color));
}

COLORREF Blend(COLORREF color, COLORREF with, int percent)
{
    const auto part = [percent](int from, int to) { return from + (to - from) * percent / 100; };
    return RGB(part(GetRValue(color), GetRValue(with)), part(GetGValue(color), GetGValue(with)), part(GetBValue(color), GetBValue(with)));
}

} // namespace

double GetContrast(COLORREF a, COLORREF b)
{
    constexpr double glare = 0.05;
    const auto [dark, bright] = std::minmax({ GetLuminance(a), GetLuminance(b) });
    return (bright + glare) / (dark + glare);
}

COLORREF MakeLegible(COLORREF text, COLORREF ground, double leastContrast)
{
    constexpr int step = 5, whole = 100;
    constexpr COLORREF white = RGB(255, 255, 255), black = 0;
    const COLORREF away = GetContrast(white, ground) > GetContrast(black, ground) ? white : black;
    int percent = 0;
    while (percent < whole && GetContrast(Blend(text, away, percent), ground) < leastContrast)
        percent += step;
    return Blend(text, away, percent);
}

COLORREF MakeDim(COLORREF text, COLORREF ground)
{
    constexpr int faded = 40; // percent
    constexpr double readable = 3, lessThanLive = 0.8;
    return MakeLegible(Blend(text, ground, faded), ground, std::min(readable, lessThanLive * GetContrast(text, ground)));
}
