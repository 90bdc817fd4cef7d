#pragma once

// The colours of everything that is not a chart: one small table that all controls, dialogs and menus are drawn with.

#include "platform/base/Types.h"

struct Theme
{
    bool isDark;
    COLORREF window; // ground of edits, lists and trees
    COLORREF panel;  // ground of dialogs
    COLORREF bar;    // menu, tool and status bars, column headers
    COLORREF face;   // buttons
    COLORREF faceHover;
    COLORREF facePressed;
    COLORREF line;       // frames and separators
    COLORREF strongLine; // frames of what can be typed into, scroll bar thumbs
    COLORREF text;
    COLORREF dimText; // labels of groups, headers, shortcuts
    COLORREF disabledText;
    COLORREF accent;     // focus, check marks, links, default button
    COLORREF accentText; // on the accent
    COLORREF hover;      // the row, tab or menu entry below the mouse
    COLORREF chosen;     // the chosen row, tab or menu entry
    COLORREF chosenText;
    COLORREF tip; // ground of tool tips
    COLORREF warning;
};

extern const Theme DarkTheme;
extern const Theme LightTheme;

const Theme& GetTheme();

// Repaints everything and sends WM_SYSCOLORCHANGE to all top-level windows.
void SetTheme(const Theme& theme);

enum SystemColor {
    COLOR_SCROLLBAR = 0,
    COLOR_MENU = 4,
    COLOR_WINDOW = 5,
    COLOR_WINDOWFRAME = 6,
    COLOR_MENUTEXT = 7,
    COLOR_WINDOWTEXT = 8,
    COLOR_CAPTIONTEXT = 9,
    COLOR_HIGHLIGHT = 13,
    COLOR_HIGHLIGHTTEXT = 14,
    COLOR_BTNFACE = 15,
    COLOR_3DFACE = 15,
    COLOR_BTNSHADOW = 16,
    COLOR_GRAYTEXT = 17,
    COLOR_BTNTEXT = 18,
    COLOR_BTNHIGHLIGHT = 20,
    COLOR_3DDKSHADOW = 21,
    COLOR_3DLIGHT = 22,
    COLOR_INFOTEXT = 23,
    COLOR_INFOBK = 24,
    COLOR_HOTLIGHT = 26,
};
COLORREF GetSysColor(int which);
