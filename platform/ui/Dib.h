#pragma once

// The pixels of a bitmap as bitmap files hold them.

#include "platform/ui/Gdi.h"

#include <optional>

struct DibPixels
{
    CSize size;
    int bitCount = 0;
    std::vector<COLORREF> colors; // 2, 16 or 256; none at 24 bits
    std::string rows;             // from the bottom up, each filled to a multiple of four bytes

    std::string ToBitmapFile() const;
};

// At 1, 4 or 8 bits the most frequent colours are kept and the others become the nearest of them. Nothing for an empty
// bitmap or another count than these and 24.
std::optional<DibPixels> GetDIBits(const CBitmap& bitmap, int bitCount);

int GetScreenBitCount(); // 1, 4, 8 or 24: the least that holds what the screen shows
