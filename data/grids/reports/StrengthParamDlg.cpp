/*
 * Edits a copy of the day spans, so the settings change only when OK finds every entry within its
 * limits.
 */
#include "data/grids/reports/StrengthParamDlg.h"

#include "data/store/settings/UserSettings.h"

#include <algorithm>

CStrengthParamDlg::CStrengthParamDlg(CWnd* parent) : CDialog(IDD, parent), m_days(std::to_array(g_settings.rangeDays)) {}

void CStrengthParamDlg::DoDataExchange(CDataExchange* exchange)
{
    constexpr int mostDays = 299;
    int edit = FirstEdit;
    for (int& days : m_days) {
        // The five edit fields have consecutive numbers, 1001 to 1005, in the order of the spans.
        DDX_Text(exchange, edit++, days);
        DDV_MinMaxInt(exchange, days, 1, mostDays);
    }
}

void CStrengthParamDlg::OnOK()
{
    if (!UpdateData(true))
        return;
    // Has to be compared before the copy below makes both sides equal.
    m_hasChanged = !std::ranges::equal(m_days, g_settings.rangeDays);
    std::ranges::copy(m_days, g_settings.rangeDays);
    EndDialog(IDOK);
}
