#pragma once

#include "data/store/table/TradingTime.h"

constexpr int MinutesPerDay = 1440;

SessionTable GetSessionsOf(const CodeRecord* record); // of its market
bool IsBeforeOpening(const CodeRecord* record);       // its market has yet to open today
bool IsTradedNow(const CodeRecord* record);           // by the hours of its market

// Where a trading day runs past midnight, its sessions count on: 1470 is half past midnight. This does the same for the minute of a
// trade or of a bar.
inline int ToSessionMinute(int minuteOfDay, const SessionTable& table)
{
    const int count = CountSessions(table);
    const bool isAfterMidnight =
        count > 0 && minuteOfDay < table.sessions[0].open && minuteOfDay + MinutesPerDay <= table.sessions[count - 1].close;
    return minuteOfDay + (isAfterMidnight ? MinutesPerDay : 0);
}
