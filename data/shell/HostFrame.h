#pragma once

// The half of the main frame that lives with the hosts: timers, replies, lost links, a new login, and the messages that
// other rooms send to the frame.

#include "data/quote/LinkSupervisor.h"
#include "data/quote/RefreshQueue.h"
#include "platform/ui/Frame.h"

class CHostFrame : public CMDIFrameWnd
{
public:
    void ConnectHosts();
    void Reload(); // tables and pages, after a new login

    bool asksBeforeLeaving = true;

protected:
    void StartLife(); // once the window and its bars exist
    virtual void UpdateStatus() = 0;         // the links or the clock have changed
    virtual void RefreshStatusMarquee() = 0; // the quotes of the status instruments have changed
    virtual void OnClock() = 0;              // every second

    void OnTimer(std::uintptr_t timer);
    void OnDestroy();
    LRESULT OnConnectDone(WPARAM result, LPARAM channel);
    LRESULT OnReconnect(WPARAM, LPARAM channel);
    LRESULT OnConnectionClosed(WPARAM, LPARAM);
    LRESULT OnReply(WPARAM channel, LPARAM);
    LRESULT OnFetchList(WPARAM list, LPARAM lParam);
    LRESULT OnRefreshViews(WPARAM wParam, LPARAM lParam);
    LRESULT OnMineTitles(WPARAM wParam, LPARAM lParam);
    LRESULT OnNewsTitles(WPARAM wParam, LPARAM lParam);
    void OnConnect();
    void OnDisconnect();
    DECLARE_MESSAGE_MAP()

private:
    void SetUpLinks();

    CLinkSupervisor m_links;
    CQuoteRefreshQueue m_refreshQueue;
};
