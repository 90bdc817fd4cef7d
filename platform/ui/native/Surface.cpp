#include "platform/ui/PendingPaint.h"
#include "platform/ui/ScreenTraffic.h"
#include "platform/ui/Theme.h"
#include "platform/ui/native/Loop.h"

#include <QtGui/QBackingStore>
#include <QtGui/QPainter>
#include <QtWidgets/QAbstractScrollArea>
#include <QtWidgets/QApplication>

#include <cmath>
#include <sys/mman.h>
#include <unistd.h>

// ---- The plain widget: shows the window's picture

namespace
{

std::int64_t g_pixelsSent = 0;
std::vector<MSG> g_waitingForScreen;

void PostWaitingMessages(const QWidget* shown)
{
    std::erase_if(g_waitingForScreen, [shown](const MSG& message) {
        const CWnd::Window* window = CWnd::Window::Find(message.hwnd);
        return !window || (window->widget && window->widget->window() == shown && loop::Post(message));
    });
}

// The pixels that Qt sends to the screen lie in memory shared with it, where each page costs much when it is touched for the
// first time. All at once they cost half; a small window isn't worth it.
void TakeSharedPages(const QWidget& window)
{
    constexpr qsizetype large = 4 * 1024 * 1024;
    QBackingStore* store = window.backingStore();
    const auto* image = store ? dynamic_cast<QImage*>(store->paintDevice()) : nullptr;
    static const uchar* taken = nullptr;
    if (!image || image->sizeInBytes() < large || std::exchange(taken, image->constBits()) == image->constBits())
        return;
    const auto page = static_cast<std::uintptr_t>(sysconf(_SC_PAGESIZE));
    const auto from = reinterpret_cast<std::uintptr_t>(image->constBits()) / page * page;
    madvise(reinterpret_cast<void*>(from), static_cast<size_t>(image->sizeInBytes()), MADV_POPULATE_WRITE);
}

class SurfaceWidget : public QWidget
{
public:
    SurfaceWidget(HWND handle, QWidget* parent) : QWidget(parent), m_handle(handle)
    {
        setAttribute(Qt::WA_OpaquePaintEvent);
        setAttribute(Qt::WA_NoSystemBackground);
        setAttribute(Qt::WA_InputMethodEnabled);
        setMouseTracking(true);
    }

    // What is drawn just before it is sent need not be sent again.
    void Changed(const QRect& part)
    {
        if (!m_sending || !(QRegion(part & rect()) - *m_sending - Covered()).isEmpty())
            update(part);
    }

    // By the surfaces that lie in it.
    QRegion Covered() const
    {
        QRegion covered;
        for (QObject* child : children()) {
            const auto* surface = dynamic_cast<SurfaceWidget*>(child);
            if (surface && !surface->isWindow() && !surface->isHidden() && surface->mask().isEmpty())
                covered += surface->geometry();
        }
        return covered;
    }

    // A frame that pages and bars cover keeps a picture only as far as it shows itself. One that shows mostly keeps all of
    // it: it isn't made anew with every bar that comes and goes.
    QSize PictureSize() const
    {
        const QRect open = (QRegion(rect()) - Covered()).boundingRect();
        const QSize needed(open.x() + open.width(), open.y() + open.height());
        return 2 * needed.width() * needed.height() < width() * height() ? needed : size();
    }

protected:
    // Input that a native control inside did not want ends here: it belongs to that control's window alone.
    bool event(QEvent* event) override
    {
        switch (event->type()) {
        case QEvent::MouseButtonPress:
        case QEvent::MouseButtonRelease:
        case QEvent::MouseButtonDblClick:
        case QEvent::MouseMove:
        case QEvent::Wheel:
        case QEvent::KeyPress:
        case QEvent::KeyRelease: event->accept(); return true;
        default: return QWidget::event(event);
        }
    }

    void paintEvent(QPaintEvent* event) override
    {
        CWnd::Window* window = CWnd::Window::Find(m_handle);
        if (!window)
            return;
        // Shown or uncovered before the loop came to painting it.
        m_sending = &event->region();
        window->FitPicture();
        window->Paint();
        CPendingPaint::DrawAll();
        m_sending = nullptr;
        window = CWnd::Window::Find(m_handle);
        if (!window)
            return;
        TakeSharedPages(*QWidget::window());
        QPainter painter(this);
        painter.setCompositionMode(QPainter::CompositionMode_Source);
        // Counted in the screen's own pixels it is a plain copy; else Qt goes its slow way for scaled pictures.
        const CBitmap::Surface& picture = window->picture;
        const QTransform place = painter.deviceTransform(); // another one in a copy of the window alone
        painter.translate(
            (std::floor(place.dx() + 0.5) - place.dx()) / picture.ratio, (std::floor(place.dy() + 0.5) - place.dy()) / picture.ratio);
        painter.scale(1 / picture.ratio, 1 / picture.ratio);
        for (const QRect& rect : event->region()) {
            const QRect pixels = picture.Pixels(rect);
            painter.setClipRect(pixels); // with a clip of several rectangles Qt copies span by span, on all its threads
            painter.drawImage(pixels.topLeft(), picture.image, pixels);
            g_pixelsSent += std::int64_t { rect.width() } * rect.height();
        }
        PostWaitingMessages(QWidget::window());
    }

private:
    const HWND m_handle;
    const QRegion* m_sending = nullptr;
};

} // namespace

std::int64_t GetPixelsSentToScreen() { return g_pixelsSent; }

void PostWhenOnScreen(HWND window, std::uint32_t message) { g_waitingForScreen.push_back({ window, message, 0, 0, {} }); }

QWidget* MakeSurfaceWidget(CWnd::Window& window, QWidget* parent) { return new SurfaceWidget(window.handle, parent); }

// ---- The picture

namespace
{

// The page that was hidden last is the likeliest to come back. Its old pixels serve until it has painted.
struct PutAside
{
    HWND window = 0;
    QImage image;
};
PutAside g_putAside;
constexpr qsizetype worthPuttingAside = 4 * 1024 * 1024; // bytes

QImage BlankPicture(QSize size)
{
    QImage image(size, QImage::Format_RGB32);
    const COLORREF ground = GetTheme().window; // until the window paints
    image.fill(QColor(GetRValue(ground), GetGValue(ground), GetBValue(ground)));
    return image;
}

} // namespace

void CWnd::Window::FitPicture()
{
    if (isControl || !widget)
        return;
    // Hidden windows give their memory back: dozens of views wait behind the one that shows.
    const double ratio = widget->devicePixelRatio();
    const QSize shown = widget->isVisible() ? static_cast<SurfaceWidget&>(*widget).PictureSize() : QSize();
    // Its pixels are the screen's, so that borders and lines stay whole where the window begins or ends within one.
    const QPointF begin = QPointF(widget->mapTo(widget->window(), QPoint())) * ratio;
    const QPointF shift(begin.x() - std::floor(begin.x() + 0.5), begin.y() - std::floor(begin.y() + 0.5));
    const QSize size = CBitmap::Surface { .ratio = ratio, .shift = shift }.Pixels(QRect(QPoint(), shown)).size().expandedTo({ 1, 1 });
    if (picture.image.size() == size && picture.ratio == ratio && picture.shift == shift)
        return;

    QImage image =
        g_putAside.window == handle && g_putAside.image.size() == size ? std::exchange(g_putAside, {}).image : BlankPicture(size);
    if (!widget->isVisible() && picture.image.sizeInBytes() >= worthPuttingAside)
        g_putAside = { handle, picture.image };
    if (picture.ratio == ratio && picture.shift == shift && widget->isVisible() && picture.image.width() > 1) {
        QPainter painter(&image);
        painter.setCompositionMode(QPainter::CompositionMode_Source);
        painter.drawImage(0, 0, picture.image);
    }
    picture.image = image;
    picture.ratio = ratio;
    picture.shift = shift;
    if (!picture.changed)
        picture.changed = [this](const CRect& part) {
            if (widget)
                static_cast<SurfaceWidget&>(*widget).Changed({ part.left, part.top, part.Width(), part.Height() });
        };
    invalid = QRect(QPoint(), widget->size());
    erase = true;
    loop::WantPaint(*this);
}

void CWnd::Window::Paint()
{
    if (isControl || invalid.isEmpty() || !redraw || !widget || !widget->isVisible() || isPainting)
        return;
    FitPicture();
    const HWND self = handle;
    HandlerInUse inUse(*this, {});
    isPainting = true;
    if (std::exchange(erase, false)) {
        CClientDC dc(wnd);
        CRgn part;
        for (const QRect& rect : invalid) {
            CRgn one;
            one.CreateRectRgn(rect.left(), rect.top(), rect.right() + 1, rect.bottom() + 1);
            part.CombineRgn(&part, &one, CRgn::RGN_OR);
        }
        dc.SelectClipRgn(&part);
        Call(WM_ERASEBKGND, reinterpret_cast<WPARAM>(&dc));
    }
    // A handler without a paint context leaves the region as it is; it counts as painted all the same.
    const QRegion asked = invalid;
    if (Find(self))
        Call(WM_PAINT);
    isPainting = false;
    if (invalid == asked)
        invalid = {};
}

// ---- What a window offers

void CWnd::Invalidate(bool erase) { InvalidateRect(nullptr, erase); }

void CWnd::InvalidateRect(const CRect* rect, bool erase)
{
    if (!m_hWnd)
        return;
    Window& window = *m_window;
    if (window.isControl) {
        if (auto* list = qobject_cast<QAbstractScrollArea*>(&*window.widget))
            list->viewport()->update(); // its lines are a widget of their own
        return window.widget->update();
    }
    const QRect all(QPoint(), window.widget->size());
    const QRect part = rect ? QRect(rect->left, rect->top, rect->Width(), rect->Height()) & all : all;
    if (part.isEmpty())
        return;
    window.invalid = part == all ? QRegion(all) : window.invalid + part;
    window.erase |= erase;
    if (window.redraw && window.widget->isVisible()) // a hidden one is painted when it shows
        loop::WantPaint(window);
}

void CWnd::ValidateRect(const CRect* rect)
{
    if (m_hWnd)
        m_window->invalid = rect ? m_window->invalid - QRect(rect->left, rect->top, rect->Width(), rect->Height()) : QRegion();
}

void CWnd::UpdateWindow()
{
    if (!m_hWnd)
        return;
    HandlerInUse inUse(*m_window, {});
    m_window->Paint();
    if (m_hWnd && m_window->widget->isVisible())
        loop::ShowPictures();
}

void CWnd::SetRedraw(bool on) { SendMessage(WM_SETREDRAW, on); }

void CWnd::ScrollWindow(int dx, int dy, const CRect* rect)
{
    if (!m_hWnd || m_window->isControl)
        return;
    Window& window = *m_window;
    const CRect part = rect ? *rect : GetClientRect();
    const auto isWhole = [ratio = window.picture.ratio](int pixels) { return pixels * ratio == std::floor(pixels * ratio); };
    if (!isWhole(dx) || !isWhole(dy)) { // a copy would lie beside what is painted later
        InvalidateRect(&part);
    } else {
        CClientDC dc(this);
        dc.IntersectClipRect(part);
        dc.BitBlt(part.left + dx, part.top + dy, part.Width(), part.Height(), &dc, part.left, part.top, SRCCOPY);
    }
    // What was still to be painted moves along, and what came free is painted.
    const QRect area(part.left, part.top, part.Width(), part.Height());
    const QRegion waiting = window.invalid & area;
    const QRegion uncovered = QRegion(area) - area.translated(dx, dy);
    window.invalid = (window.invalid - area) + (waiting.translated(dx, dy) & area) + uncovered;
    window.erase = true;
    loop::WantPaint(window);
    if (!rect)
        for (Window* child = window.firstChild; child; child = child->next)
            if (child->IsChild())
                child->box->move(child->box->pos() + QPoint(dx, dy));
}

void KeepPicture(const QImage& image, CBitmap* picture)
{
    picture->CreateCompatibleBitmap(nullptr, 1, 1);
    CBitmap::Surface& surface = *picture->GetSurface();
    surface.image = image.convertToFormat(QImage::Format_RGB32);
    surface.image.setDevicePixelRatio(1);
    surface.ratio = image.devicePixelRatio();
}

void CWnd::CopyPicture(CBitmap* picture) const
{
    if (m_hWnd)
        KeepPicture(m_window->box->grab().toImage(), picture);
}
