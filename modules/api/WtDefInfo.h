#pragma once

#include <cstddef>
#include <cstdint>

// How a broker's clients may sign in, as TradeAid.dll reads it from eTrade.xml: kinds of accounts, branches, ways to verify.
struct [[gnu::packed]] WtDefInfo
{
    static constexpr int Room = 100;
    static constexpr int BranchRoom = 500;
    struct [[gnu::packed]] Branch
    {
        char code[6];
        std::int16_t id;
        std::int16_t kind; // of account; -1: any
        char name[36];
    };

    std::int16_t count;
    std::int16_t kind[Room];
    char name[Room][32];
    char reserved3402;
    std::uint8_t features[6];
    char texts[7][40]; // what the ways 1 to 7 to verify a user are called; empty: not offered
    std::int16_t branchCount;
    Branch branches[BranchRoom];
    std::uint8_t hasSecondPassword;
    std::uint8_t accountLength; // of kinds 8 and 9; 0: any
    char reserved26693[15];
    char lastText[307];       // way 0
    std::uint8_t isForOthers; // 1: the definitions are not for this program
    char reserved27016[2];
};
static_assert(sizeof(WtDefInfo) == 27018 && offsetof(WtDefInfo, features) == 3403 && offsetof(WtDefInfo, texts) == 3409);
static_assert(offsetof(WtDefInfo, lastText) == 26708 && offsetof(WtDefInfo, isForOthers) == 27015);
