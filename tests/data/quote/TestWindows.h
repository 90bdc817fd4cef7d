/*
 * Replaces the window system by a map from handles to functions and a queue of work. Worker
 * threads add to the queue, and the test's thread empties it while it waits in RunUntil, which is
 * where posted messages reach their functions. The queue has a lock and the map has none, so
 * windows are to be added, removed and called on the test's thread. A worker's own Send blocks
 * until its call has run or is cancelled, so the test must keep the queue going.
 */
#pragma once

// Windows for the links without a screen: the test's own thread is the user-interface thread, and a window is a function.

#include "data/quote/LinkWindows.h"
#include "modules/utilkit/Network.h"

#include <condition_variable>
#include <deque>
#include <map>
#include <mutex>
#include <thread>

class CTestWindows : public ILinkWindows
{
public:
    using Handler = std::function<LRESULT(std::uint32_t message, WPARAM wParam, LPARAM lParam)>;

    CTestWindows() { SetLinkWindows(this); }
    ~CTestWindows() override { SetLinkWindows(nullptr); }

    HWND Add(Handler handler)
    {
        m_handlers[++m_last] = std::move(handler);
        return m_last;
    }
    void Remove(HWND window) { m_handlers.erase(window); }

    // Handles what was posted and sent until something is true; false when that takes too long.
    bool RunUntil(const std::function<bool()>& isTrue, int milliseconds = 60000)
    {
        const auto end = network::In(milliseconds);
        while (!isTrue()) {
            std::function<void()> work;
            {
                std::unique_lock lock(m_lock);
                // Slices of 5 ms let isTrue be asked again even when its answer changes without
                // new work. The time limit is looked at only when nothing is waiting.
                if (!m_changed.wait_until(lock, std::min(end, network::In(5)), [&] { return !m_waiting.empty(); })) {
                    if (network::Clock::now() >= end)
                        return false;
                    continue;
                }
                work = std::move(m_waiting.front());
                m_waiting.pop_front();
            }
            // Runs without the lock, because the work may itself call RunLater, which takes it.
            work();
        }
        return true;
    }
    void RunFor(int milliseconds)
    {
        RunUntil([] { return false; }, milliseconds);
    }

    bool IsWindow(HWND window) override { return m_handlers.contains(window); }
    LRESULT Send(HWND window, std::uint32_t message, WPARAM wParam, LPARAM lParam) override
    {
        const auto found = m_handlers.find(window);
        if (found == m_handlers.end())
            return 0;
        const auto handler = found->second; // it may remove itself
        return handler(message, wParam, lParam);
    }
    bool Post(HWND window, std::uint32_t message, WPARAM wParam, LPARAM lParam) override
    {
        RunLater([=, this] { Send(window, message, wParam, lParam); });
        return true;
    }
    void RunLater(std::function<void()> work) override
    {
        {
            std::lock_guard lock(m_lock);
            m_waiting.push_back(std::move(work));
        }
        m_changed.notify_all();
    }
    std::unique_ptr<IWorkerSend> CreateWorkerSend() override { return std::make_unique<CSend>(*this); }

private:
    class CSend : public IWorkerSend
    {
    public:
        explicit CSend(CTestWindows& windows) : m_windows(windows) {}

        bool Send(HWND window, std::uint32_t message, WPARAM wParam, LPARAM lParam) override
        {
            // The copy keeps this call on its own state when Reset puts a new one in place, so a
            // cancelled call stays cancelled.
            const auto state = m_state;
            std::unique_lock lock(state->lock);
            if (state->isCancelled)
                return false;
            // The number is given and the work queued under one lock, so calls run in the order of
            // their numbers: call 3 is over once done is 3.
            const int call = ++state->sent;
            m_windows.RunLater([state, call, window, message, wParam, lParam, &windows = m_windows] {
                {
                    // A call cancelled while it was queued no longer reaches the window. The lock
                    // is let go during the window's function, so that Cancel need not wait for it.
                    std::lock_guard guard(state->lock);
                    if (state->isCancelled)
                        return;
                }
                windows.Send(window, message, wParam, lParam);
                std::lock_guard guard(state->lock);
                state->done = call;
                state->changed.notify_all();
            });
            state->changed.wait(lock, [&] { return state->isCancelled || state->done >= call; });
            return !state->isCancelled;
        }
        void Cancel() override
        {
            std::lock_guard lock(m_state->lock);
            m_state->isCancelled = true;
            m_state->changed.notify_all();
        }
        void Reset() override { m_state = std::make_shared<State>(); }

    private:
        struct State
        {
            std::mutex lock;
            std::condition_variable changed;
            bool isCancelled = false;
            int sent = 0;
            int done = 0;
        };
        CTestWindows& m_windows;
        std::shared_ptr<State> m_state = std::make_shared<State>();
    };

    std::map<HWND, Handler> m_handlers;
    HWND m_last = 100;
    std::mutex m_lock;
    std::condition_variable m_changed;
    std::deque<std::function<void()>> m_waiting;
};
