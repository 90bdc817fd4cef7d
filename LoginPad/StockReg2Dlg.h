#pragma once

// Sign-up of a new member. It closes when the service has taken the account, and signs nobody in.

#include "LoginPad/MemberDialog.h"

class CStockReg2Dlg : public CMemberDialog
{
public:
    enum { IDD = 168, UserNameEdit = 1000, PasswordEdit = 1001, PasswordAgainEdit = 1002 };

    explicit CStockReg2Dlg(const LauncherSettings& settings) : CMemberDialog(IDD, SignUpGround, settings) {}

private:
    bool OnInitDialog() override;
    void DoDataExchange(CDataExchange* exchange) override;
    void OnOK() override { OnRegister(); }
    void OnRegister();
    void OnReply(const std::string& code) override;

    std::string m_userName;
    std::string m_password;
    std::string m_passwordAgain;
};
