#pragma once

// Message boxes that leave the keys to somebody who types on. These go with the flags of one.

#include <cstdint>

// It comes by itself.
constexpr std::uint32_t MB_SERVICE_NOTIFICATION = 0x200000;
// Nobody has to answer it. It takes no keys, and goes with a click, the next message or after five seconds. What went wrong is also heard.
constexpr std::uint32_t MB_PASSING = 0x400000;
