// A grid's picture. Only the cells in view are looked at.

#include "modules/qzvctrl/GridCtrl.h"

#include "modules/qzvctrl/GridMetrics.h"
#include "platform/base/Text.h"
#include "platform/ui/Theme.h"

namespace
{

// The other part is the window colour. At 45, a window channel of 255 and a bar channel of 235
// give 255 - 20 * 45 / 100 = 246.
constexpr int StripePercent = 45; // of a bar's colour in every second row
constexpr int CheckSize = 11;
constexpr int HeadLinePercent = 30;
constexpr int CellLinePercent = 65;

// Heading lines start at the theme's line colour and go 30 percent of the way to its strong one.
// Cell lines only get 65 percent of the way from the window colour to that same line colour, so
// they stay fainter.
COLORREF HeadLineColor() { return BlendColors(GetTheme().line, GetTheme().strongLine, HeadLinePercent); }
COLORREF CellLineColor() { return BlendColors(GetTheme().window, GetTheme().line, CellLinePercent); }

void DrawArrow(CDC& dc, CPoint middle, bool pointsUp, COLORREF color)
{
    constexpr int height = 4;
    const CBrush brush(color);
    for (int line = 0; line < height; ++line) {
        const int y = middle.y - height / 2 + (pointsUp ? line : height - 1 - line);
        dc.FillRect({ middle.x - line, y, middle.x + line + 1, y + 1 }, &brush);
    }
}

void DrawCheckBox(CDC& dc, CPoint corner, bool isChecked)
{
    const Theme& theme = GetTheme();
    const CRect box(corner, CSize { CheckSize, CheckSize });
    if (!isChecked)
        return dc.Draw3dRect(box, theme.strongLine, theme.strongLine);

    dc.FillSolidRect(box, theme.accent);
    const float x = static_cast<float>(corner.x), y = static_cast<float>(corner.y);
    const CPointF tick[] = { { x + 2, y + 5 }, { x + 4, y + 7.5f }, { x + 8, y + 2.5f } };
    const CPen pen(PS_SOLID, 2, theme.accentText);
    const CPen* before = dc.SelectObject(&pen);
    dc.Curve(tick);
    // The pen is local, so it must be out of the device context before it is destroyed.
    dc.SelectObject(before);
}

// A text that lacks a few pixels takes them from the cell's margins before it is cut.
void DrawLine(CDC& dc, std::string_view line, const CRect& room, std::uint32_t format)
{
    // The room comes without the cell's margins, so spare may fall to -8 and the text still stays
    // within the cell. A text of 90 in a room of 84 has spare -6 and starts 3 pixels left of the
    // room, whatever its format. From -9 on it is cut with an ellipsis.
    const CSize size = dc.GetTextExtent(line);
    const int spare = room.Width() - size.cx;
    if (spare < -grid::TextMargin) {
        dc.DrawText(line, room, DT_SINGLELINE | DT_VCENTER | DT_NOPREFIX | DT_END_ELLIPSIS);
        return;
    }
    // The format is compared as a whole: a value other than exactly DT_CENTER or DT_RIGHT puts a
    // text that fits at the left.
    const int indent = format == DT_CENTER || spare < 0 ? spare / 2 : format == DT_RIGHT ? spare : 0;
    dc.TextOut(room.left + indent, room.top + (room.Height() - size.cy) / 2, line);
}

void DrawHeading(CDC& dc, std::string_view heading, CRect room, std::uint32_t format)
{
    const std::vector<std::string_view> lines = text::Split(heading, '\n');
    // All lines get the same height, so the block can be centred before a line is drawn. With
    // digits 13 high a line takes 16, and two lines in a room of 50 start 9 below its top.
    const int lineHeight = dc.GetTextExtent("0").cy + grid::LineGap;
    room.top += (room.Height() - lineHeight * static_cast<int>(lines.size())) / 2;
    for (const std::string_view line : lines) {
        room.bottom = room.top + lineHeight;
        DrawLine(dc, text::TrimRight(line), room, format);
        room.top = room.bottom;
    }
}

// Only the right and the bottom edge: the other two are drawn by the neighbours, so that no line
// comes out double.
void DrawEdges(CDC& dc, const CRect& place, COLORREF color)
{
    dc.FillSolidRect(place.right - 1, place.top, 1, place.Height(), color);
    dc.FillSolidRect(place.left, place.bottom - 1, place.Width(), 1, color);
}

}

void CGridCtrl::OnPaint()
{
    CPaintDC dc(this);
    Draw(dc);
}

void CGridCtrl::Draw(CDC& dc) const
{
    const CRect all = GetClientRect();
    const int headBottom = FixedHeight();
    const int fixedRight = FixedWidth();
    // m_topRow counts the rows scrolled away below the fixed ones. With 2 fixed rows and m_topRow
    // 5, painting begins at row 7.
    const int firstShown = m_fixedRows + m_topRow;
    const int saved = dc.SaveDC();
    dc.SelectObject(&Font());
    dc.SetBkMode(TRANSPARENT);

    const Theme& theme = GetTheme();
    // Both grounds must be there before the blocks, since DrawCell does not fill heading cells or
    // cells whose ground is the window colour.
    dc.FillSolidRect(0, headBottom, all.right, all.bottom - headBottom, theme.window);
    dc.FillSolidRect(0, 0, all.right, headBottom, theme.bar);
    if (headBottom > 0)
        dc.FillSolidRect(0, headBottom - 1, all.right, 1, theme.line);

    // The corner, the fixed rows, the fixed columns and the scrolled cells. Each block clips to
    // its own area, so a cell that is partly scrolled away cannot paint over the fixed ones.
    DrawBlock(dc, { 0, 0, fixedRight, headBottom }, 0, m_fixedRows, 0, m_fixedColumns);
    DrawBlock(dc, { fixedRight, 0, all.right, headBottom }, 0, m_fixedRows, m_fixedColumns, GetColumnCount());
    DrawBlock(dc, { 0, headBottom, fixedRight, all.bottom }, firstShown, GetRowCount(), 0, m_fixedColumns);
    DrawBlock(dc, { fixedRight, headBottom, all.right, all.bottom }, firstShown, GetRowCount(), m_fixedColumns, GetColumnCount());

    if (GetRowCount() <= m_fixedRows) {
        dc.SetTextColor(theme.dimText);
        dc.DrawText(hint, { 0, headBottom, all.right, all.bottom }, DT_CENTER | DT_VCENTER | DT_SINGLELINE | DT_NOPREFIX);
    }
    if (GetFocus() == this)
        dc.Draw3dRect(all, theme.accent, theme.accent);
    // The clip keeps the frame of a half hidden cell off the fixed rows and columns. It comes
    // after the frame around the whole grid, which it would cut, and RestoreDC lifts it again.
    if (IsEditable(m_focus) && GetFocus() == this) {
        dc.IntersectClipRect({ fixedRight, headBottom, all.right, all.bottom });
        dc.Draw3dRect(GetCellRect(m_focus.row, m_focus.col), theme.accent, theme.accent);
    }
    dc.RestoreDC(saved);
}

void CGridCtrl::DrawBlock(CDC& dc, const CRect& area, int firstRow, int endRow, int firstColumn, int endColumn) const
{
    if (area.IsRectEmpty())
        return;
    const int saved = dc.SaveDC();
    dc.IntersectClipRect(area);
    // This may lie left of the area when the grid is scrolled sideways. Such columns are still
    // walked through, because their widths place the later ones, but they are not drawn.
    const int blockLeft = ColumnLeft(firstColumn);
    CRect place(0, area.top, 0, area.top);
    for (int row = firstRow; row < endRow && place.bottom < area.bottom; ++row) {
        // Each row starts where the last one ended and with no width, so that the first column
        // begins at blockLeft. The first row always stands at the area's top, so firstRow must be
        // the first one to show.
        place = CRect(blockLeft, place.bottom, blockLeft, place.bottom + GetRowHeight(row));
        for (int column = firstColumn; column < endColumn && place.right < area.right; ++column) {
            place.left = place.right;
            place.right += m_widths[column];
            // Rows or columns of size zero are passed over, and so are cells under a merge, which
            // is drawn as one piece below.
            if (place.right > area.left && !place.IsRectEmpty() && !FindMerge(row, column))
                DrawCell(dc, row, column, place);
        }
    }
    // Only blocks of the fixed rows draw merges, and a merge belongs to the block that holds its
    // first column, so it is not drawn twice.
    for (const Merge& merge : m_merges)
        if (firstRow < m_fixedRows && merge.firstColumn >= firstColumn && merge.firstColumn < endColumn)
            DrawMerged(dc, merge, area);
    dc.RestoreDC(saved);
}

// Selection goes before the stripe. Stripes count from the first row below the fixed ones, not
// from the top of the view, so a row keeps its ground while scrolling: with 2 fixed rows, row 2 is
// plain and row 3 striped.
COLORREF CGridCtrl::GroundOf(int row, int column) const
{
    const Theme& theme = GetTheme();
    if (row < m_fixedRows)
        return theme.bar;
    if (IsCellSelected(row, column))
        return theme.chosen;
    const bool isStripe = (row - m_fixedRows) % 2 != 0;
    return isStripe ? BlendColors(theme.window, theme.bar, StripePercent) : theme.window;
}

void CGridCtrl::DrawCell(CDC& dc, int row, int column, const CRect& place) const
{
    const Theme& theme = GetTheme();
    const bool isHead = row < m_fixedRows;
    if (const COLORREF ground = GroundOf(row, column); ground != theme.window && !isHead)
        dc.FillSolidRect(place, ground);
    DrawEdges(dc, place, isHead ? HeadLineColor() : CellLineColor());
    DrawCellText(dc, row, column, place);
}

// The heading stays in the middle of as much of it as shows.
void CGridCtrl::DrawMerged(CDC& dc, const Merge& merge, const CRect& area) const
{
    CRect place;
    place.UnionRect(GetCellRect(merge.firstRow, merge.firstColumn), GetCellRect(merge.lastRow, merge.lastColumn));
    CRect shown;
    if (!shown.IntersectRect(place, area))
        return;
    DrawEdges(dc, place, HeadLineColor());
    // Where the visible part is too narrow for the heading, the text is laid out in the whole
    // place and the block's clip cuts it. Laid out in the narrow part, it would shrink to an
    // ellipsis.
    const bool fits = shown.Width() >= NeededWidth(dc, merge.firstRow, merge.firstColumn);
    DrawCellText(dc, merge.firstRow, merge.firstColumn, fits ? shown : place);
}

void CGridCtrl::DrawCellText(CDC& dc, int row, int column, CRect room) const
{
    const Theme& theme = GetTheme();
    const CGridCell& cell = m_rows[row][column];
    // The sort mark belongs in the lowest fixed row. A merged heading is asked for by its top left
    // cell, so that cell decides whether it gets the mark.
    const bool isSortHead = row == m_fixedRows - 1 && column == m_sortColumn;
    const int middle = room.CenterPoint().y;
    room.DeflateRect(grid::TextMargin, 0);

    // A sign takes its 14 pixels first and the text gets the rest. The box ends 9 pixels into the
    // room, which leaves a gap of 5; an arrow covers the last 7 pixels and leaves 7.
    if (const auto* check = cell.As<CGridCellCheck>()) {
        DrawCheckBox(dc, { room.left - 2, middle - CheckSize / 2 - 1 }, check->isChecked);
        room.left += grid::SignWidth;
    } else if (isSortHead || (cell.kind && IsEditable({ row, column }))) {
        DrawArrow(dc, { room.right - 4, middle }, isSortHead && m_isAscending, isSortHead ? theme.accent : theme.dimText);
        room.right -= grid::SignWidth;
    }
    if (cell.text.empty() || room.IsRectEmpty())
        return;

    // A cell's own colour is fitted to the ground it really has, so the same colour may come out
    // differently in a striped or a selected row.
    if (cell.color != SchemeColor)
        dc.SetTextColor(ReadableOn(GroundOf(row, column), cell.color));
    else
        dc.SetTextColor(isSortHead ? theme.accent : IsCellSelected(row, column) ? theme.chosenText : theme.text);
    row < m_fixedRows ? DrawHeading(dc, cell.text, room, cell.format) : DrawLine(dc, cell.text, room, cell.format);
}
