#pragma once

// The instruments that the program knows by their codes, and the rules by which the others are numbered.

#include "quotehost/Instruments.h"

#include <span>

struct IndexPlan
{
    std::uint8_t market;
    const char* code;
    const char* name;
    double level; // on the first day
    IndexRule rule;
    int argument;
    const char* twin; // a code of the other list that shows the same index; null for none
};
std::span<const IndexPlan> IndexPlans();

// A run of codes.
struct CodeRun
{
    std::uint8_t market;
    int first;
    int count;
    int step;
    InstrumentKind kind;
    int sample; // of this many codes a small market takes one
};
std::span<const CodeRun> CodeRuns();

struct FuturesProduct
{
    std::uint8_t market;
    const char* code;
    const char* name;
    double price;
    double tick;
    int multiplier;
    int decimals;
    int timeRecord;
    int limit; // of a day's change, per cent
};
std::span<const FuturesProduct> FuturesProducts();

struct WorldPlan
{
    std::uint8_t market;
    const char* code;
    const char* name;
    double level;
    int decimals;
    InstrumentKind kind;
    int classNumber;
    int timeRecord;
};
std::span<const WorldPlan> WorldPlans();

// Positions in ExtendedHours().
enum TimeRecordNumber : int {
    TimeHongKong,
    TimeFutures,
    TimeIndexFutures,
    TimeFunds,
    TimeWorld,
    TimeNightFutures,
};
