#include "data/formula/alarms/WindowPlace.h"

#include "data/store/settings/IniSection.h"
#include "data/store/settings/MainSettings.h"

static CIniSection SettingsOf(const char* section)
{
    CIniSection settings;
    settings.SetFile(UserFile());
    settings.SetSection(section);
    return settings;
}

void WindowPlace::Restore(CWnd& window, int rightGap, int bottomGap) const
{
    constexpr int mostLeft = -180, mostUp = -80, leastInSight = 30;

    CRect rect;
    window.GetWindowRect(&rect);
    const CSize wanted = size.cx > 0 ? size : rect.Size();
    const int screenWidth = GetSystemMetrics(SM_CXSCREEN), screenHeight = GetSystemMetrics(SM_CYSCREEN);
    const CPoint first(screenWidth - wanted.cx - rightGap, screenHeight - wanted.cy - bottomGap);
    const CIniSection settings = SettingsOf(section);
    const CPoint last(settings.GetInt("left", first.x), settings.GetInt("top", first.y));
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
    const CIniSection settings = SettingsOf(section);
    settings.WriteInt(rect.left, "left");
    settings.WriteInt(rect.top, "top");
}
