#include "data/grids/HqGrid.h"

#include "data/formula/signals/StrategySignals.h"
#include "data/grids/HqGridUnit.h"
#include "data/grids/TablePage.h"
#include "data/records/ExtendedMarkets.h"
#include "data/store/blocks/BlockCategories.h"
#include "data/store/table/DsMarkets.h"
#include "data/store/settings/GlobalState.h"
#include "data/store/LinkState.h"
#include "data/store/blocks/SystemBlocks.h"
#include "data/store/settings/UserSettings.h"
#include "platform/base/Text.h"

#include <algorithm>

namespace
{

// The last sort. The next grid begins with it if the user has chosen to keep his sort.
GridSort g_keptSort;

constexpr int lastSortedCategory = 18; // lists beyond it have an order of their own

bool IsImportedIndexBlock(int block)
{
    const size_t position = static_cast<size_t>(block - BlockIndex);
    return block >= BlockIndex && block < BlockComposite && position < g_indexBlocks.size()
        && text::Find(g_indexBlocks[position].name, "重点沪指") != std::string::npos;
}

} // namespace

CHqGrid::CHqGrid(CHqGridUnit& itsHost) : CGridTable(FixedColumns), host(itsHost)
{
    if (g_settings.keepSort)
        m_sort = g_keptSort;
}

CHqGrid::~CHqGrid()
{
    if (g_settings.keepSort && category <= lastSortedCategory)
        g_keptSort = m_sort;
}

// ---- Categories

bool CHqGrid::IsLinkUp() const { return (category >= CategoryExtended ? g_bDsConnected : g_bHqConnected) != 0; }

int CHqGrid::MarketNumber() const
{
    const size_t position = static_cast<size_t>(category - CategoryExtended);
    return category >= CategoryExtended && position < g_dsMarkets.size() ? g_dsMarkets[position].market : -1;
}

bool CHqGrid::IsHongKongWarrants() const
{
    constexpr int firstWarrants = 3521;
    constexpr int lastWarrants = 3524;
    return category == CategoryLinks || MarketNumber() == HongKongWarrantMarket
        || (blockIndex >= firstWarrants && blockIndex <= lastWarrants);
}

bool CHqGrid::HasExtendedRows() const
{
    return std::ranges::any_of(rowOrder, [](int stock) { return stock >= FirstExtendedIndex; });
}

int CHqGrid::ChooseKind() const
{
    int kind = MixedKind;
    if (!g_state.hasExtendedMarkets)
        kind = IsImportedIndexBlock(blockIndex) ? ImportedIndexKind : SharesKind;
    else if (category >= CategoryExtended) {
        // The market list says it; where it doesn't, the instruments' class has the same numbers.
        const size_t position = static_cast<size_t>(category - CategoryExtended);
        kind = position < g_dsMarkets.size() ? g_dsMarkets[position].kind : int { WorldIndexKind };
        const CodeRecord* first = kind || rowOrder.empty() ? nullptr : g_stockTable->GetCodeRecord(rowOrder.front());
        if (first)
            kind = first->kind;
    } else if (category == CategoryLinks)
        kind = HongKongKind;
    else if (category >= 0 && !IsSpecialCategory(category))
        kind = SharesKind;
    else if (blockIndex >= BlockHongKong)
        kind = HongKongKind;
    else if (blockIndex >= BlockExtended)
        kind = GetDsCategoryClass(blockIndex - BlockExtended);
    else if (IsImportedIndexBlock(blockIndex))
        kind = ImportedIndexKind;
    if (kind == MixedKind && !HasExtendedRows())
        kind = SharesKind;
    if (kind != MixedKind && kind != SharesKind)
        return kind;

    if (statModeDay)
        return FlowDayKind;
    if (statModeMultiDay)
        return FlowManyDaysKind;
    if (statModeBook)
        return OrderBookKind;
    switch (category) {
    case CategoryHShares: return columnSet == QuoteSet ? PairsKind : kind;
    case CategoryFlowScreen:
    case CategoryFlowTop:
    case CategorySignal0:
    case CategorySignal1:
    case CategorySignal2:
    case CategorySignal3:
    case CategorySignal4:
    case CategorySignal5: return ModelKind;
    case CategoryPool: return PoolKind;
    case CategoryStrategy: return StrategyKind;
    default: return kind;
    }
}

void CHqGrid::BuildTabs(int wantedBlock, int wantedCategory)
{
    if (wantedCategory >= CategoryExtended && !g_state.hasExtendedMarkets)
        return;
    if (wantedCategory == CategoryBlocks && wantedBlock == -1)
        return;
    if (host.IsSingleRow() && wantedCategory != CategoryBlocks && wantedCategory < CategoryExtended) { // its tab would no longer be true
        wantedCategory = category;
        wantedBlock = blockIndex;
    }
    if (!m_around.signalDate)
        m_around.signalDate = CStrategySignals::GetSignalDate();
    const int selected = wantedCategory == category && wantedBlock == blockIndex ? GetCurrentStock() : -1;
    category = wantedCategory;
    blockIndex = category == CategoryBlocks ? wantedBlock : -1;
    rowOrder = GetCategoryCodes(blockIndex, category, GridRowMaximum, m_around.signalDate);
    naturalOrder = rowOrder;
    KeepSelected(selected);
    m_around.category = category;
    gridKind = ChooseKind();
    ahMode = gridKind == PairsKind;
    m_around.withDays = gridKind == FlowManyDaysKind;
    m_around.isOfFutures = gridKind == FuturesKind;
    m_hasLongNames = std::any_of(rowOrder.begin(), rowOrder.end(), IsLongNameDsCode);
    m_shown.clear();
    if (selected < 0)
        marks.clear();
    BuildStrip();
    ReloadColumns();
    Changed();
}

void CHqGrid::ReloadColumns()
{
    columnIds = ChooseColumns(GetColumnChoice());
    twoLineHeader = std::any_of(columnIds.begin(), columnIds.end(),
        [](int column) { return text::Find(GetGridColumnTitle(column), GroupMark) != std::string::npos; });
    firstColumn = std::clamp(firstColumn, 0, std::max(0, GetScrollColumnCount() - 1));
    if (!HasColumn(m_sort.column)) {
        SetSortColumn(CodeColumn);
        SortRows();
    }
}

void CHqGrid::ApplyCategorySwitch(const GridSort* sort)
{
    const bool keepsOwnSort = category == CategoryStrategy || category == CategorySignal0 || category == CategoryFlowScreen
        || category == CategoryFlowTop || category == CategoryBlockIndexes;
    if (sort)
        SetSortColumn(sort->column, sort->descending);
    else if (focusColumnMode)
        SetSortColumn(ChangeColumn);
    else if (!(keepsOwnSort && columnSet == lastColumnSet) && !(g_settings.keepSort && category <= lastSortedCategory))
        SetSortColumn(CodeColumn);
    lastColumnSet = columnSet;
    if (currentRow >= GetRowCount())
        currentRow = firstRow = 0;
    if (HasFlowStatistics())
        QueueMarketRefresh(false);
    SortRows();
    if (m_sort.IsOn() && IsSpecialCategory(category) && IsLinkUp())
        host.QueueRefresh(rowOrder);
    if (GetAhMode())
        QueueRelatedHkRefresh();
    if (CountStatisticsRows())
        QueueStatisticsRefresh();
    Redraw();
}

void CHqGrid::SetCategoryValues(int itsCategory, int itsBlock)
{
    category = itsCategory;
    blockIndex = itsBlock;
}

void CHqGrid::SetModes(bool ofDay, bool ofManyDays, bool ofBook)
{
    statModeDay = ofDay;
    statModeMultiDay = ofManyDays;
    statModeBook = ofBook;
}

// No title would say by what the rows are sorted if its column didn't show.
void CHqGrid::SetSortColumn(int column, bool descending)
{
    m_sort = column != CodeColumn && HasColumn(column) ? GridSort { column, descending } : GridSort();
    Changed();
}

void CHqGrid::SetFocusColumnMode(bool isOn)
{
    focusColumnMode = isOn;
    if (isOn)
        SetSortColumn(ChangeColumn);
}

bool CHqGrid::HasColumn(int column) const { return std::find(columnIds.begin(), columnIds.end(), column) != columnIds.end(); }

// ---- Rows

IndexList CHqGrid::GetStockList(bool allRows) const
{
    IndexList found;
    const int end = allRows ? GetRowCount() : std::min(firstRow + pageRows, GetRowCount());
    std::copy_if(rowOrder.begin() + (allRows ? 0 : firstRow), rowOrder.begin() + end, std::back_inserter(found),
        [](int stock) { return stock >= 0; });
    return found;
}

int CHqGrid::GetCurrentStock() const
{
    return currentRow >= 0 && currentRow < GetRowCount() ? rowOrder[static_cast<size_t>(currentRow)] : -1;
}

bool CHqGrid::SelectStock(int stock, bool onlyVisible)
{
    const auto found = std::find(rowOrder.begin(), rowOrder.end(), stock);
    const int row = static_cast<int>(found - rowOrder.begin());
    if (found == rowOrder.end() || stock < 0 || (onlyVisible && !IsInSight(row)))
        return false;
    MoveTo(row);
    return true;
}

void CHqGrid::ResetPosition()
{
    currentRow = firstRow = firstColumn = 0;
    m_isChosen = m_isRowGuessed = false;
    Changed();
}

void CHqGrid::ShowFinanceColumns()
{
    const auto found = std::find(columnIds.begin(), columnIds.end(), FinanceColumn);
    if (found == columnIds.end())
        return;
    const int finance = std::min(static_cast<int>(found - columnIds.begin()) - FixedColumns, GetLastFirstColumn());
    SetFirstColumn(firstColumn == finance ? 0 : finance);
}

GridRowList CHqGrid::GetRowListInfo() const
{
    GridRowList list;
    list.isValid = true;
    list.category = category;
    list.block = blockIndex;
    list.sortColumn = m_sort.column;
    list.firstRow = firstRow;
    list.rowCount = GetRowCount();
    list.pageRows = list.fullPageRows = pageRows;
    list.sortState = !m_sort.IsOn() ? 0 : m_sort.descending ? 1 : 2;
    list.rows = rowOrder;
    return list;
}

// After a new login the instruments may have other numbers.
void CHqGrid::Renumber(const std::function<int(int before)>& numberOf)
{
    for (IndexList* list : { &rowOrder, &naturalOrder, &marks }) {
        for (std::int16_t& stock : *list)
            stock = static_cast<std::int16_t>(numberOf(stock));
    }
    std::erase(marks, -1);
}

// When rows change places, the chosen instrument stays selected, also out of sight: the next order or alarm is for that one.
void CHqGrid::KeepSelected(int stock)
{
    const int before = currentRow;
    const auto found = std::find(rowOrder.begin(), rowOrder.end(), stock);
    if (m_isChosen && stock >= 0 && found != rowOrder.end())
        currentRow = static_cast<int>(found - rowOrder.begin());
    currentRow = std::clamp(currentRow, 0, std::max(0, GetRowCount() - 1));
    if (IsInSight(before) && !IsInSight(currentRow))
        m_leftRow = before;
}
