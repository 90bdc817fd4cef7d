#include "data/shell/KeyWizard.h"

#include "data/bridge/FormulaStart.h"
#include "data/grids/CategoryNames.h"
#include "data/grids/GridColumns.h"
#include "data/grids/GridMenus.h"
#include "data/pages/PageServices.h"
#include "data/quote/CustomCommands.h"
#include "data/shell/Layouts.h"
#include "data/shell/Openers.h"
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
    { "1", "上证Ａ股", GridFunction, 1 }, { "2", "上证Ｂ股", GridFunction, 2 }, { "3", "深证Ａ股", GridFunction, 3 }, { "4", "深证Ｂ股", GridFunction, 4 },
    { "5", "上证债券", GridFunction, 5 }, { "6", "深证债券", GridFunction, 6 }, { "7", "深沪Ａ股", GridFunction, 7 }, { "8", "深沪Ｂ股", GridFunction, 8 },
    { "9", "深沪债券", GridFunction, 9 }, { "10", "交易所基金", GridFunction, 10 }, { "11", "所有股票", GridFunction, 11 }, { "12", "所有指数", GridFunction, 12 },
    { "13", "中小企业", GridFunction, 13 }, { "14", "深沪权证", GridFunction, 14 }, { "15", "创业板", GridFunction, 15 }, { "16", "自选股", GridFunction, 16 },
    { "17", "条件股", GridFunction, 17 }, { "18", "三板证券", GridFunction, 18 }, { "19", "板块指数", GridFunction, 19 },
    { "61", "上证Ａ股涨幅排名", GridFunction, 61 }, { "62", "上证Ｂ股涨幅排名", GridFunction, 62 }, { "63", "深证Ａ股涨幅排名", GridFunction, 63 },
    { "64", "深证Ｂ股涨幅排名", GridFunction, 64 }, { "65", "上证债券涨幅排名", GridFunction, 65 }, { "66", "深证债券涨幅排名", GridFunction, 66 },
    { "67", "深沪Ａ股涨幅排名", GridFunction, 67 }, { "68", "深沪Ｂ股涨幅排名", GridFunction, 68 }, { "69", "中小企业涨幅排名", GridFunction, 69 },
    { "611", "深沪权证涨幅排名", GridFunction, 611 }, { "612", "创业板涨幅排名", GridFunction, 612 }, { "615", "板块指数涨幅排名", GridFunction, 615 },
    { "80", "综合排名", CommandKind, 581 },
    { "01", "分时成交明细", PageFunction, 502 }, { "02", "分价表", PageFunction, 503 }, { "03", "上证领先", PageFunction, 102 }, { "04", "深证领先", PageFunction, 108 },
    { "05", "分时与分析切换", PageSwitch, 5 }, { "06", "自选股", GridFunction, 16 }, { "08", "切换周期", PageSwitch, 8 }, { "10", "基本资料", TextFunction, 801 },
    { "30", "关联品种", PageSwitch, 30 }, { "34", "数据导出", CommandKind, 33233 }, { "36", "重仓持股基金", CommandKind, 34067 }, { "37", "上市公司网站", CommandKind, 34103 },
    { "91", "1分钟图", PageFunction, 801 }, { "92", "5分钟图", PageFunction, 802 }, { "93", "15分钟图", PageFunction, 803 }, { "94", "30分钟图", PageFunction, 804 },
    { "95", "60分钟图", PageFunction, 805 }, { "910", "多分钟图", PageFunction, 806 }, { "96", "日线图", PageFunction, 807 }, { "97", "周线图", PageFunction, 808 },
    { "98", "月线图", PageFunction, 809 }, { "99", "多日线图", PageFunction, 810 }, { "911", "季线图", PageFunction, 811 }, { "912", "年线图", PageFunction, 812 },
    { "21", "闪电买入", CommandKind, 5091 }, { "22", "撤单查询", CommandKind, 5322 }, { "23", "闪电卖出", CommandKind, 5102 }, { "24", "一键全撤", CommandKind, 5324 },
    { "221", "普通买入", CommandKind, 5280 }, { "223", "普通卖出", CommandKind, 5301 }, { "211", "闪电融资买入", CommandKind, 5191 }, { "233", "闪电融券卖出", CommandKind, 5212 },
    { "K", "K线(空心阳线)", CommandKind, 33762 }, { "KR", "K线(实心阳线)", CommandKind, 33763 }, { "BAR", "美国线", CommandKind, 33764 },
    { "CLOSE", "收盘线", CommandKind, 33765 }, { "SCLOSE", "收盘站线", CommandKind, 33766 }, { "MTOW", "宝塔线", CommandKind, 33767 },
    { ".400", "热门板块分析", ReportFunction, 400 }, { ".401", "历史行情(指标排序)", ReportFunction, 401 }, { ".402", "强弱分析报表", ReportFunction, 402 },
    { ".403", "区间涨跌幅度", ReportFunction, 403 }, { ".404", "区间换手排名", ReportFunction, 404 }, { ".405", "区间量变幅度", ReportFunction, 405 },
    { ".406", "区间振荡幅度", ReportFunction, 406 },
    { ".501", "分时走势图", PageFunction, 501 }, { ".502", "分时成交明细", PageFunction, 502 }, { ".503", "分价表", PageFunction, 503 },
    { ".504", "逐笔成交明细", PageFunction, 504 }, { ".508", "闪电走势图", PageFunction, 508 },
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
    constexpr int firstShortcut = 301;
    for (size_t i = 0; i < g_settings.commonIndicators.size(); ++i) {
        const int number = firstShortcut + static_cast<int>(i);
        Add(GetIndicatorShortcut(g_settings.commonIndicators[i]), text::Format(".%d", number), PageFunction, number);
    }
    for (const SortFunction& sort : GetSortFunctions())
        Add("按" + GetFlatColumnTitle(sort.column) + (sort.descending ? "降序" : "升序"), text::Format(".%d", sort.number), GridFunction, sort.number);
    for (size_t i = 0; i < g_layouts.size(); ++i)
        Add(g_layouts[i].displayName, g_layouts[i].Shortcut(), g_layouts[i].kind == ScreenLayoutRecord::System ? SystemLayout : CustomLayout, static_cast<int>(i));
    for (int i = 0; i < g_customCommands.GetCount(); ++i) {
        const CustomCommandEntry& command = *g_customCommands.GetItem(i);
        if (IsWebCommand(command))
            Add(command.title, command.code, CustomCommand, FirstCustomFunction + i);
    }
}

const std::vector<KeyWizardEntry>& KeyWizardTable()
{
    if (g_table.empty())
        FillIndicatorShortcuts();
    return g_table;
}
