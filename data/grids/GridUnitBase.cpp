#include "data/grids/GridUnitBase.h"

#include "data/controls/CodeMark.h"
#include "data/controls/GdiKit.h"
#include "data/controls/HoverTipList.h"
#include "data/grids/GridMenus.h"
#include "data/ids/GridCommands.h"
#include "data/store/blocks/BlockCategories.h"
#include "data/store/settings/GlobalState.h"
#include "platform/base/Clock.h"
#include "platform/base/Text.h"
#include "platform/ui/Theme.h"

#include <algorithm>

namespace
{

enum Child { HorizontalBar = 191, VerticalBar = 192, TabBar = 211 };

constexpr int ScrollWidth = 14;
constexpr int NarrowestScroll = 64;
constexpr int LeastHeight = 40;
constexpr int HeadingAir = 8;
constexpr int TwoLinesAir = 6;

std::string GetExportText(const TableCell& cell, bool asSheet)
{
    return (cell.isCode && asSheet ? QuoteForSheet(cell.exported) : cell.exported) + '\t';
}

} // namespace

CGridUnitBase::CGridUnitBase(int frozenColumns, const UnitCreateBlock* block)
    : CUnit(block), CGridTable(frozenColumns), m_category { CategoryAShares, -1 }
{}

// ---- Controls and places

bool CGridUnitBase::CreateControls(CWnd* host, LPARAM noticeValue)
{
    Host = host;
    m_horizontal.SetNotify(CVrlnScrollBar::Horizontal, host, WM_VRLN_HSCROLL, noticeValue);
    m_vertical.SetNotify(CVrlnScrollBar::Vertical, host, WM_VRLN_VSCROLL, noticeValue);
    if (!m_horizontal.Create("VRLN_ScrollBar", "", WS_CHILD | WS_VISIBLE, {}, host, HorizontalBar)
        || !m_vertical.Create("VRLN_ScrollBar", "", WS_CHILD | WS_VISIBLE, {}, host, VerticalBar) || !m_tabs.CreateIn(host, TabBar))
        return false;
    FillTabs();
    return true;
}

void CGridUnitBase::FillTabs()
{
    m_tabs.Clear();
    m_tabs.AddTab("分类", CommandMenuTab, CategoryMenu);
    m_tabs.AddListedTabs(0);
}

void CGridUnitBase::SelectCategoryTab()
{
    if (!m_tabs.SelectCategoryTab(m_category))
        m_tabs.SetCurSel(0);
}

void CGridUnitBase::Place(const CRect& rect)
{
    Rect = rect;
    LocalRect = { 0, 0, rect.Width(), rect.Height() };
    ResetScrollBars();
}

void CGridUnitBase::ResetScrollBars()
{
    if (!m_tabs.m_hWnd)
        return;
    if (IsRectEmpty()) {
        gridRect = {};
        for (CWnd* control : std::initializer_list<CWnd*> { &m_tabs, &m_horizontal, &m_vertical })
            control->MoveWindow({});
        return;
    }
    gridRect = { Rect.left, Rect.top, std::max(Rect.left, Rect.right - ScrollWidth), std::max(Rect.top, Rect.bottom - CTabRow::Height) };
    const int tabsWidth = m_tabs.Place(Rect.left, gridRect.bottom, std::max(0, Rect.Width() - NarrowestScroll));
    m_horizontal.MoveWindow({ Rect.left + tabsWidth, gridRect.bottom, Rect.right, Rect.bottom });
    m_vertical.MoveWindow({ gridRect.right, Rect.top, Rect.right, gridRect.bottom });
    Redraw();
}

void CGridUnitBase::UpdateScrollBars()
{
    if (!m_tabs.m_hWnd)
        return;
    m_horizontal.SetRange(0, std::max(0, GetScrollColumnCount() - 1), false);
    m_horizontal.SetPos(firstColumn, true);
    m_vertical.SetRange(0, GetLastFirstRow(), false);
    m_vertical.SetPos(firstRow, true);
}

void CGridUnitBase::CalcVisible()
{
    MeasureFont();
    headerHeight = glyphHeight + HeadingAir;
    tabRowHeight = GetHeading().texts.empty() ? 0 : headerHeight;
    if (m_hasTwoLines)
        rowHeight = 2 * glyphHeight + TwoLinesAir;
    firstRowOffset = headerHeight + (GetBaseLine().empty() ? 0 : rowHeight);
    currentRow = std::clamp(currentRow, 0, std::max(0, GetRowCount() - 1));
    firstColumn = std::clamp(firstColumn, 0, std::max(0, GetScrollColumnCount() - 1));
    CalcPage();
}

// A title is never cut, also with the arrow of the sort behind it.
int CGridUnitBase::ColumnWidth(int column) const
{
    const TableColumn& its = m_columns[static_cast<size_t>(column)];
    const int titleWidth = static_cast<int>(its.title.size()) * glyphWidth + SortArrowRoom + 2 * CellMargin;
    const int indent = its.isLeft ? TextLeft({ column, 0, 0 }) : 0;
    return std::max(its.width * (glyphWidth + 1), titleWidth) + indent;
}

CRect CGridUnitBase::GetCornerRect() const
{
    return { gridRect.left, gridRect.top, gridRect.left + rowNumberWidth, gridRect.top + RowTop(0) };
}

// ---- Rows

void CGridUnitBase::SetCategory(int block, int category)
{
    const bool exists = (category < CategoryExtended || g_state.hasExtendedMarkets) && (block != -1 || category != -1);
    if (exists)
        m_category = { category, block };
    m_rows = GetCategoryCodes(m_category.block, m_category.category, GridRowMaximum);
    SelectCategoryTab();
}

IndexList CGridUnitBase::GetPageItems() const
{
    const int first = std::min(firstRow, GetRowCount());
    return { m_rows.begin() + first, m_rows.begin() + std::min(first + pageRows, GetRowCount()) };
}

int CGridUnitBase::GetCurrentItem() const { return currentRow < GetRowCount() ? m_rows[static_cast<size_t>(currentRow)] : -1; }

int CGridUnitBase::RowStockAt(int y) const
{
    const CPoint at(gridRect.left, y);
    return IsInRows(at) ? m_rows[static_cast<size_t>(RowAtPoint(at))] : -1;
}

bool CGridUnitBase::SelectStock(int item)
{
    const auto found = std::find(m_rows.begin(), m_rows.end(), item);
    if (found == m_rows.end())
        return false;
    currentRow = static_cast<int>(found - m_rows.begin());
    if (currentRow < firstRow || currentRow >= firstRow + pageRows)
        firstRow = currentRow;
    Redraw();
    return true;
}

void CGridUnitBase::SetCurrentRow(int row)
{
    currentRow = firstRow = std::max(row, 0);
    Redraw();
}

void CGridUnitBase::SortBy(const Sort& sort)
{
    m_sort = sort;
    OnSortChosen();
    SortRows();
    SetCurrentRow(0);
}

void CGridUnitBase::SortRows()
{
    if (m_sort.column < 0 || m_sort.column >= GetColumnCount())
        return;
    const TableColumn::Order order = m_columns[static_cast<size_t>(m_sort.column)].order;
    if (order == TableColumn::ByItem) {
        m_sort.descending = false;
        std::sort(m_rows.begin(), m_rows.end());
        return;
    }
    const auto sortBy = [this](auto keyOf, auto hasValue) {
        std::vector<std::pair<decltype(keyOf(0)), std::int16_t>> keys;
        IndexList without;
        keys.reserve(m_rows.size());
        for (const std::int16_t item : m_rows) {
            if (auto key = keyOf(item); hasValue(key))
                keys.emplace_back(std::move(key), item);
            else
                without.push_back(item);
        }
        std::sort(keys.begin(), keys.end());
        std::sort(without.begin(), without.end());
        if (m_sort.descending) {
            std::reverse(keys.begin(), keys.end());
            std::reverse(without.begin(), without.end());
        }
        std::copy(
            without.begin(), without.end(), std::transform(keys.begin(), keys.end(), m_rows.begin(), [](auto& key) { return key.second; }));
    };
    if (order == TableColumn::ByText)
        sortBy([this](int item) { return GetCell(item, m_sort.column).shown.text; }, [](const std::string&) { return true; });
    else
        sortBy([this](int item) { return GetSortNumber(item, m_sort.column); }, HasValue);
}

// ---- Input

void CGridUnitBase::OnKeyDown(int key)
{
    if (g_hoverTips)
        g_hoverTips->HideTip();
    const bool withControl = IsKeyDown(VK_CONTROL);
    if (key == VK_END && withControl && firstRow + pageRows < GetRowCount())
        SetCurrentRow(GetRowCount() - 1);
    else if (key == VK_PRIOR && firstRow > 0 && firstRow <= m_capacity)
        SetCurrentRow(0);
    else
        MoveByKey(key);
}

bool CGridUnitBase::OnRowClick(CPoint at)
{
    if (at.y < GetCornerRect().bottom)
        return false;
    MoveTo(std::min(RowAtPoint(at), firstRow + pageRows - 1));
    return true;
}

void CGridUnitBase::OnLButtonDown(CPoint at)
{
    if (OnRowClick(at))
        return;
    const int y = at.y - gridRect.top - tabRowHeight;
    const int place = ColumnAtPoint(at);
    if (y < 0 || y >= headerHeight || place < 0)
        return;
    const int column = GetColumnId(place);
    SortBy({ column, column != m_sort.column || !m_sort.descending });
}

// While a scroll bar is dragged, it sends more notices than the table can be painted for. Some are left out; then the bar is set
// back to the rows that show.
bool CGridUnitBase::TakesScrollNotice()
{
    constexpr std::uint64_t shortestPause = 30;
    const std::uint64_t now = GetTickCount();
    if (m_lastScroll && now - *m_lastScroll < shortestPause) {
        UpdateScrollBars();
        return false;
    }
    m_lastScroll = now;
    return true;
}

void CGridUnitBase::ScrollToColumn(int column)
{
    if (TakesScrollNotice())
        SetFirstColumn(column);
}

void CGridUnitBase::ScrollToRow(int row)
{
    if (!TakesScrollNotice())
        return;
    if (g_hoverTips)
        g_hoverTips->HideTip();
    currentRow += std::clamp(row, 0, std::max(0, GetRowCount() - 1)) - firstRow;
    SetFirstRow(row);
}

// ---- Painting

int CGridUnitBase::ProcessMsg(std::uint32_t message, WPARAM, LPARAM)
{
    if (message != WM_PAINT)
        return 0;
    Redraw();
    return 1;
}

void CGridUnitBase::Redraw()
{
    CalcVisible();
    UpdateScrollBars();
    if (Host && Host->m_hWnd && !IsRectEmpty())
        Host->InvalidateRect(&gridRect);
}

void CGridUnitBase::Paint(CDC* dc)
{
    CalcVisible();
    const CTablePainting painting(*dc, gridRect);
    const bool hasRoom = gridRect.Height() >= LeastHeight;
    dc->FillSolidRect({ 0, hasRoom ? RowTop(pageRows) : 0, gridRect.Width(), gridRect.Height() }, g_scheme[SchemeGridBackground]);
    if (!hasRoom)
        return;
    DrawHeading(dc);
    DrawHeader(dc);
    DrawBaseLine(dc);
    for (int position = 0; position < pageRows; ++position) {
        DrawSelectionBar(dc, position, firstRow + position == currentRow);
        DrawRowNumber(dc, position);
        for (const ColumnPlace& place : m_places)
            DrawCell(dc, place, RowTop(position), GetCell(m_rows[static_cast<size_t>(firstRow + position)], place.column));
        DrawRowCursor(dc, position);
    }
    if (m_rows.empty())
        g_GdiKit.DrawTextFormatted(dc, { 0, RowTop(0), gridRect.Width(), RowTop(3) }, g_scheme[SchemeAxisText],
            DT_CENTER | DT_VCENTER | DT_SINGLELINE, "%s", GetEmptyText().c_str());
}

void CGridUnitBase::DrawHeading(CDC* dc) const
{
    const Heading heading = GetHeading();
    if (heading.texts.empty())
        return;
    dc->FillSolidRect({ 0, 0, gridRect.Width(), tabRowHeight }, GetTheme().panel);
    CRect room(HeadingAir, 0, gridRect.Width() - HeadingAir, tabRowHeight);
    const auto draw = [&](const std::string& text, COLORREF color) {
        dc->SetTextColor(color);
        if (room.Width() > 0)
            dc->DrawText(text, room, DT_LEFT | DT_SINGLELINE | DT_VCENTER | DT_END_ELLIPSIS | DT_NOPREFIX);
        room.left += dc->GetTextExtent(text).cx;
    };
    draw(heading.texts.front(), g_scheme[SchemeGridName]);
    for (size_t i = 1; i < heading.texts.size(); ++i)
        draw(heading.texts[i], g_scheme[i % 2 ? SchemeAxisText : SchemeText]);
    room.left += 2 * HeadingAir;
    if (dc->GetTextExtent(heading.hint).cx <= room.Width())
        draw(heading.hint, g_scheme[SchemeAxisText]);
}

void CGridUnitBase::DrawHeader(CDC* dc) const
{
    const CRect area = DrawHeaderGround(dc);
    for (const ColumnPlace& place : m_places) {
        const TableColumn& column = m_columns[static_cast<size_t>(place.column)];
        const bool isSorted = place.column == m_sort.column && column.order != TableColumn::ByItem;
        DrawTitle(dc, place, { column.isLeft, isSorted, m_sort.descending }, column.title, area.top, headerHeight);
    }
}

void CGridUnitBase::DrawBaseLine(CDC* dc) const
{
    const std::vector<TableCell> cells = GetBaseLine();
    if (cells.empty())
        return;
    const int top = tabRowHeight + headerHeight;
    dc->FillSolidRect({ 0, top, gridRect.Width(), RowTop(0) }, GetTheme().panel);
    dc->FillSolidRect({ 0, RowTop(0) - 1, gridRect.Width(), RowTop(0) }, GetTheme().line);
    for (const ColumnPlace& place : m_places)
        DrawCell(dc, place, top, cells[static_cast<size_t>(place.column)]);
}

void CGridUnitBase::DrawCell(CDC* dc, const ColumnPlace& place, int top, const TableCell& cell) const
{
    if (cell.lower) {
        DrawCellText(dc, place, top - glyphHeight / 2, cell.shown);
        DrawCellText(dc, place, top + glyphHeight / 2, *cell.lower);
        return;
    }
    DrawCellText(dc, place, top, cell.shown);
    if (cell.named && cell.named->mark)
        DrawCodeMark(dc, cell.named, TextLeft(place) + dc->GetTextExtent(cell.shown.text).cx + 1, top + 1, Host, gridRect.TopLeft());
}

// ---- Files

std::string CGridUnitBase::GetExportHead(bool asSheet) const
{
    std::string lines;
    for (const std::string& text : GetHeading().texts)
        lines += text;
    if (!lines.empty())
        lines += LineEnd;
    for (const TableColumn& column : m_columns)
        lines += column.title + '\t';
    lines += LineEnd;
    const std::vector<TableCell> base = GetBaseLine();
    for (const TableCell& cell : base)
        lines += GetExportText(cell, asSheet);
    return base.empty() ? lines : lines + LineEnd;
}

std::string CGridUnitBase::GetExportLine(int row, bool asSheet) const
{
    std::string line;
    for (int column = 0; column < GetColumnCount(); ++column)
        line += GetExportText(GetCell(m_rows[static_cast<size_t>(row)], column), asSheet);
    return line + LineEnd;
}
