#pragma once

#include <cstddef>
#include <cstdint>

// The kinds of accounts that a broker's clients may sign in with, as TradeAid.dll reads them from eTrade.xml.
struct [[gnu::packed]] WtDefInfo
{
    static constexpr int Room = 100;
    std::int16_t count;
    std::int16_t kind[Room];
    char name[Room][32];
    char reserved3402;
    std::uint8_t features[6];
    char texts[7][40];
    char reserved3689[23019];
    char lastText[307];
    std::uint8_t isForOthers; // 1: the definitions are not for this program
    char reserved27016[2];
};
static_assert(sizeof(WtDefInfo) == 27018 && offsetof(WtDefInfo, features) == 3403 && offsetof(WtDefInfo, texts) == 3409);
static_assert(offsetof(WtDefInfo, lastText) == 26708 && offsetof(WtDefInfo, isForOthers) == 27015);
