#include "qzvwidgets/SearchListCtrl.h"

#include "platform/ui/Theme.h"

namespace
{

constexpr int TextIndent = 5;
constexpr int RowsPerNotch = 3;
constexpr COLORREF TextOnOwnColor = RGB(255, 255, 255);

}

BEGIN_MESSAGE_MAP(CSearchListCtrl, CWnd)
    ON_WM_PAINT()
    ON_WM_SIZE()
    ON_WM_VSCROLL()
    ON_WM_MOUSEWHEEL()
    ON_WM_LBUTTONDOWN()
    ON_WM_LBUTTONDBLCLK()
END_MESSAGE_MAP()

bool CSearchListCtrl::Create(CWnd* parent, int id, std::function<void()> pick)
{
    m_pick = std::move(pick);
    return CWnd::Create("SearchList", {}, WS_CHILD | WS_VISIBLE | WS_VSCROLL, {}, parent, id);
}

void CSearchListCtrl::SetRows(std::vector<std::shared_ptr<const std::string>> names)
{
    m_names = std::move(names);
    SelectRow(0);
}

std::string CSearchListCtrl::GetItemText(int row) const { return row >= 0 && row < GetItemCount() ? *m_names[row] : std::string(); }

void CSearchListCtrl::SelectRow(int row)
{
    m_selected = std::min(std::max(row, 0), GetItemCount() - 1);
    ScrollTo(std::clamp(m_top, m_selected - RowsInView() + 1, m_selected));
}

void CSearchListCtrl::SetSelectColor(COLORREF color)
{
    m_selectColor = color;
    Invalidate();
}

int CSearchListCtrl::RowsInView() const { return std::max(1, GetClientRect().Height() / RowHeight); }

int CSearchListCtrl::RowAt(CPoint at) const
{
    const int row = m_top + at.y / RowHeight;
    return GetClientRect().PtInRect(at) && row < GetItemCount() ? row : -1;
}

void CSearchListCtrl::ScrollTo(int top)
{
    m_top = std::max(0, std::min(top, GetItemCount() - RowsInView()));
    const SCROLLINFO info { .nMax = std::max(0, GetItemCount() - 1), .nPage = RowsInView(), .nPos = m_top };
    SetScrollInfo(SB_VERT, &info);
    Invalidate();
}

void CSearchListCtrl::OnPaint()
{
    CPaintDC dc(this);
    const Theme& theme = GetTheme();
    const CRect all = GetClientRect();
    dc.FillSolidRect(all, theme.window);
    dc.SetBkMode(TRANSPARENT);
    for (int row = m_top; row < std::min(GetItemCount(), m_top + RowsInView()); ++row) {
        CRect place(CPoint { 0, (row - m_top) * RowHeight }, CSize { all.right, RowHeight });
        dc.SetTextColor(theme.text);
        if (row == m_selected) {
            dc.FillSolidRect(place, m_selectColor.value_or(theme.chosen));
            dc.SetTextColor(m_selectColor ? TextOnOwnColor : theme.chosenText);
        }
        place.DeflateRect(TextIndent, 0, 1, 0);
        dc.DrawText(*m_names[row], place, DT_SINGLELINE | DT_VCENTER | DT_NOPREFIX | DT_END_ELLIPSIS);
    }
}

void CSearchListCtrl::OnSize(unsigned, int, int) { ScrollTo(m_top); }

void CSearchListCtrl::OnVScroll(unsigned code, unsigned position, CWnd*)
{
    if (code == SB_THUMBTRACK || code == SB_THUMBPOSITION)
        ScrollTo(static_cast<int>(position));
    else if (code == SB_LINEUP || code == SB_LINEDOWN)
        ScrollTo(m_top + (code == SB_LINEUP ? -1 : 1));
    else if (code == SB_PAGEUP || code == SB_PAGEDOWN)
        ScrollTo(m_top + (code == SB_PAGEUP ? -RowsInView() : RowsInView()));
}

bool CSearchListCtrl::OnMouseWheel(unsigned, short delta, CPoint)
{
    // The turns of a touchpad over the search field come here in small parts.
    constexpr int row = 120 / RowsPerNotch;
    m_turned += delta;
    ScrollTo(m_top - m_turned / row);
    m_turned %= row;
    return true;
}

void CSearchListCtrl::OnLButtonDown(unsigned, CPoint at)
{
    if (RowAt(at) >= 0)
        SelectRow(RowAt(at));
}

void CSearchListCtrl::OnLButtonDblClk(unsigned, CPoint at)
{
    if (RowAt(at) < 0)
        return;
    SelectRow(RowAt(at));
    m_pick();
}
