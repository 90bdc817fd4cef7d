#pragma once

#include "platform/base/Types.h"

// The text's colour, made brighter or darker as far as it takes to read it on that ground: a contrast of 4.5 to 1.
COLORREF MakeLegible(COLORREF text, COLORREF ground);
