#pragma once

// What all runs of formulas over instruments share: screening, back-tests and alarms. They compute with values of their own
// in the one engine, which the charts use between two steps.
//
//     CFormulaOutput output;
//     if (LoadBars(code, { .slot = DaySlot }) > 0 && output.Calc(*formula, DaySlot, values, 1))
//         isHit = IsSignal(output.Last(0));

#include "data/records/HistoryRecords.h"
#include "data/records/Records.h"
#include "modules/formulacalc/CalcInterface.h"
#include "platform/base/Types.h"

#include <array>
#include <cmath>

// A run counts on the formulas as they were when it began: it neither begins beside the formula window, nor does that open beside it.
// Tells the user why.
bool CheckNoWorkRuns(HWND owner);

// ---- Slots: the periods in the order of lists, and the places of the parameters' values

std::string GetSlotName(int slot);
bool IsDaysSlot(int slot);      // its bars are a day or longer
bool IsScreeningSlot(int slot); // no bars are kept for one minute and for several

// ---- Formulas and their parameters

constexpr int MostParameters = 16;
using ParameterValues = std::array<float, MostParameters>; // 0 beyond the formula's own

std::vector<tag_INDEXINFO*> ListFormulas(int kind); // those that live, by rising number
ParameterValues GetParameterValues(const tag_INDEXINFO& formula, int slot);
// Once a formula has other parameters: each value stays with its own, and a new one has its standard value.
ParameterValues CarryValues(const tag_INDEXINFO& before, const tag_INDEXINFO& after, std::span<const float> values);
// Another text once the formula was edited, whatever it is called and which values its parameters have. Empty for null.
std::string DescribeFormula(const tag_INDEXINFO* formula);
std::string FormatParameter(float value);                    // "12", "2.50", and "0.618" with all its decimals
std::string FormatParameters(std::span<const float> values); // "12,26,2.50"

// His charts draw with them from now on, and after the next start. Only where the user confirms that.
constexpr int EverySlot = -1;
void KeepParameterValues(tag_INDEXINFO& formula, int slot, std::span<const float> values);

// Lends a formula other values. The user's own come back when it goes; a start after a crash finds them, too.
class CParameterGuard
{
public:
    CParameterGuard(tag_INDEXINFO& formula, int slot, std::span<const float> values = {});
    ~CParameterGuard();
    CParameterGuard(const CParameterGuard&) = delete;
    CParameterGuard& operator=(const CParameterGuard&) = delete;

    void Set(std::span<const float> values); // of the first parameters

private:
    tag_INDEXINFO& m_formula;
    int m_slot;
    ParameterValues m_values;
};

// ---- Bars and lines

struct BarChoice
{
    int slot = DaySlot;
    bool isAdjusted = true;
    bool asTrends = false; // each rise and each fall is one bar
    int firstDate = 0;     // 0: from the oldest
    int lastDate = 0;      // 0: up to the newest; else the engine sees no later bar
};

tag_NTime DateToNTime(int date);

// Hand an instrument's bars to the engine; the answer is their number.
int LoadBars(const CodeRecord& code, const BarChoice& choice);
int LoadDayBars(const CodeRecord& code, std::span<const DayRecord> bars, int period = PeriodDay, bool isAdjusted = true);

inline bool IsSignal(float value) { return !IsNoValue(value) && std::abs(value) > 0.1f; }

// The lines of a formula over the bars that the engine holds. One object serves a whole run.
class CFormulaOutput
{
public:
    static constexpr int AllLines = std::extent_v<decltype(tag_INDEXINFO::lines)>;

    // The first lines are kept. False when the formula is faulty or there are no bars.
    bool Calc(tag_INDEXINFO& formula, int slot, std::span<const float> values = {}, int lineCount = AllLines);

    std::span<const float> Line(int line) const; // a value for each bar; empty where there is no such line
    float Last(int line) const;                  // NoValue where there is none

private:
    std::vector<std::vector<float>> m_lines;
    size_t m_lineCount = 0;
    size_t m_barCount = 0;
};
