#pragma once

// The program from its start to its end: folders, settings, links, tables, the main frame and its first page.

#include "data/quote/LinkSupervisor.h"
#include "data/shell/StartOptions.h"
#include "platform/ui/App.h"

#include <memory>
#include <span>

class CLoginDlg;
class CMainFrame;

class CTerminalApp : public CWinApp
{
public:
    explicit CTerminalApp(std::span<char*> commandLine = {}); // where the system keeps it
    ~CTerminalApp() override;

    bool InitInstance() override;
    int ExitInstance() override;
    bool PreTranslateMessage(MSG* message) override;
    bool OnIdle(long count) override;

private:
    bool Start();
    void ConnectServices();
    void ReadEdition();
    bool LoadHostsAndAreas();
    bool CreateLinks();
    bool SignIn();
    void PointLinks(); // at the hosts that the login chose
    bool LoadTables();
    bool OpenFrame();
    void OpenFirstPage();
    void KeepSettings();
    void ComeToFrontWhenCalled();
    void CloseFrame();
    void CloseLogin();

    const std::span<char*> m_commandLine;
    StartOptions m_options;
    std::string m_program; // to start it again
    int m_exitCode = 0;
    std::uint64_t m_lookedAround = 0; // tick count
    int m_looks = 0;
    bool m_hasUserActed = false;
    bool m_areSettingsKept = true; // or the user was told that they aren't
    bool m_startsAgain = false;    // the login asked for it
    std::unique_ptr<CQuoteConnection> m_links[2];
    std::unique_ptr<CMainFrame> m_frame;
    std::unique_ptr<CLoginDlg> m_login; // until the main window has the keyboard
    std::uint64_t m_frameShown = 0;     // tick count
};
