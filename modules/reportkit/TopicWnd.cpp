/*
 * Shows one grid of a topic definition in a window with tabs, a title, a list and sometimes a bar
 * chart. Load reads the definition, ShowGrid chooses a grid, and Refill builds the columns, rows
 * and bars anew, either from a query on the tables or from single figures of the instrument. A
 * timer then follows newer tables or changing quotes, depending on the kind of grid. The rows keep
 * the text as it came, and units are applied only for showing, so sorting works on the full
 * figures. The items of the list stand in the order of m_rows, and several methods use an item's
 * number as an index there.
 */
#include "modules/reportkit/TopicWnd.h"

#include "modules/api/InstrumentKey.h"
#include "modules/api/ModuleRequests.h"
#include "modules/common/Notice.h"
#include "modules/common/PriceLook.h"
#include "modules/reportkit/PageValues.h"
#include "modules/reportkit/Query.h"
#include "modules/reportkit/Sessions.h"
#include "platform/base/Text.h"

#include <algorithm>
#include <cmath>
#include <span>

namespace
{

enum Child { TabsChild = 1, ListChild = 2 };
constexpr int Margin = 8, TitleHeight = 36, ChartHeight = 220, LabelHeight = 20;
constexpr int TabsTop = 1, TabsHeight = 25, TabAreaHeight = 54; // as where the terminal has tabs above a topic
constexpr int CharacterWidth = 7, CellMargins = 28;
constexpr size_t MostBars = 12;
constexpr int TablesTimer = 1, TablesPause = 300; // newer ones may come at any time
constexpr int QuotesTimer = 2, QuotesPause = 3000;
enum FigureColumn { FigureName, FigureValue };

// Gives an empty entry when the id has no code, so that the callers get empty texts for code and
// name.
tagSECUMAIN FindSecurity(std::string_view id)
{
    T2EEClientSession* session = GetGlobalMainT2EEClientSession();
    tagSECUMAIN unknown {};
    const std::string key(id);
    return CwFileUtil::GetSecuCode(session, unknown.code, sizeof unknown.code, key.c_str()) ? session->securitiesById[key] : unknown;
}

std::string KeyOf(const tagSECUMAIN& security) { return std::string(security.market) + "#" + security.code; }

std::string CellText(std::string_view cell, const XmlElement& column)
{
    constexpr size_t dateLength = 8;
    const std::string kind = Attribute(column, "kind");
    if (kind == "code")
        return FindSecurity(cell).code;
    if (kind == "name")
        return FindSecurity(cell).abbreviation;
    // The later place comes first, since an insertion moves what follows it: 20240331 becomes
    // 202403-31 and then 2024-03-31.
    if (kind == "date" && cell.size() == dateLength)
        return std::string(cell).insert(6, "-").insert(4, "-");
    return cell.empty() ? UnknownFigure : std::string(cell);
}

std::string_view CellOf(const QueryAnswer& answer, size_t row, std::string_view field)
{
    // A field that the table lacks reads as an empty cell, so a definition may name it without
    // harm to the other columns.
    const int column = answer.table->ColumnOf(field);
    return column < 0 ? std::string_view() : answer.table->Cell(row, column);
}

void KeepLatest(QueryAnswer& answer, std::string_view field)
{
    // The cells are compared as text, which puts days written like 20240331 in order of time. If
    // the field is missing, all cells are empty and equal, and every row stays.
    std::string_view latest;
    for (const size_t row : answer.rows)
        latest = std::max(latest, CellOf(answer, row, field));
    std::erase_if(answer.rows, [&](size_t row) { return CellOf(answer, row, field) != latest; });
}

} // namespace

BEGIN_MESSAGE_MAP(CTopicWnd, CWnd)
    ON_WM_SIZE()
    ON_WM_PAINT()
    ON_WM_TIMER()
    ON_NOTIFY(TCN_SELCHANGE, TabsChild, OnTab)
    ON_NOTIFY(LVN_COLUMNCLICK, ListChild, OnColumn)
    ON_NOTIFY(LVN_ITEMACTIVATE, ListChild, OnRowOpened)
END_MESSAGE_MAP()

bool CTopicWnd::Open(std::uint32_t style, const CRect& rect, CWnd* parent, int id)
{
    constexpr int titleSize = -16, tabSize = -14, labelSize = -12, bold = 700, plain = 400;
    m_titleFont.CreateFont(titleSize, bold, "宋体");
    m_tabFont.CreateFont(tabSize, plain, "宋体");
    m_font.CreateFont(labelSize, plain, "宋体");
    // The children are made without WS_VISIBLE; Arrange shows them when there is something in
    // them.
    if (!Create("TopicWnd", "", style, rect, parent, id) || !m_tabs.Create(WS_CHILD | WS_TABSTOP | TCS_BUTTONS, CRect(), this, TabsChild)
        || !m_list.Create(WS_CHILD | WS_TABSTOP | WS_BORDER | LVS_REPORT | LVS_SINGLESEL | LVS_SHOWSELALWAYS, CRect(), this, ListChild))
        return false;
    m_tabs.SetFont(&m_tabFont);
    m_tabs.SetItemSize({ 0, TabsHeight });
    m_list.SetExtendedStyle(LVS_EX_FULLROWSELECT);
    return true;
}

// ---- What it shows

bool CTopicWnd::Load(const std::string& definition)
{
    // A file that can't be read, or one with another root, leaves an empty topic without tabs.
    // What was shown before stays until ShowGrid or another call of Refill follows.
    const std::optional<XmlElement> document = ReadXml(ReadMarkupFile(definition));
    const bool isTopic = document && document->name == "topic";
    m_topic = isTopic ? *document : XmlElement();
    m_tabs.DeleteAllItems();
    for (const XmlElement& grid : m_topic.children)
        m_tabs.InsertItem(m_tabs.GetItemCount(), Attribute(grid, "title"));
    return isTopic;
}

void CTopicWnd::ShowGrid(int number)
{
    // The numbers count from one. Of three grids, 3 gives the index 2, while 0 or 4 falls back to
    // the first grid.
    m_grid = number >= 1 && number <= std::ssize(m_topic.children) ? static_cast<size_t>(number - 1) : 0;
    m_tabs.SetCurSel(static_cast<int>(m_grid));
    Refill();
}

const XmlElement* CTopicWnd::CurrentGrid() const { return m_grid < m_topic.children.size() ? &m_topic.children[m_grid] : nullptr; }

// Builds everything shown from the current grid. The user's sorting and choice are lost here, so a
// caller that wants to keep them has to save and restore them, as OnTimer does.
void CTopicWnd::Refill()
{
    const CPageValues values(m_market, GetEngineInstallFolder(), m_code);
    // Noted before the query runs: tables that arrive in the meantime then make the next tick see
    // another edition and fill again.
    m_tables = GetTableEdition();
    m_title = values.FillIn(Attribute(m_topic, "title"));
    m_awaitsTables = false;
    m_notice = CurrentGrid() ? "暂无数据" : "暂无内容";
    m_columns.clear();
    m_rows.clear();
    m_bars.clear();
    m_sortColumn = -1;
    // The grid before may have been of the other kind, so both timers end and only the fitting one
    // starts.
    KillTimer(QuotesTimer);
    KillTimer(TablesTimer);
    if (const XmlElement* grid = CurrentGrid(); grid && grid->Find("query")) {
        ReadQuery(*grid, values);
        SetTimer(TablesTimer, TablesPause);
    } else if (grid) {
        m_columns = { { "指标", false }, { "数值", true } };
        m_rows = ListFigures(*grid, values);
        AskForQuote(values);
        SetTimer(QuotesTimer, QuotesPause);
    }
    ShowRows();
    Arrange();
}

void CTopicWnd::OnTimer(std::uintptr_t timer)
{
    if (timer == QuotesTimer)
        return FollowQuotes();
    if (!IsWindowVisible())
        return;
    AskForNewerTables();
    // While tables are awaited every tick fills again, which keeps the progress in the notice
    // moving.
    if (!m_awaitsTables && m_tables == GetTableEdition())
        return;
    // Refill resets all three. The direction of the sorting is left alone by it, and SortBy
    // ignores the -1 that stands for no sorting.
    const int sorted = m_sortColumn, top = m_list.GetTopIndex(), chosen = m_list.GetNextItem(-1, LVNI_SELECTED);
    const std::string opens = chosen < 0 ? "" : m_rows[static_cast<size_t>(chosen)].opens;
    Refill();
    SortBy(sorted);
    m_list.EnsureVisible(m_list.GetItemCount() - 1); // from below, the next row to be seen becomes the top one
    m_list.EnsureVisible(top);
    // The chosen row is found again by what it opens, since its place may have changed with the
    // new tables.
    if (const auto row = std::ranges::find(m_rows, opens, &Row::opens); !opens.empty() && row != m_rows.end())
        m_list.SetItemState(static_cast<int>(row - m_rows.begin()), LVIS_SELECTED | LVIS_FOCUSED, LVIS_SELECTED | LVIS_FOCUSED);
}

// Grids with a query are left out: their own timer looks for newer tables.
void CTopicWnd::RefreshFigures()
{
    if (CurrentGrid() && !CurrentGrid()->Find("query"))
        Refill();
}

std::vector<CTopicWnd::Row> CTopicWnd::ListFigures(const XmlElement& grid, const CPageValues& values)
{
    std::vector<Row> rows;
    for (const XmlElement& figure : grid.children) {
        const std::string name = Attribute(figure, "name");
        const std::string title = figure.Find("title") ? Attribute(figure, "title") : name;
        // Figures that are unknown get no row, so the number of rows can change from one reading
        // to the next.
        if (const std::string value = values.FillIn("{" + name + "}"); value != UnknownFigure)
            rows.push_back({ { title, value }, {} });
    }
    return rows;
}

// The rows stay as the user has sorted them.
void CTopicWnd::FollowQuotes()
{
    const XmlElement* grid = CurrentGrid();
    if (!grid || !IsWindowVisible())
        return;
    const CPageValues values(m_market, GetEngineInstallFolder(), m_code);
    const std::vector<Row> figures = ListFigures(*grid, values);
    // A figure has become known or unknown, and the list needs other rows than it has.
    if (figures.size() != m_rows.size())
        return Refill();
    for (int place = 0; place < std::ssize(m_rows); ++place) {
        std::vector<std::string>& cells = m_rows[place].cells;
        // Matched by title and not by place, because the rows may be sorted while the new figures
        // come in the order of the definition.
        const auto figure = std::ranges::find_if(figures, [&](const Row& row) { return row.cells[FigureName] == cells[FigureName]; });
        if (figure == figures.end() || figure->cells[FigureValue] == cells[FigureValue])
            continue;
        cells[FigureValue] = figure->cells[FigureValue];
        m_list.SetItemText(place, FigureValue, cells[FigureValue]);
    }
    // Asked for after the reading above, so what the request brings is seen at the next tick at
    // the earliest.
    AskForQuote(values);
}

// Nobody else does while this page covers the others.
void CTopicWnd::AskForQuote(const CPageValues& values) const
{
    const MarketInstrument* instrument = values.GetInstrument();
    if (!instrument || !m_command)
        return;
    char none[24] = {};
    std::string key = MakeInstrumentKey(instrument->market, instrument->code);
    m_command(none, 0, key.data(), static_cast<long>(key.size()), ModuleQueueQuotes, ModuleMainWindow, 0);
}

void CTopicWnd::ReadQuery(const XmlElement& grid, const CPageValues& values)
{
    const T2EEClientSession* session = GetGlobalMainT2EEClientSession();
    if (!session || !session->engine)
        return;
    QueryAnswer answer = session->engine->Ask(values.FillIn(Attribute(grid, "query")));
    // An empty explanation means that tables are there and the query itself failed; then its own
    // message is shown and the timer doesn't fill again until the edition changes.
    if (!answer.table) {
        m_notice = TellWhyNoFigures();
        m_awaitsTables = !m_notice.empty();
        if (!m_awaitsTables)
            m_notice = answer.failure;
        return;
    }
    if (grid.Find("latest"))
        KeepLatest(answer, Attribute(grid, "latest"));

    // Both are indexes into m_columns, which match the cells of a row because columns and cells
    // are added in the order of the grid's children. For the labels the first column of names or
    // text counts.
    std::optional<size_t> charted, named;
    for (const XmlElement& column : grid.children) {
        const std::string kind = Attribute(column, "kind");
        if (Attribute(column, "field") == Attribute(grid, "chart"))
            charted = m_columns.size();
        if (kind == "name" || kind == "text")
            named = named.value_or(m_columns.size());
        m_columns.push_back({ Attribute(column, "title"), kind.empty(), text::ToDouble(Attribute(column, "unit")) });
    }
    for (const size_t source : answer.rows) {
        Row& row = m_rows.emplace_back();
        row.opens = CellOf(answer, source, Attribute(grid, "opens"));
        for (const XmlElement& column : grid.children) {
            const std::string_view cell = CellOf(answer, source, Attribute(column, "field"));
            row.cells.push_back(CellText(cell, column));
            // A code column decides what the row opens, in place of the field that the grid names
            // for it.
            if (Attribute(column, "kind") == "code")
                row.opens = KeyOf(FindSecurity(cell));
        }
    }
    // This needs all the rows, and it comes before the bars because their texts are already shown
    // with these decimals.
    for (size_t column = 0; column < m_columns.size(); ++column) {
        if (m_columns[column].unit > 0)
            m_columns[column].decimals = DecimalsOf(column);
    }
    // The chart takes the first 12 rows at most, in the order of the answer. Later sorting changes
    // the list but not the bars.
    for (const Row& row : std::span(m_rows).first(charted ? std::min(m_rows.size(), MostBars) : 0))
        m_bars.push_back({ row.cells[named.value_or(0)], ShownText(row, *charted), NumberIn(row.cells[*charted]).value_or(0) });
    if (!named) // periods run from left to right
        std::ranges::reverse(m_bars);
    m_chartTitle = charted ? m_columns[*charted].title : "";
}

// Chooses the decimals so that the smallest figure of the column, in its unit, keeps three digits
// that count. For 0.0345 the logarithm rounds down to -2, which gives 3 - 1 + 2 = 4 decimals. From
// 1 upwards it is two, and 0.00000012 would need nine but gets six. Zeros are left out, as they
// have no logarithm. The unit has to be above zero.
int CTopicWnd::DecimalsOf(size_t column) const
{
    constexpr int least = 2, most = 6, digits = 3;
    double smallest = 1;
    for (const Row& row : m_rows) {
        const double figure = std::fabs(NumberIn(row.cells[column]).value_or(0) / m_columns[column].unit);
        if (figure > 0)
            smallest = std::min(smallest, figure);
    }
    return std::clamp(digits - 1 - static_cast<int>(std::floor(std::log10(smallest))), least, most);
}

std::string CTopicWnd::ShownText(const Row& row, size_t column) const
{
    const auto& [title, isFigure, unit, decimals] = m_columns[column];
    // With a unit of 10000 and two decimals, 1234567 is shown as 123.46. A cell that is no number,
    // or a column without a unit, is shown as it is.
    const std::optional<double> figure = unit > 0 ? NumberIn(row.cells[column]) : std::nullopt;
    return figure ? text::Format("%.*f", decimals, *figure / unit) : row.cells[column];
}

void CTopicWnd::ShowRows()
{
    m_list.SetRedraw(false);
    m_list.DeleteAllItems();
    while (m_list.GetColumnCount() > 0)
        m_list.DeleteColumn(0);
    for (size_t i = 0; i < m_columns.size(); ++i) {
        // Measured in bytes of the text as shown, not of the cell: ten bytes make a column of 10 *
        // 7 + 28 = 98 pixels.
        size_t longest = m_columns[i].title.size();
        for (const Row& row : m_rows)
            longest = std::max(longest, ShownText(row, i).size());
        const int width = static_cast<int>(longest) * CharacterWidth + CellMargins;
        m_list.InsertColumn(m_list.GetColumnCount(), m_columns[i].title, m_columns[i].isFigure ? LVCFMT_RIGHT : LVCFMT_LEFT, width);
    }
    for (const Row& row : m_rows) {
        const int item = m_list.InsertItem(m_list.GetItemCount(), "");
        for (size_t i = 0; i < row.cells.size(); ++i)
            m_list.SetItemText(item, static_cast<int>(i), ShownText(row, i));
    }
    m_list.SetSortMark(m_sortColumn, m_isRising);
    m_list.SetRedraw(true);
}

// ---- The user

void CTopicWnd::OnColumn(NMHDR* notice, LRESULT*)
{
    const int clicked = reinterpret_cast<const NMLISTVIEW*>(notice)->iSubItem;
    // The first click on a column puts the largest on top, and each further click on the same one
    // turns the order round.
    m_isRising = clicked == m_sortColumn && !m_isRising;
    SortBy(clicked);
}

// What is unknown stays at the end, whichever way the rest goes.
void CTopicWnd::SortBy(int sorted)
{
    // A column of -1 becomes a huge number here and is turned away with the others that don't
    // exist.
    const auto column = static_cast<size_t>(sorted);
    if (column >= m_columns.size())
        return;
    m_sortColumn = sorted;
    // Rows that compare equal keep their order, so sorting by one column and then by another
    // leaves the first order within equal values.
    std::ranges::stable_sort(m_rows, [&](const Row& a, const Row& b) {
        const std::string &first = a.cells[column], &second = b.cells[column];
        if (!m_columns[column].isFigure)
            return m_isRising ? first < second : second < first;
        const std::optional<double> x = NumberIn(first), y = NumberIn(second);
        // A known figure comes before an unknown one in both directions, and two unknown ones
        // count as equal, which keeps the comparison consistent for the sort.
        return x && y ? (m_isRising ? *x < *y : *y < *x) : x && !y;
    });
    ShowRows();
}

void CTopicWnd::OnRowOpened(NMHDR* notice, LRESULT*)
{
    // A click beside the rows has the item -1, which fails the test below after the conversion.
    const auto row = static_cast<size_t>(reinterpret_cast<const NMLISTVIEW*>(notice)->iItem);
    if (row < m_rows.size())
        OpenInstrument(m_rows[row].opens);
}

// ---- Places and painting

int CTopicWnd::GetTitleTop() const { return hasTabs && m_topic.children.size() > 1 ? TabAreaHeight : 0; }

CRect CTopicWnd::GetChartRect() const
{
    const CRect whole = GetClientRect();
    const int top = GetTitleTop() + TitleHeight;
    // The chart needs more than 2 * 220 - 36 = 404 pixels below the title, which leaves at least
    // 185 for the list. Without it the rectangle has no height, but its bottom still tells Arrange
    // where the list begins.
    const bool hasChart = !m_bars.empty() && whole.Height() - top > 2 * ChartHeight - TitleHeight;
    return { Margin, top, whole.right - Margin, top + (hasChart ? ChartHeight : 0) };
}

void CTopicWnd::Arrange()
{
    if (!m_list.m_hWnd)
        return;
    const CRect whole = GetClientRect(), chart = GetChartRect();
    CRect first, last;
    m_tabs.GetItemRect(0, &first);
    m_tabs.GetItemRect(m_tabs.GetItemCount() - 1, &last);
    // The tabs take the width from the first to the last, at most that of the window, and are
    // centred: 201 pixels in a window of 600 begin at 199.
    const int tabsWidth = std::min(last.right - first.left + 1, whole.Width());
    m_tabs.MoveWindow({ CPoint((whole.Width() - tabsWidth) / 2, TabsTop), CSize(tabsWidth, TabsHeight) });
    m_tabs.ShowWindow(GetTitleTop() > 0 ? SW_SHOW : SW_HIDE);
    // In a window lower than the title the list gets no height instead of a negative one.
    m_list.MoveWindow({ 0, chart.bottom, whole.right, std::max(whole.bottom, chart.bottom) });
    m_list.ShowWindow(m_rows.empty() ? SW_HIDE : SW_SHOW);
    Invalidate();
}

void CTopicWnd::OnPaint()
{
    CPaintDC dc(this);
    const CRect whole = GetClientRect();
    dc.FillSolidRect(whole, GetTheme().window);
    dc.SetBkMode(TRANSPARENT);
    const CFont* before = dc.SelectObject(&m_titleFont);
    dc.SetTextColor(GetTheme().text);
    dc.DrawText(m_title, { Margin, GetTitleTop(), whole.right - Margin, GetTitleTop() + TitleHeight },
        DT_VCENTER | DT_SINGLELINE | DT_END_ELLIPSIS);
    dc.SelectObject(&m_font);
    dc.SetTextColor(GetTheme().dimText);
    // DrawChart is reached only with a rectangle that has height, and so with at least one bar,
    // which its search for the highest value and its division by the number of bars need.
    if (m_rows.empty())
        DrawNotice(dc, whole, m_notice);
    else if (!GetChartRect().IsRectEmpty())
        DrawChart(dc);
    dc.SelectObject(before);
}

void CTopicWnd::DrawChart(CDC& dc) const
{
    constexpr int widestSlot = 110, widestBar = 40;
    constexpr unsigned centred = DT_CENTER | DT_VCENTER | DT_SINGLELINE | DT_END_ELLIPSIS;
    const CRect chart = GetChartRect();
    dc.DrawText(m_chartTitle, { chart.left, chart.top, chart.right, chart.top + LabelHeight + Margin }, DT_VCENTER | DT_SINGLELINE);

    // Zero always belongs to the scale, so bars start from a common line even when all values have
    // the same sign.
    const double highest = std::max(std::ranges::max(m_bars, {}, &Bar::value).value, 0.0);
    const double lowest = std::min(std::ranges::min(m_bars, {}, &Bar::value).value, 0.0);
    const int top = chart.top + 2 * LabelHeight + Margin, bottom = chart.bottom - LabelHeight - Margin;
    // Turns a value into a height in the window, where larger values lie higher. With values from
    // -10 to 30 and 144 pixels between, 30 is at the top, zero 108 below it and -10 at the bottom.
    // If all values are zero there is nothing to divide by, and the bottom serves.
    const auto heightOf = [&](double value) {
        return highest > lowest ? top + static_cast<int>((highest - value) / (highest - lowest) * (bottom - top)) : bottom;
    };
    // Twelve bars over 800 pixels get slots of 66 with a gap of 13 on both sides, so a bar is 40
    // wide. With five bars the slot stops at 110.
    const int slot = std::min(chart.Width() / static_cast<int>(m_bars.size()), widestSlot);
    const int gap = std::max((slot - widestBar) / 2, 1), zero = heightOf(0);
    int left = chart.left;
    for (const Bar& bar : m_bars) {
        // A bar below zero hangs from the zero line, so its upper edge is that line and its text
        // stands above it.
        const int end = heightOf(bar.value), upper = std::min(end, zero);
        dc.FillSolidRect(
            { left + gap, upper, left + slot - gap, std::max(end, zero) }, bar.value < 0 ? GetPriceLook().fall : GetPriceLook().rise);
        dc.SetTextColor(GetTheme().text);
        dc.DrawText(bar.text, { left, upper - LabelHeight, left + slot, upper }, centred);
        dc.SetTextColor(GetTheme().dimText);
        dc.DrawText(bar.label, { left, bottom + 2, left + slot, bottom + 2 + LabelHeight }, centred);
        left += slot;
    }
    // Drawn last, to lie over the bars, and only as far as the slots reach.
    dc.FillSolidRect({ chart.left, zero, left, zero + 1 }, GetTheme().strongLine);
}
