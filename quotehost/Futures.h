#pragma once

// The contracts of a futures product. All of them follow one walk, that of the product's index; a continuous series is
// on each day one of the month contracts. Months are counted as year * 12 + month - 1.

#include "data/records/ExtendedMarkets.h"
#include "quotehost/Market.h"

// The months that trade on a date, the nearest first.
std::vector<int> ListedMonths(int market, int date);
// The day on which a month that trades on a date came to the market.
int FirstDayOfContract(int market, int month, const CTradingCalendar& calendar, int date);

// A contract's days, from the walk of what it is written on.
History FollowProduct(const CTradingCalendar& calendar, const Instrument& contract, const Instrument& leader, const History& walk);

// What trades did to positions, in contracts: each has a buyer and a seller, who open or close.
struct Positions
{
    std::uint32_t traded = 0;
    std::uint32_t longsOpened = 0;
    std::uint32_t shortsOpened = 0;

    // Whoever takes the price opens, unless positions shrink: then he is the one who closes.
    void Add(int contracts, int interestChange, bool isBuy);
    Positions& operator+=(const Positions& other);

    std::uint32_t Opened() const { return longsOpened + shortsOpened; }
    std::uint32_t LongsClosed() const { return traded - shortsOpened; }
    std::uint32_t ShortsClosed() const { return traded - longsOpened; }
};
