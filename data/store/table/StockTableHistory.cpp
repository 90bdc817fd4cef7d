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
#include <cmath>
#include <optional>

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
    int yearsBack = monthDay(last) > GetMarketToday() % 10000 ? 1 : 0;
    for (int end = last; end >= first; ++yearsBack) {
        int start = end;
        while (start > first && monthDay(start - 1) <= monthDay(start))
            --start;
        years.push_back({ start, end, yearsBack });
        end = start - 1;
    }
    if (IsForward(type))
        std::reverse(years.begin(), years.end());
    for (const Year& year : years)
        reference.AdjustMinuteBars(record, bars, year.first, year.last, type, year.yearsBack);
}

// The bar of this date, made from the days up to it.
std::optional<DayRecord> MakePeriodBar(std::span<const DayRecord> days, int date, int period, const CodeRecord* record)
{
    const int daysPerBar = GetPeriodUnitCount(period);
    const std::ptrdiff_t mostDays = std::max(366, daysPerBar);
    const auto end = std::upper_bound(days.begin(), days.end(), date, [](int value, const DayRecord& day) { return value < day.date; });
    std::vector<DayRecord> bars(end - std::min(end - days.begin(), mostDays), end);
    bars.resize(::BuildPeriodBars(bars, period, record, daysPerBar));
    return !bars.empty() && bars.back().date == date ? std::optional(bars.back()) : std::nullopt;
}

// Whether a bar of a host is made of the same days: local ones may begin in its middle.
bool HoldsSameDays(const DayRecord& sent, const std::optional<DayRecord>& made)
{
    constexpr double halfTick = 0.0005, rounding = 0.01;
    const double volume = sent.volume;
    return made && std::fabs(made->open - sent.open) < halfTick && std::fabs(made->volume - volume) <= volume * rounding;
}

} // namespace

int CStockTable::GetHistory(const CodeRecord* record, std::span<DayRecord> bars, int first, int last, int adjustMode, int period)
{
    const int count = static_cast<int>(bars.size());
    last = std::min(last, count - 1);
    if (!record || !m_reference || first < 0 || first > last || IsIndexRecord(record)
        || (!IsForward(adjustMode) && !IsBackward(adjustMode)))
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

// Offline the local days are all there is: bars made from adjusted days are exact.
int CStockTable::RebuildLongBars(const CodeRecord* record, std::span<DayRecord> bars, int adjustMode, int period)
{
    std::vector<DayRecord> days = ReadLocalRecords(record, GetLocalRecordCount(record, PeriodDay), PeriodDay);
    if (days.empty())
        return static_cast<int>(bars.size());
    AdjustAll(*m_reference, record, days, adjustMode);
    const int built = ::BuildPeriodBars(days, period, record, GetPeriodUnitCount(period));
    const int kept = std::min<int>(built, bars.size());
    std::copy_n(days.begin() + (built - kept), kept, bars.begin());
    return kept;
}

// The bars came from the host. An event in the middle of a bar can only be estimated there; where local days cover the bar,
// it is made from them.
int CStockTable::AdjustLongBars(const CodeRecord* record, std::span<DayRecord> bars, int first, int last, int adjustMode, int period)
{
    const int count = static_cast<int>(bars.size());
    const DayRecord firstSent = bars.front();
    const int firstDate = firstSent.date;
    AdjustBars(*m_reference, record, bars, first, last, adjustMode, period);

    std::vector<DayRecord> days = ReadLocalRecords(record, GetLocalRecordCount(record, PeriodDay), PeriodDay);
    if (IsBackward(adjustMode)) {
        // Backward prices start from the first bar's level: the days must start there too.
        const auto start =
            std::lower_bound(days.begin(), days.end(), firstDate, [](const DayRecord& day, int date) { return day.date < date; });
        days.erase(days.begin(), start);
        if (days.empty() || (adjustMode == AdjustBackward && days.front().date > firstDate))
            return count;
        if (adjustMode == AdjustBackwardFromDate && g_state.adjustment.startDate >= firstDate
            && g_state.adjustment.startDate < days.front().date)
            return count;
    }
    const bool hasFirstBar = IsForward(adjustMode) && count > 1 && HoldsSameDays(firstSent, MakePeriodBar(days, firstDate, period, record));
    AdjustAll(*m_reference, record, days, adjustMode);
    // The first bar, such as a share's first year, may hold an event, too. Without a bar before it that could only be guessed.
    if (hasFirstBar)
        bars.front() = *MakePeriodBar(days, firstDate, period, record);

    const int newestDay = GetLastLocalDayDate(record->market > Shanghai);
    const bool isCurrent =
        newestDay >= g_state.tradingDate || NextWorkdayDate(newestDay) >= g_state.tradingDate || g_state.isDayDataComplete;
    ::MergeBars(bars, days, period, record, isCurrent);
    if (isCurrent || IsBackward(adjustMode))
        return count;

    std::vector<DayRecord> sent = ReadCacheRecords(record, g_state.BarsPerBlock(), 1);
    AdjustAll(*m_reference, record, sent, adjustMode);
    ::MergeBars(bars, sent, period, record, false);
    return count;
}

int GetPeriodUnitCount(int period) { return period == PeriodDays ? g_state.dayCount : period == PeriodMinutes ? g_state.minuteCount : 1; }
