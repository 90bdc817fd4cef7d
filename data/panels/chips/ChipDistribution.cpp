/*
 * Works out what is left of each bar's volume at each price, and from that the cost figures.
 * SetBars must come first: it completes the floats and fixes the bucket size, and with it the
 * length of m_all that all later spreading relies on. MoveTo then walks back from one bar to fill
 * m_all, m_total and the windows. ProfitRatio, AverageCost and GetBand read that result, so they
 * speak of the bar last moved to.
 */
#include "data/panels/chips/ChipDistribution.h"

#include "data/pages/unit/CostBars.h"
#include "modules/api/IsGiven.h"

#include <algorithm>
#include <cmath>
#include <numeric>
#include <ranges>

namespace
{

constexpr int bucketsToNewest = 1000;
constexpr int mostBuckets = 100 * bucketsToNewest; // for older prices, which may be far higher
constexpr double forgotten = 0.0001;               // so small a part of the shares changes no figure that shows
constexpr double sharesPerUnit = 10000;
constexpr double highestPrice = 1e6;

double Sum(std::span<const double> buckets) { return std::accumulate(buckets.begin(), buckets.end(), 0.0); }

template <typename Order>
std::vector<CChipDistribution::Window> MakeWindows(std::vector<int> days, Order order)
{
    std::ranges::sort(days, order);
    std::vector<CChipDistribution::Window> windows;
    for (const int count : days)
        windows.push_back({ .days = count });
    return windows;
}

} // namespace

void CChipDistribution::SetBars(std::vector<ChipBar> bars, const ChipSettings& settings, int paneHeight)
{
    m_bars = std::move(bars);
    m_settings = settings;
    if (!m_bars.empty() && !IsGiven(m_bars[0].floating))
        m_bars[0].volume = 0;
    double newer = 0; // an unknown float is taken from here: the older bars may not be loaded yet
    for (ChipBar& bar : std::views::reverse(m_bars)) {
        // Where the newest bars have no float either, they get 0, for which Turnover falls back on
        // its usual rate.
        if (!IsGiven(bar.floating))
            bar.floating = newer;
        newer = bar.floating;
    }
    m_before = MakeWindows(settings.before, std::less());
    m_within = MakeWindows(settings.within, std::greater());
    ChooseBuckets(paneHeight);
    m_total = 0;
}

// The newest price decides: older and higher ones come when the user zooms out, and the figures are to stay as they are.
void CChipDistribution::ChooseBuckets(int paneHeight)
{
    constexpr int cents = 100, finer = 10;
    double top = 0;
    for (const ChipBar& bar : m_bars)
        top = bar.high > top && bar.high < highestPrice ? bar.high : top;
    const double close = m_bars.empty() ? 0 : m_bars.back().close;
    const double newest = close > 0 && close < top ? close : top;
    // In a pane of 600 pixels a close of 25.00 stays in cents: 2500 gives a divisor of 3, so 33.3
    // buckets per unit. A close of 3.00 needs only 301 and gets the finer scale: 3000 gives a
    // divisor of 4, so 250 per unit.
    const int scale = newest * cents + 1 < paneHeight ? cents * finer : cents;
    const int divisor = static_cast<int>(std::lround(newest * scale)) / bucketsToNewest + 1;
    m_bucketsPerUnit = static_cast<double>(scale) / divisor;
    m_all.assign(static_cast<size_t>(BucketOf(top) + 1), 0);
}

int CChipDistribution::BucketOf(double price) const
{
    constexpr double rounding = 0.001; // 8.82 as a float lies just below 8.82
    const double place = price * m_bucketsPerUnit + rounding;
    // The cap comes before the cast, so that a huge price can't overflow the int. A NaN fails the
    // comparison and gives -1.
    return place >= 0 ? static_cast<int>(std::min<double>(place, mostBuckets)) : -1;
}

double CChipDistribution::Turnover(size_t bar) const
{
    constexpr double fewestShares = 0.001, usualTurnover = 0.01;
    const ChipBar& it = m_bars[bar];
    // 2,000,000 shares traded of a float of 5,000 units give 0.04 at a decay of 1. The cap keeps
    // Gather's weight from turning negative.
    return it.floating > fewestShares ? std::min(1.0, it.volume * m_settings.decay / (it.floating * sharesPerUnit)) : usualTurnover;
}

void CChipDistribution::Spread(Buckets& buckets, const ChipBar& bar, double weight) const
{
    const int low = BucketOf(bar.low), high = BucketOf(bar.high), middle = (low + high) / 2;
    if (low < 0 || high < low || high >= std::ssize(buckets))
        return;
    const double volume = bar.volume * weight;
    double* const at = buckets.data();
    if (!m_settings.isTriangular) {
        const double each = volume / (high - low + 1);
        for (int k = low; k <= high; ++k)
            at[k] += each;
    } else if (middle == low) {
        // One or two buckets leave no room for a slope, and the divisions below would be by zero:
        // 8 and 9 have their middle at 8.
        at[middle] += volume;
    } else {
        // From 10 to 14 the middle bucket 12 gets half of the volume, 11 and 13 a quarter each,
        // and both ends nothing.
        const double peak = volume / (middle - low), rise = peak / (middle - low), fall = peak / (high - middle);
        for (int k = low; k <= high; ++k)
            at[k] += k < middle ? rise * (k - low) : fall * (high - k);
    }
}

// Walks back from the bar, gathering what is left of each one's volume.
CChipDistribution::Buckets CChipDistribution::Gather(size_t bar, int days) const
{
    Buckets bought(m_all.size());
    double kept = 1;
    const size_t end = bar + 1, first = end - std::min(end, static_cast<size_t>(days));
    for (size_t i = end; i > first && kept > forgotten; --i) {
        // A bar's turnover thins out only what is older, so it is added first. At 0.04 a day the
        // bar before it counts 0.96, the next 0.9216.
        Spread(bought, m_bars[i - 1], kept);
        kept *= 1 - Turnover(i - 1);
    }
    return bought;
}

void CChipDistribution::MoveTo(int bar)
{
    if (bar < 0 || bar >= std::ssize(m_bars))
        return;
    m_all = Gather(static_cast<size_t>(bar), CostBars);
    m_total = Sum(m_all);
    const auto fill = [&](Window& window, bool isBefore) {
        window = { .days = window.days };
        if (window.days >= bar)
            return;
        window.buckets = Gather(static_cast<size_t>(bar), window.days);
        // Both walks start at the same bar with the same weights, so taking the window away from
        // m_all leaves what is older. Rounding may leave tiny negative rests, which become 0.
        if (isBefore)
            std::ranges::transform(
                m_all, window.buckets, window.buckets.begin(), [](double all, double newer) { return std::max(0.0, all - newer); });
        window.share = m_total > 0 ? Sum(window.buckets) / m_total : 0;
    };
    for (Window& window : m_before)
        fill(window, true);
    for (Window& window : m_within)
        fill(window, false);
}

// ---- Figures

double CChipDistribution::ProfitRatio(double price) const
{
    if (m_total <= 0)
        return 0;
    const int last = std::clamp(BucketOf(price), 0, static_cast<int>(m_all.size()) - 1);
    return Sum(std::span(m_all).first(static_cast<size_t>(last) + 1)) / m_total;
}

double CChipDistribution::AverageCost() const
{
    constexpr double farthestFromHalf = 0.1;
    double below = 0, nearest = farthestFromHalf * m_total, cost = 0;
    for (size_t bucket = 0; bucket < m_all.size(); ++bucket) {
        below += m_all[bucket];
        // With a total of 100 and running sums of 30, 47 and 56, the second is nearest to 50 and
        // gives the cost. A jump from 38 to 62 misses by 12, more than the 10 allowed, so the cost
        // stays 0.
        if (const double distance = std::fabs(below - m_total / 2); distance < nearest) {
            nearest = distance;
            cost = PriceOf(bucket);
        }
    }
    return cost;
}

CChipDistribution::Band CChipDistribution::GetBand(double share) const
{
    if (m_total <= 0)
        return {};
    const auto bucketAt = [this](double part) {
        size_t bucket = 0;
        for (double below = m_all[0]; below < part * m_total && bucket + 1 < m_all.size();)
            below += m_all[++bucket];
        return bucket;
    };
    // A share of 0.9 leaves out 0.05 at each end. From 8 to 12 the concentration is 4 * 100 / 20 =
    // 20.
    const double from = PriceOf(bucketAt((1 - share) / 2)), to = PriceOf(bucketAt((1 + share) / 2));
    return { from, to, to > 0 ? (to - from) * 100 / (to + from) : 0 };
}
