#include "data/pages/CodeMarks.h"

#include "data/ids/FrameCommands.h"
#include "data/pages/MarkTextDlg.h"
#include "data/store/blocks/Marks.h"
#include "platform/base/Text.h"

CMenu BuildMarkMenu()
{
    CMenu menu;
    for (int mark = 1; mark < TextMark; ++mark)
        menu.AppendMenu(MF_STRING, CommandRemoveMark + mark, text::Format("标记%s", GetMarkSymbol(mark)));
    menu.AppendMenu(MF_STRING, CommandTextMark, "标记文字...");
    menu.AppendMenu(MF_SEPARATOR);
    menu.AppendMenu(MF_STRING, CommandRemoveMark, "取消标记");
    return menu;
}

bool ChangeCodeMark(CWnd* owner, CodeRecord* code, int mark)
{
    if (mark != TextMark)
        return WriteCodeMark(code, mark);
    const int before = code->mark;
    CMarkTextDlg dialog(owner);
    dialog.m_pCode = code;
    return dialog.DoModal() == IDOK ? WriteCodeTip(code, dialog.m_markText) : code->mark != before;
}
