#pragma once

#include "data/records/HostRecords.h"
#include "data/store/table/TradingTime.h"

// The minute of a trade as sessions count it: after midnight a day that isn't over counts on.
inline int GetSessionMinute(const TickRecord& tick, const SessionTable& table)
{
    constexpr int midnight = 1440;
    const int sessions = CountSessions(table);
    const bool isAfterMidnight = sessions > 0 && tick.minute + midnight <= table.sessions[sessions - 1].close;
    return tick.minute + (isAfterMidnight ? midnight : 0);
}
