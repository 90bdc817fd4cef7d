#pragma once

// A table of figures that fills a window, with its scroll bars and its row of tabs: the reports and the fund page. A derived table
// sets m_columns and m_rows and says what stands in a cell; painting, sorting, keys, mouse and export are done here.

#include "data/controls/VrlnScrollBar.h"
#include "data/grids/GridSort.h"
#include "data/grids/GridTable.h"
#include "data/grids/TableCell.h"
#include "data/grids/TabRow.h"
#include "data/pages/unit/Unit.h"

#include <optional>

struct TableColumn
{
    enum Order { ByNumber, ByText, ByItem }; // ByItem: as the store has them, and never reversed
    std::string title;
    int width = 0; // half characters
    Order order = ByNumber;
    bool isLeft = false;
};

class CGridUnitBase : public CUnit, public CGridTable
{
public:
    struct Sort
    {
        int column = 0;
        bool descending = false;
    };

    explicit CGridUnitBase(int frozenColumns, const UnitCreateBlock* block = nullptr);

    // The host hands on what its window gets: WM_VRLN_HSCROLL and WM_VRLN_VSCROLL, and WM_GRID_SYNCTABS as SyncTabs.
    bool CreateControls(CWnd* host, LPARAM noticeValue = 0);
    void Place(const CRect& rect); // empty: out of sight
    void PlaceAt(int width, int height) { Place({ 0, 0, width, height }); }
    void ResetScrollBars(); // after rows, columns, tabs or the font have changed
    int ProcessMsg(std::uint32_t message, WPARAM wParam, LPARAM lParam) override;
    void Paint(CDC* dc);
    void Redraw() override;

    virtual void FillTabs(); // "分类" and the tabs of the quote grid
    virtual void SyncTabs() { SelectCategoryTab(); }
    void SetSwitchSel(int tab) { m_tabs.SetCurSel(tab); }
    CTabRow& GetTabs() { return m_tabs; }

    // Rows hold items: global indexes of instruments, or whatever the derived table counts.
    virtual void SetCategory(int block, int category);
    CategoryChoice GetCategory() const { return m_category; }
    int GetRowCount() const override { return static_cast<int>(m_rows.size()); }
    int GetColumnCount() const override { return static_cast<int>(m_columns.size()); }
    const IndexList& GetRows() const { return m_rows; }
    IndexList GetPageItems() const;
    int GetCurrentItem() const;  // -1
    int RowStockAt(int y) const; // the item there, -1
    bool SelectStock(int item);
    void SetCurrentRow(int row); // it becomes the first that shows
    virtual TableCell GetCell(int item, int column) const = 0;

    const Sort& GetSort() const { return m_sort; }
    void SortBy(const Sort& sort); // and goes to the top

    // Input; points are those of the host's window.
    void OnKeyDown(int key);
    void OnLButtonDown(CPoint at); // chooses a row, or sorts by a title
    bool OnRowClick(CPoint at);    // false above the rows
    void ScrollToColumn(int column);
    void ScrollToRow(int row);
    void NextPageWrap() { AutoPage(); }
    CRect GetCornerRect() const; // left of the titles, down to the first row

protected:
    // What stands above the titles: labels and their values in turn. The hint is not exported.
    struct Heading
    {
        std::vector<std::string> texts;
        std::string hint;
    };

    virtual Heading GetHeading() const { return {}; }
    virtual std::string GetWarning() const { return {}; }             // in the heading, after its first text
    virtual std::vector<TableCell> GetBaseLine() const { return {}; } // a row of its own below the titles, which never scrolls
    virtual std::string GetEmptyText() const { return "没有符合条件的品种"; }
    virtual double GetSortNumber(int item, int column) const { return GetCell(item, column).shown.number; }
    virtual std::string GetSortText(int item, int column) const { return GetCell(item, column).shown.text; }
    virtual void OnSortChosen() {}

    void SortRows();
    void SelectCategoryTab();
    void ResetPosition();

    std::vector<TableColumn> m_columns;
    IndexList m_rows;
    Sort m_sort;
    CategoryChoice m_category;
    bool m_hasTwoLines = false; // in its cells
    CTabRow m_tabs;

private:
    int ColumnWidth(int column) const override;
    std::string GetExportHead(bool asSheet) const override;
    std::string GetExportLine(int row, bool asSheet) const override;

    void CalcVisible();
    bool TakesScrollNotice();
    void UpdateScrollBars();
    void DrawHeading(CDC* dc) const;
    void DrawHeader(CDC* dc) const;
    void DrawBaseLine(CDC* dc) const;
    void DrawCell(CDC* dc, const ColumnPlace& place, int top, const TableCell& cell) const;

    CVrlnScrollBar m_horizontal, m_vertical;
    std::optional<std::uint64_t> m_lastScroll; // milliseconds
};
