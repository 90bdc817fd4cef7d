#include "qzvframe/common/DefaultParameterBar.h"

#include "platform/base/Clock.h"
#include "platform/base/Text.h"
#include "qzvframe/common/ButtonRow.h"
#include "qzvframe/common/ReportPeriod.h"

#include <ranges>

namespace
{

constexpr unsigned WM_DAYS = 5032;
constexpr char DaysQuery[] = "select T002 from 431109000 order by T002 asc";

constexpr int Gap = 8;
constexpr int PeriodListWidth = 90;
constexpr int DatePickerWidth = 104;

} // namespace

BEGIN_MESSAGE_MAP(CDefaultParameterBar, CQzvPane)
    ON_MESSAGE(WM_DAYS, OnDays)
END_MESSAGE_MAP()

bool CDefaultParameterBar::Create(CWnd* pane)
{
    if (!CQzvPane::Create(pane))
        return false;

    int right = 0;
    const auto place = [&right](int gap, int width) {
        right += gap + width;
        return CRect(right - width, 0, right, ButtonHeight);
    };
    const auto addLabel = [&](CStatic& label, const char* text) {
        label.Create(text, WS_CHILD | WS_VISIBLE | SS_CENTERIMAGE, place(Gap, PaneTextWidth(text) + Gap / 2), this);
    };
    constexpr char checkText[] = "使用默认参数";
    m_checkBox.Create(checkText, PaneStyle | BS_AUTOCHECKBOX, place(Gap, CheckMarkWidth + PaneTextWidth(checkText)), this, m_ids.checkBox);
    addLabel(m_periodLabel, "默认季度:");
    m_periods.Create(PaneStyle | WS_VSCROLL | CBS_DROPDOWNLIST, place(0, PeriodListWidth), this, m_ids.periodList);
    addLabel(m_dateLabel, "默认日期:");
    m_date.Create(PaneStyle, place(0, DatePickerWidth), this, m_ids.datePicker);
    for (CWnd* control = GetFirstChild(); control; control = control->GetNextSibling())
        control->SetFont(&PaneFont());
    MoveWindow(0, ButtonMargin, right, ButtonHeight + ButtonMargin);

    FillPeriods();
    m_latestDate = AddDays(clocks::Today(), -1);
    m_date.SetDate(m_latestDate);
    EnableChoices();

    m_link.Open(m_hWnd, WM_DAYS);
    TakeNewTables();
    return true;
}

void CDefaultParameterBar::TakeNewTables() { m_link.Send(DaysQuery); }

int CDefaultParameterBar::Place(int left, int paneWidth)
{
    const CSize size = GetClientRect().Size();
    const bool isBeside = left + size.cx <= paneWidth;
    const int top = isBeside ? ButtonMargin : ButtonRowHeight;
    MoveWindow(isBeside ? left : 0, top, size.cx, size.cy);
    return top + size.cy;
}

void CDefaultParameterBar::FillPeriods()
{
    std::string latestYear;
    std::string latestWord;
    GetLatestReportPeriod(latestYear, latestWord);
    for (const std::string& year : OfferedYears()) {
        for (const ReportQuarter& quarter : ReportQuarters | std::views::reverse)
            m_periods.SetItemData(m_periods.AddString(year + quarter.word), text::ToInt(year + quarter.end));
    }
    m_periods.SetCurSel(m_periods.FindStringExact(-1, latestYear + latestWord));
}

bool CDefaultParameterBar::IsUsed() const { return m_checkBox.GetCheck() == BST_CHECKED; }

std::string CDefaultParameterBar::GetPeriod() const
{
    const int chosen = m_periods.GetCurSel();
    return IsUsed() && chosen != CB_ERR ? std::to_string(m_periods.GetItemData(chosen)) : LatestReportPeriod();
}

std::string CDefaultParameterBar::GetDate() const
{
    return IsUsed() ? std::to_string(LastDayWithFigures(m_date.GetDate())) : GetLatestDate();
}

int CDefaultParameterBar::LastDayWithFigures(int date) const
{
    const auto after = std::ranges::upper_bound(m_days, date);
    return after == m_days.begin() ? date : after[-1];
}

bool CDefaultParameterBar::OnCommand(WPARAM wParam, LPARAM lParam)
{
    if (LOWORD(wParam) != m_ids.checkBox)
        return CQzvPane::OnCommand(wParam, lParam);
    EnableChoices();
    return true;
}

void CDefaultParameterBar::EnableChoices()
{
    m_periods.EnableWindow(IsUsed());
    m_date.EnableWindow(IsUsed());
}

LRESULT CDefaultParameterBar::OnDays(WPARAM, LPARAM)
{
    m_days.clear();
    for (int row = 0; row < m_link->RowCount(); ++row) {
        if (const int day = text::ToInt(m_link->TextOf(row, "T002")); IsValidDate(day))
            m_days.push_back(day);
    }
    if (m_days.empty())
        return 0;
    if (m_date.GetDate() == m_latestDate) // else the user has chosen one meanwhile
        m_date.SetDate(m_days.back());
    m_latestDate = m_days.back();
    return 0;
}
