/*
 * Moves, measures, paints and exports a table whose rows and columns come from other methods of
 * the class. MeasureFont sets the sizes in pixels, and CalcPage derives from them how many rows
 * fit and where the shown columns stand, so it has to run after it. Hit tests use these places.
 * Rows move through m_position and columns through m_firstColumn, and both then have the table
 * told or redrawn. Painting counts from the table's top left corner, while points of the mouse
 * still contain the offset of m_rect.
 */
#include "data/grids/GridTable.h"

#include "data/controls/GdiKit.h"
#include "data/controls/PaintHelper.h"
#include "data/pages/ExportResult.h"
#include "data/pages/PagePicture.h"
#include "data/pages/PageServices.h"
#include "data/store/ShellServices.h"
#include "data/store/settings/UserSettings.h"
#include "platform/base/Files.h"
#include "platform/base/Sheet.h"
#include "platform/base/Text.h"
#include "platform/ui/Theme.h"

#include <algorithm>

namespace
{

// Every second row stands on ground that is a shade off, so that the eye keeps its line without rules between the rows.
COLORREF GroundOf(int row)
{
    constexpr int shade = 45;
    const COLORREF ground = g_scheme[SchemeGridBackground];
    // The row's number in the whole table decides, not its place on the page, so a row keeps its
    // shade while the table scrolls.
    return row % 2 ? CPaintHelper::MixColors(g_scheme[SchemeGridLines], shade, ground) : ground;
}

} // namespace

// While the object lives, 0, 0 is the top left corner of rect and nothing is painted outside it.
// The state is saved before any change, so one RestoreDC brings back origin, clipping and
// background mode.
CTablePainting::CTablePainting(CDC& dc, const CRect& rect) : m_dc(dc), m_saved(dc.SaveDC())
{
    const CPoint origin = dc.GetViewportOrg();
    dc.SetViewportOrg(origin.x + rect.left, origin.y + rect.top);
    // Has to follow the move of the origin, because the rectangle is in logical coordinates.
    // Before it, the clipping would lie at the old origin.
    dc.IntersectClipRect({ 0, 0, rect.Width(), rect.Height() });
    dc.SetBkMode(TRANSPARENT);
    m_fontBefore = g_GdiKit.SelectFont(&dc, GridFont);
}

CTablePainting::~CTablePainting()
{
    // Undone in the reverse order of the constructor: the font first, then the saved state.
    g_GdiKit.RestoreFont(&m_dc, m_fontBefore);
    m_dc.RestoreDC(m_saved);
}

// ---- Moves

void CGridTable::SetFirstRow(int row)
{
    if (m_position.ScrollTo(row))
        OnMoved(true);
}

void CGridTable::SetFirstColumn(int column)
{
    // Callers may ask for too much: the left key at the first column asks for -1, the End key for
    // the last column of all. Both end at the nearest possible column. GetLastFirstColumn must not
    // be negative, as std::clamp needs its limits in order.
    column = std::clamp(column, 0, GetLastFirstColumn());
    if (column == m_firstColumn)
        return;
    m_firstColumn = column;
    Redraw();
}

void CGridTable::OnScroll(bool isHorizontal, int position)
{
    // Rows get their upper limit here, columns get theirs in SetFirstColumn.
    isHorizontal ? SetFirstColumn(position) : SetFirstRow(std::min(position, GetLastFirstRow()));
}

void CGridTable::MoveTo(int row) { OnMoved(m_position.GoTo(row)); }

void CGridTable::AutoPage()
{
    // A table that fits on one page has nothing to turn to.
    if (GetLastFirstRow() > 0)
        OnMoved(m_position.TurnPage(true));
}

// Scrolls back by a whole page: the column that is the first one now becomes the last.
void CGridTable::PageLeft()
{
    const auto widthOf = [this](int column) { return ColumnWidth(GetColumnIdAt(m_frozenColumns + column)); };
    int width = 0;
    // end is where the present first column would end with more columns put before it. If it ends
    // at 300 in a table 600 wide and those before it take 100 each, three fit, and the fourth
    // would push it to 700.
    int end = GetColumnX(m_frozenColumns + m_firstColumn, width) + width;
    int first = m_firstColumn;
    while (first > 0 && (end += widthOf(first - 1)) <= m_rect.Width())
        --first;
    // Goes back by at least one column, even if that one is too wide to stand beside the present
    // one. Otherwise the key would be stuck there.
    SetFirstColumn(std::min(first, m_firstColumn - 1));
}

// Frozen columns don't scroll, so they don't count for the step: with 8 columns shown and 2 of
// them frozen it is 6. The minimum of one gets past a column that fills the rest of the table
// alone.
void CGridTable::PageRight() { SetFirstColumn(m_firstColumn + std::max(1, GetShownColumnCount() - m_frozenColumns)); }

void CGridTable::MoveByKey(int key)
{
    const bool withControl = IsKeyDown(VK_CONTROL);
    switch (key) {
    case VK_UP: OnMoved(m_position.GoUp(GoesRoundInPage())); break;
    case VK_DOWN: OnMoved(m_position.GoDown(GoesRoundInPage())); break;
    case VK_NEXT: OnMoved(m_position.TurnPage(true)); break;
    case VK_PRIOR: OnMoved(m_position.TurnPage(false)); break;
    case VK_LEFT: withControl ? PageLeft() : SetFirstColumn(m_firstColumn - 1); break;
    case VK_RIGHT: withControl ? PageRight() : SetFirstColumn(m_firstColumn + 1); break;
    case VK_HOME: withControl ? MoveTo(0) : SetFirstColumn(0); break;
    case VK_END: withControl ? MoveTo(GetRowCount() - 1) : SetFirstColumn(GetScrollColumnCount() - 1); break;
    default: break;
    }
}

// ---- Places

bool CGridTable::IsInRows(CPoint at) const
{
    // The lower limit is the end of the last row shown, so the empty ground below a short list
    // belongs to no row.
    return m_rect.PtInRect(at) && at.y >= m_rect.top + RowTop(0) && at.y < m_rect.top + RowTop(m_position.GetShown());
}

// Only for points that IsInRows accepts: division rounds towards zero, so a point just above the
// rows would count as the first one. With rows 20 high and row 50 on top, a point 45 below their
// beginning is in row 52.
int CGridTable::RowAtPoint(CPoint at) const { return m_position.GetFirst() + (at.y - m_rect.top - RowTop(0)) / m_rowHeight; }

int CGridTable::GetColumnX(int position, int& width) const
{
    const int firstScrolled = m_frozenColumns + m_firstColumn;
    // With 2 frozen columns and m_firstColumn 3, positions 2 to 4 are hidden and take no room, so
    // position 5 follows directly on position 1.
    const auto isShown = [&](int one) { return one < m_frozenColumns || one >= firstScrolled; };
    // A width of 0 is the sign for a hidden or missing column. The x of 0 returned with it is no
    // place.
    width = 0;
    if (position >= GetColumnCount() || !isShown(position))
        return 0;
    int x = m_rowNumberWidth;
    for (int before = 0; before < position; ++before)
        x += isShown(before) ? ColumnWidth(GetColumnIdAt(before)) : 0;
    width = ColumnWidth(GetColumnIdAt(position));
    return x;
}

int CGridTable::ColumnAtPoint(CPoint at) const
{
    // The result is a place in m_places, thus among the shown columns, and neither an id nor a
    // position among all columns.
    const int x = at.x - m_rect.left;
    const auto found =
        std::find_if(m_places.begin(), m_places.end(), [x](const ColumnPlace& place) { return x >= place.x && x < place.x + place.width; });
    return found == m_places.end() ? -1 : static_cast<int>(found - m_places.begin());
}

void CGridTable::MeasureFont()
{
    constexpr int rowAir = 7;
    constexpr int rowNumberDigits = 5;
    CDC dc;
    const CFont* before = g_GdiKit.SelectFont(&dc, GridFont);
    const CSize digit = dc.GetTextExtent("8");
    g_GdiKit.RestoreFont(&dc, before);
    // DrawTitle divides by the width of a glyph, so it must not be 0 even if the measuring yields
    // nothing.
    m_glyphWidth = std::max<int>(1, digit.cx);
    m_glyphHeight = std::max<int>(1, digit.cy);
    m_rowHeight = m_glyphHeight + rowAir;
    m_rowNumberWidth = g_settings.noRowNumbers ? 0 : rowNumberDigits * m_glyphWidth;
}

void CGridTable::CalcPage()
{
    const int room = m_rect.Height() - m_firstRowOffset - m_stripHeight;
    // The division leaves out a row that would be cut off: 400 pixels with rows of 19 hold 21. The
    // room stays below GridPageMaximum however high the window is.
    m_position.SetRoom(std::min(room / m_rowHeight, GridPageMaximum - 1));
    m_position.SetCount(GetRowCount());

    m_places.clear();
    for (int position = 0; position < GetColumnCount(); ++position) {
        int width = 0;
        const int x = GetColumnX(position, width);
        // The first column that doesn't fit ends the list, with 2 pixels of tolerance. Hidden
        // columns come with x and width 0, so they pass this test and are left out by the next one
        // without ending the loop.
        if (x + width > m_rect.Width() + 2)
            break;
        if (width > 0)
            m_places.push_back({ GetColumnIdAt(position), x, width });
    }
}

// Where texts begin. Columns behind the name follow one whose figures end at its right edge, so a text there needs more distance.
int CGridTable::TextLeft(const ColumnPlace& place) const
{
    return place.x + (place.column >= m_frozenColumns ? 3 * CellMargin : CellMargin);
}

// ---- Painting

CRect CGridTable::DrawHeaderGround(CDC* dc) const
{
    const CRect area(0, m_stripHeight, m_rect.Width(), m_stripHeight + m_headerHeight);
    dc->FillSolidRect(area, GetTheme().bar);
    dc->FillSolidRect({ area.left, area.bottom - 1, area.right, area.bottom }, GetTheme().line);
    return area;
}

void CGridTable::DrawTitle(CDC* dc, const ColumnPlace& place, const TitleLook& look, std::string_view title, int top, int height) const
{
    title = text::Cut(title, static_cast<size_t>((place.width - 2 * CellMargin) / m_glyphWidth)); // more would cover the next one
    const int width = dc->GetTextExtent(title).cx;
    // A title at the right moves left to make room for the arrow, one at the left stays. The arrow
    // follows the text in both cases.
    const int right = place.x + place.width - CellMargin - (look.isSorted ? SortArrowRoom : 0);
    const int x = look.isLeft ? TextLeft(place) : right - width;
    const int y = top + (height - m_glyphHeight) / 2;
    dc->SetTextColor(g_scheme[look.isSorted ? SchemeSortMark : SchemeGridHeader]);
    dc->TextOut(x, y, title);
    if (look.isSorted) {
        const CPoint middle(x + width + 7, top + height / 2);
        CPaintHelper::DrawArrowHead(dc, middle, 4, look.isDescending ? CPaintHelper::Down : CPaintHelper::Up, g_scheme[SchemeSortMark]);
    }
}

void CGridTable::DrawSelectionBar(CDC* dc, int position, bool isSelected) const
{
    // Covers the whole width of the row, so it has to be painted before the row's number and
    // texts.
    dc->FillSolidRect({ 0, RowTop(position), m_rect.Width(), RowTop(position + 1) },
        isSelected ? g_scheme[SchemeHighlight] : GroundOf(m_position.GetFirst() + position));
}

void CGridTable::DrawRowNumber(CDC* dc, int position, bool isCurrent) const
{
    // Rows count from 0, their numbers from 1: with row 50 on top, position 2 shows 53.
    if (m_rowNumberWidth > 0)
        g_GdiKit.TextOutFormattedRight(dc, 0, RowTop(position) + (m_rowHeight - m_glyphHeight) / 2,
            g_scheme[isCurrent ? SchemeText : SchemeAxisText], m_rowNumberWidth - 6, "%d", m_position.GetFirst() + position + 1);
}

void CGridTable::DrawRowCursor(CDC* dc, int position) const
{
    const int bottom = RowTop(position + 1);
    if (!g_settings.longSelection)
        return;
    // On a scaled screen FillSolidRect would make the line thicker, into the next row, which isn't painted again with this one.
    const CBrush brush(g_scheme[SchemeGridSelection]);
    dc->FillRect({ m_rowNumberWidth, bottom - 1, m_rect.Width(), bottom }, &brush);
}

void CGridTable::DrawCellText(CDC* dc, const ColumnPlace& place, int top, const GridCell& cell) const
{
    const std::string_view shown = text::Trim(cell.text, " ");
    const int y = top + (m_rowHeight - m_glyphHeight) / 2;
    dc->SetTextColor(cell.color);
    const int right = place.x + place.width;
    const CRect room = cell.isLeft ? CRect(TextLeft(place), top, right - 1, top + m_rowHeight)
                                   : CRect(place.x, top, right - CellMargin, top + m_rowHeight);
    // Figures are set from the right so that their ends line up: with the right edge at 200, one
    // 50 wide begins at 150.
    if (const int width = dc->GetTextExtent(shown).cx; width <= room.Width()) {
        dc->TextOut(cell.isLeft ? room.left : room.right - width, y, shown);
        return;
    }
    // A figure that is too wide is drawn in a smaller font. What is still too wide is cut short, so that it never covers the next
    // column.
    const CFont* before = g_GdiKit.SelectFont(dc, cell.isLeft ? GridFont : SmallFont);
    dc->DrawText(shown, room, (cell.isLeft ? DT_LEFT : DT_RIGHT) | DT_SINGLELINE | DT_VCENTER | DT_END_ELLIPSIS | DT_NOPREFIX);
    g_GdiKit.RestoreFont(dc, before);
}

// ---- Files

std::string GetSheetText(const GridCell& cell, std::string exported, bool isCode)
{
    // The byte has to be unsigned. As signed values the bytes of Chinese characters would be
    // negative, count as control characters and turn into spaces.
    const auto isControl = [](unsigned char byte) { return byte < ' '; };
    std::ranges::replace_if(exported, isControl, ' '); // a tab would begin another cell
    exported = text::Trim(exported);
    const bool isFigure = HasValue(cell.number) || cell.isMissing;
    // Tested after trimming, so that spaces can't hide the first character. A figure like -1.5
    // also begins with a sign and stays a number, while a text like -abc must not be calculated by
    // the sheet.
    const bool isLikeFormula = !isFigure && exported.find_first_of("=+-@\"") == 0;
    // Written as a formula that yields text, a code keeps its leading zeros: 000001 becomes
    // ="000001". Quotes inside have to be doubled, or they would end the text early.
    return isCode || isLikeFormula ? "=\"" + text::Replace(exported, "\"", "\"\"") + "\"" : exported;
}

std::string CGridTable::MakeExportText(bool asSheet, bool allRows) const
{
    std::string lines = GetExportHead(asSheet);
    // end is the row after the last one, hence the + 1 behind the last shown row.
    const int end = allRows ? GetRowCount() : m_position.GetLastShown() + 1;
    for (int row = allRows ? 0 : m_position.GetFirst(); row < end; ++row)
        lines += GetExportLine(row, asSheet);
    return lines;
}

bool CGridTable::WriteExportFile(const std::string& path, bool asSheet, bool allRows) const
{
    return WriteTable(path, MakeExportText(asSheet, allRows));
}

void CGridTable::RunExport(CWnd& window, std::string_view name)
{
    ExportChoice choice;
    if (!AskExport(&window, name, choice, true))
        return;
    const bool isPicture = choice.format == ExportChoice::Picture;
    // A picture is taken of the window, so the choice of all rows has no effect on it. For the
    // other formats PrepareAllRows can refuse, and then no file is written.
    if (choice.allRows && !isPicture && !PrepareAllRows())
        return;
    const bool isWritten = isPicture ? SavePagePicture(window, choice.path)
                                     : WriteExportFile(choice.path, choice.format == ExportChoice::Sheet, choice.allRows);
    if (!isWritten) {
        ShowMessageBox(window.m_hWnd, "文件创建错误!\n" + files::LastErrorText(), MB_ICONWARNING);
        return;
    }
    OfferToOpen(window.m_hWnd, choice.path);
}
