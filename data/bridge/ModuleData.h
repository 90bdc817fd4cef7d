#pragma once

// What outside modules and the formula engine ask the terminal for: bars, shares, quotes, instruments.

#include "data/bridge/ModuleCallbacks.h"

// The types that a module may ask for.
enum ModuleDataType : short
{
    ModuleBars = 0, // to 11: the engine's periods
    ModuleDayStats = 31,
    ModuleQuote = 102,
    ModuleSharesAtDates = 103,
    ModuleBriefQuote = 104,
    ModuleFinance = 105,
    ModuleAllCodes = 106,
    ModuleCodeInMarkets = 119,
    ModuleLimitPrices = 121,
    ModuleIndexOfCode = 125,
    ModuleCodeOfIndex = 126,
    ModuleElapsedMinutes = 130,
};

struct [[gnu::packed]] ModuleCodeItem
{
    std::uint8_t market;
    char code[6]; // full to the last byte
    char name[8];
};
static_assert(sizeof(ModuleCodeItem) == 15);

struct [[gnu::packed]] ModuleCodeRecord
{
    char code[20];
    char name[40];
    std::int16_t market;
    std::int16_t decimals;
    std::int16_t industry;
    std::uint8_t isIndex;
    char spare[11];
};
static_assert(sizeof(ModuleCodeRecord) == 78);
