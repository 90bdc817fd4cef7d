#pragma once

// Lists whose lines are drawn: texts in six colours, samples of line styles; and the plain list of list pages.

#include "platform/ui/Controls.h"

// The data of each line is the number of its colour.
class CColorListBox : public CListBox
{
public:
    enum LineColor { Usual, Violet, Red, Blue, DarkBlue, DarkRed, LineColors };
    static constexpr int LineHeight = 19;

    static COLORREF GetLineColor(std::uintptr_t number);
    void MeasureItem(MEASUREITEMSTRUCT* item) override { item->itemHeight = LineHeight; }
    void DrawItem(DRAWITEMSTRUCT* item) override;
};

// The data of each line is a line style: 0 to 4 as pens have them, 5 to 14 solid and 1 to 10 pixels wide.
class CColorComboBox : public CComboBox
{
public:
    void MeasureItem(MEASUREITEMSTRUCT*) override {}
    void DrawItem(DRAWITEMSTRUCT* item) override;
    virtual int DrawLineSample(DRAWITEMSTRUCT* item, bool isSelected);
};

class CPlainListCtrl : public CListCtrl
{};
