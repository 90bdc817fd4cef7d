/*
 * Checks the settings readers and the address encoder against small files and strings. The ini
 * tests write a file, load or query it, and compare the answers, including defaults for what is
 * absent.
 */
#include "data/store/settings/FastIni.h"
#include "data/store/settings/IniSection.h"
#include "data/store/UrlEncoder.h"
#include "platform/base/Files.h"
#include "tests/TemporaryFolder.h"

#include <gtest/gtest.h>

TEST(FastIni, AnswersFromMemory)
{
    const CTemporaryFolder folder;
    const std::string file = folder / "mark.dat";
    // The later [Mark] replaces the earlier [mark], so "gone" is lost, and the last of two equal
    // keys wins. An empty value gives the default, but one that holds just a comment gives 0.
    // Neither "[]" nor a leading semicolon ends or hides anything.
    ASSERT_TRUE(files::Replace(file,
        "before=1\r\n[mark]\r\ngone=1\r\n[Mark]\r\n 000001 = 3 // note\r\n000002=//5\r\n000003=12ab\r\n000004=\r\nTwice=1\r\ntwice=2\r\n"
        "[]\r\n;still=7\r\nlast=9"));
    CFastIni marks(1);
    EXPECT_EQ(marks.GetProfileInt("MARK", "last", -1, ""), -1);
    ASSERT_EQ(marks.Load(file), 1);
    for (const auto& [key, value] : { std::pair { "000001", 3 }, { "000002", 0 }, { "000003", 12 }, { "000004", -1 }, { "TWICE", 2 },
             { "gone", -1 }, { "before", -1 }, { ";still", 7 }, { "last", 9 } })
        EXPECT_EQ(marks.GetProfileInt("mark", key, -1, ""), value) << key;

    EXPECT_EQ(marks.Save(), 1);
    CFastIni again(2);
    ASSERT_EQ(again.Load(file), 1);
    EXPECT_EQ(again.GetProfileInt("MARK", "000001", -1, ""), 3);

    // Built with 0, the object loads nothing and answers from the file named in the query.
    CFastIni passing(0);
    EXPECT_EQ(passing.Load(file), 0);
    EXPECT_EQ(passing.GetProfileInt("mark", "last", -1, file), 9);

    // The explicit length carries the text past the zero byte inside it. Reading stops at that
    // byte, so b isn't found.
    ASSERT_TRUE(files::Replace(file, std::string("[MARK]\na=1\n\0\nb=2\n", 18)));
    EXPECT_EQ(again.Load(file), 1);
    EXPECT_EQ(again.GetProfileInt("MARK", "a", -1, ""), 1);
    EXPECT_EQ(again.GetProfileInt("MARK", "b", -1, ""), -1);
    // A failed load also drops the values held before.
    EXPECT_EQ(again.Load(folder / "missing"), 0);
    EXPECT_EQ(again.GetProfileInt("MARK", "a", -1, ""), -1);
}

TEST(IniSection, UsesItsOwnSectionUnlessToldOtherwise)
{
    const CTemporaryFolder folder;
    CIniSection settings;
    settings.SetFile(folder / "user.ini");
    settings.SetSection("A");
    settings.WriteInt(-5, "k");
    settings.WriteInt(7, "k", "B");
    EXPECT_EQ(settings.GetInt("k", 0), -5);
    EXPECT_EQ(settings.GetInt("k", 0, "B"), 7);
    EXPECT_EQ(files::Read(folder / "user.ini"), "[A]\r\nk=-5\r\n[B]\r\nk=7\r\n");

    ASSERT_TRUE(files::Replace(folder / "user.ini", "[A]\r\nlong=" + std::string(2000, 'x')));
    std::string text;
    settings.GetString(text, "long");
    // Of 2000 characters 999 come back: longer values are cut without an error.
    EXPECT_EQ(text, std::string(999, 'x'));
    settings.GetString(text, "missing", "缺省");
    EXPECT_EQ(text, "缺省");
}

TEST(UrlEncoder, EscapesAllButPlainCharacters)
{
    // 中 is escaped as its two GBK bytes, and a blank becomes %20, not a plus sign.
    EXPECT_EQ(CUrlEncoder::Encode("中 a=&%\t~_'(*)-.z{"), "%D6%D0%20a%3D%26%25%09%7E_'(*)-.z%7B");
    EXPECT_EQ(CUrlEncoder::Encode(""), "");
}
