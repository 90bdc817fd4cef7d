#include "data/store/FigureBasis.h"

#include "data/store/history/BarFiles.h"
#include "data/store/LinkState.h"
#include "data/store/settings/GlobalState.h"
#include "data/store/settings/UserSettings.h"

FigureBasis FigureBasis::Now()
{
    return { g_nHostToday, g_state.tradingDate, GetLastLocalDayDate(), GetDayPartOfQuotes(), g_settings.adjustedHistory,
        g_state.adjustment.volumes, g_state.shortWindow, g_state.longWindow };
}
