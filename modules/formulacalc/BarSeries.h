#pragma once

// The bars that formulas compute with, as series of numbers.

#include "modules/formulacalc/CalcRecords.h"

#include <array>
#include <functional>
#include <span>
#include <string_view>
#include <vector>

namespace formula
{

// Bars hold 10.23 as the nearest number of single precision. This is the decimal itself: with it, differences of equally many ticks
// are equal, and money comes out to the cent.
double OnTick(float held);

enum SeriesId {
    OpenSeries,
    HighSeries,
    LowSeries,
    CloseSeries,
    VolumeSeries,
    LotsSeries,
    AmountSeries,
    AdvanceSeries,
    DeclineSeries,
    DateSeries,
    TimeSeries,
    YearSeries,
    MonthSeries,
    DaySeries,
    WeekdaySeries,
    HourSeries,
    MinuteSeries,
    PositionSeries,
    RestSeries,
    FloatSharesSeries,
    TotalSharesSeries,
    SeriesCount,
};

struct SeriesName
{
    std::string_view name;
    SeriesId series;
    std::string_view usage;
};
std::span<const SeriesName> AllSeries(); // the short names, too
int FindSeries(std::string_view name);   // in capitals; -1 when there is none

class CBarSeries
{
public:
    void Set(std::span<const CalcBarRecord> bars);
    int GetCount() const { return static_cast<int>(m_bars.size()); }
    std::span<const CalcBarRecord> GetBars() const { return m_bars; }
    const double* Get(int series) const; // made when it is first asked for

    // Shares at the bars' dates: total and float by turns. Without it the two series are 0.
    std::function<std::vector<float>(std::span<const int> dates)> getShares;
    std::function<double()> getUnitsPerLot; // of the bars' volume; without it 1
    int adjustMode = 0;                     // how the terminal adjusted the bars
    bool hasIssues = true;                  // false: where indexes count advancing and declining issues, the bars hold something else

private:
    void Make(int series, std::vector<double>& values) const;
    void MakeShares() const;

    std::vector<CalcBarRecord> m_bars;
    mutable std::array<std::vector<double>, SeriesCount> m_series;
    mutable std::array<bool, SeriesCount> m_isMade {};
};

} // namespace formula
