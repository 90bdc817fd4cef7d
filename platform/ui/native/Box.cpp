/*
 * Lays out and paints a border and scroll bars around a client widget, and answers the CWnd scroll
 * calls from those bars. What the user does to a bar goes out as a message to the window's handle;
 * what the program asks comes in through CWnd, which looks up the box and then the bar. Hold,
 * ShowBar and a resize all end in Arrange, the one place that sets the geometry.
 */
#include "platform/ui/native/Box.h"

#include "platform/ui/native/ScrollWidget.h"
#include "platform/ui/native/Style.h"

bool BoxWidget::IsNeeded(const CWnd::Window& window)
{
    return window.IsChild()
        && (window.style & (WS_BORDER | WS_HSCROLL | WS_VSCROLL) || window.exStyle & (WS_EX_CLIENTEDGE | WS_EX_STATICEDGE));
}

BoxWidget::BoxWidget(const CWnd::Window& window, QWidget* parent) : QWidget(parent)
{
    setAttribute(Qt::WA_OpaquePaintEvent);
    // A window with both a plain border and an edge style still gets a single pixel, not two.
    m_border = window.style & WS_BORDER || window.exStyle & (WS_EX_CLIENTEDGE | WS_EX_STATICEDGE) ? 1 : 0;
    // The callback outlives this constructor, so it copies the handle and does not keep the window
    // reference.
    const auto make = [&](std::uint32_t style, bool across) {
        return !(window.style & style) ? nullptr : new ScrollWidget(this, across, [handle = window.handle, across](int code, int position) {
            // Code in the low word, position above it: code 5 at position 300 gives 0x012C0005.
            // Going through an unsigned type keeps a negative position from being sign-extended.
            const WPARAM how = static_cast<WPARAM>(code) | static_cast<WPARAM>(static_cast<std::uint32_t>(position)) << 16;
            SendMessage(handle, across ? WM_HSCROLL : WM_VSCROLL, how);
        });
    };
    m_across = make(WS_HSCROLL, true);
    m_down = make(WS_VSCROLL, false);
}

void BoxWidget::Hold(QWidget* client)
{
    m_client = client;
    Arrange();
    client->show(); // shows with the box
}

void BoxWidget::ShowBar(int which, bool show)
{
    ScrollWidget* bar = Bar(which);
    // Hidden differs from show exactly when the bar is already as wanted. isVisible() would not
    // do, as it is also false while a parent is hidden.
    if (!bar || bar->isHidden() != show)
        return;
    bar->setVisible(show);
    Arrange();
}

// With a border of 1 and both bars shown, a box of 100 by 80 leaves the client 98 by 78, less
// ScrollWidth each way.
void BoxWidget::Arrange()
{
    QRect inside = rect().adjusted(m_border, m_border, -m_border, -m_border);
    const int right = m_down && !m_down->isHidden() ? look::ScrollWidth : 0;
    const int below = m_across && !m_across->isHidden() ? look::ScrollWidth : 0;
    if (right)
        m_down->setGeometry(inside.right() + 1 - right, inside.top(), right, inside.height() - below);
    if (below)
        m_across->setGeometry(inside.left(), inside.bottom() + 1 - below, inside.width() - right, below);
    if (m_client)
        m_client->setGeometry(inside.adjusted(0, 0, -right, -below));
}

void BoxWidget::resizeEvent(QResizeEvent*) { Arrange(); }

void BoxWidget::paintEvent(QPaintEvent*)
{
    QPainter painter(this);
    painter.fillRect(rect(), look::Color(&Theme::bar)); // the corner between two scroll bars
    if (!m_border)
        return;
    painter.setPen(look::Color(&Theme::line));
    painter.drawRect(rect().adjusted(0, 0, -1, -1));
}

// ---- What a window offers

static BoxWidget* BoxOf(const CWnd* window) { return window->m_hWnd ? dynamic_cast<BoxWidget*>(window->GetWindow()->box.data()) : nullptr; }

static ScrollWidget* BarOf(const CWnd* window, int which)
{
    const BoxWidget* box = BoxOf(window);
    return box ? box->Bar(which) : nullptr;
}

int CWnd::GetScrollPos(int bar) const
{
    const ScrollWidget* native = BarOf(this, bar);
    return native ? native->value() : 0;
}

int CWnd::SetScrollPos(int bar, int position, bool)
{
    const int before = GetScrollPos(bar);
    if (ScrollWidget* native = BarOf(this, bar))
        native->setValue(position);
    return before;
}

bool CWnd::SetScrollInfo(int bar, const SCROLLINFO* info, bool)
{
    ScrollWidget* native = BarOf(this, bar);
    if (!native)
        return false;
    native->SetInfo(*info);
    // A change of position alone leaves the bar shown or hidden as it was.
    if (info->fMask & (SCROLLINFO::SIF_RANGE | SCROLLINFO::SIF_PAGE))
        ShowScrollBar(bar, native->maximum() > native->minimum()); // nothing to scroll, no bar
    return true;
}

void CWnd::ShowScrollBar(int bar, bool show)
{
    BoxWidget* box = BoxOf(this);
    if (!box)
        return;
    box->ShowBar(bar, show);
    m_window->TellPlace();
}
