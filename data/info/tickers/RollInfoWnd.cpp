/*
 * Shows one marquee with two buttons in a frameless strip that handles its own moving and sizing.
 * Creation builds the children, restores the saved place and lays them out; colours and scroll
 * settings arrive with WM_ROLL_SETTINGS_CHANGED and titles with WM_ROLL_TITLE_READY. Clicks on
 * items, the settings command and the closing are posted on to the main frame. Mouse capture marks
 * a drag in progress, and its end writes the place that RestorePlace reads.
 */
#include "data/info/tickers/RollInfoWnd.h"

#include "data/bridge/ModuleCallbacks.h"
#include "data/controls/ColorScheme.h"
#include "data/ids/FrameCommands.h"
#include "data/ids/Messages.h"
#include "data/pages/PageServices.h"
#include "data/store/LinkRules.h"
#include "data/store/settings/MainSettings.h"
#include "data/store/settings/UserSettings.h"
#include "platform/base/Ini.h"
#include "platform/ui/DC.h"

#include <utility>

namespace
{

constexpr int usualWidth = 465, leastWidth = 280, height = 22;
constexpr int gripWidth = 8, buttonSize = 18, buttonsWidth = 40, edgeWidth = 3;
constexpr int marqueeTimer = 4659;
enum Icon { SettingsIcon = 146, CloseIcon = 563 };
constexpr const char* section = "movinginfo";

} // namespace

BEGIN_MESSAGE_MAP(CRollInfoWnd, CDialog)
    ON_WM_SIZE()
    ON_WM_ERASEBKGND()
    ON_WM_MOUSEMOVE()
    ON_WM_LBUTTONDOWN()
    ON_WM_LBUTTONUP()
    ON_MESSAGE(WM_ROLL_SETTINGS_CHANGED, OnSettingsChanged)
    ON_MESSAGE(WM_ROLL_TITLE_READY, OnTitlesReady)
    ON_MESSAGE(WM_ROLL_ITEM_CLICK, OnItemClick)
    ON_COMMAND(SettingsButton, OnSettings)
    ON_COMMAND(CloseButton, OnCloseButton)
END_MESSAGE_MAP()

bool CRollInfoWnd::OnInitDialog()
{
    m_marquee.reset(NewMarquee(this, MarqueeId));
    // Success returns false too, so the result cannot tell the caller about a failure; Create
    // looks at m_marquee instead.
    if (!m_marquee)
        return false;
    m_marquee->SetClickNotify(m_hWnd, WM_ROLL_ITEM_CLICK, 0);
    m_marquee->SetQuoteCallback(GetMarqueeQuote);

    m_tips.Create(this);
    const auto add = [this](CIconPushButton& button, int id, int icon, const char* tip) {
        button.Create("", WS_CHILD | WS_VISIBLE | BS_OWNERDRAW, CRect(), this, id);
        button.SetIcon(icon);
        button.SetFrame(false);
        m_tips.AddTool(&button, tip);
    };
    add(m_settings, SettingsButton, SettingsIcon, "滚动资讯设置");
    add(m_close, CloseButton, CloseIcon, "关闭滚动资讯");
    RestorePlace();
    Arrange();
    return false;
}

// The first time, and where its screen is gone, it lies at the top of the main window.
void CRollInfoWnd::RestorePlace()
{
    const auto read = [](const char* key, int missing) { return ini::GetInt(UserFile(), section, key, missing); };
    int width = read("width", usualWidth);
    // A width below 280 or above one and a half screens is replaced by 465. This comes before the
    // corner is worked out, since the fallback corner depends on the width.
    if (width < leastWidth || width > GetSystemMetrics(SM_CXSCREEN) * 3 / 2)
        width = usualWidth;
    CPoint corner(read("left", INT_MIN), read("top", INT_MIN));
    // Missing keys give INT_MIN, which lies in no work area, so a first start takes this branch
    // too. The corner is set in client coordinates, leaving 8 pixels to the right of the window,
    // and then converted to screen coordinates.
    if (!GetWorkArea(GetMainWnd()).PtInRect(corner) && GetMainWnd()) {
        corner = CPoint(GetMainWnd()->GetClientRect().right - width - gripWidth, 2);
        GetMainWnd()->ClientToScreen(&corner);
    }
    MoveWindow(corner.x, corner.y, width, height);
}

void CRollInfoWnd::Arrange()
{
    // WM_SIZE can arrive before the children exist. m_close is created last, so its handle shows
    // that the marquee and the other button are there as well.
    if (!m_close.m_hWnd)
        return;
    const int right = GetClientRect().right - edgeWidth;
    m_close.MoveWindow(right - buttonSize, 2, buttonSize, buttonSize);
    m_settings.MoveWindow(right - 2 * buttonSize - 1, 2, buttonSize, buttonSize);
    // For a client width of 465, right is 462: the close button starts at 444, the settings button
    // at 425, and the marquee covers 8 to 422.
    m_marquee->MoveTo(gripWidth, 1, right - gripWidth - buttonsWidth, height - 2);
    Invalidate();
}

LRESULT CRollInfoWnd::OnSettingsChanged(WPARAM, LPARAM)
{
    const CPriceColors colors(!IsFed());
    m_marquee->Freeze(1);
    m_marquee->SetBackColor(g_scheme[SchemeGridBackground]);
    m_marquee->SetTextColor(g_scheme[SchemeGridValue]);
    m_marquee->SetQuoteColors(g_scheme[SchemeGridName], g_scheme[SchemeGridLevel], g_scheme[SchemeGridRise], g_scheme[SchemeGridFall],
        g_scheme[SchemeGridVolume], g_scheme[SchemeGridValue]);
    ApplyRollSettings(*m_marquee, 0, marqueeTimer);
    m_marquee->Freeze(0);
    // exchange stores the new state and returns the old one, so SetTopMost runs only on a change.
    // m_isOnTop starts as false, so a first message with isOnTop set does raise the window.
    if (std::exchange(m_isOnTop, g_settings.rollInfo.isOnTop) != g_settings.rollInfo.isOnTop)
        SetTopMost(m_isOnTop);
    Arrange();
    return 0;
}

LRESULT CRollInfoWnd::OnTitlesReady(WPARAM content, LPARAM)
{
    FillMarquee(*m_marquee, static_cast<int>(content), 0, true);
    return 0;
}

LRESULT CRollInfoWnd::OnItemClick(WPARAM kind, LPARAM number)
{
    PostToFrame(WM_ROLL_ITEM_CLICK, kind, number);
    return 0;
}

void CRollInfoWnd::OnSettings() { PostFrameCommand(CommandTickerSettings); }

bool CRollInfoWnd::OnEraseBkgnd(CDC* dc)
{
    constexpr int dotStep = 3, dotMargin = 5;
    dc->FillSolidRect(GetClientRect(), g_scheme[SchemeGridBackground]);
    dc->Draw3dRect(GetClientRect(), g_scheme[SchemeOtherLines], g_scheme[SchemeOtherLines]);
    // Draws the grip as dots at y = 5, 8, 11, 14 and 17.
    for (int y = dotMargin; y <= height - dotMargin; y += dotStep)
        dc->FillSolidRect(gripWidth / 2 - 1, y, 2, 1, g_scheme[SchemeAxisText]);
    return true;
}

// It has no frame: the grip at the left moves it, the right edge makes it wider.
void CRollInfoWnd::OnLButtonDown(unsigned, CPoint at)
{
    m_grabbedAt = at;
    // Decided once at the press, so a drag keeps its kind even when the pointer leaves the 3-pixel
    // edge.
    m_isSizing = at.x >= GetClientRect().right - edgeWidth;
    SetCapture();
}

void CRollInfoWnd::OnMouseMove(unsigned, CPoint at)
{
    // Without capture there is no drag, and the move only picks the cursor for the zone below it.
    if (GetCapture() != this)
        return SetCursor(at.x >= GetClientRect().right - edgeWidth ? IDC_SIZEWE : at.x < gripWidth ? IDC_SIZEALL : IDC_ARROW);
    CRect place;
    GetWindowRect(&place);
    // Positions are relative to the window, which follows the pointer. When grabbed at x = 4 and
    // now at 10, it moves by 6 and the pointer is at 4 again, so m_grabbedAt needs no update. When
    // sizing, the left side stays and the width never falls below 280.
    if (m_isSizing)
        place.right = place.left + std::max(at.x + 1, leastWidth);
    else
        place.OffsetRect(at.x - m_grabbedAt.x, at.y - m_grabbedAt.y);
    MoveWindow(place);
}

void CRollInfoWnd::OnLButtonUp(unsigned, CPoint)
{
    // A release that ends no drag writes nothing. The height is not saved because it is fixed.
    if (GetCapture() != this)
        return;
    ReleaseCapture();
    CRect place;
    GetWindowRect(&place);
    const ini::CBatch batch(UserFile());
    ini::SetInt(UserFile(), section, "left", place.left);
    ini::SetInt(UserFile(), section, "top", place.top);
    ini::SetInt(UserFile(), section, "width", place.Width());
}

void CRollInfoWnd::OnCancel()
{
    g_settings.rollInfo.isShown = false;
    // Posted, so this handler returns before the frame deals with the window. The cast to CWnd*
    // comes first because an address passed as a number must be turned back into the same pointer
    // type.
    PostToFrame(WM_CLOSE_MODELESS, reinterpret_cast<WPARAM>(static_cast<CWnd*>(this)));
}
