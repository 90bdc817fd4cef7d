#pragma once

// Trading sessions, the minutes and bars of a day, calendar days, and the numbering of chart periods.

#include "data/records/HistoryRecords.h"
#include "data/records/MinuteDate.h"
#include "data/records/Records.h"
#include "platform/base/Clock.h"

#include <cstdint>
#include <ctime>
#include <string>

// Minutes after midnight; a session that closes when it opens is empty.
struct Session
{
    std::int16_t open;
    std::int16_t close;
};
struct SessionTable
{
    Session sessions[4];
};
static_assert(sizeof(SessionTable) == 16);
extern SessionTable g_sessionTables[2]; // Shenzhen, Shanghai; overwritten by the login reply and the settings

void ReadSessionSettings(); // section "TIME" of QzvW.Ini
const SessionTable& GetSessionTable(int market);
void SetSessionTable(int market, SessionTable table);          // hours that make no trading day are ignored
int MinuteToTradeIndex(int minute, const SessionTable& table); // from 1
int CountTradeMinutes(const SessionTable& table);
int GetElapsedTradeMinutes(const SessionTable& table);
int CountSessions(const SessionTable& table);
int GetCurrentSessionIndex(const SessionTable& table); // 4: all are over
int FindSessionOfMinute(int minute, const SessionTable& table);
int GetCodeElapsedMinutes(const CodeRecord* record, const DsQuoteExtraRecord* extra = nullptr);

// Bars of a period within the day. The count is that of the period of many minutes.
int GetMinutesPerBar(int period, int count = 1);
int GetTodayBarCount(int period, const SessionTable& table, int count = 1, int* rest = nullptr);
int GetTotalBarCount(int period, const SessionTable& table, int count = 1);
int MinuteToBarIndex(int minute, int period, const SessionTable& table, int count = 1);
int BarIndexToMinute(int bar, int minutesPerBar, const SessionTable& table); // where the bar ends

// Clocks: the local one moved by the difference to the main and to the second host's.
void GetServerLocalTime(SYSTEMTIME* time);
void GetServerLocalTime2(SYSTEMTIME* time);
int GetMinuteOfDay(bool secondHost = false);
int GetTodayDateInt();
int GetMarketToday(); // the host's day, whatever this machine's clock says
int GetTimeHHMMSS();
int GetSecondsOfDay();
constexpr int FirstTradingDate = 19901219; // of both exchanges

bool IsTradeTimeNow(int margin); // minutes before and after each session
bool IsOutsideTradeTime();       // whether refreshes rest: only with the slowest network setting, and then outside the sessions
bool IsPreOpenWindow();
enum class DayPart { BeforeOpening, Trading, Closed };
DayPart GetDayPart(int minute); // of the shares' trading day
DayPart GetDayPartOfQuotes();   // those of a whole day are of its end

// Days as yyyymmdd; see also IsValidDate and AddDays in Clock.h
int DateToWeekday(int date);   // 0 Sunday; 0 also for what is no date
int PrevWorkdayDate(int date); // Monday to Friday
int NextWorkdayDate(int date);
std::time_t DateToCTime(int date); // midnight of that day; the present time when it is no date
int TimeToDateInt(std::time_t time);
constexpr std::time_t AddSecondsToTime(std::time_t time, int seconds) { return time + seconds; }
int DaysBetween(int date, int earlier);
int QuarterStartDate(int date);
int YearStartDate(int date);
int MonthStartDate(int date);
int WeekFridayDate(int date);
int GetDaysSinceListing(const CodeRecord* record);

std::string MinuteToHHMM(int minute);
std::string SecondsToHHMMSS(int seconds);
std::string HhmmssToText(int time);
std::string FormatMonthDay(int date);
std::string FormatDateSep(int date, char separator);
std::string FormatDateWithWeekday(int date);

// Chart periods and the numberings of others
int PeriodToCalcPeriod(int period); // formula engine
int PeriodToViewPeriod(int period); // page commands
int PeriodToDataPeriod(int period); // local data
int PeriodToMenuIndex(int period);  // names in the order of menus
std::string GetPeriodName(int period, std::string_view missing = {});
constexpr bool IsValidPeriod(int period) { return period >= Period5Minutes && period <= PeriodYear; }
constexpr bool IsLongPeriod(int period)
{
    return period == PeriodWeek || period == PeriodMonth || period == PeriodDays || period == PeriodQuarter || period == PeriodYear;
}
inline int GetBarDate(const DayRecord& bar, int period) // yyyymmdd
{
    return period == PeriodDay || IsLongPeriod(period) ? int { bar.date } : MinuteDateToInt(bar.dateWord);
}
