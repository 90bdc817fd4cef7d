#pragma once

// Records of the reference files that the quote hosts leave in hq_cache, and of the tables made from them.

#include <cstddef>
#include <cstdint>

// gbbq: a record count, then these. The first 24 bytes of each are enciphered.
struct [[gnu::packed]] GbbqRecord
{
    std::uint8_t market; // 0 Shenzhen, 1 Shanghai
    char code[7];
    std::int32_t date; // yyyymmdd
    std::uint8_t category;
    union
    {
        float values[4];
        struct // category 1, for each 10 shares
        {
            float dividend;    // cash
            float rightsPrice; // per share
            float bonusShares; // bonus and transferred
            float rightsShares;
        };
        struct // the categories that change the capital, in units of 10,000 shares
        {
            float floatBefore;
            float totalBefore;
            float floatAfter;
            float totalAfter;
        };
    };
};
static_assert(sizeof(GbbqRecord) == 29 && offsetof(GbbqRecord, values) == 13);
constexpr int GbbqEncipheredBytes = 24;

enum GbbqCategory : std::uint8_t {
    GbbqExRights = 1,
    GbbqRightsListed = 2,
    GbbqNonFloatListed = 3,
    GbbqStateShares = 4,
    GbbqCapitalChange = 5,
    GbbqNewIssue = 6,
    GbbqBuyBack = 7,
    GbbqNewIssueListed = 8,
    GbbqTransferredListed = 9,
    GbbqConvertibleListed = 10,
    GbbqExpansion = 11,
    GbbqReduction = 12,
    GbbqCallWarrants = 13,
    GbbqPutWarrants = 14,
};

// These four values are numbers of shares, in all other events something else.
inline bool ChangesCapital(const GbbqRecord& event)
{
    return event.category == GbbqRightsListed || event.category == GbbqNonFloatListed || event.category == GbbqCapitalChange
        || (event.category >= GbbqBuyBack && event.category <= GbbqConvertibleListed);
}

// What one share becomes: several in a split, a part in a consolidation, itself in all other events.
inline float SharesFromOne(const GbbqRecord& event)
{
    constexpr float least = 0.001f; // less is no ratio
    return event.category == GbbqExpansion && event.values[2] > least ? event.values[2] : 1;
}

// An ex-right event of Hong Kong, or a dividend or split of a fund.
struct SideEventRecord
{
    std::int16_t kind = 0; // 0 Hong Kong, 1 fund
    char code[9] = {};
    std::int32_t date = 0;
    char text[100] = {};
    float cash = 0;   // kind 1
    float ratio = 0;  // kind 1: split or merge
    float factor = 0; // kind 0: cumulative
    float amount = 0; // kind 0: cumulative
};

// fundinfo.dat
struct [[gnu::packed]] FundInfoRecord
{
    char code[7];
    char type[7];
    char product[7];
    char style[7];
    char company[13];   // its number begins at the sixth character
    std::uint8_t phase; // 0 not yet issued, 1 subscription, 2 closed, 3 normal, 4 terminated
    std::int32_t inceptionDate;
    std::int32_t households;
    char manager[21];
    float latestUnits;
    float size;
};
static_assert(sizeof(FundInfoRecord) == 79 && offsetof(FundInfoRecord, phase) == 41 && offsetof(FundInfoRecord, latestUnits) == 71);

struct [[gnu::packed]] FundHolding
{
    char code[7];
    float shares;
    float value;
    float previousShares;
};
static_assert(sizeof(FundHolding) == 19);
constexpr int FundHoldingMaximum = 10;

// fundhold.dat and jjhold.dat
struct [[gnu::packed]] FundHoldRecord
{
    char code[7];
    std::int16_t count;
    FundHolding holdings[FundHoldingMaximum];
};
static_assert(sizeof(FundHoldRecord) == 199);

// jjbase.dat
struct [[gnu::packed]] FundBaseRecord
{
    char code[7];
    char name[21];
    enum Kind : char { OpenEnd = '0', ClosedEnd = '1', MoneyMarket = '2' };
    char kind;
    char company[31];
    char investmentType[21];
    char investmentAttribute[21];
    std::int32_t date; // of the figures, yyyymmdd
    float netValue;    // money-market funds: income per 10,000 units
    float previousNetValue;
    float accumulatedValue; // money-market funds: yield of 7 days, for a year
    float units;
    float size; // net assets
    float previousSize;
    float reserved130;
    float stockRatio;
};
static_assert(sizeof(FundBaseRecord) == 138 && offsetof(FundBaseRecord, kind) == 28 && offsetof(FundBaseRecord, size) == 122);

// funddiv.dat
struct [[gnu::packed]] FundDivRecord
{
    char code[7];
    float cash;
    float ratio; // split or merge
    std::int32_t date;
};
static_assert(sizeof(FundDivRecord) == 19);

// A line of qsfund.txt.
struct QsFundRecord
{
    char code[7] = {};
    char firstClass = 0;
    char secondClass = 0;
    char name[71] = {};
};
static_assert(sizeof(QsFundRecord) == 80);

// relation.dat: group count, group sizes, then these, group after group.
struct [[gnu::packed]] RelationRecord
{
    std::int16_t market; // 0 Shenzhen, 1 Shanghai, else an extended market
    char code[11];
    char name[19];
    char type[15]; // "H股"
};
static_assert(sizeof(RelationRecord) == 47 && offsetof(RelationRecord, type) == 32);

// profile.dat: a name change.
struct [[gnu::packed]] ProfileRecord
{
    std::uint8_t market;
    char code[7];
    char formerName[9];
    std::int32_t date;
    char text[43];
};
static_assert(sizeof(ProfileRecord) == 64 && offsetof(ProfileRecord, date) == 17);

// A line of dzcode.ini.
struct CodeMapEntry
{
    char code[9] = {};
    std::int32_t riskLevel = 0;
};

// A line of code2gp.dat: a stock that a futures product relates to.
struct Code2GpEntry
{
    char product[11] = {};
    std::int16_t market = 0;
    char code[9] = {};
};

// An entry of an industry classification.
struct ClassEntry
{
    std::uint8_t level = 0;
    std::uint8_t flag = 0;
    std::int32_t number = 0;
    std::int32_t position = 0; // within its list
    char code[10] = {};
    char name[50] = {};
};

// A line of qzvzs.cfg: an index of the framework's own and what belongs to it.
struct IndexConfigRecord
{
    char name[30] = {};
    char code[30] = {};
    std::int16_t type = 0; // what it comprises: 1, 2 and 8 an industry, 3 a region, 4 a concept, 5 a style
    std::int16_t fourth = 0;
    std::uint8_t fifth = 0;
    std::int32_t memberNumber = 0;
    char memberText[30] = {};
};

// A line of importzs.cfg.
struct ImportedIndexEntry
{
    char code[21] = {};
    std::int32_t second = 0;
    std::int16_t sampleCount = 0;
    float averagePrice = 0;
    float averageCapital = 0; // in 100 millions
    float marketValue = 0;    // in 10^12
    float share = 0;          // percent
    float staticEarningsRatio = 0;
};

// A line of a signal list.
struct ExternSignalRecord
{
    std::uint8_t market = 0;
    char code[11] = {};
    std::int32_t number = 0;
    char text[251] = {};
    float value = 0;
};

// signals_user_N\M_CODE.dat
struct UserSignalRecord
{
    std::int32_t date;
    std::int32_t value;
};
static_assert(sizeof(UserSignalRecord) == 8);
