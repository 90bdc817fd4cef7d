/*
 * Checks the text functions on GBK, where a character takes one or two bytes and a second byte may
 * look like an ASCII sign. Positions and lengths are therefore counted in bytes, but searches,
 * cuts and changes of case must go by whole characters. The tests on numbers cover rounding, the
 * noise of single precision, and reading that stops or saturates at defined places.
 */
#include "platform/base/Decimals.h"
#include "platform/base/SinglePrecision.h"
#include "platform/base/Text.h"
#include "platform/base/TypedNumber.h"

#include <gtest/gtest.h>

#include <climits>
#include <cfloat>
#include <clocale>

// In GBK the second bytes of these characters are '\' (誠), '|' (億), '[' (乕), 'A' (丄), 'a' (乤) and '@' (丂).

TEST(Text, LiteralsAreGbk) { EXPECT_EQ(std::string_view("自选股"), "\xD7\xD4\xD1\xA1\xB9\xC9"); }

TEST(Text, SearchesStepOverSecondBytes)
{
    // 誠 takes bytes 0 and 1, so the real backslash is at 2; a search by bytes would stop at 1.
    EXPECT_EQ(text::Find("誠\\a", '\\'), 2u);
    EXPECT_EQ(text::Find("誠", '\\'), std::string_view::npos);
    EXPECT_EQ(text::FindLast("a\\誠", '\\'), 1u);
    EXPECT_EQ(text::FindLast("億億", '|'), std::string_view::npos);
    // 億 and 乕 take four bytes and end in '|' and '[', yet the first match is the wide comma at 4.
    EXPECT_EQ(text::FindAnyOf("億乕，|[", "[|，"), 4u);

    // The second byte of one character and the first of the next make a third one.
    const std::string_view pair = "平安";
    EXPECT_EQ(text::Find(pair, pair.substr(1, 2)), std::string_view::npos);
    EXPECT_EQ(text::Find("a平安银行", "银行"), 5u);
    EXPECT_EQ(text::FindNoCase("丄X丄abC", "aBc"), 5u);
    EXPECT_EQ(text::FindNoCase("abc", ""), 0u);
}

TEST(Text, SplitsTrimsAndCutsWholeCharacters)
{
    // A separator at the end leaves an empty last part, and an empty text is one empty part.
    EXPECT_EQ(text::Split("億|b|", '|'), (std::vector<std::string_view> { "億", "b", "" }));
    EXPECT_EQ(text::Split("", '|').size(), 1u);
    EXPECT_EQ(text::Trim("　 a誠 　", " 　"), "a誠");
    EXPECT_EQ(text::TrimRight("誠\\", "\\"), "誠");
    // Four bytes would end inside 票, so only the three before it stay.
    EXPECT_EQ(text::Cut("股a票", 4), "股a");
    EXPECT_EQ(text::Cut("股a票", 5), "股a票");
    // What was put in is not searched again, or "||" would grow without end.
    EXPECT_EQ(text::Replace("億|億|", "|", "||"), "億||億||");
    EXPECT_EQ(text::Replace("abc", "", "x"), "abc");
}

TEST(Text, HalfACharacterSwallowsNothing)
{
    // D5 opens a character, but a line break can't be its second byte, so D5 stands alone and the
    // line break still counts.
    const std::string broken = "\xD5\n|\xD5";
    EXPECT_EQ(text::Find(broken, '\n'), 1u);
    EXPECT_EQ(text::Find(broken, '|'), 2u);
    EXPECT_EQ(text::Cut(broken, 3), "\xD5\n|");
    for (const size_t bytes : { 3u, 4u, 9u }) // also where the text was cut before
        EXPECT_EQ(text::Cut("股a\xC6", bytes), "股a");
    // The limit would leave 84 as a half character at the end, so it goes too.
    EXPECT_EQ(text::Cut("a\x81\x30\x84\x36", 4), "a\x81\x30"); // of another code page
    EXPECT_EQ(text::ToUtf8(broken), "?\n|?");
    // Going back from 3 can't tell by the last byte alone: counted from the front, the first two
    // D5 are one character and the third stands alone at 2.
    EXPECT_EQ(text::PreviousChar("\xD5\xD5\xD5", 3), 2u);
}

TEST(Text, CaseIsThatOfSingleBytes)
{
    EXPECT_EQ(text::Upper("乤ab"), "乤AB");
    EXPECT_EQ(text::Lower("丄AB"), "丄ab");
    EXPECT_TRUE(text::EqualNoCase("丄ZXG", "丄zxg"));
    // 丄 is 81 41, so folding its second byte would turn it into the different character 81 61.
    EXPECT_FALSE(text::EqualNoCase("丄", "\x81\x61"));
    EXPECT_LT(text::CompareNoCase("a", "B"), 0);
    EXPECT_GT(text::CompareNoCase("ab", "A"), 0);
    // Bytes above 7F must compare as unsigned; as negative chars they would sort before 'z'.
    EXPECT_GT(text::CompareNoCase("中", "z"), 0);
}

TEST(Text, FixedWritesWhatPrintfWrites)
{
    for (const auto& [value, decimals] :
        { std::pair { 12.345, 2 }, { 0.1249, 2 }, { -2.6, 0 }, { 1e300, 3 }, { 1.0 / 3, 20 }, { 7.0, 600 } })
        EXPECT_EQ(text::Fixed(value, decimals), text::Format("%.*f", decimals, value));
    EXPECT_EQ(text::Fixed(-0.004, 2), "0.00"); // without a sign
    EXPECT_EQ(text::Fixed(-0.006, 2), "-0.01");
}

TEST(Text, FixedWithSignMarksWhatShowsAboveZero)
{
    // The sign follows the rounded figure: 0.004 is above zero but shows as 0.00 and gets no plus.
    for (const auto& [value, shown] :
        { std::pair { 0.125, "+0.13" }, { 0.004, "0.00" }, { 0.0, "0.00" }, { -0.004, "0.00" }, { -0.125, "-0.13" } })
        EXPECT_EQ(text::FixedWithSign(value, 2), shown);
}

TEST(Text, FixedRoundsHalvesAwayFromZero)
{
    // The double nearest to 1.005 lies slightly below it, and plain rounding would give 1.00. A
    // gap of 1e-14 below a half still counts as the half, one of 1e-8 doesn't.
    for (const auto& [value, decimals, shown] :
        { std::tuple { 0.125, 2, "0.13" }, { -0.125, 2, "-0.13" }, { -2.5, 0, "-3" }, { 0.5, 0, "1" }, { 1.005, 2, "1.01" },
            { 0.03 * 100 / 8 - 1e-14, 2, "0.38" }, { 1841768.375, 2, "1841768.38" }, { 0.37499999, 2, "0.37" }, { 9.995, 2, "10.00" } })
        EXPECT_EQ(text::Fixed(value, decimals), shown);
}

TEST(Text, PercentOfPricesIsFreeOfTheirNoise)
{
    // 8.03f is really about 8.0299997, which gives 0.374997 percent and would show 0.37. From the
    // decimal prices it is 0.03 / 8 = 0.375 percent, shown as 0.38.
    const float last = 8.03f, before = 8.0f;
    EXPECT_EQ(text::Fixed(PercentBetween(before, last, before), 2), "0.38");
    EXPECT_EQ(text::Fixed(PercentBetween(last, before, before), 2), "-0.38");
    EXPECT_EQ(text::Fixed(PercentBetween(3000, 3000.15, 3000), 2), "0.01"); // 0.005
    EXPECT_EQ(text::Fixed(PercentBetween(before, before, before), 2), "0.00");
}

TEST(Text, WithoutNoiseFindsTheShortestDigits)
{
    // Floats near 123456792 lie 8 apart, so 123456790 already names this one and needs a digit
    // less.
    for (const auto& [figure, digits] : { std::pair { 8.03f, 8.03 }, { -0.001f, -0.001 }, { 16383.999f, 16383.999 },
             { 1841768.4f, 1841768.4 }, { 6.12345f, 6.12345 }, { 1e-7f, 1e-7 }, { 123456792.0f, 123456790.0 } })
        EXPECT_EQ(WithoutNoise(figure), digits);
}

TEST(Text, FormatCountsBytesInEveryLocale)
{
    for (const char* locale : { "C", "de_DE.UTF-8", "zh_CN.UTF-8" }) {
        // Where a locale isn't installed, setlocale changes nothing and the turn repeats the one
        // before. In the German one printf would write 12,50.
        std::setlocale(LC_ALL, locale);
        EXPECT_EQ(text::Format("%-8s|%.2f|%.4s", "股票", 12.5, "自选股"), "股票    |12.50|自选");
        EXPECT_EQ(text::ToDouble("1.25"), 1.25);
    }
    std::setlocale(LC_ALL, "C");
    EXPECT_EQ(text::Format("%s", std::string(5000, 'x').c_str()).size(), 5000u);
}

TEST(Text, NumbersEndWhereTheyEnd)
{
    EXPECT_EQ(text::ToInt(" -12股"), -12);
    EXPECT_EQ(text::ToInt("99999999999"), INT_MAX);
    EXPECT_EQ(text::ToInt("-99999999999999999999999"), INT_MIN);
    EXPECT_EQ(text::ToInt("-2147483648"), INT_MIN);
    EXPECT_EQ(text::ToInt("--1"), 0);
    EXPECT_EQ(text::ToInt64("9223372036854775807"), LLONG_MAX);
    EXPECT_EQ(text::ToDouble("+.5e1x"), 5.0);
    // Too large a figure stops at the largest finite double and never becomes infinite.
    EXPECT_EQ(text::ToDouble("-1e999"), -DBL_MAX);
    EXPECT_EQ(text::ToDouble("1e-999"), 0.0);
    EXPECT_EQ(text::ToDouble("nan"), 0.0);
}

TEST(Text, FieldsHoldWholeCharacters)
{
    char field[6];
    // Six bytes don't fit beside the closing null, so the third character is dropped whole.
    text::SetField(field, "自选股");
    EXPECT_EQ(text::Field(field), "自选");
    EXPECT_EQ(field[5], '\0');
    // Without a closing null all six bytes are text, and Field must stop at the array's end.
    text::SetField(field, sizeof field, "自选股", false);
    EXPECT_EQ(text::Field(field), "自选股");
}

TEST(Text, ConvertsAtTheEdges)
{
    const std::string every = "平安银行 誠億 ΑЯ①￥Ａ，";
    EXPECT_EQ(text::FromUtf8(text::ToUtf8(every)), every);
    EXPECT_EQ(text::FromUtf16(text::ToUtf16(every)), every);
    EXPECT_EQ(text::ToUtf16("誠a"), u"誠a");
    // The emoji is two units but one character and gives a single '?', as does the lone half after
    // b.
    EXPECT_EQ(text::FromUtf16(u"a\U0001F600b\xD800"), "a?b?");
    // A sound sequence that GBK lacks gives one '?', broken ones give one for each byte.
    EXPECT_EQ(text::FromUtf8("\xF0\x9F\x98\x80|\xC0\xAF|\xE4\xB8"), "?|??|??");
    EXPECT_EQ(text::ToUtf8("\x80"), "\xE2\x82\xAC");
}

TEST(Text, AQuantityIsReadWholeOrNotAtAll)
{
    for (const auto& [typed, quantity] :
        { std::pair("100", 100), { " 100.0 ", 100 }, { "1,000.00", 1000 }, { "1,234,500", 1234500 }, { "0.00", 0 }, { "0", 0 } })
        EXPECT_EQ(ReadTypedQuantity(typed), quantity) << typed;
    // A comma must stand before three digits, leading zeros are refused, and so is a number beyond
    // the range of int.
    for (const char* typed : { "", "100.5", "100。0", "10,5", "1,000,00", "1 000", "100a", "12345678901", "00700" })
        EXPECT_EQ(ReadTypedQuantity(typed), std::nullopt) << typed;
}
