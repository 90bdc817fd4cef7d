// Keys and mouse of the quote grid.

#include "data/grids/GridMenus.h"
#include "data/grids/HqGrid.h"
#include "data/grids/HqGridUnit.h"
#include "data/pages/PageServices.h"
#include "data/store/BlockCategories.h"
#include "data/store/DsMarkets.h"
#include "data/store/UserSettings.h"

#include <algorithm>

// ---- Moves

void CHqGrid::MoveTo(int row)
{
    if (m_rows.empty())
        return;
    row = std::clamp(row, 0, GetRowCount() - 1);
    const int firstBefore = m_firstRow;
    if (row < m_firstRow)
        m_firstRow = row;
    else if (row >= m_firstRow + m_capacity)
        m_firstRow = row - m_capacity + 1;
    m_currentRow = row;
    m_isChosen = true;
    if (m_firstRow != firstBefore) {
        Changed();
        Redraw();
    } else {
        RepaintChanged();
        m_host.OnGridMoved();
    }
}

// In page mode the selection goes round within the page.
void CHqGrid::MoveUp()
{
    const int last = m_firstRow + m_pageRows - 1;
    if (m_currentRow > last || m_currentRow < m_firstRow)
        MoveTo(last);
    else if (m_currentRow == m_firstRow && g_settings.pageMode)
        MoveTo(last);
    else if (m_currentRow > 0)
        MoveTo(m_currentRow - 1);
}

void CHqGrid::MoveDown()
{
    const int last = m_firstRow + m_pageRows - 1;
    if (m_currentRow > last || m_currentRow < m_firstRow)
        MoveTo(last);
    else if (m_currentRow == last && g_settings.pageMode)
        MoveTo(m_firstRow);
    else if (m_currentRow < GetRowCount() - 1)
        MoveTo(m_currentRow + 1);
}

void CHqGrid::PageDown()
{
    const int last = GetRowCount() - 1;
    const int shownLast = m_firstRow + m_pageRows - 1;
    if (GetRowCount() <= m_capacity) {
        MoveTo(last);
        return;
    }
    const int inPage = std::clamp(m_currentRow - m_firstRow, 0, m_capacity - 1);
    m_firstRow = shownLast >= last ? 0 : shownLast + 1;
    m_currentRow = shownLast >= last ? 0 : std::min(m_firstRow + inPage, last);
    Changed();
    Redraw();
}

void CHqGrid::PageUp()
{
    if (GetRowCount() <= m_capacity) {
        MoveTo(0);
        return;
    }
    const int inPage = std::clamp(m_currentRow - m_firstRow, 0, m_capacity - 1);
    if (m_firstRow == 0) {
        m_firstRow = m_currentRow = GetRowCount() - m_capacity;
    } else {
        m_firstRow = std::max(0, m_firstRow - m_capacity);
        m_currentRow = m_firstRow + inPage;
    }
    Changed();
    Redraw();
}

void CHqGrid::AutoPage()
{
    if (GetRowCount() > m_capacity)
        PageDown();
}

void CHqGrid::ScrollColumns(int key, bool whole)
{
    const int shown = std::max(1, static_cast<int>(m_places.size()) - FixedColumns);
    const int step = whole ? shown : 1;
    SetFirstColumn(m_firstColumn + (key == VK_LEFT ? -step : step));
}

void CHqGrid::OnKeyDown(int key)
{
    const bool withControl = IsKeyDown(VK_CONTROL);
    if ((key == VK_UP || key == VK_DOWN) && IsKeyDown(VK_SHIFT)) {
        MoveInBlock(key);
        return;
    }
    switch (key) {
    case VK_UP: MoveUp(); break;
    case VK_DOWN: MoveDown(); break;
    case VK_NEXT: PageDown(); break;
    case VK_PRIOR: PageUp(); break;
    case VK_LEFT:
    case VK_RIGHT: ScrollColumns(key, withControl); break;
    case VK_HOME: withControl ? MoveTo(0) : SetFirstColumn(0); break;
    case VK_END: withControl ? MoveTo(GetRowCount() - 1) : SetFirstColumn(GetScrollColumnCount() - 1); break;
    default: break;
    }
}

// ---- What lies under the mouse

bool CHqGrid::IsInRows(CPoint at) const { return m_rect.PtInRect(at) && at.y >= m_rect.top + RowTop(0) && at.y < m_rect.top + RowTop(m_pageRows); }

int CHqGrid::RowAtPoint(CPoint at) const { return m_firstRow + (at.y - m_rect.top - RowTop(0)) / m_rowHeight; }

int CHqGrid::StockAtPoint(CPoint at) const
{
    const size_t row = static_cast<size_t>(RowAtPoint(at));
    return IsInRows(at) && row < m_rows.size() ? m_rows[row] : -1;
}

int CHqGrid::ColumnAtPoint(CPoint at) const
{
    const int x = at.x - m_rect.left;
    const auto found = std::find_if(m_places.begin(), m_places.end(), [x](const ColumnPlace& place) { return x >= place.x && x < place.x + place.width; });
    return found == m_places.end() ? -1 : static_cast<int>(found - m_places.begin());
}

int CHqGrid::BorderAtPoint(CPoint at) const
{
    constexpr int reach = 3;
    const int y = at.y - m_rect.top;
    if (!m_rect.PtInRect(at) || y < m_tabRowHeight || y >= m_tabRowHeight + m_firstRowOffset)
        return -1;
    const int x = at.x - m_rect.left;
    const auto found = std::find_if(m_places.begin(), m_places.end(), [x](const ColumnPlace& place) { return std::abs(x - place.x - place.width) <= reach; });
    return found == m_places.end() ? -1 : static_cast<int>(found - m_places.begin());
}

// ---- Mouse

void CHqGrid::SortByHeader(CPoint at)
{
    const int place = ColumnAtPoint(at);
    if (place < 0)
        return;
    const int column = m_places[static_cast<size_t>(place)].column;
    if (column == CodeColumn)
        m_sort = {};
    else
        m_sort = { column, column == m_sort.column ? !m_sort.descending : true };
    m_currentRow = m_firstRow = 0;
    m_isChosen = false;
    Changed();
    SortRows(); // what is known now; the host's order follows
    if (m_sort.IsOn() && IsSpecialCategory(m_category))
        m_host.QueueRefresh(m_rows);
    Redraw();
}

void CHqGrid::OnLButtonDown(CPoint at)
{
    if (!m_rect.PtInRect(at))
        return;
    m_resized = BorderAtPoint(at);
    if (m_resized >= 0) {
        m_host.GetWindow()->SetCapture();
        return;
    }
    const int y = at.y - m_rect.top - m_tabRowHeight;
    if (y < 0) {
        ClickStrip(at);
    } else if (y < m_headerHeight) {
        if (at.x - m_rect.left < m_rowNumberWidth)
            ShowCornerMenu();
        else
            SortByHeader(at);
    } else if (IsInRows(at)) {
        ClickRow(RowAtPoint(at), IsKeyDown(VK_CONTROL), IsKeyDown(VK_SHIFT));
        if (CanReorder() && m_marks.empty()) {
            m_dragged = GetCurrentStock();
            m_pressedAt = at;
        }
    }
}

void CHqGrid::OnRButtonUp(CPoint at)
{
    const int y = at.y - m_rect.top - m_tabRowHeight;
    if (!m_rect.PtInRect(at) || y < 0)
        return;
    if (y < m_headerHeight) {
        ShowColumnMenu(at);
    } else if (IsInRows(at)) {
        if (m_marks.empty())
            MoveTo(RowAtPoint(at));
        m_host.ShowRowMenu(at);
    }
}

void CHqGrid::ShowCornerMenu()
{
    if (!m_host.IsEmbedded())
        m_host.RunMenu(BuildCornerMenu(), m_rect.TopLeft() + CPoint(0, m_tabRowHeight + m_headerHeight));
}

void CHqGrid::OnMouseMove(CPoint at)
{
    constexpr int dragStart = 4;
    if (m_dragged >= 0 && !m_isDragging && std::abs(at.y - m_pressedAt.y) > dragStart) {
        m_isDragging = true;
        m_host.GetWindow()->SetCapture();
    }
    if (m_resized < 0) {
        if (m_isDragging)
            SetCursor(IDC_SIZENS);
        else if (IsOnColumnBorder(at))
            SetCursor(IDC_SIZEWE);
        return;
    }
    constexpr float narrowest = 4;
    if (m_resized >= std::ssize(m_places))
        return;
    const ColumnPlace& place = m_places[static_cast<size_t>(m_resized)];
    const float widest = static_cast<float>(m_rect.Width() - place.x) / static_cast<float>(m_glyphWidth) - 2; // it stays on the page
    const float width = static_cast<float>(at.x - m_rect.left - place.x - ColumnAir) / static_cast<float>(m_glyphWidth);
    GetGridColumnSettings().widths[static_cast<size_t>(place.column)] = std::max(narrowest, std::min(width, widest));
    Redraw();
}

void CHqGrid::OnLButtonUp(CPoint at)
{
    if (m_isDragging) {
        DropAt(at);
        return;
    }
    m_dragged = -1;
    if (m_resized < 0)
        return;
    m_resized = -1;
    ReleaseCapture();
    SaveGridColumnSettings();
}

void CHqGrid::OnLButtonDblClk(CPoint at)
{
    const int stock = StockAtPoint(at);
    const int place = ColumnAtPoint(at);
    constexpr int firstOfPair = 130;
    if (stock < 0)
        OnLButtonDown(at);
    else if (HasPairs() && place >= 0 && m_places[static_cast<size_t>(place)].column >= firstOfPair)
        OpenCodeInComView(FindRelatedHkCodeRecord(g_stockTable->GetCodeRecord(stock)));
    else
        m_host.OpenCurrent(false);
}
