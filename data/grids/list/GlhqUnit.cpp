#include "data/grids/list/GlhqUnit.h"

#include "data/bridge/ModuleServices.h"
#include "data/grids/GridColumns.h"
#include "data/grids/GridSort.h"
#include "data/grids/OwnBlock.h"
#include "data/ids/GridCommands.h"
#include "data/pages/PageServices.h"
#include "data/pages/UnitView.h"
#include "data/quote/RefreshQueue.h"
#include "data/store/LinkRules.h"
#include "data/store/LinkState.h"
#include "data/store/blocks/BlockCategories.h"
#include "data/store/settings/GlobalState.h"
#include "data/store/table/Instruments.h"
#include "platform/base/Text.h"

#include <algorithm>

namespace
{

const UnitClass<CGlhqUnit> registered(GLHQ_UNIT);

constexpr std::int16_t quoteColumns[] = {
    NameColumn, ChangeColumn, LastColumn, SpeedColumn, VolumeRatioColumn, PriceChangeColumn, VolumeColumn, TurnoverColumn,
    CurrentVolumeColumn, AmountColumn, FloatValueColumn, BidColumn, AskColumn, OpenColumn, PrevCloseColumn, HighColumn, LowColumn,
    AmplitudeColumn,
};
constexpr std::int16_t warrantColumns[] = {
    NameColumn, ChangeColumn, LastColumn, VolumeColumn, SpeedColumn, CodeColumn, WarrantTypeColumn, ExerciseStyleColumn,
    ExercisePriceColumn, ExerciseRatioColumn, WarrantListingDateColumn, LastWarrantDateColumn, ExpiryDateColumn, IssuedSharesColumn,
    CallPriceColumn, AmplitudeColumn, CurrentVolumeColumn, OpenColumn, PrevCloseColumn,
};
constexpr std::int16_t positionColumns[] = {
    NameColumn, AvailableColumn, BoughtColumn, SoldColumn, BuyOrdersColumn, SellOrdersColumn, CostColumn, ChangeColumn, LastColumn,
    CurrentVolumeColumn, TurnoverColumn,
};
constexpr std::int16_t accountColumns[] = {
    AccountColumn, BalanceColumn, HeldColumn, AvailableColumn, BoughtColumn,
};
constexpr std::int16_t orderColumns[] = {
    NameColumn, OrderTimeColumn, SideColumn, OrderedColumn, OrderPriceColumn, FillTimeColumn, FilledColumn, WithdrawnColumn,
    AccountColumn,
};
constexpr std::int16_t holdingColumns[] = {
    CodeColumn, NameColumn, FundValueColumn, FundPartColumn, FundSharesColumn, FundSharesBeforeColumn, IndustryColumn, ChangeColumn,
    LastColumn, SpeedColumn, VolumeRatioColumn, TurnoverColumn,
};
constexpr std::int16_t fundColumns[] = {
    CodeColumn, NameColumn, LatestDateColumn, UnitValueColumn, TotalUnitValueColumn, ChangeColumn, FundTypeColumn, FundProductColumn,
    FundStyleColumn, FundPhaseColumn, FundUnitsColumn, FundCompanyColumn, FundDateColumn, FundHouseholdsColumn, FundManagerColumn,
};
constexpr std::int16_t moneyFundColumns[] = {
    CodeColumn, NameColumn, LatestDateColumn, IncomePerTenThousandColumn, YearlyYieldColumn, FundPhaseColumn, FundUnitsColumn,
    FundCompanyColumn, FundDateColumn, FundHouseholdsColumn, FundManagerColumn,
};

constexpr int industryTab = 2; // behind the related instruments and the region

// The user's last choices, with which the next list begins.
int g_keptTab = industryTab;
bool g_keptOrderFilter = false;

} // namespace

CGlhqUnit::CGlhqUnit(const UnitCreateBlock* block) : CUnit(block), m_tab(g_keptTab), m_onlyOwnOrders(g_keptOrderFilter) {}

CGlhqUnit::~CGlhqUnit()
{
    if (m_mode == Related)
        g_keptTab = m_tab;
    if (m_mode == Orders)
        g_keptOrderFilter = m_onlyOwnOrders;
}

bool CGlhqUnit::CreateControls(CWnd* parent, int mode)
{
    constexpr int tabRowId = 189, scrollBarId = 190;
    m_mode = static_cast<Mode>(std::clamp<int>(mode, Related, FundsOfPeriod));
    m_sortPosition = m_mode >= FundHoldings ? 2 : 1;
    if (m_scrollBar.m_hWnd)
        return true;
    m_scrollBar.SetNotify(CVrlnScrollBar::Vertical, parent, WM_VRLN_VSCROLL, UnitId);
    m_tabRow.SetNotify(parent, parent);
    m_tabRow.SetStyle(SwitchBelow);
    return m_scrollBar.Create("VRLN_ScrollBar", "", WS_CHILD | WS_VISIBLE, {}, parent, scrollBarId)
        && m_tabRow.Create("VRLN_SwitchEx", "", WS_CHILD | WS_VISIBLE, {}, parent, tabRowId);
}

int CGlhqUnit::ProcessMsg(std::uint32_t message, WPARAM wParam, LPARAM lParam)
{
    switch (message) {
    case WM_UNIT_PLACE:
        CUnit::ProcessMsg(message, wParam, lParam);
        if (!m_scrollBar.m_hWnd)
            CreateControls(Host, m_mode);
        UpdateScrollBars();
        return 1;
    case WM_PAINT:
        if (wParam == 1)
            return ProcessMsg(WM_UNIT_RELOAD, static_cast<WPARAM>(lParam), 0);
        break;
    case WM_UNIT_RELOAD: // wParam 1: more will follow, as while a key is held
        if (wParam == 0 || !g_bHqConnected)
            Reload();
        break;
    case WM_TIMER: OnTimer(wParam); break;
    case WM_GRID_LISTREADY: SortRows(); break;
    case WM_LBUTTONDOWN: OnClick(message_map::Point(lParam) - Rect.TopLeft()); break;
    case WM_LBUTTONDBLCLK:
        if (RowAt(message_map::Point(lParam) - Rect.TopLeft()) < 0)
            OnClick(message_map::Point(lParam) - Rect.TopLeft());
        else if (m_selected >= 0) // by the first press; another row may have come below the mouse since
            OpenSelected();
        return 1;
    case WM_VRLN_VSCROLL:
        if (lParam != UnitId)
            return 0;
        ScrollTo(static_cast<int>(wParam));
        break;
    case WM_GRID_RESETTABS:
    case WM_REFRESH_VIEWS: FollowBlock(); break;
    case WM_UNIT_LEAVEROW: m_selected = -1; break;
    case WM_UNIT_LISTMODE:
        m_tab = static_cast<int>(wParam);
        LoadRows();
        break;
    case WM_UNIT_LISTCMD:
        m_onlyOwnOrders = wParam != 0;
        LoadRows();
        break;
    case WM_UNIT_INFONOTIFY:
        if (!IsOfTrading())
            return 0;
        LoadRows();
        break;
    default: return CUnit::ProcessMsg(message, wParam, lParam);
    }
    Paint();
    return 1;
}

// ---- Rows

int CGlhqUnit::GetBlock() const
{
    return HasBlocks() && m_tab >= 0 && m_tab < std::ssize(m_blocks) ? m_blocks[static_cast<size_t>(m_tab)].blockId : -1;
}

void CGlhqUnit::Reload()
{
    m_blocks = HasBlocks() ? GetCodeBlocks(StockIndex, true) : std::vector<CodeBlockRecord>();
    FillTabs();
    LoadRows();
}

// The user's blocks are numbered by their places, which may be others now.
void CGlhqUnit::FollowBlock()
{
    if (GetBlock() == -1)
        return;
    const CodeBlockRecord shown = m_blocks[static_cast<size_t>(m_tab)];
    m_blocks = GetCodeBlocks(StockIndex, true);
    const auto same = std::ranges::find_if(m_blocks, [&shown](const CodeBlockRecord& block) {
        return COwnBlock::IsSame({ CategoryBlocks, block.blockId }, block.name, { CategoryBlocks, shown.blockId }, shown.name);
    });
    m_tab = same == m_blocks.end() ? industryTab : static_cast<int>(same - m_blocks.begin());
    const int lit = GetLitStock(), first = same == m_blocks.end() ? 0 : m_firstRow;
    FillTabs();
    LoadRows();
    ScrollTo(first);
    SelectStock(lit);
}

void CGlhqUnit::FillTabs()
{
    m_tabRow.DeleteAllItems();
    for (int tab = 0; tab < std::ssize(m_blocks); ++tab)
        m_tabRow.InsertItem(tab, m_blocks[static_cast<size_t>(tab)].name, WM_COMMAND, static_cast<WPARAM>(CommandFirstListMode + tab));
    if (m_mode == Orders) {
        m_tabRow.InsertItem(0, "全部委托", WM_COMMAND, CommandFirstListAction);
        m_tabRow.InsertItem(1, "当前股票委托", WM_COMMAND, CommandLastListAction);
    }
    m_tabRow.RecalcLayout();
}

IndexList CGlhqUnit::ListBlock()
{
    // Beside a quote grid the list has no tabs. It always shows the members of the index.
    if (m_mode == BesideGrid)
        m_tab = 0;
    else if (m_tab < 0 || m_tab >= std::ssize(m_blocks))
        m_tab = industryTab < std::ssize(m_blocks) ? industryTab : 0;
    switch (GetBlock()) {
    case -1: return {};
    case CodeBlockRecord::RelatedInstruments: return GetRelatedInstruments(StockIndex);
    case CodeBlockRecord::Constituents: {
        constexpr int most = 8000;
        const std::string_view code = text::Field(Code->code);
        return IsCompositeIndexCode(Code) ? GetCompositeMembersByCode(code) : GetBlockIndexMembers(code, most, &m_listName);
    }
    default: return GetCategoryCodes(GetBlock(), CategoryBlocks);
    }
}

void CGlhqUnit::AddOrderRows()
{
    const IndexList stocks = GetTradeOrderListCodes();
    for (int position = 0; position < std::min(std::ssize(stocks), std::ssize(m_trade.orders)); ++position) { // no orders: signed out
        const int stock = stocks[static_cast<size_t>(position)];
        if (stock >= 0 && (!m_onlyOwnOrders || stock == StockIndex))
            m_rows.push_back({ stock, position });
    }
}

void CGlhqUnit::LoadRows()
{
    m_rows.clear();
    m_listName.clear();
    if (Code && IsOfTrading())
        m_trade.Query();
    IndexList stocks;
    if (Code) {
        switch (m_mode) {
        case Positions: stocks = GetTradeHeldAndOrderedCodes(); break;
        case Accounts: stocks.assign(m_trade.accounts.size(), static_cast<std::int16_t>(StockIndex)); break;
        case Orders: AddOrderRows(); break;
        case FundHoldings: stocks = GetFundHoldingCodes(Code); break;
        case FundsOfCompany: stocks = GetSameCompanyFundCodes(Code); break;
        case FundsOfPeriod: stocks = GetFundsListedNear(Code); break;
        default: stocks = ListBlock();
        }
    }
    for (const int stock : stocks)
        m_rows.push_back({ stock, GetRowCount() });
    m_columns = ChooseColumns();
    m_tabRow.SetCurSel(m_mode == Orders ? m_onlyOwnOrders : m_tab);
    ResetPosition();
    SortRows();
    QueueRefresh();
}

std::span<const std::int16_t> CGlhqUnit::ChooseColumns() const
{
    switch (m_mode) {
    case Positions: return positionColumns;
    case Accounts: return accountColumns;
    case Orders: return orderColumns;
    case FundHoldings: return holdingColumns;
    default: break;
    }
    if (!Code)
        return quoteColumns;
    if (!HasBlocks())
        return Code->kind == MoneyFundsKind ? std::span<const std::int16_t>(moneyFundColumns) : fundColumns;
    const bool hasWarrants =
        Code->market == HongKongMainBoard || Code->market == HongKongGrowthBoard || Code->market == HongKongTrustMarket;
    return g_UserRights.hongKong && hasWarrants ? std::span<const std::int16_t>(warrantColumns) : quoteColumns;
}

IndexList CGlhqUnit::GetStocks() const
{
    IndexList stocks;
    for (const Row& row : m_rows)
        stocks.push_back(static_cast<std::int16_t>(row.stock));
    return stocks;
}

GridCell CGlhqUnit::GetCell(const Row& row, int column) const
{
    const GridSurroundings around;
    const auto position = static_cast<size_t>(row.position);
    GridRow read;
    if (!Code || !read.Read(row.stock, around) || LacksWarrantTerms(*read.code, column))
        return {};
    if (m_mode == Orders)
        return m_trade.GetOrderCell(read, column, m_trade.orders[position]);
    if (IsTradeColumn(column))
        return m_trade.GetCell(read, column, m_mode == Accounts ? &m_trade.accounts[position] : nullptr);
    return IsFundHoldingColumn(column) ? GetFundHoldingCell(*Code, read, column) : GetCellValue(read, column);
}

double CGlhqUnit::GetSortKey(const Row& row, int column) const
{
    if (IsTradeColumn(column) || IsFundHoldingColumn(column))
        return GetCell(row, column).number;
    const GridSurroundings around;
    GridRow read;
    if (!read.Read(row.stock, around) || LacksWarrantTerms(*read.code, column))
        return NoCellValue;
    return GridColumns[static_cast<size_t>(column)].text ? GetSortNumber(read, column) : GetCellNumber(read, column);
}

// The selection stays with its row.
void CGlhqUnit::SortRows()
{
    if (m_rows.empty())
        return;
    const int selected = m_selected >= 0 ? m_rows[static_cast<size_t>(m_selected)].position : -1;
    const int column = m_sortPosition < m_columns.size() ? m_columns[m_sortPosition] : int { NameColumn };
    if (m_sortPosition == 0)
        std::ranges::sort(m_rows, {}, &Row::position);
    else if (column != NameColumn)
        SortByKey(m_rows, m_isDescending, [this, column](const Row& row) { return KeyOfValue(GetSortKey(row, column)); });
    if (selected >= 0)
        m_selected = static_cast<int>(std::ranges::find(m_rows, selected, &Row::position) - m_rows.begin());
}

void CGlhqUnit::QueueRefresh() const
{
    if (IsRectEmpty()) // the area below a chart is closed: it is filled as it opens
        return;
    const ReplaceMode mode = IsOnLayout() ? WaitsItsTurn : GivesWay; // to the list of the next instrument
    if (m_mode != Accounts && !m_rows.empty() && g_moduleServices.refreshQueue)
        g_moduleServices.refreshQueue->AddJob(
            Host->m_hWnd, WM_GRID_LISTREADY, static_cast<WPARAM>(UnitId), 0, RefreshQuotes, GetStocks(), mode);
}

// ---- Input

void CGlhqUnit::OnTimer(std::uintptr_t timer)
{
    const bool isInFront = g_viewList.ActiveView() == Host && m_pageRows > 0;
    if (timer == ListGridTimer && isInFront && !g_state.isDownloading && MayRefresh(GetStocks()))
        QueueRefresh();
}

void CGlhqUnit::OnClick(CPoint at)
{
    if (const int row = RowAt(at); row >= 0) {
        m_selected = row;
    } else if (at.y >= GetRowRect(m_firstRow).top || m_places.empty()) {
        return;
    } else if (at.x >= m_places.front().x) {
        SortByTitle(at.x);
    } else if (const int block = GetBlock(); block >= 0) {
        if (CView* grid = ActivateViewByName("Grid"))
            grid->SendMessage(WM_GRID_OPENBLOCK, static_cast<WPARAM>(block), -1);
    }
}

void CGlhqUnit::SortByTitle(int x)
{
    const auto place = std::ranges::find_if(m_places, [x](const ColumnPlace& one) { return x < one.x + one.width; });
    if (place == m_places.end())
        return;
    const auto position = static_cast<size_t>(place - m_places.begin());
    m_isDescending = position != m_sortPosition || !m_isDescending;
    m_sortPosition = position;
    ResetPosition();
    SortRows();
}

// The page may replace this unit while it opens the instrument.
void CGlhqUnit::OpenSelected()
{
    const int stock = m_rows[static_cast<size_t>(m_selected)].stock;
    const CodeRecord* code = RecordOf(stock);
    if (m_mode == Accounts || !code)
        return;
    if (IsOnLayout()) {
        OpenCodeInCurrentComView(code);
    } else if (m_mode == BesideGrid) {
        const BrowseList list { .codes = GetStocks(), .current = stock };
        OpenCodeInComView(code, &list);
    } else {
        g_handOver.stepping = GetStocks();
        g_handOver.page = {};
        Host->PostMessage(WM_OPEN_WITH_EXTENSION, static_cast<WPARAM>(stock), 1);
    }
}

void CGlhqUnit::ScrollTo(int row)
{
    if (m_rows.empty())
        return;
    row = std::clamp(row, 0, GetRowCount() - 1);
    if (m_selected >= 0)
        m_selected = std::clamp(m_selected + row - m_firstRow, 0, GetRowCount() - 1);
    m_firstRow = row;
    m_scrollBar.SetPos(row, true);
}

void CGlhqUnit::SelectStock(int stock)
{
    const auto found = std::ranges::find(m_rows, stock, &Row::stock);
    if (found == m_rows.end())
        return;
    const int row = static_cast<int>(found - m_rows.begin());
    if (row < m_firstRow || row >= m_firstRow + m_pageRows)
        ScrollTo(row - m_pageRows / 2);
    m_selected = row;
    Paint();
}

void CGlhqUnit::ResetPosition()
{
    m_firstRow = 0;
    m_selected = -1;
    m_scrollBar.SetRange(0, std::max(0, GetRowCount() - 1), false);
    m_scrollBar.SetPos(0, true);
}
