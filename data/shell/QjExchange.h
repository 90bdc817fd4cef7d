#pragma once

// What the program does with the notices of the messaging module, and the window that the module shows its tree in.

#include "platform/ui/Wnd.h"

void HandleQjNotify(int code, int value); // QjShowMainWindow, QjRecordArrived

class CQJTree : public CWnd
{
public:
    bool PreTranslateMessage(MSG* message) override;

protected:
    LRESULT WindowProc(std::uint32_t message, WPARAM wParam, LPARAM lParam) override;
};
