#pragma once
// Where the user left a window: its corner is kept in user.ini, its size for this run. It never comes up over what lies below the page,
// such as the buttons for orders.

#include "platform/ui/Wnd.h"

struct WindowPlace
{
    const char* section;
    CSize size {};
    CPoint restored {};

    void Restore(CWnd& window, int rightGap, int bottomGap); // the first time, the gaps are those to the page's lower right corner
    void Keep(const CWnd& window);
};
