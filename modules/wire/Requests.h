#pragma once

// The bodies of the requests that have a fixed shape, and the items that lists are made of.

#include "modules/wire/Wire.h"

namespace wire
{

#pragma pack(push, 1)

// An instrument in a single request, in a list, and in a list that says what the client already has.
struct Instrument
{
    std::uint16_t market;
    char code[6];
};
struct ListItem
{
    std::uint8_t market;
    char code[6];
};
struct StampedItem
{
    std::uint8_t market;
    char code[6];
    std::uint32_t stamp;
};

// In front of a list of items that follow each other.
struct ListHead
{
    std::uint16_t type;
    std::uint16_t count;
};

struct LoginRequest
{
    std::uint16_t type; // TypeLogin
    std::uint8_t two;
    std::uint8_t alsoTwo;
    char user[13];
    char password[21];
};
struct NoticeRequest
{
    std::uint16_t type; // TypeNotice
    char branch[54];
};

struct LoginAltRequest
{
    std::uint16_t type; // TypeLoginAlt
    char first[13];
    char second[13];
    char zero[4];
};
struct PassInfoRequest
{
    std::uint16_t type; // TypePassInfo
    char user[11];
    float version;
    std::uint8_t upgradeKind;
    std::uint8_t advancedMark;
    std::uint8_t advancedByte;
    char account[11];
    std::uint8_t two;
};
struct CodeCountRequest
{
    std::uint16_t type; // TypeCodeTableCount
    std::uint16_t market;
    std::uint32_t date;
};
struct CodePageRequest
{
    std::uint16_t type; // TypeCodeTablePage
    std::uint16_t market;
    std::uint16_t first;
};

// One row of a code-list page.
struct CodeListEntry
{
    char code[6];
    std::uint16_t lotSize;
    char name[8];
    std::int32_t averageVolume; // per minute
    std::uint8_t decimals;
    float previousClose;
    std::int16_t baseDataVersion;
    std::int16_t capitalChangeVersion;
};

// One instrument of the base-data reply. Its figures stand as in the finance table's columns, not scaled yet.
struct FinanceEntry
{
    ListItem instrument;
    float floatShares;
    std::int16_t region;
    std::int16_t industry;
    std::int32_t financeDate;
    std::int32_t listingDate;
    float figures[29];
    float reportMonths;
};

struct SortedPageRequest
{
    std::uint16_t type; // TypeSortedPage, TypeSortedPage2
    std::uint16_t category;
    std::uint16_t column;
    std::uint16_t firstRow;
    std::uint16_t rowCount;
    std::uint16_t order; // 0 natural, 1 descending, 2 ascending
    std::uint16_t speedMinutes;
    char zero[6];
};
struct QuoteListHead // then the list items
{
    std::uint16_t type; // TypeQuoteList, TypeQuoteList2
    std::uint16_t speedMinutes;
    char zero[6];
    std::uint16_t count;
};
struct RankingRequest
{
    std::uint16_t type; // TypeRanking
    std::uint8_t kind;
    std::uint16_t speedMinutes;
    char zero[6];
    std::uint8_t count;
};
struct Ranking2Request
{
    std::uint16_t type; // TypeRanking2
    std::uint8_t kind;
    std::uint16_t speedMinutes;
    std::uint16_t two;
    std::uint8_t kinds[9];
    char zero[11];
    std::uint8_t count;
};

struct InstrumentRequest // the day's side series
{
    std::uint16_t type;
    Instrument instrument;
};
struct MinutesRequest
{
    std::uint16_t type; // TypeMinutes, TypeFundMinutes, TypeMinutesAlt
    Instrument instrument;
    std::uint16_t zero[2];
};
struct HistoryMinutesRequest
{
    std::uint16_t type; // TypeHistoryMinutes and its two kin
    std::uint32_t date;
    ListItem instrument;
};
struct AuctionRequest
{
    std::uint16_t type; // TypeAuction
    Instrument instrument;
    std::uint32_t first;
    std::uint32_t count;
};
struct HistoryPriceTableRequest
{
    std::uint16_t type; // TypeHistoryPriceTable
    std::uint32_t date;
    Instrument instrument;
};
struct DetailRequest
{
    std::uint16_t type; // TypeTradeDetail, TypeTradeDetailOld, TypeBidAskDetail
    Instrument instrument;
    std::uint16_t start; // records before the newest
    std::uint16_t count;
};
struct HistoryDetailRequest
{
    std::uint16_t type; // TypeHistoryTrades, TypeFundHistoryTrades, TypeHistoryBidAsk
    std::uint32_t date;
    Instrument instrument;
    std::uint16_t start;
    std::uint16_t count;
};
struct TickCountRequest
{
    std::uint16_t type; // TypeTradeCount, TypeOrderCount
    Instrument instrument;
    std::uint32_t value;
    std::uint8_t mark; // trades: 1 for Shenzhen; orders: S5
    std::uint8_t zero;
};
struct TickPageRequest
{
    std::uint16_t type; // TypeTradesBack, TypeTradesOn, TypeOrdersBack, TypeOrdersOn
    Instrument instrument;
    std::uint32_t start;
    std::uint16_t count;
};

struct BarsRequest
{
    std::uint16_t type; // TypeBars
    Instrument instrument;
    std::uint16_t period;
    std::uint16_t periodValue;
    std::uint16_t offset; // bars before the newest
    std::uint16_t count;
};
struct DelistedBarsRequest
{
    std::uint16_t type; // TypeDelistedBars
    Instrument instrument;
    std::uint16_t offset;
    std::uint16_t count;
};
struct BarsDownloadRequest
{
    std::uint16_t type; // TypeBarsDownload
    Instrument instrument;
    std::uint32_t from;
    std::uint32_t to;
    std::uint16_t period;
};
struct DayStatisticsRequest
{
    std::uint16_t type; // TypeDayStatistics
    std::uint16_t kind;
    std::uint32_t date;
    std::uint32_t offset;
    std::uint32_t count;
};
struct ExdayCacheRequest
{
    std::uint16_t type; // TypeExdayCache
    std::uint8_t market;
    char code[7];
    std::uint16_t count;
    char zero[10];
};

struct FileInfoRequest
{
    std::uint16_t type; // TypeFileInfo, ExtFileInfo
    char name[40];
};
struct FileChunkRequest
{
    std::uint16_t type; // TypeFileChunk
    std::uint32_t offset;
    std::uint32_t length;
    char name[100];
};
struct NewsRequest
{
    std::uint16_t type; // TypeNewsList, TypeNewsFileInfo
    std::uint16_t category;
    std::uint16_t value;
};
struct NewsBodyRequest
{
    std::uint16_t type; // TypeNewsBody
    std::uint16_t category;
    std::uint16_t item;
    std::uint32_t offset;
};
struct F10SearchRequest
{
    std::uint16_t type; // TypeF10Search
    std::uint16_t value;
    char code[6];
};
struct F10DownloadRequest
{
    std::uint16_t type; // TypeF10Download
    std::uint32_t date;
    std::uint16_t value;
    char code[6];
};
struct F10CategoriesRequest
{
    std::uint16_t type; // TypeF10Categories, ExtF10Categories
    Instrument instrument;
    std::uint16_t source;
    std::uint16_t zero;
};
struct F10TextRequest
{
    std::uint16_t type; // TypeF10Text, ExtF10Text
    Instrument instrument;
    std::uint16_t category;
    char fileName[80];
    std::uint32_t offset;
    std::uint32_t length;
    std::uint16_t source;
    std::uint16_t zero;
};

struct MarketEventsRequest
{
    std::uint16_t type; // TypeMarketEvents
    std::uint16_t market;
    std::int32_t first; // -1 before any
    std::uint32_t count;
};
struct RankingListRequest
{
    std::uint16_t type; // TypeRankingList
    std::uint8_t kind;
    std::int32_t value;
    std::uint16_t a;
    std::uint16_t b;
    char code[11];
    std::int32_t firstDate;
    std::int32_t secondDate;
    std::uint16_t userValue;
    char userName[20];
    char zero[8];
};
struct SignalsRequest
{
    std::uint16_t type; // TypeSignals
    std::uint32_t date;
    std::uint32_t key;
    std::uint32_t count;
    char zero[32];
};

// The second host: an instrument is its market and a text with a zero byte at its end.
struct ExtInstrument
{
    std::uint8_t market;
    char code[9];
};
struct ExtLoginRequest // all but the type is enciphered
{
    std::uint16_t type; // ExtLogin
    char user[50];
    char password[20];
    std::uint8_t zero;
    float clientVersion;
    std::uint8_t pushOnly;
    std::uint8_t hongKongRight;
    std::uint8_t one;
    std::uint16_t userValue;
};
struct ExtTablePageRequest
{
    std::uint16_t type; // ExtCodes, ExtTimeRecords
    std::uint32_t first;
    std::uint16_t count;
};
struct ExtInstrumentRequest
{
    std::uint16_t type; // ExtSingleQuote, ExtPriceTable, ExtMinutes and its kin
    ExtInstrument instrument;
};
struct ExtQuotePageRequest
{
    std::uint16_t type; // ExtQuotePage
    std::uint8_t kind;
    std::uint16_t a;
    std::uint16_t b;
    std::uint16_t c;
    std::uint16_t d;
};
struct ExtDetailRequest
{
    std::uint16_t type; // ExtTradeDetail
    ExtInstrument instrument;
    std::uint32_t start;
    std::uint16_t count;
};
struct ExtHistoryDetailRequest
{
    std::uint16_t type; // ExtHistoryTrades, ExtTickChart
    std::uint32_t date;
    ExtInstrument instrument;
    std::uint32_t start;
    std::uint16_t count;
};
struct ExtHistoryMinutesRequest
{
    std::uint16_t type; // ExtHistoryMinutes, ExtHistoryMinutesOld
    std::uint32_t date;
    ExtInstrument instrument;
};
struct ExtBarsRequest
{
    std::uint16_t type; // ExtBars
    ExtInstrument instrument;
    std::uint16_t period;
    std::uint16_t periodValue;
    std::uint32_t offset;
    std::uint16_t count;
};
struct ExtBarsDownloadRequest
{
    std::uint16_t type; // ExtBarsDownload
    ExtInstrument instrument;
    std::uint16_t period;
    std::uint32_t from;
    std::uint32_t to;
};
struct ExtBrokerQueuesRequest
{
    std::uint16_t type; // ExtBrokerQueues
    std::uint8_t a;
    std::uint8_t b;
    ExtInstrument instrument;
};
struct ExtBrokersRequest
{
    std::uint16_t type; // ExtBrokers
    std::uint32_t one;
    std::uint16_t value;
};
struct ExtRankingRequest
{
    std::uint16_t type; // ExtRanking
    std::uint8_t kind;
    char zero[8];
    std::uint8_t count;
};
struct ExtFileChunkRequest
{
    std::uint16_t type; // ExtFileChunk
    std::uint32_t offset;
    std::uint32_t length;
    char name[40];
};
struct ExtRankingListRequest
{
    std::uint16_t type; // ExtRankingList
    std::uint8_t kind;
    std::int32_t value;
    std::uint16_t a;
    std::uint16_t b;
    char first[11];
    char second[11];
    char third[11];
    char zero[30];
};

#pragma pack(pop)

static_assert(sizeof(Instrument) == 8 && sizeof(ListItem) == 7 && sizeof(StampedItem) == 11 && sizeof(ExtInstrument) == 10);
static_assert(sizeof(NoticeRequest) == 56 && sizeof(LoginRequest) == 38 && sizeof(LoginAltRequest) == 32 && sizeof(PassInfoRequest) == 32);
static_assert(sizeof(CodeCountRequest) == 8 && sizeof(CodePageRequest) == 6 && sizeof(CodeListEntry) == 29 && sizeof(FinanceEntry) == 143);
static_assert(
    sizeof(SortedPageRequest) == 20 && sizeof(QuoteListHead) == 12 && sizeof(RankingRequest) == 12 && sizeof(Ranking2Request) == 28);
static_assert(sizeof(InstrumentRequest) == 10 && sizeof(MinutesRequest) == 14 && sizeof(HistoryMinutesRequest) == 13);
static_assert(sizeof(AuctionRequest) == 18 && sizeof(HistoryPriceTableRequest) == 14 && sizeof(DetailRequest) == 14);
static_assert(sizeof(HistoryDetailRequest) == 18 && sizeof(TickCountRequest) == 16 && sizeof(TickPageRequest) == 16);
static_assert(sizeof(BarsRequest) == 18 && sizeof(DelistedBarsRequest) == 14 && sizeof(BarsDownloadRequest) == 20);
static_assert(sizeof(DayStatisticsRequest) == 16 && sizeof(ExdayCacheRequest) == 22);
static_assert(
    sizeof(FileInfoRequest) == 42 && sizeof(FileChunkRequest) == 110 && sizeof(NewsRequest) == 6 && sizeof(NewsBodyRequest) == 10);
static_assert(sizeof(F10SearchRequest) == 10 && sizeof(F10DownloadRequest) == 14 && sizeof(F10CategoriesRequest) == 14
    && sizeof(F10TextRequest) == 104);
static_assert(sizeof(MarketEventsRequest) == 12 && sizeof(RankingListRequest) == 60 && sizeof(SignalsRequest) == 46);
static_assert(sizeof(ExtLoginRequest) == 82 && sizeof(ExtTablePageRequest) == 8 && sizeof(ExtInstrumentRequest) == 12
    && sizeof(ExtQuotePageRequest) == 11);
static_assert(sizeof(ExtDetailRequest) == 18 && sizeof(ExtHistoryDetailRequest) == 22 && sizeof(ExtHistoryMinutesRequest) == 16);
static_assert(sizeof(ExtBarsRequest) == 22 && sizeof(ExtBarsDownloadRequest) == 22 && sizeof(ExtBrokerQueuesRequest) == 14
    && sizeof(ExtBrokersRequest) == 8);
static_assert(sizeof(ExtRankingRequest) == 12 && sizeof(ExtFileChunkRequest) == 50 && sizeof(ExtRankingListRequest) == 74);

} // namespace wire
