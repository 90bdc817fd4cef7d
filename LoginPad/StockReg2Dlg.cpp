#include "LoginPad/StockReg2Dlg.h"

bool CStockReg2Dlg::OnInitDialog()
{
    constexpr CSize editSize { 164, 20 };
    CMemberDialog::OnInitDialog();
    PlaceControl(UserNameEdit, { 98, 77 }, editSize);
    PlaceControl(PasswordEdit, { 98, 126 }, editSize);
    PlaceControl(PasswordAgainEdit, { 98, 175 }, editSize);
    AddLink(IDOK, { 100, 217 }, FinishSignUpLink, "点击完成注册");
    AddCloseLink({ 251, 3 });
    return true;
}

void CStockReg2Dlg::DoDataExchange(CDataExchange* exchange)
{
    ExchangeField(exchange, UserNameEdit, m_userName);
    ExchangeField(exchange, PasswordEdit, m_password);
    ExchangeField(exchange, PasswordAgainEdit, m_passwordAgain);
}

void CStockReg2Dlg::OnRegister()
{
    if (IsWaiting() || !UpdateData())
        return;
    if (m_userName.empty() || m_password.empty() || m_passwordAgain.empty())
        return Tell("请填写完整后再次递交");
    if (m_password != m_passwordAgain)
        return Tell("两次输入密码不一致！");
    const std::string url = MemberRequest::MakeUrl(m_settings.baseAddress, "Reg", {
        { "UserName", m_userName },
        { "Password", m_password },
        { "Password2", m_passwordAgain },
        { "CheckCode", m_settings.checkCode },
        { "r", RandomNumberText(1000, 100000) },
    });
    Send(url, "正在注册…");
}

void CStockReg2Dlg::OnReply(const std::string& code)
{
    static constexpr CodeText texts[] = {
        { "-1", "请填写完整后再次递交" },
        { "-2", "两次输入密码不一致" },
        { "-3", "系统服务器端没有配置，暂时不允许注册!" },
        { "-4", "您输入的验证码不正确，请重新发送短信验证码!" },
        { "-5", "您输入的手机号码已经注册，请尝试别的手机注册!" },
        { SuccessCode, "注册成功~!" },
    };
    TellCode(code, texts, "出现未知错误");
    if (code == SuccessCode)
        EndDialog(IDOK);
}
