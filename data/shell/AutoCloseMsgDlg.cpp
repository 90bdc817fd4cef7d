#include "data/shell/AutoCloseMsgDlg.h"

#include "data/store/LinkState.h"
#include "data/store/settings/GlobalState.h"
#include "platform/base/Text.h"
#include "platform/ui/KeyGuard.h"
#include "platform/ui/Theme.h"

namespace
{

enum Control { MessageLabel = 1726, CountdownLabel = 1727 };
constexpr int SecondTimer = 2083;

} // namespace

BEGIN_MESSAGE_MAP(CAutoCloseMsgDlg, CDialog)
    ON_WM_TIMER()
END_MESSAGE_MAP()

bool CAutoCloseMsgDlg::OnInitDialog()
{
    CDialog::OnInitDialog();
    m_countdown.SubclassDlgItem(CountdownLabel, this);
    m_text.SubclassDlgItem(MessageLabel, this);
    m_text.SetTextColor(GetTheme().warning).SetText(message);
    SetWindowText(g_state.productName);
    SetTimer(SecondTimer, 1000);
    ComesUnasked(*this);
    return true;
}

void CAutoCloseMsgDlg::OnTimer(std::uintptr_t timer)
{
    if (timer != SecondTimer || secondsLeft <= 0)
        return;
    m_countdown.SetText(text::Format("%d秒", --secondsLeft));
    if (secondsLeft == 0 || g_bHqConnected)
        OnOK();
}
