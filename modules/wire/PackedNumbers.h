#pragma once

// Numbers of replies in as few bytes as they need: 7 bits a byte, lowest first, the sign in the lowest bit. Prices are
// whole numbers of their smallest step, mostly as differences.

#include "platform/base/Reader.h"

#include <cmath>
#include <cstdint>
#include <string>
#include <string_view>

namespace wire
{

constexpr int MaxPackedBytes = 10;

// Steps per unit of money: hundredths for up to 2 decimals, ten times finer for each further one.
constexpr int PriceDivisor(int decimals)
{
    int divisor = 100;
    for (int i = 2; i < decimals && i < 6; ++i)
        divisor *= 10;
    return divisor;
}

// A number that runs past the end gives 0 and marks the reader as failed.
inline std::int64_t ReadPacked(CByteReader& reader)
{
    std::uint64_t value = 0;
    for (int i = 0; i < MaxPackedBytes; ++i) {
        const auto byte = reader.Read<std::uint8_t>();
        value |= static_cast<std::uint64_t>(byte & 127) << (7 * i);
        if (byte & 128)
            continue;
        const auto half = static_cast<std::int64_t>(value >> 1);
        return reader.Ok() ? (value & 1 ? -half - 1 : half) : 0;
    }
    reader.Skip(reader.Left() + 1);
    return 0;
}

// Builds a body.
class CWireWriter
{
public:
    size_t Size() const { return m_bytes.size(); }
    const std::string& Bytes() const { return m_bytes; }
    std::string Take() { return std::move(m_bytes); }

    template <typename Value>
    void Put(Value value)
    {
        static_assert(std::is_trivially_copyable_v<Value>);
        m_bytes.append(reinterpret_cast<const char*>(&value), sizeof value);
    }
    void PutBytes(std::string_view bytes) { m_bytes.append(bytes); }
    void PutZeros(size_t count) { m_bytes.append(count, '\0'); }
    void PutField(std::string_view text, size_t size) // cut or filled up with zeros
    {
        m_bytes.append(text.substr(0, size));
        m_bytes.append(size - std::min(size, text.size()), '\0');
    }
    void PutPacked(std::int64_t number)
    {
        auto value = static_cast<std::uint64_t>(number) << 1 ^ static_cast<std::uint64_t>(number >> 63);
        for (; value > 127; value >>= 7)
            m_bytes.push_back(static_cast<char>(value | 128));
        m_bytes.push_back(static_cast<char>(value));
    }

    // Changes what was put earlier: a count that is known only at the end.
    template <typename Value>
    void Set(size_t at, Value value)
    {
        std::memcpy(m_bytes.data() + at, &value, sizeof value);
    }

private:
    std::string m_bytes;
};

} // namespace wire
