/*
 * Checks number formatting, field splitting and address encoding by comparing the returned text
 * with fixed expectations. The calls are independent of one another, and many cases mark an edge:
 * a change of unit, a value out of range, a missing field or a broken escape.
 */
#include "data/store/NumberText.h"

#include <gtest/gtest.h>

#include <cmath>

TEST(NumberText, UnitsAndWidths)
{
    // 万 is ten thousand and 亿 a hundred million, so 123456789 becomes 1.23亿. FormatWanValue takes
    // a number already counted in 万: -12345 is -1.23亿. The smallest int is written as -2147483647
    // - 1 because 2147483648 doesn't fit an int.
    const std::pair<std::string, const char*> Cases[] = {
        { FormatVolume(99999), " 99999" }, { FormatVolume(150000), "   15.0万" }, { FormatVolume(12345678), "  1234万" },
        { FormatVolume(123456789), "   1.23亿" }, { FormatVolume(4290000001u), "--  " },
        { FormatIntUnit(-150000), "    -15万" }, { FormatIntUnit(150000), "   15.0万" }, { FormatIntUnit(-2147483647 - 1), "--  " },
        { FormatWanValue(-12345), " -1.23亿" }, { FormatWanValue(9999), "9999万" }, { FormatWanValue(1234567), "   123亿" },
        { FormatMoney(-0.00005), "    -0" }, { FormatMoney(-1), "--  " }, { FormatMoney(123456), "   12.3万" }, { FormatMoney(2e17), "--  " }, { FormatMoney(NAN), "--  " },
        { FormatAmount(9999.4), "9999.4" }, { FormatAmount(1234567890), "  12.3亿" },
        { FormatWanInt(1234567), "123万" }, { FormatWanInt(-1), "" },
        { FormatBigNumber(-12345, true), "-1.2万" }, { FormatBigNumber(5), "   5.00" },
        { FormatFloatTrim(2.0f, 2), "2" }, { FormatFloatTrim(12.04f, 2), "12.04" }, { FormatFloatTrim(0.01f, 2), "0.01" }, { FormatFloatTrim(1.5f, 2), "1.50" },
        { FormatFloatTrim(1.5f, 3), "1.500" }, { FormatFloatTrim(-3.0f, 3), "-3" }, { FormatFloatTrim(-0.0003f, 3), "0" },
        { FormatFloatFixed(3.14159, 2, DecorateSign), "+3.14" }, { FormatFloatFixed(-1, 0, DecorateSign), "-1" }, { FormatFloatFixed(5, 1, DecoratePercent), "5.0%" },
        { FormatFloatFixed(-0.001, 2), "0.00" }, { FormatFloatFixed(1, 200), "1.00" },
        { IntToCString(7, 2), "07" }, { IntToCString(7, 3), "007" }, { IntToCString(7, 1), "7" }, { FloatToPriceStr(1.2345, 3), "1.235" },
    };
    for (const auto& [shown, wanted] : Cases)
        EXPECT_EQ(shown, wanted);
}

TEST(NumberText, FieldsKeepWholeCharacters)
{
    using Fields = std::vector<std::string>;
    EXPECT_EQ(SplitString("a,,b", 9, ","), (Fields { "a", "", "b" }));
    EXPECT_EQ(SplitString(" a ,", 9, ","), (Fields { "a" }));
    // The second argument caps the number of fields: with 2, the remaining "c" is dropped, not
    // joined to "b".
    EXPECT_EQ(SplitString("a;b,c", 2, ",;"), (Fields { "a", "b" }));
    EXPECT_EQ(SplitString(std::string(32768, 'a'), 9, ","), Fields {});
    EXPECT_EQ(GetSubField("1|\x90\x7C|3", '|', 2), "\x90\x7C"); // a character whose second byte is the delimiter
    EXPECT_EQ(GetSubField("1|2", '|', 3), "");
    EXPECT_EQ(GetSubField("1|2", '|', 0), "");
    EXPECT_EQ(GetTaggedValue("x=1;y=22", "y", ";"), "22");
    EXPECT_EQ(GetTaggedValue("x=1;y=22", "x", ";"), "1");
    // An absent key gives nullopt, while a key without a value gives an empty string, so callers
    // can tell them apart.
    EXPECT_EQ(GetTaggedValue("x=1", "z", ";"), std::nullopt);
    EXPECT_EQ(GetTaggedValue("x", "x", ";"), "");
}

TEST(NumberText, AddressesComeBack)
{
    EXPECT_EQ(UrlFormEncode("a b/c"), "a+b%2fc");
    EXPECT_EQ(UrlFormDecode(UrlFormEncode("中 文=\"1.5%\"")), "中 文=\"1.5%\"");
    // An escape with bad digits turns into one question mark; one cut short at the end stays as it
    // is.
    EXPECT_EQ(UrlFormDecode("%zz%4"), "?%4");
    EXPECT_EQ(FillWithStars("13800138000", 4), "*******8000");
    EXPECT_EQ(FillWithStars("12", 4), "12");
    EXPECT_EQ(EncodeAccountParam("abc").size(), 4u);
    // The same characters in another order must encode differently.
    EXPECT_NE(EncodeAccountParam("abcd"), EncodeAccountParam("abdc"));
}
