#pragma once

// What the library's four windows share. Each registers its class by name (RegisterWindowClass), and the exports make it by that name.

#include "modules/api/QzvFrame.h"
#include "platform/ui/Ui.h"

class CQzvContainer : public CWnd, public IQzvFrame
{
public:
    void MoveTo(const CRect* rect, bool repaint) override;

    static int LeftColumnWidth(int width);      // of the trees
    static int IndicatorPaneHeight(int height); // where another tree lies below the indicators

    DECLARE_MESSAGE_MAP()

private:
    bool OnEraseBkgnd(CDC*) { return true; } // the panes cover it
};
