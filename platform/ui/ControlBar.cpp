/*
 * Lays out the bars along a frame's edges and passes commands and state between them and the
 * frame. TakeRoom asks a bar for its size through CalcDynamicLayout and cuts that strip from the
 * free rectangle it is given, so the order of the calls decides which bar gets the corners. A dock
 * bar is itself such a bar and arranges others in rows, first to measure and then to move them.
 * OnUpdateCmdUI asks the frame for the state of each tool button and of each status pane that has
 * an id.
 */
#include "platform/ui/ControlBar.h"

#include "platform/ui/Frame.h"
#include "platform/ui/Theme.h"

// ---- Any bar

BEGIN_MESSAGE_MAP(CControlBar, CWnd)
    ON_WM_ERASEBKGND()
END_MESSAGE_MAP()

CControlBar::~CControlBar()
{
    DestroyWindow(); // while this class still hears of it
    // WindowProc has cleared m_frame if a window was destroyed; it is still set where Create
    // failed to make one.
    if (m_frame)
        m_frame->RemoveBar(this);
}

bool CControlBar::Create(CFrameWnd* frame, std::uint32_t style, int id, unsigned side, std::string_view className)
{
    m_frame = frame;
    // Without an edge among the bits of side, the bar goes to the top.
    m_side = side & CBRS_ALIGN_ANY ? side & CBRS_ALIGN_ANY : static_cast<unsigned>(CBRS_ALIGN_TOP);
    if (!CWnd::Create(className, {}, style | WS_CHILD, {}, frame, id))
        return false;
    frame->AddBar(this);
    return true;
}

void CControlBar::TakeRoom(CRect& free)
{
    // The bar is told the length of its edge and answers with a size, of which only the thickness
    // counts here.
    const CSize size = CalcDynamicLayout(IsHorizontal() ? free.Width() : free.Height(), IsHorizontal());
    CRect place = free;
    if (IsHorizontal()) {
        const int height = std::min(size.cy, free.Height());
        // Both rectangles get the same new edge. With free from 0 to 600, a top bar of 30 takes 0
        // to 30 and leaves 30 to 600; a bottom bar of 22 then takes 578 to 600.
        if (m_side == CBRS_ALIGN_TOP)
            free.top = place.bottom = free.top + height;
        else
            free.bottom = place.top = free.bottom - height;
    } else {
        const int width = std::min(size.cx, free.Width());
        if (m_side == CBRS_ALIGN_LEFT)
            free.left = place.right = free.left + width;
        else
            free.right = place.left = free.right - width;
    }
    MoveWindow(place);
}

LRESULT CControlBar::WindowProc(std::uint32_t message, WPARAM wParam, LPARAM lParam)
{
    // The base goes first, so that handlers of WM_DESTROY still find m_frame. It is cleared before
    // RemoveBar is called, and the destructor then doesn't remove the bar a second time.
    const LRESULT answer = CWnd::WindowProc(message, wParam, lParam);
    if (message == WM_DESTROY && m_frame)
        std::exchange(m_frame, nullptr)->RemoveBar(this);
    return answer;
}

bool CControlBar::OnCommand(WPARAM wParam, LPARAM lParam)
{
    if (CWnd::OnCommand(wParam, lParam))
        return true;
    // The bar's own message map had its turn; now the frame is asked, or the parent once the bar
    // has no frame.
    CWnd* owner = m_frame ? m_frame : GetParent();
    return owner && owner->SendMessage(WM_COMMAND, wParam, lParam);
}

// Answers true in any case: what the bar doesn't handle is the frame's to answer, and without a
// frame the answer is 0.
bool CControlBar::OnNotify(WPARAM wParam, LPARAM lParam, LRESULT* answer)
{
    if (CWnd::OnNotify(wParam, lParam, answer))
        return true;
    *answer = m_frame ? m_frame->SendMessage(WM_NOTIFY, wParam, lParam) : 0;
    return true;
}

bool CControlBar::OnEraseBkgnd(CDC* dc)
{
    dc->FillSolidRect(GetClientRect(), GetTheme().bar);
    return true;
}

// ---- Dock bar

BEGIN_MESSAGE_MAP(CDockBar, CControlBar)
    ON_WM_SETCURSOR()
    ON_WM_LBUTTONDOWN()
    ON_WM_MOUSEMOVE()
    ON_WM_LBUTTONUP()
END_MESSAGE_MAP()

void CDockBar::AddBar(CControlBar* bar, bool newRow)
{
    // A bar that is added again moves to the end instead of standing in the list twice.
    RemoveBar(bar);
    if (newRow || m_bars.empty())
        m_rowStarts.push_back(bar);
    m_bars.push_back(bar);
}

void CDockBar::RemoveBar(const CControlBar* bar)
{
    // With rows A B and C, removing A makes B a row start; removing C or B changes no other row.
    // The order inside m_rowStarts doesn't matter, as it is only searched.
    const auto found = std::find(m_bars.begin(), m_bars.end(), bar);
    if (found == m_bars.end())
        return;
    // The next in the row now begins it.
    if (std::erase(m_rowStarts, bar) && found + 1 != m_bars.end()
        && std::find(m_rowStarts.begin(), m_rowStarts.end(), found[1]) == m_rowStarts.end())
        m_rowStarts.push_back(found[1]);
    m_bars.erase(found);
    if (m_dragged == bar)
        m_dragged = nullptr;
}

// Places the bars row by row and returns the depth of all rows with their borders. Without move it
// only measures; with move it also moves the bars and records the borders anew. length is the room
// along the edge.
int CDockBar::Arrange(int length, bool move)
{
    const bool horizontal = IsHorizontal();
    // Rows are reckoned from the outside in; at the right and the bottom that is from the far edge.
    const bool fromFarEdge = GetSide() == CBRS_ALIGN_RIGHT || GetSide() == CBRS_ALIGN_BOTTOM;
    const CRect all = GetClientRect();
    const int whole = horizontal ? all.Height() : all.Width();
    const auto place = [&](int across, int along, int thickness, int extent) {
        // In a bar 100 thick at the far edge, a first row of 30 starts at 70, and a row of 20
        // right behind it at 50.
        const int from = fromFarEdge ? whole - across - thickness : across;
        return horizontal ? CRect(along, from, along + extent, from + thickness) : CRect(from, along, from + thickness, along + extent);
    };

    if (move)
        m_borders.clear();
    int depth = 0;
    for (size_t first = 0; first < m_bars.size();) {
        size_t end = first + 1;
        // A row reaches up to the next bar that is listed as a row start.
        while (end < m_bars.size() && std::find(m_rowStarts.begin(), m_rowStarts.end(), m_bars[end]) == m_rowStarts.end())
            ++end;
        int thickness = 0;
        int along = 0;
        CControlBar* sizable = nullptr;
        for (size_t i = first; i < end; ++i) {
            CControlBar* bar = m_bars[i];
            if (!bar->IsBarVisible())
                continue;
            // Bars late in a full row get what is left, down to nothing.
            const int left = std::max(0, length - along);
            const CSize wanted = bar->CalcDynamicLayout(left, horizontal);
            const int extent = std::min(horizontal ? wanted.cx : wanted.cy, left);
            // While measuring, the window still has its old thickness, so there is no limit. While
            // moving, a bar is cut to what the window really got, less the border it needs.
            const int room = move ? std::max(whole - depth - (bar->IsSizable() ? BorderWidth : 0), 0) : INT_MAX;
            const int across = std::min(horizontal ? wanted.cy : wanted.cx, room);
            if (move)
                bar->MoveWindow(place(depth, along, across, extent));
            thickness = std::max(thickness, across);
            along += extent;
            // One border serves the whole row and resizes its last visible sizable bar.
            if (bar->IsSizable())
                sizable = bar;
        }
        first = end;
        depth += thickness;
        if (!sizable)
            continue;
        if (move)
            m_borders.push_back({ place(depth, 0, BorderWidth, length), sizable });
        depth += BorderWidth;
    }
    return depth;
}

CSize CDockBar::CalcDynamicLayout(int length, bool horizontal)
{
    const int depth = Arrange(length, false);
    return horizontal ? CSize { length, depth } : CSize { depth, length };
}

void CDockBar::TakeRoom(CRect& free)
{
    // The base measures and moves this window first; only then does the client rectangle hold the
    // thickness in which the bars are placed.
    CControlBar::TakeRoom(free);
    Arrange(IsHorizontal() ? GetClientRect().Width() : GetClientRect().Height(), true);
}

void CDockBar::OnUpdateCmdUI(CFrameWnd* frame)
{
    // Goes over a copy, as a handler may add or remove bars meanwhile.
    for (CControlBar* bar : std::vector(m_bars))
        if (bar->IsBarVisible())
            bar->OnUpdateCmdUI(frame);
}

// Goes by the borders of the last Arrange that moved bars, in client coordinates.
CControlBar* CDockBar::BorderAt(CPoint at) const
{
    for (const Border& border : m_borders)
        if (border.rect.PtInRect(at))
            return border.bar;
    return nullptr;
}

bool CDockBar::OnSetCursor(CWnd* window, unsigned, unsigned)
{
    CPoint at;
    GetCursorPos(&at);
    ScreenToClient(&at);
    // Over a child window or beside a border the cursor is left to the default.
    if (window != this || !BorderAt(at))
        return Default();
    SetCursor(IsHorizontal() ? IDC_SIZENS : IDC_SIZEWE);
    return true;
}

void CDockBar::OnLButtonDown(unsigned, CPoint at)
{
    m_dragged = BorderAt(at);
    if (!m_dragged)
        return;
    ClientToScreen(&at); // the bar itself grows while it is dragged
    m_dragFrom = at;
    // The drag is reckoned from this thickness and the first point, not from move to move, so
    // going past a limit and back loses nothing.
    m_dragThickness = m_dragged->GetThickness();
    SetCapture();
}

void CDockBar::OnMouseMove(unsigned, CPoint at)
{
    if (!m_dragged || GetCapture() != this)
        return;
    ClientToScreen(&at);
    const CPoint way = at - m_dragFrom;
    const int by = IsHorizontal() ? way.y : way.x;
    const bool outwards = GetSide() == CBRS_ALIGN_RIGHT || GetSide() == CBRS_ALIGN_BOTTOM;
    // At the right and the bottom a bar grows against the axis: moved from x 500 to 470, the mouse
    // makes a right bar of 200 into one of 230.
    const int thickness = m_dragged->ClampThickness(m_dragThickness + (outwards ? -by : by));
    if (thickness == m_dragged->GetThickness())
        return;
    m_dragged->SetThickness(thickness);
    GetDockingFrame()->RecalcLayout();
}

void CDockBar::OnLButtonUp(unsigned, CPoint)
{
    if (!m_dragged)
        return;
    // Cleared before the capture goes, so that the drag is already over by then.
    m_dragged = nullptr;
    ReleaseCapture();
}

// ---- Tool bar

BEGIN_MESSAGE_MAP(CToolBar, CControlBar)
    ON_WM_SIZE()
END_MESSAGE_MAP()

bool CToolBar::Create(CFrameWnd* frame, std::uint32_t style, int id, unsigned side)
{
    // The style is for the inner buttons, which fill this bar. Their commands come to this bar as
    // their parent, and OnCommand passes them on to the frame.
    return CControlBar::Create(frame, WS_VISIBLE, id, side, "ToolBar")
        && m_buttons.Create(style | WS_CHILD | WS_VISIBLE, GetClientRect(), this, id);
}

CSize CToolBar::CalcDynamicLayout(int length, bool horizontal)
{
    // At the left or right the bar is as wide as all its buttons in one row. At the top or bottom
    // it is cut to the length, and with TBSTYLE_WRAPABLE it grows higher for the rows that then
    // result.
    const CSize row = m_buttons.GetMaxSize();
    if (!horizontal)
        return { row.cx, std::min(row.cy, length) };
    const int width = std::min(row.cx, length);
    return { width, m_buttons.GetStyle() & TBSTYLE_WRAPABLE ? m_buttons.GetHeightForWidth(width) : row.cy };
}

void CToolBar::OnSize(unsigned, int, int) { m_buttons.MoveWindow(GetClientRect()); }

void CToolBar::OnUpdateCmdUI(CFrameWnd* frame)
{
    struct ButtonState : CCmdUI
    {
        void SetText(std::string_view text) override { bar->SetButtonText(m_nID, text); }
        CToolBarCtrl* bar = nullptr;
    };
    for (int i = 0; i < m_buttons.GetButtonCount(); ++i) {
        CToolBarCtrl::Button button;
        if (!m_buttons.GetButton(i, &button) || button.style & TBSTYLE_SEP)
            continue;
        ButtonState state;
        state.m_nID = button.command;
        state.m_nIndex = i;
        state.bar = &m_buttons;
        // Starts from what the button shows now, so a handler that sets only one of the two leaves
        // the other as it was.
        state.m_enabled = button.state & TBSTATE_ENABLED;
        state.m_check = (button.state & TBSTATE_CHECKED) != 0;
        // When nobody answers for the command, the button stays as it is.
        if (!frame->OnCmdMsg(button.command, 0, &state))
            continue;
        // Other bits, such as hidden and wrap, are kept. An enabled button has 4; checked by the
        // handler it gets 5, and a hidden one goes from 12 to 8 when disabled.
        const int now = (button.state & ~(TBSTATE_ENABLED | TBSTATE_CHECKED)) | (state.m_enabled ? TBSTATE_ENABLED : 0)
            | (state.m_check ? TBSTATE_CHECKED : 0);
        if (now != button.state)
            m_buttons.SetState(button.command, now);
    }
}

// ---- Status bar

BEGIN_MESSAGE_MAP(CStatusBar, CControlBar)
    ON_WM_PAINT()
    ON_MESSAGE(SetMinimumHeight, OnSetMinimumHeight)
END_MESSAGE_MAP()

bool CStatusBar::Create(CFrameWnd* frame, int id)
{
    // Set before Create, which hands the bar to the frame.
    SetThickness(22);
    return CControlBar::Create(frame, WS_VISIBLE, id, CBRS_ALIGN_BOTTOM, "StatusBar");
}

void CStatusBar::SetPanes(std::vector<Pane> panes)
{
    m_panes = std::move(panes);
    Invalidate();
}

// Only what changed is painted anew: prices run through here.
template <typename Value>
static bool Change(Value& value, const Value& now)
{
    if (value == now)
        return false;
    value = now;
    return true;
}

void CStatusBar::SetPaneText(int index, std::string_view text)
{
    // The index is tested first, as Change already needs the pane.
    if (index < 0 || index >= GetPaneCount() || !Change(m_panes[static_cast<size_t>(index)].text, std::string(text)))
        return;
    const CRect rect = GetPaneRect(index);
    InvalidateRect(&rect);
}

const std::string& CStatusBar::GetPaneText(int index) const
{
    // Lives on after the call, so a wrong index can also be answered with a reference.
    static const std::string none;
    return index < 0 || index >= GetPaneCount() ? none : m_panes[static_cast<size_t>(index)].text;
}

void CStatusBar::SetPaneWidth(int index, int width)
{
    // Places are reckoned from the right, so a new width shifts the panes to the left of it too
    // and the whole bar is painted.
    if (index >= 0 && index < GetPaneCount() && Change(m_panes[static_cast<size_t>(index)].width, width))
        Invalidate();
}

void CStatusBar::SetPaneColor(int index, std::optional<COLORREF> color)
{
    if (index >= 0 && index < GetPaneCount() && Change(m_panes[static_cast<size_t>(index)].color, color))
        Invalidate();
}

// Panes with an index above 0 stand at the right in their widths, and pane 0 takes the rest,
// whatever its own width says. In a room of 800 with widths 100 and 60 for panes 1 and 2, pane 2
// gets 740 to 800, pane 1 gets 640 to 740 and pane 0 gets 0 to 640.
CRect CStatusBar::GetPaneRect(int index) const
{
    CRect rect = GetPanesRect();
    for (int i = GetPaneCount() - 1; i > index; --i)
        rect.right -= m_panes[static_cast<size_t>(i)].width;
    if (index > 0)
        rect.left = rect.right - m_panes[static_cast<size_t>(index)].width;
    // In a room of 120 the same pane 1 would start at -40; it is cut to 0 to 60, and pane 0
    // becomes empty instead of turned inside out.
    rect.left = std::max(rect.left, GetPanesRect().left); // where the bar is narrower than its panes
    rect.right = std::max(rect.left, rect.right);
    return rect;
}

LRESULT CStatusBar::OnSetMinimumHeight(WPARAM height, LPARAM)
{
    SetThickness(std::clamp(static_cast<int>(height), 0, 1000));
    return 0;
}

void CStatusBar::OnUpdateCmdUI(CFrameWnd* frame)
{
    struct PaneState : CCmdUI
    {
        void SetText(std::string_view text) override { bar->SetPaneText(m_nIndex, text); }
        CStatusBar* bar = nullptr;
    };
    for (int i = 0; i < GetPaneCount(); ++i) {
        // A pane with id 0 belongs to no command and is not asked about.
        if (!m_panes[static_cast<size_t>(i)].id)
            continue;
        PaneState state;
        state.m_nID = m_panes[static_cast<size_t>(i)].id;
        state.m_nIndex = i;
        state.bar = this;
        state.m_enabled = m_panes[static_cast<size_t>(i)].isEnabled;
        // The handler may have called SetPanes, so the index is tested again and no reference to a
        // pane is held across the call.
        if (frame->OnCmdMsg(state.m_nID, 0, &state) && i < GetPaneCount()
            && Change(m_panes[static_cast<size_t>(i)].isEnabled, state.m_enabled))
            Invalidate();
    }
}

void CStatusBar::OnPaint()
{
    CPaintDC dc(this);
    const Theme& theme = GetTheme();
    const CRect all = GetClientRect();
    dc.FillSolidRect(all, theme.bar);
    dc.FillSolidRect(CRect(0, 0, all.right, 1), theme.line);
    static CFont standard;
    dc.SelectObject(GetFont() ? GetFont() : &standard);
    dc.SetBkMode(TRANSPARENT);
    for (int i = 0; i < GetPaneCount(); ++i) {
        const Pane& pane = m_panes[static_cast<size_t>(i)];
        CRect rect = GetPaneRect(i);
        // A line parts each pane from the one to its left; the first has none.
        if (i > 0)
            dc.FillSolidRect(CRect(rect.left, rect.top + 5, rect.left + 1, rect.bottom - 4), theme.line);
        rect.DeflateRect(8, 1, 4, 0);
        // A disabled pane loses its own colour as well.
        dc.SetTextColor(!pane.isEnabled ? theme.disabledText : pane.color.value_or(theme.text));
        dc.DrawText(pane.text, rect, DT_SINGLELINE | DT_VCENTER | DT_END_ELLIPSIS | DT_NOPREFIX);
    }
}
