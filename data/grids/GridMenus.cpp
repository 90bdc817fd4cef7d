/*
 * Builds the menus of the quote grids: for a row, for the column headers, for the corner and for
 * the tabs. Each builder returns a finished CMenu by value and carries out nothing itself; a
 * choice comes back as a command number, often a first number plus an offset. The row menu is put
 * together from a table and takes in several of the other menus as submenus. What appears depends
 * on the caller's hasTarget, on the options of the host and on what the user has changed about the
 * columns.
 */
#include "data/grids/GridMenus.h"

#include "data/manage/CategoryNames.h"
#include "data/grids/GridTabs.h"
#include "data/grids/BlockMenus.h"
#include "data/grids/ranking/Rankings.h"
#include "data/controls/PriceText.h"
#include "data/ids/ChartCommands.h"
#include "data/ids/FrameCommands.h"
#include "data/ids/Functions.h"
#include "data/ids/GridCommands.h"
#include "data/pages/CodeMarks.h"
#include "data/pages/InstrumentMenu.h"
#include "data/pages/TradeMenu.h"
#include "data/store/blocks/BlockCategories.h"
#include "data/store/table/DsMarkets.h"
#include "data/store/settings/GlobalState.h"
#include "data/store/table/Instruments.h"
#include "data/store/LinkState.h"
#include "data/store/blocks/Marks.h"
#include "data/store/ShellServices.h"
#include "platform/base/Text.h"
#include "data/grids/GridTabSets.h"

#include <algorithm>
#include <utility>

namespace
{

// One row for each function number, from 202 to 226 without a gap, with the column to sort by and
// whether the largest comes first. Only the falls (204) and the earnings ratio (211) start with
// the smallest. GetSortFunctions hands out this same table, so the menu and its other users stay
// in step.
constexpr SortFunction sortFunctions[] = {
    { 202, AmplitudeColumn, true }, { 203, ChangeColumn, true }, { 204, ChangeColumn, false },
    { 205, VolumeColumn, true }, { 206, AmountColumn, true }, { 207, VolumeRatioColumn, true },
    { 208, OrderRatioColumn, true }, { 209, LastColumn, true }, { 210, CurrentVolumeColumn, true },
    { 211, EarningsRatioColumn, false }, { 212, TurnoverColumn, true }, { 213, NetAssetsColumn, true },
    { 214, TotalAssetsColumn, true }, { 215, EarningsPerShareColumn, true }, { 216, ReturnOnEquityColumn, true },
    { 217, FloatValueColumn, true }, { 218, FloatSharesColumn, true }, { 219, DomesticValueColumn, true },
    { 220, TotalSharesColumn, true }, { 221, ReservePerShareColumn, true }, { 222, ActivityColumn, true },
    { 223, VolumePerTradeColumn, true }, { 224, TurnoverPerTradeColumn, true }, { 225, AssetsPerShareColumn, true },
    { 226, PriceToBookColumn, true },
};

constexpr int itemsPerColumn = 25;

// The command is CommandFirstSort plus the distance of the function number from FunctionFirstSort,
// so neighbours such as 202 and 203 get neighbouring commands. Distance 0 is the entry for no
// sorting, so no row of the table may have the number FunctionFirstSort.
CMenu BuildSortMenu()
{
    CMenu menu;
    menu.AppendMenu(MF_STRING, CommandFirstSort, "不排序");
    menu.AppendMenu(MF_SEPARATOR);
    for (const SortFunction& sort : sortFunctions) {
        // ChangeColumn is in the table twice, once for each direction, and its title alone would
        // give two equal entries.
        const std::string name = sort.column != ChangeColumn ? GetFlatColumnTitle(sort.column) : sort.descending ? "涨幅" : "跌幅";
        menu.AppendMenu(MF_STRING, CommandFirstSort + sort.number - FunctionFirstSort, name);
    }
    return menu;
}

enum class Part { None, Categories, Blocks, Sorts, Rankings, Statistics, Marks };

// A line of the row menu. With a part, the entry opens a submenu, and its command, if there is
// one, only serves to ask whether the entry applies, as for the rankings. With command 0 nothing
// is asked. The text after a tab merely shows a shortcut and doesn't bind the key.
struct RowEntry
{
    const char* text; // null: a separator
    int command = 0;
    Part part = Part::None;
};
constexpr RowEntry rowEntries[] = {
    { "打开\tEnter", CommandOpen },
    { "多股同列\tCtrl+M", CommandMultiInstruments },
    { "基本资料\tF10", CommandBasicData },
    { nullptr },
    { "品种分类", 0, Part::Categories }, { "板块股票", 0, Part::Blocks }, { nullptr },
    { "栏目排名", 0, Part::Sorts },
    { "综合排名", CommandFirstRanking, Part::Rankings },
    { "行情/财务栏目切换\tTab", CommandNextColumns },
    { "栏目统计", 0, Part::Statistics },
    { "批量操作", CommandBatchOperate },
    { "数据导出", CommandExport },
    { nullptr },
    { "所属板块\tCtrl+R", CommandOwnerBlocks },
    { "重仓持股基金", CommandFundHolders },
    { "上市公司网站", CommandCompanyPage },
    { "标记当前证券", 0, Part::Marks },
    { nullptr },
    { "加入到自选股\tAlt+Z", CommandAddToFavorites },
    { "加入到板块股\tCtrl+Z", CommandAddToBlock },
    { "从当前板块中删除\tDel", CommandRemoveFromShownBlock },
    { "从板块中删除\tAlt+D", CommandRemoveFromBlocks },
};

// The stock matters only to the marks, which the default case builds. Part::None would end there
// as well, so BuildRowMenu handles plain commands before it calls this.
CMenu BuildPart(Part part, int stock)
{
    switch (part) {
    case Part::Categories: return BuildCategoryMenu();
    case Part::Blocks: {
        CMenu blocks = BuildBlockMenu(AllBlocks);
        CMenu own = BuildBlockMenu(OwnBlocks);
        // Without blocks of the user's own, the submenu is left out rather than shown empty.
        if (own.GetMenuItemCount())
            blocks.AppendMenu(MF_POPUP, std::move(own), "用户板块");
        return blocks;
    }
    case Part::Sorts: return BuildSortMenu();
    case Part::Rankings: return BuildRankingMarketMenu();
    case Part::Statistics: return BuildCornerMenu();
    default: return BuildMarkMenu(g_stockTable->GetCodeRecord(stock));
    }
}

// Only for a user who has signed in to trade.
void AppendTradeCommands(CMenu& menu, int stock)
{
    const CodeRecord* code = g_stockTable->GetCodeRecord(stock);
    // isTradeLoggedIn is tested before it is called, since the shell may not have set it. The
    // separator comes after these checks, so a menu without orders doesn't end in a line.
    if (!CanOrder(code) || !g_shell.isTradeLoggedIn || !g_shell.isTradeLoggedIn())
        return;
    menu.AppendMenu(MF_SEPARATOR);
    AppendQuickOrders(menu, code);
}

// The command is CommandFirstColumn plus the column's number, so the 281 numbers from there on
// must stay free of other commands. An empty list adds no submenu.
void AppendColumns(CMenu& menu, std::string_view name, std::span<const std::int16_t> columns)
{
    CMenu choices;
    for (const int column : columns)
        choices.AppendMenu(MF_STRING, CommandFirstColumn + column, GetFlatColumnTitle(column));
    choices.SetItemsPerColumn(itemsPerColumn);
    if (choices.GetMenuItemCount())
        menu.AppendMenu(MF_POPUP, std::move(choices), name);
}

// The columns to choose from: without code and name, which always show, and without those that all lists begin with.
ColumnList WithoutFixed(std::span<const std::int16_t> columns, int alsoBefore = 2)
{
    // The limit keeps the start within the list: leaving out 5 of 3 columns gives an empty list,
    // not a start beyond its end. The result is a copy, so the list passed in may be a temporary.
    return ColumnList(columns.begin() + std::min<std::ptrdiff_t>(alsoBefore, std::ssize(columns)), columns.end());
}

void AppendShareColumns(CMenu& menu, bool hasFullFlow)
{
    ColumnList basic, finance;
    for (const std::int16_t column : WithoutFixed(GetDefaultColumns(GeneralColumns))) {
        // Numbers below FinanceColumn are basic, those above it are finance figures, and
        // FinanceColumn itself is offered in neither. Within both parts the order of the default
        // list is kept.
        if (column != FinanceColumn)
            (column < FinanceColumn ? basic : finance).push_back(column);
    }
    AppendColumns(menu, "基本栏目", basic);
    AppendColumns(menu, "财务栏目", finance);
    if (!g_HostOptions.secondCodeSet)
        return;
    constexpr int common = 5;                      // of all lists about money
    constexpr size_t fewFlows = 14, fewSizes = 10; // from a host that has no figures over many days
    const auto offer = [&](std::string_view name, int set, size_t few) {
        // Asks for the full list even if the host has less, then cuts it to its first few columns.
        // resize would fill a shorter list with zeros, which is the column of the code, so the
        // full lists need at least 19 and 15 columns, the common 5 included.
        ColumnList columns = WithoutFixed(ChooseColumns({ .set = set, .hasFullFlow = true }), common);
        columns.resize(hasFullFlow ? columns.size() : few);
        AppendColumns(menu, name, columns);
    };
    offer("资金驱动力栏目", FlowSet, fewFlows);
    if (!GetGridOptions().hidesOrderSizes)
        offer("资金搏弈栏目", OrderSizeSet, fewSizes);
}

} // namespace

std::span<const SortFunction> GetSortFunctions() { return sortFunctions; }

CMenu BuildCategoryMenu()
{
    constexpr int separator = -1;
    // The order of the menu, where -1 draws a line; no category may have that number.
    constexpr int categories[] = {
        CategoryAShares, CategoryShAShares, CategorySzAShares, CategorySmallBoard, CategoryGrowthBoard, separator,
        CategoryBShares, CategoryShBShares, CategorySzBShares, separator,
        CategoryBonds, CategoryShBonds, CategorySzBonds, CategoryFunds, CategoryWarrants, CategoryThirdBoard, separator,
        CategoryAll, CategoryIndexes, CategoryBlockIndexes, CategoryHShares, CategoryOwnInstruments, CategoryTradeCache, separator,
        CategoryFavorites, CategoryCondition,
    };
    CMenu menu;
    for (const int category : categories) {
        const int command = GetCommandOfCategory({ category, -1 });
        if (category == separator)
            menu.AppendMenu(MF_SEPARATOR);
        else if (!IsLocalCommandHidden(command))
            menu.AppendMenu(MF_STRING, command, GetCategoryName(category, -1));
    }
    if (g_state.hasExtendedMarkets) {
        CMenu markets;
        AppendMarketMenuItems(markets, MarketMenu::Lists);
        markets.SetItemsPerColumn(itemsPerColumn);
        // The markets get a submenu only if at least one was added.
        if (markets.GetMenuItemCount())
            menu.AppendMenu(MF_POPUP, std::move(markets), g_dsOptions.name);
    }
    return menu;
}

static CMenu BuildModelMenu()
{
    CMenu menu;
    for (const int category :
        { CategorySignal0, CategoryFlowScreen, CategorySignal1, CategoryFlowTop, CategorySignal3, CategorySignal4, CategorySignal5 })
        menu.AppendMenu(MF_STRING, GetCommandOfCategory({ category, -1 }), GetCategoryName(category, -1));
    return menu;
}

static CMenu BuildOverviewMenu()
{
    CMenu menu;
    // Only the first entry names std::pair; the braces of the second take their type from it.
    for (const auto& [command, name] : { std::pair(CommandAllShares, "所有股票"), { CommandAllIndexes, "所有指数" } })
        menu.AppendMenu(MF_STRING, command, name);
    return menu;
}

// The named menus come first. Other numbers up to 0, and RegionMenu, go to the block menu;
// anything else gives an empty menu.
CMenu BuildTabMenu(int menu)
{
    switch (menu) {
    case OverviewMenu: return BuildOverviewMenu();
    case CategoryMenu: return BuildCategoryMenu();
    case ModelMenu: return BuildModelMenu();
    case ClassificationMenu: {
        CMenu choices;
        // The commands count up with the names, so the order of the names decides what each
        // command means.
        int command = CommandFirstClassification;
        for (const char* name : { "常规", "Quelmar", "证监会", "申万" })
            choices.AppendMenu(MF_STRING, command++, name);
        return choices;
    }
    default: return menu <= 0 || menu == RegionMenu ? BuildBlockMenu(menu) : CMenu();
    }
}

CMenu BuildCornerMenu(int category, const std::function<bool(int)>& hasTarget)
{
    CMenu menu;
    int command = CommandFirstStatistics;
    // The five commands follow CommandFirstStatistics in this order, the sum being the first plus
    // 1. A new name belongs at the end, and only if the number after the last is free.
    for (const char* name : { "平均值", "合计", "最大值", "最小值", "方差" })
        menu.AppendMenu(MF_STRING, command++, name);
    menu.AppendMenu(MF_SEPARATOR);
    menu.AppendMenu(MF_STRING, CommandStatisticsSettings, "统计设置");
    constexpr struct { int category; int id; const char* name; } others[] = {
        { CategoryFavorites, CommandBlockFromTrade, "下载自选股" },
        { CategoryFavorites, CommandBlockToTrade, "上传自选股" },
        { CategoryOwnInstruments, CommandRefreshComposites, "刷新组合品种行情" },
    };
    bool isSeparated = false;
    for (const auto& other : others) {
        // An empty hasTarget is allowed here and leaves these entries out.
        if (other.category != category || !hasTarget || !hasTarget(other.id))
            continue;
        // Draws the line before the first entry that is really added, and only once.
        if (!std::exchange(isSeparated, true))
            menu.AppendMenu(MF_SEPARATOR);
        menu.AppendMenu(MF_STRING, other.id, other.name);
    }
    return menu;
}

// Walks through rowEntries and drops what doesn't apply. Unlike in BuildCornerMenu, hasTarget must
// be set, because it is called without a check and an empty std::function throws.
CMenu BuildRowMenu(int stock, bool withCategories, const std::function<bool(int)>& hasTarget)
{
    CMenu menu;
    // Starts as true so that the menu can't begin with a line. Without categories, both entries
    // between two separators drop out, and the second separator is skipped because nothing was
    // added since the first.
    bool isSeparated = true;
    for (const RowEntry& entry : rowEntries) {
        if (!entry.text) {
            if (!std::exchange(isSeparated, true))
                menu.AppendMenu(MF_SEPARATOR);
            continue;
        }
        const bool isList = entry.part == Part::Categories || entry.part == Part::Blocks;
        if ((entry.command && !hasTarget(entry.command)) || (isList && !withCategories))
            continue;
        isSeparated = false;
        if (entry.part == Part::None)
            menu.AppendMenu(MF_STRING, entry.command, entry.text);
        else
            menu.AppendMenu(MF_POPUP, BuildPart(entry.part, stock), entry.text);
    }
    AppendSendItem(menu);
    AppendTradeCommands(menu, stock);
    return menu;
}

// Offers the columns that fit the list shown. A list with a fixed order gets one grey line as an
// explanation instead.
CMenu BuildColumnMenu(const ColumnChoice& choice)
{
    CMenu menu;
    const int list = GetUserListOf(choice);
    if (list < 0) {
        constexpr int explanation = 4101;
        menu.AppendMenu(MF_STRING | MF_GRAYED, explanation, "该栏目类型不能调节顺序");
    } else if (list == GeneralColumns) {
        AppendShareColumns(menu, choice.hasFullFlow);
    } else {
        // The first name stays empty because the general list is handled in the branch above; the
        // others must follow the order of UserColumnList.
        constexpr const char* names[UserColumnLists] = { "", "港股栏目", "港股权证栏目", "期货栏目" };
        AppendColumns(menu, names[list], WithoutFixed(GetDefaultColumns(list)));
    }
    // Order and widths are shared by all grids, so restoring them is offered even where the list
    // shown is fixed. Both are found out before the separator, which is drawn only if something
    // follows it.
    const bool hasOwnOrder = !IsDefaultColumnOrder(), hasOwnWidths = !IsDefaultColumnWidth();
    if (list >= 0 || hasOwnOrder || hasOwnWidths)
        menu.AppendMenu(MF_SEPARATOR);
    if (list >= 0) {
        menu.AppendMenu(MF_STRING, CommandInsertColumn, "插入栏目");
        menu.AppendMenu(MF_STRING, CommandDeleteColumn, "删除栏目");
    }
    if (hasOwnOrder)
        menu.AppendMenu(MF_STRING, CommandRestoreColumnOrder, "恢复成缺省栏目顺序");
    if (hasOwnWidths)
        menu.AppendMenu(MF_STRING, CommandRestoreColumnWidths, "恢复成缺省栏目宽度");
    return menu;
}
