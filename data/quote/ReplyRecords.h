#pragma once

// What the decoders hand to charts, panels and lists. Records without padding, as views and the local caches keep them.

#include "data/records/HostRecords.h"
#include "data/records/Records.h"
#include "modules/api/TitleRecord.h"

// One minute of an intraday chart.
struct [[gnu::packed]] ZstMinuteRecord
{
    std::int16_t minute; // of the day
    float price;
    float average;
    std::uint32_t volume;
    std::uint32_t buyForce;  // indexes: advancing issues
    std::uint32_t sellForce; // indexes: declining issues
    union
    {
        std::uint32_t openInterest; // futures
        float iopv;                 // funds
    };
};
static_assert(sizeof(ZstMinuteRecord) == 26);

// One minute of order statistics: totals of the book, orders added and cancelled.
struct [[gnu::packed]] ZstFlowRecord
{
    std::uint8_t reserved[6];
    std::int32_t value6;
    std::uint32_t totalBuy;
    std::int32_t value14;
    std::uint32_t totalSell;
    float buyAdded;
    float buyCancelled;
    float sellAdded;
    float sellCancelled;
};
static_assert(sizeof(ZstFlowRecord) == 38);

struct [[gnu::packed]] BidAskDetailRecord
{
    std::uint16_t minute;
    float price;
    std::int32_t volume;
    float bid[5];
    std::int32_t bidVolume[5];
    float ask[5];
    std::int32_t askVolume[5];
    std::uint8_t reserved[8];
    std::int16_t direction; // 0 buy, 1 sell
};
static_assert(sizeof(BidAskDetailRecord) == 100);

// One trade of the exchange.
struct [[gnu::packed]] TickTradeRecord
{
    std::uint16_t time;   // seconds after 06:00
    std::uint32_t price;  // x 10,000
    std::uint32_t volume; // whole lots
    std::uint8_t oddPart;
    std::uint8_t side; // 0 buy, 1 sell
};
static_assert(sizeof(TickTradeRecord) == 12);

// One order of the exchange.
struct [[gnu::packed]] TickOrderRecord
{
    std::uint16_t time;
    std::uint32_t price;
    std::int32_t volume;
    std::uint8_t fraction;
    char kind; // '0': nothing to show
    char side; // 'B' or 'S'
};
static_assert(sizeof(TickOrderRecord) == 13);

// What was traded at one price of the day.
struct [[gnu::packed]] PriceVolumeRow
{
    std::int32_t price; // as PriceToInt gives it
    std::int32_t volume;
    std::int32_t activeBuys;
    std::int32_t activeSells;
};
static_assert(sizeof(PriceVolumeRow) == 16);

// An instrument's quote as a reply brought it.
struct [[gnu::packed]] DeliveredQuote
{
    std::uint8_t market;
    char code[7];
    QuoteRecord quote;
    QuoteDepthRecord depth;
};
static_assert(sizeof(DeliveredQuote) == 254);

// The same for a row of a quote grid.
struct [[gnu::packed]] DeliveredListQuote
{
    std::uint8_t market;
    char code[7];
    QuoteRecord quote;
    char flow[40]; // CodeExtraRecord from flowFactor to minuteTurnover
    float speed;   // rise in per cent over the last minutes; 7654321 for none
    std::uint16_t activity;
};
static_assert(sizeof(DeliveredListQuote) == 204);

struct [[gnu::packed]] DeliveredQueue
{
    std::uint8_t market;
    char code[7];
    OrderQueueRecord queue;
};
static_assert(sizeof(DeliveredQueue) == 224);

struct PartialQuote
{
    std::uint8_t market;
    char code[7];
    float open;
    float high;
    float low;
    float last;
    std::int32_t volume;
    float amount;
};

// One of the nine rankings.
struct RankingGroup
{
    static constexpr int Room = 20;
    struct Entry
    {
        std::uint8_t market;
        char code[7];
        float last;
        float value;
    };
    int count = 0;
    Entry entries[Room] = {};
};

struct [[gnu::packed]] F10CategoryEntry
{
    char title[64];
    char file[80];
    std::int32_t offset;
    std::int32_t length; // 0 or less: unknown
};
static_assert(sizeof(F10CategoryEntry) == 152);

struct [[gnu::packed]] BrokerEntry
{
    char text[38];
};
struct [[gnu::packed]] BrokerQueueRecord
{
    char bytes[18];
};

struct [[gnu::packed]] UrgentNoticeRecord
{
    char zero[91];
    char title[31];
    std::uint32_t value;
    char text[2049];
};
static_assert(sizeof(UrgentNoticeRecord) == 2175);

struct [[gnu::packed]] PendingUpgradeRecord
{
    std::uint8_t flag;
    float version;
    char text[120];
    char notice[2047];
    std::uint8_t last;
};
static_assert(sizeof(PendingUpgradeRecord) == 2173);

// The popularity figures of the main host.
struct OnlineFigures
{
    std::uint32_t now = 0;
    std::uint32_t today = 0;
    std::uint32_t third = 0;
    char hostName[21] = {};
    struct List
    {
        int count = 0;
        std::int16_t index[80] = {};
        std::int32_t value[80] = {};
    } lists[4];
};
