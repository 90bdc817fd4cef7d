#pragma once

// What passes between the terminal and its trade client: the requests by number, and their records byte for byte.

#include <cstddef>
#include <cstdint>

// Requests of TC_DoPellamGN. Of a pair, the second asks for the same once more, for another list of the caller's.
enum TradeRequest {
    TradeSettings = 0,     // TradeStrategySettings
    TradePresetOrders = 1, // TradeCodeItem
    TradeCancel = 2,       // TradeCancelRequest, TradeCancelAnswer
    TradeOrders = 3,
    TradeOrdersAgain = 29, // TradeQueryRecord, TradeOrderRecord
    TradeOrderDeals = 4,
    TradeOrderDealsAgain = 28, // the same records, one for each deal
    TradePositions = 5,
    TradePositionsAgain = 27, // TradePositionRecord
    TradeAccounts = 6,        // TradeAccountRecord
    TradeReportedAccounts = 15,
    TradeDeals = 17,
    TradeDealsAgain = 30,    // TradeQueryRecord, TradeDealRecord
    TradeText = 22,          // TradeTextRequest, TradeTextAnswer
    TradeCancelMany = 32,    // TradeCancelItem, TradeCancelCounts
    TradeOptions = 0x25,     // TradeClientOptions
    TradeSpread = 60,        // TradeSpreadRequest, TradeSpreadAnswer
    TradeSpreadBatches = 75, // ArbitrageBatch
    TradeOwnBlock = 260,     // TradeBlockRequest, TradeBlockAnswer
};

// Signs a user in; it leaves the login enciphered.
struct [[gnu::packed]] TradeLoginRecord
{
    std::int16_t accountKind;
    char account[256];
    char password[256];
    std::uint8_t verifyMode;
    char verifyText[256];
    char branchCode[6];
    std::int16_t branchId;
    char reserved[21];
};
static_assert(sizeof(TradeLoginRecord) == 800);
static_assert(offsetof(TradeLoginRecord, password) == 258 && offsetof(TradeLoginRecord, verifyMode) == 514
    && offsetof(TradeLoginRecord, branchCode) == 771);
static_assert(offsetof(TradeLoginRecord, branchId) == 777);

// clcache.dat of the user folder, enciphered: what the client leaves there at each login.
struct [[gnu::packed]] TradeAccountCache
{
    char id[11];
    char branch[21]; // a decimal number
    char account[41];
    char reserved73[4];
    char folder[91]; // the installation that it was written for
    char reserved168[2];
    std::uint8_t canSeeDetails;
    char reserved171[3];
    std::int32_t date; // yyyymmdd
    std::uint8_t kind;
    char reserved179;
    std::uint8_t flags[2];
    std::uint8_t canQuery;
    std::uint8_t flag59;
    char personalName[21];
    char qjAccount[30];
    char furtherName[21];
    std::uint8_t sessionMarks[3];
    char reserved259[85];
};
static_assert(
    sizeof(TradeAccountCache) == 344 && offsetof(TradeAccountCache, canSeeDetails) == 170 && offsetof(TradeAccountCache, flags) == 180);
static_assert(offsetof(TradeAccountCache, qjAccount) == 205 && offsetof(TradeAccountCache, sessionMarks) == 256);

// cccache.dat, enciphered the same way: a head, and behind it a record for each instrument that the account holds.
constexpr size_t TradeHoldingsHead = 1024;
struct TradeHoldingCache
{
    char code[96];
};

struct [[gnu::packed]] TradeStrategySettings
{
    std::int32_t quantitySwitches[2]; // both: orders by one key carry a quantity
    std::int32_t followsBuys;
    float markup; // per cent, as all that follow
    std::int32_t followsSells;
    float markdown;
    std::uint8_t hasStops;
    float loss;
    float profit;
    std::int32_t chartSwitch;
};
static_assert(sizeof(TradeStrategySettings) == 37);

struct [[gnu::packed]] TradeClientOptions
{
    std::int32_t ordersByDoubleClick; // on a price of the book
    std::int32_t hasCredit;
    std::int32_t hasOnlyMainMarkets; // Shenzhen and Shanghai, without baskets
};
static_assert(sizeof(TradeClientOptions) == 12);

struct [[gnu::packed]] TradeQueryRecord
{
    std::int16_t market;
    char code[9]; // empty: all instruments
    std::uint8_t isOrderQuery;
    std::int32_t firstDate;
    std::int32_t lastDate;
};
static_assert(sizeof(TradeQueryRecord) == 20);

struct [[gnu::packed]] TradeOrderRecord
{
    char key[6]; // with the three texts that follow it names the order
    char account[31];
    char holder[31];
    char number[31];
    std::uint16_t market;
    char code[9];
    std::int16_t direction; // 0 buy, 1 sell
    std::int32_t date;      // yyyymmdd of the trading day that it is for, which may yet begin; 0: this one
    char reserved116[4];
    std::int32_t time; // seconds of the day
    float price;
    float dealPrice;
    std::int32_t dealt; // of a deal; negative: withdrawn
    std::int32_t quantity;
};
static_assert(sizeof(TradeOrderRecord) == 140 && offsetof(TradeOrderRecord, market) == 99 && offsetof(TradeOrderRecord, time) == 120);

struct [[gnu::packed]] TradePositionRecord
{
    char key[6];
    char account[31];
    char holder[31];
    std::int16_t market;
    char code[9];
    float cost;
    std::int32_t quantity;
    std::int32_t available; // to sell today
};
static_assert(
    sizeof(TradePositionRecord) == 91 && offsetof(TradePositionRecord, market) == 68 && offsetof(TradePositionRecord, cost) == 79);

struct [[gnu::packed]] TradeAccountRecord
{
    char key[6];
    char account[32];
    double balance;
    char reserved46[16];
};
static_assert(sizeof(TradeAccountRecord) == 62 && offsetof(TradeAccountRecord, balance) == 38);

struct [[gnu::packed]] TradeDealRecord
{
    std::int32_t year, month, day, hour, minute, second;
    char reserved24[6];
    char account[31];
    char number[31]; // of the order
    char code[10];
    char operation[20];
    std::int32_t direction;
    double price;
    std::int32_t quantity;
    char reserved138[31];
};
static_assert(sizeof(TradeDealRecord) == 169 && offsetof(TradeDealRecord, number) == 61 && offsetof(TradeDealRecord, code) == 92);
static_assert(offsetof(TradeDealRecord, direction) == 122 && offsetof(TradeDealRecord, quantity) == 134);

// An order that waits to be sent.
struct [[gnu::packed]] TradeCodeItem
{
    char code[7];
    char side;             // '0' buy
    std::uint8_t exchange; // 1 Shenzhen, 2 Shanghai; 0: the client doesn't tell
    char reserved9[21];
    std::int32_t quantity;
    char reserved34[4];
    float price;
    char reserved42[14];
};
static_assert(sizeof(TradeCodeItem) == 56 && offsetof(TradeCodeItem, quantity) == 30 && offsetof(TradeCodeItem, price) == 38);

struct [[gnu::packed]] TradeCancelRequest
{
    char key[6];
    char account[31];
    char number[31];
};
static_assert(sizeof(TradeCancelRequest) == 68);
struct [[gnu::packed]] TradeCancelAnswer
{
    std::int8_t isCancelled;
    char text[157];
};
static_assert(sizeof(TradeCancelAnswer) == 158);

struct [[gnu::packed]] TradeCancelItem
{
    char key[6];
    char account[31];
    char reserved37[69];
    char number[31];
};
static_assert(sizeof(TradeCancelItem) == 137 && offsetof(TradeCancelItem, number) == 106);
struct [[gnu::packed]] TradeCancelCounts
{
    std::int32_t submitted;
    std::int32_t succeeded;
    std::int32_t reserved;
};
static_assert(sizeof(TradeCancelCounts) == 12);

struct [[gnu::packed]] TradeTextRequest
{
    std::int32_t kind; // 5: the account
    char reserved[116];
};
static_assert(sizeof(TradeTextRequest) == 120);
struct [[gnu::packed]] TradeTextAnswer
{
    std::int32_t kind;
    std::int32_t value;
    char text[100];
};
static_assert(sizeof(TradeTextAnswer) == 108);

struct [[gnu::packed]] TradeSpreadLeg
{
    std::uint8_t isTraded; // 0: an index
    std::uint16_t market;
    char code[10];
    char name[20];
    std::uint8_t side; // 0 buy, 1 sell
    char reserved34;
    std::int32_t quantity;
    char reserved39[9];
    double price;
    std::int32_t multiplier;
    std::int32_t decimals;
    double priceStep;
};
static_assert(sizeof(TradeSpreadLeg) == 72 && offsetof(TradeSpreadLeg, side) == 33 && offsetof(TradeSpreadLeg, price) == 48);

// Legs that it doesn't have are not sent.
struct [[gnu::packed]] TradeSpreadRequest
{
    enum Command : std::uint8_t { NewOrder = 1, Close = 2, Cancel = 3 };
    std::int32_t batch; // -1: a new one
    Command command;
    std::uint16_t legCount;
    TradeSpreadLeg legs[2];
    char end;
};
static_assert(sizeof(TradeSpreadRequest) == 8 + 2 * 72 && offsetof(TradeSpreadRequest, legs) == 7);

struct [[gnu::packed]] ArbitrageBatch
{
    std::int32_t number;
    char value4;
    double openingSpread;
    double spread; // now
    double profit; // floating
    char value29;
    std::int16_t firstMarket;
    char firstCode[32];
    std::int32_t quantity;
    char reserved68[40];
    std::int16_t secondMarket;
    char secondCode[75];
};
static_assert(sizeof(ArbitrageBatch) == 185 && offsetof(ArbitrageBatch, openingSpread) == 5 && offsetof(ArbitrageBatch, firstMarket) == 30);
static_assert(offsetof(ArbitrageBatch, quantity) == 64 && offsetof(ArbitrageBatch, secondMarket) == 108);

struct [[gnu::packed]] TradeSpreadAnswer
{
    std::int32_t result;
    std::uint8_t isDone;
    char text[200];
};
static_assert(sizeof(TradeSpreadAnswer) == 205);

// The user's own stocks, to the trade client (0) or from it (1).
struct [[gnu::packed]] TradeBlockRequest
{
    std::int32_t mode;
    char name[12];
    char file[512];
    char groupNumber[12];
    char groupName[12];
};
static_assert(
    sizeof(TradeBlockRequest) == 552 && offsetof(TradeBlockRequest, groupNumber) == 528 && offsetof(TradeBlockRequest, groupName) == 540);
struct [[gnu::packed]] TradeBlockAnswer
{
    std::int32_t hasChanged; // the terminal reads its blocks again
    char text[256];
};
static_assert(sizeof(TradeBlockAnswer) == 260);

// What TC_DoPellamJy is to do. Lightning orders need no trade window; ordinary ones come with it.
enum TradeAction {
    BuyAction = 0,
    SellAction = 1, // lightning
    OrdinaryBuy = 2,
    OrdinarySell = 3,
    ShowInstrument = 4, // its orders
    PresetAction = 5,
    CreditBuy = 6,
    CreditSell = 7,
    LightningHand = 6, // without an instrument
};
enum TradeSource {
    FromMenu = 0,
    FromPreset = 1,
    FromCopy = 2,
    FromFollowing = 3,
    FromStopLoss = 4,
    FromTakeProfit = 5
}; // of such an order

// Of the order book, whose price the order has.
enum PriceLevel { LastPriceLevel = 0, FirstBidLevel = 1, FirstAskLevel = 11, LastAskLevel = 20 };

// With the orders of TC_DoGridJy, at a price picked in the chart.
struct [[gnu::packed]] TradeGridRequest
{
    enum Kind : std::int32_t { New = -1, Again = -2 }; // in place of an order that was just withdrawn
    static constexpr size_t ReplyRoom = 256;
    Kind kind = New;
    std::int32_t count = 0; // of orders, 1 to 9
    char code[6] = {};      // both of the withdrawn one
    char account[100] = {};
};
static_assert(sizeof(TradeGridRequest) == 114);

constexpr int NoMarket = -1;
constexpr int BasketMarket = 999; // of the codes that begin with 888

// To the main frame; wParam says what is new.
constexpr std::uint32_t WM_TRADE_NOTIFY = 6752;
enum TradeNotice { TradeOrdersChanged = 0, TradeDealsChanged = 4, TradeOptionsChanged = 5, TradePriceChosen = 6 };
