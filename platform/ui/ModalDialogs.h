#pragma once

#include "platform/ui/Message.h"

HWND GetWaitingDialog();    // for an answer, whatever is in front; 0: none
bool IsWaitingDialogUsed(); // a key or the mouse was pressed since it opened

// To a dialog that waits: the user goes on in the window wParam, by the message lParam; both 0: a notice over the dialog has closed. Not 0:
// it has given itself up.
constexpr std::uint32_t WM_USERGOESON = 0xBFF3;

// For a dialog that ends, or finishes its work, by itself: one opened from it would hold it, and its owner, until somebody comes to
// close it.
void CancelDialogsAbove(HWND dialog); // all that have opened since it did and wait for an answer
void CancelDialogsOf(HWND owner);     // only those that it owns
