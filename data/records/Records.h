#pragma once

// The records of the stock table. Code, quote, depth and queue records are also the rows of files, the rest comes from
// hosts: little-endian, without padding, texts in GBK and ended by a zero byte.

#include <cstddef>
#include <cstdint>

enum MarketNumber : int {
    Shenzhen = 0,
    Shanghai = 1,
    FirstExtendedMarket = 2,
    LastExtendedMarket = 63,
};

// Global indexes from here on are positions in the extended vector.
constexpr int FirstExtendedIndex = 10000;

// The market values that the host sends for Shenzhen and Shanghai shares.
struct [[gnu::packed]] PivotValues
{
    float cdp;
    float nearHigh;
    float nearLow;
    float farHigh; // above 0.0001 once the values have been delivered
    float farLow;
    std::int16_t trend; // 0 short side, else long side
    float balanceLevel;
    float stopLevel;
    float coverLevel;
};
static_assert(sizeof(PivotValues) == 34);

// What stands in the same place for the codes of extended markets.
struct [[gnu::packed]] ContractTerms
{
    char reserved[22];
    std::int32_t multiplier;
    float firstRatio; // fractions
    float secondRatio;
};
static_assert(sizeof(ContractTerms) == 34);

// The base figures of an instrument, in the order of the finance table and with the names of its columns. Some columns hold something
// else than their name says: that stands beside them. Share counts are in units of 10,000.
struct [[gnu::packed]] FinanceFigures
{
    float totalShares;               // ZGB
    float stateShares;               // GJG: number of the industry in the first list of industries
    float profitGrowth;              // FQRFRG: percent, made at load
    float revenueGrowth;             // FRG: percent, made at load
    float bShares;                   // BG
    float hShares;                   // HG
    float staffShares;               // ZGG: earnings per share
    float totalAssets;               // ZZC
    float currentAssets;             // LDZC
    float fixedAssets;               // GDZC
    float intangibleAssets;          // WXZC; warrants: exercise ratio
    float longTermInvestment;        // CQTZ: number of shareholders
    float currentLiabilities;        // LDFZ; Hong Kong warrants: last trading date
    float longTermLiabilities;       // CQFZ; Hong Kong warrants: expiry date
    float capitalReserve;            // ZBGJJ
    float netAssets;                 // JZC
    float mainRevenue;               // ZYSY
    float mainProfit;                // ZYLY: cost of the main business
    float otherProfit;               // QTLY: accounts receivable
    float operatingProfit;           // YYLY
    float investmentIncome;          // TZSY
    float subsidyIncome;             // BTSY: cash flow of operations
    float nonOperatingBalance;       // YYWSZ: total cash flow
    float priorYearAdjustment;       // SNSYTZ: inventory
    float profitBeforeTax;           // LYZE
    float profitAfterTax;            // SHLY
    float netProfit;                 // JLY
    float undistributedProfit;       // WFPLY; Hong Kong warrants: call price
    float adjustedNetAssetsPerShare; // TZMGJZ; warrants: exercise price
};
constexpr int FinanceFigureCount = 29;
static_assert(sizeof(FinanceFigures) == FinanceFigureCount * 4);

// One instrument: identity, reference and financial data.
struct [[gnu::packed]] CodeRecord
{
    char code[9];          // 6 characters for Shenzhen and Shanghai, up to 8 for extended markets
    std::uint8_t decimals; // Shenzhen and Shanghai, from the code list
    std::int16_t index;    // position within its market; extended codes: global index
    float lotSize;         // shares per lot
    float amountFactor;
    float floatShares;         // LTAG, in units of 10,000
    char name[17];             // 8 characters for Shenzhen and Shanghai, up to 16 for extended markets
    std::uint8_t mark;         // 0-7
    std::int32_t minuteVolume; // average volume per minute, the divisor of the volume ratio
    union
    {
        PivotValues pivot;      // Shenzhen and Shanghai
        ContractTerms contract; // extended markets
    };
    std::int16_t region;      // DY; funds of extended markets: number of the fund's base record, from 1
    std::int16_t industry;    // HY; funds of extended markets: number of the fund's holdings record, from 1
    std::int32_t financeDate; // GXRQ, yyyymmdd
    std::int32_t listingDate; // SSDATE, yyyymmdd
    union
    {
        FinanceFigures finance;
        float figures[FinanceFigureCount];
    };
    float reportMonths;           // ZBNB
    std::uint16_t flowHeaderTime; // last updates, seconds after 06:00
    std::uint16_t flowRecordTime;
    std::uint16_t alarmState;
    std::uint16_t secondAlarmState;
    std::uint16_t activity; // the first four bytes of the last delivered quote
    std::uint16_t activityRest;
    float speed;                       // rise over the last minutes as delivered; 7654321 for none
    std::int16_t baseDataVersion;      // negative while the local data is current
    std::int16_t capitalChangeVersion; // the same
    float prevClose;
    std::uint8_t market;     // 0 Shenzhen, 1 Shanghai, 2-63 extended markets
    std::uint8_t kind;       // class of extended codes, 0-15
    std::uint8_t dsDecimals; // extended codes
    std::int16_t timeSlot;   // extended codes: their trading hours
    char pinyin[9];          // initials of the name
};
static_assert(sizeof(CodeRecord) == 250);
static_assert(offsetof(CodeRecord, mark) == 41 && offsetof(CodeRecord, pivot) == 46 && offsetof(CodeRecord, region) == 80);
static_assert(offsetof(CodeRecord, finance) == 92 && offsetof(CodeRecord, reportMonths) == 208 && offsetof(CodeRecord, activity) == 220);
static_assert(offsetof(CodeRecord, speed) == 224 && offsetof(CodeRecord, prevClose) == 232 && offsetof(CodeRecord, pinyin) == 241);

// The last snapshot.
struct [[gnu::packed]] QuoteRecord
{
    std::uint16_t serial; // as delivered
    std::uint8_t reserved[2];
    float prevClose;
    float open;
    float high;
    float low;
    float last;
    union
    {
        std::uint32_t stamp;       // Shenzhen and Shanghai: as delivered, sent back with the next request
        std::int32_t openedVolume; // futures
    };
    float netValue; // funds: accumulated net value, or income per 10,000 units; indexes: volume ratio
    std::int32_t volume;
    std::int32_t currentVolume; // of the last trade
    float amount;
    std::int32_t innerVolume; // traded at the bid, as delivered
    std::int32_t outerVolume; // traded at the ask; the rest of the volume is the inner volume
    union
    {
        float jump;                  // price change of the last trade; indexes: issues that have just risen
        std::int32_t interestChange; // futures: what the last trade added to the open interest
    };
    union
    {
        float referencePrice;      // indexes: weighted average
        std::int32_t openInterest; // futures
    };
    float bid[5];
    std::int32_t bidVolume[5]; // indexes: [0] advancing issues
    float ask[5];              // indexes: [2] reference price
    std::int32_t askVolume[5]; // indexes: [0] declining issues
    std::uint16_t flags;       // see IsCountedInLots and OddShares
    union
    {
        float settlement;        // futures
        std::int32_t tradeCount; // Shenzhen and Shanghai; Hong Kong: the letter of the last trade's kind
    };
    union
    {
        float iopv;            // exchange-traded funds of Shenzhen and Shanghai: net value of the moment
        std::int32_t hasExtra; // extended markets: a DsQuoteExtraRecord follows
    };

    bool IsCountedInLots() const { return (flags >> 13 & 3) == 1; }
    int OddShares() const { return IsCountedInLots() ? flags >> 6 & 127 : 0; } // below one lot, left out of the volume
};
static_assert(sizeof(QuoteRecord) == 150);
static_assert(offsetof(QuoteRecord, volume) == 32 && offsetof(QuoteRecord, bid) == 60 && offsetof(QuoteRecord, flags) == 140);

// Book levels 6 to 10.
struct [[gnu::packed]] QuoteDepthRecord
{
    float bid[5];
    std::int32_t bidVolume[5];
    float ask[5];
    std::int32_t askVolume[5];
    float averageBid;
    float averageAsk;
    std::int32_t totalBidVolume;
    std::int32_t totalAskVolume;
};
static_assert(sizeof(QuoteDepthRecord) == 96);

struct [[gnu::packed]] OrderQueueRecord
{
    std::int32_t time; // as delivered
    float bid;
    float ask;
    std::uint16_t bidCount; // may exceed the 50 that are kept
    std::uint16_t askCount;
    std::int16_t bidOrders[50];
    std::int16_t askOrders[50];
};
static_assert(sizeof(OrderQueueRecord) == 216);

// Buys and sells of one order class; largest orders first. A count times its block's factor times 0.00002 is a value.
struct [[gnu::packed]] FlowPair
{
    std::uint16_t buy;
    std::uint16_t sell;
};

// The sum over some past days.
struct [[gnu::packed]] FlowHistoryBlock
{
    float factor;
    struct [[gnu::packed]]
    {
        std::uint32_t reserved;
        FlowPair count;
    } classes[4];
    float priceChange; // over these days, a fraction
    float turnover;    // the same
};
static_assert(sizeof(FlowHistoryBlock) == 44);

// As delivered in one piece.
struct [[gnu::packed]] CodeExtraBlock
{
    FlowHistoryBlock history[3];
};
static_assert(sizeof(CodeExtraBlock) == 132);

// Shenzhen and Shanghai, in memory only.
struct [[gnu::packed]] CodeExtraRecord
{
    char industryCode[10];
    char secondClassCode[7];
    std::uint8_t reserved[3];
    float indexBase[3]; // indexes: from the index configuration
    float flowFactor;   // of the two blocks of today
    FlowPair todayFlow[4];
    FlowPair secondTodayFlow[4];
    float minuteTurnover; // of the last minutes, in per cent
    CodeExtraBlock flow;
    std::uint8_t hasDayStatistics; // a flag
};
static_assert(sizeof(CodeExtraRecord) == 205 && offsetof(CodeExtraRecord, flowFactor) == 32 && offsetof(CodeExtraRecord, flow) == 72);

// Orders of the whole day; what was neither withdrawn nor traded still waits.
struct [[gnu::packed]] FlowStatHeader
{
    std::uint32_t reserved;
    std::int32_t buyPlaced;
    std::int32_t buyWithdrawn;
    std::int32_t sellPlaced;
    std::int32_t sellWithdrawn;
};
static_assert(sizeof(FlowStatHeader) == 20);

// Packed counts, read through GetFlowStatValue only.
struct [[gnu::packed]] FlowStatRecord
{
    std::uint16_t reserved;
    float factors[3];              // of the groups A, B, C
    std::uint16_t counts[3][4][4]; // group, order class, value
};
static_assert(sizeof(FlowStatRecord) == 110);

// Sums over a short and a long window of days ([0], [1]).
struct MultiDayStatRecord
{
    float todayRatio; // net buying ratio
    float todayPercent;
    float todayThirdPercent;
    float pastRatio[2]; // without today
    float ratio[2];     // with today
    float pastPercent[2];
    float percent[2];
    std::int16_t pastRunDays; // days in a row with a positive ratio
    std::int16_t pastDays;    // such days among the last 9
    std::int16_t runDays;     // the same with today
    std::int16_t days;
    float todayNet; // net amount
    float todayActivity;
    float pastNet[2];
    float net[2];
    float pastActivity[2];
    float activity[2];
    float todayDifference;
};
static_assert(sizeof(MultiDayStatRecord) == 96 && offsetof(MultiDayStatRecord, todayNet) == 52);

// What comes with the quotes of extended markets.
struct [[gnu::packed]] DsQuoteExtraRecord
{
    float averagePrice;
    float prevSettlement;         // shares: price-earnings ratio
    std::int32_t closingPerMille; // share of the last trade that closed positions
    std::int32_t prevOpenInterest;
    float yearHigh;
    float yearLow;
    float referencePrice;
    float referenceVolume;
    std::int32_t longsOpened, longsClosed, shortsOpened, shortsClosed; // contracts of the day
    float premium;
    std::int32_t lotSize; // shares of a board lot; the volumes of Hong Kong count single shares
    std::uint8_t reserved56[8];
    std::int16_t bidOrders[5]; // waiting at each of the nearest prices
    std::int16_t askOrders[5];
    std::uint8_t reserved84[13];
    std::int32_t date;            // yyyymmdd of the quote
    std::int32_t tradeSecond;     // of the last trade, after midnight
    float speed;                  // into CodeRecord::speed
    std::int32_t minuteVolume;    // into CodeRecord::minuteVolume
    std::int16_t farBidOrders[5]; // and at the next five
    std::int16_t farAskOrders[5];
    std::uint8_t currency; // 0: the market's usual one
    std::uint8_t reserved134[6];
};
static_assert(sizeof(DsQuoteExtraRecord) == 140 && offsetof(DsQuoteExtraRecord, bidOrders) == 64);
static_assert(offsetof(DsQuoteExtraRecord, date) == 97 && offsetof(DsQuoteExtraRecord, farBidOrders) == 113);

// Files of the code tables

// szex.tnf, shex.tnf: this header, then CodeRecords.
struct [[gnu::packed]] TnfHeader
{
    char host[40]; // whose list it is
    std::uint16_t listWord;
    std::int32_t tradingDate; // yyyymmdd
    std::int32_t listStamp;   // compared in hundreds
};
static_assert(sizeof(TnfHeader) == 50);

// ds_code.dat: this header, then DsCodeRecords.
struct [[gnu::packed]] DsCodeHeader
{
    char host[10];
    char zero;
    std::int32_t codeVersion; // -1 while a download is under way
    std::int32_t timeVersion;
    std::int32_t codeCount;
    std::int32_t timeCount; // records in ds_time.dat
    std::uint8_t reserved[4];
};
static_assert(sizeof(DsCodeHeader) == 31);

struct [[gnu::packed]] DsCodeRecord
{
    std::uint8_t kind; // class, 0-15
    std::uint8_t market;
    std::uint8_t decimals; // 0: the market's own
    std::uint8_t reserved3[2];
    char code[9];
    char name[17];
    char pinyin[9]; // made at load
    float lotSize;
    float amountFactor;
    std::uint8_t reserved48[6];
    std::int16_t timeRecord; // position in ds_time.dat
    std::int32_t multiplier;
    std::int16_t firstRatio; // percent
    std::int8_t secondRatio; // percent
    std::uint8_t reserved63;
};
static_assert(sizeof(DsCodeRecord) == 64 && offsetof(DsCodeRecord, lotSize) == 40 && offsetof(DsCodeRecord, timeRecord) == 54);

// Trading hours in minutes after midnight.
struct [[gnu::packed]] DsTimeRecord
{
    std::uint8_t market;
    std::uint32_t key;
    std::uint8_t reserved;
    std::int16_t open[4];
    std::int16_t close[4];
    std::int16_t firstMinute;
    std::int16_t lastMinute; // above 1440 when the day runs past midnight
};
static_assert(sizeof(DsTimeRecord) == 26);
constexpr int DsTimeSlotCount = 200;

// ds_mrk.dat
struct [[gnu::packed]] DsMarketRecord
{
    std::uint8_t kind;
    char name[32];
    std::uint8_t market; // 10 or more for markets that are kept
    char shortCode[20];  // "HG", "FH", "KR"
    std::uint8_t decimals;
    std::int16_t clockOffset; // minutes to subtract from the local clock; 0 or less: none
    std::uint8_t reserved57[7];
};
static_assert(sizeof(DsMarketRecord) == 64);
constexpr int DsMarketMaximum = 64;
