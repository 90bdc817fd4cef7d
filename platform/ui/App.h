#pragma once

// The application object: starts the program, runs its message loop, ends it.
//
//     class CTerminalApp : public CWinApp { bool InitInstance() override { ... m_pMainWnd = frame; return true; } };
//     int main(int count, char** arguments) { return CTerminalApp().Main(count, arguments); }

#include "platform/ui/CmdTarget.h"

#include <string>
#include <vector>

class CDocTemplate;

class CWinApp : public CCmdTarget
{
public:
    CWinApp(); // there is one
    ~CWinApp() override;

    int Main(int count, char** arguments); // the exit code of the process

    virtual bool InitInstance() { return true; }             // false ends the program at once
    virtual int Run();                                       // until the main window is gone or a quit message comes
    virtual int ExitInstance();                              // also after an InitInstance that failed
    virtual bool PreTranslateMessage(MSG*) { return false; } // before all windows
    virtual bool OnIdle(long count); // nothing else waits; true: call again. Here the bars of all frames ask for their state

    CWnd* m_pMainWnd = nullptr;
    std::string m_lpCmdLine;              // all that followed the program's name, parted by blanks; GBK
    std::vector<std::string> m_arguments; // the same, one by one

    void AddDocTemplate(std::unique_ptr<CDocTemplate> kind);
    CDocTemplate* FindDocTemplate(std::string_view name) const; // null: no such kind of document

private:
    std::vector<std::unique_ptr<CDocTemplate>> m_templates;
};

CWinApp* GetApp();  // null in programs without one, such as tests
CWnd* GetMainWnd(); // null before and after it exists
