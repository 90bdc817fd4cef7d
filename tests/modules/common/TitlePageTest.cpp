/*
 * Puts quotes and tags into the titles and addresses of a page and checks that they come out
 * escaped, inside the attribute or text they belong to.
 */
#include "modules/common/TitlePage.h"
#include "platform/base/Text.h"

#include <gtest/gtest.h>

TEST(TitlePage, AHostsTitlesEndNoTextOfThePage)
{
    TitleRecord titles[2] {};
    text::SetField(titles[0].text, "' ");
    text::SetField(titles[0].address, "http://a.test/ style='");
    text::SetField(titles[1].text, "\"><b>");
    text::SetField(titles[1].address, "http://b.test/ href=http://c.test");
    const std::string page = MakeTitlePage("", titles, false);
    // Compared from the end of the heading on, so its wording doesn't matter.
    EXPECT_EQ(page.substr(page.find("</h1>")),
        "</h1>\r\n<p><a href=\"http://a.test/ style=&#39;\">&#39; </a></p>\r\n"
        "<p><a href=\"http://b.test/ href=http://c.test\">&quot;&gt;&lt;b&gt;</a></p>\r\n</body></html>\r\n");
}
