#include "platform/ui/App.h"

#include "platform/base/Text.h"
#include "platform/ui/Frame.h"
#include "platform/ui/native/Glyphs.h"
#include "platform/ui/native/Loop.h"

#include <malloc.h>
#include <memory>
#include <sys/mman.h>

static CWinApp* g_app = nullptr;

CWinApp* GetApp() { return g_app; }

CWnd* GetMainWnd() { return g_app && g_app->m_pMainWnd && g_app->m_pMainWnd->m_hWnd ? g_app->m_pMainWnd : nullptr; }

// Tables and pictures of windows come and go in blocks of megabytes. From one heap that keeps its memory they cost no new
// pages each time, and in large pages the kernel is asked for it hundreds of times less often.
static void KeepLargeBlocks()
{
    constexpr size_t megabyte = 1 << 20, largePage = 2 * megabyte, atStart = 48 * megabyte;
    mallopt(M_MMAP_THRESHOLD, 64 * megabyte);
    mallopt(M_TRIM_THRESHOLD, 64 * megabyte);
    void* heap = std::malloc(atStart);
    void* large = heap;
    size_t room = atStart;
    if (std::align(largePage, largePage, large, room))
        madvise(large, room / largePage * largePage, MADV_HUGEPAGE);
    std::free(heap);
    // What lies before them stays empty, so that small things come in large pages, too.
    [[maybe_unused]] static void* volatile before = std::malloc(atStart - room);
    mallopt(M_TOP_PAD, 32 * megabyte); // what comes behind it
}

// Qt ends the process from within when the screen has gone. Workers still run then, and taking apart what one of them waits for would
// last for ever.
static void EndOnTheSpot()
{
    if (g_app)
        std::_Exit(EXIT_FAILURE);
}

CWinApp::CWinApp()
{
    KeepLargeBlocks();
    [[maybe_unused]] static const int isKnown = std::atexit(EndOnTheSpot);
    g_app = this;
    loop::Begin(PrepareFonts);
    loop::Hooks& hooks = loop::GetHooks();
    hooks.preTranslate = [this](MSG& message) { return PreTranslateMessage(&message); };
    hooks.idle = [this](long count) { return OnIdle(count); };
}

CWinApp::~CWinApp()
{
    loop::GetHooks() = {};
    g_app = nullptr;
}

int CWinApp::Main(int count, char** arguments)
{
    for (int i = 1; i < count; ++i) {
        m_arguments.push_back(text::FromUtf8(arguments[i]));
        m_lpCmdLine += (i > 1 ? " " : "") + m_arguments.back();
    }
    if (InitInstance())
        Run();
    // Workers that still wait for an answer would keep ExitInstance from joining them.
    EndWorkerCalls();
    return ExitInstance();
}

int CWinApp::Run()
{
    const CWnd* seen = nullptr;
    HWND main = 0;
    while (!loop::IsQuitting()) {
        if (m_pMainWnd && m_pMainWnd != seen) {
            seen = m_pMainWnd;
            main = seen->m_hWnd;
        }
        if (main && !IsWindow(main))
            break;
        loop::WaitForMessages();
    }
    return loop::ExitCode();
}

int CWinApp::ExitInstance() { return loop::ExitCode(); }

bool CWinApp::OnIdle(long count)
{
    if (count == 0)
        ForEachFrame([](CFrameWnd& frame) { frame.UpdateBars(); });
    return false;
}

void CWinApp::AddDocTemplate(std::unique_ptr<CDocTemplate> kind) { m_templates.push_back(std::move(kind)); }

CDocTemplate* CWinApp::FindDocTemplate(std::string_view name) const
{
    for (const auto& kind : m_templates)
        if (text::EqualNoCase(kind->GetName(), name))
            return kind.get();
    return nullptr;
}
