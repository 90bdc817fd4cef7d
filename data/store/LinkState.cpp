#include "data/store/LinkState.h"

#include "data/store/settings/GlobalState.h"

void SetHostToday(int date)
{
    g_nHostToday = date;
    g_state.isTableStale = date != g_state.tradingDate;
}
