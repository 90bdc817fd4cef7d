#pragma once

// What was traded between two points of the intraday chart, counted from its ticks.

#include "data/quote/ReplyRecords.h"
#include "data/records/Records.h"
#include "data/store/table/TradingTime.h"

#include <map>
#include <span>
#include <vector>

// One span from a minute of the earlier day to one of the later; both belong to it. Days count back from the chart's newest.
struct ZstInterval
{
    int laterDay = 0, laterMinute = 0;
    int earlierDay = 0, earlierMinute = 0;
    std::vector<int> dates; // by day, as far as the earlier one
    bool endsToday = true;  // day 0 is the one being traded
    SessionTable sessions {};

    bool Holds(int day, const TickRecord& tick) const;
    int GetStartMinute() const; // both within the trading hours
    int GetEndMinute() const;
    int CountMinutes() const;
};

// A page that was asked for with an overlap ends with the first ticks that are held already, and with one more for each trade that
// has come since. How many ticks lie before those.
size_t CountEarlierTicks(std::span<const TickRecord> page, std::span<const TickRecord> overlap);

enum TickDirection { BoughtTick = 0, SoldTick = 1, NeutralTick = 2 };

struct ZstBigOrder
{
    int date;
    int minute;
    int price;
    int volume;
    TickDirection direction;
};

// Prices are whole numbers, as ticks have them.
struct ZstIntervalStats
{
    // Ticks come in time order, and each call brings earlier ones than the call before.
    void Count(const CodeRecord& code, const ZstInterval& interval, int day, std::span<const TickRecord> ticks, int threshold);

    struct Level
    {
        double volume = 0, bought = 0, sold = 0;
    };

    int m_tradeCount = 0;
    int m_startPrice = 0, m_endPrice = 0, m_highPrice = 0, m_lowPrice = 0;
    double m_volume = 0, m_amount = 0;
    double m_innerVolume = 0, m_outerVolume = 0;
    int m_bigCount = 0, m_bigBuyCount = 0, m_bigSellCount = 0;
    double m_bigVolume = 0, m_bigBuyVolume = 0, m_bigSellVolume = 0;
    std::vector<ZstBigOrder> m_bigOrders; // the newest first
    std::map<int, Level> m_priceLevels;

private:
    void TakePrice(int price, int volume, TickDirection direction);
    void TakeBigOrder(const ZstBigOrder& order);
};
