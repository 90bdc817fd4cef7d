/*
 * Manages a docked bar whose panes are created from factories on demand. A click in the tab strip
 * arrives at OnTab and goes on to SelectPane, which hides the old pane, marks the tab, and
 * creates, places and shows the new one if the bar is visible. While the bar is hidden, a
 * selection is merely remembered, and Show carries it out later. Arrange places the children after
 * a change of size or pane, while CalcDynamicLayout tells the frame how thick the bar wants to be.
 * Panes and tabs share their indexes, so both are added and removed together.
 */
#include "data/controls/MyControlBar.h"

#include "data/controls/GdiKit.h"
#include "platform/ui/DC.h"
#include "platform/ui/Frame.h"
#include "platform/ui/Theme.h"

#include <utility>

namespace
{

constexpr int captionHeight = 24, tabsHeight = 24, buttonSize = 18, margin = 8;
constexpr int closeIcon = 563;

} // namespace

BEGIN_MESSAGE_MAP(CMyControlBar, CControlBar)
    ON_WM_SIZE()
    ON_WM_PAINT()
    ON_COMMAND(CloseButton, OnCloseButton)
    ON_MESSAGE(WM_CONTROLBAR_TAB, OnTab)
END_MESSAGE_MAP()

bool CMyControlBar::Create(CFrameWnd* frame, std::string_view title, int id, unsigned side)
{
    constexpr std::uint32_t child = WS_CHILD | WS_VISIBLE;
    if (!CControlBar::Create(frame, 0, id, side, "VRLN_ControlBar") || !m_tabs.Create("VRLN_ControlBar", "", child, CRect(), this, TabsId)
        || !m_close.Create("", child | BS_OWNERDRAW, CRect(), this, CloseButton))
        return false;
    SetWindowText(title);
    m_close.SetIcon(closeIcon);
    m_tabs.SetNotify(this, WM_CONTROLBAR_TAB);
    frame->DockControlBar(this, side);
    return true;
}

void CMyControlBar::Show(bool isShown)
{
    if (isShown == IsBarVisible())
        return;
    // Asked before hiding, since the focus may have moved by the time the bar is gone.
    const bool hadFocus = IsChild(GetFocus());
    // Hiding ends full size; showing leaves the flag as it is.
    m_isFullSize &= isShown;
    m_frame->ShowControlBar(this, isShown);
    if (isShown)
        SelectPane(m_selected);
    else if (hadFocus)
        m_frame->SetFocus();
    OnChanged();
}

// ---- Panes

void CMyControlBar::AddPane(std::string_view tab, WindowFactory make)
{
    // The strip takes no more tabs than this; a further pane would have no tab to match its index.
    if (GetPaneCount() == CMySwitchBar2::MaximumTabs)
        return;
    CDC measuring;
    const CFont* font = g_GdiKit.SelectFont(&measuring, SmallFont);
    // Includes a margin on both sides: a name 40 pixels wide needs 56.
    m_widestTab = std::max(m_widestTab, measuring.GetTextExtent(tab).cx + 2 * margin);
    g_GdiKit.RestoreFont(&measuring, font);
    m_tabs.AddTab(tab);
    m_panes.push_back({ std::move(make), nullptr });
}

void CMyControlBar::RemoveLastPane()
{
    const int last = GetPaneCount() - 1;
    if (last < 0)
        return;
    // Moves the selection away while the pane still exists, because pop_back destroys its window.
    if (m_selected == last)
        SelectPane(0);
    m_panes.pop_back();
    m_tabs.DeleteTab(last);
    // DeleteTab does not repaint the strip by itself.
    m_tabs.Invalidate();
}

CWnd* CMyControlBar::GetPane(int place) const
{
    return place >= 0 && place < GetPaneCount() ? m_panes[static_cast<size_t>(place)].window.get() : nullptr;
}

CWnd* CMyControlBar::MakePane(int place)
{
    Pane& pane = m_panes[static_cast<size_t>(place)];
    if (!pane.window) {
        pane.window = pane.make();
        // Created without WS_VISIBLE; SelectPane shows it once it is placed. If creation fails the
        // pointer is cleared, so a later call tries again.
        if (pane.window && !pane.window->Create("Pane", "", WS_CHILD, GetPaneRect(), this, FirstPaneId + place))
            pane.window.reset();
    }
    return pane.window.get();
}

void CMyControlBar::SelectPane(int place)
{
    if (place < 0 || place >= GetPaneCount())
        return;
    // m_selected changes first, so OnChanged and Arrange already see the new pane. Choosing the
    // same pane again hides nothing, and a former pane that was never made is null.
    if (CWnd* before = GetPane(std::exchange(m_selected, place)); before && before != GetPane(place)) {
        if (before->IsChild(GetFocus()))
            m_frame->SetFocus(); // else any button of another bar may get the keys
        before->ShowWindow(SW_HIDE);
    }
    m_tabs.SetCurSel(place);
    OnChanged();
    CWnd* pane = IsBarVisible() ? MakePane(place) : nullptr;
    if (!pane)
        return;
    // Gives the pane the present room before it appears, as the bar may have been resized since
    // the pane was last shown.
    Arrange();
    pane->ShowWindow(SW_SHOW);
    pane->SendMessage(WM_CONTROLBAR_PANE_SHOWN);
}

void CMyControlBar::SendToPanes(std::uint32_t message, WPARAM wParam, LPARAM lParam)
{
    // Panes without a window miss the message; nothing is kept for them.
    for (const Pane& pane : m_panes) {
        if (pane.window)
            pane.window->SendMessage(message, wParam, lParam);
    }
}

LRESULT CMyControlBar::OnTab(WPARAM place, LPARAM)
{
    SelectPane(static_cast<int>(place));
    return 0;
}

// ---- Room

void CMyControlBar::SetFullSize(bool isFull)
{
    // The frame is laid out anew only if the state really changes.
    if (std::exchange(m_isFullSize, isFull) != isFull)
        m_frame->RecalcLayout();
}

CSize CMyControlBar::CalcDynamicLayout(int length, bool horizontal)
{
    const CRect frame = m_frame->GetClientRect();
    const int across = horizontal ? frame.Height() : frame.Width();
    constexpr int leastForRest = 260; // the frame's other bars, and some rows of a page
    // A horizontal bar gets at most two thirds of the frame, a vertical one two fifths, and 260
    // pixels are left over. A frame 900 high allows min(640, 600) = 600; one 1000 wide allows
    // min(740, 400) = 400. Below 260 the limit is 0.
    const int most = std::clamp(across - leastForRest, 0, across * 2 / (horizontal ? 3 : 5));
    const int thickness = m_isFullSize ? across : std::min(m_thickness, most);
    return horizontal ? CSize { length, thickness } : CSize { thickness, length };
}

CRect CMyControlBar::GetPaneRect() const
{
    const CRect all = GetClientRect();
    // In a very low bar the bottom stops at the caption's edge, so the rectangle becomes empty but
    // not inverted.
    return { 0, captionHeight, all.right, std::max(all.bottom - tabsHeight, captionHeight) };
}

CRect CMyControlBar::GetButtonRect(int place) const
{
    constexpr int gap = (captionHeight - buttonSize) / 2;
    // The gap is 3, so in a bar 300 wide button 0 starts at 279 and button 1 at 258.
    return { CPoint { GetClientRect().right - (place + 1) * (buttonSize + gap), gap }, CSize { buttonSize, buttonSize } };
}

void CMyControlBar::Arrange()
{
    // A size message may arrive before Create has made the child windows.
    if (!m_close.m_hWnd)
        return;
    const CRect pane = GetPaneRect();
    m_close.MoveWindow(GetButtonRect(0));
    // Each tab's share is the width divided by the number of tabs, less the gap. With 200 pixels
    // and 3 tabs that is 66 - 2 = 64; a widest name of 50 lowers it to 50, one of 80 leaves it at
    // 64. The max with 1 avoids dividing by zero without panes.
    constexpr int leastTab = 10;
    // Long names are whole where there is room for all tabs.
    m_tabs.SetMinTabWidth(
        std::clamp(pane.right / std::max(GetPaneCount(), 1) - CMySwitchBar2::Gap, leastTab, std::max(m_widestTab, leastTab)));
    m_tabs.MoveWindow(0, pane.bottom, pane.right, tabsHeight);
    if (CWnd* shown = GetPane(m_selected))
        shown->MoveWindow(pane);
    Invalidate();
    OnChanged();
}

void CMyControlBar::OnPaint()
{
    CPaintDC dc(this);
    const CRect all = GetClientRect();
    dc.FillSolidRect(all, GetTheme().bar);
    dc.FillSolidRect(0, captionHeight - 1, all.right, 1, GetTheme().line);
    g_GdiKit.SelectFont(&dc, SmallFont);
    dc.SetBkMode(TRANSPARENT);
    dc.SetTextColor(GetTheme().text);
    dc.DrawText(GetWindowText(), CRect(margin, 0, all.right - captionHeight, captionHeight), DT_VCENTER | DT_SINGLELINE | DT_END_ELLIPSIS);
}
