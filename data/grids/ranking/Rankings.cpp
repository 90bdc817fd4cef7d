#include "data/grids/ranking/Rankings.h"

#include "data/controls/ColorScheme.h"
#include "data/controls/PriceText.h"
#include "data/grids/BlockMenus.h"
#include "data/grids/GridRow.h"
#include "data/ids/FrameCommands.h"
#include "data/manage/CategoryNames.h"
#include "data/store/LinkState.h"
#include "data/store/NumberText.h"
#include "data/store/blocks/BlockCategories.h"
#include "platform/base/Text.h"

#include <cmath>

namespace
{

enum class Shown { Signed, Plain, Amount, Flow };
struct Kind
{
    const char* title;
    Shown shown;
};
constexpr Kind kinds[RankingKindCount] = {
    { "今日涨幅排名", Shown::Signed },
    { "今日跌幅排名", Shown::Signed },
    { "今日振幅排名", Shown::Plain },
    { "#F#分钟涨速排名", Shown::Signed },
    { "#F#分钟跌速排名", Shown::Signed },
    { "今日量比排名", Shown::Plain },
    { "今日委比前排名", Shown::Signed },
    { "今日委比后排名", Shown::Signed },
    { "今日总金额排名", Shown::Amount },
    { "总量换手率排名", Shown::Plain },
    { "现量换手率排名", Shown::Plain },
    { "资金净流入排名", Shown::Flow },
    { "大宗净流入排名", Shown::Flow },
    { "非大宗净流入排名", Shown::Flow },
    { "#F#分钟净流入排名", Shown::Flow },
    { "#F#分钟大宗净流入", Shown::Flow },
    { "#F#分钟非大宗净流入", Shown::Flow },
    { "#F#分钟换手排名", Shown::Plain },
    { "资金净买率", Shown::Flow },
    { "资金净卖率", Shown::Flow },
};

constexpr RankingShape shapes[RankingLayoutCount] = {
    { 2, 2, 2 }, { 3, 3, 3 }, { 14, 1, 4 }, { 12, 1, 2 }, { 13, 1, 3 }, { 15, 1, 5 }, { 16, 1, 6 }, { 23, 2, 3 },
};

constexpr int rankedCategories[] = {
    CategoryShAShares, CategoryShBShares, CategorySzAShares, CategorySzBShares, CategoryShBonds, CategorySzBonds,
    CategoryAShares, CategoryBShares, CategoryBonds, CategorySmallBoard, CategoryWarrants, CategoryGrowthBoard,
};

} // namespace

RankingOptions ParseRankingOptions(std::string_view numbers)
{
    RankingOptions options {};
    const std::vector<std::string_view> fields = text::Split(numbers, ',');
    for (size_t box = 0; box < std::min(fields.size(), options.size()); ++box) {
        const int kind = text::ToInt(fields[box]);
        options[box] = static_cast<std::uint8_t>(IsRankingKind(kind) ? kind : 0);
    }
    return options;
}

std::string FormatRankingOptions(const RankingOptions& options)
{
    std::string numbers;
    for (const int kind : options)
        numbers += (numbers.empty() ? "" : ",") + std::to_string(kind);
    return numbers;
}

std::string GetRankingTitle(int kind, int minutes)
{
    return IsRankingKind(kind) ? text::Replace(kinds[kind - 1].title, "#F#", IntToCString(minutes, 0)) : std::string();
}

RankedValue FormatRankedValue(int kind, float value)
{
    if (!IsRankingKind(kind) || !HasValue(value) || !std::isfinite(value))
        return {};
    switch (kinds[kind - 1].shown) {
    case Shown::Signed: return { FormatDecimals(value, 2), GetPriceColor(value, 0) };
    case Shown::Amount: return { FormatAmount(value), g_scheme[SchemeVolume] };
    case Shown::Flow: return { FormatBigNumber(value), GetPriceColor(value, 0) };
    default: return { FormatDecimals(value, 2), g_scheme[SchemeVolume] };
    }
}

const RankingShape& GetRankingShape(int layout) { return shapes[layout >= 0 && layout < RankingLayoutCount ? layout : Layout2By2]; }

int GetRankedCategory(int entry) { return entry >= 0 && entry < std::ssize(rankedCategories) ? rankedCategories[entry] : CategoryAShares; }

CMenu BuildRankingMarketMenu()
{
    constexpr int itemsPerColumn = 25;
    CMenu menu;
    for (const int category : rankedCategories)
        menu.AppendMenu(MF_STRING, CommandFirstCategoryRanking + category, GetCategoryName(category, -1));
    if (g_bDsConnected) {
        menu.AppendMenu(MF_SEPARATOR);
        AppendMarketMenuItems(menu, MarketMenu::Rankings);
    }
    menu.SetItemsPerColumn(itemsPerColumn);
    return menu;
}
