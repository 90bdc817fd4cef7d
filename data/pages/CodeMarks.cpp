#include "data/pages/CodeMarks.h"

#include "data/controls/TextInputDlg.h"
#include "data/store/blocks/Marks.h"
#include "platform/base/Text.h"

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
