#pragma once

// Records that the quote hosts send just as they are kept here.

#include <cstdint>

// One minute of an intraday chart, as newer second hosts send it.
struct [[gnu::packed]] ShortMinuteRecord
{
    std::int16_t minute; // of the day
    float price;
    float average;
    std::int32_t volume;
    std::int32_t openInterest;
};
static_assert(sizeof(ShortMinuteRecord) == 18);

struct [[gnu::packed]] ZstAuctionRecord
{
    std::int16_t minute;
    float price;
    std::uint32_t volume;
    std::int32_t direction;
    std::uint8_t reserved;
    std::uint8_t second;
};
static_assert(sizeof(ZstAuctionRecord) == 16);

struct [[gnu::packed]] TickRecord
{
    std::int16_t minute;  // below 1: not valid
    std::int32_t price;   // see IntToPrice
    std::int32_t volume;  // indexes: amount in units of 10,000
    std::int32_t value;   // shares: trades in the tick; futures: change of open interest; funds: net value x 1,000
    std::uint16_t nature; // 0 buy, 1 sell, 2 neither; futures and Hong Kong shares pack more into it
};
static_assert(sizeof(TickRecord) == 16);
constexpr int FuturesSideFactor = 10000; // in the nature of a future's tick: its side times this, and the per mille that closed positions

// What the main-force monitor tells of.
enum DeepWarnKind : std::int16_t {
    TractorOrders = 1, // a row of orders that differ by the same step
    GuessedOrder = 2,
    BigTrade = 3,
    FirstMove = 4,
    Surge = FirstMove,
    Plunge = 5,
    Rebound = 6,
    Retreat = 7,
    LeapUp = 8,
    LeapDown = 9,
    SingleImpact = 10,
    VolumeBurst = 11,
};

struct [[gnu::packed]] DeepWarnRecord
{
    std::uint16_t market;
    char code[7];
    std::int16_t kind;   // a DeepWarnKind
    std::int32_t number; // of the host's sequence
    std::uint8_t subKind;
    float value;
    union [[gnu::packed]]
    {
        struct [[gnu::packed]] // the longest member comes first: {} clears no other
        {
            std::uint8_t orderCount;
            std::int32_t firstVolume;
            std::int32_t volumeStep;
        };
        float secondValue;
    };
    std::uint8_t hour;
    std::int16_t minuteSecond; // minute x 100 + second
};
static_assert(sizeof(DeepWarnRecord) == 32);
