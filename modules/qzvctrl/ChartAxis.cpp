/*
 * Keeps the range that an axis shows and turns it into shares of its length and into labelled
 * ticks. Fit works out the shown range from the given one, the names or the points, but leaves it
 * alone once Pan or Zoom has gone through Move. Setting a range or the automatic mode ends that
 * hold. A range reaches m_shown only if it is sound, because ShareOf divides by its span and
 * ChooseStep takes a logarithm of it.
 */
#include "modules/qzvctrl/ChartAxis.h"

#include "platform/base/Text.h"

#include <cmath>

namespace
{

constexpr double Air = 0.06;        // of an automatic range, at each end
constexpr double Wildest = 1e18;    // beyond it no tick could be written
constexpr double FinestSpan = 1e-9; // of the values' size
constexpr double Tolerance = 1e-6;  // of a step
constexpr int MostDecimals = 8;

bool IsSound(ChartRange range)
{
    const double size = std::max(std::abs(range.low), std::abs(range.high));
    // Ends near 1000 need a span above 1e-6; finer steps would drown in rounding. The 1e-3 keeps a
    // least span for ranges close to zero.
    return size < Wildest && range.Span() > std::max(size, 1e-3) * FinestSpan;
}

// The least of 1, 2, 5, 10, 20, … times a power of ten that is not below the value.
double RoundStepUp(double least)
{
    // The value must be above zero. 0.3 has the power 0.1 and gives 0.5; 70 has the power 10,
    // passes 50 and gives 100. The tolerance stops a 0.2 with a rounding error from becoming 0.5.
    const double power = std::pow(10, std::floor(std::log10(least)));
    for (const double factor : { 1, 2, 5 })
        if (power * factor >= least * (1 - Tolerance))
            return power * factor;
    return power * 10;
}

int DecimalsOf(double step)
{
    int decimals = 0;
    // 0.25 becomes 2.5 and then 25, so it needs 2 decimals; 20 needs none.
    for (; decimals < MostDecimals && (step < 1 - Tolerance || std::abs(step - std::round(step)) > Tolerance); ++decimals)
        step *= 10;
    return decimals;
}

}

void CChartAxis::SetAutomatic(bool on)
{
    m_isAutomatic = on;
    m_isMoved = false;
}

void CChartAxis::SetMinMax(double minimum, double maximum)
{
    const ChartRange range { std::min(minimum, maximum), std::max(minimum, maximum) };
    const bool isSound = std::isfinite(minimum) && std::isfinite(maximum) && IsSound(range);
    if (isSound)
        m_given = m_shown = range;
    SetAutomatic(!isSound);
}

// Written as a negation so that a step that is not a number also ends up as 0.
void CChartAxis::SetTickIncrement(bool automatic, double step) { m_step = automatic || !(step > 0 && step < Wildest) ? 0 : step; }

// Takes a place, not a value: callers pass values through PlaceOf first. Results below 0 or above
// 1 lie out of view.
double CChartAxis::ShareOf(double place) const
{
    const double share = (place - m_shown.low) / m_shown.Span();
    return m_isInverted ? 1 - share : share;
}

void CChartAxis::Fit(const ChartRange* points)
{
    if (m_isMoved)
        return;
    // The given range also serves an automatic axis that has neither names nor usable points.
    m_shown = m_given;
    if (!m_isAutomatic)
        return;
    if (!m_pointLabels.empty()) {
        m_shown = { 0, static_cast<double>(m_pointLabels.size()) };
    } else if (points) {
        // Points all at one value have no span to take a share of: 100 alone gets 6 on each side
        // and shows 94 to 106, and small values get 1.
        const double air = IsSound(*points) ? points->Span() * Air : std::max(1.0, std::abs(points->low) * Air);
        if (const ChartRange range { points->low - air, points->high + air }; IsSound(range))
            m_shown = range;
    }
}

void CChartAxis::Move(ChartRange wanted)
{
    if (!m_pointLabels.empty()) { // never beyond the first and the last name
        const double count = static_cast<double>(m_pointLabels.size());
        const double span = std::clamp(wanted.Span(), 1.0, count);
        // Keeps the middle where it can: among 5 names, 2.2 to 2.6 widens to 1.9 to 2.9, while -1
        // to 3 is pushed to 0 to 4.
        wanted.low = std::clamp(wanted.low + (wanted.Span() - span) / 2, 0.0, count - span);
        wanted.high = wanted.low + span;
    }
    if (!IsSound(wanted))
        return;
    m_shown = wanted;
    m_isMoved = true;
}

void CChartAxis::Pan(double share)
{
    // The content follows the mouse: a share of 0.1 on 0 to 100 shows -10 to 90.
    const double by = m_shown.Span() * (m_isInverted ? share : -share);
    Move({ m_shown.low + by, m_shown.high + by });
}

void CChartAxis::Zoom(double aroundShare, double factor)
{
    // This value keeps its share: on 0 to 100, share 0.25 and factor 0.8 give 5 to 85, where 25 is
    // still a quarter along.
    const double around = m_shown.low + m_shown.Span() * (m_isInverted ? 1 - aroundShare : aroundShare);
    Move({ around - (around - m_shown.low) * factor, around + (m_shown.high - around) * factor });
}

double CChartAxis::ChooseStep(int most) const
{
    const double least = m_shown.Span() / std::max(1, most);
    const double given = m_pointLabels.empty() ? m_step : std::max(1.0, std::round(m_step));
    // Also taken when no step is set, as that is 0.
    if (given < least * FinestSpan)
        return RoundStepUp(least);
    if (given >= least)
        return given;
    // Thinned ticks stay on multiples of the given step: 3 with a least of 10 becomes 15. Names
    // need whole steps only, so a least of 3.3 shows every 4th.
    return given * (m_pointLabels.empty() ? RoundStepUp(least / given) : std::ceil(least / given));
}

// Numbers are written out: many series count in 万 or 亿 already, and a second unit on the axis would be misread.
std::vector<ChartTick> CChartAxis::MakeTicks(int most) const
{
    const double step = ChooseStep(most);
    const int decimals = DecimalsOf(step);

    std::vector<ChartTick> ticks;
    const double shift = PlaceOf(0);
    const auto last = static_cast<std::int64_t>(std::floor((m_shown.high - shift) / step + Tolerance));
    // Counting whole multiples avoids adding up rounding errors, and the tolerance keeps a tick
    // that lies right on an end. From 0.3 to 1.1 with step 0.2, numbers 2 to 5 give 0.4 to 1.0.
    for (auto number = static_cast<std::int64_t>(std::ceil((m_shown.low - shift) / step - Tolerance)); number <= last; ++number) {
        const double value = static_cast<double>(number) * step;
        if (m_pointLabels.empty())
            ticks.push_back({ value, number == 0 ? "0" : text::Format("%.*f", decimals, value) });
        else if (value >= 0 && value < static_cast<double>(m_pointLabels.size()))
            ticks.push_back({ value, m_pointLabels[static_cast<size_t>(value)] });
    }
    return ticks;
}
