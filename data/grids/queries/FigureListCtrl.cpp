/*
 * Holds the rows of a list control in m_rows and rebuilds the control from them. TakeOver comes
 * first, since it attaches the control and sets the columns that the rest relies on. Show replaces
 * the rows and SortBy reorders them; both end in Fill, which writes all items anew. The selection
 * is carried over by a row's data and not by its position, which may change.
 */
#include "data/grids/queries/FigureListCtrl.h"

#include "data/controls/PriceText.h"
#include "data/grids/GridSort.h"
#include "data/pages/PageServices.h"
#include "data/pages/UnitView.h"
#include "platform/base/Text.h"

#include <algorithm>
#include <numeric>

void CFigureListCtrl::TakeOver(int id, CWnd* dialog, std::vector<Column> columns, std::initializer_list<int> icons)
{
    SubclassDlgItem(id, dialog);
    SetExtendedStyle(LVS_EX_FULLROWSELECT);
    // Kept in a member because the control goes on drawing from this image list after the call.
    m_icons = MakeListIcons(icons);
    SetImageList(&m_icons, LVSIL_SMALL);
    m_columns = std::move(columns);
    for (const Column& column : m_columns) {
        // Windows keeps the first column of a list left-aligned, so it is asked for here whatever
        // its content.
        const bool isLeft = column.content == Text || GetColumnCount() == 0;
        InsertColumn(GetColumnCount(), column.title, isLeft ? LVCFMT_LEFT : LVCFMT_RIGHT, column.width);
    }
}

void CFigureListCtrl::Show(std::vector<Row> rows, int sortedBy)
{
    // Must be read before Fill deletes the items.
    const int selected = GetSelectedData();
    m_rows = std::move(rows);
    m_sortColumn = sortedBy;
    // Matches rows that come largest first, and makes the next SortBy on the same column turn to
    // ascending.
    m_isAscending = false;
    Fill(selected);
}

void CFigureListCtrl::SortBy(int column)
{
    if (column < 0 || column >= std::ssize(m_columns))
        return;
    const int selected = GetSelectedData();
    const auto place = static_cast<size_t>(column);
    m_isAscending = column != m_sortColumn || !m_isAscending;
    m_sortColumn = column;
    // Positions are sorted instead of rows. The text keys point into m_rows, so no row may move
    // until the order is settled.
    std::vector<size_t> order(m_rows.size());
    std::iota(order.begin(), order.end(), 0);
    const auto cellOf = [this, place](size_t row) -> const std::string& { return m_rows[row].cells[place]; };
    if (m_columns[place].content == Text) {
        SortByKey(order, !m_isAscending, [&](size_t row) { return std::optional(std::string_view(cellOf(row))); });
    } else {
        SortByKey(order, !m_isAscending, [&](size_t row) {
            // A cell without a digit, such as an empty one or dashes, has no key, so it is not
            // mistaken for 0.
            const bool isKnown = cellOf(row).find_first_of("0123456789") != std::string::npos;
            return isKnown ? std::optional(text::ToDouble(cellOf(row))) : std::nullopt;
        });
    }
    std::vector<Row> rows;
    std::ranges::transform(order, std::back_inserter(rows), [this](size_t row) { return std::move(m_rows[row]); });
    m_rows = std::move(rows);
    Fill(selected);
}

void CFigureListCtrl::Fill(int selectedData)
{
    SetRedraw(false);
    DeleteAllItems();
    for (const Row& row : m_rows) {
        // A row needs at least one cell, which becomes the item's text, and no more cells than
        // there are columns.
        const int item = InsertItem(GetItemCount(), row.cells.front(), row.icon);
        for (size_t column = 1; column < row.cells.size(); ++column) {
            SetItemText(item, static_cast<int>(column), row.cells[column]);
            if (m_columns[column].content == SignedFigure)
                SetItemColors(item, static_cast<int>(column), GetUpDownColor(text::ToDouble(row.cells[column]), 0));
        }
        SetItemData(item, static_cast<std::uintptr_t>(row.data));
    }
    SetSortMark(m_sortColumn, m_isAscending);
    SetRedraw(true);
    if (const int item = FindItemData(static_cast<std::uintptr_t>(selectedData)); item >= 0)
        SetItemState(item, LVIS_SELECTED, LVIS_SELECTED);
    Invalidate();
}

int CFigureListCtrl::GetSelectedData() const
{
    const int item = GetNextItem(-1, LVNI_SELECTED);
    return item < 0 ? -1 : static_cast<int>(GetItemData(item));
}

void OpenSelectedInstrument(const CFigureListCtrl& list)
{
    if (const CodeRecord* code = RecordOf(list.GetSelectedData()))
        OpenCodeInCurrentComView(code);
}
