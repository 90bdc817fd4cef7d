#pragma once

// How much a link may have on its way: one queued request, a few immediate ones, one page request. A reply that never
// comes counts as lost after 20 seconds, so nothing waits for it for good. Times are milliseconds of GetTickCount.

#include "platform/base/Clock.h"

#include <array>
#include <cstdint>
#include <mutex>

class CRequestPacing
{
public:
    static constexpr std::uint64_t LostAfter = 20000;
    static constexpr int MostImmediate = 5;
    static constexpr int MostWithPages = 8;

    void Reset();

    // Queued requests go one at a time.
    bool IsQueuedReady(std::uint64_t now);
    void QueuedSent(std::uint64_t now);
    void QueuedAnswered();

    // Immediate ones up to the limit; background ones only when the last one has been answered, and one after the other, else what the
    // user opens would wait on a slow host behind what merely refreshes. One without a reply holds up the next for 3 seconds.
    bool MaySendImmediate(bool background, std::uint64_t now);
    void ImmediateSent(bool background, std::uint64_t now);
    void ImmediateAnswered(bool background);
    bool IsRefreshOverdue(std::uint64_t now); // the last background one is long ago

    // Pages: while one is on its way, the newest request waits in the slot.
    enum class Page { Refuse, SendNow, Keep };
    Page AskForPage(bool background, std::uint64_t now);
    void PageSent(bool background, std::uint64_t now);
    void PageAnswered();               // by a reply that was not a background one
    bool IsPageDue(std::uint64_t now); // the waiting request may go
    void ResetPage();

private:
    void DropLost(std::uint64_t now);
    bool MayRefresh(std::uint64_t now) const;

    enum class PageState { Idle, Sent, SentAndWaiting, Waiting };

    std::mutex m_lock;
    bool m_queuedReady = true;
    bool m_immediateReady = true;
    bool m_isRefreshing = false; // a background request is under way
    std::uint64_t m_queuedAt = 0;
    std::uint64_t m_refreshAt = 0;
    std::uint64_t m_pageAt = 0;
    PageState m_page = PageState::Idle;
    std::array<std::uint64_t, 16> m_immediateAt {}; // oldest first
    int m_outstanding = 0;
};
