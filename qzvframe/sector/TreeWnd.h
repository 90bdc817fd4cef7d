#pragma once

// The indicator pane of the window that follows sectors over the years: all its indicators share one list of report periods.

#include "qzvframe/common/ReportTime.h"
#include "qzvframe/sector/SectorTreePane.h"

class CDataWnd;

class CTreeWnd : public CSectorTreePane
{
public:
    explicit CTreeWnd(const CBkWnd& sectors);
    void SetDataPane(CDataWnd& dataPane) { m_dataPane = &dataPane; }

    void FetchData();
    void ChooseReportPeriods();
    void NewTemplate();

    std::vector<std::string> GetIndicatorKeys() const; // in the order in which they were chosen
    const std::vector<std::string>& GetPeriods() const { return Periods; }
    void RemoveIndicator(std::string_view key);
    void RemoveAllIndicators();

private:
    void ChooseIndicator(const SysIndicatorRec& indicator) override;
    void ApplyTemplate(const tagMyBoard& board) override;
    tagMyBoard MakeTemplate() const override;
    void OnAnswered() override;

    bool AddIndicator(const SysIndicatorRec& indicator); // false: it is chosen already
    std::vector<std::string> DefaultPeriods() const;

    CDataWnd* m_dataPane = nullptr;
    std::vector<const SysIndicatorRec*> ChosenSys;
    std::vector<std::string> Periods;
    int SortOrder = PeriodsAscending;
    int m_timeSpan = CReportTime::CustomPeriods;
};
