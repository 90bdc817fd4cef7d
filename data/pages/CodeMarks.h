#pragma once

// The user marks an instrument, from whatever page shows it.

struct CodeRecord;
class CWnd;

// 0 takes the mark away; a text mark asks for its text. False when the user thought better of it.
bool ChangeCodeMark(CWnd* owner, CodeRecord* code, int mark);
