#pragma once

// The main frame's part for outside modules: their commands, and the quotes that they keep an eye on.

#include "platform/ui/Frame.h"

class CModuleFrame : public CMDIFrameWnd
{
protected:
    LRESULT WindowProc(std::uint32_t message, WPARAM wParam, LPARAM lParam) override;
    LRESULT OnModuleCommand(WPARAM wParam, LPARAM);
    LRESULT OnTradeNotify(WPARAM wParam, LPARAM lParam);
    void OnModuleLink(int id);
    void OnUpdateModuleLink(CCmdUI* ui);
    DECLARE_MESSAGE_MAP()
};
