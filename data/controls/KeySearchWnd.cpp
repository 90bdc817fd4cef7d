/*
 * Offers a WM_CHAR to s_openSearch ahead of normal handling, with m_isSearchOpen keeping
 * characters typed during that call from opening a second search.
 */
#include "data/controls/KeySearchWnd.h"

bool CKeySearchWnd::PreTranslateMessage(MSG* message)
{
    if (message->message != WM_CHAR || m_isSearchOpen || !s_openSearch)
        return CWnd::PreTranslateMessage(message);
    const HWND self = m_hWnd;
    m_isSearchOpen = true;
    const bool isTaken = s_openSearch(*message, this);
    // The search may have destroyed this window, so the saved handle is tested before a member is
    // touched again.
    if (!IsWindow(self))
        return true;
    m_isSearchOpen = false;
    return isTaken || CWnd::PreTranslateMessage(message);
}
