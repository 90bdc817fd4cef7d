#pragma once

// All columns that quote grids can show, the lists in which they are shown, and what the user changed about them.

#include "data/grids/GridRow.h"
#include "data/ids/GridColumnIds.h"

#include <array>
#include <span>
#include <string>
#include <string_view>
#include <vector>

constexpr int GridColumnCount = 281;

enum class NumberFormat : std::uint8_t {
    Price, // the instrument's decimals
    Whole,
    Two,
    Three,
    Four,
    TrimmedThree,
    TwoWithReport,
    ThreeWithReport, // the quarter of the report follows
    Earnings,        // two decimals; futures: whole
    Count,
    SignedCount,
    Money,
    Amount,
    Big,
    HundredMillions,
};

enum class CellColor : std::uint8_t {
    Plain,
    AsFigure, // plain, too, but dim with the prices
    AsName,
    AsVolume,
    AsValue,
    AsInfo,
    AsRise,
    AsFall,
    AgainstClose,
    AgainstPair,
    BySign,
    ByRatio,
    ByTrade,
    ByDate,
};

using CellNumber = double (*)(const GridRow& row, int column);
using CellText = std::string (*)(const GridRow& row, COLORREF& color);

struct GridColumn
{
    constexpr GridColumn(std::string_view itsTitle, float itsWidth) : title(itsTitle), width(itsWidth) {}
    constexpr GridColumn(std::string_view itsTitle, float itsWidth, CellNumber itsNumber, NumberFormat itsFormat, CellColor itsColor)
        : title(itsTitle), width(itsWidth), number(itsNumber), format(itsFormat), color(itsColor)
    {}
    constexpr GridColumn(std::string_view itsTitle, float itsWidth, CellText itsText, CellColor itsColor)
        : title(itsTitle), width(itsWidth), text(itsText), color(itsColor)
    {}

    std::string_view title; // "3日___换手%": a group's caption and the column's own; "#F#": the minutes of the rise come here
    float width;            // in digits
    CellNumber number = nullptr;
    CellText text = nullptr;
    NumberFormat format = NumberFormat::Two;
    CellColor color = CellColor::Plain;
};
extern const std::array<GridColumn, GridColumnCount> GridColumns;

constexpr std::string_view GroupMark = "___";
// Some columns exist for several spans of time. With groups, the title of today's column says so, too.
std::string GetGridColumnTitle(int column, bool withGroups = false);
std::string GetFlatColumnTitle(int column); // "3日 换手%", for menus and files

// ---- Lists

using ColumnList = std::vector<std::int16_t>;
constexpr size_t ColumnListMaximum = 120;

enum UserColumnList { GeneralColumns, HongKongColumns, WarrantColumns, FuturesColumns, UserColumnLists };

// What the user changed, in colwidth.dat; shared by all grids.
struct GridColumnSettings
{
    std::array<float, GridColumnCount> widths;
    std::array<ColumnList, UserColumnLists> lists;
};
GridColumnSettings& GetGridColumnSettings(); // read from the file at the first call
void ReloadGridColumnSettings();
bool SaveGridColumnSettings();
void KeepGridColumnSettings(); // saves them, and all grids take them over

std::span<const std::int16_t> GetDefaultColumns(int userList);
bool IsDefaultColumnOrder();
bool IsDefaultColumnWidth();
void RestoreColumnOrder();
void RestoreColumnWidths();

// The kinds of lists of instruments, each with its columns.
enum GridKind {
    MixedKind = 0,
    SharesKind = 1,
    HongKongKind = 2,
    FuturesKind = 3,
    ExchangeKind = 4,
    WorldIndexKind = 5,
    ForeignSharesKind = 6,
    FundsKind = 8,
    MoneyFundsKind = 9,
    EconomyKind = 10,
    OtherSharesKind = 11,
    FlowDayKind = 17,
    FlowManyDaysKind = 18,
    PairsKind = 19,
    OrderBookKind = 20,
    ImportedIndexKind = 21,
    ModelKind = 22,
    PoolKind = 23,
    StrategyKind = 24,
};

// The sets of columns that the user chooses between, by the numbers that the files of layouts hold.
enum ColumnSetNumber { QuoteSet, FlowSet, OrderSizeSet, FlowDaySet, OrderBookSet, FlowManyDaysSet };

struct ColumnChoice
{
    int kind = SharesKind;
    int set = QuoteSet;
    int market = -1; // where it matters
    bool isWarrants = false;
    bool hasFullFlow = false; // the host has order flow over many days
};
ColumnList ChooseColumns(const ColumnChoice& choice);
int GetUserListOf(const ColumnChoice& choice); // whose order the user can change; -1: fixed
