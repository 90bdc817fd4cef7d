#pragma once

// The one source of time. A test, or a replayed trading day, sets it.

#include <cstdint>
#include <ctime>
#include <optional>

struct SYSTEMTIME
{
    std::uint16_t wYear = 0;
    std::uint16_t wMonth = 0;
    std::uint16_t wDayOfWeek = 0; // 0 is Sunday
    std::uint16_t wDay = 0;
    std::uint16_t wHour = 0;
    std::uint16_t wMinute = 0;
    std::uint16_t wSecond = 0;
    std::uint16_t wMilliseconds = 0;
};

void GetLocalTime(SYSTEMTIME* time);

// Milliseconds since the program started; never set back, not changed by a test's clock.
std::uint64_t GetTickCount();

// Calendar days as yyyymmdd; what is no date stays as it is.
bool IsValidDate(int date);
int AddDays(int date, int days);

namespace clocks
{

std::int64_t NowMilliseconds(); // since 1970, UTC
std::time_t Now();
int Today();   // yyyymmdd, local
int TimeNow(); // hhmmss, local

// Stops the clock at this moment (milliseconds since 1970), or lets it run again.
void SetForTest(std::optional<std::int64_t> milliseconds);

} // namespace clocks
