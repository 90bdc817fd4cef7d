#include "data/grids/HqGridUnit.h"

#include "data/pages/PageServices.h"
#include "data/pages/UnitTypes.h"
#include "data/pages/ViewList.h"
#include "data/quote/QuoteProtocol.h"
#include "data/store/BlockCategories.h"
#include "data/store/DsMarkets.h"
#include "data/store/GlobalState.h"
#include "data/store/LinkRules.h"
#include "data/store/ShellServices.h"
#include "data/store/UserSettings.h"
#include "platform/base/Clock.h"

namespace
{

const UnitClass<CHqGridUnit> registered(HQGRID_UNIT);

constexpr int horizontalId = 191;
constexpr int verticalId = 192;
constexpr int categoriesId = 211;
constexpr int groupsId = 213;
constexpr std::uint32_t childStyle = WS_CHILD | WS_VISIBLE;

CategoryChoice g_shown { CategoryAShares, -1 }; // by any grid, last

} // namespace

CHqGridUnit::CHqGridUnit(const UnitCreateBlock* block) : CUnit(block), m_grid(*this) {}

CHqGridUnit::~CHqGridUnit()
{
    if (!m_isCreated || m_isEmbedded)
        return;
    g_settings.gridCategory = m_grid.GetCategory(); // the next one begins with it
    g_settings.gridBlock = std::max(m_grid.GetBlock(), 0);
}

bool CHqGridUnit::Create(bool embedded, CWnd* host, int rowMode)
{
    Host = host;
    m_isEmbedded = embedded;
    m_rowMode = rowMode;
    m_horizontal = std::make_unique<CVrlnScrollBar>();
    m_vertical = std::make_unique<CVrlnScrollBar>();
    m_categories = std::make_unique<CVrlnSwitchEx>(host, host);
    m_groups = std::make_unique<CVrlnSwitchEx>(host, host);
    m_groups->SetStyle(SwitchAbove);
    m_horizontal->SetNotify(CVrlnScrollBar::Horizontal, host, WM_VRLN_HSCROLL, UnitId);
    m_vertical->SetNotify(CVrlnScrollBar::Vertical, host, WM_VRLN_VSCROLL, UnitId);
    m_categories->SetStyle(SwitchBelow);
    m_isCreated = m_horizontal->Create("VRLN_ScrollBar", "", childStyle, {}, host, horizontalId)
        && m_vertical->Create("VRLN_ScrollBar", "", childStyle, {}, host, verticalId)
        && m_categories->Create("VRLN_SwitchEx", "", childStyle, {}, host, categoriesId)
        && m_groups->Create("VRLN_SwitchEx", "", childStyle, {}, host, groupsId);
    if (m_isCreated) {
        FillCategoryRow();
        FillGroupRow();
    }
    return m_isCreated;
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

void CHqGridUnit::LayOut()
{
    if (!m_isCreated)
        return;
    constexpr int narrowestScroll = 120;
    const int bottom = std::max(Rect.top, Rect.bottom - barHeight);
    const int right = Rect.right - (g_settings.pageMode ? 0 : scrollWidth);
    const int room = std::max(0, Rect.Width() - narrowestScroll);
    m_categories->MoveWindow({ Rect.left, bottom, Rect.left + room, Rect.bottom }); // tabs are measured by the height of their bar
    const int tabs = std::min(m_categories->RecalcLayout() + 1, room);
    m_categories->MoveWindow({ Rect.left, bottom, Rect.left + tabs, Rect.bottom });
    const int top = Rect.top + (m_groups->GetItemCount() ? barHeight : 0);
    m_groups->MoveWindow({ Rect.left, Rect.top, Rect.right, top });
    m_groups->RecalcLayout();
    SelectGroup();
    m_horizontal->MoveWindow({ Rect.left + tabs, bottom, Rect.right, Rect.bottom });
    m_vertical->MoveWindow({ right, top, Rect.right, bottom });
    m_vertical->ShowWindow(g_settings.pageMode ? SW_HIDE : SW_SHOW);
    m_grid.SetRect({ Rect.left, top, right, bottom });
    OnGridMoved();
}

void CHqGridUnit::Refresh()
{
    m_grid.ReloadColumns();
    LayOut();
    m_grid.Redraw();
}

void CHqGridUnit::OnGridMoved()
{
    if (!m_isCreated)
        return;
    m_horizontal->SetRange(0, std::max(0, m_grid.GetScrollColumnCount() - 1), false);
    m_horizontal->SetPos(m_grid.GetFirstColumn(), true);
    m_vertical->SetRange(0, std::max(0, m_grid.GetRowCount() - 1), false);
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
    ApplyCategory(choice);
    m_grid.ApplyCategorySwitch(sort);
    if (Host)
        Host->SendMessage(WM_GRID_TITLECHANGED);
}

void CHqGridUnit::ApplyCategory(const CategoryChoice& choice)
{
    const CategoryChoice wanted = choice == CategoryChoice() ? g_shown : choice;
    m_grid.BuildTabs(wanted.block, wanted.category);
    g_shown = GetCategory();
    SelectTab();
    StartTimers();
}

std::string CHqGridUnit::GetCategoryTitle() const { return GetCategoryName(m_grid.GetCategory(), m_grid.GetBlock()); }

void CHqGridUnit::StartTimers()
{
    if (!Host || !Host->m_hWnd || m_isEmbedded) // other pages have clocks of their own
        return;
    constexpr unsigned refreshPairs = 40000;
    constexpr unsigned refreshSignals = 120000;
    const int kind = m_grid.GetKind();
    const bool hasStatistics = kind == FlowDayKind || kind == FlowManyDaysKind || kind == OrderBookKind;
    const struct { std::uintptr_t id; unsigned period; } timers[] = {
        { GridRefreshTimer, static_cast<unsigned>(GetRefreshPeriod(m_grid.GetCategory() == CategoryFavorites)) },
        { GridRepaintTimer, kind == MixedKind || kind == FuturesKind ? 800u : 2000u },
        { GridPairsTimer, kind == PairsKind ? refreshPairs : 0 }, { GridStatisticsTimer, hasStatistics ? refreshPairs : 0 }, { GridSignalTimer, kind == ModelKind ? refreshSignals : 0 },
    };
    for (const auto& timer : timers) {
        if (timer.period)
            Host->SetTimer(timer.id, timer.period);
        else
            Host->KillTimer(timer.id);
    }
}

// ---- Quotes

bool CHqGridUnit::IsInFront() const { return Host && g_viewList.ActiveView() == Host; }

void CHqGridUnit::BeginRequest(bool extended, std::uint16_t tag, int routedTag)
{
    Host->SendMessage(WM_SET_REQUEST_VIEW, extended ? 1 : 0);
    g_nRequestTag = m_isEmbedded ? PackReplyTag(UnitId, routedTag) : tag;
}

void CHqGridUnit::QueueRefresh(const IndexList& stocks)
{
    if (g_shell.queueRefresh && Host)
        g_shell.queueRefresh(0, Host->m_hWnd, stocks, UnitId, 0);
}

void CHqGridUnit::OnQuoteReply(int link) { m_grid.OnQuoteReply(link); }

void CHqGridUnit::StartFading()
{
    constexpr unsigned step = 150;
    if (!m_isFading && !m_isEmbedded)
        Host->SetTimer(GridFadeTimer, step);
    m_isFading = true;
}

// ---- Instruments

IndexList CHqGridUnit::CopyRowStocks(size_t most) const
{
    IndexList rows = m_grid.CopyRowOrder();
    rows.resize(std::min(rows.size(), most));
    return rows;
}

int CHqGridUnit::StepStock(int stock, bool forward) const
{
    const IndexList rows = GetStockList(true);
    const auto found = std::find(rows.begin(), rows.end(), stock);
    const int count = found == rows.end() ? g_stockTable->GetCount(10) : static_cast<int>(rows.size());
    const int now = found == rows.end() ? stock : static_cast<int>(found - rows.begin());
    if (count <= 0)
        return -1;
    const int next = (now + (forward ? 1 : count - 1)) % count;
    return found == rows.end() ? next : rows[static_cast<size_t>(next)];
}

void CHqGridUnit::OpenCurrent(bool byEnter)
{
    const int stock = m_grid.GetCurrentStock();
    const CodeRecord* code = stock >= 0 && g_stockTable ? g_stockTable->GetCodeRecord(stock) : nullptr;
    if (!code)
        return;
    const GridRowList rows = m_grid.GetRowListInfo();
    const BrowseList list { .codes = rows.rows, .current = stock, .page = &rows };
    if (m_isEmbedded)
        OpenCodeInComView(code, &list);
    else
        SwitchComView(code, &list, byEnter);
}
