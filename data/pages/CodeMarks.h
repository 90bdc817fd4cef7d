#pragma once

// The user marks an instrument, from whatever page shows it.

#include "platform/ui/Menu.h"

struct CodeRecord;
class CWnd;

CMenu BuildMarkMenu(const CodeRecord* code); // its mark is ticked
CMenu BuildBatchMarkMenu();                  // for many instruments at once

// 0 takes the mark away; a text mark asks for its text. False when the user thought better of it.
bool ChangeCodeMark(CWnd* owner, CodeRecord* code, int mark);
