#pragma once

// The system menu of a top-level window. The title bar belongs to the desktop, which takes no entries of ours: a window
// that asked for its menu shows it for a right click that nobody else takes, and for Alt+Space.

#include "platform/ui/Menu.h"
#include "platform/ui/Wnd.h"

// It holds "关闭" at first and goes with the window. What is chosen comes as WM_SYSCOMMAND. Null for a child window.
CMenu* GetSystemMenu(CWnd& window);

bool TrackSystemMenu(CWnd& window, CPoint screen); // false: the window never asked for its menu
