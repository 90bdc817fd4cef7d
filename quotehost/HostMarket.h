#pragma once

// The made-up market as a host serves it: the board of the moment, and any past day.

#include "quotehost/HostClock.h"
#include "quotehost/QuoteBoard.h"

#include <deque>

class CHostMarket
{
public:
    // The market is that of the clock's date.
    CHostMarket(std::uint64_t seed, bool isSmall, const CHostClock& clock);

    // Of this moment. Before the new day is prepared, and on days without trade, it shows the last close.
    std::shared_ptr<const CQuoteBoard> Board();

    // A past day of an instrument; null for a day on which it was not listed or the market was closed.
    static std::unique_ptr<CInstrumentDay> DayOf(const CQuoteBoard& board, const Instrument& instrument, int date);

    // The order flow of one market on one day: records of all its shares. Null on a day without trade.
    std::shared_ptr<const std::string> DayStatistics(const CQuoteBoard& board, int market, int date);

private:
    struct TradingMoment
    {
        int day;
        int dayOfNight; // of markets that trade past midnight
        int second;     // of the day, which runs on until the next one begins
    };
    TradingMoment MomentOf(const HostTime& now) const;

    MarketSettings m_settings;
    const CHostClock& m_clock;
    const CTradingCalendar m_calendar;

    std::mutex m_lock;
    std::shared_ptr<const CMarket> m_market;
    std::shared_ptr<const CTradingDay> m_day;
    std::shared_ptr<const CQuoteBoard> m_board;
    std::chrono::steady_clock::time_point m_madeAt;

    struct StatisticsPack
    {
        int market;
        int date;
        std::shared_ptr<const std::string> bytes;
    };
    std::mutex m_packLock;
    std::deque<StatisticsPack> m_packs; // clients fetch them in pieces
};
