#include "data/charts/HollowBars.h"

#include "data/controls/ColorScheme.h"

// Frames made of two filled boxes would be one or two pixels thick by chance where the screen is scaled.
void DrawHollowBars(CDC* dc, std::span<const CRect> bars, COLORREF color, int width)
{
    const CBrush frame(color), inside(g_scheme[SchemeBackground]);
    if (width == 1) {
        dc->FillRects(bars, inside.m_color);
        for (const CRect& bar : bars)
            dc->FrameRect(bar, &frame);
        return;
    }
    const CPen pen(PS_SOLID, width, color);
    const CPen* penBefore = dc->SelectObject(&pen);
    const CBrush* brushBefore = dc->SelectObject(&inside);
    const int out = width / 2; // a wide pen reaches beyond its box at the left and at the top
    for (const CRect& bar : bars)
        dc->Rectangle({ bar.left + out, bar.top + out, bar.right, bar.bottom });
    dc->SelectObject(penBefore);
    dc->SelectObject(brushBefore);
}
