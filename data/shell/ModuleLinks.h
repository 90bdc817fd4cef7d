#pragma once

// What outside modules may ask of the shell, and what the main frame does with their commands and the links of the host's
// notes.

#include "platform/ui/Wnd.h"

void ConnectModuleServices();

LRESULT RunModuleCommand(WPARAM wParam); // of WM_MODULE_COMMAND
void RefreshPolledQuotes(HWND frame);    // of the instruments that modules keep an eye on

bool HasModuleLink(int command); // it is one of these, and the installation has the module or the address that it needs
void OpenModuleLink(int command, CWnd* frame);
bool IsExchangeOfOwnStocks(int command); // with the trade client
