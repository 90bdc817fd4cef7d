#pragma once

// What computed figures are made from. A window keeps the one that its figures were made with: where today's is equal, they
// would be the same again.

#include "data/store/table/TradingTime.h"

struct FigureBasis
{
    int day = 0;      // the host's
    int tableDay = 0; // that the quotes are of
    int localDay = 0; // the last one on the disk
    DayPart part {};  // today has no figures until the opening, and the last ones after the close
    bool adjustsHistory = false;
    bool adjustsVolumes = false;
    int shortWindow = 0; // of the statistics of several days
    int longWindow = 0;

    static FigureBasis Now();
    bool operator==(const FigureBasis&) const = default;
};
