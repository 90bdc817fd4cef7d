#pragma once

// What the terminal and FeedClient.dll, which pushes the order book of one instrument, hand each other.

#include "modules/api/IsGiven.h"

#include <cstdint>

constexpr std::uint32_t WM_FEED_DATA = 5099; // a newer book can be fetched

struct [[gnu::packed]] FeedHostRecord
{
    std::int32_t port;
    char address[100];
};
static_assert(sizeof(FeedHostRecord) == 104);

struct [[gnu::packed]] FeedSubscribeRecord
{
    char user[49];
    std::uint8_t reserved[8];
};
static_assert(sizeof(FeedSubscribeRecord) == 57);

template <int Levels>
struct FeedBookRecord
{
    std::uint8_t reserved[8];
    float high;
    float low;
    float last;
    std::int32_t volume; // of the day
    float bid[Levels];   // the best first
    std::int32_t bidVolume[Levels];
    float ask[Levels];
    std::int32_t askVolume[Levels];

    bool IsEmpty() const { return !IsGiven(ask[0] + bid[0] + last + high + low); }
};
static_assert(sizeof(FeedBookRecord<5>) == 104 && sizeof(FeedBookRecord<10>) == 184);
