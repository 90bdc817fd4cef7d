#pragma once

// The main frame's part for outside modules: their commands, the trade client's, and the quotes that they keep an eye on.

#include "data/shell/TradeCommands.h"
#include "platform/ui/Frame.h"

class CModuleFrame : public CMDIFrameWnd
{
public:
    static constexpr int PolledTimer = 4080; // keeps the quotes fresh that modules have asked for

    // These commands stand in no message map: where the installation lacks their module nobody takes them, and no menu shows them.
    static bool HasModuleTarget(int command);
    bool OnCmdMsg(int id, int code, CCmdUI* ui) override;

protected:
    LRESULT WindowProc(std::uint32_t message, WPARAM wParam, LPARAM lParam) override;
    LRESULT OnModuleCommand(WPARAM wParam, LPARAM);
    LRESULT OnTradeNotify(WPARAM what, LPARAM lParam);
    DECLARE_MESSAGE_MAP()

private:
    CTradeCommands m_trade { *this };
};
