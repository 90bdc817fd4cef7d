/*
 * Gives windows their handles and carries messages to them, by direct call or through the loop's
 * queue. On the interface thread SendMessage finds the window and runs its handler under a
 * HandlerInUse record, from which Default reads the parameters back. A worker's call is queued
 * instead and run by RunWorkerCalls, while the worker sleeps on g_changed until its call is Done
 * or Abandoned. EndWorkerCalls turns workers away until BeginWorkerCalls lets them in again.
 */
#include "platform/ui/native/Input.h"
#include "platform/ui/native/Loop.h"

#include "platform/base/Text.h"

#include <QtCore/QAbstractEventDispatcher>
#include <QtCore/QEventLoop>

#include <condition_variable>
#include <deque>
#include <span>

// ---- Handles: the place in a table in the lower 16 bits, above them a number that only grows

namespace
{

struct Entry
{
    std::atomic<HWND> handle = 0; // 0: free
    std::atomic<bool> isTopLevel = false;
    CWnd::Window* window = nullptr; // interface thread only
};
constexpr size_t maxWindows = 1 << 16;
constinit Entry g_entries[maxWindows]; // costs nothing until it is used
std::atomic<size_t> g_end = 0;         // no place from here on was ever taken

// Returns a copy of the handles, so handlers run by a broadcast may open or close windows; a
// handle that has died meanwhile is simply not found.
std::vector<HWND> TopLevelWindows()
{
    std::vector<HWND> windows;
    for (const Entry& entry : std::span(g_entries, g_end))
        if (const HWND handle = entry.handle; handle && entry.isTopLevel)
            windows.push_back(handle);
    return windows;
}

} // namespace

// The remainder gives the place, the comparison tells an old handle from a newer one in the same
// place. Acquire pairs with the release in TakeHandle, so the fields written before it are
// visible.
bool IsWindow(HWND window) { return window && g_entries[window % maxWindows].handle.load(std::memory_order_acquire) == window; }

CWnd::Window* CWnd::Window::Find(HWND handle) { return IsWindow(handle) ? g_entries[handle % maxWindows].window : nullptr; }

// Searches on from the last place taken, so a freed place is not normally reused at once. The
// first window gets 1 * 65536 + 1 = 65537. False when all 65534 usable places are taken.
bool CWnd::Window::TakeHandle()
{
    static size_t last = 0;
    static HWND count = 0;
    for (size_t tries = 0; tries < maxWindows; ++tries) {
        last = last % (maxWindows - 2) + 1; // never 0 or the broadcast's number
        Entry& entry = g_entries[last];
        if (entry.handle)
            continue;
        entry.window = this;
        entry.isTopLevel = !IsChild();
        handle = ++count * maxWindows + last;
        // Stored last: from here on other threads take the entry as valid.
        entry.handle.store(handle, std::memory_order_release);
        g_end = std::max<size_t>(g_end, last + 1);
        return true;
    }
    return false;
}

void CWnd::Window::GiveHandleBack() { g_entries[handle % maxWindows].handle = 0; }

// ---- Running handlers

static HandlerInUse* g_innermost = nullptr;

// The records form a stack through outer, so they must end in the reverse order of their making,
// as local variables do.
HandlerInUse::HandlerInUse(CWnd::Window& window_, const MessageCall& call_) : window(&window_), call(call_), outer(g_innermost)
{
    g_innermost = this;
}

HandlerInUse::~HandlerInUse()
{
    // Unlinked before the release, so that nothing run by Release finds this record any more.
    g_innermost = outer;
    if (dead) [[unlikely]]
        CWnd::Window::Release(dead);
}

// Walks from the innermost handler outwards and keeps the last match; null when none matches.
HandlerInUse* HandlerInUse::OutermostOf(const CWnd::Window& window)
{
    HandlerInUse* found = nullptr;
    for (HandlerInUse* handler = g_innermost; handler; handler = handler->outer)
        if (handler->window->IsWithin(&window))
            found = handler;
    return found;
}

LRESULT CWnd::Window::Call(std::uint32_t message, WPARAM wParam, LPARAM lParam)
{
    if (!wnd)
        return 0;
    HandlerInUse handler(*this, { message, wParam, lParam, 0, 0 });
    return wnd->WindowProc(message, wParam, lParam);
}

// Passes on the parameters the innermost handler was called with, even if it has changed its own
// copies since. 0 when no handler is running.
LRESULT CWnd::Default()
{
    if (!g_innermost)
        return 0;
    const MessageCall& call = g_innermost->call;
    return DefWindowProc(call.message, call.wParam, call.lParam);
}

// ---- Sending and posting

LRESULT SendMessage(HWND window, std::uint32_t message, WPARAM wParam, LPARAM lParam)
{
    if (!loop::IsInterfaceThread()) [[unlikely]] {
        LRESULT answer = 0;
        CWorkerSend().Send(window, message, wParam, lParam, &answer);
        return answer;
    }
    if (CWnd::Window* found = CWnd::Window::Find(window)) [[likely]]
        return found->Call(message, wParam, lParam);
    if (window == HWND_BROADCAST)
        for (HWND one : TopLevelWindows())
            SendMessage(one, message, wParam, lParam);
    return 0;
}

bool PostMessage(HWND window, std::uint32_t message, WPARAM wParam, LPARAM lParam)
{
    if (window == HWND_BROADCAST) {
        for (HWND one : TopLevelWindows())
            PostMessage(one, message, wParam, lParam);
        return true;
    }
    if (!IsWindow(window))
        return false;
    loop::Post({ window, message, wParam, lParam, {} });
    return true;
}

void PostQuitMessage(int exitCode)
{
    loop::Start();
    loop::Post({ 0, WM_QUIT, static_cast<WPARAM>(exitCode), 0, {} });
}

bool PumpMessages()
{
    loop::Start();
    // A message that posts itself again must not hold the caller for ever.
    for (int round = 0; round < 100 && !loop::IsQuitting() && QAbstractEventDispatcher::instance()->processEvents(QEventLoop::AllEvents);
         ++round)
        ;
    return !loop::IsQuitting();
}

bool WaitWithoutInput(const std::function<bool()>& isTrue, unsigned milliseconds)
{
    loop::Start();
    const auto end = std::chrono::steady_clock::now() + std::chrono::milliseconds(milliseconds);
    QObject ticker; // what comes true in a worker sends no message
    ticker.startTimer(5);
    QEventLoop events;
    // Asked before the clock is looked at, so the condition is tested once even with 0
    // milliseconds.
    bool isDone = isTrue();
    while (!isDone && !loop::IsQuitting() && std::chrono::steady_clock::now() < end) {
        events.processEvents(QEventLoop::ExcludeUserInputEvents | QEventLoop::WaitForMoreEvents);
        isDone = isTrue();
    }
    input::MissClicksSoFar(); // what they were made on may have changed by now
    return isDone;
}

void Sleep(unsigned milliseconds)
{
    if (loop::IsInterfaceThread())
        loop::ShowPictures();
    std::this_thread::sleep_for(std::chrono::milliseconds(milliseconds));
}

// Names that differ only in case share a number. The first name gets 0xC000, the second 0xC001; a
// known name keeps its number because try_emplace then inserts nothing.
std::uint32_t RegisterWindowMessage(std::string_view name)
{
    static std::mutex mutex;
    static std::map<std::string, std::uint32_t, std::less<>> numbers;
    std::lock_guard lock(mutex);
    return numbers.try_emplace(text::Lower(name), 0xC000 + static_cast<std::uint32_t>(numbers.size())).first->second;
}

// ---- Calls of workers

namespace
{

struct WorkerCall
{
    MSG message;
    const CWorkerSend::State* sender;
    LRESULT answer = 0;
    enum { Waiting, Running, Done, Abandoned } state = Waiting;
};

std::mutex g_mutex; // for all that follows
std::condition_variable g_changed;
std::deque<std::shared_ptr<WorkerCall>> g_waiting;     // not begun
std::vector<std::shared_ptr<WorkerCall>> g_unanswered; // a worker waits for each
bool g_ended = false;

} // namespace

struct CWorkerSend::State
{
    bool isCancelled = false; // under g_mutex
};

CWorkerSend::CWorkerSend() : m_state(std::make_unique<State>()) {}

CWorkerSend::~CWorkerSend() { Cancel(); }

// True means the call went through, with answer 0 for a window that is gone. False means cancelled
// or ended, and *answer is left untouched.
bool CWorkerSend::Send(HWND window, std::uint32_t message, WPARAM wParam, LPARAM lParam, LRESULT* answer)
{
    // Shared, because RunWorkerCalls may still hold the call after an abandoned worker has
    // returned.
    const auto call = std::make_shared<WorkerCall>(WorkerCall { { window, message, wParam, lParam, {} }, m_state.get() });
    std::unique_lock lock(g_mutex);
    if (m_state->isCancelled || g_ended)
        return false;

    // The interface thread would wait for itself, so it calls directly, and unlocks first because
    // the handler may itself send or cancel.
    if (loop::IsInterfaceThread() || !IsWindow(window)) {
        lock.unlock();
        call->answer = IsWindow(window) ? SendMessage(window, message, wParam, lParam) : 0;
    } else {
        g_waiting.push_back(call);
        g_unanswered.push_back(call);
        loop::WantCalls();
        // Cancelling may be the last thing that happens to this object: from here on only the call is looked at.
        g_changed.wait(lock, [&] { return call->state == WorkerCall::Done || call->state == WorkerCall::Abandoned; });
        std::erase(g_unanswered, call);
        if (call->state == WorkerCall::Abandoned)
            return false;
    }
    if (answer)
        *answer = call->answer;
    return true;
}

// A call that is Done keeps its answer even if its worker has not woken yet. Abandoned calls may
// remain in g_waiting, where RunWorkerCalls skips them.
void CWorkerSend::Cancel()
{
    std::lock_guard lock(g_mutex);
    m_state->isCancelled = true;
    for (const auto& call : g_unanswered)
        if (call->sender == m_state.get() && call->state != WorkerCall::Done)
            call->state = WorkerCall::Abandoned;
    g_changed.notify_all();
}

void CWorkerSend::Reset()
{
    std::lock_guard lock(g_mutex);
    m_state->isCancelled = false;
}

void RunWorkerCalls()
{
    std::unique_lock lock(g_mutex);
    while (!g_waiting.empty()) {
        const std::shared_ptr<WorkerCall> call = g_waiting.front();
        g_waiting.pop_front();
        if (call->state != WorkerCall::Waiting)
            continue;
        call->state = WorkerCall::Running;
        if (!g_waiting.empty())
            loop::WantCalls(); // a nested loop inside the handler goes on with the next
        // Unlocked while the handler runs: otherwise no worker could queue or cancel, and a nested
        // RunWorkerCalls would lock the same mutex twice.
        lock.unlock();
        const MSG& message = call->message;
        const LRESULT answer = SendMessage(message.hwnd, message.message, message.wParam, message.lParam);
        lock.lock();
        call->answer = answer;
        // An abandoned call stays abandoned: its worker gets false whatever the handler answered.
        if (call->state == WorkerCall::Running)
            call->state = WorkerCall::Done;
        g_changed.notify_all();
    }
}

// Also abandons calls whose handler is still running, so that no worker stays asleep when the
// interface thread stops serving calls.
void EndWorkerCalls()
{
    std::lock_guard lock(g_mutex);
    g_ended = true;
    for (const auto& call : g_unanswered)
        if (call->state != WorkerCall::Done)
            call->state = WorkerCall::Abandoned;
    g_changed.notify_all();
}

void BeginWorkerCalls()
{
    std::lock_guard lock(g_mutex);
    g_ended = false;
}
