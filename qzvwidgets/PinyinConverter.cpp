#include "qzvwidgets/PinyinConverter.h"

#include "modules/utilkit/Pinyin.h"
#include "platform/base/Text.h"

namespace
{

constexpr int FirstNonAscii = 0x80;
constexpr int ByteOfZero = 0xA0; // region and position count from here
constexpr int Positions = 100;
constexpr int LastPosition = 94;
constexpr int FirstCharacter = 1601;
constexpr int LastCharacter = 8794;

}

std::string_view CPinyinConverter::GetSyllable(int code)
{
    const int position = code % Positions;
    if (code < FirstCharacter || code > LastCharacter || position == 0 || position > LastPosition)
        return {};
    const char character[] = { static_cast<char>(ByteOfZero + code / Positions), static_cast<char>(ByteOfZero + position) };
    return pinyin::Syllable({ character, std::size(character) });
}

std::string CPinyinConverter::Convert(std::string_view text) const
{
    const auto byteAt = [text](size_t at) { return at < text.size() ? static_cast<unsigned char>(text[at]) : 0; };
    std::string result;
    for (size_t at = 0; at < text.size(); ++at) {
        const int lead = byteAt(at);
        if (lead < FirstNonAscii) {
            result += text[at];
        } else if (lead <= ByteOfZero || byteAt(at + 1) <= ByteOfZero) {
            continue;
        } else {
            const std::string_view syllable = GetSyllable((lead - ByteOfZero) * Positions + byteAt(++at) - ByteOfZero);
            const std::string_view first = syllable.substr(0, 1);
            const std::string_view others = firstLetterOnly ? "" : syllable.substr(first.size());
            result += firstLetterUpper ? std::string(first) : text::Lower(first);
            result += otherLettersUpper ? std::string(others) : text::Lower(others);
        }
        if (separator)
            result += '\'';
    }
    return result;
}
