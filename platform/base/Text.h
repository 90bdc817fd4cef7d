#pragma once

// Text in memory is GBK bytes. A second byte can be '\', '|', '[', '{', '_' or a letter, so search, split,
// cut and change case only with these functions, which step by whole characters.

#include <cstdarg>
#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

namespace text
{

constexpr bool IsLeadByte(char byte)
{
    const auto value = static_cast<unsigned char>(byte);
    return value >= 0x81 && value <= 0xFE;
}

constexpr bool IsTrailByte(char byte)
{
    const auto value = static_cast<unsigned char>(byte);
    return value >= 0x40 && value != 0x7F && value != 0xFF;
}

// Bytes of the character at this place: 1 or 2. A lead byte that nothing fitting follows counts 1, so that half a
// character never swallows a line end, a zero byte or a digit.
constexpr size_t CharBytes(std::string_view text, size_t at)
{
    return IsLeadByte(text[at]) && at + 1 < text.size() && IsTrailByte(text[at + 1]) ? 2 : 1;
}

// Start of the character before this place (0 at the start), and whether a place lies between two characters.
size_t PreviousChar(std::string_view text, size_t at);
bool IsCharStart(std::string_view text, size_t at);

size_t Find(std::string_view text, char wanted, size_t from = 0);
size_t Find(std::string_view text, std::string_view wanted, size_t from = 0);
size_t FindNoCase(std::string_view text, std::string_view wanted, size_t from = 0);
size_t FindLast(std::string_view text, char wanted);
size_t FindAnyOf(std::string_view text, std::string_view wanted, size_t from = 0);

// At most this many bytes, never half a character at the end, not even one that the text itself ends with.
std::string_view Cut(std::string_view text, size_t bytes);
std::string_view Trim(std::string_view text, std::string_view blanks = " \t\r\n");
std::string_view TrimLeft(std::string_view text, std::string_view blanks = " \t\r\n");
std::string_view TrimRight(std::string_view text, std::string_view blanks = " \t\r\n");

// "a|b|" gives "a", "b", "". An empty text gives one empty part.
std::vector<std::string_view> Split(std::string_view text, char separator);
std::string Replace(std::string_view text, std::string_view from, std::string_view to);

// Case of the letters A to Z alone; order and equality without regard to it.
std::string Upper(std::string_view text);
std::string Lower(std::string_view text);
int CompareNoCase(std::string_view a, std::string_view b);
bool EqualNoCase(std::string_view a, std::string_view b);

// printf whose widths and precisions count bytes, whatever the locale.
[[gnu::format(printf, 1, 2)]] std::string Format(const char* format, ...);
std::string FormatV(const char* format, va_list arguments);

// The number at the start of a text, 0 without one; wild numbers end at the type's limits.
int ToInt(std::string_view text);
std::int64_t ToInt64(std::string_view text);
double ToDouble(std::string_view text);

// Fixed fields of records: read up to the first zero byte; written whole characters only, the rest zeroed.
// A field may be full to its last byte where the format allows it, else one zero byte stays at the end.
std::string_view Field(const char* field, size_t size);
void SetField(char* field, size_t size, std::string_view text, bool keepZero = true);
template <size_t Size>
std::string_view Field(const char (&field)[Size])
{
    return Field(field, Size);
}
template <size_t Size>
void SetField(char (&field)[Size], std::string_view text)
{
    SetField(field, Size, text);
}

// Conversion at the edges. What the other side can't write becomes '?'.
std::string FromUtf8(std::string_view utf8);
std::string ToUtf8(std::string_view gbk);
std::string FromUtf16(std::u16string_view utf16);
std::u16string ToUtf16(std::string_view gbk);

} // namespace text
