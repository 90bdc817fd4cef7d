#include "data/formula/test/TestedBars.h"

#include "data/store/table/TradingTime.h"
#include "platform/base/Text.h"

#include <algorithm>

CTestedBars::CTestedBars(const CodeRecord& code, const TestSpan& span)
    : m_code(text::Field(code.code)), m_market(code.market), m_slot(span.slot)
{
    if (LoadBars(code, { .slot = span.slot, .firstDate = span.from, .lastDate = span.to }) < 1)
        return;
    // The engine loads minute bars from the oldest on. Those before the span are left out here.
    const auto bars = g_formulas->GetBars();
    m_bars.assign(std::ranges::lower_bound(bars, span.from, {}, &CalcBarRecord::Date), bars.end());
    if (m_bars.size() == bars.size())
        m_inputSerial = g_formulas->GetInputSerial();
}

std::optional<SignalBars> CTestedBars::Run(int kind, int number, std::span<const float> values)
{
    tag_INDEXINFO* formula = g_formulas->GetIndexInfo(kind, number);
    if (!formula || m_bars.empty())
        return {};
    if (m_inputSerial != g_formulas->GetInputSerial()) {
        g_formulas->InputData(m_code.c_str(), m_market, PeriodToCalcPeriod(m_slot), m_bars.data(), static_cast<int>(m_bars.size()), true);
        m_inputSerial = g_formulas->GetInputSerial();
    }
    if (!m_output.Calc(*formula, m_slot, values, SignalBars::Lines))
        return {};
    SignalBars run { m_bars };
    for (int line = 0; line < SignalBars::Lines; ++line)
        run.lines[line] = m_output.Line(line);
    return run;
}
