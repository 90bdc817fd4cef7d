#pragma once

// The sizes that a grid's layout and its painting agree on.

#include "platform/ui/Message.h"

namespace grid
{

constexpr int RowHeight = 25;
constexpr int TextMargin = 8;
constexpr int LineGap = 3;
constexpr int LineMargin = 3; // above and below a heading of several lines
constexpr int SignWidth = 14; // of a sort mark, the arrow of a list or a check box, with its gap
constexpr unsigned WM_GRID_LAYOUT = WM_USER + 1;

}
