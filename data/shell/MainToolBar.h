#pragma once

// The tool bar of the main frame: some buttons serve every page, the others come and go with the page in front.

#include "platform/ui/ControlBar.h"

class CMainToolBar : public CToolBar
{
public:
    void CreateMain(CFrameWnd* frame, std::function<bool(int command)> hasTarget); // buttons without a target are left out
    void SelectSet(int set);         // 1 intraday, 2 K-line, 3 many instruments; others have only the common buttons
    void FollowMouse(CPoint screen); // where it hides by itself: it shows from the page's upper edge on, until the mouse is below it

private:
    std::function<bool(int)> m_hasTarget;
    CImageList m_images;
    int m_set = -1;
};
