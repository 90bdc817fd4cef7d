#pragma once

// All sets of values that a formula's parameters can take, numbered so that the last parameter varies fastest.

#include "modules/formulacalc/IndexInfo.h"

#include <optional>
#include <span>
#include <string_view>
#include <vector>

using TestedValues = std::vector<float>;

constexpr int MostTestedParameters = 6;

class CCombinations
{
public:
    explicit CCombinations(const tag_INDEXINFO& formula);

    std::int64_t GetCount() const { return m_count; } // 1 without parameters
    bool CanBeRun() const { return m_ranges.size() <= MostTestedParameters; }
    TestedValues Decode(std::int64_t combination) const;

private:
    struct Range
    {
        double minimum;
        double step;
        std::int64_t count;
    };

    std::vector<Range> m_ranges;
    std::int64_t m_count = 1;
};

// The scores of each combination, summed over the instruments.
class CCombinationTotals
{
public:
    void Add(std::int64_t combination, double score);
    std::optional<TestedValues> DecodeBestParams(const CCombinations& combinations) const; // nothing where none ever traded

private:
    std::vector<float> m_totals; // NoValue: it has not traded yet
};

// With all their digits, so that they can be read back.
std::string FormatTestedValues(std::span<const float> values, std::string_view separator = ",");
