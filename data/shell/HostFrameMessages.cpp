// What other rooms ask of the main frame.

#include "data/bridge/ModuleServices.h"
#include "data/frame/ModelessDialogs.h"
#include "data/grids/GridMessages.h"
#include "data/ids/ChartCommands.h"
#include "data/ids/Functions.h"
#include "data/ids/Messages.h"
#include "data/info/links/LinkTargets.h"
#include "data/info/notices/UrgentNotices.h"
#include "data/info/trees/InfoTree.h"
#include "data/pages/UnitView.h"
#include "data/pages/PageServices.h"
#include "data/pages/ViewList.h"
#include "data/quote/MainConfig.h"
#include "data/shell/HostFrame.h"
#include "data/shell/Openers.h"
#include "data/shell/RefreshQuotesDlg.h"
#include "data/store/settings/GlobalState.h"
#include "data/store/RefreshChecks.h"
#include "data/store/ShellServices.h"
#include "platform/base/Text.h"
#include "platform/ui/KeyGuard.h"

#include <utility>

// ---- Pages

// Rows of a sorted grid that other pages step through; the grid fetches them.
LRESULT CHostFrame::OnFetchList(WPARAM list, LPARAM lParam)
{
    CView* grid = FindOpenView("Grid");
    CView* asked = grid ? grid : FindOpenView("Com2");
    return asked ? asked->SendMessage(WM_FETCH_BROWSE_LIST, list, lParam) : 0;
}

LRESULT CHostFrame::OnForwardToGrid(WPARAM wParam, LPARAM lParam)
{
    if (CView* grid = ActivateViewByName("Grid"))
        grid->SendMessage(WM_FORWARD_TO_GRID, wParam, lParam);
    return 0;
}

LRESULT CHostFrame::OnRefreshViews(WPARAM wParam, LPARAM lParam)
{
    if (std::exchange(g_state.blockChangeFlags[0], 0)) {
        g_viewList.PostToAll(WM_REFRESH_VIEWS, wParam, lParam);
        g_modelessDialogs.SendToAll(WM_REFRESH_VIEWS);
    }
    return 0;
}

LRESULT CHostFrame::OnMinesChanged(WPARAM wParam, LPARAM lParam)
{
    SendToUnitViews(g_registeredMessages[SendMineMessage], wParam, lParam);
    return 0;
}

LRESULT CHostFrame::OnNoticesChanged(WPARAM wParam, LPARAM lParam)
{
    SendToUnitViews(g_registeredMessages[ReReadNoticeMessage], wParam, lParam);
    return 0;
}

LRESULT CHostFrame::OnTitlesReady(WPARAM wParam, LPARAM lParam)
{
    SendToUnitViews(g_registeredMessages[NewsTitleReady], wParam, lParam);
    return 0;
}

// An entry of the tree of indicators, for the chart of the page with one instrument.
LRESULT CHostFrame::OnShellFunction(WPARAM pane, LPARAM value)
{
    enum Family { Indicator, TradeSystem, ColoredLines, NoMarks, Special };
    constexpr int none = 0xFFFF;
    const int number = static_cast<int>(value & 0xFFFF);
    if (pane == WebInfoPane)
        ShowWebInfoPage();
    else if (pane == InformationPane || (pane >= FunctionPane && pane <= SecondMetaPane))
        OpenInfoValue(static_cast<int>(value));
    if (pane != IndicatorPane || number == none)
        return 0;
    switch (value >> 16) {
    case Indicator: RunFunction(PageFunction, FunctionFirstIndicator + number); break;
    case Special: RunFunction(PageFunction, FunctionFirstSpecialIndicator + number); break;
    case TradeSystem:
    case ColoredLines:
        if (!FindKlineInFront())
            RunFunction(PageFunction, FunctionKline);
        if (IsActiveViewValid())
            g_viewList.ActiveView()->PostMessage(WM_PAGE_INDEXNOTE, static_cast<WPARAM>(value >> 16), number);
        break;
    case NoMarks: PostMessage(WM_COMMAND, CommandClearSignals); break;
    default: break;
    }
    return 0;
}

// ---- Quotes

LRESULT CHostFrame::OnStatusQuotes(WPARAM, LPARAM)
{
    m_links.RequestStatusQuotes();
    return 0;
}

LRESULT CHostFrame::OnPushDone(WPARAM, LPARAM)
{
    RefreshStatusMarquee();
    return 0;
}

LRESULT CHostFrame::OnRequestPageQuotes(WPARAM, LPARAM)
{
    auto* page = GetActiveInstrumentView();
    for (int channel = 0; page && channel < 2; ++channel)
        page->RequestPageQuotes(channel);
    return 0;
}

RefreshEnd CHostFrame::RefreshList(std::initializer_list<RefreshKind> kinds)
{
    if (!g_refreshList || g_refreshList->empty())
        return RefreshEnd::Complete;
    g_modelessDialogs.Block(); // a screening that is started there would run on what has come so far
    const auto answer = CRefreshQuotesDlg(this, m_refreshQueue, *g_refreshList, kinds).DoModal();
    if (answer != IDOK)
        ResetRefreshStamps(); // the next computation tries again
    if (answer == CRefreshQuotesDlg::Incomplete)
        ShowMessageBox(m_hWnd, "行情没有全部刷新,可能会导致结果不准确!", MB_ICONWARNING | MB_SERVICE_NOTIFICATION);
    g_modelessDialogs.Unblock();
    return answer == IDOK ? RefreshEnd::Complete : answer == IDCANCEL ? RefreshEnd::Stopped : RefreshEnd::Incomplete;
}

void CHostFrame::OnRefreshQuotes()
{
    if (g_refreshList)
        g_quotesRefreshEnd = RefreshList({ RefreshQuotes });
    else
        RefreshAllQuotesIfDue(0, true); // comes back here with all instruments
}

LRESULT CHostFrame::OnRefreshStatistics(WPARAM kind, LPARAM)
{
    constexpr WPARAM both = 4;
    if (kind == RefreshQuotes)
        return RefreshList({ RefreshQuotes }) == RefreshEnd::Stopped;
    g_isStatisticsBusy = true;
    const RefreshEnd end = kind == both ? RefreshList({ RefreshFlowHeaders, RefreshFlowRecords })
                                        : RefreshList({ kind == RefreshFlowHeaders ? RefreshFlowHeaders : RefreshFlowRecords });
    g_isStatisticsBusy = false;
    return end == RefreshEnd::Stopped;
}

// ---- What the host has to say

// A window that comes by itself while a code is typed would take the rest of it, and its Return. Who looks at other programs is not
// held up either.
bool CHostFrame::MayInterruptUser() const { return !IsIconic() && !IsUserBusy(); }

bool CHostFrame::WaitsForUser(std::uint32_t message, WPARAM wParam, LPARAM lParam)
{
    if (MayInterruptUser())
        return false;
    const auto isSame = [&](const MSG& waiting) { return waiting.message == message && waiting.wParam == wParam; };
    if (const auto same = std::ranges::find_if(m_messagesForLater, isSame); same != m_messagesForLater.end())
        same->lParam &= lParam; // a notice is a routine one only if nobody has sent it anew
    else
        m_messagesForLater.push_back({ .hwnd = m_hWnd, .message = message, .wParam = wParam, .lParam = lParam });
    return true;
}

// One at a time: the next waits until the user has closed the window of the one before.
void CHostFrame::SendWaitingMessages()
{
    if (m_messagesForLater.empty() || !MayInterruptUser())
        return;
    const MSG next = m_messagesForLater.front();
    m_messagesForLater.erase(m_messagesForLater.begin());
    PostMessage(next.message, next.wParam, next.lParam);
}

LRESULT CHostFrame::OnShowUrgentNotice(WPARAM kind, LPARAM routine)
{
    if (IsUrgentNoticeOpen() || WaitsForUser(WM_SHOW_URGENT_NOTICE, kind, routine))
        return 0;
    return ShowUrgentNotices(routine != RoutineNotice, static_cast<int>(kind));
}

// The host may name a newer version. What is downloaded is never started: the user reads what it is and where to get it.
LRESULT CHostFrame::OnCheckUpgrade(WPARAM, LPARAM)
{
    if (WaitsForUser(WM_CHECK_UPGRADE))
        return 0;
    const PendingUpgradeRecord upgrade = std::exchange(g_pendingUpgrade, {});
    if (!upgrade.flag || g_mainConfig.noUpgrades)
        return 0;
    std::string text(text::Trim(text::Field(upgrade.notice)));
    std::string address = FindWebAddress(text::Field(upgrade.text));
    if (address.empty())
        address = FindWebAddress(text);
    if (text.empty())
        text = text::Format("有新版本V%.2f。", static_cast<double>(upgrade.version));
    if (address.empty())
        ShowMessageBox(m_hWnd, text, MB_ICONINFORMATION | MB_SERVICE_NOTIFICATION);
    else if (ShowMessageBox(
                 m_hWnd, text + "\r\n\r\n是否打开下载页面?\r\n" + address, MB_OKCANCEL | MB_ICONINFORMATION | MB_SERVICE_NOTIFICATION)
            == IDOK
        && g_shell.open)
        g_shell.open(address);
    return 0;
}
