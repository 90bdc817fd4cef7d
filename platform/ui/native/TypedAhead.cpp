#include "platform/ui/native/TypedAhead.h"

#include "platform/ui/App.h"
#include "platform/ui/KeyGuard.h"
#include "platform/ui/native/Keys.h"
#include "platform/ui/native/Loop.h"

#include "platform/base/Clock.h"
#include "platform/base/Text.h"

#include <QtGui/QInputMethodEvent>
#include <QtGui/QKeyEvent>
#include <QtWidgets/QApplication>

#include <algorithm>
#include <deque>
#include <vector>

struct CKeysForLater::Keys
{
    HWND window, behind;
    Window kind;
};

namespace typedahead
{

constexpr std::uint64_t pause = 1000; // milliseconds

static std::vector<const CKeysForLater::Keys*> g_busyWindows;
static std::deque<Waiting> g_waiting; // without a busy window, they are being typed anew

// Keys without a pause between them, up to the one at hand.
static struct
{
    std::uint64_t last;
    bool hasWaited, isStray;
    int key;                // the last one
    std::uint64_t keySince; // when it was pressed there first, without another one since
    HWND unasked;           // that has had it, if it had come by itself
} g_run;

// ---- What waits

bool IsBusy(const CWnd::Window& window)
{
    return std::ranges::find(g_busyWindows, window.handle, &CKeysForLater::Keys::window) != g_busyWindows.end();
}

static bool IsText(const QEvent& event)
{
    if (event.type() == QEvent::InputMethod)
        return true;
    const QString text = static_cast<const QKeyEvent&>(event).text();
    return !text.isEmpty() && text[0].isPrint() && !text[0].isSpace() && !IsKeyDown(VK_CONTROL);
}

// The key that began the work may still be held, or be pressed again: it is no text, and doesn't wait to begin the work anew.
static bool WorksWindow(const QEvent& event)
{
    if (event.type() != QEvent::InputMethod) {
        const int key = static_cast<const QKeyEvent&>(event).key();
        if (key == Qt::Key_Escape || key == Qt::Key_Alt || IsKeyDown(VK_MENU))
            return true;
    }
    return g_waiting.empty() && !IsText(event);
}

// Who types on while the first keys are typed anew comes after them. The desktop may turn to the page before the loop of the dialog that
// has just ended gives it free: those keys wait, too.
static bool IsForLater(const CWnd::Window& top, const QEvent& event)
{
    if (g_busyWindows.empty())
        return !g_waiting.empty();
    return std::ranges::any_of(g_busyWindows, [&](const CKeysForLater::Keys* busy) {
        const bool isMeant = busy->window == top.handle || !top.enabled;
        return (isMeant && (busy->kind == CKeysForLater::Closes || !WorksWindow(event)))
            || (busy->behind == top.handle && !g_waiting.empty());
    });
}

static void TypeSoon(HWND behind);

// One by one: the first may open a dialog that takes the rest, or close the window that it was typed in. Often only by a message that
// it posts.
static void TypeNext(HWND behind)
{
    if (g_waiting.empty() || !g_busyWindows.empty())
        return;
    TypeSoon(behind);
    if (loop::HasMessages())
        return;
    const Waiting next = g_waiting.front();
    g_waiting.pop_front();
    QObject* receiver = next.event->isPointerEvent() ? next.clicked.data() : QApplication::focusWidget();
    const CWnd* window = IsWindow(behind) ? CWnd::FromHandle(behind) : GetMainWnd();
    if (!receiver && window && !next.event->isPointerEvent()) { // the desktop hasn't turned to it yet
        QWidget* widget = window->GetWindow()->widget;
        receiver = widget->focusWidget() ? widget->focusWidget() : widget;
    }
    if (receiver)
        TypeAnew(receiver, next);
}

static void TypeSoon(HWND behind)
{
    QMetaObject::invokeMethod(
        qApp, [behind] { TypeNext(behind); }, Qt::QueuedConnection);
}

bool Keeps(const CWnd::Window& window, const QEvent& key, bool isFromDesktop, bool isRepeat)
{
    if (g_waiting.empty() && key.type() == QEvent::KeyRelease)
        return false; // it types nothing and keeps nothing waiting
    // The key before may have closed the window, or led to another page or share: this one is for the next.
    const bool isForNext = isFromDesktop && g_busyWindows.empty() && loop::WillLeadOn(window);
    const CWnd::Window& top = *const_cast<CWnd::Window&>(window).TopLevel();
    if (!isForNext && !IsForLater(top, key))
        return false;
    if (isForNext && g_waiting.empty())
        TypeSoon(top.parent ? top.parent->handle : 0);
    g_waiting.push_back({ std::shared_ptr<QEvent>(key.clone()), GetTickCount(), isRepeat, nullptr });
    return true;
}

void KeepText(const QString& text)
{
    if (g_waiting.empty())
        TypeSoon(0);
    for (const char32_t letter : text.toStdU32String()) {
        const auto commit = std::make_shared<QInputMethodEvent>();
        commit->setCommitString(QString::fromUcs4(&letter, 1));
        g_waiting.push_back({ commit, GetTickCount(), false, nullptr });
    }
}

void KeepClick(QObject* receiver, const QEvent& click)
{
    g_waiting.push_back({ std::shared_ptr<QEvent>(click.clone()), GetTickCount(), false, receiver });
}

bool IsClickWaiting()
{
    return std::ranges::any_of(g_waiting, [](const Waiting& one) { return one.event->isPointerEvent(); });
}

// ---- What goes astray

static bool HasPause(std::uint64_t one, std::uint64_t other) { return std::max(one, other) - std::min(one, other) > pause; }

bool IsStray(const CWnd::Window& top, int key, bool isRepeat, const Waiting* waiting)
{
    if (key == VK_SHIFT || key == VK_CONTROL || key == VK_MENU)
        return false;
    if (IsKeyDown(VK_MENU)) { // meant, like a click: what comes next isn't astray any more
        g_run = {};
        return false;
    }
    const std::uint64_t now = GetTickCount(), at = waiting ? waiting->since : now;
    if (HasPause(at, g_run.last))
        g_run = {};
    g_run.last = at;
    g_run.hasWaited |= HasPause(at, now);

    // Who goes on pressing Return or Esc means the window that swallows it, and none behind that. Only out of habit may a code end with
    // two.
    const bool isAgain = g_run.unasked && key == g_run.key && (key == VK_RETURN || key == VK_ESCAPE) && !isRepeat;
    if (isAgain && top.handle < g_run.unasked) // handles only grow
        return true;
    if (isAgain && top.handle == g_run.unasked && !waiting && HasPause(at, g_run.keySince))
        return g_run.isStray = false;
    const HWND unasked = top.unaskedSince ? top.handle : 0;
    if (key != g_run.key || unasked != g_run.unasked)
        g_run.keySince = at;
    g_run.key = key;
    g_run.unasked = unasked;
    g_run.isStray |= top.unaskedSince && at <= top.unaskedSince + pause;
    return g_run.isStray;
}

void NoteClick() { g_run = {}; }

void NoteUntaken(HWND top)
{
    if (CWnd::Window* window = CWnd::Window::Find(top); window && window->unaskedSince)
        window->unaskedSince = GetTickCount();
}

} // namespace typedahead

using namespace typedahead;

CKeysForLater::CKeysForLater(HWND window, Window kind) : m_keys(std::make_unique<Keys>(window, 0, kind))
{
    if (const CWnd::Window* own = CWnd::Window::Find(window); own && own->parent)
        m_keys->behind = own->parent->TopLevel()->handle;
    g_busyWindows.push_back(m_keys.get());
}

CKeysForLater::~CKeysForLater()
{
    std::erase(g_busyWindows, m_keys.get());
    TypeSoon(m_keys->behind);
}

bool CKeysForLater::IsWindowOpen() { return !g_busyWindows.empty(); }
void CKeysForLater::Forget() { g_waiting.clear(); }
void CKeysForLater::SetBehind(HWND behind) { m_keys->behind = behind; }

void TypeBehind(std::string_view typed, int key)
{
    std::vector<Waiting> keys;
    const auto add = [&keys](int native, const QString& types) {
        keys.push_back({ std::make_shared<QKeyEvent>(QEvent::KeyPress, native, Qt::NoModifier, types), GetTickCount(), false, nullptr });
    };
    for (const QChar one : QString::fromStdU16String(text::ToUtf16(typed)))
        add(one.toUpper().unicode(), one);
    if (key)
        add(QtKeyOf(key), key == VK_RETURN ? QStringLiteral(u"\r") : QString());
    g_waiting.insert(g_waiting.begin(), keys.begin(), keys.end());
}

bool HasKeyWaited() { return g_run.hasWaited; }

void ComesUnasked(const CWnd& window) { window.GetWindow()->unaskedSince = GetTickCount(); }
bool HasComeUnasked(const CWnd& window) { return window.GetWindow() && window.GetWindow()->unaskedSince; }
