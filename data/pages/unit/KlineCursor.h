#pragma once

// Where the cursor of a page's K-line chart stands, for the units beside it.

#include "data/records/HistoryRecords.h"
#include "data/store/table/InstrumentId.h"

#include <memory>
#include <span>
#include <vector>

struct KlineCursor
{
    InstrumentId instrument;
    std::weak_ptr<const std::vector<DayRecord>> bars; // the chart's own
    int period = PeriodDay;
    int bar = 0;
    int cursorY = 0, closeY = 0, lowY = 0, highY = 0; // in the page; on a flipped axis the high is below
    float cursorValue = 0;                            // 0: it isn't among the prices
    double high = 0, low = 0;                         // of the prices shown
    bool isLogarithmic = false;                       // the axis

    // None while the chart loads others, and once it is gone.
    std::span<const DayRecord> GetBars() const
    {
        const auto held = bars.lock();
        return held ? std::span(*held) : std::span<const DayRecord>();
    }
    const DayRecord* GetBar() const
    {
        const std::span<const DayRecord> all = GetBars();
        return bar >= 0 && bar < std::ssize(all) ? &all[static_cast<size_t>(bar)] : nullptr;
    }
};
