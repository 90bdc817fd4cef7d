#pragma once

// One day of one instrument in detail: minutes that add up to the day's bar, and trades that add up to a minute. All of
// it is made when asked for, always the same.

#include "quotehost/Chance.h"
#include "quotehost/Market.h"
#include "quotehost/TradingHours.h"

#include <span>

struct MinuteBar
{
    int open = 0; // steps of the price
    int high = 0;
    int low = 0;
    int close = 0;
    std::uint32_t volume = 0; // lots; 0: no trade, all prices are the last one
    double amount = 0;
    std::uint32_t outer = 0; // lots bought at the ask, and deals: known after CountTrades
    std::uint32_t deals = 0;
};

struct Trade
{
    int second = 0; // of the day
    int price = 0;
    std::uint32_t volume = 0;
    std::uint16_t deals = 0;
    std::uint8_t side = 0; // 0 buy, 1 sell, 2 auction
};

class CDayPath
{
public:
    CDayPath(const CMarket& market, const Instrument& instrument, const DayBar& bar);

    const DayBar& Bar() const { return m_bar; }
    const MinuteBar& Minute(int index) const { return m_minutes[static_cast<size_t>(index)]; }
    std::span<const MinuteBar> Minutes() const { return m_minutes; }

    const TradingHours& Hours() const { return *m_hours; }

    // The trades of one minute, oldest first. Those of the opening auction come before the first minute begins.
    std::vector<Trade> TradesOf(int minute) const;
    void CountTrades();

private:
    void SpreadVolume(CChance& chance);
    void DrawPrices(const CMarket& market, CChance& chance);
    void SpreadAmount();

    const Instrument* m_instrument;
    const TradingHours* m_hours;
    DayBar m_bar;
    std::vector<MinuteBar> m_minutes;
};

const TradingHours& HoursOf(const Instrument& instrument);

constexpr int AuctionOpens = 15; // minutes before the first one at which orders for the opening auction begin
constexpr int AuctionLead = 5; // minutes between the opening auction's deal and the first minute
