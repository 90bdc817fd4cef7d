/*
 * Passes login events to the broker's module, and does nothing where the edition doesn't run one
 * or the entry in question is not set.
 */
#include "data/login/BrokerService.h"

#include "data/bridge/ModuleEntries.h"
#include "data/quote/OemOptions.h"

namespace brokerservice
{

void Trigger(int event)
{
    if (g_oemOptions.QSRun && QS_Trigger)
        QS_Trigger(event, 0);
}

void BeforeTradeLogin()
{
    if (g_oemOptions.QSRun && QS_BeforeLoginJY)
        QS_BeforeLoginJY(0);
}

void AfterTradeLogin()
{
    if (g_oemOptions.QSRun && QS_AfterLoginJY)
        QS_AfterLoginJY(0);
}

} // namespace brokerservice
