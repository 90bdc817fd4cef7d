#pragma once

// What the terminal and a quote host say to each other: frames, type codes and the values that both sides must share.
// All integers are little-endian.

#include <cstddef>
#include <cstdint>
#include <string>

#pragma pack(push, 1)

// In front of every request.
struct RequestHeader
{
    std::uint8_t linkKind; // low 4 bits
    std::uint16_t requestId;
    std::uint16_t routingTag;
    std::uint8_t priority;
    std::uint16_t bodyLength;
    std::uint16_t bodyLengthAgain;
};
static_assert(sizeof(RequestHeader) == 10);

// In front of every reply.
struct ReplyHeader
{
    std::uint8_t unread[4];
    std::uint8_t flags; // wire::CompressedFlag
    std::uint16_t requestId;
    std::uint16_t routingTag;
    std::uint8_t priority;
    std::uint16_t typeCode; // for traces only
    std::uint16_t wireLength;
    std::uint16_t unpackedLength;
};
static_assert(sizeof(ReplyHeader) == 16);

#pragma pack(pop)

namespace wire
{

constexpr int MainPort = 7709;
constexpr int SecondPort = 7721;

enum LinkKind : std::uint8_t {
    NoticeLink = 0,
    SecondHostLink = 1,
    MainHostLink = 12,
    ExtendedProbeLink = 14,
};

constexpr std::uint8_t CompressedFlag = 0x10;
constexpr size_t MaxRequestBody = 2048;
constexpr size_t MaxReplyBody = 32784; // on the wire and unpacked
constexpr size_t EmptyReplyBody = 32;  // zeros that every decoder reads as "nothing"
constexpr size_t FileChunk = 30000;

constexpr size_t MainProbeReply = 427;
constexpr size_t SecondProbeReply = 362;
constexpr size_t ExtendedProbeReply = 12;

constexpr int MaxCodePage = 1000;      // entries of a code-list page
constexpr int MaxSecondHostPage = 500; // rows of a page of the second host's tables
constexpr int MinutesPerDay = 240;

// The speed field of a list entry that has none.
constexpr float NoSpeed = 7654321;

// The first u16 of every request body on the main host.
enum MainType : std::uint16_t {
    TypeRemoteConfig = 2,
    TypeSerials = 4,
    TypeNoticeShort = 5,
    TypeNotice = 10,
    TypeLogin = 12,
    TypeServerInfo = 13,
    TypeCapitalChangeBase = 15,
    TypeFinanceBase = 16,
    TypeProbe = 21,
    TypeLoginAlt = 30,
    TypeNewsList = 702,
    TypeNewsBody = 706,
    TypeFileInfo = 709,
    TypeNewsFileInfo = 710,
    TypeF10Search = 711,
    TypeF10Download = 715,
    TypeF10Categories = 719,
    TypeF10Text = 720,
    TypeCodeTableCount = 1102,
    TypeCodeTablePage = 1104,
    TypePriceTable = 1306,
    TypeForces = 1307,
    TypeMinuteValues = 1308,
    TypeMinutes = 1309,
    TypeQuotes = 1318,
    TypeOrderQueue = 1319,
    TypeBars = 1321,
    TypePivots = 1322,
    TypeDelistedBars = 1323,
    TypeFundMinutes = 1326,
    TypeTradeDetailOld = 1327,
    TypeMinutesAlt = 1335,
    TypeSortedPage = 1341,
    TypeQuoteList = 1342,
    TypeRanking = 1343,
    TypeRanking2 = 1344,
    TypeTradeCount = 1360,
    TypeTradesBack = 1361,
    TypeTradesOn = 1362,
    TypeOrderCount = 1365,
    TypeOrdersBack = 1366,
    TypeOrdersOn = 1367,
    TypeMarketEvents = 1379,
    TypeAux1380 = 1380,
    TypeAux1381 = 1381,
    TypeAuction = 1385,
    TypeFlowHeaders = 1390,
    TypeFlowMinutesC = 1391,
    TypeFlowMinutesB = 1392,
    TypeFlowMinutesA = 1393,
    TypeFlowRecord = 1394,
    TypeFlowRecords = 1395,
    TypeSortedPage2 = 1396,
    TypeQuoteList2 = 1397,
    TypeFlowHistory = 1398,
    TypeFileChunk = 1721,
    TypeExtendedProbe = 3000,
    TypeBidAskDetail = 4013,
    TypeHistoryMinutes = 4020,
    TypeHistoryTrades = 4021,
    TypeHistoryBidAsk = 4023,
    TypeHistoryPriceTable = 4024,
    TypePartialQuotes = 4029,
    TypeFundHistoryMinutes = 4036,
    TypeTradeDetail = 4037,
    TypeFundHistoryTrades = 4038,
    TypeDayStatistics = 4043,
    TypeExdayCache = 4044,
    TypeBarsDownload = 4045,
    TypeOnlineCount = 4051,
    TypePassInfo = 4059,
    TypeSessionKeys = 4062,
    TypeHistoryMinutesAlt = 4075,
    TypeRankingList = 4080,
    TypeSignals = 4093,
};

// The same on the second host.
enum SecondType : std::uint16_t {
    ExtHostInfo = 9200,
    ExtTimeRecords = 9203,
    ExtMarkets = 9204,
    ExtCodes = 9205,
    ExtSingleQuote = 9210,
    ExtQuotesOld = 9211,
    ExtTradeDetail = 9212,
    ExtMinutesOld = 9213,
    ExtBars = 9215,
    ExtQuotePage = 9216,
    ExtPriceTable = 9217,
    ExtBrokerQueues = 9218,
    ExtHistoryTrades = 9222,
    ExtHistoryMinutesOld = 9223,
    ExtTickChart = 9224,
    ExtRanking = 9225,
    ExtQuotes = 9226,
    ExtMinutes = 9227,
    ExtHistoryMinutes = 9228,
    ExtBarsDownload = 9229,
    ExtLogin = 9300,
    ExtProbe = 9301,
    ExtFileInfo = 9304,
    ExtFileChunk = 9305,
    ExtF10Categories = 9400,
    ExtF10Text = 9401,
    ExtRankingList = 9402,
    ExtBrokers = 9420,
    ExtMinutesNew = 9421,
};

// The byte that every body of a type is combined with before it is compressed. S4 and S5 come with the session reply.
constexpr std::uint8_t S1 = 0x3B;            // quotes
constexpr std::uint8_t S2 = 0x6D;            // order queues
constexpr std::uint8_t S3 = 0x17;            // trades one by one
constexpr std::uint8_t S4 = 0x52;            // orders one by one; what our host sends
constexpr std::uint8_t S5 = 0x2E;            // comes back in requests; what our host sends
constexpr std::uint8_t BatchScramble = 0xA4; // order-flow batches

constexpr std::uint8_t ScrambleOf(std::uint16_t type, std::uint8_t s4 = S4)
{
    switch (type) {
    case TypeQuotes: return S1;
    case TypeOrderQueue: return S2;
    case TypeTradesBack:
    case TypeTradesOn: return S3;
    case TypeOrdersBack:
    case TypeOrdersOn: return s4;
    case TypeFlowHeaders:
    case TypeFlowRecords:
    case TypeFlowHistory: return BatchScramble;
    default: return 0;
    }
}

// Scrambles and unscrambles.
inline void Scramble(char* body, size_t length, std::uint8_t value)
{
    for (size_t i = 0; i < length; ++i)
        body[i] = static_cast<char>(body[i] ^ value);
}

// The second host's login is enciphered with Blowfish under this key, 10 blocks behind the type code.
constexpr char SecondLoginKey[] = "FABLEX92486350_QUIRT";
// The protocol version that our second host reports: downloads allowed, minutes in records of 18 bytes.
constexpr float SecondHostVersion = 2.17f;
// Volumes of weeks and longer come in hundreds. With this bit they are single lots: those of a quiet contract would hardly show.
constexpr std::uint32_t SingleLots = 1u << 31;

} // namespace wire
