#pragma once

// Small things that many dialogs need.

#include <string>
#include <vector>

class CComboBox;
class CDateTimeCtrl;

void PlayAlertBeep(bool question = false);

void SetDateTimeCtrlRange(CDateTimeCtrl& picker); // 1980 to the first day of 2038
void ShowDates(CDateTimeCtrl& first, CDateTimeCtrl& last, int firstDate, int lastDate);

// The list of a box with what was just entered in front. A text that the list knew changes places with its first one.
std::vector<std::string> UpdateComboHistory(const CComboBox& combo, size_t capacity);
