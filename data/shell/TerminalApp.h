#pragma once

// The program from its start to its end: folders, settings, links, tables, the main frame and its first page.

#include "data/quote/LinkSupervisor.h"
#include "data/shell/StartOptions.h"
#include "platform/ui/App.h"

#include <memory>

class CMainFrame;

class CTerminalApp : public CWinApp
{
public:
    CTerminalApp();
    ~CTerminalApp() override;

    bool InitInstance() override;
    int ExitInstance() override;
    bool PreTranslateMessage(MSG* message) override;
    bool OnIdle(long count) override;

private:
    void ConnectServices();
    bool ReadEdition(); // false: it lacks a file and can't start
    void CreateLinks();
    bool SignIn();
    void PointLinks(); // at the hosts that the login chose
    bool LoadTables();
    void RegisterPages();
    void OpenFirstPage();
    void KeepSettings();

    StartOptions m_options;
    bool m_hasUserActed = false;
    bool m_areSettingsKept = true;
    bool m_startsAgain = false; // the login asked for it
    std::unique_ptr<CQuoteConnection> m_links[2];
    std::unique_ptr<CMainFrame> m_frame;
};

// Pages by the names under which menus, keys and links open them.
struct PageKind
{
    const char* name;
    const char* viewClass;
    const char* frameClass;
    int icon;
};
const PageKind* FindPageKind(std::string_view name);
bool HasPage(std::string_view name); // the program has the class that shows it
std::unique_ptr<CWnd> MakePage(std::string_view name); // without a window, to ask what it takes; null without that class
