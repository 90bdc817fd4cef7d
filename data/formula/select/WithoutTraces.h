#pragma once

#include "data/frame/TourStop.h"
#include "data/store/blocks/UserBlocks.h"
#include "data/store/history/DataChecks.h"
#include "data/store/settings/GlobalState.h"

#include <utility>

// A stop of the tour that takes the history as it is, and leaves the condition stocks as they were.
template <auto Visit>
bool WithoutTraces(CTour& tour)
{
    const IndexList before = GetBlockCodes(ConditionBlock);
    const bool hadDays = std::exchange(g_state.isDayDataComplete, true), hadMinutes = std::exchange(g_areMinutesComplete, true);
    const bool hasWorked = Visit(tour);
    g_state.isDayDataComplete = hadDays;
    g_areMinutesComplete = hadMinutes;
    WriteBlockCodes(ConditionBlock, before);
    return hasWorked;
}
