#pragma once

// The login: from the user's account to a terminal with fresh tables.
//
//     CLoginDlg login;                       at the start, before the tables are loaded: DoModalAndStay
//     login.startupMode = 0;                 to connect again while the main window runs
//     login.tradeLoginOnly = 1;              to sign in to the trade client alone
//     switch (login.DoModal())
//     case IDOK:                             signed in; the tables on the disk are the host's
//     case CLoginDlg::Offline:               the user wants to work with what lies on the disk
//     case IDCANCEL:
//
// While it lives it is the communication window of the quote links. Afterwards g_quoteLogin signs the link in again.

#include "data/controls/ColorProgressCtrl.h"
#include "data/controls/LinkLabel.h"
#include "data/login/AccountArea.h"
#include "data/login/HostTurn.h"
#include "data/login/LoginMessages.h"
#include "data/login/LoginSequence.h"
#include "platform/ui/Dialog.h"
#include "platform/ui/KeyGuard.h"
#include "platform/web/WebPage.h"

#include <optional>
#include <string>

// How the last login was answered for; the main frame's supervisor takes it over.
inline QuoteLogin g_quoteLogin;

enum LoginType { QuotesAndTrade, QuotesOnly, TradeOnly };
inline int g_loginType = QuotesOnly; // as last chosen

class CLoginDlg : public CDialog
{
public:
    static constexpr int Offline = 7001;
    using enum loginform::Control;

    explicit CLoginDlg(CWnd* parent = nullptr);
    ~CLoginDlg() override;

    int startupMode = 1;
    int tradeLoginOnly = 0;
    int keepChosenHost = 0;   // the host is known: no search for a faster one
    bool isUsersHost = false; // he has just chosen it from the ordinary list: no other one stands in for it
    bool signsInAtOnce = false;
    bool isUnattended = false; // signs in at once; a failure ends it as Offline
    bool startsAgain = false;  // after it was cancelled: the program has to start anew
    std::string refusal;       // why the host asks for this login, if it does

    // The window stays on the screen, and keeps the keys, until the object goes: the main window comes only after it.
    int DoModalAndStay();
    void PassKeysTo(HWND next); // what was typed since the login began

    void SetStatusText(std::string_view text);
    const std::string& GetStatusText() const { return m_statusText; } // also when the window is gone
    bool HasEnded() const { return m_isEnding; }

    bool OnInitDialog() override;
    void OnOK() override;
    void OnCancel() override;
    void DoDataExchange(CDataExchange* exchange) override;
    bool PreTranslateMessage(MSG* message) override;
    DECLARE_MESSAGE_MAP()

protected:
    void OnDestroy();
    bool OnEraseBkgnd(CDC* dc);
    LRESULT OnNcHitTest(CPoint at);
    void OnTimer(std::uintptr_t timer);
    void OnShowWindow(bool isShown, unsigned reason);
    LRESULT OnLoginPressed(WPARAM byTradeClient, LPARAM lParam);
    LRESULT OnStartLogin(WPARAM byTradeClient, LPARAM lParam);
    LRESULT OnQuoteConnectDone(WPARAM result, LPARAM channel);
    LRESULT OnQuoteReply(WPARAM channel, LPARAM);
    LRESULT OnConnectFailed(WPARAM, LPARAM);
    LRESULT OnSkinButton(WPARAM, LPARAM button);
    LRESULT OnRegister(WPARAM, LPARAM);
    LRESULT OnSpeedTest(WPARAM, LPARAM);
    void OnHostChosen();
    void OnCommSettings();
    void OnAdvancedSettings();
    void OnSystemCheck();
    void OnKindChosen() { m_accounts.OnKindChosen(); }
    void OnBranchChosen() { m_accounts.OnBranchChosen(); }
    void OnVerifyModeChosen() { m_accounts.ApplyVerifyMode(CAccountArea::FromUser); }
    void OnAccountChecks() { m_accounts.OnAccountChecks(); }

private:
    enum Timer { SendTimer = 4, IdleTradeTimer = 6, AccountsTimer = 7, ConnectTimer = 256, ReplyTimer = 257 };

    // ---- The window
    void CreateSkin();
    void Arrange();
    void PlaceButtons(int& top);
    void OpenPoster();
    int GetWholeWidth() const;
    void PlaceQuoteUser(int& top);
    void ShowFault(std::string_view text); // in the status line, to be seen at once
    void SetProgress(int percent);
    void MoveToNextStop(bool isBack);
    void EnableInputs(int enable);
    void End(int result);

    // ---- The way to sign in
    bool ShowsAccounts() const;
    int NeedsTradeLogin() const;
    int GetCurrentType() const;
    void ApplyLoginType();
    void ChooseLoginType(int type);
    int SelectDefaultTradeType();
    void UpdateTypeButtons();

    // ---- The trade login
    enum class TradeResult { Done, Refused };
    TradeResult RefuseTradeInput(const std::string& why, CWnd* missing, bool inStatus = true);
    TradeResult SignInToTrade(bool byTradeClient);
    TradeResult SignInToQj(); // the outside communication module, where it takes the place of the trade client
    std::string GetTradeHint() const;
    void FinishTradeOnlyLogin();
    void CountIdleTrade();
    void OnKeyButton();
    void StartTradeClientLogin();

    // ---- Before the link
    int FirstHostInArea(const HostTable& hosts) const;
    void FillHostCombo();
    int TryOtherHost();
    void FocusFirst();
    bool AcceptRisks();
    void AskForDebugMode();
    bool FindFastestHost();
    int VerifyUser(const std::string& user, const std::string& password, std::string* message, bool* mayRunProgram = nullptr);
    int VerifyAdvancedUser();
    int VerifyOnTheWeb();
    bool ChooseQuoteMode();
    int ValidateAdvancedUser();
    void ConnectChosenHost();
    void CloseLinks();
    void LeaveLinks();                  // to the main window
    void Fail(std::string_view status); // links closed, inputs back
    void Tell(std::string_view text, std::uint32_t icon);

    // ---- Once it stands
    void WaitForReply();
    void OnSequenceEnd(const LoginEnd& end);
    void FinishLogin();

    CAccountArea m_accounts { *this };
    CHostTurn m_turn;
    CLoginSequence m_sequence;

    std::string m_statusText;
    std::string m_userName;
    std::string m_password;
    int m_savePassword = 0;
    bool m_wasShown = false;
    bool m_isEnding = false;
    bool m_staysOpen = false;
    int m_answer = IDCANCEL;
    std::optional<CKeysForLater> m_nextKeys; // while it signs in
    bool m_hearsOfLostLinks = false;

    CSkinButton m_login, m_offline, m_cancel, m_settings, m_close;
    CSkinButton m_types[3];
    CColorLabel m_status;
    CLinkLabel m_register, m_speedTest, m_logoLink;
    CColorProgressCtrl m_progress;
    CSkinButton m_help, m_other, m_advanced, m_systemCheck;
    CSkinButton m_helpLinks[2];
    CWebPage m_poster;
    bool m_hasPoster = false;

    bool m_usesTradeAccount = false; // for advanced quotes, too
    int m_lastTradeKind = -1;
    std::string m_lastTradeAccount;
};
