#include "data/manage/ChoiceDialogs.h"

#include "data/store/settings/GlobalState.h"
#include "data/store/ShellServices.h"
#include "data/store/table/TradingTime.h"
#include "data/store/blocks/UserBlocks.h"
#include "platform/base/Text.h"
#include "platform/ui/Controls.h"

namespace
{

enum Control {
    StartDate = 1237,
    EndDate = 1238,
    Between = 1262,
    FirstIndustry = 1373,
    FirstWeight = 1853,
};

} // namespace

// ---- Days

bool CheckDateRange(const CWnd& owner, int start, int end)
{
    constexpr int firstDate = 19900101;
    if (start >= firstDate && start <= end && end <= GetMarketToday())
        return true;
    ShowMessageBox(owner.m_hWnd,
        "日期输入不合理,必要时请确认您本机的时间是否正确!\r\n第一日期不能大于第二日期,且都不能大于今日日期(确认您本机时间是正确的)",
        MB_ICONWARNING);
    return false;
}

bool CSelectIntervalDlg::OnInitDialog()
{
    CDialog::OnInitDialog();
    const int today = GetMarketToday();
    for (const auto& [control, date] : { std::pair { StartDate, m_start }, { EndDate, m_isSingle ? 0 : m_end } }) {
        if (auto* picker = dynamic_cast<CDateTimeCtrl*>(GetDlgItem(control))) {
            picker->SetDateRange(19800101, 20380101);
            picker->SetDate(IsValidDate(date) ? date : today);
        }
    }
    ShowDlgItem(EndDate, !m_isSingle);
    ShowDlgItem(Between, !m_isSingle);
    SetWindowText(!m_caption.empty() ? m_caption : m_isSingle ? "选择交易日" : "选择区间");
    return true;
}

void CSelectIntervalDlg::OnOK()
{
    const auto read = [this](int control) {
        const auto* picker = dynamic_cast<CDateTimeCtrl*>(GetDlgItem(control));
        return picker ? picker->GetDate() : 0;
    };
    const int start = read(StartDate);
    const int end = m_isSingle ? GetMarketToday() : read(EndDate);
    if (!CheckDateRange(*this, start, end))
        return;
    m_start = start;
    m_end = end;
    CDialog::OnOK();
}

// ---- Radio buttons

void CSelectIndustryDlg::DoDataExchange(CDataExchange* exchange)
{
    CDialog::DoDataExchange(exchange);
    DDX_Radio(exchange, FirstIndustry, m_choice);
}

void CStatParamDlg::DoDataExchange(CDataExchange* exchange)
{
    CDialog::DoDataExchange(exchange);
    DDX_Radio(exchange, FirstWeight, m_weight);
}
