#include "data/store/history/BarAdjustment.h"

#include "data/records/MinuteDate.h"
#include "data/store/table/TradingTime.h"
#include "modules/api/IsGiven.h"

#include <algorithm>
#include <cmath>
#include <utility>
#include <vector>

namespace
{

// What one event does to a bar. Every rule comes down to a line for the price, a quotient for the volume and cash per
// share for the amount.
struct EventStep
{
    double priceScale = 1;
    double priceOffset = 0;
    double volumeTimes = 1;
    double volumeOver = 1;
    double cashPerShare = 0;
    bool countsNewVolume = false;

    bool IsUsable() const
    {
        return std::isfinite(priceScale) && priceScale > 0 && std::isfinite(priceOffset) && std::isfinite(cashPerShare);
    }
};

EventStep ForwardStep(const GbbqRecord& event)
{
    if (event.category == GbbqExpansion) {
        const double ratio = SharesFromOne(event);
        return { .priceScale = 1 / ratio, .volumeTimes = ratio };
    }
    const double shares = 10.0 + event.bonusShares + event.rightsShares; // what 10 shares become
    const double paid = double { event.rightsShares } * event.rightsPrice - event.dividend;
    return { .priceScale = 10 / shares, .priceOffset = paid / shares, .volumeTimes = shares, .volumeOver = 10, .cashPerShare = paid / 10 };
}

EventStep BackwardStep(const GbbqRecord& event)
{
    if (event.category == GbbqExpansion) {
        const double ratio = SharesFromOne(event);
        return { .priceScale = ratio, .volumeOver = ratio };
    }
    const double shares = 10.0 + event.bonusShares + event.rightsShares;
    const double paid = double { event.rightsShares } * event.rightsPrice - event.dividend;
    return { .priceScale = shares / 10,
        .priceOffset = -paid / 10,
        .volumeTimes = 10,
        .volumeOver = shares,
        .cashPerShare = -paid / 10,
        .countsNewVolume = true };
}

bool ChangesPrices(const GbbqRecord& event) { return event.category == GbbqExRights || SharesFromOne(event) != 1; }

bool IsWanted(const GbbqRecord& event, bool forward, const AdjustOptions& options)
{
    if (!ChangesPrices(event))
        return false;
    return options.mode != 3 || (forward ? event.date <= options.startDate : event.date >= options.startDate);
}

std::uint32_t ToVolume(double volume) { return volume >= 0 ? static_cast<std::uint32_t>(std::min<double>(volume, UINT32_MAX)) : 0; }

void ScalePrices(DayRecord& bar, double scale, double offset)
{
    bar.open = static_cast<float>(bar.open * scale + offset);
    bar.high = static_cast<float>(bar.high * scale + offset);
    bar.low = static_cast<float>(bar.low * scale + offset);
    bar.close = static_cast<float>(bar.close * scale + offset);
}

void ScalePrices(std::span<DayRecord> bars, double scale, double offset)
{
    for (DayRecord& bar : bars)
        ScalePrices(bar, scale, offset);
}

void Apply(const EventStep& step, std::span<DayRecord> bars, bool volumes)
{
    ScalePrices(bars, step.priceScale, step.priceOffset);
    if (!volumes)
        return;
    for (DayRecord& bar : bars) {
        const double before = bar.volume;
        bar.volume = ToVolume(before * step.volumeTimes / step.volumeOver);
        bar.amount = static_cast<float>(bar.amount + (step.countsNewVolume ? bar.volume : before) * step.cashPerShare);
    }
}

// The first bar of the range on or after the date; last + 1 when there is none.
int FindBar(const AdjustRange& range, int date)
{
    const auto begin = range.bars.begin();
    const auto found = std::lower_bound(
        begin + range.first, begin + range.last + 1, date, [](const DayRecord& bar, int value) { return bar.date < value; });
    return static_cast<int>(found - begin);
}

bool IsValid(AdjustRange& range)
{
    range.last = std::min(range.last, static_cast<int>(range.bars.size()) - 1);
    return range.first >= 0 && range.first <= range.last;
}

bool HoldsSeveralDays(int period)
{
    return period == PeriodWeek || period == PeriodMonth || period == PeriodDays || period == PeriodQuarter || period == PeriodYear;
}

// Whether the bar also holds days before the event.
bool IsMixed(std::span<const DayRecord> bars, int at, int eventDate, int period)
{
    return HoldsSeveralDays(period) && at > 0 && PrevWorkdayDate(eventDate) > bars[at - 1].date;
}

// Brings a bar with days before and after the event to the level after it, where its close is already. Nobody knows on which side its
// high and low are: they become what they are at least. "before" is the bar before it, at the old level.
void AdjustMixedBar(DayRecord& bar, const DayRecord& before, const EventStep& forward)
{
    const auto after = [&forward](float price) { return static_cast<float>(price * forward.priceScale + forward.priceOffset); };
    if (std::fabs(bar.open - after(before.close)) < std::fabs(bar.open - before.close))
        return; // after days without trades it opens with the event
    bar.open = after(bar.open);
    bar.high = std::max<float>({ std::min<float>(bar.high, after(bar.high)), bar.open, bar.close });
    bar.low = std::min<float>({ std::max<float>(bar.low, after(bar.low)), bar.open, bar.close });
}

void AdjustDaysForward(const AdjustRange& range, const GbbqRecord& event, int period, bool volumes)
{
    const EventStep step = ForwardStep(event);
    const int at = FindBar(range, event.date);
    if (!step.IsUsable() || at > range.last)
        return;
    if (at == 0 || range.bars[at - 1].date >= event.date)
        return; // the event lies before the range, or on its first day

    if (IsMixed(range.bars, at, event.date, period))
        AdjustMixedBar(range.bars[at], range.bars[at - 1], step);
    Apply(step, range.bars.first(at), volumes);
}

void AdjustDaysBackward(const AdjustRange& range, const GbbqRecord& event, int period, bool volumes)
{
    const EventStep step = BackwardStep(event);
    if (!step.IsUsable() || event.date < range.bars.front().date)
        return;
    const int at = FindBar(range, event.date);
    if (at > range.last)
        return;

    const bool isMixed = IsMixed(range.bars, at, event.date, period);
    if (isMixed)
        AdjustMixedBar(range.bars[at], range.bars[at - 1], ForwardStep(event));
    Apply(step, range.bars.subspan(at, 1), volumes && !isMixed);
    Apply(step, range.bars.subspan(at + 1), volumes);
}

int MonthDay(const DayRecord& bar) { return GetMonthDay(bar.dateWord); }

// The first bar of the range on or after this day of the range's year; last + 1 when the range ends before.
int FindMonthDay(const AdjustRange& range, int monthDay)
{
    for (int i = range.first; i <= range.last; ++i) {
        const int day = MonthDay(range.bars[i]);
        if (day == monthDay)
            return i;
        if (day < monthDay || i == 0)
            continue;
        const int before = MonthDay(range.bars[i - 1]);
        if (before < monthDay || before > day) // the day before, or the year before
            return i;
    }
    return range.last + 1;
}

// An event of Hong Kong shares and funds: one unit before it is worth this many after it, and the cash.
struct SideStep
{
    int date;
    double units;
    double cash;
};

// Each step starts from the level that the one before has left: forward from the oldest event on, backward from the newest.
void AdjustBySteps(AdjustRange range, std::vector<SideStep> steps, int type, int period)
{
    if (!IsValid(range) || (type != AdjustForward && type != AdjustBackward))
        return;
    const std::span<DayRecord> bars = range.bars.subspan(range.first, range.last - range.first + 1);
    std::erase_if(steps, [&](const SideStep& step) { return step.date < bars.front().date || step.date > bars.back().date; });
    std::stable_sort(steps.begin(), steps.end(), [](const SideStep& a, const SideStep& b) { return a.date < b.date; });
    if (type == AdjustBackward)
        std::reverse(steps.begin(), steps.end());
    for (const SideStep& step : steps) {
        const int at = FindBar(range, step.date) - range.first;
        const EventStep forward { .priceScale = 1 / step.units, .priceOffset = -step.cash / step.units };
        if (IsMixed(bars, at, step.date, period))
            AdjustMixedBar(bars[at], bars[at - 1], forward);
        if (type == AdjustForward)
            ScalePrices(bars.first(at), forward.priceScale, forward.priceOffset);
        else
            ScalePrices(bars.subspan(at), step.units, step.cash);
    }
}

} // namespace

void AdjustDaySeries(AdjustRange range, std::span<const GbbqRecord> changes, int type, int period, const AdjustOptions& options)
{
    if (!IsValid(range))
        return;
    if (IsForward(type)) {
        for (const GbbqRecord& event : changes)
            if (IsWanted(event, true, options))
                AdjustDaysForward(range, event, period, options.volumes);
    } else if (IsBackward(type)) {
        for (size_t i = changes.size(); i-- > 0;)
            if (IsWanted(changes[i], false, options))
                AdjustDaysBackward(range, changes[i], period, options.volumes);
    }
}

void AdjustMinuteSeries(AdjustRange range, std::span<const GbbqRecord> changes, int type, int year, const AdjustOptions& options)
{
    if (!IsValid(range))
        return;
    const auto adjust = [&](const GbbqRecord& event) {
        if (event.date / 10000 != year || !IsWanted(event, IsForward(type), options))
            return;
        const EventStep step = IsForward(type) ? ForwardStep(event) : BackwardStep(event);
        const int at = FindMonthDay(range, event.date % 10000);
        if (step.IsUsable() && at <= range.last)
            Apply(step, IsForward(type) ? range.bars.first(at) : range.bars.subspan(at), options.volumes);
    };
    if (IsForward(type))
        std::for_each(changes.begin(), changes.end(), adjust);
    else if (IsBackward(type))
        std::for_each(changes.rbegin(), changes.rend(), adjust);
}

void AdjustHkSeries(AdjustRange range, std::span<const SideEventRecord> events, int type, int period)
{
    // Factors and amounts of the events are cumulative.
    std::vector<SideStep> steps;
    double factorBefore = 1;
    double amountBefore = 0;
    for (const SideEventRecord& event : events) {
        if (!IsGiven(event.factor) || !std::isfinite(event.factor) || !std::isfinite(event.amount))
            continue;
        steps.push_back({ event.date, event.factor / factorBefore, (event.amount - amountBefore) / factorBefore });
        factorBefore = event.factor;
        amountBefore = event.amount;
    }
    AdjustBySteps(range, std::move(steps), type, period);
}

void AdjustFundSeries(AdjustRange range, std::span<const SideEventRecord> events, int type, int period)
{
    std::vector<SideStep> steps;
    for (const SideEventRecord& event : events) {
        const double cash = IsGiven(event.cash) && std::isfinite(event.cash) ? event.cash * 0.01 : 0; // per 100 units
        const double ratio = IsGiven(event.ratio) && std::isfinite(event.ratio) ? event.ratio : 1;
        steps.push_back({ event.date, ratio, cash });
    }
    AdjustBySteps(range, std::move(steps), type, period);
}
