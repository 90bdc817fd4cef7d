// What a message costs, and how long a process takes from its start until its window shows.

#include "bench/Compare.h"
#include "platform/ui/App.h"
#include "platform/ui/Frame.h"

#include <QtWidgets/QApplication>
#include <QtWidgets/QWidget>

#include <spawn.h>
#include <sys/wait.h>

namespace
{

constexpr std::uint32_t WM_MINE = WM_USER + 7;

class CCounter : public CWnd
{
public:
    LRESULT OnMine(WPARAM wParam, LPARAM) { return m_sum += static_cast<LRESULT>(wParam); }
    LRESULT m_sum = 0;
    DECLARE_MESSAGE_MAP()
};
BEGIN_MESSAGE_MAP(CCounter, CWnd)
    ON_MESSAGE(WM_MINE, OnMine)
END_MESSAGE_MAP()

// ---- The two programs whose start is compared; each ends when its window is first painted on the screen

class CFirstPaint : public QObject
{
    bool eventFilter(QObject* receiver, QEvent* event) override
    {
        if (event->type() == QEvent::Paint && receiver->isWidgetType())
            _exit(0);
        return false;
    }
};

int RunBare(int count, char** arguments)
{
    QApplication application(count, arguments);
    application.installEventFilter(new CFirstPaint);
    QWidget window;
    window.resize(800, 600);
    window.show();
    return application.exec();
}

class CEmptyProgram : public CWinApp
{
    bool InitInstance() override
    {
        qApp->installEventFilter(new CFirstPaint);
        m_frame.Create("Terminal", { 0, 0, 800, 600 });
        m_pMainWnd = &m_frame;
        m_frame.ShowWindow(SW_SHOW);
        return true;
    }
    CMDIFrameWnd m_frame;
};

void Start(const char* kind)
{
    char self[] = "/proc/self/exe";
    char* arguments[] = { self, const_cast<char*>(kind), nullptr };
    pid_t child = 0;
    int status = 0;
    if (posix_spawn(&child, self, nullptr, nullptr, arguments, environ) != 0 || waitpid(child, &status, 0) != child || status != 0)
        std::exit((std::fprintf(stderr, "the program %s did not start\n", kind), 2));
}

} // namespace

int main(int count, char** arguments)
{
    const std::string_view kind = count > 1 ? arguments[1] : "";
    if (kind == "bare")
        return RunBare(count, arguments);
    if (kind == "empty")
        return CEmptyProgram().Main(count, arguments);

    bench::CReport report;
    const auto startSome = [](const char* kind) {
        return [kind] {
            for (int i = 0; i < 5; ++i)
                Start(kind);
        };
    };
    report.Compare("start of the empty program until it shows", 1.5, startSome("empty"), startSome("bare"));

    CCounter window;
    window.Create("Counter", "", WS_OVERLAPPED, { 0, 0, 100, 100 }, nullptr, 0);
    const HWND handle = window.m_hWnd;
    report.Costs("sent message", 100, [&] { bench::Keep(SendMessage(handle, WM_MINE, 1)); });
    report.Costs("a thousand posted messages", 3e5, [&] {
        for (int i = 0; i < 1000; ++i)
            window.PostMessage(WM_MINE, 1);
        PumpMessages();
    });
    return report.Result();
}
