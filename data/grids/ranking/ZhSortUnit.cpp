#include "data/grids/ranking/ZhSortUnit.h"

#include "data/controls/CodeMark.h"
#include "data/controls/GdiKit.h"
#include "data/controls/PriceText.h"
#include "data/grids/GridIcons.h"
#include "data/grids/ranking/ZhSortSetDlg.h"
#include "data/grids/TablePage.h"
#include "data/ids/FrameCommands.h"
#include "data/manage/CategoryNames.h"
#include "data/pages/UnitView.h"
#include "data/pages/unit/UnitPaint.h"
#include "data/quote/RefreshQueue.h"
#include "data/store/LinkRules.h"
#include "data/store/LinkState.h"
#include "data/store/ShellServices.h"
#include "data/store/blocks/BlockCategories.h"
#include "data/store/blocks/UserBlocks.h"
#include "data/store/settings/SettingsTable.h"
#include "data/store/settings/UserSettings.h"
#include "data/store/table/DsMarkets.h"
#include "data/store/table/Instruments.h"
#include "modules/api/IsGiven.h"
#include "platform/base/Text.h"
#include "platform/ui/Theme.h"

#include <algorithm>
#include <tuple>
#include <utility>

namespace
{

const UnitClass<CZhSortUnit> registered(ZHSORT_UNIT);

constexpr int replyCode = 8;
constexpr int extendedMinutes = 5; // the second host takes no other span
constexpr int margin = 8;
constexpr int iconSize = 14;
constexpr unsigned oneLine = DT_VCENTER | DT_SINGLELINE | DT_END_ELLIPSIS;

// The user's choice for the ranking page. Rankings in custom layouts keep theirs in the layout's file.
std::string g_keptOptions;
CZhSortUnit::Page g_keptPage = CZhSortUnit::BasicPage;
const bool isKept = AddSettings({ { "NewSortOpt", &g_keptOptions } });

} // namespace

CZhSortUnit::CZhSortUnit(const UnitCreateBlock* block) : CUnit(block), m_market(CategoryAShares)
{
    if (!HasPages())
        return;
    m_page = g_keptPage;
    if (!g_keptOptions.empty())
        m_basic = ParseRankingOptions(g_keptOptions);
}

int CZhSortUnit::ProcessMsg(std::uint32_t message, WPARAM wParam, LPARAM lParam)
{
    const CPoint inHost = message_map::Point(lParam);
    const CPoint at = inHost - Rect.TopLeft();
    switch (message) {
    case WM_PAINT:
        if (wParam == 1)
            Request(false);
        Paint();
        return 1;
    case WM_ERASEBKGND: return 1;
    case WM_UNIT_LAYOUTLOADED:
        m_isLoaded = true;
        Restart();
        return 1;
    case WM_UNIT_RANKRELOAD: Request(false); return 1;
    case WM_TIMER:
        if (wParam == PageOtherTimer && MayRefresh(GetFirstStock()))
            Request(true);
        return 1;
    case WM_QUOTE_REPLY:
        if (wParam == replyCode && (lParam == 1) == IsExtendedMarket())
            OnReply();
        return 1;
    case WM_KEYDOWN: OnKey(static_cast<int>(wParam)); return 1;
    case WM_LBUTTONDOWN: OnClick(at); return 1;
    case WM_LBUTTONDBLCLK: return FindEntry(at).has_value(); // the first press has chosen; another may have come below the mouse since
    case WM_RBUTTONDOWN: ShowMenu(inHost, false); return 1;
    case WM_UNIT_GETCODE: return GetCurrentStockIndex();
    case WM_UNIT_LEAVEROW:
        m_row = -1;
        Paint();
        return 1;
    default: return CUnit::ProcessMsg(message, wParam, lParam);
    }
}

// ---- What it shows

bool CZhSortUnit::IsExtendedMarket() const { return m_market >= CategoryExtended; }
int CZhSortUnit::GetFirstStock() const { return IsExtendedMarket() ? FirstExtendedIndex : 0; }
bool CZhSortUnit::CanChooseKinds() const { return g_HostOptions.secondCodeSet && !IsExtendedMarket(); }

const RankingOptions& CZhSortUnit::GetActiveOptions() const
{
    if (IsExtendedMarket())
        return PlainRankings;
    return m_page == FlowPage && CanChooseKinds() ? FlowRankings : m_basic;
}

// The old figures are removed at once. Until the host answers they would stand below the titles of the new market.
void CZhSortUnit::SetMarket(int category)
{
    if (std::exchange(m_market, category) != category)
        m_results = {};
}

void CZhSortUnit::SetPage(Page page)
{
    if (std::exchange(m_page, page) != page)
        m_results = {};
    g_keptPage = page;
    Restart();
}

void CZhSortUnit::SetSortOpts(const RankingOptions& options)
{
    if (std::exchange(m_basic, options) != options)
        m_results = {};
    if (HasPages())
        g_keptOptions = FormatRankingOptions(options);
}

void CZhSortUnit::SetLayout(int layout)
{
    m_layout = layout >= 0 && layout < RankingLayoutCount ? layout : Layout2By2;
    Restart();
}

void CZhSortUnit::Restart()
{
    m_box = 0;
    m_row = IsOnLayout() ? -1 : 0; // there it would speak in place of the charts
    m_isChosen = false;
    Request(false);
    Paint();
}

bool CZhSortUnit::EditSettings()
{
    CZhSortSetDlg dialog(Host);
    dialog.m_options = m_basic;
    dialog.m_layout = m_layout;
    if (dialog.DoModal() != IDOK)
        return false;
    SetSortOpts(dialog.m_options);
    SetLayout(dialog.m_layout);
    return true;
}

void CZhSortUnit::GetLayoutState(int& code, std::string& options, int& market) const
{
    code = GetRankingShape(m_layout).code;
    options = FormatRankingOptions(m_basic);
    market = m_market;
}

int CZhSortUnit::LayoutFromCode(int code)
{
    for (int layout = 0; layout < RankingLayoutCount; ++layout) {
        if (GetRankingShape(layout).code == code)
            return layout;
    }
    return Layout2By2;
}

// Newer hosts are asked for certain kinds and answer in the order of the boxes. Older ones always send the same nine kinds.
const RankingGroup& CZhSortUnit::GetBox(int box) const
{
    static const RankingGroup empty;
    const int kind = GetActiveOptions()[static_cast<size_t>(box)];
    const int slot = CanChooseKinds() ? box : kind - 1;
    return IsRankingKind(kind) && slot < RankingBoxCount ? m_results[static_cast<size_t>(slot)] : empty;
}

int CZhSortUnit::GetCurrentStockIndex() const
{
    const RankingGroup& group = GetBox(m_box);
    if (m_row < 0 || m_row >= group.count)
        return -1;
    return g_stockTable->GetCodeIndex(text::Field(group.entries[m_row].code), group.entries[m_row].market);
}

// ---- The host

void CZhSortUnit::Request(bool byTimer)
{
    const auto position = static_cast<size_t>(m_market - CategoryExtended);
    const bool canAsk = IsExtendedMarket() ? g_bDsConnected && position < g_dsMarkets.size() : g_bHqConnected != 0;
    if (!m_isLoaded || !canAsk || !g_quoteProtocol)
        return;
    if (!byTimer) {
        m_hasNone = false;
        Host->SetTimer(PageOtherTimer, RankingPeriod);
    }
    Asker asker = GetAsker(replyCode);
    asker.isBackground = byTimer;
    const CAsking host = ::Ask(asker);
    if (IsExtendedMarket())
        host->RequestExt9225(g_dsMarkets[position].market, RankingGroup::Room);
    else
        host->RequestRanking(m_market, RankingGroup::Room, GetActiveOptions().data());
}

void CZhSortUnit::OnReply()
{
    const int selected = m_isChosen ? GetCurrentStockIndex() : -1;
    if (selected >= 0 && IsBelowMenuOrDialog(*Host)) // what is being asked about it must not go to another if it leaves its box
        return;
    if (IsExtendedMarket()) {
        g_quoteProtocol->DecodeExt9225(m_results);
        AskForCloses();
    } else {
        g_quoteProtocol->DecodeRanking(m_results);
        m_minutes = g_settings.riseMinutes;
    }
    m_hasNone = std::ranges::all_of(m_results, [](const RankingGroup& group) { return group.count == 0; });
    if (selected >= 0)
        KeepSelected(selected);
    Paint();
}

// An instrument that has left its box takes the selection along: no other is chosen in its place.
void CZhSortUnit::KeepSelected(int stock)
{
    for (m_row = CountRows(m_box) - 1; m_row >= 0 && GetCurrentStockIndex() != stock; --m_row) {}
}

// The colour of a price needs the previous close. For extended markets that comes only with a quote, so quotes are asked for.
void CZhSortUnit::AskForCloses() const
{
    IndexList unknown;
    for (const RankingGroup& group : m_results) {
        for (const RankingGroup::Entry& entry : std::span(group.entries).first(static_cast<size_t>(group.count))) {
            const CodeRecord* code = g_stockTable->FindCodeRecord(text::Field(entry.code), entry.market);
            if (code && !IsGiven(g_stockTable->GetPrevClose(code)))
                unknown.push_back(static_cast<std::int16_t>(g_stockTable->GetGlobalIndex(code)));
        }
    }
    if (g_shell.queueRefresh && !unknown.empty())
        g_shell.queueRefresh(RefreshQuotes, Host->m_hWnd, unknown, UnitId, 0);
}

// ---- Places

// The boxes go down the first column, then down the next.
CRect CZhSortUnit::GetBoxRect(int box) const
{
    const RankingShape& shape = GetRankingShape(m_layout);
    const auto x = [&](int column) { return Rect.Width() * column / shape.columns; };
    const auto y = [&](int row) { return TitleHeight + (Rect.Height() - TitleHeight) * row / shape.rows; };
    const int column = box / shape.rows, row = box % shape.rows;
    return { x(column), y(row), x(column + 1), y(row + 1) };
}

int CZhSortUnit::CountRows(int box) const
{
    const int room = (GetBoxRect(0).Height() - RowHeight - 2) / RowHeight;
    return std::clamp(room, 0, GetBox(box).count);
}

CRect CZhSortUnit::GetEntryRect(int box, int row) const
{
    const CRect all = GetBoxRect(box);
    const CPoint corner = Rect.TopLeft() + CPoint(all.left + 1, all.top + 2 + (row + 1) * RowHeight);
    return { corner, CSize(all.Width() - 1, RowHeight) };
}

CRect CZhSortUnit::GetPageRect(Page page) const
{
    constexpr int width = 80;
    return { 2 + page * width, 2, 2 + (page + 1) * width, TitleHeight - 2 };
}

CRect CZhSortUnit::GetIconRect() const { return { Rect.Width() - TitleHeight, 0, Rect.Width(), TitleHeight }; }

// ---- Input

void CZhSortUnit::OnKey(int key)
{
    const int boxes = CountBoxes();
    const auto step = [&](int by) { m_box = (m_box + by + boxes) % boxes; };
    switch (key) {
    case VK_LEFT: step(-GetRankingShape(m_layout).rows); break;
    case VK_RIGHT: step(GetRankingShape(m_layout).rows); break;
    case VK_UP:
        if (--m_row < 0) {
            step(-1);
            m_row = RankingGroup::Room;
        }
        break;
    case VK_DOWN:
        if (++m_row >= CountRows(m_box)) {
            step(1);
            m_row = 0;
        }
        break;
    default: return;
    }
    m_row = std::min(std::max(m_row, 0), CountRows(m_box) - 1); // none in an empty box
    m_isChosen = true;
    Paint();
}

void CZhSortUnit::OnClick(CPoint at)
{
    for (const Page page : { BasicPage, FlowPage }) {
        if (HasPages() && GetPageRect(page).PtInRect(at))
            return SetPage(page);
    }
    if (!SelectAt(at) && GetIconRect().PtInRect(at))
        ShowMenu(Rect.TopLeft() + CPoint(GetIconRect().left, TitleHeight), true);
}

std::optional<std::pair<int, int>> CZhSortUnit::FindEntry(CPoint at) const
{
    for (int box = 0; box < CountBoxes(); ++box) {
        for (int row = 0; row < CountRows(box); ++row) {
            if (GetEntryRect(box, row).PtInRect(at + Rect.TopLeft()))
                return std::pair(box, row);
        }
    }
    return {};
}

bool CZhSortUnit::SelectAt(CPoint at)
{
    const auto entry = FindEntry(at);
    if (!entry)
        return false;
    std::tie(m_box, m_row) = *entry;
    m_isChosen = true;
    Paint();
    return true;
}

void CZhSortUnit::ShowMenu(CPoint at, bool withSettings)
{
    CMenu menu = BuildRankingMarketMenu();
    menu.CheckMenuItem(CommandFirstCategoryRanking + m_market, MF_BYCOMMAND | MF_CHECKED);
    if (withSettings) {
        CMenu markets = std::exchange(menu, {});
        menu.AppendMenu(MF_POPUP, std::move(markets), "市场");
        menu.AppendMenu(MF_STRING, CommandRankingSettings, "排名设置");
    }
    Host->ClientToScreen(&at);
    if (const int command = menu.TrackPopupMenu(TPM_RETURNCMD | TPM_RIGHTBUTTON, at.x, at.y, Host))
        Host->PostMessage(WM_COMMAND, static_cast<WPARAM>(command));
}

// ---- Painting

void CZhSortUnit::Paint()
{
    if (IsRectEmpty())
        return;
    CUnitDC dc(*this);
    const CPriceColors colors(!IsFed(GetFirstStock()));
    g_GdiKit.SelectFont(&dc, TextFont);
    PaintTitle(dc);
    if (m_hasNone) // open funds, or before the first trade
        return DrawCenteredNotice(&dc, { 0, TitleHeight, Rect.Width(), Rect.Height() }, "没有符合条件的品种");
    for (int box = 0; box < CountBoxes(); ++box)
        PaintBox(dc, box);
}

void CZhSortUnit::PaintTitle(CDC& dc) const
{
    const Theme& theme = GetTheme();
    dc.FillSolidRect({ 0, 0, Rect.Width(), TitleHeight }, theme.bar);
    for (const Page page : { BasicPage, FlowPage }) {
        if (!HasPages())
            break;
        if (page == m_page)
            dc.FillSolidRect(GetPageRect(page), theme.chosen);
        g_GdiKit.DrawTextFormatted(&dc, GetPageRect(page), page == m_page ? theme.chosenText : theme.dimText, DT_CENTER | oneLine, "%s",
            page == BasicPage ? "基本栏目" : "资金栏目");
    }
    const std::string title = m_isLoaded || !IsOnLayout() ? "综合排名 - " + GetCategoryName(m_market, -1) : "请点击右边图标设置市场";
    const int side = HasPages() ? GetPageRect(FlowPage).right : TitleHeight;
    const CRect room(side, 0, Rect.Width() - side, TitleHeight);
    g_GdiKit.DrawTextFormatted(&dc, room, g_scheme[SchemeTitle], DT_CENTER | oneLine, "%s", title.c_str());
    DrawGridIcon(&dc, GetIconRect().left + 4, (TitleHeight - iconSize) / 2, GridSettingsIcon, iconSize, theme.dimText);
}

void CZhSortUnit::PaintBox(CDC& dc, int box) const
{
    const CRect area = GetBoxRect(box);
    if (area.Width() < RowHeight || area.Height() < RowHeight)
        return;
    const CRect head(area.left, area.top + 1, area.right, area.top + 1 + RowHeight);
    const int kind = GetActiveOptions()[static_cast<size_t>(box)];
    const std::string title = GetRankingTitle(kind, IsExtendedMarket() ? extendedMinutes : m_minutes);
    dc.FillSolidRect(head, GetTheme().panel);
    g_GdiKit.DrawTextFormatted(&dc, head, g_scheme[SchemeGridHeader], DT_CENTER | oneLine, "%s", title.c_str());
    dc.FillSolidRect({ area.left, area.top, area.right, area.top + 1 }, g_scheme[SchemeAxes]);
    if (area.left > 0)
        dc.FillSolidRect({ area.left, area.top, area.left + 1, area.bottom }, g_scheme[SchemeAxes]);
    for (int row = 0; row < CountRows(box); ++row)
        PaintEntry(dc, box, row);
}

void CZhSortUnit::PaintEntry(CDC& dc, int box, int row) const
{
    const RankingGroup::Entry& entry = GetBox(box).entries[row];
    const CodeRecord* code = g_stockTable->FindCodeRecord(text::Field(entry.code), entry.market);
    if (!code)
        return;
    CRect line = GetEntryRect(box, row);
    line.OffsetRect(-Rect.left, -Rect.top);
    if (box == m_box && row == m_row) {
        dc.FillSolidRect(line, g_scheme[SchemeHighlight]);
        dc.FillSolidRect({ line.left, line.bottom - 1, line.right, line.bottom }, g_scheme[SchemeGridSelection]);
    }
    line.DeflateRect(margin, 0);

    // The figures keep their room; a narrow box cuts the name, and a very narrow one leaves the price out.
    const int digit = dc.GetTextExtent("8").cx;
    const RankedValue value = FormatRankedValue(GetActiveOptions()[static_cast<size_t>(box)], entry.value);
    const std::string shown(text::Trim(value.text));
    g_GdiKit.DrawTextFormatted(&dc, line, value.color, DT_RIGHT | oneLine, "%s", shown.c_str());
    const bool hasPrice = IsGiven(entry.last) && line.Width() >= 23 * digit;
    line.right -= std::max<int>(9 * digit, dc.GetTextExtent(shown).cx + digit);
    if (hasPrice) {
        const std::string price = FormatPrice(entry.last, GetPriceDecimals(code));
        const float close = g_stockTable->GetPrevClose(code);
        const COLORREF color = IsGiven(close) ? GetPriceColor(entry.last, close) : g_scheme[SchemeLevel];
        g_GdiKit.DrawTextFormatted(&dc, line, color, DT_RIGHT | oneLine, "%s", price.c_str());
        line.right -= dc.GetTextExtent(price).cx + digit;
    }
    const std::string name(text::Field(code->name));
    g_GdiKit.DrawTextFormatted(&dc, line, GetCodeBlockColor(code, g_scheme[SchemeGridName]), DT_LEFT | oneLine, "%s", name.c_str());
    DrawCodeMark(&dc, code, std::min<int>(line.left + dc.GetTextExtent(name).cx + 1, line.right), line.top, Host, Rect.TopLeft());
}
