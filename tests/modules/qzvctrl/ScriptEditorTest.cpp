/*
 * Checks the script editor as a user works with it, by keys, context menu and dialogs, in a
 * visible host window. Show loads a script, Status reads the status line and Choose picks a menu
 * entry; each lets the robot rest so that messages are handled first. Whatever may wait for an
 * answer has its keys queued with Later beforehand. Positions count bytes, and a Chinese character
 * takes two here.
 */
#include "modules/qzvctrl/ScriptEditor.h"
#include "platform/base/Files.h"
#include "platform/ui/Robot.h"

#include <gtest/gtest.h>

namespace
{

class ScriptEditorWindow : public testing::Test
{
protected:
    static constexpr int EditorId = 7;

    ScriptEditorWindow()
    {
        dialog.Create("EditorHost", "", WS_OVERLAPPED | WS_VISIBLE, { 300, 300, 800, 600 }, nullptr, 0);
        EXPECT_TRUE(editor.Create(dialog.GetClientRect(), &dialog, EditorId));
        Show("ab价\nab\n\nx价价");
    }
    void Show(const char* script)
    {
        editor.ShowScript(script);
        robot.Rest();
    }
    std::string Status()
    {
        robot.Rest();
        // The status line is a window of its own, the next sibling of the editor.
        return editor.GetNextSibling()->GetWindowText();
    }
    // From the menu, by the letter of its entry; one that is greyed does nothing.
    void Choose(char entry, const std::function<void()>& inItsDialog = CMenu::EndTracking)
    {
        robot.Later([&] {
            // Queued before the key, since the entry may open a dialog that must be answered
            // before the key call returns. By default it ends the menu, which a greyed entry would
            // leave open.
            robot.Later(inItsDialog);
            robot.Key(entry);
        });
        robot.Click(editor, { 150, 100 }, VK_RBUTTON);
        robot.Rest();
    }

    CRobot robot;
    CWnd dialog;
    CScriptEditor editor;
};

} // namespace

TEST_F(ScriptEditorWindow, TellsWhereTheCaretStandsAndHowItWrites)
{
    EXPECT_EQ(Status(), "第1行  第1列  插入");
    robot.Key(VK_DOWN);
    robot.Key(VK_END);
    robot.Key(VK_INSERT);
    EXPECT_EQ(Status(), "第2行  第3列  改写");
    Choose('O');
    EXPECT_EQ(Status(), "第2行  第3列  插入");
}

TEST_F(ScriptEditorWindow, AnotherScriptHasNoPastAndNoBookmarks)
{
    robot.Key(VK_F2, CRobot::Control);
    robot.Type("x");
    Choose('U');
    EXPECT_EQ(editor.GetText(), "ab价\nab\n\nx价价");
    Choose('R');
    EXPECT_EQ(editor.GetText(), "xab价\nab\n\nx价价");

    Show("second");
    // The new script starts without undo history, so this must not bring back the old text.
    Choose('U');
    EXPECT_EQ(editor.GetText(), "second");
    EXPECT_FALSE(editor.HasBookmark(1));
}

TEST_F(ScriptEditorWindow, KeysGoRoundTheBookmarks)
{
    robot.Key(VK_F2); // there is none yet
    EXPECT_EQ(editor.GetCurrentLine(), 1);
    robot.Key(VK_F2, CRobot::Control);
    editor.GotoLine(3);
    const int symbolMargin = 16 / 2 + static_cast<int>(editor.SendMessage(SCI_GETMARGINWIDTHN, 0));
    robot.Click(editor, { symbolMargin, static_cast<int>(editor.SendMessage(SCI_POINTYFROMPOSITION, 0, editor.GetCurrentPos())) + 4 });
    editor.GotoLine(2);
    // With bookmarks on 1 and 3 and the caret on 2, F2 goes to 3 and then round the end to 1;
    // Shift goes back round the start to 3.
    for (const auto& [modifiers, line] :
        { std::pair(CRobot::Plain, 3), { CRobot::Plain, 1 }, { CRobot::Shift, 3 }, { CRobot::Shift, 1 }, { CRobot::Plain, 3 } }) {
        robot.Key(VK_F2, modifiers);
        EXPECT_EQ(editor.GetCurrentLine(), line);
    }
    Choose('B');
    EXPECT_FALSE(editor.HasBookmark(3));
}

TEST_F(ScriptEditorWindow, FindsRoundTheEndAndReplaces)
{
    robot.Key('F', CRobot::Control);
    robot.Type("价");
    const auto selected = [&] { return std::pair(editor.GetSelectionStart(), editor.GetSelectionEnd()); };
    CWnd& search = *CWnd::GetActiveWindow();
    // The matches start at bytes 2, 10 and 12. Each search goes on from the end of the last match,
    // so the neighbour at 12 is not missed, and after it comes the first again.
    for (const int start : { 2, 10, 12, 2 }) { // two of them side by side
        robot.Key(VK_RETURN);
        EXPECT_EQ(selected(), std::pair(start, start + 2));
    }
    search.SetDlgItemText(CScriptSearch::ReplacementEdit, "价格");
    search.SendMessage(WM_COMMAND, CScriptSearch::ReplaceButton);
    EXPECT_EQ(editor.GetText(), "ab价格\nab\n\nx价价");
    // The replacement is two bytes longer, so the match from 10 now stands at 12, and it is
    // selected at once.
    EXPECT_EQ(selected(), std::pair(12, 14));
    search.SendMessage(WM_COMMAND, CScriptSearch::PreviousButton);
    EXPECT_EQ(selected(), std::pair(2, 4));

    std::string told;
    const auto answer = [&] {
        auto* box = CWnd::GetActiveWindow();
        // Collects the message without the captions of the buttons.
        for (CWnd* child = box->GetFirstChild(); child; child = child->GetNextSibling())
            told += child->GetClassName() == "Button" ? "" : child->GetWindowText();
        robot.Key(VK_RETURN);
    };
    // The message box waits for an answer, so the answer is queued before the button's command is
    // sent.
    robot.Later(answer);
    search.SetDlgItemText(CScriptSearch::WantedEdit, "价");
    search.SendMessage(WM_COMMAND, CScriptSearch::ReplaceAllButton);
    EXPECT_EQ(editor.GetText(), "ab价格格\nab\n\nx价格价格");
    robot.Key(VK_ESCAPE);
    robot.Key('Z', CRobot::Control); // all at once
    EXPECT_EQ(editor.GetText(), "ab价格\nab\n\nx价价");

    editor.SetSelection(0, 2);
    // Opening the search takes over the selected "ab", and F3 goes on with it after the dialog is
    // closed. The next "ab" starts at byte 7, after the longer first line.
    robot.Key('F', CRobot::Control);
    robot.Key(VK_ESCAPE);
    robot.Key(VK_F3);
    EXPECT_EQ(selected(), std::pair(7, 9));
    Show("c");
    robot.Later(answer);
    robot.Key(VK_F3, CRobot::Shift);
    EXPECT_EQ(told, "已替换3处找不到\"ab\"");
}

TEST_F(ScriptEditorWindow, GoesToALineThatIsThere)
{
    robot.Later([&] {
        robot.Type("5");
        // Queued before the Return that brings up the message. The dialog stays open, and the 4
        // typed next replaces the 5.
        robot.Later([&] { robot.Key(VK_RETURN); }); // the message that there are four
        robot.Key(VK_RETURN);
        robot.Type("4");
        robot.Key(VK_RETURN);
    });
    robot.Key('G', CRobot::Control);
    EXPECT_EQ(editor.GetCurrentLine(), 4);
    // Two line numbers are named; the one in the last brackets counts. A message without a number
    // leaves the caret alone.
    editor.GotoFault("SyntaxError: unterminated triple-quoted string literal (detected at line 4) (line 2)");
    EXPECT_EQ(editor.GetCurrentLine(), 2);
    editor.GotoFault("ZeroDivisionError");
    EXPECT_EQ(editor.GetCurrentLine(), 2);
}

TEST_F(ScriptEditorWindow, ANewLineContinuesTheOneBefore)
{
    struct Case
    {
        const char *script, *typed, *result;
        int caret;
    };
    // The semicolon shows where the caret lands. A colon at the end of code indents one tab more,
    // but one inside a comment does not. Breaking a comment repeats its sign on the new line,
    // while a break just before the sign adds none. At position 0 no indentation stands before the
    // caret, so none is copied.
    for (const auto& [script, typed, result, caret] : {
             Case { "", "if 1:", "if 1:\n\t;", 5 },
             { "if 1:\n  价", "", "if 1:\n  价\n  ;", 10 },
             { "  a # 价:", "", "  a # 价:\n  ;", 9 },
             { "a #价格", "", "a #价\n# ;格", 5 },
             { "a #b", "", "a \n;#b", 2 },
             { "  a", "", "\n;  a", 0 },
         }) {
        Show(script);
        editor.GotoPos(caret);
        robot.Type(typed);
        robot.Key(VK_RETURN);
        robot.Type(";");
        EXPECT_EQ(editor.GetText(), result);
    }
}

TEST_F(ScriptEditorWindow, FoldsTheBlockThatTheCaretIsIn)
{
    Show("if 1:\n\t2\n\t3\n4");
    const auto isFolded = [&] { return !editor.SendMessage(SCI_GETLINEVISIBLE, 2); };
    for (const int line : { 1, 2, 4 }) {
        editor.GotoLine(line);
        Choose('E');
        EXPECT_EQ(isFolded(), line != 4) << line;
        editor.GotoLine(3);
    }
}

TEST_F(ScriptEditorWindow, ShowsFoldedLinesThatAnEditReaches)
{
    const std::function<void()> edits[] = {
        [&] { robot.Type("3"); }, // with the caret in the block
        [&] { robot.Key(VK_HOME, CRobot::Control); robot.Key(VK_END, CRobot::Shift); robot.Key(VK_DELETE); robot.Key(VK_DELETE); },
    };
    for (const auto& edit : edits) {
        Show("if 1:\n\t2\n4");
        editor.GotoLine(2);
        editor.SendMessage(SCI_TOGGLEFOLD, 0);
        ASSERT_FALSE(editor.SendMessage(SCI_GETLINEVISIBLE, 1));
        edit();
        robot.Rest();
        for (int line = 0; line < editor.GetLineCount(); ++line)
            EXPECT_TRUE(editor.SendMessage(SCI_GETLINEVISIBLE, line)) << &edit - edits;
    }
}

TEST_F(ScriptEditorWindow, KeepsTheChosenFont)
{
    const auto textWidth = [](CScriptEditor& any) { return any.SendMessage(SCI_TEXTWIDTH, 0, reinterpret_cast<LPARAM>("return 1")); };
    const LRESULT before = textWidth(editor);
    // Accepting the dialog unchanged must keep the font as it is.
    Choose('S', [&] { robot.Key(VK_RETURN); });
    EXPECT_EQ(textWidth(editor), before);
    Choose('S', [&] {
        robot.Key(VK_TAB);
        robot.Key(VK_END); // the largest
        robot.Key(VK_RETURN);
    });
    EXPECT_GT(textWidth(editor), 2 * before);

    CScriptEditor next;
    next.Create(dialog.GetClientRect(), &dialog, EditorId + 1);
    // A second editor starts with the font that the first one saved.
    EXPECT_EQ(textWidth(next), textWidth(editor));
    // Removes the saved font, or later editors would start with the largest one.
    files::Delete(files::UserDataFolder() + "ScriptEditor.ini");
}
