#pragma once

// For a dialog that ends, or finishes its work, by itself: one opened from it would hold it, and its owner, until somebody comes to
// close it.

#include "platform/ui/Message.h"

void CancelDialogsAbove(HWND dialog); // all that have opened since it did and wait for an answer
void CancelDialogsOf(HWND owner);     // only those that it owns
