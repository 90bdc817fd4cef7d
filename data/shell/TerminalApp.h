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

private:
    void ConnectServices();
    void ReadEdition();
    void CreateLinks();
    bool SignIn();
    void PointLinks(); // at the hosts that the login chose
    bool LoadTables();
    void RegisterPages();
    void OpenFirstPage();

    StartOptions m_options;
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
