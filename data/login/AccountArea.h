#pragma once

// The part of the login that asks for a trade account: which boxes the chosen way to sign in needs, how they are named, masked and
// enabled, and what the user has put into them.

#include "data/controls/ColorLabel.h"
#include "data/controls/SafeCombo.h"
#include "data/controls/SkinButton.h"
#include "data/login/CheckPicture.h"
#include "data/login/LoginForm.h"
#include "data/login/TradeClient.h"
#include "data/quote/TradeAccounts.h"

#include <functional>
#include <string>
#include <vector>

class CDataExchange;

// Wipes a text that held a secret when its scope ends.
struct Secret
{
    std::string text;
    ~Secret() { CSafeEdit::WipeString(text); }
};

class CAccountArea
{
public:
    explicit CAccountArea(CWnd& dialog) : m_dialog(dialog) {}
    ~CAccountArea();

    std::function<bool()> isShown;   // whether this login asks for an account
    std::function<void()> onChanged; // other boxes are needed: the dialog is to place them

    // Opening
    void ReadChoices(); // whether accounts are kept, and whether stars hide them
    void Create();
    void FillAccountLists();
    void DoDataExchange(CDataExchange* exchange);
    void SaveAccountChoices();

    // Placing and enabling
    void PlaceAccounts(int& top);
    void PlaceSoftKeyboard(int& top); // while it is open
    void Enable(bool isOn);
    void UpdateAccountLayout();
    void FocusFirst();
    bool MoveFocus(int key); // false where there is no further box
    bool IsListOpen() const;
    void ToggleSoftKeyboard();

    // What is chosen
    int GetKindIndex() const;
    int GetAccountKind() const; // -1: none chosen
    int GetVerifyMode() const;
    static bool OffersModes(int first, int last);
    bool ChooseDefaultKind(); // false: there is none
    void OnKindChosen();
    void OnBranchChosen();
    void OnAccountChecks();
    enum VerifyCall { FromUser, FromStart, FromTradeClient };
    void ApplyVerifyMode(int call);
    void CheckReportedAccounts(); // those that the trade client knows by itself, such as that of a key device

    // What is typed
    CSafeEdit& GetAccount() { return m_accountBox.GetSafeEdit(); }
    CSafeEdit& GetPassword() { return m_tradePassword; }
    const char* CheckVerification(); // null: all is there; else what is missing, with the focus in its box
    void RefreshCheckPicture();
    void FillTradeLogin(TradeLoginRecord& record, bool byTradeClient);
    void KeepChoices() const;                           // for the next start
    void KeepAccount(const std::string& account) const; // it has signed in

private:
    using enum loginform::Control;

    void EnableAccountLists(bool isOn);
    void EnableChecks(bool isOn);
    void FillAccountBox();
    std::string GetAccountLabel() const;
    const char* GetPasswordLabel() const;
    void PlaceVerification(int& top);
    void TakeReportedAccount(bool isTaken);
    void ApplyTradeAccounts();
    void ChooseBranch(std::string_view code);
    void DropSavedAccount();
    void TypeSoftKey(int key);
    CSafeEdit& GetTypedEdit();

    CWnd& m_dialog;
    CComboBox m_kindList, m_branchList, m_verifyList;
    CSafeCombo m_accountBox;
    CSafeEdit m_tradePassword, m_secondPassword, m_verifyInput;
    CCheckPicture m_checkPicture;
    CColorLabel m_secondLabel, m_verifyLabel;
    CSkinButton m_keyButton, m_softKeyButton;
    CWnd* m_softKeyboard = nullptr; // while it is open

    int m_saveAccount = 0;
    int m_encryptAccount = 0;
    bool m_hasCheckPicture = false;
    bool m_hasKeyButton = false;
    bool m_hasBranches = false;
    bool m_accountLocked = false;
    bool m_verifyDisabled = false;
    bool m_verifyReadOnly = false;
    std::vector<ReportedAccount> m_reported;
};
