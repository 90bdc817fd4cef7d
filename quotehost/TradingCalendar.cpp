/*
 * Builds the list of trading dates once, in the constructor, and answers later questions by binary
 * search in it. Dates become days for counting and go back to yyyymmdd for storing. They are added
 * in rising order, which both searches need.
 */
#include "quotehost/TradingCalendar.h"

#include <algorithm>
#include <chrono>

namespace
{

using namespace std::chrono;

sys_days ToDays(int date)
{
    return year(date / 10000) / month(static_cast<unsigned>(date / 100 % 100)) / day(static_cast<unsigned>(date % 100));
}

int ToDate(sys_days days)
{
    const year_month_day date(days);
    return int(date.year()) * 10000 + static_cast<int>(unsigned(date.month()) * 100 + unsigned(date.day()));
}

constexpr int NewYearsOfTheMoon[] = { 20200125, 20210212, 20220201, 20230122, 20240210, 20250129, 20260217, 20270206, 20280126, 20290213,
    20300203, 20310123, 20320211, 20330131, 20340219, 20350208 };

bool IsHoliday(sys_days days)
{
    const int date = ToDate(days);
    const int monthAndDay = date % 10000;
    if (monthAndDay == 101 || monthAndDay == 405 || (monthAndDay >= 501 && monthAndDay <= 503)
        || (monthAndDay >= 1001 && monthAndDay <= 1007))
        return true;
    return std::ranges::any_of(NewYearsOfTheMoon, [&](int newYear) {
        // Counting in days keeps the window right across the end of a month: for 20250129 it runs
        // from 28 January to 4 February.
        const auto since = days - ToDays(newYear);
        return since.count() >= -1 && since.count() <= 6;
    });
}

} // namespace

CTradingCalendar::CTradingCalendar()
{
    for (auto at = ToDays(FirstDate); at <= ToDays(LastDate); at += days(1)) {
        const weekday weekday(at);
        if (weekday != Saturday && weekday != Sunday && !IsHoliday(at))
            m_dates.push_back(ToDate(at));
    }
}

// upper_bound passes over the dates up to and including this one, so a Saturday gets the number of
// the trading day before it.
int CTradingCalendar::DayOf(int date) const { return static_cast<int>(std::ranges::upper_bound(m_dates, date) - m_dates.begin()) - 1; }

bool CTradingCalendar::IsTradingDay(int date) const { return std::ranges::binary_search(m_dates, date); }
