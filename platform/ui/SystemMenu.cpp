/*
 * Gives a top-level window a menu of its own, made at the first GetSystemMenu and found again
 * later among the children of its widget. TrackSystemMenu shows a copy of it and sends the choice
 * to the window as WM_SYSCOMMAND.
 */
#include "platform/ui/SystemMenu.h"

#include "platform/ui/native/Window.h"

namespace
{

// Owned by the window's widget.
struct SystemMenu : QObject
{
    using QObject::QObject;
    CMenu menu;
};

SystemMenu* FindSystemMenu(const CWnd& window)
{
    if (!window.m_hWnd)
        return nullptr;
    for (QObject* child : window.GetWindow()->widget->children())
        if (auto* found = dynamic_cast<SystemMenu*>(child))
            return found;
    return nullptr;
}

} // namespace

CMenu* GetSystemMenu(CWnd& window)
{
    if (!window.m_hWnd || window.GetStyle() & WS_CHILD)
        return nullptr;
    if (SystemMenu* found = FindSystemMenu(window))
        return &found->menu;
    // The widget becomes the parent and so deletes the object together with the menu.
    CMenu& menu = (new SystemMenu(window.GetWindow()->widget))->menu;
    menu.AppendMenu(MF_STRING, SC_CLOSE, "关闭(&C)\tAlt+F4");
    return &menu;
}

bool TrackSystemMenu(CWnd& window, CPoint screen)
{
    const SystemMenu* found = FindSystemMenu(window);
    if (!found)
        return false;
    // Taken beforehand, so that the window object isn't touched again once the menu has closed.
    const HWND handle = window.m_hWnd;
    CMenu menu = found->menu; // the window may go while it shows
    if (const int command = menu.TrackPopupMenu(TPM_RETURNCMD | TPM_NONOTIFY, screen.x, screen.y, &window))
        SendMessage(handle, WM_SYSCOMMAND, static_cast<WPARAM>(command), MAKELPARAM(screen.x, screen.y));
    return true;
}
