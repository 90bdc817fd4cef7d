#include "data/controls/PriceLines.h"

#include <algorithm>
#include <cmath>

PriceLines FitPriceLines(double reach, double step, int most)
{
    constexpr double enough = 10; // steps in a band: the labels' rounding is no longer seen
    const double steps = std::max(std::ceil(reach / step - 0.01), 1.0), inBand = std::ceil(steps / most);
    if (inBand >= enough)
        return { most, reach };
    const int count = static_cast<int>(std::ceil(steps / inBand));
    return { count, count * inBand * step };
}
