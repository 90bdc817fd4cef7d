/*
 * Draws a row of equally wide tabs and turns mouse positions into tab indexes. TabWidth is the
 * common measure for painting and hit testing, so what is drawn and what is clicked agree. A press
 * goes through Choose, which records the selection and sends the index to the window set by
 * SetNotify; that window answers with SetCurSel, which repaints. m_selection and m_hot use -1 for
 * no tab.
 */
#include "data/controls/MySwitchBar2.h"

#include "data/controls/GdiKit.h"
#include "data/controls/PaintHelper.h"
#include "platform/base/Text.h"
#include "platform/ui/Theme.h"

static constexpr size_t longestName = 48;

BEGIN_MESSAGE_MAP(CMySwitchBar2, CWnd)
    ON_WM_PAINT()
    ON_WM_ERASEBKGND()
    ON_WM_LBUTTONDOWN()
    ON_WM_LBUTTONDBLCLK()
    ON_WM_RBUTTONDOWN()
    ON_WM_RBUTTONUP()
    ON_WM_MOUSEMOVE()
    ON_WM_MOUSELEAVE()
END_MESSAGE_MAP()

void CMySwitchBar2::SetNotify(CWnd* window, unsigned message)
{
    m_notify = window ? window->m_hWnd : 0;
    m_message = message;
}

int CMySwitchBar2::AddTab(std::string_view name)
{
    if (GetTabCount() >= MaximumTabs)
        return 0;
    m_tabs.emplace_back(text::Cut(name, longestName));
    return 1;
}

int CMySwitchBar2::DeleteTab(int index)
{
    // Neither m_selection nor the picture is updated here: the caller selects another tab and
    // repaints, as CMyControlBar::RemoveLastPane does.
    if (index < 0 || index >= GetTabCount())
        return 0;
    m_tabs.erase(m_tabs.begin() + index);
    return 1;
}

void CMySwitchBar2::SetCurSel(int index)
{
    m_selection = index >= 0 && index < GetTabCount() ? index : -1;
    Refresh();
}

int CMySwitchBar2::TabWidth() const
{
    const int count = GetTabCount();
    // Shares the width without the gaps: 200 pixels for 4 tabs give (200 - 8 + 2) / 4 = 48. The
    // upper limit is raised to the minimum if that is larger, because clamp needs ordered limits;
    // the minimum then wins, even if the tabs run past the edge.
    return count
        ? std::clamp((GetClientRect().Width() - Gap * count + Gap) / count, m_minimumWidth, std::max(m_minimumWidth, m_maximumWidth))
        : 0;
}

int CMySwitchBar2::TabAt(CPoint at) const
{
    const int width = TabWidth();
    // The gap counts as part of the tab to its left: at a width of 48, x = 49 gives 49 / 50 = 0.
    // No tabs means a width of 0, which must not reach the division.
    const int index = width > 0 && at.x >= 0 ? at.x / (width + Gap) : -1;
    return index < GetTabCount() ? index : -1;
}

void CMySwitchBar2::Choose(CPoint at)
{
    const int index = TabAt(at);
    if (index < 0 || index == m_selection)
        return;
    // Set before sending, so the receiver already reads the new index from GetCurSel. The call
    // returns only after the receiver has handled it.
    m_selection = index;
    ::SendMessage(m_notify, m_message, static_cast<WPARAM>(index), 0);
}

void CMySwitchBar2::OnMouseMove(unsigned, CPoint at)
{
    const int index = TabAt(at);
    if (index == m_hot)
        return;
    // Leave tracking ends once the mouse has left, so it is requested again on coming from no tab;
    // between tabs it is still running.
    if (m_hot < 0)
        TrackMouse();
    m_hot = index;
    Refresh();
}

void CMySwitchBar2::OnMouseLeave()
{
    m_hot = -1;
    Refresh();
}

void CMySwitchBar2::OnPaint()
{
    const CRect all = GetClientRect();
    CPaintDC window(this);
    // Painted in memory and copied in one go; with OnEraseBkgnd doing nothing, the strip does not
    // flicker.
    CMemDC dc(&window, all);
    const Theme& theme = GetTheme();
    const auto skin = [](int index) { return CPaintHelper::GetHtmlResourceValue("IDR_COLOR", "CMySwitchBar2", index); };
    CPaintHelper::GradientFillRect(&dc, all, skin(0), skin(1), false);
    dc.SetBkMode(TRANSPARENT);
    const CFont* font = g_GdiKit.SelectFont(&dc, SmallFont);
    const int width = TabWidth();
    for (int i = 0; i < GetTabCount(); ++i) {
        const CRect tab(i * (width + Gap), 0, i * (width + Gap) + width, all.bottom);
        const bool isChosen = i == m_selection;
        if (isChosen || i == m_hot)
            dc.FillSolidRect(tab, isChosen ? theme.chosen : theme.hover);
        dc.SetTextColor(skin(isChosen ? 2 : 3));
        dc.DrawText(m_tabs[static_cast<size_t>(i)], tab, DT_CENTER | DT_VCENTER | DT_SINGLELINE | DT_NOPREFIX | DT_END_ELLIPSIS);
    }
    g_GdiKit.RestoreFont(&dc, font);
}
