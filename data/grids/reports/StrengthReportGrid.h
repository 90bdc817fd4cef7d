#pragma once

// How much more each instrument has risen than a base, over today, five spans of days and a year.

#include "data/grids/reports/InstrumentReport.h"
#include "data/store/LinkState.h"

class CStrengthReportGrid : public CInstrumentReport
{
public:
    void SetCategory(int block, int category) override; // another list's base is the Shanghai index; the user's lists have none
    void SetBase(int stock);
    void SetBaseToCurrent();
    void Renumber(const Numbering& numberOf) override;

private:
    enum Figure : size_t { Today, FirstSpan, Year = FirstSpan + 5, Open, High, Low, Close, Amount, FigureCount };

    size_t Prepare() override;
    void RefreshSources(int) override;
    void ComputeInstrument(const CodeRecord& code, std::span<double> figures) override;
    TableCell GetFigureCell(const CodeRecord& code, int stock, int column) const override;
    double GetSortNumber(int stock, int column) const override;
    Heading GetHeading() const override;
    int GetLastDay() const override { return g_nHostToday; }
    std::vector<TableCell> GetBaseLine() const override;
    std::vector<MenuLine> GetMenuLines() const override;
    static TableCell MakeCell(const CodeRecord& code, size_t figure, double value);

    int m_date = 0; // of the newest bars
    int m_base = -1;
};
