/*
 * A worker thread waits out the interval, then sends WM_FRAME_DUE to a popup window, whose
 * procedure runs the function on the thread that called Start. m_guard covers the interval and
 * both flags, and m_changed cuts the wait short when Start or Stop alters them.
 */
#include "gifcanvas/FrameThread.h"

static constexpr std::uint32_t WM_FRAME_DUE = WM_USER;

LRESULT FrameThread::Door::WindowProc(std::uint32_t message, WPARAM wParam, LPARAM lParam)
{
    if (message != WM_FRAME_DUE)
        return CWnd::WindowProc(message, wParam, lParam);
    const auto call = onTimer; // the control may go during the call, and this window with it
    call();
    return 0;
}

void FrameThread::Start(std::chrono::milliseconds interval)
{
    {
        const std::lock_guard lock(m_guard);
        m_interval = interval;
        m_hasNewInterval = m_isRunning = true;
    }
    if (m_thread.joinable())
        return m_changed.notify_one();
    if (!m_door.m_hWnd)
        m_door.Create("", "", WS_POPUP, {}, nullptr, 0);
    m_sender.Reset();
    m_thread = std::thread(&FrameThread::Run, this, m_door.m_hWnd);
}

void FrameThread::Stop()
{
    if (!m_thread.joinable())
        return;
    {
        const std::lock_guard lock(m_guard);
        m_isRunning = false;
    }
    m_changed.notify_one();
    // The worker may be inside Send, waiting for the very function that called Stop; joining
    // without this would then never end.
    m_sender.Cancel();
    m_thread.join();
}

void FrameThread::Run(HWND door)
{
    std::unique_lock lock(m_guard);
    while (m_isRunning) {
        m_hasNewInterval = false;
        if (m_changed.wait_for(lock, m_interval, [this] { return !m_isRunning || m_hasNewInterval; }))
            continue;
        // Start and Stop take m_guard on the other thread, and the function may call either during
        // the send.
        lock.unlock();
        m_sender.Send(door, WM_FRAME_DUE, 0, 0);
        lock.lock();
    }
}
