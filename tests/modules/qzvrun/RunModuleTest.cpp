/*
 * Drives QZVRun.dll through its exported functions, as a host would, and judges it by the files it
 * leaves in a temporary folder. Both tests call QZV_Init first, because its path arguments decide
 * where the later calls write: the first is the folder of the pages, the second that of the notes.
 */
#include "modules/api/TitleRecord.h"
#include "platform/base/Modules.h"
#include "platform/base/Text.h"
#include "tests/TemporaryFolder.h"

#include <gtest/gtest.h>

namespace
{

TEST(RunModule, WritesThePagesThatUnitsOpen)
{
    const CTemporaryFolder folder;
    const HMODULE module = LoadLibrary("QZVRun.dll");
    GetProcAddressAs<int (*)(const char*, const char*, const char*, int)>(module, "QZV_Init")(folder.Path().c_str(), "", "", 0);
    const auto makePage = GetProcAddressAs<int (*)(int, int, int, const void*, int, int, int, int)>(module, "QZV_MakeWebPage");

    // The second title keeps folder zero, so its paragraph is expected to start with the text and
    // no date.
    TitleRecord titles[2] { { .folder = 20261225 }, {} };
    text::SetField(titles[0].text, "运河<script>&研报");
    text::SetField(titles[0].address, "https://news.test/?a=1&b=\"2\"");
    text::SetField(titles[1].text, "无链接");
    text::SetField(titles[1].address, "javascript:alert(1)");
    ASSERT_TRUE(makePage(104, 0, 2, titles, 0, 0, 0, 0));
    const std::string page = *files::Read(folder / "webs\\gppage_104.htm");
    EXPECT_NE(page.find("<span>2026-12-25</span><a href=\"https://news.test/?a=1&amp;b=&quot;2&quot;\">运河&lt;script&gt;&amp;研报</a>"),
        std::string::npos)
        << page;
    EXPECT_NE(page.find("<p>无链接</p>"), std::string::npos);
    // A javascript address yields no link: the title stands as plain text and the address appears
    // nowhere.
    EXPECT_EQ(page.find("javascript"), std::string::npos);

    ASSERT_TRUE(makePage(1, 6, 0, nullptr, 0, 0, 0, 1));
    EXPECT_TRUE(files::Exists(folder / "webs\\hypjpage_1.htm"));
    EXPECT_FALSE(makePage(1, 99, 0, nullptr, 0, 0, 0, 1));
}

TEST(RunModule, KeepsWhatTheUserNotes)
{
    const CTemporaryFolder folder;
    const HMODULE module = LoadLibrary("QZVRun.dll");
    GetProcAddressAs<int (*)(const char*, const char*, const char*, int)>(module, "QZV_Init")("", folder.Path().c_str(), "", 0);
    const auto note = GetProcAddressAs<int (*)(int, const void*, int, void*, int*, unsigned long)>(module, "QZV_ShowGN");
    int answer = -1;
    const std::string_view text = " 第一\r\n细节";
    EXPECT_TRUE(note(3, text.data(), static_cast<int>(text.size()), nullptr, &answer, 0));
    EXPECT_TRUE(note(3, "two", 3, nullptr, &answer, 0));
    EXPECT_FALSE(note(3, "", 0, nullptr, &answer, 0));
    EXPECT_FALSE(note(4, "x", 1, nullptr, nullptr, 0));
    const std::string notes = *files::Read(folder / "notes\\notebook.txt");
    // After the bracket comes the first line as a heading, then the whole text; the leading space
    // is gone from both.
    EXPECT_NE(notes.find("] 第一\r\n第一\r\n细节\r\n["), std::string::npos) << notes;
    // Ending in "two" also shows that the two refused notes added nothing to the file.
    EXPECT_TRUE(notes.ends_with("] two\r\ntwo\r\n"));
}

} // namespace
