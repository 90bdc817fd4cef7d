// Where a grid's cells lie, and how it scrolls: by whole rows down, by pixels across.

#include "modules/qzvctrl/GridCtrl.h"

#include "modules/qzvctrl/GridEditor.h"
#include "modules/qzvctrl/GridMetrics.h"

#include "platform/base/Text.h"

#include <numeric>

namespace
{

constexpr int LeastColumnWidth = 36;
constexpr int BorderReach = 3;

}

const CFont& CGridCtrl::Font() const
{
    static const CFont usual;
    const CFont* given = GetFont();
    return given ? *given : usual;
}

int CGridCtrl::GetRowHeight(int row) const
{
    if (row < 0 || row >= GetRowCount())
        return 0;
    if (row >= m_fixedRows)
        return grid::RowHeight;

    int lines = 1;
    for (const CGridCell& cell : m_rows[row])
        lines = std::max(lines, 1 + static_cast<int>(std::ranges::count(cell.text, '\n')));
    if (lines == 1)
        return grid::RowHeight;
    CDC measure;
    measure.SelectObject(&Font());
    return std::max(grid::RowHeight, lines * (measure.GetTextExtent("0").cy + grid::LineGap) + 2 * grid::LineMargin);
}

int CGridCtrl::FixedHeight() const
{
    int height = 0;
    for (int row = 0; row < m_fixedRows; ++row)
        height += GetRowHeight(row);
    return height;
}

int CGridCtrl::FixedWidth() const { return std::accumulate(m_widths.begin(), m_widths.begin() + m_fixedColumns, 0); }

int CGridCtrl::ColumnLeft(int column) const
{
    return std::accumulate(m_widths.begin(), m_widths.begin() + column, column < m_fixedColumns ? 0 : -m_offset);
}

CRect CGridCtrl::GetCellRect(int row, int column) const
{
    const int firstShown = m_fixedRows + m_topRow;
    if (!GetItem(row, column) || (row >= m_fixedRows && row < firstShown))
        return {};
    const int bottom = GetClientRect().bottom;
    int top = row < m_fixedRows ? 0 : FixedHeight();
    for (int above = row < m_fixedRows ? 0 : firstShown; above < row; ++above) {
        top += GetRowHeight(above);
        if (top >= bottom)
            return {};
    }
    return { CPoint { ColumnLeft(column), top }, CSize { m_widths[column], GetRowHeight(row) } };
}

CCellID CGridCtrl::GetCellFromPt(CPoint at) const
{
    if (!GetClientRect().PtInRect(at))
        return {};
    const int fixedHeight = FixedHeight();
    CCellID cell { at.y < fixedHeight ? 0 : m_fixedRows + m_topRow, 0 };
    for (int y = at.y < fixedHeight ? at.y : at.y - fixedHeight; cell.row < GetRowCount() && y >= GetRowHeight(cell.row); ++cell.row)
        y -= GetRowHeight(cell.row);
    for (int x = at.x < FixedWidth() ? at.x : at.x + m_offset; cell.col < GetColumnCount() && x >= m_widths[cell.col]; ++cell.col)
        x -= m_widths[cell.col];
    return GetItem(cell.row, cell.col) ? cell : CCellID();
}

// The column whose right border can be dragged at this point of the head; -1: none.
int CGridCtrl::BorderAt(CPoint at) const
{
    const CCellID left = GetCellFromPt({ at.x - BorderReach, at.y });
    if (left.col < 0 || left.row >= m_fixedRows || std::abs(ColumnLeft(left.col) + m_widths[left.col] - at.x) > BorderReach)
        return -1;
    const Merge* merge = FindMerge(left.row, left.col);
    return !merge || merge->lastColumn == left.col ? left.col : -1;
}

// ---- Widths by contents

int CGridCtrl::NeededWidth(const CDC& dc, int row, int column) const
{
    const CGridCell& cell = m_rows[row][column];
    int width = 0;
    if (row >= m_fixedRows)
        width = dc.GetTextExtent(cell.text).cx;
    else
        for (const std::string_view line : text::Split(cell.text, '\n'))
            width = std::max(width, dc.GetTextExtent(text::TrimRight(line)).cx);

    const bool hasSign = cell.kind || (m_sortsByHeader && row == m_fixedRows - 1);
    return width + 2 * grid::TextMargin + (hasSign ? grid::SignWidth : 0);
}

void CGridCtrl::AutoSizeColumns()
{
    CDC dc;
    dc.SelectObject(&Font());
    std::ranges::fill(m_widths, LeastColumnWidth);
    for (int row = 0; row < GetRowCount(); ++row)
        for (int column = 0; column < GetColumnCount(); ++column)
            if (!FindMerge(row, column))
                m_widths[column] = std::max(m_widths[column], NeededWidth(dc, row, column));

    for (const Merge& merge : m_merges) {
        const std::span<int> widths = std::span(m_widths).subspan(merge.firstColumn, merge.lastColumn - merge.firstColumn + 1);
        const int lacking = NeededWidth(dc, merge.firstRow, merge.firstColumn) - std::accumulate(widths.begin(), widths.end(), 0);
        const int count = static_cast<int>(widths.size());
        for (int& width : widths)
            width += std::max(0, (lacking + count - 1) / count);
    }
    ShapeChanged();
}

// ---- Scrolling

int CGridCtrl::LastTopRow() const
{
    int room = GetClientRect().bottom - FixedHeight();
    int first = GetRowCount();
    while (first > m_fixedRows && (room -= GetRowHeight(first - 1)) >= 0)
        --first;
    return std::max(0, std::min(first, GetRowCount() - 1) - m_fixedRows);
}

int CGridCtrl::LastOffset() const { return std::max(0, std::accumulate(m_widths.begin(), m_widths.end(), -GetClientRect().right)); }

void CGridCtrl::ScrollTo(int topRow, int offset)
{
    topRow = std::clamp(topRow, 0, LastTopRow());
    offset = std::clamp(offset, 0, LastOffset());
    if (topRow == m_topRow && offset == m_offset)
        return;
    m_topRow = topRow;
    m_offset = offset;
    SetScrollPos(SB_VERT, m_topRow);
    SetScrollPos(SB_HORZ, m_offset);
    Invalidate();
    EndEdit();
}

void CGridCtrl::EnsureVisible(CCellID cell)
{
    if (!GetItem(cell.row, cell.col))
        return;
    if (m_isLayoutDue)
        UpdateScrollBars();
    const CRect client = GetClientRect();

    int topRow = m_topRow;
    if (cell.row >= m_fixedRows) {
        int first = cell.row; // the highest row from which on it still shows whole
        for (int room = client.bottom - FixedHeight() - GetRowHeight(first); first > m_fixedRows; --first)
            if ((room -= GetRowHeight(first - 1)) < 0)
                break;
        topRow = std::clamp(topRow, first - m_fixedRows, cell.row - m_fixedRows);
    }
    int offset = m_offset;
    if (cell.col >= m_fixedColumns) {
        const int left = ColumnLeft(cell.col) + m_offset;
        offset = std::min(std::max(offset, left + m_widths[cell.col] - client.right), left - FixedWidth());
    }
    ScrollTo(topRow, offset);
}

void CGridCtrl::UpdateScrollBars()
{
    // A bar that comes or goes changes the room for the other.
    for (int pass = 0; pass < 2; ++pass) {
        const int lastTopRow = LastTopRow();
        const SCROLLINFO down { .nMax = std::max(0, GetRowCount() - m_fixedRows - 1),
            .nPage = std::max(1, GetRowCount() - m_fixedRows - lastTopRow),
            .nPos = std::min(m_topRow, lastTopRow) };
        SetScrollInfo(SB_VERT, &down);

        const int page = std::max(1, GetClientRect().right - FixedWidth());
        const SCROLLINFO across { .nMax = LastOffset() + page - 1, .nPage = page, .nPos = std::min(m_offset, LastOffset()) };
        SetScrollInfo(SB_HORZ, &across);
    }
    ScrollTo(m_topRow, m_offset);
}

// However many changes come in a row, the bars are set and the picture is asked for once.
void CGridCtrl::RequestLayout()
{
    if (m_isLayoutDue)
        return;
    m_isLayoutDue = PostMessage(grid::WM_GRID_LAYOUT);
    Invalidate();
}

LRESULT CGridCtrl::OnUpdateLayout(WPARAM, LPARAM)
{
    UpdateScrollBars();
    m_isLayoutDue = false;
    Invalidate();
    return 0;
}

void CGridCtrl::ShapeChanged()
{
    if (m_editor)
        m_editor->Close();
    std::erase_if(m_merges, [this](const Merge& merge) {
        return merge.lastColumn < merge.firstColumn || merge.lastColumn >= GetColumnCount() || merge.lastRow >= m_fixedRows;
    });
    if (!GetItem(m_focus.row, m_focus.col))
        m_focus = {};
    if (m_sortColumn >= GetColumnCount())
        m_sortColumn = -1;
    m_topRow = std::clamp(m_topRow, 0, std::max(0, GetRowCount() - m_fixedRows - 1));
    RequestLayout();
}

void CGridCtrl::OnSize(unsigned, int, int)
{
    RequestLayout();
    Invalidate();
}
