/*
 * Keeps the rows, the columns and the sort of a grid for one category or block. BuildTabs reads
 * the instruments, puts them in as rows, derives the kind of grid and has the columns chosen;
 * ApplyCategorySwitch then settles the sort and queues the figures it needs, so it belongs after
 * BuildTabs. Rows are numbers into the stock table, while the mark is a row, so TakeRows looks its
 * instrument up again whenever it puts in new rows. The rest moves the mark and exchanges the list
 * with charts that step through it.
 */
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
#include <utility>

namespace
{

// The last sort. The next grid begins with it if the user has chosen to keep his sort.
GridSort g_keptSort;

constexpr int lastSortedCategory = 18; // lists beyond it have an order of their own

bool IsImportedIndexBlock(int block)
{
    // For a block below BlockIndex the subtraction wraps to a huge number, which does no harm: the
    // tests in the return come before the access. BlockIndex itself gives position 0.
    const size_t position = static_cast<size_t>(block - BlockIndex);
    return block >= BlockIndex && block < BlockComposite && position < g_indexBlocks.size()
        && text::Find(g_indexBlocks[position].name, "重点沪指") != std::string::npos;
}

} // namespace

CHqGrid::CHqGrid(CHqGridUnit& itsHost) : CGridTable(FixedColumns), m_host(itsHost), m_pages(itsHost)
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
    // The category carries the place in the market list: CategoryExtended + 2 means
    // g_dsMarkets[2]. Other categories, and places beyond the list, give -1.
    const size_t position = static_cast<size_t>(m_category - CategoryExtended);
    return m_category >= CategoryExtended && position < g_dsMarkets.size() ? g_dsMarkets[position].market : -1;
}

bool CHqGrid::IsHongKongWarrants() const
{
    constexpr int firstWarrants = 3521;
    constexpr int lastWarrants = 3524;
    return m_category == CategoryLinks || MarketNumber() == HongKongWarrantMarket || (m_block >= firstWarrants && m_block <= lastWarrants);
}

bool CHqGrid::HasExtendedRows() const
{
    return std::ranges::any_of(m_rows, [](int stock) { return stock >= FirstExtendedIndex; });
}

// First the category or block decides, and a kind of its own, such as Hong Kong, is final. Only
// mixed lists and shares go on to the second half, where columns of order flow come before what
// the category would choose. It reads m_rows, so the new rows must be in place.
int CHqGrid::ChooseKind() const
{
    int kind = MixedKind;
    if (!g_state.hasExtendedMarkets)
        kind = IsImportedIndexBlock(m_block) ? ImportedIndexKind : SharesKind;
    else if (m_category >= CategoryExtended) {
        // The market list says it; where it doesn't, the instruments' class has the same numbers.
        const size_t position = static_cast<size_t>(m_category - CategoryExtended);
        kind = position < g_dsMarkets.size() ? g_dsMarkets[position].kind : int { WorldIndexKind };
        // Only a kind of 0 sends the question to the first row's instrument; an empty list leaves
        // it at 0.
        const CodeRecord* first = kind || m_rows.empty() ? nullptr : g_stockTable->GetCodeRecord(m_rows.front());
        if (first)
            kind = first->kind;
    } else if (m_category == CategoryLinks)
        kind = HongKongKind;
    else if (m_category >= 0 && !IsSpecialCategory(m_category))
        kind = SharesKind;
    else if (m_block >= BlockHongKong)
        kind = HongKongKind;
    else if (m_block >= BlockExtended)
        kind = GetDsCategoryClass(m_block - BlockExtended);
    else if (IsImportedIndexBlock(m_block))
        kind = ImportedIndexKind;
    if (kind == MixedKind && !HasExtendedRows())
        kind = SharesKind;
    if (kind != MixedKind && kind != SharesKind)
        return kind;

    if (m_flowKind != SharesKind)
        return m_flowKind;
    switch (m_category) {
    case CategoryHShares: return m_columnSet == QuoteSet ? PairsKind : kind;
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
    if (m_host.IsSingleRow() && wantedCategory != CategoryBlocks && wantedCategory < CategoryExtended) { // its tab would no longer be true
        wantedCategory = m_category;
        wantedBlock = m_block;
    }
    if (!m_around.signalDate)
        m_around.signalDate = CStrategySignals::GetSignalDate();
    // The block counts within CategoryBlocks alone; elsewhere m_block is -1. A mere reload of the
    // same list keeps the position and the marks.
    const bool isOther = wantedCategory != m_category || (m_category == CategoryBlocks && wantedBlock != m_block);
    m_category = wantedCategory;
    m_block = m_category == CategoryBlocks ? wantedBlock : -1;
    IndexList listed = GetCategoryCodes(m_block, m_category, GridRowMaximum, m_around.signalDate);
    // KeepCurrent compares with the old natural order and the old kind, so it has to run before
    // both are replaced.
    m_goneStock = isOther ? -1 : KeepCurrent(listed);
    m_naturalOrder = std::move(listed);
    // Read from the old rows and position, thus before ResetPosition and TakeRows. Another
    // category looks for the same instrument; a reload takes the nearest that is left.
    const int selected = isOther ? GetCurrentStock() : GetNearestStock(m_naturalOrder);
    if (isOther)
        ResetPosition();
    TakeRows(m_naturalOrder, selected);
    m_around.category = m_category;
    m_kind = ChooseKind();
    m_hasPairs = m_kind == PairsKind;
    m_around.withDays = m_kind == FlowManyDaysKind;
    m_around.isOfFutures = m_kind == FuturesKind;
    m_hasLongNames = std::any_of(m_rows.begin(), m_rows.end(), IsLongNameDsCode);
    m_shown.clear();
    if (isOther) {
        m_marks.clear();
        m_nextPart = 0;
    }
    constexpr int narrow = 450;
    m_strip.Build(m_category, m_host.IsEmbedded() && m_rect.Width() < narrow);
    m_stripHeight = m_strip.GetHeight();
    ReloadColumns();
}

void CHqGrid::ReloadColumns()
{
    m_columns = ChooseColumns(GetColumnChoice());
    m_hasTwoLines = std::any_of(m_columns.begin(), m_columns.end(),
        [](int column) { return text::Find(GetGridColumnTitle(column), GroupMark) != std::string::npos; });
    // With 5 scrolling columns a first column of 7 becomes 4. Without any, the inner maximum lifts
    // -1 to 0, as std::clamp needs an upper bound that isn't below the lower.
    m_firstColumn = std::clamp(m_firstColumn, 0, std::max(0, GetScrollColumnCount() - 1));
    if (!HasColumn(m_sort.column)) {
        SetSortColumn(CodeColumn);
        SortRows();
    }
}

void CHqGrid::ApplyCategorySwitch(const GridSort* sort)
{
    constexpr int statisticsIndexes = 5; // of the choices above the block indexes: other instruments, no smaller list of the same
    const bool keepsOwnSort = m_category == CategoryStrategy || m_category == CategorySignal0 || m_category == CategoryFlowScreen
        || m_category == CategoryFlowTop || (m_category == CategoryBlockIndexes && g_state.specialIndexSet != statisticsIndexes);
    // A sort that is handed in wins, then the fixed one by rise. Otherwise the present sort stays
    // for a list with its own order whose column set is unchanged, or by the user's setting up to
    // category 18; all else falls back to the natural order.
    if (sort)
        SetSortColumn(sort->column, sort->descending);
    else if (m_isAlwaysByRise)
        SetSortColumn(ChangeColumn);
    else if (!(keepsOwnSort && m_columnSet == m_lastColumnSet) && !(g_settings.keepSort && m_category <= lastSortedCategory))
        SetSortColumn(CodeColumn);
    m_lastColumnSet = m_columnSet;
    if (HasFlowStatistics())
        QueueMarketRefresh(false);
    SortRows();
    if (IsSortedByAllQuotes())
        m_host.QueueRefresh(m_rows);
    if (GetAhMode())
        QueueRelatedHkRefresh();
    if (CountStatisticsRows())
        QueueStatisticsRefresh();
    Redraw();
}

void CHqGrid::SetCategoryValues(int itsCategory, int itsBlock)
{
    m_category = itsCategory;
    m_block = itsBlock;
}

// No title would say by what the rows are sorted if its column didn't show.
void CHqGrid::SetSortColumn(int column, bool descending)
{
    // CodeColumn stands for the natural order, so it gives an empty sort, as does a column that
    // isn't shown.
    m_sort = column != CodeColumn && HasColumn(column) ? GridSort { column, descending } : GridSort();
}

void CHqGrid::SetFocusColumnMode(bool isOn)
{
    m_isAlwaysByRise = isOn;
    if (isOn)
        SetSortColumn(ChangeColumn);
}

bool CHqGrid::HasColumn(int column) const { return std::find(m_columns.begin(), m_columns.end(), column) != m_columns.end(); }

// ---- Rows

IndexList CHqGrid::GetStockList(bool allRows) const
{
    IndexList found;
    // The last shown row is itself included, hence the 1: rows 20 to 39 end at 40. Empty rows are
    // left out, so fewer than 20 may come back.
    const int end = allRows ? GetRowCount() : m_position.GetLastShown() + 1;
    std::copy_if(m_rows.begin() + (allRows ? 0 : GetFirstRow()), m_rows.begin() + end, std::back_inserter(found),
        [](int stock) { return stock >= 0; });
    return found;
}

int CHqGrid::GetCurrentStock() const { return m_rows.empty() ? -1 : m_rows[static_cast<size_t>(m_position.GetCurrent())]; }

bool CHqGrid::IsInCurrentRow(int stock) const
{
    const CodeRecord* current = g_stockTable->GetCodeRecord(GetCurrentStock());
    const CodeRecord* related = current && m_hasPairs ? FindRelatedHkCodeRecord(current) : nullptr;
    return current && (stock == GetCurrentStock() || (related && stock == g_stockTable->GetGlobalIndex(related)));
}

// Held shares and signals go without the user. The one that he has gone to stays until he goes on: the next order is for it.
int CHqGrid::KeepCurrent(IndexList& listed) const
{
    const bool changesByItself = m_category == CategoryTradeCache || m_kind == ModelKind;
    const int stock = changesByItself && IsRowChosen() ? GetCurrentStock() : -1;
    if (stock < 0 || std::ranges::find(listed, stock) != listed.end())
        return -1;
    // It goes back to its old place, or to the end of a list that has become shorter: from place 4
    // into a list of 3 it goes to place 3.
    const auto place = std::ranges::find(m_naturalOrder, stock) - m_naturalOrder.begin();
    listed.insert(listed.begin() + std::min(place, std::ssize(listed)), static_cast<std::int16_t>(stock));
    return stock;
}

// The marked one, or its neighbour where it is no longer among these.
int CHqGrid::GetNearestStock(const IndexList& remaining) const
{
    // Searches downwards from the mark, then upwards. With rows 10, 11, 12, 13 and the mark on 12,
    // the remaining 10 and 13 give 13, while 10 and 11 give 11.
    const auto current = m_rows.begin() + m_position.GetCurrent();
    const auto next = std::find_first_of(current, m_rows.end(), remaining.begin(), remaining.end());
    if (next != m_rows.end())
        return *next;
    const auto last = std::find_first_of(std::make_reverse_iterator(current), m_rows.rend(), remaining.begin(), remaining.end());
    return last == m_rows.rend() ? -1 : *last;
}

int CHqGrid::FindRow(int stock) const
{
    // Empty rows hold negative numbers, so a search for -1 would find one of them; it is refused
    // beforehand.
    const auto found = stock < 0 ? m_rows.end() : std::find(m_rows.begin(), m_rows.end(), stock);
    return found == m_rows.end() ? -1 : static_cast<int>(found - m_rows.begin());
}

// The mark stays with the selected instrument, if the user has gone to it.
void CHqGrid::TakeRows(IndexList rows, int selected)
{
    m_rows = std::move(rows);
    // HasStock looks into m_rows, so the new rows must be in before marks are dropped. Likewise
    // the position needs its new count before it follows a row.
    std::erase_if(m_marks, [this](int stock) { return !HasStock(stock); });
    m_isPageTold = false;
    m_position.SetCount(GetRowCount());
    m_position.Follow(FindRow(selected));
}

bool CHqGrid::SelectStock(int stock, bool onlyVisible)
{
    const int row = FindRow(stock);
    if (row < 0 || (onlyVisible && !m_position.IsInSight(row)))
        return false;
    MoveTo(row);
    return true;
}

// The user has turned to it elsewhere: marks that he had set were for what he has left.
bool CHqGrid::TurnTo(int stock, bool onlyVisible)
{
    // Taken before SelectStock moves the mark, after which the answer would be yes each time.
    const bool wasCurrent = stock == GetCurrentStock();
    if (!SelectStock(stock, onlyVisible))
        return false;
    if (!wasCurrent)
        ClearMarks();
    return true;
}

void CHqGrid::Leave()
{
    m_marks.clear();
    m_isRowGuessed = false;
    m_position.Leave();
}

void CHqGrid::StayWithCurrent()
{
    m_isRowGuessed = false;
    m_position.Stay();
}

// In a list that the host sorts, others may have passed the instrument since the user left it, or since the charts asked for its row.
void CHqGrid::GoOnFrom(int stock, const GridRowList& stepped)
{
    if (FindRow(stock) < 0 && IsStockChosen())
        stock = GetCurrentStock();
    if (FindRow(stock) < 0)
        return m_position.ComeBack();
    if (KnowsOnlyRowsInSight()) {
        GridRowList list = GetRowListInfo();
        const auto last = std::ranges::find(stepped.rows, stock);
        const bool isInCharts = last != stepped.rows.end();
        // The charts' list may be newer than this one, so its row is the better guess where it has
        // the instrument.
        const int row = isInCharts ? static_cast<int>(last - stepped.rows.begin()) : FindRow(stock);
        // Without an answer the present rows still serve if the charts stepped to the instrument
        // or the mark is already on it.
        if (!m_pages.FetchRowOf(stock, row, m_around, list) && !isInCharts && stock != GetCurrentStock())
            return; // it may stand anywhere
        TakeRows(std::move(list.rows), GetCurrentStock());
    }
    const bool isInSight = m_position.IsInSight(FindRow(stock));
    SelectStock(stock);
    // With the mark on row 100 and room for 30 rows, row 85 comes first, unless the last possible
    // first row is smaller.
    if (!isInSight) // in the middle it stays in sight, though the next reply may move it again
        SetFirstRow(std::min(m_position.GetCurrent() - m_position.GetRoom() / 2, m_position.GetLastFirst()));
}

void CHqGrid::ResetPosition()
{
    m_position.Begin();
    m_firstColumn = 0;
    m_isRowGuessed = false;
}

void CHqGrid::ShowFinanceColumns()
{
    const auto found = std::find(m_columns.begin(), m_columns.end(), FinanceColumn);
    if (found == m_columns.end())
        return;
    // m_firstColumn doesn't count the 2 fixed columns: place 12 gives 10, or 8 if scrolling ends
    // there. The comparison below uses the limited value, so a second call leads back to 0 even
    // then.
    const int finance = std::min(static_cast<int>(found - m_columns.begin()) - FixedColumns, GetLastFirstColumn());
    SetFirstColumn(m_firstColumn == finance ? 0 : finance);
}

GridRowList CHqGrid::GetRowListInfo() const
{
    GridRowList list;
    list.isValid = true;
    list.category = m_category;
    list.block = m_block;
    list.sortColumn = m_sort.column;
    list.firstRow = GetFirstRow();
    list.rowCount = GetRowCount();
    list.pageRows = GridPageMaximum;
    list.fullPageRows = m_isPageTold ? m_position.GetShown() : 0;
    // 0 is the natural order, 1 descending, 2 ascending.
    list.sortState = !m_sort.IsOn() ? 0 : m_sort.descending ? 1 : 2;
    list.rows = m_rows;
    return list;
}

// After a new login the instruments may have other numbers.
void CHqGrid::Renumber(const std::function<int(int before)>& numberOf)
{
    for (IndexList* list : { &m_rows, &m_naturalOrder, &m_marks }) {
        for (std::int16_t& stock : *list)
            stock = static_cast<std::int16_t>(numberOf(stock));
    }
    // An instrument that has no number now loses its mark, but its row stays as -1, so the other
    // rows keep their places.
    std::erase(m_marks, -1);
}
