#pragma once

// Texts as parts of a web address: "中 a" gives "%D6%D0%20a".

#include <string>
#include <string_view>

class CUrlEncoder
{
public:
    static std::string Encode(std::string_view text);
    static bool IsUnsafe(char character);
    static std::string ToHex(char character) { return "%" + ToBase(character, 16); }
    static std::string ToBase(char character, int base); // at least two digits; bases 2 to 16
};
