#pragma once

// Lost replies to a window that has no 5-second timer: it gets one with each request.
//
//     m_requestId = TakeDialogRequestId(m_hWnd, KindOnlineCountDlg);
//     m_lostReplies.Asked(*this, Ask({ m_requestId, tag })->RequestOnlineCount() != 0);
//     ...
//     if (timer == CLostWindowReplies::Timer && m_lostReplies.IsLost(*this, isWaiting, 0)) // then ask with the same id

#include "data/pages/unit/LostReplies.h"
#include "platform/ui/Wnd.h"

class CLostWindowReplies
{
public:
    static constexpr std::uintptr_t Timer = 1;

    void Asked(CWnd& window, bool isSent)
    {
        constexpr unsigned period = 5000, busyPeriod = 300;
        m_replies.Asked(isSent);
        window.SetTimer(Timer, isSent ? period : busyPeriod);
    }

    bool IsLost(CWnd& window, bool isWaiting, int channel)
    {
        if (!isWaiting)
            window.KillTimer(Timer);
        return m_replies.IsLost(isWaiting, channel);
    }

private:
    CLostReplies m_replies;
};
