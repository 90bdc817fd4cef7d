#include "cwdatalink/coding/Base64Coding.h"

#include "platform/base/Base64.h"

#include <string_view>
#include <utility>

namespace
{

constexpr std::string_view Alphabet = "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789+/";
constexpr char Padding = '=';
constexpr std::uint8_t Skipped = 254, Invalid = 255;
constexpr int DigitBits = 6, ByteBits = 8;

bool CopyOut(const std::string& result, char* buffer, int* size)
{
    if (std::exchange(*size, static_cast<int>(result.size())) < std::ssize(result))
        return false;
    result.copy(buffer, result.size());
    return true;
}

} // namespace

bool CBase64Coding::DecodeToBuffer(const char* text, int length, char* buffer, int* size)
{
    CBase64ByteArray bytes;
    const bool isRead = Decode(text, length, bytes);
    return CopyOut(bytes.Bytes, buffer, size) && isRead;
}

bool CBase64Coding::Decode(const char* text, int length, CBase64ByteArray& bytes)
{
    if (!m_isTableFilled)
        InitDecodeTable();
    bytes.SetSize(0);
    unsigned held = 0;
    int bits = 0;
    for (int at = 0; at < length; ++at) {
        if (text[at] == Padding)
            return true;
        const std::uint8_t digit = m_decodeTable[static_cast<std::uint8_t>(text[at])];
        if (digit == Skipped)
            continue;
        if (digit == Invalid) {
            bytes.SetSize(0);
            return false;
        }
        held = held << DigitBits | digit;
        if ((bits += DigitBits) >= ByteBits)
            bytes.Bytes += static_cast<char>(held >> (bits -= ByteBits));
    }
    const bool endsWithGroup = bits == 0;
    if (!endsWithGroup)
        bytes.SetSize(0);
    return endsWithGroup;
}

bool CBase64Coding::EncodeToBuffer(const char* bytes, int length, char* buffer, int* size)
{
    CBase64ByteArray text;
    return Encode(bytes, length, text) && CopyOut(text.Bytes, buffer, size);
}

bool CBase64Coding::Encode(const char* bytes, int length, CBase64ByteArray& text)
{
    text.Bytes = EncodeBase64({ bytes, static_cast<size_t>(length) });
    return true;
}

void CBase64Coding::InitDecodeTable()
{
    m_decodeTable.fill(Invalid);
    for (std::uint8_t digit = 0; digit < Alphabet.size(); ++digit)
        m_decodeTable[static_cast<std::uint8_t>(Alphabet[digit])] = digit;
    for (const std::uint8_t blank : { '\t', '\n', '\r', ' ' })
        m_decodeTable[blank] = Skipped;
    m_isTableFilled = true;
}
