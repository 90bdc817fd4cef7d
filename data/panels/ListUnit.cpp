/*
 * Keeps a window of rows, m_first to m_last, over a list whose length the derived class gives
 * through RowCount, and moves it with the keys. ShowFrom is the one place that sets the window and
 * notes whether the newest row is in it. Painting feeds back into paging: ForShownRows finds how
 * many rows fit, keeps that as the page size for the next key, and sets the window again before it
 * hands out places.
 */
#include "data/panels/ListUnit.h"

#include "data/ids/ChartCommands.h"
#include "platform/base/Text.h"
#include "platform/ui/Ui.h"

// ---- Paging

bool CListUnit::OnKey(int key)
{
    if (key == VK_ESCAPE) {
        if (IsSmall() || !Host)
            return false;
        Host->PostMessage(WM_COMMAND, CommandShrink);
        return true;
    }
    const bool isArrow = key == VK_UP || key == VK_DOWN;
    if (!isArrow && key != VK_PRIOR && key != VK_NEXT)
        return false;
    const bool isForThePage = isArrow ? IsKeyDown(VK_CONTROL) : IsSmall();
    if (!isForThePage)
        key == VK_UP || key == VK_PRIOR ? PageUp() : PageDown();
    return true;
}

void CListUnit::OnReplyLost()
{
    // Cleared first, since a derived RequestOlder may refuse while a request is pending.
    m_isPending = false;
    if (m_isAnswered)
        RequestOlder(); // the list stays
    else
        Load(true);
}

void CListUnit::PageUp()
{
    if (m_first <= 0) {
        RequestOlder();
        return;
    }
    ShowFrom(std::max(0, m_first - m_pageSize));
    Paint();
}

void CListUnit::PageDown()
{
    if (IsAtEnd())
        return;
    ShowFrom(m_last + 1);
    Paint();
}

void CListUnit::ShowFrom(int first)
{
    // The last row is fixed first and the first is counted back from it, so a page near the end
    // stays full: with 25 rows and a page of 10, a start of 20 shows 15 to 24. An empty list gives
    // 0 to -1 and counts as at its end.
    m_last = std::min(first + m_pageSize, RowCount()) - 1;
    m_first = std::max(0, m_last - m_pageSize + 1);
    m_isAtEnd = m_last == RowCount() - 1;
}

void CListUnit::ShowEnd() { ShowFrom(RowCount()); }

// The row that was first now stands at m_first + added, and the page ends just above it: 20 rows
// added at the top and a page of 8 show 12 to 19.
void CListUnit::ShowPageBefore(int added) { ShowFrom(std::max(0, m_first + added - m_pageSize)); }

int CListUnit::FirstRequestSize(int usual, int forHighWindow) const
{
    constexpr int lowWindow = 650, highWindow = 800, forLowWindow = 15;
    if (!GetMainWnd())
        return usual;
    CRect window;
    GetMainWnd()->GetWindowRect(&window);
    const int wanted = window.Height() > highWindow ? forHighWindow : window.Height() < lowWindow && HostOption == 0 ? forLowWindow : usual;
    return std::max(wanted, LocalRect.Height() / listRowHeight); // a tall list is filled too
}

// ---- Painting

void CListUnit::PaintGround(CDC& dc)
{
    if (ShadesOldRows() && !IsAtEnd())
        g_GdiKit.FillBoxRect(&dc, LocalRect, ShadedBrush);
}

CListUnit::Blocks CListUnit::PaintPageFrame(CTextSheet& sheet, std::string_view title, int narrowestBlock) const
{
    constexpr int titleX = 18, titleY = 3, hintGap = 24, headingLine = 26, firstLine = 48, firstRow = 52;
    constexpr const char* hint = "Up/PageUp:上翻 Down/PageDown:下翻";
    const int width = LocalRect.Width();
    const std::string whole = std::string(text::Field(Code->code)) + " " + std::string(text::Field(Code->name)) + " " + std::string(title);
    const int hintX = sheet.Put(titleX, titleY, g_scheme[SchemeTitle], whole, ListFont, width).right + hintGap;
    if (hintX + sheet.Measure(hint, TextFont).cx <= width)
        sheet.Put(hintX, titleY + 2, g_scheme[SchemeAxisText], hint, TextFont);

    const int count = std::max(1, width / narrowestBlock);
    // One pixel is kept back for the last upright line: a width of 601 with three blocks gives 200
    // each and that line at 600.
    const Blocks blocks { count, (width - 1) / count, firstRow };
    sheet.Line(0, count * blocks.width, headingLine);
    sheet.Line(0, count * blocks.width, firstLine);
    for (int block = 1; block <= count; ++block)
        sheet.Fill({ block * blocks.width, headingLine, block * blocks.width + 1, LocalRect.bottom }, g_scheme[SchemeAxes]);
    return blocks;
}

void CListUnit::ForShownRows(const Blocks& blocks, const std::function<void(int, const CRect&)>& paint)
{
    const int rows = std::max(1, (LocalRect.Height() - blocks.top) / blocks.rowHeight);
    m_pageSize = rows * blocks.count;
    // At the end the window follows new rows; elsewhere the last shown row stays in view when the
    // page size changes.
    ShowFrom(m_isAtEnd ? RowCount() : std::max(0, m_last - m_pageSize + 1));
    for (int index = m_first; index <= m_last; ++index) {
        const int left = (index - m_first) / rows * blocks.width;
        const int top = blocks.top + (index - m_first) % rows * blocks.rowHeight;
        if (top + blocks.rowHeight <= LocalRect.bottom) // a list lower than one row stays empty
            paint(index, { left, top, left + blocks.width, top + blocks.rowHeight });
    }
}
