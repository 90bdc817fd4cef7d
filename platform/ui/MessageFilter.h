#pragma once

// While it lives it sees input and posted messages before any window does: for loops that pump. The newest is asked first.

#include "platform/ui/Message.h"

#include <functional>

class CMessageFilter
{
public:
    explicit CMessageFilter(std::function<bool(MSG&)> takes); // true: the message goes no further
    ~CMessageFilter();
    CMessageFilter(const CMessageFilter&) = delete;
    CMessageFilter& operator=(const CMessageFilter&) = delete;

    static bool AnyTakes(MSG& message);

private:
    std::function<bool(MSG&)> m_takes;
    const CMessageFilter* m_outer;
};
