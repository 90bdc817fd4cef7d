#include "data/formula/select/Patterns.h"

#include "data/store/LinkState.h"
#include "data/store/history/BarAdjustment.h"
#include "data/store/table/StockTable.h"
#include "data/store/table/TradingTime.h"

#include <algorithm>

namespace
{

constexpr float least = 0.0001f;
constexpr int unitBars = 5;
constexpr size_t leastBars = 6 * unitBars;
constexpr float turnPercent = 2.5f; // with more a share that moves sideways hardly ever turns

float MeasureLevel(std::span<const DayRecord> bars)
{
    const auto closeOf = [](const DayRecord& bar) { return bar.close; };
    const auto [lowest, highest] = std::ranges::minmax(bars, {}, closeOf);
    float average = 0;
    for (const DayRecord& bar : bars.last(unitBars))
        average += bar.close;
    average /= unitBars;
    const float span = highest.close - lowest.close;
    return span > least ? (average - lowest.close) / span : average;
}

int FindLegStart(std::span<const float> turns, int end)
{
    constexpr float leastTurn = 0.05f;
    int start = std::max(end - 2, 0);
    while (start > 0 && (IsNoValue(turns[start]) || std::abs(turns[start]) < leastTurn))
        --start;
    return start;
}

} // namespace

const Pattern* FindPattern(int number)
{
    constexpr int groupStep = 100;
    const std::span<const Pattern> group = GetPatterns(number / groupStep);
    return number >= 0 && number % groupStep < std::ssize(group) ? &group[number % groupStep] : nullptr;
}

PositionStatistics MeasurePosition(std::span<const DayRecord> bars, std::span<const float> turns)
{
    const int last = static_cast<int>(bars.size()) - 1;
    PositionStatistics statistics { .level = MeasureLevel(bars), .barCount = last + 1 };
    for (int end = last; end > 0; end = FindLegStart(turns, end))
        ++statistics.legCount;

    const int start = FindLegStart(turns, last);
    const float from = bars[start].close, to = bars[last].close;
    statistics.legLength = last - start + 1;
    if (const float scale = static_cast<float>(statistics.legLength) * from; scale > least)
        statistics.rate = (to - from) / scale;
    for (int bar = start; bar <= last && to > least; ++bar)
        statistics.area += (bars[bar].close - from) / to;
    return statistics;
}

std::optional<PositionStatistics> MeasurePosition(std::span<const DayRecord> bars, CFormulaOutput& output)
{
    tag_INDEXINFO* turns = g_formulas->GetIndexInfo(IndicatorFormula, "ZXNH");
    if (bars.size() < leastBars || !turns || !output.Calc(*turns, DaySlot, { &turnPercent, 1 }, 1) || output.Line(0).size() != bars.size())
        return std::nullopt;
    return MeasurePosition(bars, output.Line(0));
}

bool TestPosition(const PositionStatistics& statistics, PricePosition position, LevelBounds bounds)
{
    constexpr float sharpRate = 0.03f, slowRate = 0.025f;
    constexpr float restlessShare = 0.15f; // legs for each bar
    const auto [level, barCount, legCount, legLength, rate, area] = statistics;
    const float usualLegs = restlessShare * static_cast<float>(barCount), legs = static_cast<float>(legCount);
    const bool isTrend = level >= bounds.low && level <= bounds.high && (legLength >= unitBars || legs < usualLegs);
    const auto sinks = [](float value) { return value > -slowRate && value < -least; };
    switch (position) {
    case HighLevel: return level > bounds.high;
    case LowLevel: return level < bounds.low;
    case Rising: return isTrend && (rate > least || area > least);
    case Falling: return isTrend && (rate < -least || area < -least);
    case LowAndSideways: return level <= bounds.low && (legs > usualLegs || std::abs(area) < least);
    case HighAndSoaring: return level >= bounds.high && rate > sharpRate;
    case LowAndPlunging: return level <= bounds.low && rate < -sharpRate;
    case LowAndSinking: return level <= bounds.low && (sinks(rate) || sinks(area));
    case EndOfHighRange:
    case EndOfLowRange: break;
    }
    return false;
}

bool TestPattern(const Pattern& pattern, std::span<const DayRecord> bars, const PositionStatistics& statistics, LevelBounds bounds)
{
    const candles::CCandles candles(bars);
    return TestPosition(statistics, pattern.position, bounds) && pattern.findKeyBar(candles) == candles.Last();
}

const Pattern* RecognizePatterns(std::span<const DayRecord> bars, const PositionStatistics& statistics)
{
    for (int group = 0; group < PatternGroups; ++group) {
        for (const Pattern& pattern : GetPatterns(group)) {
            if (TestPattern(pattern, bars, statistics, SmartLevels))
                return &pattern;
        }
    }
    return nullptr;
}

std::vector<DayRecord> ReadDaysUpTo(const CodeRecord& code, int date, int maximum)
{
    const int mostLaterBars = std::max(DaysBetween(g_nHostToday, date), 0);
    std::vector<DayRecord> bars = g_stockTable->ReadLocalRecords(&code, maximum + mostLaterBars, PeriodDay);
    std::erase_if(bars, [date](const DayRecord& bar) { return bar.date > date; });
    if (std::ssize(bars) > maximum)
        bars.erase(bars.begin(), bars.end() - maximum);
    g_stockTable->GetHistory(&code, bars, 0, static_cast<int>(bars.size()) - 1, AdjustForward, PeriodDay);
    return bars;
}
