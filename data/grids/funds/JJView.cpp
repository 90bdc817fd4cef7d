#include "data/grids/funds/JJView.h"

#include "data/frame/FrameCommand.h"
#include "data/grids/GridMessages.h"
#include "data/ids/FrameCommands.h"
#include "data/ids/GridCommands.h"
#include "data/pages/PageServices.h"
#include "data/pages/unit/UnitPaint.h"
#include "data/quote/RefreshQueue.h"
#include "data/store/settings/GlobalState.h"
#include "data/store/settings/UserSettings.h"
#include "data/store/table/DsMarkets.h"

namespace
{

constexpr const char* pageName = "Jj";
constexpr const char* pageTitle = "基金分析";

const bool registered = RegisterWindowClass<CJJView>("CJJView");

// If the second host has quotes of all funds, its list is opened instead of this page.
const FrameCommand opensFunds(CommandFundPlatform, [](CWnd&) {
    const bool hasQuotes = g_state.hasExtendedMarkets && g_dsOptions.hasFunds;
    CView* page = ActivateViewByName(hasQuotes ? "Grid" : pageName);
    if (page && hasQuotes)
        page->SendMessage(WM_COMMAND, CommandOpenEndFunds);
    else if (page)
        page->SendMessage(WM_HOSTVIEW_OPEN);
});

// The shares that funds hold most. No quote list shows them, so this always opens the page.
const FrameCommand opensHeavyHoldings(CommandLastFundPane, [](CWnd&) {
    if (CView* page = ActivateViewByName(pageName))
        page->SendMessage(WM_COMMAND, CommandLastFundPane);
});
const MenuEntry heavyHoldingsEntry(CommandLastFundPane, "基金重仓品种", CommandFundPlatform);

} // namespace

BEGIN_MESSAGE_MAP(CJJView, CTablePage)
    ON_WM_CREATE()
    ON_WM_SIZE()
    ON_WM_TIMER()
    ON_WM_KEYDOWN()
    ON_WM_LBUTTONDOWN()
    ON_WM_LBUTTONDBLCLK()
    ON_WM_RBUTTONUP()
    ON_WM_MOUSEWHEEL()
    ON_COMMAND_RANGE(CommandFirstFundPane, CommandLastFundPane, OnPane)
    ON_COMMAND_RANGE(CommandOpen, CommandOpen, OnGridCommand)
    ON_COMMAND_RANGE(CommandTopHoldings, CommandHoldingFunds, OnGridCommand)
    ON_COMMAND_RANGE(CommandOpenTopHolding, CommandOpenTopHolding, OnGridCommand)
    ON_COMMAND(CommandAutoPage, OnAutoPage)
    ON_UPDATE_COMMAND_UI(CommandAutoPage, OnUpdateAutoPage)
END_MESSAGE_MAP()

CJJView::CJJView() : CTablePage({ pageName, pageTitle, pageTitle }) {}

int CJJView::OnCreate(CREATESTRUCT*)
{
    OnSettingsChanged();
    return m_grid.CreateControls(this) ? 0 : -1;
}

void CJJView::OnInitialUpdate()
{
    CTablePage::OnInitialUpdate();
    m_grid.SetPane(CFundPlatformGrid::OpenEndPane);
}

void CJJView::OnActivateView(bool activate, CView* activated, CView* deactivated)
{
    CTablePage::OnActivateView(activate, activated, deactivated);
    if (activate)
        m_grid.FollowQuotes();
}

int CJJView::GetToolBar() const
{
    constexpr int fundButtons = 13;
    return fundButtons;
}

int CJJView::GetCurrentStock()
{
    const CodeRecord* code = m_grid.GetCurrentCode();
    return code ? g_stockTable->GetGlobalIndex(code) : -1;
}

bool CJJView::RefreshLook()
{
    m_grid.ResetScrollBars();
    Invalidate();
    return true;
}

LRESULT CJJView::WindowProc(std::uint32_t message, WPARAM wParam, LPARAM lParam)
{
    switch (message) {
    case WM_VRLN_HSCROLL: m_grid.ScrollToColumn(static_cast<int>(wParam)); return 1;
    case WM_VRLN_VSCROLL: m_grid.ScrollToRow(static_cast<int>(wParam)); return 1;
    case WM_UNIT_REPAINTALL: return RefreshLook();
    case WM_PAGE_RELOAD:
    case WM_QUOTES_REFRESHED: m_grid.FollowQuotes(); return 1;
    case WM_HOSTVIEW_OPEN:
        if (wParam == 0)
            m_grid.SetPane(-1);
        return wParam == 0;
    default: return CTablePage::WindowProc(message, wParam, lParam);
    }
}

// ---- Input

bool CJJView::OnPageKey(const MSG& message)
{
    const WPARAM key = message.wParam;
    if (message.message == WM_CHAR && key == '-')
        return PostMessage(WM_COMMAND, CommandAutoPage);
    if (message.message != WM_KEYDOWN)
        return false;
    if (key == VK_RETURN) {
        m_grid.ShowHoldings();
        return true;
    }
    if (key != VK_TAB || IsKeyDown(VK_CONTROL))
        return false;
    if (!IsMainMenuPopupOpen())
        m_grid.ProcessMsg(WM_KEYDOWN, key, 0);
    return true;
}

void CJJView::OnLButtonDown(unsigned, CPoint at)
{
    SetFocus();
    m_isAutoPageOn = m_isAutoPageOn && !m_grid.IsInRows(at); // the user wants to see this one
    m_grid.OnLButtonDown(at);
}

void CJJView::OnLButtonDblClk(unsigned, CPoint at)
{
    m_grid.OnLButtonDown(at);
    if (m_grid.IsInRows(at))
        m_grid.ShowHoldings();
}

bool CJJView::OnMouseWheel(unsigned, short delta, CPoint)
{
    m_grid.OnKeyDown(delta < 0 ? VK_DOWN : VK_UP);
    return true;
}

void CJJView::OnAutoPage() { m_isAutoPageOn = !m_isAutoPageOn && ConfirmAutoPageTurn(this); }

void CJJView::OnTimer(std::uintptr_t)
{
    if (m_isAutoPageOn && !IsBelowMenuOrDialog(*this))
        m_grid.NextPageWrap();
    if (g_viewList.ActiveView() == this)
        m_grid.AskForQuotes();
}
