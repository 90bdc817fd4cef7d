#pragma once

// Writes a text in pinyin, character by character and without regard to words. ASCII passes through as it is.

#include <string>
#include <string_view>

struct CPinyinConverter
{
    std::string Convert(std::string_view text) const;

    // By the character's number in GB2312, region and position: 1601 is 啊. Empty for one without a reading.
    static std::string_view GetSyllable(int code);

    bool separator = false; // an apostrophe behind each character
    bool firstLetterUpper = true;
    bool otherLettersUpper = true;
    bool firstLetterOnly = false;
};
