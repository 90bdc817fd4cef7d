/*
 * Checks four small DLLs through the functions they export, fetched by name and cast to the
 * signature that a host uses. A wrong signature in such a cast is not caught by the compiler, so
 * each one has to match its module. The modules get plain buffers, files in a temporary folder or
 * records of the shared API headers, and are judged by return values, by what they fill in and by
 * the files they write.
 */
#include "modules/api/OutsideWindows.h"
#include "modules/api/TitleRecord.h"
#include "modules/api/WtDefInfo.h"
#include "platform/base/Modules.h"
#include "platform/base/Text.h"
#include "platform/ui/DC.h"
#include "tests/TemporaryFolder.h"

#include <gtest/gtest.h>

namespace
{

TEST(Encryptor, GivesAddressesTheUserInLettersAndDigits)
{
    const HMODULE module = LoadLibrary("Encryptor.dll");
    const auto encrypt = GetProcAddressAs<int (*)(const char*, int, char*, int, int, const char*)>(module, "T_Encrypt");
    const auto encode = GetProcAddressAs<int (*)(const char*, int, char*, int, int)>(module, "T_Encode");
    ASSERT_TRUE(encrypt && encode);
    char first[1024], second[1024], text[1024];
    // The ten characters grow to 16 bytes, and the length stays the same under another key while
    // the bytes differ.
    const int length = encrypt("guest&user", 10, first, sizeof first, 1, "a");
    ASSERT_EQ(length, 16);
    EXPECT_EQ(encrypt("guest&user", 10, second, sizeof second, 1, "b"), length);
    EXPECT_NE(std::string(first, 16), std::string(second, 16));
    // Each byte becomes two hexadecimal digits, so 16 bytes give 32 characters.
    EXPECT_EQ(encode(first, length, text, sizeof text, 1), 32);
    EXPECT_EQ(std::string_view(text).find_first_not_of("0123456789ABCDEF"), std::string_view::npos);

    // Never more than the room, its last zero byte included.
    EXPECT_EQ(encrypt("guest&user", 10, first, 15, 1, "a"), 0);
    // The 32 digits alone would fit, but the closing zero byte needs a 33rd place, so nothing is
    // encoded.
    EXPECT_EQ(encode(first, 16, text, 32, 1), 0);
}

TEST(ImageModule, TurnsAPictureIntoPngUnderAnyName)
{
    const CTemporaryFolder folder;
    CBitmap picture;
    picture.CreateCompatibleBitmap(nullptr, 3, 2);
    ASSERT_TRUE(picture.SaveFile(folder / "tmp.bmp"));

    const HMODULE module = LoadLibrary("QZVImage.dll");
    IQzvImage* image = GetProcAddressAs<IQzvImage* (*)()>(module, "NewQZVImg")();
    // An image that has loaded nothing has nothing to save; the file count below shows that
    // early.png was not created either.
    EXPECT_FALSE(image->Save(folder / "early.png", PngPicture));
    EXPECT_FALSE(image->Load(folder / "missing.bmp", ImageFile));
    ASSERT_TRUE(image->Load(folder / "tmp.bmp", ImageFile));
    // The format follows the argument, not the extension, so both names must hold a PNG.
    for (const char* name : { "a.png", "a.picture" }) {
        ASSERT_TRUE(image->Save(folder / name, PngPicture)) << name;
        // A PNG signature has the letters PNG in its second to fourth bytes.
        EXPECT_EQ(files::Read(folder / name)->substr(1, 3), "PNG") << name;
    }
    // Three files: tmp.bmp and the two saved pictures.
    EXPECT_EQ(files::Find(folder / "*").size(), 3u);
    // The module deletes what it created and clears the caller's pointer, hence the pointer to a
    // pointer.
    GetProcAddressAs<void (*)(IQzvImage**)>(module, "DeleteQZVImg")(&image);
    EXPECT_FALSE(image);
}

TEST(RunModule, WritesThePagesThatUnitsOpen)
{
    const CTemporaryFolder folder;
    const HMODULE module = LoadLibrary("QZVRun.dll");
    GetProcAddressAs<int (*)(const char*, const char*, const char*, int)>(module, "QZV_Init")(folder.Path().c_str(), "", "", 0);
    const auto makePage = GetProcAddressAs<int (*)(int, int, int, const void*, int, int, int, int)>(module, "QZV_MakeWebPage");

    TitleRecord titles[2] { { .folder = 20261225 }, {} };
    text::SetField(titles[0].text, "运河<script>&研报");
    text::SetField(titles[0].address, "https://news.test/?a=1&b=\"2\"");
    text::SetField(titles[1].text, "无链接");
    text::SetField(titles[1].address, "javascript:alert(1)");
    ASSERT_TRUE(makePage(104, 0, 2, titles, 0, 0, 0, 0));
    const std::string page = *files::Read(folder / "webs\\gppage_104.htm");
    // Markup characters are escaped in the title and in the address, so neither can end its
    // element or attribute early. The number 20261225 is written as 2026-12-25.
    EXPECT_NE(page.find("<span>2026-12-25</span><a href=\"https://news.test/?a=1&amp;b=&quot;2&quot;\">运河&lt;script&gt;&amp;研报</a>"), std::string::npos) << page;
    EXPECT_NE(page.find("<p>无链接</p>"), std::string::npos);
    EXPECT_EQ(page.find("javascript"), std::string::npos);

    ASSERT_TRUE(makePage(1, 6, 0, nullptr, 0, 0, 0, 1));
    EXPECT_TRUE(files::Exists(folder / "webs\\hypjpage_1.htm"));
    // The second argument selects the kind of page here: 6 writes a file, 99 is refused.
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
    // An empty text is refused, although the same call with "two" succeeds.
    EXPECT_FALSE(note(3, "", 0, nullptr, &answer, 0));
    EXPECT_FALSE(note(4, "x", 1, nullptr, nullptr, 0));
    const std::string notes = *files::Read(folder / "notes\\notebook.txt");
    EXPECT_NE(notes.find("] 第一\r\n第一\r\n细节\r\n["), std::string::npos) << notes;
    EXPECT_TRUE(notes.ends_with("] two\r\ntwo\r\n"));
}

TEST(TradeAid, ReadsTheKindsOfAccounts)
{
    const CTemporaryFolder folder;
    const auto read = GetProcAddressAs<int (*)(const char*, const char*, WtDefInfo*, int, int)>(LoadLibrary("TradeAid.dll"), "GetWtDefInfoFromXML");
    const auto info = std::make_unique<WtDefInfo>();
    EXPECT_FALSE(read("", (folder / "eTrade.xml").c_str(), info.get(), 0, 0));
    // The element named other sits between two kinds to show that it takes no place: code 9 lands
    // at index 1, directly after code 8.
    std::string many = "<trade broker='A'><kind code='8'/><other code='1'/><kind code='9' name='客户'/>";
    for (int i = 0; i < 200; ++i)
        many += "<kind code='1'/>";
    files::Replace(folder / "eTrade.xml", many + "</trade>");
    EXPECT_TRUE(read("", (folder / "eTrade.xml").c_str(), info.get(), 0, 0));
    // The file holds 202 kinds; the record stops at 100 and the call still succeeds.
    EXPECT_EQ(info->count, 100);
    EXPECT_EQ(info->kind[1], 9);
    EXPECT_EQ(text::Field(info->name[1]), "客户");
    EXPECT_EQ(info->isForOthers, 0);
    // The file names broker A. An empty broker raised no flag above, while B, which differs from
    // A, does.
    read("B", (folder / "eTrade.xml").c_str(), info.get(), 0, 0);
    EXPECT_EQ(info->isForOthers, 1);
}

} // namespace
