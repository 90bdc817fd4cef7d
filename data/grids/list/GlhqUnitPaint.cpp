// Places and the picture of the small list.

#include "data/controls/CodeMark.h"
#include "data/controls/GdiKit.h"
#include "data/controls/PaintHelper.h"
#include "data/grids/GridColumns.h"
#include "data/grids/GridIcons.h"
#include "data/grids/list/GlhqUnit.h"
#include "data/pages/UnitView.h"
#include "data/pages/unit/UnitPaint.h"
#include "data/store/LinkRules.h"
#include "data/store/ShellServices.h"
#include "data/store/settings/UserSettings.h"
#include "data/store/table/Instruments.h"
#include "platform/base/Text.h"
#include "platform/ui/Theme.h"

namespace
{

constexpr int scrollWidth = 15;
constexpr int tabRowHeight = 20;
// Below this width or height the scroll bar and tab row get empty rectangles, and Paint stops
// after the frame.
constexpr int leastSide = 25;
constexpr int margin = 4;       // from a column's edge to its text
constexpr int numberDigits = 4; // of the rows' numbers
// LayOut adds this to every title's width, so a column has space for the sort mark before it is
// sorted and keeps its width when the mark comes or goes.
constexpr int arrowRoom = 11;
constexpr unsigned oneLine = DT_VCENTER | DT_SINGLELINE | DT_END_ELLIPSIS;

// Returns the note that PaintName sets behind a name, or an empty string. The first test relies on
// the order of the market numbers: those up to Shanghai can only get the block note.
const char* KindNote(const CodeRecord& code)
{
    if (code.market <= Shanghai)
        return IsBlockIndexCode(text::Field(code.code)) ? "(板指)" : "";
    return code.kind == HongKongKind && code.market != HongKongWarrantMarket ? "(H股)" : "";
}

} // namespace

// ---- Places

CRect CGlhqUnit::GetContentRect() const
{
    // The result is relative to the unit's own corner, not to Rect. It starts at 1 to spare the
    // frame lines. A unit of 200 by 300 with tabs gives 1, 1, 185, 280.
    const bool hasTabs = m_mode == Related || m_mode == Orders;
    return { 1, 1, Rect.Width() - scrollWidth, Rect.Height() - (hasTabs ? tabRowHeight : 0) };
}

// The two child windows are placed in the coordinates of Rect, so its corner is added to the
// content's measures. In modes without tabs the content reaches down to Rect.bottom, and the tab
// row gets a height of 0.
void CGlhqUnit::UpdateScrollBars()
{
    const bool isShown = Rect.Width() >= leastSide && Rect.Height() >= leastSide;
    const int right = Rect.right - scrollWidth, bottom = Rect.top + GetContentRect().bottom;
    m_scrollBar.MoveWindow(isShown ? CRect(right, Rect.top + 1, Rect.right, Rect.bottom) : CRect());
    m_tabRow.MoveWindow(isShown ? CRect(Rect.left + 1, bottom, right, Rect.bottom) : CRect());
    m_tabRow.RecalcLayout();
    LayOut();
}

// Widths are counted in digits of the text font and turned into pixels with m_glyph, so LayOut
// must have measured that first. With a digit 8 pixels wide the code column takes 7 * 8 + 2 * 4 =
// 64. The name is wider on the first tab of Related, where PaintName adds a note.
int CGlhqUnit::GetColumnWidth(int column) const
{
    constexpr float code = 7, nameWithNote = 18, longName = 16;
    float digits = GetGridColumnSettings().widths[static_cast<size_t>(column)];
    if (column == CodeColumn)
        digits = code;
    else if (column == NameColumn && m_mode == Related && m_tab == 0)
        digits = nameWithNote;
    else if (column == NameColumn && (m_mode >= FundHoldings || !m_listName.empty()))
        digits = longName;
    return static_cast<int>(digits * static_cast<float>(m_glyph.cx)) + 2 * margin;
}

// Sets m_glyph, m_pageRows and m_places, on which the other methods here depend. The glyph comes
// first, because GetRowRect and GetColumnWidth reckon with it.
void CGlhqUnit::LayOut()
{
    CDC measuring;
    g_GdiKit.SelectFont(&measuring, TextFont);
    m_glyph = measuring.GetTextExtent("8");
    const CRect content = GetContentRect();
    const CRect first = GetRowRect(m_firstRow);
    // The first shown row lies right below the titles, whatever m_firstRow is. With rows 20 high
    // and a content bottom of 280 it starts at 21, and (280 - 21) / 20 gives 12 whole rows. A unit
    // too low for one gives 0, not a negative count.
    m_pageRows = std::max(0, (content.bottom - first.top) / first.Height());
    m_places.clear();
    int x = content.left + numberDigits * m_glyph.cx + margin;
    for (const int column : m_columns) {
        const int titleWidth = measuring.GetTextExtent(GetFlatColumnTitle(column)).cx + arrowRoom + margin;
        const int width = std::max(GetColumnWidth(column), titleWidth);
        // Only the empty margin behind a column's text may reach past the content. The first
        // column that does not fit ends the loop even if a narrower one follows, so positions in
        // m_places stay the same as in m_columns.
        if (x + width > content.right + margin)
            break;
        m_places.push_back({ column, x, width });
        x += width;
    }
}

CRect CGlhqUnit::GetRowRect(int row) const
{
    const int height = m_glyph.cy + 6;
    const CRect content = GetContentRect();
    const int top = content.top + (row < 0 ? 0 : row - m_firstRow + 1) * height;
    return { content.left, top, content.right, top + height };
}

// Expects a point relative to the unit. The title line, a row that is cut off at the bottom and
// the space below the last row all give -1.
int CGlhqUnit::RowAt(CPoint at) const
{
    for (int row = m_firstRow; row < std::min(m_firstRow + m_pageRows, GetRowCount()); ++row) {
        if (GetRowRect(row).PtInRect(at))
            return row;
    }
    return -1;
}

// Unlike GetRowRect this adds the corner of Rect. A column that LayOut dropped for want of room
// gives an empty rectangle.
CRect CGlhqUnit::GetCellRect(int row, int column) const
{
    const auto place = std::ranges::find(m_places, column, &ColumnPlace::column);
    if (place == m_places.end())
        return {};
    const CRect line = GetRowRect(row);
    return { Rect.TopLeft() + CPoint(place->x, line.top), CSize(place->width, line.Height()) };
}

// ---- Painting

void CGlhqUnit::Paint()
{
    if (IsRectEmpty())
        return;
    // Repeated at each painting, since size, columns and font may have changed since the last one.
    LayOut();
    CUnitDC dc(*this);
    PaintFrame(dc);
    // Tested after PaintFrame, so that a unit without an instrument still has its border.
    if (!Code || Rect.Width() < leastSide || Rect.Height() < leastSide)
        return;
    // The hook may be unset, which counts as not logged in.
    if (IsOfTrading() && !(g_shell.isTradeLoggedIn && g_shell.isTradeLoggedIn()))
        return DrawCenteredNotice(&dc, GetContentRect(), "交易未登录,无相关信息");
    g_GdiKit.SelectFont(&dc, TextFont);
    PaintTitles(dc);
    if (m_rows.empty())
        DrawCenteredNotice(&dc, GetContentRect(), "没有符合条件的品种");
    for (int row = m_firstRow; row < std::min(m_firstRow + m_pageRows, GetRowCount()); ++row)
        PaintRow(dc, row);
}

void CGlhqUnit::PaintFrame(CDC& dc) const
{
    const int width = Rect.Width(), height = Rect.Height();
    const COLORREF color = g_scheme[SchemeAxes];
    dc.FillSolidRect({ 0, 0, 1, height }, color);
    dc.FillSolidRect({ 0, 0, width, 1 }, color);
    dc.FillSolidRect({ 0, height - 1, width, height }, color);
    if (g_settings.sidePanelLeft && !IsOnLayout())
        dc.FillSolidRect({ width - 1, 0, width, height }, color);
}

void CGlhqUnit::PaintTitles(CDC& dc) const
{
    constexpr int iconSize = 14;
    const CRect line = GetRowRect(-1);
    dc.FillSolidRect(line, GetTheme().bar);
    if (GetBlock() >= 0)
        DrawGridIcon(&dc, line.left + 2 * margin, line.top + (line.Height() - iconSize) / 2, GridOpenIcon, iconSize, GetTheme().dimText);
    for (size_t position = 0; position < m_places.size(); ++position) {
        const ColumnPlace& place = m_places[position];
        const bool isName = place.column == NameColumn;
        // The name and the first column never get a mark, even when the list is sorted by them.
        const bool isSorted = position > 0 && position == m_sortPosition && !isName;
        std::string title = GetFlatColumnTitle(place.column);
        if (isName)
            title = text::Format("%s(%d)", m_listName.empty() ? "名称" : m_listName.c_str(), GetRowCount());
        // A sorted title ends earlier to leave room for the arrow. For a column at 100 that is 80
        // wide, the text ends at 100 + 80 - 4 - 11 = 165 and the arrow is centred at 172, before
        // the 176 where unsorted titles end.
        const CRect room(
            place.x + (isName ? margin : 0), line.top, place.x + place.width - margin - (isSorted ? arrowRoom : 0), line.bottom);
        g_GdiKit.DrawTextFormatted(&dc, room, g_scheme[isSorted ? SchemeSortMark : SchemeGridHeader],
            (isName ? DT_LEFT : DT_RIGHT) | oneLine, "%s", title.c_str());
        if (isSorted) {
            const auto direction = m_isDescending ? CPaintHelper::Down : CPaintHelper::Up;
            CPaintHelper::DrawArrowHead(&dc, { room.right + 7, line.CenterPoint().y }, 4, direction, g_scheme[SchemeSortMark]);
        }
    }
}

void CGlhqUnit::PaintRow(CDC& dc, int row) const
{
    const Row& shown = m_rows[static_cast<size_t>(row)];
    // Not read again, but it lives to the end of the method and so spans the making of all the
    // row's cells.
    const CPriceColors colors(!IsFed(shown.stock));
    const CRect line = GetRowRect(row);
    // The highlight has to be filled before any text, or it would cover it.
    if (row == m_selected) {
        dc.FillSolidRect(line, g_scheme[SchemeHighlight]);
        if (g_settings.longSelection)
            dc.FillSolidRect({ line.left, line.bottom - 1, line.right, line.bottom }, g_scheme[SchemeGridSelection]);
    }
    const CRect number(line.left, line.top, line.left + numberDigits * m_glyph.cx + 1, line.bottom);
    g_GdiKit.DrawTextFormatted(&dc, number, g_scheme[SchemeAxisText], DT_RIGHT | oneLine, "%d", row + 1);
    for (const ColumnPlace& place : m_places) {
        const CRect room(place.x, line.top, place.x + place.width - margin, line.bottom);
        if (place.column == NameColumn) {
            PaintName(dc, shown, room);
            continue;
        }
        const GridCell cell = GetCell(shown, place.column);
        // The text is trimmed because a trailing blank would shift a right-aligned figure out of
        // line with the others.
        g_GdiKit.DrawTextFormatted(&dc, room, cell.color, DT_RIGHT | oneLine, "%s", std::string(text::Trim(cell.text)).c_str());
    }
}

// Sets the name, the code mark and the note side by side, moving the left edge of the rest after
// each. It measures with the font that Paint selected into the context.
void CGlhqUnit::PaintName(CDC& dc, const Row& row, const CRect& room) const
{
    const CodeRecord* code = RecordOf(row.stock);
    if (!code)
        return;
    const GridCell name = GetCell(row, NameColumn);
    // In Orders mode the cell keeps its own colour, since GetOrderCell uses it to show finished
    // orders.
    const bool isOwn = row.stock == StockIndex && m_mode != Orders;
    CRect rest(room.left + margin, room.top, room.right, room.bottom);
    g_GdiKit.DrawTextFormatted(&dc, rest, isOwn ? g_scheme[SchemeGridSelection] : name.color, DT_LEFT | oneLine, "%s", name.text.c_str());
    // This is the extent of the whole name, even if it was drawn shortened. A name that fills the
    // room therefore leaves nothing for mark and note.
    rest.left += dc.GetTextExtent(name.text).cx + 1;
    if (rest.left >= rest.right)
        return;
    rest.left += DrawCodeMark(&dc, code, rest.left, rest.top, Host, Rect.TopLeft()).cx;
    if (m_mode == Related && m_tab == 0)
        g_GdiKit.DrawTextFormatted(&dc, rest, g_scheme[SchemeAxisText], DT_LEFT | oneLine, "%s", KindNote(*code));
}
