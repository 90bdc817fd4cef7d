#include "data/quote/RequestPacing.h"

#include <algorithm>

static constexpr std::uint64_t LongestPause = 3000; // of background requests, whatever else is to be answered

void CRequestPacing::Reset()
{
    std::lock_guard lock(m_lock);
    m_queuedReady = m_immediateReady = true;
    m_isRefreshing = false;
    m_outstanding = 0;
    m_page = PageState::Idle;
}

bool CRequestPacing::IsQueuedReady(std::uint64_t now)
{
    std::lock_guard lock(m_lock);
    return m_queuedReady || now - m_queuedAt > LostAfter;
}

void CRequestPacing::QueuedSent(std::uint64_t now)
{
    std::lock_guard lock(m_lock);
    m_queuedReady = false;
    m_queuedAt = now;
}

void CRequestPacing::QueuedAnswered()
{
    std::lock_guard lock(m_lock);
    m_queuedReady = true;
}

bool CRequestPacing::MaySendImmediate(bool background, std::uint64_t now)
{
    std::lock_guard lock(m_lock);
    DropLost(now);
    return m_outstanding < MostImmediate && (!background || MayRefresh(now));
}

bool CRequestPacing::IsRefreshOverdue(std::uint64_t now)
{
    std::lock_guard lock(m_lock);
    return now - m_refreshAt > LongestPause;
}

bool CRequestPacing::MayRefresh(std::uint64_t now) const
{
    return m_immediateReady && (!m_isRefreshing || now - m_refreshAt > LongestPause);
}

void CRequestPacing::ImmediateSent(bool background, std::uint64_t now)
{
    std::lock_guard lock(m_lock);
    m_immediateReady = false;
    if (background) {
        m_isRefreshing = true;
        m_refreshAt = now;
    }
    if (m_outstanding < static_cast<int>(m_immediateAt.size()))
        m_immediateAt[static_cast<size_t>(m_outstanding++)] = now;
}

void CRequestPacing::ImmediateAnswered(bool background)
{
    std::lock_guard lock(m_lock);
    m_immediateReady = true;
    m_isRefreshing &= !background;
    if (m_outstanding == 0)
        return; // the late reply to a request that was given up
    std::copy(m_immediateAt.begin() + 1, m_immediateAt.begin() + m_outstanding, m_immediateAt.begin());
    --m_outstanding;
}

CRequestPacing::Page CRequestPacing::AskForPage(bool background, std::uint64_t now)
{
    std::lock_guard lock(m_lock);
    DropLost(now);
    if (background)
        return MayRefresh(now) ? Page::SendNow : Page::Refuse;
    if (m_outstanding >= MostWithPages)
        return Page::Refuse;
    if (m_page == PageState::Idle)
        return Page::SendNow;
    if (m_page == PageState::Sent)
        m_page = PageState::SentAndWaiting;
    return Page::Keep;
}

void CRequestPacing::PageSent(bool background, std::uint64_t now)
{
    ImmediateSent(background, now);
    if (background)
        return;
    std::lock_guard lock(m_lock);
    m_page = PageState::Sent;
    m_pageAt = now;
}

void CRequestPacing::PageAnswered()
{
    std::lock_guard lock(m_lock);
    m_page = m_page == PageState::SentAndWaiting || m_page == PageState::Waiting ? PageState::Waiting : PageState::Idle;
}

bool CRequestPacing::IsPageDue(std::uint64_t now)
{
    std::lock_guard lock(m_lock);
    DropLost(now);
    return m_page == PageState::Waiting;
}

void CRequestPacing::ResetPage()
{
    std::lock_guard lock(m_lock);
    m_page = PageState::Idle;
}

void CRequestPacing::DropLost(std::uint64_t now)
{
    const auto end = m_immediateAt.begin() + m_outstanding;
    const auto alive = std::find_if(m_immediateAt.begin(), end, [&](std::uint64_t at) { return now - at <= LostAfter; });
    if (alive != m_immediateAt.begin()) {
        std::copy(alive, end, m_immediateAt.begin());
        m_outstanding = static_cast<int>(end - alive);
        m_immediateReady |= m_outstanding == 0;
    }
    if (m_page == PageState::Sent && now - m_pageAt > LostAfter)
        m_page = PageState::Idle;
    if (m_page == PageState::SentAndWaiting && now - m_pageAt > LostAfter)
        m_page = PageState::Waiting;
}
