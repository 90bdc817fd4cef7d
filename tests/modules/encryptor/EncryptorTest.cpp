/*
 * Calls the two exports of Encryptor.dll as a client would: T_Encrypt turns text and key into
 * bytes, T_Encode turns those into hexadecimal digits.
 */
#include "platform/base/Modules.h"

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
    const int length = encrypt("guest&user", 10, first, sizeof first, 1, "a");
    // Ten bytes grow to sixteen, so callers need more room than their text has.
    ASSERT_EQ(length, 16);
    EXPECT_EQ(encrypt("guest&user", 10, second, sizeof second, 1, "b"), length);
    EXPECT_NE(std::string(first, 16), std::string(second, 16));
    // Two digits for each of the 16 bytes.
    EXPECT_EQ(encode(first, length, text, sizeof text, 1), 32);
    EXPECT_EQ(std::string_view(text).find_first_not_of("0123456789ABCDEF"), std::string_view::npos);

    // Never more than the room, its last zero byte included.
    EXPECT_EQ(encrypt("guest&user", 10, first, 15, 1, "a"), 0);
    // 32 digits and the closing zero need 33 bytes, so a room of 32 gives 0.
    EXPECT_EQ(encode(first, 16, text, 32, 1), 0);
}

} // namespace
