#pragma once

// The controls take their colours from the scheme. A colour that a caller or the user gives is made to suit it.

#include "platform/ui/Gdi.h"

constexpr COLORREF SchemeColor = CLR_INVALID; // in place of a colour: whatever the scheme has there

COLORREF BlendColors(COLORREF from, COLORREF to, int percent);
bool IsDarkColor(COLORREF color);

// The colour itself where it stands out from the ground; else lightened or darkened until it does.
COLORREF ReadableOn(COLORREF ground, COLORREF color);
