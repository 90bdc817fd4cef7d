#pragma once

// What the intraday chart can show below its volumes. The number of the pane is the style of its unit.

#include "data/pages/unit/UnitTypes.h"

enum ZstPane : int {
    PlainPane = 0,
    IndicatorPane = 1,
    RatioPane = 2,   // volume ratio; indexes: advance against decline; futures: spread
    ForcePane = 3,   // bid and asked volumes; indexes: rising and falling issues
    AuctionPane = 4, // left of the day
    DrivePane = 5,
    ContestPane = 6,
    BigOrderPane = 7,
    CausePane = 8,
    BigDifferencePane = 9,
    TotalPane = 10,
    NetOrdersPane = 11,
    WithdrawnPane = 12,
};

constexpr bool IsSmallChart(int style) { return style >= ZST_CELL; }
constexpr bool HasLowerPane(int style) { return style >= IndicatorPane && style <= WithdrawnPane && style != AuctionPane; }
