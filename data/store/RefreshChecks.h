#pragma once

// Full refreshes of quotes and statistics, at most once in a while. After the close, and on a table that is not today's,
// one is enough.

#include "data/store/table/StockTable.h"
#include "platform/base/Types.h"

bool RefreshAllQuotesIfDue(int seconds, bool withExtended = false);
bool RefreshQuotesToScreen(int seconds, bool withExtended); // the same; false: the user has stopped it
bool RefreshAllStatisticsIfDue(int seconds);                // behind the quotes, unless the user has stopped those
bool RefreshAllStatistics();                                // at once, with progress; false: the user has stopped it
bool RefreshQuotesOf(const IndexList& instruments);         // the same
bool QueueAllQuotesRequestIfDue(int seconds, HWND requester, LPARAM first = 0, LPARAM second = 0, bool withExtended = false);
bool QueueAllStatisticsRequestIfDue(int seconds, HWND requester, LPARAM first = 0, LPARAM second = 0);
void ResetRefreshStamps(); // after each login

// What the main frame is to refresh; valid while it handles the message, which it answers with 1 when the user has stopped it.
extern const IndexList* g_refreshList;
extern bool g_isStatisticsBusy;

enum class RefreshEnd { Complete, Incomplete, Stopped };
extern RefreshEnd g_quotesRefreshEnd; // of the last one of all quotes; the main frame sets it
