#pragma once

// How Chinese names are typed: by the first letters of their syllables.

#include <string>
#include <string_view>

namespace pinyin
{

// The reading of one character, "ZHANG"; ü is written U. Empty for what is no Chinese character.
std::string_view Syllable(std::string_view character);

// "平安银行" gives "PAYH", "*ST 国华Ａ" gives "*STGHA". Knows words in which a character is read differently.
std::string Initials(std::string_view name);

} // namespace pinyin
