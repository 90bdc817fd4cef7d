#pragma once

// A page made of units: it owns them, tells them of messages and keys, sends the quote host's replies to the unit that asked,
// and turns menu commands into messages for the unit that has the focus. CComView and the custom layouts derive from it.

#include "data/pages/ChartRouting.h"
#include "data/pages/PagePicture.h"
#include "data/pages/unit/UnitTypes.h"
#include "data/pages/ViewList.h"
#include "data/quote/QuoteProtocol.h"

#include <array>
#include <bitset>
#include <functional>
#include <map>
#include <memory>

class ChartUnit;

enum PageTimer : std::uintptr_t {
    PageRefreshTimer = 1,
    PageLayoutTimer = 2,
    PageSlowTimer = 3,
    UnitTimer5s = 4369,
    UnitTimer1s = 4370,
    UnitTimer25s = 4371,
    UnitTimer1500ms = 4372, // every unit hears these
    LateQuoteTimer = 4373,  // and this, once, when one of them has set it
    AutoPageTimer = 8738,
    MainQuotesTimer = 13107,
    SecondQuotesTimer = 13108,
    IntradaySlowTimer = 17476,
    IntradayTimer = 17477,
    PageOtherTimer = 26214,
    ListGridTimer = 30583,
};

class CUnitView : public CPrintedView, public InstrumentView
{
public:
    explicit CUnitView(bool isCustomPage);
    ~CUnitView() override;

    // Slots. The same number stands for the same unit in every table.
    ::UnitTable Units;
    std::array<int, UnitSlotCount> UnitTypes {};
    std::array<int, UnitSlotCount> UnitStyles {};
    std::array<CRect, UnitSlotCount> UnitRects {};
    std::array<bool, UnitSlotCount> UnitHidden {};
    std::array<bool, UnitSlotCount> UnitIsExt {}; // the unit of the extension area
    int PendingPeriod = -1;                       // of the next K-line unit
    int PendingIndex = -1;                        // the same, its main indicator: 301 and up
    int FocusSlot = 0;                            // -1: none

    const bool IsCustomPage;
    const int WindowKind;
    std::uint16_t RequestId = 0; // 0: none yet
    bool AutoPage = false;       // pages turn by themselves
    bool Initialized = false;
    bool KeyWizardOpen = false;

    virtual bool IsSlotShown(int slot, int kind) const = 0;
    virtual void SetFocusSlot(int slot);                         // and shows it
    virtual bool IsRowMeant(int /*slot*/) const { return true; } // the current one of a list: commands for an instrument are for it

    CUnit* GetUnit(int slot) const { return slot >= 0 && slot < Units.count ? Units.units[slot] : nullptr; }
    CUnit* GetFocusUnit() const;                         // not when it is hidden
    CUnit* GetFocusUnitOfType(int type) const;           // null when the unit with the focus has another type
    CUnit* GetChart(int type) const;                     // that takes commands, also while a panel beside it has the focus
    void SetUnit(int slot, std::unique_ptr<CUnit> unit); // the slot's own goes
    void DeleteAllUnits();
    void ForEachUnit(const std::function<void(int slot, CUnit& unit)>& action); // an action may replace units
    void SendToUnits(std::uint32_t message, WPARAM wParam = 0, LPARAM lParam = 0);

    // What was asked for before is void: its replies are not taken, and what still waits in the queue of a link is not sent.
    void NewRequestId();         // of all units, which have to ask anew
    void DropRequests(int slot); // of this one alone

    // The user waits for these: with a slow host what the other units have asked for comes later.
    using Slots = std::bitset<UnitSlotCount>;
    void AnswerFirst(const Slots& slots) const;

    // Requests of many instruments' quotes; a host takes 50 at once.
    using MainList = std::vector<wire::ListItem>;
    using SecondList = std::vector<wire::ExtInstrument>;
    static constexpr size_t MostQuotes = 50;
    void AddOverlayCodes(int slot, MainList& list) const;
    void AddOverlayCodes(int slot, SecondList& list) const;
    static void AddRelatedShare(int index, MainList& list);
    static void AddMarketSums(int index, MainList& list);               // what the panel of an index tells about the whole market
    static void AddCode(int index, MainList& main, SecondList& second); // the user's own instruments have no quotes at a host
    void OnQuotesTimer(std::uintptr_t timer);                           // each host has its own
    void SendQuoteRequest(int channel, const MainList& main, const SecondList& second);

    bool IsAtRest() const;                            // no menu, dialog or wizard is open and the program is in front
    void ExportUnit(int slot, std::string_view name); // its figures, or a picture of the whole page

    void LeaveRows() override { SendToUnits(WM_UNIT_LEAVEROW); }
    void OnMarketsChanged() override;
    void OnSettingsChanged() override { StartTimers(); }
    void StartTimers();
    bool RunPageFunction(int number) override;

    void OnInitialUpdate() override;
    bool PreTranslateMessage(MSG* message) override;
    bool OnCmdMsg(int id, int code, CCmdUI* ui) override;
    void OnActivateView(bool activate, CView* activated, CView* deactivated) override;
    void OnBeginPrinting(CDC* dc, CPrintInfo* info) override;

    DECLARE_MESSAGE_MAP()

protected:
    virtual int FindChartBesideFocus(int /*type*/) const { return -1; } // its slot; -1 also where several could be meant
    virtual int GetMeantStock(); // that of the row which a list beside the charts lights, or else the page's
    virtual CUnit* GetGridOfChosenRows() { return GetFocusUnitOfType(HQGRID_UNIT); } // null: the page's instrument is chosen

    void RestartQuoteRounds();

    LRESULT WindowProc(std::uint32_t message, WPARAM wParam, LPARAM lParam) override;
    LRESULT OnQuoteReply(WPARAM channel, LPARAM);
    LRESULT OnSetRequestView(WPARAM, LPARAM slot);
    LRESULT OnUnitCancel(WPARAM wParam, LPARAM lParam);
    LRESULT OnUnitBySlot(WPARAM message, LPARAM slot);
    bool OnEraseBkgnd(CDC*) { return true; }

    // Commands for the unit with the focus
    void OnHalfDay();
    bool OnDiary(int id);
    void OnKlineDrawing(int id);
    void OnRights(int id);
    void OnPeriod(int id);
    void OnUpdatePeriod(CCmdUI* ui);
    void OnKlineStyle(int id);
    void OnDrawLine(int id);
    void OnYAxis(int id);
    void OnMultiDay(int id);
    void OnLightningDays(int id);
    void OnTemplate(int id);
    void OnManageTemplates();
    void OnBindTemplate();
    void OnUnbindTemplate();
    void OnUpdateBinding(CCmdUI* ui);
    void OnListGrid(int id);
    void OnUpdateRights(CCmdUI* ui);
    void OnUpdateKline(CCmdUI* ui);
    void OnUpdateIntraday(CCmdUI* ui);
    void OnUpdateChart(CCmdUI* ui);
    void OnUpdateLightning(CCmdUI* ui);
    void OnUpdateListGrid(CCmdUI* ui);
    void OnUpdateManageTemplates(CCmdUI* ui);
    void OnUpdateDrawLine(CCmdUI* ui);
    void OnUpdateMultiDay(CCmdUI* ui);
    void OnSubMenu() {}

    // Commands for the page's instrument
    void OnLightning();
    void OnResetLightning();
    void OnIntradayAxis();
    void OnToggleMarks();
    void OnFlipAxis(int id);
    void OnUpdateFlipAxis(CCmdUI* ui);
    void OnAutoOverlay(int id);
    void OnUpdateAutoOverlay(CCmdUI* ui);
    void OnOwnerBlocks();
    bool GaveToGrid(int command); // it has functions of its own for several instruments at once
    void OnAddToBlock();
    void OnAddToFavorites();
    void OnRemoveFromBlock();
    void OnSendCode();
    void OnInfoWorkshop();
    void OnAutoPage();
    void OnUpdateAutoPage(CCmdUI* ui);
    void OnMark(int id);

private:
    bool TranslateKey(MSG* message);
    bool RouteToCharts(std::uint32_t message, WPARAM wParam, LPARAM lParam);
    std::uint16_t MakeUnusedId() const;
    ReplyTarget FindAsker(std::uint16_t requestId, std::uint16_t tag) const; // slot -1: what was asked is void
    void OnPush(int channel);
    void FollowDay(int index);

    static inline std::uint16_t s_requestCounter = 0; // of all pages: none takes what a closed one had asked for
    std::array<std::unique_ptr<CUnit>, UnitSlotCount> m_units;
    std::array<std::uint16_t, UnitSlotCount> m_requestIds {};
    Slots m_hasLostRequests;                  // the page in front had the link's queue emptied
    std::map<InstrumentId, int> m_quotedDays; // of the extended instruments that the units show
};

// Every open page made of units.
void SendToUnitViews(std::uint32_t message, WPARAM wParam = 0, LPARAM lParam = 0);
void PostToUnitViews(std::uint32_t message, WPARAM wParam = 0, LPARAM lParam = 0);

// An instrument by its global index; null when there is none.
inline CodeRecord* RecordOf(int index) { return g_stockTable->GetCodeRecord(index); }
