#include "data/formula/alarms/WindowPlace.h"

#include "data/store/settings/GlobalState.h"
#include "platform/base/Ini.h"

static std::string UserIni() { return g_strUserPath + "user.ini"; }

void WindowPlace::Restore(CWnd& window, int rightGap, int bottomGap) const
{
    constexpr int mostLeft = -180, mostUp = -80, leastInSight = 30;

    CRect rect;
    window.GetWindowRect(&rect);
    const CSize wanted = size.cx > 0 ? size : rect.Size();
    const int screenWidth = GetSystemMetrics(SM_CXSCREEN), screenHeight = GetSystemMetrics(SM_CYSCREEN);
    const CPoint first(screenWidth - wanted.cx - rightGap, screenHeight - wanted.cy - bottomGap);
    const CPoint last(GetPrivateProfileInt(section, "left", first.x, UserIni().c_str()),
        GetPrivateProfileInt(section, "top", first.y, UserIni().c_str()));
    const bool isOnScreen =
        last.x > mostLeft && last.x < screenWidth - leastInSight && last.y > mostUp && last.y < screenHeight - leastInSight;
    const CPoint place = isOnScreen ? last : first; // the screen may have been a larger one
    window.MoveWindow(place.x, place.y, wanted.cx, wanted.cy);
}

void WindowPlace::Keep(const CWnd& window)
{
    if (window.IsIconic())
        return;
    // Without the window manager's frame, which a window doesn't have yet when it is put back.
    CRect rect = window.GetClientRect();
    window.ClientToScreen(&rect);
    size = rect.Size();
    ini::SetInt(UserIni(), section, "left", rect.left);
    ini::SetInt(UserIni(), section, "top", rect.top);
}
