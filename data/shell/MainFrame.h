#pragma once

// The main window: menu, tool bar, status bar, the open pages and the commands that belong to no page.

#include "data/controls/HoverTipList.h"
#include "data/shell/HostFrame.h"
#include "data/shell/StatusMarquee.h"
#include "data/shell/TradeWnd.h"
#include "platform/ui/ControlBar.h"

class CMainFrame : public CHostFrame
{
public:
    CMainFrame();
    ~CMainFrame() override;
    static CMainFrame* Current(); // null before and after it exists

    bool CreateMain();
    void ShowMain();
    void RefreshStatusMarquee() override;

    bool startsAgain = false; // the user wants to sign in anew

    bool OnCmdMsg(int id, int code, CCmdUI* ui) override;
    bool PreTranslateMessage(MSG* message) override;
    bool CanClose() override;

protected:
    void UpdateStatus() override;
    void OnClock() override;

    void OnBack();
    void OnWizard();
    void OnScheme(int id);
    void OnUpdateScheme(CCmdUI* ui);
    void OnTrade() { CTradeWnd::Open(m_trade, this); }
    void OnExit();
    DECLARE_MESSAGE_MAP()

private:
    void CreateBars();
    CMenu MakeMainMenu();
    bool HasTarget(int command);
    int AskHowToLeave();
    void RestorePlace();
    void SavePlace();

    std::unique_ptr<CTradeWnd> m_trade;
    CHoverTipList m_tips;
    CToolBar m_toolBar;
    CImageList m_toolImages;
    CStatusBar m_statusBar;
    CStatusMarquee m_marquee;
    std::vector<std::unique_ptr<CWnd>> m_pageSamples; // to ask which commands pages take
};
