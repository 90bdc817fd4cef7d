/*
 * Derives the figures that panels show from raw quote records, for stocks and for indexes.
 * CalcStockFigures settles the price first, then fills prices, volumes and company values in that
 * order, since later steps read what earlier ones stored. CalcIndexFigures takes its own prices
 * from the quote but gathers the sums of the market from several index codes in the stock table. A
 * figure whose inputs are missing is mostly left at its initial value. The helpers for the order
 * book are used on their own too.
 */
#include "data/panels/HqFigures.h"

#include "data/store/table/Instruments.h"
#include "data/store/table/InstrumentValues.h"
#include "data/store/LinkState.h"
#include "data/store/table/ListedFunds.h"
#include "data/store/table/StockTable.h"
#include "data/store/table/Turnover.h"
#include "modules/api/IsGiven.h"
#include "platform/base/SinglePrecision.h"
#include "platform/base/Text.h"

#include <climits>
#include <cmath>

namespace
{

constexpr float tiny = 0.0001f;

// The sign of the divisor is left out of the test; one that is not given yields 0 in place of a
// quotient.
double Divide(double value, double by) { return IsGiven(std::fabs(by)) ? value / by : 0; }

// Instruments without price limits that the host names have no figures of a company either.
bool HasCompanyFigures(const CodeRecord* code) { return g_HostOptions.noLimitCodes.find(text::Field(code->code)) == std::string::npos; }

// The price is passed apart from quote.last because in a call auction there is a price but no last
// trade yet.
void SetPrices(DayPrices& prices, const QuoteRecord& quote, float price)
{
    prices = { .prevClose = quote.prevClose, .open = quote.open, .high = quote.high, .low = quote.low, .last = quote.last };
    if (IsGiven(price)) {
        prices.change = price - quote.prevClose;
        if (IsGiven(quote.prevClose))
            prices.changePercent = PercentBetween(quote.prevClose, price);
    }
    if (IsGiven(quote.high) && IsGiven(quote.low) && IsGiven(quote.prevClose))
        prices.amplitude = PercentBetween(quote.low, quote.high, quote.prevClose);
}

void SetVolumes(StockFigures& figures, const CUnit& unit, const QuoteRecord& quote)
{
    // The counts are read as unsigned, so a volume beyond the range of int does not turn negative.
    figures.volume = static_cast<std::uint32_t>(quote.volume);
    figures.currentVolume = static_cast<std::uint32_t>(quote.currentVolume);
    figures.outerVolume = static_cast<std::uint32_t>(quote.outerVolume);
    // The minimum keeps the unsigned difference from wrapping: a volume of 100 with 120 outer
    // gives 0, not some four billion.
    figures.innerVolume = figures.volume - std::min(figures.volume, figures.outerVolume);
    figures.amount = quote.amount;
    figures.trades = quote.tradeCount;
    // Only a locked book can supply a price without a last trade. The volume at the first bid then
    // stands in for the traded one.
    const bool isAuction = !IsGiven(quote.last) && IsGiven(figures.price);
    const double traded = isAuction ? quote.bidVolume[0] : figures.volume;
    const int minutes = GetCodeElapsedMinutes(unit.Code);
    // Volume per minute against the usual one: 60,000 in 30 minutes with a minuteVolume of 1,000
    // gives 2. In an auction no minute may have passed, hence the least divisor of 1.
    if (unit.Code->minuteVolume > 0 && (minutes > 0 || isAuction))
        figures.volumeRatio = traded / std::max(minutes, 1) / unit.Code->minuteVolume;
}

void SetCompany(StockFigures& figures, const CodeRecord& code)
{
    const FinanceFigures& finance = code.finance;
    // Needs SetPrices to have run, as the turnover below needs SetVolumes. Before the first trade
    // the previous close gives the value.
    const double price = IsGiven(figures.last) ? figures.last : figures.prevClose;
    const double shares = finance.totalShares;
    figures.totalShares = finance.totalShares;
    figures.floatShares = code.floatShares;
    // Shares are in units of 10,000 and those of H are left out: at a price of 5, with 30,000 in
    // total and 10,000 of H, the value is 5 * 20,000 * 10,000 = 1,000,000,000.
    figures.marketValue = price * std::max(0.0f, finance.totalShares - finance.hShares) * 10000;
    if (code.floatShares > 1)
        figures.turnover = GetTurnoverOfLots(code, figures.volume);
    if (shares > 1 && code.reportMonths > 0) {
        // The profit so far is stretched to a year: 600 in 3 months on 12,000 shares gives 2,400 /
        // 12,000 = 0.2, and a price of 10 is then 50 times earnings.
        const double yearly = finance.netProfit * 12 / code.reportMonths / shares;
        if (IsGiven(yearly))
            figures.priceEarnings = price / yearly;
    }
    const float ownNetAssets = finance.adjustedNetAssetsPerShare;
    // A value for each share that comes with the table goes before one computed from the totals.
    figures.netAssets = ownNetAssets != 0 ? ownNetAssets : Divide(finance.netAssets, shares);
    const float ownEarnings = finance.staffShares; // the table's column of earnings for each share
    if (finance.netProfit != 0)
        figures.earnings = ownEarnings != 0 ? ownEarnings : Divide(finance.netProfit, shares);
}

// A fund of Shanghai has its running value in an instrument of its own.
float GetPrevNetValue(const CUnit& unit, const QuoteRecord& quote)
{
    // Here the quote carries the value itself, in hundredths: 123 means 1.23.
    if (unit.Market == Shenzhen || !unit.IsEtf)
        return quote.referencePrice * 0.01f;
    const EtfEntry* fund = FindEtf(unit.Code);
    QuoteRecord value {};
    // The fund must be listed, name a value code and have a quote under it; if any of these fails
    // the result is 0.
    if (fund && fund->valueCode[0] && g_stockTable->GetQuoteByCode(&value, text::Field(fund->valueCode), Shanghai))
        return value.prevClose;
    return 0;
}

void SetKindFigures(StockFigures& figures, const CUnit& unit, const QuoteRecord& quote)
{
    constexpr int yieldShift = 2;
    // The same field serves GetPrevNetValue as a net value. The kind is not checked here, so a
    // reader must pick the figure that fits the instrument.
    figures.accruedInterest = quote.referencePrice;
    // The two lowest bits are not part of the yield: 1400 shifted by 2 is 350, which gives 3.5.
    figures.yield = (quote.flags >> yieldShift) * 0.01;
    figures.netValue = quote.iopv;
    figures.prevNetValue = GetPrevNetValue(unit, quote);
    if (!unit.IsWarrant())
        return;
    const WarrantValues warrant = CalcWarrantValues(unit.Code, &quote);
    figures.leverage = warrant.leverage;
    figures.intrinsic = warrant.intrinsic;
    figures.premium = warrant.premium;
}

} // namespace

// True for two empty sides too, so a caller that wants a price must also test that one is given.
bool OrderBook::IsLocked() const { return std::fabs(bids[0].price - asks[0].price) < tiny; }

OrderBook GetOrderBook(const QuoteRecord& quote)
{
    OrderBook book;
    for (size_t i = 0; i < BookLevels; ++i) {
        book.bids[i] = { quote.bid[i], quote.bidVolume[i] };
        book.asks[i] = { quote.ask[i], quote.askVolume[i] };
    }
    return book;
}

void DropOldDepth(const QuoteRecord& quote, QuoteDepthRecord& depth)
{
    constexpr size_t last = BookLevels - 1;
    // Far asks must start above the last near one: after 10.05 a far 10.06 fits, but once the near
    // asks reach 10.08 it is out of date. An empty far side passes. The near price must be given,
    // since any price would lie above 0; for bids a near 0 fails by itself.
    const bool areAsksBehind = !IsGiven(depth.ask[0]) || (IsGiven(quote.ask[last]) && depth.ask[0] > quote.ask[last]);
    const bool areBidsBehind = !IsGiven(depth.bid[0]) || depth.bid[0] < quote.bid[last];
    // One side out of step discards both, as they belong to the same moment.
    if (!areAsksBehind || !areBidsBehind)
        depth = {};
}

int OrderBalance::Difference() const
{
    // Limited first, because converting a double outside the range of int is undefined.
    return static_cast<int>(std::clamp(bids - asks, static_cast<double>(INT_MIN), static_cast<double>(INT_MAX)));
}

// The number of levels must not exceed the length of the arrays. With a depth it counts twice,
// once for the near and once for the far levels.
OrderBalance GetOrderBalance(const QuoteRecord& quote, int levels, const QuoteDepthRecord* depth)
{
    OrderBalance balance;
    for (int i = 0; i < levels; ++i) {
        balance.bids += quote.bidVolume[i];
        balance.asks += quote.askVolume[i];
        if (depth) {
            balance.bids += depth->bidVolume[i];
            balance.asks += depth->askVolume[i];
        }
    }
    return balance;
}

bool StockFigures::IsEmpty() const
{
    const auto& [bid, ask] = std::pair(book.bids[0], book.asks[0]);
    return !IsGiven(bid.price + ask.price + last + high + low) && bid.volume == 0 && ask.volume == 0;
}

StockFigures CalcStockFigures(const CUnit& unit, const QuoteRecord& quote, const QuoteDepthRecord& depth)
{
    StockFigures figures;
    figures.book = GetOrderBook(quote);
    figures.balance = GetOrderBalance(quote, BookLevels, unit.LinkOnline ? &depth : nullptr);
    // With no last trade and 10.10 on both sides, the auction price of 10.10 is used. The test of
    // the bid keeps an empty book, which is locked as well, from counting.
    figures.price = !IsGiven(quote.last) && IsGiven(quote.bid[0]) && figures.book.IsLocked() ? quote.bid[0] : quote.last;
    SetPrices(figures, quote, figures.price);
    SetVolumes(figures, unit, quote);
    figures.average = quote.volume ? GetAvgPrice(unit.Code, quote) : 0; // else it would be yesterday's close
    figures.limitUp = CalcLimitPrice(unit.Code, quote.prevClose, true);
    figures.limitDown = CalcLimitPrice(unit.Code, quote.prevClose, false);
    if (HasCompanyFigures(unit.Code)) {
        SetCompany(figures, *unit.Code);
        SetKindFigures(figures, unit, quote);
    }
    return figures;
}

// ---- Indexes

namespace
{

// An index has no order book, so hosts put sums of its market where the prices of the book would stand.
struct MarketCodes
{
    int market;
    const char* whole;
    const char* aShares;
    const char* bShares;
};
// The entries must stand in the order of the market numbers, because AddMarket picks one by the
// index Shanghai.
constexpr MarketCodes marketCodes[] = { { Shenzhen, "399001", "399002", "399003" }, { Shanghai, "999999", "999998", "999997" } };

// Adds one market; gives the volume of its shares.
double AddMarket(IndexFigures& figures, const MarketCodes& codes)
{
    // Zeroed records let a code without a quote add nothing to the sums.
    QuoteRecord whole {}, aShares {}, bShares {}, totals {};
    g_stockTable->GetQuoteByCode(&whole, codes.whole, codes.market);
    g_stockTable->GetQuoteByCode(&aShares, codes.aShares, codes.market);
    g_stockTable->GetQuoteByCode(&bShares, codes.bShares, codes.market);
    g_stockTable->GetQuoteByCode(&totals, marketCodes[Shanghai].bShares, Shanghai);
    figures.aShares += aShares.amount;
    figures.bShares += bShares.amount;
    figures.funds += whole.bid[0];
    figures.bonds += whole.bid[1];
    figures.treasuryBonds += whole.bid[2];
    figures.warrants += whole.ask[0];
    // One index of Shanghai tells the waiting orders of both markets: Shenzhen's in the place of bids, its own in that of asks.
    enum { BestBids = 0, BestAsks = 1, AllBids = 3, AllAsks = 4 };
    const auto orders = [&](int sum) { return static_cast<double>(codes.market == Shenzhen ? totals.bid[sum] : totals.ask[sum]); };
    figures.bestBids += orders(BestBids);
    figures.bestAsks += orders(BestAsks);
    figures.bids += orders(AllBids);
    figures.asks += orders(AllAsks);
    // Both volumes are widened before the addition, so their sum cannot wrap.
    return static_cast<double>(static_cast<std::uint32_t>(aShares.volume)) + static_cast<std::uint32_t>(bShares.volume);
}

} // namespace

IndexFigures CalcIndexFigures(const CUnit& unit, const QuoteRecord& quote, const MarketStatistics& statistics)
{
    IndexFigures figures;
    SetPrices(figures, quote, quote.last);
    figures.volume = static_cast<std::uint32_t>(quote.volume);
    figures.amount = quote.amount;
    // For an index the first volumes of the book hold the numbers of rising and falling stocks.
    figures.rising = quote.bidVolume[0];
    figures.falling = quote.askVolume[0];
    figures.tickRise = quote.jump;

    double volume = 0;
    for (const MarketCodes& codes : marketCodes) {
        // An index that spans both markets adds the two; others add their own market alone.
        if (unit.IsCsi300Index || codes.market == unit.Market)
            volume += AddMarket(figures, codes);
    }
    // The summed volume of A and B shares is used, not the index's own. Floating shares of 0.1 or
    // less count as missing and leave the turnover unset.
    if (statistics.floatShares * 10 > 1)
        figures.turnover = volume / statistics.floatShares;
    return figures;
}
