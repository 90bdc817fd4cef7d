// Several rows at once, and the user's blocks: what is added to them, removed, and moved within.

#include "data/grids/HqGrid.h"
#include "data/grids/HqGridUnit.h"
#include "data/ids/Messages.h"
#include "data/manage/BlockEditing.h"
#include "data/pages/PageServices.h"
#include "data/pages/ViewList.h"
#include "data/store/blocks/BlockCategories.h"
#include "data/store/ShellServices.h"
#include "data/store/blocks/UserBlocks.h"
#include "platform/base/Text.h"

#include <algorithm>
#include <utility>

// Marking of several rows, and the edits of user blocks that work on the marked or the current
// instrument. Marks are kept as stock numbers in m_marks, not as rows, so they stay with their
// instruments when the order changes. ClickRow sets them, and menus and commands get them through
// GetMarks or GetChosenStocks. Moves within a block change the block first and then go through
// ReloadAt, which builds the list again and selects the moved instrument.
bool CHqGrid::IsMarked(int stock) const { return std::find(m_marks.begin(), m_marks.end(), stock) != m_marks.end(); }

IndexList CHqGrid::GetMarks() const
{
    // Marks count only while the current row is one of them or at least one of them is in sight.
    // Otherwise the list comes back empty, so a command doesn't act on rows the user has scrolled
    // away from.
    const auto isInSight = [this](int stock) { return m_position.IsInSight(FindRow(stock)); };
    return IsMarked(GetCurrentStock()) || std::ranges::any_of(m_marks, isInSight) ? m_marks : IndexList();
}

void CHqGrid::ClearMarks()
{
    if (m_marks.empty())
        return;
    m_marks.clear();
    RepaintChanged();
}

void CHqGrid::Mark(int row)
{
    const int stock = row >= 0 && row < GetRowCount() ? m_rows[static_cast<size_t>(row)] : -1;
    if (stock >= 0 && !IsMarked(stock))
        m_marks.push_back(static_cast<std::int16_t>(stock));
}

// With Ctrl a click marks a row or takes its mark away; with Shift it marks all rows up to this one.
void CHqGrid::ClickRow(int row, bool withControl, bool withShift)
{
    if (!withControl && !withShift) {
        ClearMarks();
        MoveTo(row);
        return;
    }
    // The first click with Ctrl or Shift takes the current row in as well: with row 2 current,
    // Ctrl and a click on row 5 marks both.
    if (m_marks.empty() && m_host.IsRowMeant())
        Mark(m_position.GetCurrent());
    const int stock = m_rows[static_cast<size_t>(row)];
    const auto last = std::find(m_rows.begin(), m_rows.end(), m_marks.empty() ? -1 : m_marks.back());
    const int lastRow = static_cast<int>(last - m_rows.begin());
    // Tested before Shift, so a click on a marked row takes its mark away with either key.
    if (IsMarked(stock)) {
        std::erase(m_marks, stock);
    } else if (withShift && m_position.IsInSight(lastRow)) {
        // The range runs from the row marked last, in either direction: after row 7, a click on
        // row 4 marks 4 to 7. Mark passes over those that have a mark already. If the last marked
        // row is out of sight, only the clicked one is marked.
        for (int each = std::min(row, lastRow); each <= std::max(row, lastRow); ++each)
            Mark(each);
    } else {
        Mark(row);
    }
    MoveTo(row);
}

IndexList CHqGrid::GetChosenStocks() const
{
    if (const IndexList marks = GetMarks(); !marks.empty())
        return marks;
    const int stock = m_host.IsRowMeant() ? GetCurrentStock() : -1;
    return stock < 0 ? IndexList() : IndexList { static_cast<std::int16_t>(stock) };
}

// ---- Blocks

void CHqGrid::ShowWhichBlocks(int stock)
{
    ClearMarks();
    ShowWhichBlocksDlg(stock);
}

int CHqGrid::UserBlockNumber() const
{
    // Outside the user's blocks the answer is -1, which CanReorder and DeleteFromBlock take as a
    // sign that nothing may be changed.
    if (!IsUserBlockCategory(m_category, m_block))
        return -1;
    return m_category == CategoryFavorites ? FavoritesBlock : m_category == CategoryCondition ? ConditionBlock : m_block + FirstOwnBlock;
}

void CHqGrid::AddMarkedToFavorites()
{
    if (const IndexList marks = GetMarks(); marks.empty())
        AddCodeToFavorites(GetCurrentStock());
    else
        AddCodesToBlock(marks, FavoritesBlock - FirstOwnBlock);
}

bool CHqGrid::DeleteFromBlock(const IndexList& stocks)
{
    if (UserBlockNumber() < 0 || stocks.empty())
        return false;
    if (!ConfirmRemoval(*m_host.GetWindow(), "您确实想从当前板块中删除这些品种吗?", stocks))
        return false;
    // The first that can't be removed says why; the others would only say it again.
    const auto refused =
        std::ranges::find_if_not(stocks, [this](int stock) { return RemoveCodeFromBlock(m_category, m_block, stock, true); });
    // Removing stops at the first refusal, and what went before it stays removed. If the second of
    // three is refused, the first is gone, the third isn't tried, and the result is true. Only a
    // refusal of the very first leaves the marks as they were.
    if (refused == stocks.begin())
        return false;
    ClearMarks();
    return true;
}

// Rows can be moved only in one of the user's own blocks, and only while it isn't sorted.
bool CHqGrid::CanReorder() const { return UserBlockNumber() >= 0 && !m_sort.IsOn(); }

void CHqGrid::MoveInBlock(int key)
{
    const int count = GetRowCount();
    if (!CanReorder() || count < 2)
        return;
    // Goes round at the ends: in a list of 5, Up on row 0 gives (0 - 1 + 5) % 5 = 4 and swaps with
    // the last row.
    const int other = (m_position.GetCurrent() + (key == VK_UP ? -1 : 1) + count) % count;
    SwapCodesInBlock(UserBlockNumber(), GetCurrentStock(), m_rows[static_cast<size_t>(other)]);
    ReloadAt(GetCurrentStock());
}

// A row was dropped on another page, which then shows the instrument and steps through the rest of this list.
bool CHqGrid::DropOnPage(int stock, CPoint screen)
{
    m_host.GetWindow()->ClientToScreen(&screen);
    const CodeRecord* code = g_stockTable->GetCodeRecord(stock);
    const auto contains = [screen](const CWnd& window) {
        CRect place;
        window.GetWindowRect(&place);
        return window.IsWindowVisible() && place.PtInRect(screen);
    };
    if (!code || contains(*m_host.GetWindow()))
        return false;
    // The page that takes the instrument gets the list from the first row in sight to the end, not
    // from the dropped row on.
    const IndexList following(m_rows.begin() + GetFirstRow(), m_rows.end());
    for (CView* view : g_viewList.GetViews<CView>()) {
        auto* page = dynamic_cast<InstrumentView*>(view);
        if (page && contains(*view) && page->TakeDropped(stock, following))
            return true;
    }
    return false;
}

void CHqGrid::DropAt(CPoint at)
{
    // Dropping in the empty space below the rows counts as dropping on the last row shown.
    const bool isBelowRows = !m_rows.empty() && m_rect.PtInRect(at) && at.y >= m_rect.top + RowTop(m_position.GetShown());
    const int target = isBelowRows ? m_rows[static_cast<size_t>(m_position.GetLastShown())] : StockAtPoint(at);
    // The drag is ended before anything else, so none of the returns below leaves it running.
    const int moved = std::exchange(m_draggedStock, -1);
    m_isDragging = false;
    ReleaseCapture();
    if (!m_rect.PtInRect(at) && DropOnPage(moved, at))
        return;
    if (target < 0 || target == moved)
        return;
    const bool goesDown = FindRow(moved) < FindRow(target);
    // Moving puts the row in front of the target, which on the way down is one place short. In A B
    // C D, dropping A on C gives B A C D, and the swap makes it B C A D. On the way up, D dropped
    // on B is right at once: A D B C.
    MoveCodeInBlock(UserBlockNumber(), moved, target); // in front of it
    if (goesDown)
        SwapCodesInBlock(UserBlockNumber(), moved, target);
    ReloadAt(moved);
}

void CHqGrid::ReloadAt(int stock)
{
    BuildTabs(m_block, m_category);
    Redraw();
    SelectStock(stock);
}
