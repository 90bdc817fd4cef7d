// The menu of the right button: by where it was pressed, with the commands that the page has for this chart.

#include "data/frame/FrameCommand.h"
#include "data/fxt/FxtUnit.h"
#include "data/ids/ChartCommands.h"
#include "data/ids/FrameCommands.h"
#include "data/pages/InstrumentMenu.h"
#include "data/pages/PageServices.h"
#include "data/pages/IndicatorTemplates.h"
#include "platform/base/Text.h"
#include "platform/ui/Menu.h"

#include <span>

namespace
{

// An entry written as {} has command 0 and no text, which Append turns into a separator. What
// follows the tab in a text is the key, which the menu shows in a column of its own.
struct Entry
{
    int command; // 0: a line
    const char* text;
};
// Used twice: as a group in the menus of the panes and as the whole menu in the corner below the
// price axis.
constexpr Entry periods[] = {
    { CommandPeriod1Minute, "1分钟图\t91" },
    { CommandPeriod5Minutes, "5分钟图\t92" },
    { CommandPeriod15Minutes, "15分钟图\t93" },
    { CommandPeriod30Minutes, "30分钟图\t94" },
    { CommandPeriod60Minutes, "60分钟图\t95" },
    { CommandPeriodManyMinutes, "多分钟图\t910" },
    {},
    { CommandPeriodDay, "日线图\t96" },
    { CommandPeriodWeek, "周线图\t97" },
    { CommandPeriodMonth, "月线图\t98" },
    { CommandPeriodManyDays, "多日线图\t99" },
    { CommandPeriodQuarter, "季线图\t911" },
    { CommandPeriodYear, "年线图\t912" },
    {},
    { CommandPlainBars, "常规周期图" },
    { CommandSwingBars, "涨跌周期图" },
    { CommandPointAndFigure, "圈叉图" },
};
constexpr Entry axes[] = {
    { CommandPlainAxis, "普通坐标" },
    { CommandEqualRatioAxis, "等比坐标" },
    { CommandEqualPartsAxis, "等分坐标" },
    { CommandPercentAxis, "百分比坐标" },
    { CommandLogAxis, "对数坐标" },
    { CommandGoldenAxis, "黄金分割坐标" },
};
constexpr Entry drawings[] = {
    { CommandHollowCandles, "K线(空心阳线)\tK" },
    { CommandSolidCandles, "K线(实心阳线)\tKR" },
    { CommandAmericanBars, "美国线\tBAR" },
    { CommandCloseLine, "收盘线\tCLOSE" },
    { CommandCloseSticks, "收盘站线\tSCLOSE" },
    { CommandTowerBars, "宝塔线\tMTOW" },
};
constexpr Entry adjustments[] = {
    { CommandAdjustForward, "前复权\tCtrl+V" },
    { CommandAdjustNone, "不复权" },
    {},
    { CommandAdjustBackward, "后复权(不推荐)\tCtrl+B" },
    { CommandAdjustFromDate, "定点复权\tCtrl+N" },
};
// The commands for the number of panes must follow each other without a gap, since all but the
// last are counted from the first.
constexpr Entry windows[] = {
    { CommandFirstPaneCount, "一个窗口\tAlt+1" },
    { CommandFirstPaneCount + 1, "两个窗口\tAlt+2" },
    { CommandFirstPaneCount + 2, "三个窗口\tAlt+3" },
    { CommandFirstPaneCount + 3, "四个窗口\tAlt+4" },
    { CommandFirstPaneCount + 4, "五个窗口\tAlt+5" },
    { CommandFirstPaneCount + 5, "六个窗口\tAlt+6" },
    { CommandFirstPaneCount + 6, "七个窗口\tAlt+7" },
    { CommandFirstPaneCount + 7, "八个窗口\tAlt+8" },
    { CommandFirstPaneCount + 8, "九个窗口\tAlt+9" },
    { CommandLastPaneCount, "十个窗口\tAlt+0" },
};
constexpr Entry mainIndicators[] = {
    { CommandReplaceMainIndicator, "选择主图指标" },
    { CommandTabKey, "显隐主图指标\tTAB" },
    {},
    { CommandAddMainIndicator, "叠加其它指标" },
};
constexpr Entry paneIndicators[] = {
    { CommandReplacePaneIndicator, "选择副图指标\tCtrl+I" },
    {},
    { CommandAddPaneIndicator, "叠加其它指标" },
};
// Nearly the same list as the next one, but for a click that met no selected line. Its last
// command removes the indicator of the pane, not the selection, and so it names no Del key.
constexpr Entry indicator[] = {
    { CommandIndicatorUsage, "指标用法注释\tAlt+R" },
    { CommandIndicatorParameters, "调整指标参数\tAlt+T" },
    { CommandEditFormula, "修改当前指标公式\tAlt+S" },
    { CommandSendIndicator, "发送当前指标" },
    { CommandRemoveIndicator, "删除当前指标" },
};
constexpr Entry selected[] = {
    { CommandIndicatorUsage, "指标用法注释\tAlt+R" },
    { CommandIndicatorParameters, "调整指标参数\tAlt+T" },
    { CommandEditFormula, "修改当前指标公式\tAlt+S" },
    { CommandSendIndicator, "发送当前指标" },
    { CommandRemoveSelected, "删除当前指标\tDel" },
};
// The commands are those of the list before; only the texts for changing and deleting differ. A
// new command for a selected formula has to go into all three lists.
constexpr Entry selectedSystem[] = {
    { CommandIndicatorUsage, "指标用法注释\tAlt+R" },
    { CommandIndicatorParameters, "调整指标参数\tAlt+T" },
    { CommandEditFormula, "修改交易系统公式\tAlt+S" },
    { CommandSendIndicator, "发送当前指标" },
    { CommandRemoveSelected, "删除交易系统指示\tDel" },
};
constexpr Entry selectedColors[] = {
    { CommandIndicatorUsage, "指标用法注释\tAlt+R" },
    { CommandIndicatorParameters, "调整指标参数\tAlt+T" },
    { CommandEditFormula, "修改五彩K线公式\tAlt+S" },
    { CommandSendIndicator, "发送当前指标" },
    { CommandRemoveSelected, "删除五彩K线\tDel" },
};
constexpr Entry signals[] = {
    { CommandTradeSystems, "交易系统指示\tCtrl+E" },
    { CommandColorKlines, "五彩K线指示\tCtrl+K" },
    {},
    { CommandClearSignals, "删除所有指示\tCtrl+H" },
};
constexpr Entry overlays[] = {
    { CommandChooseOverlay, "叠加指定品种\tCtrl+O" },
    { CommandRemoveOverlays, "删除叠加品种\tCtrl+G" },
    {},
    { CommandSecondInstrument, "双品种组合\tIns" },
};
constexpr Entry switches[] = {
    { CommandBack, "后退\tEsc" },
    { CommandHistoryBack, "前只品种\tBack" },
    { CommandHistoryForward, "后只品种\tShift+Back" },
    {},
    { CommandShowIntraday, "进入分时走势图\tF5" },
};
// These stand above the user's own templates, which AppendTemplates adds behind a separator.
constexpr Entry templateCommands[] = {
    { CommandManageTemplates, "指标模板管理" },
    {},
    { CommandSaveTemplate, "当前组合另存为模板" },
    { CommandBindTemplate, "当前品种绑定到模板" },
    { CommandUnbindTemplate, "取消当前品种绑定" },
};
// It begins with a separator because it follows the axes directly in the same menu. Two of the
// adjustments are repeated here, so both lists send the same commands.
constexpr Entry belowAxes[] = {
    {},
    { CommandFlipKline, "翻转坐标" },
    {},
    { CommandAdjustForward, "前复权\tCtrl+V" },
    { CommandAdjustNone, "不复权" },
};
// Ends with a separator, to stand apart from the history entries that come next. The lock gets its
// check mark in ShowContextMenu.
constexpr Entry belowTypes[] = { { CommandFlipKline, "翻转坐标" }, { CommandLockCursor, "锁定随动分析区" }, {} };
constexpr Entry history[] = { { CommandRangeStatistics, "区间统计\tCtrl+W" }, { CommandHistoryRecall, "历史同步回忆\tEnter" }, {} };
// Brings its separators along at both ends: above it are the groups, below it the items of the
// instrument.
constexpr Entry information[] = { {}, { CommandInfoMines, "信息地雷\t16" }, { CommandDiary, "投资日记\t17" }, {} };
constexpr Entry band[] = { { CommandSelectionStatistics, "区间统计" }, {}, { CommandShapeMatch, "形态匹配选股" } };

// This command has to stand in the main menu: while it is on, the right mouse button moves the picture and opens no menu.
const MenuEntry panEntry(CommandPanMode, "平移画面", CommandLockCursor);

void Append(CMenu& menu, std::span<const Entry> entries)
{
    // A separator has no text, so the null pointer is replaced by an empty string before it
    // reaches the menu.
    for (const Entry& entry : entries)
        menu.AppendMenu(entry.command ? MF_STRING : MF_SEPARATOR, entry.command, entry.text ? entry.text : "");
}

void AppendGroup(CMenu& menu, const char* text, std::span<const Entry> entries)
{
    CMenu inner;
    inner.CreatePopupMenu();
    Append(inner, entries);
    // The inner menu is handed over with all its entries, so it must be filled first and not be
    // touched afterwards.
    menu.AppendMenu(MF_STRING, std::move(inner), text);
}

void AppendTemplates(CMenu& menu)
{
    CMenu inner;
    inner.CreatePopupMenu();
    Append(inner, templateCommands);
    // Without templates the separator would stand at the end with nothing below it.
    if (!g_templates.empty())
        inner.AppendMenu(MF_SEPARATOR);
    // The command carries the index: the third template has CommandFirstTemplate + 2. So the list
    // must keep its order while the menu is open. A single & would underline the next letter, so
    // A&B is passed as A&&B to show as written.
    for (size_t i = 0; i < g_templates.size(); ++i)
        inner.AppendMenu(MF_STRING, CommandFirstTemplate + static_cast<int>(i), text::Replace(text::Field(g_templates[i].name), "&", "&&"));
    menu.AppendMenu(MF_STRING, std::move(inner), "指标模板");
}

void AppendPaneItems(CMenu& menu, bool isOfPrices, const CodeRecord* code)
{
    AppendGroup(menu, "切换操作", switches);
    menu.AppendMenu(MF_STRING, CommandBasicData, "基本资料\tF10");
    menu.AppendMenu(MF_SEPARATOR);
    // The price pane and the others differ in these groups and in the block further down; the rest
    // is shared. The two replace and add commands differ as well, because each acts on its own
    // kind of pane.
    if (isOfPrices)
        AppendGroup(menu, "主图指标", mainIndicators);
    else
        AppendGroup(menu, "副图指标", paneIndicators);
    AppendGroup(menu, isOfPrices ? "当前主图指标" : "当前副图指标", indicator);
    AppendTemplates(menu);
    menu.AppendMenu(MF_SEPARATOR);
    // Overlays, signals, the type of bars and the axis concern the price pane alone.
    if (isOfPrices) {
        AppendGroup(menu, "叠加品种", overlays);
        AppendGroup(menu, "专家系统指示", signals);
        AppendGroup(menu, "主图类型", drawings);
        AppendGroup(menu, "主图坐标", axes);
        Append(menu, belowTypes);
    }
    Append(menu, history);
    AppendGroup(menu, "分析周期", periods);
    AppendGroup(menu, "指标窗口个数", windows);
    AppendGroup(menu, "复权处理", adjustments);
    Append(menu, information);
    AppendInstrumentMenuItems(menu, code);
}

} // namespace

// Which menu belongs to the place that was clicked.
CFxtUnit::MenuZone CFxtUnit::MenuZoneAt(CPoint at) const
{
    // In this mode the right button moves the picture, so no place has a menu.
    if (m_panMode)
        return MenuZone::None;
    // The corner lies to the right of the panes and below them at once. It is tested before the
    // axis and the panes.
    if (at.x >= m_layout.GetPanesRect().right && at.y >= m_layout.GetPanesRect().bottom)
        return MenuZone::Period;
    if (m_layout.m_rcMainAxis.PtInRect(at))
        return MenuZone::Axis;
    const int pane = m_layout.PaneAt(at);
    // PaneAt gives a negative number outside the panes. This test comes first, so a selection does
    // not open its menu from elsewhere.
    if (pane < 0 || m_marks.selection.Is(ThunderMine)) // a double click opens it
        return MenuZone::None;
    // From here on the selection decides before the place does. It is taken as it stands, so the
    // click must have changed it before this is called.
    if (m_marks.selection.Is(IndicatorFormula) || m_marks.selection.Is(SpecialSeries))
        return MenuZone::Indicator;
    if (m_marks.selection.Is(SystemFormula))
        return MenuZone::TradeSystem;
    if (m_marks.selection.Is(ColorBarFormula))
        return MenuZone::ColorBars;
    // Slot 0 does not count as an overlay and gets the menu of its pane.
    if (m_marks.selection.Is(KlineSeries) && m_marks.selection.slot > 0)
        return MenuZone::Overlay;
    // Band is not among the results of this method; a caller that wants that menu names the zone
    // itself.
    return pane == 0 ? MenuZone::Prices : MenuZone::Pane;
}

void CFxtUnit::ShowContextMenu(MenuZone zone, CPoint at)
{
    if (!Host)
        return;
    CMenu menu;
    menu.CreatePopupMenu();
    switch (zone) {
    // Leaves before anything is shown, as the menu is still empty.
    case MenuZone::None: return;
    case MenuZone::Pane:
    case MenuZone::Prices: AppendPaneItems(menu, zone == MenuZone::Prices, Code); break;
    case MenuZone::Indicator: Append(menu, selected); break;
    case MenuZone::TradeSystem: Append(menu, selectedSystem); break;
    case MenuZone::ColorBars: Append(menu, selectedColors); break;
    case MenuZone::Period: Append(menu, periods); break;
    case MenuZone::Band: Append(menu, band); break;
    case MenuZone::Overlay: menu.AppendMenu(MF_STRING, CommandRemoveOverlays, "删除叠加品种\tCtrl+G"); break;
    case MenuZone::Axis:
        Append(menu, axes);
        Append(menu, belowAxes);
        break;
    }
    // The entry comes with the group of switches, which only the two pane menus have. For the
    // others there is no item to find, hence the test of the pointer.
    if (CMenu::Item* intraday = IsInLayout() ? menu.GetItem(CommandShowIntraday, MF_BYCOMMAND) : nullptr)
        intraday->text = "进入分时走势图"; // F5 makes this chart large
    // Done after the switch, when the entries exist. It runs for all zones, though only the price
    // menu holds this command.
    menu.CheckMenuItem(CommandLockCursor, g_charts.isCursorLocked ? MF_CHECKED : MF_UNCHECKED);
    // The items are brought up to date last, so that those added by AppendInstrumentMenuItems are
    // included, and before the menu appears.
    menu.UpdateItems(Host);
    TrackUnitMenu(menu, at, *this);
}

void CFxtUnit::ShowCellMenu(CPoint at)
{
    if (!Host)
        return;
    CMenu menu;
    menu.CreatePopupMenu();
    // A short fixed menu without zones: the place only says where it opens, and neither the pane
    // nor the selection changes its entries.
    menu.AppendMenu(MF_STRING, CommandEnlarge, "放大");
    menu.AppendMenu(MF_STRING, CommandSwitchChart, "分时/分析图切换\tF5");
    menu.AppendMenu(MF_STRING, CommandBasicData, "基本资料\tF10");
    menu.AppendMenu(MF_STRING, CommandQuotesPage, "报价分析");
    menu.AppendMenu(MF_SEPARATOR);
    AppendInstrumentMenuItems(menu, Code);
    // The same end as in ShowContextMenu: first update the finished menu through the host, then
    // show it.
    menu.UpdateItems(Host);
    TrackUnitMenu(menu, at, *this);
}
