// Several rows at once, and the user's blocks: what is added to them, removed, and moved within.

#include "data/grids/HqGrid.h"
#include "data/grids/HqGridUnit.h"
#include "data/ids/Messages.h"
#include "data/pages/PageServices.h"
#include "data/pages/ViewList.h"
#include "data/store/blocks/BlockCategories.h"
#include "data/store/settings/GlobalState.h"
#include "data/store/ShellServices.h"
#include "data/store/blocks/UserBlocks.h"
#include "platform/base/Text.h"

#include <algorithm>
#include <utility>

bool CHqGrid::IsMarked(int stock) const { return std::find(marks.begin(), marks.end(), stock) != marks.end(); }

void CHqGrid::ClearMarks()
{
    if (marks.empty())
        return;
    marks.clear();
    RepaintChanged();
}

void CHqGrid::Mark(int row)
{
    const int stock = row >= 0 && row < GetRowCount() ? rowOrder[static_cast<size_t>(row)] : -1;
    if (stock >= 0 && !IsMarked(stock))
        marks.push_back(static_cast<std::int16_t>(stock));
}

// With Ctrl a click marks a row or takes its mark away; with Shift it marks all rows up to this one.
void CHqGrid::ClickRow(int row, bool withControl, bool withShift)
{
    if (!withControl && !withShift) {
        ClearMarks();
        MoveTo(row);
        return;
    }
    if (marks.empty())
        Mark(currentRow);
    const int stock = rowOrder[static_cast<size_t>(row)];
    const auto last = std::find(rowOrder.begin(), rowOrder.end(), marks.empty() ? -1 : marks.back());
    const int lastRow = static_cast<int>(last - rowOrder.begin());
    if (IsMarked(stock)) {
        std::erase(marks, stock);
    } else if (withShift && lastRow >= firstRow && lastRow < firstRow + pageRows) {
        for (int each = std::min(row, lastRow); each <= std::max(row, lastRow); ++each)
            Mark(each);
    } else {
        Mark(row);
    }
    MoveTo(row);
}

IndexList CHqGrid::GetChosenStocks() const
{
    if (!marks.empty())
        return marks;
    return GetCurrentStock() < 0 ? IndexList() : IndexList { static_cast<std::int16_t>(GetCurrentStock()) };
}

// ---- Blocks

void CHqGrid::ShowWhichBlocks(int stock)
{
    ClearMarks();
    ShowWhichBlocksDlg(stock);
}

int CHqGrid::UserBlockNumber() const
{
    if (!IsUserBlockCategory(category, blockIndex))
        return -1;
    return category == CategoryFavorites ? FavoritesBlock : category == CategoryCondition ? ConditionBlock : blockIndex + FirstOwnBlock;
}

void CHqGrid::AddMarkedToFavorites()
{
    if (marks.empty()) {
        AddCodeToFavorites(GetCurrentStock());
    } else {
        AddCodesToBlock(marks, FavoritesBlock - FirstOwnBlock, false, false);
        g_state.RaiseBlockChange();
    }
    ClearMarks();
}

bool CHqGrid::DeleteFromBlock(const IndexList& stocks)
{
    if (UserBlockNumber() < 0 || stocks.empty())
        return false;
    if (ShowMessageBox(host.GetWindow()->m_hWnd, "您确实想从当前板块中删除这些品种吗?", MB_OKCANCEL | MB_ICONQUESTION) != IDOK)
        return false;
    bool isAnyRemoved = false;
    for (const int stock : stocks)
        isAnyRemoved = RemoveCodeFromBlock(category, blockIndex, stock, stocks.size() == 1) || isAnyRemoved;
    marks.clear();
    if (isAnyRemoved)
        g_state.RaiseBlockChange();
    return isAnyRemoved;
}

// Rows can be moved only in one of the user's own blocks, and only while it isn't sorted.
bool CHqGrid::CanReorder() const { return UserBlockNumber() >= 0 && !m_sort.IsOn(); }

void CHqGrid::MoveInBlock(int key)
{
    const int count = GetRowCount();
    if (!CanReorder() || count < 2)
        return;
    const int other = (currentRow + (key == VK_UP ? -1 : 1) + count) % count;
    SwapCodesInBlock(UserBlockNumber(), GetCurrentStock(), rowOrder[static_cast<size_t>(other)]);
    ReloadAt(GetCurrentStock());
}

// A row was dropped on another page, which then shows the instrument and steps through the rest of this list.
bool CHqGrid::DropOnPage(int stock, CPoint screen)
{
    host.GetWindow()->ClientToScreen(&screen);
    const CodeRecord* code = g_stockTable->GetCodeRecord(stock);
    const auto contains = [screen](const CWnd& window) {
        CRect place;
        window.GetWindowRect(&place);
        return window.IsWindowVisible() && place.PtInRect(screen);
    };
    if (!code || contains(*host.GetWindow()))
        return false;
    const IndexList following(rowOrder.begin() + firstRow, rowOrder.end());
    for (CView* view : g_viewList.GetViews<CView>()) {
        auto* page = dynamic_cast<InstrumentView*>(view);
        if (page && contains(*view) && page->TakeDropped(stock, following))
            return true;
    }
    return false;
}

void CHqGrid::DropAt(CPoint at)
{
    const int target = StockAtPoint(at);
    const int moved = std::exchange(dragStock, -1);
    dragging = false;
    ReleaseCapture();
    if (!gridRect.PtInRect(at) && DropOnPage(moved, at))
        return;
    if (target < 0 || target == moved)
        return;
    MoveCodeInBlock(UserBlockNumber(), moved, target);
    ReloadAt(moved);
}

void CHqGrid::ReloadAt(int stock)
{
    BuildTabs(blockIndex, category);
    Redraw();
    SelectStock(stock);
}
