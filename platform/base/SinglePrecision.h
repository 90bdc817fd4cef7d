#pragma once

#include <charconv>
#include <cmath>
#include <iterator>

// Figures are kept in single precision, good for seven digits: 1841768.4 lies there as 1841768.375.
inline double WithoutNoise(float figure)
{
    // Most figures are prices. Below the limit no two thousandths share one figure, so the nearest is the shortest way to write it.
    constexpr double limit = 16384, thousand = 1000;
    if (std::abs(figure) < limit) {
        const double price = std::nearbyint(double { figure } * thousand) / thousand;
        if (static_cast<float>(price) == figure)
            return price;
    }
    char digits[32];
    double value = figure;
    std::from_chars(digits, std::to_chars(digits, std::end(digits), figure, std::chars_format::scientific).ptr, value);
    return value;
}

// The way from one price to another in per cent of a third; all three of single precision, also where they lie in a double.
// From 8.00 to 8.03 it is 0.375, which shows as 0.38; with the noise of the prices it would show as 0.37.
inline double PercentBetween(double from, double to, double of)
{
    const auto exact = [](double price) { return WithoutNoise(static_cast<float>(price)); };
    return (exact(to) - exact(from)) * 100 / exact(of);
}
inline double PercentBetween(double from, double to) { return PercentBetween(from, to, from); }
