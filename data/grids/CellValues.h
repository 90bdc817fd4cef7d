/*
 * Declares, from two lists of names, the functions that work out a cell's number or text from a
 * row. Each list is a macro that applies the macro passed as DO to its names, so one name in a
 * list yields one declaration. The lists stay defined after this header while the two declaring
 * macros are dropped, so a file that includes it can expand the same names again for a purpose of
 * its own. TradePrice stands outside the lists because it takes no column.
 */
#pragma once

// What stands in the cells: the functions behind the table of columns.

#include "data/grids/GridRow.h"

// A name added here becomes a function returning double. A backslash must end every line but the
// last, with nothing after it.
#define CELL_NUMBERS(DO)                                                                                                                   \
    DO(PrevClose) DO(OpenPrice) DO(HighPrice) DO(LowPrice) DO(LastPrice) DO(BidPrice) DO(AskPrice) DO(Volume) DO(AmountTraded)             \
    DO(CurrentVolume) DO(Change) DO(ChangePercent) DO(Amplitude) DO(AveragePrice) DO(EarningsRatio) DO(OrderRatio) DO(InnerVolume)         \
    DO(OuterVolume) DO(InnerToOuter) DO(OrderDifference) DO(BidVolume) DO(AskVolume) DO(VolumeRatio) DO(Turnover) DO(FloatShares)          \
    DO(FloatValue) DO(DomesticValue) DO(Strength) DO(Speed) DO(Activity) DO(VolumePerTrade) DO(TurnoverPerTrade) DO(FinanceDate)           \
    DO(ListingDate) DO(TotalShares) DO(PriceToCash) DO(FinanceFigure) DO(PriceToSales) DO(ReturnOnEquity) DO(UndistributedPerShare)        \
    DO(EarningsPerShare) DO(ReservePerShare) DO(AssetsPerShare) DO(EquityRatio) DO(ProfitMargin) DO(Settlement) DO(PrevSettlement)         \
    DO(LotSize) DO(YearHigh) DO(YearLow) DO(ReferencePrice) DO(ReferenceVolume) DO(Dividend) DO(DeliveredEarningsRatio) DO(ExerciseRatio)  \
    DO(ExercisePrice) DO(ExpiryDate) DO(OpenInterestChange) DO(OpenedVolume) DO(ClosedVolume) DO(PriceToBook) DO(GrossMargin)              \
    DO(OperatingMargin) DO(ManyDays) DO(FlowHeader) DO(PairLast) DO(PairChange) DO(PairVolume) DO(HShares) DO(PairTurnover)                \
    DO(PairPremium) DO(PairPremiumPercent) DO(Premium) DO(NetValue) DO(LatestDate) DO(FundUnits) DO(FundHouseholds) DO(LastTradingDate)    \
    DO(IndexFigure) DO(LastWarrantDate) DO(CallPrice) DO(Flow) DO(OrderFlow)

#define CELL_TEXTS(DO)                                                                                                                     \
    DO(CodeText) DO(NameText) DO(IndustryText) DO(RegionText) DO(WarrantTypeText) DO(ExerciseStyleText) DO(PairCodeText) DO(PairNameText)  \
    DO(SignalText) DO(FundPhaseText) DO(FundTypeText) DO(FundProductText) DO(FundStyleText) DO(FundDateText) DO(FundManagerText)           \
    DO(FundCompanyText) DO(RiskText) DO(StrategyDirectionText)

namespace cells
{

// DO(Volume) becomes double Volume(const GridRow& row, int column); the column lets one function
// serve several columns.
#define DECLARE_NUMBER(name) double name(const GridRow& row, int column);
// The text is returned, while color is a reference through which the function can change the
// caller's colour.
#define DECLARE_TEXT(name) std::string name(const GridRow& row, COLORREF& color);
CELL_NUMBERS(DECLARE_NUMBER)
CELL_TEXTS(DECLARE_TEXT)
#undef DECLARE_NUMBER
#undef DECLARE_TEXT

double TradePrice(const GridRow& row); // the last price, before the open the auction's

} // namespace cells
