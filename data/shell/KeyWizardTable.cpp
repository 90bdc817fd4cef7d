#include "data/shell/KeyWizard.h"

#include "data/bridge/FormulaStart.h"
#include "data/pages/PageServices.h"
#include "data/quote/CustomCommands.h"
#include "data/store/UserSettings.h"

#include <cstdio>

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
    { "1", "上证Ａ股", 1, 1 }, { "2", "上证Ｂ股", 1, 2 }, { "3", "深证Ａ股", 1, 3 }, { "4", "深证Ｂ股", 1, 4 }, { "5", "上证债券", 1, 5 },
    { "6", "深证债券", 1, 6 }, { "7", "深沪Ａ股", 1, 7 }, { "8", "深沪Ｂ股", 1, 8 }, { "9", "深沪债券", 1, 9 }, { "10", "交易所基金", 1, 10 },
    { "11", "所有股票", 1, 11 }, { "12", "所有指数", 1, 12 }, { "13", "中小企业", 1, 13 }, { "14", "深沪权证", 1, 14 }, { "15", "创业板", 1, 15 },
    { "16", "自选股", 1, 16 }, { "17", "条件股", 1, 17 }, { "18", "三板证券", 1, 18 }, { "19", "板块指数", 1, 19 },
    { "61", "上证Ａ股涨幅排名", 1, 61 }, { "62", "上证Ｂ股涨幅排名", 1, 62 }, { "63", "深证Ａ股涨幅排名", 1, 63 }, { "64", "深证Ｂ股涨幅排名", 1, 64 },
    { "65", "上证债券涨幅排名", 1, 65 }, { "66", "深证债券涨幅排名", 1, 66 }, { "67", "深沪Ａ股涨幅排名", 1, 67 }, { "68", "深沪Ｂ股涨幅排名", 1, 68 },
    { "69", "深沪债券涨幅排名", 1, 69 }, { "611", "所有股票涨幅排名", 1, 611 }, { "612", "所有指数涨幅排名", 1, 612 }, { "615", "创业板涨幅排名", 1, 615 },
    { "81", "上证Ａ股综合排名", 1, 81 }, { "82", "上证Ｂ股综合排名", 1, 82 }, { "83", "深证Ａ股综合排名", 1, 83 }, { "84", "深证Ｂ股综合排名", 1, 84 },
    { "85", "上证债券综合排名", 1, 85 }, { "86", "深证债券综合排名", 1, 86 }, { "87", "深沪Ａ股综合排名", 1, 87 }, { "88", "深沪Ｂ股综合排名", 1, 88 },
    { "89", "中小企业综合排名", 1, 89 },
    { "03", "上证领先", 2, 102 }, { "04", "深证领先", 2, 108 }, { "05", "分时与分析切换", 0, 5 }, { "06", "自选股", 1, 16 }, { "08", "切换周期", 0, 8 },
    { "10", "基本资料", 3, 801 },
    { "91", "1分钟图", 2, 801 }, { "92", "5分钟图", 2, 802 }, { "93", "15分钟图", 2, 803 }, { "94", "30分钟图", 2, 804 }, { "95", "60分钟图", 2, 805 },
    { "910", "多分钟图", 2, 806 }, { "96", "日线图", 2, 807 }, { "97", "周线图", 2, 808 }, { "98", "月线图", 2, 809 }, { "99", "多日线图", 2, 810 },
    { "911", "季线图", 2, 811 }, { "912", "年线图", 2, 812 },
    { ".501", "分时走势图", 2, 501 }, { ".502", "分时成交明细", 2, 502 }, { ".503", "分价表", 2, 503 }, { ".505", "多股同列", 2, 505 }, { ".508", "闪电走势图", 2, 508 },
};

} // namespace

std::vector<KeyWizardEntry>& KeyWizardTable()
{
    static std::vector<KeyWizardEntry> table;
    if (table.empty()) {
        for (const Entry& entry : entries)
            table.push_back({ entry.text, entry.key, entry.kind, entry.number });
        char key[8];
        for (size_t i = 0; i < g_settings.commonIndicators.size(); ++i) {
            std::snprintf(key, sizeof key, ".%d", static_cast<int>(301 + i));
            table.push_back({ GetIndicatorShortcut(g_settings.commonIndicators[i]), key, 2, static_cast<int>(301 + i) });
        }
        for (int i = 0; i < g_customCommands.GetCount(); ++i) {
            const CustomCommandEntry& command = *g_customCommands.GetItem(i);
            if (IsWebCommand(command))
                table.push_back({ command.title, command.code, CustomCommand, FirstCustomFunction + i });
        }
    }
    return table;
}
