#include "data/store/table/DsMarkets.h"

#include "data/records/ExtendedMarkets.h"
#include "data/store/settings/GlobalState.h"
#include "data/store/LinkState.h"
#include "data/store/table/SessionMinute.h"
#include "data/store/table/StockTable.h"
#include "platform/base/Files.h"
#include "platform/base/Ini.h"
#include "platform/base/Text.h"

#include <algorithm>
#include <cstring>

DsMarketOptions g_dsOptions;
std::vector<GuiMarketSet> g_guiMarketSets;
std::vector<GuiMarketSet> g_dsGroups;
std::vector<DsMarketRecord> g_dsMarkets;

static bool HasShortCode(const CodeRecord* record, std::string_view shortCode)
{
    return record && record->market >= FirstExtendedMarket && record->market == FindDsMarketByShortCode(shortCode);
}

// Configuration

void LoadDsMarketOptions()
{
    const std::string file = g_strHomePath + "dsmarket.dat";
    const auto isSet = [&](const char* key) { return ini::GetInt(file, "OEM", key) != 0; };
    g_dsOptions.name = text::Cut(ini::GetText(file, "OEM", "DSOEMName", "扩展行情"), 47);
    g_dsOptions.tabFirst = isSet("DSTabFirst");
    g_dsOptions.hasHongKong = isSet("HasHKMarket");
    g_dsOptions.hasIndexFutures = isSet("HasGZQHMarket");
    g_dsOptions.hasFunds = isSet("HasFundMarket");
    g_dsOptions.hasBrokerFunds = isSet("HasQSFundMarket");
    g_dsOptions.hasGlobalIndexes = isSet("HasGlobalZSMarket");
    g_dsOptions.onlyInSets = isSet("MustInGUI");
    g_dsOptions.address = text::Cut(ini::GetText(file, "OEM", "ExternDSURL"), 197);
}

void LoadGuiMarketSets(std::string_view path)
{
    g_guiMarketSets.clear();
    for (int number = 1; number <= GuiMarketSetMaximum; ++number) {
        const auto read = [&](const char* key) { return ini::GetText(path, "GUISet", text::Format("%s%02d", key, number)); };
        GuiMarketSet set;
        set.name = text::Cut(read("GUIMarket"), 30);
        if (set.name.empty())
            return;

        const std::string marketTexts = read("GUIMarketSet"), nameTexts = read("GUIMarketName");
        const auto markets = text::Split(marketTexts, ','), names = text::Split(nameTexts, ',');
        for (size_t i = 0; i < markets.size() && i < 64; ++i) {
            const std::string_view name = i < names.size() ? text::Cut(text::Trim(names[i]), 23) : std::string_view();
            set.slots.push_back({ text::ToInt(text::Trim(markets[i])), std::string(name) });
        }
        if (IsDsMarket23To26(set.slots.front().market) && !g_UserRights.extraMarkets)
            return;
        g_guiMarketSets.push_back(std::move(set));
    }
}

static bool IsInSets(int market)
{
    return std::any_of(g_guiMarketSets.begin(), g_guiMarketSets.end(), [market](const GuiMarketSet& set) {
        return std::any_of(set.slots.begin(), set.slots.end(), [market](const auto& slot) { return slot.market == market; });
    });
}

static void BuildGroups()
{
    g_dsGroups = g_guiMarketSets;
    GuiMarketSet others { "其它品种", {} };
    for (const DsMarketRecord& market : g_dsMarkets) {
        const std::string name(text::Field(market.name));
        if (g_guiMarketSets.empty())
            g_dsGroups.push_back({ name, { { market.market, name } } });
        else if (!IsInSets(market.market) && others.slots.size() < 63)
            others.slots.push_back({ market.market, name });
    }
    if (!others.slots.empty() && g_dsGroups.size() < 63)
        g_dsGroups.push_back(std::move(others));
}

bool ReadDsMarkets()
{
    g_dsMarkets.clear();
    g_dsGroups.clear();
    CFile file;
    if (!file.Open(g_strUserPath + "hq_cache\\ds_mrk.dat", CFile::modeRead))
        return false;

    DsMarketRecord row;
    for (int i = 0; i < DsMarketMaximum && file.ReadRecord(row); ++i) {
        row.name[sizeof row.name - 1] = 0;
        row.shortCode[sizeof row.shortCode - 1] = 0;
        const bool isAllowed = !IsDsMarket23To26(row.market) || g_UserRights.extraMarkets;
        const bool isShown = g_guiMarketSets.empty() || !g_dsOptions.onlyInSets || IsInSets(row.market);
        if (row.market >= 10 && row.market <= LastExtendedMarket && row.name[0] && isAllowed && isShown)
            g_dsMarkets.push_back(row);
    }
    BuildGroups();
    return true;
}

// The market list

int FindDsMarket(int market)
{
    for (size_t i = 0; i < g_dsMarkets.size(); ++i) {
        if (g_dsMarkets[i].market == market)
            return static_cast<int>(i);
    }
    return -1;
}

int GetDsMarketByOrder(int order)
{
    for (const GuiMarketSet& group : g_dsGroups) {
        for (const auto& slot : group.slots) {
            if (slot.market != 0 && order-- == 0)
                return FindDsMarket(slot.market);
        }
    }
    return -1;
}

int FindDsMarketByShortCode(std::string_view shortCode)
{
    for (const DsMarketRecord& market : g_dsMarkets) {
        if (text::Field(market.shortCode) == shortCode)
            return market.market;
    }
    return -1;
}

template <typename Fits>
static const GuiMarketSet::Slot* FindSlot(Fits fits)
{
    for (const GuiMarketSet& group : g_dsGroups) {
        for (const auto& slot : group.slots) {
            if (slot.market != 0 && fits(slot))
                return &slot;
        }
    }
    return nullptr;
}

std::string GetDsMarketSlotName(int market)
{
    const auto* slot = FindSlot([market](const auto& slot) { return slot.market == market; });
    return slot ? slot->name : std::string();
}

std::string GetDsMarketNameByPosition(int position)
{
    const auto* slot = FindSlot([position](const auto& slot) { return FindDsMarket(slot.market) == position; });
    return slot && position >= 0 ? slot->name : std::string();
}

int GetDsMarketSlotNumber(int position)
{
    const auto* slot = FindSlot([position](const auto& slot) { return FindDsMarket(slot.market) == position; });
    return slot && position >= 0 ? slot->market : 0;
}

// Kinds

bool IsFhRecord(const CodeRecord* record) { return HasShortCode(record, "FH"); }
bool IsKrRecord(const CodeRecord* record) { return HasShortCode(record, "KR"); }

bool IsHkRecord(const CodeRecord* record)
{
    return record && ((record->market >= 33 && record->market <= 36) || (record->market >= 56 && record->market <= 59));
}

bool IsHkSpecialRecord(const CodeRecord* record) { return record && (record->market == 35 || record->market == 36); }
bool IsHkOrHgRecord(const CodeRecord* record) { return IsHkRecord(record) || HasShortCode(record, "HG"); }

bool IsLongNameDsCode(int index)
{
    const CodeRecord* record = g_stockTable->GetCodeRecord(index);
    return record && record->market >= FirstExtendedMarket && text::Field(record->name).size() > 8;
}

CodeRecord* FindRelatedHkCodeRecord(const CodeRecord* record)
{
    if (!record)
        return nullptr;
    for (const RelationRecord& related : g_stockTable->GetRelatedCodes(record, 100)) {
        if (!related.code[0] || text::Field(related.type) != "H股")
            continue;
        CodeRecord* found = g_stockTable->FindCodeRecord(related.code, HongKongMainBoard);
        return found ? found : g_stockTable->FindCodeRecord(related.code, HongKongGrowthBoard);
    }
    return nullptr;
}

// Trading hours

SessionTable GetDsSessionTable(const DsTimeRecord& hours)
{
    SessionTable table {};
    int used = 1;
    table.sessions[0] = { hours.open[0], hours.close[0] };
    while (used < 4 && hours.open[used] != 0 && hours.open[used] != hours.close[used]) {
        table.sessions[used] = { hours.open[used], hours.close[used] };
        ++used;
    }
    const std::int16_t end = table.sessions[used - 1].close;
    for (; used < 4; ++used)
        table.sessions[used] = { end, end };
    return table;
}

static int ClockOffset(const DsTimeRecord* hours)
{
    const int position = hours ? FindDsMarket(hours->market) : -1;
    return position < 0 ? 0 : std::max<int>(g_dsMarkets[position].clockOffset, 0);
}

// A day that runs past midnight lasts until the next one begins, also in the hours without trading between them.
static bool IsDayOfYesterday(const DsTimeRecord& hours, int minute)
{
    return hours.lastMinute > MinutesPerDay && minute < hours.firstMinute;
}

// What begins on Friday evening may go on on Monday morning, and what begins before a holiday after it. This is the minute at which it
// rests until then; 0 where the day ends with the night.
static int GetRestMinute(const DsTimeRecord& hours)
{
    const SessionTable table = GetDsSessionTable(hours);
    for (int i = 1; i < CountSessions(table); ++i) {
        if (table.sessions[i].open > MinutesPerDay)
            return table.sessions[i - 1].close;
    }
    return 0;
}

enum Weekday { Sunday = 0, Monday = 1, Saturday = 6 };

static bool RestsOn(const DsTimeRecord& hours, int date)
{
    const int weekday = DateToWeekday(date);
    const bool isHoliday = g_HostOptions.closedDay && g_nHostToday == date; // a program that runs on knows it of yesterday
    return (weekday == Saturday || weekday == Sunday || isHoliday) && GetRestMinute(hours) > 0;
}

constexpr int MarketDatedByItsEnd = 50;

// Counted on after midnight, as the sessions are.
static int ToMinuteOfTradingDay(const DsTimeRecord& hours, HostMoment now, int quoteDate)
{
    const int minute = now.minute - ClockOffset(&hours), rest = GetRestMinute(hours), weekday = DateToWeekday(now.date);
    const bool restsToday = RestsOn(hours, now.date);
    if (!IsDayOfYesterday(hours, minute))
        return restsToday ? rest : minute;
    const int counted = minute + MinutesPerDay;
    const bool tellsEvening = quoteDate > 0 && hours.market != MarketDatedByItsEnd;
    const bool hadNight = tellsEvening ? quoteDate >= GetDsCurrentDate(&hours, now) : weekday != Sunday && weekday != Monday;
    if (restsToday)
        return hadNight ? std::min(counted, rest) : rest;
    if (!hadNight && rest == 0)
        return hours.lastMinute; // the day ended with its own night
    return hadNight ? counted : std::max(counted, rest);
}

int GetDsElapsedMinutes(const DsTimeRecord* hours, bool wholeDay, int quoteDate)
{
    return hours && wholeDay ? CountTradeMinutes(GetDsSessionTable(*hours)) : GetDsMinutesUntil(hours, GetHostMoment(true), quoteDate);
}

int GetDsMinutesUntil(const DsTimeRecord* hours, HostMoment now, int quoteDate)
{
    return hours ? MinuteToTradeIndex(ToMinuteOfTradingDay(*hours, now, quoteDate), GetDsSessionTable(*hours)) : 0;
}

int GetDsCurrentDate(const DsTimeRecord* hours, HostMoment now)
{
    const int minute = now.minute - ClockOffset(hours);
    const bool isStillYesterday = minute < 0 || (hours && IsDayOfYesterday(*hours, minute));
    return isStillYesterday ? AddDays(now.date, -1) : now.date;
}

bool IsDsDayOver(const DsTimeRecord& hours, int date, HostMoment now)
{
    const int today = GetDsCurrentDate(&hours, now);
    const bool isOlder = date < today;
    if (hours.lastMinute <= MinutesPerDay)
        return isOlder;

    // The session runs past midnight: its bar belongs to the day on which it began. The last trades come with the minute of the close.
    if (hours.market == MarketDatedByItsEnd)
        return date == today ? now.minute >= hours.firstMinute : isOlder;
    // Where no trade begins on the evening before a holiday, the day's last quotes stay until after it.
    const bool hasEndedBefore = date > 0 && date < g_state.tradingDate && g_state.tradingDate < now.date;
    return isOlder && (hasEndedBefore || (now.minute > hours.lastMinute - MinutesPerDay && !RestsOn(hours, now.date)));
}

bool IsDsDayFinal(const DsTimeRecord& hours, int date)
{
    constexpr int minutesToSettle = 45; // after the close
    constexpr int longestRest = 14;     // days of holidays between an evening and the morning that belongs to it
    const HostMoment now = GetHostMoment(true);
    return DaysBetween(now.date, date) > longestRest || IsDsDayOver(hours, date, now)
        || ToMinuteOfTradingDay(hours, now, date) >= hours.lastMinute + minutesToSettle;
}

int GetTickMark(const CodeRecord* record, std::uint32_t value)
{
    if (!record)
        return 2;
    if (record->kind == FuturesClass)
        return static_cast<int>((value >> 16) / 10000);
    return static_cast<int>(record->kind == HongKongClass ? value >> 24 : value >> 16);
}

std::string GetFuturesProductPrefix(std::string_view code)
{
    code = code.substr(0, 10);
    size_t end = 0;
    for (; end < code.size(); ++end) {
        const bool isDigit = code[end] >= '0' && code[end] <= '9';
        const bool isContinuous = code[end] == 'L' && end > 0 && end + 2 == code.size(); // "IFL0"
        if (isDigit || isContinuous)
            break;
    }
    return std::string(code.substr(0, end));
}

void MergeDsExtraUpdate(DsQuoteExtraRecord* extra, const DsExtraUpdate* update)
{
    if (!extra || !update)
        return;
    extra->tradeSecond = update->tradeSecond;
    extra->closingPerMille = update->closingPerMille;
    std::memcpy(extra->bidOrders, update->bidOrders, sizeof extra->bidOrders);
    std::memcpy(extra->askOrders, update->askOrders, sizeof extra->askOrders);
    std::memcpy(extra->farBidOrders, update->farBidOrders, sizeof extra->farBidOrders);
    std::memcpy(extra->farAskOrders, update->farAskOrders, sizeof extra->farAskOrders);
}
