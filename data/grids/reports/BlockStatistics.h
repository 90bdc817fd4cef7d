#pragma once

// The figures of a block, summed over its members: today's from the quotes, or those between two days from the day bars.

#include "data/grids/reports/ReportGrid.h"

#include <array>
#include <unordered_map>

struct BlockStatistics
{
    double averageChange = NoCellValue;  // percent, as the next
    double weightedChange = NoCellValue; // by float market value
    double amount = NoCellValue;
    double marketShare = NoCellValue; // of the amount of all blocks that are listed with it
    double turnover = NoCellValue;
    double earningsRatio = NoCellValue;
    std::array<double, 4> flows = { NoCellValue, NoCellValue, NoCellValue, NoCellValue }; // today only
    std::string leader;                                                                   // its key, which outlasts a new login
    int members = 0;
    int rising = 0;
};

// One object serves one run, and reads the bars of an instrument once, in however many blocks it is.
class CBlockStatistician
{
public:
    explicit CBlockStatistician(std::optional<DateRange> range) : m_range(range) {} // none: today

    void Read(int stock) { GetMove(stock); } // ahead of Sum, where that would take too long at once
    BlockStatistics Sum(const IndexList& members);

private:
    struct Move
    {
        double change = 0; // 0.01 is one percent
        double lots = 0;
        double amount = 0;
        double price = 0; // now
    };

    const std::optional<Move>& GetMove(int stock); // none: the instrument doesn't count
    std::optional<Move> CalcMove(const CodeRecord& code) const;

    std::optional<DateRange> m_range;
    std::unordered_map<int, std::optional<Move>> m_moves;
};
