#pragma once

#include "platform/ui/Message.h"

HWND GetWaitingDialog();    // for an answer, whatever is in front; 0: none
bool IsWaitingDialogUsed(); // a key or the mouse was pressed since it opened

// For a dialog that ends, or finishes its work, by itself: one opened from it would hold it, and its owner, until somebody comes to
// close it.
void CancelDialogsAbove(HWND dialog); // all that have opened since it did and wait for an answer
void CancelDialogsOf(HWND owner);     // only those that it owns
