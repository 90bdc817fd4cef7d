#pragma once

// Speed as a ratio: our way and the plain way take turns within one run, so that a busy machine slows down both.
//
//   int main() { return bench::CReport().Compare("settings key", 0.01, ours, plain).Below("settings key", 1000, ours).Result(); }

#include <benchmark/benchmark.h>

#include <sys/resource.h>

#include <algorithm>
#include <chrono>
#include <cstdint>
#include <cstdio>
#include <ctime>
#include <limits>
#include <string>
#include <vector>

namespace bench
{

// A result that the compiler must not do without.
template <typename Value>
void Keep(Value&& value)
{
    benchmark::DoNotOptimize(value);
}

class CReport
{
public:
    // At most this many times what the plain way takes.
    template <typename Clock = std::chrono::steady_clock, typename Action, typename Plain>
    CReport& Compare(const char* what, double limit, Action action, Plain plain)
    {
        double ours = Slow, other = Slow;
        for (int round = 0; round < Rounds; ++round) {
            ours = std::min(ours, Nanoseconds<Clock>(action));
            other = std::min(other, Nanoseconds<Clock>(plain));
        }
        Print(what, ours, ours / other, limit, "times the plain way");
        return *this;
    }

    // The same for programs that each way starts and sees end. The processor's time swings less, and the clock tells of a wait.
    template <typename Action, typename Plain>
    CReport& CompareStarts(const char* what, double limit, Action action, Plain plain)
    {
        return Compare<ProgramsClock>(what, limit, action, plain).Compare("    by the clock", limit, action, plain);
    }

    // At most this many nanoseconds, at the pace of a quiet machine.
    template <typename Clock = std::chrono::steady_clock, typename Action>
    CReport& Below(const char* what, double limit, Action action)
    {
        double ours = Slow, fixed = Slow;
        for (int round = 0; round < Rounds; ++round) {
            ours = std::min(ours, Nanoseconds<Clock>(action));
            fixed = std::min(fixed, Nanoseconds<Clock>(DoFixedWork));
        }
        Print(what, ours, ours * PaceOf(fixed), limit, "ns");
        return *this;
    }

    // The same of the processor, for what one thread does alone: what others take from a busy machine doesn't count.
    template <typename Action>
    CReport& Costs(const char* what, double limit, Action action)
    {
        return Below<ProcessorClock>(what, limit, action);
    }

    // A figure that the bench measured by itself.
    CReport& AtMost(const char* what, double measured, double limit, const char* unit)
    {
        m_failed |= measured > limit;
        std::printf("%-60s %10.1f %s (limit %g)%s\n", what, measured, unit, limit, measured > limit ? "  PASSED THE LIMIT" : "");
        return *this;
    }

    // The same for time, at the pace of a quiet machine.
    CReport& Takes(const char* what, double measured, double limit, const char* unit = "ms")
    {
        double fixed = Slow;
        for (int round = 0; round < Rounds; ++round)
            fixed = std::min(fixed, Nanoseconds<ProcessorClock>(DoFixedWork));
        return AtMost(what, measured * PaceOf(fixed), limit, unit);
    }

    int Result() const { return m_failed; } // of main(): 1 when a limit was passed

private:
    // What the programs that this one has started took of the processor until they ended.
    struct ProgramsClock
    {
        static std::chrono::nanoseconds now()
        {
            rusage ended;
            getrusage(RUSAGE_CHILDREN, &ended);
            const auto sum = [](const timeval& time) {
                return std::chrono::seconds(time.tv_sec) + std::chrono::microseconds(time.tv_usec);
            };
            return sum(ended.ru_utime) + sum(ended.ru_stime);
        }
    };

    // Others who share the machine slow this down as they do the program, since it needs more memory than the nearest caches hold.
    static void DoFixedWork()
    {
        std::vector<std::string> words;
        std::uint32_t state = 1;
        for (int i = 0; i < 10000; ++i) {
            state = state * 1664525 + 1013904223;
            words.push_back("a word of some length " + std::to_string(state));
        }
        std::ranges::sort(words);
        Keep(words);
    }
    static double PaceOf(double fixedWork)
    {
        constexpr double onQuietMachine = 1.35e6, slowest = 0.4; // what is slower still has another reason
        return std::clamp(onQuietMachine / fixedWork, slowest, 1.0);
    }

    static constexpr int Rounds = 7;
    static constexpr double Slow = std::numeric_limits<double>::max();

    struct ProcessorClock
    {
        static std::chrono::nanoseconds now()
        {
            timespec time;
            clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
            return std::chrono::seconds(time.tv_sec) + std::chrono::nanoseconds(time.tv_nsec);
        }
    };

    // Of one call, measured over some 20 ms.
    template <typename Clock = std::chrono::steady_clock, typename Action>
    static double Nanoseconds(Action& action)
    {
        for (std::int64_t calls = 1;; calls *= 4) {
            const auto start = Clock::now();
            for (std::int64_t call = 0; call < calls; ++call)
                action();
            const std::chrono::duration<double, std::nano> taken = Clock::now() - start;
            if (taken > std::chrono::milliseconds(20))
                return taken.count() / static_cast<double>(calls);
        }
    }

    void Print(const char* what, double nanoseconds, double measured, double limit, const char* unit)
    {
        const bool failed = measured > limit;
        m_failed |= failed;
        std::printf(
            "%-44s %12.1f ns %10.3f %s (limit %g)%s\n", what, nanoseconds, measured, unit, limit, failed ? "  PASSED THE LIMIT" : "");
    }

    bool m_failed = false;
};

} // namespace bench
