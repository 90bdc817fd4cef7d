/*
 * Puts a Scintilla editor into a dialog and works it by messages, keys and clicks. The fixture
 * sets code page 936 and plain line feeds, so positions are GBK bytes and line ends count one. The
 * dialog keeps the editor's notifications, and Told picks one field from those of one kind. Tests
 * cover positions, searching, typing, colour schemes and folding.
 */
#include "platform/ui/Robot.h"
#include "platform/ui/Scintilla.h"
#include "platform/ui/Theme.h"
#include "platform/ui/Ui.h"

#include <gtest/gtest.h>

namespace
{

constexpr int EditorDialog = 31000;
const templates::Source g_template(
    "ScriptEditorTest.rc", "31000 DIALOG 0, 0, 300, 160\nBEGIN\nDEFPUSHBUTTON \"OK\", 1, 5, 140, 50, 14\nEND\n");

// Notes an attempt to end it instead of closing, so a test can tell whether Return or Escape got
// past the editor.
struct CEditorDialog : CDialog
{
    std::vector<SCNotification> notices;
    bool isEnded = false;

    void OnOK() override { isEnded = true; }
    void OnCancel() override { isEnded = true; }
    bool OnNotify(WPARAM, LPARAM lParam, LRESULT*) override
    {
        // Copied, because the record behind lParam belongs to the sender and need not last beyond
        // the call.
        notices.push_back(*reinterpret_cast<SCNotification*>(lParam));
        return true;
    }
};

class ScriptEditor : public testing::Test
{
protected:
    void SetUp() override
    {
        // Has to come first: loading the library registers the window class that the editor is
        // created with.
        ASSERT_TRUE(LoadLibrary("scilexer.dll"));
        ASSERT_TRUE(dialog.Create(EditorDialog, nullptr));
        dialog.ShowWindow(SW_SHOW);
        ASSERT_TRUE(editor.Create(ScintillaClass, "", WS_CHILD | WS_VISIBLE, CRect(5, 5, 400, 200), &dialog, 2, WS_EX_CLIENTEDGE));
        Send(SCI_SETCODEPAGE, 936);
        Send(SCI_SETEOLMODE, SC_EOL_LF);
        editor.SetFocus();
        robot.Rest();
    }

    LRESULT Send(std::uint32_t message, LPARAM wParam = 0, LPARAM lParam = 0) { return editor.SendMessage(message, wParam, lParam); }
    LRESULT SendWith(std::uint32_t message, LPARAM wParam, const void* data)
    {
        return Send(message, wParam, reinterpret_cast<LPARAM>(data));
    }

    // Values come in the order the notices arrived; an empty list means there was none of that
    // kind.
    std::vector<int> Told(int code, int SCNotification::*field) const
    {
        std::vector<int> values;
        for (const SCNotification& notice : dialog.notices)
            if (notice.nmhdr.code == code)
                values.push_back(notice.*field);
        return values;
    }

    CRobot robot;
    CEditorDialog dialog;
    CWnd editor;
};

TEST_F(ScriptEditor, CountsPositionsInGbkBytes)
{
    SendWith(SCI_SETTEXT, 0, "{收盘}+1\n(亄)"); // the second byte of the last character is '{'
    // The braces are at 0 and 5, the line feed at 8, the round brackets at 9 and 12. Position 11
    // is the second half of a character, so its '{' byte must not count as a brace.
    EXPECT_EQ(Send(SCI_GETLENGTH), 13);
    EXPECT_EQ(Send(SCI_BRACEMATCH, 5), 0);
    EXPECT_EQ(Send(SCI_BRACEMATCH, 9), 12);
    EXPECT_EQ(Send(SCI_BRACEMATCH, 11), -1);
    EXPECT_EQ(Send(SCI_BRACEMATCH, -1), -1);
    EXPECT_EQ(Send(SCI_LINEFROMPOSITION, 9), 1);
    // Position 4 is inside the character at 3 and goes back to its start; 99 is cut to the length.
    for (const auto& [wanted, reached] : { std::pair(3, 3), std::pair(4, 3), std::pair(99, 13) }) {
        Send(SCI_GOTOPOS, wanted);
        EXPECT_EQ(Send(SCI_GETCURRENTPOS), reached);
    }

    char buffer[6];
    // Five bytes include the closing null, which leaves four. The brace and one character take
    // three, and half of the next is not copied.
    EXPECT_EQ(SendWith(SCI_GETTEXT, 5, buffer), 3);
    EXPECT_STREQ(buffer, "{收");
    Send(SCI_SETSEL, 1, 5);
    SendWith(SCI_GETSELTEXT, 0, buffer);
    EXPECT_STREQ(buffer, "收盘");
    Send(SCI_TARGETFROMSELECTION);
    EXPECT_EQ(SendWith(SCI_REPLACETARGET, -1, "成交量"), 6);
    EXPECT_EQ(editor.GetWindowText(), "{成交量}+1\n(亄)");
    Send(SCI_UNDO);
    EXPECT_EQ(editor.GetWindowText(), "{收盘}+1\n(亄)");
}

TEST_F(ScriptEditor, SearchesBothWaysAndReplaces)
{
    editor.SetWindowText("收盘+开盘+收盘");
    // The words start at 0, 5 and 10. A start beyond the end searches backwards, so 14 to 0 finds
    // 10 and 9 to 0 finds 0. When nothing is found, chrgText stays zero.
    for (const auto& [from, to, found] : { std::tuple(0, 14, 0), std::tuple(1, 14, 10), std::tuple(11, 14, -1), std::tuple(14, 0, 10),
             std::tuple(9, 0, 0), std::tuple(-1, 0, -1) }) {
        TextToFind wanted { .chrg = { from, to }, .lpstrText = "收盘" };
        EXPECT_EQ(SendWith(SCI_FINDTEXT, 0, &wanted), found) << from;
        EXPECT_EQ(wanted.chrgText.cpMax, found < 0 ? 0 : found + 4) << from;
    }
    Send(SCI_SETSEARCHFLAGS, SCFIND_REGEXP);
    Send(SCI_SETTARGETSTART, 4);
    Send(SCI_SETTARGETEND, 14);
    // The pattern is the first 8 bytes: two for each escaped bracket and each character. What
    // follows shows that the length is obeyed, not the null.
    EXPECT_EQ(SendWith(SCI_SEARCHINTARGET, 8, "\\(开\\)盘 and no further"), 5);
    // \1 puts back what the brackets matched, giving three characters, thus 6 bytes.
    EXPECT_EQ(SendWith(SCI_REPLACETARGETRE, -1, "今\\1价"), 6);
    EXPECT_EQ(editor.GetWindowText(), "收盘+今开价+收盘");
}

TEST_F(ScriptEditor, TakesAllKeysInADialogAndTellsWhatWasTyped)
{
    robot.Type("中a");
    for (const int key : { VK_RETURN, VK_TAB, VK_ESCAPE })
        robot.Key(key);
    robot.Rest();
    EXPECT_EQ(editor.GetWindowText(), "中a\n\t");
    EXPECT_FALSE(dialog.isEnded);
    // A typed character is told as one number, both GBK bytes together. The tab is inserted but
    // not told here; the positions below include it at 4.
    EXPECT_EQ(Told(SCN_CHARADDED, &SCNotification::ch), (std::vector { 0xD6D0, int { 'a' }, int { '\n' } }));
    EXPECT_EQ(Told(SCN_MODIFIED, &SCNotification::position), (std::vector { 0, 2, 3, 4 }));
    EXPECT_FALSE(Told(SCN_UPDATEUI, &SCNotification::position).empty());

    // The pasted CR LF becomes the line feed set in SetUp.
    SetClipboardText("量\r\n");
    robot.Key('V', CRobot::Control);
    EXPECT_EQ(editor.GetWindowText(), "中a\n\t量\n");

    // Queued before the click, as the letter is meant for the menu that the right button opens; it
    // undoes the paste.
    robot.Later([&] { robot.Key('U'); });
    robot.Click(editor, { 100, 100 }, VK_RBUTTON);
    EXPECT_TRUE(robot.WaitUntil([&] { return editor.GetWindowText() == "中a\n\t"; }));
}

TEST_F(ScriptEditor, FollowsTheSchemeWhileItIsOpen)
{
    // The theme is shared by the whole program, so it is put back at the end.
    const Theme before = GetTheme();
    Send(SCI_STYLESETFORE, 0, RGB(0, 0, 0));
    editor.SetWindowText("████████████████");
    // Goes both ways, so colours left over from the previous scheme would show.
    for (const Theme& theme : { DarkTheme, LightTheme, DarkTheme }) {
        SetTheme(theme);
        robot.Rest();
        CBitmap picture;
        robot.TakePicture(editor, &picture);
        CDC dc;
        dc.CreateCompatibleDC(nullptr);
        dc.SelectObject(&picture);
        EXPECT_EQ(dc.GetPixel(200, 100), theme.window);

        bool hasInk = false;
        // Black was set for the style by hand: the dark scheme must replace it with its text
        // colour, while the light one keeps it.
        for (int x = 60; x < 90; ++x)
            hasInk |= dc.GetPixel(x, 10) == (theme.isDark ? theme.text : RGB(0, 0, 0));
        EXPECT_TRUE(hasInk);
    }
    SetTheme(before);
}

TEST_F(ScriptEditor, ColoursAndFoldsAScript)
{
    constexpr int keywordStyle = 5, foldMargin = 2, marginWidth = 16;
    Send(SCI_SETLEXER, SCLEX_PYTHON);
    SendWith(SCI_SETKEYWORDS, 0, "if\treturn");
    SendWith(SCI_SETPROPERTY, reinterpret_cast<LPARAM>("fold"), "1");
    for (const int margin : { 0, 1, foldMargin })
        Send(SCI_SETMARGINWIDTHN, margin, marginWidth);
    Send(SCI_SETMARGINMASKN, foldMargin, SC_MASK_FOLDERS);
    Send(SCI_SETMARGINSENSITIVEN, foldMargin, true);
    editor.SetWindowText("# 涨跌\nif a:\n   return 1\n");
    Send(SCI_COLOURISE, 0, -1);
    // The first line takes 2 + 4 + 1 = 7 bytes, so "if" starts at 7 and the name after it is at
    // 10.
    EXPECT_EQ(Send(SCI_GETSTYLEAT, 7), keywordStyle);
    EXPECT_NE(Send(SCI_GETSTYLEAT, 10), keywordStyle);

    // 2 * 16 + 8 = 40 lies in the middle of the third margin, on the line of position 7.
    robot.Click(editor, CPoint(foldMargin * marginWidth + 8, static_cast<int>(Send(SCI_POINTYFROMPOSITION, 0, 7)) + 8));
    EXPECT_EQ(Told(SCN_MARGINCLICK, &SCNotification::margin), std::vector { foldMargin });
    EXPECT_EQ(Told(SCN_MARGINCLICK, &SCNotification::position), std::vector { 7 });
    Send(SCI_TOGGLEFOLD, 1);
    EXPECT_FALSE(Send(SCI_GETLINEVISIBLE, 2));
}

} // namespace
