#pragma once

// One instrument's bars for many runs of formulas. Charts and alarms may use the engine between two runs: a run puts its bars
// back first, and leaves the formula's parameters as it found them.

#include "data/formula/indicators/FormulaRun.h"
#include "data/formula/test/Combinations.h"
#include "data/formula/test/Evaluation.h"

struct TestSpan
{
    int slot = DaySlot;
    int from = 0; // yyyymmdd; 0: all local bars
    int to = 0;
};

class CTestedBars
{
public:
    CTestedBars(const CodeRecord& code, const TestSpan& span);

    std::span<const CalcBarRecord> GetBars() const { return std::span(m_bars).subspan(m_leadIn); }
    // Nothing without bars, or where the formula is gone or faulty. The lines hold until the next run.
    std::optional<SignalBars> Run(int kind, int number, std::span<const float> values);

private:
    std::string m_code;
    int m_market;
    int m_slot;
    std::vector<CalcBarRecord> m_bars;
    size_t m_leadIn = 0;    // bars before the span: formulas know them, so that the first days have the signals that a chart shows
    int m_inputSerial = -1; // while the engine has this one, it holds these bars
    CFormulaOutput m_output;
};
