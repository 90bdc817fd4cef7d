/*
 * Converts text between GBK, UTF-16 and some other code pages, and between simplified and
 * traditional characters. GBK is left to the functions of text, the rest to ICU converters, which
 * are opened for each call, so calls share no state. UTF-16 is the middle step: ReadForeignText
 * and LCMapString go through it when they have something to convert, and return GBK.
 */
#include "platform/base/CodePages.h"

#include "platform/base/Text.h"

#include <unicode/translit.h>
#include <unicode/ucnv.h>
#include <unicode/unistr.h>

#include <algorithm>
#include <memory>

namespace
{

constexpr char16_t Unknown = u'?';
constexpr char16_t Unreadable = 0xFFFD;

// A code page that isn't listed gets a null converter, for which both conversions return an empty
// result.
constexpr struct
{
    int codePage;
    const char* name;
} Converters[] = {
    { CP_BIG5, "windows-950-2000" }, { CP_UTF16, "UTF-16LE" }, { CP_UTF16BE, "UTF-16BE" }, { CP_UTF7, "UTF-7" }, { CP_UTF8, "UTF-8" },
};

icu::LocalUConverterPointer OpenConverter(int codePage)
{
    UErrorCode error = U_ZERO_ERROR;
    for (const auto& converter : Converters)
        if (converter.codePage == codePage)
            return icu::LocalUConverterPointer(ucnv_open(converter.name, &error));
    return icu::LocalUConverterPointer();
}

icu::UnicodeString ToIcu(std::u16string_view wide) { return { wide.data(), static_cast<int32_t>(wide.size()) }; }
std::u16string FromIcu(const icu::UnicodeString& wide) { return { wide.getBuffer(), static_cast<size_t>(wide.length()) }; }

// FromUtf16 gives "?" for what GBK lacks, so the question mark itself has to be let through first.
bool IsInGbk(char16_t character) { return character == Unknown || text::FromUtf16({ &character, 1 }) != "?"; }

} // namespace

std::u16string MultiByteToWideChar(int codePage, std::string_view bytes)
{
    if (codePage == CP_GBK)
        return text::ToUtf16(bytes);
    const auto converter = OpenConverter(codePage);
    if (converter.isNull() || bytes.empty())
        return {};
    UErrorCode error = U_ZERO_ERROR;
    const icu::UnicodeString read(bytes.data(), static_cast<int32_t>(bytes.size()), converter.getAlias(), error);
    if (U_FAILURE(error))
        return {};
    std::u16string wide = FromIcu(read);
    // ICU puts U+FFFD where bytes can't be read. One that really stood in the text becomes '?' as
    // well.
    std::ranges::replace(wide, Unreadable, Unknown);
    return wide;
}

std::string WideCharToMultiByte(int codePage, std::u16string_view wide)
{
    if (codePage == CP_GBK)
        return text::FromUtf16(wide);
    const auto converter = OpenConverter(codePage);
    if (converter.isNull() || wide.empty())
        return {};
    UErrorCode error = U_ZERO_ERROR;
    // Without this ICU would write the converter's own substitute, which differs between code
    // pages.
    ucnv_setSubstString(converter.getAlias(), &Unknown, 1, &error);
    // Room for the longest possible result, so one pass is enough; the string is then cut to the
    // length written, or to nothing after an error.
    std::string bytes(UCNV_GET_MAX_BYTES_FOR_STRING(static_cast<int32_t>(wide.size()), ucnv_getMaxCharSize(converter.getAlias())), '\0');
    const int32_t length = ToIcu(wide).extract(bytes.data(), static_cast<int32_t>(bytes.size()), converter.getAlias(), error);
    bytes.resize(U_SUCCESS(error) ? static_cast<size_t>(length) : 0);
    return bytes;
}

std::string ReadForeignText(std::string_view file)
{
    constexpr struct
    {
        std::string_view mark;
        int codePage;
    } marks[] = { { "\xFF\xFE", CP_UTF16 }, { "\xFE\xFF", CP_UTF16BE }, { "\xEF\xBB\xBF", CP_UTF8 } };
    for (const auto& [mark, codePage] : marks) {
        // The mark is taken off here, since the conversion would keep it as a character.
        if (file.starts_with(mark))
            return text::FromUtf16(MultiByteToWideChar(codePage, file.substr(mark.size())));
    }
    // Chinese characters take three bytes in UTF-8. Bytes that also make pairs there, such as those of 小, would be Greek or Cyrillic.
    constexpr unsigned char firstOfThree = 0xE0;
    if (std::ranges::none_of(file, [](unsigned char byte) { return byte >= firstOfThree; }))
        return std::string(file);
    // Unreadable bytes turn into '?' and don't come back the same, so only true UTF-8 survives the
    // way there and back. Anything else is taken for GBK.
    const std::u16string wide = MultiByteToWideChar(CP_UTF8, file);
    return WideCharToMultiByte(CP_UTF8, wide) == file ? text::FromUtf16(wide) : std::string(file);
}

std::string LCMapString(ChineseScript script, std::string_view gbk)
{
    UErrorCode error = U_ZERO_ERROR;
    const UTransDirection direction = script == LCMAP_TRADITIONAL_CHINESE ? UTRANS_FORWARD : UTRANS_REVERSE;
    const std::unique_ptr<icu::Transliterator> mapper(icu::Transliterator::createInstance(u"Hans-Hant", direction, error));
    if (U_FAILURE(error) || gbk.empty())
        return std::string(gbk);

    const std::u16string before = text::ToUtf16(gbk);
    icu::UnicodeString mapped = ToIcu(before);
    mapper->transliterate(mapped);

    // Each character has one counterpart, which may take two units.
    std::u16string after;
    // Adds one unit for each mapped character, so the length of "after" is also the place of its
    // original in "before". Of a character with two units only the first is looked at; GBK lacks
    // it, so the original stays.
    for (int32_t at = 0; at < mapped.length() && after.size() < before.size(); at = mapped.moveIndex32(at, 1))
        after.push_back(IsInGbk(mapped[at]) ? mapped[at] : before[after.size()]);
    return text::FromUtf16(after);
}

char HalfWidth(std::string_view gbk)
{
    // Full-width signs have the first byte A3 and a second one that is the plain character plus
    // 0x80: A3 C1 gives 0x41, 'A'.
    if (gbk.size() < 2 || gbk[0] != '\xA3' || static_cast<unsigned char>(gbk[1]) < 0xA1)
        return 0;
    const char plain = static_cast<char>(gbk[1] & 0x7F);
    return plain == '$' || plain == '~' ? 0 : plain; // there stand ￥ and ￣
}
