/*
 * Converts between GBK in memory and UTF-8 or UTF-16 outside, one character at a time.
 * ReadCharacter and ReadUtf8 each take a character and move the place on by at least one byte, so
 * the loops come to an end on broken input too. AppendCharacter writes the GBK side through a
 * reverse table, which is built from GbkTable when it is first needed.
 */
#include "platform/base/GbkTable.h"
#include "platform/base/Text.h"

#include <array>
#include <memory>

namespace text
{

namespace
{

constexpr char16_t Unknown = u'?';

// Second bytes run from 0x40 to 0xFE without 0x7F, and the table has no gap for it: 0x7E is column
// 62 and 0x80 column 63.
int PlaceInTable(unsigned char lead, unsigned char trail) { return (lead - 0x81) * GbkTrails + trail - (trail > 0x7F ? 0x41 : 0x40); }

// GBK pairs by Unicode character, 0 where there is none; the first byte in the high half.
const std::array<std::uint16_t, 0x10000>& PairsByCharacter()
{
    // Built once, on the heap because of its 128 KB. The language makes other threads wait until
    // it is done.
    static const auto pairs = [] {
        auto made = std::make_unique<std::array<std::uint16_t, 0x10000>>();
        for (int place = 0; place < GbkLeads * GbkTrails; ++place) {
            const int lead = 0x81 + place / GbkTrails;
            // The reverse of PlaceInTable: column 63 gives 0x7F here, which the next line raises
            // to 0x80.
            const int trail = 0x40 + place % GbkTrails;
            (*made)[GbkTable[place]] = static_cast<std::uint16_t>(lead << 8 | (trail < 0x7F ? trail : trail + 1));
        }
        return made;
    }();
    return *pairs;
}

char16_t ReadCharacter(std::string_view gbk, size_t& at)
{
    const auto lead = static_cast<unsigned char>(gbk[at]);
    const size_t bytes = CharBytes(gbk, at);
    at += bytes;
    if (bytes == 2)
        return GbkTable[PlaceInTable(lead, static_cast<unsigned char>(gbk[at - 1]))];
    if (lead < 0x80)
        return lead;
    // Left over are a lone 0x80, read as the euro sign as in code page 936, a lead byte without
    // its second half, and 0xFF.
    return lead == 0x80 ? u'\u20AC' : Unknown;
}

// Characters above 0xFFFF are kept away from the table, which has no place for them, and end as a
// question mark.
void AppendCharacter(std::string& gbk, char32_t character)
{
    if (character < 0x80)
        gbk.push_back(static_cast<char>(character));
    else if (character == 0xA0) // the blank that web pages put between words
        gbk.push_back(' ');
    else if (const std::uint16_t pair = character < 0x10000 ? PairsByCharacter()[character] : 0)
        gbk.append({ static_cast<char>(pair >> 8), static_cast<char>(pair) });
    else
        gbk.push_back('?');
}

// The next character of UTF-8; bytes that make none count as one unknown character each.
char32_t ReadUtf8(std::string_view utf8, size_t& at)
{
    // Past the end it gives 0, which is no continuation byte, so a character cut off at the end
    // fails the check below.
    const auto byte = [&](size_t place) { return place < utf8.size() ? static_cast<unsigned char>(utf8[place]) : 0u; };
    const unsigned first = byte(at);
    // How many bytes must follow; 4 means that none can start here. 0xC0 and 0xC1 could only begin
    // overlong forms, and from 0xF5 on the character would lie above 0x10FFFF.
    const size_t more = first < 0x80    ? 0
        : first >= 0xC2 && first < 0xE0 ? 1
        : first >= 0xE0 && first < 0xF0 ? 2
        : first >= 0xF0 && first < 0xF5 ? 3
                                        : 4;
    // On failure only this first byte is used up, and the next call tries again at the byte after
    // it.
    ++at;
    if (more == 0)
        return first;
    if (more == 4)
        return 0xFFFD;

    // The mask leaves 5, 4 or 3 bits of the first byte. 0xE2 0x82 0xAC gives 2, then 0x82, then
    // 0x20AC.
    char32_t character = first & (0x3Fu >> more);
    for (size_t next = 0; next < more; ++next) {
        if ((byte(at + next) & 0xC0) != 0x80)
            return 0xFFFD;
        character = character << 6 | (byte(at + next) & 0x3F);
    }
    constexpr char32_t smallest[] = { 0, 0x80, 0x800, 0x10000 };
    // Refuses forms longer than needed, such as 0xE0 0x80 0xAF for "/", and the halves of UTF-16
    // pairs.
    if (character < smallest[more] || character > 0x10FFFF || (character >= 0xD800 && character < 0xE000))
        return 0xFFFD;
    at += more;
    return character;
}

} // namespace

std::string FromUtf8(std::string_view utf8)
{
    std::string gbk;
    gbk.reserve(utf8.size());
    for (size_t at = 0; at < utf8.size();)
        AppendCharacter(gbk, ReadUtf8(utf8, at));
    return gbk;
}

std::string ToUtf8(std::string_view gbk)
{
    std::string utf8;
    // A double character mostly grows from two bytes to three.
    utf8.reserve(gbk.size() + gbk.size() / 2);
    for (size_t at = 0; at < gbk.size();) {
        const char16_t character = ReadCharacter(gbk, at);
        if (character < 0x80)
            utf8.push_back(static_cast<char>(character));
        else if (character < 0x800)
            utf8.append({ static_cast<char>(0xC0 | character >> 6), static_cast<char>(0x80 | (character & 0x3F)) });
        else
            utf8.append({ static_cast<char>(0xE0 | character >> 12), static_cast<char>(0x80 | (character >> 6 & 0x3F)),
                static_cast<char>(0x80 | (character & 0x3F)) });
    }
    return utf8;
}

std::string FromUtf16(std::u16string_view utf16)
{
    std::string gbk;
    gbk.reserve(utf16.size() * 2);
    for (size_t at = 0; at < utf16.size(); ++at) {
        // A character of two halves lies outside GBK.
        const bool isPair = (utf16[at] & 0xFC00) == 0xD800 && at + 1 < utf16.size() && (utf16[at + 1] & 0xFC00) == 0xDC00;
        AppendCharacter(gbk, isPair ? 0xFFFD : utf16[at]);
        // Steps over the second half, so that a pair gives one character and not two.
        at += isPair;
    }
    return gbk;
}

std::u16string ToUtf16(std::string_view gbk)
{
    std::u16string utf16;
    utf16.reserve(gbk.size());
    for (size_t at = 0; at < gbk.size();)
        utf16.push_back(ReadCharacter(gbk, at));
    return utf16;
}

} // namespace text
