#pragma once

// Messages to quote grids, from tabs, menus, the shell and the refresh queue. WM_PAGE_FUNCTION stands with the pages' own.

#include "data/pages/unit/UnitMessages.h"

enum GridMessage : std::uint32_t
{
    WM_GRID_RELOAD = 2132,        // the rows again, from the store
    WM_GRID_COLUMNS_RESET = 2139, // columns and widths again
    WM_GRID_SHOWCATEGORY = 2228,  // wParam: kind of list, number
    WM_GRID_SHOWLIST = 4065,      // wParam: 1 with the list of what belongs to a row
    WM_GRID_REFRESHPANE = 4080,   // wParam 1: the page of an outside module
    WM_GRID_LISTREADY = 4081,
    WM_GRID_RESETTABS = 6041,
    WM_GRID_DEFAULTTAB = 6045,    // wParam: a set of tabs, with what it showed last
    WM_GRID_RETURN = 6074,        // to the quotes, from what stands in their place
    WM_GRID_TABITEM = 6085,       // tabs above the grid; wParam: set, lParam: item
    WM_GRID_TABPAGE = 6095,       // the same, lParam: page
    WM_GRID_PANENOTICE = 6745,    // of the page of an outside module
    WM_FORWARD_TO_GRID = 6056,    // wParam: an instrument, whose category is shown
    WM_GRID_SYNCTABS = 6086,
    WM_GRID_TITLECHANGED = 2261,  // to the page: another category shows
    WM_GRID_OPENBLOCK = 9001,     // wParam: user block, -1 condition stocks, -2 favourites; lParam: the instrument to select, -1
};
