#pragma once

// A table of texts whose first rows and columns stay in place while the rest scrolls. Rows and columns count from 0, the
// fixed ones included; a cell that isn't there reads as empty and takes nothing.

#include "modules/qzvctrl/GridCell.h"
#include "platform/ui/Controls.h"

#include <functional>

class CGridEditor;

// What the parent gets with NM_CLICK, NM_DBLCLK and NM_RCLICK for a cell, and with GVN_ENDLABELEDIT after the user changed one.
struct NM_GRIDVIEW
{
    NMHDR hdr;
    int iRow = -1;
    int iColumn = -1;
};
constexpr int GVN_ENDLABELEDIT = -106;

class CGridCtrl : public CWnd
{
public:
    CGridCtrl();
    ~CGridCtrl() override;

    bool Create(const CRect& rect, CWnd* parent, int id, std::uint32_t style = WS_CHILD | WS_VISIBLE | WS_BORDER | WS_TABSTOP);

    std::string hint;                 // stands in the middle as long as there are only fixed rows
    void SetListMode(bool on = true); // whole rows are selected
    void SetEditable(bool on = true); // all cells that are neither fixed nor read-only

    // ---- Rows and columns

    int GetRowCount() const { return static_cast<int>(m_rows.size()); }
    int GetColumnCount() const { return static_cast<int>(m_widths.size()); }
    int GetFixedRowCount() const { return m_fixedRows; }
    int GetFixedColumnCount() const { return m_fixedColumns; }
    void SetRowCount(int count); // the cells that remain keep their contents
    void SetColumnCount(int count);
    void SetFixedRowCount(int count); // adds rows where there are fewer
    void SetFixedColumnCount(int count);
    int InsertRow(int before = -1);                                                                // its index; -1: at the end
    int InsertColumn(std::string_view heading, std::uint32_t format = DT_CENTER, int before = -1); // headed in the last fixed row
    bool DeleteRow(int row);
    bool DeleteColumn(int column);
    void DeleteAllItems(); // no rows, no columns, nothing fixed, merged or sorted

    int GetRowHeight(int row) const; // a fixed row grows with a text of several lines
    int GetColumnWidth(int column) const;
    void SetColumnWidth(int column, int width);
    void AutoSizeColumns();

    bool MergeFixedCells(int firstRow, int firstColumn, int lastRow, int lastColumn); // shows the first one's text
    void UnMergeAllFixedCells();

    // ---- Cells

    const CGridCell* GetItem(int row, int column) const;
    void SetItem(int row, int column, std::string_view text, std::uint32_t format); // DT_LEFT, DT_CENTER or DT_RIGHT
    std::string GetItemText(int row, int column) const;                             // also what the user is typing just now
    void SetItemText(int row, int column, std::string_view text);
    std::uintptr_t GetItemData(int row, int column) const;
    void SetItemData(int row, int column, std::uintptr_t data);
    void SetItemFgColour(int row, int column, COLORREF color); // or SchemeColor
    void SetItemReadOnly(int row, int column, bool on = true);

    void SetComboCell(int row, int column, std::vector<std::string> options); // keeps its text
    void SetDateCell(int row, int column, int date);                          // yyyymmdd
    void SetCheckCell(int row, int column, bool isChecked);
    int GetDate(int row, int column) const; // 0: no date
    bool GetCheck(int row, int column) const;

    // ---- Selection

    void SetFocusCell(int row, int column); // and scrolls to it
    void SelectRow(int row);
    void SelectColumn(int column);
    void ClearSelection();
    bool IsCellSelected(int row, int column) const;

    CCellID GetCellFromPt(CPoint at) const;
    CRect GetCellRect(int row, int column) const; // where it lies now; empty for a row out of view

    // ---- Sorting moves whole rows. Without a compare function numbers go by value (commas are passed over), then texts by
    // their bytes; empty cells are always last.

    using Compare = std::function<int(std::string_view first, std::string_view second)>;
    void SetHeaderSort(bool on = true); // a click on a heading sorts, a second one turns the order round
    void SetCompareFunction(Compare compare);
    void SortItems(int column, bool ascending);
    int GetSortColumn() const { return m_sortColumn; } // -1: not sorted
    bool GetSortAscending() const { return m_isAscending; }
    void ClearSortMark(); // after the rows were written anew

    void Draw(CDC& dc) const;
    bool PreTranslateMessage(MSG* message) override;

    DECLARE_MESSAGE_MAP()

private:
    using Row = std::vector<CGridCell>;
    struct Merge
    {
        int firstRow, firstColumn, lastRow, lastColumn;
        bool Holds(int row, int column) const { return row >= firstRow && row <= lastRow && column >= firstColumn && column <= lastColumn; }
    };
    enum class Selection { Cell, Row, Column };

    CGridCell* Change(int row, int column);
    void ShapeChanged();
    void RequestLayout();
    const Merge* FindMerge(int row, int column) const;
    bool IsFixed(int row, int column) const { return row < m_fixedRows || column < m_fixedColumns; }
    bool IsEditable(CCellID cell) const;
    void Select(Selection selection, CCellID cell);

    // Geometry
    const CFont& Font() const;
    int FixedHeight() const;
    int FixedWidth() const;
    int ColumnLeft(int column) const;
    int LastTopRow() const;
    int LastOffset() const;
    int RowsPerPage() const;
    int NeededWidth(const CDC& dc, int row, int column) const;
    int BorderAt(CPoint at) const;
    void ScrollTo(int topRow, int offset);
    void EnsureVisible(CCellID cell);
    void UpdateScrollBars();

    // Painting
    void DrawBlock(CDC& dc, const CRect& area, int firstRow, int endRow, int firstColumn, int endColumn) const;
    void DrawCell(CDC& dc, int row, int column, const CRect& place) const;
    void DrawMerged(CDC& dc, const Merge& merge, const CRect& area) const;
    void DrawCellText(CDC& dc, int row, int column, CRect room) const;
    COLORREF GroundOf(int row, int column) const;

    // The user's hand
    bool Tell(int code, CCellID cell);
    void BeginEdit(CCellID cell);
    void EndEdit();
    void MoveFocus(int rows, int columns);
    LRESULT OnUpdateLayout(WPARAM, LPARAM);
    void OnPaint();
    void OnSize(unsigned, int, int);
    void OnHScroll(unsigned code, unsigned position, CWnd*);
    void OnVScroll(unsigned code, unsigned position, CWnd*);
    bool OnMouseWheel(unsigned keys, short delta, CPoint);
    bool OnSetCursor(CWnd* window, unsigned, unsigned);
    void OnLButtonDown(unsigned, CPoint at);
    void OnLButtonUp(unsigned, CPoint at);
    void OnLButtonDblClk(unsigned, CPoint at);
    void OnRButtonUp(unsigned, CPoint at);
    void OnMouseMove(unsigned, CPoint at);
    void OnKeyDown(unsigned key, unsigned, unsigned);
    void OnSetFocus(CWnd*);
    void OnKillFocus(CWnd*);

    std::vector<Row> m_rows;
    std::vector<int> m_widths;
    std::vector<Merge> m_merges;
    int m_fixedRows = 0;
    int m_fixedColumns = 0;

    bool m_isListMode = false;
    bool m_isEditable = false;

    bool m_sortsByHeader = false;
    Compare m_compare;
    int m_sortColumn = -1;
    bool m_isAscending = true;

    CCellID m_focus;
    Selection m_selection = Selection::Cell;
    CCellID m_pressed;
    int m_sizedColumn = -1;
    int m_wheelRest = 0;
    std::unique_ptr<CGridEditor> m_editor;

    int m_topRow = 0; // rows scrolled away under the fixed ones
    int m_offset = 0; // pixels scrolled away under the fixed columns
    bool m_isLayoutDue = false;
};
