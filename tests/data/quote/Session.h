/*
 * Sets up the global link state, two connections and their supervisor, and drives them through the
 * messages of test windows. Connect posts a reconnect message and waits until the supervisor
 * reports the link as restored; after that Ask sends a request and waits until its decoder has
 * run. Messages to the frame are handed on to the supervisor, whose callbacks are counted for the
 * tests. Links, protocol and window handles are globals that the constructor fills and the
 * destructor clears, so sessions must follow one another and not overlap.
 */
#pragma once

// Both links under their supervisor, as the main frame runs them, with a window that asks for data.

#include "data/ids/Messages.h"
#include "data/quote/LinkSupervisor.h"
#include "data/quote/UserRights.h"
#include "tests/data/quote/Market.h"
#include "tests/data/quote/TestWindows.h"
#include "tests/MorningClock.h"

// Gives the first bar of a page that has come from the main host a date that no calendar has; false where it is no page of bars.
inline bool SpoilPage(std::uint32_t message, WPARAM channel, int noDate = 20261399)
{
    if (message != WM_QUOTE_REPLY || channel != 0 || g_replies[0].header.typeCode != wire::TypeBars)
        return false;
    // The date lies right behind a two-byte count and is copied bytewise, as it need not be
    // aligned. The default 20261399 would be day 99 of month 13. The page has to be spoiled before
    // its reply is decoded.
    std::memcpy(g_replies[0].body + sizeof(std::int16_t), &noDate, sizeof noDate); // behind the number of bars
    return true;
}

class CTestSession
{
public:
    explicit CTestSession(int mainPort, int secondPort = 0) : m_links { CQuoteConnection(0), CQuoteConnection(1) }
    {
        // An earlier session may have left the throttle, the connection flags and the reconnect
        // states behind, so they are reset before a link is used.
        ResetConnectThrottle();
        g_bHqConnected = g_bDsConnected = 0;
        g_reconnectState[0] = g_reconnectState[1] = ReconnectNone;
        g_hDsConnectDlg = g_hConnectDlg = 0;
        const int ports[] = { mainPort, secondPort };
        for (int channel : { 0, 1 }) {
            m_links[channel].SetHost("127.0.0.1", ports[channel]);
            g_quoteConnections[channel] = &m_links[channel];
        }
        g_quoteProtocol = std::make_unique<CQuoteProtocol>();
        g_quoteProtocol->Init();
        g_hCommWnd = g_hMainWnd =
            windows.Add([this](std::uint32_t message, WPARAM wParam, LPARAM lParam) { return OnFrameMessage(message, wParam, lParam); });
        supervisor.SetReceiver(KindActiveView, windows.Add([this](std::uint32_t message, WPARAM channel, LPARAM) {
            // Only the reply to the latest request runs the decoder; a late one to an earlier
            // request has another number. The decoder is taken out before it is called, so it runs
            // once, and its absence is what Ask waits for.
            if (message == WM_QUOTE_REPLY && g_replies[channel].header.requestId == m_requestId && m_decode)
                std::exchange(m_decode, {})();
            return LRESULT(0);
        }));
        supervisor.frame.frameReply = [this](int, int) { ++framesReplied; };
        supervisor.frame.linkRestored = [this](int channel) { ++restored[channel]; };
        supervisor.frame.goOffline = [this](std::string_view) { ++offline; };
        supervisor.frame.askForLogin = [this](std::string_view why) { loginAsked = why; };
    }
    ~CTestSession()
    {
        // The supervisor learns that the frame is ending before the links close. The pointers are
        // cleared after that, while the connections themselves still exist.
        supervisor.frame.isEnding = true;
        for (auto& link : m_links)
            link.Close();
        g_quoteConnections[0] = g_quoteConnections[1] = nullptr;
        g_quoteProtocol.reset();
        g_hCommWnd = g_hMainWnd = 0;
    }

    bool Connect(int channel = 0)
    {
        // The count is compared with its value before the message, so this works for a first
        // connection and for later ones alike. False means that the link was not restored within
        // the wait.
        const int before = restored[channel];
        windows.Post(g_hCommWnd, WM_QUOTE_RECONNECT, 0, channel);
        return windows.RunUntil([&] { return restored[channel] > before; });
    }

    // One request of the view; the decoder runs inside the handling of its reply. False when none came.
    bool Ask(const std::function<int()>& request, std::function<void()> decode, int milliseconds = 60000)
    {
        m_decode = std::move(decode);
        // Each request gets a fresh number, which the reply brings back. The decoder is stored
        // before sending, so it is in place when the reply is handled.
        m_requestId = MakeRequestId(&m_counter, KindActiveView);
        const auto send = [&] {
            // The object has to live until request() has returned, since it sets the tag for what
            // is sent. The colons are needed because the member of the same name hides the global
            // function.
            const auto asking = ::Ask({ m_requestId, PackReplyTag(0, 1) });
            return request();
        };
        return send() && windows.RunUntil([&] { return !m_decode; }, milliseconds);
    }

    // As the frame's timers would, a little faster.
    bool RunUntil(const std::function<bool()>& isTrue, int milliseconds = 60000)
    {
        const auto end = network::In(milliseconds);
        // Messages are run for up to 50 milliseconds at a time, then both timers fire once. A
        // condition that depends on a retry or a postponed request is met only here, not with the
        // RunUntil of the windows.
        while (!windows.RunUntil(isTrue, 50)) {
            for (const int timer : { CLinkSupervisor::SendTimer, CLinkSupervisor::ReconnectTimer })
                supervisor.OnTimer(timer);
            if (network::Clock::now() > end)
                return false;
        }
        return true;
    }

    CQuoteConnection& Link(int channel) { return m_links[channel]; }

    CTestWindows windows;
    CLinkSupervisor supervisor;
    int restored[2] = {};
    int offline = 0;
    std::string loginAsked; // why
    int framesReplied = 0;  // to requests of the frame itself

private:
    LRESULT OnFrameMessage(std::uint32_t message, WPARAM wParam, LPARAM lParam)
    {
        // The channel comes in wParam for a reply and in lParam for a reconnect. Other messages
        // are ignored with 0.
        switch (message) {
        case WM_QUOTE_CONNECT_DONE: supervisor.OnQuoteConnectDone(static_cast<int>(wParam), static_cast<int>(lParam)); break;
        case WM_QUOTE_RECONNECT: supervisor.OnQuoteReconnect(static_cast<int>(lParam)); break;
        case WM_QUOTE_CONN_CLOSED: supervisor.OnQuoteConnClosed(); break;
        case WM_QUOTE_REPLY: supervisor.OnQuoteReply(static_cast<int>(wParam)); break;
        }
        return 0;
    }

    CMorningClock m_clock;
    CQuoteConnection m_links[2];
    std::uint16_t m_counter = 0;
    std::uint16_t m_requestId = 0;
    std::function<void()> m_decode;
};
