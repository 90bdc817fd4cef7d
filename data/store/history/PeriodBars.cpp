#include "data/store/history/PeriodBars.h"

#include "data/store/table/Instruments.h"
#include "data/store/table/TradingTime.h"

#include <algorithm>

namespace
{

// More than a bar can count one by one is kept in hundreds.
void SetVolume(DayRecord& bar, double volume)
{
    constexpr std::uint8_t hundred = 100;
    if (bar.tail.marker == VolumeFactorMarker)
        bar.tailWord = 0;
    if (volume > UINT32_MAX) {
        volume /= hundred;
        bar.tail.volumeFactor = hundred;
        bar.tail.marker = VolumeFactorMarker;
    }
    bar.volume = static_cast<std::uint32_t>(std::min<double>(volume, UINT32_MAX));
}

// Bars of long periods count their volume in hundreds: of the whole bar, since a single day may have traded less.
class CLongVolume
{
public:
    DayRecord Add(DayRecord day) // with the volume of the bar up to this day
    {
        constexpr double unit = 100;
        m_volume += GetScaledCount(day);
        SetVolume(day, std::min<double>(m_volume / unit, UINT32_MAX));
        return day;
    }

private:
    double m_volume = 0;
};

void AddTail(DayRecord& bar, const DayRecord& day, bool isIndex)
{
    if (isIndex)
        bar.tail = { .advancing = static_cast<std::uint16_t>(bar.tail.advancing + day.tail.advancing),
            .declining = static_cast<std::uint16_t>(bar.tail.declining + day.tail.declining) };
    else
        bar.tailWord = day.tailWord;
}

// The first day that belongs to a period bar which the days cover from its start, and the number of that bar.
struct Start
{
    size_t day;
    size_t bar;
};

bool HasStartKey(int period) { return period == PeriodMonth || period == PeriodQuarter || period == PeriodYear; }

Start FindStart(std::span<const DayRecord> periodBars, std::span<const DayRecord> days, int period)
{
    const bool isKeyed = HasStartKey(period);
    for (size_t bar = 0; bar < periodBars.size(); ++bar) {
        // A month, quarter or year begins on its first day, a week or group of days behind the last day of the bar before.
        const int firstDate = isKeyed ? PeriodKey(period, periodBars[bar].date) : periodBars[bar].date + 1;
        const auto found =
            std::lower_bound(days.begin(), days.end(), firstDate, [](const DayRecord& day, int date) { return day.date < date; });
        if (found != days.begin())
            return { static_cast<size_t>(found - days.begin()), isKeyed ? bar : bar + 1 };
    }
    return { days.size(), periodBars.size() };
}

} // namespace

// Joins the next bar of the instrument to a bar that keeps its date.
static void AddBar(DayRecord& bar, const DayRecord& next, const CodeRecord* record)
{
    bar.high = std::max<float>(bar.high, next.high);
    bar.low = std::min<float>(bar.low, next.low);
    bar.close = next.close;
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

int BuildPeriodBars(std::span<DayRecord> days, int period, const CodeRecord* record, int count)
{
    const bool isIndex = IsIndexRecord(record);
    const size_t daysPerBar = std::max(count, 1);
    const size_t rest = days.size() % daysPerBar; // so that the newest bar is whole
    int key = 0;
    int previous = 0;
    const auto startsBar = [&](size_t position, int date) {
        if (period == PeriodDays)
            return position % daysPerBar == rest;
        const bool isSameWeek = period == PeriodWeek && date > previous && date <= key; // the key is the week's Friday
        previous = date;
        if (isSameWeek)
            return false;
        const int keyBefore = key;
        key = PeriodKey(period, date);
        return key != keyBefore;
    };

    int built = 0;
    CLongVolume volume;
    for (size_t i = 0; i < days.size(); ++i) {
        const bool isFirst = startsBar(i, days[i].date) || !built;
        if (isFirst)
            volume = {};
        const DayRecord day = volume.Add(days[i]);
        if (isFirst) {
            days[built++] = day;
            continue;
        }
        DayRecord& bar = days[built - 1];
        AddBar(bar, day, record);
        bar.volume = day.volume;
        AddTail(bar, day, isIndex);
        bar.date = day.date;
    }
    return built;
}

void MergeBars(std::span<DayRecord> periodBars, std::span<const DayRecord> days, int period, const CodeRecord* record, bool replaceNewest)
{
    auto [first, bar] = FindStart(periodBars, days, period);
    while (first < days.size()) {
        while (bar < periodBars.size() && periodBars[bar].date < days[first].date)
            ++bar;
        if (bar == periodBars.size())
            return;

        CLongVolume volume;
        DayRecord rebuilt = volume.Add(days[first++]);
        for (; first < days.size() && days[first].date <= periodBars[bar].date; ++first) {
            const DayRecord day = volume.Add(days[first]);
            AddBar(rebuilt, day, record);
            rebuilt.volume = day.volume;
            rebuilt.date = days[first].date;
        }
        const bool isNewest = first == days.size() || bar + 1 == periodBars.size();
        if (rebuilt.date == periodBars[bar].date && (replaceNewest || !isNewest))
            periodBars[bar] = rebuilt;
    }
}

std::vector<DayRecord> MakeRiseFallBars(std::span<const DayRecord> bars, const CodeRecord* record)
{
    std::vector<DayRecord> made;
    int direction = 0;
    for (size_t i = 0; i < bars.size(); ++i) {
        const DayRecord& bar = bars[i];
        const int step = i == 0 ? 0 : bar.close > bars[i - 1].close ? 1 : bar.close < bars[i - 1].close ? -1 : 0;
        const bool turns = step != 0 && direction == -step;
        if (step != 0)
            direction = step;
        if (made.empty() || turns) {
            made.push_back(bar);
            continue;
        }
        DayRecord& whole = made.back();
        const double volume = GetScaledCount(whole) + GetScaledCount(bar);
        AddBar(whole, bar, record);
        SetVolume(whole, volume);
        whole.date = bar.date;
    }
    return made;
}
