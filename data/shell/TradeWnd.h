#pragma once

// The trade client's own windows in a window of their own.

#include "platform/ui/Wnd.h"

#include <memory>

class CTradeWnd : public CWnd
{
public:
    static bool IsOffered(); // this installation has a trade client to sign in to

    // In front, after signing in where nobody has yet; the same as before when the user thinks better of it.
    static void Open(std::unique_ptr<CTradeWnd>& window, CWnd* frame);

    DECLARE_MESSAGE_MAP()

protected:
    void OnSize(unsigned kind, int width, int height);
    void OnClose();
};
