#include "data/store/table/StockTable.h"

#include "data/records/ExtendedMarkets.h"
#include "data/store/history/BarFiles.h"
#include "data/store/settings/GlobalState.h"
#include "data/store/history/BarAdjustment.h"
#include "data/store/table/Instruments.h"
#include "data/store/history/PeriodBars.h"
#include "data/store/table/TradingTime.h"
#include "platform/base/Clock.h"
#include "platform/base/Text.h"

#include <algorithm>
#include <iterator>

// Bars adjusted for ex-rights.

namespace
{

void AdjustBars(CHqCacheStore& reference, const CodeRecord* record, std::span<DayRecord> bars, int first, int last, int type, int period)
{
    if (record->kind == HongKongClass)
        reference.AdjustHkBars(record, bars, first, last, type, period);
    else if (record->kind == OpenFundClass || record->kind == MoneyFundClass)
        reference.AdjustClass89Bars(record, bars, first, last, type, period);
    else
        reference.AdjustDayBars(record, bars, first, last, type, period);
}

void AdjustAll(CHqCacheStore& reference, const CodeRecord* record, std::span<DayRecord> days, int type)
{
    AdjustBars(reference, record, days, 0, static_cast<int>(days.size()) - 1, type, PeriodDay);
}

// Bars of minutes are adjusted year by year, since not all of them know their year. Older events act first on the way
// forward, newer ones on the way back.
void AdjustMinutes(CHqCacheStore& reference, const CodeRecord* record, std::span<DayRecord> bars, int first, int last, int type)
{
    const auto monthDay = [&](int i) { return GetMonthDay(bars[i].dateWord); };
    struct Year
    {
        int first;
        int last;
        int yearsBack;
    };
    std::vector<Year> years;
    const int newest = static_cast<int>(bars.size()) - 1;
    int yearsBack = monthDay(newest) > GetMarketToday() % 10000 ? 1 : 0;
    for (int end = newest; end >= first; ++yearsBack) {
        int start = end;
        while (start > first && monthDay(start - 1) <= monthDay(start))
            --start;
        if (start <= last)
            years.push_back({ start, std::min(end, last), yearsBack });
        end = start - 1;
    }
    if (IsForward(type))
        std::reverse(years.begin(), years.end());
    for (const Year& year : years)
        reference.AdjustMinuteBars(record, bars, year.first, year.last, type, year.yearsBack);
}

// Leaves the days of these bars. Where their first or last date is missing the bar itself stands for it: days that begin after an
// event, or end before one, come to the level of the bars all the same.
void CutToBars(std::vector<DayRecord>& days, std::span<const DayRecord> bars, int period)
{
    const int firstDate = bars.front().date, lastDate = bars.back().date;
    days.erase(std::ranges::upper_bound(days, lastDate, {}, &DayRecord::date), days.end());
    auto end = std::ranges::lower_bound(days, firstDate, {}, &DayRecord::date);
    if (end == days.end() || end->date != firstDate)
        end = days.insert(end, bars.front());
    const auto isBefore = [&](const DayRecord& day) { return PeriodKey(period, day.date) < PeriodKey(period, firstDate); };
    const auto start = period == PeriodDays ? end - std::min<std::ptrdiff_t>(end - days.begin(), GetPeriodUnitCount(period) - 1)
                                            : std::partition_point(days.begin(), end, isBefore);
    days.erase(days.begin(), start);
    if (days.back().date < lastDate)
        days.push_back(bars.back());
}

} // namespace

int CStockTable::GetHistory(const CodeRecord* record, std::span<DayRecord> bars, int first, int last, int adjustMode, int period)
{
    const int count = static_cast<int>(bars.size());
    last = std::min(last, count - 1);
    if (!record || !m_reference || first < 0 || first > last || IsTrueIndex(record) || (!IsForward(adjustMode) && !IsBackward(adjustMode)))
        return count;

    if (IsLongPeriod(period))
        return g_state.isOffline ? RebuildLongBars(record, bars, adjustMode, period)
                                 : AdjustLongBars(record, bars, first, last, adjustMode, period);
    if (period == PeriodDay)
        AdjustBars(*m_reference, record, bars, first, last, adjustMode, period);
    else
        AdjustMinutes(*m_reference, record, bars, first, last, adjustMode);
    return count;
}

// Offline the known days are all there is: bars made from adjusted days are exact.
int CStockTable::RebuildLongBars(const CodeRecord* record, std::span<DayRecord> bars, int adjustMode, int period)
{
    std::vector<DayRecord> days = ReadKnownDays(record);
    if (days.empty())
        return static_cast<int>(bars.size());
    AdjustAll(*m_reference, record, days, adjustMode);
    const int built = ::BuildPeriodBars(days, period, record, GetPeriodUnitCount(period));
    const int kept = std::min<int>(built, bars.size());
    std::copy_n(days.begin() + (built - kept), kept, bars.begin());
    return kept;
}

// The bars came from the host.
int CStockTable::AdjustLongBars(const CodeRecord* record, std::span<DayRecord> bars, int first, int last, int adjustMode, int period)
{
    const std::vector<DayRecord> sent(bars.begin(), bars.end());
    AdjustBars(*m_reference, record, bars, first, last, adjustMode, period);

    std::vector<DayRecord> days = ReadKnownDays(record);
    CutToBars(days, sent, period);
    std::vector<DayRecord> adjusted = days;
    std::span<DayRecord> moved = adjusted;
    if (IsBackward(adjustMode)) {
        // Prices start from the level at the end of the first bar.
        const auto end = std::ranges::lower_bound(moved, sent.front().date, {}, &DayRecord::date) - moved.begin();
        if (adjustMode == AdjustBackward)
            AdjustAll(*m_reference, record, moved.first(end), AdjustForward);
        moved = moved.subspan(end);
    }
    AdjustAll(*m_reference, record, moved, adjustMode);
    ::MergeBars(bars, sent, days, adjusted, record);
    return static_cast<int>(bars.size());
}

int GetPeriodUnitCount(int period) { return period == PeriodDays ? g_state.dayCount : period == PeriodMinutes ? g_state.minuteCount : 1; }
