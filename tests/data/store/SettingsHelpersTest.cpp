#include "data/store/settings/FastIni.h"
#include "data/store/UrlEncoder.h"
#include "platform/base/Files.h"
#include "tests/TemporaryFolder.h"

#include <gtest/gtest.h>

TEST(FastIni, AnswersFromMemory)
{
    const CTemporaryFolder folder;
    const std::string file = folder / "mark.dat";
    ASSERT_TRUE(files::Replace(file,
        "before=1\r\n[mark]\r\ngone=1\r\n[Mark]\r\n 000001 = 3 // note\r\n000002=//5\r\n000003=12ab\r\n000004=\r\nTwice=1\r\ntwice=2\r\n"
        "[]\r\n;still=7\r\nlast=9"));
    CFastIni marks;
    EXPECT_EQ(marks.GetProfileInt("MARK", "last", -1), -1);
    ASSERT_EQ(marks.Load(file), 1);
    for (const auto& [key, value] : { std::pair { "000001", 3 }, { "000002", 0 }, { "000003", 12 }, { "000004", -1 }, { "TWICE", 2 },
             { "gone", -1 }, { "before", -1 }, { ";still", 7 }, { "last", 9 } })
        EXPECT_EQ(marks.GetProfileInt("mark", key, -1), value) << key;

    ASSERT_TRUE(files::Replace(file, std::string("[MARK]\na=1\n\0\nb=2\n", 18)));
    EXPECT_EQ(marks.Load(file), 1);
    EXPECT_EQ(marks.GetProfileInt("MARK", "a", -1), 1);
    EXPECT_EQ(marks.GetProfileInt("MARK", "b", -1), -1);
    EXPECT_EQ(marks.Load(folder / "missing"), 0);
    EXPECT_EQ(marks.GetProfileInt("MARK", "a", -1), -1);
}

TEST(UrlEncoder, EscapesAllButPlainCharacters)
{
    EXPECT_EQ(CUrlEncoder::Encode("中 a=&%\t~_'(*)-.z{"), "%D6%D0%20a%3D%26%25%09%7E_'(*)-.z%7B");
    EXPECT_EQ(CUrlEncoder::Encode(""), "");
}
