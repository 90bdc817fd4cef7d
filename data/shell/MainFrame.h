#pragma once

// The main window: menu, tool bar, status bar, the open pages and the commands that belong to no page.

#include "data/controls/HoverTipList.h"
#include "data/shell/HostFrame.h"
#include "data/shell/MainStatusBar.h"
#include "data/shell/MainToolBar.h"

class CMainFrame : public CHostFrame
{
public:
    CMainFrame();
    ~CMainFrame() override;
    static CMainFrame* Current(); // null before and after it exists

    bool CreateMain();
    void ShowMain();
    void RefreshStatusMarquee() override { m_statusBar.RefreshMarquee(); }
    // Whether the frame handles the command, or some kind of page does. With fromAnywhere it has to work whatever page is in
    // front.
    bool HasTarget(int command, bool fromAnywhere = false);
    static bool IsTakenInFront(int command); // by the active page itself

    static std::vector<ACCEL> AllShortcuts(); // its own and those of the rooms

    void FollowSettings(); // the bars show as the user has set them
    bool KeepSettings();   // writes what has changed; false when the disk refuses

    bool startsAgain = false; // the user wants to sign in anew

    bool OnCmdMsg(int id, int code, CCmdUI* ui) override;
    bool PreTranslateMessage(MSG* message) override;
    bool CanClose() override;

protected:
    void UpdateStatus() override;
    void OnClock() override;
    std::unique_ptr<CDockBar> MakeDockBar(unsigned side) override;

    void OnGetMinMaxInfo(MINMAXINFO* limits);
    LRESULT OnLayoutsChanged(WPARAM, LPARAM);
    LRESULT OnCloseModeless(WPARAM dialog, LPARAM);
    LRESULT OnSelectToolBar(WPARAM set, LPARAM);
    void OnBack();
    void OnWizard();
    void OnChooseInstrument();
    void OnBigFont();
    void OnUpdateBigFont(CCmdUI* ui);
    void OnLockCursor();
    void OnUpdateLockCursor(CCmdUI* ui);
    void OnScheme(int id);
    void OnUpdateScheme(CCmdUI* ui);
    void OnHelpLink(int id);
    void OnPlugIn(int id);
    void OnHide();
    void OnSignInAnew();
    void OnExit();
    DECLARE_MESSAGE_MAP()

private:
    void SetUpCommands();
    void MakeMainMenu();
    bool HasOwnTarget(int command) const;
    bool IsKeyOfPage(int key);                          // with Alt
    void RunInPage(std::string_view name, int command); // brings it to the front first
    int AskHowToLeave();
    void RestorePlace();
    bool SavePlace();

    CHoverTipList m_tips;
    CMainToolBar m_toolBar;
    CMainStatusBar m_statusBar;
    std::string m_listedInMenu;
    CRect m_savedPlace;
    int m_savedZoom = -1;
    std::vector<std::unique_ptr<CWnd>> m_pageSamples; // to ask which commands pages take
};
