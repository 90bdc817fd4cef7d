#pragma once

// The characters of each syllable; ü is written U. The last row is empty.
struct PinyinRow
{
    const char* syllable;
    const char* characters;
};

extern const PinyinRow PinyinTable[];
