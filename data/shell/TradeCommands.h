#pragma once

// The main frame's commands that go to the trade client. Orders are for the instrument in front.

#include "data/records/Records.h"
#include "platform/ui/Wnd.h"

bool HasTradeClient();                                    // this installation has an embedded one to sign in to
bool SignInToTradeClient(CWnd& frame);                    // where nobody has yet; false: the user thinks better of it
const CodeRecord* GetTradedRecord(HWND owner, int index); // null, and the user is told, where the client takes no orders for it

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
    void CancelAll();

    CWnd& m_frame;
};
