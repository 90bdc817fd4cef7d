#pragma once

// Orders at a level of the order book. The trade client gets price and quantity for its form; the user sends the order there.

#include "data/records/Records.h"
#include "modules/api/TradeRecords.h"

void PlaceLevelOrder(int level, const CodeRecord& record, TradeAction kind);

// What the user has chosen in the trade client; all off where it doesn't answer.
extern TradeStrategySettings g_tradeStrategySettings;
void LoadTradeStrategySettings();
