#include "data/pages/ChartStates.h"

#include "data/store/CodeGroups.h"
#include "data/store/GlobalState.h"
#include "data/store/SettingsTable.h"

ChartStates g_charts;

static const bool isKept = AddSettings({
    { "MultiDay", &g_charts.today.isOn },
    { "MultiDayNum", &g_charts.today.days, 1, 9 },
    { "HisMultiDay", &g_charts.past.isOn },
    { "HisMultiDayNum", &g_charts.past.days, 1, 9 },
    { "ZstMainIndex", &g_charts.mainIndicator, 0, 13 },
    { "ZstHasMainIndex", &g_charts.hasMainIndicator },
    { "ZstIndex", &g_charts.paneIndicator, 0, 13 },
    { "CusWebPagShowColor", &g_charts.linkStyle, 0, 5 },
    { "HasTLLine", &g_charts.spread.hasBand, 0, 1, Outside::Default, "TL" },
    { "UPTLSpan", &g_charts.spread.above, 0, 100000, Outside::Default, "TL" },
    { "DownTLSpan", &g_charts.spread.below, 0, 100000, Outside::Default, "TL" },
    { "TLGraphType", &g_charts.spread.isRatio, 0, 1, Outside::Default, "TL" },
});

KlineCursor KlineCursorShare;
ArbitrageChoice g_arbitrage;

bool IsArbitrageCode(int index)
{
    constexpr int wholeContext = 2;
    constexpr int futuresGroup = 5;
    return g_state.hasSpreadTrading == wholeContext && GetCodeGroupForTabs(index) == futuresGroup;
}
