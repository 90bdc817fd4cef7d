/*
 * Puts a window back where the user left it and notes its place again. Keep writes the screen
 * corner of the client area to the user's settings and holds its size in the object. Restore reads
 * that corner, tests it against the screen and falls back on a corner computed from the page in
 * front.
 */
#include "data/formula/alarms/WindowPlace.h"

#include "data/pages/ViewList.h"
#include "data/store/settings/IniSection.h"
#include "data/store/settings/MainSettings.h"

static CIniSection SettingsOf(const char* section)
{
    CIniSection settings;
    settings.SetFile(UserFile());
    settings.SetSection(section);
    return settings;
}

void WindowPlace::Restore(CWnd& window, int rightGap, int bottomGap)
{
    constexpr int mostLeft = -180, mostUp = -80, leastInSight = 30;

    CRect rect;
    window.GetWindowRect(&rect);
    // A size of zero means that Keep hasn't run on this object, so the window's present size is
    // used.
    const CSize wanted = size.cx > 0 ? size : rect.Size();
    const int screenWidth = GetSystemMetrics(SM_CXSCREEN), screenHeight = GetSystemMetrics(SM_CYSCREEN);
    CRect page(0, 0, screenWidth, screenHeight);
    if (const CView* inFront = g_viewList.ActiveView())
        inFront->GetWindowRect(&page);
    const CPoint first(
        std::max<int>(page.right - wanted.cx - rightGap, page.left), std::max<int>(page.bottom - wanted.cy - bottomGap, page.top));
    const CIniSection settings = SettingsOf(section);
    const CPoint last(settings.GetInt("left", first.x), settings.GetInt("top", first.y));
    // On a screen 1920 wide a kept left of 1900 fails, as it isn't below 1890, and the first
    // corner is taken.
    const bool isInSight = last.x > mostLeft && last.x < screenWidth - leastInSight // the screen may have been a larger one
        && last.y > mostUp && last.y < screenHeight - leastInSight;
    const CPoint corner = isInSight ? last : first;
    window.MoveWindow(corner.x, corner.y, wanted.cx, wanted.cy);
}

void WindowPlace::Keep(const CWnd& window)
{
    // Without the window manager's frame, which a window doesn't have yet when it is put back.
    CRect rect = window.GetClientRect();
    window.ClientToScreen(&rect);
    size = rect.Size();
    const CIniSection settings = SettingsOf(section);
    settings.WriteInt(rect.left, "left");
    settings.WriteInt(rect.top, "top");
}
