#pragma once

// Bars that show their frame alone: rising candles and their volume.

#include "platform/ui/DC.h"

#include <span>

void DrawHollowBars(CDC* dc, std::span<const CRect> bars, COLORREF color, int width); // of the frame: 1 or 2
