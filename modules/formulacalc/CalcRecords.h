#pragma once

// What passes between the terminal and the formula engine.

#include "modules/api/ModuleCallbacks.h"

#include <bit>
#include <cstdint>

// One bar, oldest first.
struct [[gnu::packed]] CalcBarRecord
{
    std::uint16_t year;
    std::uint8_t month;
    std::uint8_t day;
    std::uint8_t hour; // minute bars only, like the minute
    std::uint8_t minute;
    std::uint8_t second;
    float open;
    float high;
    float low;
    float close;
    float amount;
    float volume;
    std::uint16_t advancing; // issues of an index; other instruments: one number of 32 bits
    std::uint16_t declining;

    int Date() const { return year * 10000 + month * 100 + day; }
};
static_assert(sizeof(CalcBarRecord) == 35);

// No value, in the arrays that the engine fills.
constexpr std::uint32_t NoValueBits = 0xF8F8F8F8;
constexpr float NoValue = std::bit_cast<float>(NoValueBits);
inline bool IsNoValue(float value) { return std::bit_cast<std::uint32_t>(value) == NoValueBits; }
