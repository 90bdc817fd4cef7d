#pragma once

// The marks that the user gives instruments, as grids and panels draw them beside the name.

#include "platform/ui/DC.h"

struct CodeRecord;
class CWnd;

COLORREF GetMarkColor(int mark);

// Returns how much room it took, nothing without a mark. A text mark shows its text where the mouse rests on it: the offset
// leads from the device context to the window.
CSize DrawCodeMark(CDC* dc, const CodeRecord* record, int x, int y, const CWnd* owner = nullptr, CPoint offset = {});
