#pragma once

// The functions that outside modules ask the terminal through. They run on the window thread and keep nothing of what they
// are given.

#include <cstdint>

// A moment, passed by value; all zero: no bound.
struct [[gnu::packed]] tag_NTime
{
    std::uint16_t year;
    std::uint8_t month;
    std::uint8_t day;
    std::uint8_t hour;
    std::uint8_t minute;
    std::uint8_t second;
    std::uint8_t spare;

    bool IsEmpty() const { return !year && !month && !day && !hour && !minute && !second; }
    int Date() const { return year * 10000 + month * 100 + day; }
};
static_assert(sizeof(tag_NTime) == 8);

// Data, commands and questions of every module.
using ModuleDataCallback = long (*)(char* code, short market, short dataType, void* buffer, short count, tag_NTime from, tag_NTime to,
    unsigned char flag, unsigned long param);
using ModuleCommandCallback = long (*)(
    char* code, short market, char* data, long dataLength, short command, short arg, unsigned long param);
using ModuleQueryCallback = long (*)(int kind, void* in, int inLength, void* out, int& outLength, long reserved);

// The calculator and the investment records: a name and two prices, whose 32 bits are those of a float.
using InstrumentPriceCallback = int (*)(char* code, short market, char* nameOut, int* lastOut, int* previousCloseOut);

// The marquee: a MarqueeQuote.
using MarqueeQuoteCallback = int (*)(char* code, short market, void* out);

struct [[gnu::packed]] MarqueeQuote
{
    std::int16_t decimals;
    float last;
    float previousClose;
    float volume;
    float turnover; // per cent; shares only, like the ratio
    float volumeRatio;
};
static_assert(sizeof(MarqueeQuote) == 22);
