#pragma once

// The bar that a K-line chart hands to the window of a past day, whose units show its values.

#include "data/records/HistoryRecords.h"

struct RecalledBar
{
    DayRecord bar {};
    float previousClose = 0; // that the day's changes count from: of the bar before, until the day's minutes tell it
};
