/*
 * Decides whether a full refresh of quotes or statistics is due and hands the instruments to the
 * main frame or to the queue. A stamp for each kind of refresh remembers when it last went out,
 * and the interval, the part of the day and the state of the table decide about the next. Direct
 * refreshes run inside the call through sendToFrame; queued ones only report that the queue took
 * them.
 */
#include "data/store/RefreshChecks.h"

#include "data/ids/FrameCommands.h"
#include "data/ids/Messages.h"
#include "data/store/settings/GlobalState.h"
#include "data/store/LinkRules.h"
#include "data/store/LinkState.h"
#include "data/store/history/OrderFlow.h"
#include "data/store/ShellServices.h"
#include "data/store/table/TradingTime.h"
#include "platform/base/LocalTime.h"

#include <algorithm>

const IndexList* g_refreshList = nullptr;
bool g_isStatisticsBusy = false;
// Starts as Complete, so that statistics are not held back before the first refresh of quotes.
RefreshEnd g_quotesRefreshEnd = RefreshEnd::Complete;

// When the last full refresh was. Without the date a refresh of the evening would block the next day. It goes by the host's clock:
// that of a machine in another time zone may be past the close while the market trades.
struct RefreshStamp
{
    // 0 means never: such a stamp is always due.
    int date = 0;
    int second = 0;

    static RefreshStamp Now()
    {
        SYSTEMTIME time;
        GetServerLocalTime(&time);
        return { ToDate(time), ToSecondOfDay(time) };
    }
    // With an interval of 60, a stamp of 14:00:00 is not due at 14:01:00 but is at 14:01:01, as
    // long as both lie in the same part of the day.
    bool IsDue(int interval, bool atAnyHour = false) const
    {
        if (date == 0)
            return true;
        // Comes after the test for 0, so a stale table still gets its one refresh.
        if (!atAnyHour && g_state.isTableStale)
            return false;
        const RefreshStamp now = Now();
        if (date != now.date)
            return true;
        // Goes by the stamp's own time, not by now: only a refresh made after the close has the
        // last quotes of the day.
        const bool isFinal = g_HostOptions.closedDay || GetPart() == DayPart::Closed;
        if (!isFinal && GetPart() != now.GetPart())
            return true; // the opening or the close has changed all quotes
        return (atAnyHour || !isFinal) && now.second - second > interval;
    }
    DayPart GetPart() const { return GetDayPart(second / 60); }
    void Set() { *this = Now(); }
};
static RefreshStamp s_quotes;
static RefreshStamp s_extendedQuotes; // a refresh without them must not stand for one with them
static RefreshStamp s_statistics;
static RefreshStamp s_queuedQuotes; // who waits for fresh ones can't build on a refresh that is still under way

// Empty stamps make each kind due at once, whatever its interval.
void ResetRefreshStamps()
{
    s_queuedQuotes = {};
    s_quotes = {};
    s_extendedQuotes = {};
    s_statistics = {};
}

static bool IsShown() { return g_shell.isFrameShown && g_shell.isFrameShown() && g_shell.sendToFrame; }

static IndexList AllIndexes(bool withExtended)
{
    IndexList indexes;
    const int count = g_stockTable->GetCount(MainCount);
    for (int index = 0; index < count; ++index)
        indexes.push_back(static_cast<std::int16_t>(index));
    // Extended instruments follow in a number range of their own, not directly behind the main
    // ones.
    const int extended = withExtended && g_bDsConnected ? g_stockTable->GetCount(ExtendedCount) : 0;
    for (int i = 0; i < extended; ++i)
        indexes.push_back(static_cast<std::int16_t>(FirstExtendedIndex + i));
    return indexes;
}

static IndexList StatisticsIndexes()
{
    IndexList indexes = AllIndexes(false);
    std::erase_if(indexes, [](int index) { return !IsStatisticsCode(g_stockTable->GetCodeRecord(index), false); });
    return indexes;
}

static bool Send(const IndexList& indexes, std::uint32_t message, std::initializer_list<WPARAM> wParams)
{
    // The frame reads the caller's list through this pointer, so it is set only while the messages
    // are being handled.
    g_refreshList = &indexes;
    // Stops at the first answer other than 0: with { 2, 3 }, a stop during 2 means that 3 is not
    // sent.
    const bool isStopped = std::ranges::any_of(wParams, [message](WPARAM wParam) { return g_shell.sendToFrame(message, wParam, 0) != 0; });
    g_refreshList = nullptr;
    return !isStopped;
}

bool RefreshAllQuotesIfDue(int seconds, bool withExtended)
{
    // Extended markets have other hours.
    const bool reachesExtended = withExtended && g_bDsConnected;
    if (!g_bHqConnected || !IsShown() || !(reachesExtended ? s_extendedQuotes : s_quotes).IsDue(seconds, withExtended))
        return false;
    // Stamped before sending, so that a call arriving while the frame is still at work does not
    // start a second refresh.
    s_quotes.Set();
    // When Send returns the frame has handled the message, so those who queue may build on this
    // refresh. A queued one does not set s_quotes in turn.
    s_queuedQuotes.Set();
    if (reachesExtended)
        s_extendedQuotes.Set();
    Send(AllIndexes(withExtended), WM_COMMAND, { CommandRefreshQuotes });
    return true;
}

bool RefreshQuotesToScreen(int seconds, bool withExtended)
{
    // A refresh that was not due counts as success; only one that ran in this call can report a
    // stop.
    return !RefreshAllQuotesIfDue(seconds, withExtended) || g_quotesRefreshEnd != RefreshEnd::Stopped;
}

bool RefreshQuotesOf(const IndexList& instruments)
{
    constexpr WPARAM quotes = 0; // the kind; others are statistics
    // Without a link, instruments or a frame there is nothing to do, which counts as not stopped.
    return !HasLinkForQuotes(instruments) || instruments.empty() || !g_shell.sendToFrame
        || Send(instruments, WM_REFRESH_STATISTICS, { quotes });
}

bool RefreshAllStatisticsIfDue(int seconds)
{
    const bool hasUserStopped = g_quotesRefreshEnd == RefreshEnd::Stopped;
    if (!g_bHqConnected || g_isStatisticsBusy || hasUserStopped || !IsShown() || !s_statistics.IsDue(seconds))
        return false;
    s_statistics.Set();
    Send(StatisticsIndexes(), WM_REFRESH_STATISTICS, { 2, 3 });
    return true;
}

bool RefreshAllStatistics()
{
    // Neither asks nor sets the stamp, so the next refresh by interval goes ahead as if this one
    // had not been.
    return !g_bHqConnected || g_isStatisticsBusy || !g_shell.sendToFrame || Send(StatisticsIndexes(), WM_REFRESH_STATISTICS, { 4 });
}

bool QueueAllQuotesRequestIfDue(int seconds, HWND requester, LPARAM first, LPARAM second, bool withExtended)
{
    // The queue is asked last, as asking already places the job. A refusal leaves the stamp alone,
    // and the next call tries again.
    if (!g_bHqConnected || !g_shell.queueRefresh || !s_queuedQuotes.IsDue(seconds)
        || !g_shell.queueRefresh(0, requester, AllIndexes(withExtended), first, second))
        return false;
    s_queuedQuotes.Set();
    return true;
}

bool QueueAllStatisticsRequestIfDue(int seconds, HWND requester, LPARAM first, LPARAM second)
{
    if (!g_bHqConnected || !g_shell.queueRefresh || !s_statistics.IsDue(seconds))
        return false;
    const IndexList indexes = StatisticsIndexes();
    const bool isFirstTaken = g_shell.queueRefresh(2, requester, indexes, first, second);
    // Asked even if the first was refused. Unless both are taken the stamp stays as it was, and
    // the next call queues both again.
    const bool isSecondTaken = g_shell.queueRefresh(3, requester, indexes, first, second);
    if (!isFirstTaken || !isSecondTaken)
        return false;
    s_statistics.Set();
    return true;
}
