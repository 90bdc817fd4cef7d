#pragma once

// What the context menus of charts, panels and lists offer for the instrument of the page. The commands go to the main
// window.

#include "platform/ui/Menu.h"

struct CodeRecord;

void AppendInstrumentMenuItems(CMenu& menu, const CodeRecord* code); // its blocks, funds, web site, marks
