#include "data/formula/test/TestedBars.h"

#include "data/store/table/TradingTime.h"
#include "platform/base/Text.h"

#include <algorithm>

// Enough for the average of a year, and for weighted ones to forget where they began.
static constexpr size_t mostLeadIn = 250;

CTestedBars::CTestedBars(const CodeRecord& code, const TestSpan& span)
    : m_code(text::Field(code.code)), m_market(code.market), m_slot(span.slot)
{
    if (LoadBars(code, { .slot = span.slot, .lastDate = span.to }) < 1)
        return;
    const auto bars = g_formulas->GetBars();
    const auto first = std::ranges::lower_bound(bars, span.from, {}, &CalcBarRecord::Date);
    m_leadIn = std::min<size_t>(static_cast<size_t>(first - bars.begin()), mostLeadIn);
    m_bars.assign(first - static_cast<std::ptrdiff_t>(m_leadIn), bars.end());
    if (m_bars.size() == bars.size())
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
        run.lines[line] = signals.subspan(std::min(m_leadIn, signals.size()));
    }
    return run;
}
