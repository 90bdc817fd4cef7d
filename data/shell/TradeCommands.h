#pragma once

// The main frame's commands that go to the trade client. Orders are for the instrument in front.

#include "data/shell/TradeWnd.h"

class CTradeCommands
{
public:
    explicit CTradeCommands(CWnd& frame) : m_frame(frame) {}

    // What the client can do and what the user has chosen in it, for menus, panels and the keyboard wizard.
    static void ReadClient();
    static void ForgetClient();

    static bool Offers(int command); // it is one of these, and the client serves it
    void Run(int command);

private:
    bool ShowWindow(); // false: the user didn't sign in
    void ShowOrders();
    void CancelAll();

    CWnd& m_frame;
    std::unique_ptr<CTradeWnd> m_window;
};
