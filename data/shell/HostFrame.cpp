#include "data/shell/HostFrame.h"

#include "data/controls/HoverTipList.h"
#include "data/login/LoginDlg.h"
#include "data/pages/PageServices.h"
#include "data/pages/UnitView.h"
#include "data/pages/ViewList.h"
#include "data/quote/QuoteProtocol.h"
#include "data/quote/SessionWatch.h"
#include "data/shell/AutoCloseMsgDlg.h"
#include "data/shell/KeyGuy.h"
#include "data/shell/MainMenu.h"
#include "data/shell/Openers.h"
#include "data/store/GlobalState.h"
#include "data/store/LinkState.h"
#include "data/store/LocalStores.h"
#include "data/store/ShellServices.h"
#include "data/store/UserBlocks.h"

#include <utility>

BEGIN_MESSAGE_MAP(CHostFrame, CMDIFrameWnd)
    ON_WM_TIMER()
    ON_WM_DESTROY()
    ON_MESSAGE(WM_QUOTE_CONNECT_DONE, OnConnectDone)
    ON_MESSAGE(WM_QUOTE_RECONNECT, OnReconnect)
    ON_MESSAGE(WM_QUOTE_CONN_CLOSED, OnConnectionClosed)
    ON_MESSAGE(WM_QUOTE_REPLY, OnReply)
    ON_MESSAGE(WM_REFRESH_VIEWS, OnRefreshViews)
    ON_MESSAGE(WM_FETCH_BROWSE_LIST, OnFetchList)
    ON_REGISTERED_MESSAGE(g_registeredMessages[SendMineMessage], OnMineTitles)
    ON_REGISTERED_MESSAGE(g_registeredMessages[NewsTitleReady], OnNewsTitles)
    ON_COMMAND(CommandConnect, OnConnect)
    ON_COMMAND(CommandDisconnect, OnDisconnect)
    ON_COMMAND(CommandLinkOffline, OnDisconnect)
END_MESSAGE_MAP()

namespace
{

constexpr int ClockTimer = 7;
constexpr int clockPeriod = 1000;

} // namespace

void CHostFrame::StartLife()
{
    for (int i = 0; i < RegisteredMessageCount; ++i)
        g_registeredMessages[i] = RegisterWindowMessage(RegisteredMessageNames[i]);
    SetUpLinks();
    m_refreshQueue.CreateWorker(this);
    for (const auto& [timer, period] : CLinkSupervisor::Periods)
        SetTimer(timer, period);
    SetTimer(ClockTimer, clockPeriod);
}

void CHostFrame::SetUpLinks()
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
    g_quoteProtocol->events.statusQuotesChanged = [this] { RefreshStatusMarquee(); };
}

void CHostFrame::ConnectHosts()
{
    PostMessage(WM_QUOTE_RECONNECT, 0, 0);
    if (g_state.hasExtendedMarkets)
        PostMessage(WM_QUOTE_RECONNECT, 0, 1);
}

void CHostFrame::OnTimer(std::uintptr_t timer)
{
    m_links.OnTimer(static_cast<int>(timer));
    if (timer == ClockTimer)
        OnClock();
    if (timer == CollectedKeysTimer) {
        KillTimer(CollectedKeysTimer);
        OpenCollectedKeys();
    }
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

// The information client tells the main window; the charts and pages show them.
LRESULT CHostFrame::OnMineTitles(WPARAM wParam, LPARAM lParam)
{
    SendToUnitViews(g_registeredMessages[SendMineMessage], wParam, lParam);
    return 0;
}

LRESULT CHostFrame::OnNewsTitles(WPARAM wParam, LPARAM lParam)
{
    SendToUnitViews(g_registeredMessages[NewsTitleReady], wParam, lParam);
    return 0;
}

LRESULT CHostFrame::OnRefreshViews(WPARAM wParam, LPARAM lParam)
{
    if (std::exchange(g_state.blockChangeFlags[0], 0))
        g_viewList.PostToAll(WM_REFRESH_VIEWS, wParam, lParam);
    return 0;
}

// Rows of a sorted grid that other pages step through; the grid fetches them.
LRESULT CHostFrame::OnFetchList(WPARAM list, LPARAM lParam)
{
    CView* grid = FindOpenView("Grid");
    return grid ? grid->SendMessage(WM_FETCH_BROWSE_LIST, list, lParam) : 0;
}

void CHostFrame::OnConnect()
{
    CLoginDlg login(this);
    login.startupMode = 0;
    if (login.DoModal() == IDOK) {
        Reload();
        ConnectHosts(); // the second one
    }
    UpdateStatus();
}

void CHostFrame::OnDisconnect()
{
    for (CQuoteConnection* link : g_quoteConnections) {
        if (link)
            link->Close();
    }
    g_bHqConnected = g_bDsConnected = 0;
    UpdateStatus();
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
void CHostFrame::Reload()
{
    SetRedraw(false);
    const std::vector<KeptPage> kept = ReleaseInstruments();
    if (g_hoverTips)
        g_hoverTips->HideTip();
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

void CHostFrame::OnDestroy()
{
    g_state.isFrameRunning = false;
    m_links.frame.isEnding = true;
    g_hMainWnd = g_hCommWnd = 0;
    CMDIFrameWnd::Default();
}
