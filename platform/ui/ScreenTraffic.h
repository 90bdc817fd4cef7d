#pragma once

#include <cstdint>

// How much of the windows' pictures has gone to the screen since the start, in the program's own pixels: for tests and benches.
std::int64_t GetPixelsSentToScreen();
