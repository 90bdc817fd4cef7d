#pragma once

// The host's own time of day. It starts at any moment and runs at any speed, so that a trading day shows at any hour.

#include <chrono>
#include <mutex>

struct HostTime
{
    int date = 0;   // yyyymmdd
    int second = 0; // of the day
    int hundredths = 0;

    bool operator==(const HostTime&) const = default;
};

class CHostClock
{
public:
    // Speed 0 stops it at this moment.
    void Set(int date, int second, double speed = 1);
    HostTime Now() const;
    double Speed() const;

private:
    using Clock = std::chrono::steady_clock;

    mutable std::mutex m_lock;
    int m_date = 20240718;
    int m_second = 0;
    double m_speed = 1;
    Clock::time_point m_start = Clock::now();
};
