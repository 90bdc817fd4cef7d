#pragma once

// Docked tool bars with so many buttons in a row, and with pictures for the usual, the hot and the disabled look.

#include "platform/ui/ControlBar.h"

class CWrapToolBar : public CToolBar
{
public:
    void SetWrapCount(int buttonsInRow);
    CSize CalcDynamicLayout(int length, bool horizontal) override;

private:
    int m_wrapCount = 2;
};

class CImageToolBar : public CWrapToolBar
{
public:
    // Strips of pictures by number; their first pixel tells the colour to leave out. 0: none. False at the first that fails.
    bool LoadImageLists(int imageWidth, int normal, int hot = 0, int disabled = 0);

private:
    bool AddImageList(int which, int bitmap, int imageWidth); // which of ToolBarImages
    CImageList m_images[3];
};

// Where the frame around a window begins on the screen; false when there is none.
bool GetParentFrameOrigin(const CWnd& window, int* x, int* y);

// A side of the main frame. While tool bars hide by themselves, the side with the main tool bar takes no room: it lies over
// the view.
class CPanelDockBar : public CDockBar
{
public:
    // The main tool bar where it hides, else null; with a custom menu it lies below that.
    CPanelDockBar(const CControlBar* hidingBar, bool hasCustomMenu) : m_hidingBar(hidingBar), m_hasCustomMenu(hasCustomMenu) {}

    void TakeRoom(CRect& free) override;

private:
    const CControlBar* m_hidingBar;
    bool m_hasCustomMenu;
};
