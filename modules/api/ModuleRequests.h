#pragma once

// What outside modules may ask the terminal for, by the number that each callback of ModuleCallbacks.h takes, and the records that
// answer them.

#include <cstddef>
#include <cstdint>

// Data
enum ModuleDataType : short {
    ModuleBars = 0, // to 11: the engine's periods
    ModuleDayBars = 4,
    ModuleDayStats = 31,
    ModuleStrategyValues = 35,
    ModuleDatedSignals = 36,
    ModuleSignalText = 37,
    ModuleOrderFlow = 42,
    ModuleShortOrderFlow = 43,
    ModuleQuote = 102,
    ModuleSharesAtDates = 103,
    ModuleBriefQuote = 104,
    ModuleFinance = 105,
    ModuleAllCodes = 106,
    ModuleCategories = 107,
    ModuleRegions = 108,
    ModuleIndustries = 109,
    ModuleConcepts = 110,
    ModuleUserBlocks = 111,
    ModuleComposites = 112,
    ModuleSpreadSet = 116,
    ModuleSpreadBatches = 117,
    ModuleCodeInMarkets = 119,
    ModuleProfile = 120,
    ModuleLimitPrices = 121, // the flag: of the next day
    ModuleProgram = 122,
    ModuleCursor = 123,
    ModuleActiveInstrument = 124,
    ModuleIndexOfCode = 125,
    ModuleCodeOfIndex = 126,
    ModuleAccount = 127,
    ModuleWindows = 128,
    ModuleElapsedMinutes = 130,
    ModuleTicket = 131,
    ModuleReserved = 132,
    ModuleSignOnText = 133,
    ModuleDividends = 134, // all that are known, oldest first; Shenzhen and Shanghai alone
    ModuleIsFed = 135,     // 0: its host is gone or has sent no quote since it came back, and the user doesn't work offline
    ModulePageTurns = 136, // how often the user has turned to a page: two answers that differ tell that he has meanwhile
    ModuleMarketDay = 137, // that an instrument's trades count for, which may have begun on the evening before; 0: not known yet
    ModuleQuoteTime = 138, // of an instrument's quote, in words
};
constexpr size_t ModuleQuoteTimeSize = 26;

// Commands. Instruments are handed over as keys (InstrumentKey.h).
enum ModuleCommand : short {
    ModuleShowList = 14, // the first one in the chart, which steps through all
    ModuleOpenLink = 15, // the parameter is its Origin
    ModuleWriteLog = 19,
    ModuleReloadMarks = 20,
    ModuleHaveBlocksChanged = 21,
    ModuleIsFavorite = 31,
    ModuleAddFavorite = 32,
    ModuleIsAssistBarFull = 35,
    ModuleRefreshHomePages = 36,
    ModuleCancelLogin = 37,
    ModuleShowMiniPage = 38,
    ModulePollQuotes = 39,  // kept fresh from now on; Shenzhen and Shanghai alone
    ModuleQueueQuotes = 40, // fetched once
    ModuleQueueRanking = 41,
    ModuleRunFunction = 42,
    ModuleQueueBlockQuotes = 43,
    ModuleRefreshQuotes = 50, // comes back when they are there
    ModuleShowHelp = 53,
    ModuleNoCommand = 54,
};
constexpr short ModuleMainWindow = 2;       // as the argument of ModuleQueueQuotes: who is told
constexpr short ModuleOwnWindow = 6;        // the one that the parameter names
constexpr unsigned WM_MODULE_QUOTES = 4080; // they have come; wParam for one's own window: the tick count at the question

// The question that opens the keyboard wizard for a module: it takes a KeyWizardCall and gives a KeyWizardChoice.
constexpr int ModuleRunKeyWizard = 11;

// ---- Records

// Where the keyboard wizard opens, and what is typed into it already.
struct [[gnu::packed]] KeyWizardCall
{
    std::int32_t x, y; // screen; x 0: at the corner that follows
    std::int32_t right, bottom;
    std::uint8_t mode;
    std::int8_t hasFirst;
    char first;
};
static_assert(sizeof(KeyWizardCall) == 19);

struct [[gnu::packed]] KeyWizardChoice
{
    char code[21];
    std::int16_t market;
    char spare[41];
};
static_assert(sizeof(KeyWizardChoice) == 64);

struct [[gnu::packed]] ModuleCodeItem
{
    std::uint8_t market;
    char code[6]; // full to the last byte
    char name[8];
};
static_assert(sizeof(ModuleCodeItem) == 15);

struct [[gnu::packed]] ModuleCodeRecord
{
    char code[20];
    char name[40];
    std::int16_t market;
    std::int16_t decimals;
    std::int16_t industry;
    std::uint8_t isIndex;
    char spare[11];
};
static_assert(sizeof(ModuleCodeRecord) == 78);

struct [[gnu::packed]] ModuleDatedValue
{
    std::int32_t date;
    std::int32_t value;
    char spare[24];
};
static_assert(sizeof(ModuleDatedValue) == 32);

// What an instrument brings to those who held it over the close before.
struct [[gnu::packed]] ModuleDividend
{
    std::int32_t date;
    float cash;      // for 10
    float newShares; // for 10
};
static_assert(sizeof(ModuleDividend) == 12);

struct [[gnu::packed]] ModuleSignalRecord
{
    std::int32_t value;
    char text[251];
};
static_assert(sizeof(ModuleSignalRecord) == 255);

// Blocks of one kind. Behind it follow the members of each, in the same order: of Shenzhen and Shanghai, or with the flag all.
struct [[gnu::packed]] ModuleBlockList
{
    static constexpr int Room = 100;
    std::uint8_t count;
    char names[Room][20];
    std::int16_t memberCounts[Room];
};
static_assert(sizeof(ModuleBlockList) == 2201);

struct [[gnu::packed]] ModuleProfileRecord
{
    std::int32_t color; // of the first of the user's blocks that holds the instrument; -1: none
    std::int16_t mark;
    std::int16_t informationCount;
    char name[21];
    std::int16_t market;
    std::int16_t decimals;
    std::uint8_t isIndex;
    std::int16_t industry;
    char industryName[9];
    char spare45;
    std::int16_t region;
    char classCode[6];
    char spare54[14];
    float totalShares;
    float floatShares;
    float staffShares; // or the net profit of each share
    std::uint8_t reportMonths;
    char className[20];
    char spare101;
    char secondClassCode[7];
    char spare109[3];
    char secondClassName[20];
    char spare132;
    char numberedClassName[9];
    char spare142[58];
};
static_assert(
    sizeof(ModuleProfileRecord) == 200 && offsetof(ModuleProfileRecord, market) == 29 && offsetof(ModuleProfileRecord, region) == 46);
static_assert(offsetof(ModuleProfileRecord, totalShares) == 68 && offsetof(ModuleProfileRecord, secondClassCode) == 102);
static_assert(offsetof(ModuleProfileRecord, secondClassName) == 112 && offsetof(ModuleProfileRecord, numberedClassName) == 133);

// Whether deals are made now.
enum ModuleMarketPhase : std::uint8_t {
    MarketRests, // not yet, or not for a while; also where the instrument is unknown
    MarketDeals,
    MarketOpened,  // those of the opening auction were made as this minute began
    MarketClosing, // and those of the closing auction
    MarketClosed,  // no more today
};

struct [[gnu::packed]] ModuleProgramState
{
    std::uint8_t isDataLocal; // the instrument's data is not today's of the main host
    std::int32_t tradingDate;
    std::uint8_t isClockKnown;
    char loginKind[10];
    std::uint8_t isAdvanced; // as are the fields marked so
    std::uint8_t levels[2];  // advanced
    ModuleMarketPhase phase; // of the instrument's market
    char account[50];        // advanced
    std::uint8_t isExtendedConnected;
    std::uint8_t hasHongKongWarrants;
    std::int32_t hostDate;
    std::int32_t hostTime; // hhmmss
    std::int16_t kinds[2]; // advanced
    std::uint8_t isTradeOnly;
    std::uint8_t isQuoteNew;  // the instrument's came over the link that is open now, and in the last seconds
    std::int32_t identity[2]; // advanced
    std::uint8_t isTradeTime;
    std::uint8_t isConnected; // to the main host
};
static_assert(
    sizeof(ModuleProgramState) == 96 && offsetof(ModuleProgramState, account) == 20 && offsetof(ModuleProgramState, hostDate) == 72);
static_assert(offsetof(ModuleProgramState, identity) == 86 && offsetof(ModuleProgramState, isTradeTime) == 94);

struct [[gnu::packed]] ModuleAccountState
{
    std::uint8_t isTradeLoggedIn;
    std::int16_t accountKind;
    char account[41];
    std::int16_t branch;
    std::uint8_t flags[2];
    char personalName[51];
    char text[21];
    char viewName[11];
    char tradeStatus[26];
    std::int32_t tradeValue;
    char tradeAccount[31];
    char qjAccount[21];
    char spare[10];
};
static_assert(sizeof(ModuleAccountState) == 223 && offsetof(ModuleAccountState, branch) == 44 && offsetof(ModuleAccountState, text) == 99);
static_assert(offsetof(ModuleAccountState, tradeStatus) == 131 && offsetof(ModuleAccountState, qjAccount) == 192);
