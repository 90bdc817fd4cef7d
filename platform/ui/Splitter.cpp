/*
 * Places two child windows on either side of a bar and moves the bar with the mouse. Changes of
 * size, position, pane or mode end in Layout, which places the panes and asks for a repaint.
 * Painting, the cursor and the start of a drag all take the bar from BarRect, so what is seen and
 * what can be gripped agree. The wanted position is kept apart from the one in use, which Clamped
 * works out anew each time.
 */
#include "platform/ui/Splitter.h"

#include "platform/ui/Theme.h"

BEGIN_MESSAGE_MAP(CStaticSplitterWnd, CWnd)
    ON_WM_SIZE()
    ON_WM_PAINT()
    ON_WM_ERASEBKGND()
    ON_WM_SETCURSOR()
    ON_WM_LBUTTONDOWN()
    ON_WM_MOUSEMOVE()
    ON_WM_LBUTTONUP()
END_MESSAGE_MAP()

bool CStaticSplitterWnd::Create(CWnd* parent, std::uint32_t style, int id, bool isVertical)
{
    m_isVertical = isVertical;
    return CWnd::Create("StaticSplitter", {}, style | WS_CHILD, parent->GetClientRect(), parent, id);
}

bool CStaticSplitterWnd::CreateVertical(CWnd* parent, std::uint32_t style, int id) { return Create(parent, style, id, true); }
bool CStaticSplitterWnd::CreateHorizonal(CWnd* parent, std::uint32_t style, int id) { return Create(parent, style, id, false); }

void CStaticSplitterWnd::SetSplitterPane(int index, CWnd* window, bool repaint)
{
    if (index < 0 || index > 1)
        return;
    // Only the handle is kept, and Layout looks the window up again each time; a null window
    // empties the place.
    m_panes[index] = window ? window->m_hWnd : 0;
    if (window && window->GetParent() != this)
        window->SetParent(this);
    if (repaint)
        Layout();
}

void CStaticSplitterWnd::SetSplitterPos(int position, bool repaint)
{
    // The upper limit is left to Clamped: a position too large for now is kept and takes effect
    // once the splitter has grown.
    m_position = std::max(0, position);
    if (repaint)
        Layout();
}

void CStaticSplitterWnd::SetSinglePaneMode(int index)
{
    m_single = index == 0 || index == 1 ? index : -1;
    Layout();
}

int CStaticSplitterWnd::Length() const { return m_isVertical ? GetClientRect().Width() : GetClientRect().Height(); }

// With a length of 200 and minimums of 50 and 60 the bar may begin from 50 to 136 (200 - 4 - 60).
// With a length of 100 both limits become 36, so the second pane's minimum wins over the first's,
// and std::clamp never gets a lower limit above the upper one.
int CStaticSplitterWnd::Clamped(int position) const
{
    const int most = std::max(0, Length() - BarWidth - m_least[1]);
    return std::clamp(position, std::min(m_least[0], most), most);
}

CRect CStaticSplitterWnd::BarRect() const
{
    // An empty rectangle contains no point, so with a single pane there is no grip and no sizing
    // cursor.
    if (m_single >= 0)
        return {};
    const int at = Clamped(m_position);
    const CRect all = GetClientRect();
    return m_isVertical ? CRect(at, 0, at + BarWidth, all.bottom) : CRect(0, at, all.right, at + BarWidth);
}

void CStaticSplitterWnd::Layout()
{
    if (!m_hWnd)
        return;
    const CRect all = GetClientRect();
    const CRect bar = BarRect();
    CRect place[2] = { all, all };
    if (m_single < 0) {
        (m_isVertical ? place[0].right : place[0].bottom) = m_isVertical ? bar.left : bar.top;
        (m_isVertical ? place[1].left : place[1].top) = m_isVertical ? bar.right : bar.bottom;
    }
    for (int i = 0; i < 2; ++i)
        if (CWnd* pane = FromHandle(m_panes[i])) {
            const bool shows = m_single < 0 || m_single == i;
            if (shows)
                pane->MoveWindow(place[i]);
            pane->ShowWindow(shows ? SW_SHOWNOACTIVATE : SW_HIDE);
        }
    Invalidate();
}

void CStaticSplitterWnd::OnSize(unsigned, int, int) { Layout(); }

void CStaticSplitterWnd::OnPaint()
{
    CPaintDC dc(this);
    const Theme& theme = GetTheme();
    dc.FillSolidRect(GetClientRect(), theme.panel);
    CRect line = BarRect();
    // One quiet line within the wider strip that the mouse can hold.
    m_isVertical ? line.DeflateRect(1, 0, 2, 0) : line.DeflateRect(0, 1, 0, 2);
    // With a single pane the bar is empty, and so is the line cut from it.
    if (!line.IsRectEmpty())
        dc.FillSolidRect(line, m_grip >= 0 ? theme.accent : theme.line);
}

bool CStaticSplitterWnd::OnSetCursor(CWnd* window, unsigned, unsigned)
{
    CPoint at;
    GetCursorPos(&at);
    ScreenToClient(&at);
    if (window != this || !BarRect().PtInRect(at))
        return Default();
    SetCursor(m_isVertical ? IDC_SIZEWE : IDC_SIZENS);
    return true;
}

void CStaticSplitterWnd::OnLButtonDown(unsigned, CPoint at)
{
    const CRect bar = BarRect();
    if (!bar.PtInRect(at))
        return;
    // The distance from the bar's edge to the mouse, 0 to 3. OnMouseMove subtracts it, so the bar
    // doesn't jump at the first move.
    m_grip = m_isVertical ? at.x - bar.left : at.y - bar.top;
    SetCapture();
    Invalidate();
}

void CStaticSplitterWnd::OnMouseMove(unsigned, CPoint at)
{
    if (m_grip < 0 || GetCapture() != this)
        return;
    const int position = Clamped((m_isVertical ? at.x : at.y) - m_grip);
    if (position != m_position)
        SetSplitterPos(position);
}

void CStaticSplitterWnd::OnLButtonUp(unsigned, CPoint)
{
    if (m_grip < 0)
        return;
    m_grip = -1;
    ReleaseCapture();
    Invalidate();
}
