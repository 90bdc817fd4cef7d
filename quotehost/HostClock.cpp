/*
 * Keeps a starting moment and a speed, and works out the time from them at each call of Now; a new
 * speed therefore comes with a new start through Set, under the lock that Now takes too.
 */
#include "quotehost/HostClock.h"

#include "quotehost/TradingCalendar.h"

void CHostClock::Set(int date, int second, double speed)
{
    const std::lock_guard guard(m_lock);
    m_date = date;
    m_second = second;
    m_speed = speed;
    m_start = Clock::now();
}

double CHostClock::Speed() const
{
    const std::lock_guard guard(m_lock);
    return m_speed;
}

HostTime CHostClock::Now() const
{
    constexpr std::int64_t HundredthsPerDay = 24 * 3600 * 100;
    const std::lock_guard guard(m_lock);
    const std::chrono::duration<double> passed = Clock::now() - m_start;
    const auto at = static_cast<std::int64_t>(m_second) * 100 + static_cast<std::int64_t>(passed.count() * m_speed * 100);
    // From second 86,000 at speed 60, ten real minutes add 36,000 seconds: 122,000 is one day on,
    // at second 35,600.
    const int days = static_cast<int>(at / HundredthsPerDay);
    const int rest = static_cast<int>(at % HundredthsPerDay);
    return { days ? AddDays(m_date, days) : m_date, rest / 100, rest % 100 };
}
