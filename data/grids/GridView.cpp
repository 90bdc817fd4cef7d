/*
 * Binds the page's window to the unit that does the showing. WindowProc gives the messages listed
 * in unitMessages straight to the unit and lets others go on to the message map, whose handlers
 * mostly call the unit in turn. For quotes, OnGetRequestId gives out an id and remembers it, and
 * OnQuoteReply passes a reply on only if it bears a remembered id. Keys and commands for the
 * marked share first fix the mark with StayWithCurrent.
 */
#include "data/grids/GridView.h"

#include "data/frame/FrameCommand.h"
#include "data/frame/Links.h"
#include "data/grids/KeptList.h"
#include "data/ids/FrameCommands.h"
#include "data/ids/GridCommands.h"
#include "data/ids/Messages.h"
#include "data/pages/PageServices.h"
#include "data/quote/LinkSupervisor.h"
#include "data/quote/RefreshQueue.h"
#include "data/store/blocks/BlockCategories.h"
#include "platform/base/Text.h"

namespace
{

const bool registered = RegisterWindowClass<CGridView>("CGridView");
const MenuEntry autoPageEntry(CommandAutoPage, "自动换页\t-", CommandNextColumns); // of every page that can turn

// All grids count together, so that none takes the reply to another's question.
std::uint16_t g_requestCounter = 0;

// What is listed here ends in WindowProc, so an entry for it in the message map would have no
// effect. WM_TIMER is left to the map, because OnTimer first has to look whether the page is
// active.
constexpr std::uint32_t unitMessages[] = {
    WM_VRLN_HSCROLL, WM_VRLN_VSCROLL, WM_GRID_RELOAD, WM_GRID_COLUMNS_RESET, WM_GRID_SHOWCATEGORY, WM_PAGE_FUNCTION, WM_REFRESH_VIEWS, WM_UNIT_REPAINTALL,
    WM_GRID_SYNCTABS, WM_GRID_RESETTABS, WM_GRID_DEFAULTTAB, WM_GRID_RETURN, WM_GRID_TABITEM, WM_GRID_TABPAGE, WM_GRID_PANENOTICE, WM_GRID_SHOWLIST, WM_GRID_REFRESHPANE,
    WM_GRID_LISTREADY, WM_FORWARD_TO_GRID, WM_GRID_OPENBLOCK, WM_HEADERS_REFRESHED,
    WM_GRID_BLOCKCMD, WM_LBUTTONDOWN, WM_LBUTTONUP, WM_LBUTTONDBLCLK, WM_RBUTTONUP, WM_PAGE_RELOAD, WM_MOUSEMOVE, WM_QUOTES_REFRESHED, WM_STATISTICS_REFRESHED,
    WM_UNIT_INFONOTIFY,
};

} // namespace

BEGIN_MESSAGE_MAP(CGridView, CTablePage)
    ON_WM_CREATE()
    ON_WM_SIZE()
    ON_WM_TIMER()
    ON_WM_KEYDOWN()
    ON_WM_MOUSEWHEEL()
    ON_MESSAGE(WM_SET_REQUEST_VIEW, OnGetRequestId)
    ON_MESSAGE(WM_QUOTE_REPLY, OnQuoteReply)
    ON_MESSAGE(WM_GRID_TITLECHANGED, OnTitleChanged)
END_MESSAGE_MAP()

CGridView::CGridView() : CTablePage({ "Grid", "行情图", "行情报价" }), m_unit(std::make_unique<CHqGridUnit>(nullptr)) {}

int CGridView::OnCreate(CREATESTRUCT*)
{
    // The call names the base class, because this class's own version would send WM_PAGE_RELOAD to
    // a unit that is only created in the next line.
    CTablePage::OnSettingsChanged();
    return m_unit->Create(false, this, 0) ? 0 : -1;
}

void CGridView::OnInitialUpdate()
{
    CTablePage::OnInitialUpdate();
    const bool beginsWithFavorites = GetGridOptions().hasMarketMenu || GetGridOptions().joinsMarkets;
    m_unit->SwitchCategory(
        beginsWithFavorites ? CategoryChoice { CategoryFavorites, -1 } : ClampStartCategory(GetKeptList(ListKeeper::Grid)));
}

void CGridView::OnActivateView(bool activate, CView* activated, CView* deactivated)
{
    CTablePage::OnActivateView(activate, activated, deactivated);
    if (activate)
        m_unit->Activate();
}

void CGridView::OnSize(unsigned, int width, int height)
{
    // A minimized window reports 0 by 0, and the unit then keeps its last place. Otherwise the
    // width travels in the low word, the height in the high one.
    if (width > 0 && height > 0)
        m_unit->ProcessMsg(WM_UNIT_PLACE, 0, MAKELPARAM(width, height));
}

void CGridView::OnMarketsChanged()
{
    // Both are sent, not posted, so the unit has dealt with the tabs before it is told to reload.
    SendMessage(WM_GRID_RESETTABS);
    SendMessage(WM_GRID_RELOAD);
}

void CGridView::OnSettingsChanged()
{
    CTablePage::OnSettingsChanged();
    SendMessage(WM_PAGE_RELOAD);
}

bool CGridView::OpenCurrentInChart()
{
    m_unit->OpenCurrent(false);
    return true;
}

bool CGridView::RefreshLook()
{
    m_unit->Refresh();
    Invalidate();
    return true;
}

void CGridView::OnTimer(std::uintptr_t timer)
{
    if (g_viewList.ActiveView() == this)
        m_unit->ProcessMsg(WM_TIMER, timer, 0);
}

// ---- Input

void CGridView::OnKeyDown(unsigned key, unsigned, unsigned) { m_unit->OnKeyDown(static_cast<int>(key)); }

bool CGridView::OnMouseWheel(unsigned, short delta, CPoint)
{
    m_unit->OnKeyDown(delta < 0 ? VK_NEXT : VK_PRIOR);
    return true;
}

// What begins here may be an order for the marked share: between its keys the host may tell that another one stands there.
bool CGridView::PreTranslateMessage(MSG* message)
{
    if (message->message == WM_CHAR && message->wParam > VK_SPACE)
        m_unit->GetGrid().StayWithCurrent();
    return CTablePage::PreTranslateMessage(message);
}

bool CGridView::OnPageKey(const MSG& message)
{
    if (message.message == WM_CHAR)
        return m_unit->ProcessMsg(WM_CHAR, message.wParam, 0);
    return message.message == WM_KEYDOWN && message.wParam == VK_ESCAPE && m_unit->ReturnToFirstTab();
}

LRESULT CGridView::WindowProc(std::uint32_t message, WPARAM wParam, LPARAM lParam)
{
    if (std::find(std::begin(unitMessages), std::end(unitMessages), message) != std::end(unitMessages)) {
        m_unit->ProcessMsg(message, wParam, lParam);
        return 1;
    }
    // Here the sender needs the unit's answer. In the list above it would get 1 instead.
    if (message == WM_FETCH_BROWSE_LIST)
        return m_unit->ProcessMsg(message, wParam, lParam);
    return CView::WindowProc(message, wParam, lParam);
}

// ---- Quotes

LRESULT CGridView::OnGetRequestId(WPARAM, LPARAM)
{
    // The ids go round in 16 places: the question with count 16 overwrites that with count 0. A
    // reply to a question older than the last 16 is therefore dropped.
    return m_requestIds[m_requestCount++ % m_requestIds.size()] = MakeRequestId(&g_requestCounter, KindActiveView);
}

LRESULT CGridView::OnQuoteReply(WPARAM channel, LPARAM)
{
    // Channels 0 and 1 index g_replies, and others count as id 0. That is refused before the
    // search, because unused places in m_requestIds are 0 too and would match.
    const std::uint16_t answered = channel <= 1 ? g_replies[channel].header.requestId : std::uint16_t {};
    if (answered && std::find(m_requestIds.begin(), m_requestIds.end(), answered) != m_requestIds.end())
        m_unit->OnQuoteReply(static_cast<int>(channel));
    return 0;
}

LRESULT CGridView::OnTitleChanged(WPARAM, LPARAM)
{
    g_viewList.SetViewTitle(m_unit->GetShownTitle(), this);
    return 0;
}

// ---- Commands

static const LinkCommand showsTabs("HQGUI_", [](std::string_view number) {
    if (CView* grid = ActivateViewByName("Grid"))
        grid->PostMessage(WM_GRID_DEFAULTTAB, static_cast<WPARAM>(text::ToInt(number)));
});

static bool IsForMarkedShare(int command)
{
    return command == CommandAddToFavorites || (command >= CommandLightningBuy && command <= CommandLastGridTrade);
}

bool CGridView::OnCmdMsg(int id, int code, CCmdUI* ui)
{
    // With ui set the call asks for the state of a menu entry and carries nothing out. So the mark
    // is fixed for a real command alone, and before the unit acts on it.
    if (code == 0 && !ui && IsForMarkedShare(id))
        m_unit->GetGrid().StayWithCurrent();
    return (code == 0 && m_unit->OnCmdMsg(id, code, ui)) || CView::OnCmdMsg(id, code, ui);
}
