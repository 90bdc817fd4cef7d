/*
 * Escapes text byte by byte, so a character of two bytes becomes two groups such as %D6%D0.
 */
#include "data/store/UrlEncoder.h"

#include <algorithm>

std::string CUrlEncoder::Encode(std::string_view text)
{
    std::string encoded;
    for (const char character : text)
        if (IsUnsafe(character))
            encoded += ToHex(character);
        else
            encoded += character;
    return encoded;
}

bool CUrlEncoder::IsUnsafe(char character)
{
    constexpr std::string_view meaningful = "\"<>%\\^[]`+$,@:;/!#?=&";
    // Bytes from 128 up are negative where char is signed and above 122 where it is not, so they
    // are escaped either way.
    return character < 33 || character > 122 || meaningful.find(character) != std::string_view::npos;
}

std::string CUrlEncoder::ToBase(char character, int base)
{
    std::string digits;
    // Digits come lowest first. 10 in base 16 gives "A", is filled up to "A0" and reversed to
    // "0A"; 0 gives no digit and becomes "00".
    for (int value = static_cast<unsigned char>(character); value > 0; value /= base)
        digits += "0123456789ABCDEF"[value % base];
    digits.resize(std::max<size_t>(digits.size(), 2), '0');
    std::reverse(digits.begin(), digits.end());
    return digits;
}
