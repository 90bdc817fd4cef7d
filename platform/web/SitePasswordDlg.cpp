/*
 * Fills in who asks for the login, and moves user and password between the edit fields and the
 * members; with neither proxy nor site, the hint keeps the template's text.
 */
#include "platform/web/SitePasswordDlg.h"

#include "platform/ui/KeyGuard.h"

bool CSitePasswordDlg::OnInitDialog()
{
    CDialog::OnInitDialog();
    ComesUnasked(*this);
    if (isForProxy) {
        SetWindowText("代理登录");
        SetDlgItemText(HintLabel, "代理服务器要求输入用户名和密码。");
    } else if (!site.empty()) {
        // Counted in bytes: of a site of 50, the first 10 give way to the dots.
        constexpr size_t longest = 40; // whose it is stands at its end
        const std::string shown = site.size() > longest ? "..." + site.substr(site.size() - longest) : site;
        SetDlgItemText(HintLabel, shown + " 要求输入用户名和密码。");
    }
    return true;
}

void CSitePasswordDlg::DoDataExchange(CDataExchange* exchange)
{
    DDX_Text(exchange, UserEdit, user);
    DDX_Text(exchange, PasswordEdit, password);
}
