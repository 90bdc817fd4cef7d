#pragma once

// The rows of a chart that hold texts have fixed heights.

#include "platform/ui/DC.h"

#include <algorithm>

// Where a text begins in a row: so many pixels below its top, or as much higher as a large font needs.
inline int GetTextTop(const CDC& dc, int top, int height, int margin) { return top + std::min(margin, height - dc.GetTextExtent("国").cy); }
