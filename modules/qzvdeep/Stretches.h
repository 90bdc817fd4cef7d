#pragma once

// Stretches of bars whose closes run like those of a pattern, at whatever level and scale.

#include "modules/formulacalc/CalcRecords.h"

#include <optional>
#include <span>
#include <vector>

struct Stretch
{
    int firstDate = 0, lastDate = 0;
    double likeness = 0;             // the correlation of the closes, up to 1
    std::optional<double> afterward; // percent, over the bars that followed
};

class CPattern
{
public:
    static constexpr size_t LeastBars = 3;
    static constexpr size_t BarsAfterward = 5;

    explicit CPattern(std::span<const CalcBarRecord> bars);
    bool HasShape() const { return !m_shape.empty(); } // too few bars and a flat line have none

    // In the pattern's own instrument its own days are left out.
    std::optional<Stretch> FindClosest(std::span<const CalcBarRecord> bars, bool isOwn) const;

private:
    std::vector<double> m_shape; // around 0, of length 1
    int m_firstDate = 0, m_lastDate = 0;
};
