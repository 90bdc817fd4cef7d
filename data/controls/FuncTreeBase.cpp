/*
 * Prepares the tree when its window is attached: its own scroll bars go, and hooks for painting
 * are set that call back into this object.
 */
#include "data/controls/FuncTreeBase.h"

#include "platform/ui/WindowClass.h"

static const bool registered = RegisterWindowClass<CFuncTreeBase>("CFuncTreeBase");

void CFuncTreeBase::PreSubclassWindow()
{
    HideScrollBars(*this);
    // Posted, not sent, so that the parent reacts after the paint and not in the midst of it.
    TellOfPaint(*this, [this] {
        if (CWnd* parent = GetParent())
            parent->PostMessage(WM_FUNCTREE_PAINTED);
    });
    // Without this flag an override of DrawBackground is not called from here.
    if (m_hasOwnGround)
        SetGround(*this, [this](CDC* dc, const CRect& all) { DrawBackground(dc, all); });
}
