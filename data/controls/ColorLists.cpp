/*
 * Draws the lines of a list box and a combo box from the number that each line carries as its
 * data: a text colour in the one, a line sample in the other. The grounds and the colours of
 * chosen lines come from the current theme, which is read at each drawing, so nothing has to be
 * told when it changes.
 */
#include "data/controls/ColorLists.h"

#include "data/controls/GdiKit.h"
#include "platform/ui/Theme.h"
#include "platform/ui/WindowClass.h"

static const bool registered = RegisterWindowClass<CColorListBox>("CColorListBox") && RegisterWindowClass<CColorComboBox>("CColorComboBox")
    && RegisterWindowClass<CPlainListCtrl>("CPlainListCtrl");

// On a dark ground the same hues, bright enough to be read.
COLORREF CColorListBox::GetLineColor(std::uintptr_t number)
{
    // Entry 0 of both tables is a mere placeholder, as Usual takes the theme's text colour
    // instead.
    static constexpr COLORREF onLight[LineColors] = { 0, RGB(64, 0, 128), RGB(208, 0, 0), RGB(0, 0, 255), RGB(0, 0, 128), RGB(128, 0, 0) };
    static constexpr COLORREF onDark[LineColors] = { 0, RGB(186, 142, 240), RGB(240, 96, 96), RGB(112, 164, 255), RGB(136, 176, 224),
        RGB(224, 136, 120) };
    // A number past the table counts as Usual, so 9 is drawn like 0.
    const size_t line = number < LineColors ? number : 0;
    if (line == Usual)
        return GetTheme().text;
    return GetTheme().isDark ? onDark[line] : onLight[line];
}

void CColorListBox::DrawItem(DRAWITEMSTRUCT* item)
{
    if (item->itemID < 0)
        return;
    const Theme& theme = GetTheme();
    const bool isSelected = item->itemState & ODS_SELECTED;
    item->dc->FillSolidRect(item->rcItem, isSelected ? theme.chosen : theme.window);
    // A chosen line gives up its own colour for the one that belongs to the chosen ground.
    item->dc->SetTextColor(isSelected ? theme.chosenText : GetLineColor(item->itemData));
    CRect text = item->rcItem;
    text.DeflateRect(4, 0);
    item->dc->DrawText(GetText(item->itemID), text, DT_SINGLELINE | DT_VCENTER | DT_NOPREFIX | DT_END_ELLIPSIS);
}

void CColorComboBox::DrawItem(DRAWITEMSTRUCT* item)
{
    const Theme& theme = GetTheme();
    // A disabled line isn't shown as chosen and its ground is left as it is; only the sample is
    // drawn, in the colour of disabled text.
    const bool isSelected = item->itemState & ODS_SELECTED && !(item->itemState & ODS_DISABLED);
    if (!(item->itemState & ODS_DISABLED))
        item->dc->FillSolidRect(item->rcItem, isSelected ? theme.chosen : theme.window);
    DrawLineSample(item, isSelected);
}

int CColorComboBox::DrawLineSample(DRAWITEMSTRUCT* item, bool isSelected)
{
    struct Sample
    {
        int style, width, inset;
    };
    // The line's data is the index. From 5 on the width is the data less 4, so 9 draws a solid
    // line of 5 pixels, inset by 7 at both ends.
    static constexpr Sample samples[] = { { PS_SOLID, 1, 5 }, { PS_DASH, 1, 5 }, { PS_DOT, 1, 5 }, { PS_DASHDOT, 1, 5 },
        { PS_DASHDOTDOT, 1, 5 }, { PS_SOLID, 1, 5 }, { PS_SOLID, 2, 5 }, { PS_SOLID, 3, 6 }, { PS_SOLID, 4, 6 }, { PS_SOLID, 5, 7 },
        { PS_SOLID, 6, 7 }, { PS_SOLID, 7, 8 }, { PS_SOLID, 8, 8 }, { PS_SOLID, 9, 9 }, { PS_SOLID, 10, 9 } };
    const CRect& rect = item->rcItem;
    if (!GetCount())
        return 0;
    // While the box has no selection, no line gets a sample and the result is -1. Otherwise 1
    // means drawn and 0 that there was nothing to draw.
    if (GetCurSel() < 0)
        return -1;
    if (item->itemID < 0 || item->itemData >= std::size(samples) || rect.Width() < 5)
        return 0;
    const Theme& theme = GetTheme();
    const Sample& sample = samples[item->itemData];
    const int middle = rect.top + rect.Height() / 2;
    const COLORREF color = item->itemState & ODS_DISABLED ? theme.disabledText : isSelected ? theme.chosenText : theme.text;
    // Clipping to the line's rectangle keeps a wide pen from painting over the neighbours.
    g_GdiKit.DrawClippedLine(item->dc, rect.left + sample.inset, middle, rect.right - sample.inset, middle, rect.left, rect.top, rect.right,
        rect.bottom, color, R2_COPYPEN, sample.style, sample.width);
    return 1;
}
