#pragma once

// The quotes of one past day, with the lines of up to four indicators to sort by.

#include "data/formula/indicators/FormulaRun.h"
#include "data/grids/reports/InstrumentReport.h"
#include "data/store/LinkState.h"

class CReportAnalysisGrid : public CInstrumentReport
{
public:
    int GetDate() const { return reportDate; } // -1: unknown
    void StepDay(bool isForward);
    void ChooseDay(int date);

    // The user chooses; the settings keep the names.
    static bool CanAddIndicator();
    static bool CanRemoveIndicator();
    void ChangeIndicator(); // the last one
    void AddIndicator();
    void RemoveIndicator();
    bool HasOldList() const override; // also where the indicators have been changed since

private:
    struct Indicator
    {
        int number;
        std::vector<int> lines; // with values
    };

    size_t Prepare() override;
    void RefreshSources(int oldestSeconds) override;
    void ComputeInstrument(const CodeRecord& code, std::span<double> figures) override;
    TableCell GetFigureCell(const CodeRecord& code, int stock, int column) const override;
    double GetSortNumber(int stock, int column) const override;
    void OnSortChosen() override;
    Heading GetHeading() const override;
    int GetLastDay() const override { return m_isDayChosen ? m_shownDate : g_nHostToday; }
    std::vector<MenuLine> GetMenuLines() const override;

    void AddIndicatorColumns(const tag_INDEXINFO& formula);
    bool ChooseIndicator(int slot);

    int reportDate = -1;
    bool m_isDayChosen = false; // by the user; else the report moves on with each trading day
    int m_shownDate = -1;       // of the figures; a day that was chosen in vain leaves them as they are
    std::vector<Indicator> m_indicators;
    std::string m_indicatorText;
    std::string m_formulas; // of the figures
    bool needsStatistics = false;
    CFormulaOutput m_output;
};
