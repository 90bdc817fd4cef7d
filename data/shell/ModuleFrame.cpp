/*
 * Links the main frame with outside modules and the trade client. WindowProc connects the services
 * when the window is made, clears them when it goes, and refreshes the polled quotes by a timer.
 * Commands that the base class leaves alone are tried in OnCmdMsg, first with the trade client and
 * then as module links.
 */
#include "data/shell/ModuleFrame.h"

#include "data/bridge/ModuleCallbacks.h"
#include "data/bridge/ModuleServices.h"
#include "data/ids/Messages.h"
#include "data/pages/UnitView.h"
#include "data/shell/KeyWizard.h"
#include "data/shell/ModuleLinks.h"
#include "data/shell/Openers.h"
#include "data/store/settings/GlobalState.h"
#include "modules/api/TradeRecords.h"

BEGIN_MESSAGE_MAP(CModuleFrame, CMDIFrameWnd)
    ON_MESSAGE(WM_MODULE_COMMAND, OnModuleCommand)
    ON_MESSAGE(WM_TRADE_NOTIFY, OnTradeNotify)
END_MESSAGE_MAP()

static void TellClientProgram(std::uint32_t message, WPARAM wParam)
{
    constexpr struct
    {
        std::uint32_t message;
        WPARAM command; // of the system
        ClientNotice notice;
    } notices[] = {
        { WM_SIZE, 0, FrameResized }, { WM_MOVE, 0, FrameMoved },
        { WM_SYSCOMMAND, SC_MINIMIZE, FrameMinimized }, { WM_SYSCOMMAND, SC_MAXIMIZE, FrameZoomed }, { WM_SYSCOMMAND, SC_RESTORE, FrameRestored },
    };
    for (const auto& one : notices) {
        // A command of 0 fits whatever wParam is: each WM_SIZE gives FrameResized, while
        // SC_RESTORE gives only FrameRestored.
        if (one.message == message && (!one.command || one.command == wParam))
            BroadcastZmrbClientMessage(one.notice);
    }
}

LRESULT CModuleFrame::WindowProc(std::uint32_t message, WPARAM wParam, LPARAM lParam)
{
    constexpr unsigned polledPeriod = 5000;
    // This runs before the base class handles the message, so the services are already there while
    // it creates the frame.
    if (message == WM_CREATE) {
        ConnectModuleServices();
        CTradeCommands::ReadClient();
        SetTimer(PolledTimer, polledPeriod);
    } else if (message == WM_DESTROY) {
        g_moduleServices = {};
        CTradeCommands::ForgetClient();
    } else if (message == WM_TIMER && wParam == PolledTimer) {
        RefreshPolledQuotes(m_hWnd);
        return 0;
    }
    const LRESULT result = CMDIFrameWnd::WindowProc(message, wParam, lParam);
    // The base class has handled the message by now, so the notice comes after the change.
    if (g_state.isFrameRunning)
        TellClientProgram(message, wParam);
    return result;
}

bool CModuleFrame::HasModuleTarget(int command) { return CTradeCommands::Offers(command) || HasModuleLink(command); }

bool CModuleFrame::OnCmdMsg(int id, int code, CCmdUI* ui)
{
    if (CMDIFrameWnd::OnCmdMsg(id, code, ui))
        return true;
    if (code != 0 || !HasModuleTarget(id))
        return false;
    // With a ui object the question is only whether the command is available, so nothing may be
    // run.
    if (ui)
        ui->Enable(true);
    else if (CTradeCommands::Offers(id))
        m_trade.Run(id);
    else
        OpenModuleLink(id, this);
    return true;
}

LRESULT CModuleFrame::OnModuleCommand(WPARAM wParam, LPARAM) { return RunModuleCommand(wParam); }

LRESULT CModuleFrame::OnTradeNotify(WPARAM what, LPARAM lParam)
{
    if (what == TradeOptionsChanged) {
        // The client is read first, because the shortcuts are filled again after its options have
        // changed.
        CTradeCommands::ReadClient();
        FillIndicatorShortcuts(); // the wizard's keys for orders
    } else {
        SendToUnitViews(WM_TRADE_NOTIFY, what, lParam); // panels and charts show the user's orders and deals
        if (CView* quotes = FindOpenView("Grid"))       // and the list of what he holds
            quotes->SendMessage(WM_TRADE_NOTIFY, what, lParam);
    }
    return 0;
}
