/*
 * Measures how alike two runs of closes are by their correlation. The constructor shifts the
 * pattern's closes to a mean of 0 and scales them to length 1; FindClosest slides a window of as
 * many bars over a share and keeps the best one. Level and scale drop out, so a rise from 10 to 11
 * can match one from 100 to 110.
 */
#include "modules/qzvdeep/Stretches.h"

#include <cmath>

namespace
{

constexpr double Flat = 1e-8; // a sum of squares

} // namespace

CPattern::CPattern(std::span<const CalcBarRecord> bars)
{
    if (bars.size() < LeastBars)
        return;
    m_firstDate = bars.front().Date();
    m_lastDate = bars.back().Date();
    double mean = 0, squares = 0;
    for (const CalcBarRecord& bar : bars)
        mean += bar.close / static_cast<double>(bars.size());
    for (const CalcBarRecord& bar : bars)
        squares += std::pow(bar.close - mean, 2);
    // Closes 1, 2, 3 have mean 2 and squares 2, which gives about -0.71, 0, 0.71. A flat line adds
    // nothing, which HasShape reports and which avoids dividing by zero.
    for (size_t i = 0; squares > Flat && i < bars.size(); ++i)
        m_shape.push_back((bars[i].close - mean) / std::sqrt(squares));
}

std::optional<Stretch> CPattern::FindClosest(std::span<const CalcBarRecord> bars, bool isOwn) const
{
    const size_t length = m_shape.size();
    std::optional<Stretch> best;
    for (size_t first = 0; HasShape() && first + length <= bars.size(); ++first) {
        const CalcBarRecord* const stretch = &bars[first];
        const CalcBarRecord& last = stretch[length - 1];
        // Two date ranges overlap when each begins no later than the other ends.
        if (isOwn && stretch->Date() <= m_lastDate && last.Date() >= m_firstDate)
            continue;
        double sum = 0, squares = 0, products = 0;
        const double* const shape = m_shape.data();
        for (size_t i = 0; i < length; ++i) {
            // Moves from the first close will do instead of distances from the mean, because the
            // shape sums to 0 and a constant offset cancels out in products.
            const double move = stretch[i].close - stretch->close;
            sum += move;
            squares += move * move;
            products += move * shape[i];
        }
        // The sum of squares around the mean: moves 0, 1, 2 give 5 - 9 / 3 = 2.
        const double spread = squares - sum * sum / static_cast<double>(length);
        const double likeness = spread > Flat ? products / std::sqrt(spread) : 0;
        // Likeness must be above 0 and above the best so far, so the earliest of equals stays;
        // written this way, the test turns away NaN too.
        if (!(likeness > (best ? best->likeness : 0)))
            continue;
        best = Stretch { stretch->Date(), last.Date(), likeness, {} };
        // With first 0 and length 3 the last bar is 2 and the later one 7, five bars on.
        if (const size_t later = first + length - 1 + BarsAfterward; later < bars.size() && last.close > 0)
            best->afterward = (bars[later].close / last.close - 1.0) * 100;
    }
    return best;
}
