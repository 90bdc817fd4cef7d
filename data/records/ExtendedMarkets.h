#pragma once

// Numbers of the markets behind Shenzhen and Shanghai, and of the classes of their instruments. The host's tables may name
// further ones.

#include <cstdint>

enum ExtendedMarket {
    WorldIndexMarket = 12,
    HongKongIndexMarket = 27,
    FirstCommodityExchange = 28,
    LastCommodityExchange = 30,
    HongKongMainBoard = 31,
    HongKongWarrantMarket = 32,
    IndexFuturesMarket = 47,
    HongKongGrowthBoard = 48,
    HongKongTrustMarket = 49,
};

// The `kind` of a code record.
enum ExtendedClass : std::uint8_t {
    HongKongClass = 2,
    FuturesClass = 3,
    CurrencyClass = 4,
    IndexClass = 5,
    ForeignShareClass = 6,
    OpenFundClass = 8,
    MoneyFundClass = 9,
    EconomyClass = 10,
    OtherShareClass = 11, // has no intraday data
};
constexpr bool IsOnlyQuoted(int kind) { return kind == CurrencyClass || kind == IndexClass; } // what is traded is other instruments
