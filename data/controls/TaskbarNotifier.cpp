/*
 * Moves a popup window through four states: hidden, appearing, waiting, disappearing. Show stores
 * the text and the three durations, and Enter starts each visible state by noting the time and
 * setting the one timer. OnTimer turns the time passed into a share of the state's duration, has
 * PlaceAt move the window by it, and enters the next state when the share is full. The mouse feeds
 * in through m_isHot, which picks the font and colour and holds back the slide out.
 */
#include "data/controls/TaskbarNotifier.h"

#include "data/controls/PaintHelper.h"
#include "platform/ui/Theme.h"

static constexpr std::uintptr_t motionTimer = 1;
static constexpr unsigned motionStep = 15; // milliseconds

BEGIN_MESSAGE_MAP(CTaskbarNotifier, CWnd)
    ON_WM_PAINT()
    ON_WM_ERASEBKGND()
    ON_WM_TIMER()
    ON_WM_MOUSEMOVE()
    ON_WM_MOUSELEAVE()
    ON_WM_LBUTTONUP()
    ON_WM_SETCURSOR()
END_MESSAGE_MAP()

bool CTaskbarNotifier::Create(CWnd* parent)
{
    SetTextFont("宋体", 90, 0, 4);
    SetSkin(Skin);
    constexpr int margin = 12, titleHeight = 40;
    // Must follow SetSkin, which fills in m_size and resets the text rectangle to the whole
    // bitmap.
    SetTextRect({ margin, titleHeight, m_size.cx - margin, m_size.cy - margin });
    return CWnd::Create("TaskbarNotifier", "", WS_POPUP, CRect(), parent, 0, WS_EX_TOPMOST | WS_EX_TOOLWINDOW | WS_EX_NOACTIVATE);
}

int CTaskbarNotifier::SetSkin(int bitmapId, int red, int green, int blue)
{
    if (!m_skin.LoadBitmap(bitmapId))
        return 0;
    m_skinId = bitmapId;
    m_size = m_skin.GetSize();
    m_textRect = CRect({ 0, 0 }, m_size);
    // One component of -1 is enough to leave the window without a region of its own.
    if (red == -1 || green == -1 || blue == -1)
        return 1;
    CRgn shape;
    CPaintHelper::CreateRegionFromBitmapId(&shape, bitmapId, RGB(red, green, blue));
    SetWindowRgn(&shape);
    return 1;
}

void CTaskbarNotifier::SetTextFont(std::string_view face, int tenthsOfPoint, int normalStyle, int hoverStyle)
{
    CFont plain;
    plain.CreatePointFont(tenthsOfPoint, face);
    LOGFONT font;
    plain.GetLogFont(&font);
    // Both fonts share face and height and differ only by the style bits: 5, for example, gives
    // bold and underlined.
    for (int i = 0; i < 2; ++i) {
        const int style = i ? hoverStyle : normalStyle;
        font.lfWeight = style & 1 ? 700 : 400;
        font.lfItalic = style & 2;
        font.lfUnderline = style & 4;
        m_fonts[i].CreateFontIndirect(font);
    }
}

void CTaskbarNotifier::SetTextColor(COLORREF normal, COLORREF hover)
{
    m_colors[0] = normal;
    m_colors[1] = hover;
    Invalidate(false);
}

// ---- Motion

void CTaskbarNotifier::Show(std::string_view text, unsigned millisecondsToShow, unsigned toStay, unsigned toHide)
{
    m_text = text;
    m_durations[Appearing] = millisecondsToShow;
    m_durations[Waiting] = toStay;
    m_durations[Disappearing] = toHide;
    Invalidate(false);
    // A hidden notice starts its slide from outside. One that is appearing goes on with the new
    // text and durations. One that is waiting or sliding back is put in full view and waits from
    // the start.
    if (m_status == Hidden) {
        m_skin.LoadBitmap(m_skinId); // in today's colours
        PlaceAt(0);
        ShowWindow(SW_SHOWNOACTIVATE);
        Enter(Appearing);
    } else if (m_status != Appearing)
        Enter(Waiting);
}

void CTaskbarNotifier::Hide()
{
    KillTimer(motionTimer);
    m_status = Hidden;
    m_isHot = false;
    ShowWindow(SW_HIDE);
}

void CTaskbarNotifier::Enter(Status status)
{
    m_status = status;
    m_since = Time::now();
    if (status == Waiting)
        PlaceAt(1);
    // Setting the timer under the same id replaces the one before, so a single timer serves all
    // states: short steps while moving, one long period while waiting.
    SetTimer(motionTimer, status == Waiting ? std::max(1u, m_durations[Waiting]) : motionStep);
}

void CTaskbarNotifier::OnTimer(std::uintptr_t)
{
    const double passed = std::chrono::duration<double, std::milli>(Time::now() - m_since).count();
    // The share comes from the clock and not from a count of ticks, so late ticks do not lengthen
    // the slide: 125 of 500 ms give 0.25. A duration of 0 counts as finished at once, which also
    // avoids dividing by it.
    const double share = m_durations[m_status] ? std::min(1.0, passed / m_durations[m_status]) : 1;
    switch (m_status) {
    case Appearing:
        PlaceAt(share);
        if (share >= 1)
            Enter(Waiting);
        break;
    // The timer keeps running under the mouse, so the question is asked again after each further
    // waiting period, not as soon as the mouse leaves.
    case Waiting:
        // The notice stays while the mouse is over it: somebody may be reading.
        if (!m_isHot)
            Enter(Disappearing);
        break;
    case Disappearing:
        PlaceAt(1 - share);
        if (share >= 1)
            Hide();
        break;
    case Hidden: KillTimer(motionTimer); break;
    }
}

// The notice comes from the edge where the taskbar lies.
void CTaskbarNotifier::PlaceAt(double share)
{
    // A work area narrower than the screen means a taskbar at the left or right, otherwise its top
    // tells top from bottom. With a height of 100 and a share of 0.25, a notice at the bottom lies
    // 75 pixels below its final place.
    const CRect work = GetWorkArea(), screen(0, 0, GetSystemMetrics(SM_CXSCREEN), GetSystemMetrics(SM_CYSCREEN));
    CPoint at { work.right - m_size.cx, work.bottom - m_size.cy };
    const double away = 1 - share;
    if (work.Width() < screen.Width())
        at.x = work.left > screen.left ? work.left - static_cast<int>(away * m_size.cx) : at.x + static_cast<int>(away * m_size.cx);
    else if (work.top > screen.top)
        at.y = work.top - static_cast<int>(away * m_size.cy);
    else
        at.y += static_cast<int>(away * m_size.cy);
    MoveWindow(CRect(at, m_size));
}

// ---- Mouse and looks

void CTaskbarNotifier::OnMouseMove(unsigned, CPoint)
{
    // Only the first move after entering counts; m_isHot stays set until the mouse leaves or the
    // notice is hidden.
    if (m_isHot)
        return;
    m_isHot = true;
    TrackMouse();
    Invalidate(false);
}

void CTaskbarNotifier::OnMouseLeave()
{
    m_isHot = false;
    Invalidate(false);
}

bool CTaskbarNotifier::OnSetCursor(CWnd*, unsigned, unsigned)
{
    SetCursor(IDC_HAND);
    return true;
}

void CTaskbarNotifier::OnPaint()
{
    CPaintDC window(this);
    CMemDC dc(&window, GetClientRect());
    CPaintHelper::DrawBitmap(&dc, &m_skin, 0, 0);
    // m_isHot serves as the index here: 0 for the usual font and colour, 1 for those below the
    // mouse.
    const CFont* font = dc.SelectObject(&m_fonts[m_isHot]);
    dc.SetBkMode(TRANSPARENT);
    dc.SetTextColor(m_colors[m_isHot].value_or(m_isHot ? GetTheme().accent : GetTheme().text));
    dc.DrawText(m_text, m_textRect, DT_WORDBREAK | DT_END_ELLIPSIS | DT_NOPREFIX);
    dc.SelectObject(font);
}
