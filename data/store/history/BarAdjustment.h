#pragma once

// Ex-rights adjustment: rewrites bars across dividends, bonus and rights issues, splits and merges, so that prices
// before and after an event can be compared.

#include "data/records/HistoryRecords.h"
#include "data/records/ReferenceRecords.h"

#include <span>

enum AdjustType : int {
    AdjustForward = 1,          // prices before an event move to the level after it: the latest prices stay
    AdjustBackward = 2,         // prices since an event move to the level before it: the earliest prices stay
    AdjustForwardToDate = 3,    // forward, but only for the events up to the user's start date
    AdjustBackwardFromDate = 4, // backward, but only for the events since then
};
constexpr bool IsForward(int type) { return type == AdjustForward || type == AdjustForwardToDate; }
constexpr bool IsBackward(int type) { return type == AdjustBackward || type == AdjustBackwardFromDate; }

// What the user chose, for all charts.
struct AdjustOptions
{
    int mode = 0;             // 0 none, 1 forward, 2 backward, 3 to or from the start date
    int startDate = 20060101; // in mode 3 forward knows only events up to it, backward only events since then
    bool volumes = false;     // amounts and volumes as well
};

// The bars that may hold an event are first to last; the adjustment reaches all bars on its side of the event. Events are
// in date order.
struct AdjustRange
{
    std::span<DayRecord> bars;
    int first;
    int last;
};

void AdjustDaySeries(AdjustRange range, std::span<const GbbqRecord> changes, int type, int period, const AdjustOptions& options);

// Bars of minutes know month and day only: the range holds one calendar year, and that year's events count.
void AdjustMinuteSeries(AdjustRange range, std::span<const GbbqRecord> changes, int type, int year, const AdjustOptions& options);

void AdjustHkSeries(AdjustRange range, std::span<const SideEventRecord> events, int type, int period);
void AdjustFundSeries(AdjustRange range, std::span<const SideEventRecord> events, int type, int period);
