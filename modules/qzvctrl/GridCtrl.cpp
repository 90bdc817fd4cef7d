// A grid's contents: rows, columns, cells, their selection and their order.

#include "modules/qzvctrl/GridCtrl.h"

#include "modules/qzvctrl/GridEditor.h"

#include <charconv>

namespace
{

constexpr int UsualColumnWidth = 80;

bool IsIndex(int index, int count) { return index >= 0 && index < count; }

// Reads a cell as a number only if its whole text is one: "1,234.5" gives 1234.5, while "12%"
// stays a word. "inf" and "nan" are refused as well; a NaN could not be sorted.
std::optional<double> NumberOf(std::string_view cell)
{
    char digits[32];
    // Removing commas never lengthens the text, so this test alone keeps the copy within the
    // buffer.
    if (cell.size() > std::size(digits))
        return std::nullopt;
    const char* end = std::remove_copy(cell.begin(), cell.end(), digits, ',');
    double number = 0;
    const auto [stop, error] = std::from_chars(digits, end, number);
    return error == std::errc() && stop == end && std::isfinite(number) ? std::optional(number) : std::nullopt;
}

// The places of the texts in sorted order; equal ones keep theirs. Each number is read once, not at every comparison.
std::vector<int> SortedOrder(std::span<const std::string_view> texts, bool ascending, const CGridCtrl::Compare& compare)
{
    struct Number
    {
        double value;
        int place;
    };
    std::vector<Number> numbers;
    std::vector<int> words, empty;
    for (int place = 0; place < std::ssize(texts); ++place) {
        // Empty cells and "--" go to the end in both directions.
        if (texts[place].empty() || texts[place] == "--")
            empty.push_back(place);
        else if (const auto number = compare ? std::nullopt : NumberOf(texts[place]))
            numbers.push_back({ ascending ? *number : -*number, place });
        else
            words.push_back(place);
    }
    std::ranges::stable_sort(numbers, [](const Number& first, const Number& second) { return first.value < second.value; });
    std::ranges::stable_sort(words, [&](int first, int second) {
        const int difference = compare ? compare(texts[first], texts[second]) : texts[first].compare(texts[second]);
        // Turns the comparison round instead of the result, again for the sake of equal texts.
        return ascending ? difference < 0 : difference > 0;
    });

    std::vector<int> order;
    order.reserve(texts.size());
    // Numbers, then words, then empty ones: "b", "3", "--", "1,200" give 1, 3, 0, 2 ascending and
    // 3, 1, 0, 2 descending.
    std::ranges::transform(numbers, std::back_inserter(order), &Number::place);
    order.insert(order.end(), words.begin(), words.end());
    order.insert(order.end(), empty.begin(), empty.end());
    return order;
}

}

CGridCtrl::CGridCtrl() = default;

CGridCtrl::~CGridCtrl()
{
    // Without a word to the parent, which is on its way out, too.
    if (m_editor)
        m_editor->Close();
}

bool CGridCtrl::Create(const CRect& rect, CWnd* parent, int id, std::uint32_t style)
{
    // A control that is created again starts without the editor and the pending layout of its
    // earlier window.
    m_editor.reset();
    m_isLayoutDue = false;
    return CWnd::Create("GridCtrl", {}, style | WS_CHILD | WS_HSCROLL | WS_VSCROLL, rect, parent, id);
}

void CGridCtrl::SetListMode(bool on)
{
    m_isListMode = on;
    // The selection may be of a kind that belongs to the other mode.
    ClearSelection();
}

void CGridCtrl::SetEditable(bool on)
{
    m_isEditable = on;
    ShapeChanged();
}

// ---- Rows and columns

void CGridCtrl::SetRowCount(int count)
{
    const int before = GetRowCount();
    count = std::max(0, count);
    m_rows.resize(count);
    // Each row holds exactly one cell per entry in m_widths; the code indexes the cells without
    // checking further.
    for (int row = before; row < count; ++row)
        m_rows[row].resize(m_widths.size());
    // Fixed rows are counted among all rows and can never outnumber them.
    m_fixedRows = std::min(m_fixedRows, count);
    ShapeChanged();
}

void CGridCtrl::SetColumnCount(int count)
{
    count = std::max(0, count);
    // Only added columns get the usual width; the others keep theirs.
    m_widths.resize(count, UsualColumnWidth);
    for (Row& row : m_rows)
        row.resize(count);
    m_fixedColumns = std::min(m_fixedColumns, count);
    ShapeChanged();
}

void CGridCtrl::SetFixedRowCount(int count)
{
    m_fixedRows = std::max(0, count);
    // Grows the grid if the head needs it: 3 fixed rows in a grid of 2 make it 3 rows. Otherwise
    // the count stays, and the call only passes on the change.
    SetRowCount(std::max(GetRowCount(), m_fixedRows));
}

void CGridCtrl::SetFixedColumnCount(int count)
{
    m_fixedColumns = std::max(0, count);
    SetColumnCount(std::max(GetColumnCount(), m_fixedColumns));
}

// Returns where the row went. An index out of range appends, and one inside the head moves down to
// the first row below it.
int CGridCtrl::InsertRow(int before)
{
    const int row = IsIndex(before, GetRowCount()) ? std::max(before, m_fixedRows) : GetRowCount();
    m_rows.emplace(m_rows.begin() + row, m_widths.size());
    // The focus stays on the same content, which has moved down by one.
    if (m_focus.row >= row)
        ++m_focus.row;
    ShapeChanged();
    return row;
}

int CGridCtrl::InsertColumn(std::string_view heading, std::uint32_t format, int before)
{
    const int column = IsIndex(before, GetColumnCount()) ? std::max(before, m_fixedColumns) : GetColumnCount();
    m_widths.insert(m_widths.begin() + column, UsualColumnWidth);
    for (Row& row : m_rows)
        row.emplace(row.begin() + column);
    // A merge from the new column on moves right; one that the column falls into grows. Columns 2
    // to 4 become 3 to 5 when inserting at 2, and 2 to 5 when inserting at 3.
    for (Merge& merge : m_merges) {
        merge.firstColumn += merge.firstColumn >= column;
        merge.lastColumn += merge.lastColumn >= column;
    }
    // The bool adds 0 or 1. A value of -1, for none, is below every column and stays.
    m_focus.col += m_focus.col >= column;
    m_sortColumn += m_sortColumn >= column;
    ShapeChanged();
    // The heading goes to the lowest fixed row. Without fixed rows that is row -1, which SetItem
    // ignores.
    SetItem(m_fixedRows - 1, column, heading, format);
    return column;
}

bool CGridCtrl::DeleteRow(int row)
{
    if (!IsIndex(row, GetRowCount()))
        return false;
    m_rows.erase(m_rows.begin() + row);
    // Merges are stored by row number within the head, so none of them is kept once a head row is
    // gone.
    if (row < m_fixedRows) {
        --m_fixedRows;
        m_merges.clear();
    }
    // For a selected column the focus row means nothing; without this exception deleting row 0
    // would end that selection.
    if (m_focus.row == row && m_selection != Selection::Column)
        m_focus = {};
    m_focus.row -= m_focus.row > row;
    ShapeChanged();
    return true;
}

bool CGridCtrl::DeleteColumn(int column)
{
    if (!IsIndex(column, GetColumnCount()))
        return false;
    // Must run before the cells are erased, because the swap needs both of them.
    for (Merge& merge : m_merges) {
        // A merge keeps its heading in its first cell, so the heading moves to the neighbour that
        // becomes the first.
        if (merge.firstColumn == column && merge.lastColumn > column) // the others keep their heading
            std::swap(m_rows[merge.firstRow][column], m_rows[merge.firstRow][column + 1]);
        // Deleting column 1 turns a merge of 2 to 4 into 1 to 3; deleting 2, 3 or 4 turns it into
        // 2 to 3.
        merge.firstColumn -= merge.firstColumn > column;
        merge.lastColumn -= merge.lastColumn >= column;
    }
    m_widths.erase(m_widths.begin() + column);
    for (Row& row : m_rows)
        row.erase(row.begin() + column);
    m_fixedColumns -= column < m_fixedColumns;
    if (m_focus.col == column)
        m_focus = {};
    m_focus.col -= m_focus.col > column;
    // Without its column the sort mark goes; to the right of the deleted one it moves along.
    m_sortColumn = m_sortColumn == column ? -1 : m_sortColumn - (m_sortColumn > column);
    ShapeChanged();
    return true;
}

void CGridCtrl::DeleteAllItems()
{
    m_rows.clear();
    m_widths.clear();
    m_fixedRows = m_fixedColumns = 0;
    m_topRow = m_offset = 0;
    ShapeChanged();
}

int CGridCtrl::GetColumnWidth(int column) const { return IsIndex(column, GetColumnCount()) ? m_widths[column] : 0; }

void CGridCtrl::SetColumnWidth(int column, int width)
{
    if (!IsIndex(column, GetColumnCount()))
        return;
    m_widths[column] = std::max(0, width);
    ShapeChanged();
}

bool CGridCtrl::MergeFixedCells(int firstRow, int firstColumn, int lastRow, int lastColumn)
{
    // IsIndex with lastRow + 1 tests 0 <= firstRow <= lastRow in one go.
    const bool isInHead = IsIndex(firstRow, lastRow + 1) && lastRow < m_fixedRows;
    // A merge may not reach from the fixed columns into the others.
    const bool isInOneBlock = (firstColumn < m_fixedColumns) == (lastColumn < m_fixedColumns);
    if (!isInHead || !isInOneBlock || !IsIndex(firstColumn, lastColumn + 1) || lastColumn >= GetColumnCount())
        return false;
    // Earlier merges that overlap the new one give way, so a cell belongs to one at most and
    // FindMerge can stop at its first hit.
    std::erase_if(m_merges, [&](const Merge& other) {
        return other.firstRow <= lastRow && other.lastRow >= firstRow && other.firstColumn <= lastColumn && other.lastColumn >= firstColumn;
    });
    m_merges.push_back({ firstRow, firstColumn, lastRow, lastColumn });
    Invalidate();
    return true;
}

void CGridCtrl::UnMergeAllFixedCells()
{
    m_merges.clear();
    Invalidate();
}

// The pointer leads into m_merges and is good only until the merges change.
const CGridCtrl::Merge* CGridCtrl::FindMerge(int row, int column) const
{
    if (row >= m_fixedRows)
        return nullptr;
    const auto found = std::ranges::find_if(m_merges, [&](const Merge& merge) { return merge.Holds(row, column); });
    return found == m_merges.end() ? nullptr : &*found;
}

// ---- Cells

const CGridCell* CGridCtrl::GetItem(int row, int column) const
{
    return IsIndex(row, GetRowCount()) && IsIndex(column, GetColumnCount()) ? &m_rows[row][column] : nullptr;
}

// The way for the setters below to reach a cell: an editor open on it is closed before its
// contents change, and a new layout is requested. Null if there is no such cell, in which case the
// setters do nothing. The pointer must not be kept, as inserting or deleting moves cells.
CGridCell* CGridCtrl::Change(int row, int column)
{
    if (!GetItem(row, column))
        return nullptr;
    if (m_editor && m_editor->GetCell() == CCellID { row, column })
        m_editor->Close();
    RequestLayout();
    return &m_rows[row][column];
}

void CGridCtrl::SetItem(int row, int column, std::string_view text, std::uint32_t format)
{
    if (CGridCell* cell = Change(row, column)) {
        cell->text = text;
        // Only the alignment is kept, which fits the small field; with neither bit set it is
        // DT_LEFT, that is 0.
        cell->format = static_cast<std::uint8_t>(format & (DT_CENTER | DT_RIGHT));
    }
}

// Empty for a cell that does not exist as well as for an empty one.
std::string CGridCtrl::GetItemText(int row, int column) const
{
    const CGridCell* cell = GetItem(row, column);
    return cell ? cell->text : std::string();
}

void CGridCtrl::SetItemText(int row, int column, std::string_view text)
{
    if (CGridCell* cell = Change(row, column))
        cell->text = text;
}

std::uintptr_t CGridCtrl::GetItemData(int row, int column) const
{
    const CGridCell* cell = GetItem(row, column);
    return cell ? cell->data : 0;
}

void CGridCtrl::SetItemData(int row, int column, std::uintptr_t data)
{
    if (CGridCell* cell = Change(row, column))
        cell->data = data;
}

void CGridCtrl::SetItemFgColour(int row, int column, COLORREF color)
{
    if (CGridCell* cell = Change(row, column))
        cell->color = color;
}

void CGridCtrl::SetItemReadOnly(int row, int column, bool on)
{
    if (CGridCell* cell = Change(row, column))
        cell->isReadOnly = on;
}

void CGridCtrl::SetComboCell(int row, int column, std::vector<std::string> options)
{
    // The cell's text stays as it was, even if it is not among the options.
    if (CGridCell* cell = Change(row, column))
        cell->kind = std::make_unique<CGridCell::Kind>(CGridCellCombo { std::move(options) });
}

void CGridCtrl::SetDateCell(int row, int column, int date)
{
    if (CGridCell* cell = Change(row, column)) {
        cell->kind = std::make_unique<CGridCell::Kind>(CGridCellDateTime {});
        cell->text = DateToCellText(date);
    }
}

void CGridCtrl::SetCheckCell(int row, int column, bool isChecked)
{
    if (CGridCell* cell = Change(row, column))
        cell->kind = std::make_unique<CGridCell::Kind>(CGridCellCheck { isChecked });
}

// The date is not stored separately but read back from the text.
int CGridCtrl::GetDate(int row, int column) const { return DateOfCellText(GetItemText(row, column)); }

bool CGridCtrl::GetCheck(int row, int column) const
{
    const CGridCell* cell = GetItem(row, column);
    const auto* check = cell ? cell->As<CGridCellCheck>() : nullptr;
    return check && check->isChecked;
}

bool CGridCtrl::IsEditable(CCellID cell) const
{
    const CGridCell* item = GetItem(cell.row, cell.col);
    return m_isEditable && item && !item->isReadOnly && !IsFixed(cell.row, cell.col);
}

// ---- Selection

void CGridCtrl::Select(Selection selection, CCellID cell)
{
    m_selection = selection;
    // A cell that does not exist leaves no focus, so nothing counts as selected.
    m_focus = GetItem(cell.row, cell.col) ? cell : CCellID();
    Invalidate();
}

void CGridCtrl::SetFocusCell(int row, int column)
{
    Select(m_isListMode ? Selection::Row : Selection::Cell, { row, column });
    EnsureVisible(m_focus);
}

void CGridCtrl::SelectRow(int row)
{
    // Keeps the current column; without one it takes 0, because Select would drop a cell in column
    // -1.
    Select(Selection::Row, { row, std::max(0, m_focus.col) });
    EnsureVisible({ m_focus.row, 0 });
}

// Row 0 only makes the cell a valid one, so the grid needs at least one row for this.
void CGridCtrl::SelectColumn(int column) { Select(Selection::Column, { 0, column }); }
void CGridCtrl::ClearSelection() { Select(Selection::Cell, {}); }

bool CGridCtrl::IsCellSelected(int row, int column) const
{
    if (row < m_fixedRows)
        return false;
    // Each kind of selection ignores one half of the focus: a column its row, a row its column. A
    // single cell must match in both.
    const bool isInRow = row == m_focus.row || m_selection == Selection::Column;
    const bool isInColumn = column == m_focus.col || m_selection == Selection::Row;
    return isInRow && isInColumn;
}

// ---- Sorting

void CGridCtrl::SetHeaderSort(bool on) { m_sortsByHeader = on; }
// Takes effect at the next sort; the rows stay as they are until then.
void CGridCtrl::SetCompareFunction(Compare compare) { m_compare = std::move(compare); }

void CGridCtrl::SortItems(int column, bool ascending)
{
    if (!IsIndex(column, GetColumnCount()))
        return;
    // The head is left out and stays in place.
    const std::span<Row> rows = std::span(m_rows).subspan(m_fixedRows);
    std::vector<std::string_view> texts;
    texts.reserve(rows.size());
    for (const Row& row : rows)
        texts.emplace_back(row[column].text);
    // The texts are views into the rows, so the order must be complete before the rows are moved.
    const std::vector<int> order = SortedOrder(texts, ascending, m_compare);

    std::vector<Row> sorted;
    sorted.reserve(rows.size());
    for (const int from : order)
        sorted.push_back(std::move(rows[from]));
    std::ranges::move(sorted, rows.begin());
    // The focus follows its row to the new place. With one fixed row, focus row 3 is place 2; in
    // the order 1, 2, 0 that is found at position 1, so the focus goes to row 2.
    if (m_focus.row >= m_fixedRows)
        m_focus.row = m_fixedRows + static_cast<int>(std::ranges::find(order, m_focus.row - m_fixedRows) - order.begin());

    // Remembered for the mark in the heading; rows added later are not sorted in.
    m_sortColumn = column;
    m_isAscending = ascending;
    ShapeChanged();
}

// Takes away only the mark; the rows keep their order.
void CGridCtrl::ClearSortMark()
{
    m_sortColumn = -1;
    Invalidate();
}
