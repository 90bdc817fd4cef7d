#pragma once

// Requests of dialogs. The reply comes as WM_QUOTE_REPLY to the window that took the id, or to nobody once that is closed:
//
//     m_requestId = TakeDialogRequestId(m_hWnd, KindBrokerSeatDlg);
//     Ask({ m_requestId, seatTag })->RequestExt9420(seat);
//     ...
//     if (IsReplyTo(m_requestId, channel)) // else it answers what was asked before

#include "data/quote/QuoteProtocol.h"
#include "platform/base/Types.h"

// The id of the next request. Ids count on from dialog to dialog, so a new one never gets a late reply to its forerunner.
// The same id once more repeats a request whose reply seems to be lost: whichever comes first is the answer. A dialog that
// holds units answers WM_SET_REQUEST_VIEW with an id.
std::uint16_t TakeDialogRequestId(HWND dialog, WindowKind kind);

// Runs a function that sends requests in the asker's name.
template <typename Request>
auto Ask(const Asker& asker, const Request& request)
{
    const CAsking asking(asker);
    return request();
}

bool IsReplyTo(std::uint16_t requestId, int channel);

bool IsDialogKind(int kind);                    // neither the frame's nor that of a page
HWND FindAskingDialog(std::uint16_t requestId); // 0: nobody took it
