// The menu of the right button: by where it was pressed, with the commands that the page has for this chart.

#include "data/fxt/FxtUnit.h"
#include "data/pages/PageServices.h"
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
constexpr Entry indicator[] = { { 33045, "调整指标参数\tAlt+T" }, { 33254, "删除当前指标" } };
constexpr Entry selected[] = { { 33045, "调整指标参数\tAlt+T" }, { 33259, "删除当前指标\tDel" } };
constexpr Entry overlays[] = { { 33180, "叠加指定品种\tCtrl+O" }, { 571, "删除叠加品种\tCtrl+G" } };
constexpr Entry block[] = { {}, { 32796, "加入到自选股\tAlt+Z" }, { 32795, "加入到板块股\tCtrl+Z" }, { 32797, "从板块中删除\tAlt+D" } };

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
    } else if (m_selection.isActive && m_selection.kind == IndicatorFormula) {
        Append(menu, selected);
    } else {
        menu.AppendMenu(MF_STRING, 4331, "进入分时走势图\tF5");
        menu.AppendMenu(MF_STRING, 622, "基本资料\tF10");
        menu.AppendMenu(MF_SEPARATOR);
        AppendGroup(menu, pane == 0 ? "当前主图指标" : "当前副图指标", indicator);
        if (pane == 0) {
            if (g_pageServices.chooseInstrument)
                AppendGroup(menu, "叠加品种", overlays);
            AppendGroup(menu, "主图类型", drawings);
            AppendGroup(menu, "主图坐标", axes);
            menu.AppendMenu(MF_STRING, 33186, "翻转坐标");
        }
        menu.AppendMenu(MF_SEPARATOR);
        AppendGroup(menu, "分析周期", periods);
        AppendGroup(menu, "指标窗口个数", windows);
        AppendGroup(menu, "复权处理", adjustments);
        menu.AppendMenu(MF_STRING, 33263, "平移画面");
        Append(menu, block);
    }
    menu.UpdateItems(Host);
    CPoint screen = at + Rect.TopLeft();
    Host->ClientToScreen(&screen);
    CWnd* page = Host; // the command may replace this chart
    if (const int command = menu.TrackPopupMenu(TPM_RIGHTBUTTON | TPM_RETURNCMD, screen.x, screen.y, page))
        page->PostMessage(WM_COMMAND, static_cast<WPARAM>(command));
}
