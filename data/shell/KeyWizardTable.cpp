#include "data/shell/KeyWizard.h"

#include "data/bridge/FormulaStart.h"
#include "data/formula/alarms/WarnEngine.h"
#include "data/frame/FrameEvents.h"
#include "data/frame/ModelessDialogs.h"
#include "data/manage/CategoryNames.h"
#include "data/grids/GridColumns.h"
#include "data/grids/GridMenus.h"
#include "data/ids/ChartCommands.h"
#include "data/ids/FrameCommands.h"
#include "data/ids/Functions.h"
#include "data/pages/PageServices.h"
#include "data/pages/ViewList.h"
#include "data/pages/unit/UnitMessages.h"
#include "data/quote/CustomCommands.h"
#include "data/layouts/LayoutList.h"
#include "data/shell/Openers.h"
#include "data/shell/SideBars.h"
#include "data/store/blocks/BlockCategories.h"
#include "data/store/settings/UserSettings.h"
#include "platform/base/Text.h"

namespace
{

struct Entry
{
    const char* key;
    const char* text;
    int kind;
    int number;
};

// As the menus show them behind the tab.
constexpr Entry entries[] = {
    { "1", "上证Ａ股", GridFunction, FunctionFirstCategory + CategoryShAShares },
    { "2", "上证Ｂ股", GridFunction, FunctionFirstCategory + CategoryShBShares },
    { "3", "深证Ａ股", GridFunction, FunctionFirstCategory + CategorySzAShares },
    { "4", "深证Ｂ股", GridFunction, FunctionFirstCategory + CategorySzBShares },
    { "5", "上证债券", GridFunction, FunctionFirstCategory + CategoryShBonds },
    { "6", "深证债券", GridFunction, FunctionFirstCategory + CategorySzBonds },
    { "7", "深沪Ａ股", GridFunction, FunctionFirstCategory + CategoryAShares },
    { "8", "深沪Ｂ股", GridFunction, FunctionFirstCategory + CategoryBShares },
    { "9", "深沪债券", GridFunction, FunctionFirstCategory + CategoryBonds },
    { "10", "交易所基金", GridFunction, FunctionFirstCategory + CategoryFunds },
    { "11", "所有股票", GridFunction, FunctionFirstCategory + CategoryAll },
    { "12", "所有指数", GridFunction, FunctionFirstCategory + CategoryIndexes },
    { "13", "中小企业", GridFunction, FunctionFirstCategory + CategorySmallBoard },
    { "14", "深沪权证", GridFunction, FunctionFirstCategory + CategoryWarrants },
    { "15", "创业板", GridFunction, FunctionFirstCategory + CategoryGrowthBoard },
    { "16", "自选股", GridFunction, FunctionFirstCategory + CategoryFavorites },
    { "17", "条件股", GridFunction, FunctionFirstCategory + CategoryCondition },
    { "18", "三板证券", GridFunction, FunctionFirstCategory + CategoryThirdBoard },
    { "19", "板块指数", GridFunction, FunctionFirstCategory + CategoryBlockIndexes },
    { "61", "上证Ａ股涨幅排名", GridFunction, FunctionFirstRiseRanking + CategoryShAShares },
    { "62", "上证Ｂ股涨幅排名", GridFunction, FunctionFirstRiseRanking + CategoryShBShares },
    { "63", "深证Ａ股涨幅排名", GridFunction, FunctionFirstRiseRanking + CategorySzAShares },
    { "64", "深证Ｂ股涨幅排名", GridFunction, FunctionFirstRiseRanking + CategorySzBShares },
    { "65", "上证债券涨幅排名", GridFunction, FunctionFirstRiseRanking + CategoryShBonds },
    { "66", "深证债券涨幅排名", GridFunction, FunctionFirstRiseRanking + CategorySzBonds },
    { "67", "深沪Ａ股涨幅排名", GridFunction, FunctionFirstRiseRanking + CategoryAShares },
    { "68", "深沪Ｂ股涨幅排名", GridFunction, FunctionFirstRiseRanking + CategoryBShares },
    { "69", "中小企业涨幅排名", GridFunction, FunctionSmallBoardRanking },
    { "611", "深沪权证涨幅排名", GridFunction, FunctionWarrantRanking },
    { "612", "创业板涨幅排名", GridFunction, FunctionGrowthBoardRanking },
    { "615", "板块指数涨幅排名", GridFunction, FunctionBlockIndexRanking },
    { "80", "综合排名", CommandKind, CommandRankings },
    { "81", "上证Ａ股综合排名", GridFunction, FunctionFirstRankings + CategoryShAShares },
    { "82", "上证Ｂ股综合排名", GridFunction, FunctionFirstRankings + CategoryShBShares },
    { "83", "深证Ａ股综合排名", GridFunction, FunctionFirstRankings + CategorySzAShares },
    { "84", "深证Ｂ股综合排名", GridFunction, FunctionFirstRankings + CategorySzBShares },
    { "85", "上证债券综合排名", GridFunction, FunctionFirstRankings + CategoryShBonds },
    { "86", "深证债券综合排名", GridFunction, FunctionFirstRankings + CategorySzBonds },
    { "87", "深沪Ａ股综合排名", GridFunction, FunctionFirstRankings + CategoryAShares },
    { "88", "深沪Ｂ股综合排名", GridFunction, FunctionFirstRankings + CategoryBShares },
    { "89", "中小企业综合排名", GridFunction, FunctionLastRankings },
    { "01", "分时成交明细", PageFunction, FunctionTrades },
    { "02", "分价表", PageFunction, FunctionPrices },
    { "03", "上证领先", PageFunction, FunctionShanghaiIndex },
    { "04", "深证领先", PageFunction, FunctionShenzhenIndex },
    { "05", "分时与分析切换", PageSwitch, FunctionSwitchChart },
    { "06", "自选股", GridFunction, FunctionFirstCategory + CategoryFavorites },
    { "08", "切换周期", PageSwitch, FunctionNextPeriod },
    { "09", "深度资料", CommandKind, CommandDeepQuery },
    { "10", "基本资料", TextFunction, FunctionBasicData },
    { "16", "信息地雷", PageSwitch, FunctionInfoMines },
    { "17", "投资日记", PageSwitch, FunctionDiary },
    { "30", "关联品种", PageSwitch, FunctionRelated },
    { "34", "数据导出", CommandKind, CommandExport },
    { "36", "重仓持股基金", CommandKind, CommandFundHolders },
    { "37", "上市公司网站", CommandKind, CommandCompanyPage },
    { "91", "1分钟图", PageFunction, FunctionFirstPeriod },
    { "92", "5分钟图", PageFunction, FunctionFirstPeriod + 1 },
    { "93", "15分钟图", PageFunction, FunctionFirstPeriod + 2 },
    { "94", "30分钟图", PageFunction, FunctionFirstPeriod + 3 },
    { "95", "60分钟图", PageFunction, FunctionFirstPeriod + 4 },
    { "910", "多分钟图", PageFunction, FunctionFirstPeriod + 5 },
    { "96", "日线图", PageFunction, FunctionFirstPeriod + 6 },
    { "97", "周线图", PageFunction, FunctionFirstPeriod + 7 },
    { "98", "月线图", PageFunction, FunctionFirstPeriod + 8 },
    { "99", "多日线图", PageFunction, FunctionFirstPeriod + 9 },
    { "911", "季线图", PageFunction, FunctionFirstPeriod + 10 },
    { "912", "年线图", PageFunction, FunctionLastPeriod },
    { "21", "闪电买入", CommandKind, CommandLightningBuyAtAsk },
    { "22", "撤单查询", CommandKind, CommandShowOrders },
    { "23", "闪电卖出", CommandKind, CommandLightningSellAtBid },
    { "24", "一键全撤", CommandKind, CommandCancelAll },
    { "26", "格线交易", CommandKind, CommandFirstGridTrade },
    { "262", "格线交易(2单)", CommandKind, CommandFirstGridTrade + 1 },
    { "263", "格线交易(3单)", CommandKind, CommandFirstGridTrade + 2 },
    { "264", "格线交易(4单)", CommandKind, CommandFirstGridTrade + 3 },
    { "265", "格线交易(5单)", CommandKind, CommandFirstGridTrade + 4 },
    { "266", "格线交易(6单)", CommandKind, CommandFirstGridTrade + 5 },
    { "267", "格线交易(7单)", CommandKind, CommandFirstGridTrade + 6 },
    { "268", "格线交易(8单)", CommandKind, CommandFirstGridTrade + 7 },
    { "269", "格线交易(9单)", CommandKind, CommandFirstGridTrade + 8 },
    { "221", "普通买入", CommandKind, CommandBuy },
    { "223", "普通卖出", CommandKind, CommandSell },
    { "211", "闪电融资买入", CommandKind, CommandCreditBuyAtAsk },
    { "233", "闪电融券卖出", CommandKind, CommandCreditSellAtAsk },
    { "K", "K线(空心阳线)", CommandKind, CommandHollowCandles },
    { "KR", "K线(实心阳线)", CommandKind, CommandSolidCandles },
    { "BAR", "美国线", CommandKind, CommandAmericanBars },
    { "CLOSE", "收盘线", CommandKind, CommandCloseLine },
    { "SCLOSE", "收盘站线", CommandKind, CommandCloseSticks },
    { "MTOW", "宝塔线", CommandKind, CommandTowerBars },
    { ".400", "热门板块分析", ReportFunction, FunctionHotBlockReport },
    { ".401", "历史行情(指标排序)", ReportFunction, FunctionHistoryReport },
    { ".402", "强弱分析报表", ReportFunction, FunctionStrengthReport },
    { ".403", "区间涨跌幅度", ReportFunction, FunctionRangeChangeReport },
    { ".404", "区间换手排名", ReportFunction, FunctionRangeTurnoverReport },
    { ".405", "区间量变幅度", ReportFunction, FunctionRangeVolumeReport },
    { ".406", "区间振荡幅度", ReportFunction, FunctionRangeSwingReport },
    { ".501", "分时走势图", PageFunction, FunctionIntraday },
    { ".502", "分时成交明细", PageFunction, FunctionTrades },
    { ".503", "分价表", PageFunction, FunctionPrices },
    { ".504", "逐笔成交明细", PageFunction, FunctionTicks },
    { ".505", "详细买卖盘", PageFunction, FunctionBidAsk },
    { ".506", "量比", PageFunction, FunctionVolumeRatio },
    { ".507", "买卖力道", PageFunction, FunctionBuySellForce },
    { ".508", "闪电走势图", PageFunction, FunctionLightning },
};

std::vector<KeyWizardEntry> g_table;

void Add(std::string text, std::string key, int kind, int number)
{
    if (!key.empty() && CanRunFunction(kind, number))
        g_table.push_back({ std::move(text), std::move(key), kind, number });
}

} // namespace

// The functions that lead somewhere in this installation.
void FillIndicatorShortcuts()
{
    g_table.clear();
    for (const Entry& entry : entries)
        Add(entry.text, entry.key, entry.kind, entry.number);
    for (size_t i = 0; i < g_settings.commonIndicators.size(); ++i) {
        const int number = FunctionFirstCommonIndicator + static_cast<int>(i);
        Add(GetIndicatorShortcut(g_settings.commonIndicators[i]), text::Format(".%d", number), PageFunction, number);
    }
    for (const SortFunction& sort : GetSortFunctions())
        Add("按" + GetFlatColumnTitle(sort.column) + (sort.descending ? "降序" : "升序"), text::Format(".%d", sort.number), GridFunction,
            sort.number);
    for (size_t i = 0; i < g_layouts.size(); ++i)
        Add(g_layouts[i].displayName, g_layouts[i].Shortcut(),
            g_layouts[i].kind == ScreenLayoutRecord::System ? SystemLayout : CustomLayout, static_cast<int>(i));
    for (int i = 0; i < g_customCommands.GetCount(); ++i) {
        const CustomCommandEntry& command = *g_customCommands.GetItem(i);
        if (IsWebCommand(command))
            Add(command.title, command.code, CustomCommand, FunctionFirstCustom + i);
    }
}

const std::vector<KeyWizardEntry>& KeyWizardTable()
{
    if (g_table.empty())
        FillIndicatorShortcuts();
    return g_table;
}

static const FrameMessageHandler followsFormulas(WM_UNIT_FORMULASCHANGED, [](CWnd&, WPARAM, LPARAM) {
    FillIndicatorShortcuts();
    RebuildIndicatorTrees();
    g_warnEngine.Restart();
    g_viewList.SendToAll(WM_UNIT_FORMULASCHANGED);
    g_modelessDialogs.SendToAll(WM_UNIT_FORMULASCHANGED);
    return 0;
});
