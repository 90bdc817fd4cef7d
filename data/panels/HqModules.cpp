// What the quote panel has outside modules do.

#include "data/bridge/ModuleEntries.h"
#include "data/bridge/TeModuleSet.h"
#include "data/frame/FrameEvents.h"
#include "data/ids/Messages.h"
#include "data/panels/HqServices.h"
#include "data/store/LifeStep.h"

namespace
{

// The entry pointer is tested at each call, not once here: the answer is false while it is null
// and comes from the module as soon as it is set.
const LifeStep servesRatings(LifeStep::AfterSettings, 0,
    [] { g_hqServices.hasRating = [](const CodeRecord* code) { return QZV_HasJGData && QZV_HasJGData(code->code, code->market, 0); }; });

const FrameMessageHandler showsRating(WM_SHOW_RATING_DIALOG, [](CWnd&, WPARAM index, LPARAM) {
    if (QZV_ShowJGDialog)
        QZV_ShowJGDialog(static_cast<int>(index), 0);
    return 0;
});

const FrameMessageHandler tellsOfOrderFlow(WM_FLOWSTATS_READY, [](CWnd&, WPARAM, LPARAM) {
    // A module that isn't found or has no TE_ProcMsg is skipped, and the other one still gets its
    // notice.
    for (const char* name : { "QzvTA_ZJLX", "QzvTA_FZZQ" }) {
        const TeModule* plugIn = g_teModules.FindModuleByName(name);
        if (plugIn && plugIn->TE_ProcMsg)
            plugIn->TE_ProcMsg(TeOrderFlowNotice, 0, 0, 0);
    }
    return 0;
});

} // namespace
