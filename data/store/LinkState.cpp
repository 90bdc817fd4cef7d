#include "data/store/LinkState.h"

#include "data/store/settings/GlobalState.h"

int GetHostQuoteDate() { return g_HostOptions.closedDay ? g_HostOptions.tradingDate : g_nHostToday; }

void SetHostToday(int date)
{
    g_nHostToday = date;
    g_state.isTableStale = GetHostQuoteDate() != g_state.tradingDate;
}
