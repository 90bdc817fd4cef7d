#pragma once

// The login: from the user's account to a terminal with fresh tables.
//
//     CLoginDlg login;                       at the start, before the tables are loaded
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
#include "data/controls/SkinButton.h"
#include "data/login/LoginMessages.h"
#include "data/login/PostLoginFiles.h"
#include "data/login/TableRefresh.h"
#include "data/quote/HostFileDownload.h"
#include "data/quote/HostTable.h"
#include "data/quote/LinkSupervisor.h"
#include "platform/ui/Dialog.h"

#include <functional>
#include <memory>
#include <string>
#include <vector>

// How the last login was answered for; the main frame's supervisor takes it over.
inline QuoteLogin g_quoteLogin;

class CLoginDlg : public CDialog
{
public:
    static constexpr int Offline = 7001;
    enum Control
    {
        UserEdit = 1443, UserLabel = 4826, PasswordEdit = 1058, PasswordLabel = 1200, SavePasswordCheck = 1445, HostList = 1444, HostLabel = 4830,
        FastestCheck = 4421, RegisterLabel = 1789, SpeedTestLabel = 1873, ProgressBar = 1725, SettingsCommand = 1447, SettingsButton = 220,
        CloseButton = 367, FirstTypeButton = 364, StatusLabel = 1225,
    };

    explicit CLoginDlg(CWnd* parent = nullptr);
    ~CLoginDlg() override;

    int startupMode = 1;
    int tradeLoginOnly = 0;
    int keepChosenHost = 0; // the user has just chosen the host: no search for a faster one
    bool signsInAtOnce = false;
    bool isUnattended = false; // signs in at once; a failure ends it as Offline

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

private:
    enum Timer { SendTimer = 4, ConnectTimer = 256, ReplyTimer = 257 };

    // ---- The window
    void CreateSkin();
    void Arrange();
    void SetProgress(int percent);
    void EnableInputs(int enable);
    void End(int result);

    // ---- Before the link
    int FirstHostInArea(const HostTable& hosts) const;
    void FillHostCombo();
    int TryOtherHost();
    int NextHost();
    bool AcceptRisks();
    bool FindFastestHost();
    int ValidateAdvancedUser();
    void ConnectChosenHost();
    void CloseLinks();
    void Fail(std::string_view status); // links closed, inputs back
    void Tell(std::string_view text, std::uint32_t icon);

    // ---- One step after the other, each named by the tag of its request
    void Ask(int tag, const std::function<int()>& request);
    void OnLoginAnswer(bool isAccepted, const std::string& refusal);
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
    void FinishLogin();

    std::string m_statusText;
    std::string m_userName;
    std::string m_password;
    int m_savePassword = 0;
    int m_firstTriedHost = -1;
    int m_sameHostTries = 0;
    bool m_isSearchDue = true; // for the fastest host
    bool m_wasShown = false;
    bool m_isWaitingForReply = false;
    bool m_isEnding = false;
    bool m_hearsOfLostLinks = false;

    std::uint16_t m_requestId = 0;
    int m_postLoginStep = -1;
    std::vector<PostLoginFile> m_files;
    CHostFileDownload m_download;
    CTableRefresh m_tables;

    CSkinButton m_login, m_offline, m_cancel, m_settings, m_close;
    CSkinButton m_types[3];
    CColorLabel m_status;
    CLinkLabel m_register, m_speedTest;
    CColorProgressCtrl m_progress;
};
