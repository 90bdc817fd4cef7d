#pragma once

// Asks for one report period, or for some quarters of a range of years.

#include "platform/ui/Dialog.h"
#include "qzvframe/common/ReportPeriod.h"

class CReportType : public CDialog
{
public:
    using QuarterFlags = std::array<bool, ReportQuarters.size()>;

    CReportType(CWnd* parent, std::string caption);

    QuarterFlags Quarters {};         // of a range of years
    std::vector<std::string> Periods; // after OK, oldest first

    DECLARE_MESSAGE_MAP()

private:
    void DoDataExchange(CDataExchange* exchange) override;
    bool OnInitDialog() override;
    void OnOK() override;
    void OnModeClicked(int);

    void EnableControls();
    std::string SinglePeriod() const;
    std::vector<std::string> PeriodsOfYears(int first, int last) const;

    std::string m_caption;
    int m_year = CurrentYear();
    int m_choice = 0;
    bool m_isMulti = false;
    CComboBox m_customYear;
    CComboBox m_customQuarter;
    CListBox m_firstYear;
    CListBox m_lastYear;
};
