#pragma once

// Records of the local history: bars, caches and day statistics.

#include <algorithm>
#include <cstddef>
#include <cstdint>

enum ChartPeriodId : int {
    Period5Minutes = 0,
    Period15Minutes = 1,
    Period30Minutes = 2,
    Period60Minutes = 3,
    PeriodDay = 4,
    PeriodWeek = 5,
    PeriodMonth = 6,
    Period1Minute = 7,
    PeriodMinutes = 8, // as many as the user chose
    PeriodDays = 9,    // the same
    PeriodQuarter = 10,
    PeriodYear = 11,
};

// The last word of a bar: two counts of an index, else a multiplier of the volume where the marker stands.
struct [[gnu::packed]] BarTail
{
    std::uint16_t advancing;
    union
    {
        std::uint16_t declining;
        struct [[gnu::packed]]
        {
            std::uint8_t volumeFactor;
            std::uint8_t marker;
        };
    };
};
constexpr std::uint8_t VolumeFactorMarker = 0xC3;

// Of an index, over several days. A sum that reads as the marker stops short of it.
constexpr BarTail AddCounts(const BarTail& one, const BarTail& other)
{
    constexpr int most = UINT16_MAX;
    const int advancing = std::min(one.advancing + other.advancing, most), declining = std::min(one.declining + other.declining, most);
    const bool isMarker = declining / 256 == VolumeFactorMarker;
    return { .advancing = static_cast<std::uint16_t>(advancing),
        .declining = static_cast<std::uint16_t>(isMarker ? VolumeFactorMarker * 256 - 1 : declining) };
}

// One bar in memory, in day caches and in the day files of extended markets. Bars of minutes have the date word and the
// minute in place of the date.
struct [[gnu::packed]] DayRecord
{
    union
    {
        std::int32_t date; // yyyymmdd
        struct [[gnu::packed]]
        {
            std::uint16_t dateWord; // bits 11-15 year - 2004, bits 0-10 month * 100 + day
            std::uint16_t minute;   // of the day, end of the bar
        };
    };
    float open;
    float high;
    float low;
    float close;
    float amount;
    std::uint32_t volume;
    union
    {
        BarTail tail;
        std::uint32_t tailWord;
    };
};
static_assert(sizeof(DayRecord) == 32 && offsetof(DayRecord, tail) == 28);

// The rows of 5-minute files: a bar with date word and minute.
using MinuteRecord = DayRecord;

// The rows of Shenzhen and Shanghai day files: prices as integers.
struct [[gnu::packed]] StoredDayRecord
{
    std::int32_t date;
    std::uint32_t open;
    std::uint32_t high;
    std::uint32_t low;
    std::uint32_t close;
    float amount;
    std::uint32_t volume;
    std::uint32_t tailWord;
};
static_assert(sizeof(StoredDayRecord) == 32);

// In front of the bars of a day cache.
struct [[gnu::packed]] DayCacheHeader
{
    std::int16_t blocks; // stored so far
    std::int16_t zero;
};
constexpr std::int16_t DayCacheComplete = 1000;

// One past day of an instrument.
constexpr int IntradayBlockSize = 39000;
constexpr int IntradayTodayBlockSize = 6240; // today's data of a Shenzhen or Shanghai instrument
struct [[gnu::packed]] IntradayCacheRecord
{
    std::int32_t date;
    std::int32_t stamp;
    char data[IntradayBlockSize];
};
static_assert(sizeof(IntradayCacheRecord) == 39008);

// In front of the blocks of a market's file of today, one for each row of its code table.
struct [[gnu::packed]] IntradayTodayIndex
{
    std::uint8_t present;
    std::int32_t offset;
};
static_assert(sizeof(IntradayTodayIndex) == 5);

// Order flow of one day; a packed count times its scale times 0.00002 is a value.
struct [[gnu::packed]] CahRecord
{
    std::int32_t date;
    float scaleA;
    float scaleB;
    std::uint16_t groupA[16];
    std::uint16_t groupB[16];
    float scaleC;
    std::uint16_t groupC[4];
};
static_assert(sizeof(CahRecord) == 88);

struct [[gnu::packed]] ExdayRecord
{
    CahRecord flow;
    float amounts[6];
    std::int32_t code;  // in batches of the host
    std::uint8_t taken; // while a batch is merged
    std::uint8_t reserved;
};
static_assert(sizeof(ExdayRecord) == 118);

// The same day unpacked.
struct DayStatRecord
{
    std::int32_t date;
    float scaleC;
    float groupA[16];
    float groupB[16];
    float groupC[4];
    float amounts[6];
    float restBuy;
    float restSell;
};
static_assert(sizeof(DayStatRecord) == 184);
