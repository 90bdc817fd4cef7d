#include "data/shell/MainFrame.h"

#include "data/login/LoginDlg.h"
#include "data/pages/PageServices.h"
#include "data/pages/UnitView.h"
#include "data/pages/ViewList.h"
#include "data/quote/QuoteProtocol.h"
#include "data/quote/SessionWatch.h"
#include "data/shell/AutoCloseMsgDlg.h"
#include "data/shell/MainMenu.h"
#include "data/shell/Openers.h"
#include "data/shell/Schemes.h"
#include "data/shell/ShellIcons.h"
#include "data/shell/StartOptions.h"
#include "data/shell/TerminalApp.h"
#include "data/store/CalcBusy.h"
#include "data/store/GlobalState.h"
#include "data/store/LinkState.h"
#include "data/store/LocalStores.h"
#include "data/store/ShellServices.h"
#include "data/store/TradingTime.h"
#include "data/store/UserBlocks.h"
#include "data/store/UserSettings.h"
#include "platform/base/Ini.h"
#include "platform/ui/Theme.h"

#include <utility>

BEGIN_MESSAGE_MAP(CMainFrame, CMDIFrameWnd)
    ON_WM_TIMER()
    ON_WM_DESTROY()
    ON_MESSAGE(WM_QUOTE_CONNECT_DONE, OnConnectDone)
    ON_MESSAGE(WM_QUOTE_RECONNECT, OnReconnect)
    ON_MESSAGE(WM_QUOTE_CONN_CLOSED, OnConnectionClosed)
    ON_MESSAGE(WM_QUOTE_REPLY, OnReply)
    ON_MESSAGE(WM_REFRESH_VIEWS, OnRefreshViews)
    ON_MESSAGE(WM_FETCH_BROWSE_LIST, OnFetchList)
    ON_COMMAND(CommandBack, OnBack)
    ON_COMMAND(CommandConnect, OnConnect)
    ON_COMMAND(CommandDisconnect, OnDisconnect)
    ON_COMMAND(CommandLinkOffline, OnDisconnect)
    ON_COMMAND(CommandWizard, OnWizard)
    ON_COMMAND_RANGE(CommandDarkScheme, CommandLightScheme, OnScheme)
    ON_UPDATE_COMMAND_UI_RANGE(CommandDarkScheme, CommandLightScheme, OnUpdateScheme)
    ON_COMMAND(CommandExit, OnExit)
END_MESSAGE_MAP()

namespace
{

constexpr int LeaveDialog = 171;
constexpr int ClockTimer = 7;
constexpr int clockPeriod = 1000;

constexpr ACCEL shortcuts[] = {
    { 0, VK_F5, 33295 }, { 0, VK_F10, 622 }, { 0, VK_ESCAPE, CommandBack }, { ACCEL::FCONTROL, 'M', 33235 }, { ACCEL::FCONTROL, 'X', 33236 },
};

struct FunctionKey
{
    int key;
    int kind;
    int number;
};
constexpr FunctionKey functionKeys[] = {
    { VK_F1, PageFunction, 502 }, { VK_F2, PageFunction, 503 }, { VK_F3, PageFunction, 102 }, { VK_F4, PageFunction, 108 }, { VK_F6, GridFunction, 16 }, { VK_F9, GridFunction, 611 },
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
    SetUpLinks();
    m_refreshQueue.CreateWorker(this);
    for (const auto& [timer, period] : CLinkSupervisor::Periods)
        SetTimer(timer, period);
    SetTimer(ClockTimer, clockPeriod);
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

bool CMainFrame::HasTarget(int command)
{
    if (const CommandFunction* function = FindCommandFunction(command))
        return CanRunFunction(function->kind, function->number);
    if (FindEntry(MessageEntry::Command, 0, command))
        return true;
    return std::any_of(m_pageSamples.begin(), m_pageSamples.end(), [command](const auto& page) { return page->FindEntry(MessageEntry::Command, 0, command) != nullptr; });
}

void CMainFrame::SetUpLinks()
{
    g_hMainWnd = g_hCommWnd = m_hWnd;
    g_linkSupervisor = &m_links;
    m_links.login = g_quoteLogin;
    m_links.frame.views = [](int) {
        std::vector<HWND> windows; // each knows the numbers of its own requests
        for (int i = 0; i < g_viewList.GetCount(); ++i)
            windows.push_back(g_viewList.GetView(i)->m_hWnd);
        return windows;
    };
    m_links.frame.linkRestored = [this](int) { UpdateStatus(); g_viewList.PostToAll(WM_PAGE_RELOAD); };
    m_links.frame.goOffline = [this](std::string_view reason) {
        UpdateStatus();
        if (!reason.empty())
            ShowMessageBox(m_hWnd, reason, MB_ICONWARNING);
    };
    m_links.frame.showPassingNotice = [this](std::string_view text, int seconds) {
        CAutoCloseMsgDlg notice(this);
        notice.message = text;
        notice.secondsLeft = seconds;
        notice.DoModal();
    };
    m_links.frame.askForLogin = [this] { PostMessage(WM_COMMAND, CommandConnect); };
    g_quoteProtocol->events.statusQuotesChanged = [this] { m_marquee.Invalidate(); };
}

void CMainFrame::ConnectHosts()
{
    PostMessage(WM_QUOTE_RECONNECT, 0, 0);
    if (g_state.hasExtendedMarkets)
        PostMessage(WM_QUOTE_RECONNECT, 0, 1);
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

void CMainFrame::OnTimer(std::uintptr_t timer)
{
    m_links.OnTimer(static_cast<int>(timer));
    if (timer != ClockTimer)
        return;
    UpdateStatus();
    if (WasCalledToFront()) {
        ShowWindow(SW_RESTORE);
        SetForegroundWindow();
    }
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

LRESULT CMainFrame::OnConnectDone(WPARAM result, LPARAM channel)
{
    m_links.OnQuoteConnectDone(static_cast<int>(result), static_cast<int>(channel));
    UpdateStatus();
    return 0;
}

LRESULT CMainFrame::OnReconnect(WPARAM, LPARAM channel)
{
    m_links.OnQuoteReconnect(static_cast<int>(channel));
    return 0;
}

LRESULT CMainFrame::OnConnectionClosed(WPARAM, LPARAM)
{
    m_links.OnQuoteConnClosed();
    UpdateStatus();
    return 0;
}

LRESULT CMainFrame::OnReply(WPARAM channel, LPARAM)
{
    m_links.OnQuoteReply(static_cast<int>(channel));
    return 0;
}

LRESULT CMainFrame::OnRefreshViews(WPARAM wParam, LPARAM lParam)
{
    if (std::exchange(g_state.blockChangeFlags[0], 0))
        g_viewList.PostToAll(WM_REFRESH_VIEWS, wParam, lParam);
    return 0;
}

// Rows of a sorted grid that other pages step through; the grid fetches them.
LRESULT CMainFrame::OnFetchList(WPARAM list, LPARAM lParam)
{
    CView* grid = FindOpenView("Grid");
    return grid ? grid->SendMessage(WM_FETCH_BROWSE_LIST, list, lParam) : 0;
}

void CMainFrame::OnBack() { GoBack(); }

void CMainFrame::OnConnect()
{
    CLoginDlg login(this);
    login.startupMode = 0;
    if (login.DoModal() == IDOK) {
        Reload();
        ConnectHosts(); // the second one
    }
    UpdateStatus();
}

void CMainFrame::OnDisconnect()
{
    for (CQuoteConnection* link : g_quoteConnections) {
        if (link)
            link->Close();
    }
    g_bHqConnected = g_bDsConnected = 0;
    UpdateStatus();
}

void CMainFrame::OnWizard() { RunKeyWizard(this, {}); }

void CMainFrame::OnScheme(int id)
{
    g_settings.colorScheme = id - CommandDarkScheme;
    ApplyColorScheme(g_settings.colorScheme);
    Invalidate();
}

void CMainFrame::OnUpdateScheme(CCmdUI* ui) { ui->SetCheck(g_settings.colorScheme == ui->m_nID - CommandDarkScheme); }

void CMainFrame::OnExit() { PostMessage(WM_CLOSE); }

bool CMainFrame::OnCmdMsg(int id, int code, CCmdUI* ui)
{
    if (CMDIFrameWnd::OnCmdMsg(id, code, ui))
        return true;
    const CommandFunction* function = code == 0 ? FindCommandFunction(id) : nullptr;
    if (!function || !CanRunFunction(function->kind, function->number))
        return false;
    if (ui)
        ui->Enable(true);
    else
        RunFunction(function->kind, function->number);
    return true;
}

bool CMainFrame::PreTranslateMessage(MSG* message)
{
    if (message->message == WM_KEYDOWN && !IsKeyDown(VK_CONTROL) && !IsKeyDown(VK_MENU)) {
        for (const FunctionKey& key : functionKeys) {
            if (static_cast<int>(message->wParam) == key.key && CanRunFunction(key.kind, key.number)) {
                RunFunction(key.kind, key.number);
                return true;
            }
        }
    }
    if (CMDIFrameWnd::PreTranslateMessage(message))
        return true;
    // What no page took, and no field, begins a search.
    bool isOpen = false;
    return message->message == WM_CHAR && g_pageServices.openKeyGuyOnChar(*message, this, isOpen);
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
    if (!WriteUserSettings() || !SaveSchemes())
        ShowMessageBox(m_hWnd, "设置不能存盘!", MB_ICONWARNING);
    return CMDIFrameWnd::CanClose();
}

namespace
{

// Instruments outlive a table by market and code alone.
struct KeptCode
{
    int market = -1;
    std::string code;

    KeptCode() = default;
    explicit KeptCode(int index)
    {
        const CodeRecord* record = index < 0 ? nullptr : index < FirstExtendedIndex ? g_stockTable->GetCodeRecord(index) : g_stockTable->GetDsRecord(index);
        if (record) {
            market = record->market;
            code = record->code;
        }
    }
    int Index() const
    {
        const CodeRecord* record = market < 0 ? nullptr : g_stockTable->FindCodeRecord(code, market);
        return record ? g_stockTable->GetGlobalIndex(record) : -1;
    }
};

struct KeptPage
{
    HWND view;
    KeptCode own;
    std::vector<std::pair<int, KeptCode>> units; // by slot
};

std::vector<KeptPage> ReleaseInstruments()
{
    std::vector<KeptPage> kept;
    for (int i = 0; i < g_viewList.GetCount(); ++i) {
        CView* view = g_viewList.GetView(i);
        auto* instrument = dynamic_cast<InstrumentView*>(view);
        KeptPage page { view->m_hWnd, KeptCode(instrument ? instrument->GetCurrentStock() : -1), {} };
        if (auto* units = dynamic_cast<CUnitView*>(view)) {
            units->ForEachUnit([&page](int slot, CUnit& unit) {
                page.units.emplace_back(slot, KeptCode(unit.StockIndex));
                unit.ProcessMsg(WM_UNIT_SETCODE, static_cast<WPARAM>(-1), 0);
            });
        }
        kept.push_back(std::move(page));
    }
    return kept;
}

void ShowInstrumentsAgain(const std::vector<KeptPage>& kept)
{
    for (const KeptPage& page : kept) {
        CWnd* view = CWnd::FromHandle(page.view);
        if (!view)
            continue;
        if (auto* units = dynamic_cast<CUnitView*>(view)) {
            for (const auto& [slot, code] : page.units) {
                if (CUnit* unit = units->GetUnit(slot))
                    unit->ProcessMsg(WM_UNIT_SETCODE, static_cast<WPARAM>(code.Index()), 0);
            }
        }
        auto* instrument = dynamic_cast<InstrumentView*>(view);
        if (const int index = page.own.Index(); instrument && index >= 0)
            instrument->ShowInstrument(index);
        view->SendMessage(WM_PAGE_RELOAD);
    }
}

} // namespace

// The old table goes, and with it every record that pages and dialogs know. They stop painting, keep market and code, and
// find their instruments anew.
void CMainFrame::Reload()
{
    SetRedraw(false);
    const std::vector<KeptPage> kept = ReleaseInstruments();
    m_tips.HideTip();
    CreateLocalStores();
    g_stockTable.reset(); // writes the quotes back
    g_stockTable = std::make_unique<CStockTable>();
    if (!g_stockTable->LoadCodeTables(g_state.isOffline)) {
        ShowMessageBox(m_hWnd, "数据初始化错误，程序退出!", MB_ICONERROR);
        asksBeforeLeaving = false;
        PostMessage(WM_CLOSE);
        return;
    }
    LoadConfigTablesAndDs();
    LoadUserBlocks();
    ShowInstrumentsAgain(kept);
    SetRedraw(true);
    Invalidate();
}

void CMainFrame::OnDestroy()
{
    g_state.isFrameRunning = false;
    m_links.frame.isEnding = true;
    g_hMainWnd = g_hCommWnd = 0;
    CMDIFrameWnd::Default();
}
