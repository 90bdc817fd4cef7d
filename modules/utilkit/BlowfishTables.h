#pragma once

// What every cipher starts from before its key is mixed in.

#include <cstdint>

extern const std::uint32_t BlowfishRoundKeys[18];
extern const std::uint32_t BlowfishBoxes[4][256];
