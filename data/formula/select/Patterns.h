#pragma once

// The named candlestick patterns. Each counts only where the price stands and moves as its position asks.

#include "data/formula/indicators/FormulaRun.h"
#include "data/formula/select/Candles.h"

#include <optional>

enum PricePosition {
    HighLevel = 1,
    LowLevel = 2,
    Rising = 5,
    Falling = 6,
    LowAndSideways = 10,
    EndOfHighRange = 25, // these two are never taken to hold
    EndOfLowRange = 26,
    HighAndSoaring = 27,
    LowAndPlunging = 32,
    LowAndSinking = 34,
};

struct Pattern
{
    int id; // kept in the cache of smart screening
    const char* name;
    PricePosition position;
    int (*findKeyBar)(const candles::CCandles& bars); // where it completes, or NoBar
};

constexpr int PatternGroups = 4; // to buy low, to buy high, to sell high, to sell low
std::span<const Pattern> GetPatterns(int group);
const Pattern* FindPattern(int number); // group * 100 + row; null

// What positions are told from. A leg is the way from one turning point to the next.
struct PositionStatistics
{
    float level = 0; // of the last five closes, from 0 at the lowest close to 1 at the highest
    int barCount = 0;
    int legCount = 0;
    int legLength = 0; // of the newest leg, like the following
    float rate = 0;    // its change for each bar, as a share of the price
    float area = 0;
};
PositionStatistics MeasurePosition(std::span<const DayRecord> bars, std::span<const float> turns);
// The engine holds these bars. Nothing where they are too few, or it can't find turning points.
std::optional<PositionStatistics> MeasurePosition(std::span<const DayRecord> bars, CFormulaOutput& output);

struct LevelBounds
{
    float low;
    float high;
};
constexpr LevelBounds SmartLevels { 0.3f, 0.8f }, CombinedLevels { 0.25f, 0.75f };
bool TestPosition(const PositionStatistics& statistics, PricePosition position, LevelBounds bounds);

// Whether it completes on the last bar, and the first of all that do; null when none does.
bool TestPattern(const Pattern& pattern, std::span<const DayRecord> bars, const PositionStatistics& statistics, LevelBounds bounds);
const Pattern* RecognizePatterns(std::span<const DayRecord> bars, const PositionStatistics& statistics);

// So many day bars that end on the date or before it, adjusted for what happened until then.
std::vector<DayRecord> ReadDaysUpTo(const CodeRecord& code, int date, int maximum);
