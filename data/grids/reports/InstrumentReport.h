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
    void Recalculate(bool withFreshQuotes = false);
    virtual void Renumber(const Numbering& numberOf); // after a new login; the figures stay
    bool FollowOwnBlock();                            // after the user's blocks have changed; false: its own is deleted
    virtual bool HasOldList() const;                  // the user has added or removed instruments since
    void ReadListAgain();                             // and computes
    TableCell GetCell(int stock, int column) const final;

protected:
    static constexpr int FirstFigureColumn = 2;

    // Sets columns and sort, and says how many figures an instrument has.
    virtual size_t Prepare() = 0;
    virtual void RefreshSources(int /* oldestSeconds */) {}                                // beside the quotes, which are fresh by now
    virtual void ComputeInstrument(const CodeRecord& code, std::span<double> figures) = 0; // they come as NoCellValue
    virtual TableCell GetFigureCell(const CodeRecord& code, int stock, int column) const = 0;

    std::string GetEmptyText() const override;
    std::string GetWarning() const override;
    std::string GetTitle() const override { return GetCategoryName(m_category.category, m_category.block); }
    bool ShowsList(const CategoryChoice& list) const; // read again, it keeps what the user has chosen for it
    void ResetColumns();                              // to code and name
    double GetFigure(int stock, size_t position) const;

private:
    void Compute(bool withFreshQuotes, bool keepsSort = false);

    COwnBlock m_ownBlock; // that shows
    size_t m_figureCount = 0;
    std::vector<double> m_figures; // a row for each global index of Shenzhen and Shanghai
};
