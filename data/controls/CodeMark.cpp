/*
 * Draws the symbol of a record's mark in the mark's colour and returns its size, so that the
 * caller can go on beside it. A text mark also registers a region for its hover tip.
 */
#include "data/controls/CodeMark.h"

#include "data/controls/GdiKit.h"
#include "data/controls/HoverTipList.h"
#include "data/store/blocks/Marks.h"

COLORREF GetMarkColor(int mark)
{
    // Marks 1 to 3 share their colours with 4 to 6; any other number gets the colour of grid
    // values.
    switch (mark) {
    // Cyan can't be read on a light background.
    case 1:
    case 4: return IsDarkColor(g_scheme[SchemeGridBackground]) ? RGB(0, 255, 255) : RGB(0, 130, 150);
    case 2:
    case 5: return g_scheme[SchemeRise];
    case 3:
    case 6: return g_scheme[SchemeOutput1 + 2];
    default: return g_scheme[SchemeGridValue];
    }
}

CSize DrawCodeMark(CDC* dc, const CodeRecord* record, int x, int y, const CWnd* owner, CPoint offset)
{
    if (!dc || !record || record->mark == 0)
        return {};
    // The device context is the caller's, so its mode and font are put back after drawing.
    const int background = dc->SetBkMode(TRANSPARENT);
    const CFont* before = g_GdiKit.SelectFont(dc, BoldChartFont);
    const CSize size = g_GdiKit.TextOutFormatted(dc, x, y, GetMarkColor(record->mark), "%s", GetMarkSymbol(record->mark));
    g_GdiKit.RestoreFont(dc, before);
    dc->SetBkMode(background);
    if (g_hoverTips && record->mark == TextMark) {
        constexpr int MarginX = 10, MarginY = 2;
        // With x 50, an offset of 5 and a symbol 12 wide, the region reaches from 45 to 77 in the
        // window.
        const int left = x + offset.x, top = y + offset.y;
        g_hoverTips->AddRegion({ left - MarginX, top - MarginY, left + size.cx + MarginX, top + size.cy + MarginY }, record, owner);
    }
    return size;
}
