#include "LoginPad/ModifyPasswordDlg.h"

bool CModifyPasswordDlg::OnInitDialog()
{
    constexpr CSize editSize { 176, 25 };
    CMemberDialog::OnInitDialog();
    PlaceControl(UserNameEdit, { 90, 100 }, editSize);
    PlaceControl(OldPasswordEdit, { 90, 148 }, editSize);
    PlaceControl(NewPasswordEdit, { 90, 194 }, editSize);
    PlaceControl(NewPasswordAgainEdit, { 90, 242 }, editSize);
    AddLink(IDOK, { 100, 290 }, ConfirmPasswordLink, "确认修改");
    AddCloseLink({ 250, 4 });
    return true;
}

void CModifyPasswordDlg::DoDataExchange(CDataExchange* exchange)
{
    ExchangeField(exchange, UserNameEdit, m_userName);
    ExchangeField(exchange, OldPasswordEdit, m_oldPassword);
    ExchangeField(exchange, NewPasswordEdit, m_newPassword);
    ExchangeField(exchange, NewPasswordAgainEdit, m_newPasswordAgain);
}

void CModifyPasswordDlg::OnConfirm()
{
    constexpr size_t shortestPassword = 6;
    if (IsWaiting() || !UpdateData())
        return;
    if (m_userName.empty() || m_oldPassword.empty() || m_newPassword.empty() || m_newPasswordAgain.empty())
        return Tell("请输入完整后再次修改");
    if (m_newPassword.size() < shortestPassword)
        return Tell("新密码必须输入6-20位!");
    if (m_newPassword != m_newPasswordAgain)
        return Tell("两次输入密码必须一致！");
    const std::string url = MemberRequest::MakeUrl(m_settings.baseAddress, "ModifyPassword", {
        { "UserName", m_userName },
        { "OldPassword", m_oldPassword },
        { "Password", m_newPassword },
        { "Password2", m_newPasswordAgain },
        { "r", RandomNumberText(1000, 100000) },
    });
    Send(url, "正在修改…");
}

void CModifyPasswordDlg::OnReply(const std::string& code)
{
    static constexpr CodeText texts[] = {
        { "-1", "请填写完整后再次递交" },
        { "-2", "两次输入的密码必须一致！" },
        { "-3", "两次输入的密码必须一致！" },
        { "-4", "您输入的用户名或密码不对！" },
        { SuccessCode, "修改成功！" },
    };
    TellCode(code, texts, "");
}
