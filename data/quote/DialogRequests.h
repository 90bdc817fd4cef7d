#pragma once

// Requests of dialogs. The reply comes as WM_QUOTE_REPLY to the window that took the id, or to nobody once that is closed:
//
//     m_requestId = BeginDialogRequest(m_hWnd, KindBrokerSeatDlg, SeatTag);
//     g_quoteProtocol->RequestExt9420(seat);
//     ...
//     if (IsReplyTo(m_requestId, channel)) // else it answers what was asked before

#include "data/quote/QuoteProtocol.h"
#include "platform/base/Types.h"

// The id of the next request. Ids count on from dialog to dialog, so a new one never gets a late reply to its forerunner.
// A dialog that holds units answers WM_SET_REQUEST_VIEW with this; they set their tags themselves.
std::uint16_t TakeDialogRequestId(HWND dialog, WindowKind kind);
std::uint16_t BeginDialogRequest(HWND dialog, WindowKind kind, int tag); // the same, with the routing tag

// The same request once more, as its reply seems to be lost: whichever comes first is the answer.
void RepeatDialogRequest(std::uint16_t requestId, int tag);

bool IsReplyTo(std::uint16_t requestId, int channel);

bool IsDialogKind(int kind);                    // neither the frame's nor that of a page
HWND FindAskingDialog(std::uint16_t requestId); // 0: nobody took it
