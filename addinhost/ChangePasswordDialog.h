#pragma once

// A registered user changes his password.

#include "addinhost/AccountDialog.h"

class CChangePasswordDialog : public CAccountDialog
{
public:
    enum Control { OldEdit = 5051, NewEdit, RepeatEdit, AccountEdit, CodeEdit, CodePlace };
    static constexpr int Template = 5003;

    explicit CChangePasswordDialog(const HostContext& context);

    void DoDataExchange(CDataExchange* exchange) override;
    bool OnInitDialog() override;
    void OnOK() override;

    DECLARE_MESSAGE_MAP()

private:
    bool CheckPasswords();
    bool ConfirmSamePassword();
    void FillJob(addin::ITcJob& job) override;
    void ShowSuccess() override;
    void WipePasswords() override;

    std::string m_account;
    CHostSecureEdit m_oldEdit, m_newEdit, m_repeatEdit;
    CTypedPassword m_old, m_new; // from OK until the job is sent
};
