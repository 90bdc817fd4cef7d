#pragma once

// "使用默认参数" with its period and its date: what an indicator starts with when it is chosen. The date starts as the
// newest for which there are figures.

#include "qzvframe/common/QzvPane.h"
#include "qzvframe/common/ReportQuery.h"

class CDefaultParameterBar : public CQzvPane
{
public:
    struct Ids
    {
        int checkBox;
        int periodList;
        int datePicker;
    };

    explicit CDefaultParameterBar(const Ids& ids) : CQzvPane("CDefaultParameterBar"), m_ids(ids) {}

    bool Create(CWnd* pane);
    int Place(int left, int paneWidth); // behind the buttons, or below them where that is too narrow; the height of both

    bool IsUsed() const;
    std::string GetPeriod() const; // yyyymmdd: the chosen one while the box is checked, else the latest
    std::string GetDate() const;   // the same
    std::string GetLatestDate() const { return std::to_string(m_latestDate); }
    int LastDayWithFigures(int date) const; // until this date; the date itself where none is known

    void TakeNewTables() override;
    bool OnCommand(WPARAM wParam, LPARAM lParam) override;

    DECLARE_MESSAGE_MAP()

private:
    void FillPeriods();
    void EnableChoices();
    LRESULT OnDays(WPARAM, LPARAM);

    Ids m_ids;
    CButton m_checkBox;
    CStatic m_periodLabel;
    CComboBox m_periods;
    CStatic m_dateLabel;
    CDateTimeCtrl m_date;
    CReportLink m_link;
    int m_latestDate = 0;
    std::vector<int> m_days; // with figures, oldest first
};
