/*
 * Has the stock table adjust a series of just these two days forward, and takes the first close,
 * rounded to a price, as the reference.
 */
#include "data/store/history/DayReference.h"

#include "data/store/history/BarAdjustment.h"
#include "data/store/table/Instruments.h"
#include "data/store/table/StockTable.h"

#include <cmath>

double GetReferenceClose(const CodeRecord& code, const DayRecord& before, const DayRecord& day, int adjustType)
{
    DayRecord days[] = { before, day };
    g_stockTable->GetHistory(&code, days, 0, 1, adjustType, PeriodDay);
    if (days[0].close != before.close || days[1].close != day.close)
        return before.close;
    g_stockTable->GetHistory(&code, days, 0, 1, AdjustForward, PeriodDay);
    if (days[0].close == before.close)
        return before.close;
    // At two decimals, a 10.125 that is held as 10.124996 gives 1012.4996 + 0.501, whose floor is
    // 1013, so it still becomes 10.13.
    constexpr double half = 0.501; // with the noise of the price
    const double steps = std::pow(10, GetPriceDecimals(&code));
    return static_cast<float>(std::floor(days[0].close * steps + half) / steps); // exchanges round it to a price
}
