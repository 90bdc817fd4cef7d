#include "data/store/NumberText.h"

#include "modules/utilkit/UtilKit.h"
#include "platform/base/Decimals.h"
#include "platform/base/Text.h"

#include <cmath>
#include <cstdint>

using text::Format;

constexpr const char* OutOfRange = "--  ";

std::string FormatWanValue(int value)
{
    const double size = std::fabs(value), yi = value * 0.0001;
    if (size < 10000)
        return Format("%4d万", value);
    if (size < 100000)
        return Format("%6.2f亿", yi);
    return size < 1000000 ? Format("%6.1f亿", yi) : Format("%6.0f亿", yi);
}

std::string FormatVolume(unsigned value)
{
    if (value > 4290000000u)
        return OutOfRange;
    if (value < 100000)
        return Format("%6u", value);
    if (value < 1000000)
        return Format("%7.1f万", value * 0.0001);
    return value < 100000000 ? Format("%6u万", value / 10000) : Format("%7.2f亿", value * 1e-8);
}

std::string FormatIntUnit(int value)
{
    const double size = std::fabs(value), wan = value * 0.0001;
    if (size > 2140000000)
        return OutOfRange;
    if (size < 100000)
        return Format("%7d", value);
    if (size < 10000000 && value >= 0)
        return Format("%7.1f万", wan);
    return size < 100000000 ? Format("%7.0f万", wan) : Format("%7.2f亿", value * 1e-8);
}

static bool IsMoney(double value) { return value >= -0.0001 && value <= 1e17; }

std::string FormatMoney(double value)
{
    if (!IsMoney(value))
        return OutOfRange;
    if (value < 100000)
        return Format("%6.0f", value);
    if (value < 1000000)
        return Format("%7.1f万", value * 0.0001);
    if (value < 100000000)
        return Format("%6.0f万", value * 0.0001);
    return value < 1e10 ? Format("%7.2f亿", value * 1e-8) : Format("%7.1f亿", value * 1e-8);
}

std::string FormatAmount(double value)
{
    if (!IsMoney(value))
        return OutOfRange;
    if (value < 10000)
        return Format("%6.1f", value);
    if (value < 1000000)
        return Format("%5.2f万", value * 0.0001);
    if (value < 100000000)
        return Format("%5.0f万", value * 0.0001);
    if (value < 1e9)
        return Format("%6.2f亿", value * 1e-8);
    return value < 1e11 ? Format("%6.1f亿", value * 1e-8) : Format("%6.0f亿", value * 1e-8);
}

std::string_view TrimBlank(std::string_view text) { return text::Trim(text, " "); }

std::string FormatWanInt(double value) { return value < 0 ? std::string() : std::string(TrimBlank(Format("%9.0f万", value * 0.0001))); }

std::string FormatBigNumber(double value, bool trim)
{
    const double size = std::fabs(value);
    std::string shown;
    if (size < 10000)
        shown = Format("%7s", text::Fixed(value, 2).c_str());
    else if (size < 10000000)
        shown = Format("%7.1f万", value * 0.0001);
    else
        shown = size < 100000000 ? Format("%7.0f万", value * 0.0001) : Format("%7.2f亿", value * 1e-8);
    return trim ? std::string(TrimBlank(shown)) : shown;
}

std::string IntToCString(int value, int width) { return width == 2 || width == 3 ? Format("%0*d", width, value) : Format("%d", value); }

std::string FormatDecimals(double value, int decimals) { return text::Fixed(value, decimals); }
std::string FormatFloat3(float value) { return Format("%.3f", value); }
std::string FloatToPriceStr(double value, int decimals) { return FormatDecimals(value, decimals < 3 ? 2 : 3); }

std::string FormatFloatTrim(float value, int decimals)
{
    const std::string shown = FloatToPriceStr(value, decimals);
    const size_t point = shown.find('.');
    return shown.find_first_not_of('0', point + 1) == std::string::npos ? text::Fixed(value, 0) : shown;
}

std::string DecorateNumberText(int decoration, bool isPositive, std::string_view number)
{
    std::string shown(number);
    if (decoration == DecoratePercent)
        shown += '%';
    shown = TrimBlank(shown);
    return decoration == DecorateSign && isPositive ? "+" + shown : shown;
}

std::string FormatFloatFixed(double value, int decimals, int decoration)
{
    constexpr int mostDecimals = 5;
    constexpr size_t longest = 20;
    const std::string number = text::Fixed(value, decimals < 0 || decimals > mostDecimals ? 2 : decimals).substr(0, longest);
    return decoration ? DecorateNumberText(decoration, value > 0.0001, number) : number;
}

int CompareFloat(double a, double b)
{
    if (std::fabs(a - b) < 0.00001)
        return 0;
    return a > b ? 1 : -1;
}

// Cutting

std::vector<std::string> SplitString(std::string_view text, size_t maximum, std::string_view delimiters)
{
    std::vector<std::string> fields;
    if (text.size() >= 32768)
        return fields;
    for (size_t start = 0; start < text.size() && fields.size() < maximum;) {
        const size_t end = std::min(text::FindAnyOf(text, delimiters, start), text.size());
        fields.emplace_back(text::Trim(text.substr(start, end - start)));
        start = end + 1;
    }
    return fields;
}

std::string GetSubField(std::string_view text, char delimiter, int number)
{
    const auto fields = text::Split(text, delimiter);
    return number >= 1 && static_cast<size_t>(number) <= fields.size() ? std::string(fields[number - 1]) : std::string();
}

std::vector<std::string> SplitQuoted(std::string_view text, char delimiter)
{
    std::vector<std::string> fields(1);
    bool isQuoted = false;
    for (const char byte : text) {
        if (byte == '"')
            isQuoted = !isQuoted;
        else if (byte == delimiter && !isQuoted)
            fields.emplace_back();
        else
            fields.back() += byte;
    }
    return fields;
}

std::optional<std::string> GetTaggedValue(std::string_view text, std::string_view key, std::string_view endMark)
{
    const size_t found = text::Find(text, key);
    if (found == std::string_view::npos)
        return std::nullopt;
    const size_t start = std::min(found + key.size() + 1, text.size());
    const size_t end = endMark.empty() ? text.size() : std::min(text::Find(text, endMark, start), text.size());
    return std::string(text.substr(start, end - start));
}

// Codings

std::string UrlFormEncode(std::string_view text)
{
    constexpr std::string_view Coded = "%./=\"";
    std::string coded;
    for (char letter : text) {
        const auto byte = static_cast<unsigned char>(letter);
        if (letter == ' ')
            coded += '+';
        else if (byte >= 0x80 || Coded.find(letter) != std::string_view::npos)
            coded += Format("%%%02x", byte);
        else
            coded += letter;
    }
    return coded;
}

static int HexDigit(char digit)
{
    if (digit >= '0' && digit <= '9')
        return digit - '0';
    digit |= 0x20;
    return digit >= 'a' && digit <= 'f' ? digit - 'a' + 10 : -1;
}

std::string UrlFormDecode(std::string_view text)
{
    std::string plain;
    for (size_t i = 0; i < text.size(); ++i) {
        if (text[i] != '%' || i + 2 >= text.size()) {
            plain += text[i] == '+' ? ' ' : text[i];
            continue;
        }
        const int high = HexDigit(text[i + 1]), low = HexDigit(text[i + 2]);
        plain += high < 0 || low < 0 ? '?' : static_cast<char>(high * 16 + low);
        i += 2;
    }
    return plain;
}

std::string EncodeFParam(std::string_view userName)
{
    std::string coded;
    return Base64Encode("-F" + std::string(userName), coded) ? coded : std::string();
}

// Two characters make a number below the prime; its power is written as two printable characters.
std::string EncodeAccountParam(std::string_view userName)
{
    constexpr std::string_view Alphabet = "0123456789ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz_-.@";
    constexpr std::uint32_t Symbols = 66, Substitute = 62, Prime = 4349, Power = 17;
    constexpr char Filler = '_', FirstPrinted = '0';
    const auto numberOf = [&](char letter) {
        const size_t at = Alphabet.find(letter);
        return at == std::string_view::npos ? Substitute : static_cast<std::uint32_t>(at);
    };

    std::string coded;
    for (size_t i = 0; i < userName.size(); i += 2) {
        const char second = i + 1 < userName.size() ? userName[i + 1] : Filler;
        const std::uint32_t base = (numberOf(userName[i]) * Symbols + numberOf(second) + static_cast<std::uint32_t>(i / 2)) % Prime;
        std::uint32_t value = 1;
        for (std::uint32_t step = 0; step < Power; ++step)
            value = value * base % Prime;
        coded += static_cast<char>(FirstPrinted + value / Symbols);
        coded += static_cast<char>(FirstPrinted + value % Symbols);
    }
    return coded;
}

std::string FillWithStars(std::string_view text, size_t kept)
{
    const size_t hidden = text.size() - std::min(kept, text.size());
    return std::string(hidden, '*') + std::string(text.substr(hidden));
}
