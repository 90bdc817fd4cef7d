#pragma once

// What the context menus of charts, panels and lists offer for the instrument of the page. The commands go to the main
// window.

#include "platform/ui/Menu.h"

class CUnit;
class CWnd;
struct CodeRecord;

// Shows a page's context menu without the entries that nobody in this installation takes, and runs what was chosen: by the page,
// else by the main window.
void TrackPageMenu(CMenu& menu, CPoint screen, CWnd* page);
void TrackUnitMenu(CMenu& menu, CPoint at, const CUnit& unit); // in its coordinates; the command may replace the unit
void RemoveDeadItems(CMenu& menu, CWnd* page);

void AppendInstrumentMenuItems(CMenu& menu, const CodeRecord* code); // its blocks, funds, web site, marks
void AppendSendItem(CMenu& menu);                                    // only where the messenger is in use
