#pragma once

// The extended markets: their list, the groups in which they are shown, and what depends on a market's number.

#include "data/records/Records.h"
#include "data/store/table/HostClock.h"
#include "data/store/table/TradingTime.h"

#include <string>
#include <string_view>
#include <vector>

// dsmarket.dat, section "OEM"
struct DsMarketOptions
{
    std::string name = "扩展行情"; // what the extended markets are called
    bool tabFirst = false;
    bool hasHongKong = false;
    bool hasIndexFutures = false;
    bool hasFunds = false;
    bool hasBrokerFunds = false;
    bool hasGlobalIndexes = false;
    bool onlyInSets = false; // markets outside the configured sets are not shown
    std::string address;
};
extern DsMarketOptions g_dsOptions;

constexpr int GuiMarketSetMaximum = 64;
struct GuiMarketSet
{
    struct Slot
    {
        int market = 0;
        std::string name;
    };
    std::string name;
    std::vector<Slot> slots;
};
extern std::vector<GuiMarketSet> g_guiMarketSets; // as configured
extern std::vector<GuiMarketSet> g_dsGroups;      // as shown: the configured ones and the rest
extern std::vector<DsMarketRecord> g_dsMarkets;   // the extended market list

void LoadDsMarketOptions();
void LoadGuiMarketSets(std::string_view path);

// The market list from ds_mrk.dat; false when the file is missing.
bool ReadDsMarkets();
bool WriteDsMarkets(std::span<const DsMarketRecord> markets);

// The tables while they are being fetched: compared with what the host announced, collected, and only then written anew.
extern DsCodeHeader g_dsExpectedHeader;
struct DsTableState
{
    bool isCodeTableOutdated = false;
    bool isTimeTableOutdated = false;
    bool hasExpired = false;   // the table holds instruments that the host no longer lists
    bool hasLongNames = false; // above 8 characters
    bool has23To26 = false;
    bool has51To53 = false;
};
extern DsTableState g_dsState;
void CheckDsCodeFile();
bool WriteDsCodeHeader(bool reset); // with reset a transfer begins; without, its rows take the place of both files
void AppendDsCodeRecords(std::span<const DsCodeRecord> rows);
void AppendDsTimeRecords(std::span<const DsTimeRecord> records);
void LoadDsTables(); // all of the extended markets

// Positions in the market list, -1 when there is none
int FindDsMarket(int market);
int GetDsMarketByOrder(int order);                       // groups in order, slots in order
int FindDsMarketByShortCode(std::string_view shortCode); // its number

std::string GetDsMarketSlotName(int market);
std::string GetDsMarketNameByPosition(int position);
int GetDsMarketSlotNumber(int position);

// Kinds by market number
bool IsFhRecord(const CodeRecord* record);
bool IsKrRecord(const CodeRecord* record);
bool IsHkRecord(const CodeRecord* record);        // funds, whatever the name says; Hong Kong shares have class 2
bool IsHkSpecialRecord(const CodeRecord* record); // wealth products
bool IsHkOrHgRecord(const CodeRecord* record);
constexpr bool IsDsMarket23To26(int market) { return market >= 23 && market <= 26; }
constexpr bool IsDsMarket51To53(int market) { return market >= 51 && market <= 53; }
constexpr bool IsDsMarket50To53(int market) { return market >= 50 && market <= 53; }
constexpr bool IsDsMarket23To26Or47(int market) { return IsDsMarket23To26(market) || market == 47; }
constexpr bool IsInRange8To11(int value) { return value >= 8 && value <= 11; }
bool IsLongNameDsCode(int index);
CodeRecord* FindRelatedHkCodeRecord(const CodeRecord* record);

// Trading hours
SessionTable GetDsSessionTable(const DsTimeRecord& hours);
int GetDsElapsedMinutes(const DsTimeRecord* hours, bool wholeDay, int quoteDate = 0);
// The date of the quotes tells whether there was trade on the evening before.
int GetDsMinutesUntil(const DsTimeRecord* hours, HostMoment now, int quoteDate);
int GetDsCurrentDate(const DsTimeRecord* hours, HostMoment now = GetHostMoment(true));       // of the market's own clock
bool IsDsDayOver(const DsTimeRecord& hours, int date, HostMoment now = GetHostMoment(true)); // another trading day has begun since
bool IsDsDayFinal(const DsTimeRecord& hours, int date); // no trade or correction changes its bar any more

int GetTickMark(const CodeRecord* record, std::uint32_t value);
std::string GetFuturesProductPrefix(std::string_view code); // "IF1201" gives "IF"

// A partial update into the record that came with the quotes.
struct [[gnu::packed]] DsExtraUpdate
{
    std::int32_t tradeSecond;
    std::int32_t closingPerMille;
    std::int16_t bidOrders[5];
    std::int16_t askOrders[5];
    std::int16_t farBidOrders[5];
    std::int16_t farAskOrders[5];
};
static_assert(sizeof(DsExtraUpdate) == 48);
void MergeDsExtraUpdate(DsQuoteExtraRecord* extra, const DsExtraUpdate* update);
