#pragma once

// A formula as its users see it: its names, parameters and lines.

#include "modules/formulacalc/DrawingCommands.h"

#include <algorithm>
#include <cstdint>
#include <span>
#include <string>

enum FormulaKind : std::uint8_t {
    IndicatorFormula = 0,
    ConditionFormula = 1,
    SystemFormula = 2,   // lines 0 buy, 1 sell, 2 sell short, 3 cover
    ColorBarFormula = 3, // its lines' styles are numbers of the palette
    FormulaKinds,
};

enum FormulaFlags : std::uint32_t {
    OverPriceBars = 1, // belongs to the main chart
    WithCandles = 4,   // price bars under it in a pane of its own
    WithBars = 8,
    WithCloseLine = 0x10,
    DrawnAsPucu = 0x20, // a way through price and volume
    DrawnAsSar = 0x40,  // dots above and below the price
};

enum FormulaStatus : std::uint32_t {
    ShippedFormula = 1,
    DeletedFormula = 0x20,  // its number stays taken
    FaultyFormula = 0x40,   // did not compile
    NeedsStatistics = 0x80, // of the day
    UsesFutureData = 0x100,
};

constexpr int FormulaSlots = 12; // parameters have a value for each period
constexpr int DaySlot = 5;

struct FormulaParameter
{
    std::string name;
    float minimum = 0;
    float maximum = 0;
    float step = 1;
    float standard = 0;
    float values[FormulaSlots] = {}; // by slot: what is written here counts from the next Calc on, until the program ends

    // What was left at the standard value goes with it, in each period.
    void TakeValues(const FormulaParameter& before)
    {
        for (int slot = 0; slot < FormulaSlots; ++slot)
            values[slot] = before.values[slot] == before.standard ? standard : std::clamp(before.values[slot], minimum, maximum);
    }
};

struct FormulaLine
{
    std::string name;   // "NOTEXT..." has no value in the title
    int parameter = -1; // whose value stands behind it: "MA5"
    int style = CurveLine;
    std::uint32_t color = 0xFFFFFFFF; // this: the chart chooses
    int width = 1;
    int command = NoCommand; // a DrawingCommand: such a line is drawn and has no values

    bool HasValues() const { return command == NoCommand; }
    std::string GetName(std::span<const float> parameters) const; // with these values of the formula's
};

struct tag_INDEXINFO
{
    std::int16_t number = -1;
    std::uint8_t kind = IndicatorFormula;
    std::string code; // short name, at most 13 bytes
    std::string name; // at most 49 bytes
    std::uint8_t group = 0;
    std::uint32_t flags = 0; // FormulaFlags
    int parameterCount = 0;
    FormulaParameter parameters[16];
    int lineCount = 0;
    FormulaLine lines[50];
    int referenceCount = 0; // horizontal lines
    float references[4] = {};
    bool hasAxisValues = false; // the axis shows these instead of its own
    float axisValues[7] = {};
    std::string formText; // with a mark "Param#k" where the edit of parameter k goes
    std::string usageNote;
    std::uint32_t status = 0; // FormulaStatus

    bool IsDeleted() const { return status & DeletedFormula; }
};
