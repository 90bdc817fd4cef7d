#pragma once

#include "data/pages/PageServices.h"
#include "data/pages/ViewList.h"
#include "data/quote/UserRights.h"
#include "data/shell/MainFrame.h"
#include "data/shell/TerminalApp.h"
#include "data/store/ShellServices.h"
#include "data/store/settings/UserSettings.h"
#include "platform/base/Ini.h"
#include "platform/ui/Robot.h"
#include "tests/data/quote/Market.h"

// The whole program on a made-up market, worked by hand.
class Terminal : public testing::Test
{
protected:
    void Start(std::vector<std::string> arguments)
    {
        g_stockTable = std::make_unique<CStockTable>(); // the program loads its own
        ResetConnectThrottle();                         // the clock stands still from test to test
        app = std::make_unique<CTerminalApp>();
        arguments.push_back("nodetect");
        ini::SetInt(g_strHomePath + "Revazez.dll", "CWSYS", "CWHostNum", 0); // a host of this machine has other tables
        app->m_arguments = std::move(arguments);
        ASSERT_TRUE(app->InitInstance());
        frame = CMainFrame::Current();
        ASSERT_TRUE(frame);
        frame->asksBeforeLeaving = false;
        robot.Rest();
    }
    void TearDown() override
    {
        if (!app)
            return;
        frame->PostMessage(WM_CLOSE); // what is closed from outside the loop stays on the screen
        robot.Rest();
        app->ExitInstance();
        app.reset();
        g_settings = {};
        g_shell = {};
        TxtViewSource = 0;
    }
    // As a trader does: the first letter opens the wizard, Enter takes what stands on top.
    void Find(const std::string& typed)
    {
        robot.Later([this, typed] {
            robot.Type(typed.substr(1));
            robot.Key(VK_RETURN);
        });
        robot.Type(typed.substr(0, 1));
        robot.Rest();
    }
    // Once a dialog of that class is open, from inside its own loop.
    template <typename Dialog>
    void InDialog(std::function<void(Dialog&)> action)
    {
        robot.Later([this, action] {
            if (auto* dialog = dynamic_cast<Dialog*>(CWnd::GetActiveWindow()))
                action(*dialog);
            else
                InDialog<Dialog>(action);
        });
    }
    // What the program tells the user, and what he answers, without a box on the screen.
    void HearMessages()
    {
        g_shell.messageBox = [this](HWND, std::string_view text, std::uint32_t, std::string_view) {
            messages.emplace_back(text);
            return answer;
        };
    }
    std::string CodeInFront() const
    {
        const int index = GetActiveViewCodeIndex();
        const CodeRecord* code = index < 0 ? nullptr : g_stockTable->GetCodeRecord(index);
        return code ? code->code : "";
    }

    CMadeMarket market;
    std::unique_ptr<CTerminalApp> app;
    CMainFrame* frame = nullptr;
    CRobot robot;
    std::vector<std::string> messages;
    int answer = IDOK;
};
