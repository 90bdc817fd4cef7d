#pragma once

// What a page shows when it shows a quote table: the grid with its scroll bars and tabs. It turns keys, mouse, timers, commands
// and messages into calls of the grid and opens the categories. The page "Grid" holds one; so may any page made of units.

#include "data/controls/VrlnScrollBar.h"
#include "data/manage/CategoryNames.h"
#include "data/grids/GridMessages.h"
#include "data/grids/HqGrid.h"
#include "data/grids/OwnBlock.h"
#include "data/grids/GridTabSets.h"
#include "data/grids/TabRow.h"
#include "data/pages/unit/Unit.h"

#include <array>
#include <memory>

class CGlhqUnit;
class CUnitView;
class IDomainGridWnd;
struct DomainInstrument;
class IIndicatorDesk;
class IScriptGridWnd;

// Industries in place of categories
enum Classification { PlainCategories = 0, OwnIndustries = 1, OfficialIndustries = 2, SecondIndustries = 3 };

bool CheckHqForGrid(CWnd* owner); // false, and said so, while no host can answer

// Its page asks OnCmdMsg before it takes a command itself.
class CHqGridUnit : public CUnit, public CCmdTarget
{
public:
    explicit CHqGridUnit(const UnitCreateBlock* block);
    ~CHqGridUnit() override;

    // Embedded: among other units of a page. Row mode 0 offers all categories, others a single kind.
    bool Create(bool embedded, CWnd* host, int rowMode);
    int ProcessMsg(std::uint32_t message, WPARAM wParam, LPARAM lParam) override;

    void ShowCategory(const CategoryChoice& choice);                                   // from its top, in place of a page of scripts
    void SwitchCategory(const CategoryChoice& choice, const GridSort* sort = nullptr); // {}: what any grid showed last
    void ApplyCategory(const CategoryChoice& choice);                                  // rows, columns and tabs alone
    CategoryChoice GetCategory() const { return { m_grid.GetCategory(), m_grid.GetBlock() }; }
    std::string GetCategoryTitle() const;
    std::string GetShownTitle() const; // of the category, or of a page of scripts, which has rows of its own
    void Refresh();                    // colours, places, all rows
    void Activate();                   // its page has come to the front
    void Paint(CDC& dc);

    void OnKeyDown(int key);
    void OnUpdateColumnCmd(CCmdUI* ui) { m_grid.OnUpdateColumnCommand(ui); }
    void OnQuoteReply(int link); // to a question of the page
    void DecodeReply(int link) { m_grid.DecodeQuotes(link); }
    void OpenCurrent(bool byEnter);

    // What pages ask that hold a grid among others
    void RequestQuotes() { m_grid.RequestQuotes(); }
    bool IsRowMeant() const; // false: its page is about another instrument, so no row is marked
    int GetCurrentStock() const { return !ShowsGrid() ? GetPaneStock() : IsRowMeant() ? m_grid.GetCurrentStock() : -1; }
    bool IsStockChosen() const { return !ShowsGrid() || (m_grid.IsStockChosen() && IsRowMeant()); }
    int GetRowCount() const { return m_grid.GetRowCount(); }
    IndexList CopyRowStocks(size_t most = GridRowMaximum) const; // with empty rows, as -1
    IndexList GetStockList(bool allRows) const { return m_grid.GetStockList(allRows); }
    GridRowList GetRowListInfo() const { return m_grid.GetRowListInfo(); }
    bool IsInRows(CPoint at) const { return m_grid.IsInRows(at); }
    void SetFocusColumnMode(bool isOn) { m_grid.SetFocusColumnMode(isOn); }
    void GoOnFrom(int stock, const GridRowList& stepped); // also in the list beside the grid
    void ResetGridPosition() { m_grid.ResetPosition(); }
    void SetLinkFlag(int columnSet);                         // the columns that a layout's file asks for
    bool IsSingleRow() const { return m_hasSingleCategory; } // it shows one kind of list, and takes no other category

    CHqGrid& GetGrid() { return m_grid; }
    const CHqGrid& GetGrid() const { return m_grid; }
    const CGlhqUnit* GetListGrid() const { return m_showsListGrid ? m_listGrid.get() : nullptr; }
    bool IsAutoPageOn() const; // in a layout all lists and charts turn together

    void Renumber(const std::function<int(int before)>& numberOf); // after a new login

    // For the grid
    CWnd* GetWindow() const { return Host; }
    bool IsInFront() const;
    bool IsEmbedded() const { return m_isEmbedded; }
    Asker GetAsker(bool isExtended, int tag, int routedTag) const; // routed: among other units
    bool QueueRefresh(const IndexList& stocks, LPARAM asked = 0);  // asked: comes back with WM_QUOTES_REFRESHED
    void OnGridChanged();                                          // all of it is to be painted
    void OnGridMoved();                                            // the scroll bars follow
    void StartFading();
    void RunMenu(CMenu menu, CPoint at); // carries out what was chosen
    void ShowRowMenu(CPoint at);
    bool HasTarget(int command) const; // the page or the program carries it out

    // The rows of tabs
    void InitTabs(int tabSet, int rowMode);
    CategoryChoice GetTabCategory(int index) const; // 0: what shows; else what the set of tabs showed last
    bool ReturnToFirstTab();                        // Esc; false when it is the first

    DECLARE_MESSAGE_MAP()

private:
    // A window that only receives timers. Several grids may share a page, whose own timers mean something else.
    class CClock : public CWnd
    {
    public:
        std::function<void(std::uintptr_t timer)> onTick;
        LRESULT WindowProc(std::uint32_t message, WPARAM wParam, LPARAM lParam) override;
    };

    static constexpr int barHeight = CTabRow::Height;
    static constexpr int scrollWidth = 14;
    static constexpr int firstGroupMode = 32; // then one row mode for each group of extended markets

    const CUnitView* GetLayout() const; // that holds it among other units, else null

    // Places
    void SetRect(const CRect& rect);
    void LayOut();
    void PlaceBottomRows(int bottom);
    void PlaceContent(const CRect& content);
    void PaintCaption(CDC& dc) const;

    // Commands
    void OnOwnCommand(int id) { OnCommand(id); }
    void OnExtendedCommand(int id);
    void OnTabCommand(int id);
    void OnUpdateCategory(CCmdUI* ui);
    void OnUpdateAutoPage(CCmdUI* ui);
    void OnUpdateSort(CCmdUI* ui);
    void OnUpdateStatistics(CCmdUI* ui);
    void OnUpdateMark(CCmdUI* ui);
    void OnUpdateRow(CCmdUI* ui);

    // Messages by what they are about; 0: another one, or nothing was done
    int OnRowsMessage(std::uint32_t message, WPARAM wParam, LPARAM lParam);
    int OnCategoryMessage(std::uint32_t message, WPARAM wParam, LPARAM lParam);

    // Input
    void OnMouse(std::uint32_t message, LPARAM lParam);
    void OnScroll(bool isHorizontal, int position);
    bool OnChar(int character);
    void MoveByKey(int key); // through what shows
    bool ReturnToGrid();
    void OpenCategory(int command, const CategoryChoice& choice);
    void StartTimers();
    CWnd& GetClock() { return m_isEmbedded ? m_clock : *Host; }
    void ConnectExtendedHost();
    void ReloadAll();
    void RememberCategory() const;
    void OnTimer(std::uintptr_t timer);
    bool OnCommand(int command);
    void OnFunction(int number);
    void OnShowCategory(WPARAM what);
    void OnOpenBlock(int block, int stock);
    void OnDefaultTab(int index);
    void GoToCategoryOf(int stock);
    void ShowWarrantsOf(int stock);
    void SortBy(int column, bool descending);
    void ToggleAutoPage();
    bool OnRowCommand(int command);
    bool OnMarkCommand(int command);
    bool OnListMouse(std::uint32_t message, LPARAM lParam);
    IndexList GetChosenStocks() const;
    int GetStockBeside() const; // lit in the list beside the grid, which is still about the grid's row; -1
    int GetMeantStock() const;  // that one, or else the current one
    void SendMarked();
    void OperateOnMany();

    // Tabs
    bool UsesModeButton() const;
    void FindShownPage();
    void UpdateRowFlags();
    void FillGroupRow();
    bool HasFlowColumns() const;
    bool IsItemOffered(int item) const;
    void FillPageRow();
    void FillModeButton();
    void FillSwitchBar(int rowMode);
    void FillCategoryRow(int rowMode);
    void FillMarketTabs();
    bool FillSingleTab(int rowMode);
    bool FillSubCategoryRow(int command); // that opens an industry; false for anything else
    void SelectTabForCategory();
    void SyncTabsToCategory();
    void FollowOwnBlock();
    void OnTabMenuClosed();
    void SyncTabSet();
    void SelectGroup();
    void OnTabClick(bool isPage, int tabSet, int index);
    void SetClassification(int classification);
    void ShowColumnSet(int command);

    // What can stand in place of the grid or beside it
    bool ShowsGrid() const { return m_paneKind == QuoteGridPage; }
    bool ShowsScriptPage() const { return m_paneKind == ScriptPage || m_paneKind == BrokerScriptPage; } // no category matters to it
    void MakePane();
    void ShowPage(const std::string& file);
    void DeletePanes();
    std::vector<DomainInstrument> GetPaneInstruments() const;
    void HandOverInstruments();
    void OnPaneNotice(WPARAM kind, LPARAM value);
    int GetPaneStock() const;
    void ShowListGrid(bool isShown);
    void UpdateListGrid();

    CHqGrid m_grid;
    CClock m_clock;
    std::uint64_t m_lastScroll = 0; // milliseconds
    bool m_isEmbedded = false;
    bool m_isCreated = false;
    bool m_isAutoPageOn = false;
    bool m_isFading = false;

    int m_rowMode = 0;
    bool m_hasSingleCategory = false; // that of the row mode has been taken
    COwnBlock m_ownBlock;             // that shows
    int m_seenSignals = 0;            // of the signal table's updates
    int m_tabSet = CommonTabs, m_item = 0, m_page = 0;
    int m_classification = PlainCategories;
    bool m_offersFlows = true;    // the row above holds their tabs
    CategoryChoice m_beforeFlows; // the list that had none, from which their columns led away
    std::array<CategoryChoice, TabSetCount> m_tabSetCategories;
    bool m_showsGroupRow = false, m_showsPageRow = false, m_showsSubCategoryRow = false;
    CRect m_captionRect;
    std::string m_pageName, m_caption; // of the page in the grid's place: its key, and what it says of itself

    std::unique_ptr<CVrlnScrollBar> m_horizontal, m_vertical;
    std::unique_ptr<CTabRow> m_modeButton, m_categoryRow, m_subCategoryRow, m_groupRow, m_pageRow;

    int m_paneKind = QuoteGridPage;
    IScriptGridWnd* m_scriptPane = nullptr; // their modules delete them
    IDomainGridWnd* m_domainPane = nullptr;
    IIndicatorDesk* m_desk = nullptr;
    IDomainGridWnd* m_pane = nullptr;      // the one that shows
    std::unique_ptr<CGlhqUnit> m_listGrid; // instruments that belong to the selected one
    bool m_showsListGrid = false;
    int m_listedStock = -1;
};
