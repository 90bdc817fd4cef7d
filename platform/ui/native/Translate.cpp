// Turns Qt's events into messages, and for native controls back again.

#include "platform/ui/App.h"
#include "platform/ui/KeyGuard.h"
#include "platform/ui/ModalDialogs.h"
#include "platform/ui/native/Control.h"
#include "platform/ui/native/Input.h"
#include "platform/ui/native/Keys.h"
#include "platform/ui/native/Loop.h"
#include "platform/ui/native/TipWindow.h"
#include "platform/ui/native/TypedAhead.h"

#include "platform/base/Clock.h"
#include "platform/base/Text.h"

#include <QtCore/QHash>
#include <QtCore/QPointer>
#include <QtGui/QInputMethodEvent>
#include <QtGui/QInputMethod>
#include <QtGui/QMouseEvent>
#include <QtGui/QWheelEvent>
#include <QtGui/QWindow>
#include <QtWidgets/QApplication>

#include <algorithm>

// ---- Whose widget is it

static QHash<const QObject*, HWND> g_widgets;

static void Register(QWidget* widget, HWND window)
{
    g_widgets[widget] = window;
    QObject::connect(widget, &QObject::destroyed, [](QObject* gone) { g_widgets.remove(gone); });
}

void AttachWidget(CWnd::Window& window, QWidget* widget)
{
    window.widget = widget;
    if (!window.box)
        window.box = widget;
    else
        Register(window.box, 0); // its scroll bars are nobody's input
    widget->setAttribute(Qt::WA_NoMousePropagation);
    Register(widget, window.handle);
}

CWnd::Window* CWnd::Window::Of(const QObject* object)
{
    for (const QObject* one = object; one; one = one->parent()) {
        if (const auto found = g_widgets.constFind(one); found != g_widgets.cend())
            return Find(*found);
        // A window of Qt's own, such as an open drop-down list, is not part of the control that opened it.
        if (one->isWidgetType() && static_cast<const QWidget*>(one)->isWindow())
            return nullptr;
    }
    return nullptr;
}

namespace
{

// The event of a native control while its messages go round. Default handling gives it to the widget.
struct NativeEvent
{
    HWND window;
    std::uint32_t message;
    QObject* receiver;
    QEvent* event;
    NativeEvent* outer = nullptr;
};
NativeEvent* g_native = nullptr;
const QEvent* g_passed = nullptr; // has been round and now reaches its widget
bool g_isMadeInput = false;
bool g_isRightPressEaten = false; // by PreTranslateMessage
KeyGuard g_keyGuard = nullptr;
QPointer<QWidget> g_focusBefore; // in the window that is clicked
bool g_isTextGivenUp = false;    // which an input method was composing
bool g_isTextForgotten = false;  // it hands over the text while it is told to forget it

void Pass(QObject* receiver, QEvent* event)
{
    // Its handler may open a dialog, whose events go round like all others.
    const QEvent* outer = std::exchange(g_passed, event);
    QCoreApplication::sendEvent(receiver, event);
    g_passed = outer;
}

bool SendRound(CWnd::Window& window, std::uint32_t message, WPARAM wParam, LPARAM lParam, QPoint at, QObject* receiver, QEvent* event)
{
    NativeEvent native { window.handle, message, receiver, window.isControl ? event : nullptr, g_native };
    g_native = &native;
    MSG record { window.handle, message, wParam, lParam, { at.x(), at.y() } };
    const bool eaten = loop::Dispatch(record);
    g_native = native.outer;
    return eaten;
}

// ---- Mouse

std::uint32_t ButtonMessage(const QMouseEvent& event)
{
    std::uint32_t message = 0;
    if (event.button() == Qt::LeftButton)
        message = WM_LBUTTONDOWN;
    else if (event.button() == Qt::RightButton)
        message = WM_RBUTTONDOWN;
    else if (event.button() == Qt::MiddleButton)
        message = WM_MBUTTONDOWN;
    else
        return 0;
    // Up and double click follow right behind.
    return message + (event.type() == QEvent::MouseButtonRelease) + (event.type() == QEvent::MouseButtonDblClick) * 2;
}

// Disabled windows don't take the mouse: the next one outwards does. Null: the whole window is blocked.
CWnd::Window* FirstEnabled(CWnd::Window* window)
{
    if (!window->TopLevel()->enabled)
        return nullptr;
    CWnd::Window* taker = window;
    for (CWnd::Window* one = window; one->IsChild() && one->parent; one = one->parent)
        if (!one->enabled)
            taker = one->parent;
    return taker;
}

// A dialog may wait for one of its own, and a page for the progress of its work. A list that lies beside them holds nobody.
CWnd::Window* EnabledDialogOver(const CWnd::Window& owner)
{
    CWnd::Window* busy = nullptr;
    for (CWnd::Window* child = owner.lastChild; child; child = child->previous) {
        if (child->IsChild() || !child->widget->isVisible())
            continue;
        CWnd::Window* dialog = child->enabled ? child : EnabledDialogOver(*child);
        if (dialog && dialog->inModalLoop)
            return dialog;
        if (!busy && dialog && typedahead::IsBusy(*dialog))
            busy = dialog;
    }
    return busy;
}

// A floating bar waits for the dialog of its frame.
CWnd::Window* DialogOf(CWnd::Window& blocked)
{
    for (CWnd::Window* owner = blocked.TopLevel(); owner; owner = owner->parent ? owner->parent->TopLevel() : nullptr)
        if (CWnd::Window* dialog = EnabledDialogOver(*owner))
            return dialog;
    return nullptr;
}

// A click on a window that waits for its dialog, also on its close button, shows where the dialog is. True: the dialog has taken the
// click beside it as its end.
bool RaiseDialogOf(CWnd::Window& blocked, std::uint32_t message)
{
    CWnd::Window* dialog = DialogOf(blocked);
    if (!dialog)
        return false;
    if (SendMessage(dialog->handle, WM_USERGOESON, blocked.TopLevel()->handle, message))
        return true;
    MessageBeep();
    dialog->wnd->SetActiveWindow();
    return false;
}

// Qt has given the focus to what was clicked.
void TakeFocusBack(const CWnd::Window& clicked)
{
    if (g_focusBefore && g_focusBefore->window() == clicked.widget->window())
        g_focusBefore->setFocus();
}

// A double click where one click is enough: the second press must not take the keyboard from the window that the first has opened.
bool IsRestOfDoubleClick(CWnd::Window& under, const QMouseEvent& event)
{
    CWnd::Window* opened = CWnd::Window::Find(input::Opened());
    if (event.type() != QEvent::MouseButtonDblClick || !opened || !opened->parent || opened->parent->TopLevel() != under.TopLevel()
        || !opened->wnd->IsWindowVisible()) {
        input::NoteOpened(0);
        return false;
    }
    opened->wnd->SetActiveWindow();
    return true;
}

bool TranslateMouse(QObject* receiver, QMouseEvent* event, bool hasWaited = false)
{
    CWnd::Window* under = CWnd::Window::Of(receiver);
    const bool isPress = event->type() == QEvent::MouseButtonPress || event->type() == QEvent::MouseButtonDblClick;
    static HWND pressed = 0;
    const HWND before = isPress ? std::exchange(pressed, under ? under->handle : 0) : 0;
    if (!under)
        return false;
    if (isPress)
        typedahead::NoteClick();
    if (isPress && !under->TopLevel()->widget->isVisible())
        return true; // on a dialog that the click before has ended
    // All of a click that was missed, to its release.
    static Qt::MouseButtons missed;
    if (isPress)
        missed.setFlag(event->button(), input::IsMissed(*event));
    if (missed & (event->type() == QEvent::MouseMove ? event->buttons() : event->button())) {
        if (isPress) {
            pressed = 0; // the next press begins no double click
            TakeFocusBack(*under);
        }
        return true;
    }
    if (event->type() == QEvent::MouseButtonDblClick && before != under->handle) {
        // The first press chose in a menu, or closed what lay here: these are two clicks.
        QMouseEvent press(QEvent::MouseButtonPress, event->position(), event->scenePosition(), event->globalPosition(), event->button(),
            event->buttons(), event->modifiers(), event->pointingDevice());
        return TranslateMouse(receiver, &press, hasWaited);
    }
    if (input::IsDragged(*event))
        return true;

    const QPoint screen = input::MouseAt(event->globalPosition().toPoint());
    const bool isMove = event->type() == QEvent::MouseMove;
    if (!isMove && !hasWaited && typedahead::IsClickWaiting()) { // a release comes after its press
        typedahead::KeepClick(receiver, *event);
        return true;
    }
    if (isPress && IsRestOfDoubleClick(*under, *event))
        return true;
    CWnd::Window* captured = input::Captured();
    CWnd::Window* window = captured ? captured : FirstEnabled(under);
    if (window && isMove && event->buttons() == Qt::NoButton)
        tip::MouseAt(window->handle, input::ToClient(*window, screen));
    else
        tip::Interrupt();
    if (!window) {
        if (isPress)
            TakeFocusBack(*under);
        // What lies there takes the click once the dialog has gone.
        if (isPress && RaiseDialogOf(*under, ButtonMessage(*event)) && CKeysForLater::IsWindowOpen())
            typedahead::KeepClick(receiver, *event);
        return true;
    }
    const HWND handle = window->handle;
    const std::uint32_t message = isMove ? std::uint32_t { WM_MOUSEMOVE } : ButtonMessage(*event);
    if (!message)
        return true;

    if (!captured) {
        input::MouseIsOver(window);
        if (isPress) {
            if (!window->widget->isActiveWindow() && !(window->TopLevel()->exStyle & WS_EX_NOACTIVATE))
                window->wnd->GetTopLevelParent()->SetActiveWindow();
            SendMessage(handle, WM_MOUSEACTIVATE, window->TopLevel()->handle, MAKELPARAM(HTCLIENT, static_cast<int>(message)));
        }
        if (!window->isControl && IsWindow(handle)) {
            const LRESULT hit = isMove ? LRESULT { HTCLIENT } : SendMessage(handle, WM_NCHITTEST, 0, MAKELPARAM(screen.x(), screen.y()));
            if (hit != HTCLIENT && message == WM_LBUTTONDOWN) {
                SendMessage(handle, WM_NCLBUTTONDOWN, static_cast<WPARAM>(hit), MAKELPARAM(screen.x(), screen.y()));
                return true;
            }
            if (isMove)
                SendMessage(handle, WM_SETCURSOR, handle, MAKELPARAM(HTCLIENT, WM_MOUSEMOVE));
        }
        window = CWnd::Window::Find(handle);
        if (!window)
            return true;
    }

    const CPoint at = input::ToClient(*window, screen);
    const bool isEaten =
        SendRound(*window, message, input::MouseKeysNow(), MAKELPARAM(at.x, at.y), screen, receiver, window == under ? event : nullptr);
    if (message == WM_RBUTTONDOWN)
        g_isRightPressEaten = isEaten;
    return true;
}

bool TranslateWheel(QObject* receiver, QWheelEvent* event)
{
    CWnd::Window* window = CWnd::Window::Of(receiver);
    if (!window)
        return false;
    window = input::Captured() ? input::Captured() : FirstEnabled(window);
    const int turned = event->angleDelta().y() ? event->angleDelta().y() : event->angleDelta().x();
    if (!window || !turned)
        return true;
    tip::Interrupt();
    // Native controls scroll by parts of a notch. Each other window does something for every notch, such as to turn a page.
    const int delta = window->isControl ? turned : window->wheel.Take(event->angleDelta()) * WheelNotches::Whole;
    if (!delta)
        return true;
    const QPoint screen = event->globalPosition().toPoint();
    SendRound(*window, WM_MOUSEWHEEL, input::MouseKeysNow() | static_cast<WPARAM>(static_cast<std::uint16_t>(delta)) << 16,
        MAKELPARAM(screen.x(), screen.y()), screen, receiver, event);
    return true;
}

// ---- Keyboard

bool IsField(CWnd::Window& window, const QObject* receiver)
{
    if (!window.isControl)
        return false;
    // Qt has it off for a text that is only read, where letters are for the page as well.
    if (static_cast<const QWidget*>(receiver)->testAttribute(Qt::WA_InputMethodEnabled))
        return true;
    MessageCall call { WM_TAKESTEXT, 0, 0, 0, window.id };
    return AnswerControlMessage(window, call) && call.result;
}

// One WM_CHAR for each byte, right behind each other; the widget of a native control gets the character with the last.
void SendCharacter(HWND window, std::uint32_t message, std::string_view bytes, QObject* receiver, QEvent* event)
{
    const QPointer<QObject> still = receiver;
    for (size_t i = 0; i < bytes.size(); ++i) {
        CWnd::Window* found = CWnd::Window::Find(window);
        if (!found || !still)
            return;
        const bool isLast = i + 1 == bytes.size(), isField = IsField(*found, receiver);
        const HWND top = found->TopLevel()->handle;
        const auto byte = static_cast<unsigned char>(bytes[i]);
        const bool isTaken = SendRound(*found, message, byte, 1, QCursor::pos(), receiver, isLast ? event : nullptr);
        if (message == WM_CHAR && byte > VK_SPACE && !isTaken && !isField)
            typedahead::NoteUntaken(top);
    }
}

// The desktop tells a held key as releases and presses in the same moment. Where the program was busy between the two, Qt takes them for
// keys of their own.
bool IsRepeat(const QKeyEvent& event)
{
    constexpr quint64 shortestHold = 200; // milliseconds before a key repeats
    static int key = 0;
    static quint64 pressedAt = 0, releasedAt = 0;
    const quint64 at = event.timestamp();
    if (event.type() == QEvent::KeyRelease) {
        releasedAt = at;
        return event.isAutoRepeat();
    }
    if (event.isAutoRepeat() || (event.key() == key && at == releasedAt && at >= pressedAt + shortestHold))
        return true;
    key = event.key();
    pressedAt = at;
    return false;
}

// A held key answers only where it went down. The window that comes up meanwhile may ask whether to place an order.
bool IsHeldFromBefore(CWnd::Window& window, int key, bool isRepeated)
{
    static HWND wentDownIn = 0;
    const HWND now = window.TopLevel()->handle;
    if (!isRepeated)
        wentDownIn = now;
    return now != wentDownIn && (key == VK_RETURN || key == VK_ESCAPE || key == VK_SPACE);
}

// The desktop follows the program from window to window a moment later, on a busy machine after some keys. They are for the window
// that the program has turned to, or for the main one where theirs has just closed. Null: for the one they are addressed to.
QWidget* MeantReceiver(const QWidget& addressed)
{
    const QWidget* top = addressed.window();
    if (top->isVisible() && !CWnd::Window::Of(&addressed))
        return nullptr; // one of Qt's own
    const QWidget* meant = QApplication::activeWindow();
    if ((!meant || !meant->isVisible()) && !top->isVisible() && GetMainWnd()) {
        CWnd::Window* own = CWnd::Window::Of(&addressed);
        if (own && typedahead::IsBusy(*own->TopLevel()))
            return nullptr; // a dialog whose loop is about to return: they wait with it for the next one
        meant = GetMainWnd()->GetWindow()->widget->window();
    }
    if (!meant || meant == top || !meant->isVisible())
        return nullptr;
    QWidget* focus = meant->focusWidget() ? meant->focusWidget() : const_cast<QWidget*>(meant);
    CWnd::Window* window = CWnd::Window::Of(focus);
    return window && !(window->TopLevel()->exStyle & WS_EX_NOACTIVATE) ? focus : nullptr;
}

// Who types on while a dialog comes up means the dialog; the desktop turns to it only a moment later. False if the window ended with it.
bool TurnToDialog(CWnd::Window*& window, QObject*& receiver)
{
    CWnd::Window* dialog = window->TopLevel()->enabled ? nullptr : DialogOf(*window);
    // A click on the title of the blocked window gives it the keyboard, and its focused control would take what is typed.
    if (dialog && window->TopLevel()->widget->isActiveWindow()) {
        const HWND blocked = window->handle, handle = dialog->handle;
        dialog->wnd->SetActiveWindow();
        window = CWnd::Window::Find(blocked);
        dialog = CWnd::Window::Find(handle);
        if (!window || !dialog)
            return false;
    }
    if (QWidget* focus = dialog ? dialog->widget->focusWidget() : nullptr; focus && CWnd::Window::Of(focus)) {
        receiver = focus;
        window = CWnd::Window::Of(focus);
    }
    return true;
}

bool TranslateKey(QObject* receiver, QKeyEvent* event, bool isFromDesktop, const typedahead::Waiting* waiting = nullptr)
{
    if (QWidget* meant = isFromDesktop ? MeantReceiver(*static_cast<QWidget*>(receiver)) : nullptr)
        receiver = meant;
    CWnd::Window* window = CWnd::Window::Of(receiver);
    if (!window)
        return false;
    if (!TurnToDialog(window, receiver))
        return true;
    const bool isDown = event->type() == QEvent::KeyPress, isRepeat = waiting ? waiting->isRepeat : IsRepeat(*event);
    const int key = VirtualKeyOf(*event);
    if (!isDown && isRepeat)
        return true;

    if (!waiting && typedahead::Keeps(*window, *event, isFromDesktop, isRepeat)) {
        input::NoteKey(key, isDown);
        return true;
    }
    if (isDown && IsHeldFromBefore(*window, key, isRepeat))
        return true;
    if (isDown && typedahead::IsStray(*window->TopLevel(), key, isRepeat, waiting)) {
        input::NoteKey(key, true);
        return true;
    }
    if (isDown)
        tip::Interrupt();
    const HWND handle = window->handle;
    const QPointer<QObject> still = receiver;
    const bool hasAlt = event->modifiers() & Qt::AltModifier, hasControl = event->modifiers() & Qt::ControlModifier;
    const bool isSystem = hasAlt && !hasControl;
    // Delete and its like have a text for some systems, but type nothing.
    std::string typed = isDown && key != VK_DELETE ? text::FromUtf16(event->text().toStdU16String()) : std::string();
    if (typed == "\x7F")
        typed.clear();
    const bool isEnabled = FirstEnabled(window);
    if (g_keyGuard && isEnabled
        && g_keyGuard(
            { handle, key, typed, isDown, isRepeat, bool(event->modifiers() & Qt::ShiftModifier), hasControl && !hasAlt, isSystem }))
        return true;
    input::NoteKey(key, isDown);
    if (!isEnabled)
        return true;
    const LPARAM repeat = 1 | (isRepeat ? 0x40000000 : 0);
    const std::uint32_t message = (isSystem || key == VK_F10 ? WM_SYSKEYDOWN : WM_KEYDOWN) + (isDown ? 0 : 1);
    if (key && SendRound(*window, message, static_cast<WPARAM>(key), repeat, QCursor::pos(), receiver, typed.empty() ? event : nullptr))
        return true;
    if (still)
        SendCharacter(handle, isSystem ? WM_SYSCHAR : WM_CHAR, typed, receiver, event);
    return true;
}

void EndPreedit(QObject* receiver)
{
    QInputMethodEvent end;
    Pass(receiver, &end);
}

// What an input method hands over is typed text like any other.
bool TranslateInputMethod(QObject* receiver, QInputMethodEvent* event, const typedahead::Waiting* waiting = nullptr)
{
    CWnd::Window* window = CWnd::Window::Of(receiver);
    g_isTextGivenUp = !waiting && event->commitString().isEmpty() && event->preeditString().isEmpty();
    if (!window || event->commitString().isEmpty())
        return false;
    event->accept();
    if (g_isTextForgotten)
        return true;
    input::NoteUser(true);
    if (!TurnToDialog(window, receiver))
        return true;
    if (!waiting && !IsField(*window, receiver)) {
        if (window->isControl)
            EndPreedit(receiver);
        typedahead::KeepText(event->commitString());
        return true;
    }
    if ((!waiting && typedahead::Keeps(*window, *event, false, false)) || typedahead::IsStray(*window->TopLevel(), 0, false, waiting))
        return true;
    const HWND handle = window->handle;
    const QPointer<QObject> still = receiver;
    const QString committed = event->commitString();
    if (window->isControl)
        EndPreedit(receiver);
    for (qsizetype at = 0; at < committed.size() && still;) {
        const int length = committed[at].isHighSurrogate() && at + 1 < committed.size() ? 2 : 1;
        const QString one = committed.mid(at, length);
        QInputMethodEvent commit;
        commit.setCommitString(one);
        SendCharacter(handle, WM_CHAR, text::FromUtf16(one.toStdU16String()), receiver, &commit);
        at += length;
    }
    return true;
}

// ---- The window itself

void Changed(CWnd::Window& window, QEvent* event)
{
    switch (event->type()) {
    case QEvent::Show:
        if (window.unaskedSince)
            window.unaskedSince = GetTickCount(); // nobody has seen it before
        window.FitPicture();
        loop::WantPaint(window); // one that was hidden for a moment still has its picture, and may have changed since
        break;
    case QEvent::Hide:
        // Only now does Qt count the widget as hidden.
        QMetaObject::invokeMethod(
            window.widget,
            [handle = window.handle] {
                if (CWnd::Window* found = CWnd::Window::Find(handle))
                    found->FitPicture();
            },
            Qt::QueuedConnection);
        break;
    case QEvent::Resize:
    case QEvent::Move:
        // Moves by code are told where they are made, and only after WM_CREATE.
        if (event->spontaneous())
            window.TellPlace();
        break;
    default: break;
    }
}

void Activated(CWnd::Window& window, bool on)
{
    if (window.IsChild())
        return;
    static HWND latest = 0;
    if (on && latest != window.handle) {
        const CWnd* before = CWnd::FromHandle(std::exchange(latest, window.handle));
        // A dialog gives the keyboard back to where it was opened, and nobody comes from a message that he has closed.
        if (!window.inModalLoop && before && before->IsWindowVisible())
            window.behind = before->m_hWnd;
    }
    SendMessage(window.handle, WM_ACTIVATE, on ? WA_ACTIVE : WA_INACTIVE);
    // A window that shows for the first time takes the keys itself, unless the focus was given to something in it.
    if (on && IsWindow(window.handle) && !QApplication::focusWidget() && !window.widget->focusWidget())
        window.wnd->SetFocus();
}

} // namespace

// Qt gives a clicked field the focus before anybody can say that its window waits for a dialog.
static void NoteFocus(QObject* receiver, const QEvent& event)
{
    if (event.type() != QEvent::MouseButtonPress || !receiver->isWindowType())
        return;
    const QWidget* top = QWidget::find(static_cast<QWindow*>(receiver)->winId());
    g_focusBefore = top ? top->focusWidget() : nullptr;
}

static bool IsPress(const QEvent& event)
{
    constexpr int leadElsewhere[] = { Qt::Key_Shift, Qt::Key_Control, Qt::Key_Alt, Qt::Key_Meta, Qt::Key_Super_L, Qt::Key_Super_R };
    if (event.type() == QEvent::KeyPress && std::ranges::count(leadElsewhere, static_cast<const QKeyEvent&>(event).key()))
        return false; // also to another program
    constexpr QEvent::Type presses[] = { QEvent::KeyPress, QEvent::Wheel, QEvent::MouseButtonPress, QEvent::MouseButtonDblClick };
    return std::ranges::count(presses, event.type()) > 0;
}

// Else some input methods hand over the text that was given up as soon as the keyboard moves on. Who clicks while a page has the keyboard
// gives up what he was typing there; a field keeps its words.
static void ForgetGivenUpText(bool isClick)
{
    const CWnd::Window* typedInto = isClick ? CWnd::Window::Of(QGuiApplication::focusObject()) : nullptr;
    if (!std::exchange(g_isTextGivenUp, false) && (!typedInto || typedInto->isControl))
        return;
    g_isTextForgotten = true;
    QGuiApplication::inputMethod()->reset();
    g_isTextForgotten = false;
}

bool TranslateEvent(QObject* receiver, QEvent* event)
{
    if (!receiver->isWidgetType()) {
        if (event->type() == QEvent::KeyPress || event->type() == QEvent::MouseButtonPress)
            ForgetGivenUpText(event->type() == QEvent::MouseButtonPress);
        NoteFocus(receiver, *event);
        return false;
    }
    const bool isMade = std::exchange(g_isMadeInput, false);
    const bool isInput = (isMade || event->spontaneous()) && event != g_passed;
    if (isInput && event->isInputEvent())
        input::NoteUser(IsPress(*event));
    if (isInput && !isMade && event->isInputEvent())
        input::HoldModifiers(nullptr);
    switch (event->type()) {
    case QEvent::MouseMove:
    case QEvent::MouseButtonPress:
    case QEvent::MouseButtonRelease:
    case QEvent::MouseButtonDblClick: return isInput && TranslateMouse(receiver, static_cast<QMouseEvent*>(event));
    case QEvent::Wheel: return isInput && TranslateWheel(receiver, static_cast<QWheelEvent*>(event));
    case QEvent::KeyPress:
    case QEvent::KeyRelease: return isInput && TranslateKey(receiver, static_cast<QKeyEvent*>(event), !isMade);
    case QEvent::InputMethod: return event != g_passed && TranslateInputMethod(receiver, static_cast<QInputMethodEvent*>(event));
    case QEvent::InputMethodQuery: { // fields of Qt's would answer as if they took it
        const CWnd::Window* window = CWnd::Window::Of(receiver);
        return window && !window->takesInputMethod;
    }
    case QEvent::FocusIn:
    case QEvent::FocusOut: input::FocusMoved(); return false;
    case QEvent::ContextMenu: {
        // Plain windows make WM_CONTEXTMENU out of the released button. Behind a modal dialog no menu opens, nor by a press that the
        // control never saw.
        CWnd::Window* window = CWnd::Window::Of(receiver);
        const bool isByMouse = static_cast<QContextMenuEvent*>(event)->reason() == QContextMenuEvent::Mouse;
        return window && (!window->isControl || !FirstEnabled(window) || (isByMouse && g_isRightPressEaten));
    }
    default: break;
    }

    const auto found = g_widgets.constFind(receiver);
    if (found == g_widgets.cend())
        return false;
    CWnd::Window* window = CWnd::Window::Find(*found);
    if (!window)
        return false;
    switch (event->type()) {
    case QEvent::Show:
    case QEvent::Hide:
    case QEvent::Resize:
    case QEvent::Move: Changed(*window, event); return false;
    case QEvent::Leave:
        // The news may come late, when the mouse is back already.
        if (!window->widget->rect().contains(window->widget->mapFromGlobal(QCursor::pos())))
            tip::MouseLeft(window->handle);
        if (!input::Captured())
            input::MouseIsOver(nullptr);
        return false;
    case QEvent::WindowActivate:
    case QEvent::WindowDeactivate: Activated(*window, event->type() == QEvent::WindowActivate); return false;
    case QEvent::Close:
        if (window->IsChild())
            return false;
        event->ignore();
        QGuiApplication::inputMethod()->reset(); // the window behind would get what is being composed
        if (window->TopLevel()->enabled)
            PostMessage(window->handle, WM_SYSCOMMAND, SC_CLOSE);
        else
            RaiseDialogOf(*window, WM_SYSCOMMAND);
        return true;
    default: return false;
    }
}

void typedahead::TypeAnew(QObject* receiver, const Waiting& waiting)
{
    QEvent* event = waiting.event.get();
    input::NoteUser(IsPress(*event));
    input::HoldModifiers(event);
    const bool isTaken = event->isPointerEvent() ? TranslateMouse(receiver, static_cast<QMouseEvent*>(event), true)
        : event->type() == QEvent::InputMethod   ? TranslateInputMethod(receiver, static_cast<QInputMethodEvent*>(event), &waiting)
                                                 : TranslateKey(receiver, static_cast<QKeyEvent*>(event), false, &waiting);
    if (!isTaken)
        QCoreApplication::sendEvent(receiver, event); // a window of Qt's own
    input::HoldModifiers(nullptr);
}

void SetKeyGuard(KeyGuard guard)
{
    g_keyGuard = guard;
    loop::ListenFirst();
}

bool HasKeyboard(HWND window)
{
    const CWnd::Window* found = CWnd::Window::Find(window);
    return found && QGuiApplication::focusWindow() && found->widget->window()->windowHandle() == QGuiApplication::focusWindow();
}

void SendAsInput(QObject* receiver, QEvent* event)
{
    g_isMadeInput = true;
    if (!TranslateEvent(receiver, event))
        QCoreApplication::sendEvent(receiver, event);
}

// ---- Back to the widget

static QEvent::Type MouseEventType(std::uint32_t message)
{
    switch (message) {
    case WM_MOUSEMOVE: return QEvent::MouseMove;
    case WM_LBUTTONDOWN:
    case WM_RBUTTONDOWN:
    case WM_MBUTTONDOWN: return QEvent::MouseButtonPress;
    case WM_LBUTTONUP:
    case WM_RBUTTONUP:
    case WM_MBUTTONUP: return QEvent::MouseButtonRelease;
    default: return QEvent::MouseButtonDblClick;
    }
}

LRESULT HandleNatively(CWnd::Window& window, std::uint32_t message, WPARAM wParam, LPARAM lParam)
{
    QWidget* widget = window.widget;
    if (g_native && g_native->window == window.handle && g_native->message == message) {
        // Null: this byte or key does nothing by itself, what it types comes with a later one.
        if (QEvent* event = std::exchange(g_native->event, nullptr))
            Pass(g_native->receiver, event);
        return 0;
    }

    // Sent by the program: a key handed on, a click made by code.
    if (message == WM_MOUSEWHEEL)
        return 0;
    if (message >= WM_MOUSEMOVE) {
        const QPointF at(GET_X_LPARAM(lParam), GET_Y_LPARAM(lParam));
        const Qt::MouseButton button = message == WM_MOUSEMOVE ? Qt::NoButton
            : message <= WM_LBUTTONDBLCLK                      ? Qt::LeftButton
            : message <= WM_RBUTTONDBLCLK                      ? Qt::RightButton
                                                               : Qt::MiddleButton;
        const QEvent::Type type = MouseEventType(message);
        QWidget* inner = widget->childAt(at.toPoint());
        QWidget* receiver = inner ? inner : widget;
        QMouseEvent event(type, receiver->mapFrom(widget, at), widget->mapToGlobal(at), button,
            type == QEvent::MouseButtonRelease ? Qt::NoButton : button, Qt::NoModifier);
        Pass(receiver, &event);
        return 0;
    }

    if (message == WM_CHAR || message == WM_SYSCHAR) {
        static std::string lead; // of a character whose second byte comes next
        lead += static_cast<char>(wParam);
        if (lead.size() == 1 && text::IsLeadByte(lead[0]))
            return 0;
        const QString typed = QString::fromStdU16String(text::ToUtf16(std::exchange(lead, {})));
        const int key = wParam == '\r' ? Qt::Key_Return
            : wParam == '\b'           ? Qt::Key_Backspace
            : wParam == 27             ? Qt::Key_Escape
                                       : static_cast<int>(typed.at(0).toUpper().unicode());
        QKeyEvent event(QEvent::KeyPress, key, Qt::NoModifier, typed);
        Pass(widget, &event);
        return 0;
    }
    // Keys that type something act by their character.
    const Qt::Key key = QtKeyOf(static_cast<int>(wParam));
    const bool types =
        key < Qt::Key_Escape || key == Qt::Key_Return || key == Qt::Key_Backspace || key == Qt::Key_Escape || key == Qt::Key_Tab;
    if (types || key == Qt::Key_unknown)
        return 0;
    QKeyEvent event(
        message == WM_KEYUP || message == WM_SYSKEYUP ? QEvent::KeyRelease : QEvent::KeyPress, key, QGuiApplication::keyboardModifiers());
    Pass(widget, &event);
    return 0;
}
