#pragma once

#include "data/frame/TourStop.h"
#include "data/store/blocks/UserBlocks.h"
#include "data/store/settings/GlobalState.h"

#include <utility>

// A stop of the tour that takes the history as it is, and leaves the condition stocks as they were.
template <auto Visit>
bool WithoutTraces(CTour& tour)
{
    const IndexList before = GetBlockCodes(ConditionBlock);
    const bool wasComplete = std::exchange(g_state.isDayDataComplete, true);
    const bool hasWorked = Visit(tour);
    g_state.isDayDataComplete = wasComplete;
    WriteBlockCodes(ConditionBlock, before);
    return hasWorked;
}
