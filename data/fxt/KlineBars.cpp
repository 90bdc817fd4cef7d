/*
 * Judges single bars and periods, and lays a second instrument's bars beneath those of the chart,
 * from the newest back to the oldest.
 */
#include "data/fxt/KlineBars.h"

#include "data/fxt/FxtSeries.h"
#include "data/store/history/PeriodBars.h"
#include "data/store/table/Instruments.h"
#include "data/store/table/TradingTime.h"
#include "modules/api/IsGiven.h"

#include <algorithm>
#include <cmath>

bool IsEmptyBar(const DayRecord& bar)
{
    constexpr float largest = 1e12f; // above it stands a damaged file
    // Magnitudes are added, so one price is enough and opposite signs cannot cancel out.
    const float size = std::abs(bar.open) + std::abs(bar.high) + std::abs(bar.low) + std::abs(bar.close);
    return !(IsGiven(size) && size < largest);
}

bool IsMinutePeriod(int period) { return period != PeriodDay && !IsLongPeriod(period); }

bool IsSamePeriodBar(int dateA, int dateB, int period)
{
    switch (period) {
    case PeriodDay: return dateA == dateB;
    case PeriodWeek:
    case PeriodMonth:
    case PeriodQuarter:
    case PeriodYear: return PeriodKey(period, dateA) == PeriodKey(period, dateB);
    default: return false;
    }
}

void AlignBars(std::span<const DayRecord> chart, std::span<const DayRecord> others, int period, std::vector<DayRecord>& aligned)
{
    aligned.assign(chart.size(), MakeGapBar());
    // Matched by place from the end, not by date: with 5 chart bars and 3 others, the first 2 stay
    // gaps.
    if (period == PeriodDays) {
        const size_t count = std::min(chart.size(), others.size());
        std::copy(others.end() - static_cast<std::ptrdiff_t>(count), others.end(), aligned.end() - static_cast<std::ptrdiff_t>(count));
        return;
    }
    // Both lists are walked backwards, so their dates must ascend. Minute periods never match and
    // leave only gaps.
    size_t other = others.size();
    for (size_t i = chart.size(); i-- > 0 && other > 0;) {
        while (other > 0 && !IsSamePeriodBar(others[other - 1].date, chart[i].date, period) && others[other - 1].date > chart[i].date)
            --other;
        // A bar is used up once placed, so it never stands below two chart bars.
        if (other > 0 && IsSamePeriodBar(others[other - 1].date, chart[i].date, period))
            aligned[i] = others[--other];
    }
}

const char* GetWeekdayName(int date)
{
    constexpr const char* names[] = { "日", "一", "二", "三", "四", "五", "六" };
    return names[DateToWeekday(date)];
}

std::string FormatBarDate(int date) { return FormatDateSep(date, '/') + "/" + GetWeekdayName(date); }
