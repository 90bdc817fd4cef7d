#include "data/quote/LinkWindows.h"

#include "platform/ui/Ui.h"

#include <deque>

namespace
{

constexpr std::uint32_t WorkWaits = WM_APP + 1;

// Never shown; what workers leave here is done on the user-interface thread.
class CLinkPostbox : public CWnd
{
public:
    CLinkPostbox() { Create("LinkPostbox", "", WS_POPUP, CRect(), nullptr, 0); }

    void Add(std::function<void()> work)
    {
        {
            std::lock_guard lock(m_lock);
            m_waiting.push_back(std::move(work));
        }
        PostMessage(WorkWaits);
    }

    DECLARE_MESSAGE_MAP()

private:
    LRESULT OnWork(WPARAM, LPARAM)
    {
        std::unique_lock lock(m_lock);
        while (!m_waiting.empty()) {
            const auto work = std::move(m_waiting.front());
            m_waiting.pop_front();
            lock.unlock();
            work();
            lock.lock();
        }
        return 0;
    }

    std::mutex m_lock;
    std::deque<std::function<void()>> m_waiting;
};

BEGIN_MESSAGE_MAP(CLinkPostbox, CWnd)
    ON_MESSAGE(WorkWaits, OnWork)
END_MESSAGE_MAP()

class CWindowSend : public IWorkerSend
{
public:
    explicit CWindowSend(std::shared_ptr<CLinkPostbox> postbox) : m_postbox(std::move(postbox)) {}

    bool Send(HWND window, std::uint32_t message, WPARAM wParam, LPARAM lParam) override
    {
        return m_send.Send(window, message, wParam, lParam);
    }
    void Cancel() override { m_send.Cancel(); }
    void Reset() override { m_send.Reset(); }

private:
    CWorkerSend m_send;
    const std::shared_ptr<CLinkPostbox> m_postbox; // goes with the last link, before the layer ends
};

class CProgramWindows : public ILinkWindows
{
public:
    bool IsWindow(HWND window) override { return ::IsWindow(window); }
    LRESULT Send(HWND window, std::uint32_t message, WPARAM wParam, LPARAM lParam) override
    {
        return ::SendMessage(window, message, wParam, lParam);
    }
    bool Post(HWND window, std::uint32_t message, WPARAM wParam, LPARAM lParam) override
    {
        return ::PostMessage(window, message, wParam, lParam);
    }

    std::unique_ptr<IWorkerSend> CreateWorkerSend() override
    {
        auto postbox = GetPostbox();
        if (!postbox) {
            postbox = std::make_shared<CLinkPostbox>();
            std::lock_guard lock(m_lock);
            m_postbox = postbox;
        }
        return std::make_unique<CWindowSend>(std::move(postbox));
    }

    void RunLater(std::function<void()> work) override
    {
        if (const auto postbox = GetPostbox())
            postbox->Add(std::move(work));
    }

private:
    std::shared_ptr<CLinkPostbox> GetPostbox()
    {
        std::lock_guard lock(m_lock);
        return m_postbox.lock();
    }

    std::mutex m_lock;
    std::weak_ptr<CLinkPostbox> m_postbox;
};

CProgramWindows g_programWindows;
std::atomic<ILinkWindows*> g_windows = &g_programWindows;

} // namespace

ILinkWindows& LinkWindows() { return *g_windows; }
void SetLinkWindows(ILinkWindows* windows) { g_windows = windows ? windows : &g_programWindows; }
