#pragma once

// A report with a row for each instrument of a category: its code, its name, and figures computed from its day bars.

#include "data/grids/OwnBlock.h"
#include "data/grids/reports/ReportGrid.h"

bool HasReportFigures(const CategoryChoice& list); // only the days of Shenzhen and Shanghai are kept here

class CInstrumentReport : public CReportGrid
{
public:
    using Numbering = std::function<int(int before)>;

    CInstrumentReport() : CReportGrid(FirstFigureColumn) {}

    void SetCategory(int block, int category) override; // and computes
    void Recalculate();                                 // after another choice
    void ReadListAgain();                               // and computes with fresh quotes; the order and the chosen row stay
    virtual void Renumber(const Numbering& numberOf);   // after a new login; the figures stay
    void FollowOwnBlock();                              // after the user's blocks have changed
    TableCell GetCell(int stock, int column) const final;

protected:
    static constexpr int FirstFigureColumn = 2;

    // Sets columns and sort, and says how many figures an instrument has.
    virtual size_t Prepare() = 0;
    virtual void RefreshSources(int /* oldestSeconds */) {} // beside the quotes, which are fresh by now
    void ComputeFigures(const CodeRecord& code);
    virtual void ComputeInstrument(const CodeRecord& code, std::span<double> figures) = 0; // they come as NoCellValue
    virtual TableCell GetFigureCell(const CodeRecord& code, int stock, int column) const = 0;

    bool HasOldList() const override;
    std::string GetEmptyText() const override;
    std::string GetWarning() const override;
    std::string GetTitle() const override { return GetCategoryName(m_category.category, m_category.block); }
    void ResetColumns(); // to code and name
    double GetFigure(int stock, size_t position) const;

private:
    void Compute(bool isSameList);

    COwnBlock m_ownBlock; // that shows
    size_t m_figureCount = 0;
    std::vector<double> m_figures; // a row for each global index of Shenzhen and Shanghai
};
