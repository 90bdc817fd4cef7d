#pragma once

// What the K-line chart draws: series of bars or of an indicator's lines, and the panes that hold them.

#include "data/charts/FormulaLines.h"
#include "data/pages/SpecialCharts.h"
#include "data/records/HistoryRecords.h"
#include "modules/formulacalc/CalcRecords.h"
#include "modules/formulacalc/IndexInfo.h"
#include "platform/base/Geometry.h"

#include <cstring>
#include <memory>
#include <string>
#include <utility>
#include <vector>

// Kinds up to 3 are the engine's.
constexpr std::uint8_t SpecialSeries = SpecialChartKind;
constexpr std::uint8_t KlineSeries = '#';

// Stands where an overlaid instrument has no bar.
constexpr std::int32_t GapDate = 0x7A7A7A7A;
inline DayRecord MakeGapBar()
{
    DayRecord bar;
    std::memset(&bar, 0x7A, sizeof bar);
    return bar;
}
inline bool IsGapBar(const DayRecord& bar) { return bar.date == GapDate; }

// The maximum and minimum of a series that has no value among the bars on the screen.
constexpr double NoMaximum = -99999999.0;
constexpr double NoMinimum = 999999999999.0;

struct FxtSeries
{
    int codeIndex = -1; // -1: the chart's instrument
    std::uint8_t kind = KlineSeries;
    int indexNo = -1;
    std::string name;                    // "STANDK", "OVERLAPK", a formula's or special chart's
    const tag_INDEXINFO* info = nullptr; // of a formula or special chart; it stays where it is
    int lineCount = 1;

    std::vector<DayRecord> bars;           // of K-lines
    int period = PeriodDay;                // of the bars
    float quotedPrice = 0;                 // of an overlaid instrument: what its newest bar was made with
    std::pair<int, int> askedWith;         // the page's request id and the day with which the host was asked for what its file lacks
    int computedBars = -1;                 // of how many bars the lines are
    std::vector<std::vector<float>> lines; // a formula's, laid out as modules/formulacalc/DrawingCommands.h says

    // Over the bars that are shown.
    double maxValue = NoMaximum;
    double minValue = NoMinimum;
    int highestBar = -1; // counted from the first shown
    int lowestBar = -1;

    bool IsKline() const { return kind == KlineSeries; }
    bool IsOverlay() const { return kind == KlineSeries && name == "OVERLAPK"; }
    bool IsIndicator() const { return kind == IndicatorFormula; }
    bool IsIndicatorOrSpecial() const { return kind == IndicatorFormula || kind == SpecialSeries; }
    bool IsOverPrices() const { return IsIndicator() && info && info->flags & OverPriceBars; }
    bool HasFlag(std::uint32_t flags) const { return info && info->flags & flags; }
    // An indicator whose values are prices. Among the bars it shares their scale; in a pane of its own the bars are drawn under it.
    bool HasPrices() const { return IsIndicator() && HasFlag(OverPriceBars | WithCandles | WithBars | WithCloseLine); }
    int GetStyle(int line) const { return info && line < static_cast<int>(std::size(info->lines)) ? info->lines[line].style : 0; }

    // False while the line has been computed for fewer bars.
    bool IsLineReady(int line, int barCount) const
    {
        return lines[static_cast<size_t>(line)].size() > static_cast<size_t>(BlocksOfLine) * static_cast<size_t>(barCount);
    }
    // NoCommand: the line is a curve.
    int GetCommand(int line, int barCount) const
    {
        const bool hasCommand = GetStyle(line) == CurveLine && IsLineReady(line, barCount);
        return hasCommand ? FormulaValues { lines[static_cast<size_t>(line)].data(), barCount }.Command() : int { NoCommand };
    }
    // The arguments of a line's drawing command: one block holds one argument for each bar, NoValue where it is missing.
    const float* GetBlock(int line, int block, int barCount) const
    {
        return lines[static_cast<size_t>(line)].data() + static_cast<size_t>(block) * static_cast<size_t>(barCount);
    }
};
using FxtSeriesPtr = std::shared_ptr<FxtSeries>; // panes share what they show

struct FxtPane
{
    CRect rcPane;
    CRect rcPlot;
    std::vector<FxtSeriesPtr> series; // the first one makes the scale, the others lie over it

    // What the values from bottom to top are; logarithms in a logarithmic scale, where the display values stay as they are.
    double top = 0, bottom = 0, scale = 0;
    double displayTop = 0, displayBottom = 0, displayScale = 0;

    // The axis
    bool scaleValid = false;
    int scaleDivisor = 0; // labels show a value divided by this; 0: as it is
    double gridFirst = 0, gridStep = 0, gridRange = 0;
};
