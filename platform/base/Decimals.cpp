/*
 * Writes numbers with a fixed count of decimals, moving halves away from zero before std::to_chars
 * rounds them. FixedWithSign judges by the digits that Fixed returns, so 0.001 with 2 decimals
 * stays "0.00" without a plus.
 */
#include "platform/base/Decimals.h"

#include "platform/base/Text.h"

#include <charconv>
#include <cmath>
#include <iterator>

namespace
{

// A half, or what arithmetic has left of one, moves to the next number away from zero.
double WithHalfRoundedUp(double value, int decimals)
{
    constexpr double powers[] = { 1, 1e1, 1e2, 1e3, 1e4, 1e5 };
    constexpr double largest = 1e9, noise = 1e-9, noiseOfLarge = 4e-16;
    if (decimals < 0 || decimals >= std::ssize(powers))
        return value;
    const double size = std::abs(value) * powers[decimals], below = std::floor(size);
    // 1.005 with 2 decimals gives about 100.49999999999999, which is near enough to 100.5 to
    // become 1.01. The tolerance grows with the number, as its rounding error does; from 1e9 on
    // nothing is adjusted.
    const bool isHalf = size < largest && std::abs(size - below - 0.5) < noise + size * noiseOfLarge;
    return isHalf ? std::copysign((below + 1) / powers[decimals], value) : value;
}

} // namespace

std::string text::Fixed(double value, int decimals)
{
    value = WithHalfRoundedUp(value, decimals);
    char digits[512]; // the largest number has 309 before its point
    const auto [end, error] = std::to_chars(digits, std::end(digits), value, std::chars_format::fixed, decimals);
    // So many decimals that the buffer is too small end up here.
    if (error != std::errc())
        return Format("%.*f", decimals, value);
    const std::string_view shown(digits, end);
    // "-0.00" holds nothing but these characters and loses its first one; "-0.01" keeps it.
    const bool isMinusZero = shown.front() == '-' && shown.find_first_not_of("-0.") == shown.npos;
    return std::string(shown.substr(isMinusZero));
}

std::string text::FixedWithSign(double value, int decimals)
{
    const std::string digits = Fixed(value, decimals);
    return value > 0 && digits.find_first_not_of("0.") != digits.npos ? "+" + digits : digits;
}
