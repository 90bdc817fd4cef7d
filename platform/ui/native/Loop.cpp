#include "platform/ui/native/Loop.h"

#include "platform/ui/MessageFilter.h"
#include "platform/ui/PendingPaint.h"
#include "platform/ui/native/Context.h"
#include "platform/ui/native/ScopedVariable.h"

#include <QtCore/QAbstractEventDispatcher>
#include <QtCore/QCoreApplication>
#include <QtCore/QTimerEvent>
#include <QtGui/QCursor>
#include <QtGui/QWindow>
#include <QtWidgets/QApplication>

#include <algorithm>
#include <clocale>
#include <deque>

namespace
{

// What the loop asks itself to do; each is posted to Qt at most once.
enum Errand { DoCall, DoMessage, DoTimer, DoPaint, DoIdle, ErrandCount };
constexpr int firstErrandEvent = QEvent::User + 0x4000;
constexpr int errandPriority[ErrandCount] = { Qt::HighEventPriority, Qt::NormalEventPriority, Qt::LowEventPriority, Qt::LowEventPriority,
    -1000 };

struct Timer
{
    HWND window;
    std::uintptr_t id;
    int native;
    bool isFast;
    bool isDue = false;
    bool isAnimation = false; // fast, and has ticked before
};
constexpr int slowestAnimation = 200; // milliseconds

std::atomic<pthread_t> g_interfaceThread;
std::atomic<bool> g_started;

std::mutex g_mutex;
std::deque<MSG> g_posted; // under g_mutex

// Interface thread only.
std::vector<Timer> g_timers;
std::vector<HWND> g_paints;
bool g_quitting = false;
int g_exitCode = 0;
long g_idleCount = 0;
bool g_isShowingEarly = false; // from within a handler

class Hub : public QObject
{
public:
    void Want(Errand errand)
    {
        if (!m_wanted[errand].exchange(true))
            QCoreApplication::postEvent(this, new QEvent(static_cast<QEvent::Type>(firstErrandEvent + errand)), errandPriority[errand]);
    }
    bool IsWanted(Errand errand) const { return m_wanted[errand]; }

    bool eventFilter(QObject* receiver, QEvent* event) override;
    bool event(QEvent* event) override;

private:
    std::atomic<bool> m_wanted[ErrandCount] {};
};
Hub* g_hub = nullptr; // lives as long as the program: workers may post to the very end

void RunMessages()
{
    std::unique_lock lock(g_mutex);
    for (size_t count = g_posted.size(); count > 0 && !g_posted.empty(); --count) {
        MSG message = g_posted.front();
        g_posted.pop_front();
        if (!g_posted.empty())
            g_hub->Want(DoMessage); // also for a nested loop inside the handler
        lock.unlock();
        if (message.message == WM_QUIT && !message.hwnd) {
            g_quitting = true;
            g_exitCode = static_cast<int>(message.wParam);
            while (QWidget* dialog = QApplication::activeModalWidget()) // one of Qt's own, with a loop of its own
                if (!dialog->close())
                    break;
            return;
        }
        loop::Dispatch(message);
        lock.lock();
    }
}

Timer* FindTimer(HWND window, std::uintptr_t id)
{
    for (Timer& timer : g_timers)
        if (timer.window == window && timer.id == id)
            return &timer;
    return nullptr;
}

void RunTimers()
{
    // Handlers set and end timers: look anew after each.
    for (size_t i = 0; i < g_timers.size(); ++i) {
        if (!g_timers[i].isDue)
            continue;
        g_timers[i].isDue = false;
        for (size_t rest = i + 1; rest < g_timers.size(); ++rest)
            if (g_timers[rest].isDue)
                g_hub->Want(DoTimer);
        // A picture that moves changes no button's state, and asking them all would cost more than its step.
        if (std::exchange(g_timers[i].isAnimation, g_timers[i].isFast)) {
            SendMessage(g_timers[i].window, WM_TIMER, g_timers[i].id, 0);
            continue;
        }
        MSG message { g_timers[i].window, WM_TIMER, g_timers[i].id, 0, {} };
        loop::Dispatch(message);
    }
}

void RunPaints()
{
    for (HWND handle : std::exchange(g_paints, {}))
        if (CWnd::Window* window = CWnd::Window::Find(handle))
            window->Paint();
    CPendingPaint::DrawAll();
}

void RunIdle()
{
    const auto& idle = loop::GetHooks().idle;
    if (idle && idle(g_idleCount++))
        g_hub->Want(DoIdle);
}

bool Hub::eventFilter(QObject* receiver, QEvent* event)
{
    // All that waits goes along with this frame, which would otherwise be followed by a second one.
    if (event->type() == QEvent::UpdateRequest && receiver->isWidgetType() && !g_isShowingEarly) {
        const QPointer<QObject> still = receiver;
        RunPaints();
        return !still;
    }
    return TranslateEvent(receiver, event);
}

bool Hub::event(QEvent* event)
{
    if (event->type() == QEvent::Timer) {
        for (Timer& timer : g_timers)
            if (timer.native == static_cast<QTimerEvent*>(event)->timerId())
                timer.isDue = true;
        // Not handled here: a timer whose handler opens a dialog must go on ticking.
        Want(DoTimer);
        return true;
    }
    const int errand = event->type() - firstErrandEvent;
    if (errand < 0 || errand >= ErrandCount)
        return QObject::event(event);
    m_wanted[errand] = false;
    constexpr void (*run[ErrandCount])() = { RunWorkerCalls, RunMessages, RunTimers, RunPaints, RunIdle };
    run[errand]();
    return true;
}

// Qt deletes the windows that still wait for it when the program ends, but only behind static objects that they use.
struct LastDeletions
{
    ~LastDeletions() { QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete); }
};

// The browser's engine, loaded later if ever, crashes unless OpenGL contexts are shared from the start. Nothing here draws
// with OpenGL, and its drivers would slow every start: they stay out, and so does Qt's complaint about that.
void MakeApplication(int& argumentCount, char** arguments, void (*meanwhile)())
{
    QCoreApplication::setAttribute(Qt::AA_ShareOpenGLContexts);
    const ScopedVariable noDrivers("QT_XCB_GL_INTEGRATION", "none");
    const ScopedVariable noDriversOffscreen("QT_QPA_OFFSCREEN_NO_GLX", "1");
    static QtMessageHandler usual;
    usual = qInstallMessageHandler([](QtMsgType type, const QMessageLogContext& context, const QString& message) {
        if (!message.contains(u"OpenGL"))
            usual(type, context, message);
    });
    // Whoever reads a variable while another is added may read freed memory, so workers begin behind the last one.
    if (meanwhile)
        meanwhile();
    new QApplication(argumentCount, arguments); // to the end of the process
    qInstallMessageHandler(usual);
}

} // namespace

namespace loop
{

void Start(void (*meanwhile)())
{
    if (g_started)
        return;
    g_interfaceThread = pthread_self();
    static int argumentCount = 1;
    static char name[] = "terminal";
    static char* arguments[] = { name, nullptr };
    if (!QCoreApplication::instance()) {
        // Under Wayland no window chooses its place: notices, tips and saved positions need X11, which is there beside it.
        if (qEnvironmentVariableIsEmpty("QT_QPA_PLATFORM") && !qEnvironmentVariableIsEmpty("DISPLAY"))
            qputenv("QT_QPA_PLATFORM", "xcb");
        QGuiApplication::setHighDpiScaleFactorRoundingPolicy(Qt::HighDpiScaleFactorRoundingPolicy::PassThrough);
        QCoreApplication::setAttribute(Qt::AA_DontShowShortcutsInContextMenus);
        MakeApplication(argumentCount, arguments, meanwhile);
        QApplication::setQuitOnLastWindowClosed(false);
    }
    static thread_local LastDeletions atTheEnd; // of the thread: before all that is static
    // Qt takes the user's locale; numbers in files and on the wire have a point.
    std::setlocale(LC_NUMERIC, "C");
    std::setlocale(LC_TIME, "C");
    g_hub = new Hub;
    QCoreApplication::instance()->installEventFilter(g_hub);
    RedirectLateKeys();
    QObject::connect(QAbstractEventDispatcher::instance(), &QAbstractEventDispatcher::aboutToBlock, g_hub, &FlushPictures);
    g_started = true;
}

void ListenFirst()
{
    // The last one to come is asked first; who is there already moves up.
    if (g_started)
        QCoreApplication::instance()->installEventFilter(g_hub);
}

bool IsInterfaceThread() { return pthread_equal(pthread_self(), g_interfaceThread.load(std::memory_order_relaxed)); }

bool Post(const MSG& message)
{
    if (!g_started)
        return false;
    {
        std::lock_guard lock(g_mutex);
        g_posted.push_back(message);
    }
    g_hub->Want(DoMessage);
    return true;
}

bool PreTranslate(MSG& message)
{
    const auto& hooks = GetHooks();
    if (CMessageFilter::AnyTakes(message) || (hooks.preTranslate && hooks.preTranslate(message)))
        return true;
    for (CWnd::Window* window = CWnd::Window::Find(message.hwnd); window && window->wnd;) {
        const HWND handle = window->handle;
        if (window->wnd->PreTranslateMessage(&message))
            return true;
        window = CWnd::Window::Find(handle); // may be gone by now
        window = window && window->IsChild() ? window->parent : nullptr;
    }
    return false;
}

bool Dispatch(MSG& message)
{
    CWnd::Window* window = CWnd::Window::Find(message.hwnd);
    if (!window)
        return false;
    HandlerInUse inUse(*window, {}); // the filters use the objects, too
    if (message.message != WM_MOUSEMOVE) {
        g_idleCount = 0;
        g_hub->Want(DoIdle);
    }
    if (PreTranslate(message))
        return true;
    SendMessage(message.hwnd, message.message, message.wParam, message.lParam);
    return false;
}

void WantPaint(CWnd::Window& window)
{
    if (std::find(g_paints.begin(), g_paints.end(), window.handle) == g_paints.end())
        g_paints.push_back(window.handle);
    g_hub->Want(DoPaint);
}

void WantPaints()
{
    if (g_started)
        g_hub->Want(DoPaint);
}

std::uintptr_t SetTimer(HWND window, std::uintptr_t id, unsigned milliseconds)
{
    KillTimer(window, id);
    const int period = static_cast<int>(std::clamp(milliseconds, 1u, 0x7FFFFFFFu));
    const int native = g_hub->startTimer(period, period < 1000 ? Qt::PreciseTimer : Qt::CoarseTimer);
    g_timers.push_back({ window, id, native, period <= slowestAnimation });
    return id;
}

bool KillTimer(HWND window, std::uintptr_t id)
{
    const Timer* timer = FindTimer(window, id);
    if (!timer)
        return false;
    g_hub->killTimer(timer->native);
    g_timers.erase(g_timers.begin() + (timer - g_timers.data()));
    return true;
}

void KillTimers(HWND window)
{
    std::erase_if(g_timers, [window](const Timer& timer) {
        if (timer.window != window)
            return false;
        g_hub->killTimer(timer.native);
        return true;
    });
}

void WaitForMessages()
{
    // Through an event loop of Qt's own: widgets that are to be deleted are counted by loops.
    QEventLoop events;
    events.processEvents(QEventLoop::AllEvents | QEventLoop::WaitForMoreEvents);
}

void Wake() { QAbstractEventDispatcher::instance()->wakeUp(); }

void FlushPictures() { FlushContexts(); }

void ShowPictures()
{
    CPendingPaint::DrawAll();
    FlushContexts();
    const bool before = std::exchange(g_isShowingEarly, true);
    QCoreApplication::sendPostedEvents(nullptr, QEvent::UpdateRequest);
    g_isShowingEarly = before;
}

void Begin(void (*meanwhile)())
{
    Start(meanwhile);
    g_quitting = false;
    g_exitCode = 0;
    BeginWorkerCalls();
}

bool IsQuitting() { return g_quitting; }
int ExitCode() { return g_exitCode; }

void WantCalls() { g_hub->Want(DoCall); }

bool HasMessages()
{
    std::lock_guard lock(g_mutex);
    return !g_posted.empty();
}

bool WillLeadOn(const CWnd::Window& window)
{
    const auto leadsOn = [&window](const MSG& message) {
        const bool isTold = message.message == WM_CLOSE || message.message == WM_COMMAND;
        for (const CWnd::Window* one = &window; one; one = one->IsChild() ? one->parent : nullptr) {
            // One that lies beside the pages has itself closed by their frame.
            if ((isTold && one->handle == message.hwnd) || (one->wnd && reinterpret_cast<WPARAM>(one->wnd) == message.wParam))
                return true;
        }
        return false;
    };
    std::lock_guard lock(g_mutex);
    return std::ranges::any_of(g_posted, leadsOn);
}

bool IsAtRest()
{
    for (int errand = 0; errand < ErrandCount; ++errand)
        if (g_hub->IsWanted(static_cast<Errand>(errand)))
            return false;
    return true;
}

Hooks& GetHooks()
{
    static Hooks hooks;
    return hooks;
}

} // namespace loop
