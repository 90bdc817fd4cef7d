#pragma once

// Messages to quote grids, from tabs, menus, the shell and the refresh queue. WM_PAGE_FUNCTION stands with the pages' own.

#include "data/pages/UnitMessages.h"

enum GridMessage : std::uint32_t
{
    WM_GRID_RELOAD = 2132,        // the rows again, from the store
    WM_GRID_COLUMNS_RESET = 2139, // columns and widths again
    WM_GRID_SHOWCATEGORY = 2228,  // wParam: kind of list, number
    WM_GRID_RESETTABS = 6041,
    WM_FORWARD_TO_GRID = 6056,    // wParam: an instrument, whose category is shown
    WM_GRID_SYNCTABS = 6086,
    WM_GRID_TITLECHANGED = 2261,  // to the page: another category shows
    WM_GRID_OPENBLOCK = 9001,     // wParam: user block, -1 condition stocks, -2 favourites; lParam: the instrument to select, -1
};
