#pragma once

// What the library's four windows share. Each registers its class by name (RegisterWindowClass), and the exports make it by that name.
// Their trees and grids are made once there are figures; until then the window says what it waits for, or what is missing.

#include "modules/api/QzvFrame.h"
#include "platform/ui/Ui.h"

class CQzvContainer : public CWnd, public IQzvFrame
{
public:
    void MoveTo(const CRect* rect, bool repaint) override;

    static int LeftColumnWidth(int width);      // of the trees
    static int IndicatorPaneHeight(int height); // where another tree lies below the indicators

    bool PreTranslateMessage(MSG* message) override;

    DECLARE_MESSAGE_MAP()

protected:
    virtual void CreatePanes() = 0;
    virtual void PlacePanes(int width, int height) = 0;

private:
    int OnCreate(CREATESTRUCT*);
    void OnSize(unsigned, int width, int height);
    void OnTimer(std::uintptr_t);
    void OnPaint();
    bool OnEraseBkgnd(CDC*) { return true; } // the panes cover it
    void Open();

    std::string m_notice;
    int m_tables = 0; // the edition that the panes know
    bool m_hasPanes = false;
};
