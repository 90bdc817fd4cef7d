/*
 * Turns the minutes of an intraday chart into one-minute bars and hands the same bars to the
 * pane's formula and to the one over the prices, as far as they are wanted. Calc builds the bars
 * anew at each run: first the earlier days, then today, so that they stand in time order. Minutes
 * before the first known price give no bar but are counted, which lets a value be matched with its
 * minute.
 */
#include "data/zst/ZstIndicators.h"

#include "data/store/table/Instruments.h"

#include <algorithm>

void CZstIndicators::Calc(const CUnit& unit, const CZstMinutes& minutes)
{
    const bool hasPane = unit.Style == IndicatorPane;
    if (!hasPane && !m_showsMain)
        return;
    BuildCalcInput(unit, minutes);
    if (hasPane)
        m_pane.SetData(m_calcBars, unit.Code);
    if (m_showsMain)
        m_main.SetData(m_calcBars, unit.Code);
}

// The bars begin with the first day whose minutes are known: an indicator would take the minutes before for a price of 0.
void CZstIndicators::BuildCalcInput(const CUnit& unit, const CZstMinutes& minutes)
{
    m_calcBars.clear();
    m_calcStart = 0;
    const auto lot = static_cast<float>(GetUnitsPerLot(*unit.Code));
    const auto unitsPerLot = static_cast<float>(GetBarUnitsPerLot(unit.Code));
    const auto add = [&](const ZstDay& records, int count, int date, const AdjustedPrices& adjusted = {}) {
        for (int i = 0; i < count; ++i) {
            const ZstMinuteRecord& minute = records[static_cast<size_t>(i)];
            if (m_calcBars.empty() && !IsGiven(minute.price)) {
                ++m_calcStart;
                continue;
            }
            // A later gap repeats the last close, so the bars stay one to a minute. There is a bar
            // to take it from, as the check above skips such minutes while there are none.
            const float price = IsGiven(minute.price) ? minute.price : m_calcBars.back().close;
            CalcBarRecord bar {};
            // A date is one number: 20240315 gives 2024, 3 and 15.
            bar.year = static_cast<std::uint16_t>(date / 10000);
            bar.month = static_cast<std::uint8_t>(date / 100 % 100);
            bar.day = static_cast<std::uint8_t>(date % 100);
            // Minutes past midnight start again at 0: 1500 becomes 1:00.
            bar.hour = static_cast<std::uint8_t>(minute.minute / 60 % 24);
            bar.minute = static_cast<std::uint8_t>(minute.minute % 60);
            bar.open = bar.high = bar.low = bar.close = price;
            const auto lots = static_cast<float>(minute.volume);
            bar.volume = lots * (unit.IsIndex ? lot : unitsPerLot);
            bar.amount = minutes.CountsMoney() ? lots * static_cast<float>(minutes.GetVolumeUnit())
                                               : lots * static_cast<float>(GetMoneyOfLot(*unit.Code, adjusted.Before(price)));
            m_calcBars.push_back(bar);
        }
    };
    for (int day = 0; day < minutes.m_extraDays; ++day) {
        const ZstEarlierDay& earlier = minutes.m_days[static_cast<size_t>(day)];
        static const ZstDay empty {};
        add(earlier.minutes ? *earlier.minutes : empty, minutes.GetMinutesShown(day), earlier.date, earlier.adjusted);
    }
    add(minutes.m_today, minutes.GetMinutesShown(), minutes.GetDayDate(minutes.m_extraDays));
}
