#pragma once

// What the K-line chart in front tells outside modules: filled while it handles WM_UNIT_CURSORDATA.

#include <cstdint>

struct [[gnu::packed]] CursorData
{
    std::uint8_t market;
    char code[20];
    float last;
    float bid;
    float ask;
    float values[6]; // of the indicator over the bars, at the newest one
};
static_assert(sizeof(CursorData) == 57);

inline CursorData g_cursorData {};
