#include "data/grids/GridPages.h"

#include "data/grids/HqGridUnit.h"
#include "data/pages/PageServices.h"
#include "data/quote/ProtocolLists.h"
#include "data/store/LinkState.h"
#include "data/store/table/DsMarkets.h"
#include "platform/base/Text.h"

#include <array>

namespace
{

constexpr std::uint16_t MainPageTag = 10;
constexpr std::uint16_t ExtendedPageTag = 11;
constexpr std::uint16_t ExtendedListTag = 41;

// Tells replies to different requests apart. Some pages use one id for all their requests, so the tag counts as well.
constexpr std::uint32_t TicketOf(std::uint16_t id, int tag) { return std::uint32_t { id } << 16 | static_cast<std::uint16_t>(tag); }

IndexList DecodeStocks(int link)
{
    IndexList stocks;
    if (link == 0) {
        std::array<DeliveredListQuote, GridPageMaximum> quotes;
        const int count = g_quoteProtocol->DecodeQuoteList(quotes);
        for (const DeliveredListQuote& one : std::span(quotes).first(static_cast<size_t>(count)))
            stocks.push_back(static_cast<std::int16_t>(g_stockTable->GetCodeIndex(text::Field(one.code), one.market)));
    } else {
        std::array<wire::ExtInstrument, GridPageMaximum> codes;
        const int count = g_quoteProtocol->DecodeExtQuotes(codes);
        for (const wire::ExtInstrument& one : std::span(codes).first(static_cast<size_t>(count)))
            stocks.push_back(
                static_cast<std::int16_t>(g_stockTable->GetGlobalIndex(g_stockTable->FindDsRecord(one.market, text::Field(one.code)))));
    }
    return stocks;
}

// The host's order for a page of rows. The others keep theirs, so that every instrument stays in the list once.
void PlacePage(IndexList& rows, int firstRow, std::span<const std::int16_t> stocks)
{
    std::vector<bool> isDelivered(32768);
    IndexList page;
    for (const std::int16_t stock : stocks) {
        if (stock < 0 || isDelivered[static_cast<size_t>(stock)])
            continue;
        isDelivered[static_cast<size_t>(stock)] = true;
        page.push_back(stock);
    }
    const size_t count = std::max(rows.size(), page.size());
    std::erase_if(rows, [&](int stock) { return stock >= 0 && isDelivered[static_cast<size_t>(stock)]; });
    rows.insert(rows.begin() + std::min<std::ptrdiff_t>(firstRow, std::ssize(rows)), page.begin(), page.end());
    rows.resize(std::min(rows.size(), count));
}

} // namespace

Asker CGridPages::GetAsker(bool isExtended, int tag) { return m_host.GetAsker(isExtended, tag, m_serial++); }

std::uint32_t CGridPages::Request(const Page& page, int count, bool isBackground)
{
    const bool isExtended = page.category >= CategoryExtended;
    const int order = !page.sort.IsOn() ? 0 : page.sort.descending ? 1 : 2;
    Asker asker = GetAsker(isExtended, isExtended ? ExtendedPageTag : MainPageTag);
    asker.isBackground = isBackground;
    const CAsking host = ::Ask(asker);
    m_isRefused[isExtended] = !(isExtended ? host->RequestExt9216(g_dsMarkets[static_cast<size_t>(page.category - CategoryExtended)].market,
                                    page.sort.column, page.first, count, std::max(order, 1))
                                           : host->RequestSortedPage(page.category, page.sort.column, page.first, count, order));
    return TicketOf(asker.id, asker.tag);
}

void CGridPages::Ask(const Page& page, int count, bool isBackground)
{
    m_isWaiting = true;
    const std::uint32_t ticket = Request(page, count, isBackground);
    if (!m_isRefused[page.category >= CategoryExtended])
        Remember(ticket, page);
}

void CGridPages::Remember(std::uint32_t ticket, const Page& page)
{
    constexpr size_t remembered = 16;
    m_questions.push_back({ ticket, page });
    if (m_questions.size() > remembered)
        m_questions.pop_front();
}

void CGridPages::AskForQuotes(
    const Page& page, std::span<const wire::ListItem> main, std::span<const wire::ExtInstrument> extended, bool isBackground, Links links)
{
    const auto ask = [&](bool isExtended, const auto& request) {
        Asker asker = GetAsker(isExtended, isExtended ? ExtendedListTag : MainPageTag);
        asker.isBackground = isBackground;
        m_isWaiting = true;
        const bool isSent = request(::Ask(asker)) != 0;
        if (page.isSortedByHost) // then these are guests on it
            return;
        if (isSent)
            Remember(TicketOf(asker.id, asker.tag), page);
        m_isRefused[isExtended] = !isSent;
    };
    if (!extended.empty() && g_bDsConnected && links[1])
        ask(true, [&](const CAsking& host) { return host->RequestExtQuotes(extended, true); });
    if (!main.empty() && g_bHqConnected && links[0])
        ask(false, [&](const CAsking& host) { return host->RequestQuoteList(main); });
}

bool CGridPages::IsReply(int link)
{
    const int tag = g_replies[link].header.routingTag;
    return link == 0 ? tag == MainPageTag : tag == ExtendedPageTag || tag == ExtendedListTag;
}

// If the user has sorted, scrolled or changed the category since a page was asked for, its quotes are still good, but not its order.
bool CGridPages::TakeReply(int link, const Page& shown, IndexList& rows)
{
    const ReplyHeader header = g_replies[link].header;
    const std::uint32_t ticket = TicketOf(header.requestId, header.routingTag);
    IndexList stocks = DecodeStocks(link);
    m_isWaiting = false;
    if (m_fetchTicket && ticket == m_fetchTicket) {
        m_fetchTicket = 0;
        m_fetched = std::move(stocks);
        return false;
    }
    const auto asked =
        std::find_if(m_questions.rbegin(), m_questions.rend(), [ticket](const Question& one) { return one.ticket == ticket; });
    if (asked == m_questions.rend() || asked->page != shown)
        return false;
    if (shown.isSortedByHost)
        PlacePage(rows, shown.first, stocks);
    return true;
}

bool CGridPages::Fetch(GridRowList& list)
{
    const bool isExtended = list.category >= CategoryExtended;
    if (!IsCodePageKind(list) || !g_quoteProtocol || !(isExtended ? g_bDsConnected : g_bHqConnected)
        || (isExtended && list.category - CategoryExtended >= std::ssize(g_dsMarkets)))
        return false;
    m_fetched.clear();
    const GridSort sort { list.sortState ? list.sortColumn : int { CodeColumn }, list.sortState != 2 };
    m_fetchTicket = Request({ list.category, sort, list.firstRow }, GridPageMaximum, false);
    // The program stands still meanwhile. A host that has been silent for longer than it is usually left alone gets little time.
    const int silentAfter = isExtended ? 25 : 10; // seconds
    const bool isSilent = g_quoteConnections[isExtended]->GetIdleTicks() > silentAfter;
    WaitWithoutInput([this] { return m_fetchTicket == 0; }, isSilent ? 200 : 2000);
    m_fetchTicket = 0;
    if (m_fetched.empty())
        return false;
    PlacePage(list.rows, list.firstRow, m_fetched);
    return true;
}

// The host tells who stands in a row, but not in which row somebody stands. The figures of a page tell on which side of it he is to be
// looked for, at first nearby. They may have changed meanwhile, and many may be equal: where they lead past him, all rows are searched
// from there outwards.
bool CGridPages::FetchRowOf(int stock, int lastRow, const GridSurroundings& around, GridRowList& list)
{
    constexpr std::uint64_t patience = 2000;
    const std::uint64_t begun = GetTickCount();
    const auto isInTime = [begun] { return GetTickCount() - begun < patience; };
    const GridSort sort { list.sortColumn, list.sortState != 2 };
    PlacePage(list.rows, lastRow, IndexList { static_cast<std::int16_t>(stock) }); // until the host tells another one
    int start = lastRow - GridPageMaximum / 2;
    for (int low = 0, high = list.rowCount, reach = GridPageMaximum; low < high && isInTime(); reach *= 2) {
        list.firstRow = std::clamp(start, low, std::max(low, high - GridPageMaximum));
        if (!Fetch(list))
            return false;
        if (std::ranges::count(m_fetched, stock))
            return true;
        const bool isAbove = SortGridRows({ static_cast<std::int16_t>(stock), m_fetched.front() }, sort, around, false).front() == stock;
        (isAbove ? high : low) = list.firstRow + (isAbove ? 0 : GridPageMaximum);
        const int middle = (low + high - GridPageMaximum) / 2;
        start = isAbove ? std::max(middle, high - reach) : std::min(middle, low + reach - GridPageMaximum);
    }
    for (int step = 0; step / 2 * GridPageMaximum < list.rowCount + GridPageMaximum && isInTime(); ++step) {
        const int away = (step + 1) / 2 * GridPageMaximum, first = start + (step % 2 ? away : -away);
        if (first + GridPageMaximum <= 0 || first >= list.rowCount)
            continue;
        list.firstRow = std::max(first, 0);
        if (!Fetch(list))
            return false;
        if (std::ranges::count(m_fetched, stock))
            return true;
    }
    return false;
}
