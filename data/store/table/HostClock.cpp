#include "data/store/table/HostClock.h"

#include "data/store/LinkState.h"
#include "data/store/settings/GlobalState.h"
#include "data/store/settings/SettingsTable.h"
#include "data/store/table/TradingTime.h"
#include "platform/base/ClockLeap.h"
#include "platform/base/LocalTime.h"

#include <algorithm>
#include <climits>
#include <optional>
#include <utility>

namespace
{

constexpr int secondsPerMinute = 60;
constexpr int minutesPerDay = 24 * 60;

HostMoment g_heard[2];
std::optional<long> g_zone; // seconds from Greenwich that this machine stood at when a host first told its time

const bool isKept = AddSettings({
    { "QuoteDate", &g_heard[0].date },
    { "QuoteMinute", &g_heard[0].minute, 0, minutesPerDay },
    { "ExtQuoteDate", &g_heard[1].date },
    { "ExtQuoteMinute", &g_heard[1].minute, 0, minutesPerDay },
});

int MinuteOf(const SYSTEMTIME& time) { return time.wHour * 60 + time.wMinute; }

} // namespace

std::time_t GetSteadyTime()
{
    constexpr int perSecond = 1000;
    return g_HostOptions.isClockKnown ? (clocks::NowMilliseconds() - clocks::GetLeap()) / perSecond : clocks::Now();
}

void FollowHostTime(std::tm time)
{
    const std::time_t hostTime = timegm(&time);
    if (hostTime <= 0) // a reply that is cut off has no date
        return;
    SetHostToday(ToDate(ToSystemTime(time)));
    if (!std::exchange(g_HostOptions.isClockKnown, 1))
        g_zone = ToLocalTime(GetSteadyTime()).tm_gmtoff;
    const std::int64_t difference = hostTime - g_zone.value_or(0) - GetSteadyTime();
    g_hostClockOffset[0] = static_cast<int>(std::clamp<std::int64_t>(difference, INT_MIN, INT_MAX));
}

SYSTEMTIME ToHostTime(std::time_t moment)
{
    if (!g_zone)
        return ToSystemTime(moment);
    moment += *g_zone;
    std::tm parts {};
    gmtime_r(&moment, &parts);
    return ToSystemTime(parts);
}

HostMoment GetHostMoment(bool secondHost)
{
    SYSTEMTIME now;
    secondHost ? GetServerLocalTime2(&now) : GetServerLocalTime(&now);
    return { ToDate(now), MinuteOf(now) };
}

HostMoment GetQuoteMoment(bool secondHost)
{
    return (secondHost ? g_bDsConnected : g_bHqConnected) ? GetHostMoment(secondHost) : g_heard[secondHost];
}

void FollowHostMinute(int minute)
{
    constexpr int tolerance = 1; // hosts differ in whether they stamp a minute with its start or its end
    SYSTEMTIME now;
    GetServerLocalTime(&now);
    // Until a host has the tables of the new day it serves the trades of the day before.
    const bool isToday = g_bHqConnected && !g_HostOptions.closedDay && ToDate(now) == g_state.tradingDate;
    if (!isToday || minute <= MinuteOf(now) + tolerance || minute >= minutesPerDay)
        return;
    auto& [first, second] = g_hostClockOffset;
    const int late = (minute - MinuteOf(now)) * secondsPerMinute - now.wSecond;
    first += late;
    second = std::max(second, std::min(second + late, first)); // it may have been right, or tell the time of delayed quotes
}

void NoteHostHeard(int link) { g_heard[link != 0] = GetHostMoment(link != 0); }

bool IsHeardThisMinute(bool secondHost) { return g_heard[secondHost] == GetHostMoment(secondHost); }

int GetQuoteMinute(bool secondHost)
{
    if (secondHost ? g_bDsConnected : g_bHqConnected)
        return GetMinuteOfDay(secondHost);
    const HostMoment& heard = g_heard[secondHost];
    return heard.date > 0 && heard.date == g_state.tradingDate ? heard.minute : NoQuoteMinute;
}

int GetHostDate(bool secondHost) { return GetHostMoment(secondHost).date; }
