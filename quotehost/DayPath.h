#pragma once

// One day of one instrument in detail: minutes that add up to the day's bar, and trades that add up to a minute. All of
// it is made when asked for, always the same.

#include "quotehost/Chance.h"
#include "quotehost/Futures.h"
#include "quotehost/Market.h"
#include "quotehost/TradingHours.h"

#include <span>

// Who took the price. The numbers go out on the wire.
enum TradeSide : std::uint8_t {
    SideBuy,
    SideSell,
    SideAuction,
};

struct Trade
{
    int second = 0; // of the day
    int price = 0;
    std::uint32_t volume = 0;
    double amount = 0;
    int interestChange = 0; // futures
    std::uint16_t deals = 0;
    std::uint8_t side = SideBuy;
};

// What trades add up to.
struct Turnover
{
    std::uint32_t volume = 0; // lots
    double amount = 0;
    std::uint32_t outer = 0; // lots bought at the ask
    std::uint32_t deals = 0;
    int interestChange = 0;
    Positions positions;

    void Add(const Instrument& instrument, const Trade& trade);
    Turnover& operator+=(const Turnover& other);
};

// Without volume there was no trade, and all prices are the last one.
struct MinuteBar : Turnover
{
    int open = 0; // steps of the price
    int high = 0;
    int low = 0;
    int close = 0;
    std::int64_t correction = 0; // steps that its trades should be worth more than as they were drawn
};

class CDayPath
{
public:
    CDayPath(const CMarket& market, const Instrument& instrument, const DayBar& bar);

    const DayBar& Bar() const { return m_bar; }
    const MinuteBar& Minute(int index) const { return m_minutes[static_cast<size_t>(index)]; }
    std::span<const MinuteBar> Minutes() const { return m_minutes; }

    const TradingHours& Hours() const { return *m_hours; }

    // The trades of one minute, oldest first. That of the opening auction comes before the first minute begins.
    std::vector<Trade> TradesOf(int minute) const;
    // Makes the minutes the exact sums of their trades, and these worth what the bar says. Until then each minute has about
    // its part of the amount, which is good enough for the bars of past days and far cheaper; sides and deals are not known.
    void CountTrades();

private:
    CChance PulseOf(int minute) const;
    void SpreadVolume(CChance& chance);
    void ShiftVolume(std::span<const int> closes);
    void SetPrices(std::span<const int> closes, CChance& chance);
    void SpreadAmount();
    void SpreadInterest();
    double CountTradesOf(size_t minute); // gives their amount

    void PriceTrades(const MinuteBar& minute, std::vector<Trade>& trades, CChance& chance) const;
    double BuyersIn(const MinuteBar& minute) const; // their part of its volume
    void SizeIndexTrades(int minute, std::span<Trade> trades) const;
    void SizeTrades(const MinuteBar& minute, std::span<Trade> trades, CChance& chance) const;
    void SplitInterest(const MinuteBar& minute, std::span<Trade> trades, CChance& chance) const;
    // An index is worth what its members are, a repo its face value whatever its price, and the bars of futures tell no amount.
    bool MeetsAmount() const
    {
        using enum InstrumentKind;
        return !m_instrument->IsIndex() && m_instrument->kind != Repo && m_instrument->kind != Future;
    }
    static std::uint32_t SpareOf(const MinuteBar& minute) { return minute.volume > 0 ? minute.volume - 1 : 0; }
    bool IsSumOfMembers() const { return m_instrument->IsIndex() && !m_instrument->IsExtended(); }

    const Instrument* m_instrument;
    const TradingHours* m_hours;
    DayBar m_bar;
    double m_buyers; // their part of the whole day
    std::vector<MinuteBar> m_minutes;
};

const TradingHours& HoursOf(const Instrument& instrument);

// The part of a day's volume that buyers took, by how far it was traded from the reference.
double BuyersShare(const Instrument& instrument, const DayBar& bar);

constexpr int AuctionOpens = 15; // minutes before the first one at which orders for the opening auction begin
constexpr int AuctionLead = 5;   // minutes between the opening auction's deal and the first minute
