/*
 * Builds the mark menus for one instrument or for a batch, and applies a chosen mark. Both menus
 * encode a numbered mark in its command id, as CommandRemoveMark plus the mark. ChangeCodeMark
 * writes plain marks at once and goes through a dialog for the text mark.
 */
#include "data/pages/CodeMarks.h"

#include "data/controls/CodeMark.h"
#include "data/ids/FrameCommands.h"
#include "data/pages/MarkTextDlg.h"
#include "data/store/blocks/Marks.h"

static void AppendNumberedMarks(CMenu& menu)
{
    // TextMark bounds the loop because it has its own menu item, which leads to the text dialog.
    for (int mark = 1; mark < TextMark; ++mark) {
        menu.AppendMenu(MF_STRING, CommandRemoveMark + mark, "标记" + std::to_string(mark));
        menu.SetItemColor(CommandRemoveMark + mark, GetMarkColor(mark));
    }
}

CMenu BuildMarkMenu(const CodeRecord* code)
{
    const bool isMarked = code && code->mark;
    CMenu menu;
    menu.AppendMenu(isMarked ? MF_STRING : MF_GRAYED, CommandRemoveMark, "取消标记");
    menu.AppendMenu(MF_SEPARATOR);
    menu.AppendMenu(MF_STRING, CommandTextMark, "标记文字\tCtrl+Q");
    AppendNumberedMarks(menu);
    menu.AppendMenu(MF_SEPARATOR);
    menu.AppendMenu(MF_STRING, CommandManageMarks, "标记管理");
    if (isMarked)
        menu.CheckMenuItem(CommandRemoveMark + code->mark, MF_CHECKED);
    return menu;
}

CMenu BuildBatchMarkMenu()
{
    CMenu menu;
    menu.AppendMenu(MF_STRING, CommandRemoveMark, "取消标记");
    menu.AppendMenu(MF_SEPARATOR);
    AppendNumberedMarks(menu);
    menu.AppendMenu(MF_STRING, CommandTextMark, "标记文字");
    return menu;
}

bool ChangeCodeMark(CWnd* owner, CodeRecord* code, int mark)
{
    if (mark != TextMark)
        return WriteCodeMark(code, mark);
    // The mark is remembered because a dialog left without OK still reports a change if code->mark
    // differs by then.
    const int before = code->mark;
    CMarkTextDlg dialog(owner);
    dialog.m_pCode = code;
    return dialog.DoModal() == IDOK ? WriteCodeTip(code, dialog.m_markText) : code->mark != before;
}
