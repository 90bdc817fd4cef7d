#pragma once

// Quotes as replies carry them. Prices are whole steps: hundredths for up to 2 decimals, ten times finer for each further one.

#include "data/records/Records.h"
#include "modules/wire/PackedNumbers.h"

struct QuoteEntry
{
    std::uint8_t market;
    std::string_view code; // 6 characters
    int decimals;
    bool isIndex; // its book holds figures of the market
    const QuoteRecord& quote;
};

void PutQuote(wire::CWireWriter& reply, const QuoteEntry& entry);
void PutDepth(wire::CWireWriter& reply, const QuoteEntry& entry, const QuoteDepthRecord& depth);

// Steps of a price; thousandths of a value.
inline std::int64_t StepsOf(double price, int decimals) { return std::llround(price * wire::PriceDivisor(decimals)); }
inline std::int64_t Thousandths(double value) { return std::llround(value * 1000); }
