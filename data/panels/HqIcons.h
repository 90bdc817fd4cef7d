#pragma once

// The icons of the panels and of their windows.

enum HqIcon : int {
    BookWindowIcon = 810,
    BrokerSeatIcon = 812,
    RatingIcon = 9201,
    ContributionIcon = 9202,
    RelatedIcon = 9203,
    MarginIcon = 9204,
    Csi300Icon = 9205,
    MoreOrdersIcon = 9206,
    FewerOrdersIcon = 9207,
    FirstMarketSignalIcon = 9208, // 0 to 3: buy, hold, reduce, sell
    UpTickIcon = 9274,
    DownTickIcon = 9275,
    BuyMarkIcon = 9276,
    SellMarkIcon = 9277,
};
