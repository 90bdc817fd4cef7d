// Keys and mouse of the quote grid.

#include "data/controls/HelpTexts.h"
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

// Other rows on the page need everything drawn anew, and m_isPageTold falls back to false for
// them. With the same rows it keeps its value, only changed rows are painted, and the host hears
// of the move.
void CHqGrid::OnMoved(bool hasOtherRows)
{
    m_isRowGuessed = false;
    m_isPageTold &= !hasOtherRows;
    if (hasOtherRows)
        return Redraw();
    RepaintChanged();
    m_host.OnGridMoved();
}

// While no row is marked as current, the first arrow key goes to the top row of the page instead
// of moving on from an unseen one. Shift with an arrow moves the instrument itself within the
// user's block, but only once there is such a row.
void CHqGrid::OnKeyDown(int key)
{
    const bool isArrow = key == VK_UP || key == VK_DOWN;
    const bool beginsHere = isArrow && !m_host.IsRowMeant(); // no row is marked yet
    if (isArrow && !beginsHere && IsKeyDown(VK_SHIFT))
        return MoveInBlock(key);
    const int row = m_position.GetCurrent(), first = GetFirstRow();
    // Read before the move, because OnMoved clears the flag. The row counts as guessed if the key
    // turned the page or it was a guess already, and only where no more than the rows in sight is
    // known.
    const bool wasGuessed = m_isRowGuessed;
    beginsHere ? MoveTo(first) : MoveByKey(key);
    const bool hasMoved = m_position.GetCurrent() != row;
    m_isRowGuessed = ((GetFirstRow() != first && hasMoved) || wasGuessed) && KnowsOnlyRowsInSight();
}

// ---- What lies under the mouse

int CHqGrid::StockAtPoint(CPoint at) const
{
    // A negative row becomes a huge number here and fails the size test, so -1 comes back for it
    // as for a point outside the rows.
    const size_t row = static_cast<size_t>(RowAtPoint(at));
    return IsInRows(at) && row < m_rows.size() ? m_rows[row] : -1;
}

bool CHqGrid::IsOnRelatedColumns(CPoint at) const
{
    const int place = ColumnAtPoint(at);
    return m_hasPairs && place >= 0 && m_places[static_cast<size_t>(place)].column >= PairCodeColumn;
}

int CHqGrid::BorderAtPoint(CPoint at) const
{
    // A border is caught up to 3 pixels on either side: a column at 100 with a width of 60 is
    // grasped from 157 to 163. Where two borders are that close together, the left one wins.
    constexpr int reach = 3;
    const int y = at.y - m_rect.top;
    if (!m_rect.PtInRect(at) || y < m_stripHeight || y >= m_stripHeight + m_firstRowOffset)
        return -1;
    const int x = at.x - m_rect.left;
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
    // A newly chosen column starts descending; a further click on the same one turns the order
    // round.
    SetSortColumn(column, column != m_sort.column || !m_sort.descending);
    m_position.Begin();
    SortRows(); // what is known now; the host's order follows
    if (IsSortedByAllQuotes())
        m_host.QueueRefresh(m_rows);
    Redraw();
}

void CHqGrid::OnLButtonDown(CPoint at)
{
    if (!m_rect.PtInRect(at))
        return;
    // The borders lie within the titles, so they are tested first; otherwise grasping one would
    // sort the grid.
    m_resizedColumn = BorderAtPoint(at);
    if (m_resizedColumn >= 0) {
        m_host.GetWindow()->SetCapture();
        return;
    }
    const CPoint inside = at - m_rect.TopLeft();
    const int y = inside.y - m_stripHeight;
    if (y < 0) {
        if (!m_strip.Click(inside, m_host.GetWindow(), m_around.signalDate))
            return;
        m_marks.clear(); // it is another list now
        ResetPosition();
        m_host.SwitchCategory(m_host.GetCategory());
    } else if (m_columnHelpRect.PtInRect(inside)) {
        ShowColumnHelp(m_columnSet, m_kind);
    } else if (y < m_headerHeight) {
        if (at.x - m_rect.left < m_rowNumberWidth)
            ShowCornerMenu();
        else
            SortByHeader(at);
    } else if (IsInRows(at)) {
        ClickRow(RowAtPoint(at), IsKeyDown(VK_CONTROL), IsKeyDown(VK_SHIFT));
        // This only notes a possible drag. ClickRow has made the pressed row the current one by
        // now, and OnMouseMove starts the drag once the mouse has gone far enough.
        if (CanReorder() && m_marks.empty()) {
            m_draggedStock = GetCurrentStock();
            m_pressedAt = at;
        }
    }
}

void CHqGrid::OnRButtonUp(CPoint at)
{
    const int y = at.y - m_rect.top - m_stripHeight;
    if (!m_rect.PtInRect(at) || y < 0)
        return;
    if (y < m_headerHeight) {
        ShowColumnMenu(at);
    } else if (IsInRows(at)) {
        // The menu is about the row under the mouse, and about the marked ones if it is one of them.
        if (!IsMarked(StockAtPoint(at)))
            ClearMarks();
        MoveTo(RowAtPoint(at));
        m_host.ShowRowMenu(at);
    }
}

void CHqGrid::ShowCornerMenu()
{
    if (!m_host.IsEmbedded())
        m_host.RunMenu(BuildCornerMenu(m_category, [this](int command) { return m_host.HasTarget(command); }),
            m_rect.TopLeft() + CPoint(0, m_stripHeight + m_headerHeight));
}

void CHqGrid::OnMouseMove(CPoint at)
{
    constexpr int dragStart = 4;
    // Up to 4 pixels in either direction still count as a click. The capture keeps the mouse
    // messages coming when the row is carried out over another page.
    if (m_draggedStock >= 0 && !m_isDragging && std::max(std::abs(at.x - m_pressedAt.x), std::abs(at.y - m_pressedAt.y)) > dragStart) {
        m_isDragging = true;
        m_host.GetWindow()->SetCapture();
    }
    if (m_resizedColumn < 0) {
        if (m_isDragging)
            SetCursor(m_rect.PtInRect(at) ? IDC_SIZENS : IDC_HAND);
        else if (IsOnColumnBorder(at))
            SetCursor(IDC_SIZEWE);
        return;
    }
    constexpr float narrowest = 4;
    if (m_resizedColumn >= std::ssize(m_places))
        return;
    const ColumnPlace& place = m_places[static_cast<size_t>(m_resizedColumn)];
    // Widths are kept in characters, the reverse of what ColumnWidth does. On a page 800 pixels
    // wide, a column at 600 with glyphs of 8 may grow to 200 / 8 - 2 = 23. If less than 4 would be
    // left, the narrowest width wins.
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
    m_draggedStock = -1;
    if (m_resizedColumn < 0)
        return;
    m_resizedColumn = -1;
    ReleaseCapture();
    // The width has followed the mouse in the shared settings all along; it is saved once, when
    // the button is let go.
    KeepGridColumnSettings();
}

void CHqGrid::OnLButtonDblClk(CPoint at)
{
    // Windows sends the double click in place of the second press. Outside the rows it is handled
    // as a press, so two quick clicks on a title sort twice.
    const int stock = StockAtPoint(at);
    if (stock < 0)
        OnLButtonDown(at);
    else if (IsOnRelatedColumns(at))
        OpenCodeInComView(FindRelatedHkCodeRecord(g_stockTable->GetCodeRecord(stock)));
    else
        m_host.OpenCurrent(false);
}
