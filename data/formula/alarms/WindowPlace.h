#pragma once
// Where the user left a window: its corner is kept in user.ini, its size for this run.

#include "platform/ui/Wnd.h"

struct WindowPlace
{
    const char* section;
    CSize size {};

    void Restore(CWnd& window, int rightGap, int bottomGap); // the first time, the gaps are those to the page's lower right corner
    void Keep(const CWnd& window);
};
