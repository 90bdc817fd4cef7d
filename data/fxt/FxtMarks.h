#pragma once

// What lies over the K-line chart's panes: the cursor, what the user has selected, a range of bars, marks of events.

#include "data/fxt/BarText.h"
#include "data/fxt/FxtLayout.h"
#include "data/fxt/KlineInfoMine.h"

#include <memory>

struct FxtSelection
{
    bool isActive = false;
    int pane = 0, slot = 0, line = 0;
    std::uint8_t kind = 0; // of a series or a mark
    int item = -1;         // of a mark

    bool Is(int wanted) const { return isActive && kind == wanted; }
    bool IsSeries() const { return isActive && (kind <= SpecialSeries || kind == KlineSeries); }
};

struct FxtMarks
{
    FxtCursor cursor;
    BarTextRecord texts; // of the bar at the cursor, else of the newest
    FxtSelection selection;
    int rangeStart = -1, rangeEnd = -1;
    std::vector<std::unique_ptr<CKlineInfoMine>> events;
    bool isMarked = false; // the whole chart, by a page with many
};
