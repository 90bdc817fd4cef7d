// Contexts that draw into a window's picture.

#include "platform/ui/native/Context.h"
#include "platform/ui/native/Window.h"

CClientDC::CClientDC(CWnd* window) : m_window(window)
{
    if (m_window && m_window->GetWindow())
        m_state->Attach(&m_window->GetWindow()->picture);
}

CClientDC::~CClientDC() = default;

CPaintDC::CPaintDC(CWnd* window) : m_window(window)
{
    if (!m_window || !m_window->GetWindow())
        return;
    CWnd::Window& native = *m_window->GetWindow();
    m_state->Attach(&native.picture);
    // A paint message that the program sends by itself means the whole window.
    const bool isSent = !native.isPainting && native.invalid.isEmpty() && native.widget;
    m_state->visible = isSent ? QRegion(QRect(QPoint(), native.widget->size())) : std::exchange(native.invalid, QRegion());
    m_rcPaint = GetClipBox();
}

CPaintDC::~CPaintDC() = default;
