#pragma once

// The page of an instrument: its chart with the quote panel, a list below it, deep quotes in a second column, tabs and an area
// below the chart. The same page shows one table alone, or many instruments or periods at once.

#include "data/controls/VrlnSwitchEx.h"
#include "data/pages/BrowseSteps.h"
#include "data/pages/com/ComLayout.h"
#include "data/pages/PageServices.h"
#include "data/pages/UnitView.h"

#include <utility>

class CComView : public CUnitView
{
public:
    CComView();
    ~CComView() override;

    // Mode; see ComLayout.h. LowerOf and the others take it apart.
    std::uint32_t PageMode = 0;
    int StockIndex = -1;
    int SecondIndex = -1; // of the page with two charts
    int SecondSlot = -1;  // also of a table that fills the page, when it is that instrument's

    bool SideShown = true;   // the side panel takes its room
    bool SideDefault = true; // the user's choice, kept over changes of the mode
    bool DeepShown = false;
    int IntradayPane = 0; // 0, 2 or 3: what lies below the intraday chart
    int ExtTab = 0;
    bool ExtOpenIntraday = false;
    bool ExtOpenKline = false;
    bool VBarShown = false;

    // Many charts
    bool MultiPeriod = false; // of one instrument
    int MultiFirst = 0;
    int MultiSel = 0;
    std::vector<int> MultiCells; // -1: an empty cell
    int MultiCount = 0;
    int MultiSelIndex = 0;
    bool MultiActive = false; // Esc leads back to them, until another instrument is opened

    // Modes
    void SetPageMode(std::uint32_t mode, bool force = false, bool deep = false);
    void ApplyMode(std::uint32_t mode, int index = -1);
    void OnSettingsChanged() override;
    std::uint32_t ModeForFunction(int function); // 0: none
    bool ApplyFunction(int function);            // true when it changed the instrument
    void BuildPage(int reason);
    std::uint32_t AdjustMode(std::uint32_t mode, int index); // notes what the user wants, and returns what the instrument has of it

    enum PaintMode { Paint = 0, PaintAnew = 1, Reload = 2, PlaceOnly = 3 };
    void LayoutUnits(int paintMode, int index = -1);
    void LayoutBars(int index = -1);
    void FillExtTabs(bool initial, int group);
    void ToggleExtension();
    void SelectExtTab(int tab);

    // What lies beside and below the chart
    static int UnitOfLower(std::uint32_t lower); // -1: none
    static bool HasExtension(int kind);          // something stands behind its tab
    static bool HasForecast();
    static bool HasFinancePerspective();
    static bool HasFunction(int function); // the program has the unit that it shows

    // Instruments
    bool OpenCode(std::string_view code, int market, std::uint32_t mode = 0);
    bool OpenIndex(int index, std::uint32_t mode = 0);
    int GetCurrentStock() override;
    int GetSteppedTo() override;
    void GoOnFrom(int stock, const GridRowList&) override;
    bool ShowInstrument(int index) override; // steps through the shell's list when it handed one over
    bool IsSlotShown(int, int) const override { return true; }
    void SetFocusSlot(int slot) override;
    void RenumberInstruments(const Numbering& numberOf) override;
    bool TakeDropped(int index, const Indexes& following) override;
    bool RunPageFunction(int number) override;
    bool OnEscape() override;
    void KeepDefaults() override;
    void RepaintAll() { RepaintAllExcept(-1); }
    void RepaintAllExcept(int unitType);
    void UpdateTitle();
    bool Zoom(int slot, bool single);

    // The list that the page steps through. Without one it steps through the store.
    void SetMultiGpData(const BrowseList& list);
    void BeginAnew(int index, const GridRowList& shown);
    bool SelectMultiGp(std::string_view code, int market);
    IndexList CopyMultiCodes() const { return m_list.GetRows(); }
    GridRowList GetSteppingRows() override { return (HasList() ? m_list : m_leftList).GetList(); }
    bool SetCodeInMultiPage(std::string_view code, int market, int cell);
    int TakeInstruments(std::vector<int>& cells, int place) const;
    int FillMultiList(std::vector<int>& cells, int count);
    int PageList(std::vector<int>& cells, int count, bool forward, int& first);

    // Quotes
    void RequestPageQuotes(int channel) override;
    IndexList CollectStaleCodes(int capacity, bool second) const override;
    void ExportPage();

    void OnInitialUpdate() override;
    void OnActivateView(bool activate, CView* activated, CView* deactivated) override;
    void OnDraw(CDC* dc) override;
    bool PreTranslateMessage(MSG* message) override;
    DECLARE_MESSAGE_MAP()

protected:
    int FindChartBesideFocus(int type) const override;
    LRESULT WindowProc(std::uint32_t message, WPARAM wParam, LPARAM lParam) override;
    int OnCreate(CREATESTRUCT* how);
    void OnDestroy();
    void OnSize(unsigned kind, int width, int height);
    void OnTimer(std::uintptr_t id);
    void OnKeyDown(unsigned key, unsigned repeat, unsigned flags);
    void OnKeyUp(unsigned key, unsigned repeat, unsigned flags);
    void OnChar(unsigned character, unsigned repeat, unsigned flags);
    bool OnMouseWheel(unsigned keys, short delta, CPoint at);
    void OnMouseMove(unsigned keys, CPoint at);
    void OnMouseLeave();
    void SetHoverSlot(int slot); // the unit that the mouse has left hears of it
    void OnLButtonDown(unsigned keys, CPoint at);
    void OnLButtonUp(unsigned keys, CPoint at);
    void OnLButtonDblClk(unsigned keys, CPoint at);
    void OnRButtonDown(unsigned keys, CPoint at);
    void OnRButtonUp(unsigned keys, CPoint at);
    void OnCaptureChanged(CWnd* now);

    void OnLowerTab(int id);
    void OnDetailTab(int id);
    void OnToggleExtension() { ToggleExtension(); }
    void OnExtensionTab(int id);
    void OnVerticalTab(int id);
    void OnModuleTab(int id);
    void OnHistory(int id);
    void OnUpdateHistory(CCmdUI* ui);
    void OnExport() { ExportPage(); }
    void OnMultiInstruments();
    void OnMultiPeriods();
    void OnUpdateMulti(CCmdUI* ui);
    void OnPanMode();
    void OnUpdatePanMode(CCmdUI* ui);
    void OnZoomIn() { Zoom(LowerSlot, true); }
    void OnZoomOut() { Zoom(0, false); }
    void OnUpdateIntradayPage(CCmdUI* ui);
    void OnReplay();
    void OnStepPane() { StepPane(false); }
    void StepPane(bool backward);
    void OnSecondInstrument();
    void OnUpdateSecondInstrument(CCmdUI* ui);
    void OnPresetOrder(int id);
    void OnPageKey(int id);
    void OnTickPriority();
    void OnUpdateTickPriority(CCmdUI* ui);
    void OnToggleSide();
    void OnUpdateToggleSide(CCmdUI* ui);
    void OnDeepOption(int id);
    void OnUpdateDeepOption(CCmdUI* ui);
    void OnUpdatePageKind(CCmdUI* ui);

private:
    bool HasList() const { return !m_list.GetRows().empty(); }
    bool IsMulti() const { return IsMultiPage(PageMode) && !MultiPeriod; } // many instruments
    bool IsMultiPeriodPage() const { return KindOf(PageMode) == MultiKlinePage && MultiPeriod; }
    bool& ExtensionOpen() { return KindOf(PageMode) == KlinePage ? ExtOpenKline : ExtOpenIntraday; }
    bool IsExtensionOpen() const { return KindOf(PageMode) == KlinePage ? ExtOpenKline : ExtOpenIntraday; }
    ComLayoutInput LayoutInput(int index) const;

    void FillBars();
    void FillVerticalTabs();
    void PlaceDividingLines();

    // Units
    void CreateUnit(int slot, int index, int type, int style);
    void CreateMainChart(int slot, int index);
    void CreateLowerUnit();
    void CreateDetailUnits(bool onlySecond);
    void CreateExtensionUnit();
    void SetUnitCode(int slot, int index);
    void PlaceUnit(int slot, const CRect& rect, int paintMode);
    void BuildMultiPage();
    int PeriodOfCell(int cell) const;
    void SetCellPeriod(int cell);
    void MarkPendingPeriod(); // where a cell shows it

    // Changes of the instrument
    void OnGroupChange(int index, bool refill);
    void KeepGroupState();
    static int GetKeptPane(int index);
    void OpenWithExtension(int index);
    void ShowIndex(int index);
    void StepList(int count, bool forward);
    void NoteStep(int stock);
    void FollowInList(const CodeRecord& code);
    void NoteWish(std::uint32_t mode, int index);
    std::uint32_t GetWantedMode() const { return IsChartPage(PageMode) ? m_wantedMode : PageMode; } // where only the instrument changes
    std::uint32_t ModeFromMultiPage() const;
    std::uint32_t KeptLower(std::uint32_t otherwise) const;
    void SelectToolBar();
    bool FollowLink();    // its host is there or gone: other panels belong beside the chart; false where they are the same
    void ForgetPeriods(); // of one instrument; what was there before them is the way back

    // Functions of the shell
    bool OnPageFunction(int function);
    int GetChosenSlot() const;                                           // of several charts
    int GetChosenOfMany() { return IsMulti() ? GetCurrentStock() : -1; } // the one that a function shows alone
    void GoToKline();
    void ShowPeriod(int menuIndex);

    // Input
    int SlotAt(CPoint at) const;
    bool TranslateCharacter(MSG* message);
    void SendKey(unsigned key);
    void TurnPage(unsigned key);
    void SelectCell(int cell);
    void StepCell(int by);
    int CountColumns() const;
    void SendFlags(bool repaint);
    void RotatePeriods(bool forward);
    void CycleLower(bool back);
    void ShowContextMenu(CPoint at);
    void RelayNotice(int kind, LPARAM value);
    void SetDetailsCode(int index); // of the panels that can't go back in time: with -1 they show nothing of the present

    enum class Edge { None, Side, Deep, Extension };
    Edge EdgeAt(CPoint at) const;
    enum class Corner { None, MultiInstruments, MultiPeriods, Back };
    Corner CornerAt(CPoint at) const;
    void DrawDragLine(int position);
    void EndDrag(CPoint at);

    ComLayout m_layout;
    std::uint32_t m_wantedMode = IntradayPage + LowerTrades + 1; // the last chart's, with the panels that the user has chosen
    std::vector<CRect> m_cells;
    std::array<bool, UnitSlotCount> m_waitsForPlace {}; // hidden when the page was filled; it is filled as it appears
    std::vector<std::unique_ptr<CWnd>> m_lines;
    CVrlnSwitchEx m_lowerTabs, m_detailTabs, m_extensionTabs, m_infoButton, m_verticalTabs;
    std::vector<struct ExtTabEntry> m_extensions;
    int m_tabGroup = -1;
    int m_comGroup = -1;

    std::vector<int> m_history;
    int m_historyPos = -1;
    bool m_fromHistory = false;

    CBrowseSteps m_list;
    CBrowseSteps m_leftList; // while the page shows an instrument from outside it; the user may come back to its own
    int MultiListPos = 0;
    int m_steppedTo = -1; // where the list goes on when the user comes back to it

    Edge m_drag = Edge::None;
    int m_dragLine = -10;
    int m_hoverSlot = -1;
    bool m_cameFromMany = false; // instruments, before the chart was shown in many periods
    bool m_isRebuilt = false;    // the page key that is still down has made all units anew
};

// What the program's edition and the login add to these pages.
struct ComPageOptions
{
    bool hasForecast = false;           // the fourth tab is "预测评级"
    bool hasForecastPages = false;      // else nothing stands behind it, and it doesn't show
    bool hasFinancePerspective = false; // or "财务透视"
    bool hasHongKongInfo = false;
    bool hasInfoWorkshop = false;
    struct ModuleTab
    {
        std::string name, link;
    };
    std::vector<ModuleTab> modules; // instead of the tabs for texts, at most 8
    bool onlyWholeTabs = false;     // what the program has no unit for is left out; else its place is blank
    bool ShowsUnit(int type) const { return !onlyWholeTabs || HasUnitClass(type); }
};
extern ComPageOptions g_comOptions;

// What the pages of one kind of instrument were like when they were last left, for the time the program runs.
struct ComMemory
{
    struct TabGroup
    {
        int extTab = 0;
        bool isOpenIntraday = false;
        bool isOpenKline = false;
    };
    int VTab = 0; // 0 the chart, 1 basic data, 2 the fourth tab
    TabGroup tabs[12];
    int panes[12] = {};
    int refreshCounters[2] = {}; // by link; with a common one the turn of the second link would never come
};
extern ComMemory g_comMemory;

// Whether the order flow of an instrument was asked for long enough ago. There are two kinds of figures.
bool IsFlowStatStale(int index, bool second);
