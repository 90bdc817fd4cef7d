#pragma once

// A number that the user typed. "10,5" and "10。5" only begin with one: an order made of that beginning would have another price.

#include "platform/base/Text.h"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <limits>
#include <optional>
#include <ranges>

template <typename Number = double>
std::optional<Number> ReadTypedNumber(std::string_view typed)
{
    typed = text::Trim(typed);
    if (typed.starts_with('+'))
        typed.remove_prefix(1);
    Number number = 0;
    const auto [end, error] = std::from_chars(typed.data(), typed.data() + typed.size(), number);
    const bool isNumber = error == std::errc() && end == typed.data() + typed.size() && std::isfinite(number);
    return isNumber ? std::optional(number) : std::nullopt;
}

// Of shares: 100.0 is a hundred, and 1,000.00 from a table a thousand. 100.5 and 10,5 are none, and 00700 is a code.
inline std::optional<int> ReadTypedQuantity(std::string_view typed)
{
    typed = text::Trim(typed);
    if (typed.size() > 1 && typed[0] == '0' && typed[1] != '.')
        return {};
    const auto groups = text::Split(typed.substr(0, typed.find('.')), ',');
    const bool areThousands = std::ranges::all_of(groups | std::views::drop(1), [](std::string_view group) { return group.size() == 3; });
    const auto number = areThousands ? ReadTypedNumber(text::Replace(typed, ",", "")) : std::nullopt;
    const bool isWhole = number && *number == std::floor(*number) && std::abs(*number) <= std::numeric_limits<int>::max();
    return isWhole ? std::optional(static_cast<int>(*number)) : std::nullopt;
}
