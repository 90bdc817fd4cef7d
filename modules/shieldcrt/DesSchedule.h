#pragma once

// The Data Encryption Standard (FIPS 46) under one key, in one direction. Keys and blocks are big-endian numbers.

#include <array>
#include <cstdint>

class CDesSchedule
{
public:
    CDesSchedule() = default;
    CDesSchedule(std::uint64_t key, bool deciphers);

    std::uint64_t Apply(std::uint64_t block) const;

private:
    std::array<std::uint64_t, 16> m_subkeys {};
};
