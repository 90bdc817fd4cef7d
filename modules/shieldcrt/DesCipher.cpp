#include "modules/shieldcrt/DesCipher.h"

namespace
{

constexpr size_t BlockSize = 8, HalfSize = 4, LongestPassPhrase = 259;
constexpr char DefaultPassPhrase[] = "shield-lock";
constexpr std::array<std::uint8_t, CDesCipher::GroupSize> StartingBlock = {
    0x6A, 0x09, 0xE6, 0x67, 0xF3, 0xBC, 0xC9, 0x08, 0xBB, 0x67, 0xAE, 0x85,
    0x84, 0xCA, 0xA7, 0x3B, 0x3C, 0x6E, 0xF3, 0x72, 0xFE, 0x94, 0xF8, 0x2B,
};

std::uint64_t ReadBlock(const std::uint8_t* bytes)
{
    std::uint64_t block = 0;
    for (size_t at = 0; at < BlockSize; ++at)
        block = block << 8 | bytes[at];
    return block;
}

void ApplyToBlocks(const CDesSchedule& schedule, std::uint8_t* group)
{
    for (std::uint8_t* bytes = group; bytes < group + CDesCipher::GroupSize; bytes += BlockSize) {
        std::uint64_t block = schedule.Apply(ReadBlock(bytes));
        for (size_t at = BlockSize; at-- > 0; block >>= 8)
            bytes[at] = static_cast<std::uint8_t>(block);
    }
}

// The halves on both sides of each border between two blocks.
void ExchangeHalves(std::uint8_t* group)
{
    for (std::uint8_t* border : { group + BlockSize, group + 2 * BlockSize })
        std::swap_ranges(border - HalfSize, border, border);
}

} // namespace

void CDesCipher::SetKey(const char* passPhrase, int mode)
{
    constexpr int lowSevenBits = 0x7F;
    m_mode = mode;
    m_direction = Encipher;
    m_key = StartingBlock;
    BuildSchedules(StartingBlock);

    std::string_view rest = std::string_view(passPhrase ? passPhrase : DefaultPassPhrase).substr(0, LongestPassPhrase);
    do {
        const std::string_view chunk = rest.substr(0, GroupSize);
        for (size_t at = 0; at < chunk.size(); ++at)
            m_key[at] ^= chunk[at] & lowSevenBits;
        ProcessGroup(m_key.data());
        rest.remove_prefix(chunk.size());
    } while (!rest.empty());
    BuildSchedules(m_key);
}

bool CDesCipher::Process(Direction direction, void* buffer, size_t length)
{
    if (m_mode != TripleBlockMode || length % GroupSize != 0)
        return false;
    if (direction != m_direction) {
        m_direction = direction;
        BuildSchedules(m_key);
    }
    for (size_t at = 0; at < length; at += GroupSize)
        ProcessGroup(static_cast<std::uint8_t*>(buffer) + at);
    return true;
}

void CDesCipher::BuildSchedules(const Group& key)
{
    const bool deciphers = m_direction == Decipher;
    m_first = { ReadBlock(&key[0]), deciphers };
    m_second = { ReadBlock(&key[BlockSize]), !deciphers };
    m_third = { ReadBlock(&key[2 * BlockSize]), deciphers };
    if (deciphers)
        std::swap(m_first, m_third);
}

void CDesCipher::ProcessGroup(std::uint8_t* group) const
{
    ApplyToBlocks(m_first, group);
    ExchangeHalves(group);
    ApplyToBlocks(m_second, group);
    ExchangeHalves(group);
    ApplyToBlocks(m_third, group);
}
