#pragma once

// The quote grid: the instruments of a category, one row each, sorted here or by the quote host. It has no window of its own:
// its host hands it input, paints it and gives it a place.

#include "data/grids/GridColumns.h"
#include "data/grids/GridRow.h"
#include "data/grids/GridTable.h"
#include "data/store/blocks/BlockCategories.h"
#include "platform/ui/DC.h"

#include <array>
#include <deque>
#include <vector>

class CHqGridUnit;

struct GridSort
{
    int column = CodeColumn; // its id; the code's is the natural order
    bool descending = true;
    bool IsOn() const { return column != CodeColumn; }
    bool operator==(const GridSort&) const = default;
};

// Rows without a value come last in both directions.
IndexList SortGridRows(IndexList rows, const GridSort& sort, const GridSurroundings& around, bool withPairs);

// The rows below the titles that say something of the whole list.
enum StatisticsRow { AverageRow, SumRow, HighestRow, LowestRow, DeviationRow, StatisticsRows };

struct ColumnStatistics
{
    void Add(double number, double weight);
    void AddDeviation(double number); // once the average is known
    double Get(StatisticsRow row) const;

    int count = 0;
    double weighted = 0, sum = 0, highest = 0, lowest = 0;
    double average = 0;
    int deviations = 0;
    double squares = 0;
};

class CHqGrid : public CGridTable
{
public:
    explicit CHqGrid(CHqGridUnit& itsHost);
    ~CHqGrid() override;

    // What it shows
    void BuildTabs(int wantedBlock, int wantedCategory);      // takes the category with its rows and columns
    void ApplyCategorySwitch(const GridSort* sort = nullptr); // without a sort the one that fits stays
    void ReloadColumns();
    int GetCategory() const { return category; }
    void SetCategoryValues(int itsCategory, int itsBlock); // without loading: a grid that opens begins with them
    int GetBlock() const { return blockIndex; }
    int GetKind() const { return gridKind; }
    int GetColumnSet() const { return columnSet; }
    void SetColumnSet(int set) { columnSet = set; }
    void SetModes(bool ofDay, bool ofManyDays, bool ofBook); // columns of order flow, whose figures are computed here
    const GridSort& GetSort() const { return m_sort; }
    bool IsSorted() const { return m_sort.IsOn(); }
    void SetSortColumn(int column, bool descending = true); // one that doesn't show gives the natural order
    void SetFocusColumnMode(bool isOn);                     // always by the day's rise
    bool IsSortedByHost() const;
    bool IsRowGuessed() const { return m_isRowGuessed; } // until the host tells what stands in the row that the user has turned to
    bool GetAhMode() const { return ahMode; }
    bool HasColumn(int column) const;
    const ColumnList& GetColumns() const { return columnIds; }
    int GetLastFirstColumn() const override;
    int GetColumnCount() const override { return static_cast<int>(columnIds.size()); }
    int GetColumnIdAt(int position) const override
    {
        return position >= 0 && position < std::ssize(columnIds) ? columnIds[static_cast<size_t>(position)] : int { CodeColumn };
    }

    // Rows and where they stand
    int GetRowCount() const override { return static_cast<int>(rowOrder.size()); }
    void Renumber(const std::function<int(int before)>& numberOf); // after a new login; the rows are to be read anew
    IndexList CopyRowOrder() const { return rowOrder; }
    IndexList GetStockList(bool allRows) const; // else those on the page; without empty rows
    int GetCurrentStock() const;
    bool IsRowChosen() const { return m_isChosen; } // by the user
    bool SelectStock(int stock, bool onlyVisible = false);
    void ResetPosition();
    void ShowFinanceColumns(); // to them, or back
    GridRowList GetRowListInfo() const;

    // Quotes
    void RequestQuotes(); // by the refresh timer
    void SendQuoteRequests();
    void AskAgainIfUnanswered(); // a page of units drops the replies that are under way when its instrument changes
    void OnQuoteReply(int link);
    void DecodeQuotes(int link);
    void SortRows();
    void QueueMarketRefresh(bool byTimer); // what the columns of order flow are computed from
    void QueueRelatedHkRefresh();
    bool FetchRows(GridRowList& list); // a page of another page's list; waits for the host, false when it is silent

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
    const IndexList& GetMarks() const { return marks; }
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
    bool HasStatisticsRow(int row) const { return statRowSwitches[static_cast<size_t>(row)]; }
    std::vector<ColumnStatistics> CalcStatistics() const; // of the columns that show
    void Export();

    // Painting
    void SetRect(const CRect& rect);
    void Paint(CDC* dc);
    void RepaintChanged();  // rows whose quotes have moved
    void FadeOn();          // cells that flashed, one step
    void Redraw() override; // everything, and asks for the quotes of what shows
    void RefreshLayout();   // with the bars around it

private:
    friend class CHqGridUnit;
    static constexpr int FixedColumns = 2;
    static constexpr int FadeSteps = 6;
    static constexpr int ColumnAir = 14; // pixels beside the widest value

    // What a row showed when it was last painted.
    struct ShownRow
    {
        int stock = -1;
        bool isCurrent = false;
        bool isMarked = false;
        std::uint8_t mark = 0;
        float speed = 0;
        std::uint16_t activity = 0;
        double drifting[2] = {}; // see driftingColumns
        QuoteRecord quote {};
        DsQuoteExtraRecord extended {};
        CodeExtraRecord extra {};
        QuoteRecord pairQuote {};
        int fading[3] = {}; // last price, bid, ask: steps left, negative after a fall
        bool IsSame(const ShownRow& other) const;
        bool IsFading() const { return fading[0] || fading[1] || fading[2]; }
    };
    struct PageRequest
    {
        std::uint32_t ticket;
        unsigned state; // of the rows when it was sent
    };

    // A choice above the titles.
    struct GridTab
    {
        CRect rect;
        std::string text;
        bool isSelected;
        int value;
    };

    // Categories
    int ChooseKind() const;
    ColumnChoice GetColumnChoice() const;
    void BuildStrip();
    void BuildIndexStrip();
    void BuildTopStrip();
    void AddStripTab(std::string text, bool isSelected, int value);
    void DrawStrip(CDC* dc);
    void ClickStrip(CPoint at);
    void ClickStripCaption();
    void ShowOtherRows(); // from their top, in the same order
    bool IsLinkUp() const;
    bool HasFlowStatistics() const { return gridKind == FlowDayKind || gridKind == FlowManyDaysKind || gridKind == OrderBookKind; }
    int MarketNumber() const; // of an extended market, else -1
    bool IsHongKongWarrants() const;
    bool HasExtendedRows() const;
    bool IsInSight(int row) const { return row >= firstRow && row < firstRow + pageRows; }
    void KeepSelected(int stock);
    void Changed() { ++m_state; }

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
    void TellAllGrids();

    // Quotes
    std::uint32_t BeginPageRequest(bool isExtended);
    bool RequestPage();
    void RequestLists();
    bool HasFlowOfDays() const;
    void QueueFlowHistory();
    void QueueStatisticsRefresh();
    void TakePage(std::span<const int> stocks);

    // Moves
    bool GoesRoundInPage() const override;
    void OnRowChosen(bool hasScrolled) override;
    void OnRowsScrolled() override;
    void SortByHeader(CPoint at);
    int BorderAtPoint(CPoint at) const;

    // Files
    std::string GetExportHead(bool asSheet) const override;
    std::string GetExportLine(int row, bool asSheet) const override;
    void PrepareAllRows() override;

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
    void DrawHelpIcon(CDC* dc, int right, int top, CRect& region);
    bool ClickHelp(CPoint inside) const;
    void DrawState(CDC* dc) const;
    bool ReadRow(int position, GridRow& row, GridRow& pair) const;
    ShownRow TakeShown(const GridRow& row, int position) const;
    const ShownRow* FindShown(int stock, int position) const;
    void DrawEmptyText(CDC* dc);
    bool IsWithheld() const;

    CHqGridUnit& host;

    int category = CategoryAShares;
    int blockIndex = -1;
    int gridKind = SharesKind;
    bool ahMode = false; // every row with the H share beside it
    bool statModeDay = false, statModeMultiDay = false, statModeBook = false;
    bool focusColumnMode = false;
    int columnSet = QuoteSet;
    int lastColumnSet = QuoteSet;
    GridSort m_sort;
    ColumnList columnIds;
    IndexList naturalOrder;
    IndexList rowOrder;

    bool m_isChosen = false; // by the user: the selection then stays with its instrument
    bool m_isRowGuessed = false;
    int m_leftRow = -1; // where the selected instrument stood when it moved out of sight

    bool twoLineHeader = false;
    bool m_hasLongNames = false;

    GridSurroundings m_around;
    std::vector<ShownRow> m_shown;
    bool m_isFadeStep = false;
    bool m_wantsQuotes = true;
    unsigned m_state = 0; // another one whenever a reply to an older request must not order the rows
    std::deque<PageRequest> m_requests;
    int m_specialReplies = 0;
    std::uint8_t m_pageSerial = 0;
    bool m_isUnanswered = false;
    std::uint32_t m_fetchId = 0; // the ticket of the page that is waited for
    std::vector<int> m_fetched;

    IndexList marks; // in the order in which they were marked
    std::array<bool, StatisticsRows> statRowSwitches {};
    std::vector<GridTab> tabs;
    std::string tabCaption;
    CRect tabCaptionRect;
    CRect columnHelpRect, poolHelpRect; // marks that open an explanation

    int resizeColumn = -1; // the place of the column whose border is dragged
    int menuColumn = -1;   // the place in the list of the column whose menu is open
    int dragStock = -1;    // the instrument below the pressed mouse, where rows can be moved
    bool dragging = false;
    CPoint m_pressedAt;
};
