#pragma once

// Spread trading: the instruments between which it is allowed, and the open batches of the trade client.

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

struct [[gnu::packed]] ArbitrageBatch
{
    std::int32_t number;
    char value4;
    double openingSpread;
    double spread; // now
    double profit; // floating
    char value29;
    std::int16_t firstMarket;
    char firstCode[32];
    std::int32_t quantity;
    char reserved68[40];
    std::int16_t secondMarket;
    char secondCode[75];
};
static_assert(sizeof(ArbitrageBatch) == 185 && offsetof(ArbitrageBatch, openingSpread) == 5 && offsetof(ArbitrageBatch, firstMarket) == 30);
static_assert(offsetof(ArbitrageBatch, quantity) == 64 && offsetof(ArbitrageBatch, secondMarket) == 108);

// With their spreads at the last prices; empty without a trade login.
std::vector<ArbitrageBatch> QueryArbitrageBatches(int query = -1);

// Sends the orders that close an open batch, or withdraws it. False: the trade client may have given a reason.
enum BatchOperation { CloseBatch = 0, CancelBatch = 1 };
bool SubmitTradeBatch(BatchOperation operation, int batch, std::string& reason);
