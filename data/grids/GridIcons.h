#pragma once

// The grid's own icons.

#include "platform/ui/DC.h"
#include "platform/ui/Theme.h"

enum GridIcon : int {
    GridCornerIcon = 9301,
    GridHelpIcon = 9302,
    InfoIcon = 9303,
    InfoManyIcon = 9304,
    FirstSignalIcon = 9305, // 0 to 3
    GridSettingsIcon = 9309,
    GridOpenIcon = 9310,
    FirstStateIcon = 9311, // of the whole market: 0 to 6
};

inline void DrawGridIcon(CDC* dc, int x, int y, int icon, int size, COLORREF color)
{
    const COLORREF before = dc->SetTextColor(color);
    dc->DrawIcon(x, y, icon, size);
    dc->SetTextColor(before);
}

// A mark that opens an explanation; returns its place.
inline CRect DrawHelpIcon(CDC* dc, int right, int top)
{
    constexpr int size = 14;
    const CRect place(right - size - 2, top, right - 2, top + size);
    DrawGridIcon(dc, place.left, place.top, GridHelpIcon, size, GetTheme().dimText);
    return place;
}
