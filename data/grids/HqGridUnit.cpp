#include "data/grids/HqGridUnit.h"

#include "data/controls/GdiKit.h"
#include "data/grids/KeptList.h"
#include "data/ids/GridCommands.h"
#include "data/pages/PageServices.h"
#include "data/pages/unit/UnitTypes.h"
#include "data/pages/ViewList.h"
#include "data/quote/LinkSupervisor.h"
#include "data/quote/QuoteProtocol.h"
#include "data/store/blocks/BlockCategories.h"
#include "data/store/blocks/UserBlocks.h"
#include "data/store/table/CodeGroups.h"
#include "data/store/table/DsMarkets.h"
#include "data/quote/RefreshQueue.h"
#include "data/store/settings/GlobalState.h"
#include "data/store/LinkRules.h"
#include "data/store/ShellServices.h"
#include "data/store/settings/UserSettings.h"
#include "modules/api/OutsideWindows.h"
#include "platform/base/Clock.h"
#include "platform/base/Text.h"
#include "platform/ui/Theme.h"
#include "data/grids/list/GlhqUnit.h"
#include "data/pages/UnitView.h"
#include "data/store/LinkState.h"
#include "data/grids/GridTabs.h"

namespace
{

const UnitClass<CHqGridUnit> registered(HQGRID_UNIT);

enum Child {
    HorizontalBar = 191,
    VerticalBar = 192,
    ModeButton = 210,
    CategoryRow = 211,
    SubCategoryRow = 212,
    GroupRow = 213,
    PageRow = 214
};
constexpr std::uint32_t childStyle = WS_CHILD | WS_VISIBLE;

constexpr int pageRowHeight = 25;
constexpr int captionWidth = 320;
constexpr int listGridWidth = 380;
constexpr unsigned connectDelay = 100; // milliseconds; a page that isn't in front goes on waiting

CategoryChoice g_shown { CategoryAShares, -1 }; // by any grid, last

} // namespace

CHqGridUnit::CHqGridUnit(const UnitCreateBlock* block) : CUnit(block), m_grid(*this)
{
    int categories[TabSetCount], blocks[TabSetCount];
    GetDefaultTabCategories(categories, blocks);
    for (size_t i = 0; i < m_tabSetCategories.size(); ++i)
        m_tabSetCategories[i] = { categories[i], blocks[i] };
}

CHqGridUnit::~CHqGridUnit()
{
    DeletePanes();
    RememberCategory();
}

void CHqGridUnit::RememberCategory() const
{
    if (!m_isCreated || m_isEmbedded)
        return;
    KeepList(ListKeeper::Grid, GetCategory());
}

bool CHqGridUnit::Create(bool embedded, CWnd* host, int rowMode)
{
    Host = host;
    m_isEmbedded = embedded;
    m_horizontal = std::make_unique<CVrlnScrollBar>();
    m_vertical = std::make_unique<CVrlnScrollBar>();
    m_horizontal->SetNotify(CVrlnScrollBar::Horizontal, host, WM_VRLN_HSCROLL, UnitId);
    m_vertical->SetNotify(CVrlnScrollBar::Vertical, host, WM_VRLN_VSCROLL, UnitId);
    m_isCreated = m_horizontal->Create("VRLN_ScrollBar", "", childStyle, {}, host, HorizontalBar)
        && m_vertical->Create("VRLN_ScrollBar", "", childStyle, {}, host, VerticalBar);
    const struct { std::unique_ptr<CTabRow>& bar; Child id; int style; } rows[] = {
        { m_groupRow, GroupRow, SwitchAbove }, { m_pageRow, PageRow, SwitchFlatLabels }, { m_modeButton, ModeButton, SwitchBelow },
        { m_categoryRow, CategoryRow, SwitchBelow }, { m_subCategoryRow, SubCategoryRow, SwitchFlatLabels },
    };
    for (const auto& row : rows) {
        row.bar = std::make_unique<CTabRow>();
        m_isCreated = row.bar->CreateIn(host, row.id, row.style) && m_isCreated;
    }
    if (embedded) {
        m_clock.onTick = [this](std::uintptr_t timer) {
            if (IsInFront() && !IsRectEmpty())
                OnTimer(timer);
        };
        m_clock.CreateEx(0, "GridClock", "", WS_CHILD, {}, host, 0);
    } else {
        LoadGridTabSets(); // the module of the script pages comes with the main window, after the login
        const UnitCreateBlock block { .Host = host, .UnitId = 1, .Type = GLHQ_UNIT };
        m_listGrid = std::make_unique<CGlhqUnit>(&block);
        m_isCreated = m_listGrid->CreateControls(host, CGlhqUnit::BesideGrid) && m_isCreated;
    }
    if (embedded && rowMode >= firstGroupMode && !g_bDsConnected) // once the page stands: connecting shows a dialog
        m_clock.SetTimer(GridConnectTimer, connectDelay);
    if (m_isCreated)
        InitTabs(!embedded && GetGridOptions().usesTabSets ? ShareTabs : CommonTabs, rowMode);
    return m_isCreated;
}

LRESULT CHqGridUnit::CClock::WindowProc(std::uint32_t message, WPARAM wParam, LPARAM lParam)
{
    if (message != WM_TIMER)
        return CWnd::WindowProc(message, wParam, lParam);
    const auto tick = onTick; // the grid may be gone before it returns
    tick(wParam);
    return 0;
}

void CHqGridUnit::ConnectExtendedHost()
{
    const HWND clock = GetClock().m_hWnd;
    GetClock().KillTimer(GridConnectTimer);
    if (OfferExtMarketHost() && IsWindow(clock))
        ReloadAll();
}

// After the tables of instruments were read anew, there may be other tabs, blocks and rows.
void CHqGridUnit::ReloadAll()
{
    if (!m_isCreated)
        return;
    LoadGridTabSets();
    LoadGridTabs();
    if (!g_HostOptions.secondCodeSet && m_grid.GetColumnSet() != QuoteSet)
        ShowColumnSet(CommandQuoteColumns); // no tab leads back from the others
    InitTabs(!m_isEmbedded && GetGridOptions().usesTabSets ? std::max<int>(m_tabSet, ShareTabs) : CommonTabs, m_rowMode);
    SwitchCategory(GetCategory(), &m_grid.GetSort());
}

void CHqGridUnit::Activate()
{
    if (m_pane)
        m_pane->Activate(0);
    m_grid.BeginStay();
    if (g_handOver.refreshesGridInFront && ShowsGrid()) // behind other pages it had no timers
        m_grid.RequestQuotes();
}

// ---- Places

void CHqGridUnit::SetRect(const CRect& rect)
{
    const bool grows = rect.Height() > Rect.Height();
    Rect = rect;
    LocalRect = { 0, 0, rect.Width(), rect.Height() };
    LayOut();
    if (grows)
        m_grid.Redraw();
}

void CHqGridUnit::PlaceBottomRows(int bottom)
{
    constexpr int narrowestScroll = 120;
    const bool hasTabs = !ShowsScriptPage();
    const int room = std::max(0, Rect.Width() - narrowestScroll);
    int left = Rect.left;
    if (hasTabs && UsesModeButton())
        left += m_modeButton->Place(left, bottom, room);
    else
        m_modeButton->MoveWindow({});
    if (hasTabs)
        left += m_categoryRow->Place(left, bottom, std::max(0, room - (left - Rect.left)));
    else
        m_categoryRow->MoveWindow({});
    if (hasTabs && m_showsSubCategoryRow)
        m_subCategoryRow->MoveWindow({ Rect.left, bottom - barHeight, Rect.right, bottom });
    else
        m_subCategoryRow->MoveWindow({});
    m_subCategoryRow->RecalcLayout();
    m_horizontal->MoveWindow({ left, bottom, Rect.right, bottom + barHeight });
}

void CHqGridUnit::LayOut()
{
    if (!m_isCreated)
        return;
    const int bottom = std::max(Rect.top, Rect.bottom - barHeight);
    PlaceBottomRows(bottom);
    int top = Rect.top;
    m_groupRow->MoveWindow(m_showsGroupRow ? CRect(Rect.left, top, Rect.right, top + barHeight) : CRect());
    m_groupRow->RecalcLayout();
    top += m_showsGroupRow ? barHeight : 0;
    m_captionRect = m_showsPageRow ? CRect(Rect.left, top, std::min(Rect.left + captionWidth, Rect.right), top + pageRowHeight) : CRect();
    m_pageRow->MoveWindow(m_showsPageRow ? CRect(m_captionRect.right, top, Rect.right, top + pageRowHeight) : CRect());
    m_pageRow->RecalcLayout();
    top += m_showsPageRow ? pageRowHeight : 0;
    PlaceContent({ Rect.left, top, Rect.right, bottom - (m_showsSubCategoryRow ? barHeight : 0) });
    SelectGroup();
    OnGridMoved();
}

void CHqGridUnit::PlaceContent(const CRect& content)
{
    const CWnd* focus = CWnd::GetFocus();
    const bool hadKeys = m_pane && focus && focus->GetParent() == Host;
    m_pane = m_paneKind == DomainPage ? m_domainPane : ShowsGrid() ? nullptr : m_scriptPane;
    for (IDomainGridWnd* pane : { m_domainPane, static_cast<IDomainGridWnd*>(m_scriptPane) }) {
        if (pane == m_pane && pane)
            pane->Place(content.left, content.top, content.right, content.bottom, 0);
        else if (pane)
            pane->Place(0, 0, 0, 0, 0);
    }
    if (hadKeys && ShowsGrid())
        Host->SetFocus();
    const bool hasList = ShowsGrid() && m_showsListGrid && m_listGrid && content.Width() > 2 * listGridWidth;
    const int scroll = g_settings.pageMode || !ShowsGrid() ? 0 : scrollWidth;
    const int right = content.right - scroll - (hasList ? listGridWidth : 0);
    m_vertical->MoveWindow({ content.right - scroll, content.top, content.right, content.bottom });
    m_vertical->ShowWindow(scroll ? SW_SHOW : SW_HIDE);
    m_grid.SetRect(ShowsGrid() ? CRect(content.left, content.top, right, content.bottom) : CRect());
    if (m_listGrid) {
        const CRect list = hasList ? CRect(right, content.top, right + listGridWidth, content.bottom) : CRect();
        m_listGrid->ProcessMsg(WM_UNIT_PLACE, MAKELPARAM(list.left, list.top), MAKELPARAM(list.Width(), list.Height()));
    }
}

void CHqGridUnit::PaintCaption(CDC& dc) const
{
    if (m_captionRect.IsRectEmpty())
        return;
    const std::string shown = m_paneKind == DomainPage ? "[" + GetCategoryTitle() + "]" + m_caption : m_caption;
    dc.FillSolidRect(m_captionRect, GetTheme().panel);
    dc.SetBkMode(TRANSPARENT);
    const CFont* before = g_GdiKit.SelectFont(&dc, TextFont);
    g_GdiKit.DrawTextFormatted(
        &dc, m_captionRect, g_scheme[SchemeInfoText], DT_CENTER | DT_VCENTER | DT_SINGLELINE | DT_END_ELLIPSIS, "%s", shown.c_str());
    g_GdiKit.RestoreFont(&dc, before);
}

void CHqGridUnit::Refresh()
{
    m_grid.ReloadColumns();
    FillGroupRow(); // some tabs have colours of their own
    FillSwitchBar(m_rowMode);
    SyncTabsToCategory();
    LayOut();
    m_grid.Redraw();
}

void CHqGridUnit::OnGridMoved()
{
    if (!m_isCreated)
        return;
    m_horizontal->SetRange(0, std::max(0, m_pane ? m_pane->GetRowCount(1) - 1 : m_grid.GetLastFirstColumn()), false);
    m_horizontal->SetPos(m_pane ? 0 : m_grid.GetFirstColumn(), true);
    m_vertical->SetRange(0, m_grid.GetLastFirstRow(), false);
    m_vertical->SetPos(m_grid.GetFirstRow(), true);
}

void CHqGridUnit::OnGridChanged()
{
    if (!Host || !Host->m_hWnd)
        return;
    Host->InvalidateRect(&m_grid.GetRect());
    OnGridMoved();
}

// ---- Categories

void CHqGridUnit::SwitchCategory(const CategoryChoice& choice, const GridSort* sort)
{
    if (GetGridOptions().hidesSideBars)
        PostToFrame(WM_HIDE_SIDE_BARS);
    ApplyCategory(choice);
    RememberCategory();
    if (ShowsGrid())
        m_grid.ApplyCategorySwitch(sort);
    else
        OnGridMoved();
    // A block may hold instruments whose quotes come from the second host. Connecting shows a dialog: the list stands first.
    if (!g_bDsConnected && std::ranges::any_of(m_grid.GetStockList(true), [](int stock) { return stock >= FirstExtendedIndex; }))
        GetClock().SetTimer(GridConnectTimer, connectDelay);
    if (Host)
        Host->SendMessage(WM_GRID_TITLECHANGED);
}

void CHqGridUnit::ApplyCategory(const CategoryChoice& choice)
{
    const CategoryChoice wanted = choice == CategoryChoice() ? g_shown : choice;
    const CategoryChoice before = GetCategory();
    m_grid.BuildTabs(wanted.block, wanted.category);
    if (GetCategory() != before)
        m_beforeFlows = {};
    const bool isOther = g_shown.block != m_grid.GetBlock();
    g_shown = GetCategory();
    m_ownBlock.Remember(g_shown);
    if (isOther && UsesModeButton())
        LayOut();
    SyncTabsToCategory();
    HandOverInstruments();
    StartTimers();
    ShowListGrid(
        m_grid.GetCategory() == CategoryOwnInstruments || (m_grid.GetCategory() == CategoryBlockIndexes && g_state.hasBlockIndexes));
}

void CHqGridUnit::FollowOwnBlock()
{
    const CategoryChoice list = m_ownBlock.Follow(GetCategory());
    if (list == CategoryChoice())
        SwitchCategory({ CategoryAShares, -1 });
    else if (list != GetCategory()) {
        m_grid.SetCategoryValues(list.category, list.block); // the same block by another number
        SwitchCategory(list, &m_grid.GetSort());
    } else { // the block may have another name
        RememberCategory();
        Host->SendMessage(WM_GRID_TITLECHANGED);
    }
}

std::string CHqGridUnit::GetCategoryTitle() const { return GetCategoryName(m_grid.GetCategory(), m_grid.GetBlock()); }

std::string CHqGridUnit::GetShownTitle() const
{
    return ShowsScriptPage() ? std::string(text::Field(GetGridTabSet(m_tabSet).pages[static_cast<size_t>(m_page)].text))
                             : GetCategoryTitle();
}

void CHqGridUnit::StartTimers()
{
    if (!Host || !Host->m_hWnd)
        return;
    constexpr unsigned refreshPairs = 40000;
    constexpr unsigned refreshSignals = 120000;
    constexpr unsigned refreshList = 12000;
    const int kind = m_grid.GetKind();
    const struct { std::uintptr_t id; unsigned period; } timers[] = {
        { GridRefreshTimer, static_cast<unsigned>(GetRefreshPeriod(m_grid.GetCategory() == CategoryFavorites)) },
        { GridRepaintTimer, kind == MixedKind || kind == FuturesKind ? 800u : 2000u },
        { GridPairsTimer, kind == PairsKind ? refreshPairs : 0 }, { GridStatisticsTimer, m_grid.HasFlowStatistics() ? refreshPairs : 0 }, { GridSignalTimer, kind == ModelKind ? refreshSignals : 0 },
        { GridListTimer, m_listGrid ? 100u : 0 }, { ListGridTimer, m_listGrid ? refreshList : 0 },
    };
    for (const auto& timer : timers) {
        if (m_isEmbedded && timer.id <= GridRepaintTimer) // these come from the page
            continue;
        if (timer.period)
            GetClock().SetTimer(timer.id, timer.period);
        else
            GetClock().KillTimer(timer.id);
    }
}

// ---- Quotes

bool CHqGridUnit::IsInFront() const { return Host && g_viewList.ActiveView() == Host; }

Asker CHqGridUnit::GetAsker(bool isExtended, int tag, int routedTag) const
{
    const auto id = static_cast<std::uint16_t>(Host->SendMessage(WM_SET_REQUEST_VIEW, isExtended ? 1 : 0, UnitId));
    return { id, m_isEmbedded ? PackReplyTag(UnitId, routedTag) : tag };
}

bool CHqGridUnit::QueueRefresh(const IndexList& stocks, LPARAM asked)
{
    return g_shell.queueRefresh && Host && g_shell.queueRefresh(RefreshQuotes, Host->m_hWnd, stocks, UnitId, asked);
}

void CHqGridUnit::OnQuoteReply(int link) { m_grid.OnQuoteReply(link); }

void CHqGridUnit::StartFading()
{
    constexpr unsigned step = 150;
    if (!m_isFading)
        GetClock().SetTimer(GridFadeTimer, step);
    m_isFading = true;
}

// ---- Instruments

const CUnitView* CHqGridUnit::GetLayout() const { return m_isEmbedded ? dynamic_cast<const CUnitView*>(Host) : nullptr; }

bool CHqGridUnit::IsAutoPageOn() const { return GetLayout() ? GetLayout()->AutoPage : m_isAutoPageOn; }

bool CHqGridUnit::IsRowMeant() const { return !GetLayout() || GetLayout()->IsRowMeant(UnitId); }

IndexList CHqGridUnit::CopyRowStocks(size_t most) const
{
    IndexList rows = m_grid.CopyRowOrder();
    rows.resize(std::min(rows.size(), most));
    return rows;
}

void CHqGridUnit::OpenCurrent(bool byEnter)
{
    const int stock = GetCurrentStock();
    const CodeRecord* code = RecordOf(stock);
    if (!code)
        return;
    if (!ShowsGrid())
        return OpenCodeInCurrentComView(code);
    m_grid.SelectStock(stock, true); // the way back leads to it, wherever it stands by then
    const GridRowList rows = m_grid.GetRowListInfo();
    const BrowseList list { .codes = rows.rows, .current = stock, .page = &rows };
    if (m_isEmbedded)
        OpenCodeInComView(code, &list);
    else
        SwitchComView(code, &list, byEnter);
}
