#pragma once

// What all tables share, the quote grid and the reports: which rows and columns show, the keys that move through them, the look
// of titles and cells, and the way into a file. What stands in the cells is the derived table's business.

#include "data/grids/GridRow.h"
#include "data/grids/ListPosition.h"
#include "platform/ui/DC.h"

#include <string>
#include <string_view>
#include <vector>

class CWnd;

constexpr int GridRowMaximum = 8000;
constexpr int GridPageMaximum = 80; // rows that a host sends at once

// What a cell writes into a file for spreadsheet programs. They would take a code for a number without its leading zeros, and a
// host's name that begins like a formula for one.
std::string GetSheetText(const GridCell& cell, std::string exported, bool isCode);

// While it lives, the device context draws in the tables' font, counts from the corner of a rectangle and stays inside it.
class CTablePainting
{
public:
    CTablePainting(CDC& dc, const CRect& rect);
    ~CTablePainting();

private:
    CDC& m_dc;
    int m_saved;
    const CFont* m_fontBefore = nullptr;
};

class CGridTable
{
public:
    explicit CGridTable(int frozenColumns) : m_frozenColumns(frozenColumns) {}
    virtual ~CGridTable() = default;

    virtual int GetRowCount() const = 0;
    virtual int GetColumnCount() const = 0;
    virtual int GetColumnIdAt(int position) const { return position; }
    virtual void Redraw() = 0;

    // What shows
    const CRect& GetRect() const { return m_rect; }
    int GetFirstRow() const { return m_position.GetFirst(); }
    bool HasMark() const { return m_position.HasMoved(); } // the user has gone to a row
    int GetFirstColumn() const { return m_firstColumn; }
    int GetLastFirstRow() const { return m_position.GetLastFirst(); }
    int GetScrollColumnCount() const { return std::max(0, GetColumnCount() - m_frozenColumns); }
    virtual int GetLastFirstColumn() const { return std::max(0, GetScrollColumnCount() - 1); } // where scrolling ends
    int GetShownColumnCount() const { return static_cast<int>(m_places.size()); }
    int GetColumnId(int place) const { return m_places[static_cast<size_t>(place)].column; }
    int GetColumnX(int position, int& width) const; // width 0: it is scrolled away

    // Moves
    void SetFirstRow(int row);
    void SetFirstColumn(int column);
    void OnScroll(bool isHorizontal, int position); // by the bars: ends with a full page
    void AutoPage();

    // Points are those of the host's window.
    bool IsInRows(CPoint at) const;
    int ColumnAtPoint(CPoint at) const; // its place among those that show, -1

    // Files: the columns that show, separated by tabs.
    std::string MakeExportText(bool asSheet, bool allRows) const;
    bool WriteExportFile(const std::string& path, bool asSheet, bool allRows) const;
    void RunExport(CWnd& window, std::string_view name); // asks for the file and says how it went

protected:
    static constexpr int CellMargin = 5; // from a column's edge to its text
    static constexpr int SortArrowRoom = 11;
    static constexpr const char* LineEnd = "\r\n";

    struct ColumnPlace
    {
        int column;
        int x;
        int width;
    };
    struct TitleLook
    {
        bool isLeft;
        bool isSorted;
        bool isDescending;
    };

    virtual int ColumnWidth(int column) const = 0;
    virtual bool GoesRoundInPage() const { return false; } // the arrow keys never leave the page
    virtual void OnMoved(bool /* hasOtherRows */) { Redraw(); }
    virtual std::string GetExportHead(bool asSheet) const = 0;
    virtual std::string GetExportLine(int row, bool asSheet) const = 0;
    virtual bool PrepareAllRows() { return true; } // before those are written that don't show; false: the user has stopped it

    void MoveByKey(int key);
    void MoveTo(int row);
    int RowAtPoint(CPoint at) const;

    void MeasureFont(); // glyphs, rows of one line, row numbers
    void CalcPage();
    int RowTop(int position) const { return m_stripHeight + m_firstRowOffset + position * m_rowHeight; }

    // Positions count from the first row that shows.
    CRect DrawHeaderGround(CDC* dc) const;
    void DrawTitle(CDC* dc, const ColumnPlace& place, const TitleLook& look, std::string_view title, int top, int height) const;
    void DrawSelectionBar(CDC* dc, int position, bool isSelected) const; // the row's ground
    void DrawRowNumber(CDC* dc, int position, bool isCurrent) const;
    void DrawRowCursor(CDC* dc, int position) const; // below the current one
    void DrawCellText(CDC* dc, const ColumnPlace& place, int top, const GridCell& cell) const;
    int TextLeft(const ColumnPlace& place) const;

    CRect m_rect;
    CListPosition m_position;
    int m_firstColumn = 0; // among those that scroll
    std::vector<ColumnPlace> m_places;

    int m_glyphWidth = 8;
    int m_glyphHeight = 16;
    int m_rowHeight = 23;
    int m_stripHeight = 0; // what stands above the titles
    int m_headerHeight = 24;
    int m_firstRowOffset = 24; // from the top of the titles
    int m_rowNumberWidth = 40;
    const int m_frozenColumns;

private:
    void PageLeft();
    void PageRight();
};
