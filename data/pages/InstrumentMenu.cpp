#include "data/pages/InstrumentMenu.h"

#include "data/controls/CodeMark.h"
#include "data/store/Marks.h"

namespace
{

constexpr int firstMark = 33751; // takes the mark away; the marks follow

CMenu BuildMarkMenu(const CodeRecord* code)
{
    CMenu menu;
    menu.CreatePopupMenu();
    for (int mark = 1; mark < TextMark; ++mark) {
        menu.AppendMenu(MF_STRING, firstMark + mark, std::string("标记") + GetMarkSymbol(mark));
        menu.SetItemColor(firstMark + mark, GetMarkColor(mark));
    }
    menu.AppendMenu(MF_STRING, firstMark + TextMark, "标记文字...");
    menu.AppendMenu(MF_SEPARATOR);
    menu.AppendMenu(code && code->mark ? MF_STRING : MF_GRAYED, firstMark, "清除标记");
    if (code && code->mark)
        menu.CheckMenuItem(firstMark + code->mark, MF_CHECKED);
    return menu;
}

} // namespace

void AppendInstrumentMenuItems(CMenu& menu, const CodeRecord* code)
{
    menu.AppendMenu(MF_STRING, 559, "所属板块\tCtrl+R");
    menu.AppendMenu(MF_STRING, 34067, "重仓持股基金\t36");
    menu.AppendMenu(MF_STRING, 34103, "上市公司网站\t37");
    menu.AppendMenu(MF_STRING, BuildMarkMenu(code), "标记当前证券");
    menu.AppendMenu(MF_SEPARATOR);
    menu.AppendMenu(MF_STRING, 32796, "加入到自选股\tAlt+Z");
    menu.AppendMenu(MF_STRING, 32795, "加入到板块股\tCtrl+Z");
    menu.AppendMenu(MF_STRING, 32797, "从板块中删除\tAlt+D");
}
