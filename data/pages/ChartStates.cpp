#include "data/pages/ChartStates.h"

#include "data/store/CodeGroups.h"
#include "data/store/GlobalState.h"

ChartStates g_charts;
KlineCursor KlineCursorShare;
ArbitrageChoice g_arbitrage;

bool IsArbitrageCode(int index)
{
    constexpr int wholeContext = 2;
    constexpr int futuresGroup = 5;
    return g_state.hasSpreadTrading == wholeContext && GetCodeGroupForTabs(index) == futuresGroup;
}
