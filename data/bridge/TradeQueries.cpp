/*
 * Asks the trade client for the user's orders, deals, positions and accounts, and sends it
 * cancellations and the own block. Each request reaches TC_DoPellamGN through Ask, for lists, or
 * AskOnce, for a single answer. The queries that need a login empty their output first and then
 * test a switch and the login, so a false result leaves nothing stale behind. Orders and deals
 * arrive as separate lists and are joined by AddDeals. QueryTradeOrderDetails fills the two
 * caches, which tradeOrderList later reads without asking again.
 */
#include "data/bridge/TradeQueries.h"

#include "data/bridge/ModuleCallbacks.h"
#include "data/bridge/ModuleEntries.h"
#include "data/quote/AccountCaches.h"
#include "data/store/settings/GlobalState.h"
#include "data/store/ShellServices.h"
#include "data/store/table/StockTable.h"
#include "platform/base/Text.h"
#include "platform/ui/KeyGuard.h"

#include <algorithm>
#include <cstring>

std::vector<TradeOrderDetail> TradeOrderCache;
std::vector<TradeOrderRecord> TradeDealCache;

// Only bit 0 of the status means a login. Both entries are tested for null here, so code behind
// this check calls TC_DoPellamGN without a test of its own.
bool IsTradeLoggedIn() { return TC_GetJyStatus && TC_DoPellamGN && (TC_GetJyStatus(nullptr, nullptr, 0) & 1); }

namespace
{

constexpr size_t mostOrders = 3000, mostPositions = 500, mostAccounts = 30, mostItems = 200;

// The length goes in as the size of the buffer in bytes and comes back as the bytes that were
// filled. For orders that is 3000 records of 140 bytes, 420000 in all.
template <typename Record>
std::vector<Record> Ask(int request, const void* asked, size_t askedSize, size_t most)
{
    std::vector<Record> records(most);
    int length = static_cast<int>(most * sizeof(Record));
    if (!TC_DoPellamGN(request, asked, static_cast<int>(askedSize), records.data(), &length, 0))
        length = 0;
    // The length may be negative, too large or end within a record: below 0 counts as 0, the
    // division drops a broken record, and the cap stops resize from adding blank ones. With orders
    // of 140 bytes, 300 bytes give 2 records.
    records.resize(std::min(static_cast<size_t>(std::max(length, 0)) / sizeof(Record), most));
    return records;
}

// Callers hand in an initialised answer, because some of them read it without looking at the
// result. A call that succeeds but fills no bytes still counts as failed.
template <typename Answer>
bool AskOnce(int request, const void* asked, size_t askedSize, Answer& answer)
{
    int length = sizeof answer;
    return TC_DoPellamGN(request, asked, static_cast<int>(askedSize), &answer, &length, 0) && length > 0;
}

TradeQueryRecord QueryOf(const CodeRecord* code, bool isOrderQuery)
{
    TradeQueryRecord query { .isOrderQuery = isOrderQuery, .firstDate = g_state.tradingDate, .lastDate = g_state.tradingDate };
    if (code) {
        query.market = static_cast<std::int8_t>(code->market);
        text::SetField(query.code, text::Field(code->code));
    }
    return query;
}

std::vector<TradeOrderRecord> AskForOrders(int request, const CodeRecord* code)
{
    const TradeQueryRecord query = QueryOf(code, true);
    return Ask<TradeOrderRecord>(request, &query, sizeof query, mostOrders);
}

// Adds up the order's deals; true when a part of it was withdrawn.
bool AddDeals(TradeOrderRecord& order, const std::vector<TradeOrderRecord>& deals)
{
    bool isWithdrawn = false;
    // What the client sent as dealt is dropped and rebuilt from the deals, where a withdrawal has
    // a negative quantity. Deals of 300, 200 and -100 give 400 and true. Price and time come from
    // the last positive deal in the list.
    order.dealt = 0;
    order.dealPrice = 0;
    for (const TradeOrderRecord& deal : deals) {
        if (!MatchTradeRecords(order, deal))
            continue;
        order.dealt += deal.dealt;
        isWithdrawn |= deal.dealt < 0;
        if (deal.dealt > 0) {
            order.dealPrice = deal.dealPrice;
            order.time = deal.time;
        }
    }
    return isWithdrawn;
}

std::vector<ShellServices::TradeCode> CodesOf(const std::vector<TradeOrderRecord>& orders)
{
    std::vector<ShellServices::TradeCode> codes;
    for (const TradeOrderRecord& order : orders)
        codes.push_back({ std::string(text::Field(order.code)), order.market });
    return codes;
}

} // namespace

bool MatchTradeRecords(const TradeOrderRecord& a, const TradeOrderRecord& b)
{
    // An order is identified by every byte in front of market, so a field added or moved there
    // changes which deals belong to which order.
    return std::memcmp(&a, &b, offsetof(TradeOrderRecord, market)) == 0;
}

// ---- Queries

bool QueryTradeOrders(bool secondList, const CodeRecord* code, std::vector<TradeOrderRecord>& orders)
{
    orders.clear();
    if (!TradeQueryEnabled || !IsTradeLoggedIn())
        return false;
    orders = AskForOrders(secondList ? TradeOrdersAgain : TradeOrders, code);
    const auto deals = AskForOrders(secondList ? TradeOrderDealsAgain : TradeOrderDeals, code);
    // The -1 replaces the direction that the client sent, and CancelAllOpenOrders passes such
    // orders over.
    for (TradeOrderRecord& order : orders)
        if (AddDeals(order, deals))
            order.direction = -1;
    return true;
}

bool QueryTradeOrderDetails(bool secondList, const CodeRecord* code, std::vector<TradeOrderDetail>& orders)
{
    orders.clear();
    if (!TradeDetailEnabled || !IsTradeLoggedIn())
        return false;
    const auto deals = AskForOrders(secondList ? TradeOrderDealsAgain : TradeOrderDeals, code);
    for (TradeOrderRecord& order : AskForOrders(secondList ? TradeOrdersAgain : TradeOrders, code)) {
        // Taken before AddDeals, which replaces the time with that of the last deal.
        const std::int32_t ordered = order.time;
        AddDeals(order, deals);
        orders.push_back({ order, ordered });
    }
    // Both caches change together, so the deals kept are those the orders were summed from. A
    // refused query has returned earlier and leaves them as they were.
    if (!secondList) {
        TradeOrderCache = orders;
        TradeDealCache = deals;
    }
    return true;
}

bool QueryTradePositions(bool secondList, std::vector<TradePositionRecord>& positions)
{
    constexpr std::int16_t all = 0;
    positions.clear();
    if (!TradeQueryEnabled || !IsTradeLoggedIn())
        return false;
    positions = Ask<TradePositionRecord>(secondList ? TradePositionsAgain : TradePositions, &all, sizeof all, mostPositions);
    return true;
}

bool QueryTradeAccounts(std::vector<TradeAccountRecord>& accounts)
{
    constexpr std::int16_t all = 0;
    accounts.clear();
    if (!TradeQueryEnabled || !IsTradeLoggedIn())
        return false;
    accounts = Ask<TradeAccountRecord>(TradeAccounts, &all, sizeof all, mostAccounts);
    return true;
}

bool QueryTradeCodeItems(const CodeRecord& code, std::vector<TradeCodeItem>& items)
{
    items.clear();
    if (!TradeQueryEnabled || !IsTradeLoggedIn())
        return false;
    // The client is asked without an argument, and the choice is made here. The exchange is one
    // higher than the market, so market 1 takes exchange 2; an exchange of 0 matches by code
    // alone.
    items = Ask<TradeCodeItem>(TradePresetOrders, nullptr, 0, mostItems);
    std::erase_if(items, [&code](const TradeCodeItem& item) { // two bonds may share a code
        return text::Field(item.code) != text::Field(code.code) || (item.exchange && item.exchange != code.market + 1);
    });
    return true;
}

bool QueryTradeDeals(bool secondList, const CodeRecord* code, int firstDate, int lastDate, std::vector<TradeDealRecord>& deals)
{
    deals.clear();
    if (!TradeDetailEnabled || !IsTradeLoggedIn())
        return false;
    TradeQueryRecord query = QueryOf(code, false);
    query.firstDate = firstDate;
    query.lastDate = lastDate;
    deals = Ask<TradeDealRecord>(secondList ? TradeDealsAgain : TradeDeals, &query, sizeof query, mostOrders);
    return true;
}

bool QueryTradeTextInfo(int& value, std::string& text)
{
    constexpr int account = 5;
    const TradeTextRequest request { .kind = account };
    TradeTextAnswer answer { .kind = account };
    value = 0;
    text.clear();
    // An empty text counts as no answer, so value stays 0 even if the client filled one in.
    if (!TradeDetailEnabled || !IsTradeLoggedIn() || !AskOnce(TradeText, &request, sizeof request, answer) || !answer.text[0])
        return false;
    value = answer.value;
    text = text::Cut(text::Field(answer.text), sizeof answer.text - 1);
    return true;
}

bool QueryTodayOrderDeals(std::vector<TradeOrderRecord>& deals)
{
    deals.clear();
    if (!TradeQueryEnabled || !IsTradeLoggedIn())
        return false;
    deals = AskForOrders(TradeOrderDealsAgain, nullptr);
    return true;
}

TradeClientOptions QueryTradeClientOptions()
{
    TradeClientOptions options {};
    // No login check has run here, so the entry is tested before AskOnce calls it. A failed call
    // gives fresh defaults, not an answer that may be half filled.
    return TC_DoPellamGN && AskOnce(TradeOptions, nullptr, 0, options) ? options : TradeClientOptions {};
}

// ---- Actions

int CancelTradeOrder(HWND owner, const TradeOrderRecord& order)
{
    if (!TradeQueryEnabled || !IsTradeLoggedIn())
        return 0;
    TradeCancelRequest request {};
    std::memcpy(request.key, order.key, sizeof request.key);
    std::memcpy(request.account, order.account, sizeof request.account);
    std::memcpy(request.number, order.number, sizeof request.number);
    TradeCancelAnswer answer {};
    // The result is not tested: if the zeroed answer stays untouched, no box appears and 0 is
    // returned.
    AskOnce(TradeCancel, &request, sizeof request, answer);
    if (const std::string said(text::Field(answer.text)); !said.empty())
        ShowMessageBox(owner, said, (answer.isCancelled ? MB_ICONINFORMATION : MB_ICONWARNING) | MB_PASSING);
    return answer.isCancelled;
}

bool CancelAllOpenOrders(HWND owner, int market, std::string_view code)
{
    const CodeRecord* record = g_stockTable->FindCodeRecord(code, market);
    std::vector<TradeOrderRecord> orders;
    if (!record || !TradeDetailEnabled || !QueryTradeOrders(false, record, orders))
        return false;
    const std::string name(text::Field(record->name));
    std::vector<TradeCancelItem> items;
    // An order of 1000 with 600 dealt and -400 withdrawn sums to 200 and would look open; only the
    // direction of -1 from QueryTradeOrders keeps it out.
    for (const TradeOrderRecord& order : orders) {
        // What was withdrawn once is not open any more, however little of it was dealt.
        if (order.direction < 0 || order.dealt < 0 || order.dealt >= order.quantity)
            continue;
        TradeCancelItem& item = items.emplace_back(TradeCancelItem {});
        text::SetField(item.key, text::Field(order.key));
        text::SetField(item.account, text::Field(order.account));
        text::SetField(item.number, text::Field(order.number));
    }
    TradeCancelCounts counts {};
    // All items travel in one request, and only the byte size tells their number. True means that
    // the client answered, not that each order was cancelled.
    if (items.empty() || !AskOnce(TradeCancelMany, items.data(), items.size() * sizeof(TradeCancelItem), counts))
        return false;
    const bool areAllDone = counts.succeeded == counts.submitted;
    ShowMessageBox(owner, text::Format("一键撤单提交%d笔,成功%d笔", counts.submitted, counts.succeeded),
        (areAllDone ? MB_ICONINFORMATION : MB_ICONWARNING) | MB_PASSING, true, name);
    return true;
}

void ExportOwnBlockToTradeClient(HWND owner, OwnBlockWay way)
{
    if (!IsTradeLoggedIn()) {
        ShowMessageBox(owner, "交易未登录,请先登录交易后,再进行相关的操作!", MB_OK | MB_ICONERROR);
        return;
    }
    TradeBlockRequest request { .mode = way };
    text::SetField(request.name, "自选股");
    text::SetField(request.file, g_strUserPath + "blocknew\\ZXG.blk");
    text::SetField(request.groupNumber, "1");
    text::SetField(request.groupName, "第一组");
    TradeBlockAnswer answer {};
    AskOnce(TradeOwnBlock, &request, sizeof request, answer);
    if (const std::string said(text::Field(answer.text)); !said.empty())
        ShowMessageBox(owner, said, MB_OK | MB_ICONINFORMATION);
    constexpr short reloadBlocks = 20;
    if (way == BlockFromTradeClient && answer.hasChanged)
        OnModuleCommand(nullptr, -1, nullptr, 0, reloadBlocks, 0, 0);
}

void ReleaseTradeCaches()
{
    TradeOrderCache = {};
    TradeDealCache = {};
}

void ConnectTradeServices()
{
    g_shell.isTradeLoggedIn = IsTradeLoggedIn;
    // The query's result can be ignored, since a refused one leaves the list empty. This and
    // tradeOrders ask the client at each call.
    g_shell.tradePositions = [] {
        std::vector<TradePositionRecord> positions;
        QueryTradePositions(false, positions);
        std::vector<ShellServices::TradeCode> codes;
        for (const TradePositionRecord& position : positions)
            codes.push_back({ std::string(text::Field(position.code)), position.market });
        return codes;
    };
    g_shell.tradeOrders = [] {
        std::vector<TradeOrderRecord> orders;
        QueryTradeOrders(false, nullptr, orders);
        return CodesOf(orders);
    };
    // Reads the cache only, so it gives the orders as they were at the last detail query of the
    // first list.
    g_shell.tradeOrderList = [] {
        std::vector<TradeOrderRecord> orders;
        for (const TradeOrderDetail& detail : TradeOrderCache)
            orders.push_back(detail.order);
        return CodesOf(orders);
    };
    g_shell.tradeAccountCount = [] {
        std::vector<TradeAccountRecord> accounts;
        QueryTradeAccounts(accounts);
        return static_cast<int>(accounts.size());
    };
}
