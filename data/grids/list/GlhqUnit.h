#pragma once

// A small table of what belongs with the page's instrument: the members of its blocks, a fund's holdings and relatives, or the
// user's positions, accounts and orders.

#include "data/controls/VrlnSwitchEx.h"
#include "data/grids/list/ListCells.h"
#include "data/pages/unit/ChartUnit.h"
#include "data/pages/unit/Unit.h"
#include "data/store/blocks/CodeBlocks.h"

#include <span>

class CGlhqUnit : public CUnit, public VariantUnit
{
public:
    enum Mode { Related, BesideGrid, Positions, Accounts, Orders, FundHoldings, FundsOfCompany, FundsOfPeriod };

    explicit CGlhqUnit(const UnitCreateBlock* block);
    ~CGlhqUnit() override;

    bool CreateControls(CWnd* parent, int mode); // a unit that is placed before that shows related instruments
    void SetVariant(int mode) override { CreateControls(Host, mode); }
    int ProcessMsg(std::uint32_t message, WPARAM wParam, LPARAM lParam) override;

    int GetRowCount() const { return static_cast<int>(m_rows.size()); }
    int GetSelectedRow() const { return m_selected; }
    int GetLitStock() const override { return m_selected < 0 ? -1 : m_rows[static_cast<size_t>(m_selected)].stock; }
    IndexList GetStocks() const; // in the order shown
    void SelectStock(int stock); // if it stands here
    GridCell GetCell(int row, int column) const { return GetCell(m_rows[static_cast<size_t>(row)], column); }
    CRect GetCellRect(int row, int column) const; // in the host's window; row -1 holds the titles; empty when it doesn't show

private:
    struct Row
    {
        int stock;
        int position; // as loaded: it addresses the row's account or order
        auto operator<=>(const Row&) const = default;
    };
    struct ColumnPlace
    {
        int column;
        int x;
        int width;
    };

    bool HasBlocks() const { return m_mode == Related || m_mode == BesideGrid; }
    bool IsOfTrading() const { return m_mode >= Positions && m_mode <= Orders; }
    bool IsOnLayout() const { return HostOption == 1; }
    int GetBlock() const; // of the chosen tab, -1

    // Rows
    void Reload();
    void FollowBlock();
    void FillTabs();
    void LoadRows();
    IndexList ListBlock();
    void AddOrderRows();
    std::span<const std::int16_t> ChooseColumns() const;
    GridCell GetCell(const Row& row, int column) const;
    double GetSortKey(const Row& row, int column) const;
    void SortRows();
    void QueueRefresh() const;

    // Input
    void OnTimer(std::uintptr_t timer);
    void OnClick(CPoint at);
    void SortByTitle(int x);
    void OpenSelected();
    void ScrollTo(int row);
    void ResetPosition();

    // Places and painting, in the unit's own coordinates
    void UpdateScrollBars();
    void LayOut();
    int GetColumnWidth(int column) const;
    CRect GetContentRect() const;
    CRect GetRowRect(int row) const;
    int RowAt(CPoint at) const;
    void Paint();
    void PaintFrame(CDC& dc) const;
    void PaintTitles(CDC& dc) const;
    void PaintRow(CDC& dc, int row) const;
    void PaintName(CDC& dc, const Row& row, const CRect& room) const;

    Mode m_mode = Related;
    CVrlnScrollBar m_scrollBar;
    CVrlnSwitchEx m_tabRow;

    std::vector<CodeBlockRecord> m_blocks;
    int m_tab;
    bool m_onlyOwnOrders; // those of the page's instrument
    std::string m_listName;
    TradeTables m_trade;

    std::vector<Row> m_rows;
    std::span<const std::int16_t> m_columns;
    size_t m_sortPosition = 1; // among the columns; 0: as loaded
    bool m_isDescending = true;
    int m_firstRow = 0;
    int m_selected = -1;

    CSize m_glyph { 8, 16 };
    int m_pageRows = 0;
    std::vector<ColumnPlace> m_places;
};
