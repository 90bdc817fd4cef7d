/*
 * Ties the panel's icon ids to small vector drawings, built once as a static object when the
 * program starts. Each drawing is text in path notation, led by a colour word and, for a solid
 * shape, "fill"; a semicolon starts a further part with its own colour.
 */
#include "data/panels/HqIcons.h"

#include "platform/ui/Art.h"

// The four signal drawings need consecutive ids: 9208 + 2 = 9210 is the hollow arrow down.
static const Icons icons {
    { RatingIcon, "gold M7.5 1.5l1.9 4 4.3.5-3.2 2.9.9 4.3-3.9-2.2-3.9 2.2.9-4.3-3.2-2.9 4.3-.5z" },
    { ContributionIcon, "M1 13h13; rise fill M3 6h2v6h-2z; rise fill M7 3h2v9h-2z; fall fill M11 8h2v4h-2z" },
    { RelatedIcon, "accent M6 9l3-3M7 4l1.5-1.5a2.8 2.8 0 0 1 4 4l-1.5 1.5M8 11l-1.5 1.5a2.8 2.8 0 0 1-4-4l1.5-1.5" },
    { MarginIcon, "gold fill M4 7.5a4 4 0 1 0 8 0a4 4 0 1 0-8 0z" },
    { Csi300Icon, "accent fill M4 7.5a4 4 0 1 0 8 0a4 4 0 1 0-8 0z" },
    { MoreOrdersIcon, "rise fill M7 2l6 7h-12z" },
    { FewerOrdersIcon, "fall fill M7 13l6-7h-12z" },
    { FirstMarketSignalIcon, "rise fill M8 3l5 6h-3v4h-4v-4h-3z" },
    { FirstMarketSignalIcon + 1, "rise M8 4l4.5 5h-2.5v3.5h-4v-3.5h-2.5z" },
    { FirstMarketSignalIcon + 2, "fall M8 12.5l4.5-5h-2.5v-3.5h-4v3.5h-2.5z" },
    { FirstMarketSignalIcon + 3, "fall fill M8 13l5-6h-3v-4h-4v4h-3z" },
    { UpTickIcon, "rise fill M7.5 1l6 7h-4v7h-4v-7h-4z" },
    { DownTickIcon, "fall fill M7.5 15l6-7h-4v-7h-4v7h-4z" },
    { BuyMarkIcon, "rise M1 1h13v13h-13zM5 4v7h3.5a1.8 1.8 0 0 0 0-3.6h-3.5h3a1.7 1.7 0 0 0 0-3.4z" },
    { SellMarkIcon, "fall M1 1h13v13h-13zM10 4h-3.2a1.75 1.75 0 0 0 0 3.5h1.4a1.75 1.75 0 0 1 0 3.5h-3.2" },
};
