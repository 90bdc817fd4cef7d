// The menu of the right button: by where it was pressed, with the commands that the page has for this chart.

#include "data/fxt/FxtUnit.h"
#include "data/pages/InstrumentMenu.h"
#include "data/pages/PageServices.h"
#include "platform/base/Text.h"
#include "platform/ui/Menu.h"

#include <span>

namespace
{

struct Entry
{
    int command; // 0: a line
    const char* text;
};
constexpr Entry periods[] = {
    { 4200, "1分钟图\t91" }, { 4201, "5分钟图\t92" }, { 4202, "15分钟图\t93" }, { 4203, "30分钟图\t94" }, { 4204, "60分钟图\t95" }, { 4205, "多分钟图\t910" }, {},
    { 4206, "日线图\t96" }, { 4207, "周线图\t97" }, { 4208, "月线图\t98" }, { 4209, "多日线图\t99" }, { 4210, "季线图\t911" }, { 4211, "年线图\t912" }, {},
    { 4220, "常规周期图" }, { 4221, "涨跌周期图" }, { 4222, "圈叉图" },
};
constexpr Entry axes[] = {
    { 22211, "普通坐标" }, { 22212, "等比坐标" }, { 22213, "等分坐标" }, { 22214, "百分比坐标" }, { 22215, "对数坐标" }, { 22216, "黄金分割坐标" },
};
constexpr Entry drawings[] = {
    { 33762, "K线(空心阳线)\tK" }, { 33763, "K线(实心阳线)\tKR" }, { 33764, "美国线\tBAR" }, { 33765, "收盘线\tCLOSE" }, { 33766, "收盘站线\tSCLOSE" }, { 33767, "宝塔线\tMTOW" },
};
constexpr Entry adjustments[] = { { 33097, "前复权\tCtrl+V" }, { 33095, "不复权" }, {}, { 33096, "后复权(不推荐)\tCtrl+B" }, { 33098, "定点复权\tCtrl+N" } };
constexpr Entry windows[] = {
    { 4061, "一个窗口\tAlt+1" }, { 4062, "两个窗口\tAlt+2" }, { 4063, "三个窗口\tAlt+3" }, { 4064, "四个窗口\tAlt+4" }, { 4065, "五个窗口\tAlt+5" },
    { 4066, "六个窗口\tAlt+6" }, { 4067, "七个窗口\tAlt+7" }, { 4068, "八个窗口\tAlt+8" }, { 4069, "九个窗口\tAlt+9" }, { 4070, "十个窗口\tAlt+0" },
};
constexpr Entry mainIndicators[] = { { 33252, "选择主图指标" }, { 921, "显隐主图指标\tTAB" }, {}, { 33253, "叠加其它指标" } };
constexpr Entry paneIndicators[] = { { 34019, "选择副图指标\tCtrl+I" }, {}, { 34018, "叠加其它指标" } };
constexpr Entry indicator[] = { { 33064, "指标用法注释\tAlt+R" }, { 33045, "调整指标参数\tAlt+T" }, { 33255, "修改当前指标公式\tAlt+S" }, { 33254, "删除当前指标" } };
constexpr Entry selected[] = { { 33064, "指标用法注释\tAlt+R" }, { 33045, "调整指标参数\tAlt+T" }, { 33255, "修改当前指标公式\tAlt+S" }, { 33259, "删除当前指标\tDel" } };
constexpr Entry selectedSystem[] = { { 33064, "指标用法注释\tAlt+R" }, { 33045, "调整指标参数\tAlt+T" }, { 33255, "修改交易系统公式\tAlt+S" }, { 33259, "删除交易系统指示\tDel" } };
constexpr Entry selectedColors[] = { { 33064, "指标用法注释\tAlt+R" }, { 33045, "调整指标参数\tAlt+T" }, { 33255, "修改五彩K线公式\tAlt+S" }, { 33259, "删除五彩K线\tDel" } };
constexpr Entry signals[] = { { 33035, "交易系统指示\tCtrl+E" }, { 33036, "五彩K线指示\tCtrl+K" }, {}, { 33038, "删除所有指示\tCtrl+H" } };
constexpr Entry overlays[] = { { 33180, "叠加指定品种\tCtrl+O" }, { 571, "删除叠加品种\tCtrl+G" } };

void Append(CMenu& menu, std::span<const Entry> entries)
{
    for (const Entry& entry : entries)
        menu.AppendMenu(entry.command ? MF_STRING : MF_SEPARATOR, entry.command, entry.text ? entry.text : "");
}

void AppendGroup(CMenu& menu, const char* text, std::span<const Entry> entries)
{
    CMenu inner;
    inner.CreatePopupMenu();
    Append(inner, entries);
    menu.AppendMenu(MF_STRING, std::move(inner), text);
}

void AppendTemplates(CMenu& menu)
{
    constexpr int manageTemplates = 34107, saveTemplate = 34104, bindTemplate = 34105, unbindTemplate = 34106, firstTemplate = 34110;
    CMenu inner;
    inner.CreatePopupMenu();
    if (g_pageServices.manageTemplates)
        inner.AppendMenu(MF_STRING, manageTemplates, "指标模板管理");
    inner.AppendMenu(MF_STRING, saveTemplate, "当前组合另存为模板");
    if (!g_templates.empty()) {
        inner.AppendMenu(MF_STRING, bindTemplate, "当前品种绑定到模板");
        inner.AppendMenu(MF_STRING, unbindTemplate, "取消当前品种绑定");
        inner.AppendMenu(MF_SEPARATOR);
    }
    for (size_t i = 0; i < g_templates.size(); ++i)
        inner.AppendMenu(MF_STRING, firstTemplate + static_cast<int>(i), text::Field(g_templates[i].name));
    menu.AppendMenu(MF_STRING, std::move(inner), "指标模板");
}

} // namespace

void CFxtUnit::ShowContextMenu(CPoint at)
{
    if (!Host)
        return;
    CMenu menu;
    menu.CreatePopupMenu();
    const int pane = PaneAt(at);
    if (at.x >= m_rcDraw.right - m_axisWidth && at.y >= m_rcDraw.bottom - TimeAxisHeight) {
        Append(menu, periods);
    } else if (m_rcMainAxis.PtInRect(at)) {
        Append(menu, axes);
        Append(menu, std::initializer_list<Entry> { {}, { 33186, "翻转坐标" }, {}, { 33097, "前复权\tCtrl+V" }, { 33095, "不复权" } });
    } else if (pane < 0) {
        return;
    } else if (m_selection.isActive && (m_selection.kind == IndicatorFormula || m_selection.kind == SpecialSeries)) {
        Append(menu, selected);
    } else if (m_selection.isActive && m_selection.kind == SystemFormula) {
        Append(menu, selectedSystem);
    } else if (m_selection.isActive && m_selection.kind == ColorBarFormula) {
        Append(menu, selectedColors);
    } else if (m_selection.isActive && m_selection.kind == ThunderMine) {
        return; // a double click opens it
    } else if (m_selection.isActive && m_selection.kind == KlineSeries && m_selection.slot > 0) {
        menu.AppendMenu(MF_STRING, 571, "删除叠加品种\tCtrl+G");
    } else {
        menu.AppendMenu(MF_STRING, 4331, "进入分时走势图\tF5");
        menu.AppendMenu(MF_STRING, 622, "基本资料\tF10");
        menu.AppendMenu(MF_SEPARATOR);
        if (pane == 0)
            AppendGroup(menu, "主图指标", mainIndicators);
        else
            AppendGroup(menu, "副图指标", paneIndicators);
        AppendGroup(menu, pane == 0 ? "当前主图指标" : "当前副图指标", indicator);
        AppendTemplates(menu);
        if (pane == 0) {
            menu.AppendMenu(MF_SEPARATOR);
            if (g_pageServices.chooseInstrument)
                AppendGroup(menu, "叠加品种", overlays);
            AppendGroup(menu, "专家系统指示", signals);
            AppendGroup(menu, "主图类型", drawings);
            AppendGroup(menu, "主图坐标", axes);
            menu.AppendMenu(MF_STRING, 33186, "翻转坐标");
        }
        menu.AppendMenu(MF_SEPARATOR);
        AppendGroup(menu, "分析周期", periods);
        AppendGroup(menu, "指标窗口个数", windows);
        AppendGroup(menu, "复权处理", adjustments);
        menu.AppendMenu(MF_STRING, 33263, "平移画面");
        menu.AppendMenu(MF_SEPARATOR);
        AppendInstrumentMenuItems(menu, Code);
    }
    TrackMenu(menu, at);
}

void CFxtUnit::ShowCellMenu(CPoint at)
{
    if (!Host)
        return;
    CMenu menu;
    menu.CreatePopupMenu();
    menu.AppendMenu(MF_STRING, 33275, "放大");
    menu.AppendMenu(MF_STRING, 33295, "分时/分析图切换\tF5");
    menu.AppendMenu(MF_STRING, 622, "基本资料\tF10");
    menu.AppendMenu(MF_SEPARATOR);
    AppendInstrumentMenuItems(menu, Code);
    TrackMenu(menu, at);
}

void CFxtUnit::TrackMenu(CMenu& menu, CPoint at)
{
    menu.UpdateItems(Host);
    CPoint screen = at + Rect.TopLeft();
    Host->ClientToScreen(&screen);
    TrackPageMenu(menu, screen, Host); // the command may replace this chart
}
