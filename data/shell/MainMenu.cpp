#include "data/shell/MainMenu.h"

#include "data/pages/PageServices.h"

#include <utility>

namespace
{

struct Entry
{
    int level;        // 0: a title of the menu bar
    const char* text; // null: a separator
    int command;      // 0: opens what follows one level deeper
};

constexpr Entry entries[] = {
    { 0, "系统(&S)", 0 },
    { 1, "连接行情主站", CommandConnect },
    { 1, "断开行情主站", CommandDisconnect },
    { 1, "通讯设置", 9272 },
    { 1, nullptr, 0 },
    { 1, "盘后数据下载", 372 },
    { 1, "数据导出\t34", 33233 },
    { 1, "打印", 57607 },
    { 1, "打印预览", 57609 },
    { 1, nullptr, 0 },
    { 1, "用户板块设置", 9061 },
    { 1, "系统设置", 32958 },
    { 1, "配色方案", 0 },
    { 2, "深色", CommandDarkScheme },
    { 2, "浅色", CommandLightScheme },
    { 1, nullptr, 0 },
    { 1, "退出", CommandExit },

    { 0, "报价(&Q)", 0 },
    { 1, "上证Ａ股\t1", 32845 }, { 1, "上证Ｂ股\t2", 32846 }, { 1, "深证Ａ股\t3", 32847 }, { 1, "深证Ｂ股\t4", 32848 }, { 1, "上证债券\t5", 32849 },
    { 1, "深证债券\t6", 32850 }, { 1, "深沪Ａ股\t7", 32851 }, { 1, "深沪Ｂ股\t8", 32852 }, { 1, "深沪债券\t9", 32853 }, { 1, "交易所基金\t10", 32854 },
    { 1, "所有股票\t11", 32855 }, { 1, "所有指数\t12", 32856 }, { 1, "中小企业\t13", 32857 }, { 1, "深沪权证\t14", 32858 }, { 1, "创业板\t15", 32859 },
    { 1, nullptr, 0 },
    { 1, "自选股\tF6", CommandFavorites }, { 1, "条件股\t17", 32861 }, { 1, "三板证券\t18", 32862 }, { 1, "板块指数\t19", 32863 },
    { 1, nullptr, 0 },
    { 1, "行情/财务栏目切换\tTAB", 33092 },

    { 0, "分析(&A)", 0 },
    { 1, "进入分时走势图\tF5", 33040 },
    { 1, "进入分析图", 33041 },
    { 1, "闪电走势图", 34502 },
    { 1, "多股同列\tCtrl+M", 33235 },
    { 1, "多周期同列\tCtrl+X", 33236 },
    { 1, nullptr, 0 },
    { 1, "基金分析平台", 795 },

    { 0, "资讯(&I)", 0 },
    { 1, "基本资料\tF10", 622 },
    { 1, "公告消息", 623 },
    { 1, "滚动资讯栏", 33335 },

    { 0, "决策(&T)", 0 },
    { 1, "公式管理器", 33032 },
    { 1, "条件选股", 33031 },

    { 0, "工具(&U)", 0 },
    { 1, "键盘精灵", CommandWizard },
    { 1, "画线工具", 4104 },
    { 1, "标记管理", 33758 },

    { 0, "帮助(&H)", 0 },
    { 1, "系统帮助", 57667 },
    { 1, "关于", CommandAbout },
};

constexpr CommandFunction functions[] = {
    { 33039, GridFunction, 0 },   // the grid as it is
    { 33040, PageFunction, 501 },
    { 33041, PageFunction, 300 },
    { 33295, PageSwitch, 5 },
    { CommandFavorites, GridFunction, 16 },
    { 622, TextFunction, 801 },
    { 623, NewsFunction, 701 },
};

// One menu with all that lies below it; at is left behind it.
CMenu Build(size_t& at, int level, const std::function<bool(int)>& hasTarget)
{
    CMenu menu;
    bool wantsSeparator = false;
    for (; at < std::size(entries) && entries[at].level >= level;) {
        const Entry& entry = entries[at++];
        if (!entry.text) {
            wantsSeparator = menu.GetMenuItemCount() > 0;
            continue;
        }
        const bool opensMenu = entry.command == 0;
        CMenu below = opensMenu ? Build(at, level + 1, hasTarget) : CMenu();
        if (opensMenu ? below.GetMenuItemCount() == 0 : !hasTarget(entry.command))
            continue;
        if (std::exchange(wantsSeparator, false))
            menu.AppendMenu(MF_SEPARATOR);
        if (opensMenu)
            menu.AppendMenu(MF_POPUP, std::move(below), entry.text);
        else
            menu.AppendMenu(MF_STRING, entry.command, entry.text);
    }
    return menu;
}

} // namespace

CMenu BuildMainMenu(const std::function<bool(int)>& hasTarget)
{
    size_t at = 0;
    return Build(at, 0, hasTarget);
}

const CommandFunction* FindCommandFunction(int command)
{
    for (const CommandFunction& function : functions) {
        if (function.command == command)
            return &function;
    }
    return nullptr;
}
