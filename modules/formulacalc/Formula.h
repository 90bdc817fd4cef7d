#pragma once

// A formula, compiled: from a text like
//
//     DIF:EMA(CLOSE,SHORT)-EMA(CLOSE,LONG);
//     DEA:EMA(DIF,MID);
//     MACD:(DIF-DEA)*2,COLORSTICK;
//
// A line with ":" is drawn, one with ":=" is for use further down.

#include "modules/formulacalc/BarSeries.h"
#include "modules/formulacalc/Functions.h"
#include "modules/formulacalc/IndexInfo.h"

#include <functional>
#include <memory>
#include <string>

namespace formula
{

struct Error
{
    int line = 0;   // from 1
    int column = 0; // in characters, from 1
    size_t at = 0;  // in bytes of the text
    std::string text;
};

constexpr std::uint32_t NoColor = 0xFFFFFFFF; // the chart chooses

struct Output
{
    int place = 0; // among the formula's drawn lines, from 1
    std::string name;
    int parameter = -1; // whose value stands behind the name: "MA5"
    int style = CurveLine;
    std::uint32_t color = NoColor;
    int width = 1;
    int command = 0;        // a drawing command, 1 to 11
    std::vector<int> nodes; // the line's value, or the command's arguments
};

constexpr int MaximumOutputs = 50;
constexpr int MaximumParameters = 16;
constexpr int MaximumArguments = BlocksOfLine; // of a function or a drawing command

class CFormula
{
public:
    // Texts in formulas are kept by number.
    using TextKeeper = std::function<int(std::string_view text)>;

    // Null when there is an error.
    static std::unique_ptr<CFormula> Compile(
        std::string_view source, std::span<const std::string> parameters, const TextKeeper& keepText, Error* error);

    // Line i goes into lines[i], a value for each bar; arrays hold 6 x bars + 1 numbers, null ones are left out. False when the
    // formula would take too long: a window of thousands of bars for each of thousands, again and again.
    bool Run(const CBarSeries& bars, std::span<const double> parameters, std::span<float* const> lines,
        std::int64_t mostVisits = UsualVisits) const;
    static constexpr std::int64_t UsualVisits = 600'000'000; // less than a second

    std::vector<Output> outputs;
    bool usesFuture = false;

    // The first four outputs of a trade system are its signals, and the first one of a condition is the condition. Puts the lines
    // there that are meant.
    void PutSignalsFirst(FormulaKind kind);
    std::string DescribeSignals(FormulaKind kind) const; // empty where there is nothing to tell

private:
    friend class CCompiler;

    // What is computed; later nodes use earlier ones.
    struct Node
    {
        enum Kind { Number, Parameter, Series, Call } kind = Number;
        double number = 0;
        int index = 0; // of the parameter or the series
        const Function* function = nullptr;
        int arguments[MaximumArguments] = {};
        int argumentCount = 0;
        bool isText = false;         // the number of a text, good for drawing commands alone
        bool isNumber = true;        // the same for all bars
        bool isLookedBackAt = false; // needs a place for every bar
        bool mayMiss = false;

        bool operator==(const Node& other) const;
    };

    static std::unique_ptr<CFormula> CompileAsWritten(
        std::string_view source, std::span<const std::string> parameters, const TextKeeper& keepText, Error* error);

    struct Workspace;
    int Prepare(const CBarSeries& bars, std::span<const double> parameters, Workspace& work) const;
    void RunStretch(int from, int count, int bars, Workspace& work) const;
    void WriteOutputs(int from, int count, int bars, const Workspace& work, std::span<float* const> lines) const;

    void ArrangeTradeSystem(std::span<Output> lines);

    std::vector<Node> m_nodes;
};

} // namespace formula
