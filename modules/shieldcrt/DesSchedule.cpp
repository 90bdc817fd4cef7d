#include "modules/shieldcrt/DesSchedule.h"

#include <span>

namespace
{

// The standard's tables. They count bits from 1, the highest first.
constexpr std::uint8_t permutedChoice1[] = {
    57, 49, 41, 33, 25, 17, 9, 1, 58, 50, 42, 34, 26, 18, 10, 2, 59, 51, 43, 35, 27, 19, 11, 3, 60, 52, 44, 36,
    63, 55, 47, 39, 31, 23, 15, 7, 62, 54, 46, 38, 30, 22, 14, 6, 61, 53, 45, 37, 29, 21, 13, 5, 28, 20, 12, 4,
};
constexpr std::uint8_t permutedChoice2[] = {
    14, 17, 11, 24, 1, 5, 3, 28, 15, 6, 21, 10, 23, 19, 12, 4, 26, 8, 16, 7, 27, 20, 13, 2,
    41, 52, 31, 37, 47, 55, 30, 40, 51, 45, 33, 48, 44, 49, 39, 56, 34, 53, 46, 42, 50, 36, 29, 32,
};
constexpr int rotations[] = { 1, 1, 2, 2, 2, 2, 2, 2, 1, 2, 2, 2, 2, 2, 2, 1 };
constexpr std::uint8_t initialPermutation[] = {
    58, 50, 42, 34, 26, 18, 10, 2, 60, 52, 44, 36, 28, 20, 12, 4, 62, 54, 46, 38, 30, 22, 14, 6, 64, 56, 48, 40, 32, 24, 16, 8,
    57, 49, 41, 33, 25, 17, 9, 1, 59, 51, 43, 35, 27, 19, 11, 3, 61, 53, 45, 37, 29, 21, 13, 5, 63, 55, 47, 39, 31, 23, 15, 7,
};
constexpr std::uint8_t finalPermutation[] = {
    40, 8, 48, 16, 56, 24, 64, 32, 39, 7, 47, 15, 55, 23, 63, 31, 38, 6, 46, 14, 54, 22, 62, 30, 37, 5, 45, 13, 53, 21, 61, 29,
    36, 4, 44, 12, 52, 20, 60, 28, 35, 3, 43, 11, 51, 19, 59, 27, 34, 2, 42, 10, 50, 18, 58, 26, 33, 1, 41, 9, 49, 17, 57, 25,
};
constexpr std::uint8_t expansion[] = {
    32, 1, 2, 3, 4, 5, 4, 5, 6, 7, 8, 9, 8, 9, 10, 11, 12, 13, 12, 13, 14, 15, 16, 17,
    16, 17, 18, 19, 20, 21, 20, 21, 22, 23, 24, 25, 24, 25, 26, 27, 28, 29, 28, 29, 30, 31, 32, 1,
};
constexpr std::uint8_t roundPermutation[] = {
    16, 7, 20, 21, 29, 12, 28, 17, 1, 15, 23, 26, 5, 18, 31, 10, 2, 8, 24, 14, 32, 27, 3, 9, 19, 13, 30, 6, 22, 11, 4, 25,
};

// Each S-box has four rows; a row is its sixteen entries as hexadecimal digits.
constexpr std::uint64_t boxes[8][4] = {
    { 0xE4D12FB83A6C5907, 0x0F74E2D1A6CB9538, 0x41E8D62BFC973A50, 0xFC8249175B3EA06D },
    { 0xF18E6B34972DC05A, 0x3D47F28EC01A69B5, 0x0E7BA4D158C6932F, 0xD8A13F42B67C05E9 },
    { 0xA09E63F51DC7B428, 0xD709346A285ECBF1, 0xD6498F30B12C5AE7, 0x1AD069874FE3B52C },
    { 0x7DE3069A1285BC4F, 0xD8B56F03472C1AE9, 0xA690CB7DF13E5284, 0x3F06A1D8945BC72E },
    { 0x2C417AB6853FD0E9, 0xEB2C47D150FA3986, 0x421BAD78F9C5630E, 0xB8C71E2D6F09A453 },
    { 0xC1AF92680D34E75B, 0xAF427C9561DE0B38, 0x9EF528C3704A1DB6, 0x432C95FABE17608D },
    { 0x4B2EF08D3C975A61, 0xD0B7491AE35C2F86, 0x14BDC37EAF680592, 0x6BD814A7950FE23C },
    { 0xD2846FB1A93E50C7, 0x1FD8A374C56B0E92, 0x7B419CE206ADF358, 0x21E74A8DFC90356B },
};

constexpr int BlockBits = 64, HalfBlockBits = 32, KeyBits = 56, HalfKeyBits = 28, SubkeyBits = 48, BoxInputBits = 6, BoxOutputBits = 4;

constexpr std::uint64_t LowBits(std::uint64_t value, int count) { return value & ((1ull << count) - 1); }

std::uint64_t Permute(std::uint64_t value, int width, std::span<const std::uint8_t> table)
{
    std::uint64_t result = 0;
    for (const int bit : table)
        result = result << 1 | (value >> (width - bit) & 1);
    return result;
}

std::uint64_t RotateHalfKey(std::uint64_t half, int by) { return LowBits(half << by | half >> (HalfKeyBits - by), HalfKeyBits); }

std::uint64_t Mix(std::uint64_t half, std::uint64_t subkey)
{
    const std::uint64_t mixed = Permute(half, HalfBlockBits, expansion) ^ subkey;
    std::uint64_t result = 0;
    int shift = SubkeyBits;
    for (const auto& box : boxes) {
        shift -= BoxInputBits;
        const std::uint64_t input = LowBits(mixed >> shift, BoxInputBits);
        const std::uint64_t row = (input >> BoxOutputBits & 2) | (input & 1); // the two outer bits
        const std::uint64_t column = LowBits(input >> 1, BoxOutputBits);
        result = result << BoxOutputBits | LowBits(box[row] >> (BlockBits - BoxOutputBits * (column + 1)), BoxOutputBits);
    }
    return Permute(result, HalfBlockBits, roundPermutation);
}

} // namespace

CDesSchedule::CDesSchedule(std::uint64_t key, bool deciphers)
{
    const std::uint64_t chosen = Permute(key, BlockBits, permutedChoice1);
    std::uint64_t left = chosen >> HalfKeyBits, right = LowBits(chosen, HalfKeyBits);
    for (size_t round = 0; round < m_subkeys.size(); ++round) {
        left = RotateHalfKey(left, rotations[round]);
        right = RotateHalfKey(right, rotations[round]);
        m_subkeys[round] = Permute(left << HalfKeyBits | right, KeyBits, permutedChoice2);
    }
    if (deciphers)
        std::ranges::reverse(m_subkeys);
}

std::uint64_t CDesSchedule::Apply(std::uint64_t block) const
{
    block = Permute(block, BlockBits, initialPermutation);
    std::uint64_t left = block >> HalfBlockBits, right = LowBits(block, HalfBlockBits);
    for (const std::uint64_t subkey : m_subkeys) {
        left ^= Mix(right, subkey);
        std::swap(left, right);
    }
    return Permute(right << HalfBlockBits | left, BlockBits, finalPermutation);
}
