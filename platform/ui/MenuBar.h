#pragma once

// The menu bar of a frame or dialog: opens its menus by mouse, Alt, Alt and a letter, or F10.

#include "platform/ui/Menu.h"
#include "platform/ui/Wnd.h"

class CMenuBar : public CWnd
{
public:
    // Commands go to the owner, by default the parent.
    bool Create(CWnd* parent, int id = 0, CWnd* owner = nullptr);

    void SetMenu(CMenu menu); // its entries are the titles
    CMenu& GetMenu();
    void Update(); // after the titles changed
    int GetBarHeight() const;
    bool OpenMenu(int position);
    bool IsOpen() const;

    // Alt, F10 and Alt with a letter, for the PreTranslateMessage of the owner.
    bool TranslateMenuKey(const MSG* message);
};
