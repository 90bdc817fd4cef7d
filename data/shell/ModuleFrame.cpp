#include "data/shell/ModuleFrame.h"

#include "data/bridge/ModuleCallbacks.h"
#include "data/bridge/ModuleServices.h"
#include "data/pages/ComView.h"
#include "data/pages/ViewList.h"
#include "data/shell/ModuleLinks.h"
#include "data/store/GlobalState.h"
#include "modules/tradecore/TradeRecords.h"

BEGIN_MESSAGE_MAP(CModuleFrame, CMDIFrameWnd)
    ON_MESSAGE(WM_MODULE_COMMAND, OnModuleCommand)
    ON_MESSAGE(WM_TRADE_NOTIFY, OnTradeNotify)
    ON_COMMAND_RANGE(CommandBlockToTrade, CommandBlockFromTrade, OnModuleLink)
    ON_UPDATE_COMMAND_UI_RANGE(CommandBlockToTrade, CommandBlockFromTrade, OnUpdateModuleLink)
    ON_COMMAND_RANGE(CommandCompanyPage, CommandCompanyPage, OnModuleLink)
    ON_UPDATE_COMMAND_UI_RANGE(CommandCompanyPage, CommandCompanyPage, OnUpdateModuleLink)
    ON_COMMAND_RANGE(CommandCenterPage, CommandTradingTimes, OnModuleLink)
    ON_UPDATE_COMMAND_UI_RANGE(CommandCenterPage, CommandTradingTimes, OnUpdateModuleLink)
END_MESSAGE_MAP()

LRESULT CModuleFrame::WindowProc(std::uint32_t message, WPARAM wParam, LPARAM lParam)
{
    constexpr WPARAM polledTimer = 4080;
    constexpr unsigned polledPeriod = 5000;
    if (message == WM_CREATE) {
        ConnectModuleServices();
        SetTimer(polledTimer, polledPeriod);
    } else if (message == WM_DESTROY) {
        g_moduleServices = {};
    } else if (message == WM_TIMER && wParam == polledTimer) {
        RefreshPolledQuotes(m_hWnd);
        return 0;
    }
    const LRESULT result = CMDIFrameWnd::WindowProc(message, wParam, lParam);
    if (g_state.isFrameRunning) {
        if (message == WM_SIZE)
            BroadcastZmrbClientMessage(FrameResized);
        else if (message == WM_MOVE)
            BroadcastZmrbClientMessage(FrameMoved);
        else if (message == WM_SYSCOMMAND && wParam == SC_RESTORE)
            BroadcastZmrbClientMessage(FrameRestored);
    }
    return result;
}

LRESULT CModuleFrame::OnModuleCommand(WPARAM wParam, LPARAM) { return RunModuleCommand(wParam); }

// Charts and lists show the user's orders anew.
LRESULT CModuleFrame::OnTradeNotify(WPARAM wParam, LPARAM lParam)
{
    for (CComView* page : g_viewList.GetViews<CComView>())
        page->PostMessage(WM_TRADE_NOTIFY, wParam, lParam);
    return 0;
}

void CModuleFrame::OnModuleLink(int id) { OpenModuleLink(id, this); }
void CModuleFrame::OnUpdateModuleLink(CCmdUI* ui) { ui->Enable(HasModuleLink(ui->m_nID)); }
