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

#include "data/controls/ColorLabel.h"
#include "data/controls/ColorProgressCtrl.h"
#include "data/controls/LinkLabel.h"
#include "data/controls/SafeCombo.h"
#include "data/controls/SkinButton.h"
#include "data/login/CheckPicture.h"
#include "data/login/LoginMessages.h"
#include "data/login/PostLoginFiles.h"
#include "data/login/TableRefresh.h"
#include "data/login/TradeClient.h"
#include "data/quote/HostFileDownload.h"
#include "data/quote/HostTable.h"
#include "data/quote/LinkSupervisor.h"
#include "data/quote/TradeAccounts.h"
#include "platform/ui/Dialog.h"
#include "platform/ui/KeyGuard.h"
#include "platform/web/WebPage.h"

#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <vector>

// How the last login was answered for; the main frame's supervisor takes it over.
inline QuoteLogin g_quoteLogin;

enum LoginType { QuotesAndTrade, QuotesOnly, TradeOnly };
inline int g_loginType = QuotesOnly; // as last chosen

class CLoginDlg : public CDialog
{
public:
    static constexpr int Offline = 7001;
    enum Control {
        UserEdit = 1443,
        UserLabel = 4826,
        PasswordEdit = 1058,
        PasswordLabel = 1200,
        SavePasswordCheck = 1445,
        HostList = 1444,
        HostLabel = 4830,
        FastestCheck = 4421,
        RegisterLabel = 1789,
        SpeedTestLabel = 1873,
        ProgressBar = 1725,
        SettingsCommand = 1447,
        SettingsButton = 220,
        CloseButton = 367,
        FirstTypeButton = 364,
        StatusLabel = 1225,
        KindLabel = 1201,
        KindList = 1446,
        BranchList = 1878,
        VerifyList = 1896,
        SaveAccountCheck = 1894,
        EncryptAccountCheck = 1893,
        AccountBox = 370,
        TradePasswordEdit = 371,
        SecondPasswordEdit = 373,
        VerifyInput = 222,
        KeyButton = 368,
        CheckPicture = 1226,
        SecondPasswordLabel = 1227,
        VerifyLabel = 1228,
        HelpButton = 226,
        OtherButton = 218,
        SystemCheckButton = 227,
        SoftKeyButton = 221,
        SoftKeyboard = 1229,
        AdvancedButton = 224,
        PosterPage = 633,
        LogoLink = 1230,
        FirstHelpLink = 1231, // two that the edition names
    };

    explicit CLoginDlg(CWnd* parent = nullptr);
    ~CLoginDlg() override;

    int startupMode = 1;
    int tradeLoginOnly = 0;
    int keepChosenHost = 0;   // the host is known: no search for a faster one
    bool isUsersHost = false; // he has just chosen it from the ordinary list
    bool signsInAtOnce = false;
    bool isUnattended = false; // signs in at once; a failure ends it as Offline
    bool startsAgain = false;  // after it was cancelled: the program has to start anew

    static inline unsigned stepMilliseconds = 20000; // a host that is silent for so long ends the login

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
    LRESULT OnTryOtherHost(WPARAM, LPARAM);
    LRESULT OnSkinButton(WPARAM, LPARAM button);
    LRESULT OnRegister(WPARAM, LPARAM);
    LRESULT OnSpeedTest(WPARAM, LPARAM);
    void OnHostChosen();
    void OnCommSettings();
    void OnAdvancedSettings();
    void OnSystemCheck();
    void OnKindChosen();
    void OnBranchChosen();
    void OnVerifyModeChosen() { ApplyVerifyMode(FromUser); }
    void OnAccountChecks();

private:
    enum Timer { SendTimer = 4, IdleTradeTimer = 6, AccountsTimer = 7, ConnectTimer = 256, ReplyTimer = 257 };

    // ---- The window
    void CreateSkin();
    void Arrange();
    void PlaceButtons(int& top);
    void OpenPoster();
    int GetWholeWidth() const;
    void ToggleSoftKeyboard();
    void TypeSoftKey(int key);
    CSafeEdit* GetTypedEdit();
    void PlaceAccounts(int& top);
    void PlaceVerification(int& top);
    void PlaceQuoteUser(int& top);
    void ShowFault(std::string_view text); // in the status line, to be seen at once
    void SetProgress(int percent);
    bool MoveFocus(int key);
    void MoveToNextStop(bool isBack);
    void FocusWhole(CWnd* box);
    void EnableInputs(int enable);
    void End(int result);

    // ---- The account area
    int GetKindIndex() const;
    int GetAccountKind() const; // -1: none chosen
    int GetVerifyMode() const;
    bool OffersModes(int first, int last) const;
    bool ShowsAccounts() const;
    int NeedsTradeLogin() const;
    void FillAccountLists();
    void FillAccountBox(CSafeCombo& box, int isEncrypted);
    std::string GetAccountLabel(int kindIndex) const;
    void SetPasswordLabel(int kindIndex);
    void ApplyLoginType();
    void ChooseLoginType(int type);
    int SelectDefaultTradeType();
    void EnableAccountLists(int enable);
    void UpdateAccountLayout();
    void UpdateTypeButtons();
    enum VerifyCall { FromUser, FromStart, FromTradeClient };
    void ApplyVerifyMode(int call);
    void TakeReportedAccount(bool isTaken);
    void ChooseBranch(std::string_view code);
    void RefreshCheckPicture();
    void OnKeyButton();
    void StartTradeClientLogin();
    void CheckReportedAccounts();
    void ApplyTradeAccounts();

    // ---- The trade login
    enum class TradeResult { Done, Refused };
    bool CheckVerification();
    TradeResult RefuseTradeInput(const std::string& why, CWnd* missing, bool inStatus = true);
    void FillTradeLogin(TradeLoginRecord& record, bool byTradeClient);
    TradeResult SignInToTrade(bool byTradeClient);
    TradeResult SignInToQj(); // the outside communication module, where it takes the place of the trade client
    std::string GetTradeHint() const;
    void FinishTradeOnlyLogin();
    void CountIdleTrade();

    // ---- Before the link
    int FirstHostInArea(const HostTable& hosts) const;
    void FillHostCombo();
    int TryOtherHost();
    int NextHost();
    void FocusFirst();
    void SaveAccountChoices();
    bool AcceptRisks();
    void AskForDebugMode();
    HostTable& GetHosts() const; // the list that this login connects to
    bool FindVipHost();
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

    // ---- One step after the other, each named by the tag of its request
    void Ask(int tag, const std::function<int()>& request);
    void OnLoginAnswer(bool isAccepted, const std::string& refusal);
    void OnLoginAltAnswer();
    void OnServerInfo();
    void OnSessionKeys();
    void StartPostLoginStep(int step);
    void OnPostLoginFile(bool isInfo);
    void StepDone(int step);
    void OnCodeCount(int market);
    void RequestCodePage(int market);
    void OnCodePage(int market);
    int SendFinanceBatch();
    int SendCapitalChangeBatch();
    void SendUpdates();
    void OnFinance();
    void OnCapitalChanges();
    void FinishTables();
    void FinishLogin();

    std::string m_statusText;
    std::string m_userName;
    std::string m_password;
    int m_savePassword = 0;
    int m_firstTriedHost = -1;
    int m_sameHostTries = 0;
    bool m_isSearchDue = true; // for the fastest host
    bool m_wasShown = false;
    int m_awaitedStep = 0; // the tag of the reply that is due; 0: none
    bool m_isEnding = false;
    bool m_staysOpen = false;
    int m_answer = IDCANCEL;
    std::optional<CKeysForLater> m_nextKeys; // while it signs in
    bool m_hearsOfLostLinks = false;

    std::uint16_t m_requestId = 0;
    int m_postLoginStep = -1;
    std::vector<PostLoginFile> m_files;
    CHostFileDownload m_download;
    CTableRefresh m_tables;

    CSkinButton m_login, m_offline, m_cancel, m_settings, m_close;
    CSkinButton m_types[3];
    CColorLabel m_status;
    CLinkLabel m_register, m_speedTest, m_logoLink;
    CColorProgressCtrl m_progress;
    CSkinButton m_keyButton, m_help, m_other, m_advanced, m_softKeyButton, m_systemCheck;
    CSkinButton m_helpLinks[2];
    CWnd* m_softKeyboard = nullptr; // while it is open
    CWebPage m_poster;
    bool m_hasPoster = false;

    CComboBox m_kindList, m_branchList, m_verifyList;
    CSafeCombo m_accountBox;
    CSafeEdit m_tradePassword, m_secondPassword, m_verifyInput;
    CCheckPicture m_checkPicture;
    CColorLabel m_secondLabel, m_verifyLabel;
    int m_saveAccount = 0;
    int m_encryptAccount = 0;
    bool m_hasCheckPicture = false;
    bool m_hasKeyButton = false;
    bool m_hasBranches = false;
    bool m_accountLocked = false;
    bool m_verifyDisabled = false;
    bool m_verifyReadOnly = false;
    bool m_usesTradeAccount = false; // for advanced quotes, too
    int m_vipHost = -1;              // found for this login
    std::vector<ReportedAccount> m_reported;
    int m_lastTradeKind = -1;
    std::string m_lastTradeAccount;
};
