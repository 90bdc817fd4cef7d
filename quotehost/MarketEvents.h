#pragma once

// What a watchful eye would notice in the market: large trades, sudden moves, bursts of volume. And what rules of thumb
// say about each share. The same day always brings the same events, numbered from 0.

#include "quotehost/QuoteBoard.h"

struct [[gnu::packed]] MarketEvent
{
    std::uint16_t market;
    char code[7];
    std::int16_t kind;
    std::int32_t number;
    std::uint8_t subKind;
    float value;
    char second[9]; // by kind: a second value, or the steps of a row of orders
    std::uint8_t hour;
    std::int16_t minuteSecond; // minute x 100 + second
};
static_assert(sizeof(MarketEvent) == 32);

std::vector<MarketEvent> EventsOf(const CQuoteBoard& board, int market);

struct MarketSignal
{
    const CInstrumentDay* day;
    const char* kind;
    int second;
    std::vector<float> values; // above 0 where a signal is set
};
std::vector<MarketSignal> SignalsOf(const CQuoteBoard& board);
