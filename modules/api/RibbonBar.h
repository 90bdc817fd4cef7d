#pragma once

// The entries of the module that shows a bar of links at the left of a frame.

#include "modules/api/ModuleCallbacks.h"

class CWnd;
class VOutLookBar;

int RegisterCallBackToRibbonBarDLL(ModuleDataCallback data, ModuleCommandCallback command, ModuleQueryCallback query);
int SetPathInfoToRibbonBarDLL(const char* installFolder, const char* userFolder, const char* resources, int reserved);
VOutLookBar* CreateOutLookBar(CWnd* frame, int, int, int, int, int, const char* definition); // null without entries
void DeleteOutLookBar(VOutLookBar* bar);
