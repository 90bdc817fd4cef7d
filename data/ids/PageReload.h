#pragma once

// Why a page gets WM_PAGE_RELOAD, its wParam.

enum PageReload {
    NewInstruments = 0, // after a login, or a new day: everything is loaded anew
    LinkIsBack = 1      // what shows the other host's figures keeps them while that host is away
};
