#pragma once

// Draws the lines of a formula into a chart: curves, sticks, dots, and what its drawing commands put at bars or places. The
// same for every chart that shows indicators.
//
//     CFormulaLines lines(dc, { .rect = pane, .x = middles, .step = 6, .y = map });
//     lines.Draw(line, { .values = output, .count = bars, .first = firstBar, .color = color, .width = 1 });

#include "modules/formulacalc/CalcRecords.h"
#include "modules/formulacalc/DrawingCommands.h"
#include "modules/formulacalc/IndexInfo.h"
#include "platform/ui/DC.h"

#include <cmath>
#include <functional>
#include <span>
#include <string>
#include <vector>

// Values to pixels; 0 where it has no range.
struct ValueMap
{
    enum Kind { Linear, Logarithmic, Nothing } kind = Nothing;
    double base = 0; // at the plot's bottom
    double scale = 1;
    double from = 0; // the plot's bottom, or its top when the axis is turned over
    int sign = -1;

    double Place(double value) const
    {
        const double shown = kind == Logarithmic ? std::log10(std::max(value, 0.00011)) : value;
        return from + sign * (shown - base) * scale;
    }
    int operator()(double value) const
    {
        const double y = Place(value);
        return kind != Nothing && std::abs(y - from) < 1e7 ? static_cast<int>(y + 0.5) : 0;
    }
};

struct FormulaPlot
{
    CRect rect;             // of the pane
    std::span<const int> x; // the middle of each bar that is shown
    double step = 1;        // pixels from bar to bar
    double body = 1;        // of a bar
    ValueMap y;
    std::function<bool(int bar)> isRising;          // of the bars shown, for sticks of volume
    std::function<bool(int bar)> isLevel = nullptr; // neither rising nor falling; null: there are none

    int widestCurve = 2;
    int widestHalf = 100;                    // pixels of a box at each side of its middle
    COLORREF volumeFrame = CLR_INVALID;      // sticks of volume are frames in this colour
    CPoint text { 1, -8 }, number { 1, -8 }; // from a price to the corner of what is written there
};

// One line of a formula, laid out as modules/formulacalc/DrawingCommands.h says.
struct FormulaValues
{
    const float* values = nullptr;
    int count = 0;
    int first = 0; // the first bar shown
    COLORREF color = 0;
    int width = 1;

    const float* Block(int number) const { return values + static_cast<std::ptrdiff_t>(number) * count + first; }
    float First(int block) const { return values[static_cast<std::ptrdiff_t>(block) * count]; }
    float Last(int block) const { return values[static_cast<std::ptrdiff_t>(block + 1) * count - 1]; }
    int Command() const; // a DrawingCommand; NoCommand also for a damaged number
};

class CFormulaLines
{
public:
    CFormulaLines(CDC* dc, FormulaPlot plot) : m_dc(dc), m_plot(std::move(plot)), m_shown(static_cast<int>(m_plot.x.size())) {}

    void Draw(const FormulaLine& line, const FormulaValues& values);

private:
    void DrawCurve(const FormulaValues& line, bool isDotted);
    void DrawVolumeSticks(const FormulaValues& line);
    void DrawColorSticks(const FormulaValues& line);
    void DrawSticks(const FormulaValues& line);
    void DrawCurveSticks(const FormulaValues& line);
    void DrawCircleDots(const FormulaValues& line);
    void DrawCrossDots(const FormulaValues& line);
    void DrawFilledDots(const FormulaValues& line);
    template <typename Action>
    void AtEachValue(const FormulaValues& line, Action action);

    // Drawing commands (FormulaCommands.cpp)
    void DrawCommand(const FormulaValues& line, int command);
    void DrawCmdKLine(const FormulaValues& line);
    void DrawCmdStick(const FormulaValues& line);
    void DrawCmdIcon(const FormulaValues& line);
    void DrawCmdText(const FormulaValues& line);
    void DrawCmdBand(const FormulaValues& line);
    void DrawCmdNumber(const FormulaValues& line);
    void DrawCmdTextAt(const FormulaValues& line);
    void DrawCmdNumberAt(const FormulaValues& line);
    void DrawCmdBitmap(const FormulaValues& line);
    void DrawCmdBackground(const FormulaValues& line);
    void DrawCmdRect(const FormulaValues& line);
    using TextOf = std::function<std::string(float value)>;
    void DrawAtPrices(const FormulaValues& line, CPoint shift, const TextOf& textOf);
    void DrawAtPlaces(const FormulaValues& line, const TextOf& textOf);
    int HalfOfStick(double factor, int width) const;
    void FillSolidBar(int left, int top, int right, int bottom, COLORREF color);

    int FurthestInColumn(const float* values, int& bar) const;
    int X(int bar) const { return m_plot.x[static_cast<size_t>(bar)]; }
    int Y(float value) const { return m_plot.y(static_cast<double>(value)); }

    CDC* m_dc;
    FormulaPlot m_plot;
    int m_shown;
};

// The indicators that show volumes: their values are written without decimals.
bool CountsLots(const tag_INDEXINFO& info);

// Of an indicator whose values lie within that size: those of a cheap share differ by less than a cent. One that is 0 everywhere
// has a scale of hardly any size.
constexpr int IndicatorDecimals(double size) { return size < 0.0002 ? 2 : size < 0.1 ? 4 : size < 1 ? 3 : 2; }
