#pragma once

// The cipher of the program's data files: Blowfish, block by block, each half of a block with its lowest byte first.

#include <cstdint>

class CBlowfish
{
public:
    CBlowfish() { LoadInitialState(); }
    CBlowfish(const void* key, std::int16_t keyLength);

    void LoadInitialState();
    void SetKey(const void* key, std::int16_t keyLength); // an empty key is refused: the cipher stays without one

    // In place. 0, and nothing done, when the length is no multiple of 8 or there is no key.
    int Encrypt(void* buffer, std::uint32_t length) const;
    int Decrypt(void* buffer, std::uint32_t length) const;

    void EncryptBlock(std::uint32_t& left, std::uint32_t& right) const;
    void DecryptBlock(std::uint32_t& left, std::uint32_t& right) const;

private:
    std::uint32_t Mix(std::uint32_t half) const;

    std::uint32_t m_roundKeys[18];
    std::uint32_t m_boxes[4][256];
    bool m_hasKey = false;
};
