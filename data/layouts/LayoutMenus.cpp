/*
 * Builds the menus for working with layouts and translates the command of a unit item back into
 * the unit's type and style. Constant tables describe the built-in units, while market groups and
 * plug-ins get commands computed from a base. BuildUnitMenu offers all three sources, and
 * FindUnitOfCommand undoes the same arithmetic, so a change to one needs the same change in the
 * other. Whether the login or edition allows a unit is a separate question, answered by
 * IsUnitOffered. The layout items at the end take their commands from their order in g_layouts.
 */
#include "data/layouts/LayoutMenus.h"

#include "data/bridge/TeModuleSet.h"
#include "data/ids/ChartCommands.h"
#include "data/ids/FrameCommands.h"
#include "data/layouts/LayoutCommands.h"
#include "data/layouts/LayoutList.h"
#include "data/layouts/UnitGroups.h"
#include "data/layouts/UnitStyles.h"
#include "data/quote/UserRights.h"
#include "data/store/LinkRules.h"
#include "data/store/settings/GlobalState.h"
#include "data/store/settings/MainSettings.h"
#include "data/store/settings/UserSettings.h"
#include "data/store/table/DsMarkets.h"
#include "platform/base/Text.h"

#include <algorithm>
#include <span>

namespace
{

// Market groups take 33460 to 33520 at most, because 33521 already belongs to the information
// table.
constexpr int CommandFirstMarketGroup = 33460;
constexpr int MostMarketGroups = 61;      // the commands of other units follow
// Type t has the command 33480 + t, so a plug-in's command depends on its unit number and not on
// its place in the menu.
constexpr int CommandOfUnitType0 = 33480; // plug-ins count from here by their type
constexpr int ItemsPerColumn = 18;

bool HasTenLevels() { return IsHqLinkUsable() || g_settings.tenLevels; }
bool HasExtendedMarkets() { return g_state.hasExtendedMarkets; }
bool HasInformation() { return GetEditionNumber("Version", "InfoCenter") != 0; }
bool HasCustomerViews() { return GetEditionNumber("Other", "HasKHFX") != 0; }
bool HasResearch() { return IsHqLinkUsable() && g_settings.researchPage; }

// One built-in unit: the command chosen in the menu, and the type and style that it stands for.
// Several commands may share a type and differ in style alone. A null isOffered means that the
// unit needs no particular right or edition.
struct UnitItem
{
    int command;
    const char* text;
    int type;
    int style = 0;
    bool (*isOffered)() = nullptr;
};

// Market groups are added to this family's submenu, which is found by its position; see families.
constexpr UnitItem grids[] = {
    { 33370, "所有市场报价", HQGRID_UNIT, HQGRID_ALL },
    { 33371, "Ａ股", HQGRID_UNIT, HQGRID_AG },
    { 33372, "Ｂ股", HQGRID_UNIT, HQGRID_BG },
    { 33373, "权证", HQGRID_UNIT, HQGRID_QZ },
    { 33374, "债券", HQGRID_UNIT, HQGRID_ZQ },
    { 33375, "基金", HQGRID_UNIT, HQGRID_JJ },
    { 33376, "三板", HQGRID_UNIT, HQGRID_SB },
    { 33377, "板块指数", HQGRID_UNIT, HQGRID_SPEC },
    { 33378, "自选", HQGRID_UNIT, HQGRID_ZX },
    { 33379, "地区板块▲", HQGRID_UNIT, HQGRID_DY },
    { 33380, "行业板块▲", HQGRID_UNIT, HQGRID_HY },
    { 33381, "概念板块▲", HQGRID_UNIT, HQGRID_GN },
    { 33382, "风格板块▲", HQGRID_UNIT, HQGRID_FG },
    { 33383, "指数板块▲", HQGRID_UNIT, HQGRID_ZS },
    { 33384, "组合板块▲", HQGRID_UNIT, HQGRID_ZH },
    { 33385, "自定板块▲", HQGRID_UNIT, HQGRID_ZD },
    { 33386, "证监会行业板块▲", HQGRID_UNIT, HQGRID_ZJHHY },
    { 33387, "系统定义板块▲", HQGRID_UNIT, HQGRID_SYSBK },
    { 33388, "持仓", HQGRID_UNIT, HQGRID_CCG },
    { 33389, "沪Ａ", HQGRID_UNIT, HQGRID_SHAG },
    { 33390, "深Ａ", HQGRID_UNIT, HQGRID_SZAG },
    { 33391, "中小", HQGRID_UNIT, HQGRID_ZXB },
    { 33392, "创业", HQGRID_UNIT, HQGRID_CYB },
    { 33393, "A+H对照", HQGRID_UNIT, HQGRID_AJH },
    { 33394, "港股关联权证", HQGRID_UNIT, HQGRID_HKRELATE },
};

constexpr UnitItem intradayCharts[] = {
    { 33404, "普通分时走势图", ZST_UNIT, ZST_BIG },
    { 33405, "上证指数分时走势图", ZST_UNIT, ZST_SHDP },
    { 33406, "深圳成指分时走势图", ZST_UNIT, ZST_SZDP },
    { 33407, "沪深300指数分时走势图", ZST_UNIT, ZST_HS300 },
    { 33408, "中小板指数分时走势图", ZST_UNIT, ZST_ZXB },
    { 33409, "创业板指数分时走势图", ZST_UNIT, ZST_CYB },
    { 33410, "恒生指数分时走势图", ZST_UNIT, ZST_HSI },
    { 33411, "自选股顺序播放分时走势图", ZST_UNIT, ZST_ZXG0 },
    { 33412, "自选股奇数序播放分时走势图", ZST_UNIT, ZST_ZXG1 },
    { 33413, "自选股偶数序播放分时走势图", ZST_UNIT, ZST_ZXG2 },
};

constexpr UnitItem klineCharts[] = {
    { 33414, "普通分析图", FXT_UNIT, FXT_BIG },
    { 33415, "上证指数分析图", FXT_UNIT, FXT_SHDP },
    { 33416, "深圳成指分析图", FXT_UNIT, FXT_SZDP },
    { 33417, "沪深300指数分析图", FXT_UNIT, FXT_HS300 },
    { 33418, "中小板指数分析图", FXT_UNIT, FXT_ZXB },
    { 33419, "创业板指数分析图", FXT_UNIT, FXT_CYB },
    { 33420, "恒生指数分析图", FXT_UNIT, FXT_HSI },
    { 33421, "自选股顺序播放分析图", FXT_UNIT, FXT_ZXG0 },
    { 33422, "自选股奇数序播放分析图", FXT_UNIT, FXT_ZXG1 },
    { 33423, "自选股偶数序播放分析图", FXT_UNIT, FXT_ZXG2 },
};

// The commands need not be in sequence, as 33441 shows: items are found by searching for the
// command, not by computing an index.
constexpr UnitItem panels[] = {
    { 33424, "行情信息", HQ_UNIT },
    { 33441, "简化行情信息", LOWHQ_UNIT },
    { 33425, "多列分时成交明细", TICK_UNIT, TICK_BIG },
    { 33426, "单列分时成交明细", TICK_UNIT, TICK_SMALL },
    { 33427, "多列分价表", FJB_UNIT, FJB_BIG },
    { 33428, "单列分价表", FJB_UNIT, FJB_SMALL },
    { 33429, "相关数值", CDP_UNIT },
    { 33430, "多列分钟每成交表", FSB_UNIT, FSB_BIG },
    { 33431, "单列分钟每成交表", FSB_UNIT, FSB_SMALL },
    { 33432, "多列详细买卖盘", MMP_UNIT, MMP_BIG },
    { 33433, "单列详细买卖盘", MMP_UNIT, MMP_SMALL },
};

// The conditions don't remove items from the menu. They are asked through IsUnitOffered, each time
// anew, so the answer follows the current login and settings.
constexpr UnitItem deepQuotes[] = {
    { 33434, "十档买卖盘", HQ10_UNIT, 0, HasTenLevels },
    { 33435, "买一卖一队列", QUEUE_UNIT, 0, IsHqLinkUsable },
    { 33436, "逐笔成交明细", TICK2_UNIT, TICK_SMALL, IsHqLinkUsable },
    { 33437, "逐笔委托明细(单列)", ORDER_UNIT, TICK_SMALL, IsHqLinkUsable },
    { 33438, "逐笔委托明细(多列)", ORDER_UNIT, TICK_BIG, IsHqLinkUsable },
    { 33439, "龙虎看盘统计", TICKSTAT_UNIT, 0, IsHqLinkUsable },
    { 33440, "委托分布图", WTFB_UNIT, 0, IsHqLinkUsable },
    { 33454, "主力轨迹图", ZLGJT_UNIT, 0, IsHqLinkReady },
    { 33455, "主力风向标", ZLFXB_UNIT, 0, IsHqLinkReady },
};

// 33521 follows directly on the last possible market group; raising MostMarketGroups would make
// the two ranges overlap.
constexpr UnitItem information[] = {
    { 33452, "基本资料", F10_UNIT },
    { 33449, "通用浏览组件", WEB_UNIT },
    { 33521, "财务分析组件", CWCT_UNIT, 0, HasInformation },
    { 33522, "资讯专题组件", INFO_UNIT, 0, IsInformationEdition },
    { 33523, "客户分析组件", KHFX_UNIT, 0, HasCustomerViews },
    { 33524, "持仓分析组件", GRCG_UNIT, 0, HasCustomerViews },
    { 33525, "个股机构攻略", GP_PJPAGE_UNIT, 0, HasResearch },
    { 33526, "行业机构攻略", HY_PJPAGE_UNIT, 0, HasResearch },
    { 33527, "综合资讯", GPPAGE_UNIT, 0, HasResearch },
    { 33528, "行业资讯", HYPAGE_UNIT, 0, HasResearch },
    { 33529, "观察员资讯", OBPAGE_UNIT, 0, HasResearch },
};

constexpr UnitItem singleUnits[] = {
    { 33395, "综合排名", ZHSORT_UNIT },
    { 33456, "关联报价", GLHQ_UNIT },
    { 33453, "热门板块分析", RMREPORT_UNIT },
    { 33451, "闪电走势图", TICKZST_UNIT },
    { 33446, "移动筹码分布", CB_UNIT },
    { 33447, "主力监控精灵", BIGVOL_UNIT },
    { 33448, "市场雷达", RADAR_UNIT },
    { 33450, "港股经纪排位", SEAT_UNIT, 0, HasExtendedMarkets },
};

// A group of units with the title of its submenu. The span only refers to the table, which must
// outlive it; the constant tables do.
struct UnitFamily
{
    const char* title; // null: its units stand in the menu itself
    std::span<const UnitItem> items;
};
// The order here is the order in the menu. The grids must stay first and keep a title, since
// BuildUnitMenu puts the market groups into submenu 0.
constexpr UnitFamily families[] = {
    { "行情报价", grids }, { "分时走势图", intradayCharts }, { "分析图", klineCharts }, { "盘口和明细", panels },
    { "深度行情", deepQuotes }, { "资讯", information }, { nullptr, singleUnits },
};

// Searches the families in turn and returns the first hit, so a command may occur only once in all
// the tables. The pointer leads into constant data and stays valid. Null for market groups,
// plug-ins and foreign commands.
const UnitItem* FindItem(int command)
{
    for (const UnitFamily& family : families) {
        if (const auto found = std::ranges::find(family.items, command, &UnitItem::command); found != family.items.end())
            return &*found;
    }
    return nullptr;
}

// Used for building the menu and for reading commands back, so that both agree on the limit. With
// 70 groups it gives 61, and the last one has the command 33520.
int CountMarketGroups() { return std::min(static_cast<int>(g_dsGroups.size()), MostMarketGroups); }

void AddMarketGroups(CMenu& menu)
{
    CMenu groups;
    groups.SetItemsPerColumn(ItemsPerColumn);
    for (int group = 0; group < CountMarketGroups(); ++group)
        groups.AppendMenu(MF_STRING, CommandFirstMarketGroup + group, g_dsGroups[group].name);
    // Without any groups no empty submenu is left behind.
    if (groups.GetMenuItemCount() > 0)
        menu.AppendMenu(MF_POPUP, std::move(groups), g_dsOptions.name);
}

void AddPlugIns(CMenu& menu)
{
    menu.AppendMenu(MF_SEPARATOR);
    // Asks for the modules of this kind one after the other until there is none. Modules that are
    // skipped below still count in n, so leaving one out doesn't end the loop.
    for (int n = 0; const TeModule* module = g_teModules.FindModuleByKind(n, TePageUnit); ++n) {
        if (!module->info.isNotForLayouts && HasRight(module->info.neededRight))
            menu.AppendMenu(MF_STRING, CommandOfUnitType0 + module->info.unitNumber, text::Field(module->info.menuText));
    }
}

CMenu BuildUnitMenu()
{
    CMenu menu;
    for (const UnitFamily& family : families) {
        CMenu below;
        for (const UnitItem& item : family.items) {
            // An item whose type has no unit class is left out altogether, as distinct from one
            // that isn't offered at present.
            if (HasUnitClass(item.type))
                (family.title ? below : menu).AppendMenu(MF_STRING, item.command, item.text);
        }
        // Added even if none of its units has a class, which keeps the grids at position 0 for the
        // call below.
        if (family.title)
            menu.AppendMenu(MF_POPUP, std::move(below), family.title);
    }
    AddMarketGroups(*menu.GetSubMenu(0));
    AddPlugIns(menu);
    return menu;
}

// Builds radio items with consecutive commands: the first text has firstCommand, the third
// firstCommand + 2. The order of the texts is therefore part of their meaning and can't be changed
// alone.
CMenu BuildChoices(int firstCommand, const std::vector<std::string>& texts)
{
    CMenu menu;
    for (int command = firstCommand; const std::string& text : texts) {
        menu.AppendMenu(MF_STRING, command, text);
        menu.GetItem(command++, MF_BYCOMMAND)->isRadio = true;
    }
    return menu;
}

CMenu BuildGroupMenu()
{
    std::vector<std::string> names;
    // Shown from 1 but counted from 0: group 0 reads "分组1". The reserved group comes last and so
    // gets CommandFirstGroup + ReservedGroup.
    for (int group = 0; group < ReservedGroup; ++group)
        names.push_back(text::Format("分组%d", group + 1));
    names.emplace_back("保留分组");
    return BuildChoices(CommandFirstGroup, names);
}

} // namespace

// Tries the tables first, then the market groups, then the plug-ins. The result is empty for a
// command that belongs to none of them.
std::optional<UnitChoice> FindUnitOfCommand(int command)
{
    if (const UnitItem* item = FindItem(command))
        return UnitChoice { item->type, item->style };
    // Command 33462 is group 2 and gives the style HQGRID_EXTENDED + 2. A command past the groups
    // that exist now isn't accepted here, even if it lies below the limit of 61.
    if (const int group = command - CommandFirstMarketGroup; group >= 0 && group < CountMarketGroups())
        return UnitChoice { HQGRID_UNIT, HQGRID_EXTENDED + group };
    if (const int type = command - CommandOfUnitType0; type >= EXTERN1_UNIT && type <= EXTERN100_UNIT)
        return UnitChoice { type, 0 };
    return std::nullopt;
}

// Only table items with a condition can be refused. Market groups, plug-ins and unknown commands
// give true, so this doesn't tell whether a command is a unit at all; FindUnitOfCommand does.
bool IsUnitOffered(int command)
{
    const UnitItem* item = FindItem(command);
    return !item || !item->isOffered || item->isOffered();
}

// Also serves as the condition of an item in the information table, so its signature must fit
// isOffered.
bool IsInformationEdition() { return HasInformation() || GetEditionNumber("Version", "InfoCenter2") != 0; }

CMenu BuildEditMenu()
{
    CMenu menu;
    menu.AppendMenu(MF_POPUP, BuildUnitMenu(), "设置单元类型");
    menu.AppendMenu(MF_POPUP, BuildGroupMenu(), "加入分组");
    menu.AppendMenu(MF_SEPARATOR);
    menu.AppendMenu(MF_STRING, CommandInsertLeft, "左插入");
    menu.AppendMenu(MF_STRING, CommandInsertRight, "右插入");
    menu.AppendMenu(MF_STRING, CommandInsertAbove, "上插入");
    menu.AppendMenu(MF_STRING, CommandInsertBelow, "下插入");
    menu.AppendMenu(MF_STRING, CommandDeleteUnit, "删除单元");
    menu.AppendMenu(MF_SEPARATOR);
    menu.AppendMenu(MF_STRING, CommandLockWidth, "锁定单元宽度");
    menu.AppendMenu(MF_STRING, CommandLockHeight, "锁定单元高度");
    menu.AppendMenu(MF_STRING, CommandRankByGain, "行情报价按涨幅排名");
    // The place of each text fixes its command, counted from CommandFirstIntradayAxis: both axes,
    // no left one, no right one, none.
    menu.AppendMenu(MF_POPUP, BuildChoices(CommandFirstIntradayAxis, { "显示左右侧轴", "不显示左侧轴", "不显示右侧轴", "不显示左右侧轴" }),
        "分时走势图属性");
    menu.AppendMenu(MF_POPUP, BuildChoices(CommandFirstKlineYAxis, { "显示右侧轴", "不显示右侧轴" }), "分析图属性");
    menu.AppendMenu(MF_SEPARATOR);
    // The same command as the first item of BuildLayoutMenu; only the text differs between
    // starting and ending the editing.
    menu.AppendMenu(MF_STRING, CommandEditLayout, "退出设置版面");
    return menu;
}

CMenu BuildClickModeMenu()
{
    return BuildChoices(
        CommandFirstLayoutClickMode, { "鼠标双击内部切换", "鼠标单击内部切换,双击进单品种", "鼠标键盘全联动,双击或回车进单品种" });
}

CMenu BuildLayoutMenu()
{
    CMenu menu;
    menu.AppendMenu(MF_STRING, CommandEditLayout, "开始设置版面");
    menu.AppendMenu(MF_STRING, CommandNewLayout, "新建空白版面");
    menu.AppendMenu(MF_STRING, CommandDeleteLayout, "删除当前版面");
    menu.AppendMenu(MF_STRING, CommandEditLayoutInfo, "修改版面信息");
    menu.AppendMenu(MF_STRING, CommandSendLayout, "发送当前版面");
    menu.AppendMenu(MF_SEPARATOR);
    menu.AppendMenu(MF_STRING, CommandStartWithLayout, "设置初始版面");
    menu.AppendMenu(MF_STRING, CommandToggleLayoutTabs, "显隐版面切换区");
    menu.AppendMenu(MF_STRING, CommandManageLayouts, "版面管理");
    menu.AppendMenu(MF_POPUP, BuildClickModeMenu(), "版面操作选项");
    menu.AppendMenu(MF_SEPARATOR);
    // Only the user's own layouts are listed here; system layouts need a call with their kind.
    AddLayoutMenuItems(menu, ScreenLayoutRecord::Custom);
    return menu;
}

void AddLayoutMenuItems(CMenu& menu, int kind)
{
    constexpr int longestColumn = 30;
    menu.SetItemsPerColumn(longestColumn);
    // Counts on only for layouts of the wanted kind, so the n-th of them has the first command +
    // n, counted from 0. OpenLayout computes the same number when a link names a layout.
    int command = kind == ScreenLayoutRecord::System ? CommandFirstSystemLayout : CommandFirstCustomLayout;
    for (const ScreenLayoutRecord& layout : g_layouts) {
        // A single "&" would mark an access key, so it is doubled; the tab sets the keys apart
        // from the name. "A&B" with number 7 becomes "A&&B", a tab and ".007".
        if (layout.kind == kind)
            menu.AppendMenu(
                MF_STRING, command++, text::Replace(layout.displayName, "&", "&&") + (layout.number ? "\t" + layout.Shortcut() : ""));
    }
}
