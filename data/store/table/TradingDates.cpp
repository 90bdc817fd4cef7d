#include "data/store/table/TradingDates.h"

#include "data/store/history/BarFiles.h"
#include "data/store/settings/GlobalState.h"
#include "data/store/table/QuoteAge.h"
#include "data/store/table/StockTable.h"
#include "data/store/table/TradingTime.h"

#include <algorithm>
#include <cmath>

// The date of the newest bar before this day; 0 when these bars don't hold it.
static int FindDateBefore(const std::vector<DayRecord>& bars, int date)
{
    const auto found = std::ranges::lower_bound(bars, date, {}, &DayRecord::date);
    return found == bars.begin() ? 0 : std::prev(found)->date;
}

std::vector<int> GetTradingDatesBefore(const CodeRecord* record, int date, int count)
{
    if (date <= 0)
        return {}; // an extended market whose date is still unknown: it comes with the first quote
    // The bars that the host sent for charts hold the newest days. The files end with the user's last download.
    constexpr int spareDays = 50;
    const std::vector<DayRecord> sent = ReadCacheRecords(record, g_state.BarsPerBlock(), 1);
    const std::vector<DayRecord> local =
        g_stockTable->ReadDataFile(record, std::max(DaysBetween(g_state.tradingDate, date), 0) + count + spareDays, PeriodDay);
    std::vector<int> dates;
    while (static_cast<int>(dates.size()) < count) {
        int before = FindDateBefore(sent, date);
        if (!before && std::ranges::binary_search(local, date, {}, &DayRecord::date)) // else days may be missing there
            before = FindDateBefore(local, date);
        date = before ? before : PrevWorkdayDate(date);
        dates.push_back(date);
    }
    return dates;
}

int GetPrevTradingDate()
{
    const int workday = PrevWorkdayDate(g_state.tradingDate);
    const CodeRecord* index = g_stockTable->FindCodeRecord("999999", Shanghai);
    QuoteRecord quote {};
    if (!index || !IsQuoteFresh(index) || !g_stockTable->GetQuote(index, &quote))
        return workday;
    std::vector<DayRecord> bars = g_stockTable->ReadDataFile(g_stockTable->FindCodeRecord("000001", Shanghai), 2, PeriodDay);
    std::erase_if(bars, [](const DayRecord& bar) { return bar.date >= g_state.tradingDate; });
    // The quote knows the close of the day before. A file may have its last decimal rounded where the quote has it cut.
    constexpr float tolerance = 0.015f;
    const bool isNewest = !bars.empty() && std::fabs(quote.prevClose - bars.back().close) < tolerance;
    return isNewest ? std::min<int>(bars.back().date, workday) : workday;
}
