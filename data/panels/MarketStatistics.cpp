/*
 * Adds up share counts and market values over the A and B shares of the chosen market, and derives
 * the averages from the A shares alone. One pass gathers both: each such share goes into the
 * totals, and only A shares with a report and a close go on to the three sums behind the ratios.
 */
#include "data/panels/MarketStatistics.h"

#include "data/store/settings/GlobalState.h"
#include "data/store/table/Instruments.h"
#include "data/store/table/StockTable.h"
#include "modules/api/IsGiven.h"

namespace
{

constexpr double sharesPerUnit = 10000;

double GetExchangeRate(int kind) { return kind == KindSzBShare ? g_state.hongKongRate : kind == KindShBShare ? g_state.dollarRate : 1; }

} // namespace

MarketStatistics CalcMarketStatistics(int selector)
{
    MarketStatistics sum;
    double capitalisation = 0, profit = 0, netAssets = 0;
    for (const std::int16_t index : g_stockTable->CollectIndexes(selector == StatisticsOfBoth ? 3 : selector, 0)) {
        const CodeRecord* code = g_stockTable->GetCodeRecord(index);
        if (!code)
            continue;
        const int kind = GetCodeKind(code->market, code->code);
        if (!IsAOrBShareKind(kind))
            continue;
        const bool isBShare = IsBShareKind(kind);

        const FinanceFigures& finance = code->finance;
        // H and B shares are taken off so that the A price values A shares only; a B share brings
        // its own float.
        const double shares = isBShare ? code->floatShares : finance.totalShares - finance.hShares - finance.bShares;
        const double close = g_stockTable->GetPrevClose(code);
        const double price = close * GetExchangeRate(kind);
        sum.totalShares += shares;
        sum.floatShares += code->floatShares;
        sum.totalValue += price * shares * sharesPerUnit;
        sum.floatValue += price * code->floatShares * sharesPerUnit;
        if (isBShare || code->reportMonths <= 0 || !IsGiven(close))
            continue;
        // Here H and B shares stay in, so that the whole company is set against its profit and net
        // assets.
        capitalisation += close * finance.totalShares * sharesPerUnit;
        // Scaled to a year: a profit of 50 after 3 months counts as 200.
        profit += finance.netProfit * sharesPerUnit * 12 / code->reportMonths;
        netAssets += finance.netAssets * sharesPerUnit;
    }
    if (IsGiven(profit))
        sum.priceEarnings = capitalisation / profit;
    if (IsGiven(netAssets)) {
        sum.priceBook = capitalisation / netAssets;
        sum.returnOnEquity = profit / netAssets;
    }
    return sum;
}
