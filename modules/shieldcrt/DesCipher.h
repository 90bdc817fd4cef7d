#pragma once

// The cipher of XML files with a pass phrase: three rounds of DES over groups of three blocks, which trade halves in between.

#include "modules/shieldcrt/DesSchedule.h"

#include <cstddef>

class CDesCipher
{
public:
    static constexpr int TripleBlockMode = 3; // the only one
    static constexpr size_t GroupSize = 24;
    enum Direction { Encipher, Decipher };

    CDesCipher(const char* passPhrase, int mode) { SetKey(passPhrase, mode); }
    void SetKey(const char* passPhrase, int mode);

    // In place. False, and nothing changes, for another mode or a length that is no multiple of GroupSize.
    bool Encrypt(void* buffer, size_t length) { return Process(Encipher, buffer, length); }
    bool Process(Direction direction, void* buffer, size_t length);

private:
    using Group = std::array<std::uint8_t, GroupSize>;

    void BuildSchedules(const Group& key);
    void ProcessGroup(std::uint8_t* group) const;

    int m_mode = 0;
    Direction m_direction = Encipher;
    Group m_key {};
    CDesSchedule m_first, m_second, m_third;
};
