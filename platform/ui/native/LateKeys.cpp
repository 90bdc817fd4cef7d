// Keys on their way to a window that has gone meanwhile.

#include "platform/ui/App.h"
#include "platform/ui/native/Loop.h"

#include <QtCore/QAbstractNativeEventFilter>
#include <QtCore/QCoreApplication>
#include <QtGui/QGuiApplication>
#include <QtGui/QWindow>

#include <xcb/xcb.h>

#include <algorithm>

namespace
{

bool IsShown(const QWindow* window) { return window && window->handle() && window->isVisible(); }

// Where the program has turned to since, or its main window while the desktop still chooses.
QWindow* NextWindow()
{
    if (QWindow* next = QGuiApplication::focusWindow(); IsShown(next))
        return next;
    const CWnd::Window* main = GetMainWnd() ? CWnd::Window::Find(GetMainWnd()->m_hWnd) : nullptr;
    QWindow* next = main ? main->widget->window()->windowHandle() : nullptr;
    return IsShown(next) ? next : nullptr;
}

// The desktop addresses each key when it is typed. Who closes a window and types on while the program is busy means the next one,
// but Qt drops keys for a window it no longer knows: a code lost its first digits, or all but its Return.
class CLateKeys : public QAbstractNativeEventFilter
{
public:
    bool nativeEventFilter(const QByteArray& type, void* message, qintptr*) override
    {
        if (type != "xcb_generic_event_t")
            return false;
        constexpr int sentByProgram = 0x80;
        auto* key = static_cast<xcb_key_press_event_t*>(message); // a release looks alike
        const int kind = key->response_type & ~sentByProgram;
        if (kind != XCB_KEY_PRESS && kind != XCB_KEY_RELEASE)
            return false;
        const auto isAddressed = [key](const QWindow* window) { return IsShown(window) && window->winId() == key->event; };
        if (std::ranges::any_of(QGuiApplication::allWindows(), isAddressed))
            return false;
        if (const QWindow* next = NextWindow())
            key->event = static_cast<xcb_window_t>(next->winId());
        return false;
    }
};

} // namespace

void RedirectLateKeys()
{
    static CLateKeys lateKeys;
    QCoreApplication::instance()->installNativeEventFilter(&lateKeys);
}
