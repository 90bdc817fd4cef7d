#include "data/shell/assist/AssisWnd.h"

#include "data/bridge/LevelOrders.h"
#include "data/bridge/ModuleEntries.h"
#include "data/bridge/ModuleServices.h"
#include "data/controls/GdiKit.h"
#include "data/controls/MyControlBar.h"
#include "data/ids/FrameCommands.h"
#include "data/ids/Messages.h"
#include "data/info/links/LinkSettings.h"
#include "data/info/tickers/RollInfo.h"
#include "data/info/web/WebPageUnit.h"
#include "data/login/TradeClient.h"
#include "data/pages/PageServices.h"
#include "data/pages/UnitView.h"
#include "data/pages/ViewList.h"
#include "data/quote/RefreshQueue.h"
#include "data/shell/TradeCommands.h"
#include "data/store/settings/GlobalState.h"
#include "data/store/table/Instruments.h"
#include "modules/api/NewsClient.h"
#include "platform/base/Files.h"
#include "platform/base/Text.h"

#include <utility>

namespace
{

constexpr std::uint32_t WM_ASSIST_TAB_SELECTED = WM_CONTROLBAR_PANE_SHOWN;
constexpr std::uint32_t WM_REFRESH_JOB_DONE = WM_MODULE_RANKING;
constexpr unsigned firstObserverPeriod = 5000, observerPeriod = 40000, followPeriod = 400;
constexpr int observerJob = 9;
constexpr int mostObserverTitles = 80;
constexpr int noMargin = 0; // the frame keeps its status bar and tickers clear of the assist bar

std::span<const TitleRecord> GetObserverTitles()
{
    const RankingList& list = GetRankingList(observerJob);
    return std::span(list.titles).first(std::min(static_cast<size_t>(std::max(list.count, 0)), list.titles.size()));
}

void RollObserverTitles()
{
    constexpr int firstRolling = 3, lastRolling = 4;
    std::vector<TitleRecord> rolling;
    for (const TitleRecord& title : GetObserverTitles()) {
        if (title.rollKind >= firstRolling && title.rollKind <= lastRolling && rolling.size() < mostObserverTitles)
            rolling.push_back(title);
    }
    if (rolling.empty() && RollingNewsItems.empty())
        return;
    RollingNewsItems = std::move(rolling);
    NotifyRollTexts();
}

} // namespace

BEGIN_MESSAGE_MAP(CAssisWnd, CWnd)
    ON_WM_CREATE()
    ON_WM_DESTROY()
    ON_WM_SIZE()
    ON_WM_ERASEBKGND()
    ON_WM_SHOWWINDOW()
    ON_WM_TIMER()
    ON_COMMAND(SignInButton, OnSignIn)
    ON_MESSAGE(WM_ASSIST_TAB_SELECTED, OnSelected)
    ON_MESSAGE(WM_ASSIST_SHOW, OnShow)
    ON_MESSAGE(WM_SYSCOLORCHANGE, OnColors)
    ON_MESSAGE(WM_ASSIST_BACK, OnBack)
    ON_MESSAGE(WM_ASSIST_FORWARD, OnForward)
    ON_MESSAGE(WM_ASSIST_HOME, OnHome)
    ON_MESSAGE(WM_REFRESH_JOB_DONE, OnObserverTitles)
    ON_MESSAGE(WM_TRADE_ORDER_BUY, OnBuy)
    ON_MESSAGE(WM_TRADE_ORDER_SELL, OnSell)
    ON_MESSAGE(WM_TRADE_ORDER_KIND6, OnCreditBuy)
    ON_MESSAGE(WM_TRADE_ORDER_KIND7, OnCreditSell)
    ON_MESSAGE(WM_TRADE_SHOW_CODE, OnShowCode)
    ON_MESSAGE(WM_TRADE_LIGHTNING_HAND, OnLightningHand)
END_MESSAGE_MAP()

// ---- The window

int CAssisWnd::OnCreate(CREATESTRUCT*)
{
    if (m_tab.isObserver)
        SetTimer(FirstObserverTimer, firstObserverPeriod);
    if (m_tab.kind == TradeTab && !m_signIn.Create("登录交易", WS_CHILD | WS_VISIBLE | WS_TABSTOP, CRect(), this, SignInButton))
        return -1;
    return 0;
}

void CAssisWnd::OnDestroy()
{
    m_browser.reset();
    if (IsInformation() && m_isStarted)
        INFO_ProcessMsg(GetInfoPane(), m_hWnd, WM_DESTROY, 0, 0);
    Default();
}

void CAssisWnd::OnSize(unsigned kind, int width, int height)
{
    constexpr CSize button { 120, 28 };
    if (m_browser)
        m_browser->MoveWindow(0, 0, width, height);
    if (IsInformation() && m_isStarted)
        INFO_ProcessMsg(GetInfoPane(), m_hWnd, WM_SIZE, kind, MAKELPARAM(width, height));
    if (!m_signIn.m_hWnd)
        return;
    m_signIn.MoveWindow((width - button.cx) / 2, (height - button.cy) / 2, button.cx, button.cy);
    if (TC_ArrangeWnd)
        TC_ArrangeWnd(noMargin);
}

bool CAssisWnd::OnEraseBkgnd(CDC* dc)
{
    dc->FillSolidRect(GetClientRect(), g_scheme[SchemeBackground]);
    return true;
}

void CAssisWnd::OnShowWindow(bool isShown, unsigned)
{
    if (isShown)
        return;
    KillTimer(FollowTimer);
    if (m_tab.kind == TradeTab && g_state.isFrameRunning && TC_BeforeHideWT)
        TC_BeforeHideWT();
}

void CAssisWnd::OnTimer(std::uintptr_t timer)
{
    if (timer == FollowTimer) {
        if (m_shownIndex != GetActiveViewCodeIndex())
            ShowInstrumentInFront();
        return;
    }
    AskObserver();
    if (timer == FirstObserverTimer) {
        KillTimer(FirstObserverTimer);
        SetTimer(ObserverTimer, observerPeriod);
    }
}

bool CAssisWnd::PreTranslateMessage(MSG* message)
{
    if (m_tab.kind == TradeTab)
        return TC_PreTransMsg && TC_PreTransMsg(message);
    if (OpenKeyGuyOnChar(*message, g_viewList.ActiveView(), m_isKeyGuyOpen))
        return true;
    return CWnd::PreTranslateMessage(message);
}

// The browser's engine starts with the first tab that needs it.
LRESULT CAssisWnd::OnSelected(WPARAM, LPARAM)
{
    if (m_tab.kind != WebTab) {
        if (IsInformation())
            SetTimer(FollowTimer, followPeriod);
        return SendMessage(WM_ASSIST_SHOW);
    }
    if (std::exchange(m_isStarted, true))
        return 0;
    m_browser = std::make_unique<CWebBrowser2>();
    if (!m_browser->Create(WS_CHILD | WS_VISIBLE, GetClientRect(), this, BrowserId))
        m_browser.reset();
    if (m_tab.isObserver)
        WriteObserverPage();
    return SendMessage(WM_ASSIST_HOME);
}

LRESULT CAssisWnd::OnShow(WPARAM, LPARAM)
{
    if (m_tab.kind == TradeTab)
        ShowTradeClient();
    else if (IsInformation() && (!m_isStarted || m_shownIndex != GetActiveViewCodeIndex()))
        ShowInstrumentInFront();
    return 0;
}

LRESULT CAssisWnd::OnColors(WPARAM, LPARAM)
{
    Invalidate();
    if (m_tab.isObserver && m_browser) {
        WriteObserverPage();
        SendMessage(WM_ASSIST_HOME);
    }
    return Default(); // tells the windows inside it
}

// ---- Pages

LRESULT CAssisWnd::OnBack(WPARAM, LPARAM)
{
    if (m_browser)
        m_browser->GoBack();
    return 0;
}

LRESULT CAssisWnd::OnForward(WPARAM, LPARAM)
{
    if (m_browser)
        m_browser->GoForward();
    return 0;
}

LRESULT CAssisWnd::OnHome(WPARAM, LPARAM)
{
    if (!m_browser)
        return 0;
    if (!m_tab.address.empty() && (!IsLocalPath(m_tab.address) || files::Exists(m_tab.address)))
        m_browser->Open(m_tab.address, m_tab.isObserver ? Origin::Outside : Origin::Own); // the observer's titles are a host's
    else
        ShowWebBackgroundPage(*m_browser);
    return 0;
}

void CAssisWnd::AskObserver()
{
    const RankingParameters titles { .kind = 3, .value = -1, .a = mostObserverTitles };
    const std::int16_t anyInstrument[] = { 0 };
    if (CQuoteRefreshQueue* queue = g_moduleServices.refreshQueue)
        queue->AddJob(m_hWnd, WM_REFRESH_JOB_DONE, 0, 0, observerJob, anyInstrument, GivesWay, {}, &titles);
}

void CAssisWnd::WriteObserverPage()
{
    constexpr int observerPage = 2;
    const auto titles = GetObserverTitles();
    ++g_observerPageGeneration;
    if (QZV_MakeWebPage)
        QZV_MakeWebPage(0, observerPage, static_cast<int>(titles.size()), titles.data(), 0, 0, 0, IsLightScheme());
}

LRESULT CAssisWnd::OnObserverTitles(WPARAM, LPARAM)
{
    if (GetRankingList(observerJob).count < 0)
        return 0;
    WriteObserverPage();
    if (m_browser && !IsWebAddress(m_browser->GetAddress())) // else the user reads what stands behind a title
        SendMessage(WM_ASSIST_HOME);
    RollObserverTitles();
    return 0;
}

// ---- News and notes

int CAssisWnd::GetInfoPane() const { return m_tab.kind == MineTab ? MinePane : NotesPane; }

// Without an instrument the client shows the newest of all.
void CAssisWnd::ShowInstrumentInFront()
{
    KeepTitles();
    const CodeRecord* record = RecordOf(m_shownIndex);
    const std::string code(record ? text::Field(record->code) : "");
    INFO_ShowFunc(m_hWnd, GetInfoPane(), m_tab.kind == MineTab, 0, record ? record->market : 0, record ? code.c_str() : nullptr, 0, nullptr,
        nullptr, -1, 0);
}

void CAssisWnd::KeepTitles()
{
    m_isStarted = true;
    m_shownIndex = GetActiveViewCodeIndex();
}

// ---- Trading

void CAssisWnd::ShowTradeClient()
{
    const bool isIn = tradeclient::IsLoggedIn();
    m_signIn.ShowWindow(isIn ? SW_HIDE : SW_SHOW);
    if (!isIn)
        return;
    TC_CreateAll(m_hWnd, 0);
    TC_ArrangeWnd(noMargin);
}

void CAssisWnd::OnSignIn()
{
    if (!SignInToTradeClient(*GetMainWnd()))
        return;
    GetMainWnd()->SetFocus(); // the button goes, and the one beside it would close the window
    ShowTradeClient();
}

bool CAssisWnd::HasLitRow() const
{
    const auto* list = dynamic_cast<CListCtrl*>(CWnd::GetFocus());
    return list && IsChild(list) && list->GetNextItem(-1, LVNI_SELECTED) >= 0;
}

void CAssisWnd::PlaceOrder(WPARAM level, LPARAM index, int kind)
{
    if (m_tab.kind != TradeTab || !CheckTradeLogin(0))
        return;
    if (HasLitRow())
        TC_DoPellamJy(kind, 0, NoMarket, "", "", "", "", 0);
    else if (const CodeRecord* record = GetTradedRecord(0, static_cast<int>(index)))
        PlaceLevelOrder(static_cast<int>(level & ~OrdinaryOrderFlag), *record, static_cast<TradeAction>(kind));
}

LRESULT CAssisWnd::OnBuy(WPARAM level, LPARAM index)
{
    PlaceOrder(level, index, level & OrdinaryOrderFlag ? OrdinaryBuy : BuyAction);
    return 0;
}

LRESULT CAssisWnd::OnSell(WPARAM level, LPARAM index)
{
    PlaceOrder(level, index, level & OrdinaryOrderFlag ? OrdinarySell : SellAction);
    return 0;
}

LRESULT CAssisWnd::OnCreditBuy(WPARAM level, LPARAM index)
{
    PlaceOrder(level, index, CreditBuy);
    return 0;
}

LRESULT CAssisWnd::OnCreditSell(WPARAM level, LPARAM index)
{
    PlaceOrder(level, index, CreditSell);
    return 0;
}

LRESULT CAssisWnd::OnShowCode(WPARAM index, LPARAM)
{
    if (m_tab.kind != TradeTab || !CheckTradeLogin(0))
        return 0;
    const CodeRecord* record = RecordOf(static_cast<int>(index));
    return TC_DoPellamJy(ShowInstrument, 0, record ? record->market : NoMarket, record ? record->code : "", "", "", "", 0);
}

LRESULT CAssisWnd::OnLightningHand(WPARAM, LPARAM)
{
    return m_tab.kind == TradeTab && CheckTradeLogin(0) && TC_DoPellamJy(LightningHand, 0, NoMarket, "", "", "", "", 0);
}
