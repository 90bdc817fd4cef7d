// Keys and mouse of the quote grid.

#include "data/grids/GridMenus.h"
#include "data/grids/HqGrid.h"
#include "data/grids/HqGridUnit.h"
#include "data/pages/PageServices.h"
#include "data/store/blocks/BlockCategories.h"
#include "data/store/table/DsMarkets.h"
#include "data/store/settings/UserSettings.h"

#include <algorithm>

// ---- Moves

void CHqGrid::MoveTo(int row)
{
    if (rowOrder.empty())
        return;
    row = std::clamp(row, 0, GetRowCount() - 1);
    const int firstBefore = firstRow;
    if (row < firstRow)
        firstRow = row;
    else if (row >= firstRow + m_capacity)
        firstRow = row - m_capacity + 1;
    currentRow = row;
    m_isChosen = true;
    if (firstRow != firstBefore) {
        Changed();
        Redraw();
    } else {
        RepaintChanged();
        host.OnGridMoved();
    }
}

// In page mode the selection goes round within the page.
void CHqGrid::MoveUp()
{
    const int last = firstRow + pageRows - 1;
    if (currentRow > last || currentRow < firstRow)
        MoveTo(last);
    else if (currentRow == firstRow && g_settings.pageMode)
        MoveTo(last);
    else if (currentRow > 0)
        MoveTo(currentRow - 1);
}

void CHqGrid::MoveDown()
{
    const int last = firstRow + pageRows - 1;
    if (currentRow > last || currentRow < firstRow)
        MoveTo(last);
    else if (currentRow == last && g_settings.pageMode)
        MoveTo(firstRow);
    else if (currentRow < GetRowCount() - 1)
        MoveTo(currentRow + 1);
}

void CHqGrid::PageDown()
{
    const int last = GetRowCount() - 1;
    const int shownLast = firstRow + pageRows - 1;
    if (GetRowCount() <= m_capacity) {
        MoveTo(last);
        return;
    }
    const int inPage = std::clamp(currentRow - firstRow, 0, m_capacity - 1);
    firstRow = shownLast >= last ? 0 : shownLast + 1;
    currentRow = shownLast >= last ? 0 : std::min(firstRow + inPage, last);
    Changed();
    Redraw();
}

void CHqGrid::PageUp()
{
    if (GetRowCount() <= m_capacity) {
        MoveTo(0);
        return;
    }
    const int inPage = std::clamp(currentRow - firstRow, 0, m_capacity - 1);
    if (firstRow == 0) {
        firstRow = currentRow = GetRowCount() - m_capacity;
    } else {
        firstRow = std::max(0, firstRow - m_capacity);
        currentRow = firstRow + inPage;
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
    SetFirstColumn(firstColumn + (key == VK_LEFT ? -step : step));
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

bool CHqGrid::IsInRows(CPoint at) const
{
    return gridRect.PtInRect(at) && at.y >= gridRect.top + RowTop(0) && at.y < gridRect.top + RowTop(pageRows);
}

int CHqGrid::RowAtPoint(CPoint at) const { return firstRow + (at.y - gridRect.top - RowTop(0)) / rowHeight; }

int CHqGrid::StockAtPoint(CPoint at) const
{
    const size_t row = static_cast<size_t>(RowAtPoint(at));
    return IsInRows(at) && row < rowOrder.size() ? rowOrder[row] : -1;
}

bool CHqGrid::IsOnRelatedColumns(CPoint at) const
{
    constexpr int firstOfRelated = 130;
    const int place = ColumnAtPoint(at);
    return ahMode && place >= 0 && m_places[static_cast<size_t>(place)].column >= firstOfRelated;
}

int CHqGrid::ColumnAtPoint(CPoint at) const
{
    const int x = at.x - gridRect.left;
    const auto found =
        std::find_if(m_places.begin(), m_places.end(), [x](const ColumnPlace& place) { return x >= place.x && x < place.x + place.width; });
    return found == m_places.end() ? -1 : static_cast<int>(found - m_places.begin());
}

int CHqGrid::BorderAtPoint(CPoint at) const
{
    constexpr int reach = 3;
    const int y = at.y - gridRect.top;
    if (!gridRect.PtInRect(at) || y < tabRowHeight || y >= tabRowHeight + firstRowOffset)
        return -1;
    const int x = at.x - gridRect.left;
    const auto found = std::find_if(
        m_places.begin(), m_places.end(), [x](const ColumnPlace& place) { return std::abs(x - place.x - place.width) <= reach; });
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
    currentRow = firstRow = 0;
    m_isChosen = false;
    Changed();
    SortRows(); // what is known now; the host's order follows
    if (m_sort.IsOn() && IsSpecialCategory(category))
        host.QueueRefresh(rowOrder);
    Redraw();
}

void CHqGrid::OnLButtonDown(CPoint at)
{
    if (!gridRect.PtInRect(at))
        return;
    resizeColumn = BorderAtPoint(at);
    if (resizeColumn >= 0) {
        host.GetWindow()->SetCapture();
        return;
    }
    if (ClickHelp(at - gridRect.TopLeft()))
        return;
    const int y = at.y - gridRect.top - tabRowHeight;
    if (y < 0) {
        ClickStrip(at);
    } else if (y < headerHeight) {
        if (at.x - gridRect.left < rowNumberWidth)
            ShowCornerMenu();
        else
            SortByHeader(at);
    } else if (IsInRows(at)) {
        ClickRow(RowAtPoint(at), IsKeyDown(VK_CONTROL), IsKeyDown(VK_SHIFT));
        if (CanReorder() && marks.empty()) {
            dragStock = GetCurrentStock();
            m_pressedAt = at;
        }
    }
}

void CHqGrid::OnRButtonUp(CPoint at)
{
    const int y = at.y - gridRect.top - tabRowHeight;
    if (!gridRect.PtInRect(at) || y < 0)
        return;
    if (y < headerHeight) {
        ShowColumnMenu(at);
    } else if (IsInRows(at)) {
        if (marks.empty())
            MoveTo(RowAtPoint(at));
        host.ShowRowMenu(at);
    }
}

void CHqGrid::ShowCornerMenu()
{
    if (!host.IsEmbedded())
        host.RunMenu(BuildCornerMenu(category, [this](int command) { return host.HasTarget(command); }),
            gridRect.TopLeft() + CPoint(0, tabRowHeight + headerHeight));
}

void CHqGrid::OnMouseMove(CPoint at)
{
    constexpr int dragStart = 4;
    if (dragStock >= 0 && !dragging && std::max(std::abs(at.x - m_pressedAt.x), std::abs(at.y - m_pressedAt.y)) > dragStart) {
        dragging = true;
        host.GetWindow()->SetCapture();
    }
    if (resizeColumn < 0) {
        if (dragging)
            SetCursor(gridRect.PtInRect(at) ? IDC_SIZENS : IDC_HAND);
        else if (IsOnColumnBorder(at))
            SetCursor(IDC_SIZEWE);
        return;
    }
    constexpr float narrowest = 4;
    if (resizeColumn >= std::ssize(m_places))
        return;
    const ColumnPlace& place = m_places[static_cast<size_t>(resizeColumn)];
    const float widest = static_cast<float>(gridRect.Width() - place.x) / static_cast<float>(glyphWidth) - 2; // it stays on the page
    const float width = static_cast<float>(at.x - gridRect.left - place.x - ColumnAir) / static_cast<float>(glyphWidth);
    GetGridColumnSettings().widths[static_cast<size_t>(place.column)] = std::max(narrowest, std::min(width, widest));
    Redraw();
}

void CHqGrid::OnLButtonUp(CPoint at)
{
    if (dragging) {
        DropAt(at);
        return;
    }
    dragStock = -1;
    if (resizeColumn < 0)
        return;
    resizeColumn = -1;
    ReleaseCapture();
    SaveGridColumnSettings();
}

void CHqGrid::OnLButtonDblClk(CPoint at)
{
    const int stock = StockAtPoint(at);
    if (stock < 0)
        OnLButtonDown(at);
    else if (IsOnRelatedColumns(at))
        OpenCodeInComView(FindRelatedHkCodeRecord(g_stockTable->GetCodeRecord(stock)));
    else
        host.OpenCurrent(false);
}
