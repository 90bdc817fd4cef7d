/*
 * Declares the dialog, whose control numbers have to agree with those of its template.
 */
#pragma once

#include "data/controls/LinkLabel.h"
#include "data/login/AdvancedAccount.h"
#include "platform/ui/Dialog.h"

// Which account advanced quotes are fetched with.
class CAdvSettingsDlg : public CDialog
{
public:
    enum Control {
        TypeList = 1920,
        UserEdit = 1921,
        PasswordEdit = 1922,
        UserLabel = 4830,
        PasswordLabel = 4831,
        RegisterLabel = 1923,
        InformationLabel = 1925,
    };
    static constexpr int IDD = 790;
    explicit CAdvSettingsDlg(CWnd* parent = nullptr) : CDialog(IDD, parent) {}

    bool OnInitDialog() override;
    void OnOK() override;
    void DoDataExchange(CDataExchange* exchange) override;
    DECLARE_MESSAGE_MAP()

private:
    void ShowAccount();
    LRESULT OnRegister(WPARAM, LPARAM);
    LRESULT OnUserInformation(WPARAM, LPARAM);

    // Stands between storage and controls: ReadL2Account fills it on opening, UpdateData refreshes
    // it from the controls, and OnOK alone saves it.
    AdvancedAccount m_account;
    // Attached to the two label controls in OnInitDialog.
    CLinkLabel m_register, m_information;
};
