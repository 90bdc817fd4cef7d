#pragma once

// Opens pages, instruments and functions for everybody who names them by number or name.

#include "data/shell/KeyWizard.h"
#include "data/shell/PageKinds.h"

class ChartUnit;

void ConnectPageServices(); // hands these to the pages

void RunFunction(int kind, int number);
bool CanRunFunction(int kind, int number);                                 // its page exists
void OpenWizardItem(const KeyWizardItem& item, bool leavesLayout = false); // for the page of one instrument
bool RunKeyWizard(CWnd* over, std::string_view typed, bool leavesLayout = false, bool takesInputMethod = true);
void GoBack();          // Esc: the page in front may have something of its own to leave
void ShellEscapeView(); // to the page before it

// Basic data of the instrument in front, or with FunctionCapitalChanges its capital changes.
void RunF10Function(int number);

// Choice: 0 an instrument of any market, 1 and 2 of Shenzhen and Shanghai, 20 and more of an extended market. 0: there is none.
int ShowInstrumentInActiveView(int choice, std::string_view code, bool leavesLayout = false);

ChartUnit* FindKlineInFront();              // null where the page in front shows none
CView* FindOpenView(std::string_view name); // the page of that name that was last in front; null when none is open
