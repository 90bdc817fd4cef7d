#pragma once

// The desktop session that the program runs in: its screens, its user and its end.

#include "platform/base/Geometry.h"

class CWnd;

CRect GetSecondWorkArea(); // of the screen beside the first one; where there is none, of the first

std::uint64_t GetIdleMilliseconds();   // since the user last touched mouse or keyboard in this program
void PutBehindAll(const CWnd& window); // also behind the windows of other programs

// The end of the session, "kill" and Ctrl+C become a quit message: all loops end, and the program saves and leaves.
void QuitOnSignals();
