/*
 * Works out turnover in per cent from traded volumes, and scales share capital to suit adjusted
 * volumes. SumTurnover rates each day against the shares that floated then and adds up.
 * GetTurnoverOfBar divides once where the float held still; otherwise it goes through the bar's
 * days with SumTurnover or takes a mean float.
 */
#include "data/store/table/Turnover.h"

#include "data/records/MinuteDate.h"
#include "data/store/history/PeriodBars.h"
#include "data/store/settings/GlobalState.h"
#include "data/store/table/Instruments.h"
#include "data/store/table/StockTable.h"
#include "data/store/table/TradingTime.h"

#include <cmath>

double SumTurnover(const CodeRecord& code, std::span<const DayRecord> days)
{
    const std::vector<ShareCapital> capital = g_stockTable->GetShareCapitalSeries(&code, days);
    double turnover = 0;
    for (size_t i = 0; i < days.size(); ++i)
        turnover += GetTurnoverRate(&code, GetScaledCount(days[i]), capital[i].floating, PeriodDay);
    return turnover;
}

double GetTurnoverOfBar(const CodeRecord& code, std::span<const DayRecord> bars, size_t number, int period)
{
    const DayRecord& bar = bars[number];
    const bool isOfMinutes = period != PeriodDay && !IsLongPeriod(period);
    const auto sharesOn = [&code](int date) { return g_stockTable->GetShareCapitalAt(&code, date).floating; };
    const float floating = sharesOn(GetBarDate(bar, period));
    const double turnover = GetTurnoverRate(&code, GetScaledCount(bar), floating, period);
    // The float on the day after the previous bar is compared with that on the bar's own date. The
    // first bar has no predecessor to tell where it begins.
    if (isOfMinutes || number == 0 || sharesOn(AddDays(bars[number - 1].date, 1)) == floating)
        return turnover;

    std::vector<DayRecord> days = g_stockTable->ReadKnownDays(&code);
    std::erase_if(days, [&](const DayRecord& day) { return day.date <= bars[number - 1].date || day.date > bar.date; });
    const double traded = GetBarVolume(&code, bar, period);
    double missing = traded;
    for (const DayRecord& day : days)
        missing -= GetScaledCount(day);
    constexpr double newTrades = 0.001;
    // The known days serve only if they add up to the bar within 0.1 per cent: of 1,000,000
    // traded, 1,000 may be missing or too many.
    if (std::abs(missing) <= traded * newTrades)
        return SumTurnover(code, days);

    double sum = 0;
    int count = 0;
    const int key = PeriodKey(period, bar.date); // a suspended share may have been without a bar for long
    // While bars ascend, the bar's own date passes both tests, so count is at least 1. Three
    // weekdays at 100 and two at 200 make a mean float of 140.
    for (int day = bar.date; day > bars[number - 1].date && PeriodKey(period, day) == key; day = PrevWorkdayDate(day), ++count)
        sum += sharesOn(day);
    return GetTurnoverRate(&code, GetScaledCount(bar), sum / count, period);
}

std::vector<ShareCapital> GetShareCapitalOfBars(const CodeRecord* record, std::span<const int> dates, int adjustMode)
{
    std::vector<ShareCapital> capital = g_stockTable->GetShareCapitalSeries(record, dates);
    if (!g_state.adjustment.volumes)
        return capital;
    // What the adjustment makes of the same volume on every day.
    constexpr std::uint32_t measure = 10'000'000;
    std::vector<DayRecord> bars(dates.size());
    for (size_t i = 0; i < dates.size(); ++i) {
        bars[i].date = dates[i];
        bars[i].volume = measure;
    }
    g_stockTable->GetHistory(record, bars, 0, static_cast<int>(bars.size()) - 1, adjustMode, PeriodDay);
    for (size_t i = 0; i < dates.size(); ++i) {
        // Where 10,000,000 became 20,000,000, growth is 2 and a float of 500 counts as 1,000.
        const float growth = static_cast<float>(bars[i].volume) / measure;
        capital[i].floating *= growth;
        capital[i].total *= growth;
    }
    return capital;
}
