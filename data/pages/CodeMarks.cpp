#include "data/pages/CodeMarks.h"

#include "data/controls/TextInputDlg.h"
#include "data/ids/FrameCommands.h"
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
    CTextInputDlg dialog(owner);
    dialog.Title = "标记文字";
    dialog.Prompt = text::Field(code->name);
    dialog.Text = GetCodeTipText(code).value_or(std::string());
    return dialog.DoModal() == IDOK && WriteCodeTip(code, dialog.Text);
}
