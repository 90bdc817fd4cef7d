#include "data/grids/GridUnitBase.h"

#include "data/controls/CodeMark.h"
#include "data/controls/GdiKit.h"
#include "data/controls/HoverTipList.h"
#include "data/grids/GridMenus.h"
#include "data/ids/GridCommands.h"
#include "data/store/LinkRules.h"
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
    return (asSheet ? GetSheetText(cell.shown, cell.exported, cell.isCode) : cell.exported) + '\t';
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
        m_rect = {};
        for (CWnd* control : std::initializer_list<CWnd*> { &m_tabs, &m_horizontal, &m_vertical })
            control->MoveWindow({});
        return;
    }
    m_rect = { Rect.left, Rect.top, std::max(Rect.left, Rect.right - ScrollWidth), std::max(Rect.top, Rect.bottom - CTabRow::Height) };
    const int tabsWidth = m_tabs.Place(Rect.left, m_rect.bottom, std::max(0, Rect.Width() - NarrowestScroll));
    m_horizontal.MoveWindow({ Rect.left + tabsWidth, m_rect.bottom, Rect.right, Rect.bottom });
    m_vertical.MoveWindow({ m_rect.right, Rect.top, Rect.right, m_rect.bottom });
    Redraw();
}

void CGridUnitBase::UpdateScrollBars()
{
    if (!m_tabs.m_hWnd)
        return;
    m_horizontal.SetRange(0, std::max(0, GetScrollColumnCount() - 1), false);
    m_horizontal.SetPos(m_firstColumn, true);
    m_vertical.SetRange(0, GetLastFirstRow(), false);
    m_vertical.SetPos(GetFirstRow(), true);
}

void CGridUnitBase::CalcVisible()
{
    MeasureFont();
    m_headerHeight = m_glyphHeight + HeadingAir;
    m_stripHeight = GetHeading().texts.empty() ? 0 : m_headerHeight;
    if (m_hasTwoLines)
        m_rowHeight = 2 * m_glyphHeight + TwoLinesAir;
    m_firstRowOffset = m_headerHeight + (GetBaseLine().empty() ? 0 : m_rowHeight);
    m_firstColumn = std::clamp(m_firstColumn, 0, std::max(0, GetScrollColumnCount() - 1));
    CalcPage();
}

// A title is never cut, also with the arrow of the sort behind it.
int CGridUnitBase::ColumnWidth(int column) const
{
    const TableColumn& its = m_columns[static_cast<size_t>(column)];
    const int titleWidth = static_cast<int>(its.title.size()) * m_glyphWidth + SortArrowRoom + 2 * CellMargin;
    const int indent = its.isLeft ? TextLeft({ column, 0, 0 }) : 0;
    return std::max(its.width * (m_glyphWidth + 1), titleWidth) + indent;
}

CRect CGridUnitBase::GetCornerRect() const { return { m_rect.left, m_rect.top, m_rect.left + m_rowNumberWidth, m_rect.top + RowTop(0) }; }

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
    const int first = std::min(GetFirstRow(), GetRowCount());
    return { m_rows.begin() + first, m_rows.begin() + std::min(first + m_position.GetShown(), GetRowCount()) };
}

int CGridUnitBase::GetCurrentItem() const
{
    const int row = m_position.GetCurrent();
    return row < GetRowCount() ? m_rows[static_cast<size_t>(row)] : -1;
}

int CGridUnitBase::RowStockAt(int y) const
{
    const CPoint at(m_rect.left, y);
    return IsInRows(at) ? m_rows[static_cast<size_t>(RowAtPoint(at))] : -1;
}

bool CGridUnitBase::SelectStock(int item)
{
    const auto found = std::find(m_rows.begin(), m_rows.end(), item);
    if (found == m_rows.end())
        return false;
    const int row = static_cast<int>(found - m_rows.begin());
    m_position.SetCount(GetRowCount());
    if (m_position.IsInSight(row))
        MoveTo(row);
    else
        SetCurrentRow(row);
    return true;
}

void CGridUnitBase::SetCurrentRow(int row)
{
    m_position.GoTo(row);
    m_position.ScrollTo(row);
    Redraw();
}

void CGridUnitBase::ResetPosition()
{
    m_position.Begin();
    m_firstColumn = 0;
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
    if (order == TableColumn::ByText)
        SortByKey(m_rows, m_sort.descending, [this](int item) { return std::optional(GetSortText(item, m_sort.column)); });
    else
        SortByKey(m_rows, m_sort.descending, [this](int item) { return KeyOfValue(GetSortNumber(item, m_sort.column)); });
}

// ---- Input

void CGridUnitBase::OnKeyDown(int key)
{
    const bool withControl = IsKeyDown(VK_CONTROL);
    if (key == VK_END && withControl && m_position.GetLastShown() + 1 < GetRowCount())
        SetCurrentRow(GetRowCount() - 1);
    else if (key == VK_PRIOR && GetFirstRow() > 0 && GetFirstRow() <= m_position.GetRoom())
        SetCurrentRow(0);
    else
        MoveByKey(key);
}

bool CGridUnitBase::OnRowClick(CPoint at)
{
    if (at.y < GetCornerRect().bottom)
        return false;
    MoveTo(std::min(RowAtPoint(at), m_position.GetLastShown()));
    return true;
}

void CGridUnitBase::OnLButtonDown(CPoint at)
{
    if (OnRowClick(at))
        return;
    const int y = at.y - m_rect.top - m_stripHeight;
    const int place = ColumnAtPoint(at);
    if (y < 0 || y >= m_headerHeight || place < 0)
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
    const int inPage = m_position.GetCurrent() - GetFirstRow(); // the mark moves along
    if (!m_position.ScrollTo(row))
        return;
    m_position.GoTo(std::min(GetFirstRow() + inPage, m_position.GetLastShown()));
    Redraw();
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
        Host->InvalidateRect(&m_rect);
}

void CGridUnitBase::Paint(CDC* dc)
{
    CalcVisible();
    CHoverTipList::PaintOver(Host, m_rect);
    const CTablePainting painting(*dc, m_rect);
    const CPriceColors colors(!IsFed()); // whatever row is chosen: instruments of extended markets have no figures here
    const bool hasRoom = m_rect.Height() >= LeastHeight;
    dc->FillSolidRect({ 0, hasRoom ? RowTop(m_position.GetShown()) : 0, m_rect.Width(), m_rect.Height() }, g_scheme[SchemeGridBackground]);
    if (!hasRoom)
        return;
    DrawHeading(dc);
    DrawHeader(dc);
    DrawBaseLine(dc);
    for (int position = 0; position < m_position.GetShown(); ++position) {
        const bool isCurrent = GetFirstRow() + position == m_position.GetCurrent();
        DrawSelectionBar(dc, position, isCurrent);
        DrawRowNumber(dc, position, isCurrent);
        for (const ColumnPlace& place : m_places) {
            TableCell cell = GetCell(m_rows[static_cast<size_t>(GetFirstRow() + position)], place.column);
            for (GridCell* figure : { &cell.shown, cell.lower ? &*cell.lower : nullptr }) {
                if (isCurrent && figure)
                    figure->color = GetFigureColorOn(g_scheme[SchemeHighlight], figure->color);
            }
            DrawCell(dc, place, RowTop(position), cell);
        }
        if (isCurrent)
            DrawRowCursor(dc, position);
    }
    if (m_rows.empty())
        g_GdiKit.DrawTextFormatted(dc, { 0, RowTop(0), m_rect.Width(), RowTop(3) }, g_scheme[SchemeAxisText],
            DT_CENTER | DT_VCENTER | DT_SINGLELINE, "%s", GetEmptyText().c_str());
}

void CGridUnitBase::DrawHeading(CDC* dc) const
{
    const Heading heading = GetHeading();
    if (heading.texts.empty())
        return;
    dc->FillSolidRect({ 0, 0, m_rect.Width(), m_stripHeight }, GetTheme().panel);
    CRect room(HeadingAir, 0, m_rect.Width() - HeadingAir, m_stripHeight);
    const auto draw = [&](const std::string& text, COLORREF color) {
        dc->SetTextColor(color);
        if (room.Width() > 0)
            dc->DrawText(text, room, DT_LEFT | DT_SINGLELINE | DT_VCENTER | DT_END_ELLIPSIS | DT_NOPREFIX);
        room.left += dc->GetTextExtent(text).cx;
    };
    draw(heading.texts.front(), g_scheme[SchemeGridName]);
    draw(GetWarning(), GetTheme().warning);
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
        DrawTitle(dc, place, { column.isLeft, isSorted, m_sort.descending }, column.title, area.top, m_headerHeight);
    }
}

void CGridUnitBase::DrawBaseLine(CDC* dc) const
{
    const std::vector<TableCell> cells = GetBaseLine();
    if (cells.empty())
        return;
    const int top = m_stripHeight + m_headerHeight;
    dc->FillSolidRect({ 0, top, m_rect.Width(), RowTop(0) }, GetTheme().panel);
    dc->FillSolidRect({ 0, RowTop(0) - 1, m_rect.Width(), RowTop(0) }, GetTheme().line);
    for (const ColumnPlace& place : m_places)
        DrawCell(dc, place, top, cells[static_cast<size_t>(place.column)]);
}

void CGridUnitBase::DrawCell(CDC* dc, const ColumnPlace& place, int top, const TableCell& cell) const
{
    if (cell.lower) {
        DrawCellText(dc, place, top - m_glyphHeight / 2, cell.shown);
        DrawCellText(dc, place, top + m_glyphHeight / 2, *cell.lower);
        return;
    }
    DrawCellText(dc, place, top, cell.shown);
    if (cell.named && cell.named->mark)
        DrawCodeMark(dc, cell.named, TextLeft(place) + dc->GetTextExtent(cell.shown.text).cx + 1, top + 1, Host, m_rect.TopLeft());
}

// ---- Files

std::string CGridUnitBase::GetExportHead(bool asSheet) const
{
    std::string lines;
    for (const std::string& text : GetHeading().texts)
        lines += text;
    if (!lines.empty())
        lines += GetWarning() + LineEnd;
    for (const ColumnPlace& place : m_places)
        lines += m_columns[static_cast<size_t>(place.column)].title + '\t';
    lines += LineEnd;
    const std::vector<TableCell> base = GetBaseLine();
    for (const ColumnPlace& place : m_places)
        lines += base.empty() ? "" : GetExportText(base[static_cast<size_t>(place.column)], asSheet);
    return base.empty() ? lines : lines + LineEnd;
}

std::string CGridUnitBase::GetExportLine(int row, bool asSheet) const
{
    std::string line;
    for (const ColumnPlace& place : m_places)
        line += GetExportText(GetCell(m_rows[static_cast<size_t>(row)], place.column), asSheet);
    return line + LineEnd;
}
