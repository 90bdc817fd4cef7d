#pragma once

// Messages to quote grids, from tabs, menus and the refresh queue, and the timers of their pages. Messages of other rooms stand in
// data/ids/Messages.h.

#include "data/pages/unit/UnitMessages.h"

enum GridMessage : std::uint32_t {
    WM_GRID_RELOAD = 2132,        // the rows again, from the store
    WM_GRID_COLUMNS_RESET = 2139, // columns and widths again
    WM_GRID_SHOWLIST = 4065,      // wParam: 1 with the list of what belongs to a row
    WM_GRID_REFRESHPANE = 4080,   // wParam 1: the page of an outside module
    WM_GRID_DEFAULTTAB = 6045,    // wParam: a set of tabs, with what it showed last
    WM_GRID_RETURN = 6074,        // to the quotes, from what stands in their place
    WM_GRID_TABITEM = 6085,       // tabs above the grid; wParam: set, lParam: item
    WM_GRID_TABPAGE = 6095,       // the same, lParam: page
    WM_GRID_PANENOTICE = 6745,    // of the page of an outside module
    WM_GRID_SYNCTABS = 6086,
    WM_GRID_TITLECHANGED = 2261, // to the page: another category shows
    WM_GRID_ROWKNOWN = 2262,     // to the page: the host has told what stands in the chosen row; wParam: the grid's slot
};

enum GridTimer : std::uintptr_t {
    GridRefreshTimer = 1,
    GridPageTimer = 2,
    GridRepaintTimer = 3,
    GridPairsTimer = 4,
    GridStatisticsTimer = 5,
    GridSignalTimer = 6,
    GridPaneTimer = 11,
    GridConnectTimer = 12,
    GridListTimer = 30584,
    GridFadeTimer = 30585,
};
