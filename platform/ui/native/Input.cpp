/*
 * Tracks which window has the focus, the mouse capture and the pointer, and turns changes of these
 * into WM_ messages. The state is kept in file-wide variables as window handles, so code that
 * needs the window looks it up with Find and copes with one that is gone. Moving and sizing come
 * in two halves: DoSystemCommand records the start in g_drag, then IsDragged applies the mouse
 * events that follow until the button is up. The CWnd methods and free functions below read and
 * change this same state, and ForgetWindow takes a closing window out of it.
 */
#include "platform/ui/native/Input.h"

#include "platform/base/Clock.h"
#include "platform/ui/native/Loop.h"
#include "platform/ui/native/Surface.h"
#include "platform/ui/Session.h"

#include <QtGui/QCursor>
#include <QtGui/QMouseEvent>
#include <QtWidgets/QApplication>

#include <bitset>
#include <map>
#include <optional>

namespace
{

HWND g_focus;
HWND g_captured;

// The window under the mouse, and what TrackMouse asked for it.
HWND g_over;
// Set by TrackMouse and cleared when the leave message is posted, so one request brings one
// WM_MOUSELEAVE.
HWND g_tracked;
int g_hoverTimer = 0;

// A window that the user moves (hit HTCAPTION) or sizes by a border.
struct Drag
{
    // A window of 0 means that no drag is going on. The other fields are the state at the start
    // and stay unchanged while the mouse moves.
    HWND window = 0;
    int hit = 0;
    QPoint from;
    CRect rect;
};
Drag g_drag;

std::bitset<256> g_keys;
int g_lastKeyDown = 0;
// Empty while no key is held back; IsKeyDown then asks Qt for the present modifiers.
std::optional<Qt::KeyboardModifiers> g_heldModifiers; // when the key at hand was typed, which had to wait
std::uint64_t g_userSeen = 0;
int g_presses = 0;
HWND g_opened = 0;
CRect g_clip; // of ClipCursor

class HoverTimer : public QObject
{
public:
    void timerEvent(QTimerEvent* event) override
    {
        // Qt timers repeat, so this one is stopped at its first tick. The window stays tracked, as
        // it is still owed its leave message.
        killTimer(event->timerId());
        g_hoverTimer = 0;
        if (const CWnd::Window* window = CWnd::Window::Find(g_tracked)) {
            const CPoint at = input::ToClient(*window, QCursor::pos());
            PostMessage(g_tracked, WM_MOUSEHOVER, input::MouseKeysNow(), MAKELPARAM(at.x, at.y));
        }
    }
};
HoverTimer& Hover()
{
    // Created on first use and not deleted, so no destructor of a QObject runs at exit after the
    // application object is gone.
    static HoverTimer* timer = new HoverTimer;
    return *timer;
}

void StopHover()
{
    if (g_hoverTimer)
        Hover().killTimer(std::exchange(g_hoverTimer, 0));
}

void MoveFocus(HWND to)
{
    if (to == g_focus)
        return;
    // The new focus is stored before any message goes out, so a handler that calls GetFocus
    // already sees it, and one that moves the focus again starts from the right state.
    const HWND from = std::exchange(g_focus, to);
    SendMessage(from, WM_KILLFOCUS, to);
    if (g_focus == to) // the handler may have moved it on
        SendMessage(to, WM_SETFOCUS, from);
}

void MoveCapture(HWND to)
{
    if (to == g_captured)
        return;
    // Stored first, for the same reason as the focus: a WM_CAPTURECHANGED handler may ask for the
    // capture or set it anew.
    const HWND from = std::exchange(g_captured, to);
    SendMessage(from, WM_CAPTURECHANGED, 0, static_cast<LPARAM>(to));
}

} // namespace

namespace input
{

CPoint ToClient(const CWnd::Window& window, QPoint screen)
{
    const QPoint at = window.widget->mapFromGlobal(screen);
    return { at.x(), at.y() };
}

QPoint MouseAt(QPoint screen)
{
    if (g_clip.IsRectEmpty())
        return screen;
    // The right and bottom edges of a rectangle lie outside it, hence the 1: a clip from 100 to
    // 200 gives positions 100 to 199.
    return { std::clamp(screen.x(), g_clip.left, g_clip.right - 1), std::clamp(screen.y(), g_clip.top, g_clip.bottom - 1) };
}

WPARAM MouseKeysNow()
{
    const Qt::MouseButtons buttons = QGuiApplication::mouseButtons();
    const Qt::KeyboardModifiers modifiers = QGuiApplication::keyboardModifiers();
    return (buttons & Qt::LeftButton ? MK_LBUTTON : 0) | (buttons & Qt::RightButton ? MK_RBUTTON : 0)
        | (buttons & Qt::MiddleButton ? MK_MBUTTON : 0) | (modifiers & Qt::ShiftModifier ? MK_SHIFT : 0)
        | (modifiers & Qt::ControlModifier ? MK_CONTROL : 0);
}

CWnd::Window* Captured() { return CWnd::Window::Find(g_captured); }

void MouseIsOver(CWnd::Window* window)
{
    const HWND now = window ? window->handle : 0;
    if (now == g_over)
        return;
    const HWND left = std::exchange(g_over, now);
    // A window that didn't ask through TrackMouse hears nothing about the mouse leaving it.
    if (left != g_tracked || !left)
        return;
    g_tracked = 0;
    StopHover();
    PostMessage(left, WM_MOUSELEAVE);
}

bool IsDragged(QMouseEvent& event)
{
    CWnd::Window* window = CWnd::Window::Find(g_drag.window);
    if (!window)
        return false;
    // A release ends the drag and is swallowed. A move without the left button means that the
    // release went unnoticed: the drag ends too, but the event is passed on as an ordinary one.
    if (event.type() == QEvent::MouseButtonRelease || !(event.buttons() & Qt::LeftButton)) {
        g_drag.window = 0;
        return event.type() == QEvent::MouseButtonRelease;
    }
    // Measured from the start of the drag, not from the last event, so sizes cut off by the limits
    // don't add up to a drift between mouse and border.
    const QPoint by = event.globalPosition().toPoint() - g_drag.from;
    CRect rect = g_drag.rect;
    const int hit = g_drag.hit;
    if (hit == HTCAPTION)
        rect.OffsetRect(by.x(), by.y());
    else {
        MINMAXINFO limits;
        window->Call(WM_GETMINMAXINFO, 0, reinterpret_cast<LPARAM>(&limits));
        // Sizes stay within what the window answers to WM_GETMINMAXINFO, and at 20 pixels or more
        // even if it asks for less.
        const auto width = [&](int wanted) { return std::clamp(wanted, std::max(limits.ptMinTrackSize.x, 20), limits.ptMaxTrackSize.x); };
        const auto height = [&](int wanted) { return std::clamp(wanted, std::max(limits.ptMinTrackSize.y, 20), limits.ptMaxTrackSize.y); };
        // The edge opposite the dragged one stays put. With a width of 200 and the mouse 30 to the
        // right, the left edge goes to right - 170. A corner passes two of these tests, one for
        // each direction.
        if (hit == HTLEFT || hit == HTTOPLEFT || hit == HTBOTTOMLEFT)
            rect.left = rect.right - width(rect.Width() - by.x());
        if (hit == HTRIGHT || hit == HTTOPRIGHT || hit == HTBOTTOMRIGHT)
            rect.right = rect.left + width(rect.Width() + by.x());
        if (hit == HTTOP || hit == HTTOPLEFT || hit == HTTOPRIGHT)
            rect.top = rect.bottom - height(rect.Height() - by.y());
        if (hit == HTBOTTOM || hit == HTBOTTOMLEFT || hit == HTBOTTOMRIGHT)
            rect.bottom = rect.top + height(rect.Height() + by.y());
        // The edges are numbered from 1 here, beginning with HTLEFT. The handler gets the
        // rectangle itself and may change it before the window is moved.
        SendMessage(g_drag.window, WM_SIZING, static_cast<WPARAM>(hit - HTLEFT + 1), reinterpret_cast<LPARAM>(&rect));
    }
    // Looked up once more, because a handler of the messages above may have destroyed the window.
    if (CWnd* wnd = CWnd::FromHandle(g_drag.window))
        wnd->MoveWindow(rect);
    return true;
}

void FocusMoved()
{
    const CWnd::Window* window = CWnd::Window::Of(QApplication::focusWidget());
    MoveFocus(window ? window->handle : 0);
}

void NoteKey(int virtualKey, bool isDown)
{
    // The mask keeps every code within the 256 bits, whatever number comes in.
    g_keys[static_cast<size_t>(virtualKey) & 255] = isDown;
    if (isDown)
        g_lastKeyDown = virtualKey;
}

void HoldModifiers(const QEvent* waitingKey)
{
    const bool isKey = waitingKey && waitingKey->isInputEvent();
    // Only input events carry modifiers; for any other event, as for null, the held ones are
    // dropped.
    g_heldModifiers = isKey ? std::optional(static_cast<const QInputEvent*>(waitingKey)->modifiers()) : std::nullopt;
}

int LastKeyDown() { return g_lastKeyDown; }
void NoteUser(bool acts)
{
    g_userSeen = GetTickCount();
    // Adds 1 for a press and 0 for mere presence, while the time above is renewed either way.
    g_presses += acts;
}
int CountPresses() { return g_presses; }

bool IsUserElsewhere()
{
    // Between two windows of its own the program isn't in front either, but then it has just been used or has none to show.
    constexpr std::uint64_t turning = 1000; // milliseconds at most
    const auto hasWindow = [] { return std::ranges::any_of(QApplication::topLevelWidgets(), &QWidget::isVisible); };
    return QGuiApplication::applicationState() != Qt::ApplicationActive && GetIdleMilliseconds() > turning && hasWindow();
}

void NoteOpened(HWND window) { g_opened = window; }
HWND Opened() { return g_opened; }

} // namespace input

// Clears the handles directly instead of through MoveFocus and MoveCapture, which would send
// messages to the window that is going. g_drag needs no entry here: IsDragged gives up when Find
// no longer knows its window.
void ForgetWindow(CWnd::Window& window)
{
    const HWND handle = window.handle;
    if (g_captured == handle)
        g_captured = 0;
    if (g_over == handle)
        g_over = 0;
    if (g_tracked == handle) {
        g_tracked = 0;
        StopHover();
    }
    if (g_focus != handle)
        return;
    g_focus = 0;
    // The focus of a child falls back to its parent, unless that one is being destroyed as well
    // and would lose it again at once.
    if (window.IsChild() && window.parent && !window.parent->destroying && window.parent->wnd)
        window.parent->wnd->SetFocus();
}

LRESULT DoSystemCommand(CWnd::Window& window, unsigned command)
{
    switch (command) {
    case SC_CLOSE: return SendMessage(window.handle, WM_CLOSE);
    case SC_MINIMIZE: window.wnd->ShowWindow(SW_SHOWMINIMIZED); return 0;
    case SC_MAXIMIZE: window.wnd->ShowWindow(SW_SHOWMAXIMIZED); return 0;
    case SC_RESTORE: window.wnd->ShowWindow(SW_RESTORE); return 0;
    default: break;
    }
    // A sizing command is SC_SIZE plus the hit code of the border, so subtracting gives the code
    // back. Anything outside the eight borders and corners is ignored.
    const int hit = command == SC_DRAG ? HTCAPTION : static_cast<int>(command) - SC_SIZE;
    if (hit != HTCAPTION && (hit < HTLEFT || hit > HTBOTTOMRIGHT))
        return 0;
    // Nothing moves yet; the mouse events that reach IsDragged do that.
    g_drag = { window.handle, hit, QCursor::pos(), {} };
    window.wnd->GetWindowRect(&g_drag.rect);
    // A child is placed in the coordinates of its parent, so its starting rectangle has to be in
    // them before offsets are added.
    if (window.IsChild() && window.parent)
        window.parent->wnd->ScreenToClient(&g_drag.rect);
    return 0;
}

// ---- What a window offers

CWnd* CWnd::SetFocus()
{
    CWnd* before = GetFocus();
    if (!m_hWnd || !m_window->enabled)
        return before;
    HandlerInUse inUse(*m_window, {});
    QWidget* top = m_window->widget->window();
    // The window is brought to the front only if its style allows it and the user isn't busy in
    // another program; otherwise the focus changes just within its own top window.
    const bool canTurn = !(m_window->TopLevel()->exStyle & WS_EX_NOACTIVATE) && !input::IsUserElsewhere();
    if (top->isVisible() && !top->isActiveWindow() && canTurn)
        m_window->TopLevel()->wnd->SetActiveWindow();
    // Activating the top window can run handlers that destroy this one, so the handle is tested
    // again.
    if (m_hWnd)
        m_window->widget->setFocus(Qt::OtherFocusReason);
    return before;
}

CWnd* CWnd::GetFocus() { return FromHandle(g_focus); }

CWnd* CWnd::GetActiveWindow()
{
    const Window* window = Window::Of(QApplication::activeWindow());
    return window ? window->wnd : nullptr;
}

void CWnd::SetActiveWindow()
{
    if (!m_hWnd || !m_window->TopLevel()->widget->isVisible())
        return;
    QWidget* top = m_window->TopLevel()->widget;
    m_window->TopLevel()->wnd->BringWindowToTop();
    top->activateWindow();
    // The window manager answers later; the program wants to go on with the window active.
    QApplication::setActiveWindow(top);
}

void CWnd::EnableInputMethod(bool on)
{
    if (!m_hWnd)
        return;
    m_window->takesInputMethod = on;
    m_window->widget->setAttribute(Qt::WA_InputMethodEnabled, on);
}

bool CWnd::TakesInputMethod() const { return m_hWnd && m_window->widget->testAttribute(Qt::WA_InputMethodEnabled); }

CWnd* CWnd::SetCapture()
{
    CWnd* before = GetCapture();
    if (m_hWnd)
        MoveCapture(m_hWnd);
    return before;
}

CWnd* CWnd::GetCapture() { return FromHandle(g_captured); }

bool ReleaseCapture()
{
    MoveCapture(0);
    return true;
}

void CWnd::TrackMouse(unsigned hoverMilliseconds)
{
    if (!m_hWnd)
        return;
    StopHover();
    g_tracked = m_hWnd;
    // Without this, a window that MouseIsOver hasn't recorded yet would miss its leave message,
    // since leaving is noticed as a change of g_over.
    g_over = m_hWnd;
    // Zero asks for the leave message alone.
    if (hoverMilliseconds)
        g_hoverTimer = Hover().startTimer(static_cast<int>(hoverMilliseconds));
}

bool IsKeyDown(int virtualKey)
{
    // A key that had to wait is judged by the modifiers it was typed with: Ctrl may be up again by
    // the time its message is handled. Mouse buttons are always read as they are now.
    const Qt::KeyboardModifiers modifiers = g_heldModifiers.value_or(QGuiApplication::keyboardModifiers());
    switch (virtualKey) {
    case VK_LBUTTON: return QGuiApplication::mouseButtons() & Qt::LeftButton;
    case VK_RBUTTON: return QGuiApplication::mouseButtons() & Qt::RightButton;
    case VK_MBUTTON: return QGuiApplication::mouseButtons() & Qt::MiddleButton;
    case VK_SHIFT: return modifiers & Qt::ShiftModifier;
    case VK_CONTROL: return modifiers & Qt::ControlModifier;
    case VK_MENU: return modifiers & Qt::AltModifier;
    default: return g_keys[static_cast<size_t>(virtualKey) & 255];
    }
}

void GetCursorPos(CPoint* point)
{
    const QPoint at = input::MouseAt(QCursor::pos());
    *point = { at.x(), at.y() };
}

std::uint64_t GetIdleMilliseconds() { return GetTickCount() - g_userSeen; }

void SetCursorPos(int x, int y)
{
    loop::Start();
    QCursor::setPos(x, y);
}

// Null lifts the limit, as does an empty rectangle. The limit works on positions that pass through
// MouseAt; the pointer itself isn't moved here.
void ClipCursor(const CRect* screen) { g_clip = screen ? *screen : CRect(); }

static std::map<int, QCursor>& Cursors()
{
    // Built at the first call and not at program start, because QCursor needs a running GUI
    // application.
    static std::map<int, QCursor> cursors {
        { 0, Qt::BlankCursor },
        { IDC_ARROW, Qt::ArrowCursor },
        { IDC_IBEAM, Qt::IBeamCursor },
        { IDC_WAIT, Qt::WaitCursor },
        { IDC_CROSS, Qt::CrossCursor },
        { IDC_SIZEWE, Qt::SizeHorCursor },
        { IDC_SIZENS, Qt::SizeVerCursor },
        { IDC_SIZEALL, Qt::SizeAllCursor },
        { IDC_HAND, Qt::PointingHandCursor },
    };
    return cursors;
}

void DefineCursor(int cursor, const CBitmap& picture, COLORREF transparent, CPoint hotSpot)
{
    loop::Start();
    if (picture.IsEmpty())
        return;
    const CBitmap::Surface& surface = *picture.GetSurface();
    QImage image = surface.image.convertToFormat(QImage::Format_ARGB32);
    // qRgb gives full opacity, so the pixels below get theirs set to full before comparing; that
    // way the match is by colour alone. A match becomes wholly transparent.
    const QRgb hole = qRgb(GetRValue(transparent), GetGValue(transparent), GetBValue(transparent));
    for (int y = 0; y < image.height(); ++y)
        for (int x = 0; x < image.width(); ++x)
            if ((image.pixel(x, y) | 0xFF000000) == hole)
                image.setPixel(x, y, 0);
    image.setDevicePixelRatio(surface.ratio);
    Cursors()[cursor] = QCursor(QPixmap::fromImage(image), hotSpot.x, hotSpot.y);
}

void SetCursor(int cursor)
{
    // While a window has the capture the cursor is its affair, even if the mouse is over another
    // one.
    CWnd::Window* window = CWnd::Window::Find(g_captured ? g_captured : g_over);
    if (!window || window->isControl || window->cursor == cursor)
        return;
    window->cursor = cursor;
    const auto found = Cursors().find(cursor);
    // An unknown number gives the arrow, though the window still remembers the number it was asked
    // for.
    window->widget->setCursor(found == Cursors().end() ? QCursor(Qt::ArrowCursor) : found->second);
}
