#pragma once

// What outside modules and the formula engine ask the terminal for: bars, shares, quotes, instruments. Window thread only.

#include "modules/formulacalc/CalcRecords.h"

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

// The answer is a number of records, 1 for a single one, 0 when there is nothing, -1 for an unknown instrument. A count of -1
// asks how much room is needed.
long OnModuleDataRequest(char* code, short market, short dataType, void* buffer, short count, tag_NTime from, tag_NTime to, unsigned char flag, unsigned long param);
