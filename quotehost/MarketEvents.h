#pragma once

// What a watchful eye would notice in the market: large trades, sudden moves, bursts of volume. And what rules of thumb
// say about each share. The same day always brings the same events, numbered from 0.

#include "data/records/HostRecords.h"
#include "quotehost/QuoteBoard.h"

std::vector<DeepWarnRecord> EventsOf(const CQuoteBoard& board, int market);

struct MarketSignal
{
    const CInstrumentDay* day;
    const char* kind;
    int second;
    std::vector<float> values; // above 0 where a signal is set
};
std::vector<MarketSignal> SignalsOf(const CQuoteBoard& board);
