#include "data/panels/chips/ChipDistribution.h"

#include "modules/api/IsGiven.h"

#include <algorithm>
#include <cmath>
#include <numeric>

namespace
{

constexpr int mostBuckets = 1000;
constexpr size_t snapshotStep = 100;
constexpr double tiny = 0.0001, sharesPerUnit = 10000;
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
    for (size_t i = 1; i < m_bars.size(); ++i) {
        if (!IsGiven(m_bars[i].floating))
            m_bars[i].floating = std::max(m_bars[i].volume, m_bars[i - 1].floating);
    }
    if (!m_bars.empty() && !IsGiven(m_bars[0].floating))
        m_bars[0].volume = 0;
    m_before = MakeWindows(settings.before, std::less());
    m_within = MakeWindows(settings.within, std::greater());
    ChooseBuckets(paneHeight);
    m_snapshots.assign(1, m_all);
    m_total = 0;
}

void CChipDistribution::ChooseBuckets(int paneHeight)
{
    constexpr int cents = 100, finer = 10;
    double top = 0;
    for (const ChipBar& bar : m_bars)
        top = bar.high > top && bar.high < highestPrice ? bar.high : top;
    int highest = static_cast<int>(std::lround(top * cents));
    const int scale = highest + 1 < paneHeight ? cents * finer : cents;
    highest = static_cast<int>(std::lround(top * scale));
    const int divisor = highest / mostBuckets + 1;
    m_bucketsPerUnit = static_cast<double>(scale) / divisor;
    m_all.assign(static_cast<size_t>(highest / divisor + 1), 0);
}

int CChipDistribution::BucketOf(double price) const
{
    constexpr double rounding = 0.001; // 8.82 as a float lies just below 8.82
    const double place = price * m_bucketsPerUnit + rounding;
    return place >= 0 ? static_cast<int>(std::min<double>(place, mostBuckets)) : -1;
}

double CChipDistribution::Turnover(size_t bar) const
{
    constexpr double fewestShares = 0.001, usualTurnover = 0.01;
    const ChipBar& it = m_bars[bar];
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
        at[middle] += volume;
    } else {
        const double peak = volume / (middle - low), rise = peak / (middle - low), fall = peak / (high - middle);
        for (int k = low; k <= high; ++k)
            at[k] += k < middle ? rise * (k - low) : fall * (high - k);
    }
}

void CChipDistribution::MoveTo(int bar)
{
    if (bar < 0 || bar >= std::ssize(m_bars))
        return;
    const auto last = static_cast<size_t>(bar);
    const size_t snapshot = std::min(last / snapshotStep, m_snapshots.size() - 1);
    m_all = m_snapshots[snapshot];
    for (size_t i = snapshot * snapshotStep; i <= last; ++i) {
        if (i == m_snapshots.size() * snapshotStep)
            m_snapshots.push_back(m_all);
        const double kept = 1 - Turnover(i);
        for (double& bucket : m_all)
            bucket = bucket > tiny ? bucket * kept : 0; // left to dwindle, numbers get so small that the processor slows down
        Spread(m_all, m_bars[i], 1);
    }
    m_total = Sum(m_all);
    FillWindows(last);
}

// Walks back from the bar, gathering what is left of each one's volume.
void CChipDistribution::FillWindows(size_t bar)
{
    int longest = 0;
    for (auto* windows : { &m_before, &m_within }) {
        for (Window& window : *windows) {
            window = { .days = window.days };
            longest = std::max(longest, window.days);
        }
    }
    const auto close = [this](Window& window, Buckets buckets) {
        window.share = m_total > 0 ? Sum(buckets) / m_total : 0;
        window.buckets = std::move(buckets);
    };
    Buckets recent(m_all.size());
    double kept = 1;
    for (int days = 1; days <= longest && static_cast<size_t>(days) < bar; ++days) {
        const size_t walked = bar + 1 - static_cast<size_t>(days);
        Spread(recent, m_bars[walked], kept);
        kept *= 1 - Turnover(walked);
        if (const auto window = std::ranges::find(m_within, days, &Window::days); window != m_within.end())
            close(*window, recent);
        if (const auto window = std::ranges::find(m_before, days, &Window::days); window != m_before.end()) {
            Buckets older(m_all.size());
            std::ranges::transform(m_all, recent, older.begin(), [](double all, double newer) { return std::max(0.0, all - newer); });
            close(*window, std::move(older));
        }
    }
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
    const size_t from = bucketAt((1 - share) / 2), to = bucketAt((1 + share) / 2);
    return { PriceOf(from), PriceOf(to), static_cast<double>(to - from) * 100 / static_cast<double>(m_all.size()) };
}
