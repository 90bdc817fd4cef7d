/*
 * Marks an instrument with a text through the real dialog and takes the mark away again, while the
 * robot types and presses the buttons.
 */
#include "data/pages/CodeMarks.h"
#include "data/pages/MarkTextDlg.h"
#include "data/store/blocks/Marks.h"
#include "platform/ui/Robot.h"
#include "tests/MadeMarket.h"

TEST(MarkText, IsWrittenOnAndTakenAway)
{
    const CMadeMarket market;
    CodeRecord* code = g_stockTable->GetCodeRecord(g_stockTable->GetCodeIndex("000001", 0));
    // The input is queued first, because ChangeCodeMark does not return before the dialog has
    // closed.
    const auto edit = [code](const char* typed, std::vector<int> buttons) {
        CRobot().Later([=] {
            CRobot().Type(typed);
            for (const int button : buttons)
                CWnd::GetActiveWindow()->SendMessage(WM_COMMAND, static_cast<WPARAM>(button), 0);
        });
        return ChangeCodeMark(nullptr, code, TextMark);
    };
    EXPECT_FALSE(edit("  ", { IDOK, IDCANCEL }));
    EXPECT_TRUE(edit(" 低吸", { IDOK }));
    EXPECT_TRUE(edit("高抛 ", { IDOK }));
    // The second text went behind the first, without the blanks typed around them.
    EXPECT_EQ(GetCodeTipText(code), "低吸高抛");
    EXPECT_TRUE(edit("", { CMarkTextDlg::DeleteButton }));
    EXPECT_EQ(code->mark, 0);
}
