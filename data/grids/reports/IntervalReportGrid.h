#pragma once

// What each instrument did between two days: change, amplitude, volume, turnover.

#include "data/grids/reports/InstrumentReport.h"

#include <array>

class CIntervalReportGrid : public CInstrumentReport
{
public:
    // The column that comes first and sorts the rows.
    enum ColumnSet { ByChange, ByTurnover, ByVolumeChange, ByAmplitude, ColumnSetCount };

    static DateRange GetDateRange();                   // it outlasts the report; until one is chosen the last 15 days
    static void KeepDateRange(const DateRange& range); // for the next computation
    void SetDateRange(const DateRange& range);         // from a trading day on; computes

    int GetColumnSet() const { return m_columnSet; }
    void SetColumnSet(int set);

private:
    size_t Prepare() override;
    void RefreshSources(int) override;
    void ComputeInstrument(const CodeRecord& code, std::span<double> figures) override;
    TableCell GetFigureCell(const CodeRecord& code, int stock, int column) const override;
    double GetSortNumber(int stock, int column) const override;
    Heading GetHeading() const override;
    int GetLastDay() const override { return m_range.end; }
    std::vector<MenuLine> GetMenuLines() const override;
    void ArrangeColumns();

    int m_columnSet = ByChange;
    std::vector<size_t> m_order;              // of the columns of figures
    DateRange m_range;                        // of the figures that show
    std::array<double, 2> m_marketAmounts {}; // of Shenzhen and Shanghai
};
