#include "modules/utilkit/Blowfish.h"

#include "modules/utilkit/BlowfishTables.h"

#include <bit>
#include <cstring>
#include <utility>

static_assert(std::endian::native == std::endian::little);

namespace
{

constexpr std::uint32_t BlockSize = 8;

template <typename Change>
int ForEachBlock(void* buffer, std::uint32_t length, Change change)
{
    if (length % BlockSize != 0)
        return 0;
    auto* bytes = static_cast<unsigned char*>(buffer);
    for (std::uint32_t at = 0; at < length; at += BlockSize) {
        std::uint32_t halves[2];
        std::memcpy(halves, bytes + at, BlockSize);
        change(halves[0], halves[1]);
        std::memcpy(bytes + at, halves, BlockSize);
    }
    return 1;
}

} // namespace

CBlowfish::CBlowfish(const void* key, std::int16_t keyLength) : CBlowfish() { SetKey(key, keyLength); }

void CBlowfish::LoadInitialState()
{
    std::memcpy(m_roundKeys, BlowfishRoundKeys, sizeof m_roundKeys);
    std::memcpy(m_boxes, BlowfishBoxes, sizeof m_boxes);
    m_hasKey = false;
}

void CBlowfish::SetKey(const void* key, std::int16_t keyLength)
{
    if (!key || keyLength <= 0)
        return;
    if (m_hasKey)
        LoadInitialState();

    const auto* bytes = static_cast<const unsigned char*>(key);
    int at = 0;
    for (std::uint32_t& roundKey : m_roundKeys) {
        std::uint32_t word = 0;
        for (int byte = 0; byte < 4; ++byte, at = (at + 1) % keyLength)
            word = word << 8 | bytes[at];
        roundKey ^= word;
    }

    std::uint32_t left = 0, right = 0;
    const auto fill = [&](std::uint32_t* words, int count) {
        for (int word = 0; word < count; word += 2) {
            EncryptBlock(left, right);
            words[word] = left;
            words[word + 1] = right;
        }
    };
    fill(m_roundKeys, 18);
    for (auto& box : m_boxes)
        fill(box, 256);
    m_hasKey = true;
}

int CBlowfish::Encrypt(void* buffer, std::uint32_t length) const
{
    return m_hasKey ? ForEachBlock(buffer, length, [this](std::uint32_t& left, std::uint32_t& right) { EncryptBlock(left, right); }) : 0;
}

int CBlowfish::Decrypt(void* buffer, std::uint32_t length) const
{
    return m_hasKey ? ForEachBlock(buffer, length, [this](std::uint32_t& left, std::uint32_t& right) { DecryptBlock(left, right); }) : 0;
}

inline std::uint32_t CBlowfish::Mix(std::uint32_t half) const
{
    return ((m_boxes[0][half >> 24] + m_boxes[1][half >> 16 & 0xFF]) ^ m_boxes[2][half >> 8 & 0xFF]) + m_boxes[3][half & 0xFF];
}

void CBlowfish::EncryptBlock(std::uint32_t& left, std::uint32_t& right) const
{
    std::uint32_t l = left, r = right;
    for (int round = 0; round < 16; round += 2) {
        l ^= m_roundKeys[round];
        r ^= Mix(l);
        r ^= m_roundKeys[round + 1];
        l ^= Mix(r);
    }
    left = r ^ m_roundKeys[17];
    right = l ^ m_roundKeys[16];
}

void CBlowfish::DecryptBlock(std::uint32_t& left, std::uint32_t& right) const
{
    std::uint32_t l = left, r = right;
    for (int round = 17; round > 1; round -= 2) {
        l ^= m_roundKeys[round];
        r ^= Mix(l);
        r ^= m_roundKeys[round - 1];
        l ^= Mix(r);
    }
    left = r ^ m_roundKeys[0];
    right = l ^ m_roundKeys[1];
}
