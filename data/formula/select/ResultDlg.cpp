#include "data/formula/select/ResultDlg.h"

#include "data/pages/unit/UnitMessages.h"
#include "data/store/settings/GlobalState.h"
#include "data/store/table/TradingTime.h"

// On a weekend the day that the market traded last: a date from there on means today.
static int GetNewestDay() { return g_state.tradingDate > 0 ? g_state.tradingDate : GetMarketToday(); }

bool CResultDlg::OnInitDialog()
{
    m_newestDay = GetNewestDay();
    return CDialog::OnInitDialog();
}

void CResultDlg::Renumber(const InstrumentHolder::Numbering&)
{
    auto* lastDay = dynamic_cast<CDateTimeCtrl*>(GetDlgItem(LastDayPicker));
    if (lastDay && lastDay->GetDate() >= m_newestDay)
        lastDay->SetDate(GetMarketToday());
    m_newestDay = GetNewestDay();
    FollowSettings();
}

std::string CResultDlg::ReadControls(std::initializer_list<int> ids) const
{
    std::string all;
    for (const int id : ids) {
        const CWnd* control = GetDlgItem(id);
        if (const auto* day = dynamic_cast<const CDateTimeCtrl*>(control))
            all += std::to_string(day->GetDate());
        const auto* list = dynamic_cast<const CListBox*>(control);
        for (int row = 0; list && row < list->GetCount(); ++row)
            all += list->GetText(row) + "\n";
        all += GetDlgItemText(id) + (IsDlgButtonChecked(id) ? "+\n" : "\n");
    }
    return all;
}

void CResultDlg::ShowStatus(std::string_view words)
{
    m_result.clear();
    m_status.SetText(words);
}

void CResultDlg::ShowResult(std::string_view words)
{
    m_result = words;
    FollowSettings();
}

void CResultDlg::FollowSettings()
{
    if (HasResult())
        m_status.SetText((HasOtherSettings() ? "此前的结果:" : "") + m_result);
}

LRESULT CResultDlg::WindowProc(std::uint32_t message, WPARAM wParam, LPARAM lParam)
{
    const LRESULT answer = CDialog::WindowProc(message, wParam, lParam);
    if (message == WM_COMMAND || message == WM_NOTIFY || message == WM_UNIT_FORMULASCHANGED)
        FollowSettings();
    return answer;
}
