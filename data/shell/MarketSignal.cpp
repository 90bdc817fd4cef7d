// The index panel shows what the host's signals say of the whole market.

#include "data/formula/signals/SignalTable.h"
#include "data/panels/HqServices.h"
#include "data/store/LifeStep.h"

static const LifeStep showsSignal(
    LifeStep::AfterSettings, 0, [] { g_hqServices.marketSignal = [] { return g_signalTable.GetXlplSignal(); }; });
