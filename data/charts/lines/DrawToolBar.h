#pragma once

// The drawing tools, in a small window above the frame. They go to the chart that has the focus.

#include "data/controls/WrapToolBar.h"

class CDrawToolBar : public CWrapToolBar
{
public:
    static constexpr int Id = 0xE810;

    explicit CDrawToolBar(CFrameWnd& frame); // hidden at first

    void OnUpdateCmdUI(CFrameWnd* frame) override;

private:
    void AddButton(int command, const char* tip);
    void FollowFrame();

    CImageList m_images;
    CPoint m_frameCorner;
};
