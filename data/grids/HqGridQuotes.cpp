// Where the quotes and the order of the rows come from.

#include "data/bridge/ModuleServices.h"
#include "data/grids/HqGrid.h"
#include "data/grids/HqGridUnit.h"
#include "data/pages/PageServices.h"
#include "data/quote/ProtocolLists.h"
#include "data/store/blocks/BlockCategories.h"
#include "data/store/table/DsMarkets.h"
#include "data/store/table/Instruments.h"
#include "data/store/LinkRules.h"
#include "data/store/LinkState.h"
#include "data/quote/RefreshQueue.h"
#include "data/store/RefreshChecks.h"
#include "data/store/ShellServices.h"
#include "data/store/history/OrderFlow.h"
#include "data/store/settings/GlobalState.h"
#include "data/store/table/TradingTime.h"
#include "platform/base/Text.h"

#include <algorithm>
#include <utility>

bool CHqGrid::IsSortedByHost() const
{
    const bool isOneMarket = (m_category >= 0 && m_category <= CategoryGrowthBoard) || m_category >= CategoryExtended;
    const bool hasOwnFigures = HasFlowStatistics() || GetAhMode();
    return isOneMarket && !hasOwnFigures && CanHostSort(m_sort.column);
}

// An order that is made here by what moves with the prices needs the quotes of all rows. In the list of a market, those are the ratios
// that no host sorts by.
bool CHqGrid::IsSortedByAllQuotes() const
{
    constexpr int ratios[] = { PriceToBookColumn, PriceToCashColumn, PriceToSalesColumn };
    return m_sort.IsOn() && (IsSpecialCategory(m_category) || std::ranges::count(ratios, m_sort.column));
}

// The host tells its order page by page: all other rows stand anywhere.
bool CHqGrid::KnowsOnlyRowsInSight() const { return m_sort.IsOn() && IsSortedByHost() && IsLinkUp(); }

void CHqGrid::RequestQuotes()
{
    if (!MayRefresh(GetAhMode() ? GetRowsWithPairs() : m_rows))
        return;
    SendQuoteRequests(true);
    RefreshWholeList();
}

// Sums, and an order that is made here, need fresh quotes of all rows. They come in parts, so that other refreshes needn't wait for long.
void CHqGrid::RefreshWholeList()
{
    constexpr std::ptrdiff_t rowsInPart = 1000;
    constexpr std::uint64_t lostAfter = 60000; // milliseconds
    constexpr int tradeTimeMargin = 15;        // minutes
    const std::uint64_t now = GetTickCount();
    const bool areAllNeeded = CountStatisticsRows() || IsSortedByAllQuotes();
    if (!areAllNeeded || m_position.GetShown() == GetRowCount()) {
        m_nextPartDue = now;
        return;
    }
    if (now < m_nextPartDue || g_state.isDownloading || !(IsTradeTimeNow(tradeTimeMargin) || HasExtendedRows()))
        return;
    const bool wasAway = now - m_nextPartDue > lostAfter; // behind another page, or at noon: all of it is old
    if (wasAway || m_nextPart >= std::ssize(m_naturalOrder))
        m_nextPart = 0;
    const auto first = m_naturalOrder.begin() + m_nextPart;
    const auto end = wasAway ? m_naturalOrder.end() : first + std::min(rowsInPart, m_naturalOrder.end() - first);
    if (!m_host.QueueRefresh({ first, end }, static_cast<LPARAM>(now)))
        return;
    m_nextPart = end - m_naturalOrder.begin();
    m_nextPartDue = now + lostAfter;
}

// A slow host has others to answer, too: the next part waits as long as this one took.
void CHqGrid::OnPartRefreshed(std::uint64_t asked)
{
    const std::uint64_t now = GetTickCount();
    m_nextPartDue = now + (now - asked);
}

void CHqGrid::SendQuoteRequests(bool isBackground, CGridPages::Links links)
{
    m_wantsQuotes = m_pages.IsFetching(); // another page would take its place in the queue
    if (m_wantsQuotes || m_rows.empty() || !g_quoteProtocol)
        return;
    if (m_category == CategoryOwnInstruments) { // no host knows them
        SortRows();
        return RepaintChanged();
    }
    const CGridPages::Page page = GetPage();
    if (page.isSortedByHost && IsLinkUp() && links[page.category >= CategoryExtended])
        m_pages.Ask(page, std::max(m_position.GetShown(), 1), isBackground);
    RequestLists(page, isBackground, links);
    QueueFlowHistory();
}

// A long refresh needs the link for itself: somebody may be waiting for it.
void CHqGrid::AskAgainIfRefused()
{
    CQuoteRefreshQueue* queue = g_moduleServices.refreshQueue;
    if (!IsLinkUp() || (queue && !queue->IsIdle()))
        return;
    if (const CGridPages::Links refused = m_pages.TakeRefusals(); refused[0] || refused[1])
        SendQuoteRequests(true, refused);
}

bool CHqGrid::FetchRows(GridRowList& list, bool aroundFirst)
{
    return aroundFirst ? m_pages.FetchRowOf(list.rows.at(static_cast<size_t>(list.firstRow)), list.firstRow, m_around, list)
                       : m_pages.Fetch(list);
}

bool CHqGrid::IsStillQueued() const
{
    return m_pages.IsWaiting()
        && std::ranges::any_of(g_quoteConnections, [](CQuoteConnection* link) { return link && link->GetQueueLength() > 0; });
}

void CHqGrid::AskAgainIfUnanswered()
{
    if (m_wantsQuotes || m_pages.IsWaiting())
        SendQuoteRequests(true);
}

bool CHqGrid::HasFlowOfDays() const { return std::ranges::any_of(m_columns, IsDerivedColumnType); }

// Quotes bring today's order flow only; columns over several days need the past ones, once for each instrument.
void CHqGrid::QueueFlowHistory()
{
    if (g_HostOptions.secondCodeSet && g_shell.queueRefresh && HasFlowOfDays())
        g_shell.queueRefresh(RefreshFlowHistory, m_host.GetWindow()->m_hWnd, m_rows, m_host.UnitId, 0);
}

CGridPages::Page CHqGrid::GetPage() const
{
    const bool isMarketGone = m_category >= CategoryExtended && MarketNumber() < 0;
    return { m_category, m_sort, GetFirstRow(), IsSortedByHost() && !isMarketGone };
}

// A page brings the quotes of its market along. Only a few lists hold guests from another one, as the index of the US dollar among
// the currencies.
void CHqGrid::RequestLists(const CGridPages::Page& page, bool isBackground, CGridPages::Links links)
{
    const int market = MarketNumber();
    std::vector<wire::ListItem> main;
    std::vector<wire::ExtInstrument> extended;
    const auto add = [&](const CodeRecord* code) {
        if (!code || IsLocalCustomCode(code) || (page.isSortedByHost && (market < 0 || code->market == market)))
            return;
        if (code->market <= Shanghai)
            main.push_back(ItemOf(code));
        else if (extended.size() < GridPageMaximum)
            extended.push_back(ExtInstrumentOf(code));
    };
    for (const int stock : GetStockList(false)) {
        const CodeRecord* code = g_stockTable->GetCodeRecord(stock);
        add(code);
        if (GetAhMode() && code)
            add(FindRelatedHkCodeRecord(code));
    }
    m_pages.AskForQuotes(page, main, extended, isBackground, links);
}

// ---- Replies

void CHqGrid::OnQuoteReply(int link)
{
    if (CGridPages::IsReply(link))
        DecodeQuotes(link);
}

void CHqGrid::DecodeQuotes(int link)
{
    IndexList rows = m_rows;
    const CGridPages::Page page = GetPage();
    const bool isPageAnswered = m_pages.TakeReply(link, page, rows);
    if (isPageAnswered && page.isSortedByHost) {
        const bool wasGuessed = std::exchange(m_isRowGuessed, false); // then the user has gone to the row, whatever stands there
        TakeRows(std::move(rows), wasGuessed ? -1 : GetCurrentStock());
        m_isPageTold = true;
        if (wasGuessed)
            m_host.GetWindow()->PostMessage(WM_GRID_ROWKNOWN, static_cast<WPARAM>(m_host.UnitId));
    } else if (m_sort.IsOn() && !IsSortedByHost()) {
        SortRows();
    }
    if (isPageAnswered)
        m_position.OnPageAnswered();
    RepaintChanged();
}

// ---- Sorting here

void CHqGrid::SortRows()
{
    CalcSurroundings();
    TakeRows(SortGridRows(m_naturalOrder, m_sort, m_around, GetAhMode()), GetCurrentStock());
    if (!m_position.FollowsInstrument())
        m_isRowGuessed = KnowsOnlyRowsInSight(); // the host may order them otherwise
}

IndexList CHqGrid::GetRowsWithPairs() const
{
    IndexList all = m_rows;
    for (const int stock : m_rows) {
        const CodeRecord* code = stock >= 0 ? g_stockTable->GetCodeRecord(stock) : nullptr;
        const CodeRecord* related = code ? FindRelatedHkCodeRecord(code) : nullptr;
        if (related && all.size() < GridRowMaximum)
            all.push_back(static_cast<std::int16_t>(g_stockTable->GetGlobalIndex(related)));
    }
    return all;
}

void CHqGrid::QueueRelatedHkRefresh() { m_host.QueueRefresh(GetRowsWithPairs()); }

void CHqGrid::QueueMarketRefresh(bool byTimer)
{
    constexpr int oldestByTimer = 60; // seconds
    constexpr int oldestOnOpening = 120;
    const int oldest = byTimer ? oldestByTimer : oldestOnOpening;
    const HWND window = m_host.GetWindow()->m_hWnd;
    QueueAllQuotesRequestIfDue(oldest, window, m_host.UnitId);
    QueueAllStatisticsRequestIfDue(oldest, window, m_host.UnitId);
    QueueStatisticsOfOtherRows(byTimer);
    if (!byTimer && m_flowKind == FlowManyDaysKind)
        UpdateMultiDayStats();
}

// Bonds and many funds take no part in the statistics of the market: a list that shows theirs asks for them itself.
void CHqGrid::QueueStatisticsOfOtherRows(bool byTimer)
{
    if (!HasFlowStatistics() || !g_shell.queueRefresh || (byTimer && IsOutsideTradeTime()))
        return;
    IndexList others = m_rows;
    std::erase_if(others, [](int stock) { return IsStatisticsCode(g_stockTable->GetCodeRecord(stock), false); });
    if (!others.empty())
        g_shell.queueRefresh(
            m_kind == OrderBookKind ? RefreshFlowHeaders : RefreshFlowRecords, m_host.GetWindow()->m_hWnd, others, m_host.UnitId, 0);
}
