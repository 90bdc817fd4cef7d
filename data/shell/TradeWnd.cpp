/*
 * Hosts the trade client's windows in one popup that is created at the first Open and afterwards
 * only hidden and shown, so the client keeps its state.
 */
#include "data/shell/TradeWnd.h"

#include "data/bridge/OutsideModules.h"
#include "data/login/LoginDlg.h"
#include "data/login/TradeClient.h"
#include "data/quote/OemOptions.h"

BEGIN_MESSAGE_MAP(CTradeWnd, CWnd)
    ON_WM_SIZE()
    ON_WM_CLOSE()
END_MESSAGE_MAP()

bool CTradeWnd::IsOffered() { return TC_Login && TC_CreateAll && IsPaperTradeOn() && !g_oemOptions.NoJY; }

void CTradeWnd::Open(std::unique_ptr<CTradeWnd>& window, CWnd* frame)
{
    // A cancelled login returns before the window is touched.
    if (!tradeclient::IsLoggedIn()) {
        CLoginDlg login(frame);
        login.startupMode = 0;
        login.tradeLoginOnly = 1;
        if (login.DoModal() != IDOK)
            return;
    }
    // The object can outlive its system window, for instance when the owner frame was destroyed;
    // then both are made anew.
    if (!window || !IsWindow(window->m_hWnd)) {
        constexpr int width = 760, height = 420;
        window = std::make_unique<CTradeWnd>();
        window->Create("Trade", "交易委托", WS_POPUP | WS_CAPTION | WS_SYSMENU | WS_THICKFRAME, CRect(0, 0, width, height), frame, 0);
        window->CenterWindow(frame);
        TC_CreateAll(window->m_hWnd, 0);
    }
    window->ShowWindow(SW_SHOW);
    window->SetForegroundWindow();
}

void CTradeWnd::OnSize(unsigned, int, int)
{
    // The client's entries may be absent, so each is tested before the call.
    if (TC_ArrangeWnd)
        TC_ArrangeWnd(0);
}

// Opened again, it shows what it showed.
void CTradeWnd::OnClose()
{
    if (TC_BeforeHideWT)
        TC_BeforeHideWT();
    ShowWindow(SW_HIDE);
}
