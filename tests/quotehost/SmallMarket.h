#pragma once

// One market and one day of it, for all tests that only look.

#include "quotehost/TradingDay.h"

constexpr int SmallMarketDate = 20261224;

inline const CMarket& SmallMarket()
{
    static const CMarket market({ .seed = 7, .isSmall = true, .date = SmallMarketDate });
    return market;
}

inline const CTradingDay& SmallMarketDay()
{
    static const CTradingDay day(SmallMarket(), SmallMarket().Calendar().DayOf(SmallMarketDate));
    return day;
}
