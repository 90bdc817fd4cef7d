#include "platform/base/Decimals.h"

#include "platform/base/Text.h"

#include <charconv>
#include <iterator>

std::string text::Fixed(double value, int decimals)
{
    char digits[512]; // the largest number has 309 before its point
    const auto [end, error] = std::to_chars(digits, std::end(digits), value, std::chars_format::fixed, decimals);
    if (error != std::errc())
        return Format("%.*f", decimals, value);
    const std::string_view shown(digits, end);
    const bool isMinusZero = shown.front() == '-' && shown.find_first_not_of("-0.") == shown.npos;
    return std::string(shown.substr(isMinusZero));
}
