/*
 * Keeps the living filters in a chain from newest to oldest; each destructor puts back the one
 * before, so they must die in reverse order.
 */
#include "platform/ui/MessageFilter.h"

#include <utility>

static const CMessageFilter* g_newest = nullptr;

CMessageFilter::CMessageFilter(std::function<bool(MSG&)> takes) : m_takes(std::move(takes)), m_outer(std::exchange(g_newest, this)) {}

CMessageFilter::~CMessageFilter() { g_newest = m_outer; }

bool CMessageFilter::AnyTakes(MSG& message)
{
    for (const CMessageFilter* filter = g_newest; filter; filter = filter->m_outer) {
        if (filter->m_takes(message))
            return true;
    }
    return false;
}
