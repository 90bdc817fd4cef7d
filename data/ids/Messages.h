#pragma once

// Messages that cross rooms. Those between a page and its units stand in data/pages/unit/UnitMessages.h.

#include <cstdint>

// Between the quote links and the windows.
enum QuoteMessage : std::uint32_t {
    WM_CHECK_UPGRADE = 2186,      // the pending-upgrade record may hold an upgrade
    WM_QUOTE_CONNECT_DONE = 2334, // wParam: see ConnectResult; lParam: channel
    WM_QUOTE_CONN_CLOSED = 4044,  // the main host's link was closed
    WM_QUOTE_REPLY = 4045,        // a reply lies in the channel's buffers until the handler returns; wParam: channel
    WM_STATUS_QUOTES = 4046,      // the status window's instruments are asked for anew
    WM_LOGIN_LINK_LOST = 4053,    // to the window that drives a connect
    WM_LOGIN_LINK_FAILED = 4056,
    WM_REFRESH_STATISTICS = 4059, // of the listed instruments; wParam 2 or 3: one kind, 4: both
    WM_QUOTE_RECONNECT = 6160,    // lParam: channel
    WM_ARM_RECONNECT_TIMER = 6913,
    WM_DS_DIALOG_LINK_LOST = 6914, // to the second-host connect dialog
    WM_SHOW_URGENT_NOTICE = 7172,  // wParam 2: the notice fetched in the background
};

// wParam of WM_QUOTE_CONNECT_DONE.
enum ConnectResult {
    ConnectFailed = 0,
    ConnectDone = 1,
    ProxyUnreachable = 10,
    ProxyReachedSocks4 = 11,
    ProxyReachedSocks5 = 12,
    ProxyReachedHttp = 13,
};

// To the main frame, and from it to pages and bars.
enum FrameMessage : std::uint32_t {
    WM_CLOSE_MODELESS = 167, // wParam: a dialog that stays open beside the pages, as a CWnd*
    WM_HIDE_SIDE_BARS = 2126,
    WM_SHOW_POPUP_BROWSER = 2180,
    WM_SHOW_POPUP_BROWSER2 = 2181,
    WM_SHOW_POPUP_BROWSER3 = 2182,
    WM_SHOW_DEEP_QUERY = 2183,
    WM_PANEL_TO_COMVIEW = 4049,  // the page in front asks for its quotes anew
    WM_REFRESH_VIEWS = 4054,     // a block has other members
    WM_FETCH_BROWSE_LIST = 4058, // wParam: the GridRowList; lParam: 1 for the rows around its first one; returns when they are there
    WM_PUSH_DONE = 4066,         // a push of the second host was decoded
    WM_FLOWSTATS_READY = 4067,
    WM_SELECT_TOOLBAR = 5137,          // 1 intraday, 2 K-line, 3 many instruments, 4 the others
    WM_SHOW_OWNER_BLOCKS = 6040,       // wParam: global index
    WM_SHOW_RATING_DIALOG = 6042,      // wParam: global index
    WM_SHOW_INDEX_CONTRIBUTION = 6043, // wParam: CUnit::MainIndexId
    WM_SHOW_BROKER_QUEUE = 6044,       // wParam: a seat, or -1
    WM_OPEN_REPORT_SEARCH = 6054,      // wParam 0 asks what to search for; 1 and 2 are fixed kinds of report
    WM_FORWARD_TO_GRID = 6056,         // wParam: an instrument, whose category is shown
    WM_SHELL_FUNCTION = 6400,          // an entry of a side bar's tree; wParam: the tree, lParam: the entry
    WM_QJ_NOTIFY = 6401,
    WM_ROLL_ITEM_CLICK = 7429, // wParam: the kind of item, lParam: its number
    WM_ROLL_ITEM_CLICK2 = 7430,
    WM_ROLL_TICKER_CLOSED = 7431,
    WM_ROLL_TICKER_CLOSED2 = 7432,

    // To pages
    WM_WEBINFO_SHOW = 2133, // the address in WebInfoViewUrl
    WM_OPEN_WITH_EXTENSION = 2175,
    WM_INFO_CODE_CHANGED = 2226,         // to text pages: TxtViewCode is another one
    WM_GRID_SHOWCATEGORY = 2228,         // wParam: kind of list, number
    WM_PAGE_FUNCTION = 2229,             // wParam: a function, by number
    WM_HOSTVIEW_OPEN = WM_PAGE_FUNCTION, // wParam 1: what the link asked for
    WM_SHOW_SHELLCODE = 2231,            // the instrument that the shell hands over
    WM_SHOW_SHELLCODE_FUNCTION = 2234,   // the same; wParam: the function to show it with
    WM_PAGE_PREPARE_PRINT = 2238,        // colours or what is being painted on are others
    WM_RANKING_READY = 4077,             // notices of the refresh queue, for the page's lists
    WM_GRID_LISTREADY = 4081,
    WM_UNIT_CURSORDATA = 5098, // the chart hands the figures at its cursor to outside modules
    WM_GRID_RESETTABS = 6041,
    WM_HOMEPAGE_REFRESH = 6055,
    WM_PAGE_RELOAD = 6161,   // quotes of a new login
    WM_INFOVIEW_FUNC = 6402, // wParam: a function or a title of the news
    WM_INFOVIEW_SHOW = 6403,
    WM_ASSIST_SHOW = 6432, // the plug-in of the page
    WM_LAYOUT_OPEN = 6657,
    WM_LAYOUT_TABS = 6658,
    // wParam: any block, -1 condition stocks, -2 favourites; lParam: the instrument to select, -1. g_shell.showInGrid brings the page, too.
    WM_GRID_OPENBLOCK = 9001,

    // To bars and panes
    WM_INFO_NOTIFY = 6419,
    WM_INFO_TITLES_READY = 6420,
    WM_ROLL_TITLE_READY = 7428,

    // To the tabs of the assist bar
    WM_ASSIST_BACK = 6464,
    WM_ASSIST_FORWARD = 6465,
    WM_ASSIST_HOME = 6466,
    WM_TRADE_ORDER_KIND6 = 6469, // a purchase on credit; wParam: level of the book, lParam: global index
    WM_TRADE_ORDER_KIND7 = 6470, // a sale on credit
    WM_TRADE_ORDER_BUY = 6471,
    WM_TRADE_ORDER_SELL = 6472,
    WM_TRADE_SHOW_CODE = 6473, // wParam: global index
    WM_TRADE_LIGHTNING_HAND = 6480,
};

// For outside modules.
enum ModuleMessage : std::uint32_t {
    WM_MODULE_COMMAND = 6434, // to the main frame: the command, for 14 with the number of instruments in the high word; its parameter
    WM_MODULE_RANKING = 4082, // what modules asked the refresh queue for has come
    WM_MODULE_BLOCK = 4083,
};
