#pragma once

#include "platform/base/Types.h"

constexpr double LegibleContrast = 4.5; // to 1

double GetContrast(COLORREF a, COLORREF b);

// The text's colour, made brighter or darker as far as it takes to read it on that ground.
COLORREF MakeLegible(COLORREF text, COLORREF ground, double leastContrast = LegibleContrast);

// Of a price that no longer moves: it must not look live.
COLORREF MakeDim(COLORREF text, COLORREF ground);
