/*
 * Hosts one ranking unit in a floating window and stands between it and the rest of the program.
 * Mouse, arrow keys, painting, timer and replies are passed to the unit through ProcessMsg, while
 * the window itself sees to its place, caption buttons and request id. A category always arrives
 * as a command, from the frame as from the window's own commands, and ends in OnCategory. For each
 * request the window notes when it began and which page was in front, so that the timer doesn't
 * ask again too early.
 */
#include "data/grids/ranking/MultiUnitDlg.h"

#include "data/frame/FrameCommand.h"
#include "data/grids/ranking/ZhSortSetDlg.h"
#include "data/ids/FrameCommands.h"
#include "data/manage/InstrumentListCtrl.h"
#include "data/pages/ChartRouting.h"
#include "data/pages/PageServices.h"
#include "data/pages/UnitView.h"
#include "data/quote/DialogRequests.h"
#include "data/quote/RefreshQueue.h"
#include "data/quote/RequestPacing.h"
#include "data/store/blocks/BlockCategories.h"
#include "data/store/settings/GlobalState.h"
#include "data/store/settings/UserSettings.h"
#include "platform/ui/App.h"
#include "platform/ui/Theme.h"

namespace
{

int RankLayout = Layout3By3; // the next window begins with it

void ShowRankings(CWnd& frame, int category)
{
    // Sent as the command that the window handles itself, so a new window and one already open
    // take the category in the same way.
    if (auto* window = g_modelessDialogs.Show<CMultiUnitDlg>(&frame))
        window->SendMessage(WM_COMMAND, static_cast<WPARAM>(CommandFirstCategoryRanking + category));
}

const FrameCommand ranksShares(CommandRankings, [](CWnd& frame) { ShowRankings(frame, CategoryAShares); });
// These ids count menu places, which GetRankedCategory turns into categories; the ids of the next
// handler hold the category itself, so CommandFirstCategoryRanking + 7 is category 7.
const FrameCommand ranksByMenu({ CommandFirstRanking, CommandLastRanking },
    [](CWnd& frame, int id) { ShowRankings(frame, GetRankedCategory(id - CommandFirstRanking)); });
const FrameCommand ranksByCategory({ CommandFirstCategoryRanking, CommandLastCategoryRanking },
    [](CWnd& frame, int id) { ShowRankings(frame, id - CommandFirstCategoryRanking); });

} // namespace

BEGIN_MESSAGE_MAP(CMultiUnitDlg, CCaptionButtonDlg)
    ON_WM_SIZE()
    ON_WM_PAINT()
    ON_WM_TIMER()
    ON_MESSAGE(WM_SET_REQUEST_VIEW, OnSetRequestView)
    ON_MESSAGE(WM_QUOTE_REPLY, OnQuoteReply)
    ON_MESSAGE(WM_UNIT_LEAVEROW, OnLeaveRow)
    ON_MESSAGE(WM_QUOTES_REFRESHED, OnQuotesRefreshed)
    ON_COMMAND_RANGE(CommandFirstCategoryRanking, CommandLastCategoryRanking, OnCategory)
    ON_COMMAND(CommandRankingSettings, OnSettings)
END_MESSAGE_MAP()

bool CMultiUnitDlg::OnInitDialog()
{
    CCaptionButtonDlg::OnInitDialog();
    // Kept as the measure for later changes of width, so it has to be read before the window is
    // resized.
    InitialRect = GetClientRect();
    const UnitCreateBlock block { .Host = this, .UnitTable = &m_units, .Type = ZHSORT_UNIT, .Option2 = 1 };
    m_unit = std::make_unique<CZhSortUnit>(&block);
    // The table holds a bare pointer; m_unit owns the unit.
    m_units.units[m_units.count++] = m_unit.get();
    m_unit->SetLayout(RankLayout);
    PlaceUnit();
    MoveToCorner(InitialRect.Size());
    SetTimer(PageOtherTimer, RankingPeriod);
    return true;
}

void CMultiUnitDlg::SetupCaptionButtons()
{
    m_button1.Create(this, Button1, true, RankLayout == Layout1By4, "1行4列");
    m_button2.Create(this, Button2, true, RankLayout == Layout3By3, "3行3列");
    m_button1.Show(true);
    m_button2.Show(true);
}

void CMultiUnitDlg::OnCancel() { PostToFrame(WM_CLOSE_MODELESS, reinterpret_cast<WPARAM>(static_cast<CWnd*>(this))); }

// ---- Places

void CMultiUnitDlg::OnSize(unsigned kind, int width, int height)
{
    CCaptionButtonDlg::OnSize(kind, width, height);
    // A size message can come before OnInitDialog has made the unit.
    if (m_unit)
        PlaceUnit();
}

void CMultiUnitDlg::PlaceUnit()
{
    const CRect content = GetContentRect();
    // Place and size travel as two packed pairs: left and top, then width and height.
    m_unit->ProcessMsg(WM_UNIT_PLACE, MAKELPARAM(content.left, content.top), MAKELPARAM(content.Width(), content.Height()));
    Invalidate();
}

// Above the main window's status bar. The desktop adds its frame only once the window shows, so sizes are those of the inside.
void CMultiUnitDlg::MoveToCorner(CSize inside)
{
    constexpr int rightGap = 2, bottomGap = 20, statusBar = 30, bigStatusBar = 33, leastFree = 10;
    const CRect screen = GetWorkArea(GetMainWnd());
    CRect window;
    GetWindowRect(&window);
    // The difference between window and client rectangle is the frame. An inside of 600 x 400 with
    // a frame of 16 x 39 makes 616 x 439; on a work area of 1920 x 1040 with the 30 high status
    // bar, the corner lands at 1920 - 616 - 2 = 1302 and 1040 - 30 - 439 - 20 = 551.
    const CSize size(std::min(inside.cx + window.Width() - GetClientRect().Width(), screen.Width() - leastFree),
        inside.cy + window.Height() - GetClientRect().Height());
    const bool isMainShown = GetMainWnd() && GetMainWnd()->IsWindowVisible();
    const int base = screen.bottom - (!isMainShown ? 0 : g_settings.bigStatusBar ? bigStatusBar : statusBar);
    // The lower limits keep the title in view: a window too tall for the space starts at the top
    // edge and runs over at the bottom.
    MoveWindow(
        std::max(screen.left, screen.right - size.cx - rightGap), std::max(screen.top, base - size.cy - bottomGap), size.cx, size.cy);
}

void CMultiUnitDlg::OnPaint()
{
    {
        // The block ends the paint dc before the unit draws, as the unit is handed no dc. The dc
        // is needed in any case: it marks the area as painted, without which WM_PAINT would keep
        // coming.
        CPaintDC dc(this);
        dc.FillSolidRect({ 0, 0, GetClientRect().right, StripHeight }, GetTheme().bar);
    }
    if (m_unit)
        m_unit->ProcessMsg(WM_PAINT, 0, 0);
}

// ---- Input

LRESULT CMultiUnitDlg::WindowProc(std::uint32_t message, WPARAM wParam, LPARAM lParam)
{
    const bool isMouse = message == WM_LBUTTONDOWN || message == WM_MOUSEMOVE || message == WM_RBUTTONDOWN || message == WM_LBUTTONDBLCLK;
    if (!isMouse || !m_unit)
        return CCaptionButtonDlg::WindowProc(message, wParam, lParam);
    // These four mouse messages end here and don't reach the base class. A double click opens an
    // instrument only if the unit reports that it took it.
    if (m_unit->ProcessMsg(message, wParam, lParam) && message == WM_LBUTTONDBLCLK)
        OpenCurrent();
    return 0;
}

bool CMultiUnitDlg::PreTranslateMessage(MSG* message)
{
    const WPARAM key = message->wParam;
    if (message->message == WM_KEYDOWN && key == VK_RETURN) {
        OpenCurrent();
        return true;
    }
    // Left, up, right and down have consecutive key codes, so one range covers them. They are
    // caught before the dialog's own keyboard handling, which would move the focus between
    // controls.
    if (message->message == WM_KEYDOWN && key >= VK_LEFT && key <= VK_DOWN)
        return m_unit->ProcessMsg(WM_KEYDOWN, key, 1) != 0;
    if (!TypesForPage(*message))
        return CCaptionButtonDlg::PreTranslateMessage(message);
    OnLeaveRow(0, 0); // an order that is typed isn't for the row here
    return true;
}

LRESULT CMultiUnitDlg::OnLeaveRow(WPARAM, LPARAM) { return m_unit->ProcessMsg(WM_UNIT_LEAVEROW, 0, 0); }

void CMultiUnitDlg::OpenCurrent() const
{
    if (const CodeRecord* code = RecordOf(m_unit->GetCurrentStockIndex()))
        OpenCodeInCurrentComView(code);
}

// ---- The host

void CMultiUnitDlg::OnTimer(std::uintptr_t timer)
{
    if (timer == PageOtherTimer && !g_state.isDownloading && !IsAwaitingReply())
        m_unit->ProcessMsg(WM_TIMER, timer, 0);
}

static int GetPageRequest()
{
    const auto* page = dynamic_cast<const CUnitView*>(g_viewList.ActiveView());
    // 0 when the page in front is no CUnitView, which compares like any other id.
    return page ? page->RequestId : 0;
}

// A slow host may need longer than the timer, and who asks anew drops the late answer. A page that loads drops what waits in the queue.
bool CMultiUnitDlg::IsAwaitingReply() const
{
    // The wait ends in three ways: the answer came and set m_askedAt to 0, the page in front has
    // another request id than when asking, or LostAfter has passed.
    return m_askedAt > 0 && m_pageRequest == GetPageRequest() && GetTickCount() - m_askedAt < CRequestPacing::LostAfter;
}

LRESULT CMultiUnitDlg::OnSetRequestView(WPARAM, LPARAM)
{
    // Taking an id starts the wait, so the time and the page in front are noted together with it.
    m_askedAt = GetTickCount();
    m_pageRequest = GetPageRequest();
    return RequestId = TakeDialogRequestId(m_hWnd, KindMultiUnitDlg);
}

LRESULT CMultiUnitDlg::OnQuoteReply(WPARAM channel, LPARAM)
{
    const auto [slot, sub] = FindReplyTarget(RequestId, static_cast<int>(channel));
    // A reply for another request leaves m_askedAt alone, so the wait for the right one goes on.
    if (slot != m_unit->UnitId)
        return 0;
    // Cleared before the unit gets the reply: should the unit ask anew while handling it,
    // OnSetRequestView sets the time again, and clearing afterwards would wipe that out.
    m_askedAt = 0;
    return m_unit->ProcessMsg(WM_QUOTE_REPLY, static_cast<WPARAM>(sub), static_cast<LPARAM>(channel));
}

// The closes of extended markets are there now, and with them the colours of the prices.
LRESULT CMultiUnitDlg::OnQuotesRefreshed(WPARAM, LPARAM) { return m_unit->ProcessMsg(WM_PAINT, 0, 0); }

void CMultiUnitDlg::Renumber(const InstrumentHolder::Numbering&) { m_unit->ProcessMsg(WM_UNIT_RANKRELOAD, 0, 0); }

// ---- Commands

void CMultiUnitDlg::OnCategory(int id)
{
    constexpr int widening = 320;
    const int category = id - CommandFirstCategoryRanking;
    m_unit->SetMarket(category);
    // True only on crossing between ordinary and extended categories, so a switch within either
    // group leaves the window where the user put it.
    if (Wide != (category >= CategoryExtended)) {
        Wide = !Wide;
        // Reckoned from the first size, not the present one, so the widening can't add up: 900
        // becomes 1220 and then 900 again.
        MoveToCorner({ InitialRect.Width() + (Wide ? widening : 0), InitialRect.Height() });
    }
    // Comes after the market and the width are set, so the unit reloads with both in place.
    m_unit->ProcessMsg(WM_UNIT_LAYOUTLOADED, 0, 0);
}

void CMultiUnitDlg::OnSettings()
{
    CZhSortSetDlg dialog(this);
    dialog.m_options = m_unit->GetSortOpts();
    dialog.m_layout = m_unit->GetLayout();
    dialog.m_hasTwoLayouts = true;
    dialog.m_isLayoutOnly = !m_unit->CanChooseKinds();
    // The modal dialog runs its own message loop, during which this window may be destroyed; its
    // unit is then left alone.
    if (dialog.DoModal() != IDOK || !m_hWnd)
        return;
    m_unit->SetSortOpts(dialog.m_options);
    SetRankLayout(dialog.m_layout);
}

void CMultiUnitDlg::SetRankLayout(int layout)
{
    // Remembered beyond this window, for the next one to start with. Both buttons are set each
    // time, so that at most one is checked.
    RankLayout = layout;
    m_button1.SetChecked(layout == Layout1By4);
    m_button2.SetChecked(layout == Layout3By3);
    m_unit->SetLayout(layout);
}
