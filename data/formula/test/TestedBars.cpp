/*
 * Loads one instrument's bars through the shared formula engine, keeps its own copy, and runs
 * formulas over that copy as often as asked. If loading finds no bar, the copy stays empty and Run
 * returns nothing. The engine's input serial tells Run whether these bars are still in place.
 */
#include "data/formula/test/TestedBars.h"

#include "data/store/table/TradingTime.h"
#include "platform/base/Text.h"

#include <algorithm>

CTestedBars::CTestedBars(const CodeRecord& code, const TestSpan& span)
    : m_code(text::Field(code.code)), m_market(code.market), m_slot(span.slot)
{
    if (LoadBars(code, { .slot = span.slot, .lastDate = span.to }) < 1)
        return;
    const auto bars = g_formulas->GetBars();
    m_bars.assign(bars.begin(), bars.end());
    // The search needs bars in ascending order of date. With 20240102, 20240103, 20240105 and from
    // 20240104, m_leadIn is 2.
    m_leadIn = static_cast<size_t>(std::ranges::lower_bound(m_bars, span.from, {}, &CalcBarRecord::Date) - m_bars.begin());
    m_inputSerial = g_formulas->GetInputSerial();
}

std::optional<SignalBars> CTestedBars::Run(int kind, int number, std::span<const float> values)
{
    tag_INDEXINFO* formula = g_formulas->GetIndexInfo(kind, number);
    if (!formula || GetBars().empty())
        return {};
    if (m_inputSerial != g_formulas->GetInputSerial()) {
        g_formulas->InputData(m_code.c_str(), m_market, PeriodToCalcPeriod(m_slot), m_bars.data(), static_cast<int>(m_bars.size()), true);
        m_inputSerial = g_formulas->GetInputSerial();
    }
    if (!m_output.Calc(*formula, m_slot, values, SignalBars::Lines))
        return {};
    SignalBars run { GetBars() };
    for (int line = 0; line < SignalBars::Lines; ++line) {
        const std::span<const float> signals = m_output.Line(line);
        // Cutting off the lead-in lines the signals up with GetBars(); a shorter line becomes
        // empty.
        run.lines[line] = signals.subspan(std::min(m_leadIn, signals.size()));
    }
    return run;
}
