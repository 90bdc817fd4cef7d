#pragma once

// Ten o'clock, by default today's, for tests of what depends on the hour: before the market opens links wait, after it closes
// quotes are not asked for.

#include "platform/base/Clock.h"

class CMorningClock
{
public:
    explicit CMorningClock(int date = clocks::Today(), int hour = 10)
    {
        std::tm morning {};
        morning.tm_year = date / 10000 - 1900;
        morning.tm_mon = date / 100 % 100 - 1;
        morning.tm_mday = date % 100;
        morning.tm_hour = hour;
        morning.tm_isdst = -1;
        clocks::SetForTest(static_cast<std::int64_t>(std::mktime(&morning)) * 1000);
    }
    ~CMorningClock() { clocks::SetForTest({}); }
    CMorningClock(const CMorningClock&) = delete;
    CMorningClock& operator=(const CMorningClock&) = delete;
};
