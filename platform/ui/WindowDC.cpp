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
    m_state->visible = std::exchange(native.invalid, QRegion());
    m_rcPaint = GetClipBox();
}

CPaintDC::~CPaintDC() = default;
