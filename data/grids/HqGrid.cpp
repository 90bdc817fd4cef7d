#include "data/grids/HqGrid.h"

#include "data/grids/HqGridUnit.h"
#include "data/store/BlockCategories.h"
#include "data/store/DsMarkets.h"
#include "data/store/GlobalState.h"
#include "data/store/LinkState.h"
#include "data/store/SystemBlocks.h"
#include "data/store/UserSettings.h"
#include "platform/base/Text.h"

#include <algorithm>

namespace
{

// Kept for the next grid where the user wants his order to stay.
GridSort g_keptSort;

constexpr int lastSortedCategory = 18; // lists beyond it have an order of their own

bool HasExtended(const IndexList& rows)
{
    return std::any_of(rows.begin(), rows.end(), [](int stock) { return stock >= FirstExtendedIndex; });
}

bool IsImportedIndexBlock(int block)
{
    const size_t position = static_cast<size_t>(block - BlockIndex);
    return block >= BlockIndex && block < BlockComposite && position < g_indexBlocks.size() && text::Find(g_indexBlocks[position].name, "重点沪指") != std::string::npos;
}

} // namespace

CHqGrid::CHqGrid(CHqGridUnit& host) : m_host(host)
{
    if (g_settings.keepSort)
        m_sort = g_keptSort;
}

CHqGrid::~CHqGrid()
{
    if (g_settings.keepSort && m_category <= lastSortedCategory)
        g_keptSort = m_sort;
}

// ---- Categories

bool CHqGrid::IsLinkUp() const { return (m_category >= CategoryExtended ? g_bDsConnected : g_bHqConnected) != 0; }

int CHqGrid::MarketNumber() const
{
    const size_t position = static_cast<size_t>(m_category - CategoryExtended);
    return m_category >= CategoryExtended && position < g_dsMarkets.size() ? g_dsMarkets[position].market : -1;
}

bool CHqGrid::IsHongKongWarrants() const
{
    constexpr int firstWarrants = 3521;
    constexpr int lastWarrants = 3524;
    constexpr int warrantMarket = 32;
    return m_category == CategoryLinks || MarketNumber() == warrantMarket || (m_block >= firstWarrants && m_block <= lastWarrants);
}

int CHqGrid::ChooseKind() const
{
    int kind = MixedKind;
    if (!g_state.hasExtendedMarkets)
        kind = IsImportedIndexBlock(m_block) ? ImportedIndexKind : SharesKind;
    else if (m_category >= CategoryExtended) {
        // The market list says it; where it doesn't, the instruments' class has the same numbers.
        const size_t position = static_cast<size_t>(m_category - CategoryExtended);
        kind = position < g_dsMarkets.size() ? g_dsMarkets[position].reserved0 : int { WorldIndexKind };
        const CodeRecord* first = kind || m_rows.empty() ? nullptr : g_stockTable->GetCodeRecord(m_rows.front());
        if (first)
            kind = first->kind;
    } else if (m_category == CategoryLinks)
        kind = HongKongKind;
    else if (m_category >= 0 && !IsSpecialCategory(m_category))
        kind = SharesKind;
    else if (m_block >= BlockHongKong)
        kind = HongKongKind;
    else if (m_block >= BlockExtended) {
        constexpr int kinds[DsCategoryCount] = { 5, 5, 5, 5, 3, 3, 3, 3, 4, 4, 5, 5, 3, 3, 1 };
        kind = m_block - BlockExtended < DsCategoryCount ? kinds[m_block - BlockExtended] : SharesKind;
    } else if (IsImportedIndexBlock(m_block))
        kind = ImportedIndexKind;
    if (kind == MixedKind && !HasExtended(m_rows))
        kind = SharesKind;
    if (kind != MixedKind && kind != SharesKind)
        return kind;

    switch (m_columnSet) {
    case 3: return FlowDayKind;
    case 5: return FlowManyDaysKind;
    case 4: return OrderBookKind;
    default: break;
    }
    switch (m_category) {
    case CategoryHShares: return m_columnSet == 0 ? PairsKind : kind;
    case 23: case 24: case 25: case 26: case 28: case 29: case 30: case 31: return ModelKind;
    case 27: return PoolKind;
    case CategoryStrategy: return StrategyKind;
    default: return kind;
    }
}

void CHqGrid::BuildTabs(int block, int category)
{
    if (category >= CategoryExtended && !g_state.hasExtendedMarkets)
        return;
    if (category == CategoryBlocks && block == -1)
        return;
    if (!m_around.strategyDate && g_gridSignals.strategyDate)
        m_around.strategyDate = g_gridSignals.strategyDate();
    const int selected = category == m_category && block == m_block ? GetCurrentStock() : -1;
    m_category = category;
    m_block = category == CategoryBlocks ? block : -1;
    m_rows = GetCategoryCodes(m_block, m_category, GridRowMaximum, m_around.strategyDate);
    m_naturalRows = m_rows;
    KeepSelected(selected);
    m_around.category = m_category;
    m_kind = ChooseKind();
    m_around.withDays = m_kind == FlowManyDaysKind;
    m_hasLongNames = std::any_of(m_rows.begin(), m_rows.end(), [](int stock) {
        constexpr size_t shortName = 8;
        const char* name = stock >= FirstExtendedIndex ? g_stockTable->GetNameByIndex(stock) : nullptr;
        return name && std::string_view(name).size() > shortName;
    });
    m_shown.clear();
    if (selected < 0)
        m_marks.clear();
    BuildStrip();
    ReloadColumns();
    Changed();
}

void CHqGrid::ReloadColumns()
{
    m_columns = ChooseColumns(GetColumnChoice());
    m_hasTwoLineHeader = std::any_of(m_columns.begin(), m_columns.end(), [](int column) { return text::Find(GetGridColumnTitle(column), GroupMark) != std::string::npos; });
    m_firstColumn = std::clamp(m_firstColumn, 0, std::max(0, GetScrollColumnCount() - 1));
}

void CHqGrid::ApplyCategorySwitch(const GridSort* sort)
{
    const bool keepsOwnSort = m_category == CategoryStrategy || m_category == CategorySignal0 || m_category == CategoryFlowScreen || m_category == CategoryFlowTop
        || m_category == CategoryBlockIndexes;
    if (sort)
        m_sort = *sort;
    else if (!(keepsOwnSort && m_columnSet == m_lastColumnSet) && !(g_settings.keepSort && m_category <= lastSortedCategory))
        m_sort = {};
    if (!HasColumn(m_sort.column))
        m_sort = {};
    m_lastColumnSet = m_columnSet;
    if (m_currentRow >= GetRowCount())
        m_currentRow = m_firstRow = 0;
    SortRows();
    if (m_sort.IsOn() && IsSpecialCategory(m_category) && IsLinkUp())
        m_host.QueueRefresh(m_rows);
    if (HasPairs())
        QueuePairs();
    Redraw();
}

bool CHqGrid::HasColumn(int column) const { return std::find(m_columns.begin(), m_columns.end(), column) != m_columns.end(); }

// ---- Rows

IndexList CHqGrid::GetVisibleStocks() const
{
    IndexList found;
    for (int row = m_firstRow; row < std::min(m_firstRow + m_pageRows, GetRowCount()); ++row) {
        if (m_rows[static_cast<size_t>(row)] >= 0)
            found.push_back(m_rows[static_cast<size_t>(row)]);
    }
    return found;
}

int CHqGrid::GetCurrentStock() const { return m_currentRow >= 0 && m_currentRow < GetRowCount() ? m_rows[static_cast<size_t>(m_currentRow)] : -1; }

bool CHqGrid::SelectStock(int stock, bool onlyVisible)
{
    const auto found = std::find(m_rows.begin(), m_rows.end(), stock);
    const int row = static_cast<int>(found - m_rows.begin());
    if (found == m_rows.end() || stock < 0 || (onlyVisible && (row < m_firstRow || row >= m_firstRow + m_pageRows)))
        return false;
    MoveTo(row);
    return true;
}

void CHqGrid::ResetPosition()
{
    m_currentRow = m_firstRow = m_firstColumn = 0;
    m_isChosen = false;
    Changed();
}

void CHqGrid::SetFirstRow(int row)
{
    row = std::clamp(row, 0, std::max(0, GetRowCount() - 1));
    if (row == m_firstRow)
        return;
    m_firstRow = row;
    Changed();
    Redraw();
}

void CHqGrid::SetFirstColumn(int column)
{
    column = std::clamp(column, 0, std::max(0, GetScrollColumnCount() - 1));
    if (column == m_firstColumn)
        return;
    m_firstColumn = column;
    Redraw();
}

void CHqGrid::ShowFinanceColumns()
{
    const auto found = std::find(m_columns.begin(), m_columns.end(), FinanceColumn);
    if (found == m_columns.end())
        return;
    const int finance = static_cast<int>(found - m_columns.begin()) - FixedColumns;
    SetFirstColumn(m_firstColumn == finance ? 0 : finance);
}

GridRowList CHqGrid::GetRowListInfo() const
{
    GridRowList list;
    list.isValid = true;
    list.category = m_category;
    list.block = m_block;
    list.sortColumn = m_sort.column;
    list.firstRow = m_firstRow;
    list.rowCount = GetRowCount();
    list.pageRows = list.fullPageRows = m_pageRows;
    list.sortState = !m_sort.IsOn() ? 0 : m_sort.descending ? 1 : 2;
    list.rows = m_rows;
    return list;
}

// Where rows change places, a chosen instrument stays selected while it can be seen.
void CHqGrid::KeepSelected(int stock)
{
    const auto found = std::find(m_rows.begin(), m_rows.end(), stock);
    const int now = static_cast<int>(found - m_rows.begin());
    if (m_isChosen && stock >= 0 && found != m_rows.end() && now >= m_firstRow && now < m_firstRow + std::max(m_pageRows, 1))
        m_currentRow = now;
    m_currentRow = std::clamp(m_currentRow, 0, std::max(0, GetRowCount() - 1));
}
