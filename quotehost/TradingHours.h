#pragma once

// When a market trades, in minutes of the day. Trading minutes are numbered without the pauses.

#include <span>

struct TradingHours
{
    struct Session
    {
        int open;
        int close;
    };
    Session sessions[4];

    constexpr int Minutes() const
    {
        int minutes = 0;
        for (auto session : sessions)
            minutes += session.close - session.open;
        return minutes;
    }
    // The minute of the day at which a trading minute begins.
    constexpr int StartOf(int index) const
    {
        for (auto session : sessions) {
            if (index < session.close - session.open)
                return session.open + index;
            index -= session.close - session.open;
        }
        return sessions[0].open;
    }
    // Trading minutes that are over at this minute of the day.
    constexpr int Passed(int minuteOfDay) const
    {
        int passed = 0;
        for (auto session : sessions)
            if (session.close > session.open && minuteOfDay > session.open)
                passed += (minuteOfDay < session.close ? minuteOfDay : session.close) - session.open;
        return passed;
    }
    constexpr int Open() const { return sessions[0].open; }
    constexpr int Close() const
    {
        int close = 0;
        for (auto session : sessions)
            close = session.close > close ? session.close : close;
        return close;
    }
};

constexpr TradingHours StockHours { { { 570, 690 }, { 780, 900 } } };

// Of the extended markets, by number of the time record.
std::span<const TradingHours> ExtendedHours();
