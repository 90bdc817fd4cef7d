/*
 * Decides whether the bars on disk reach far enough for a computation, and asks, tells or offers a
 * download where they don't. CheckMin5DataComplete picks the check for the kind of history; each
 * compares the last local date with the day that is needed, which moves back where quotes can
 * stand in for the newest day. True means go on, and that includes a user who has accepted the
 * gap. MustCheckWaitForUser and LacksDaysUpTo judge by the same comparisons without opening a
 * window.
 */
#include "data/store/history/DataChecks.h"

#include "data/ids/GridCommands.h"
#include "data/store/history/BarFiles.h"
#include "data/store/settings/UserSettings.h"
#include "data/store/table/DsMarkets.h"
#include "data/store/settings/GlobalState.h"
#include "data/store/table/Instruments.h"
#include "data/store/LinkState.h"
#include "data/store/own/LocalCodeStore.h"
#include "data/store/ShellServices.h"
#include "data/store/table/TradingDates.h"
#include "data/store/table/TradingTime.h"
#include "platform/base/NoticeFlags.h"
#include "platform/base/Text.h"

// A history that ends one workday before the needed date still counts as reaching it.
static bool Reaches(int lastDate, int neededDate) { return lastDate >= neededDate || NextWorkdayDate(lastDate) >= neededDate; }

bool EnsureDayFileCurrent(int market, std::string_view code, int neededDate)
{
    constexpr int DayFileMode = 3, ExtendedDayFileMode = 5;
    const std::string path = GetDayFileName(market, code);
    if (path.empty())
        return false;
    // KeepLocalReach has to run before the file is replaced: the reference index's file would
    // otherwise claim a reach that the other files don't have. Where it fails, isOutdated becomes
    // false and the file stays as it is.
    const bool isOutdated = !Reaches(GetLastDayDateOf(path), neededDate) && KeepLocalReach(path);
    const std::string name(code);
    if (market != Shenzhen && market != Shanghai) {
        const bool isConnected = isOutdated && g_shell.connectExtendedHost && g_shell.connectExtendedHost();
        if (isConnected && g_shell.downloadFile)
            g_shell.downloadFile(ExtendedDayFileMode, text::Format("data/day/%d#%s.day", market, name.c_str()), path);
        return true;
    }
    if (!g_bHqConnected || !g_HostOptions.altMinuteCodes)
        return false;
    const char* prefix = GetMarketPrefix(market);
    if (isOutdated && g_shell.downloadFile)
        g_shell.downloadFile(DayFileMode, text::Format("vipdoc/%s/lday/%s%s.day", prefix, prefix, name.c_str()), path);
    return true;
}

// Nobody has to answer it: a code that is typed at once is for the page.
static void Tell(std::string_view notice, std::uint32_t icon = MB_ICONWARNING) { ShowMessageBox(0, notice, icon | MB_PASSING); }

static bool Ask(std::string_view question) { return ShowMessageBox(0, question, MB_ICONWARNING | MB_OKCANCEL) == IDOK; }

static bool AreMinutesComplete()
{
    bool isTodayIncomplete = false;
    const int lastDate = GetLastLocalMinuteDate(&isTodayIncomplete);
    const bool isOfToday = !g_HostOptions.closedDay && GetHostDate() == g_state.tradingDate; // the tables' day
    // A quote makes up for today's day, but nothing for its minutes.
    if (isOfToday && GetElapsedTradeMinutes(GetSessionTable(Shanghai)) > 1)
        return lastDate >= g_state.tradingDate && !isTodayIncomplete;
    // Before the first trades the previous trading day is enough, and on a closed day the day of
    // the host's quotes. GetLastLocalDayDate counts only whole days of minutes, so half a day
    // doesn't pass here.
    const int neededDate = isOfToday ? GetPrevTradingDate() : g_HostOptions.closedDay ? GetHostQuoteDate() : g_state.tradingDate;
    return GetLastLocalDayDate(LocalHistory::Minutes) >= neededDate;
}

static bool CheckMinutes(bool quiet)
{
    if (AreMinutesComplete())
        return true;
    if (!quiet)
        return Ask(
            "本地5分钟线数据不全,请先用[盘后数据下载]功能补充5分钟线数据,包括开盘到现在的5分钟数据,\n否则可能会导致结果不准确,\n仍旧继续吗?");
    Tell("本地5分钟线数据不全,建议先用[盘后数据下载]功能补充5分钟线数据,包括开盘到现在的5分钟数据,\n否则可能会导致结果不准确.");
    return true;
}

static bool CheckExtendedDays()
{
    // The quotes make up for today, which can't be downloaded before it is over. Where a download has brought nothing newer, the market
    // was closed.
    if (Reaches(GetLastLocalDayDate(LocalHistory::ExtendedDays), g_nHostToday) || g_state.extendedDaysUntil >= g_nHostToday)
        return true;
    const std::string& name = g_dsOptions.name;
    return Ask(
        "本地" + name + "日线数据不全,可能会导致结果不准确,\n仍旧继续吗?\r\n\r\n建议先用[盘后数据下载]功能补充[" + name + "日线数据]");
}

// The quotes make up for the last day, unless they are of another one. Without a link they may be few, and hours old; only before the
// first trades nothing of today is missing.
static bool DoDaysReachToday()
{
    const bool isBeforeTrades = GetHostDate() == g_state.tradingDate && GetElapsedTradeMinutes(GetSessionTable(Shanghai)) <= 1;
    const bool doQuotesServe = !g_state.isTableStale && (g_bHqConnected || isBeforeTrades);
    // With quotes that serve, a history up to Thursday is enough on Friday; with a stale table, or
    // without a link once trades have begun, Friday itself must be on disk.
    return GetLastLocalDayDate() >= (doQuotesServe ? GetPrevTradingDate() : g_state.tradingDate);
}
// The flag of a finished download counts only while the link is up; without one, the dates alone
// decide.
static bool AreDaysComplete() { return DoDaysReachToday() || (g_bHqConnected && g_state.isDayDataComplete); }
static bool AreDaysEnough(LocalHistory kind) { return GetLocalDaySpan(kind) >= 100; }

static bool CheckDays()
{
    if (AreDaysComplete())
        return true;
    // Without a link, during another download, or where the offer is switched off or has no
    // handler, the only thing left to ask is whether to go on.
    if (!g_bHqConnected || g_state.isDownloading || !g_settings.offersDownload || !g_shell.offerDayDownload)
        return Ask("本地日线数据不全,可能会导致结果不准确,\n仍旧继续吗?");
    const bool isAccepted =
        g_shell.offerDayDownload("本地日线数据可能不全,本功能需要使用完整的日线数据,\n\n是否下载?(若不下载补全,可能会导致结果不准确)");
    // Declining means going on with the gap. Whoever accepts goes on only if the download has
    // really completed the days.
    return !isAccepted || g_state.isDayDataComplete;
}

bool CheckMin5DataComplete(LocalHistory needed, WhenIncomplete reaction)
{
    const bool quiet = reaction == WhenIncomplete::Tell, extended = needed == LocalHistory::ExtendedDays;
    if (needed == LocalHistory::Minutes)
        return CheckMinutes(quiet);
    // This returns before CheckDays, which would open a question that needs an answer.
    if (quiet && !extended && !AreDaysComplete()) {
        Tell("本地日线等数据可能不全,建议先用[盘后数据下载]功能补充日线等数据,\n否则可能会导致结果不准确.");
        return true;
    }
    if (!(extended ? CheckExtendedDays() : CheckDays()))
        return false;
    // Too short a history is only mentioned; it never stops the work.
    if (!AreDaysEnough(needed))
        Tell("本地日线数据太少,可能会导致结果不准确!", MB_ICONINFORMATION);
    return true;
}

bool MustCheckWaitForUser()
{
    const bool isNobodyThere = g_shell.isUserThere && !g_shell.isUserThere();
    // These are the conditions under which CheckMin5DataComplete stays silent for days, so they
    // have to change together with it. A shell without isUserThere counts as attended.
    return isNobodyThere && !(AreDaysComplete() && AreDaysEnough(LocalHistory::Days));
}

// The dates decide here, not the flag of a finished download. If the history ends on Thursday,
// Friday's figures lack a day unless today's quotes fill it.
bool LacksDaysUpTo(int date) { return date >= NextWorkdayDate(GetLastLocalDayDate()) && !DoDaysReachToday(); }

bool IsLocalCmdUnavailable(int command)
{
    switch (command) {
    case CommandOwnInstruments: return !g_localCodes;
    case CommandBlockIndexes: return !g_state.hasBlockIndexes;
    case CommandHShares: return !g_state.hasExtendedMarkets;
    default: return false;
    }
}

bool HasServiceZoneMenu() { return g_state.programMode == 3; }
