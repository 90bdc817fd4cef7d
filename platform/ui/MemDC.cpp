#include "platform/ui/native/Context.h"

CMemDC::CMemDC(CDC* target, const CRect& rect) : m_target(target)
{
    CreateCompatibleDC(target);
    if (!m_rect.IntersectRect(rect, target->GetClipBox()))
        return;
    // A window's picture is memory already and reaches the screen only later: a second one would cost a copy for nothing.
    if (const State& window = *(target->*&CMemDC::m_state); window.onScreen) {
        const CPoint origin = window.tools.origin;
        QRegion visible(m_rect.left + origin.x, m_rect.top + origin.y, m_rect.Width(), m_rect.Height());
        visible &= window.visible.value_or(visible) & window.tools.clip.value_or(visible);
        m_state->Attach(window.surface);
        m_state->visible = visible;
        m_state->tools.origin = origin;
        return;
    }
    m_bitmap.CreateCompatibleBitmap(target, m_rect.Width(), m_rect.Height());
    SelectObject(&m_bitmap);
    SetViewportOrg(-m_rect.left, -m_rect.top);
}

CMemDC::~CMemDC()
{
    if (!m_state->bitmap)
        return;
    SetViewportOrg(0, 0);
    m_target->BitBlt(m_rect.left, m_rect.top, m_rect.Width(), m_rect.Height(), this, 0, 0, SRCCOPY);
    DeleteDC();
}
