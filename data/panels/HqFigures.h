#pragma once

// What the quote panel shows of an instrument of Shenzhen or Shanghai, computed from its last snapshot. What isn't known is
// 0: nothing is drawn for it.

#include "data/pages/unit/Unit.h"
#include "data/panels/MarketStatistics.h"

#include <array>

constexpr int BookLevels = 5;

struct BookLevel
{
    float price = 0;
    std::int32_t volume = 0;
    bool operator==(const BookLevel&) const = default;
};

struct OrderBook
{
    std::array<BookLevel, BookLevels> bids, asks; // the best first
    bool operator==(const OrderBook&) const = default;
    bool IsLocked() const; // both sides at one price, as in a call auction
};
OrderBook GetOrderBook(const QuoteRecord& quote);

// Quotes of lists tell five levels alone. The deeper ones are then those of an older quote, and may lie among the five.
void DropOldDepth(const QuoteRecord& quote, QuoteDepthRecord& depth);

struct OrderBalance
{
    double bids = 0;
    double asks = 0;
    double Ratio() const { return bids + asks > 0 ? (bids - asks) * 100 / (bids + asks) : 0; }
    int Difference() const;
};
OrderBalance GetOrderBalance(const QuoteRecord& quote, int levels, const QuoteDepthRecord* depth = nullptr);

struct DayPrices
{
    float prevClose = 0, open = 0, high = 0, low = 0;
    float last = 0;
    float change = 0;
    double changePercent = 0, amplitude = 0;
};

struct StockFigures : DayPrices
{
    // The day
    float price = 0; // the last one; during the call auction the price at which it would end
    float average = 0;
    std::uint32_t volume = 0, currentVolume = 0, outerVolume = 0, innerVolume = 0;
    float amount = 0;
    double volumeRatio = 0;
    int trades = 0;
    OrderBook book;
    OrderBalance balance;
    float limitUp = 0, limitDown = 0;

    // The company or fund
    double priceEarnings = 0;
    double turnover = 0;                    // percent
    float totalShares = 0, floatShares = 0; // in units of 10,000
    double netAssets = 0;                   // per share; funds: net value
    double earnings = 0;                    // per share
    double marketValue = 0;

    // What only some kinds have
    float accruedInterest = 0;
    double yield = 0;   // to maturity, percent
    float netValue = 0; // of now
    float prevNetValue = 0;
    double leverage = 0, intrinsic = 0, premium = 0; // warrants

    bool IsEmpty() const; // nothing was traded or ordered yet
};
StockFigures CalcStockFigures(const CUnit& unit, const QuoteRecord& quote, const QuoteDepthRecord& depth);

// Sums over an index's market; cross-market ones have those of both.
struct IndexFigures : DayPrices
{
    std::uint32_t volume = 0;
    float amount = 0;
    double aShares = 0, bShares = 0, treasuryBonds = 0, funds = 0, warrants = 0, bonds = 0; // amounts
    int rising = 0, falling = 0;
    double turnover = 0; // percent
    float tickRise = 0;
    double bestBids = 0, bestAsks = 0, bids = 0, asks = 0; // waiting orders, in units of 10,000
};
IndexFigures CalcIndexFigures(const CUnit& unit, const QuoteRecord& quote, const MarketStatistics& statistics);
