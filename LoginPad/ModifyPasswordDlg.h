#pragma once

// Change of a member's password. It never closes by itself, and leaves the saved account alone.

#include "LoginPad/MemberDialog.h"

class CModifyPasswordDlg : public CMemberDialog
{
public:
    enum { IDD = 145, UserNameEdit = 1000, OldPasswordEdit = 1001, NewPasswordEdit = 1002, NewPasswordAgainEdit = 1003 };

    explicit CModifyPasswordDlg(const LauncherSettings& settings) : CMemberDialog(IDD, PasswordGround, settings) {}

private:
    bool OnInitDialog() override;
    void DoDataExchange(CDataExchange* exchange) override;
    void OnOK() override { OnConfirm(); }
    void OnConfirm();
    void OnReply(const std::string& code) override;

    std::string m_userName;
    std::string m_oldPassword;
    std::string m_newPassword;
    std::string m_newPasswordAgain;
};
