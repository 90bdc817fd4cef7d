#include "platform/web/SitePasswordDlg.h"

bool CSitePasswordDlg::OnInitDialog()
{
    CDialog::OnInitDialog();
    if (isForProxy) {
        SetWindowText("代理登录");
        SetDlgItemText(HintLabel, "代理服务器要求输入用户名和密码。");
    }
    return true;
}

void CSitePasswordDlg::DoDataExchange(CDataExchange* exchange)
{
    DDX_Text(exchange, UserEdit, user);
    DDX_Text(exchange, PasswordEdit, password);
}
