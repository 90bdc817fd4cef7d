#pragma once

// The days on which the made-up market trades, numbered from its first one. Dates are yyyymmdd.

#include "platform/base/Clock.h"

#include <vector>

class CTradingCalendar
{
public:
    static constexpr int FirstDate = 20200102;
    static constexpr int LastDate = 20351228;

    CTradingCalendar();

    int Count() const { return static_cast<int>(m_dates.size()); }
    int DateOf(int day) const { return m_dates[day]; }
    int DayOf(int date) const; // the last trading day on or before the date, -1 before the first
    bool IsTradingDay(int date) const;

private:
    std::vector<int> m_dates;
};
