/*
 * Sets up what a login needs, with a host running on this machine, temporary folders, settings
 * files and the global link and protocol, and takes it down again. A test makes one session, then
 * a dialog, and gives Run the steps to take while the dialog is open; Press, TypeInto and SignIn
 * work its controls through the robot. Message boxes don't appear: their texts land in boxes and
 * answer is returned for them. Since much of this is global, two sessions must not live at the
 * same time.
 */
#pragma once

// A login dialog against a host on this machine, worked by its own controls, in folders of its own.

#include "data/login/LoginDlg.h"
#include "data/quote/MainConfig.h"
#include "data/quote/OemOptions.h"
#include "data/store/settings/GlobalState.h"
#include "data/store/LinkState.h"
#include "data/store/ShellServices.h"
#include "platform/base/Ini.h"
#include "platform/ui/Robot.h"
#include "platform/ui/Ui.h"
#include "quotehost/QuoteHost.h"
#include "tests/MorningClock.h"
#include "tests/TemporaryFolder.h"
#include "tests/data/login/DigitsToVerify.h"

class CLoginSession
{
public:
    explicit CLoginSession(const HostSettings& settings = { .isSmall = true }) : host(settings)
    {
        g_state = {};
        SetFolders(m_folder / "install", m_folder / "user");
        files::CreateFolder(g_strHomePath);
        files::CreateFolder(g_strUserPath + "hq_cache");
        // Without a host no test here means anything, and the port below is known only after the
        // start.
        if (!host.Start())
            std::abort();
        WriteHosts({ host.MainPort() });
        g_bHqConnected = 0;
        files::Replace(g_strHomePath + "uioptions.dll", "[EMBUI]\r\n");
        LoadOemUiOptions(g_oemOptions);
        m_link = std::make_unique<CQuoteConnection>(0);
        g_quoteConnections[0] = m_link.get();
        g_quoteProtocol = std::make_unique<CQuoteProtocol>();
        g_quoteProtocol->Init();
        // Holds this session's address, so the destructor has to clear g_shell.
        g_shell.messageBox = [this](HWND, std::string_view text, std::uint32_t, std::string_view) {
            boxes.emplace_back(text);
            return answer;
        };
        g_shell.pumpMessages = [] { return PumpMessages(); };
    }
    ~CLoginSession()
    {
        // The link is closed while the protocol still exists, and leaves the global table before
        // it is deleted.
        m_link->Close();
        g_quoteConnections[0] = nullptr;
        g_quoteProtocol.reset();
        m_link.reset();
        g_shell = {};
        g_state = {};
        g_bHqConnected = 0;
    }

    // Writes the whole settings file anew, so a host stored as chosen is forgotten. Names and keys
    // count from 01, primaryHost from 0: ports { 1, 2 } give Port01=1 and Port02=2. The text in
    // other comes last and needs a section heading of its own.
    void WriteHosts(const std::vector<int>& ports, const std::string& other = {})
    {
        std::string text = "[HQHOST]\r\nHostNum=" + std::to_string(ports.size()) + "\r\n";
        for (size_t i = 0; i < ports.size(); ++i)
            text +=
                text::Format("HostName%02zu=主站%zu\r\nIPAddress%02zu=127.0.0.1\r\nPort%02zu=%d\r\n", i + 1, i + 1, i + 1, i + 1, ports[i]);
        files::Replace(g_strHomePath + "Revazez.dll",
            text + "[DSHOST]\r\nHostNum=1\r\nIPAddress01=127.0.0.1\r\n[Other]\r\nLogoTimeOut=60\r\n" + other);
    }

    // Opens the dialog, works it, and gives how it ended. Whoever leaves it open gets it cancelled.
    int Run(CLoginDlg& dialog, std::function<void()> work)
    {
        robot.Later([&] {
            work();
            if (IsWindow(dialog.m_hWnd))
                dialog.PostMessage(WM_COMMAND, IDCANCEL);
        });
        return dialog.DoModal();
    }
    void Press(CLoginDlg& dialog, int button) { robot.Click(*dialog.GetDlgItem(button)); }

    void TypeInto(CLoginDlg& dialog, int control, std::string_view text)
    {
        // Near the corner, so that in a combo box the click lands in the text and not on the
        // arrow.
        robot.Click(*dialog.GetDlgItem(control), CPoint(10, 10));
        robot.Key('A', CRobot::Control);
        robot.Type(text);
    }

    void TypeTradeAccount(CLoginDlg& dialog, std::string_view password)
    {
        TypeInto(dialog, CLoginDlg::AccountBox, "880012345");
        TypeInto(dialog, CLoginDlg::TradePasswordEdit, password);
        TypeInto(dialog, CLoginDlg::VerifyInput, DigitsToVerify(dialog));
    }

    // Presses the login button and waits until the dialog is gone or takes input again.
    void SignIn(CLoginDlg& dialog)
    {
        // Kept apart because the dialog may have given up its window by the time of the check.
        const HWND window = dialog.m_hWnd;
        Press(dialog, IDOK);
        // Lets the press take effect first. The button is still enabled until then, and the wait
        // would end at once.
        robot.Rest();
        robot.WaitUntil([&] { return !IsWindow(window) || dialog.HasEnded() || dialog.GetDlgItem(IDOK)->IsWindowEnabled(); }, 60000);
    }

    const std::string& Path() const { return m_folder.Path(); }

    CRobot robot;
    CQuoteHost host;
    std::vector<std::string> boxes;
    int answer = IDOK;

private:
    CMorningClock m_clock;
    CTemporaryFolder m_folder;
    std::unique_ptr<CQuoteConnection> m_link;
};
