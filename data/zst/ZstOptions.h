#pragma once

// What the user has chosen for intraday charts alone. What pages and other units read too stands in ChartStates.h.

#include "data/pages/ChartStates.h"

#include <optional>
#include <string>

struct ZstOptions
{
    enum Notices { NoNotices, NoticesWithNews, AlwaysNotices };

    std::string futuresIndicator;   // of the lower pane; futures have one of their own
    bool hasRightSeparator = false; // of the small charts beside a page
    bool refreshesDrive = false;    // the pane of money flow is asked for within the minute, too
    bool offersWorldIndexes = true; // a button in the title of indexes
    bool hasDelayNotice = false;    // the long text for delayed Hong Kong quotes
    bool hidesFilledOrders = false;
    int notices = NoNotices; // the button that opens the newest news

    // Until the program ends
    std::optional<InstrumentId> spreadPartner; // lies over futures, in place of the list of overlays
    unsigned replaySpeed = 120;                // minutes of the chart in one of the clock
    int statisticsTab = 0;
};
extern ZstOptions g_zstOptions;
