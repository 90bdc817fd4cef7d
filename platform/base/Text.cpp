/*
 * Works on GBK text without ever taking the second byte of a double character for a letter, a
 * separator or a blank. Forward searches step with CharBytes from a place that must itself start a
 * character; backward ones ask IsCharStart, which works out from the bytes before a place whether
 * it lies inside a character. Trimming, splitting, replacing and cutting are built on these two
 * ways of stepping. Numbers are read and printed by the rules of the "C" locale, and wild ones end
 * at the limits of their type.
 */
#include "platform/base/Text.h"

#include <algorithm>
#include <array>
#include <cfloat>
#include <charconv>
#include <optional>
#include <clocale>
#include <cmath>
#include <cstdio>
#include <cstring>
#include <limits>

namespace text
{

namespace
{

constexpr size_t None = std::string_view::npos;

constexpr char LowerLetter(char byte) { return byte >= 'A' && byte <= 'Z' ? static_cast<char>(byte + ('a' - 'A')) : byte; }
constexpr char UpperLetter(char byte) { return byte >= 'a' && byte <= 'z' ? static_cast<char>(byte - ('a' - 'A')) : byte; }

// Bytes below this one are never half of a character: plain searches will do for them.
constexpr unsigned char FirstTrail = 0x40;

// A set of characters, single and double ones.
class CharSet
{
public:
    // Single characters go into a table by byte value, so testing them costs one look. Double ones
    // are searched for in the members, which are not copied and must outlive the set.
    explicit CharSet(std::string_view members) : m_members(members)
    {
        for (size_t at = 0; at < members.size(); at += CharBytes(members, at))
            if (CharBytes(members, at) == 1)
                m_single[static_cast<unsigned char>(members[at])] = true;
            else
                m_hasDouble = true;
    }

    bool Has(std::string_view text, size_t at) const
    {
        if (CharBytes(text, at) == 1)
            return m_single[static_cast<unsigned char>(text[at])];
        // Find matches whole characters, so a pair made of the second half of one member and the
        // first half of the next doesn't count.
        return m_hasDouble && Find(m_members, text.substr(at, 2)) != None;
    }

private:
    std::string_view m_members;
    std::array<bool, 256> m_single {};
    bool m_hasDouble = false;
};

template <typename Change>
std::string ChangeLetters(std::string_view text, Change change)
{
    std::string changed(text);
    for (size_t at = 0; at < text.size();) {
        const size_t bytes = CharBytes(text, at);
        // The second byte of a double character may have the value of a letter, as in 0x81 0x41.
        // Changing it would make another character.
        if (bytes == 1)
            changed[at] = change(text[at]);
        at += bytes;
    }
    return changed;
}

// Same letters or same bytes at a place where both texts start a character.
bool StartsNoCase(std::string_view text, std::string_view start)
{
    if (text.size() < start.size())
        return false;
    for (size_t at = 0; at < start.size();) {
        const size_t bytes = CharBytes(start, at);
        // Double characters must agree byte for byte. Reading text[at + 1] is within bounds
        // because text is at least as long as start.
        if (bytes == 2 ? text[at] != start[at] || text[at + 1] != start[at + 1] : LowerLetter(text[at]) != LowerLetter(start[at]))
            return false;
        at += bytes;
    }
    return true;
}

// The program's own numbers are written with a point, whatever the desktop's language.
class PlainLocale
{
public:
    // uselocale switches the calling thread alone, so other threads keep theirs. The destructor
    // puts the previous locale back, which is why an object of this class can't be copied.
    PlainLocale() : m_previous(uselocale(Plain())) {}
    ~PlainLocale() { uselocale(m_previous); }
    PlainLocale(const PlainLocale&) = delete;
    PlainLocale& operator=(const PlainLocale&) = delete;

    static locale_t Plain()
    {
        // Made once at first use and kept until the program ends, since threads may still have it
        // in use.
        static const locale_t plain = newlocale(LC_ALL_MASK, "C", nullptr);
        return plain;
    }

private:
    locale_t m_previous;
};

std::string_view SkipBlanks(std::string_view text)
{
    while (!text.empty() && (text[0] == ' ' || (text[0] >= '\t' && text[0] <= '\r')))
        text.remove_prefix(1);
    return text;
}

// Reads the digits as an unsigned 64-bit size first and fits them to the type afterwards. What
// follows the digits is ignored: "12ab" gives 12.
template <typename Number>
Number ToWhole(std::string_view text)
{
    text = SkipBlanks(text);
    const bool negative = text.starts_with('-');
    if (negative || text.starts_with('+'))
        text.remove_prefix(1);
    if (text.empty() || text[0] < '0' || text[0] > '9')
        return 0;

    std::uint64_t size = 0;
    const auto result = std::from_chars(text.data(), text.data() + text.size(), size);
    const auto largest = static_cast<std::uint64_t>(std::numeric_limits<Number>::max());
    // The smallest number comes out right here as well: for int, "-2147483648" has a size one
    // above the largest and so gives the minimum. The negation below therefore can't overflow.
    if (result.ec == std::errc::result_out_of_range || size > largest)
        return negative ? std::numeric_limits<Number>::min() : std::numeric_limits<Number>::max();
    return negative ? -static_cast<Number>(size) : static_cast<Number>(size);
}

} // namespace

bool IsCharStart(std::string_view text, size_t at)
{
    // A byte that can't be a second half starts a character whatever stands before it.
    if (at == 0 || at >= text.size() || !IsTrailByte(text[at]))
        return true;

    // Before a row of lead bytes a character ends; within it they pair up.
    size_t leads = 0;
    // Counts the unbroken row of lead bytes just before the place. In 0x81 0x81 0x41 two of them
    // precede the last byte; they form a pair, so 0x41 stands alone. After a single 0x81 it would
    // be a second half.
    while (leads < at && IsLeadByte(text[at - 1 - leads]))
        ++leads;
    return leads % 2 == 0;
}

size_t PreviousChar(std::string_view text, size_t at)
{
    at = std::min(at, text.size());
    if (at < 2)
        return 0;
    // Right only if the given place is itself a border between characters.
    return IsCharStart(text, at - 1) ? at - 1 : at - 2;
}

size_t Find(std::string_view text, char wanted, size_t from)
{
    // Such a byte can't be part of a double character, so the fast search finds no false places.
    if (static_cast<unsigned char>(wanted) < FirstTrail)
        return text.find(wanted, from);
    for (size_t at = from; at < text.size(); at += CharBytes(text, at))
        if (text[at] == wanted)
            return at;
    return None;
}

size_t Find(std::string_view text, std::string_view wanted, size_t from)
{
    size_t start = from;
    // The byte search proposes places, and start follows in whole characters to check them. If
    // start steps past a proposed place, that place lies inside a character and the search goes
    // on. Since start doesn't go back, the text is walked through once at most.
    for (size_t found = text.find(wanted, from); found != None; found = text.find(wanted, found + 1)) {
        while (start < found)
            start += CharBytes(text, start);
        if (start == found)
            return found;
    }
    return None;
}

size_t FindNoCase(std::string_view text, std::string_view wanted, size_t from)
{
    for (size_t at = from; at + wanted.size() <= text.size(); at += CharBytes(text, at)) {
        if (StartsNoCase(text.substr(at), wanted))
            return at;
        if (at == text.size())
            break;
    }
    return None;
}

size_t FindLast(std::string_view text, char wanted)
{
    if (static_cast<unsigned char>(wanted) < FirstTrail)
        return text.rfind(wanted);
    // A hit inside a character is passed over and the search goes on to its left. At place 0 it
    // ends, because found - 1 would wrap round to the largest number.
    for (size_t found = text.rfind(wanted); found != None; found = found ? text.rfind(wanted, found - 1) : None)
        if (IsCharStart(text, found))
            return found;
    return None;
}

size_t FindAnyOf(std::string_view text, std::string_view wanted, size_t from)
{
    const CharSet set(wanted);
    for (size_t at = from; at < text.size(); at += CharBytes(text, at))
        if (set.Has(text, at))
            return at;
    return None;
}

std::string_view Cut(std::string_view text, size_t bytes)
{
    text = text.substr(0, bytes);
    const size_t last = PreviousChar(text, text.size());
    // A lead byte that counts as one character has lost its second half. "A" and a double
    // character cut to two bytes leave such a half, and only "A" is returned.
    const bool endsInHalf = !text.empty() && IsLeadByte(text[last]) && CharBytes(text, last) == 1;
    return endsInHalf ? text.substr(0, last) : text;
}

std::string_view Trim(std::string_view text, std::string_view blanks) { return TrimRight(TrimLeft(text, blanks), blanks); }

std::string_view TrimLeft(std::string_view text, std::string_view blanks)
{
    const CharSet set(blanks);
    size_t at = 0;
    while (at < text.size() && set.Has(text, at))
        at += CharBytes(text, at);
    return text.substr(at);
}

std::string_view TrimRight(std::string_view text, std::string_view blanks)
{
    const CharSet set(blanks);
    // Goes back by whole characters, so a second byte that equals one of the blanks isn't trimmed
    // away from its first.
    while (!text.empty()) {
        const size_t last = PreviousChar(text, text.size());
        if (!set.Has(text, last))
            break;
        text = text.substr(0, last);
    }
    return text;
}

// The parts are views into the text and are good only as long as it is.
std::vector<std::string_view> Split(std::string_view text, char separator)
{
    std::vector<std::string_view> parts;
    for (size_t from = 0;;) {
        const size_t end = Find(text, separator, from);
        parts.push_back(text.substr(from, end == None ? None : end - from));
        if (end == None)
            return parts;
        from = end + 1;
    }
}

std::string Replace(std::string_view text, std::string_view from, std::string_view to)
{
    std::string replaced;
    size_t at = 0;
    // An empty text to look for would be found at the same place again and again without end. What
    // was put in is not searched again.
    if (!from.empty())
        for (size_t found; (found = Find(text, from, at)) != None; at = found + from.size())
            replaced.append(text, at, found - at).append(to);
    return replaced.append(text, at);
}

std::string Upper(std::string_view text) { return ChangeLetters(text, UpperLetter); }
std::string Lower(std::string_view text) { return ChangeLetters(text, LowerLetter); }

int CompareNoCase(std::string_view a, std::string_view b)
{
    const size_t common = std::min(a.size(), b.size());
    for (size_t at = 0; at < common;) {
        // Both texts are alike so far, so a character starts here in both.
        const bool isDouble = CharBytes(a, at) == 2 && CharBytes(b, at) == 2;
        // Compared as unsigned bytes, so double characters come after the ASCII letters. Their
        // bytes are not folded. Letters count as small ones, which puts "_" before "A".
        const auto fold = [&](char byte) { return static_cast<unsigned char>(isDouble ? byte : LowerLetter(byte)); };
        for (const size_t end = at + (isDouble ? 2 : 1); at < end; ++at)
            if (fold(a[at]) != fold(b[at]))
                return fold(a[at]) < fold(b[at]) ? -1 : 1;
    }
    return a.size() == b.size() ? 0 : a.size() < b.size() ? -1 : 1;
}

bool EqualNoCase(std::string_view a, std::string_view b) { return a.size() == b.size() && StartsNoCase(a, b); }

std::string Format(const char* format, ...)
{
    va_list arguments;
    va_start(arguments, format);
    std::string formatted = FormatV(format, arguments);
    va_end(arguments);
    return formatted;
}

std::string FormatV(const char* format, va_list arguments)
{
    const PlainLocale plain;
    va_list again;
    // The first vsnprintf uses up the arguments; the second needs a fresh copy.
    va_copy(again, arguments);

    char first[512];
    const int size = std::vsnprintf(first, sizeof first, format, arguments);
    std::string formatted;
    // Up to 511 bytes fit beside the closing zero. A longer result is printed again at its exact
    // size, and an error of vsnprintf gives an empty text.
    if (size >= 0 && size < static_cast<int>(sizeof first))
        formatted.assign(first, static_cast<size_t>(size));
    else if (size > 0) {
        formatted.resize(static_cast<size_t>(size));
        // The extra byte is the string's own closing zero, which vsnprintf overwrites with a zero.
        std::vsnprintf(formatted.data(), formatted.size() + 1, format, again);
    }
    va_end(again);
    return formatted;
}

int ToInt(std::string_view text) { return ToWhole<int>(text); }
std::int64_t ToInt64(std::string_view text) { return ToWhole<std::int64_t>(text); }

// Tables hold hundreds of thousands of numbers like "1234.50". With so few digits one division rounds them rightly.
static std::optional<double> ToPlainDecimal(std::string_view text)
{
    constexpr double scales[] = { 1, 1e1, 1e2, 1e3, 1e4, 1e5, 1e6, 1e7, 1e8, 1e9, 1e10, 1e11, 1e12, 1e13, 1e14 };
    // Fifteen characters hold at most fifteen digits, less than 2^53, so the digits and the power
    // of ten are both exact in a double. The single division is then the only rounding.
    if (text.size() > std::size(scales))
        return {};
    std::int64_t digits = 0;
    const auto take = [&](size_t at) {
        for (; at < text.size() && text[at] >= '0' && text[at] <= '9'; ++at)
            digits = digits * 10 + (text[at] - '0');
        return at;
    };
    const size_t point = take(0);
    if (point == text.size())
        return static_cast<double>(digits);
    if (text[point] != '.' || take(point + 1) != text.size())
        return {};
    // "1234.50" gives 123450 with two places after the point, divided by 100. A point in front of
    // fourteen digits reaches the last of the scales.
    return static_cast<double>(digits) / scales[text.size() - point - 1];
}

double ToDouble(std::string_view text)
{
    text = SkipBlanks(text);
    // Texts with a sign, an exponent, something after the number or more than fifteen characters
    // go on to the slower way below.
    if (const std::optional<double> plain = ToPlainDecimal(text))
        return *plain;
    if (text.starts_with('+'))
        text.remove_prefix(1);
    const size_t digits = text.starts_with('-') ? 1 : 0;
    if (text.size() <= digits || (text[digits] != '.' && (text[digits] < '0' || text[digits] > '9')))
        return 0; // no words such as "inf" or "nan"

    double number = 0;
    const auto result = std::from_chars(text.data(), text.data() + text.size(), number);
    if (result.ec == std::errc::result_out_of_range) {
        // from_chars doesn't say whether a number was too large or too small, but strtod does:
        // 1e400 becomes infinity and is brought down to DBL_MAX, 1e-400 becomes 0. It needs a text
        // closed by a zero, hence the copy.
        const std::string written(text.data(), result.ptr);
        number = std::clamp(strtod_l(written.c_str(), nullptr, PlainLocale::Plain()), -DBL_MAX, DBL_MAX);
    }
    return number;
}

// strnlen stops at the size, so a field that is full to its last byte needs no closing zero.
std::string_view Field(const char* field, size_t size) { return { field, strnlen(field, size) }; }

void SetField(char* field, size_t size, std::string_view text, bool keepZero)
{
    // Without this, size - 1 would wrap round.
    if (size == 0)
        return;
    // With four bytes and keepZero, "AB" and a double character are cut to three bytes, then to
    // "AB", since half a character may not stay. Two zeros follow.
    const std::string_view kept = Cut(text.substr(0, text.find('\0')), keepZero ? size - 1 : size);
    std::copy(kept.begin(), kept.end(), field);
    // Clears what a longer earlier text left in the record.
    std::fill(field + kept.size(), field + size, '\0');
}

} // namespace text
