/*
 * Answers the data requests of outside modules from the store. OnModuleDataRequest finds the type
 * in a table, looks up the instrument, turns both times into plain dates and hands everything to
 * one answering function as a ModuleRequest. That function writes into the caller's buffer and
 * returns a count or a yes or no. Bars take the longest way: they are read, adjusted if wanted,
 * possibly turned into trend bars, and converted last.
 */
#include "data/bridge/ModuleBars.h"
#include "data/bridge/ModuleRecords.h"
#include "data/bridge/ModuleRequest.h"
#include "data/records/MinuteDate.h"
#include "data/store/LinkRules.h"
#include "data/store/history/PeriodBars.h"
#include "data/store/settings/GlobalState.h"
#include "data/store/table/InstrumentValues.h"
#include "data/store/table/Instruments.h"
#include "data/store/table/QuoteAge.h"
#include "data/store/table/StockTable.h"
#include "data/store/table/TradingTime.h"
#include "data/store/table/Turnover.h"
#include "modules/api/IsGiven.h"
#include "platform/base/Text.h"

#include <algorithm>
#include <climits>
#include <cmath>
#include <cstring>

namespace
{

constexpr int firstYear = 1990;
constexpr int lastDate = 99991231;
// Both the room told to a module that asks for it and the limit on what is read.
constexpr int mostDayStats = 350;
constexpr unsigned long asTrends = 100;
constexpr int adjustForward = 1;
// Share capital is held in units of ten thousand, so 1.5 is told as 15000 shares.
constexpr float sharesInUnit = 10000;

// An empty time becomes 0, which stands for no bound. Years from 1 to 1989 are raised to 1990 with
// month and day kept, so 4 March 1985 turns into 19900304.
int DateOf(tag_NTime time)
{
    if (time.IsEmpty())
        return 0;
    if (time.year > 0 && time.year < firstYear)
        time.year = firstYear;
    return time.Date();
}

// ---- Bars

bool IsOfMinutes(const ModuleRequest& request) { return request.type != PeriodDay && !IsLongPeriod(request.type); }

std::vector<DayRecord> ReadBars(const ModuleRequest& request, int maximum)
{
    const int days = GetPeriodUnitCount(request.type);
    // The bounds play no part for minute bars: the newest ones are read, whatever range was asked
    // for.
    if (IsOfMinutes(request))
        return g_stockTable->ReadLastRecords(request.record, maximum, request.type, 0, days);
    if (!request.to || request.type != PeriodDay)
        return g_stockTable->ReadRecordsInRange(
            request.record, maximum, request.from, request.to ? request.to : lastDate, request.type, days);
    // The range reaches up to the bar that covers its end; a day covers no other.
    std::vector<DayRecord> bars = g_stockTable->ReadRecordsInRange(
        request.record, maximum == INT_MAX ? maximum : maximum + 1, request.from, request.to, request.type, days);
    if (!bars.empty() && bars.back().date > request.to)
        bars.pop_back();
    // If the last bar stayed, there can be one too many, and the oldest goes. With a maximum of 5,
    // six bars are read: either the sixth lies past the end and is dropped, or the first is
    // erased.
    if (bars.size() > static_cast<size_t>(maximum))
        bars.erase(bars.begin());
    return bars;
}

// The store adjusts long bars as seen from today. Those of a range that is over are made from its own days, so that no later event
// shows.
std::vector<DayRecord> BuildAdjustedBars(const ModuleRequest& request, int endDate, size_t count)
{
    // All days from the beginning are read, because the adjustment is done on days before they are
    // joined into longer bars. Only then is the result cut to the newest ones wanted.
    std::vector<DayRecord> bars = g_stockTable->ReadRecordsInRange(request.record, INT_MAX, 0, endDate, PeriodDay, 1);
    g_stockTable->GetHistory(request.record, bars, 0, static_cast<int>(bars.size()) - 1, adjustForward, PeriodDay);
    // The longer bars are built in place at the front of the vector, and the resize removes the
    // days left behind them.
    const int built = BuildPeriodBars(bars, request.type, request.record, GetPeriodUnitCount(request.type));
    bars.resize(static_cast<size_t>(built));
    if (bars.size() > count)
        bars.erase(bars.begin(), bars.end() - static_cast<std::ptrdiff_t>(count));
    return bars;
}

// Minutes come up to the newest. Those after the wanted end stay as they are, so that no later event shows in those before it.
int FindLastAdjusted(const ModuleRequest& request, const std::vector<DayRecord>& bars)
{
    if (!IsOfMinutes(request) || !request.to)
        return static_cast<int>(bars.size()) - 1;
    const auto dateOf = [](const DayRecord& bar) { return MinuteDateToInt(bar.dateWord); };
    // Gives the index of the last bar not after the end, and -1 if there is none. Bars of 2, 3 and
    // 4 January with an end on the 3rd give 1. The search needs the bars in ascending order of
    // date.
    return static_cast<int>(std::ranges::upper_bound(bars, request.to, {}, dateOf) - bars.begin()) - 1;
}

long AnswerBars(const ModuleRequest& request)
{
    const bool hasBounds = request.from || request.to;
    // Without a range, or for minutes, the number of stored records answers the question and no
    // bar is read. A range of longer bars has to be read to be counted.
    if (request.count == -1 && (IsOfMinutes(request) || !hasBounds))
        return g_stockTable->GetLocalRecordCount(request.record, request.type, GetPeriodUnitCount(request.type));
    if (request.count == -1)
        return static_cast<long>(ReadBars(request, INT_MAX).size());
    if (request.count <= 0 || !request.buffer)
        return 0;

    std::vector<DayRecord> bars = ReadBars(request, request.count);
    const bool adjusts = request.flag && !bars.empty();
    // Rebuilding from days is for long bars whose last one is dated before the trading date. All
    // other bars are adjusted where they are.
    if (adjusts && request.to && IsLongPeriod(request.type) && bars.back().date < g_state.tradingDate) {
        bars = BuildAdjustedBars(request, bars.back().date, bars.size());
    } else if (adjusts) {
        const int last = FindLastAdjusted(request, bars);
        const int held = g_stockTable->GetHistory(request.record, bars, 0, last, adjustForward, request.type);
        // The adjustment reports how many bars it holds, and the clamp keeps that between 0 and
        // the number read, so the vector can't grow by empty bars.
        bars.resize(static_cast<size_t>(std::clamp(held, 0, static_cast<int>(bars.size()))));
    }
    // This comes after the adjustment, so that rises and falls are judged by adjusted prices.
    if (request.param == asTrends)
        bars = MakeRiseFallBars(bars, request.record);
    return ConvertRecordsForModule(
        request.record, request.type, bars, { reinterpret_cast<ModuleBarRecord*>(request.buffer), static_cast<size_t>(request.count) });
}

// ---- Others

long AnswerDayStats(const ModuleRequest& request)
{
    if (request.AsksForRoom())
        return mostDayStats;
    if (request.count < 0)
        return 0;
    // The whole room is cleared first, so rows beyond those found read as zero. The count is
    // tested before this, since a negative one would become a huge size.
    std::memset(request.buffer, 0, static_cast<size_t>(request.count) * sizeof(DayStatRecord));
    const auto stats = g_stockTable->GetDayStats(request.record, std::min(request.count, mostDayStats));
    const size_t given = std::min(stats.size(), static_cast<size_t>(request.count));
    if (given)
        std::memcpy(request.buffer, stats.data(), given * sizeof(DayStatRecord));
    return static_cast<long>(given);
}

// Total and float shares by turns, to go with bars that were adjusted as the flag says. The dates lie where the parameter says, or there
// is only the one of the first bound.
long AnswerShares(const ModuleRequest& request)
{
    if (!request.buffer)
        return 0;
    std::vector<int> dates { request.from };
    // The parameter is the address of as many dates as the count says. Without it the start of the
    // range is the only date.
    if (request.param) {
        dates.resize(static_cast<size_t>(std::max(request.count, 0)));
        std::memcpy(dates.data(), reinterpret_cast<const void*>(request.param), dates.size() * sizeof(int));
    }
    const std::vector<ShareCapital> capital = GetShareCapitalOfBars(request.record, dates, request.flag);
    for (size_t i = 0; i < std::min(capital.size(), dates.size()); ++i) {
        // Each date takes eight bytes, total shares before float shares, so the second pair starts
        // at byte 8. The buffer needs room for a pair per date.
        const float pair[] = { capital[i].total * sharesInUnit, capital[i].floating * sharesInUnit };
        std::memcpy(request.buffer + i * sizeof pair, pair, sizeof pair);
    }
    return 1;
}

// Shares that are only offered for money come to nobody by themselves.
long AnswerDividends(const ModuleRequest& request)
{
    std::vector<ModuleDividend> dividends;
    for (const GbbqRecord& change : g_stockTable->GetCapitalChanges(request.record, true)) {
        if (change.category == GbbqExRights && (IsGiven(change.dividend) || IsGiven(change.bonusShares)))
            dividends.push_back({ change.date, change.dividend, change.bonusShares });
        else if (const float shares = SharesFromOne(change); shares != 1)
            dividends.push_back({ change.date, 0, (shares - 1) * 10 });
    }
    if (request.AsksForRoom())
        return std::ssize(dividends);
    const size_t given = std::min(dividends.size(), static_cast<size_t>(std::max(request.count, 0)));
    std::copy_n(dividends.begin(), given, reinterpret_cast<ModuleDividend*>(request.buffer));
    return static_cast<long>(given);
}

// No host sends the user's own instruments.
long AnswerIsFed(const ModuleRequest& request)
{
    // An instrument has to be fed in the first place. Beyond that, being offline or being the
    // user's own instrument makes up for a quote that isn't fresh.
    return IsFed(request.record->index) && (g_state.isOffline || IsLocalCustomCode(request.record) || IsQuoteFresh(request.record));
}

// Serves three types from one quote: the brief form, the finance figures, and the full quote for
// what remains. The quote starts out zeroed.
long AnswerQuote(const ModuleRequest& request)
{
    if (!request.buffer)
        return 0;
    QuoteRecord quote {};
    g_stockTable->GetQuote(request.record, &quote);
    if (request.type == ModuleBriefQuote) {
        MakeModuleBriefQuote(request.record, quote, request.buffer);
        return 1;
    }
    if (request.type == ModuleFinance) {
        const ModuleFinanceRecord finance = MakeModuleFinance(*request.record, quote);
        std::copy(finance.begin(), finance.end(), request.buffer);
        return 1;
    }
    const ModuleQuoteRecord full = MakeModuleQuote(request.record, quote);
    std::copy(full.begin(), full.end(), request.buffer);
    return 1;
}

// The instruments of this code in Shenzhen and Shanghai: how many, their markets, codes and names.
long AnswerCodeInMarkets(const ModuleRequest& request)
{
    constexpr size_t size = 200, codeSize = 21, nameSize = 41;
    // Offsets in the answer: the count in byte 0, two markets of 2 bytes from 1, two codes of 21
    // from 5, two names of 41 from 47. That ends at 129, within the 200 bytes that are cleared and
    // that the buffer must have.
    constexpr size_t markets = 1, codes = 5, names = 47;
    if (!request.buffer)
        return 0;
    std::memset(request.buffer, 0, size);
    size_t found = 0;
    for (std::int16_t market : { std::int16_t { Shenzhen }, std::int16_t { Shanghai } }) {
        const CodeRecord* record = g_stockTable->FindCodeRecord(request.code, market);
        if (!record)
            continue;
        std::memcpy(request.buffer + markets + 2 * found, &market, sizeof market);
        text::SetField(request.buffer + codes + codeSize * found, codeSize, text::Field(record->code));
        text::SetField(request.buffer + names + nameSize * found, nameSize, text::Field(record->name));
        ++found;
    }
    // The return value is 1 even if neither market has the code; this byte tells how many were
    // found.
    request.buffer[0] = static_cast<char>(found);
    return 1;
}

long AnswerAllCodes(const ModuleRequest& request)
{
    const int count = g_stockTable->GetCount(MainCount);
    if (request.AsksForRoom())
        return 2 + static_cast<long>(sizeof(ModuleCodeItem)) * count;
    const auto told = static_cast<std::int16_t>(count);
    std::memcpy(request.buffer, &told, sizeof told);
    for (int i = 0; i < count; ++i) {
        const CodeRecord* record = g_stockTable->GetCodeRecord(i);
        // A missing record leaves a blank item, so that the position in the answer remains the
        // index in the table.
        const ModuleCodeItem item = record ? MakeModuleItem(*record) : ModuleCodeItem {};
        std::memcpy(request.buffer + sizeof told + static_cast<size_t>(i) * sizeof item, &item, sizeof item);
    }
    return 1;
}

long AnswerLimitPrices(const ModuleRequest& request)
{
    float prices[3] = {};
    if (!request.buffer)
        return 0;
    // The buffer serves both ways: the first float is the price the limits are reckoned from, and
    // all three floats are written back. The caller must therefore set it before asking and have
    // room for twelve bytes. Copying avoids any need for alignment.
    std::memcpy(prices, request.buffer, sizeof prices[0]);
    if (!IsGiven(prices[0]))
        return 0;
    prices[1] = CalcLimitPrice(request.record, prices[0], true, request.flag != 0);
    prices[2] = CalcLimitPrice(request.record, prices[0], false, request.flag != 0);
    std::memcpy(request.buffer, prices, sizeof prices);
    return 1;
}

long AnswerIndexOfCode(const ModuleRequest& request) { return g_stockTable->GetCodeIndexAnyMarket(request.code); }

long AnswerCodeOfIndex(const ModuleRequest& request)
{
    if (!request.buffer)
        return 0;
    ModuleCodeRecord answer {};
    // The parameter is compared while still unsigned, so a large value can't turn into a negative
    // index through the cast.
    const CodeRecord* record = request.param <= INT16_MAX ? g_stockTable->GetCodeRecord(static_cast<int>(request.param)) : nullptr;
    if (record) {
        text::SetField(answer.code, text::Field(record->code));
        text::SetField(answer.name, text::Field(record->name));
        answer.market = record->market;
        answer.decimals = static_cast<std::int16_t>(GetPriceDecimals(record));
        answer.industry = record->industry;
        answer.isIndex = IsIndexRecord(record);
    }
    // An unknown index gets a zeroed record too; the return value tells the difference.
    std::memcpy(request.buffer, &answer, sizeof answer);
    return record != nullptr;
}

long AnswerElapsedMinutes(const ModuleRequest& request)
{
    if (!request.buffer)
        return 0;
    // Instruments outside Shenzhen are all measured by the sessions of Shanghai.
    const auto minutes =
        static_cast<std::int16_t>(GetElapsedTradeMinutes(GetSessionTable(request.record->market == Shenzhen ? Shenzhen : Shanghai)));
    std::memcpy(request.buffer, &minutes, sizeof minutes);
    return 1;
}

// A range of data types, both ends included, with the function that answers them. Where
// needsInstrument is false, the function may be given a null record and must not rely on it.
struct Answer
{
    short first;
    short last;
    bool needsInstrument;
    long (*give)(const ModuleRequest& request);
};
// The first range that holds the type wins, so ranges must not overlap unless the earlier one is
// meant to take precedence.
constexpr Answer answers[] = {
    { ModuleBars, 11, true, AnswerBars },
    { ModuleDayStats, ModuleDayStats, true, AnswerDayStats },
    { ModuleStrategyValues, ModuleDatedSignals, true, AnswerDatedValues },
    { ModuleSignalText, ModuleSignalText, true, AnswerSignalText },
    { ModuleOrderFlow, ModuleOrderFlow, true, AnswerOrderFlow },
    { ModuleShortOrderFlow, ModuleShortOrderFlow, true, AnswerShortOrderFlow },
    { ModuleQuote, ModuleQuote, true, AnswerQuote },
    { ModuleSharesAtDates, ModuleSharesAtDates, true, AnswerShares },
    { ModuleBriefQuote, ModuleFinance, true, AnswerQuote },
    { ModuleAllCodes, ModuleAllCodes, false, AnswerAllCodes },
    { ModuleCategories, ModuleComposites, false, AnswerBlocks },
    { ModuleSpreadSet, ModuleSpreadSet, false, AnswerSpreadSet },
    { ModuleSpreadBatches, ModuleSpreadBatches, false, AnswerSpreadBatches },
    { ModuleCodeInMarkets, ModuleCodeInMarkets, false, AnswerCodeInMarkets },
    { ModuleProfile, ModuleProfile, true, AnswerProfile },
    { ModuleLimitPrices, ModuleLimitPrices, true, AnswerLimitPrices },
    { ModuleProgram, ModuleProgram, false, AnswerProgramState },
    { ModuleCursor, ModuleCursor, false, AnswerCursorData },
    { ModuleActiveInstrument, ModuleActiveInstrument, false, AnswerActiveInstrument },
    { ModuleIndexOfCode, ModuleIndexOfCode, false, AnswerIndexOfCode },
    { ModuleCodeOfIndex, ModuleCodeOfIndex, false, AnswerCodeOfIndex },
    { ModuleAccount, ModuleAccount, false, AnswerAccountState },
    { ModuleWindows, ModuleWindows, false, AnswerWindowPlaces },
    { ModuleElapsedMinutes, ModuleElapsedMinutes, true, AnswerElapsedMinutes },
    { ModuleTicket, ModuleTicket, false, AnswerTicket },
    { ModuleReserved, ModuleReserved, false, AnswerReserved },
    { ModuleSignOnText, ModuleSignOnText, false, AnswerSignOnText },
    { ModuleDividends, ModuleDividends, true, AnswerDividends },
    { ModuleIsFed, ModuleIsFed, true, AnswerIsFed },
    { ModulePageTurns, ModulePageTurns, false, AnswerPageTurns },
    { ModuleMarketDay, ModuleMarketDay, false, AnswerMarketDay },
    { ModuleQuoteTime, ModuleQuoteTime, true, AnswerQuoteTime },
};

} // namespace

long OnModuleDataRequest(char* code, short market, short dataType, void* buffer, short count, tag_NTime from, tag_NTime to,
    unsigned char flag, unsigned long param)
{
    const auto answer = std::find_if(
        std::begin(answers), std::end(answers), [dataType](const Answer& one) { return dataType >= one.first && dataType <= one.last; });
    const bool isKnown = answer != std::end(answers);
    // At most 20 characters are looked at, so a code that fills its field needs no terminating
    // zero.
    const std::string_view asked = code ? std::string_view(code, strnlen(code, 20)) : std::string_view();
    const CodeRecord* record = g_stockTable->FindCodeRecord(asked, market);
    // A type without an entry still tells whether the instrument exists: 0 if it does, -1 if not.
    if (!isKnown)
        return record ? 0 : -1;
    if (answer->needsInstrument && !record)
        return -1;
    return answer->give({ record, asked, dataType, static_cast<char*>(buffer), count, DateOf(from), DateOf(to), flag, param });
}
