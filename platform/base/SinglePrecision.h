#pragma once

#include <charconv>
#include <iterator>

// Figures are kept in single precision, good for seven digits: 1841768.4 lies there as 1841768.375.
inline double WithoutNoise(float figure)
{
    char digits[32];
    double value = figure;
    std::from_chars(digits, std::to_chars(digits, std::end(digits), figure, std::chars_format::scientific).ptr, value);
    return value;
}
