#pragma once

// Small things that many dialogs need.

#include "platform/base/Geometry.h"

#include <string>
#include <vector>

class CComboBox;
class CDateTimeCtrl;

void PlayAlertBeep(bool question = false);

void SetDateTimeCtrlRange(CDateTimeCtrl& picker); // 1980 to the first day of 2038
void DropWideEnough(CComboBox& combo);            // the list below a narrow box shows whole texts
void ShowDates(CDateTimeCtrl& first, CDateTimeCtrl& last, int firstDate, int lastDate);

// Where a window lies inside the area, moved no further than it must; one that is too large begins at the area's corner.
CPoint MoveInto(const CRect& area, const CRect& window);

// Returns the texts of the box's list, with the one just entered in front. If the list held it already, it changes places with the first.
std::vector<std::string> UpdateComboHistory(const CComboBox& combo, size_t capacity);
