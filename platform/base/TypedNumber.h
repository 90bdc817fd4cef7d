#pragma once

// A number that the user typed. "10,5" and "10。5" only begin with one: an order made of that beginning would have another price.

#include "platform/base/Text.h"

#include <charconv>
#include <cmath>
#include <optional>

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
