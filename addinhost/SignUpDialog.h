#pragma once

// A new user signs up with the broker. His personal data are optional, in a section that unfolds.

#include "addinhost/AccountDialog.h"

#include <map>

class CSignUpDialog : public CAccountDialog
{
public:
    enum Control {
        NameEdit = 5000,
        DocumentTypeBox,
        AccountEdit,
        PasswordEdit,
        DocumentEdit,
        BirthdayEdit,
        PostcodeEdit,
        AddressEdit,
        OfficePhoneEdit,
        HomePhoneEdit,
        FaxEdit,
        EmailEdit,
        SignUpButton,
        CancelButton,
        CodePlace,
        CodeEdit,
        RepeatEdit,
        MobileEdit,
        MaleButton,
        FemaleButton,
        EducationBox,
        NameLabel,
        AccountLabel,
        PasswordLabel,
        RepeatLabel,
        DocumentTypeLabel,
        MobileLabel,
        AdvancedCheck = 5033,
        OptionalGroup = 5035,
        CodeLabel = 5046,
        Separator,
        EmailLabel,
        AccountHelp = 5058,
        PasswordHelp,
        RepeatHelp,
        NameHelp,
        ContactHelp,
        BirthdayHelp = 5064,
        DocumentHelp,
        PostcodeHelp,
        AddressHelp,
        OfficePhoneHelp,
        HomePhoneHelp,
        FaxHelp,
    };
    static constexpr int Template = 5000;

    explicit CSignUpDialog(const HostContext& context);

    void DoDataExchange(CDataExchange* exchange) override;
    bool OnInitDialog() override;
    bool TranslateInput(MSG* message) override;
    void OnOK() override { OnSignUp(); }

    DECLARE_MESSAGE_MAP()

private:
    void OnAdvanced();
    void Unfold(bool isUnfolded);
    void OnSignUp();
    bool CheckAccount();
    bool CheckPassword();
    bool CheckPerson();
    void FillJob(addin::ITcJob& job) override;
    void ShowSuccess() override;
    void WipePasswords() override { m_password.Wipe(); }
    void OnWaiting(bool isWaiting) override;

    std::map<int, std::string> m_texts; // of the edits, by id
    std::map<int, CHostLabel> m_labels;
    CHostSecureEdit m_passwordEdit, m_repeatEdit;
    CComboBox m_documentType, m_education;
    int m_sex = -1;            // the button that is on
    CTypedPassword m_password; // from the click until the job is sent
    bool m_isUnfolded = true;  // as the template is
};
