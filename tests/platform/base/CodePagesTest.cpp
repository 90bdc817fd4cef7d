/*
 * Converts between UTF-16 and the byte codings, guesses the coding of foreign files, and maps
 * between the two Chinese scripts. Results of the last two are GBK, like the literals here.
 */
#include "platform/base/CodePages.h"

#include <gtest/gtest.h>

using namespace std::string_literals;

TEST(CodePages, WriteAndReadTheBytesThatOthersExpect)
{
    struct Case
    {
        int codePage;
        std::string bytes;
    };
    // 中 is U+4E2D: its low byte comes first in CP_UTF16 and last in CP_UTF16BE.
    for (const auto& [codePage, bytes] : { Case { CP_GBK, "a\xD6\xD0" }, Case { CP_BIG5, "a\xA4\xA4" }, Case { CP_UTF16, "a\0\x2D\x4E"s },
             Case { CP_UTF16BE, "\0a\x4E\x2D"s }, Case { CP_UTF7, "a+Ti0-" }, Case { CP_UTF8, "a\xE4\xB8\xAD" } }) {
        EXPECT_EQ(WideCharToMultiByte(codePage, u"a中"), bytes) << codePage;
        EXPECT_EQ(MultiByteToWideChar(codePage, bytes), u"a中") << codePage;
    }
    // Big5 lacks 国, so one question mark stands for it.
    EXPECT_EQ(WideCharToMultiByte(CP_BIG5, u"中国"), "\xA4\xA4?");
    EXPECT_EQ(MultiByteToWideChar(CP_UTF8, "a\xE4\xB8"), u"a?");
    EXPECT_EQ(WideCharToMultiByte(1, u"a"), "");
    EXPECT_EQ(MultiByteToWideChar(1, "a"), u"");
}

TEST(CodePages, AFileOfAnotherProgramIsReadInItsOwnCoding)
{
    for (const std::string& file :
        { "\xFF\xFE"s + "a\0\x2D\x4E"s, "\xFE\xFF\0a\x4E\x2D"s, "\xEF\xBB\xBF"s + "a\xE4\xB8\xAD", "a\xE4\xB8\xAD"s, "a\xD6\xD0"s })
        EXPECT_EQ(ReadForeignText(file), "a中") << file;
    EXPECT_EQ(ReadForeignText("\xE4\xB8\xAD \xE2\x9C\x85"), "中 ?") << "GBK has no such sign";
    // 小 is 0xD0 0xA1, which is also valid UTF-8 for U+0421, so validity alone cannot decide.
    EXPECT_EQ(ReadForeignText("小"), "小") << "in UTF-8 its bytes are a Cyrillic letter";
}

TEST(CodePages, TurnSimplifiedIntoTraditionalAndBack)
{
    EXPECT_EQ(LCMapString(LCMAP_TRADITIONAL_CHINESE, "<a>证券行情? 中国银行</a>"), "<a>證券行情? 中國銀行</a>");
    EXPECT_EQ(LCMapString(LCMAP_SIMPLIFIED_CHINESE, "<a>證券行情? 中國銀行</a>"), "<a>证券行情? 中国银行</a>");
}

TEST(CodePages, LoseNoCharacterWhoseCounterpartGbkLacks)
{
    std::u16string all;
    for (char16_t character = u'一'; character <= u'龥'; ++character)
        all += character;
    const std::string gbk = WideCharToMultiByte(CP_GBK, all);
    // A counterpart outside GBK would shrink from two bytes to a one-byte question mark and
    // shorten the text.
    for (const ChineseScript script : { LCMAP_SIMPLIFIED_CHINESE, LCMAP_TRADITIONAL_CHINESE })
        EXPECT_EQ(LCMapString(script, gbk).size(), gbk.size());
}
