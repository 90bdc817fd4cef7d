#pragma once

#include "platform/base/Types.h"

#include <cstdint>

// How much of the windows' pictures has gone to the screen since the start, in the program's own pixels: for tests and benches.
std::int64_t GetPixelsSentToScreen();

// Posts the message once the next picture of this top-level window is on the screen: for work that must not hold that up.
void PostWhenOnScreen(HWND window, std::uint32_t message);
