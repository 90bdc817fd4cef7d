#pragma once

// Base64 of RFC 4648, without line breaks.

#include <array>
#include <cstdint>
#include <string>

class CBase64Coding
{
public:
    class CBase64ByteArray
    {
    public:
        virtual ~CBase64ByteArray() = default;
        void SetSize(size_t size) { Bytes.resize(size); }
        std::string Bytes;
    };

    // A buffer's capacity goes in and the result's length comes out; what doesn't fit is not copied. No zero is added.
    virtual ~CBase64Coding() = default;
    virtual bool DecodeToBuffer(const char* text, int length, char* buffer, int* size);
    virtual bool Decode(const char* text, int length, CBase64ByteArray& bytes);
    virtual bool EncodeToBuffer(const char* bytes, int length, char* buffer, int* size);
    virtual bool Encode(const char* bytes, int length, CBase64ByteArray& text);
    virtual void InitDecodeTable();

private:
    std::array<std::uint8_t, 256> m_decodeTable {};
    bool m_isTableFilled = false;
};
