#include "data/shell/MainFrame.h"

#include "data/pages/ChartStates.h"
#include "data/pages/ViewList.h"
#include "data/shell/MainMenu.h"
#include "data/shell/Schemes.h"
#include "data/shell/ShellIcons.h"
#include "data/shell/StartOptions.h"
#include "data/shell/TerminalApp.h"
#include "data/store/CalcBusy.h"
#include "data/store/GlobalState.h"
#include "data/store/LinkState.h"
#include "data/store/ShellServices.h"
#include "data/store/TradingTime.h"
#include "data/store/UserSettings.h"
#include "platform/base/Ini.h"
#include "platform/ui/Theme.h"

#include <utility>

namespace
{

constexpr int LeaveDialog = 171;

constexpr ACCEL shortcuts[] = {
    { 0, VK_F5, 33295 }, { 0, VK_F10, 622 }, { 0, VK_ESCAPE, CommandBack }, { ACCEL::FCONTROL, 'M', 33235 }, { ACCEL::FCONTROL, 'X', 33236 },
};

struct ToolButton
{
    int command; // 0: a gap
    int icon;
    const char* tip;
};
constexpr ToolButton toolButtons[] = {
    { CommandBack, BackIcon, "后退 (Esc)" },
    { 0, 0, nullptr },
    { 33039, GridIcon, "行情报价" },
    { 33040, IntradayIcon, "分时走势图" },
    { 33041, KlineIcon, "分析图" },
    { 622, TextIcon, "基本资料 (F10)" },
    { CommandFavorites, FavoritesIcon, "自选股 (F6)" },
    { 0, 0, nullptr },
    { CommandWizard, WizardIcon, "键盘精灵" },
    { CommandConnect, ConnectIcon, "连接行情主站" },
};

enum StatusPane { MarqueePane, HostPane, ClockPane };

CMainFrame* g_frame = nullptr;

} // namespace

CMainFrame* CMainFrame::Current() { return g_frame; }

CMainFrame::CMainFrame() : m_tips(this) { g_frame = this; }

CMainFrame::~CMainFrame()
{
    g_hoverTips = nullptr;
    g_frame = nullptr;
}

bool CMainFrame::CreateMain()
{
    constexpr CRect firstPlace(60, 60, 1500, 960);
    if (!Create(g_state.productName, firstPlace))
        return false;
    SetFrameTitle(g_state.productName);
    m_tips.Create();
    g_hoverTips = &m_tips;
    for (const char* name : { "Grid", "Com", "Com2" }) {
        if (const PageKind* kind = FindPageKind(name)) {
            if (auto sample = MakeWindowOfClass(kind->viewClass))
                m_pageSamples.push_back(std::move(sample));
        }
    }
    SetMenu(MakeMainMenu());
    CreateBars();
    SetShortcuts(shortcuts);
    StartLife();
    RestorePlace();
    return true;
}

void CMainFrame::CreateBars()
{
    m_toolImages.Create(16, 16);
    m_toolBar.Create(this);
    bool wantsGap = false;
    for (const ToolButton& button : toolButtons) {
        wantsGap = wantsGap || button.command == 0;
        if (button.command == 0 || !HasTarget(button.command))
            continue;
        if (std::exchange(wantsGap, false))
            m_toolBar.GetToolBarCtrl().AddButton({ .style = TBSTYLE_SEP });
        m_toolBar.GetToolBarCtrl().AddButton({ .command = button.command, .image = m_toolImages.AddIcon(button.icon), .tip = button.tip });
    }
    m_toolBar.GetToolBarCtrl().SetImageList(&m_toolImages);

    m_statusBar.Create(this);
    m_statusBar.SetPanes({ { .width = 0 }, { .width = 190 }, { .width = 76 } });
    m_marquee.Create(&m_statusBar);
    m_statusBar.EnableWindow(true);
    if (!g_settings.statusBar)
        ShowControlBar(&m_statusBar, false);
    UpdateStatus();
}

CMenu CMainFrame::MakeMainMenu()
{
    return BuildMainMenu([this](int command) { return HasTarget(command); });
}

void CMainFrame::ShowMain()
{
    ShowWindow(ini::GetInt(g_strUserPath + "user.ini", "MainWnd", "max", 0) ? SW_SHOWMAXIMIZED : SW_SHOWNORMAL);
    RecalcLayout();
    if (CView* view = g_viewList.ActiveView())
        view->SetFocus();
}

void CMainFrame::RestorePlace()
{
    const std::string file = g_strUserPath + "user.ini";
    const int left = ini::GetInt(file, "MainWnd", "left", 0);
    const int top = ini::GetInt(file, "MainWnd", "top", 0);
    const CRect kept(left, top, left + ini::GetInt(file, "MainWnd", "width", 0), top + ini::GetInt(file, "MainWnd", "height", 0));
    const CRect work = GetWorkArea(this);
    constexpr int least = 400;
    const bool isInside = kept.left >= work.left && kept.top >= work.top && kept.right <= work.right && kept.bottom <= work.bottom;
    MoveWindow(isInside && kept.Width() >= least && kept.Height() >= least ? kept : work);
}

void CMainFrame::SavePlace()
{
    ini::CBatch batch(g_strUserPath + "user.ini");
    const std::string file = g_strUserPath + "user.ini";
    ini::SetInt(file, "MainWnd", "max", IsZoomed());
    if (IsZoomed() || IsIconic())
        return;
    CRect place;
    GetWindowRect(&place);
    ini::SetInt(file, "MainWnd", "left", place.left);
    ini::SetInt(file, "MainWnd", "top", place.top);
    ini::SetInt(file, "MainWnd", "width", place.Width());
    ini::SetInt(file, "MainWnd", "height", place.Height());
}

void CMainFrame::UpdateStatus()
{
    const bool isConnected = g_bHqConnected != 0;
    m_statusBar.SetPaneText(HostPane, isConnected ? (g_HostOptions.hostName.empty() ? "行情已连接" : g_HostOptions.hostName) : g_state.isOffline ? "脱机" : "行情未连接");
    m_statusBar.SetPaneColor(HostPane, isConnected ? std::nullopt : std::optional<COLORREF>(GetTheme().dimText));
    m_statusBar.SetPaneText(ClockPane, SecondsToHHMMSS(GetSecondsOfDay()));
    const CRect pane = m_statusBar.GetPaneRect(MarqueePane);
    if (m_marquee.m_hWnd && m_marquee.GetClientRect().Size() != pane.Size())
        m_marquee.MoveWindow(pane);
}

// The user may leave, sign in anew or stay. A tour, and a program that is told to end, ask nobody.
int CMainFrame::AskHowToLeave()
{
    CDialog question(LeaveDialog, this);
    return question.DoModal();
}

bool CMainFrame::CanClose()
{
    if (g_bCalcBusy)
        return false; // the calculation's own window ends it
    const int answer = asksBeforeLeaving ? AskHowToLeave() : IDOK;
    if (answer == IDCANCEL || answer < 0)
        return false;
    startsAgain = answer == IDRETRY;
    SavePlace();
    const bool areChartsKept = WriteChartStates();
    if (!WriteUserSettings() || !SaveSchemes() || !areChartsKept)
        ShowMessageBox(m_hWnd, "设置不能存盘!", MB_ICONWARNING);
    return CHostFrame::CanClose();
}

void CMainFrame::RefreshStatusMarquee() { m_marquee.Invalidate(); }

void CMainFrame::OnClock()
{
    UpdateStatus();
    if (WasCalledToFront()) {
        ShowWindow(SW_RESTORE);
        SetForegroundWindow();
    }
}
