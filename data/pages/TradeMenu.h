#pragma once

// The orders that menus of pages offer. The main frame carries them out for the instrument in front.

#include "data/ids/FrameCommands.h"
#include "platform/ui/Menu.h"

struct CodeRecord;

// What the trade client can do; all off without one.
struct TradeAbilities
{
    bool canTrade = false;
    bool hasCredit = false;
    bool hasOnlyMainMarkets = false; // no extended markets, no baskets
    bool hasInformation = false;
};
extern TradeAbilities g_tradeAbilities;
inline bool g_bDblClickOrder = false; // a double click on a price of the book orders; else a click opens the menu

bool CanOrder(const CodeRecord* code); // there is a trade client, and it takes orders for this instrument

// The best price of a side has place 0.
int CommandAtBid(TradeCommand order, int place);
int CommandAtAsk(TradeCommand order, int place);

// Adds orders at the top of the menu. The levels are places in the book, -1: none. From lastPrice 0 on, the last price is offered too.
void AddTradeMenuItems(CMenu& menu, int askLevel, int bidLevel, int lastPrice, bool isExtended, bool withGeneral);

// Baskets and open funds have no book: their two orders, at the top. False for all others.
bool InsertOrdersWithoutBook(CMenu& menu, const CodeRecord* code);

// For a row of a list: at the best price of the other side, where there is a book.
void AppendQuickOrders(CMenu& menu, const CodeRecord* code);
