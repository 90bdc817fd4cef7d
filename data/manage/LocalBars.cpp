/*
 * Makes the open units that draw bars from the local disk load them again, then tells the views to
 * renew what they derive from those bars. It walks the view list and leaves alone views that are
 * not CUnitView pages.
 */
#include "data/manage/LocalBars.h"

#include "data/ids/Messages.h"
#include "data/pages/UnitView.h"
#include "data/pages/ViewList.h"
#include "data/quote/LinkSupervisor.h"
#include "data/store/settings/UserSettings.h"
#include "data/store/table/Instruments.h"

void ShowLocalBarsAgain()
{
    for (int i = 0; i < g_viewList.GetCount(); ++i) {
        auto* page = dynamic_cast<CUnitView*>(g_viewList.GetView(i));
        if (!page)
            continue;
        page->ForEachUnit([&](int slot, CUnit& unit) {
            const bool isLocal = IsLocalCustomCode(unit.Code) || (g_settings.localBars && page->UnitTypes[slot] == FXT_UNIT);
            if (!unit.Code || !isLocal)
                return;
            const int shown = unit.StockIndex;
            // Setting the unit to -1 and then back to the kept index makes the second message a
            // change of code.
            unit.ProcessMsg(WM_UNIT_SETCODE, static_cast<WPARAM>(-1), 0);
            unit.ProcessMsg(WM_UNIT_SETCODE, static_cast<WPARAM>(shown), 0);
        });
    }
    NotifyViewsReconnected(); // overlays and adjusted weeks are made of local days, too
}
