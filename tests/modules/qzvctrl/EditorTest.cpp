#include "modules/qzvctrl/ScintillaWnd.h"
#include "modules/qzvctrl/Tokenizer.h"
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
    EXPECT_EQ(files::Read(folder / "b"), "a价\r\nb\r\n价\0"s);

    for (const auto& [extension, lexer] : { std::pair("PY", 2), { "mak", 3 }, { "e", 23 }, { "em", 41 }, { "txt", 1 } })
        EXPECT_EQ(CScintillaWnd::LexerForExtension(extension), lexer);
}

TEST(Tokenizer, ReadsQuotedTextsNumbersAndTruths)
{
    CTokenizer tokens("\"x;\";y;1,5;TRUE;0;yes;seven", ";");
    EXPECT_EQ(tokens.NextQuotedToken(true), "x;");
    EXPECT_EQ(tokens.NextToken(), "y");
    EXPECT_EQ(tokens.NextDouble(), 1.5);
    EXPECT_TRUE(tokens.NextBool(false));
    EXPECT_FALSE(tokens.NextBool(true));
    EXPECT_TRUE(tokens.NextBool(true));
    EXPECT_EQ(tokens.NextInt(-1), -1);
    EXPECT_EQ(tokens.NextQuotedToken(true, "end"), "end");
}
