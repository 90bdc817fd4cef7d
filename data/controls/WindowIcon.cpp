/*
 * Draws an icon of 32 by 32 pixels on the theme's panel colour and hands it to the window, once
 * the bitmap is out of the device context.
 */
#include "data/controls/WindowIcon.h"

#include "platform/ui/Theme.h"
#include "platform/ui/Wnd.h"

void SetWindowIcon(CWnd& window, int iconId)
{
    constexpr int size = 32;
    CBitmap picture;
    picture.CreateCompatibleBitmap(nullptr, size, size);
    CDC dc;
    dc.CreateCompatibleDC(nullptr);
    CBitmap* before = dc.SelectObject(&picture);
    dc.FillSolidRect({ 0, 0, size, size }, GetTheme().panel);
    dc.SetTextColor(GetTheme().text);
    dc.DrawIcon(0, 0, iconId, size);
    dc.SelectObject(before);
    window.SetIcon(picture);
}
