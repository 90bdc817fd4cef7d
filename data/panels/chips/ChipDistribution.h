#pragma once

// At which prices the shares of a day's holders were bought. Each bar adds its volume over its range of prices and takes its
// turnover away from all that was held before. Prices are gathered in buckets, some 1,000 up to the newest one.
//
// Only CostBars bars count, so that a day's figures don't depend on how many older ones there are.

#include "data/panels/chips/ChipSettings.h"

#include <span>
#include <vector>

struct ChipBar
{
    float low = 0, high = 0, close = 0;
    double volume = 0;   // in shares
    double floating = 0; // in units of 10,000 shares
};

class CChipDistribution
{
public:
    using Buckets = std::vector<double>; // the lowest price first

    // What was bought within so many bars, or before them.
    struct Window
    {
        int days = 0;
        Buckets buckets; // empty where the history isn't longer than that
        double share = 0;
    };
    // The prices between which a share of all costs lies.
    struct Band
    {
        double from = 0, to = 0;
        double concentration = 0; // its width, in per cent of the sum of both
    };

    // Cheap instruments get finer buckets where the pane has the pixels for them.
    void SetBars(std::vector<ChipBar> bars, const ChipSettings& settings, int paneHeight);
    void MoveTo(int bar);

    std::span<const ChipBar> Bars() const { return m_bars; }
    const Buckets& All() const { return m_all; }
    bool IsEmpty() const { return m_total <= 0; }               // nothing was ever traded
    std::span<const Window> Before() const { return m_before; } // of both, the widest first
    std::span<const Window> Within() const { return m_within; }
    int BucketOf(double price) const;
    double ProfitRatio(double price) const; // the share that was bought at it or below
    double AverageCost() const;             // 0 where no price parts the holders in halves
    Band GetBand(double share) const;

private:
    void ChooseBuckets(int paneHeight);
    double Turnover(size_t bar) const;
    void Spread(Buckets& buckets, const ChipBar& bar, double weight) const;
    Buckets Gather(size_t bar, int days) const;
    double PriceOf(size_t bucket) const { return static_cast<double>(bucket) / m_bucketsPerUnit; }

    std::vector<ChipBar> m_bars;
    ChipSettings m_settings;
    double m_bucketsPerUnit = 100;
    Buckets m_all;
    double m_total = 0;
    std::vector<Window> m_before, m_within;
};
