// Where the quotes and the order of the rows come from.

#include "data/grids/HqGrid.h"
#include "data/grids/HqGridUnit.h"
#include "data/pages/PageServices.h"
#include "data/quote/ProtocolLists.h"
#include "data/store/blocks/BlockCategories.h"
#include "data/store/table/DsMarkets.h"
#include "data/store/table/Instruments.h"
#include "data/store/LinkState.h"
#include "data/quote/RefreshQueue.h"
#include "data/store/RefreshChecks.h"
#include "data/store/ShellServices.h"
#include "data/store/history/OrderFlow.h"
#include "platform/base/Text.h"

#include <algorithm>
#include <utility>

namespace
{

constexpr std::uint16_t mainPageTag = 10;
constexpr std::uint16_t secondPageTag = 11;
constexpr std::uint16_t secondListTag = 41;
constexpr int routedMain = 99; // of a grid among other units
constexpr int routedSecond = 100;
constexpr int firstRoutedPage = 128;

// Tells replies to different requests apart. Some pages use one id for all their requests, so the tag counts as well.
constexpr std::uint32_t TicketOf(std::uint16_t id, std::uint16_t tag) { return std::uint32_t { id } << 16 | tag; }

} // namespace

bool CHqGrid::IsSortedByHost() const
{
    const bool isOneMarket = (category >= 0 && category <= CategoryGrowthBoard) || category >= CategoryExtended;
    const bool hasOwnFigures = HasFlowStatistics() || GetAhMode();
    return isOneMarket && !hasOwnFigures && CanHostSort(m_sort.column);
}

void CHqGrid::RequestQuotes()
{
    if (IsOutsideTradeTime() || !IsLinkUp())
        return;
    const CBackgroundRequests behindOthers;
    SendQuoteRequests();
}

void CHqGrid::SendQuoteRequests()
{
    m_wantsQuotes = false;
    if (rowOrder.empty() || !g_quoteProtocol)
        return;
    if (category == CategoryOwnInstruments) { // no host knows them
        SortRows();
        return RepaintChanged();
    }
    m_isUnanswered = IsLinkUp();
    if (!RequestPage())
        RequestLists();
    QueueFlowHistory();
}

void CHqGrid::AskAgainIfUnanswered()
{
    const CBackgroundRequests behindOthers;
    if (m_wantsQuotes || m_isUnanswered)
        SendQuoteRequests();
}

bool CHqGrid::HasFlowOfDays() const { return std::ranges::any_of(columnIds, IsDerivedColumnType); }

// Quotes bring today's order flow only; columns over several days need the past ones, once for each instrument.
void CHqGrid::QueueFlowHistory()
{
    if (g_HostOptions.secondCodeSet && g_shell.queueRefresh && HasFlowOfDays())
        g_shell.queueRefresh(RefreshFlowHistory, host.GetWindow()->m_hWnd, rowOrder, host.UnitId, 0);
}

std::uint32_t CHqGrid::BeginPageRequest(bool isExtended)
{
    host.BeginRequest(isExtended, isExtended ? secondPageTag : mainPageTag, firstRoutedPage + m_pageSerial++ % firstRoutedPage);
    return TicketOf(g_nRequestId, g_nRequestTag);
}

bool CHqGrid::RequestPage()
{
    if (!IsSortedByHost())
        return false;
    const bool isExtended = category >= CategoryExtended;
    const int order = m_sort.IsOn() ? (m_sort.descending ? 1 : 2) : isExtended ? 1 : 0;
    const int count = std::clamp(pageRows, 1, GridPageMaximum);
    if (!IsLinkUp())
        return true;
    m_requests.push_back({ BeginPageRequest(isExtended), m_state });
    constexpr size_t remembered = 16;
    if (m_requests.size() > remembered)
        m_requests.pop_front();
    if (!isExtended) {
        g_quoteProtocol->RequestSortedPage(category, m_sort.column, firstRow, count, order);
        return true;
    }
    g_quoteProtocol->RequestExt9216(MarketNumber(), m_sort.column, firstRow, count, order);

    // The index of the US dollar is listed with the currencies but belongs to another market, so their page lacks it.
    std::vector<wire::ExtInstrument> guests;
    for (const int stock : GetStockList(false)) {
        const CodeRecord* code = g_stockTable->GetCodeRecord(stock);
        if (code && code->market != MarketNumber() && guests.size() < GridPageMaximum)
            guests.push_back(ExtInstrumentOf(code));
    }
    if (!guests.empty()) {
        host.BeginRequest(true, secondListTag, routedSecond);
        g_quoteProtocol->RequestExtQuotes(guests, true);
    }
    return true;
}

void CHqGrid::RequestLists()
{
    std::vector<wire::ListItem> main;
    std::vector<wire::ExtInstrument> second;
    const auto add = [&](const CodeRecord* code) {
        if (!code || IsLocalCustomCode(code))
            return;
        if (code->market <= Shanghai)
            main.push_back(ItemOf(code));
        else if (second.size() < GridPageMaximum)
            second.push_back(ExtInstrumentOf(code));
    };
    IndexList shown = GetStockList(false);
    shown.resize(std::min<size_t>(shown.size(), GridPageMaximum));
    for (const int stock : shown) {
        const CodeRecord* code = g_stockTable->GetCodeRecord(stock);
        add(code);
        if (GetAhMode() && code)
            add(FindRelatedHkCodeRecord(code));
    }
    if (!second.empty() && g_bDsConnected) {
        host.BeginRequest(true, secondListTag, routedSecond);
        g_quoteProtocol->RequestExtQuotes(second, true);
    }
    if (!main.empty() && g_bHqConnected) {
        host.BeginRequest(false, mainPageTag, routedMain);
        g_quoteProtocol->RequestQuoteList(main);
    }
}

// ---- Replies

void CHqGrid::OnQuoteReply(int link)
{
    const int tag = g_replies[link].header.routingTag;
    if (link == 0 ? tag == mainPageTag : tag == secondPageTag || tag == secondListTag)
        DecodeQuotes(link);
}

void CHqGrid::DecodeQuotes(int link)
{
    const ReplyHeader header = g_replies[link].header;
    const std::uint32_t ticket = TicketOf(header.requestId, header.routingTag);
    m_isUnanswered = false;
    std::vector<int> stocks;
    if (link == 0) {
        std::array<DeliveredListQuote, GridPageMaximum> quotes;
        const int count = g_quoteProtocol->DecodeQuoteList(quotes);
        for (int i = 0; i < count; ++i)
            stocks.push_back(
                g_stockTable->GetCodeIndex(text::Field(quotes[static_cast<size_t>(i)].code), quotes[static_cast<size_t>(i)].market));
    } else {
        std::array<wire::ExtInstrument, GridPageMaximum> codes;
        const int count = g_quoteProtocol->DecodeExtQuotes(codes);
        for (int i = 0; i < count; ++i) {
            const wire::ExtInstrument& one = codes[static_cast<size_t>(i)];
            stocks.push_back(g_stockTable->GetGlobalIndex(g_stockTable->FindDsRecord(one.market, text::Field(one.code))));
        }
    }
    if (m_fetchId && ticket == m_fetchId) {
        m_fetchId = 0;
        m_fetched = std::move(stocks);
        return;
    }
    // If the user has sorted, scrolled or changed the category since this page was asked for, its quotes are still good, but not
    // its order.
    const auto asked = std::find_if(m_requests.rbegin(), m_requests.rend(), [&](const PageRequest& one) { return one.ticket == ticket; });
    if (asked != m_requests.rend() && asked->state == m_state && IsSortedByHost())
        TakePage(stocks);
    else if (m_sort.IsOn() && !IsSortedByHost()) {
        SortRows();
        constexpr int repliesBetweenRefreshes = 30;
        if (IsSpecialCategory(category) && ++m_specialReplies % repliesBetweenRefreshes == 0)
            host.QueueRefresh(rowOrder);
    }
    RepaintChanged();
}

// The host's order for a page of rows. The others keep theirs, so that every instrument stays in the list once.
static void PlacePage(IndexList& rows, int firstRow, std::span<const int> stocks)
{
    std::vector<bool> isDelivered(32768);
    IndexList page;
    for (const int stock : stocks) {
        if (stock < 0 || isDelivered[static_cast<size_t>(stock)])
            continue;
        isDelivered[static_cast<size_t>(stock)] = true;
        page.push_back(static_cast<std::int16_t>(stock));
    }
    const size_t count = std::max(rows.size(), page.size());
    std::erase_if(rows, [&](int stock) { return stock >= 0 && isDelivered[static_cast<size_t>(stock)]; });
    rows.insert(rows.begin() + std::min<std::ptrdiff_t>(firstRow, std::ssize(rows)), page.begin(), page.end());
    rows.resize(std::min(rows.size(), count));
}

void CHqGrid::TakePage(std::span<const int> stocks)
{
    const bool wasGuessed = std::exchange(m_isRowGuessed, false); // then the user has gone to the row, whatever stands there
    const int selected = wasGuessed ? -1 : GetCurrentStock();
    PlacePage(rowOrder, firstRow, stocks);
    KeepSelected(selected);
    if (!wasGuessed)
        return;
    m_isChosen = true;
    host.GetWindow()->PostMessage(WM_GRID_ROWKNOWN, static_cast<WPARAM>(host.UnitId));
}

bool CHqGrid::FetchRows(GridRowList& list)
{
    const bool isExtended = list.category >= CategoryExtended;
    const size_t market = static_cast<size_t>(list.category - CategoryExtended);
    if (!IsCodePageKind(list) || !g_quoteProtocol || !(isExtended ? g_bDsConnected : g_bHqConnected)
        || (isExtended && market >= g_dsMarkets.size()))
        return false;
    m_fetchId = BeginPageRequest(isExtended);
    m_fetched.clear();
    const int order = isExtended && list.sortState == 0 ? 1 : list.sortState;
    if (isExtended)
        g_quoteProtocol->RequestExt9216(g_dsMarkets[market].market, list.sortColumn, list.firstRow, GridPageMaximum, order);
    else
        g_quoteProtocol->RequestSortedPage(list.category, list.sortColumn, list.firstRow, GridPageMaximum, order);
    constexpr unsigned patience = 2000;
    WaitWithoutInput([this] { return m_fetchId == 0; }, patience);
    m_fetchId = 0;
    if (m_fetched.empty())
        return false;
    PlacePage(list.rows, list.firstRow, m_fetched);
    return true;
}

// ---- Sorting here

static void SortByName(IndexList& rows, bool descending)
{
    const auto name = [](int stock) {
        const char* text = g_stockTable->GetNameByIndex(stock);
        return std::string_view(text ? text : "");
    };
    std::sort(rows.begin(), rows.end(), [&](int a, int b) {
        const int order = name(a).compare(name(b));
        return order ? order < 0 : a < b;
    });
    if (descending)
        std::reverse(rows.begin(), rows.end());
}

IndexList SortGridRows(IndexList rows, const GridSort& sort, const GridSurroundings& around, bool withPairs)
{
    if (sort.column == NameColumn) {
        SortByName(rows, sort.descending);
        return rows;
    }
    if (!sort.IsOn())
        return rows;
    struct Key
    {
        double value;
        std::int16_t stock;
    };
    std::vector<Key> keys;
    IndexList missing;
    keys.reserve(rows.size());
    GridRow row, pair;
    for (const std::int16_t stock : rows) {
        double value = NoCellValue;
        if (row.Read(stock, around)) {
            const CodeRecord* related = withPairs ? FindRelatedHkCodeRecord(row.code) : nullptr;
            if (related && pair.Read(g_stockTable->GetGlobalIndex(related), around))
                row.pair = &pair;
            value = GetSortNumber(row, sort.column);
        }
        if (HasValue(value))
            keys.push_back({ value, stock });
        else
            missing.push_back(stock);
    }
    std::sort(
        keys.begin(), keys.end(), [](const Key& a, const Key& b) { return a.value != b.value ? a.value < b.value : a.stock < b.stock; });
    std::sort(missing.begin(), missing.end());
    if (sort.descending) {
        std::reverse(keys.begin(), keys.end());
        std::reverse(missing.begin(), missing.end());
    }
    std::transform(keys.begin(), keys.end(), rows.begin(), [](const Key& key) { return key.stock; });
    std::copy(missing.begin(), missing.end(), rows.begin() + std::ssize(keys));
    return rows;
}

void CHqGrid::SortRows()
{
    const int selected = GetCurrentStock();
    CalcSurroundings();
    rowOrder = SortGridRows(naturalOrder, m_sort, m_around, GetAhMode());
    KeepSelected(selected);
}

void CHqGrid::QueueRelatedHkRefresh()
{
    IndexList all = rowOrder;
    for (const int stock : rowOrder) {
        const CodeRecord* code = stock >= 0 ? g_stockTable->GetCodeRecord(stock) : nullptr;
        const CodeRecord* related = code ? FindRelatedHkCodeRecord(code) : nullptr;
        if (related && all.size() < GridRowMaximum)
            all.push_back(static_cast<std::int16_t>(g_stockTable->GetGlobalIndex(related)));
    }
    host.QueueRefresh(all);
}

void CHqGrid::QueueMarketRefresh(bool byTimer)
{
    constexpr int oldestByTimer = 60; // seconds
    constexpr int oldestOnOpening = 120;
    const int oldest = byTimer ? oldestByTimer : oldestOnOpening;
    const HWND window = host.GetWindow()->m_hWnd;
    QueueAllQuotesRequestIfDue(oldest, window, host.UnitId);
    QueueAllStatisticsRequestIfDue(oldest, window, host.UnitId);
    if (!byTimer && statModeMultiDay)
        UpdateMultiDayStats();
}
