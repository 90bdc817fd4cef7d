#pragma once

#include "data/ids/Messages.h"

enum LoginMessage : std::uint32_t {
    WM_LOGIN_START = 4047,   // wParam 1: the trade client asked for it
    WM_LOGIN_PRESSED = 4048, // the same
    WM_LOGIN_CONNECT_FAILED = WM_LOGIN_LINK_LOST,
    WM_LOGIN_REGISTER = 6467,   // the link to the registration page
    WM_LOGIN_SPEED_TEST = 6468, // the link to the hosts' speed test
};
