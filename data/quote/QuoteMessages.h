#pragma once

// Messages between the quote links and the windows.

#include <cstdint>

enum QuoteMessage : std::uint32_t
{
    WM_CHECK_UPGRADE = 2186,        // the pending-upgrade record may hold an upgrade
    WM_QUOTE_CONNECT_DONE = 2334,   // wParam: see ConnectResult; lParam: channel
    WM_QUOTE_CONN_CLOSED = 4044,    // the main host's link was closed
    WM_QUOTE_REPLY = 4045,          // a reply lies in the channel's buffers until the handler returns; wParam: channel
    WM_STATUS_QUOTES = 4046,        // the status window's instruments are asked for anew
    WM_REFRESH_STATISTICS = 4059,   // of the listed instruments; wParam 2 or 3: one kind, 4: both
    WM_LOGIN_LINK_LOST = 4053,      // to the window that drives a connect
    WM_LOGIN_LINK_FAILED = 4056,
    WM_QUOTE_RECONNECT = 6160,      // lParam: channel
    WM_ARM_RECONNECT_TIMER = 6913,
    WM_DS_DIALOG_LINK_LOST = 6914,  // to the second-host connect dialog
    WM_SHOW_URGENT_NOTICE = 7172,   // wParam 2: the notice fetched in the background
};

// wParam of WM_QUOTE_CONNECT_DONE.
enum ConnectResult
{
    ConnectFailed = 0,
    ConnectDone = 1,
    ProxyUnreachable = 10,
    ProxyReachedSocks4 = 11,
    ProxyReachedSocks5 = 12,
    ProxyReachedHttp = 13,
};
