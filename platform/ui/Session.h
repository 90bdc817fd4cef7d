#pragma once

// The desktop session that the program runs in: its screens and its end.

#include "platform/base/Geometry.h"

CRect GetSecondWorkArea(); // of the screen beside the first one; where there is none, of the first

// The end of the session, "kill" and Ctrl+C become a quit message: all loops end, and the program saves and leaves.
void QuitOnSignals();
