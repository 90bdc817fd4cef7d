#pragma once

// A dialog template as a part of a window, that scrolls where its contents are larger.

#include "platform/ui/Dialog.h"

// The template has WS_CHILD and WS_VSCROLL, and WS_HSCROLL where it is needed.
class CFormView : public CDialog
{
public:
    using CDialog::CDialog;

    void SetScrollSizes(CSize size); // of the contents, in pixels
    CPoint GetScrollPosition() const { return { GetScrollPos(SB_HORZ), GetScrollPos(SB_VERT) }; }
    void ScrollToPosition(CPoint at);

protected:
    void OnHScroll(unsigned code, unsigned position, CWnd* bar);
    void OnVScroll(unsigned code, unsigned position, CWnd* bar);
    bool OnMouseWheel(unsigned keys, short delta, CPoint at);
    void OnSize(unsigned kind, int width, int height);
    DECLARE_MESSAGE_MAP()

private:
    void Scroll(int bar, unsigned code, unsigned position);
    void MoveTo(int bar, int position);

    CSize m_size;
};
