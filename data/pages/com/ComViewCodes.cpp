// Which instrument the page shows: opening one, stepping through lists, the way back, and its quotes.

#include "data/bridge/ArbitrageSet.h"
#include "data/ids/ChartCommands.h"
#include "data/ids/Messages.h"
#include "data/pages/ChartStates.h"
#include "data/pages/unit/ChartUnit.h"
#include "data/pages/com/ComView.h"
#include "data/pages/unit/UnitPaint.h"
#include "data/store/table/CodeGroups.h"
#include "data/store/settings/GlobalState.h"
#include "data/store/table/Instruments.h"
#include "data/store/LinkRules.h"
#include "data/store/ShellServices.h"
#include "data/store/history/OrderFlow.h"
#include "data/store/table/TradingTime.h"
#include "data/store/settings/UserSettings.h"
#include "platform/base/Files.h"
#include "platform/base/Text.h"

namespace
{

// Without a list a page steps through all instruments of Shenzhen and Shanghai, or through those of the extended markets.
struct StoreRange
{
    int start = 0;
    int length = 0;
};
StoreRange RangeOf(int index)
{
    if (index < FirstExtendedIndex)
        return { 0, g_stockTable->GetCount(MainCount) };
    return { FirstExtendedIndex, g_state.hasExtendedMarkets ? g_stockTable->GetCount(ExtendedCount) : 0 };
}

int LastPageStart(int length, int page)
{
    if (length <= 0)
        return 0;
    return length % page ? length - length % page : length - page;
}

} // namespace

// ---- Opening

int CComView::GetChosenSlot() const
{
    if (IsMultiPage(PageMode))
        return MultiPeriod ? MultiSel : MultiSelIndex;
    return SecondIndex >= 0 && SecondSlot >= 0 && FocusSlot == SecondSlot ? SecondSlot : int { MainSlot };
}

int CComView::GetCurrentStock()
{
    const int slot = GetChosenSlot();
    if (IsMulti())
        return slot >= 0 && slot < std::ssize(MultiCells) ? MultiCells[static_cast<size_t>(slot)] : -1;
    return slot == SecondSlot ? SecondIndex : StockIndex;
}

int CComView::GetSteppedTo()
{
    // Of many charts the chosen one, else the one of the last step, also while the user glances at another.
    return IsMulti() && HasList() ? GetCurrentStock() : m_steppedTo;
}

void CComView::NoteStep(int stock)
{
    if (m_leftList.Find(m_steppedTo) < 0) // else he only steps among others, and comes back to the list
        m_steppedTo = stock;
}

// With what lay beside the chart before there were many.
std::uint32_t CComView::ModeFromMultiPage() const
{
    if (KindOf(PageMode) == MultiIntradayPage)
        return IntradayPage + KeptLower(LowerTrades) + 1;
    return KlinePage + KeptLower(LowerChart) + 1;
}

bool CComView::OpenCode(std::string_view code, int market, std::uint32_t mode)
{
    const CodeRecord* record = g_stockTable->FindCodeRecord(code, market);
    return record && OpenIndex(g_stockTable->GetGlobalIndex(record), mode);
}

bool CComView::OpenIndex(int index, std::uint32_t mode)
{
    const CodeRecord* record = RecordOf(index);
    if (!record)
        return false;
    if (IsFullPage(PageMode))
        SecondSlot = -1; // the table is for this one now
    if (IsMultiPage(PageMode))
        mode = mode ? mode : ModeFromMultiPage();
    else if (index != StockIndex)
        MultiActive = false;

    if (GetCodeGroupForTabs(index) != m_tabGroup) {
        if (mode)
            PageMode = AdjustMode(mode, index);
        StockIndex = index;
        OnGroupChange(index, true);
        return true;
    }
    OnGroupChange(index, false);
    if (mode) {
        ApplyMode(AdjustMode(mode, index), index);
        return true;
    }

    const CodeRecord* current = RecordOf(StockIndex);
    if (IsHkCodeOnline(record) != IsHkCodeOnline(current)) {
        ApplyMode(AdjustMode(GetWantedMode(), index), index);
        return true;
    }
    if (IsChartPage(PageMode) && IsCodeLinkOnline(record) != IsCodeLinkOnline(current)) {
        StockIndex = index;
        SetPageMode(AdjustMode(GetWantedMode(), index), true, IsCodeLinkOnline(record));
        LayoutUnits(PlaceOnly, index);
    }
    ShowIndex(index);
    RepaintAll();
    UpdateTitle();
    return true;
}

bool CComView::ShowInstrument(int index)
{
    const CodeRecord* code = RecordOf(index);
    if (!code)
        return false;
    AutoPage = false; // he wants to see this one
    if (!g_handOver.stepping.empty()) {
        const GridRowList page = std::exchange(g_handOver.page, {});
        SetMultiGpData({ .codes = std::exchange(g_handOver.stepping, {}), .current = index, .page = page.isValid ? &page : nullptr });
    } else {
        FollowInList(*code);
    }
    return OpenIndex(index);
}

// The page keys go on from this one: in the list where it stands there, else in the store.
void CComView::FollowInList(const CodeRecord& code)
{
    if (!HasList())
        m_list = std::exchange(m_leftList, {});
    if (!SelectMultiGp(text::Field(code.code), code.market))
        m_leftList = std::exchange(m_list, {});
}

// From another page, which shows this list. It goes on with an instrument of it; behind a page without one, charts of the same instrument
// are as the user has left them.
void CComView::BeginAnew(int index, const GridRowList& shown)
{
    if (!shown.rows.empty() || index != StockIndex) {
        m_list.SetList(shown.rows, &shown);
        m_steppedTo = -1;
    }
    if (m_list.Find(index) < 0)
        m_list = {};
    m_leftList = {};
}

// Charts of many instruments stay as they are.
void CComView::GoOnFrom(int stock, const GridRowList&)
{
    const CodeRecord* code = RecordOf(stock);
    if (!code || stock == StockIndex || IsMulti())
        return;
    if (!SetCodeInMultiPage(text::Field(code->code), code->market, -1)) // in all its periods
        ShowInstrument(stock);
    NoteStep(stock);
}

void CComView::ShowIndex(int index)
{
    StockIndex = index;
    if (FocusSlot == SecondSlot)
        SetFocusSlot(MainSlot); // the next order is for what the user has just turned to
    NewRequestId();
    for (int slot = 0; slot < Units.count; ++slot) {
        if (slot != SecondSlot)
            SetUnitCode(slot, index);
    }
}

int CComView::GetKeptPane(int index)
{
    const int kept = g_comMemory.panes[std::clamp(GetCodeGroupForCom(index), 0, 11)];
    return kept < GetCodeTabKind(index) ? kept : 0;
}

void CComView::OnGroupChange(int index, bool refill)
{
    const int comGroup = GetCodeGroupForCom(index);
    const int tabGroup = GetCodeGroupForTabs(index);
    const auto swapPane = [&] {
        if (m_comGroup >= 0)
            g_comMemory.panes[std::clamp(m_comGroup, 0, 11)] = IntradayPane;
        IntradayPane = GetKeptPane(index);
        m_comGroup = comGroup;
    };
    const bool isOtherCom = comGroup != m_comGroup;
    if (isOtherCom && refill)
        swapPane();
    if (tabGroup != m_tabGroup)
        FillExtTabs(false, tabGroup);
    if (!isOtherCom || refill)
        return;
    swapPane();
    if (CUnit* chart = GetUnit(MainSlot); chart && UnitTypes[MainSlot] == ZST_UNIT && KindOf(PageMode) == IntradayPage) {
        chart->ProcessMsg(WM_UNIT_AUXPANE, static_cast<WPARAM>(IntradayPane), 0);
        IntradayPane = chart->Style < GetCodeTabKind(index) ? chart->Style : 0;
    }
}

void CComView::RepaintAllExcept(int unitType)
{
    if (IsChartPage(PageMode)) {
        if (CUnit* quote = GetUnit(QuoteSlot))
            quote->ProcessMsg(WM_PAINT, 1, 0);
    }
    ForEachUnit([&](int slot, CUnit& unit) {
        if (!(IsChartPage(PageMode) && slot == QuoteSlot) && UnitTypes[static_cast<size_t>(slot)] != unitType)
            unit.ProcessMsg(WM_PAINT, 1, 0);
    });
}

// ---- Title and the way back

void CComView::UpdateTitle()
{
    const CodeRecord* record = RecordOf(IsFullPage(PageMode) ? GetCurrentStock() : StockIndex);
    g_viewList.SetViewTitle(IsMulti() ? "多股同列" : record ? text::Field(record->name) : "", this);

    if (!std::exchange(m_fromHistory, false) && !MultiActive && StockIndex >= 0) {
        if (m_historyPos >= 0)
            m_history.resize(static_cast<size_t>(m_historyPos) + 1);
        if (m_history.empty() || m_history.back() != StockIndex)
            m_history.push_back(StockIndex);
        m_historyPos = static_cast<int>(m_history.size()) - 1;
    }
}

void CComView::OnHistory(int id)
{
    const int next = m_historyPos + (id == CommandHistoryBack ? -1 : 1);
    if (MultiActive || next < 0 || next >= static_cast<int>(m_history.size()))
        return;
    m_historyPos = next;
    m_fromHistory = true;
    OpenCodeInCurrentComView(RecordOf(m_history[static_cast<size_t>(next)]));
}

void CComView::OnUpdateHistory(CCmdUI* ui)
{
    ui->Enable(
        !MultiActive && (ui->m_nID == CommandHistoryBack ? m_historyPos > 0 : m_historyPos + 1 < static_cast<int>(m_history.size())));
}

void CComView::RenumberInstruments(const Numbering& numberOf)
{
    const auto renumber = [&numberOf](auto& list) {
        for (auto& index : list)
            index = static_cast<std::remove_reference_t<decltype(index)>>(numberOf(index));
        std::erase(list, -1);
    };
    for (int& cell : MultiCells)
        cell = numberOf(cell);
    renumber(m_history);
    m_historyPos = std::min(m_historyPos, static_cast<int>(m_history.size()) - 1);
    m_list.Renumber(numberOf);
    m_leftList.Renumber(numberOf);
    MultiListPos = std::clamp(MultiListPos, 0, std::max(0, static_cast<int>(m_list.GetRows().size()) - 1));

    SecondIndex = numberOf(SecondIndex);
    StockIndex = numberOf(StockIndex);
    m_steppedTo = numberOf(m_steppedTo);
    if (!RecordOf(StockIndex) && !IsMulti()) // the instrument is no longer listed
        OpenIndex(HasList() ? m_list.GetRows()[static_cast<size_t>(MultiListPos)] : 0);
    else if (!RecordOf(GetCurrentStock()) && !IsMulti()) // nor is the second one, whose table fills the page
        OpenIndex(StockIndex);
    UpdateTitle();
}

// ---- Lists

bool CComView::TakeDropped(int index, const Indexes& following)
{
    const CodeRecord* code = RecordOf(index);
    if (!code)
        return false;
    ShellCurrentCode = { std::string(text::Field(code->code)), code->market };
    SendMessage(WM_SHOW_SHELLCODE);
    SetMultiGpData({ .codes = following, .current = index });
    return true;
}

void CComView::SetMultiGpData(const BrowseList& list)
{
    m_list.SetList(list.codes, list.page);
    m_leftList = {};
    m_steppedTo = -1;
    MultiListPos = std::max(m_list.Hold(list.current, list.page ? list.page->firstRow : 0), 0);
}

bool CComView::SelectMultiGp(std::string_view code, int market)
{
    if (!HasList())
        return true;
    const CodeRecord* record = g_stockTable->FindCodeRecord(code, market);
    const int place = record ? m_list.Find(g_stockTable->GetGlobalIndex(record)) : -1;
    if (place >= 0)
        MultiListPos = place;
    return place >= 0;
}

bool CComView::SetCodeInMultiPage(std::string_view code, int market, int cell)
{
    const CodeRecord* record = g_stockTable->FindCodeRecord(code, market);
    if (!record || !IsMultiPage(PageMode))
        return false;
    const int index = g_stockTable->GetGlobalIndex(record);
    AutoPage = false; // he wants to see this one
    if (MultiPeriod) {
        FollowInList(*record);
        if (GetCodeGroupForTabs(index) != m_tabGroup) // other tabs wait below the single chart
            return OpenIndex(index, PageMode);
        ShowIndex(index);
        SendFlags(false);
        RepaintAll();
        UpdateTitle();
        return true;
    }
    if (!HasList())
        return false;
    if (cell < 0 || cell >= static_cast<int>(MultiCells.size()))
        cell = MultiSelIndex;
    const int place = MultiListPos + cell;
    if (place >= std::ssize(m_list.GetRows()))
        return false;
    m_list.Replace(place, index);
    const std::vector<int> before = MultiCells;
    TakeInstruments(MultiCells, MultiListPos); // where it showed already, the one that it replaces shows now
    StockIndex = MultiCells.front();
    for (int changed = 0; changed < std::ssize(MultiCells); ++changed) {
        const int now = MultiCells[static_cast<size_t>(changed)];
        if (now == before[static_cast<size_t>(changed)])
            continue;
        DropRequests(changed);
        SetUnitCode(changed, now);
        if (CUnit* unit = GetUnit(changed))
            unit->ProcessMsg(WM_PAINT, 1, 0);
    }
    return true;
}

// From a place in the list on, or in the table where there is no list.
int CComView::TakeInstruments(std::vector<int>& cells, int place) const
{
    const StoreRange range = RangeOf(StockIndex);
    const IndexList& rows = m_list.GetRows();
    const int length = HasList() ? static_cast<int>(rows.size()) : range.length;
    const int count = std::clamp(length - place, 0, static_cast<int>(cells.size()));
    for (int i = 0; i < count; ++i)
        cells[static_cast<size_t>(i)] = HasList() ? rows[static_cast<size_t>(place + i)] : range.start + place + i;
    return count;
}

int CComView::FillMultiList(std::vector<int>& cells, int count)
{
    if (count < 1 || count > UnitSlotCount)
        return 0;
    int place = StockIndex - RangeOf(StockIndex).start;
    if (HasList()) {
        const int known = m_list.Locate(m_list.Find(StockIndex));
        place = known < 0 ? MultiListPos : known;
        MultiListPos = place - place % count;
        m_list.Load(MultiListPos, count, false);
    }
    cells.assign(static_cast<size_t>(count), -1);
    const int filled = TakeInstruments(cells, place - place % count);
    MultiSelIndex = place % count;
    StockIndex = HasList() ? cells[0] : StockIndex - MultiSelIndex;
    return filled;
}

int CComView::PageList(std::vector<int>& cells, int count, bool forward, int& first)
{
    if (count < 1 || count > UnitSlotCount)
        return 0;
    int place = 0;
    if (HasList()) {
        StepList(count, forward);
        place = MultiListPos;
    } else {
        const StoreRange range = RangeOf(StockIndex);
        place = StockIndex - range.start + (forward ? count : -count);
        if (place >= range.length)
            place = 0;
        else if (place < 0)
            place = LastPageStart(range.length, count);
    }
    cells.assign(static_cast<size_t>(count), -1);
    const int filled = TakeInstruments(cells, place);
    if (filled == 0)
        return 0;
    first = cells[0];
    MultiSelIndex = 0;
    NewRequestId();
    return filled;
}

void CComView::StepList(int count, bool forward)
{
    const int length = static_cast<int>(m_list.GetRows().size());
    MultiListPos = m_list.Locate(MultiListPos);
    if (forward ? MultiListPos + count >= length : MultiListPos < count)
        m_list.Forget();
    if (forward)
        MultiListPos = MultiListPos + count < length ? MultiListPos + count : 0;
    else
        MultiListPos = MultiListPos >= count ? MultiListPos - count : LastPageStart(length, count);
    m_list.Load(MultiListPos, count, forward);
}

// ---- Quotes

void CComView::RequestPageQuotes(int channel)
{
    const bool withOthers = g_comMemory.refreshCounters[channel != 0]++ % 6 == 0;
    MainList main;
    SecondList second;
    if (IsMulti()) {
        for (const int index : MultiCells)
            AddCode(index, main, second);
    } else if (const CodeRecord* code = RecordOf(StockIndex)) {
        AddCode(StockIndex, main, second);
        AddMarketSums(StockIndex, main);
        if (StockIndex >= FirstExtendedIndex) {
            AddOverlayCodes(MainSlot, main);
            AddOverlayCodes(MainSlot, second);
            if (IsArbitrageCode(StockIndex)) {
                ArbitrageSet legs;
                for (int i = 0, count = LoadArbitragePair(legs, ArbitrageSet::Room); i < count; ++i)
                    AddCode(g_stockTable->GetCodeIndex(text::Field(legs.codes[i]), legs.markets[i]), main, second);
            }
        } else if (withOthers && !IsLocalCustomCode(code)) {
            AddOverlayCodes(MainSlot, main);
            AddOverlayCodes(MainSlot, second);
            AddRelatedShare(StockIndex, main);
        }
    }
    if (const CUnit* index = GetUnit(LowerSlot); index && IsChartPage(PageMode) && LowerOf(PageMode) == LowerIndex)
        AddCode(index->StockIndex, main, second);
    if (SecondIndex >= 0 && main.size() < MostQuotes) {
        AddCode(SecondIndex, main, second);
        if (withOthers) {
            AddOverlayCodes(SecondSlot, main);
            AddOverlayCodes(SecondSlot, second);
            AddRelatedShare(SecondIndex, main);
        }
    }
    SendQuoteRequest(channel, main, second);
}

bool IsFlowStatStale(int index, bool second)
{
    const CodeRecord* code = index >= FirstExtendedIndex ? nullptr : RecordOf(index);
    if (!code || IsLocalCustomCode(code))
        return false;
    constexpr int oldAfter = 15; // seconds
    return IsFlowStampOlder(second ? code->flowRecordTime : code->flowHeaderTime, oldAfter);
}

IndexList CComView::CollectStaleCodes(int capacity, bool second) const
{
    IndexList stale;
    const auto add = [&](int index) {
        if (static_cast<int>(stale.size()) < capacity && IsFlowStatStale(index, second))
            stale.push_back(static_cast<std::int16_t>(index));
    };
    if (IsMulti())
        std::for_each(MultiCells.begin(), MultiCells.end(), add);
    else
        add(StockIndex);
    add(SecondIndex);
    return stale;
}

void CComView::OnTimer(std::uintptr_t id)
{
    const bool isInFront = g_viewList.ActiveView() == this && IsAtRest();
    const auto toMainChart = [&] {
        if (KindOf(PageMode) == IntradayPage && GetUnit(MainSlot))
            GetUnit(MainSlot)->ProcessMsg(WM_TIMER, id, 0);
    };
    switch (id) {
    case UnitTimer5s:
    case UnitTimer1s:
    case UnitTimer25s:
    case UnitTimer1500ms: SendToUnits(WM_TIMER, id, 0); break;
    case LateQuoteTimer:
        KillTimer(id);
        SendToUnits(WM_TIMER, id);
        break;
    case AutoPageTimer:
        if (AutoPage && isInFront) {
            OnKeyDown(VK_NEXT, 1, 0);
            OnKeyUp(VK_NEXT, 1, 0);
        }
        break;
    case MainQuotesTimer:
    case SecondQuotesTimer: OnQuotesTimer(id); break;
    case IntradaySlowTimer:
        if (!IsOutsideTradeTime() && isInFront)
            toMainChart();
        break;
    case IntradayTimer: toMainChart(); break;
    case ListGridTimer:
        if (isInFront) {
            ForEachUnit([&](int slot, CUnit& unit) {
                if (UnitTypes[static_cast<size_t>(slot)] == GLHQ_UNIT && !unit.IsRectEmpty())
                    unit.ProcessMsg(WM_TIMER, ListGridTimer, 0);
            });
        }
        break;
    default: break;
    }
}

// ---- Export

void CComView::ExportPage()
{
    if (const CodeRecord* code = RecordOf(GetCurrentStock()))
        ExportUnit(GetChosenSlot(), text::Field(code->name));
}
