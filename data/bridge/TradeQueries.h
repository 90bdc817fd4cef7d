#pragma once

// What the trade client knows of the user's own trading, and what may be done with his orders. Everything is empty, or false,
// without a trade login or where the account may not see it.

#include "data/records/Records.h"
#include "modules/api/TradeRecords.h"
#include "platform/base/Types.h"

#include <string>
#include <vector>

struct [[gnu::packed]] TradeOrderDetail
{
    TradeOrderRecord order; // its time is that of the last deal
    std::int32_t orderTime;
};
static_assert(sizeof(TradeOrderDetail) == 144);

bool IsTradeLoggedIn();

bool MatchTradeRecords(const TradeOrderRecord& a, const TradeOrderRecord& b); // of the same order

// Today's orders with what was dealt of them; direction -1 where something was withdrawn. Null: of all instruments. The
// second list asks the client again for a list of its own.
bool QueryTradeOrders(bool secondList, const CodeRecord* code, std::vector<TradeOrderRecord>& orders);
bool QueryTradeOrderDetails(bool secondList, const CodeRecord* code, std::vector<TradeOrderDetail>& orders); // the first list is also kept
bool QueryTradePositions(bool secondList, std::vector<TradePositionRecord>& positions);
bool QueryTradeAccounts(std::vector<TradeAccountRecord>& accounts);
bool QueryTradeCodeItems(const CodeRecord& code, std::vector<TradeCodeItem>& items); // orders in waiting
bool QueryTradeDeals(bool secondList, const CodeRecord* code, int firstDate, int lastDate, std::vector<TradeDealRecord>& deals);
bool QueryTradeTextInfo(int& value, std::string& text);
bool QueryTodayOrderDeals(std::vector<TradeOrderRecord>& deals); // one record for each deal, of all instruments
TradeClientOptions QueryTradeClientOptions();                    // also without a login

// Each tells the user what the client says to it.
int CancelTradeOrder(HWND owner, const TradeOrderRecord& order);
bool CancelAllOpenOrders(HWND owner, int market, std::string_view code);
enum OwnBlockWay { BlockToTradeClient = 0, BlockFromTradeClient = 1 };
void ExportOwnBlockToTradeClient(HWND owner, OwnBlockWay way);

// The last details of all orders, for lists that show them.
extern std::vector<TradeOrderDetail> TradeOrderCache;
extern std::vector<TradeOrderRecord> TradeDealCache;
void ReleaseTradeCaches();

void ConnectTradeServices(); // the store's lists of held and ordered instruments
