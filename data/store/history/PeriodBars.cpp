/*
 * Makes longer bars out of shorter ones, mostly in place: the joined bars go to the front of the
 * span that is still being read, which works because a finished bar never lands beyond the first
 * bar of its own group. AddBar holds the rules for prices and amounts, while JoinDays adds those
 * for scaled volumes, tails and dates and serves both BuildPeriodBars and MergeBars. Input has to
 * be in ascending date order.
 */
#include "data/store/history/PeriodBars.h"

#include "data/store/table/Instruments.h"
#include "data/store/table/TradingTime.h"

#include <algorithm>
#include <cmath>

namespace
{

// Bars of long periods may count their volume in hundreds: of the whole bar, since a single day may have traded less.
class CLongVolume
{
public:
    explicit CLongVolume(const CodeRecord* record) : m_unit(GetCountUnit(record, PeriodWeek)) {}
    DayRecord Add(DayRecord day) // with the volume of the bar up to this day
    {
        // The sum is kept unscaled and divided anew for each day. With a unit of 100, days of 60
        // and 70 give 0.6 and then 1.3, the latter from 130, so that small days aren't lost one by
        // one.
        m_volume += GetScaledCount(day);
        SetScaledCount(day, m_unit == 1 ? m_volume : std::min<double>(m_volume / m_unit, UINT32_MAX));
        return day;
    }

private:
    int m_unit;
    double m_volume = 0;
};

void AddTail(DayRecord& bar, const DayRecord& day, bool isIndex)
{
    // The tail of an index holds counts that add up over the days; for others the latest day's
    // word replaces the earlier one.
    if (isIndex)
        bar.tail = AddCounts(bar.tail, day.tail);
    else
        bar.tailWord = day.tailWord;
}

// Whether a bar is made of the same days as the one that the host sent: known days may lack some of them. The newest one may hold a
// few more trades.
bool IsSameBar(const DayRecord& made, const DayRecord& sent)
{
    // A sent volume of 50000 may differ by 50, one of 300 still by 1.
    constexpr double halfTick = 0.0005, newTrades = 0.001;
    const double volume = GetScaledCount(sent);
    return made.date == sent.date && std::fabs(made.open - sent.open) < halfTick
        && std::fabs(GetScaledCount(made) - volume) <= std::max(volume * newTrades, 1.0);
}

} // namespace

// Joins the next bar of the instrument to a bar that keeps its date.
static void AddBar(DayRecord& bar, const DayRecord& next, const CodeRecord* record)
{
    bar.high = std::max<float>(bar.high, next.high);
    bar.low = std::min<float>(bar.low, next.low);
    bar.close = next.close;
    // Added in 64 bits and capped, since a 32-bit sum would wrap to a small volume.
    bar.volume = static_cast<std::uint32_t>(std::min<std::uint64_t>(std::uint64_t { bar.volume } + next.volume, UINT32_MAX));
    if (HasOpenInterest(record)) {
        bar.amount = next.amount;
        bar.tailWord = next.tailWord; // the settlement price
    } else
        bar.amount = bar.amount + next.amount;
}

int PeriodKey(int period, int date)
{
    switch (period) {
    case PeriodWeek: return WeekFridayDate(date);
    case PeriodMonth: return MonthStartDate(date);
    case PeriodQuarter: return QuarterStartDate(date);
    case PeriodYear: return YearStartDate(date);
    default: return date;
    }
}

int GroupBars(std::span<DayRecord> bars, int size, const CodeRecord* record, bool keepsRest)
{
    // The size must be at least 1, as the loop advances by it. Ten bars in groups of four give two
    // bars, and with keepsRest a third one of the last two.
    const auto whole = static_cast<size_t>(size);
    size_t groups = 0;
    for (size_t first = 0; first < bars.size() && (keepsRest || first + whole <= bars.size()); first += whole) {
        const auto group = bars.subspan(first, std::min(whole, bars.size() - first));
        DayRecord bar = group.front();
        for (const DayRecord& next : group.subspan(1))
            AddBar(bar, next, record);
        bar.date = group.back().date; // for minutes the date word and the minute
        bars[groups++] = bar;
    }
    return static_cast<int>(groups);
}

DayRecord JoinDays(std::span<const DayRecord> days, const CodeRecord* record)
{
    const bool isIndex = IsIndexRecord(record);
    CLongVolume volume(record);
    // There must be at least one day. AddBar also sums the volumes, but that sum is replaced below
    // by the running total, which is scaled only once.
    DayRecord bar = volume.Add(days.front());
    for (const DayRecord& next : days.subspan(1)) {
        const DayRecord day = volume.Add(next);
        AddBar(bar, day, record);
        bar.volume = day.volume;
        AddTail(bar, day, isIndex);
        bar.date = day.date;
    }
    return bar;
}

int BuildPeriodBars(std::span<DayRecord> days, int period, const CodeRecord* record, int count)
{
    const size_t daysPerBar = std::max(count, 1);
    // Twelve days at five per bar leave a rest of 2: bars start at positions 0, 2 and 7, and only
    // the oldest is short.
    const size_t rest = days.size() % daysPerBar; // so that the newest bar is whole
    int key = 0;
    int previous = 0;
    const auto startsBar = [&](size_t position, int date) {
        if (period == PeriodDays)
            return position % daysPerBar == rest;
        // Saves working out the key again. A date that isn't later than the previous one doesn't
        // take this way.
        const bool isSameWeek = period == PeriodWeek && date > previous && date <= key; // the key is the week's Friday
        previous = date;
        if (isSameWeek)
            return false;
        const int keyBefore = key;
        key = PeriodKey(period, date);
        return key != keyBefore;
    };

    int built = 0;
    size_t first = 0;
    for (size_t i = 0; i < days.size(); ++i) {
        // startsBar has to run for the first day too, because it remembers the key. With the test
        // for 0 in front, the second day would always start a bar of its own.
        if (!startsBar(i, days[i].date) || i == 0)
            continue;
        days[built++] = JoinDays(days.subspan(first, i - first), record);
        first = i;
    }
    // No later day closes the last bar, so it is joined here.
    if (!days.empty())
        days[built++] = JoinDays(days.subspan(first), record);
    return built;
}

void MergeBars(std::span<DayRecord> bars, std::span<const DayRecord> sent, std::span<const DayRecord> days,
    std::span<const DayRecord> adjustedDays, const CodeRecord* record)
{
    // The end only moves forward, so each day is offered to one bar. Days and adjusted days must
    // match by position, as must bars and sent ones; a bar whose days don't fit stays as it came.
    size_t end = 0;
    for (size_t i = 0; i < bars.size(); ++i) {
        const size_t first = end;
        while (end < days.size() && days[end].date <= sent[i].date)
            ++end;
        if (end > first && IsSameBar(JoinDays(days.subspan(first, end - first), record), sent[i]))
            bars[i] = JoinDays(adjustedDays.subspan(first, end - first), record);
    }
}

std::vector<DayRecord> MakeRiseFallBars(std::span<const DayRecord> bars, const CodeRecord* record)
{
    std::vector<DayRecord> made;
    int direction = 0;
    for (size_t i = 0; i < bars.size(); ++i) {
        const DayRecord& bar = bars[i];
        // An equal close neither turns nor ends a direction: closes of 10, 11, 11, 12, 11, 10 make
        // two bars, which close at 12 and 10.
        const int step = i == 0 ? 0 : bar.close > bars[i - 1].close ? 1 : bar.close < bars[i - 1].close ? -1 : 0;
        const bool turns = step != 0 && direction == -step;
        if (step != 0)
            direction = step;
        if (made.empty() || turns) {
            made.push_back(bar);
            continue;
        }
        DayRecord& whole = made.back();
        // Taken before AddBar, which changes the volume of the whole bar.
        const double volume = GetScaledCount(whole) + GetScaledCount(bar);
        AddBar(whole, bar, record);
        SetScaledCount(whole, volume);
        whole.date = bar.date;
    }
    return made;
}
