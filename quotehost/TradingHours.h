#pragma once

// When a market trades, in minutes since the midnight before the day's first one: where a day begins in the evening, 1470 is
// half past the next midnight. Trading minutes are numbered without the pauses.

#include <span>

constexpr int MinutesOfClock = 24 * 60;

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
    // The minute at which a trading minute begins.
    constexpr int StartOf(int index) const
    {
        for (auto session : sessions) {
            if (index < session.close - session.open)
                return session.open + index;
            index -= session.close - session.open;
        }
        return sessions[0].open;
    }
    // What the clock shows when a trading minute ends.
    constexpr int ClockAtEndOf(int index) const { return (StartOf(index) + 1) % MinutesOfClock; }
    // Trading minutes that are over at this minute.
    constexpr int Passed(int minute) const
    {
        int passed = 0;
        for (auto session : sessions)
            if (session.close > session.open && minute > session.open)
                passed += (minute < session.close ? minute : session.close) - session.open;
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
    constexpr bool RunsPastMidnight() const { return Close() > MinutesOfClock; }
};

constexpr TradingHours StockHours { { { 570, 690 }, { 780, 900 } } };

// Of the extended markets, by number of the time record.
std::span<const TradingHours> ExtendedHours();
