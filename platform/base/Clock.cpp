/*
 * Tells the time from the machine's clock or from a moment at which a test has stopped it, and
 * reckons with days written as yyyymmdd. Now, Today, TimeNow and GetLocalTime all rest on
 * NowMilliseconds, so SetForTest stops them together. GetTickCount and GetLeap don't follow the
 * stopped clock: one counts on the steady clock, the other compares the machine's start as
 * reckoned now and at first.
 */
#include "platform/base/ClockLeap.h"
#include "platform/base/LocalTime.h"

#include <atomic>
#include <chrono>
#include <cstdlib>
#include <limits>

namespace clocks
{

namespace
{

// The smallest number stands for a clock that runs, so 0 and moments before 1970 can still be set.
constexpr std::int64_t Running = std::numeric_limits<std::int64_t>::min();
std::atomic<std::int64_t> stoppedAt = Running;
std::atomic<std::int64_t> testLeap = 0;

std::int64_t ReadMachineClock()
{
    return std::chrono::duration_cast<std::chrono::milliseconds>(std::chrono::system_clock::now().time_since_epoch()).count();
}

// When the machine was started, by its clock: that changes only when the clock is set.
std::int64_t FindMachineStart()
{
    timespec running {};
    // This clock goes on during sleep, as the machine's does, so their difference stays the same.
    // Setting the clock 5 s ahead moves the start by 5000.
    clock_gettime(CLOCK_BOOTTIME, &running);
    return ReadMachineClock() - (running.tv_sec * std::int64_t { 1000 } + running.tv_nsec / 1'000'000);
}

const std::int64_t startAtFirst = FindMachineStart();

} // namespace

std::int64_t NowMilliseconds()
{
    // Read once, as another thread may change it between the test and the return.
    const std::int64_t stopped = stoppedAt;
    return stopped != Running ? stopped : ReadMachineClock();
}

std::time_t Now() { return static_cast<std::time_t>(NowMilliseconds() / 1000); }

int Today() { return ToDate(ToSystemTime(Now())); }

int TimeNow()
{
    const std::tm now = ToLocalTime(Now());
    // 14:05:09 becomes 140509.
    return now.tm_hour * 10000 + now.tm_min * 100 + now.tm_sec;
}

void SetForTest(std::optional<std::int64_t> milliseconds) { stoppedAt = milliseconds.value_or(Running); }

std::int64_t GetLeap()
{
    constexpr int accuracy = 1000; // the two clocks are read one after the other
    const std::int64_t leap = FindMachineStart() - startAtFirst;
    // The test's leap is added after small differences are dropped, so it counts even below a
    // second.
    return (std::abs(leap) < accuracy ? 0 : leap) + testLeap;
}

void SetLeapForTest(std::int64_t milliseconds) { testLeap = milliseconds; }

} // namespace clocks

std::tm ToLocalTime(std::time_t moment)
{
    std::tm parts {};
    localtime_r(&moment, &parts);
    return parts;
}

SYSTEMTIME ToSystemTime(std::time_t moment) { return ToSystemTime(ToLocalTime(moment)); }

SYSTEMTIME ToSystemTime(const std::tm& parts)
{
    SYSTEMTIME time;
    time.wYear = static_cast<std::uint16_t>(parts.tm_year + 1900);
    time.wMonth = static_cast<std::uint16_t>(parts.tm_mon + 1);
    time.wDayOfWeek = static_cast<std::uint16_t>(parts.tm_wday);
    time.wDay = static_cast<std::uint16_t>(parts.tm_mday);
    time.wHour = static_cast<std::uint16_t>(parts.tm_hour);
    time.wMinute = static_cast<std::uint16_t>(parts.tm_min);
    time.wSecond = static_cast<std::uint16_t>(parts.tm_sec);
    return time;
}

void GetLocalTime(SYSTEMTIME* time)
{
    // One reading serves both parts; with two, the milliseconds could belong to another second.
    const std::int64_t now = clocks::NowMilliseconds();
    *time = ToSystemTime(static_cast<std::time_t>(now / 1000));
    time->wMilliseconds = static_cast<std::uint16_t>(now % 1000);
}

static std::chrono::steady_clock::time_point ProgramStart()
{
    // Set by the first call, even one made while other static objects are being built;
    // programStart below makes sure of a call at the start.
    static const auto start = std::chrono::steady_clock::now();
    return start;
}
[[maybe_unused]] static const auto programStart = ProgramStart();

std::uint64_t GetTickCount()
{
    const auto running = std::chrono::steady_clock::now() - ProgramStart();
    return static_cast<std::uint64_t>(std::chrono::duration_cast<std::chrono::milliseconds>(running).count());
}

static std::chrono::year_month_day ToCalendar(int date)
{
    // Outside these years the result has month 0 and day 0, which no check accepts as valid.
    return date >= 1900'01'01 && date <= 4000'12'31 ? std::chrono::year(date / 10000) / (date / 100 % 100) / (date % 100)
                                                    : std::chrono::year_month_day();
}

bool IsValidDate(int date) { return ToCalendar(date).ok(); }

int AddDays(int date, int days)
{
    const std::chrono::year_month_day start = ToCalendar(date);
    if (!start.month().ok() || !start.day().ok())
        return date;
    // Counting in days carries over months and years: 20241231 and 1 give 20250101. Negative days
    // go back.
    const std::chrono::year_month_day moved(std::chrono::sys_days(start) + std::chrono::days(days));
    return static_cast<int>(moved.year()) * 10000 + static_cast<int>(static_cast<unsigned>(moved.month())) * 100
        + static_cast<int>(static_cast<unsigned>(moved.day()));
}
