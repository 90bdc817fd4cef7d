#pragma once

// The dialog in which report periods are chosen. The caller sets the public fields, and reads them after OK; Cancel leaves
// them as they were.

#include "modules/qzvctrl/XHtmlTree.h"
#include "platform/ui/Dialog.h"
#include "qzvframe/common/ReportPeriod.h"

#include <set>

class CReportTime : public CDialog
{
public:
    enum TimeSpan { LastTenYears, CustomPeriods };
    enum Statements { Consolidated, ParentCompany };

    explicit CReportTime(CWnd* parent = nullptr);

    std::vector<std::string> Periods;
    int AllTime = CustomPeriods;
    int ReportType = Consolidated;
    int SortOrder = PeriodsAscending;
    bool AnnualByDefault = false; // without a choice so far, the annual reports are checked
    bool OffersStatements = true; // false: the caller's figures are not told apart by "报表类型"

    DECLARE_MESSAGE_MAP()

private:
    void DoDataExchange(CDataExchange* exchange) override;
    bool OnInitDialog() override;
    void OnOK() override;
    void OnYearChanged(NMHDR*, LRESULT*);
    void OnQuarterClicked(int id);
    void OnLastTenYears();
    void OnCustomPeriods();

    void SetYears(int first, int last);
    void BuildTree();
    void RememberChecks();
    void SetSwitch(size_t quarter, bool on);
    void ApplySwitch(size_t quarter);
    void EnableCustomControls(bool on);

    struct PeriodItem
    {
        std::string period;
        size_t quarter;
        HTREEITEM item;
    };

    CDateTimeCtrl m_firstYear;
    CDateTimeCtrl m_lastYear;
    CXHtmlTree m_tree;
    std::vector<PeriodItem> m_items; // oldest first
    std::set<std::string> m_checked; // also of years that have left the tree
};
