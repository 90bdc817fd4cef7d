// Which instrument each unit of a layout shows, how lists lead their groups, and the quotes of all of them.

#include "data/formula/alarms/RadarUnit.h"
#include "data/grids/HqGridUnit.h"
#include "data/grids/ranking/ZhSortUnit.h"
#include "data/ids/Functions.h"
#include "data/info/web/WebPageUnit.h"
#include "data/layouts/ComView2.h"
#include "data/pages/PageServices.h"
#include "data/pages/com/ComView.h"
#include "data/pages/unit/ChartUnit.h"
#include "data/panels/BigVolUnit.h"
#include "data/quote/MainConfig.h"
#include "data/store/LinkRules.h"
#include "data/store/LinkState.h"
#include "data/store/blocks/CodeBlocks.h"
#include "data/store/settings/GlobalState.h"
#include "data/store/settings/UserSettings.h"
#include "data/store/table/DsMarkets.h"
#include "data/store/table/Instruments.h"
#include "platform/base/Clock.h"
#include "platform/base/Text.h"

#include <algorithm>

namespace
{

constexpr int LeadingSlots = 20; // a list beyond them is not asked for the next instrument

bool AreRequestsWaiting()
{
    const bool isUp[] = { g_bHqConnected != 0, g_bDsConnected != 0 };
    for (int channel = 0; channel < 2; ++channel) {
        if (isUp[channel] && g_quoteConnections[channel] && g_quoteConnections[channel]->GetQueueLength() > 0)
            return true;
    }
    return false;
}

bool IsLoading(const CUnit* unit)
{
    const auto* chart = dynamic_cast<const ChartUnit*>(unit);
    return chart && chart->IsLoading();
}

// Others count as lists, too, but choose a block or a text.
bool ChoosesInstrument(int type) { return type == HQGRID_UNIT || type == BIGVOL_UNIT || type == ZHSORT_UNIT || type == RADAR_UNIT; }

bool ShowsInstrument(const CUnit* unit)
{
    const auto* page = dynamic_cast<const CWebPageUnit*>(unit);
    return !page || page->IsCodeDependent();
}

} // namespace

// ---- Instruments of units

int CComView2::GetWantedCode(int slot) const
{
    const PlayOrder order = GetPlayOrder(UnitTypes[slot], UnitStyles[slot]);
    const int played = order == NotPlaying ? -1 : m_groups.GetPlayedCode(order);
    return played >= 0 ? played : m_groups.GetCode(GetGroup(slot));
}

int CComView2::GetShownCode(int slot) const
{
    if (!IsSlotShown(slot, UsableSlot) || !ShowsInstrument(GetUnit(slot)))
        return -1;
    if (!IsSlotShown(slot, UT_LISTKIND))
        return GetUnit(slot)->StockIndex;
    const bool isGuessed = GetGrid(slot) && GetGrid(slot)->GetGrid().IsRowGuessed(); // no order is for what the host has yet to tell
    return ChoosesInstrument(UnitTypes[slot]) && !isGuessed ? GetUnit(slot)->ProcessMsg(WM_UNIT_GETCODE, 0, 0) : -1;
}

// Those that show the group's instrument, not one after the other of the user's.
bool CComView2::HasCharts(int slot) const
{
    const auto isChart = [&](int other) {
        return GetGroup(other) == GetGroup(slot) && IsSlotShown(other, TurningSlot) && !GetGrid(other) && ShowsInstrument(GetUnit(other))
            && GetPlayOrder(UnitTypes[other], UnitStyles[other]) == NotPlaying;
    };
    return GetUnit(slot) && FindSlot(isChart) >= 0;
}

// Beside charts a list marks the row that the user has gone to since they turned, or the one that they show. Where it has neither, no
// row is marked, and none is deleted or opened that he didn't choose.
bool CComView2::IsRowMeant(int slot) const
{
    const CHqGridUnit* unit = GetGrid(slot);
    return !unit || !HasCharts(slot) || unit->GetGrid().HasMark() || unit->GetGrid().IsInCurrentRow(m_groups.GetCode(GetGroup(slot)));
}

// A page of the web leaves it to the list beside it, and a list without a marked row to its charts.
int CComView2::GetCurrentStock()
{
    const auto isList = [this](int slot) { return IsSlotShown(slot, ListSlot | UT_SAMEGROUP); };
    const int list = ShowsInstrument(GetFocusUnit()) ? -1 : FindSlot(isList);
    const int slot = list >= 0 ? list : FocusSlot;
    const int shown = GetShownCode(slot);
    return shown >= 0 || !HasCharts(slot) ? shown : m_groups.GetCode(GetGroup(slot));
}

// Nor does one choose anything whose row the host has yet to tell: what is typed now is for what the charts show, and they stay.
bool CComView2::IsRowGuessed() const
{
    const CHqGridUnit* grid = GetGrid(FocusSlot);
    return grid && grid->GetGrid().IsRowGuessed() && HasCharts(FocusSlot);
}

void CComView2::LeaveGuessedRow()
{
    if (!IsRowGuessed())
        return;
    m_lead.Drop();
    GetGrid(FocusSlot)->GetGrid().Leave();
}

int CComView2::GetMeantStock()
{
    LeaveGuessedRow();
    return CUnitView::GetMeantStock();
}

void CComView2::LeaveRows()
{
    LeaveGuessedRow();
    ForEachUnit([this](int slot, CUnit& unit) {
        if (!ChoosesInstrument(UnitTypes[slot]))
            unit.ProcessMsg(WM_UNIT_LEAVEROW, 0, 0);
    });
}

CUnit* CComView2::GetGridOfChosenRows()
{
    CHqGridUnit* grid = GetGrid(FocusSlot);
    return grid && ((IsRowMeant(FocusSlot) && !IsRowGuessed()) || !grid->GetGrid().GetMarks().empty()) ? grid : nullptr;
}

CComView2::Slots CComView2::SelectSlots(const std::function<bool(int slot)>& fits) const
{
    Slots slots;
    for (int slot = 0; slot < Units.count; ++slot)
        slots[slot] = fits(slot);
    return slots;
}

void CComView2::ShowCodes(const Slots& slots, const std::function<int(int slot)>& codeOf)
{
    for (int slot = 0; slot < Units.count; ++slot) {
        if (!slots[slot])
            continue;
        DropRequests(slot);
        GetUnit(slot)->ProcessMsg(WM_UNIT_SETCODE, static_cast<WPARAM>(codeOf(slot)), 0);
    }
    RestartQuoteRounds();
    for (int slot = 0; slot < Units.count; ++slot) {
        if (slots[slot])
            PaintUnit(slot, true);
    }
    AnswerFirst(slots);
}

bool CComView2::ChangeCode(int index, bool asksFirst)
{
    const CodeRecord* code = RecordOf(index);
    if (!code || (asksFirst && AreRequestsWaiting()))
        return false;
    AutoPage = AutoPage && asksFirst; // else the user wants to see this one
    const Slots linked = SelectSlots([this](int slot) { return IsSlotShown(slot, LinkedSlot); });
    if (GetUnit(FocusSlot))
        m_groups.SetCode(GetGroup(FocusSlot), index);
    m_lead.Drop();

    // A list of warrants that leads the group stays with its share.
    const Slots changed = GetGrid(FocusSlot) ? Slots(linked).reset(FocusSlot) : linked;
    if (changed.any())
        ShowCodes(changed, [index](int) { return index; });
    if (!ShowBlockOfIndex(*code) && linked.none())
        OpenUnitCodeInSingleView(FocusSlot, index);
    if (GetUnit(FocusSlot))
        TurnLists(GetGroup(FocusSlot), true);
    return true;
}

// Where only the lists have changed, a row to which the user has gone stays his. Where the host sorts them, only the rows in sight are
// known.
void CComView2::TurnLists(int group, bool haveChartsTurned)
{
    const int code = m_groups.GetCode(group);
    for (int slot = 0; slot < Units.count; ++slot) {
        if (GetGroup(slot) != group || !HasCharts(slot))
            continue;
        if (!GetGrid(slot)) {
            if (haveChartsTurned && ChoosesInstrument(UnitTypes[slot]) && GetShownCode(slot) != code)
                GetUnit(slot)->ProcessMsg(WM_UNIT_LEAVEROW, 0, 0);
            continue;
        }
        CHqGrid& list = GetGrid(slot)->GetGrid();
        const bool mayTurn = !list.IsInCurrentRow(code) && (haveChartsTurned || !list.HasMark());
        if (mayTurn && !list.TurnTo(code, !haveChartsTurned || list.KnowsOnlyRowsInSight()))
            list.Leave();
        list.RepaintChanged();
    }
}

// A grid goes to the row of the instrument, as its own functions are about its row. Where a list has none, the focus goes to a unit that
// shows the instrument.
bool CComView2::ShowInstrument(int index)
{
    if (!ChangeCode(index, false))
        return false;
    CHqGridUnit* grid = GetGrid(FocusSlot);
    if (grid && grid->GetGrid().HasStock(index))
        grid->GetGrid().GoOnFrom(index, {});
    if (IsSlotShown(FocusSlot, ListSlot) && GetShownCode(FocusSlot) != index)
        SetFocusSlot(FindSlot([this](int slot) { return IsSlotShown(slot, LinkedSlot) && !GetGrid(slot); }));
    return true;
}

// The grids of the next group list the members of a block index. False when there is none.
bool CComView2::ShowBlockOfIndex(const CodeRecord& code)
{
    const int block = IsBlockIndexCode(text::Field(code.code), true) ? FindBlockIndexCategory(text::Field(code.code)) : -1;
    if (block < 0 || !GetUnit(FocusSlot))
        return false;
    const Slots grids = SelectSlots([this](int slot) { return IsGeneralGrid(slot) && GetGroup(slot) == GetGroup(FocusSlot) + 1; });
    ForEachUnit([&](int slot, CUnit& unit) {
        if (grids[slot])
            unit.ProcessMsg(WM_GRID_BLOCKCMD, static_cast<WPARAM>(block), -1);
    });
    return grids.any();
}

void CComView2::RenumberInstruments(const Numbering& numberOf)
{
    m_groups.LookUp();
    m_lead.Drop();
    m_steps = {};
    ForEachUnit([&](int slot, CUnit& unit) {
        if (CHqGridUnit* grid = GetGrid(slot))
            grid->Renumber(numberOf);
        else if (IsSlotShown(slot, TurningSlot) || unit.StockIndex < 0)
            unit.ProcessMsg(WM_UNIT_SETCODE, static_cast<WPARAM>(GetWantedCode(slot)), 0);
    });
}

// Groups and grids may name what wasn't known before. Later, as one of the units may be the one that asked for the host.
void CComView2::OnMarketsChanged()
{
    if (!m_isOpening)
        PostMessage(WM_LAYOUT_MARKETS);
}

void CComView2::TakeNewMarkets()
{
    const Slots following = SelectSlots([this](int slot) {
        return IsSlotShown(slot, UsableSlot) && !GetGrid(slot)
            && (GetUnit(slot)->StockIndex < 0 || GetUnit(slot)->StockIndex == GetWantedCode(slot));
    });
    m_groups.LookUp();
    ShowCodes(following, [this](int slot) { return GetWantedCode(slot); });
    for (int slot = 0; slot < Units.count; ++slot) {
        if (!GetGrid(slot) || !m_places[slot].IsLoaded)
            continue;
        CollectUnitKeys(slot);
        GetUnit(slot)->ProcessMsg(WM_GRID_RESETTABS, 0, 0);
        if (!ShowsKeptList(slot)) {
            LoadUnit(slot);
            continue;
        }
        GetUnit(slot)->ProcessMsg(WM_GRID_RELOAD, 0, 0); // in the user's order
        TurnLists(GetGroup(slot), false);
    }
}

// ---- Lists lead their groups

bool CComView2::HasCodeBoundUnit() const
{
    constexpr int bound[] = { ZST_UNIT, FXT_UNIT, HQ_UNIT, TICK_UNIT, LOWHQ_UNIT, TICKZST_UNIT, F10_UNIT, HQ10_UNIT, KHFX_UNIT, GRCG_UNIT };
    const auto isBound = [&](int slot) {
        const int type = UnitTypes[slot];
        return IsUserGroup(GetGroup(slot)) && std::ranges::find(bound, type) != std::end(bound)
            && GetPlayOrder(type, UnitStyles[slot]) == NotPlaying;
    };
    return FindSlot(isBound) >= 0;
}

bool CComView2::IsClickLinkOn(int slot) const
{
    return g_settings.layoutLinkMode != LinkByDoubleClick && (HasCodeBoundUnit() || LeadsOthers(slot));
}

// -1 beside the rows of the list.
int CComView2::GetCodeAtPoint(int slot, CPoint at) const
{
    const CUnit* unit = GetUnit(slot);
    if (const CHqGridUnit* grid = GetGrid(slot)) {
        const int chosen = grid->GetGrid().GetCurrentStock();
        if (!grid->IsInRows(at) || !RecordOf(chosen))
            return -1;
        const CodeRecord* related = grid->GetGrid().IsOnRelatedColumns(at) ? FindRelatedHkCodeRecord(RecordOf(chosen)) : nullptr;
        return related ? g_stockTable->GetGlobalIndex(related) : chosen;
    }
    const int chosen = GetShownCode(slot);
    if (const auto* ranking = dynamic_cast<const CZhSortUnit*>(unit))
        return ranking->IsInBody(at) ? chosen : -1;
    if (const auto* radar = dynamic_cast<const CRadarUnit*>(unit))
        return radar->IsInList(at.x, at.y) ? chosen : -1;
    if (const auto* monitor = dynamic_cast<const CBigVolUnit*>(unit))
        return monitor->GetList().HitTestDeepWarnItem(at - unit->Rect.TopLeft()) >= 0 ? chosen : -1;
    return chosen;
}

void CComView2::LinkFromUnit(int slot, int index)
{
    AutoPage = false;
    CHqGridUnit* grid = GetGrid(slot);
    const int group = GetGroup(slot);
    const CListLead::Row row { slot, RecordOf(index) ? index : -1, grid && grid->GetGrid().IsRowGuessed() };
    const CListLead::Answer answer = m_lead.Ask(row, m_groups.GetCode(group), AreRequestsWaiting(), GetTickCount());
    if (row.isGuessed || row.code < 0)
        return;
    if (grid)
        grid->GetGrid().SelectStock(index); // the mark goes with it when the list is sorted anew
    m_groups.SetSource(group, slot);
    if (answer == CListLead::FollowLater)
        SetTimer(LateLinkTimer, CListLead::Pause);
    if (answer != CListLead::FollowNow)
        return;
    ChangeCode(index, false);
    m_lead.Rest(GetTickCount());
}

// Who sorts a list sees its top. What the charts show stays marked, wherever it stands now.
void CComView2::Sort(int slot, const std::function<void()>& act)
{
    act();
    CHqGridUnit* unit = HasCharts(slot) ? GetGrid(slot) : nullptr;
    if (!unit || unit->GetGrid().IsRowChosen() || unit->GetGrid().IsRowGuessed())
        return;
    const int first = unit->GetGrid().GetFirstRow();
    if (unit->GetGrid().SelectStock(m_groups.GetCode(GetGroup(slot))))
        unit->GetGrid().SetFirstRow(first);
}

bool CComView2::LeadsOthers(int slot) const
{
    return FindSlot([&](int other) { return other != slot && IsSlotShown(other, LinkedSlot); }) >= 0;
}

// What the user does in a list, as opening another block or deleting a row, may put another instrument below its mark. He has gone to
// that one then, as by a click.
bool CComView2::ActInGrid(int slot, const std::function<bool(CHqGridUnit& grid)>& act)
{
    CHqGridUnit* grid = GetGrid(slot);
    if (!grid)
        return false;
    const int before = grid->GetCurrentStock(); // -1 where no row is marked
    const CategoryChoice list = grid->GetCategory();
    const bool wasGuessed = grid->GetGrid().IsRowGuessed();
    if (!act(*grid))
        return false;
    grid = slot == FocusSlot ? GetGrid(slot) : nullptr; // it may have shown a dialog
    if (!grid || (grid->GetGrid().GetCurrentStock() == before && grid->GetGrid().IsRowGuessed() == wasGuessed))
        return true;
    if (grid->GetCategory() == list && !grid->GetGrid().IsRowChosen())
        return true; // another one came to the top by itself, as behind a dialog
    m_lead.Drop();
    const int chosen = grid->GetGrid().GetCurrentStock();
    if (!grid->GetGrid().IsRowGuessed())
        grid->GetGrid().SelectStock(chosen); // also where no charts follow
    if (IsClickLinkOn(slot) && LeadsOthers(slot))
        LinkFromUnit(slot, chosen);
    else if (const CodeRecord* code = IsClickLinkOn(slot) ? RecordOf(chosen) : nullptr)
        ShowBlockOfIndex(*code);
    return true;
}

void CComView2::OnLateLink()
{
    if (g_viewList.ActiveView() != this)
        return; // the user has gone on to another page: the timer waits until he is back
    KillTimer(LateLinkTimer);
    const std::optional<int> code = m_lead.TakeLate(FocusSlot);
    if (!code)
        return;
    m_lead.Rest(GetTickCount());
    ChangeCode(*code, false);
}

const CHqGridUnit* CComView2::FindLeadingGrid()
{
    int source = m_groups.GetSource(GetGroup(FocusSlot));
    if (source >= LeadingSlots || !GetGrid(source))
        source = FindSlot([this](int slot) { return IsSlotShown(slot, ListSlot | UT_OTHERGROUP); });
    return GetGrid(source);
}

int CComView2::NextGroupCode(int index, bool down)
{
    const CHqGridUnit* grid = FindLeadingGrid();
    return m_steps.StepBrowse(index, down, grid ? grid->GetRowListInfo() : GridRowList());
}

// ---- To the page of the single instrument

void CComView2::OpenUnitCodeInSingleView(int slot, int index)
{
    const CodeRecord* code = RecordOf(index >= 0 ? index : GetShownCode(slot));
    CHqGridUnit* grid = GetGrid(slot);
    if (grid && code == RecordOf(grid->GetCurrentStock()))
        grid->OpenCurrent(false); // with its rows to step through
    else
        OpenCodeInComView(code);
}

bool CComView2::OpenCurrentInChart()
{
    OpenUnitCodeInSingleView(FocusSlot, GetCurrentStock());
    return true;
}

GridRowList CComView2::GetSteppingRows()
{
    const CHqGridUnit* grid = GetGrid(FocusSlot) ? GetGrid(FocusSlot) : FindLeadingGrid();
    return grid ? grid->GetRowListInfo() : GridRowList();
}

void CComView2::GoOnFrom(int stock, const GridRowList& stepped)
{
    // What is due since the page was left comes first: the list may wait for the host, and its unit must last as long.
    const HWND window = m_hWnd;
    if (std::exchange(m_isReopenDue, false))
        SendMessage(WM_LAYOUT_OPEN, static_cast<WPARAM>(GetLayoutNumber()), 1);
    if (!IsWindow(window))
        return;
    if (std::exchange(ReloadPending, false))
        OnPageReload();
    ActInGrid(FocusSlot, [&](CHqGridUnit& grid) {
        grid.GoOnFrom(stock, stepped);
        return true;
    });
}

void CComView2::ToggleChartKind()
{
    const auto* kline = dynamic_cast<const ChartUnit*>(GetFocusUnitOfType(FXT_UNIT));
    if (!kline)
        return ExecuteFunction(PageFunction, FunctionIntraday);
    const int function = FunctionFirstPeriod + PeriodToDataPeriod(kline->GetPeriod());
    OpenUnitCodeInSingleView(FocusSlot); // first: in front, this page would take the period for its own chart
    ExecuteFunction(PageFunction, function);
}

// ---- Quotes

InstrumentView::Indexes CComView2::GetShownCodes() const
{
    Indexes codes;
    for (int slot = 0; slot < Units.count; ++slot) {
        const int index = IsSlotShown(slot, UsableSlot | UT_FOLLOWSCODE) ? GetUnit(slot)->StockIndex : -1;
        if (index >= 0 && std::ranges::find(codes, index) == codes.end())
            codes.push_back(static_cast<std::int16_t>(index));
    }
    return codes;
}

void CComView2::RefreshLayoutQuotes(int channel)
{
    constexpr int roundsForOthers = 6;
    MainList main;
    SecondList second;
    const Indexes codes = GetShownCodes();
    for (const int index : codes)
        AddCode(index, main, second);

    const bool withOthers = m_refreshCounters[channel != 0]++ % roundsForOthers == 0;
    const int panel = FindSlot([this](int slot) { return UnitTypes[slot] == HQ_UNIT && GetUnit(slot)->IsIndex; });
    if (panel >= 0)
        AddMarketSums(GetUnit(panel)->StockIndex, main);
    for (int slot = 0; withOthers && slot < Units.count; ++slot) {
        AddOverlayCodes(slot, main);
        AddOverlayCodes(slot, second);
    }
    for (const int index : withOthers ? codes : Indexes())
        AddRelatedShare(index, main);
    SendQuoteRequest(channel, main, second);
}

InstrumentView::Indexes CComView2::CollectStaleCodes(int capacity, bool second) const
{
    Indexes codes = GetShownCodes();
    std::erase_if(codes, [second](int index) { return !IsFlowStatStale(index, second); });
    codes.resize(std::min(codes.size(), static_cast<size_t>(std::max(capacity, 0))));
    return codes;
}

// ---- Timers

void CComView2::OnTimer(std::uintptr_t id)
{
    if (m_isOpening)
        return;
    const bool isInFront = g_viewList.ActiveView() == this && !g_state.isDownloading;
    const bool mayTurn = isInFront && IsAtRest();
    const auto showWanted = [this](const std::function<bool(int)>& fits) {
        if (const Slots slots = SelectSlots(fits); slots.any())
            ShowCodes(slots, [this](int slot) { return GetWantedCode(slot); });
    };
    switch (id) {
    case GridRefreshTimer:
    case GridRepaintTimer:
        if (isInFront)
            SendToTypes({ HQGRID_UNIT }, WM_TIMER, id);
        break;
    case UnitTimer5s:
    case UnitTimer1s:
    case UnitTimer25s:
    case UnitTimer1500ms:
        ForEachUnit([id](int, CUnit& unit) {
            if (!DoRefreshesRest(unit.StockIndex))
                unit.ProcessMsg(WM_TIMER, id, 0);
        });
        break;
    case LateQuoteTimer:
        KillTimer(id);
        SendToUnits(WM_TIMER, id);
        break;
    case AutoPageTimer:
        if (AutoPage && mayTurn) {
            SendToTypes({ HQGRID_UNIT }, WM_TIMER, GridPageTimer);
            m_groups.TurnPages();
            showWanted([this](int slot) { return IsSlotShown(slot, TurningSlot) && GetGroup(slot) != ReservedGroup; });
            for (int group = FirstUserGroup; group < ReservedGroup; ++group)
                TurnLists(group, true);
        }
        break;
    case PlayTimer:
        if (mayTurn && m_groups.PlayOn())
            showWanted(
                [this](int slot) { return GetPlayOrder(UnitTypes[slot], UnitStyles[slot]) != NotPlaying && !m_places[slot].Locked; });
        break;
    case ReloadTimer: OnReloadTimer(g_viewList.ActiveView() == this); break;
    case LateLinkTimer: OnLateLink(); break;
    case MainQuotesTimer:
    case SecondQuotesTimer: OnQuotesTimer(id); break;
    case IntradaySlowTimer:
        if (!IsOutsideTradeTime() && g_mainConfig.usesInformationHost && !g_state.isDownloading)
            SendToTypes({ ZST_UNIT }, WM_TIMER, id);
        break;
    case PageOtherTimer:
    case ListGridTimer:
        if (isInFront)
            SendToTypes({ id == ListGridTimer ? GLHQ_UNIT : ZHSORT_UNIT }, WM_TIMER, id);
        break;
    default: break;
    }
}

// The page in front empties the queues of the links when it loads, so a page behind it may wait for replies that never come. It
// notes that, and loads again once it is in front itself.
void CComView2::OnReloadTimer(bool isInFront)
{
    if (!isInFront)
        ReloadPending =
            ReloadPending || FindSlot([this](int slot) { return IsSlotShown(slot, DrawableSlot) && IsLoading(GetUnit(slot)); }) >= 0;
    else if (std::exchange(m_isReopenDue, false))
        PostMessage(WM_LAYOUT_OPEN, static_cast<WPARAM>(GetLayoutNumber()), 1);
    else if (std::exchange(ReloadPending, false))
        OnPageReload();
}
