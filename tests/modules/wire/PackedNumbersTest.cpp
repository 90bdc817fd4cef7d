/*
 * Checks the packed form of whole numbers in both directions, byte for byte, then how reading
 * fails on a bad body, and the divisors for prices.
 */
#include "modules/wire/PackedNumbers.h"
#include "modules/wire/Requests.h"

#include <gtest/gtest.h>

using namespace std::string_view_literals;

TEST(PackedNumbers, TakeTheBytesThatBothSidesAgreedOn)
{
    struct Case
    {
        std::int64_t number;
        std::string_view bytes;
    };
    // A number n travels as 2n, a negative one as -2n - 1, seven bits a byte, lowest first, with
    // the high bit set while more follow: 300 becomes 600 = 4 * 128 + 88, hence 0xD8 0x04.
    for (auto [number, bytes] : { Case { 0, "\x00"sv }, { -1, "\x01"sv }, { 1, "\x02"sv }, { 300, "\xD8\x04"sv }, { -300, "\xD7\x04"sv },
             { 63, "\x7E"sv }, { 64, "\x80\x01"sv }, { INT64_MAX, "\xFE\xFF\xFF\xFF\xFF\xFF\xFF\xFF\xFF\x01"sv },
             { INT64_MIN, "\xFF\xFF\xFF\xFF\xFF\xFF\xFF\xFF\xFF\x01"sv } }) {
        wire::CWireWriter writer;
        writer.PutPacked(number);
        EXPECT_EQ(writer.Bytes(), bytes) << number;
        CByteReader reader(bytes);
        EXPECT_EQ(wire::ReadPacked(reader), number);
        EXPECT_TRUE(reader.Ok());
        EXPECT_EQ(reader.Left(), 0u);
    }
}

TEST(PackedNumbers, EndTheReadingWhereTheBodyEnds)
{
    // Nothing, an unfinished number, and one running past ten bytes.
    for (auto bytes : { ""sv, "\xD8"sv, "\x80\x80\x80\x80\x80\x80\x80\x80\x80\x80\x00\x02"sv }) {
        CByteReader reader(bytes);
        EXPECT_EQ(wire::ReadPacked(reader), 0);
        EXPECT_FALSE(reader.Ok());
        EXPECT_EQ(wire::ReadPacked(reader), 0);
    }
}

TEST(PackedNumbers, ScalePricesByTheirDecimals)
{
    for (auto [decimals, divisor] : { std::pair { 0, 100 }, { 2, 100 }, { 3, 1000 }, { 4, 10000 }, { 255, 1000000 } })
        EXPECT_EQ(wire::PriceDivisor(decimals), divisor);
}
