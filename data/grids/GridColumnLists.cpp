// Which columns each kind of grid shows, and the user's changes.

#include "data/grids/GridColumns.h"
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

constexpr std::int16_t generalColumns[] = { 0, 1, 14, 6, 12, 7, 8, 9, 11, 46, 36, 3, 2, 4, 5, 17, 10, 15, 37, 13, 40, 35, 16, 18, 19, 20,
    21, 22, 23, 24, 38, 39, 45, 47, 48, 49, 50, 51, 52, 56, 57, 59, 67, 60, 61, 62, 64, 66, 75, 70, 68, 69, 71, 72, 76, 77, 78, 79, 73, 74,
    63, 54, 55, 110, 53, 58, 83, 85, 80, 84, 82, 86, 81, 111, 112, 87 };
constexpr std::int16_t hongKongColumns[] = { 0, 1, 14, 6, 25, 26, 11, 9, 46, 35, 3, 4, 5, 10, 15, 12, 2, 92, 21, 47, 48, 98, 99, 50, 57, 59,
    67, 68, 78, 83, 80, 100, 87, 81, 86 };
constexpr std::int16_t warrantColumns[] = { 0, 1, 14, 6, 25, 26, 11, 9, 46, 35, 3, 4, 5, 10, 15, 2, 92, 47, 102, 103, 105, 104, 198, 199,
    106, 197, 200 };
constexpr std::int16_t futuresColumns[] = { 0, 1, 14, 6, 25, 26, 11, 46, 35, 23, 24, 167, 12, 9, 10, 17, 107, 89, 3, 4, 5, 90, 108, 109, 19,
    20, 47, 48 };
constexpr std::int16_t flowColumns[] = { 0, 1, 14, 6, 36, 256, 211, 214, 212, 215, 46, 204, 216, 219, 217, 220, 208, 205, 221, 224, 222,
    225, 209, 206, 226, 229, 227, 230, 210, 207, 231, 234, 232, 235 };
constexpr std::int16_t orderSizeColumns[] = { 0, 1, 14, 6, 36, 211, 236, 237, 238, 239, 216, 240, 241, 242, 243, 221, 244, 245, 246, 247,
    226, 248, 249, 250, 251, 231, 252, 253, 254, 255 };
constexpr std::int16_t flowDayColumns[] = { 0, 1, 14, 6, 273, 274, 275, 280, 276, 277, 279, 278 };
constexpr std::int16_t orderBookColumns[] = { 0, 1, 14, 6, 140, 128, 141, 22, 18 };
constexpr std::int16_t flowManyDaysColumns[] = { 0, 1, 14, 6, 273, 274, 275, 280, 113, 114, 115, 116, 117, 118, 210, 207, 279, 278, 121,
    124, 122, 125, 129 };
constexpr std::int16_t deferredColumns[] = { 0, 1, 12, 6, 23, 25, 26, 24, 11, 9, 17, 189, 10, 4, 5, 14, 89, 3, 90, 19, 20, 47, 48 };
constexpr std::int16_t exchangeColumns[] = { 0, 1, 6, 12, 14, 15, 4, 5, 3, 2, 25, 26 };
constexpr std::int16_t worldIndexColumns[] = { 0, 1, 6, 12, 14, 46, 15, 10, 4, 5, 3, 2, 174 };
constexpr std::int16_t foreignColumns[] = { 0, 1, 14, 6, 12, 9, 4, 5, 3, 2, 174 };
constexpr std::int16_t fundColumns[] = { 0, 1, 174, 168, 169, 14, 178, 179, 180, 177, 175, 183, 181, 176, 182 };
constexpr std::int16_t brokerFundColumns[] = { 0, 1, 174, 168, 169, 14, 179, 188 };
constexpr std::int16_t moneyFundColumns[] = { 0, 1, 174, 170, 171, 177, 175, 183, 181, 176, 182 };
constexpr std::int16_t brokerMoneyColumns[] = { 0, 1, 174, 170, 171, 179, 188 };
constexpr std::int16_t economyColumns[] = { 0, 1, 172, 14, 12, 174, 173 };
constexpr std::int16_t pairColumns[] = { 0, 1, 14, 6, 36, 130, 131, 133, 132, 136, 137, 138 };
constexpr std::int16_t importedIndexColumns[] = { 0, 1, 14, 6, 12, 10, 190, 191, 192, 193, 194, 195 };
constexpr std::int16_t modelColumns[] = { 0, 1, 14, 6, 211, 212, 226, 227, 166, 216, 217, 46, 204, 9, 35, 36, 11, 2, 17, 10, 15, 37, 13, 40,
    16, 18, 19, 20, 21, 22, 38, 39, 45, 47, 48, 49 };
constexpr std::int16_t strategyColumns[] = { 0, 1, 14, 6, 196, 166, 12, 9, 10, 46, 35, 36, 13, 17, 39 };

constexpr std::span<const std::int16_t> defaultLists[UserColumnLists] = { generalColumns, hongKongColumns, warrantColumns, futuresColumns };

// colwidth.dat
struct [[gnu::packed]] ColumnFile
{
    float widths[GridColumnCount];
    struct [[gnu::packed]]
    {
        std::int32_t count;
        std::int16_t columns[ColumnListMaximum];
    } lists[UserColumnLists];
};
static_assert(sizeof(ColumnFile) == 2100);

std::string ColumnFilePath() { return g_strUserPath + "colwidth.dat"; }

GridColumnSettings DefaultSettings()
{
    GridColumnSettings settings;
    for (size_t i = 0; i < settings.widths.size(); ++i)
        settings.widths[i] = GridColumns[i].width;
    for (size_t i = 0; i < settings.lists.size(); ++i)
        settings.lists[i].assign(defaultLists[i].begin(), defaultLists[i].end());
    return settings;
}

bool IsSound(const ColumnFile& file)
{
    constexpr float widest = 1000;
    for (const float width : file.widths) {
        if (!(width >= 0 && width <= widest))
            return false;
    }
    for (const auto& list : file.lists) {
        if (list.count < 1 || list.count > static_cast<int>(ColumnListMaximum))
            return false;
        for (int i = 0; i < list.count; ++i) {
            if (list.columns[i] < 0 || list.columns[i] >= GridColumnCount)
                return false;
        }
    }
    return true;
}

GridColumnSettings ReadSettings()
{
    GridColumnSettings settings = DefaultSettings();
    const auto stored = userfiles::ReadRecord(ColumnFilePath(), IsSound);
    if (!stored)
        return settings;
    const ColumnFile& file = *stored;
    std::memcpy(settings.widths.data(), file.widths, sizeof file.widths);
    for (size_t i = 0; i < settings.lists.size(); ++i) {
        settings.lists[i].resize(static_cast<size_t>(file.lists[i].count));
        std::memcpy(settings.lists[i].data(), &file.lists[i].columns, settings.lists[i].size() * sizeof(std::int16_t));
    }
    return settings;
}

std::span<const std::int16_t> FundList(const ColumnChoice& choice)
{
    const bool isBrokerFund = choice.market == 35 || choice.market == 56 || choice.market == 57 || choice.market == 59;
    const bool isShort = choice.market == 56 || choice.market == 57 || GetGridOptions().hasShortFundLists;
    return isBrokerFund ? std::span<const std::int16_t>(brokerFundColumns).first(isShort ? 6 : 8) : fundColumns;
}

std::span<const std::int16_t> MoneyFundList(const ColumnChoice& choice)
{
    const bool isBrokerFund = choice.market == 36 || choice.market == 58;
    const bool isShort = choice.market == 58 || GetGridOptions().hasShortFundLists;
    return isBrokerFund ? std::span<const std::int16_t>(brokerMoneyColumns).first(isShort ? 5 : 7) : moneyFundColumns;
}

// The sets that the user chooses between; without order flow over many days the host has nothing for the last columns.
std::span<const std::int16_t> UserSet(const ColumnChoice& choice)
{
    constexpr size_t flowWithoutDays = 16;
    constexpr size_t sizesWithoutDays = 15;
    const std::span<const std::int16_t> flow = flowColumns;
    const std::span<const std::int16_t> sizes = orderSizeColumns;
    switch (choice.set) {
    case 1: return choice.hasFullFlow ? flow : flow.first(flowWithoutDays);
    case 2: return choice.hasFullFlow ? sizes : sizes.first(sizesWithoutDays);
    case 3: return flowDayColumns;
    case 4: return orderBookColumns;
    case 5: return flowManyDaysColumns;
    default: return GetGridColumnSettings().lists[GeneralColumns];
    }
}

} // namespace

GridColumnSettings& GetGridColumnSettings()
{
    static GridColumnSettings settings = ReadSettings();
    return settings;
}

void ReloadGridColumnSettings() { GetGridColumnSettings() = ReadSettings(); }

bool SaveGridColumnSettings()
{
    const GridColumnSettings& settings = GetGridColumnSettings();
    ColumnFile file {};
    std::memcpy(file.widths, settings.widths.data(), sizeof file.widths);
    for (size_t i = 0; i < settings.lists.size(); ++i) {
        file.lists[i].count = static_cast<std::int32_t>(settings.lists[i].size());
        std::memcpy(&file.lists[i].columns, settings.lists[i].data(), settings.lists[i].size() * sizeof(std::int16_t));
    }
    return userfiles::WriteRecord(ColumnFilePath(), file);
}

std::span<const std::int16_t> GetDefaultColumns(int userList) { return defaultLists[userList]; }

bool IsDefaultColumnOrder()
{
    const auto& lists = GetGridColumnSettings().lists;
    return std::equal(
        lists.begin(), lists.end(), std::begin(defaultLists), [](const ColumnList& list, std::span<const std::int16_t> standard) {
            return std::equal(list.begin(), list.end(), standard.begin(), standard.end());
        });
}

bool IsDefaultColumnWidth()
{
    constexpr float same = 0.0001f;
    return std::equal(GridColumns.begin(), GridColumns.end(), GetGridColumnSettings().widths.begin(),
        [](const GridColumn& column, float width) { return std::fabs(column.width - width) <= same; });
}

void RestoreColumnOrder()
{
    GetGridColumnSettings().lists = DefaultSettings().lists;
    SaveGridColumnSettings();
}

void RestoreColumnWidths()
{
    GetGridColumnSettings().widths = DefaultSettings().widths;
    SaveGridColumnSettings();
}

int GetUserListOf(const ColumnChoice& choice)
{
    switch (choice.kind) {
    case MixedKind:
    case SharesKind: return choice.set == 0 ? GeneralColumns : -1;
    case HongKongKind: return choice.isWarrants ? WarrantColumns : HongKongColumns;
    case FuturesKind: return IsDsMarket51To53(choice.market) ? -1 : FuturesColumns;
    default: return -1;
    }
}

ColumnList ChooseColumns(const ColumnChoice& choice)
{
    const auto list = [](std::span<const std::int16_t> columns) { return ColumnList(columns.begin(), columns.end()); };
    if (const int own = GetUserListOf(choice); own >= 0)
        return GetGridColumnSettings().lists[static_cast<size_t>(own)];
    switch (choice.kind) {
    case FuturesKind: return list(deferredColumns);
    case ExchangeKind: return list(exchangeColumns);
    case WorldIndexKind: return list(worldIndexColumns);
    case ForeignSharesKind:
    case OtherSharesKind: return list(foreignColumns);
    case FundsKind: return list(FundList(choice));
    case MoneyFundsKind: return list(MoneyFundList(choice));
    case EconomyKind: return list(economyColumns);
    case PairsKind: return list(pairColumns);
    case ImportedIndexKind: return list(choice.set == 0 ? importedIndexColumns : UserSet(choice));
    case ModelKind: return list(choice.set == 0 ? modelColumns : UserSet(choice));
    case StrategyKind: return list(strategyColumns);
    default: return list(UserSet(choice));
    }
}

static const SettingsFile columnFile(ReloadGridColumnSettings, SaveGridColumnSettings);
