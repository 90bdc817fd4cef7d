/*
 * Feeds the XML and HTML readers with sound, broken and hostile text. Sound XML becomes a tree,
 * from which a table is made; XML that isn't well-formed has to yield nothing. HTML gives a run of
 * pieces instead, and broken HTML only has to come back from the reader.
 */
#include "modules/common/Markup.h"

#include <gtest/gtest.h>

namespace
{

TEST(Markup, MakesATableOfTheLongestList)
{
    const auto document = ReadXml(
        "<?xml version='1.0'?><!-- 说明 --><a><head t='1'/><rows><r code=\"600000\" name='A&amp;B'/><r code='1'><价格>8.8</价格></r>\n<r>备注</r></rows></a>\n");
    ASSERT_TRUE(document);
    const TextTable table = MakeTable(*document);
    // The three children of rows outnumber the two of a, so they become the lines. Columns stand
    // in the order in which attributes and inner elements first appear; an element with bare text
    // gets a column of its own name.
    EXPECT_EQ(table.columns, (std::vector<std::string> { "code", "name", "价格", "r" }));
    ASSERT_EQ(table.rows.size(), 3u);
    EXPECT_EQ(table.rows[0], (std::vector<std::string> { "600000", "A&B", "", "" }));
    EXPECT_EQ(table.rows[1][2], "8.8");
    EXPECT_EQ(table.rows[2][3], "备注");
}

TEST(Markup, RefusesWhatIsNotWellFormed)
{
    for (const std::string_view text :
        std::initializer_list<std::string_view> { "", "text", "<a>", "<a></b>", "<a x></a>", "<a x='1", "<a/><b/>", "<a><!-- ", "<" })
        EXPECT_FALSE(ReadXml(text)) << text;
}

TEST(Markup, RefusesEndlessNestingInAnyDisguise)
{
    for (const char* level : { "<a>", "<a x='/>'>", "<a><!--</a>-->", "<a><![CDATA[</a>]]>", "<a><?xml version='></a>'?>" }) {
        // Tags are opened and closed equally often, so a missing end can't be the reason for the
        // refusal.
        std::string opened, closed;
        for (int i = 0; i < 100000; ++i) {
            opened += level;
            closed += "</a>";
        }
        EXPECT_FALSE(ReadXml(opened + closed)) << level;
    }
}

TEST(Markup, KeepsSecondBytesAndBareAmpersands)
{
    const std::string odd = "\x81]\x81\\"; // their second bytes are a bracket and a backslash
    // The first bracket after \x81 belongs to that character. A search byte by byte would end the
    // CDATA section there, two characters early.
    const auto document =
        ReadXml("<?xml version='1.0' encoding='GB2312'?><a link='?x=1&y=2&#20013;'><" + odd + "><![CDATA[&lt;\x81]]>]]></" + odd + "></a>");
    ASSERT_TRUE(document);
    EXPECT_EQ(document->values.at(0).second, "?x=1&y=2中");
    EXPECT_EQ(document->children.at(0).name, odd);
    EXPECT_EQ(document->children.at(0).text, "&lt;\x81]]>");
}

TEST(Markup, ReadsHtmlAsTextWithHeadingsAndLinks)
{
    const auto pieces = ReadHtml(
        "<html><head><title>x</title><style>p{}</style></head><body><h1>标题</h1><p>第一 \r\n 段&nbsp;&#20013;<br>新行<a href=\"http://a.test/?x=1&amp;y=2\">链接</a></p>"
        "<table><tr><td>1</td><td>2</td></tr></table><script>bad()</script>");
    std::string text, bold, link;
    for (const HtmlPiece& piece : pieces) {
        text += piece.text;
        bold += piece.isBold ? piece.text : "";
        link += piece.link.empty() ? "" : piece.text + "=" + piece.link;
    }
    // Blanks and line breaks shrink to one blank; headings, paragraphs and table rows end in a
    // line break, cells in a tab. Title, style and script leave nothing.
    EXPECT_EQ(text, "标题\n第一 段 中\n新行链接\n1\t2\t\n");
    EXPECT_EQ(bold, "标题\n");
    EXPECT_EQ(link, "链接=http://a.test/?x=1&y=2");
    for (const std::string_view broken :
        { "<html><!--", "<html><", "<html><a href=", "<html><a href=\"", "<html>&#99999999999;&", "<html></b></h1>" })
        ReadHtml(broken);
}

} // namespace
