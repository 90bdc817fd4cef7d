#pragma once

// Spread trading: the instruments between which it is allowed, and the open batches of the trade client.

#include "data/records/Records.h"
#include "modules/api/TradeRecords.h"

#include <cstddef>
#include <cstdint>
#include <string>
#include <vector>

struct [[gnu::packed]] ArbitrageSet
{
    static constexpr int Room = 5;
    std::int16_t count;
    std::int16_t orders[Room];
    std::int16_t markets[Room];
    char codes[Room][11];       // "N/A" for what the stock table doesn't know
    std::int32_t ratios[Room];  // units of this leg for one spread unit
    std::uint8_t isIndex[Room]; // the HS300, added by default
};
static_assert(sizeof(ArbitrageSet) == 102 && offsetof(ArbitrageSet, codes) == 22 && offsetof(ArbitrageSet, ratios) == 77);

// The user's set, or the current index futures with the index behind them; how many.
int LoadArbitragePair(ArbitrageSet& set, int maximum);

// With their spreads at the last prices; empty without a trade login.
std::vector<ArbitrageBatch> QueryArbitrageBatches(int query = -1);

// Sells the first and buys the second. The number of the batch; else -1, with a message unless the user knows why.
int PlaceArbitrageOrder(const CodeRecord* first, float firstPrice, const CodeRecord* second, float secondPrice, std::string& message);
bool SendArbitrageBatchCommand(bool cancel, int batch, std::string& message); // or closes it
