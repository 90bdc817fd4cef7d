#include "data/shell/HostFrame.h"

#include "data/bridge/ArbitrageSet.h"
#include "data/bridge/ModuleServices.h"
#include "data/charts/lines/TextToolDlg.h"
#include "data/controls/TaskbarNotifier.h"
#include "data/formula/alarms/WarnEngine.h"
#include "data/frame/FrameEvents.h"
#include "data/frame/ModelessDialogs.h"
#include "data/grids/GridMessages.h"
#include "data/grids/GridTabs.h"
#include "data/ids/FrameCommands.h"
#include "data/ids/Messages.h"
#include "data/ids/PageReload.h"
#include "data/info/notices/UrgentNotices.h"
#include "data/login/AdvancedAccount.h"
#include "data/login/ExtHostConnectDlg.h"
#include "data/login/LoginDlg.h"
#include "data/pages/ChartStates.h"
#include "data/pages/UnitView.h"
#include "data/pages/PageServices.h"
#include "data/pages/ViewList.h"
#include "data/quote/HostLists.h"
#include "data/quote/MainConfig.h"
#include "data/quote/SessionWatch.h"
#include "data/quote/UserRights.h"
#include "data/shell/AutoCloseMsgDlg.h"
#include "data/shell/KeptInstruments.h"
#include "data/shell/KeyGuy.h"
#include "data/shell/MainMenu.h"
#include "data/shell/RefreshQuotesDlg.h"
#include "data/store/history/IntradayCache.h"
#include "data/store/CalcBusy.h"
#include "data/store/LifeStep.h"
#include "data/store/RefreshChecks.h"
#include "data/store/settings/MainSettings.h"
#include "data/store/table/DsMarkets.h"
#include "data/store/table/HostClock.h"
#include "data/store/settings/GlobalState.h"
#include "data/store/LinkState.h"
#include "data/store/LocalStores.h"
#include "data/store/ShellServices.h"
#include "data/store/StoreFiles.h"
#include "data/store/blocks/UserBlocks.h"
#include "platform/ui/KeyGuard.h"
#include "platform/ui/ModalDialogs.h"
#include "platform/ui/Session.h"

#include <algorithm>
#include <utility>

BEGIN_MESSAGE_MAP(CHostFrame, CModuleFrame)
    ON_WM_TIMER()
    ON_WM_DESTROY()
    ON_MESSAGE(WM_QUOTE_CONNECT_DONE, OnConnectDone)
    ON_MESSAGE(WM_QUOTE_RECONNECT, OnReconnect)
    ON_MESSAGE(WM_ARM_RECONNECT_TIMER, OnArmReconnectTimer)
    ON_MESSAGE(WM_QUOTE_CONN_CLOSED, OnConnectionClosed)
    ON_MESSAGE(WM_QUOTE_REPLY, OnReply)
    ON_COMMAND(CommandConnect, OnConnect)
    ON_COMMAND(CommandReconnect, OnConnect)
    ON_COMMAND(CommandConnectExtended, OnConnectExtended)
    ON_UPDATE_COMMAND_UI(CommandConnectExtended, OnUpdateConnectExtended)
    ON_COMMAND(CommandDisconnect, OnDisconnect)
    ON_UPDATE_COMMAND_UI(CommandDisconnect, OnUpdateDisconnect)
    ON_COMMAND(CommandLinkOffline, OnLinkOffline)

    ON_MESSAGE(WM_FETCH_BROWSE_LIST, OnFetchList)
    ON_MESSAGE(WM_FORWARD_TO_GRID, OnForwardToGrid)
    ON_MESSAGE(WM_REFRESH_VIEWS, OnRefreshViews)
    ON_MESSAGE(WM_STATUS_QUOTES, OnStatusQuotes)
    ON_MESSAGE(WM_PUSH_DONE, OnPushDone)
    ON_MESSAGE(WM_PANEL_TO_COMVIEW, OnRequestPageQuotes)
    ON_MESSAGE(WM_REFRESH_STATISTICS, OnRefreshStatistics)
    ON_COMMAND(CommandRefreshQuotes, OnRefreshQuotes)
    ON_MESSAGE(WM_SHOW_URGENT_NOTICE, OnShowUrgentNotice)
    ON_MESSAGE(WM_CHECK_UPGRADE, OnCheckUpgrade)
    ON_MESSAGE(WM_SHELL_FUNCTION, OnShellFunction)
    ON_REGISTERED_MESSAGE(g_registeredMessages[SendMineMessage], OnMinesChanged)
    ON_REGISTERED_MESSAGE(g_registeredMessages[ReReadNoticeMessage], OnNoticesChanged)
    ON_REGISTERED_MESSAGE(g_registeredMessages[NewsTitleReady], OnTitlesReady)
END_MESSAGE_MAP()

namespace
{

constexpr struct
{
    int timer;
    unsigned period;
} frameTimers[] = { { CHostFrame::DayTimer, 60000 }, { CHostFrame::ClockTimer, 1000 } };
constexpr unsigned preOpenPeriod = 302000;

constexpr std::uint64_t signInPause = 600000;
constexpr int tablesReady = 560;   // minute of the day: the hosts have the instruments of the new one
constexpr int futuresFollow = 530; // soon those go on that rested since the night, unless it is a holiday

// Each view knows the numbers of its own requests. A page of units hands a push on to all such pages itself.
std::vector<HWND> FindReceivers(int kind, bool isPush)
{
    std::vector<HWND> windows;
    bool isPushTaken = false;
    for (CView* view : g_viewList.GetViews<CView>()) {
        const auto* page = dynamic_cast<CUnitView*>(view);
        if (page && kind != KindFrame && kind != page->WindowKind)
            continue;
        if (!page || !isPush || !std::exchange(isPushTaken, true))
            windows.push_back(view->m_hWnd);
    }
    return windows;
}

// The extended markets have come: tabs and lists may be others, and no quote of theirs is known yet.
int ReloadViews()
{
    LoadGridTabs();
    const std::vector<InstrumentView*> pages = g_viewList.GetViews<InstrumentView>();
    for (InstrumentView* page : pages)
        page->OnMarketsChanged();
    return static_cast<int>(pages.size());
}

bool DoesStatusBarNeedExtHost()
{
    return std::ranges::any_of(g_state.statusCodes, [](const auto& status) { return !status.code.empty() && status.market > Shanghai; });
}

// Whether the second host is called right after the login, or only when a page needs it. Pages can only need what its tables
// list, so without any tables it is called at once.
bool WantsExtHostAtOnce()
{
    const bool isItsEdition = g_state.isHongKongEdition || g_state.isFuturesEdition || g_state.hasRiskLevels;
    const auto needsIt = [](InstrumentView* page) { return page->GetCurrentStock() >= FirstExtendedIndex; };
    return g_mainConfig.usesExtendedMarkets || isItsEdition || std::ranges::any_of(g_viewList.GetViews<InstrumentView>(), needsIt)
        || DoesStatusBarNeedExtHost() || g_stockTable->GetCount(ExtendedCount) == 0;
}

// The host sends each change of a quote only once. What the status bar has fetched is therefore passed on to the pages.
void PushStatusQuotes()
{
    for (const auto& status : g_state.statusCodes) {
        if (const int index = g_stockTable->GetCodeIndex(status.code, status.market); index >= 0)
            PostToUnitViews(WM_HQ_PUSH, static_cast<WPARAM>(index));
    }
}

bool IsExtHostInUse() { return g_bDsConnected || g_reconnectState[1] != ReconnectNone; }

// For newer tables, or for alarms, the status bar and open spreads, whose instruments no page may have shown yet.
bool NeedsExtHostLogin()
{
    if (g_bDsConnected || IsExtHostInUse())
        return g_bDsConnected && g_dsState.isCodeTableOutdated;
    return g_warnEngine.WatchesExtendedMarkets() || DoesStatusBarNeedExtHost() || !QueryArbitrageBatches(-1).empty();
}

} // namespace

// ---- The start

void CHostFrame::StartLife()
{
    for (int i = 0; i < RegisteredMessageCount; ++i)
        g_registeredMessages[i] = RegisterWindowMessage(RegisteredMessageNames[i]);
    SetUpLinks();
    m_refreshQueue.CreateWorker(this);
    g_moduleServices.refreshQueue = &m_refreshQueue;
    for (const auto& [timer, period] : CLinkSupervisor::Periods)
        SetTimer(timer, period);
    for (const auto& [timer, period] : frameTimers)
        SetTimer(timer, period);
    for (const FrameTimer* timer : FrameTimer::All())
        SetTimer(timer->id, timer->period);
    NoteDayChecked();
}

void CHostFrame::SetUpLinks()
{
    g_hMainWnd = g_hCommWnd = m_hWnd;
    g_linkSupervisor = &m_links;
    m_links.login = g_quoteLogin;
    LinkFrame& frame = m_links.frame;
    frame.lastAttempt = g_mainConfig.signsInAfterErrors ? 5 : 4;
    frame.views = FindReceivers;
    frame.linkRestored = [this](int channel) { OnLinkRestored(channel); };
    frame.goOffline = [this](std::string_view reason) {
        UpdateStatus();
        constexpr int untilSeen = 7 * 24 * 3600; // or until the host is back: a box that nobody closes would hold up the new day
        ShowTaskbarNotice(reason, untilSeen);
    };
    frame.showPassingNotice = [this](std::string_view text, int seconds) {
        CAutoCloseMsgDlg notice(this);
        notice.message = text;
        notice.secondsLeft = seconds;
        notice.DoModal();
    };
    frame.askForLogin = [this](std::string_view why) {
        m_refusal = why;
        PostMessage(WM_COMMAND, CommandConnect);
    };
    frame.startPreOpenTimer = [this] { PostMessage(WM_ARM_RECONNECT_TIMER); };
    frame.showUrgentNotice = [this](int kind) { PostMessage(WM_SHOW_URGENT_NOTICE, static_cast<WPARAM>(kind)); };
    frame.frameReply = [](int channel, int tag) {
        if (const FrameReply* reply = FrameReply::Find(channel, tag))
            reply->run();
    };
    frame.runDsConnectDialog = [this](int mode) { return RunExtHostDialog(mode); };
    frame.notifyViews = ReloadViews;
    g_quoteProtocol->events.statusQuotesChanged = [this] {
        RefreshStatusMarquee();
        PushStatusQuotes();
        if (!HasHostBegunAnew())
            return;
        m_links.RenewSession();
        m_checkedDay = 0; // its tables may follow its quotes only a little later
    };
    g_shell.isQuoteLinkLive = [this] {
        const bool isLive = IsQuoteLinkLive() != 0;
        if (!isLive)
            m_isQuoteLinkLive = -1; // the session may be back before the frame has seen it gone
        return isLive;
    };
    g_shell.connectExtendedHost = [this] {
        int shown = 1;
        ConnectExtMarketHost(1, &shown);
        m_links.ExtHostAsked |= shown == 0; // the page that opens next does not ask again
        return g_bDsConnected != 0;
    };
}

void CHostFrame::GoOnline()
{
    if (!g_bHqConnected) // signed in to trade alone
        return;
    m_links.ResetAttempts();
    CloseTaskbarNotice(); // of the lost link
    m_links.RequestStatusQuotes();
    if (IsExtHostInUse() || WantsExtHostAtOnce())
        ConnectExtHostQuietly();
    StartSessionWatch();
    StartUrgentNotice();
    // What the login brought, and what editors wrote.
    PostMessage(WM_SHOW_URGENT_NOTICE, ServiceNotice, RoutineNotice);
    PostMessage(WM_SHOW_URGENT_NOTICE, UserNotice, RoutineNotice);
    PostMessage(WM_CHECK_UPGRADE);
}

void CHostFrame::StartSessionWatch()
{
    if (!m_hWnd || !g_userSync)
        return;
    const AdvancedUser& user = g_quoteProtocol->advancedUser;
    g_sessionWatch.Start(m_hWnd, *g_userSync,
        { .name = user.name,
            .password = user.password,
            .isFirstVerification = g_isAccountFromTrade,
            .clientName = GetAdvancedClientName(),
            .shanghaiPush = g_UserRights.shanghaiPush,
            .shenzhenPush = g_UserRights.shenzhenPush,
            .wantsNotices = !g_mainConfig.noUrgentNotices });
}

void CHostFrame::StartUrgentNotice()
{
    if (!m_hWnd || std::exchange(m_hasAskedForNotice, true))
        return;
    CUrgentNoticeThread::Task task;
    for (const bool next : { false, true }) {
        int index = 0;
        CUrgentNoticeThread::Task::Host host;
        if (GetNoticeHqHost(&host.address, &host.port, &index, next))
            task.hosts.push_back(std::move(host));
    }
    task.wantsNotice = !g_mainConfig.noUrgentNotices;
    if (!g_mainConfig.noUpgrades && GetEditionNumber("Other", "AutoupFromLevel1") != 0)
        task.upgradeQuestion = MakeUpgradeQuestion(g_mainConfig.userName);
    task.proxy = g_ProxySettings;
    g_urgentNoticeThread.Start(m_hWnd, task);
}

// ---- Messages and timers

LRESULT CHostFrame::DefWindowProc(std::uint32_t message, WPARAM wParam, LPARAM lParam)
{
    if (const FrameMessageHandler* handler = FrameMessageHandler::Find(message))
        return handler->run(*this, wParam, lParam);
    return CModuleFrame::DefWindowProc(message, wParam, lParam);
}

void CHostFrame::OnTimer(std::uintptr_t timer)
{
    m_links.OnTimer(static_cast<int>(timer));
    switch (timer) {
    case DayTimer: CheckDay(); break;
    case ClockTimer:
        m_links.frame.isVisible = IsWindowVisible();
        FollowSession();
        OnClock();
        SendWaitingMessages();
        if (const CWnd* inFront = GetActiveWindow(); inFront && g_shell.isUserThere()) { // neither away nor in another program
            const HWND waiting = GetWaitingDialog();
            const bool isBeside = waiting && (inFront->m_hWnd != waiting || !IsWindowEnabled());
            m_secondsBeside = m_areTablesOld && isBeside ? m_secondsBeside + 1 : 0;
        }
        if (!IsPreOpenWindow())
            EndPreOpenPause(); // its timer stood still while the machine slept
        if (m_isLoginDue)
            SignInWhenFree();
        else if (m_areTablesOld || g_dsState.hasExpired || NeedsExtHostLogin()) // what waits behind a dialog comes once it is closed
            CheckDay();
        break;
    case CollectedKeysTimer:
        KillTimer(CollectedKeysTimer);
        OpenCollectedKeys();
        break;
    case PreOpenTimer: EndPreOpenPause(); break;
    default:
        if (const FrameTimer* ofRoom = FrameTimer::Find(static_cast<int>(timer)); ofRoom && g_state.isFrameRunning && !m_areTablesChanging)
            ofRoom->run();
    }
}

// The pace of a page's quotes hangs on the session of advanced quotes.
void CHostFrame::FollowSession()
{
    const int isLive = IsQuoteLinkLive();
    if (m_isQuoteLinkLive == isLive)
        return;
    for (CUnitView* page : g_viewList.GetViews<CUnitView>())
        page->StartTimers();
    m_isQuoteLinkLive = isLive;
}

// ---- A new day

// "取消" drops what was typed, ticked or chosen, and the user might rely on an alarm that he has not confirmed yet. Where the button says
// "关闭", as in an order form, or there is none, nothing is missed on the next day, except the text of a note.
static bool MayHoldEdits(const CWnd& dialog)
{
    const std::string cancel = dialog.GetDlgItemText(IDCANCEL);
    const bool dropsEdits = cancel == "取消" || cancel == "不导入(&N)" || dynamic_cast<const CTextToolDlg*>(&dialog);
    return IsWaitingDialogUsed() && dropsEdits;
}

bool CHostFrame::IsWorking() const { return g_bCalcBusy || g_charts.isEngineDialogOpen || m_isSigningIn || g_state.isDownloading; }

bool CHostFrame::IsUserBusy() const { return IsWorking() || CMenu::IsTracking() || !IsWindowEnabled() || GetWaitingDialog(); }

// The indexes have traded less than a moment ago: the host shows another day. Until the program has its tables, their first quotes
// would go into the last day's bar.
bool CHostFrame::HasHostBegunAnew()
{
    double traded = 0;
    std::string indexes;
    for (const auto& status : g_state.statusCodes) {
        indexes += status.code + static_cast<char>(status.market);
        QuoteRecord quote;
        const CodeRecord* record = status.market <= Shanghai ? g_stockTable->FindCodeRecord(status.code, status.market) : nullptr;
        if (record && g_stockTable->GetQuote(record, &quote))
            traded += quote.amount;
    }
    const bool areOthers = std::exchange(m_indexes, indexes) != indexes; // the user has chosen them for the status bar
    return traded < std::exchange(m_tradedByIndexes, traded) && !areOthers;
}

void CHostFrame::NoteDayChecked()
{
    m_checkedDay = GetMinuteOfDay() >= tablesReady ? GetHostDate() : 0;
    m_tradedByIndexes = 0;
}

// A program that runs over night asks the host in the morning whether its instruments are still the same.
void CHostFrame::CheckDay()
{
    if (!g_bHqConnected)
        return;
    if (IsUserBusy())
        return CheckDayWithoutUser();
    // A host that refuses is not asked all the time; the other one doesn't wait for that.
    const auto isDue = [](std::uint64_t& next) {
        if (GetTickCount() < next)
            return false;
        next = GetTickCount() + signInPause;
        return true;
    };
    if (m_areTablesOld && isDue(m_nextSignIn[0])) {
        if (SignInAnew(SignIn::Quietly) == IDOK)
            m_nextSignIn[0] = 0;
    } else if (NeedsExtHostLogin() && isDue(m_nextSignIn[1])) {
        ConnectExtHostQuietly();
    } else if (std::exchange(g_dsState.hasExpired, false)) {
        OnRelogin(); // only a new table is without them
    } else {
        AskForNewDay();
    }
}

void CHostFrame::AskForNewDay()
{
    if (m_checkedDay != GetHostDate() && GetMinuteOfDay() >= tablesReady) {
        m_checkedDay = GetHostDate();
        m_links.RenewSession();
    } else if (g_nHostToday != GetHostDate() && GetMinuteOfDay() >= futuresFollow) {
        m_links.RenewSession();
    }
}

// Dialogs that were left open over night would hold back the new day, and with it all alarms, until somebody comes. They close one after
// the other, as by Esc. What works, or has come by itself and was not seen yet, stays. Who goes on in the main window has forgotten the
// dialog that waits over another one, unless he only looks something up for it.
void CHostFrame::CheckDayWithoutUser()
{
    const bool goesOn = g_shell.isUserThere() && GetActiveWindow() == this && IsWindowEnabled() && !CMenu::IsTracking();
    if (IsWorking() || CKeysForLater::IsWindowOpen() || (!goesOn && GetIdleMilliseconds() < awayMilliseconds))
        return;
    if (!m_areTablesOld)
        AskForNewDay();
    else if (CMenu::IsTracking())
        CMenu::EndTracking();
    else if (CWnd* dialog = CWnd::FromHandle(GetWaitingDialog());
             dialog && !HasComeUnasked(*dialog) && (goesOn ? m_secondsBeside >= lookSeconds : !MayHoldEdits(*dialog)))
        dialog->PostMessage(WM_CLOSE);
}

// ---- The links

void CHostFrame::OnLinkRestored(int channel)
{
    UpdateStatus();
    m_links.RequestStatusQuotes();
    const CQuoteConnection* link = g_quoteConnections[0];
    if (channel == 0) {
        CloseTaskbarNotice(); // of the lost link
        if (!IsTradeTimeNow(0))
            ResetRefreshStamps(); // one refresh is enough until the next day, but the break may have cut it off
        CTableRefresh tables;
        tables.SetHost(link->GetHostAddress(), link->GetPort());
        tables.SetStamps(m_links.GetServerInfo());
        m_areTablesOld = tables.AreTablesOutdated();
        if (m_areTablesOld) {
            PostMessage(WM_TIMER, DayTimer); // this is the reply to a request: nothing may wait here
            // A user who is busy goes on with the old tables, but the minutes that were kept are no longer today's, and a quote would
            // turn the last day's bar into one of today.
            DeleteDirTree(g_strUserPath + "cache");
            CreateTodayIntradayFile(Shenzhen, static_cast<size_t>(g_stockTable->GetCount(ShenzhenCount)));
            CreateTodayIntradayFile(Shanghai, static_cast<size_t>(g_stockTable->GetCount(ShanghaiCount)));
        }
    }
    g_warnEngine.Restart();
    g_viewList.PostToAll(WM_PAGE_RELOAD, LinkIsBack);
}

LRESULT CHostFrame::OnConnectDone(WPARAM result, LPARAM channel)
{
    m_links.OnQuoteConnectDone(static_cast<int>(result), static_cast<int>(channel));
    UpdateStatus();
    return 0;
}

LRESULT CHostFrame::OnReconnect(WPARAM, LPARAM channel)
{
    m_links.OnQuoteReconnect(static_cast<int>(channel));
    return 0;
}

LRESULT CHostFrame::OnArmReconnectTimer(WPARAM, LPARAM)
{
    SetTimer(PreOpenTimer, preOpenPeriod);
    return 0;
}

void CHostFrame::EndPreOpenPause()
{
    if (!g_hConnectDlg && KillTimer(PreOpenTimer)) // while the user signs in, the link can't be tried
        PostMessage(WM_QUOTE_RECONNECT, 0, 0);
}

LRESULT CHostFrame::OnConnectionClosed(WPARAM, LPARAM)
{
    m_links.OnQuoteConnClosed();
    UpdateStatus();
    return 0;
}

LRESULT CHostFrame::OnReply(WPARAM channel, LPARAM)
{
    m_links.OnQuoteReply(static_cast<int>(channel));
    return 0;
}

// For good: nothing tries to open the link again by itself.
void CHostFrame::CloseLink(int channel)
{
    if (g_quoteConnections[channel])
        g_quoteConnections[channel]->Close();
    (channel == 0 ? g_bHqConnected : g_bDsConnected) = 0;
    g_reconnectState[channel] = ReconnectNone;
    if (channel == 0) {
        KillTimer(PreOpenTimer);
        m_links.ResetAttempts();
    }
    UpdateStatus();
}

void CHostFrame::OnDisconnect()
{
    CloseLink(0);
    CloseLink(1);
}

void CHostFrame::OnUpdateDisconnect(CCmdUI* ui)
{
    ui->Enable(g_bHqConnected || g_reconnectState[0] != ReconnectNone || IsExtHostInUse()); // it also ends the tries to come back
}

void CHostFrame::OnLinkOffline() { CloseLink(0); }

// ---- The second host

bool CHostFrame::RunExtHostDialog(int mode)
{
    if (m_areTablesChanging)
        return false;
    const bool wasComingBack = IsExtHostInUse();
    CloseLink(1);
    CExtHostConnectDlg dialog(this);
    dialog.autoConnect = mode;
    dialog.isUnattended = isUnattended;
    const int answer = dialog.DoModal();
    if (answer == CExtHostConnectDlg::Failed || (answer == IDCANCEL && wasComingBack))
        g_reconnectState[1] = ReconnectDue; // the timer goes on trying
    return answer == IDOK;
}

// Even if the link is open: after a new login the host sends other tables, or allows more.
void CHostFrame::ConnectExtHostQuietly()
{
    CloseLink(1);
    const bool wasUnattended = std::exchange(isUnattended, true);
    int shown = 1;
    ConnectExtMarketHost(1, &shown);
    isUnattended = wasUnattended;
}

void CHostFrame::OnConnectExtended()
{
    int shown = 1;
    ConnectExtMarketHost(0, &shown);
}

void CHostFrame::OnUpdateConnectExtended(CCmdUI* ui) { ui->Enable(g_bHqConnected && !g_bDsConnected); }

// ---- A new login

void CHostFrame::OnConnect()
{
    SignInWhenFree();
    CWnd* dialog = CWnd::FromHandle(GetWaitingDialog());
    if (m_isLoginDue && dialog && GetActiveWindow() == this)
        dialog->SetActiveWindow(); // the user sees what the login waits for
}

// The host or the session's watch may ask for it at any moment, but an open dialog may hold records that a login takes away.
void CHostFrame::SignInWhenFree()
{
    m_isLoginDue = !m_isSigningIn && IsUserBusy();
    if (!m_isLoginDue)
        SignInAnew(SignIn::ByUser);
}

int CHostFrame::SignInAnew(SignIn how)
{
    CQuoteConnection* link = g_quoteConnections[0];
    if (!link || std::exchange(m_isSigningIn, true))
        return IDCANCEL;
    const bool isLinkWanted = g_bHqConnected || g_reconnectState[0] != ReconnectNone;
    const std::string host = link->GetHostAddress();
    const int port = link->GetPort();

    const bool quietly = how != SignIn::ByUser;
    CLoginDlg login(this);
    login.startupMode = 0;
    login.isUnattended = quietly;
    login.keepChosenHost = quietly;
    login.isUsersHost = how == SignIn::ToUsersHost;
    login.refusal = std::exchange(m_refusal, {});
    g_modelessDialogs.Block();
    const int answer = login.DoModal();
    g_modelessDialogs.Unblock();
    m_isSigningIn = false;
    if (answer == IDOK) {
        m_areTablesOld = m_isLoginDue = false;
        NoteDayChecked();
        if (!OnRelogin())
            return IDCANCEL;
        GoOnline();
    } else if (!quietly && answer != IDCANCEL) {
        CloseLink(0); // he works offline
    } else {
        link->SetHost(host.c_str(), port); // who thought better of it goes on as before
        if (isLinkWanted)
            PostMessage(WM_QUOTE_RECONNECT, 0, 0);
    }
    UpdateStatus();
    return answer;
}

// The old table goes, and with it every record that pages and dialogs know. They stop painting, keep market and code, and
// find their instruments anew.
bool CHostFrame::OnRelogin()
{
    SetRedraw(false);
    m_areTablesChanging = true;
    g_modelessDialogs.LetGoOfInstruments();
    CKeptInstruments kept;
    CreateLocalStores();
    g_stockTable = std::make_unique<CStockTable>(); // the old one writes its quotes back
    if (!g_stockTable->LoadCodeTables(g_state.isOffline)) {
        LeaveWithoutTables();
        return false;
    }
    LoadConfigTablesAndDs();
    LoadUserBlocks();
    LoadGridTabs();
    kept.Renumber();
    LifeStep::RunAll(LifeStep::AfterLogin);
    kept.ShowAgain();
    m_areTablesChanging = false;
    SetRedraw(true);
    Invalidate();
    return true;
}

// Pages and links go before the message shows: while it waits for the user, nothing may look for an instrument.
void CHostFrame::LeaveWithoutTables()
{
    OnDisconnect();
    g_state.isFrameRunning = false;
    for (CMDIChildWnd* page : std::vector(GetPages()))
        page->DestroyWindow();
    SetRedraw(true);
    Invalidate();
    ShowMessageBox(m_hWnd, "数据初始化错误，程序退出!", MB_ICONERROR | MB_SERVICE_NOTIFICATION);
    asksBeforeLeaving = false;
    PostMessage(WM_CLOSE);
}

void CHostFrame::OnDestroy()
{
    g_state.isFrameRunning = false;
    LifeStep::RunAll(LifeStep::BeforeExit);
    m_links.frame.isEnding = true;
    OnDisconnect(); // no reply may come to a window that is gone
    g_sessionWatch.Stop();
    g_urgentNoticeThread.Stop();
    CloseTaskbarNotice();
    g_shell.connectExtendedHost = nullptr;
    g_shell.isQuoteLinkLive = nullptr;
    g_quoteProtocol->events.statusQuotesChanged = nullptr;
    g_hMainWnd = g_hCommWnd = 0;
    CMDIFrameWnd::Default();
}
