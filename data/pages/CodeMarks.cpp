#include "data/pages/CodeMarks.h"

#include "data/controls/TextInputDlg.h"
#include "data/store/Marks.h"
#include "platform/base/Text.h"

bool ChangeCodeMark(CWnd* owner, CodeRecord* code, int mark)
{
    if (mark == TextMark) {
        CTextInputDlg dialog(owner);
        dialog.Title = "标记文字";
        dialog.Prompt = text::Field(code->name);
        dialog.Text = GetCodeTipText(code).value_or(std::string());
        if (dialog.DoModal() != IDOK)
            return false;
        WriteCodeTip(code, dialog.Text);
    }
    WriteCodeMark(code, mark);
    return true;
}
