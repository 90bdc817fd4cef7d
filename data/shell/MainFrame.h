#pragma once

// The main window: menu, tool bar, status bar, the open pages; it keeps the quote links alive and passes their replies on.

#include "data/controls/HoverTipList.h"
#include "data/quote/LinkSupervisor.h"
#include "data/quote/RefreshQueue.h"
#include "data/shell/StatusMarquee.h"
#include "platform/ui/ControlBar.h"
#include "platform/ui/Frame.h"

class CMainFrame : public CMDIFrameWnd
{
public:
    CMainFrame();
    ~CMainFrame() override;
    static CMainFrame* Current(); // null before and after it exists

    bool CreateMain();
    void ShowMain();
    void ConnectHosts();
    void Reload(); // tables and pages, after a new login

    bool asksBeforeLeaving = true;
    bool startsAgain = false; // the user wants to sign in anew

    bool OnCmdMsg(int id, int code, CCmdUI* ui) override;
    bool PreTranslateMessage(MSG* message) override;
    bool CanClose() override;

protected:
    void OnTimer(std::uintptr_t timer);
    void OnDestroy();
    LRESULT OnConnectDone(WPARAM result, LPARAM channel);
    LRESULT OnReconnect(WPARAM, LPARAM channel);
    LRESULT OnConnectionClosed(WPARAM, LPARAM);
    LRESULT OnReply(WPARAM channel, LPARAM);
    LRESULT OnFetchList(WPARAM list, LPARAM lParam);
    LRESULT OnRefreshViews(WPARAM wParam, LPARAM lParam);
    void OnBack();
    void OnConnect();
    void OnDisconnect();
    void OnWizard();
    void OnScheme(int id);
    void OnUpdateScheme(CCmdUI* ui);
    void OnExit();
    DECLARE_MESSAGE_MAP()

private:
    void SetUpLinks();
    void CreateBars();
    CMenu MakeMainMenu();
    bool HasTarget(int command);
    void UpdateStatus();
    int AskHowToLeave();
    void RestorePlace();
    void SavePlace();

    CLinkSupervisor m_links;
    CQuoteRefreshQueue m_refreshQueue;
    CHoverTipList m_tips;
    CToolBar m_toolBar;
    CImageList m_toolImages;
    CStatusBar m_statusBar;
    CStatusMarquee m_marquee;
    std::vector<std::unique_ptr<CWnd>> m_pageSamples; // to ask which commands pages take
};
