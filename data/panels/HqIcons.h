#pragma once

// The panel's own icons.

enum HqIcon : int {
    RatingIcon = 9201,
    ContributionIcon = 9202,
    RelatedIcon = 9203,
    MarginIcon = 9204,
    Csi300Icon = 9205,
    MoreOrdersIcon = 9206,
    FewerOrdersIcon = 9207,
    FirstMarketSignalIcon = 9208, // 0 to 3: buy, hold, reduce, sell
};
