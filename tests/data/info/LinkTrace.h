/*
 * Fixture for link tests, in which windows, page services, shell calls and the trade status are
 * replaced by hooks that append events to one static string. A test opens a link, then compares
 * what Take returns, which also empties the string for the next step. The hooks live in globals
 * that outlast a test, so the constructor fills them and the destructor clears them, along with
 * the module functions that single tests set.
 */
#pragma once

// A main frame and pages that do nothing but write down what links ask of them.

#include "data/bridge/ModuleEntries.h"
#include "data/ids/Messages.h"
#include "data/info/links/LinkTargets.h"
#include "data/pages/ViewList.h"
#include "data/quote/AccountCaches.h"
#include "data/quote/LinkWindows.h"
#include "data/quote/OemOptions.h"
#include "data/quote/QuoteProtocol.h"
#include "data/store/ShellServices.h"
#include "platform/base/Ini.h"
#include "platform/base/Text.h"
#include "platform/ui/Robot.h"
#include "tests/MadeMarket.h"

#include <gtest/gtest.h>
#include <utility>

struct LinkTrace : testing::Test
{
    struct Listener : CView, InstrumentView
    {
        LRESULT WindowProc(std::uint32_t message, WPARAM wParam, LPARAM lParam) override
        {
            // Only messages in this range and WM_COMMAND are noted, so the ordinary traffic of a
            // window stays out of the trace.
            constexpr std::uint32_t firstOwn = 2100, lastOwn = 6500;
            if (message == WM_COMMAND)
                Note(text::Format("command %d", static_cast<int>(wParam)));
            else if (message >= firstOwn && message <= lastOwn)
                Note(text::Format("%s %u(%d,%d)", name, message, static_cast<int>(wParam), static_cast<int>(lParam)));
            return 0;
        }
        int GetCurrentStock() override { return index; }

        const char* name = "";
        // -1 stands for no instrument; a test sets an index where a link needs a current one.
        int index = -1;
    };

    LinkTrace()
    {
        frame.name = "frame";
        page.name = "page";
        for (Listener* window : { &frame, &page })
            window->Create("Listener", "", WS_POPUP, {}, nullptr, 0);
        g_hMainWnd = frame.m_hWnd;
        g_viewList.AddView("", &page);
        g_quoteProtocol = std::make_unique<CQuoteProtocol>();
        g_quoteProtocol->advancedUser = { .name = "member", .password = "secret" };
        // Whatever name is asked for, the same page comes back, so messages sent to the opened
        // view always reach this listener.
        g_pageServices.activateViewByName = [this](std::string_view name) { return Note("view " + std::string(name)), &page; };
        g_pageServices.closeViewByName = [](std::string_view name) { Note("close " + std::string(name)); };
        g_pageServices.executeFunction = [](int kind, int number) { Note(text::Format("function %d,%d", kind, number)); };
        g_pageServices.openCodeInCurrentComView = [](const CodeRecord* code) { Note("chart " + std::string(code->code)); };
        g_shell.open = [](std::string_view address) { Note("desktop " + std::string(address)); };
        // Links that the program raises itself go back into OpenLink with the frame as host, and
        // their effects join the same trace.
        g_shell.openLink = [this](std::string_view link, int mode, Origin origin) { OpenLink(&frame, std::string(link), mode, origin); };
        g_shell.messageBox = [this](HWND, std::string_view said, std::uint32_t, std::string_view) {
            // The member is read at the time of the question, so a test can switch to IDCANCEL
            // halfway.
            return Note("says " + std::string(said)), answer;
        };
        tradeStatus = 0;
        // Module functions are plain pointers and their lambdas can't capture, which is why trace
        // and tradeStatus are static.
        TC_GetJyStatus = [](char*, int*, int) { return tradeStatus; };
        // Drops what the set-up itself has caused.
        Take();
    }
    ~LinkTrace() override
    {
        // The list holds a pointer to a member, so the page must leave it before the members are
        // destroyed.
        g_viewList.RemoveView(&page);
        g_hMainWnd = 0;
        g_quoteProtocol.reset();
        // Some of these hooks captured this object and must not outlive it.
        g_pageServices = {};
        g_shell = {};
        g_oemOptions = {};
        g_loginRecord = {};
        TC_GetJyStatus = nullptr;
        TC_DoPellamGN = nullptr;
        TC_GetDlg = nullptr;
        TC_CallExtrenURL = nullptr;
        T_Encrypt = nullptr;
        T_Encode = nullptr;
        getEncryptParameter = nullptr;
        UQJ_Login = nullptr;
        UQJ_SetLoginType = nullptr;
        UQJ_GetTgcToken = nullptr;
        QS_Trigger = nullptr;
        QZV_TransferURL = nullptr;
    }

    static void Note(const std::string& event) { trace += (trace.empty() ? "" : "; ") + event; }
    std::string Take()
    {
        robot.Rest();
        return std::exchange(trace, {});
    }
    static void Configure(const char* section, const char* key, std::string_view value)
    {
        // Despite its ending, this file is read and written as ini text.
        ini::SetText(g_strHomePath + "Revazez.dll", section, key, value);
    }

    static inline std::string trace;
    static inline int tradeStatus = 0;
    CMadeMarket market;
    Listener frame, page;
    CRobot robot;
    int answer = IDOK;
};
