#pragma once

#include <cstdint>

// The date of a bar of minutes: yyyymmdd, and the date word that stands for it in a DayRecord.
constexpr int FirstYearOfMinutes = 2004;
constexpr int GetMonthDay(std::uint16_t dateWord) { return dateWord & 0x7FF; } // mmdd; not all bars know their year
constexpr int MinuteDateToInt(std::uint16_t dateWord) { return ((dateWord >> 11) + FirstYearOfMinutes) * 10000 + GetMonthDay(dateWord); }
constexpr std::uint16_t MakeMinuteDate(int date)
{
    return static_cast<std::uint16_t>((date / 10000 - FirstYearOfMinutes) << 11 | date % 10000);
}
