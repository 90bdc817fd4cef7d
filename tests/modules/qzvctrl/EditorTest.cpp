#include "modules/qzvctrl/ScintillaWnd.h"
#include "tests/TemporaryFolder.h"

#include <gtest/gtest.h>

using namespace std::literals;

namespace
{

struct ScriptEditor : testing::Test
{
    void SetUp() override
    {
        parent.Create("Parent", {}, WS_POPUP, CRect(0, 0, 300, 200), nullptr, 0);
        ASSERT_TRUE(editor.Create({}, WS_CHILD, parent.GetClientRect(), &parent, 1));
    }
    CWnd parent;
    // Declared after parent so that it is destroyed first, while its parent still exists.
    CScintillaWnd editor;
};

} // namespace

TEST_F(ScriptEditor, ReplacesEachMatchOnce)
{
    struct Case
    {
        const char *find, *replacement;
        int flags, selectionEnd, count;
        const char* result;
    };
    // A selection end of 0 means the whole text; 4 takes in the first match but not the second.
    // Replaced text is not searched again, or the first case would never end. An empty search text
    // replaces nothing, and "^" matches only once although the start of the line is still there
    // after the insertion.
    for (const Case& it : { Case { "价", "价价", 0, 0, 2, "a价价 b价价" }, { "价", "", 0, 4, 1, "a b价" }, { "", "x", 0, 0, 0, "a价 b价" },
             { "\\([ab]\\)", "\\1\\1", SCFIND_REGEXP, 0, 2, "aa价 bb价" }, { "^", "#", SCFIND_REGEXP, 0, 1, "#a价 b价" } }) {
        editor.SetText("a价 b价");
        editor.SetSearchFlags(it.flags);
        editor.SetSelection(0, it.selectionEnd);
        EXPECT_EQ(editor.ReplaceAll(it.find, it.replacement, it.selectionEnd > 0), it.count) << it.result;
        EXPECT_EQ(editor.GetText(), it.result);
    }
}

TEST_F(ScriptEditor, FindsTextsAndBookmarksInAFile)
{
    const CTemporaryFolder folder;
    files::Replace(folder / "a.PY", "a价\r\nb\r\n价");
    ASSERT_TRUE(editor.LoadFile(folder / "a.PY"));
    EXPECT_TRUE(editor.SearchForward("价") && editor.SearchForward("价"));
    EXPECT_EQ(editor.GetCurrentLine(), 3);
    EXPECT_TRUE(editor.SearchBackward("价"));
    EXPECT_EQ(editor.GetSelectedText(), "价");
    editor.AddBookmark(1);
    editor.AddBookmark(3);
    EXPECT_LT(editor.FindPreviousBookmark(), 0);
    editor.FindNextBookmark();
    EXPECT_EQ(editor.GetCurrentLine(), 3);
    ASSERT_TRUE(editor.SaveFile(folder / "b"));
    // The saved file ends in a zero byte. The s suffix keeps it in the expected string, which
    // would otherwise stop before it.
    EXPECT_EQ(files::Read(folder / "b"), "a价\r\nb\r\n价\0"s);

    for (const auto& [extension, lexer] : { std::pair("PY", 2), { "mak", 3 }, { "e", 23 }, { "em", 41 }, { "txt", 1 } })
        EXPECT_EQ(CScintillaWnd::LexerForExtension(extension), lexer);
}

TEST_F(ScriptEditor, UnfoldsTheLineThatItGoesTo)
{
    editor.ApplyStandardSettings();
    editor.EditPython();
    const std::function<void()> ways[] = { [&] { editor.SearchForward("b"); }, [&] { editor.GotoLine(2); },
        [&] { editor.FindNextBookmark(); } };
    for (const auto& go : ways) {
        editor.SetText("if a:\n   b = 12\nc");
        editor.AddBookmark(2);
        // Fold levels come from the lexer, so the text must be coloured before its first line can
        // be folded.
        editor.Colourise();
        editor.SendMessage(SCI_TOGGLEFOLD, 0);
        // Makes sure that the line really is hidden; otherwise the check after go() would prove
        // nothing.
        ASSERT_FALSE(editor.SendMessage(SCI_GETLINEVISIBLE, 1));
        go();
        EXPECT_EQ(editor.GetCurrentLine(), 2);
        EXPECT_TRUE(editor.SendMessage(SCI_GETLINEVISIBLE, 1)) << &go - ways;
    }
}

TEST_F(ScriptEditor, TellsWhereTheCaretStandsAndTakesEditsBack)
{
    editor.ApplyStandardSettings();
    editor.EditPython();
    editor.SetText("if a:\n   b = 12\nc");
    editor.Colourise();
    const std::array<int, 4> expected[] = { { 1, 1, 0, 5 }, { 2, 8, 3, 2 },
        { 3, 1, 0, 11 } }; // line, column, columns that its fold is indented, style
    for (const auto& [position, place] : { std::pair(0, expected[0]), { 13, expected[1] }, { 16, expected[2] } }) {
        editor.GotoPos(position);
        EXPECT_EQ(
            (std::array { editor.GetCurrentLine(), editor.GetCurrentColumn(), editor.GetFoldLevel(), editor.GetCurrentStyle() }), place);
    }

    EXPECT_FALSE(editor.CanRedo());
    editor.GotoLine(3);
    // With nothing selected this inserts at the caret. The insertion has to come back in one undo
    // and return in one redo.
    editor.ReplaceSelection("价");
    editor.Undo();
    EXPECT_TRUE(editor.GetText().ends_with("\nc") && editor.CanRedo());
    editor.Redo();
    EXPECT_TRUE(editor.GetText().ends_with("\n价c"));

    editor.AddBookmark(2);
    EXPECT_TRUE(editor.HasBookmark(2) && !editor.HasBookmark(1));
    editor.DeleteBookmark(2);
    EXPECT_FALSE(editor.HasBookmark(2));
}
