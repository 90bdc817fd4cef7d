#pragma once

// The page "Com2", a custom layout: the user divides it into places, fills each with any unit and links the units in groups.

#include "data/controls/ButtonTabBar.h"
#include "data/pages/BrowseSteps.h"
#include "data/layouts/LayoutFile.h"
#include "data/layouts/LayoutList.h"
#include "data/layouts/ListLead.h"
#include "data/layouts/UnitStyles.h"
#include "data/pages/RowList.h"
#include "data/pages/UnitView.h"
#include "data/pages/unit/ExternUnit.h"
#include "modules/api/Origin.h"

#include <bitset>
#include <utility>

class CHqGridUnit;

constexpr int NewLayoutNumber = 10000; // as wParam of WM_LAYOUT_OPEN

// What a click into a list does: g_settings.layoutLinkMode.
enum LayoutLinkMode { LinkByDoubleClick, LinkByClick, LinkByClickAndKeys };

// What IsSlotShown can be asked; all that is asked must hold.
enum SlotCondition : int {
    UT_PRESENT = 0x1,
    UT_NOTHIDDEN = 0x4,
    UT_NOTBLANK = 0x10,
    UT_BLANK = 0x20,
    UT_FOLLOWSCODE = 0x40, // it shows the instrument of its group
    UT_LISTKIND = 0x80,    // it offers instruments to its group
    UT_UNLOCKED = 0x800,
    UT_SAMEGROUP = 0x1000, // as the unit with the focus
    UT_OTHERGROUP = 0x2000,
    UT_HASAREA = 0x100000,

    ShownSlot = UT_PRESENT | UT_NOTHIDDEN,
    DrawableSlot = ShownSlot | UT_HASAREA,
    UsableSlot = ShownSlot | UT_NOTBLANK,
    ListSlot = UsableSlot | UT_LISTKIND,
    TurningSlot = UsableSlot | UT_FOLLOWSCODE | UT_UNLOCKED | UT_HASAREA,
    LinkedSlot = TurningSlot | UT_SAMEGROUP,
};

class CComView2 : public CUnitView, public EditablePage
{
public:
    enum Timer : std::uintptr_t { PlayTimer = 8739, ReloadTimer = 8740, LateLinkTimer = 8741 };

    CComView2();
    ~CComView2() override;

    // The layout
    int GetLayoutNumber() const; // in the list; NewLayoutNumber, or -1 for none
    bool IsEditing() const override { return EditMode; }
    bool WriteLayout(); // where it differs from its file; false when the disk refuses
    void FollowFile(const std::string& shortName) { LayoutFile = shortName; }
    void ForgetLayout(); // without writing it
    void LeaveDeletedLayout();
    bool OfferToSave(); // what is being edited, before the program ends; false: the user stays
    void SaveUnasked(); // the same where nobody can be asked; a new layout gets a name
    void RecalcLayout();

    // Units and their groups
    bool IsSlotShown(int slot, int conditions) const override;
    bool IsRowMeant(int slot) const override; // the user has gone to a row of this list since its charts turned, or they show it
    int GetGroup(int slot) const { return m_places[slot].Group; }
    bool ChangeCode(int index, bool asksFirst); // of the group with the focus; asking first, it declines while requests wait
    void ToggleChartKind();

    // What the shell asks

    // Orders, alarms and F10 are for what the unit with the focus shows: a chart its own instrument, a list that of its marked row, in
    // sight or not; without one it is the instrument of the group's charts. A page of the web leaves it to the list beside it. The panel of
    // related quotes is no such list: it speaks for the instrument that it is about.
    int GetCurrentStock() override;
    void LeaveRows() override;
    bool ShowInstrument(int index) override;
    bool TakeDropped(int index, const Indexes&) override { return ChangeCode(index, false); }
    void RenumberInstruments(const Numbering& numberOf) override;
    void OnMarketsChanged() override;
    void OnSettingsChanged() override;
    GridRowList GetSteppingRows() override; // of the grid with the focus, or of the one that leads its charts
    bool OpenCurrentInChart() override;
    void GoOnFrom(int stock, const GridRowList& stepped) override; // in the same grid
    bool RunPageFunction(int number) override;
    bool OnEscape() override;
    void RequestPageQuotes(int channel) override { RefreshLayoutQuotes(channel); }
    Indexes CollectStaleCodes(int capacity, bool second) const override;
    void KeepDefaults() override;

    void OnInitialUpdate() override;
    void OnActivateView(bool activate, CView* activated, CView* deactivated) override;
    void OnDraw(CDC* dc) override;
    bool PreTranslateMessage(MSG* message) override;
    bool OnCmdMsg(int id, int code, CCmdUI* ui) override;
    DECLARE_MESSAGE_MAP()

protected:
    int FindChartBesideFocus(int type) const override;
    int GetMeantStock() override;
    CUnit* GetGridOfChosenRows() override;
    LRESULT WindowProc(std::uint32_t message, WPARAM wParam, LPARAM lParam) override;

private:
    enum OwnMessage : std::uint32_t { WM_LAYOUT_MENU = 6660, WM_LAYOUT_FULL, WM_LAYOUT_MARKETS }; // what the page puts off

    // What the page knows of a slot beside its unit and its leaf.
    struct Place
    {
        int Group = FirstUserGroup;
        bool Locked = false;
        CStepKeys keys;
        bool IsLoaded = false; // it has had room, and has asked for what it shows
        CStepKeys described;   // what the unit showed when it was last looked at
    };

    // What a unit keeps when its layout is opened again.
    struct Stay
    {
        int stock = -1; // of a grid's row
        bool hasFocus = false;
    };

    // Life, places and painting (ComView2.cpp)
    int OnCreate(CREATESTRUCT*);
    void OnDestroy();
    void OnSize(unsigned, int width, int height);
    bool SplitUnit(int slot, const LayoutFileStep& step); // the new unit gets the last slot
    void CreateUnit(int slot);
    void ClearUnits();
    void LayoutAll();
    void LoadUnit(int slot);
    void PlaceUnit(int slot, const CRect& rect);
    void PaintUnit(int slot, bool anew);
    void DrawBlankUnit(int slot, std::string_view notice);
    void DrawUnitFrames(CDC* dc) const;
    CRect GetPageArea() const;
    void SetFocusSlot(int slot) override;
    int UnitAtPoint(CPoint at) const;
    int FindSlot(const std::function<bool(int slot)>& fits) const; // -1: none
    void SendToTypes(std::initializer_list<int> types, std::uint32_t message, WPARAM wParam = 0, LPARAM lParam = 0);
    CHqGridUnit* GetGrid(int slot) const;
    bool IsGeneralGrid(int slot) const; // it takes any category

    // Opening, keeping and the tabs (ComView2Files.cpp)
    LRESULT OnLayoutOpen(WPARAM number, LPARAM force);
    std::vector<Stay> GetStays() const;
    void Resume(std::span<const Stay> stays);
    bool OpenLayout(const ScreenLayoutRecord& layout);
    bool ReadLayout(const std::string& path);
    bool MakeUnits(const LayoutContent& content);
    LayoutContent GetContent();
    ScreenLayoutRecord GetLayout() const;
    bool IsCustomLayout() const { return LayoutKind == ScreenLayoutRecord::Custom; }
    bool SaveNewLayout();
    bool SaveNewLayoutAs(const ScreenLayoutRecord& layout);
    LRESULT OnLayoutTabs(WPARAM, LPARAM);
    LRESULT OnTabChosen(WPARAM, LPARAM);
    int TabBarHeight() const;
    void RebuildLayoutTabs();
    void UpdateTitle();
    void ShowLayoutMenu();
    void TrackMenu(CMenu& menu, CPoint screen);

    // What a layout keeps of each kind of unit (ComView2Settings.cpp)
    bool NeedsExtendedHost(const LayoutContent& content) const;
    bool CompleteKeys(LayoutContent& content); // asks the user where he alone knows; true: the file lacks some
    static const char* GetAxisKey(int type);
    void ShowAxes(int slot);
    void ApplyUnitKeys(int slot);
    void ApplyGridCategory(int slot);
    bool ShowsKeptList(int slot) const; // not another one, as while a market is missing
    CStepKeys DescribeUnit(int slot) const;
    void CollectUnitKeys(int slot);

    // Editing (ComView2Edit.cpp)
    void SetEditMode(bool isOn);
    void OnToggleLayoutEdit();
    void OnNewLayout();
    void OnDeleteLayout();
    void OnEditLayoutInfo();
    void OnSendLayout();
    void OnStartWithLayout();
    void OnUpdateLayoutCommand(CCmdUI* ui);
    void ReportFullLayout();
    void OnInsertUnit(int id);
    bool CanDeleteUnit() const;
    void OnDeleteUnit();
    void OnSetUnitType(int id);
    void BeginWithChosenRow(int group);
    bool MayJoinGroup() const;
    void OnJoinGroup(int id);
    void OnLockSize(int id);
    void OnToggleGainRank();
    void OnAxisMode(int id);
    void OnRankLayoutDialog();
    void OnSetWebUrl();
    void OnUpdateRankLayout(CCmdUI* ui);
    void OnUpdateDeleteUnit(CCmdUI* ui);
    void OnUpdateUnitType(CCmdUI* ui);
    void OnUpdateJoinGroup(CCmdUI* ui);
    void OnUpdateLockSize(CCmdUI* ui);
    void OnUpdateGainRank(CCmdUI* ui);
    void OnUpdateAxisMode(CCmdUI* ui);

    // Instruments and their quotes (ComView2Links.cpp)
    int GetWantedCode(int slot) const;
    int GetShownCode(int slot) const; // of a list that of its marked row; lists of blocks have none
    bool HasCharts(int slot) const;   // in its group
    Slots SelectSlots(const std::function<bool(int slot)>& fits) const;
    bool IsRowGuessed() const; // of the list with the focus
    void LeaveGuessedRow();
    void ShowCodes(const Slots& slots, const std::function<int(int slot)>& codeOf);
    void TurnLists(int group, bool haveChartsTurned); // to the row of their charts, or to none
    bool ShowBlockOfIndex(const CodeRecord& code);
    void TakeNewMarkets();
    bool HasCodeBoundUnit() const;
    bool IsClickLinkOn(int slot) const;
    int GetCodeAtPoint(int slot, CPoint at) const;
    void LinkFromUnit(int slot, int index);
    bool LeadsOthers(int slot) const;                                            // of its group
    void Sort(int slot, const std::function<void()>& act);                       // if it does that
    bool ActInGrid(int slot, const std::function<bool(CHqGridUnit& grid)>& act); // false: no grid, or not its business
    void OnLateLink();
    void OpenUnitCodeInSingleView(int slot, int index = -1);
    const CHqGridUnit* FindLeadingGrid(); // through which the charts of the chosen group step
    int NextGroupCode(int index, bool down);
    Indexes GetShownCodes() const;
    void RefreshLayoutQuotes(int channel);
    void OnTimer(std::uintptr_t id);
    void OnReloadTimer(bool isInFront);

    // Keys and mouse (ComView2Input.cpp)
    void OnKeyDown(unsigned key, unsigned, unsigned);
    void OnKeyUp(unsigned key, unsigned, unsigned);
    void OnChar(unsigned character, unsigned, unsigned);
    void OnPageKey(int id);
    bool SendEscToCurrentUnit();
    bool OnMouseWheel(unsigned, short delta, CPoint);
    void OnMouseMove(unsigned keys, CPoint at);
    void OnMouseLeave() { SendMouse(HoverUnit, WM_MOUSELEAVE, 0, {}); }
    void OnLButtonDown(unsigned keys, CPoint at);
    void OnLButtonUp(unsigned keys, CPoint at);
    void OnLButtonDblClk(unsigned keys, CPoint at);
    void OnRButtonDown(unsigned keys, CPoint at);
    void OnRButtonUp(unsigned keys, CPoint at);
    void OnCaptureChanged(CWnd*);
    int GetMouseSlot(CPoint at) const;
    void SendMouse(int slot, std::uint32_t message, unsigned keys, CPoint at);
    void MoveDragLine(CPoint at);

    // Commands and messages for units (ComView2Commands.cpp)
    int FindGrid(const std::function<bool(int slot)>& fits) const; // the one with the focus before the others
    int FindGridFor(int command) const;
    int FindGeneralGrid() const;
    bool RankMarket(int market, CCmdUI* ui);
    void OnOpenRow();
    void OnStepPane();
    void OnExport();
    bool OnPageFunction(int number);
    void OnPageReload(bool onlyReachable = false);
    void OnBlocksChanged();
    void SendToGroupOf(int slot, std::uint32_t message, WPARAM wParam = 0, LPARAM lParam = 0);
    void RelayNotice(int kind, int slot);

    bool EditMode = false;
    bool IsNewLayout = false; // it has no name yet
    int LayoutKind = -1;
    std::string LayoutFile; // its short name
    LayoutContent m_written;
    bool m_isOpening = false;
    bool ReloadPending = false;
    bool m_isReopenDue = false; // the settings have changed

    CLayoutTree m_tree;
    std::array<Place, UnitSlotCount> m_places;
    CUnitGroups m_groups;
    CButtonTabBar TabBar;

    int HoverUnit = -1;
    LayoutNode* DragBar = nullptr;
    std::unique_ptr<CWnd> m_dragLine;
    CBrowseSteps m_steps; // through the grid that leads the charts
    CListLead m_lead;
    int m_refreshCounters[2] = {}; // by link
};
