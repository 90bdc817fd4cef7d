#pragma once

// What few windows want of a control.

#include "platform/ui/Bars.h"
#include "platform/ui/Lists.h"

#include <functional>

// A tree whose container shows the scroll bar. Rows count what open branches show.
struct TreeRows
{
    int first = 0;
    int page = 0; // whole rows in view
    int count = 0;
};
void HideScrollBars(CTreeCtrl& tree);
TreeRows GetRows(const CTreeCtrl& tree);
void SetFirstRow(CTreeCtrl& tree, int row);
void TellOfPaint(CTreeCtrl& tree, std::function<void()> listener); // before each

// Paints what lies behind the items, instead of a plain ground.
void SetGround(CTreeCtrl& tree, std::function<void(CDC* dc, const CRect& all)> paint);

void TellOfCheck(CTreeCtrl& tree, std::function<void(HTREEITEM)> listener); // after the user changed a mark; must not delete items
void ShowMixedMarks(CTreeCtrl& tree, bool show);                            // for unchecked items with checked ones below them
void DimChoice(CTreeCtrl& tree, bool dim);

// The share that is done, as a number on the bar.
void ShowPercent(CProgressCtrl& bar, bool show);

// For a page with controls: Tab and the arrows lead through them as in a dialog. False: it is no such key.
bool MovesFocus(const CWnd& page, const MSG& message);

int GetMaxTipWidth(const CToolTipCtrl& tip); // -1: none
