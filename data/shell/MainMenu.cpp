#include "data/shell/MainMenu.h"

#include "data/bridge/PlugInCommands.h"
#include "data/grids/BlockMenus.h"
#include "data/pages/PageServices.h"
#include "data/controls/PriceText.h"
#include "data/pages/TradeMenu.h"
#include "data/quote/MainConfig.h"

#include <utility>

namespace
{

enum Part { NoPart, Blocks, OwnBlockList, Markets, HelpLinks, PlugIns }; // what the program knows only while it runs

struct Entry
{
    int level;        // 0: a title of the menu bar
    const char* text; // null: a separator
    int command;      // 0: opens what follows one level deeper
    Part part = NoPart;
};

constexpr Entry entries[] = {
    { 0, "系统(&S)", 0 },
    { 1, "连接行情主站", CommandConnect },
    { 1, "断开行情主站", CommandDisconnect },
    { 1, "连接扩展行情主站", CommandConnectExtended },
    { 1, "通讯设置", CommandCommSettings },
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
    { 1, "大字报价", CommandBigFont },
    { 1, nullptr, 0 },
    { 1, "重新登录", CommandSignInAnew },
    { 1, "退出", CommandExit },

    { 0, "报价(&B)", 0 },
    { 1, "上证Ａ股\t1", 32845 }, { 1, "上证Ｂ股\t2", 32846 }, { 1, "深证Ａ股\t3", 32847 }, { 1, "深证Ｂ股\t4", 32848 }, { 1, "上证债券\t5", 32849 },
    { 1, "深证债券\t6", 32850 }, { 1, "深沪Ａ股\t7", 32851 }, { 1, "深沪Ｂ股\t8", 32852 }, { 1, "深沪债券\t9", 32853 }, { 1, "交易所基金\t10", 32854 },
    { 1, "所有股票\t11", 32855 }, { 1, "所有指数\t12", 32856 }, { 1, "中小企业\t13", 32857 }, { 1, "深沪权证\t14", 32858 }, { 1, "创业板\t15", 32859 },
    { 1, nullptr, 0 },
    { 1, "自选股\tF6", CommandFavorites }, { 1, "条件股\t17", 32861 }, { 1, "三板证券\t18", 32862 }, { 1, "板块指数\t19", 32863 },
    { 1, "板块股票", 0, Blocks },
    { 1, "用户板块", 0, OwnBlockList },
    { 1, "扩展市场", 0, Markets },
    { 1, nullptr, 0 },
    { 1, "综合排名", 33103 },
    { 1, "行情/财务栏目切换\tTab", 33092 },

    { 0, "分析(&A)", 0 },
    { 1, "选择品种", CommandChooseInstrument },
    { 1, "进入分时走势图\tF5", 33040 },
    { 1, "进入分析图", 33041 },
    { 1, "闪电走势图", 4338 },
    { 1, "多股同列\tCtrl+M", 33235 },
    { 1, "多周期同列\tCtrl+X", 33236 },
    { 1, nullptr, 0 },
    { 1, "锁定随动分析区", CommandLockCursor },
    { 1, nullptr, 0 },
    { 1, "热门板块分析\t.400", 33082 }, { 1, "历史行情(指标排序)\t.401", 33083 }, { 1, "强弱分析报表\t.402", 33084 }, { 1, "区间涨跌幅度\t.403", 33085 },
    { 1, "区间换手排名\t.404", 33086 }, { 1, "区间量变幅度\t.405", 33087 }, { 1, "区间振荡幅度\t.406", 33088 },
    { 1, "基金分析平台", CommandFundPlatform },
    { 1, "深度分析", CommandIndicatorDesk },

    { 0, "资讯(&I)", 0 },
    { 1, "平台首页", CommandHomePage },
    { 1, "基本资料\tF10", 622 },
    { 1, "图文资料\tF11", 646 },
    { 1, "公告消息", 623 },
    { 1, "财经资讯", CommandNews },
    { 1, "服务器通告", CommandHostNotice },
    { 1, "上市公司网站\t37", 34103 }, { 1, "港股中心", 34390 }, { 1, "港股交易时间", 34391 },
    { 1, "滚动资讯栏", 33335 },
    { 1, "滚动资讯设置", 1700 },

    { 0, "决策(&T)", 0 },
    { 1, "公式管理器", CommandFormulas },
    { 1, nullptr, 0 },
    { 1, "条件选股", 33030 }, { 1, "定制选股", 33154 }, { 1, "综合选股", 9002 }, { 1, "智能选股", 33177 }, { 1, "插件选股", 9100 },
    { 1, "条件选股测试", 33032 }, { 1, "交易系统测试", 33033 },
    { 1, "预警系统", 0 },
    { 2, "市场雷达开关", 33094 }, { 2, "市场雷达设置", 33093 }, { 2, "市场雷达列表", 33000 },
    { 2, "条件预警开关", 33718 }, { 2, "条件预警设置", 33720 }, { 2, "条件预警列表", 33719 }, { 2, "主力监控精灵", 1927 },
    { 1, nullptr, 0 },
    { 1, nullptr, 0, PlugIns },

    { 0, "工具(&U)", 0 },
    { 1, "键盘精灵", CommandWizard },
    { 1, "画线工具", 4104 },
    { 1, "标记管理", 34039 },
    { 1, "股票组合计算", 34388 }, { 1, "组合品种管理", 34386 }, { 1, "外部品种管理", 34387 }, { 1, "退市品种管理", 34514 },
    { 1, "金融计算器", CommandCalculator },
    { 1, "投资日记", 32977 },

    { 0, "交易(&J)", 0 },
    { 1, "交易委托\tF12", 33029 },
    { 1, nullptr, 0 },
    { 1, "闪电买入\t21", 5091 }, { 1, "闪电卖出\t23", 5102 }, { 1, "普通买入\t221", 5280 }, { 1, "普通卖出\t223", 5301 },
    { 1, nullptr, 0 },
    { 1, "撤单查询\t22", 5322 }, { 1, "一键全撤\t24", 5324 },
    { 1, nullptr, 0 },
    { 1, "上传自选股", 34051 }, { 1, "下载自选股", 34052 },
    { 1, "选择委托程序", 32922 },

    { 0, "帮助(&H)", 0 },
    { 1, "系统帮助", CommandHelp },
    { 1, nullptr, 0 },
    { 1, nullptr, 0, HelpLinks },
    { 1, "关于", CommandAbout },
};

constexpr CommandFunction functions[] = {
    { 33039, GridFunction, 0 },   // the grid as it is
    { 33040, PageFunction, 501 }, { 33041, PageFunction, 300 }, { 33295, PageSwitch, 5 },
    { 4330, PageFunction, 300 }, { 4331, PageFunction, 501 }, { 4332, PageFunction, 506 }, { 4333, PageFunction, 507 }, { 4338, PageFunction, 508 },
    { 584, GridFunction, 67 },
    { 622, TextFunction, 801 }, { 33768, TextFunction, 802 },
    { 623, NewsFunction, 701 },
    { 33068, ReportFunction, 400 },
    { 33082, ReportFunction, 400 }, { 33083, ReportFunction, 401 }, { 33084, ReportFunction, 402 }, { 33085, ReportFunction, 403 },
    { 33086, ReportFunction, 404 }, { 33087, ReportFunction, 405 }, { 33088, ReportFunction, 406 },
};

struct PageCommands
{
    int first, last;
    const char* page;
};
constexpr PageCommands pageCommands[] = {
    { 7090, 7095, "Grid" }, { 9123, 9154, "Grid" }, { 9300, 9364, "Grid" }, { 30001, 30300, "Grid" }, { 31977, 32002, "Grid" },
    { 32845, 32877, "Grid" }, { 33092, 33092, "Grid" }, { 35501, 40000, "Grid" }, { 33235, 33236, "Com" }, { 33762, 33767, "Com" },
};

constexpr PageCommands openingCommands[] = {
    { CommandNews, CommandNews, "Cjzx" }, { CommandHomePage, CommandHomePage, "HomePage" }, { CommandIndicatorDesk, CommandIndicatorDesk, "DBAdv" },
    { CommandRelatedNews, CommandRelatedNews, "Cjzx" },
};

const char* FindPage(std::span<const PageCommands> table, int command)
{
    const auto found = std::ranges::find_if(table, [command](const PageCommands& row) { return command >= row.first && command <= row.last; });
    return found == table.end() ? nullptr : found->page;
}

CMenu BuildPart(Part part)
{
    CMenu menu;
    if (part == Markets)
        AppendMarketMenuItems(menu, MarketMenu::Lists);
    else if (part != HelpLinks)
        return BuildBlockMenu(part == Blocks ? AllBlocks : OwnBlocks);
    return menu;
}

class CMenuBuilder
{
public:
    explicit CMenuBuilder(const std::function<bool(int)>& hasTarget) : m_hasTarget(hasTarget) {}

    // One menu with all that lies below it.
    CMenu Build(int level)
    {
        CMenu menu;
        bool wantsSeparator = false;
        while (m_at < std::size(entries) && entries[m_at].level >= level) {
            const Entry& entry = entries[m_at++];
            if (entry.part == HelpLinks || entry.part == PlugIns) {
                AppendCommands(menu, entry.part == PlugIns ? ListPlugInFunctions() : ListHelpLinks(), wantsSeparator);
                continue;
            }
            if (!entry.text) {
                wantsSeparator = menu.GetMenuItemCount() > 0;
                continue;
            }
            const bool opensMenu = entry.command == 0;
            CMenu below = entry.part ? BuildPart(entry.part) : opensMenu ? Build(level + 1) : CMenu();
            if (opensMenu ? below.GetMenuItemCount() == 0 : !m_hasTarget(entry.command))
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

private:
    static std::vector<PlugInCommand> ListHelpLinks()
    {
        std::vector<PlugInCommand> commands;
        for (const HelpLink& link : GetHelpLinks())
            commands.push_back({ CommandFirstHelpLink + static_cast<int>(commands.size()), link.name });
        return commands;
    }

    static void AppendCommands(CMenu& menu, const std::vector<PlugInCommand>& commands, bool& wantsSeparator)
    {
        for (const PlugInCommand& command : commands) {
            if (std::exchange(wantsSeparator, false))
                menu.AppendMenu(MF_SEPARATOR);
            menu.AppendMenu(MF_STRING, command.command, command.text);
        }
    }

    const std::function<bool(int)>& m_hasTarget;
    size_t m_at = 0;
};

} // namespace

CMenu BuildMainMenu(const std::function<bool(int)>& hasTarget) { return CMenuBuilder(hasTarget).Build(0); }

const CommandFunction* FindCommandFunction(int command)
{
    for (const CommandFunction& function : functions) {
        if (function.command == command)
            return &function;
    }
    return nullptr;
}

const char* FindPageToOpen(int command) { return FindPage(openingCommands, command); }
const char* FindPageOfCommand(int command) { return FindPage(pageCommands, command); }

std::vector<HelpLink> GetHelpLinks()
{
    const MainConfig& config = g_mainConfig;
    const HelpLink known[] = {
        { config.helpPage.name, config.helpPage.address }, { config.email.name, config.email.address }, { config.companyCaption, config.companyAddress },
        { config.extraInformation.name, config.extraInformation.address },
    };
    std::vector<HelpLink> links;
    for (const HelpLink& link : known) {
        if (!link.name.empty() && !link.address.empty())
            links.push_back(link);
    }
    return links;
}
