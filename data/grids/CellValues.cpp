#include "data/grids/CellValues.h"

#include "data/controls/ColorScheme.h"
#include "data/controls/PriceText.h"
#include "data/formula/signals/SignalTable.h"
#include "data/formula/signals/StrategySignals.h"
#include "data/records/ExtendedMarkets.h"
#include "data/store/blocks/BlockCategories.h"
#include "data/store/reference/ConfigTables.h"
#include "data/store/table/DsMarkets.h"
#include "data/store/settings/GlobalState.h"
#include "data/store/table/FinanceMeanings.h"
#include "data/store/table/InstrumentValues.h"
#include "data/store/table/Instruments.h"
#include "data/store/table/QuoteAge.h"
#include "data/store/LinkState.h"
#include "data/store/history/OrderFlow.h"
#include "data/store/table/TradingTime.h"
#include "data/store/table/Turnover.h"
#include "data/store/blocks/UserBlocks.h"
#include "modules/api/IsGiven.h"
#include "platform/base/SinglePrecision.h"
#include "platform/base/Text.h"

#include <algorithm>
#include <cmath>
#include <numeric>

namespace cells
{

namespace
{

constexpr double tiny = 0.0001;

double Positive(double value) { return IsGiven(value) ? value : NoCellValue; }
double NotZero(double value) { return IsGiven(std::fabs(value)) ? value : NoCellValue; }
double Ratio(double value, double by, double factor = 1) { return IsGiven(std::fabs(by)) ? value / by * factor : NoCellValue; }

bool IsFuture(const GridRow& row) { return row.code->kind == FuturesClass; }
bool CountsTrades(const GridRow& row) { return !row.isIndex && (row.isDomestic || row.code->kind == HongKongClass || IsFuture(row)); }
const FinanceFigures& Figures(const GridRow& row) { return row.code->finance; }
double VolumeOf(const GridRow& row) { return GetCodeVolume(row.code, row.quote); }

template <size_t Size>
double Sum(const std::int32_t (&values)[Size])
{
    return std::accumulate(std::begin(values), std::end(values), 0.0);
}

// Until a quote has come there is nothing to count. The list of domestic instruments tells their previous close before.
bool HasQuote(const GridRow& row)
{
    return IsGiven(row.quote.last) || (IsGiven(row.quote.prevClose) && (!row.isDomestic || IsQuoteFresh(row.code)));
}

bool HasPlainVolume(const GridRow& row) { return !row.isIndex && HasQuote(row) && IsPlainVolumeCode(row.code, row.quote); }

// Indexes have none, nor do instruments of markets that don't tell theirs.
bool HasOrderBook(const GridRow& row) { return !row.isIndex && (IsGiven(row.quote.bid[0]) || IsGiven(row.quote.ask[0])); }

// In the auction before the first trade the best bid and the best ask are the same price.
bool IsInAuction(const GridRow& row)
{
    const QuoteRecord& quote = row.quote;
    return row.isDomestic && !IsGiven(quote.last) && IsGiven(quote.bid[0]) && std::fabs(quote.bid[0] - quote.ask[0]) < tiny;
}

// Bonds are dealt in without a known number of shares.
bool HasTurnover(const GridRow& row) { return GetFloatShares(*row.code) > 1 && text::Field(row.code->code) != "399001"; }

double TurnoverOf(const GridRow& row, double volume) { return HasTurnover(row) ? GetTurnoverOfLots(*row.code, volume) : NoCellValue; }

double AnnualProfit(const GridRow& row) { return row.code->reportMonths > 0 ? Figures(row).netProfit * 12 / row.code->reportMonths : 0; }

double BookValue(const GridRow& row)
{
    const FinanceFigures& figures = Figures(row);
    if (IsGiven(std::fabs(figures.adjustedNetAssetsPerShare)))
        return figures.adjustedNetAssetsPerShare;
    return figures.totalShares > 1 ? figures.netAssets / figures.totalShares : 0;
}

// A fund has units, but publishes no statement.
double Share(const GridRow& row, double value)
{
    const FinanceFigures& figures = Figures(row);
    const bool isKnown = value != 0 || figures.totalAssets > 0;
    return !row.isIndex && figures.totalShares > 1 && isKnown ? value / figures.totalShares : NoCellValue;
}
double OfRevenue(const GridRow& row, double value)
{
    return !row.isIndex && Figures(row).mainRevenue > 1 ? value * 100 / Figures(row).mainRevenue : NoCellValue;
}

const FundInfoRecord* FundOf(const GridRow& row)
{
    const int position = row.code->region - 1;
    return !row.isDomestic && position >= 0 && position < static_cast<int>(g_funds.info.size())
        ? &g_funds.info[static_cast<size_t>(position)]
        : nullptr;
}

std::string FundClass(const GridRow& row, const char* table, std::string_view code)
{
    std::string name;
    if (g_configTables && FundOf(row))
        g_configTables->GetFundClassText(table, code, name);
    return name;
}

bool IsBrokerProduct(const GridRow& row) { return IsHkSpecialRecord(row.code); }

} // namespace

double TradePrice(const GridRow& row) { return IsInAuction(row) ? row.quote.bid[0] : row.quote.last; }

// ---- Prices and volumes

double PrevClose(const GridRow& row, int) { return Positive(row.quote.prevClose); }
double OpenPrice(const GridRow& row, int) { return Positive(row.quote.open); }
double HighPrice(const GridRow& row, int) { return Positive(row.quote.high); }
double LowPrice(const GridRow& row, int) { return Positive(row.quote.low); }
double LastPrice(const GridRow& row, int) { return Positive(row.quote.last); }
double BidPrice(const GridRow& row, int) { return row.isIndex ? NoCellValue : Positive(row.quote.bid[0]); }
double AskPrice(const GridRow& row, int) { return row.isIndex ? NoCellValue : Positive(row.quote.ask[0]); }
double Volume(const GridRow& row, int) { return HasQuote(row) ? VolumeOf(row) : NoCellValue; }
double AmountTraded(const GridRow& row, int) { return Positive(row.quote.amount); }
double CurrentVolume(const GridRow& row, int) { return !row.isIndex && HasQuote(row) ? row.quote.currentVolume : NoCellValue; }

double Change(const GridRow& row, int)
{
    const double price = TradePrice(row);
    return IsGiven(price) ? price - row.quote.prevClose : NoCellValue;
}

double ChangePercent(const GridRow& row, int)
{
    const double price = TradePrice(row);
    return IsGiven(price) && IsGiven(row.quote.prevClose) ? PercentBetween(row.quote.prevClose, price) : NoCellValue;
}

double Amplitude(const GridRow& row, int)
{
    const QuoteRecord& quote = row.quote;
    if (!IsGiven(quote.prevClose) || !HasQuote(row))
        return NoCellValue;
    return IsGiven(quote.high) && IsGiven(quote.low) ? PercentBetween(quote.low, quote.high, quote.prevClose) : 0;
}

double AveragePrice(const GridRow& row, int)
{
    const bool hasTraded = !row.isDomestic || IsGiven(row.quote.last);
    return hasTraded ? Positive(GetAvgPrice(row.code, row.quote, &row.extended)) : NoCellValue;
}

double EarningsRatio(const GridRow& row, int)
{
    if (!row.isDomestic)
        return row.around->isOfFutures && IsFuture(row) && row.quote.openInterest > 0 ? row.quote.openInterest : NoCellValue;
    if (row.isIndex)
        return row.extra ? Positive(row.extra->indexBase[2]) : NoCellValue;
    const double earnings = Figures(row).totalShares > 1 ? AnnualProfit(row) / Figures(row).totalShares : 0;
    return IsGiven(earnings) && IsGiven(row.CurrentPrice()) ? row.CurrentPrice() / earnings : NoCellValue;
}

double OrderRatio(const GridRow& row, int)
{
    const double bids = Sum(row.quote.bidVolume);
    const double asks = Sum(row.quote.askVolume);
    return row.isIndex ? NoCellValue : Ratio(bids - asks, bids + asks, 100);
}

double InnerVolume(const GridRow& row, int)
{
    return HasPlainVolume(row) ? std::max(0.0, static_cast<double>(row.quote.volume) - row.quote.outerVolume) : NoCellValue;
}
double OuterVolume(const GridRow& row, int) { return HasPlainVolume(row) ? row.quote.outerVolume : NoCellValue; }
double InnerToOuter(const GridRow& row, int)
{
    return HasPlainVolume(row) ? Ratio(static_cast<double>(row.quote.volume) - row.quote.outerVolume, row.quote.outerVolume) : NoCellValue;
}
double OrderDifference(const GridRow& row, int)
{
    return HasOrderBook(row) ? Sum(row.quote.bidVolume) - Sum(row.quote.askVolume) : NoCellValue;
}
double BidVolume(const GridRow& row, int) { return HasOrderBook(row) ? row.quote.bidVolume[0] : NoCellValue; }
double AskVolume(const GridRow& row, int) { return HasOrderBook(row) ? row.quote.askVolume[0] : NoCellValue; }

double VolumeRatio(const GridRow& row, int)
{
    const int minutes = row.isIndex ? 0 : GetCodeElapsedMinutes(row.code, &row.extended);
    if (minutes < 1 || row.code->minuteVolume < 1)
        return NoCellValue;
    const double volume = IsInAuction(row) ? row.quote.bidVolume[0] : VolumeOf(row);
    return volume > 0 ? volume / minutes / row.code->minuteVolume : NoCellValue;
}

double Turnover(const GridRow& row, int) { return HasQuote(row) ? TurnoverOf(row, VolumeOf(row)) : NoCellValue; }

double FloatShares(const GridRow& row, int)
{
    const double shares = GetFloatShares(*row.code);
    return shares > 1 ? shares : NoCellValue;
}

double FloatValue(const GridRow& row, int)
{
    const double shares = IsHongKongShare(*row.code) ? GetHongKongFigures(*row.code).issuedShares : row.code->floatShares;
    return !row.isIndex && shares >= 1 ? row.CurrentPrice() * shares * 0.0001 : NoCellValue;
}

double DomesticValue(const GridRow& row, int)
{
    const bool hasShares = row.isDomestic && !row.isIndex && Figures(row).totalShares > 1;
    return hasShares ? row.CurrentPrice() * (Figures(row).totalShares - Figures(row).hShares) * 0.0001 : NoCellValue;
}

double Strength(const GridRow& row, int)
{
    if (!IsGiven(row.quote.prevClose))
        return NoCellValue;
    const double change = IsGiven(row.quote.last) ? (row.quote.last - row.quote.prevClose) / row.quote.prevClose : 0;
    return (change - row.around->indexChange[row.code->market == Shenzhen ? Shenzhen : Shanghai]) * 100;
}

double Speed(const GridRow& row, int)
{
    const bool hasHost = row.isDomestic ? g_bHqConnected : g_bDsConnected;
    return hasHost && IsGiven(row.quote.last) ? row.code->speed : NoCellValue;
}
double Activity(const GridRow& row, int) { return row.code->activity && CountsTrades(row) ? row.code->activity : NoCellValue; }

// This field of the quote is the number of trades; in quotes of futures it is the settlement price.
static double TradeCount(const GridRow& row) { return CountsTrades(row) && !IsFuture(row) ? row.quote.tradeCount : 0; }
double VolumePerTrade(const GridRow& row, int) { return TradeCount(row) > 0 ? VolumeOf(row) / TradeCount(row) : NoCellValue; }

double TurnoverPerTrade(const GridRow& row, int)
{
    const double turnover = TradeCount(row) > 0 ? TurnoverOf(row, VolumeOf(row)) : NoCellValue;
    return HasValue(turnover) ? turnover / TradeCount(row) : NoCellValue;
}

// ---- Figures of companies

double FinanceDate(const GridRow& row, int) { return !row.isIndex && row.code->financeDate >= 1 ? row.code->financeDate : NoCellValue; }
double ListingDate(const GridRow& row, int) { return !row.isIndex && row.code->listingDate >= 1 ? row.code->listingDate : NoCellValue; }
double TotalShares(const GridRow& row, int)
{
    return row.isDomestic && Figures(row).totalShares > 1 ? WithoutNoise(Figures(row).totalShares) : NoCellValue;
}

static double PriceTo(const GridRow& row, double figure)
{
    return !row.isIndex && Figures(row).totalShares > 1 ? Ratio(row.CurrentPrice() * Figures(row).totalShares, figure) : NoCellValue;
}
double PriceToCash(const GridRow& row, int) { return PriceTo(row, Figures(row).subsidyIncome); }
double PriceToSales(const GridRow& row, int) { return PriceTo(row, Figures(row).mainRevenue); }

// Columns stand in the order of the finance table.
double FinanceFigure(const GridRow& row, int column)
{
    const auto figure = column == UndistributedProfitColumn ? &FinanceFigures::undistributedProfit : nullptr;
    const bool isTold = !row.isIndex && IsCompanyFigure(*row.code, figure);
    return isTold ? NotZero(WithoutNoise(row.code->figures[column - TotalSharesColumn])) : NoCellValue;
}

double ReturnOnEquity(const GridRow& row, int)
{
    return !row.isIndex && Figures(row).netAssets > 1 ? Figures(row).netProfit / Figures(row).netAssets * 100 : NoCellValue;
}
double UndistributedPerShare(const GridRow& row, int) { return Share(row, Figures(row).undistributedProfit); }
double ReservePerShare(const GridRow& row, int) { return Share(row, Figures(row).capitalReserve); }

double EarningsPerShare(const GridRow& row, int)
{
    if (row.isIndex)
        return NoCellValue;
    if (IsGiven(std::fabs(Figures(row).staffShares)))
        return Figures(row).staffShares; // delivered as earnings per share
    return Share(row, Figures(row).netProfit);
}

double AssetsPerShare(const GridRow& row, int)
{
    return !row.isIndex && !IsWarrant(*row.code) && Figures(row).totalShares > 1 ? BookValue(row) : NoCellValue;
}
double EquityRatio(const GridRow& row, int)
{
    return !row.isIndex && Figures(row).totalAssets > 1 ? Figures(row).netAssets * 100 / Figures(row).totalAssets : NoCellValue;
}
double ProfitMargin(const GridRow& row, int) { return OfRevenue(row, Figures(row).netProfit); }
double GrossMargin(const GridRow& row, int)
{
    return Figures(row).mainProfit > 1 ? OfRevenue(row, Figures(row).mainRevenue - Figures(row).mainProfit) : NoCellValue;
}
double OperatingMargin(const GridRow& row, int)
{
    return IsGiven(std::fabs(Figures(row).operatingProfit)) ? OfRevenue(row, Figures(row).operatingProfit) : NoCellValue;
}
double PriceToBook(const GridRow& row, int)
{
    const bool hasBook = !row.isIndex && !IsWarrant(*row.code) && IsGiven(row.CurrentPrice());
    return hasBook ? Ratio(row.CurrentPrice(), BookValue(row)) : NoCellValue;
}

// ---- Extended markets

double Settlement(const GridRow& row, int) { return IsFuture(row) ? Positive(row.quote.settlement) : NoCellValue; }
double PrevSettlement(const GridRow& row, int) { return IsFuture(row) ? Positive(row.extended.prevSettlement) : NoCellValue; }
double LotSize(const GridRow& row, int) { return Positive(row.extended.lotSize); }
double YearHigh(const GridRow& row, int) { return Positive(row.extended.yearHigh); }
double YearLow(const GridRow& row, int) { return row.extended.yearLow < 10000 ? Positive(row.extended.yearLow) : NoCellValue; }
double ReferencePrice(const GridRow& row, int) { return Positive(row.extended.referencePrice); }
double ReferenceVolume(const GridRow& row, int) { return row.isDomestic ? NoCellValue : Positive(row.extended.referenceVolume); }
double Dividend(const GridRow& row, int) { return NotZero(GetHongKongFigures(*row.code).dividend); }
double DeliveredEarningsRatio(const GridRow& row, int)
{
    return !row.isDomestic && row.extended.prevSettlement < 10000 ? Positive(row.extended.prevSettlement) : NoCellValue;
}
double ExerciseRatio(const GridRow& row, int) { return Positive(GetWarrantTerms(*row.code).ratio); }
double ExercisePrice(const GridRow& row, int) { return Positive(GetWarrantTerms(*row.code).strike); }
double ExpiryDate(const GridRow& row, int) { return Positive(GetWarrantTerms(*row.code).expiryDay); }
double LastWarrantDate(const GridRow& row, int) { return Positive(GetWarrantTerms(*row.code).lastTradingDay); }
double CallPrice(const GridRow& row, int) { return Positive(GetWarrantTerms(*row.code).callPrice); }
// The number of a company's H shares stands in the report of its A share or, if it is missing there, in that of its H share.
double HShares(const GridRow& row, int)
{
    const bool isOfPair = row.pair && Figures(row).hShares <= 1;
    return Positive(WithoutNoise(Figures(isOfPair ? *row.pair : row).hShares));
}

double OpenInterestChange(const GridRow& row, int)
{
    return IsFuture(row) && row.quote.openInterest ? static_cast<double>(row.quote.openInterest) - row.extended.prevOpenInterest
                                                   : NoCellValue;
}

double OpenedVolume(const GridRow& row, int)
{
    return IsFuture(row) && HasPlainVolume(row) ? (row.quote.volume ? row.quote.openedVolume : 0) : NoCellValue;
}

double ClosedVolume(const GridRow& row, int)
{
    const double opened = OpenedVolume(row, 0);
    if (!HasValue(opened))
        return NoCellValue;
    return (IsDsMarket23To26Or47(row.code->market) ? 2.0 : 1.0) * row.quote.volume - opened; // there each trade counts once
}

// The premium of a future over its index. Hosts send 0 for commodities, which have no index.
double Premium(const GridRow& row, int) { return row.isDomestic || row.extended.premium == 0 ? NoCellValue : row.extended.premium; }
double NetValue(const GridRow& row, int) { return Positive(row.quote.netValue); }
double LatestDate(const GridRow& row, int)
{
    return IsGiven(row.quote.prevClose) && row.extended.date > 0 ? row.extended.date : NoCellValue;
}
double FundUnits(const GridRow& row, int) { return FundOf(row) ? FundOf(row)->latestUnits : NoCellValue; }
double FundHouseholds(const GridRow& row, int) { return FundOf(row) ? FundOf(row)->households : NoCellValue; }

double LastTradingDate(const GridRow& row, int)
{
    CodeMapEntry entry;
    return IsDsMarket51To53(row.code->market) && g_stockTable->GetCodeMapEntry(row.code, entry) && entry.riskLevel > 0 ? entry.riskLevel
                                                                                                                       : NoCellValue;
}

double IndexFigure(const GridRow& row, int column)
{
    const ImportedIndexEntry* index = g_configTables ? g_configTables->FindImportedIndex(text::Field(row.code->code)) : nullptr;
    if (!index)
        return NoCellValue;
    const float figures[] = { static_cast<float>(index->sampleCount), index->averagePrice, index->averageCapital, index->marketValue,
        index->share, index->staticEarningsRatio };
    return Positive(figures[column - SampleCountColumn]);
}

// ---- A shares with their H shares

double PairLast(const GridRow& row, int) { return row.pair ? Positive(row.pair->quote.last) : NoCellValue; }
double PairChange(const GridRow& row, int)
{
    if (!row.pair || !IsGiven(row.pair->quote.prevClose))
        return NoCellValue;
    const double before = row.pair->quote.prevClose;
    return PercentBetween(before, row.pair->CurrentPrice());
}
double PairVolume(const GridRow& row, int) { return row.pair ? GetQuoteVolume(true, row.pair->quote) : NoCellValue; }

double PairTurnover(const GridRow& row, int column)
{
    const double shares = HShares(row, column);
    return row.pair && HasValue(shares) && shares > 1 ? GetQuoteVolume(true, row.pair->quote) * row.pair->code->lotSize / (shares * 100)
                                                      : NoCellValue;
}

double PairPremium(const GridRow& row, int)
{
    const double foreign = row.pair ? row.pair->CurrentPrice() * g_state.hongKongRate : 0;
    return IsGiven(foreign) && IsGiven(row.CurrentPrice()) ? row.CurrentPrice() - foreign : NoCellValue;
}

double PairPremiumPercent(const GridRow& row, int column)
{
    const double premium = PairPremium(row, column);
    return HasValue(premium) ? premium * 100 / (row.pair->CurrentPrice() * g_state.hongKongRate) : NoCellValue;
}

// ---- Order flow

// Today's statistics come in a reply of their own, later than the quote.
static bool LacksStatistics(const GridRow& row)
{
    FlowStatRecord flow {};
    return row.quote.volume > 0 && (!g_stockTable->GetFlowStats(row.code, nullptr, &flow) || flow.factors[0] <= 0);
}

double ManyDays(const GridRow& row, int column)
{
    const bool hasPastDays = row.days && row.days->pastActivity[1] > 0;
    if (!hasPastDays || LacksStatistics(row))
        return NoCellValue;
    switch (column) {
    case ShortDdxColumn: return row.days->ratio[0];
    case ShortDdyColumn: return row.days->percent[0];
    case LongDdxColumn: return row.days->ratio[1];
    case LongDdyColumn: return row.days->percent[1];
    case DdxRunDaysColumn: return row.days->runDays;
    case DdxRiseDaysColumn: return row.days->days;
    case ShortNetBuyingColumn: return row.days->net[0];
    case LongNetBuyingColumn: return row.days->net[1];
    case ShortMainActivityColumn: return row.days->activity[0];
    case LongMainActivityColumn: return row.days->activity[1];
    default: return NoCellValue;
    }
}

static bool LacksOrders(const GridRow& row)
{
    FlowStatHeader orders {};
    const bool isTold = g_stockTable->GetFlowStats(row.code, &orders, nullptr) && orders.buyPlaced > 0;
    const double done = 0.0 + orders.buyWithdrawn + orders.sellWithdrawn + 2.0 * row.quote.volume;
    const bool hasBook = !row.isIndex || 0.0 + orders.buyPlaced + orders.sellPlaced > done;
    return (row.quote.volume > 0 && !isTold) || !hasBook;
}

double FlowHeader(const GridRow& row, int column)
{
    const bool hasBase = column != BookSellShareColumn || HasTurnover(row);
    const bool isKnown = row.extra && hasBase && !(column == VolumePerDealColumn ? LacksStatistics(row) : LacksOrders(row));
    return isKnown ? GetFlowHeaderColumnValue(row.code, row.quote, column) : NoCellValue;
}

// The net inflow in per cent of the value of all floating shares, for all orders and for each size.
static bool IsNetBuyingRate(int column)
{
    constexpr int rates[] = { NetBuyingRateColumn, HugeOrdersNetRateColumn, LargeOrdersNetRateColumn, MediumOrdersNetRateColumn,
        SmallOrdersNetRateColumn };
    return std::ranges::find(rates, column) != std::end(rates);
}

double Flow(const GridRow& row, int column)
{
    if (!row.extra || (IsDerivedColumnType(column) && !HasFlowHistory(*row.extra)))
        return NoCellValue;
    const bool isOfShares = column <= TenDaysTurnoverColumn || IsNetBuyingRate(column);
    if (isOfShares && !HasTurnover(row) && !(row.isIndex && IsNetBuyingRate(column)))
        return NoCellValue;
    // Hosts may tell the flow of an index without its turnover. Today's alone would pass for that of many days.
    const FlowHistoryBlock& tenDays = std::rbegin(row.extra->flow.history)[0];
    if (column <= TenDaysTurnoverColumn && tenDays.factor > 0 && !(tenDays.turnover > 0))
        return NoCellValue;
    const bool isOfMoney = column >= NetInflowColumn && !IsOrderSizeColumn(column);
    if (isOfMoney && !IsDerivedColumnType(column) && !IsGiven(row.quote.last))
        return NoCellValue;
    return GetDerivedColumnValue(row.code, *row.extra, row.quote, column);
}
double OrderFlow(const GridRow& row, int column)
{
    const bool isOfShares = column == DdxColumn || column == MainActivityColumn;
    if (isOfShares && !(row.code->floatShares > 1))
        return NoCellValue;
    return row.extra && !LacksStatistics(row) && IsGiven(row.quote.last) ? GetFlowColumnValue(row.code, row.quote, column) : NoCellValue;
}

// ---- Texts

static std::string ShownCode(const CodeRecord& code)
{
    const std::string_view shown = text::Field(code.code);
    return std::string(shown.size() > 2 && shown[1] == '_' ? shown.substr(2) : shown);
}

std::string CodeText(const GridRow& row, COLORREF&) { return ShownCode(*row.code); }

std::string NameText(const GridRow& row, COLORREF& color)
{
    color = GetCodeBlockColor(row.code, color, row.around->category);
    return std::string(text::Field(row.code->name));
}

std::string PairCodeText(const GridRow& row, COLORREF&)
{
    return row.pair ? std::string(text::Field(row.pair->code->code)) : std::string();
}
std::string PairNameText(const GridRow& row, COLORREF& color) { return row.pair ? NameText(*row.pair, color) : std::string(); }
std::string IndustryText(const GridRow& row, COLORREF&) { return GetIndustryText(row.code); }
std::string RegionText(const GridRow& row, COLORREF&) { return GetRegionName(row.code); }

std::string WarrantTypeText(const GridRow& row, COLORREF& color)
{
    const char type = static_cast<char>(row.code->industry);
    if (type == '1' || type == '3' || type == 'C')
        color = g_scheme[SchemeRise];
    else if (type == '2' || type == '4' || type == 'P')
        color = g_scheme[SchemeFallBar];
    return GetWarrantTypeName(type);
}

std::string ExerciseStyleText(const GridRow& row, COLORREF&) { return GetExerciseStyleName(static_cast<char>(row.code->region)); }

std::string SignalText(const GridRow& row, COLORREF& color)
{
    int side = 0;
    if (row.around->category == CategoryStrategy)
        return g_strategySignals.GetSignalText(row.code, row.around->signalDate, false, side);
    if (!HasSignals(row) || HasSignalIcons(row.around->category))
        return {};
    bool isRecent = false;
    const std::string name = GetSignalSlotName(g_signalTable.FindRecentSignal(row.stock, isRecent));
    if (isRecent)
        color = g_scheme[SchemeVolume];
    return name;
}

std::string StrategyDirectionText(const GridRow& row, COLORREF& color)
{
    if (row.around->category != CategoryStrategy)
        return {};
    int side = 0;
    std::string shown = g_strategySignals.GetSignalText(row.code, row.around->signalDate, true, side);
    color = g_scheme[side == 1 ? SchemeRise : SchemeFall];
    return shown;
}

std::string FundPhaseText(const GridRow& row, COLORREF&)
{
    QsFundRecord product;
    if (IsBrokerProduct(row))
        return g_stockTable->GetQsFundRecord(row.code, product) ? GetFundStatusName(product.secondClass) : std::string();
    return FundOf(row) ? GetFundPhaseName(row.code->region) : std::string();
}

std::string FundProductText(const GridRow& row, COLORREF&)
{
    QsFundRecord product;
    if (IsBrokerProduct(row))
        return g_stockTable->GetQsFundRecord(row.code, product) ? GetFundTypeName(product.firstClass) : std::string();
    return FundOf(row) ? FundClass(row, "FUND_TZLB", text::Field(FundOf(row)->product)) : std::string();
}

std::string RiskText(const GridRow& row, COLORREF&)
{
    QsFundRecord product;
    return IsBrokerProduct(row) && g_stockTable->GetQsFundRecord(row.code, product) ? std::string(text::Field(product.name))
                                                                                    : std::string();
}

std::string FundTypeText(const GridRow& row, COLORREF&)
{
    return FundOf(row) ? FundClass(row, "FUND_LB", text::Field(FundOf(row)->type)) : std::string();
}
std::string FundStyleText(const GridRow& row, COLORREF&)
{
    return FundOf(row) ? FundClass(row, "FUND_TZStyle", text::Field(FundOf(row)->style)) : std::string();
}
std::string FundCompanyText(const GridRow& row, COLORREF&)
{
    return FundOf(row) ? FundClass(row, "FUND_Company", text::Field(FundOf(row)->company)) : std::string();
}
std::string FundDateText(const GridRow& row, COLORREF&)
{
    const int date = FundOf(row) ? FundOf(row)->inceptionDate : 0;
    return date > 0 ? text::Format("%04d-%02d-%02d", date / 10000, date / 100 % 100, date % 100) : std::string();
}
std::string FundManagerText(const GridRow& row, COLORREF&)
{
    return FundOf(row) ? std::string(text::Field(FundOf(row)->manager)) : std::string();
}

} // namespace cells
