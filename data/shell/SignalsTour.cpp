#include "data/formula/signals/SignalTable.h"
#include "data/frame/TourStop.h"
#include "data/ids/GridCommands.h"
#include "data/store/LinkState.h"
#include "data/store/blocks/BlockCategories.h"

static const TourStop signalsStop(760, "signals", [](CTour& tour) {
    if (!g_bHqConnected || !g_HostOptions.signalService)
        return true;
    const auto hasSignals = [] { return g_signalTable.GetIndexSignal() >= 0; };
    if (!hasSignals() && g_signalTable.RequestSignals())
        tour.WaitUntil(hasSignals); // before the market opens there are none
    tour.Command(CommandFirstCategory + CategorySignal0);
    tour.Picture();
    tour.Command(CommandAShares);
    return true;
});
