#pragma once

// One day of one instrument as a request looks at it: today until now, or a past day to its end.

#include "quotehost/HostRequest.h"

struct DayView
{
    const CInstrumentDay* day = nullptr;
    int second = EndOfAnyDay;
    std::unique_ptr<CInstrumentDay> owned = nullptr; // of a past day

    explicit operator bool() const { return day != nullptr; }
    const Instrument& Of() const { return day->Of(); }
    float Reference() const { return static_cast<float>(static_cast<double>(day->Bar().reference) / day->Of().divisor); }
};

template <typename Asked>
DayView TodayOf(const HostRequest& request, const Asked& asked)
{
    const auto* day = request.Find(asked);
    return { day, day ? request.board.SecondOf(*day) : 0 };
}

template <typename Asked>
DayView PastDayOf(const HostRequest& request, const Asked& asked, std::uint32_t date)
{
    const auto* today = request.Find(asked);
    if (!today)
        return {};
    if (static_cast<int>(date) == request.board.Day().DateOf(*today))
        return { today, request.board.SecondOf(*today) };
    auto day = CHostMarket::DayOf(request.board, today->Of(), static_cast<int>(date));
    const auto* view = day.get();
    return { view, EndOfAnyDay, std::move(day) };
}

// Lists of what was traded at each price hold 800. Indexes have thousands: neighbours share one. All others keep the prices
// that were paid, as long as there is room.
inline int SharedPrice(const CInstrumentDay& day, int price)
{
    constexpr int mostSteps = 400; // later trades may add as many again
    const int tick = day.Of().TickAt(day.Bar().low);
    const int ticksInStep = (day.Bar().high - day.Bar().low) / tick / mostSteps;
    if (ticksInStep == 0)
        return price;
    const int step = ticksInStep * tick;
    return price / step * step;
}

// The part of a list that is asked for by its distance from the newest entry.
template <typename Entry>
std::span<const Entry> Newest(const std::vector<Entry>& all, size_t leaveOut, size_t count)
{
    const size_t end = all.size() - std::min(all.size(), leaveOut);
    const size_t first = end - std::min(end, count);
    return std::span<const Entry>(all).subspan(first, end - first);
}
