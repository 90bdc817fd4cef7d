#pragma once

// This machine's clock may be set while the program runs: by the user, or by a time server minutes after the start.

#include <cstdint>

namespace clocks
{

// How far it has been set since the program started, in milliseconds. The machine's sleep doesn't count.
std::int64_t GetLeap();

void SetLeapForTest(std::int64_t milliseconds);

} // namespace clocks
