/*
 * Copies bars of the store into the rows that modules take, splitting packed dates into their
 * parts and leaving out what a bar doesn't hold. SetTime fills the date and time of each row, the
 * conversion fills the rest.
 */
#include "data/bridge/ModuleBars.h"

#include "data/records/MinuteDate.h"
#include "data/store/table/Instruments.h"
#include "data/store/table/TradingTime.h"

#include <algorithm>

namespace
{

constexpr int firstYearWithCounts = 1997; // of advancing and declining issues

void SetTime(ModuleBarRecord& row, const DayRecord& bar, bool isMinute)
{
    const int date = isMinute ? MinuteDateToInt(bar.dateWord) : bar.date;
    row.year = static_cast<std::uint16_t>(date / 10000);
    row.month = static_cast<std::uint8_t>(date / 100 % 100);
    row.day = static_cast<std::uint8_t>(date % 100);
    // Longer bars keep hour and minute at the 0 of the cleared row.
    if (!isMinute)
        return;
    // Minutes may run past midnight: 1530 is 25 hours and 30 minutes, given as 1:30 under the
    // bar's own date.
    row.hour = static_cast<std::uint8_t>(bar.minute / 60 % 24);
    row.minute = static_cast<std::uint8_t>(bar.minute % 60);
}

} // namespace

int ConvertRecordsForModule(const CodeRecord* code, int period, std::span<const DayRecord> bars, std::span<ModuleBarRecord> rows)
{
    const size_t count = code ? std::min(bars.size(), rows.size()) : 0;
    const bool isMinute = period != PeriodDay && !IsLongPeriod(period);
    const bool isIndex = code && IsIndexRecord(code);
    const bool isExtended = code && code->market > Shanghai;
    for (size_t i = 0; i < count; ++i) {
        const DayRecord& bar = bars[i];
        ModuleBarRecord& row = rows[i] = {};
        SetTime(row, bar, isMinute);
        row.open = bar.open;
        row.high = bar.high;
        row.low = bar.low;
        row.close = bar.close;
        row.amount = bar.amount;
        row.volume = static_cast<float>(GetBarVolume(code, bar, period));
        // A tail with the marker holds no issue counts, so those of an index stay 0 then.
        const bool hasCounts = isIndex && row.year >= firstYearWithCounts && bar.tail.marker != VolumeFactorMarker;
        if (isExtended || hasCounts) {
            row.advancing = bar.tail.advancing;
            row.declining = bar.tail.declining;
        }
    }
    return static_cast<int>(count);
}
