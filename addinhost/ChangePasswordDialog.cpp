#include "addinhost/ChangePasswordDialog.h"

BEGIN_MESSAGE_MAP(CChangePasswordDialog, CAccountDialog)
    ON_CONTROL(EN_MAXTEXT, OldEdit, OnPasswordCut)
    ON_CONTROL(EN_MAXTEXT, NewEdit, OnPasswordCut)
    ON_CONTROL(EN_MAXTEXT, RepeatEdit, OnPasswordCut)
END_MESSAGE_MAP()

CChangePasswordDialog::CChangePasswordDialog(const HostContext& context)
    : CAccountDialog({ Template, CodeEdit, CodePlace, broker::ChangePassword }, context)
{}

void CChangePasswordDialog::DoDataExchange(CDataExchange* exchange)
{
    m_oldEdit.Replace(GetHost(), *this, OldEdit);
    m_newEdit.Replace(GetHost(), *this, NewEdit);
    m_repeatEdit.Replace(GetHost(), *this, RepeatEdit);
    DDX_Text(exchange, AccountEdit, m_account);
}

bool CChangePasswordDialog::OnInitDialog()
{
    CAccountDialog::OnInitDialog();
    for (CHostSecureEdit* edit : { &m_oldEdit, &m_newEdit, &m_repeatEdit })
        edit->SetMaxLength(LongestPassword);
    return true;
}

void CChangePasswordDialog::OnOK()
{
    if (IsAwaitingReply() || !UpdateData())
        return;
    if (m_account.empty())
        Refuse(AccountEdit);
    else if (CheckPasswords() && CheckCode() && ConfirmSamePassword())
        Connect(m_account);
    else
        WipePasswords();
}

bool CChangePasswordDialog::CheckPasswords()
{
    CTypedPassword repeat;
    m_oldEdit.GetText(m_old);
    m_newEdit.GetText(m_new);
    m_repeatEdit.GetText(repeat);
    if (m_old.View().empty())
        return Refuse(OldEdit);
    if (m_new.View().empty())
        return Refuse(NewEdit);
    if (m_new.View().size() < ShortestPassword)
        return Refuse(NewEdit, text::Format("对不起，您的新密码不能小与 %d 位！", ShortestPassword));
    if (repeat.View().empty())
        return Refuse(RepeatEdit);
    if (repeat.View() != m_new.View())
        return RefuseRepeat(m_repeatEdit, RepeatEdit, "您两次输入的新密码不一致，请重新输入！");
    return true;
}

bool CChangePasswordDialog::ConfirmSamePassword()
{
    if (m_new.View() != m_old.View() || ShowMessage("您修改的新密码同旧密码相同。是否继续？", "提示", MB_YESNO | MB_ICONQUESTION) == IDYES)
        return true;
    m_newEdit.Clear();
    m_repeatEdit.Clear();
    return Refuse(NewEdit);
}

void CChangePasswordDialog::FillJob(addin::ITcJob& job)
{
    job.SetText(broker::PasswordField, m_old.Get(), true);
    job.SetText(broker::NewPasswordField, m_new.Get(), true);
}

void CChangePasswordDialog::ShowSuccess() { ShowMessage("密码修改成功！请以新密码登录。", "注册成功", MB_ICONINFORMATION); }

void CChangePasswordDialog::WipePasswords()
{
    m_old.Wipe();
    m_new.Wipe();
}
