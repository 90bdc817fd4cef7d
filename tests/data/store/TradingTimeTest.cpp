#include "data/store/table/TradingTime.h"

#include "data/store/settings/GlobalState.h"
#include "data/store/LinkRules.h"
#include "data/store/LinkState.h"
#include "data/store/table/HostClock.h"
#include "data/store/table/SessionMinute.h"
#include "tests/data/store/TableFolder.h"

#include <gtest/gtest.h>

static void SetMinute(int minute)
{
    std::tm parts {};
    parts.tm_year = 112, parts.tm_mon = 5, parts.tm_mday = 13, parts.tm_hour = minute / 60, parts.tm_min = minute % 60, parts.tm_isdst = -1;
    clocks::SetForTest(std::mktime(&parts) * 1000LL);
}

TEST(TradingTime, MinutesAndBarsOfTheDay)
{
    const CTableFolder folder;
    const SessionTable& table = GetSessionTable(Shanghai);
    for (auto [minute, index] : { std::pair { 500, 1 }, { 570, 1 }, { 571, 2 }, { 689, 120 }, { 690, 120 }, { 720, 120 }, { 780, 121 },
             { 899, 240 }, { 900, 240 }, { 960, 240 } })
        EXPECT_EQ(MinuteToTradeIndex(minute, table), index) << minute;
    EXPECT_EQ(CountTradeMinutes(table), 240);
    EXPECT_EQ(CountSessions(table), 2);
    EXPECT_EQ(FindSessionOfMinute(700, table), 2); // the first empty one
    for (int period = Period5Minutes; period <= PeriodYear; ++period)
        EXPECT_EQ(PeriodToViewPeriod(PeriodToDataPeriod(period)), period);
    for (auto [bar, minute] : { std::pair { 118, 689 }, { 119, 780 }, { 239, 900 }, { 500, 900 } })
        EXPECT_EQ(BarIndexToMinute(bar, 1, table), minute) << bar;

    SetMinute(601);
    int rest = 0;
    EXPECT_EQ(GetTodayBarCount(Period5Minutes, table, 1, &rest), 7);
    EXPECT_EQ(rest, 1);
    EXPECT_EQ(GetTotalBarCount(PeriodMinutes, table, 7), 35);
    EXPECT_EQ(GetCurrentSessionIndex(table), 0);
    SetMinute(800);
    EXPECT_EQ(GetCurrentSessionIndex(table), 1);

    // By night the whole day before shows, and nothing yet once the host has the new day, also while the program still has the old tables.
    constexpr int yesterday = 20120612, today = yesterday + 1;
    const CodeRecord share { .market = Shanghai };
    g_bHqConnected = 1;
    const struct { int ofTables, ofHost, minute, elapsed; } mornings[] = {
        { yesterday, yesterday, 5, 240 }, { today, today, 540, 1 }, { yesterday, today, 540, 1 }, { yesterday, today, 571, 2 },
    };
    for (const auto& it : mornings) {
        g_state.tradingDate = it.ofTables;
        g_HostOptions.tradingDate = it.ofHost;
        SetMinute(it.minute);
        EXPECT_EQ(GetElapsedTradeMinutes(table), it.elapsed) << it.ofTables << " " << it.minute;
        EXPECT_EQ(GetCodeElapsedMinutes(&share), it.elapsed) << it.ofTables << " " << it.minute;
    }
    g_bHqConnected = 0;
    g_HostOptions.closedDay = 1;
    EXPECT_EQ(GetElapsedTradeMinutes(table), 240);
    EXPECT_FALSE(IsTradeTimeNow(18));
}

TEST(TradingTime, MinutesAfterMidnightBelongToTheDayThatIsNotOver)
{
    constexpr SessionTable evening { { { 1200, 1590 }, { 1590, 1590 }, { 1590, 1590 }, { 1590, 1590 } } }; // 20:00 to 2:30
    constexpr SessionTable allDay { { { 360, 1800 }, { 1800, 1800 }, { 1800, 1800 }, { 1800, 1800 } } };   // 6:00 to 6:00
    const struct { const char* name; SessionTable table; int minute, counted; } cases[] = {
        { "in the evening", evening, 1300, 1300 }, { "after midnight", evening, 30, 1470 }, { "the close", evening, 150, 1590 },
        { "the auction before the opening", evening, 1199, 1199 }, { "where the day opens as it closes", allDay, 360, 360 },
        { "the last minute of a whole day", allDay, 359, 1799 },
    };
    for (const auto& it : cases)
        EXPECT_EQ(ToSessionMinute(it.minute, it.table), it.counted) << it.name;
}

TEST(TradingTime, EdgesOfTheTradingDay)
{
    const CTableFolder folder;
    g_state.networkCondition = 0;
    for (auto [minute, isTrading] : { std::pair { 551, 0 }, { 552, 1 }, { 700, 1 }, { 918, 1 }, { 919, 0 } }) {
        SetMinute(minute);
        EXPECT_EQ(IsTradeTimeNow(18), isTrading) << minute;
        EXPECT_EQ(IsOutsideTradeTime(), !isTrading) << minute;
        EXPECT_FALSE(DoRefreshesRest(FirstExtendedIndex)) << "Hong Kong and the futures have other hours";
    }
    for (auto [minute, isBefore] : { std::pair { 520, 0 }, { 521, 1 }, { 559, 1 }, { 560, 0 } }) {
        SetMinute(minute);
        EXPECT_EQ(IsPreOpenWindow(), isBefore) << minute;
    }
    g_hostClockOffset[0] = 3600;
    g_bHqConnected = 1;
    EXPECT_EQ(GetMinuteOfDay(), 620);

    // A trade tells that the main host's clock is late. That of the second one may be right, or tell the time of delayed quotes.
    g_state.tradingDate = 20120613;
    for (auto [before, after] : { std::pair { 620, 630 }, { 640, 640 }, { 600, 610 } }) {
        g_hostClockOffset[0] = 3600;
        g_hostClockOffset[1] = (before - 560) * 60;
        FollowHostMinute(630);
        EXPECT_EQ(GetMinuteOfDay(), 630);
        EXPECT_EQ(GetMinuteOfDay(true), after);
    }
    g_hostClockOffset[0] = g_hostClockOffset[1] = 0;
}

TEST(TradingTime, SettingsMoveTheSessions)
{
    CTableFolder folder;
    folder.WriteInstalled("QzvW.Ini", "[TIME]\r\nSZQSK=540\r\nSZYSK=1140\r\nSZYSS=1200\r\n");
    ReadSessionSettings();
    const SessionTable moved = GetSessionTable(Shenzhen), kept = GetSessionTable(Shanghai);
    for (SessionTable& table : g_sessionTables)
        table = { { { 570, 690 }, { 780, 900 }, { 900, 900 }, { 900, 900 } } };
    EXPECT_EQ(moved.sessions[0].open, 540);
    EXPECT_EQ(moved.sessions[2].open, 1140);
    EXPECT_EQ(moved.sessions[3].open, 1200);
    EXPECT_EQ(CountTradeMinutes(kept), 240);
}

TEST(TradingTime, DatesOfPeriods)
{
    for (auto [date, friday] :
        { std::pair { 20240101, 20240105 }, { 20240106, 20240106 }, { 20241230, 20250103 }, { 20240229, 20240301 }, { 20241301, 0 } })
        EXPECT_EQ(WeekFridayDate(date), friday) << date;
    EXPECT_EQ(QuarterStartDate(20240815), 20240701);
    EXPECT_EQ(MonthStartDate(20240815), 20240801);
    EXPECT_EQ(YearStartDate(20241315), 0);
    EXPECT_EQ(NextWorkdayDate(20120615), 20120618);
    EXPECT_EQ(PrevWorkdayDate(20120101), 20111230);
    EXPECT_EQ(NextWorkdayDate(0), 0);
    for (const int impossible : { 20261399, 20260229, 20260431 }) {
        EXPECT_FALSE(IsValidDate(impossible)) << impossible;
        EXPECT_EQ(PrevWorkdayDate(impossible), 0) << impossible;
    }
    EXPECT_LT(PrevWorkdayDate(19000101), 19000101); // the ends of the calendar
    EXPECT_GT(NextWorkdayDate(40001231), 40001231);
    EXPECT_EQ(DaysBetween(20120301, 20120228), 2);
    EXPECT_EQ(AddDays(20120229, 365), 20130228);
    EXPECT_EQ(SecondsToHHMMSS(90061), "25:01:01");
    EXPECT_EQ(MinuteToHHMM(1500), "01:00");
    EXPECT_EQ(FormatDateWithWeekday(20120613), "2012-06-13,三");
    EXPECT_EQ(GetPeriodName(PeriodWeek), "周线");
    EXPECT_EQ(GetPeriodName(12, "?"), "?");
    EXPECT_EQ(PeriodToCalcPeriod(5), 4);
    EXPECT_EQ(PeriodToDataPeriod(99), 6);
}
