// Which columns each kind of grid shows, and the user's changes.

#include "data/grids/GridColumns.h"
#include "data/grids/GridMessages.h"
#include "data/pages/ViewList.h"
#include "data/store/settings/SettingsFile.h"
#include "data/store/table/DsMarkets.h"
#include "data/store/settings/GlobalState.h"
#include "platform/base/UserFiles.h"
#include "data/grids/GridTabSets.h"

#include <algorithm>
#include <cmath>
#include <cstring>

namespace
{

// Standard list for GeneralColumns. The user's own version replaces it in the settings, and
// UserSet falls back to that version for a set it has no case for.
constexpr std::int16_t generalColumns[] = { CodeColumn, NameColumn, ChangeColumn, LastColumn, PriceChangeColumn, BidColumn, AskColumn,
    VolumeColumn, CurrentVolumeColumn, SpeedColumn, TurnoverColumn, OpenColumn, PrevCloseColumn, HighColumn, LowColumn, EarningsRatioColumn,
    AmountColumn, AmplitudeColumn, FloatSharesColumn, IndustryColumn, RegionColumn, VolumeRatioColumn, AveragePriceColumn, OrderRatioColumn,
    InnerVolumeColumn, OuterVolumeColumn, InnerToOuterColumn, OrderDifferenceColumn, BidVolumeColumn, AskVolumeColumn, FloatValueColumn,
    DomesticValueColumn, StrengthColumn, ActivityColumn, VolumePerTradeColumn, TurnoverPerTradeColumn, FinanceColumn, ListingDateColumn,
    TotalSharesColumn, OtherSharesColumn, HSharesColumn, TotalAssetsColumn, NetAssetsColumn, CurrentAssetsColumn, FixedAssetsColumn,
    IntangibleAssetsColumn, CurrentLiabilitiesColumn, CapitalReserveColumn, InventoryColumn, ReceivablesColumn, RevenueColumn,
    OperatingCostColumn, OperatingProfitColumn, InvestmentIncomeColumn, TotalProfitColumn, ProfitAfterTaxColumn, NetProfitColumn,
    UndistributedProfitColumn, OperatingCashFlowColumn, TotalCashFlowColumn, ShareholdersColumn, ProfitGrowthColumn, RevenueGrowthColumn,
    PriceToBookColumn, PriceToCashColumn, PriceToSalesColumn, EarningsPerShareColumn, AssetsPerShareColumn, AdjustedNetAssetsColumn,
    ReservePerShareColumn, UndistributedPerShareColumn, EquityRatioColumn, ReturnOnEquityColumn, GrossMarginColumn, OperatingMarginColumn,
    ProfitMarginColumn };
constexpr std::int16_t hongKongColumns[] = { CodeColumn, NameColumn, ChangeColumn, LastColumn, BidPriceColumn, AskPriceColumn,
    CurrentVolumeColumn, VolumeColumn, SpeedColumn, VolumeRatioColumn, OpenColumn, HighColumn, LowColumn, AmountColumn, AmplitudeColumn,
    PriceChangeColumn, PrevCloseColumn, LotSizeColumn, InnerToOuterColumn, ActivityColumn, VolumePerTradeColumn, ReferencePriceColumn,
    ReferenceVolumeColumn, FinanceColumn, HSharesColumn, TotalAssetsColumn, NetAssetsColumn, RevenueColumn, NetProfitColumn,
    EarningsPerShareColumn, AdjustedNetAssetsColumn, DividendColumn, ProfitMarginColumn, ReturnOnEquityColumn, EquityRatioColumn };
constexpr std::int16_t warrantColumns[] = { CodeColumn, NameColumn, ChangeColumn, LastColumn, BidPriceColumn, AskPriceColumn,
    CurrentVolumeColumn, VolumeColumn, SpeedColumn, VolumeRatioColumn, OpenColumn, HighColumn, LowColumn, AmountColumn, AmplitudeColumn,
    PrevCloseColumn, LotSizeColumn, ActivityColumn, WarrantTypeColumn, ExerciseStyleColumn, ExercisePriceColumn, ExerciseRatioColumn,
    WarrantListingDateColumn, LastWarrantDateColumn, ExpiryDateColumn, IssuedSharesColumn, CallPriceColumn };
// Standard list for futures, except in the markets that IsDsMarket51To53 accepts: those get
// deferredColumns, which the user can't change.
constexpr std::int16_t futuresColumns[] = { CodeColumn, NameColumn, ChangeColumn, LastColumn, BidPriceColumn, AskPriceColumn,
    CurrentVolumeColumn, SpeedColumn, VolumeRatioColumn, BidVolumeColumn, AskVolumeColumn, PremiumColumn, PriceChangeColumn, VolumeColumn,
    AmountColumn, EarningsRatioColumn, OpenInterestChangeColumn, SettlementColumn, OpenColumn, HighColumn, LowColumn, PrevSettlementColumn,
    OpenedVolumeColumn, ClosedVolumeColumn, InnerVolumeColumn, OuterVolumeColumn, ActivityColumn, VolumePerTradeColumn };
// The order matters beyond the display: UserSet cuts this list after 16 columns, at
// MinutesLargeFlowShareColumn. A column put in before that point shifts the cut, so
// flowWithoutDays has to change with it.
constexpr std::int16_t flowColumns[] = { CodeColumn, NameColumn, ChangeColumn, LastColumn, TurnoverColumn, NetBuyingRateColumn,
    NetInflowColumn, FlowShareColumn, LargeInflowColumn, LargeFlowShareColumn, SpeedColumn, MinutesTurnoverColumn, MinutesNetInflowColumn,
    MinutesFlowShareColumn, MinutesLargeInflowColumn, MinutesLargeFlowShareColumn, ThreeDaysChangeColumn, ThreeDaysTurnoverColumn,
    ThreeDaysNetInflowColumn, ThreeDaysFlowShareColumn, ThreeDaysLargeInflowColumn, ThreeDaysLargeFlowShareColumn, FiveDaysChangeColumn,
    FiveDaysTurnoverColumn, FiveDaysNetInflowColumn, FiveDaysFlowShareColumn, FiveDaysLargeInflowColumn, FiveDaysLargeFlowShareColumn,
    TenDaysChangeColumn, TenDaysTurnoverColumn, TenDaysNetInflowColumn, TenDaysFlowShareColumn, TenDaysLargeInflowColumn,
    TenDaysLargeFlowShareColumn };
// Cut in the same way after 15 columns, at MinutesSmallOrdersColumn, so the columns over three,
// five and ten days have to stay at the end.
constexpr std::int16_t orderSizeColumns[] = { CodeColumn, NameColumn, ChangeColumn, LastColumn, TurnoverColumn, NetInflowColumn,
    HugeOrdersColumn, LargeOrdersColumn, MediumOrdersColumn, SmallOrdersColumn, MinutesNetInflowColumn, MinutesHugeOrdersColumn,
    MinutesLargeOrdersColumn, MinutesMediumOrdersColumn, MinutesSmallOrdersColumn, ThreeDaysNetInflowColumn, ThreeDaysHugeOrdersColumn,
    ThreeDaysLargeOrdersColumn, ThreeDaysMediumOrdersColumn, ThreeDaysSmallOrdersColumn, FiveDaysNetInflowColumn, FiveDaysHugeOrdersColumn,
    FiveDaysLargeOrdersColumn, FiveDaysMediumOrdersColumn, FiveDaysSmallOrdersColumn, TenDaysNetInflowColumn, TenDaysHugeOrdersColumn,
    TenDaysLargeOrdersColumn, TenDaysMediumOrdersColumn, TenDaysSmallOrdersColumn };
constexpr std::int16_t flowDayColumns[] = { CodeColumn, NameColumn, ChangeColumn, LastColumn, DdxColumn, DdyColumn, DdzColumn, DdfColumn,
    LargeBuyingColumn, LargeSellingColumn, MainNetBuyingColumn, MainActivityColumn };
constexpr std::int16_t orderBookColumns[] = { CodeColumn, NameColumn, ChangeColumn, LastColumn, BookOrderDifferenceColumn,
    BookOrderRatioColumn, BookSellShareColumn, OrderDifferenceColumn, OrderRatioColumn };
constexpr std::int16_t flowManyDaysColumns[] = { CodeColumn, NameColumn, ChangeColumn, LastColumn, DdxColumn, DdyColumn, DdzColumn,
    DdfColumn, ShortDdxColumn, ShortDdyColumn, LongDdxColumn, LongDdyColumn, DdxRunDaysColumn, DdxRiseDaysColumn, TenDaysChangeColumn,
    TenDaysTurnoverColumn, MainNetBuyingColumn, MainActivityColumn, ShortNetBuyingColumn, ShortMainActivityColumn, LongNetBuyingColumn,
    LongMainActivityColumn, VolumePerDealColumn };
// Reached in ChooseColumns when GetUserListOf gives -1 for futures. It leads with the price change
// where futuresColumns has the change in percent.
constexpr std::int16_t deferredColumns[] = { CodeColumn, NameColumn, PriceChangeColumn, LastColumn, BidVolumeColumn, BidPriceColumn,
    AskPriceColumn, AskVolumeColumn, CurrentVolumeColumn, VolumeColumn, EarningsRatioColumn, LastTradingDateColumn, AmountColumn,
    HighColumn, LowColumn, ChangeColumn, SettlementColumn, OpenColumn, PrevSettlementColumn, InnerVolumeColumn, OuterVolumeColumn,
    ActivityColumn, VolumePerTradeColumn };
constexpr std::int16_t exchangeColumns[] = { CodeColumn, NameColumn, LastColumn, PriceChangeColumn, ChangeColumn, AmplitudeColumn,
    HighColumn, LowColumn, OpenColumn, PrevCloseColumn, BidPriceColumn, AskPriceColumn };
constexpr std::int16_t worldIndexColumns[] = { CodeColumn, NameColumn, LastColumn, PriceChangeColumn, ChangeColumn, SpeedColumn,
    AmplitudeColumn, AmountColumn, HighColumn, LowColumn, OpenColumn, PrevCloseColumn, LatestDateColumn };
constexpr std::int16_t foreignColumns[] = { CodeColumn, NameColumn, ChangeColumn, LastColumn, PriceChangeColumn, VolumeColumn, HighColumn,
    LowColumn, OpenColumn, PrevCloseColumn, LatestDateColumn };
constexpr std::int16_t fundColumns[] = { CodeColumn, NameColumn, LatestDateColumn, UnitValueColumn, TotalUnitValueColumn, ChangeColumn,
    FundTypeColumn, FundProductColumn, FundStyleColumn, FundPhaseColumn, FundUnitsColumn, FundCompanyColumn, FundDateColumn,
    FundHouseholdsColumn, FundManagerColumn };
// FundList may drop the last two columns, so the product and the risk must stay last and the first
// six must make sense alone.
constexpr std::int16_t brokerFundColumns[] = { CodeColumn, NameColumn, LatestDateColumn, UnitValueColumn, TotalUnitValueColumn,
    ChangeColumn, FundProductColumn, RiskColumn };
constexpr std::int16_t moneyFundColumns[] = { CodeColumn, NameColumn, LatestDateColumn, IncomePerTenThousandColumn, YearlyYieldColumn,
    FundPhaseColumn, FundUnitsColumn, FundCompanyColumn, FundDateColumn, FundHouseholdsColumn, FundManagerColumn };
// As with the brokers' funds, the product and the risk come last so that MoneyFundList can leave
// them off.
constexpr std::int16_t brokerMoneyColumns[] = { CodeColumn, NameColumn, LatestDateColumn, IncomePerTenThousandColumn, YearlyYieldColumn,
    FundProductColumn, RiskColumn };
constexpr std::int16_t economyColumns[] = { CodeColumn, NameColumn, LatestFigureColumn, ChangeColumn, PriceChangeColumn, LatestDateColumn,
    PreviousFigureColumn };
constexpr std::int16_t pairColumns[] = { CodeColumn, NameColumn, ChangeColumn, LastColumn, TurnoverColumn, PairCodeColumn, PairNameColumn,
    PairChangeColumn, PairLastColumn, PairTurnoverColumn, PairPremiumColumn, PairPremiumPercentColumn };
// Stands for the quote set alone; with another set chosen, these grids take their columns from
// UserSet as shares do.
constexpr std::int16_t importedIndexColumns[] = { CodeColumn, NameColumn, ChangeColumn, LastColumn, PriceChangeColumn, AmountColumn,
    SampleCountColumn, SamplePriceColumn, SampleCapitalColumn, SampleValueColumn, SampleShareColumn, StaticEarningsRatioColumn };
constexpr std::int16_t modelColumns[] = { CodeColumn, NameColumn, ChangeColumn, LastColumn, NetInflowColumn, LargeInflowColumn,
    FiveDaysNetInflowColumn, FiveDaysLargeInflowColumn, SignalColumn, MinutesNetInflowColumn, MinutesLargeInflowColumn, SpeedColumn,
    MinutesTurnoverColumn, VolumeColumn, VolumeRatioColumn, TurnoverColumn, CurrentVolumeColumn, PrevCloseColumn, EarningsRatioColumn,
    AmountColumn, AmplitudeColumn, FloatSharesColumn, IndustryColumn, RegionColumn, AveragePriceColumn, OrderRatioColumn, InnerVolumeColumn,
    OuterVolumeColumn, InnerToOuterColumn, OrderDifferenceColumn, FloatValueColumn, DomesticValueColumn, StrengthColumn, ActivityColumn,
    VolumePerTradeColumn, TurnoverPerTradeColumn };
constexpr std::int16_t strategyColumns[] = { CodeColumn, NameColumn, ChangeColumn, LastColumn, StrategyDirectionColumn, SignalColumn,
    PriceChangeColumn, VolumeColumn, AmountColumn, SpeedColumn, VolumeRatioColumn, TurnoverColumn, IndustryColumn, EarningsRatioColumn,
    DomesticValueColumn };

// Indexed by the same numbers that GetUserListOf returns, so the order here must match
// GeneralColumns, HongKongColumns, WarrantColumns and FuturesColumns.
constexpr std::span<const std::int16_t> defaultLists[UserColumnLists] = { generalColumns, hongKongColumns, warrantColumns, futuresColumns };

// colwidth.dat
struct [[gnu::packed]] ColumnFile
{
    // One width for each column number, not for each place in a list, so a column is equally wide
    // in all grids that show it.
    float widths[GridColumnCount];
    struct [[gnu::packed]]
    {
        // How many of the slots below are in use; IsSound accepts 1 to ColumnListMaximum.
        std::int32_t count;
        // Column numbers go into the file as they are. Renumbering the columns would make lists
        // already stored show other columns than the user chose.
        std::int16_t columns[ColumnListMaximum];
    } lists[UserColumnLists];
};
// The record is written as raw bytes, so its size is part of the format: 4 bytes for each width,
// then for each list 4 for the count and 2 for each slot. Adding a column or a slot changes the
// sum and stops the build here, before stored files cease to fit.
static_assert(sizeof(ColumnFile) == 2100);

std::string ColumnFilePath() { return g_strUserPath + "colwidth.dat"; }

// Builds a fresh copy from the tables, without looking at the file or the current settings.
// ReadSettings starts from it, and the two restoring functions each take one half of it.
GridColumnSettings DefaultSettings()
{
    GridColumnSettings settings;
    for (size_t i = 0; i < settings.widths.size(); ++i)
        settings.widths[i] = GridColumns[i].width;
    for (size_t i = 0; i < settings.lists.size(); ++i)
        settings.lists[i].assign(defaultLists[i].begin(), defaultLists[i].end());
    return settings;
}

// Judges the record as a whole: one bad width or column number turns all of it down, and with it
// the user's other widths and lists.
bool IsSound(const ColumnFile& file)
{
    constexpr float widest = 1000;
    for (const float width : file.widths) {
        // Put as a negated test so that NaN, which fails both comparisons, is turned down too. A
        // width of 0 passes, as does 1000 itself.
        if (!(width >= 0 && width <= widest))
            return false;
    }
    for (const auto& list : file.lists) {
        if (list.count < 1 || list.count > static_cast<int>(ColumnListMaximum))
            return false;
        // Looks at the slots in use and no further; what stands after them doesn't count. A column
        // that appears twice in a list passes.
        for (int i = 0; i < list.count; ++i) {
            if (list.columns[i] < 0 || list.columns[i] >= GridColumnCount)
                return false;
        }
    }
    return true;
}

// Gives either the stored settings or the standard ones, not a mixture: without a usable record
// the defaults go back untouched.
GridColumnSettings ReadSettings()
{
    GridColumnSettings settings = DefaultSettings();
    // The copying below checks nothing itself and leans on IsSound. A count of -1, for instance,
    // would turn into an enormous size in the cast.
    const auto stored = userfiles::ReadRecord(ColumnFilePath(), IsSound);
    if (!stored)
        return settings;
    const ColumnFile& file = *stored;
    // Copied as bytes, since the members of a packed record need not be aligned. The length is
    // that of the file's array, so the settings must hold exactly as many floats.
    std::memcpy(settings.widths.data(), file.widths, sizeof file.widths);
    for (size_t i = 0; i < settings.lists.size(); ++i) {
        // The list must get its new length first, because memcpy writes into elements that have to
        // exist already.
        settings.lists[i].resize(static_cast<size_t>(file.lists[i].count));
        std::memcpy(settings.lists[i].data(), &file.lists[i].columns, settings.lists[i].size() * sizeof(std::int16_t));
    }
    return settings;
}

// Extended markets with brokers' products. Of some the host knows neither the type nor the risk, which are the last columns.
constexpr int brokerFundMarkets[] = { 35, 56, 57, 59 }, shortFundMarkets[] = { 56, 57 };
// The short lists matter just for markets that are also in the brokers' lists; a market entered in
// the short list alone would still get the full list for funds.
constexpr int brokerMoneyMarkets[] = { 36, 58 }, shortMoneyMarkets[] = { 58 };

bool IsAmong(std::span<const int> markets, int market) { return std::ranges::find(markets, market) != markets.end(); }

// Market 35 gets all 8 brokers' columns, or 6 if the grid option asks for short lists. Market 56
// gets 6 either way. Markets outside the brokers' list get fundColumns whole, even with the option
// set.
std::span<const std::int16_t> FundList(const ColumnChoice& choice)
{
    const bool isBrokerFund = IsAmong(brokerFundMarkets, choice.market);
    const bool isShort = IsAmong(shortFundMarkets, choice.market) || GetGridOptions().hasShortFundLists;
    return isBrokerFund ? std::span<const std::int16_t>(brokerFundColumns).first(isShort ? 6 : 8) : fundColumns;
}

// Works like FundList with its own markets: 36 gets 7 columns, or 5 with the option, 58 gets 5
// either way, and other markets get moneyFundColumns.
std::span<const std::int16_t> MoneyFundList(const ColumnChoice& choice)
{
    const bool isBrokerFund = IsAmong(brokerMoneyMarkets, choice.market);
    const bool isShort = IsAmong(shortMoneyMarkets, choice.market) || GetGridOptions().hasShortFundLists;
    return isBrokerFund ? std::span<const std::int16_t>(brokerMoneyColumns).first(isShort ? 5 : 7) : moneyFundColumns;
}

// The sets that the user chooses between; without order flow over many days the host has nothing for the last columns.
std::span<const std::int16_t> UserSet(const ColumnChoice& choice)
{
    // Four columns for the share, six for the day's flow and six for speed and the last minutes.
    // What follows are three groups of six for three, five and ten days, 34 columns in all.
    constexpr size_t flowWithoutDays = 16;
    // Five columns up to the turnover, then five for the day and five for the last minutes; the
    // fifteen after them cover several days.
    constexpr size_t sizesWithoutDays = 15;
    const std::span<const std::int16_t> flow = flowColumns;
    const std::span<const std::int16_t> sizes = orderSizeColumns;
    switch (choice.set) {
    case FlowSet: return choice.hasFullFlow ? flow : flow.first(flowWithoutDays);
    case OrderSizeSet: return choice.hasFullFlow ? sizes : sizes.first(sizesWithoutDays);
    case FlowDaySet: return flowDayColumns;
    case OrderBookSet: return orderBookColumns;
    case FlowManyDaysSet: return flowManyDaysColumns;
    // Unlike the other cases this is a view into the live settings, not into a constant table. It
    // must be copied before the settings can change, which ChooseColumns does at once.
    default: return GetGridColumnSettings().lists[GeneralColumns];
    }
}

} // namespace

// The file is read at the first call, so g_strUserPath has to be set by then. Callers get the one
// shared object: a change shows at once to all who ask, but lasts beyond this run only if
// SaveGridColumnSettings writes it.
GridColumnSettings& GetGridColumnSettings()
{
    static GridColumnSettings settings = ReadSettings();
    return settings;
}

// Assigns into the shared object, so references to it stay good, but spans taken over its lists
// must not be used afterwards. Changes not yet saved are lost, and without a usable file the
// defaults return.
void ReloadGridColumnSettings() { GetGridColumnSettings() = ReadSettings(); }

// The reverse of ReadSettings: lays the shared settings out as a ColumnFile and returns what the
// writing reports.
bool SaveGridColumnSettings()
{
    const GridColumnSettings& settings = GetGridColumnSettings();
    // Zeroed first, so that the slots behind each list's last column hold zeros in the file and
    // not leftovers from memory.
    ColumnFile file {};
    std::memcpy(file.widths, settings.widths.data(), sizeof file.widths);
    for (size_t i = 0; i < settings.lists.size(); ++i) {
        file.lists[i].count = static_cast<std::int32_t>(settings.lists[i].size());
        std::memcpy(&file.lists[i].columns, settings.lists[i].data(), settings.lists[i].size() * sizeof(std::int16_t));
    }
    return userfiles::WriteRecord(ColumnFilePath(), file);
}

// To be called after the shared settings have been changed. It stores them and tells the open
// views, which is what SaveGridColumnSettings alone leaves out.
void KeepGridColumnSettings()
{
    SaveGridColumnSettings();
    // Posted, not sent: this returns before the views have dealt with the message, and they find
    // the new settings when they do.
    for (int i = 0; i < g_viewList.GetCount(); ++i)
        g_viewList.GetView(i)->PostMessage(WM_GRID_COLUMNS_RESET);
}

// The number isn't checked, so the -1 that GetUserListOf gives for grids without a list of their
// own must be sorted out before the call. The span points into a constant table and stays valid.
std::span<const std::int16_t> GetDefaultColumns(int userList) { return defaultLists[userList]; }

// True only if all the user's lists match; a change to the warrant list alone makes it false.
// Widths play no part.
bool IsDefaultColumnOrder()
{
    const auto& lists = GetGridColumnSettings().lists;
    return std::equal(
        lists.begin(), lists.end(), std::begin(defaultLists), [](const ColumnList& list, std::span<const std::int16_t> standard) {
            // With both ends given, the lengths are compared too, so a list that merely lost its
            // last columns counts as changed.
            return std::equal(list.begin(), list.end(), standard.begin(), standard.end());
        });
}

bool IsDefaultColumnWidth()
{
    // Widths are floats, so a tiny difference from calculation isn't taken for a change: 80 and
    // 80.00005 are the same, 80 and 80.5 are not.
    constexpr float same = 0.0001f;
    return std::equal(GridColumns.begin(), GridColumns.end(), GetGridColumnSettings().widths.begin(),
        [](const GridColumn& column, float width) { return std::fabs(column.width - width) <= same; });
}

// Puts back the lists of all kinds of grid at once, hidden columns included, and leaves the widths
// as the user set them.
void RestoreColumnOrder()
{
    GetGridColumnSettings().lists = DefaultSettings().lists;
    KeepGridColumnSettings();
}

// The counterpart for widths: the user's choice and order of columns stay as they are.
void RestoreColumnWidths()
{
    GetGridColumnSettings().widths = DefaultSettings().widths;
    KeepGridColumnSettings();
}

// Tells which of the user's lists a grid shows, or -1 if its columns are fixed. Shares have a list
// of their own in the quote set alone; for Hong Kong and futures the set makes no difference.
int GetUserListOf(const ColumnChoice& choice)
{
    switch (choice.kind) {
    case MixedKind:
    case SharesKind: return choice.set == QuoteSet ? GeneralColumns : -1;
    case HongKongKind: return choice.isWarrants ? WarrantColumns : HongKongColumns;
    // The -1 sends these markets on to deferredColumns in ChooseColumns.
    case FuturesKind: return IsDsMarket51To53(choice.market) ? -1 : FuturesColumns;
    default: return -1;
    }
}

// Asks for the user's own list first and goes through the fixed lists only if there is none.
// Shares in FlowSet, for example, get -1 from GetUserListOf, pass the switch to its default and
// end up with the 34 or 16 flow columns of UserSet.
ColumnList ChooseColumns(const ColumnChoice& choice)
{
    // Makes a copy, so the grid's list stays as it is when the user's settings change or are read
    // again.
    const auto list = [](std::span<const std::int16_t> columns) { return ColumnList(columns.begin(), columns.end()); };
    if (const int own = GetUserListOf(choice); own >= 0)
        return GetGridColumnSettings().lists[static_cast<size_t>(own)];
    switch (choice.kind) {
    // Other futures have already left with the user's list above, so no second test of the market
    // is needed here.
    case FuturesKind: return list(deferredColumns);
    case ExchangeKind: return list(exchangeColumns);
    case WorldIndexKind: return list(worldIndexColumns);
    case ForeignSharesKind:
    case OtherSharesKind: return list(foreignColumns);
    case FundsKind: return list(FundList(choice));
    case MoneyFundsKind: return list(MoneyFundList(choice));
    case EconomyKind: return list(economyColumns);
    case PairsKind: return list(pairColumns);
    case ImportedIndexKind: return list(choice.set == QuoteSet ? importedIndexColumns : UserSet(choice));
    case ModelKind: return list(choice.set == QuoteSet ? modelColumns : UserSet(choice));
    case StrategyKind: return list(strategyColumns);
    // Shares and mixed grids come here with any set but the quotes, as does any kind without a
    // case of its own.
    default: return list(UserSet(choice));
    }
}

// Takes the plain save and reload, not KeepGridColumnSettings, so neither of them posts
// WM_GRID_COLUMNS_RESET to the views.
static const SettingsFile columnFile(ReloadGridColumnSettings, SaveGridColumnSettings);
