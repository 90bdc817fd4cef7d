#include "platform/ui/native/TypedAhead.h"

#include "platform/ui/App.h"
#include "platform/ui/KeyGuard.h"
#include "platform/ui/native/Input.h"
#include "platform/ui/native/Loop.h"

#include "platform/base/Clock.h"

#include <QtWidgets/QApplication>

#include <algorithm>
#include <deque>
#include <optional>
#include <vector>

struct CKeysForLater::Keys
{
    HWND window, behind;
    IsOwnKey isOwnKey;
    std::uint64_t since = GetTickCount();
};

namespace typedahead
{

static std::vector<const CKeysForLater::Keys*> g_busyWindows;
static std::deque<Key> g_keysForLater; // without a busy window, they are being typed anew
static const Key* g_typedAnew = nullptr;
static bool g_isFromLongAgo = false;
static std::optional<std::uint64_t> g_longAgo; // when the last one of these was typed
static HWND g_notice = 0;                      // that the key at hand was typed behind
struct TypedText
{
    HWND window; // that it was typed into
    std::uint64_t at;
};
static std::optional<TypedText> g_typedText; // none: another key came after it
static TypedText g_keyOfNotice {};           // the last one: pressed twice, it was meant for nothing else
constexpr std::uint64_t TypedAhead = 1000;   // milliseconds at most
struct Click
{
    QPointer<QObject> receiver;
    std::shared_ptr<QEvent> event;
};
static std::vector<Click> g_clicksForLater; // of the button that ended a dialog by a click beside it

bool IsBusy(const CWnd::Window& window)
{
    return std::ranges::find(g_busyWindows, window.handle, &CKeysForLater::Keys::window) != g_busyWindows.end();
}

// A window that the user sees has a key of its own to close it.
static HWND NoticeInFront()
{
    HWND notice = 0;
    for (const CKeysForLater::Keys* busy : g_busyWindows)
        if (busy->isOwnKey(VK_ESCAPE, false))
            notice = busy->window;
    return notice;
}

// What follows one from long ago without a pause was typed as blindly: alone it would be half a number.
static void NoteAge(std::uint64_t typedAt, HWND notice = 0)
{
    const bool goesOn = g_longAgo && typedAt - *g_longAgo <= TypedAhead;
    g_isFromLongAgo = notice || goesOn || GetTickCount() - typedAt > TypedAhead;
    if (g_isFromLongAgo)
        g_longAgo = typedAt;
    if (notice || !goesOn)
        g_notice = notice;
}

// Who types on while the first keys are typed anew comes after them. The desktop may turn to the page before the loop of the dialog that
// has just ended gives it free: those keys wait, too.
bool IsForLater(const CWnd::Window& window, int key)
{
    if (g_busyWindows.empty())
        return !g_keysForLater.empty();
    const bool isFirst = g_keysForLater.empty();
    // That was begun before the busy window came.
    const bool endsText = g_typedText && GetTickCount() - g_typedText->at <= TypedAhead && IsWindow(g_typedText->window);
    return std::ranges::any_of(g_busyWindows, [&](const CKeysForLater::Keys* busy) {
        const bool isMeant = busy->window == window.handle || !window.enabled;
        return (isMeant && !busy->isOwnKey(key, isFirst && !endsText)) || (busy->behind == window.handle && !isFirst);
    });
}

const Key* Begin()
{
    const Key* typedAnew = std::exchange(g_typedAnew, nullptr);
    if (!typedAnew)
        NoteAge(GetTickCount());
    return typedAnew;
}

bool IsKeyWaiting() { return !g_keysForLater.empty(); }

void Keep(const QEvent& event, bool isRepeat)
{
    g_keysForLater.push_back({ std::shared_ptr<QEvent>(event.clone()), GetTickCount(), NoticeInFront(), isRepeat });
}

void NoteText(HWND window) { g_typedText = window ? std::optional(TypedText { window, GetTickCount() }) : std::nullopt; }

void NoteAnswer(const CWnd::Window& top)
{
    if (IsBusy(top) && !IsKeyFromBehindNotice(top.handle))
        g_keyOfNotice = { top.handle, GetTickCount() };
}

void KeepClick(QObject* receiver, const QEvent& click) { g_clicksForLater.push_back({ receiver, std::shared_ptr<QEvent>(click.clone()) }); }
bool IsClickWaiting() { return !g_clicksForLater.empty(); }

// One by one: the first may open a dialog that takes the rest, or close the window that it was typed in. Often only by a message that
// it posts.
static void TypeKeysAnew(HWND behind)
{
    if (g_keysForLater.empty() || !g_busyWindows.empty())
        return;
    TypeSoon(behind);
    if (loop::HasMessages())
        return;
    QWidget* receiver = QApplication::focusWidget();
    const CWnd* next = IsWindow(behind) ? CWnd::FromHandle(behind) : GetMainWnd();
    if (!receiver && next) { // the desktop hasn't turned to it yet
        QWidget* widget = next->GetWindow()->widget;
        receiver = widget->focusWidget() ? widget->focusWidget() : widget;
    }
    const Key key = g_keysForLater.front();
    g_keysForLater.pop_front();
    if (!receiver)
        return;
    NoteAge(key.typedAt, key.notice);
    g_typedAnew = &key;
    input::HoldModifiers(key.event.get());
    SendAsInput(receiver, key.event.get());
    input::HoldModifiers(nullptr);
    g_typedAnew = nullptr; // a window of Qt's own has taken it
}

static void ClickAnew()
{
    for (const Click& click : std::exchange(g_clicksForLater, {}))
        if (click.receiver)
            SendAsInput(click.receiver, click.event.get());
}

void TypeSoon(HWND behind)
{
    QMetaObject::invokeMethod(
        qApp, [behind] { TypeKeysAnew(behind); }, Qt::QueuedConnection);
}

} // namespace typedahead

using namespace typedahead;

CKeysForLater::CKeysForLater(HWND window, IsOwnKey isOwnKey) : m_keys(std::make_unique<Keys>(window, 0, isOwnKey))
{
    if (const CWnd::Window* own = CWnd::Window::Find(window); own && own->parent)
        m_keys->behind = own->parent->TopLevel()->handle;
    g_busyWindows.push_back(m_keys.get());
}

CKeysForLater::~CKeysForLater()
{
    std::erase(g_busyWindows, m_keys.get());
    if (!g_clicksForLater.empty())
        QMetaObject::invokeMethod(qApp, ClickAnew, Qt::QueuedConnection);
    TypeSoon(m_keys->behind);
}

bool CKeysForLater::IsEscape(int key, bool) { return key == VK_ESCAPE; }

bool CKeysForLater::IsNoText(int key, bool isFirst)
{
    const bool isFromInputMethod = key == 0;
    const bool isShortcut = IsKeyDown(VK_CONTROL) || IsKeyDown(VK_MENU);
    const bool hasSign = (key >= '0' && key <= 'Z') || (key >= VK_NUMPAD0 && key < VK_F1) || key >= VK_OEM_1;
    const bool isText = isFromInputMethod || (hasSign && !isShortcut);
    const bool isMeantHere = key == VK_ESCAPE || key == VK_MENU || IsKeyDown(VK_MENU); // Alt with a letter presses a button
    return isMeantHere || (isFirst && !isText);
}

bool CKeysForLater::IsNoTextSincePause(int key, bool isFirst) { return IsNoText(key, isFirst || HasPaused()); }

bool CKeysForLater::HasPaused()
{
    const std::uint64_t came = g_busyWindows.empty() ? 0 : g_busyWindows.back()->since;
    return GetTickCount() - std::max(came, g_keysForLater.empty() ? 0 : g_keysForLater.back().typedAt) > TypedAhead;
}

bool CKeysForLater::IsWindowOpen() { return !g_busyWindows.empty(); }

void CKeysForLater::Forget() { g_keysForLater.clear(); }
void CKeysForLater::SetBehind(HWND behind) { m_keys->behind = behind; }

bool IsKeyFromLongAgo() { return g_isFromLongAgo; }

bool IsKeyFromBehindNotice(HWND window) // handles only grow
{
    return window < g_notice || (window < g_keyOfNotice.window && GetTickCount() - g_keyOfNotice.at <= TypedAhead);
}
