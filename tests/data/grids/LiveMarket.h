#pragma once

// A main window with both quote links to a host on this machine, for pages that are shown as in the program.

#include "data/controls/GdiKit.h"
#include "data/grids/GridView.h"
#include "data/ids/Messages.h"
#include "data/pages/PageServices.h"
#include "data/quote/LinkSupervisor.h"
#include "data/quote/UserRights.h"
#include "data/store/settings/UserSettings.h"
#include "platform/ui/Robot.h"
#include "tests/data/quote/Market.h"

class CTestFrame : public CWnd
{
public:
    CTestFrame(CSize size = { 1280, 800 })
    {
        CreateEx(0, "Frame", "", WS_POPUP | WS_VISIBLE, { 0, 0, size.cx, size.cy }, nullptr, 0);
        g_hCommWnd = g_hMainWnd = m_hWnd;
        g_linkSupervisor = &supervisor;
        supervisor.frame.views = [](int, bool) {
            std::vector<HWND> windows;
            for (int i = 0; i < g_viewList.GetCount(); ++i)
                windows.push_back(g_viewList.GetView(i)->m_hWnd);
            return windows;
        };
    }
    ~CTestFrame() override
    {
        g_hCommWnd = g_hMainWnd = 0;
        g_linkSupervisor = nullptr;
    }

    LRESULT WindowProc(std::uint32_t message, WPARAM wParam, LPARAM lParam) override
    {
        switch (message) {
        case WM_QUOTE_CONNECT_DONE: supervisor.OnQuoteConnectDone(static_cast<int>(wParam), static_cast<int>(lParam)); return 0;
        case WM_QUOTE_RECONNECT: supervisor.OnQuoteReconnect(static_cast<int>(lParam)); return 0;
        case WM_QUOTE_CONN_CLOSED: supervisor.OnQuoteConnClosed(); return 0;
        case WM_QUOTE_REPLY: supervisor.OnQuoteReply(static_cast<int>(wParam)); return 0;
        default: return CWnd::WindowProc(message, wParam, lParam);
        }
    }

    CLinkSupervisor supervisor;
};

// The links stand as long as this does; without a call of Connect the program is offline.
class CLiveMarket : public CTestMarket
{
public:
    explicit CLiveMarket(CSize size = { 1280, 800 }) : frame(size), m_links { CQuoteConnection(0), CQuoteConnection(1) }
    {
        g_settings = {}; // the last grid leaves its category there
        ResetConnectThrottle();
        g_bHqConnected = g_bDsConnected = 0;
        g_reconnectState[0] = g_reconnectState[1] = ReconnectNone;
        const int ports[] = { host.MainPort(), host.SecondPort() };
        for (int channel : { 0, 1 }) {
            m_links[channel].SetHost("127.0.0.1", ports[channel]);
            g_quoteConnections[channel] = &m_links[channel];
        }
        g_quoteProtocol = std::make_unique<CQuoteProtocol>();
        g_quoteProtocol->Init();
    }
    ~CLiveMarket()
    {
        frame.supervisor.frame.isEnding = true;
        for (auto& link : m_links)
            link.Close();
        g_quoteConnections[0] = g_quoteConnections[1] = nullptr;
        g_quoteProtocol.reset();
        g_bHqConnected = g_bDsConnected = 0;
    }

    bool Connect(int channel = 0)
    {
        frame.PostMessage(WM_QUOTE_RECONNECT, 0, channel);
        const auto& isConnected = channel ? g_bDsConnected : g_bHqConnected;
        return robot.WaitUntil([&] { return isConnected != 0; }, 20000);
    }

    CTestFrame frame;
    CRobot robot;

private:
    CQuoteConnection m_links[2];
};

class CTestGrid : public CGridView
{
public:
    explicit CTestGrid(CLiveMarket& market)
    {
        CreateInFrame(&market.frame, nullptr, 1);
        MoveWindow(market.frame.GetClientRect());
        OnInitialUpdate();
        market.robot.Rest();
    }
    CHqGrid& Grid() { return GetUnit().GetGrid(); }
    // The last question to the main host, and with it all before.
    bool IsAnswered() const { return m_isAnswered; }

protected:
    LRESULT WindowProc(std::uint32_t message, WPARAM wParam, LPARAM lParam) override
    {
        const LRESULT result = CGridView::WindowProc(message, wParam, lParam);
        if (message == WM_SET_REQUEST_VIEW && wParam == 0) {
            m_asked = result;
            m_isAnswered = false;
        } else if (message == WM_QUOTE_REPLY && wParam == 0) {
            m_isAnswered |= g_replies[0].header.requestId == m_asked;
        }
        return result;
    }

private:
    LRESULT m_asked = 0;
    bool m_isAnswered = false;
};
