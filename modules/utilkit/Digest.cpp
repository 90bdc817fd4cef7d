#include "modules/utilkit/UtilKit.h"

#include "platform/base/Base64.h"

#include <array>
#include <bit>
#include <cmath>
#include <cstring>

namespace
{

constexpr size_t BlockSize = 64;
constexpr int Turns[4][4] = { { 7, 12, 17, 22 }, { 5, 9, 14, 20 }, { 4, 11, 16, 23 }, { 6, 10, 15, 21 } };

using State = std::array<std::uint32_t, 4>;

const std::array<std::uint32_t, 64>& Sines()
{
    static const auto sines = [] {
        std::array<std::uint32_t, 64> made;
        for (int step = 0; step < 64; ++step)
            made[static_cast<size_t>(step)] = static_cast<std::uint32_t>(std::floor(std::fabs(std::sin(step + 1.0)) * 4294967296.0));
        return made;
    }();
    return sines;
}

void AddBlock(State& state, const unsigned char* block)
{
    std::uint32_t words[16];
    std::memcpy(words, block, sizeof words);
    auto [a, b, c, d] = state;
    for (int step = 0; step < 64; ++step) {
        const int round = step / 16;
        std::uint32_t mixed = 0;
        int word = 0;
        switch (round) {
        case 0: mixed = (b & c) | (~b & d), word = step; break;
        case 1: mixed = (d & b) | (~d & c), word = (5 * step + 1) % 16; break;
        case 2: mixed = b ^ c ^ d, word = (3 * step + 5) % 16; break;
        default: mixed = c ^ (b | ~d), word = 7 * step % 16; break;
        }
        const std::uint32_t sum = a + mixed + Sines()[static_cast<size_t>(step)] + words[word];
        a = d;
        d = c;
        c = b;
        b += std::rotl(sum, Turns[round][step % 4]);
    }
    state = { state[0] + a, state[1] + b, state[2] + c, state[3] + d };
}

} // namespace

void MD5_Buffer(const void* data, size_t length, char* digest)
{
    State state { 0x67452301, 0xEFCDAB89, 0x98BADCFE, 0x10325476 };
    const auto* bytes = static_cast<const unsigned char*>(data);
    size_t at = 0;
    for (; length - at >= BlockSize; at += BlockSize)
        AddBlock(state, bytes + at);

    // The rest, one set bit, zeros, and the length in bits.
    unsigned char last[2 * BlockSize] = {};
    const size_t rest = length - at;
    if (rest)
        std::memcpy(last, bytes + at, rest);
    last[rest] = 0x80;
    const size_t lastSize = rest < BlockSize - 8 ? BlockSize : 2 * BlockSize;
    const std::uint64_t bits = static_cast<std::uint64_t>(length) * 8;
    std::memcpy(last + lastSize - 8, &bits, 8);
    for (size_t block = 0; block < lastSize; block += BlockSize)
        AddBlock(state, last + block);

    for (size_t byte = 0; byte < 16; ++byte) {
        const unsigned value = state[byte / 4] >> (byte % 4 * 8) & 0xFF;
        digest[byte * 2] = "0123456789abcdef"[value >> 4];
        digest[byte * 2 + 1] = "0123456789abcdef"[value & 15];
    }
    digest[32] = '\0';
}

std::string MD5_Text(std::string_view data)
{
    char digest[33];
    MD5_Buffer(data.data(), data.size(), digest);
    return digest;
}

int Base64Encode(std::string_view text, std::string& coded)
{
    coded = EncodeBase64(text);
    return 1;
}
