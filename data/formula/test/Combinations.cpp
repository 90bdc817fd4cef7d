#include "data/formula/test/Combinations.h"

#include "modules/formulacalc/CalcRecords.h"
#include "platform/base/Text.h"

#include <algorithm>
#include <cmath>

namespace
{

constexpr double BeyondReach = 1e15; // counts end here, where a double is still exact

// A step such as 0.1 is a little off as a float, and must reach the maximum all the same. Without a step there is the minimum.
double CountValues(const FormulaParameter& parameter)
{
    constexpr double floatError = 2e-7;
    if (!(parameter.maximum >= parameter.minimum))
        return 0;
    if (!(parameter.step > 0))
        return 1;
    const double slack = (std::fabs(parameter.maximum) + std::fabs(parameter.minimum)) * floatError;
    const double span = static_cast<double>(parameter.maximum) - parameter.minimum + std::min(slack, parameter.step / 2.0);
    return std::min(BeyondReach, std::floor(span / parameter.step) + 1);
}

} // namespace

CCombinations::CCombinations(const tag_INDEXINFO& formula)
{
    for (const FormulaParameter& parameter : std::span(formula.parameters, static_cast<size_t>(formula.parameterCount))) {
        const double count = CountValues(parameter);
        m_ranges.push_back({ parameter.minimum, parameter.step, static_cast<std::int64_t>(count) });
        m_count = static_cast<std::int64_t>(std::min(BeyondReach, static_cast<double>(m_count) * count));
    }
}

TestedValues CCombinations::Decode(std::int64_t combination) const
{
    constexpr double residue = 1e-4; // of a step: what is left of zero after steps from below
    TestedValues values(m_ranges.size());
    for (size_t i = values.size(); i-- > 0;) {
        const Range& range = m_ranges[i];
        const double value = range.minimum + static_cast<double>(combination % range.count) * range.step;
        values[i] = std::fabs(value) < range.step * residue ? 0 : static_cast<float>(value);
        combination /= range.count;
    }
    return values;
}

void CCombinationTotals::Add(std::int64_t combination, double score)
{
    const auto place = static_cast<size_t>(combination);
    if (place >= m_totals.size())
        m_totals.resize(place + 1, NoValue);
    float& total = m_totals[place];
    total = static_cast<float>(IsNoValue(total) ? score : total + score);
}

std::optional<TestedValues> CCombinationTotals::DecodeBestParams(const CCombinations& combinations) const
{
    // NoValue lies far below every score.
    if (m_totals.empty())
        return {};
    return combinations.Decode(std::ranges::max_element(m_totals) - m_totals.begin());
}

std::string FormatTestedValues(std::span<const float> values, std::string_view separator)
{
    std::string joined;
    for (const float value : values)
        joined += std::string(joined.empty() ? "" : separator) + text::Format("%.7g", static_cast<double>(value));
    return joined;
}
