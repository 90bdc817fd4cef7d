#pragma once

// A worker that sleeps for an interval, has a function called on the thread that started it, waits for that, and sleeps again.

#include "platform/ui/Wnd.h"

#include <condition_variable>
#include <thread>

class FrameThread
{
public:
    explicit FrameThread(std::function<void()> onTimer) { m_door.onTimer = std::move(onTimer); }
    ~FrameThread() { Stop(); }

    void Start(std::chrono::milliseconds interval); // one that runs begins its sleep anew
    void Stop();                                    // the thread has ended afterwards; also from within the function

private:
    // Brings the worker's calls to the control's thread.
    struct Door : CWnd
    {
        LRESULT WindowProc(std::uint32_t message, WPARAM wParam, LPARAM lParam) override;
        std::function<void()> onTimer;
    };

    void Run(HWND door);

    Door m_door;
    CWorkerSend m_sender;
    std::thread m_thread;
    std::mutex m_guard;
    std::condition_variable m_changed;
    std::chrono::milliseconds m_interval {};
    bool m_isRunning = false;
    bool m_hasNewInterval = false;
};
