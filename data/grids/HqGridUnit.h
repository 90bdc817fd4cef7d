#pragma once

// What a page shows when it shows a quote table: the grid with its scroll bars and tabs. It turns keys, mouse, timers, commands
// and messages into calls of the grid and opens the categories. The page "Grid" holds one; so may any page made of units.

#include "data/controls/VrlnScrollBar.h"
#include "data/controls/VrlnSwitchEx.h"
#include "data/grids/CategoryNames.h"
#include "data/grids/GridMessages.h"
#include "data/grids/HqGrid.h"
#include "data/pages/Unit.h"

#include <array>
#include <memory>

enum GridTimer : std::uintptr_t
{
    GridRefreshTimer = 1, GridPageTimer = 2, GridRepaintTimer = 3, GridPairsTimer = 4, GridStatisticsTimer = 5, GridSignalTimer = 6,
    GridFadeTimer = 30585,
};

class CHqGridUnit : public CUnit
{
public:
    explicit CHqGridUnit(const UnitCreateBlock* block);
    ~CHqGridUnit() override;

    // Embedded: among other units of a page. Row mode 0 offers all categories, others a single kind.
    bool Create(bool embedded, CWnd* host, int rowMode);
    int ProcessMsg(std::uint32_t message, WPARAM wParam, LPARAM lParam) override;

    void SwitchCategory(const CategoryChoice& choice, const GridSort* sort = nullptr); // {}: what any grid showed last
    void ApplyCategory(const CategoryChoice& choice); // rows, columns and tabs alone
    CategoryChoice GetCategory() const { return { m_grid.GetCategory(), m_grid.GetBlock() }; }
    std::string GetCategoryTitle() const;
    void Refresh(); // colours, places, all rows

    void OnKeyDown(int key);
    void OnUpdateColumnCmd(CCmdUI* ui) const { m_grid.OnUpdateColumnCommand(ui); }
    void OnQuoteReply(int link); // to a question of the page
    void DecodeReply(int link) { m_grid.DecodeQuotes(link); }
    void OpenCurrent(bool byEnter);

    // What pages ask that hold a grid among others
    void RequestQuotes() { m_grid.RequestQuotes(); }
    int GetCurrentStock() const { return m_grid.GetCurrentStock(); }
    int GetRowCount() const { return m_grid.GetRowCount(); }
    IndexList CopyRowStocks(size_t most = GridRowMaximum) const; // with empty rows, as -1
    IndexList GetStockList(bool allRows) const { return m_grid.GetStockList(allRows); }
    GridRowList GetRowListInfo() const { return m_grid.GetRowListInfo(); }
    int StepStock(int stock, bool forward) const; // goes round
    bool IsInRows(CPoint at) const { return m_grid.IsInRows(at); }
    int HitTestColumn(CPoint at) const { return m_grid.ColumnAtPoint(at); }
    void SetFocusColumnMode(bool isOn) { m_grid.SetFocusColumnMode(isOn); }
    void ResetGridPosition() { m_grid.ResetPosition(); }

    CHqGrid& GetGrid() { return m_grid; }
    const CHqGrid& GetGrid() const { return m_grid; }
    bool IsAutoPageOn() const { return m_isAutoPageOn; }

    // For the grid
    CWnd* GetWindow() const { return Host; }
    bool IsInFront() const;
    bool IsEmbedded() const { return m_isEmbedded; }
    void BeginRequest(bool extended, std::uint16_t tag, int routedTag);
    void QueueRefresh(const IndexList& stocks);
    void OnGridChanged(); // all of it is to be painted
    void OnGridMoved();   // the scroll bars follow
    void StartFading();
    void RunMenu(CMenu menu, CPoint at); // carries out what was chosen
    void ShowRowMenu(CPoint at);

private:
    static constexpr int barHeight = 24;
    static constexpr int scrollWidth = 14;

    void SetRect(const CRect& rect);
    void LayOut();
    void StartTimers();
    void OnTimer(std::uintptr_t timer);
    bool OnCommand(int command);
    void OnFunction(int number);
    void OnShowCategory(WPARAM what);
    void OnOpenBlock(int block, int stock);
    void GoToCategoryOf(int stock);
    void SortBy(int column, bool descending);
    void ToggleAutoPage();
    bool OnRowCommand(int command);
    bool OnMarkCommand(int command);
    void AddToBlock();
    bool HasTarget(int command) const;

    void FillGroupRow();
    void ShowColumnSet(int command);
    void SelectGroup();
    void FillCategoryRow();
    void AddTab(std::string_view title, int command, int parameter, COLORREF color = CLR_INVALID);
    void SelectTab();

    CHqGrid m_grid;
    bool m_isEmbedded = false;
    bool m_isCreated = false;
    int m_rowMode = 0;
    bool m_isAutoPageOn = false;
    bool m_isFading = false;

    std::unique_ptr<CVrlnScrollBar> m_horizontal, m_vertical;
    std::unique_ptr<CVrlnSwitchEx> m_groups, m_categories;
    std::vector<CategoryChoice> m_tabChoices; // what each tab stands for
};
