#pragma once

// Opens pages, instruments and functions for everybody who names them by number or name.

#include "data/shell/KeyWizard.h"

void ConnectPageServices(); // hands these to the pages

void RunFunction(int kind, int number);
bool CanRunFunction(int kind, int number); // its page exists
void OpenWizardItem(const KeyWizardItem& item, bool leavesLayout = false); // for the page of one instrument
bool RunKeyWizard(CWnd* over, std::string_view typed, bool leavesLayout = false);
void GoBack(); // Esc
void OpenLink(std::string_view link); // addresses of the web; nothing else

// Basic data of the instrument in front, or with 802 its capital changes.
void RunF10Function(int number);

// Choice: 0 an instrument of any market, 1 and 2 of Shenzhen and Shanghai, 20 and more of an extended market. 0: there is none.
int ShowInstrumentInActiveView(int choice, std::string_view code, bool leavesLayout = false);

class CView;
inline HWND g_firstPage = 0; // the view that the program began with; it stays open, and Esc leads no further
CView* FindOpenView(std::string_view name); // the newest page of that name; null when none is open
