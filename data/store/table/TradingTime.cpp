/*
 * Turns clock minutes into traded minutes and chart bars, and answers whether a market is open,
 * over or yet to begin. The hours of Shenzhen and Shanghai live in g_sessionTables, which change
 * only through SetSessionTable; extended markets get theirs from the stock table by time slot. The
 * present minute comes from a clock corrected by the offset of the host, and is weighed against
 * the dates in g_state and g_HostOptions to tell whose day the quotes belong to. Dates are whole
 * numbers of the form yyyymmdd, and the calendar helpers skip weekends but know no holidays. The
 * end of the file formats times and translates periods between numberings.
 */
#include "data/store/table/TradingTime.h"

#include "data/store/settings/SettingsFile.h"
#include "data/store/table/DsMarkets.h"
#include "data/store/settings/GlobalState.h"
#include "data/store/LinkState.h"
#include "data/store/table/HostClock.h"
#include "data/store/table/SessionMinute.h"
#include "data/store/table/StockTable.h"
#include "platform/base/Ini.h"
#include "platform/base/LocalTime.h"
#include "platform/base/Text.h"

#include <algorithm>
#include <chrono>

// Minutes since midnight: 9:30 to 11:30 and 13:00 to 15:00, 240 in all. The two empty sessions sit
// at the close, so that the last entry always tells when the day ends.
constexpr SessionTable StandardSessions = { { { 570, 690 }, { 780, 900 }, { 900, 900 }, { 900, 900 } } };
SessionTable g_sessionTables[2] = { StandardSessions, StandardSessions };

// One after the other within a day, and not all of them empty.
static bool AreInOrder(const SessionTable& table)
{
    constexpr int dayEnd = 24 * 60;
    int before = 0;
    for (const Session& session : table.sessions) {
        // The limit starts at 0, which refuses negative minutes too. A session may begin at the
        // very minute the one before ends.
        if (session.open < before || session.close < session.open)
            return false;
        before = session.close;
    }
    return before <= dayEnd && CountTradeMinutes(table) > 0;
}

// Works on its own copy and stores it only if the sessions are in order; otherwise the previous
// hours stay in force. The market must be Shenzhen or Shanghai, as it indexes the tables directly.
void SetSessionTable(int market, SessionTable table)
{
    auto& sessions = table.sessions;
    // With 570-690, 780-900 and two sessions of 0-0, the last two become 900-900. Left at 0 they
    // would lie before the close at 900 and AreInOrder would refuse the table.
    for (size_t i = 1; i < std::size(sessions); ++i) {
        if (sessions[i].open == sessions[i].close) // no such session: it moves with the end of the one before
            sessions[i] = { sessions[i - 1].close, sessions[i - 1].close };
    }
    if (AreInOrder(table))
        g_sessionTables[market] = table;
}

void ReadSessionSettings()
{
    constexpr const char* Prefixes[2] = { "SZ", "SH" };
    constexpr const char* Sessions[3] = { "QS", "HS", "YS" };
    const std::string file = g_strHomePath + "QzvW.Ini";
    for (int market : { Shenzhen, Shanghai }) {
        SessionTable table = g_sessionTables[market];
        auto& sessions = table.sessions;
        for (int i = 0; i < 3; ++i) {
            const std::string key = std::string(Prefixes[market]) + Sessions[i];
            // The key joins market, session and K for the opening or S for the close, such as
            // SZQSK. The hours in force serve as the default.
            sessions[i].open = static_cast<std::int16_t>(ini::GetInt(file, "TIME", key + "K", sessions[i].open));
            sessions[i].close = static_cast<std::int16_t>(ini::GetInt(file, "TIME", key + "S", sessions[i].close));
        }
        // The settings know three sessions. The fourth is emptied, and SetSessionTable then moves
        // it to the end of the third.
        sessions[3] = {};
        SetSessionTable(market, table);
    }
}

// Every market but Shenzhen gets the hours of Shanghai.
const SessionTable& GetSessionTable(int market) { return g_sessionTables[market == Shenzhen ? Shenzhen : Shanghai]; }

// Counts from 1, the minute in progress included. With the standard hours 570 gives 1, 571 gives
// 2, 780 gives 121 and 900 gives 240. Up to the opening it is 1, never 0.
int MinuteToTradeIndex(int minute, const SessionTable& table)
{
    if (minute <= table.sessions[0].open)
        return 1;
    int before = 0;
    for (const Session& session : table.sessions) {
        // In a break the count stands still: 11:40 gives the 120 of the morning.
        if (minute < session.open)
            return before;
        if (minute < session.close)
            return before + minute - session.open + 1;
        before += session.close - session.open;
    }
    return before;
}

int CountTradeMinutes(const SessionTable& table)
{
    int minutes = 0;
    for (const Session& session : table.sessions)
        minutes += session.close - session.open;
    return minutes;
}

// From midnight until the host begins the new day, quotes are still those of the whole day before.
static bool IsDayOver(int minute, const SessionTable& table)
{
    const int quoteDate = std::max(g_state.tradingDate, g_HostOptions.tradingDate);
    // Without a valid quote date only closedDay can make the day over.
    return g_HostOptions.closedDay || (minute < table.sessions[0].open && IsValidDate(quoteDate) && quoteDate < GetHostDate());
}

// A day that is over counts in full, 240 by the standard hours, where MinuteToTradeIndex would
// give 1 for the early morning.
int GetElapsedTradeMinutes(const SessionTable& table)
{
    const int minute = GetMinuteOfDay();
    return IsDayOver(minute, table) ? CountTradeMinutes(table) : MinuteToTradeIndex(minute, table);
}

// Stops at the first empty session, so used ones must come first. Four when none is empty.
int CountSessions(const SessionTable& table)
{
    const auto empty = std::find_if(std::begin(table.sessions), std::end(table.sessions), [](Session s) { return s.open == s.close; });
    return static_cast<int>(empty - std::begin(table.sessions));
}

int GetCurrentSessionIndex(const SessionTable& table)
{
    const int elapsed = GetElapsedTradeMinutes(table);
    int total = 0;
    for (int i = 0; i < 4; ++i) {
        const Session session = table.sessions[i];
        total += session.close - session.open;
        // The comparison includes the end of a session: with 120 minutes elapsed, all through the
        // midday break, it is still session 0, and 121 begins session 1.
        if (session.open == session.close || total >= elapsed)
            return i;
    }
    return 4;
}

// Both ends belong to a session. A minute outside all of them yields the first empty session, or
// 4, which equals CountSessions: 11:40 gives 2 by the standard hours. Callers compare with that
// count to see whether there is trade.
int FindSessionOfMinute(int minute, const SessionTable& table)
{
    for (int i = 0; i < 4; ++i) {
        const Session session = table.sessions[i];
        if (session.open == session.close || (minute >= session.open && minute <= session.close))
            return i;
    }
    return 4;
}

// Unknown hours give a table without sessions, for which CountSessions is 0. The record must not
// be null.
SessionTable GetSessionsOf(const CodeRecord* record)
{
    if (record->market <= Shanghai)
        return GetSessionTable(record->market);
    const DsTimeRecord* hours = g_stockTable->GetDsTimeRecord(record->timeSlot);
    return hours ? GetDsSessionTable(*hours) : SessionTable {};
}

bool IsBeforeOpening(const CodeRecord* record)
{
    const bool isExtended = record->market > Shanghai;
    const int minute = GetQuoteMinute(isExtended);
    // The opening minute itself still counts as before. The host must have reached the day of the
    // tables, else an early minute would belong to another day.
    return minute != NoQuoteMinute && minute <= GetSessionsOf(record).sessions[0].open && GetHostDate(isExtended) == g_state.tradingDate;
}

bool IsTradedNow(const CodeRecord* record)
{
    // For the main markets the hours of both are taken together, so a record of one counts as
    // traded while either is open.
    if (record->market <= Shanghai)
        return IsTradeTimeNow(0);
    const SessionTable hours = GetSessionsOf(record);
    return FindSessionOfMinute(ToSessionMinute(GetMinuteOfDay(true), hours), hours) < CountSessions(hours);
}

int GetCodeElapsedMinutes(const CodeRecord* record, const DsQuoteExtraRecord* extra)
{
    if (!record)
        return 0;
    if (record->market <= Shanghai) {
        const int minute = GetQuoteMinute(false);
        const SessionTable& table = GetSessionTable(record->market);
        // Without a quote minute the day counts as whole, as it does once it is over.
        return minute == NoQuoteMinute || IsDayOver(minute, table) ? CountTradeMinutes(table) : MinuteToTradeIndex(minute, table);
    }

    const DsTimeRecord* hours = g_stockTable->GetDsTimeRecord(record->timeSlot);
    if (!hours)
        return 0;
    // Starts zeroed because GetDsQuote writes nothing when it has no row. A date of 0 then means
    // that no quote date is known.
    DsQuoteExtraRecord kept {};
    if (!extra) {
        g_stockTable->GetDsQuote(record, nullptr, nullptr, &kept);
        extra = kept.date > 0 ? &kept : nullptr;
    }
    const HostMoment moment = GetQuoteMoment(true);
    // Without a moment there is nothing to measure against, so the day counts as over. With one,
    // it takes the date of the quote to tell that the day has ended.
    const bool isOver = moment.date == 0 || (extra && IsDsDayOver(*hours, extra->date, moment));
    return isOver ? GetDsElapsedMinutes(hours, true) : GetDsMinutesUntil(hours, moment, extra ? extra->date : 0);
}

// count matters only for PeriodMinutes, where it is raised to at least 1 because callers divide by
// the result.
int GetMinutesPerBar(int period, int count)
{
    switch (period) {
    case Period5Minutes: return 5;
    case Period15Minutes: return 15;
    case Period30Minutes: return 30;
    case Period60Minutes: return 60;
    case PeriodMinutes: return std::max(count, 1);
    case PeriodDays: return 10;
    default: return 1;
    }
}

// Rounds up, so a bar just begun counts. After 7 minutes with bars of 5, the sum is 11: 2 bars and
// a rest of 1. The rest is thus one less than the minutes in the newest bar, and 4 when that bar
// is full.
int GetTodayBarCount(int period, const SessionTable& table, int count, int* rest)
{
    const int perBar = GetMinutesPerBar(period, count);
    const int minutes = GetElapsedTradeMinutes(table) + perBar - 1;
    if (rest)
        *rest = minutes % perBar;
    return minutes / perBar;
}

int GetTotalBarCount(int period, const SessionTable& table, int count)
{
    const int perBar = GetMinutesPerBar(period, count);
    return (CountTradeMinutes(table) + perBar - 1) / perBar;
}

// Counts bars from 1: 9:35 is trade minute 6 and lies in the second bar of 5 minutes.
// BarIndexToMinute counts from 0.
int MinuteToBarIndex(int minute, int period, const SessionTable& table, int count)
{
    const int perBar = GetMinutesPerBar(period, count);
    return (MinuteToTradeIndex(minute, table) + perBar - 1) / perBar;
}

// Gives the minute at which a bar ends, the first bar being 0. For bars of 60 minutes, bar 2 comes
// to 570 + 180 = 750, which is past 690, so the break of 90 is added: 840, or 14:00.
int BarIndexToMinute(int bar, int minutesPerBar, const SessionTable& table)
{
    int minute = table.sessions[0].open + (bar + 1) * minutesPerBar;
    for (int i = 0; i < 3; ++i) {
        // A bar that ends exactly with a session is moved over the break as well: 11:30 becomes
        // 13:00.
        if (minute >= table.sessions[i].close)
            minute += table.sessions[i + 1].open - table.sessions[i].close;
    }
    // A last bar that is cut short ends with the close.
    return std::min<int>(minute, table.sessions[3].close);
}

// Clocks

// The difference to a host's clock, once a login has told it, is used also after the link is lost.
static void GetCorrectedTime(SYSTEMTIME* time, int link)
{
    if (time)
        *time = ToHostTime(AddSecondsToTime(GetSteadyTime(), g_hostClockOffset[link]));
}

void GetServerLocalTime(SYSTEMTIME* time) { GetCorrectedTime(time, 0); }
void GetServerLocalTime2(SYSTEMTIME* time) { GetCorrectedTime(time, 1); }

// Follows the clock of the chosen host, while GetSecondsOfDay and GetTimeHHMMSS take
// clocks::TimeNow() without that offset.
int GetMinuteOfDay(bool secondHost)
{
    SYSTEMTIME time;
    GetCorrectedTime(&time, secondHost ? 1 : 0);
    return time.wHour * 60 + time.wMinute;
}

int GetTodayDateInt() { return clocks::Today(); }
// Offline the tables may know a later day than the clock.
int GetMarketToday() { return std::max(g_nHostToday ? g_nHostToday : GetTodayDateInt(), g_state.tradingDate); }
int GetTimeHHMMSS() { return clocks::TimeNow(); }

int GetSecondsOfDay()
{
    const int time = clocks::TimeNow();
    // Takes the packed digits apart: 93015 is 9:30:15, or 34215 seconds.
    return time / 10000 * 3600 + time / 100 % 100 * 60 + time % 100;
}

bool IsTradeTimeNow(int margin)
{
    if (g_HostOptions.closedDay)
        return false;
    const int now = GetMinuteOfDay();
    for (int i = 0; i < 4; ++i) {
        const Session sz = g_sessionTables[Shenzhen].sessions[i];
        const Session sh = g_sessionTables[Shanghai].sessions[i];
        // Each pair of sessions is joined, from the earlier opening to the later close, and
        // widened by margin minutes at both ends. With a margin of 18 the standard morning runs
        // from 9:12 to 11:48.
        if (now >= std::min(sz.open, sh.open) - margin && now <= std::max(sz.close, sh.close) + margin)
            return true;
    }
    return false;
}

bool IsOutsideTradeTime() { return !IsTradeTimeNow(18) && g_state.networkCondition == 0; }

bool IsPreOpenWindow()
{
    const int now = GetMinuteOfDay();
    // Both limits are excluded: from 8:41 to 9:19.
    return now > 520 && now < 560;
}

// The auctions' prices come within the minutes of the opening and of the close.
DayPart GetDayPart(int minute)
{
    const SessionTable& hours = GetSessionTable(Shanghai);
    if (minute <= hours.sessions[0].open)
        return DayPart::BeforeOpening;
    // The fourth session holds the last close even when it is empty, since SetSessionTable moves
    // it there.
    return minute <= hours.sessions[3].close ? DayPart::Trading : DayPart::Closed;
}

DayPart GetDayPartOfQuotes()
{
    const int minute = GetQuoteMinute(false);
    // When host and tables stand on different days, the minute says nothing about these quotes,
    // and the day counts as closed.
    return minute == NoQuoteMinute || GetHostDate() != g_state.tradingDate ? DayPart::Closed : GetDayPart(minute);
}

// Days

static std::chrono::sys_days ToDays(int date) { return std::chrono::year(date / 10000) / (date / 100 % 100) / (date % 100); }

// Sunday is 0, and so is what is no date; callers check IsValidDate first where the difference
// matters.
int DateToWeekday(int date) { return IsValidDate(date) ? static_cast<int>(std::chrono::weekday(ToDays(date)).c_encoding()) : 0; }

// Of what is no date there is neither: a walk over days would stand still.
int PrevWorkdayDate(int date)
{
    constexpr int daysBack[] = { 2, 3, 1, 1, 1, 1, 1 }; // from Sunday on
    return IsValidDate(date) ? AddDays(date, -daysBack[DateToWeekday(date)]) : 0;
}

int NextWorkdayDate(int date)
{
    // From Sunday on: Friday skips 3 days and Saturday 2, both to Monday.
    constexpr int daysOn[] = { 1, 1, 1, 1, 1, 3, 2 };
    return IsValidDate(date) ? AddDays(date, daysOn[DateToWeekday(date)]) : 0;
}

static bool HasMidnight(int date) { return IsValidDate(date) && date / 10000 > 1900; }

// Local midnight of the date. What has none gives the present moment instead of an error.
std::time_t DateToCTime(int date)
{
    if (!HasMidnight(date))
        return clocks::Now();
    std::tm parts {};
    parts.tm_year = date / 10000 - 1900;
    parts.tm_mon = date / 100 % 100 - 1;
    parts.tm_mday = date % 100;
    // Lets mktime find out by itself whether daylight saving time applies.
    parts.tm_isdst = -1;
    return std::mktime(&parts);
}

int TimeToDateInt(std::time_t time) { return ToDate(ToSystemTime(time)); }

// Calendar days, not trading days, and negative when the first date is the earlier one.
int DaysBetween(int date, int earlier)
{
    if (HasMidnight(date) && HasMidnight(earlier))
        return static_cast<int>((ToDays(date) - ToDays(earlier)).count());
    // Reached when either is no usable date: DateToCTime then puts the present moment in its
    // place.
    return static_cast<int>((DateToCTime(date) - DateToCTime(earlier)) / 86400);
}

// Looks at year and month only, so the start of a period is found even when the day is 0.
static bool HasValidMonth(int date)
{
    const int year = date / 10000, month = date / 100 % 100;
    return year >= 1900 && year <= 4000 && month >= 1 && month <= 12;
}

// Whole division finds the first month: for August (8 - 1) / 3 * 3 + 1 is 7, which gives the first
// of July.
int QuarterStartDate(int date) { return HasValidMonth(date) ? date / 10000 * 10000 + ((date / 100 % 100 - 1) / 3 * 3 + 1) * 100 + 1 : 0; }

int YearStartDate(int date) { return HasValidMonth(date) ? date / 10000 * 10000 + 101 : 0; }
int MonthStartDate(int date) { return HasValidMonth(date) ? date / 100 * 100 + 1 : 0; }

int WeekFridayDate(int date)
{
    if (!IsValidDate(date))
        return 0;
    const int weekday = DateToWeekday(date);
    // Monday to Thursday move on to Friday. Friday and the weekend stay as they are.
    return weekday >= 1 && weekday <= 4 ? AddDays(date, 5 - weekday) : date;
}

int GetDaysSinceListing(const CodeRecord* record)
{
    // Never negative: a listing still ahead gives 0, as does a null record.
    return record ? std::max(DaysBetween(g_state.tradingDate, record->listingDate), 0) : 0;
}

// Texts

std::string MinuteToHHMM(int minute) { return text::Format("%02d:%02d", minute / 60 % 24, minute % 60); }
std::string SecondsToHHMMSS(int seconds) { return text::Format("%02d:%02d:%02d", seconds / 3600, seconds / 60 % 60, seconds % 60); }
std::string HhmmssToText(int time) { return text::Format("%02d:%02d:%02d", time / 10000, time / 100 % 100, time % 100); }
std::string FormatMonthDay(int date) { return text::Format("%02d/%02d", date / 100 % 100, date % 100); }

std::string FormatDateSep(int date, char separator)
{
    return text::Format("%04d%c%02d%c%02d", date / 10000, separator, date / 100 % 100, separator, date % 100);
}

std::string FormatDateWithWeekday(int date)
{
    constexpr const char* Names[7] = { "日", "一", "二", "三", "四", "五", "六" };
    return FormatDateSep(date, '-') + "," + Names[DateToWeekday(date)];
}

// Periods

struct PeriodRow
{
    const char* name;
    int calc;
    int view;
    int data;
    int menu;
};
// The period is the row number, so rows must keep their order. Each column is a numbering of its
// own: 5分钟 is row 0, but 7 for calc and view and 1 for data and menu.
constexpr PeriodRow Periods[] = {
    { "5分钟", 7, 7, 1, 1 },
    { "15分钟", 0, 0, 2, 2 },
    { "30分钟", 1, 1, 3, 3 },
    { "60分钟", 2, 2, 4, 4 },
    { "日线", 3, 3, 6, 5 },
    { "周线", 4, 8, 7, 6 },
    { "月线", 5, 4, 8, 7 },
    { "1分钟", 6, 5, 0, 0 },
    { "多分钟", 8, 6, 5, 8 },
    { "多日线", 9, 9, 9, 9 },
    { "季线", 10, 10, 10, 10 },
    { "年线", 11, 11, 11, 11 },
};

int PeriodToCalcPeriod(int period) { return IsValidPeriod(period) ? Periods[period].calc : 4; }
int PeriodToViewPeriod(int period) { return IsValidPeriod(period) ? Periods[period].view : 4; }
// An invalid period is treated as 日线, whose value is 6 here and 5 in the menu.
int PeriodToDataPeriod(int period) { return IsValidPeriod(period) ? Periods[period].data : 6; }
int PeriodToMenuIndex(int period) { return IsValidPeriod(period) ? Periods[period].menu : 5; }
std::string GetPeriodName(int period, std::string_view missing)
{
    return std::string(IsValidPeriod(period) ? Periods[period].name : missing);
}

// Stands below g_sessionTables on purpose of order: statics of one file are initialised from top
// to bottom, so the standard hours are in place as defaults for ReadSessionSettings.
static const SettingsFile sessionFile(ReadSessionSettings);
