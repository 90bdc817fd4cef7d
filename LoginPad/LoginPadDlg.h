#pragma once

// The launcher's login. After it the dialog hides and watches the terminal and the member's session, until one of them ends.

#include "LoginPad/MainProgram.h"
#include "LoginPad/MemberDialog.h"
#include "LoginPad/ScrollNewsDlg.h"
#include "Patcher/common/Installation.h"
#include "platform/ui/Desktop.h"
#include "platform/web/WebPage.h"

constexpr std::uint32_t WM_VERSION_OUTDATED = 1027;
constexpr std::uint32_t WM_SESSION_LOST = 1029;

struct SessionCheckRecord
{
    std::string baseAddress;
    std::string userName;
    std::string sign;
    HWND window = 0;
};

// Both wait for a service, and post to the window when there is bad news.
void VersionCheckThread(HWND window, const UpdateSettings& settings);
void CheckSession(const SessionCheckRecord& record);

class CLoginPadDlg : public CMemberDialog
{
public:
    enum { IDD = 102, UserNameEdit = 1000, PasswordEdit = 1002, NoticePane = 1005, ContactPane = 1006 };
    enum { CommandSignUp = 1010, CommandChangePassword = 1011 };
    enum { WatchTimer = 1, SessionTimer = 2, StartTimer = 3 };

    explicit CLoginPadDlg(const std::string& folder);

    bool checksVersion = true;

    DECLARE_MESSAGE_MAP()

protected:
    bool OnInitDialog() override;
    void FinishStart();

private:
    void DoDataExchange(CDataExchange* exchange) override;
    void DrawOverGround(CDC& dc) override;
    void OpenPane(CWebPage& pane, int id, const CRect& place, std::string_view file);

    void OnSignUp();
    void OnChangePassword();
    void OnOK() override { OnLogin(); }
    void OnLogin();
    void OnReply(const std::string& reply) override;
    void BeginSession();
    void ShowTrayIcon();

    void OnTimer(std::uintptr_t id);
    void WatchMainProgram();
    LRESULT OnSessionLost(WPARAM, LPARAM);
    LRESULT OnVersionOutdated(WPARAM, LPARAM);
    void TerminateMainProgram() { m_mainProgram.Terminate(); }
    bool BeginToEnd();
    void TellOverAll(std::string_view text, std::string_view title);

    SavedAccount m_account;
    std::string m_sign;
    CWebPage m_noticePane;
    CWebPage m_contactPane;
    CMainProgram m_mainProgram;
    CScrollNewsDlg m_newsStrip;
    CTrayIcon m_trayIcon;
    bool m_isEnding = false;
};
