#pragma once

// The quote grid: the instruments of a category, one row each, sorted here or by the quote host. It has no window of its own:
// its host hands it input, paints it and gives it a place.
//
// A key moves the position. If other rows show then, the next paint asks for them (CGridPages). A reply puts quotes into the stock
// table, and the rows that changed are painted. A page of a list that the host sorts also brings the order of its rows, and the
// position says whether the mark follows its instrument.

#include "data/grids/GridColumns.h"
#include "data/grids/GridPages.h"
#include "data/grids/GridStatistics.h"
#include "data/grids/GridStrip.h"
#include "data/grids/GridTable.h"
#include "data/store/blocks/BlockCategories.h"
#include "platform/ui/DC.h"

#include <array>
#include <vector>

class CHqGridUnit;

class CHqGrid : public CGridTable
{
public:
    explicit CHqGrid(CHqGridUnit& itsHost);
    ~CHqGrid() override;

    // What it shows
    void BuildTabs(int wantedBlock, int wantedCategory);      // takes the category with its rows and columns
    void ApplyCategorySwitch(const GridSort* sort = nullptr); // without a sort the one that fits stays
    void ReloadColumns();
    int GetCategory() const { return m_category; }
    void SetCategoryValues(int itsCategory, int itsBlock); // without loading: a grid that opens begins with them
    int GetBlock() const { return m_block; }
    int GetKind() const { return m_kind; }
    int GetColumnSet() const { return m_columnSet; }
    void SetColumnSet(int set) { m_columnSet = set; }
    void SetModes(int flowKind) { m_flowKind = flowKind; } // columns of order flow, whose figures are computed here; SharesKind: none
    const GridSort& GetSort() const { return m_sort; }
    bool IsSorted() const { return m_sort.IsOn(); }
    void SetSortColumn(int column, bool descending = true); // one that doesn't show gives the natural order
    void SetFocusColumnMode(bool isOn);                     // always by the day's rise
    bool IsSortedByHost() const;
    bool IsSortedByAllQuotes() const;
    bool KnowsOnlyRowsInSight() const;
    bool IsRowGuessed() const { return m_isRowGuessed; } // until the host tells what stands in the row that the user has turned to
    bool GetAhMode() const { return m_hasPairs; }
    bool HasColumn(int column) const;
    const ColumnList& GetColumns() const { return m_columns; }
    int GetLastFirstColumn() const override;
    int GetColumnCount() const override { return static_cast<int>(m_columns.size()); }
    int GetColumnIdAt(int position) const override
    {
        return position >= 0 && position < std::ssize(m_columns) ? m_columns[static_cast<size_t>(position)] : int { CodeColumn };
    }

    // Rows and where they stand
    int GetRowCount() const override { return static_cast<int>(m_rows.size()); }
    void Renumber(const std::function<int(int before)>& numberOf); // after a new login; the rows are to be read anew
    IndexList CopyRowOrder() const { return m_rows; }
    IndexList GetStockList(bool allRows) const; // else those on the page; without empty rows
    int GetCurrentStock() const;
    bool IsCurrentInSight() const { return m_position.IsInSight(m_position.GetCurrent()); }
    bool HasStock(int stock) const { return FindRow(stock) >= 0; }
    bool IsInCurrentRow(int stock) const;                                         // also as the H share beside another
    bool IsRowChosen() const { return m_position.HasMoved() && !m_isRowGuessed; } // by the user
    bool IsStockChosen() const { return m_position.HasChosen() && !m_isRowGuessed; }
    bool HasLeftGoneStock() const { return m_goneStock >= 0 && !(IsRowChosen() && GetCurrentStock() == m_goneStock); }
    bool SelectStock(int stock, bool onlyVisible = false);
    bool TurnTo(int stock, bool onlyVisible = false);
    void Leave();           // he has turned to an instrument that isn't here
    void StayWithCurrent(); // the user acts on it, also if the page that he has turned to shows old rows as yet
    void GoOnFrom(int stock, const GridRowList& stepped); // where charts have stepped through this list; -1: from the chosen one
    void ResetPosition();
    void ShowFinanceColumns(); // to them, or back
    GridRowList GetRowListInfo() const;

    // Quotes
    void RequestQuotes(); // by the refresh timer
    void AskWithNextPaint() { m_wantsQuotes = true; }
    void SendQuoteRequests(
        bool isBackground = false, CGridPages::Links links = { true, true }); // background: behind those that the user waits for
    void AskAgainIfRefused();    // until it fits between two requests of others: a slow link is nearly always busy
    bool IsStillQueued() const;  // in a layout the last question may wait behind those of the other units
    void AskAgainIfUnanswered(); // a page of units drops the replies that are under way when its instrument changes
    void OnQuoteReply(int link);
    void OnPartRefreshed(std::uint64_t asked); // of the whole list; the tick count of its question
    void DecodeQuotes(int link);
    void SortRows();
    void QueueMarketRefresh(bool byTimer); // what the columns of order flow are computed from
    void QueueRelatedHkRefresh();
    bool HasFlowStatistics() const { return m_kind == FlowDayKind || m_kind == FlowManyDaysKind || m_kind == OrderBookKind; }
    bool FetchRows(GridRowList& list, bool aroundFirst); // from its first row on, or where that row's instrument stands now

    // Input; points are those of the host's window
    void OnKeyDown(int key);
    void OnLButtonDown(CPoint at);
    void OnMouseMove(CPoint at);
    void OnLButtonUp(CPoint at);
    void OnLButtonDblClk(CPoint at);
    void OnRButtonUp(CPoint at);
    int StockAtPoint(CPoint at) const;
    bool IsOnRelatedColumns(CPoint at) const; // those of the H share
    bool IsOnColumnBorder(CPoint at) const { return BorderAtPoint(at) >= 0; }

    // Several rows, and the user's blocks
    IndexList GetChosenStocks() const; // the marked ones, else the current one
    IndexList GetMarks() const;        // none while all lie out of sight: no command is for what the user doesn't see
    void ClearMarks();
    void AddMarkedToFavorites();
    bool DeleteFromBlock(const IndexList& stocks); // true when something is gone
    void ShowWhichBlocks(int stock);
    void MoveInBlock(int key);

    // Columns, statistics, files
    void OnColumnCommand(int command);
    void OnUpdateColumnCommand(CCmdUI* ui) const;
    void ShowCornerMenu();
    void ToggleStatistics(int row);
    bool HasStatisticsRow(int row) const { return m_statisticsRows[static_cast<size_t>(row)]; }
    std::vector<ColumnStatistics> CalcStatistics() const; // of the columns that show
    void Export();

    // Painting
    void SetRect(const CRect& rect);
    void Paint(CDC* dc);
    void RepaintChanged();  // rows whose quotes have moved
    void FadeOn();          // cells that flashed, one step
    void Redraw() override; // everything, and asks for the quotes of what shows
    void BeginStay();       // the same, after other pages were in front
    void RefreshLayout();   // with the bars around it

private:
    static constexpr int FixedColumns = 2;
    static constexpr int FadeSteps = 6;
    static constexpr int ColumnAir = 14; // pixels beside the widest value

    // What a row showed when it was last painted.
    struct ShownRow
    {
        int stock = -1;
        bool isCurrent = false;
        bool isMarked = false;
        std::uint64_t since = 0; // milliseconds; in sight
        bool isTold = true;      // since then: what an earlier visit has left is dim until the host answers
        bool isFed = true;       // its quotes come
        bool isPairFed = true;
        std::uint8_t mark = 0;
        float speed = 0;
        std::uint16_t activity = 0;
        double drifting[2] = {}; // see driftingColumns
        QuoteRecord quote {};
        DsQuoteExtraRecord extended {};
        CodeExtraRecord extra {};
        FlowStatHeader orders {};
        FlowStatRecord flow {};
        MultiDayStatRecord days {};
        QuoteRecord pairQuote {};
        int fading[3] = {}; // last price, bid, ask: steps left, negative after a fall
        bool IsSame(const ShownRow& other) const;
        bool IsFading() const { return fading[0] || fading[1] || fading[2] || (isFed && !isTold); }
    };

    // Categories
    int ChooseKind() const;
    ColumnChoice GetColumnChoice() const;
    bool IsLinkUp() const;
    int MarketNumber() const; // of an extended market, else -1
    bool IsHongKongWarrants() const;
    bool HasExtendedRows() const;
    int GetNearestStock(const IndexList& remaining) const; // -1
    int KeepCurrent(IndexList& listed) const;              // the instrument that stays in the list for the user alone, or -1
    int FindRow(int stock) const;                          // -1
    void TakeRows(IndexList rows, int selected);

    // Marks and blocks
    bool IsMarked(int stock) const;
    void Mark(int row);
    void ClickRow(int row, bool withControl, bool withShift);
    int UserBlockNumber() const;
    bool CanReorder() const;
    void DropAt(CPoint at);
    bool DropOnPage(int stock, CPoint screen);
    void ReloadAt(int stock);

    // Columns
    void ShowColumnMenu(CPoint at);

    // Quotes
    CGridPages::Page GetPage() const; // that shows
    void RequestLists(const CGridPages::Page& page, bool isBackground, CGridPages::Links links);
    bool HasFlowOfDays() const;
    void RefreshWholeList();
    void QueueFlowHistory();
    void QueueStatisticsOfOtherRows(bool byTimer);
    void QueueStatisticsRefresh();
    IndexList GetRowsWithPairs() const;

    // Moves
    bool GoesRoundInPage() const override;
    void OnMoved(bool hasOtherRows) override;
    void SortByHeader(CPoint at);
    int BorderAtPoint(CPoint at) const;

    // Files
    std::string GetExportHead(bool asSheet) const override;
    std::string GetExportLine(int row, bool asSheet) const override;
    bool PrepareAllRows() override;

    // Painting
    void CalcMetrics();
    int ColumnWidth(int column) const override;
    std::string GetColumnTitle(int column, bool withGroups) const;
    void CalcSurroundings();
    int CountStatisticsRows() const;
    void DrawStatRows(CDC* dc);
    void DrawHeader(CDC* dc);
    void DrawGroupTitles(CDC* dc);
    void DrawRows(CDC* dc, bool onlyChanged);
    void DrawRow(CDC* dc, int position, const GridRow* row, const ShownRow& shown); // without an instrument: its ground alone
    void DrawCell(CDC* dc, const GridRow& row, const ColumnPlace& place, int top, const ShownRow& shown);
    void DrawName(CDC* dc, const GridRow& row, const ColumnPlace& place, int top, const GridCell& cell);
    void DrawFlowBar(CDC* dc, const ColumnPlace& place, int top, const GridCell& cell, double scale);
    void DrawLimitNumber(CDC* dc, const GridRow& row, const ColumnPlace& place, int top, const GridCell& cell);
    void DrawFlashNumber(CDC* dc, const ColumnPlace& place, int top, const GridCell& cell, const ShownRow& shown, int price);
    void DrawSignalIcons(CDC* dc, const GridRow& row, const ColumnPlace& place, int top);
    void DrawInfoIcon(CDC* dc, int stock, const ColumnPlace& place, int top);
    bool ReadRow(int position, GridRow& row, GridRow& pair) const;
    ShownRow TakeShown(const GridRow& row, int position) const;
    const ShownRow* FindShown(int stock, int position) const;
    void DrawEmptyText(CDC* dc);
    bool IsWithheld() const;

    CHqGridUnit& m_host;

    int m_category = CategoryAShares;
    int m_block = -1;
    int m_kind = SharesKind;
    bool m_hasPairs = false; // every row with the H share beside it
    int m_flowKind = SharesKind;
    bool m_isAlwaysByRise = false;
    int m_columnSet = QuoteSet;
    int m_lastColumnSet = QuoteSet;
    GridSort m_sort;
    ColumnList m_columns;
    IndexList m_naturalOrder;
    IndexList m_rows;
    int m_goneStock = -1; // it belongs to the list no more, but the user still stands on it

    bool m_isRowGuessed = false;
    bool m_isPageTold = false; // the rows that show stand in the host's order

    bool m_hasTwoLines = false;
    bool m_hasLongNames = false;

    GridSurroundings m_around;
    std::vector<ShownRow> m_shown;
    bool m_isFadeStep = false;
    bool m_wantsQuotes = true;
    CGridPages m_pages;
    std::ptrdiff_t m_nextPart = 0; // of the whole list: its first row in natural order
    std::uint64_t m_nextPartDue = 0;

    IndexList m_marks; // in the order in which they were marked
    std::array<bool, StatisticsRows> m_statisticsRows {};
    CGridStrip m_strip;
    CRect m_columnHelpRect; // of the mark that opens an explanation

    int m_resizedColumn = -1; // the place of the column whose border is dragged
    int m_menuColumn = -1;    // the place in the list of the column whose menu is open
    int m_draggedStock = -1;  // the instrument below the pressed mouse, where rows can be moved
    bool m_isDragging = false;
    CPoint m_pressedAt;
};
