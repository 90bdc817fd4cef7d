/*
 * Scrolls a dialog whose contents are larger than its window. The positions live in the window's
 * scroll bars; m_size holds the extent of the contents. Bar messages and the wheel end in MoveTo,
 * which sets a position and shifts the contents by the change that resulted. OnSize refits range
 * and page and shifts by the same rule.
 */
#include "platform/ui/Form.h"

BEGIN_MESSAGE_MAP(CFormView, CDialog)
    ON_WM_HSCROLL()
    ON_WM_VSCROLL()
    ON_WM_MOUSEWHEEL()
    ON_WM_SIZE()
END_MESSAGE_MAP()

constexpr int lineStep = 24;

void CFormView::SetScrollSizes(CSize size)
{
    m_size = size;
    OnSize(SIZE_RESTORED, 0, 0);
}

void CFormView::OnSize(unsigned, int, int)
{
    for (const int bar : { SB_HORZ, SB_VERT }) {
        const CRect client = GetClientRect(); // the first bar may have taken some of it
        SCROLLINFO info;
        info.fMask = SCROLLINFO::SIF_RANGE | SCROLLINFO::SIF_PAGE;
        // nMax is the last pixel counted from 0: contents 500 high give 499, and with a page of
        // 200 the position ends at 300.
        info.nMax = std::max(0, (bar == SB_HORZ ? m_size.cx : m_size.cy) - 1);
        info.nPage = bar == SB_HORZ ? client.Width() : client.Height();
        const int before = GetScrollPos(bar);
        SetScrollInfo(bar, &info);
        // A larger window shows more of the end.
        const int by = before - GetScrollPos(bar);
        if (by)
            bar == SB_HORZ ? ScrollWindow(by, 0) : ScrollWindow(0, by);
    }
}

void CFormView::MoveTo(int bar, int position)
{
    const int before = GetScrollPos(bar);
    SetScrollPos(bar, position);
    // Read back, since the bar keeps the position in its range: at 290 with an end of 300, asking
    // for 314 moves the contents by -10.
    const int by = before - GetScrollPos(bar);
    if (by)
        bar == SB_HORZ ? ScrollWindow(by, 0) : ScrollWindow(0, by);
}

void CFormView::ScrollToPosition(CPoint at)
{
    MoveTo(SB_HORZ, at.x);
    MoveTo(SB_VERT, at.y);
}

void CFormView::Scroll(int bar, unsigned code, unsigned position)
{
    const int now = GetScrollPos(bar);
    // One line stays in sight: 300 pixels page by 276.
    const int page = std::max(lineStep, (bar == SB_HORZ ? GetClientRect().Width() : GetClientRect().Height()) - lineStep);
    switch (code) {
    case SB_LINEUP: return MoveTo(bar, now - lineStep);
    case SB_LINEDOWN: return MoveTo(bar, now + lineStep);
    case SB_PAGEUP: return MoveTo(bar, now - page);
    case SB_PAGEDOWN: return MoveTo(bar, now + page);
    case SB_TOP: return MoveTo(bar, 0);
    case SB_BOTTOM: return MoveTo(bar, bar == SB_HORZ ? m_size.cx : m_size.cy);
    case SB_THUMBTRACK:
    case SB_THUMBPOSITION: return MoveTo(bar, static_cast<int>(position));
    default: return;
    }
}

void CFormView::OnHScroll(unsigned code, unsigned position, CWnd* bar)
{
    if (!bar) // else a slider or spin button inside
        Scroll(SB_HORZ, code, position);
}

void CFormView::OnVScroll(unsigned code, unsigned position, CWnd* bar)
{
    if (!bar)
        Scroll(SB_VERT, code, position);
}

bool CFormView::OnMouseWheel(unsigned, short delta, CPoint)
{
    // One notch of 120 moves 72 pixels, upwards when positive.
    MoveTo(SB_VERT, GetScrollPos(SB_VERT) - delta * 3 * lineStep / 120);
    return true;
}
