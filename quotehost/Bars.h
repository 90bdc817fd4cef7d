#pragma once

// Bars of any period, made from the days and minutes of the market.

#include "data/records/HistoryRecords.h"
#include "quotehost/QuoteBoard.h"

// The units of files and replies.
std::uint32_t BarVolume(const Instrument& instrument, std::uint32_t lots);         // day bars: shares for shares and funds, else lots
std::uint32_t MinuteVolume(const Instrument& instrument, const MinuteBar& minute); // indexes: amount in hundreds

DayRecord DayBarOf(const CMarket& market, const Instrument& instrument, const DayBar& bar);

// Groups of minutes, each dated by its last one. The last group may be short.
std::vector<DayRecord> MinuteBarsOf(
    const Instrument& instrument, const CDayPath& path, int date, std::span<const MinuteBar> minutes, int minutesPerBar);

// Bars of a period in the client's numbering, oldest first: at most count of them, after leaving out the newest ones.
// Today's bar stands for what has happened so far.
std::vector<DayRecord> BarsOf(const CQuoteBoard& board, const CInstrumentDay& today, int period, int value, int leaveOut, int count);

// The bars of two dates and what lies between; today's as far as it has come.
std::vector<DayBar> DaysBetween(const CQuoteBoard& board, const CInstrumentDay& today, int from, int to);
