#pragma once

// The exchange with the messaging module.

#include "data/store/table/StockTable.h"
#include "modules/api/QjRecords.h"
#include "platform/base/Types.h"

bool IsQjEnabled();        // the module is loaded, and hasn't switched itself off
bool IsQjLoginRequested(); // the user signed in through it; it has no tree in the side bar then

void LoginQjModule(HWND window); // the window of its tree, or 0

int SendQjSwapFile(const QjSwapRecord& record);   // the module's answer; 0 without it
int SendCodesToQj(const IndexList& instruments);  // as many as one record takes
int ReadQjSwapFile(int id, QjSwapRecord& record); // 0: the file is missing or cut off

inline bool g_isQjLoggedIn = false; // it has been told how; that is done once
