#pragma once

// How commands of the terminal name an instrument: its market and six characters of its code, one behind the other in lists.

#include "platform/base/Text.h"

inline std::string MakeInstrumentKey(int market, std::string_view code)
{
    char key[7] = { static_cast<char>(market) };
    text::SetField(key + 1, sizeof key - 1, code, false);
    return { key, sizeof key };
}
