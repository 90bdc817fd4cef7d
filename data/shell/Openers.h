#pragma once

// Opens pages, instruments and functions for everybody who names them by number or name.

#include "data/shell/KeyWizard.h"

void ConnectPageServices(); // hands these to the pages

void RunFunction(int kind, int number);
bool CanRunFunction(int kind, int number); // its page exists
void OpenWizardItem(const KeyWizardItem& item, bool leavesLayout = false); // for the page of one instrument
bool RunKeyWizard(CWnd* over, std::string_view typed, bool leavesLayout = false);
void GoBack(); // Esc

class CView;
CView* FindOpenView(std::string_view name); // the newest page of that name; null when none is open
