#include "data/store/table/Turnover.h"

#include "data/store/settings/GlobalState.h"
#include "data/store/table/StockTable.h"
#include "data/store/table/TradingTime.h"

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
        const float growth = static_cast<float>(bars[i].volume) / measure;
        capital[i].floating *= growth;
        capital[i].total *= growth;
    }
    return capital;
}
