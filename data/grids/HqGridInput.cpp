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

bool CHqGrid::GoesRoundInPage() const { return g_settings.pageMode; }

void CHqGrid::OnRowChosen(bool hasScrolled)
{
    m_isChosen = true;
    m_isRowGuessed = false;
    if (hasScrolled)
        return OnRowsScrolled();
    RepaintChanged();
    host.OnGridMoved();
}

void CHqGrid::OnRowsScrolled()
{
    m_leftRow = -1;
    Changed();
    Redraw();
}

void CHqGrid::OnKeyDown(int key)
{
    if ((key == VK_UP || key == VK_DOWN) && IsKeyDown(VK_SHIFT))
        return MoveInBlock(key);
    const bool movesRow = key == VK_UP || key == VK_DOWN || key == VK_PRIOR || key == VK_NEXT;
    if (movesRow && m_leftRow >= 0 && !IsInSight(currentRow))
        MoveTo(m_leftRow); // the hand goes on from where the mark was last seen
    const int row = currentRow, first = firstRow;
    const bool wasGuessed = m_isRowGuessed;
    MoveByKey(key);
    const bool isNew = firstRow != first && currentRow != row;
    m_isRowGuessed = (isNew || wasGuessed) && m_sort.IsOn() && IsSortedByHost() && IsLinkUp();
}

// ---- What lies under the mouse

int CHqGrid::StockAtPoint(CPoint at) const
{
    const size_t row = static_cast<size_t>(RowAtPoint(at));
    return IsInRows(at) && row < rowOrder.size() ? rowOrder[row] : -1;
}

bool CHqGrid::IsOnRelatedColumns(CPoint at) const
{
    const int place = ColumnAtPoint(at);
    return ahMode && place >= 0 && m_places[static_cast<size_t>(place)].column >= PairCodeColumn;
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
    SetSortColumn(column, column != m_sort.column || !m_sort.descending);
    currentRow = firstRow = 0;
    m_isChosen = false;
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
