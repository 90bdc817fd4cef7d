/*
 * Plays the user: sends mouse, key and wheel input to the program's own windows and takes pictures
 * of them. Mouse turns window points into screen points and keeps the held buttons in g_buttons;
 * keys go to whatever KeyWindow finds at that moment. An event may close the window it is meant
 * for, so calls that send several keep the handle and ask again in between. Rest and WaitUntil run
 * the message loop until the program is idle or a condition holds; pictures are taken after Rest.
 */
#include "platform/ui/Robot.h"

#include "platform/ui/native/Context.h"
#include "platform/ui/native/Input.h"
#include "platform/ui/native/Keys.h"
#include "platform/ui/native/Loop.h"

#include "platform/base/Text.h"

#include <QtCore/QElapsedTimer>
#include <QtCore/QTimer>
#include <QtGui/QInputMethodEvent>
#include <QtGui/QPainter>
#include <QtGui/QWheelEvent>
#include <QtGui/QWindow>
#include <QtWidgets/QApplication>

#include <utility>

// A door of Qt's own test library, as that of the mouse: events come in as from the screen.
Q_GUI_EXPORT void qt_handleKeyEvent(
    QWindow* window, QEvent::Type type, int key, Qt::KeyboardModifiers modifiers, const QString& text, bool repeat, ushort count);

namespace
{

Qt::MouseButtons g_buttons; // held by the robot

Qt::KeyboardModifiers ToQt(int modifiers)
{
    return (modifiers & CRobot::Shift ? Qt::ShiftModifier : Qt::NoModifier)
        | (modifiers & CRobot::Control ? Qt::ControlModifier : Qt::NoModifier)
        | (modifiers & CRobot::Alt ? Qt::AltModifier : Qt::NoModifier);
}

Qt::MouseButton ButtonOf(int virtualKey)
{
    return virtualKey == VK_RBUTTON ? Qt::RightButton : virtualKey == VK_MBUTTON ? Qt::MiddleButton : Qt::LeftButton;
}

int Now()
{
    // As the desktop tells the time, but two clicks make a double click only where the robot says so.
    using namespace std::chrono;
    static std::int64_t latest = 0;
    // Each call gives at least 1000 ms more than the last: with the clock at 5000 it gives 6000,
    // and then at 5010 it gives 7000.
    latest = std::max<std::int64_t>(latest, duration_cast<milliseconds>(steady_clock::now().time_since_epoch()).count()) + 1000;
    return static_cast<int>(latest);
}

void Mouse(CWnd& window, CPoint at, QEvent::Type type, Qt::MouseButton button, int modifiers, int time)
{
    if (!window.m_hWnd)
        return;
    QWidget* widget = window.GetWindow()->widget;
    const QPoint screen = widget->mapToGlobal(QPoint(at.x, at.y));
    // An open popup takes the mouse, even for a point outside it.
    QWidget* top = QApplication::activePopupWidget() ? QApplication::activePopupWidget() : widget->window();
    QCursor::setPos(screen);
    // g_buttons changes before the event goes out: a press already counts its button as held, a
    // release no longer does.
    if (type == QEvent::MouseButtonPress)
        g_buttons |= button;
    if (type == QEvent::MouseButtonRelease)
        g_buttons &= ~button;
    if (top->windowHandle())
        qt_handleMouseEvent(top->windowHandle(), top->mapFromGlobal(screen), screen, g_buttons, button, type, ToQt(modifiers), time);
}

QWindow* KeyWindow()
{
    if (QWidget* popup = QApplication::activePopupWidget())
        return popup->windowHandle();
    // The window manager's word comes late, and may still name a window that is gone.
    return QApplication::activeWindow() ? QApplication::activeWindow()->windowHandle() : QGuiApplication::focusWindow();
}

void SendKey(QEvent::Type type, int key, Qt::KeyboardModifiers modifiers, const QString& text, bool isRepeated = false)
{
    // Looked up for each event: when a key press closes a window, the release goes to the next
    // one, or nowhere.
    if (QWindow* window = KeyWindow())
        qt_handleKeyEvent(window, type, key, modifiers, text, isRepeated, 1);
}

// What the key types: letters, digits and the control characters.
QString TextOf(int key, int modifiers)
{
    // Ctrl+C types character 3: 'C' - 'A' + 1.
    if (modifiers & CRobot::Control)
        return key >= 'A' && key <= 'Z' ? QString(QChar(key - 'A' + 1)) : QString();
    // The virtual codes of letters are the capitals; without Shift 'A' becomes 'a'.
    if (key >= 'A' && key <= 'Z')
        return QString(QChar(modifiers & CRobot::Shift ? key : key - 'A' + 'a'));
    if ((key >= '0' && key <= '9') || key == VK_SPACE || key == VK_RETURN || key == VK_TAB || key == VK_BACK || key == VK_ESCAPE)
        return QString(QChar(key));
    if (key >= VK_NUMPAD0 && key <= VK_NUMPAD9)
        return QString(QChar(key - VK_NUMPAD0 + '0'));
    return {};
}

Qt::KeyboardModifiers KeypadOf(int virtualKey)
{
    return virtualKey >= VK_NUMPAD0 && virtualKey <= VK_DIVIDE ? Qt::KeypadModifier : Qt::NoModifier;
}

} // namespace

bool CRobot::Rest(unsigned milliseconds)
{
    loop::Start();
    QElapsedTimer clock;
    clock.start();
    // Pumps at least once, even for 0 milliseconds.
    do {
        PumpMessages();
        if (loop::IsAtRest())
            return true;
    } while (clock.elapsed() < milliseconds);
    return false;
}

bool CRobot::WaitUntil(const std::function<bool()>& isTrue, unsigned milliseconds)
{
    loop::Start();
    QElapsedTimer clock;
    clock.start();
    // The condition is asked before the clock, so it gets a last look after the time is up, and
    // one look even for 0.
    while (!isTrue()) {
        if (clock.elapsed() >= milliseconds)
            return false;
        PumpMessages();
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
    return true;
}

void CRobot::Later(std::function<void()> action)
{
    loop::Start();
    // Queues itself again until the loop is at rest. The robot must live until then, for the
    // timer's function holds this.
    QTimer::singleShot(0, [action = std::move(action), this] {
        if (loop::IsAtRest())
            return action();
        Later(action);
    });
}

static int s_heldKey = 0;

// Once more without having been up: it is held.
void CRobot::KeyDown(int virtualKey, int modifiers)
{
    // Two KeyDown calls for one key make the second a repeat; a KeyUp or another key between them
    // makes it a fresh press.
    const bool isRepeated = std::exchange(s_heldKey, virtualKey) == virtualKey;
    SendKey(QEvent::KeyPress, QtKeyOf(virtualKey), ToQt(modifiers) | KeypadOf(virtualKey), TextOf(virtualKey, modifiers), isRepeated);
}

void CRobot::KeyUp(int virtualKey, int modifiers)
{
    s_heldKey = 0;
    SendKey(QEvent::KeyRelease, QtKeyOf(virtualKey), ToQt(modifiers) | KeypadOf(virtualKey), TextOf(virtualKey, modifiers));
}

void CRobot::Key(int virtualKey, int modifiers)
{
    s_heldKey = 0; // what it does may call for the same key again
    KeyDown(virtualKey, modifiers);
    KeyUp(virtualKey, modifiers);
}

void CRobot::Type(std::string_view text)
{
    for (size_t at = 0; at < text.size();) {
        const std::string_view character = text.substr(at, text::CharBytes(text, at));
        at += character.size();
        const QString typed = QString::fromStdU16String(text::ToUtf16(character));
        // One-byte characters go as keys, with the case in the text alone: 'a' and 'A' both send
        // key 65, without Shift. Longer ones have no key and come as an input method would commit
        // them; with no widget in focus they are dropped.
        if (character.size() == 1) {
            const int key = character == "\n" ? int { Qt::Key_Return }
                : character == "\t"           ? int { Qt::Key_Tab }
                                              : typed[0].toUpper().unicode();
            SendKey(QEvent::KeyPress, key, Qt::NoModifier, character == "\n" ? QStringLiteral(u"\r") : typed);
            SendKey(QEvent::KeyRelease, key, Qt::NoModifier, typed);
        } else if (QObject* focus = QApplication::focusWidget()) {
            QInputMethodEvent commit;
            commit.setCommitString(typed);
            QCoreApplication::sendEvent(focus, &commit);
        }
    }
}

void CRobot::MoveTo(CWnd& window, CPoint at) { Mouse(window, at, QEvent::MouseMove, Qt::NoButton, Plain, Now()); }

void CRobot::Press(CWnd& window, CPoint at, int button, int modifiers)
{
    const HWND handle = window.m_hWnd;
    MoveTo(window, at);
    if (IsWindow(handle))
        Mouse(window, at, QEvent::MouseButtonPress, ButtonOf(button), modifiers, Now());
}

void CRobot::Release(CWnd& window, CPoint at, int button, int modifiers)
{
    Mouse(window, at, QEvent::MouseButtonRelease, ButtonOf(button), modifiers, Now());
}

void CRobot::Click(CWnd& window, CPoint at, int button, int modifiers)
{
    const HWND handle = window.m_hWnd;
    Press(window, at, button, modifiers);
    // A window closed by the press gets no release, so the held button is forgotten here; later
    // moves would look like drags otherwise.
    if (IsWindow(handle))
        Release(window, at, button, modifiers);
    else
        g_buttons = Qt::NoButton;
}

void CRobot::DoubleClick(CWnd& window, CPoint at)
{
    const HWND handle = window.m_hWnd;
    MoveTo(window, at);
    int time = Now();
    // One start time and steps of 10 ms: the presses come 10 and 30 after it, near enough for Qt
    // to make a double click.
    for (QEvent::Type type : { QEvent::MouseButtonPress, QEvent::MouseButtonRelease, QEvent::MouseButtonPress, QEvent::MouseButtonRelease })
        if (IsWindow(handle))
            Mouse(window, at, type, Qt::LeftButton, Plain, time += 10);
}

void CRobot::Drag(CWnd& window, CPoint from, CPoint to, int steps)
{
    const HWND handle = window.m_hWnd;
    Press(window, from);
    // Reckoned on the screen: the window itself may be what moves.
    CPoint start = from;
    window.ClientToScreen(&start);
    const CPoint way = to - from;
    for (int step = 1; step <= steps && IsWindow(handle); ++step) {
        // Multiplied before dividing, so the last step lands on the end: 40 pixels in 4 steps are
        // 10, 20, 30 and 40.
        CPoint at { start.x + way.x * step / steps, start.y + way.y * step / steps };
        window.ScreenToClient(&at);
        MoveTo(window, at);
    }
    if (!IsWindow(handle))
        return;
    CPoint at = start + way;
    window.ScreenToClient(&at);
    Release(window, at);
}

void CRobot::Wheel(CWnd& window, CPoint at, int notches)
{
    MoveTo(window, at);
    if (!window.m_hWnd)
        return;
    QWidget* widget = window.GetWindow()->widget;
    const QPoint screen = widget->mapToGlobal(QPoint(at.x, at.y));
    // The event is handed to a widget directly, so the child under the point must be found here.
    QWidget* inner = widget->childAt(at.x, at.y);
    QWidget* receiver = inner ? inner : widget;
    // One notch is 120 in Qt's angle units.
    QWheelEvent event(
        receiver->mapFromGlobal(screen), screen, {}, QPoint(0, notches * 120), Qt::NoButton, Qt::NoModifier, Qt::NoScrollPhase, false);
    SendAsInput(receiver, &event);
}

void CRobot::Close(CWnd& window)
{
    // The window's close event may still refuse.
    if (window.m_hWnd)
        window.GetWindow()->widget->close();
}

// ---- Pictures

void CRobot::TakePicture(CWnd& window, CBitmap* picture)
{
    // The answer is not looked at: a program that finds no rest in time gives a picture all the
    // same.
    Rest();
    window.CopyPicture(picture);
}

bool CRobot::SavePicture(CWnd& window, std::string_view path)
{
    CBitmap picture;
    TakePicture(window, &picture);
    return picture.SaveFile(path);
}

void CRobot::TakeScreen(CBitmap* picture)
{
    Rest();
    // Qt doesn't know which window lies above which: the active one above the others, popups above all.
    QList<QWidget*> shown;
    for (QWidget* top : QApplication::topLevelWidgets())
        if (top->isVisible() && !top->isMinimized())
            shown.append(top);
    const auto height = [](const QWidget* top) {
        int owners = 0;
        for (const QWidget* one = top->parentWidget(); one; one = one->parentWidget())
            ++owners;
        // An active dialog with one owner gets 11, its owner 0, a tooltip at least 1000.
        return (top->windowType() == Qt::Popup || top->windowType() == Qt::ToolTip ? 1000 : 0) + owners * 10 + top->isActiveWindow();
    };
    std::stable_sort(shown.begin(), shown.end(), [&](const QWidget* a, const QWidget* b) { return height(a) < height(b); });

    QRect area;
    for (const QWidget* top : shown)
        area |= top->geometry();
    // With nothing shown the picture stays as it was.
    if (area.isEmpty())
        return;
    const double ratio = shown.first()->devicePixelRatio();
    // Sized in device pixels: 800 by 600 at a ratio of 1.5 makes 1200 by 900. With the ratio set
    // on the image, the painter still reckons in logical pixels. Places without a window stay
    // black.
    QImage image((QSizeF(area.size()) * ratio).toSize(), QImage::Format_RGB32);
    image.fill(Qt::black);
    image.setDevicePixelRatio(ratio);
    QPainter painter(&image);
    // Places count from the corner of area: with that at 100, 50 a window at 300, 80 is drawn at
    // 200, 30.
    for (QWidget* top : shown)
        painter.drawPixmap(top->geometry().topLeft() - area.topLeft(), top->grab());
    painter.end();
    KeepPicture(image, picture);
}

bool CRobot::SaveScreen(std::string_view path)
{
    CBitmap picture;
    TakeScreen(&picture);
    return picture.SaveFile(path);
}
