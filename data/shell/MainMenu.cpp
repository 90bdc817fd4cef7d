#include "data/shell/MainMenu.h"

#include "data/bridge/PlugInCommands.h"
#include "data/frame/FrameCommand.h"
#include "data/grids/BlockMenus.h"
#include "data/ids/ChartCommands.h"
#include "data/ids/FrameCommands.h"
#include "data/ids/Functions.h"
#include "data/ids/GridCommands.h"
#include "data/layouts/LayoutCommands.h"
#include "data/layouts/LayoutList.h"
#include "data/layouts/LayoutMenus.h"
#include "data/pages/PageServices.h"
#include "data/controls/PriceText.h"
#include "data/pages/TradeMenu.h"
#include "data/quote/MainConfig.h"
#include "data/shell/assist/TradePrograms.h"
#include "data/store/blocks/BlockCategories.h"

#include <utility>

namespace
{

enum Part {
    NoPart,
    Blocks,
    OwnBlockList,
    Markets,
    HelpLinks,
    PlugIns,
    InformationProgram,
    SystemLayouts,
    CustomLayouts,
    ClickModes
}; // what the program knows only while it runs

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
    { 1, "盘后数据下载", CommandDownloadData },
    { 1, "数据导出\t34", CommandExport },
    { 1, "打印", CommandPrint },
    { 1, "打印预览", CommandPrintPreview },
    { 1, nullptr, 0 },
    { 1, "用户板块设置", CommandUserBlockSettings },
    { 1, "系统设置", CommandSettings },
    { 1, "配色方案", 0 },
    { 2, "深色", CommandDarkScheme },
    { 2, "浅色", CommandLightScheme },
    { 1, "大字报价", CommandBigFont },
    { 1, nullptr, 0 },
    { 1, "重新登录", CommandSignInAnew },
    { 1, "退出", CommandExit },

    { 0, "报价(&B)", 0 },
    { 1, "上证Ａ股\t1", CommandShAShares },
    { 1, "上证Ｂ股\t2", CommandShBShares },
    { 1, "深证Ａ股\t3", CommandSzAShares },
    { 1, "深证Ｂ股\t4", CommandSzBShares },
    { 1, "上证债券\t5", CommandShBonds },
    { 1, "深证债券\t6", CommandSzBonds },
    { 1, "深沪Ａ股\t7", CommandAShares },
    { 1, "深沪Ｂ股\t8", CommandBShares },
    { 1, "深沪债券\t9", CommandBonds },
    { 1, "交易所基金\t10", CommandListedFunds },
    { 1, "所有股票\t11", CommandAllShares },
    { 1, "所有指数\t12", CommandAllIndexes },
    { 1, "中小企业\t13", CommandSmallBoard },
    { 1, "深沪权证\t14", CommandWarrants },
    { 1, "创业板\t15", CommandGrowthBoard },
    { 1, nullptr, 0 },
    { 1, "自选股\tF6", CommandFavorites },
    { 1, "条件股\t17", CommandConditionStocks },
    { 1, "三板证券\t18", CommandThirdBoard },
    { 1, "板块指数\t19", CommandBlockIndexes },
    { 1, "板块股票", 0, Blocks },
    { 1, "用户板块", 0, OwnBlockList },
    { 1, "扩展市场", 0, Markets },
    { 1, nullptr, 0 },
    { 1, "综合排名", 0 },
    { 2, "上证Ａ股\t81", CommandFirstRanking },
    { 2, "上证Ｂ股\t82", CommandFirstRanking + 1 },
    { 2, "深证Ａ股\t83", CommandFirstRanking + 2 },
    { 2, "深证Ｂ股\t84", CommandFirstRanking + 3 },
    { 2, "上证债券\t85", CommandFirstRanking + 4 },
    { 2, "深证债券\t86", CommandFirstRanking + 5 },
    { 2, "深沪Ａ股\t87", CommandFirstRanking + 6 },
    { 2, "深沪Ｂ股\t88", CommandFirstRanking + 7 },
    { 2, "深沪债券", CommandFirstRanking + 8 },
    { 2, "中小企业\t89", CommandFirstRanking + 9 },
    { 2, "深沪权证", CommandFirstRanking + 10 },
    { 2, "创业板", CommandFirstRanking + 11 },
    { 1, "行情/财务栏目切换\tTab", CommandNextColumns },

    { 0, "分析(&A)", 0 },
    { 1, "选择品种", CommandChooseInstrument },
    { 1, "进入分时走势图\tF5", CommandIntradayPage },
    { 1, "进入分析图", CommandKlinePage },
    { 1, "闪电走势图", CommandShowLightning },
    { 1, "分时成交明细\tF1", CommandShowTrades },
    { 1, "分价表\tF2", CommandShowPrices },
    { 1, "逐笔成交明细", CommandShowTicks },
    { 1, "详细买卖盘", CommandShowBidAsk },
    { 1, "多股同列\tCtrl+M", CommandMultiInstruments },
    { 1, "多周期同列\tCtrl+X", CommandMultiPeriods },
    { 1, nullptr, 0 },
    { 1, "锁定随动分析区", CommandLockCursor },
    { 1, nullptr, 0 },
    { 1, "热门板块分析\t.400", CommandHotBlockReport },
    { 1, "历史行情(指标排序)\t.401", CommandHistoryReport },
    { 1, "强弱分析报表\t.402", CommandStrengthReport },
    { 1, "区间涨跌幅度\t.403", CommandRangeChangeReport },
    { 1, "区间换手排名\t.404", CommandRangeTurnoverReport },
    { 1, "区间量变幅度\t.405", CommandRangeVolumeReport },
    { 1, "区间振荡幅度\t.406", CommandRangeSwingReport },
    { 1, "基金分析平台", CommandFundPlatform },
    { 1, "深度分析", CommandIndicatorDesk },

    { 0, "资讯(&I)", 0 },
    { 1, "平台首页", CommandHomePage },
    { 1, "基本资料\tF10", CommandBasicData },
    { 1, "图文资料\tF11", CommandIllustratedData },
    { 1, nullptr, 0, InformationProgram },
    { 1, "公告消息", CommandAnnouncements },
    { 1, "财经资讯", CommandNews },
    { 1, "服务器通告", CommandHostNotice },
    { 1, "上市公司网站\t37", CommandCompanyPage },
    { 1, "港股中心", CommandCenterPage },
    { 1, "港股交易时间", CommandTradingTimes },
    { 1, "滚动资讯栏", CommandToggleTickers },
    { 1, "滚动资讯设置", CommandTickerSettings },

    { 0, "决策(&T)", 0 },
    { 1, "公式管理器", CommandFormulas },
    { 1, nullptr, 0 },
    { 1, "条件选股", CommandConditionScreening },
    { 1, "定制选股", CommandCustomScreening },
    { 1, "综合选股", CommandCombinedScreening },
    { 1, "智能选股", CommandSmartScreening },
    { 1, "插件选股", CommandPlugInScreening },
    { 1, "条件选股测试", CommandTestCondition },
    { 1, "交易系统测试", CommandTestTradeSystem },
    { 1, "模型选股", 0 },
    { 2, "即时决策模型", CommandFirstCategory + CategorySignal0 },
    { 2, "决策先锋模型", CommandFirstCategory + CategorySignal1 },
    { 2, "资金背离模型", CommandFirstCategory + CategoryFlowScreen },
    { 2, "资金强势模型", CommandFirstCategory + CategoryFlowTop },
    { 2, "拉升", CommandFirstCategory + CategorySignal3 },
    { 2, "板块吸筹", CommandFirstCategory + CategorySignal4 },
    { 2, "板块拉升", CommandFirstCategory + CategorySignal5 },
    { 1, "预警系统", 0 },
    { 2, "市场雷达开关", CommandToggleRadar },
    { 2, "市场雷达设置", CommandRadarSettings },
    { 2, "市场雷达列表", CommandRadarList },
    { 2, "条件预警开关", CommandToggleAlarms },
    { 2, "条件预警设置", CommandAlarmSettings },
    { 2, "条件预警列表", CommandAlarmList },
    { 2, "主力监控精灵", CommandMonitorWindow },
    { 1, nullptr, 0 },
    { 1, nullptr, 0, PlugIns },

    { 0, "定制版面(&L)", 0 },
    { 1, "新建空白版面", CommandNewLayout },
    { 1, nullptr, 0 },
    { 1, nullptr, 0, SystemLayouts },
    { 1, nullptr, 0 },
    { 1, nullptr, 0, CustomLayouts },
    { 1, nullptr, 0 },
    { 1, "显隐版面切换区", CommandToggleLayoutTabs },
    { 1, "版面操作选项", 0, ClickModes },
    { 1, "版面管理", CommandManageLayouts },

    { 0, "工具(&U)", 0 },
    { 1, "键盘精灵", CommandWizard },
    { 1, "画线工具", CommandDrawToolBar },
    { 1, "标记管理", CommandManageMarks },
    { 1, "股票组合计算", CommandGroupCalculator },
    { 1, "组合品种管理", CommandManageComposites },
    { 1, "外部品种管理", CommandManageExternals },
    { 1, "退市品种管理", CommandManageDelisted },
    { 1, "金融计算器", CommandCalculator },
    { 1, "投资日记", CommandDiary },

    { 0, "交易(&J)", 0 },
    { 1, "交易委托\tF12", CommandTrade },
    { 1, nullptr, 0 },
    { 1, "闪电买入\t21", CommandLightningBuyAtAsk },
    { 1, "闪电卖出\t23", CommandLightningSellAtBid },
    { 1, "普通买入\t221", CommandBuy },
    { 1, "普通卖出\t223", CommandSell },
    { 1, nullptr, 0 },
    { 1, "撤单查询\t22", CommandShowOrders },
    { 1, "一键全撤\t24", CommandCancelAll },
    { 1, nullptr, 0 },
    { 1, "上传自选股", CommandBlockToTrade },
    { 1, "下载自选股", CommandBlockFromTrade },
    { 1, "选择委托程序", CommandChooseTradeProgram },

    { 0, "帮助(&H)", 0 },
    { 1, "系统帮助", CommandHelp },
    { 1, nullptr, 0 },
    { 1, nullptr, 0, HelpLinks },
    { 1, "关于", CommandAbout },
};

constexpr CommandFunction functions[] = {
    { CommandQuotesPage, GridFunction, FunctionGridAsItIs },
    { CommandIntradayPage, PageFunction, FunctionIntraday },
    { CommandDeepIntraday, PageFunction, FunctionIntraday }, // it shows deep quotes wherever there are some
    { CommandKlinePage, PageFunction, FunctionKline },
    { CommandSwitchChart, PageSwitch, FunctionSwitchChart },
    { CommandShowKline, PageFunction, FunctionKline },
    { CommandShowIntraday, PageFunction, FunctionIntraday },
    { CommandShowVolumeRatio, PageFunction, FunctionVolumeRatio },
    { CommandShowBuySellForce, PageFunction, FunctionBuySellForce },
    { CommandShowTrades, PageFunction, FunctionTrades },
    { CommandShowPrices, PageFunction, FunctionPrices },
    { CommandShowTicks, PageFunction, FunctionTicks },
    { CommandShowBidAsk, PageFunction, FunctionBidAsk },
    { CommandShowLightning, PageFunction, FunctionLightning },
    { CommandRiseRanking, GridFunction, FunctionFirstRiseRanking + CategoryAShares },
    { CommandBasicData, TextFunction, FunctionBasicData },
    { CommandCapitalChanges, TextFunction, FunctionCapitalChanges },
    { CommandAnnouncements, NewsFunction, FunctionFirstNewsCategory },
    { CommandHotBlocks, ReportFunction, FunctionHotBlockReport },
    { CommandHotBlockReport, ReportFunction, FunctionHotBlockReport },
    { CommandHistoryReport, ReportFunction, FunctionHistoryReport },
    { CommandStrengthReport, ReportFunction, FunctionStrengthReport },
    { CommandRangeChangeReport, ReportFunction, FunctionRangeChangeReport },
    { CommandRangeTurnoverReport, ReportFunction, FunctionRangeTurnoverReport },
    { CommandRangeVolumeReport, ReportFunction, FunctionRangeVolumeReport },
    { CommandRangeSwingReport, ReportFunction, FunctionRangeSwingReport },
};

struct PageCommands
{
    int first, last;
    const char* page;
};
constexpr PageCommands pageCommands[] = {
    { CommandFirstColumnSet, CommandLastColumnSet, "Grid" },
    { CommandFirstRegion, CommandLastRegion, "Grid" },
    { CommandFirstMarket, CommandLastMarket, "Grid" },
    { CommandFirstHongKongBlock, CommandLastHongKongBlock, "Grid" },
    { CommandFirstSort, CommandLastSort, "Grid" },
    { CommandFirstCategory, CommandLastCategory, "Grid" },
    { CommandNextColumns, CommandNextColumns, "Grid" },
    { CommandFirstBlock, CommandLastBlock, "Grid" },
    { CommandMultiInstruments, CommandMultiPeriods, "Com" },
    { CommandPanMode, CommandPanMode, "Com" },
    { CommandFirstKlineDrawing, CommandLastKlineDrawing, "Com" },
};

constexpr PageCommands openingCommands[] = {
    { CommandHomePage, CommandHomePage, "HomePage" }, { CommandIndicatorDesk, CommandIndicatorDesk, "DBAdv" },
};

const char* FindPage(std::span<const PageCommands> table, int command)
{
    const auto found =
        std::ranges::find_if(table, [command](const PageCommands& row) { return command >= row.first && command <= row.last; });
    return found == table.end() ? nullptr : found->page;
}

// Each is followed by what the rooms have put behind it.
void AddEntry(std::vector<Entry>& all, const Entry& entry)
{
    all.push_back(entry);
    for (const MenuEntry* added : MenuEntry::All()) {
        if (entry.command && added->behind == entry.command)
            AddEntry(all, { entry.level, added->text, added->command });
    }
}

CMenu BuildPart(Part part)
{
    if (part == ClickModes)
        return BuildClickModeMenu();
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
    explicit CMenuBuilder(const std::function<bool(int)>& hasTarget) : m_hasTarget(hasTarget)
    {
        for (const Entry& entry : entries)
            AddEntry(m_entries, entry);
    }

    // One menu with all that lies below it.
    CMenu Build(int level)
    {
        CMenu menu;
        bool wantsSeparator = false;
        while (m_at < m_entries.size() && m_entries[m_at].level >= level) {
            const Entry& entry = m_entries[m_at++];
            if (entry.part == HelpLinks || entry.part == PlugIns || entry.part == InformationProgram) {
                AppendCommands(menu, ListCommands(entry.part), wantsSeparator);
                continue;
            }
            if (entry.part == SystemLayouts || entry.part == CustomLayouts) {
                const int kind = entry.part == SystemLayouts ? ScreenLayoutRecord::System : ScreenLayoutRecord::Custom;
                if (CountLayouts(kind) > 0 && std::exchange(wantsSeparator, false))
                    menu.AppendMenu(MF_SEPARATOR);
                AddLayoutMenuItems(menu, kind);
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
    std::vector<PlugInCommand> ListCommands(Part part) const
    {
        if (part == PlugIns)
            return ListPlugInFunctions();
        std::vector<PlugInCommand> commands;
        if (part == InformationProgram) {
            if (m_hasTarget(CommandInformationProgram))
                commands.push_back({ CommandInformationProgram, g_mainConfig.f11MenuName });
            return commands;
        }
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
    std::vector<Entry> m_entries;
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
        { config.extraInformation.name, config.extraInformation.address }, { "用户论坛", config.forumAddress },
    };
    std::vector<HelpLink> links;
    for (const HelpLink& link : known) {
        if (!link.name.empty() && !link.address.empty())
            links.push_back(link);
    }
    return links;
}
