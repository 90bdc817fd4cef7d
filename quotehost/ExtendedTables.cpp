/*
 * Builds the tables that describe the extended markets: the markets themselves, their trading
 * hours and their codes. Markets come from a fixed list, whether or not they have instruments,
 * while codes and hours come from the day's instruments. Each code refers to its hours by their
 * place in the list of times, so that list may only grow at its end while codes are added. The
 * counts in the header are taken once both lists are complete.
 */
#include "quotehost/ExtendedTables.h"

#include "platform/base/Text.h"

namespace
{

struct MarketPlan
{
    std::uint8_t number;
    const char* name;
    const char* shortCode;
    std::uint8_t decimals;
};
// In the order in which they are shown. Contracts in whole numbers take the decimals of their market.
constexpr MarketPlan markets[] = {
    { 47, "中金所期货", "CZ", 1 },
    { 28, "郑州商品", "QZ", 0 },
    { 29, "大连商品", "QD", 0 },
    { 30, "上海期货", "QS", 0 },
    { 27, "香港指数", "FH", 2 },
    { 31, "香港主板", "KH", 3 },
    { 48, "香港创业板", "KG", 3 },
    { 32, "香港权证", "KR", 3 },
    { 33, "开放式基金", "FU", 4 },
    { 34, "货币型基金", "FB", 3 },
    { 10, "基本汇率", "FE", 4 },
    { 12, "国际指数", "WI", 2 },
};

DsTimeRecord TimesOf(std::uint8_t market, const TradingHours& hours, std::uint32_t key)
{
    DsTimeRecord record {};
    record.market = market;
    record.key = key;
    for (int i = 0; i < 4; ++i) {
        record.open[i] = static_cast<std::int16_t>(hours.sessions[i].open);
        record.close[i] = static_cast<std::int16_t>(hours.sessions[i].close);
    }
    // In the evening the day before ends when the opening auction begins.
    record.firstMinute = static_cast<std::int16_t>(hours.RunsPastMidnight() ? NightBegins / 60 : hours.Open());
    record.lastMinute = static_cast<std::int16_t>(hours.Close());
    return record;
}

} // namespace

ExtendedTables ExtendedTablesOf(const CTradingDay& day)
{
    ExtendedTables tables {};
    for (const auto& plan : markets) {
        DsMarketRecord record {};
        text::SetField(record.name, plan.name);
        record.market = plan.number;
        text::SetField(record.shortCode, plan.shortCode);
        record.decimals = plan.decimals;
        tables.markets.push_back(record);
    }
    for (const auto& one : day.Market(2)) {
        const auto& it = one->Of();
        // Instruments of one market with the same hours share a record. The same hours in another
        // market get a record of their own, as the market is part of it.
        const auto key = static_cast<std::uint32_t>(it.timeRecord + 1);
        auto time =
            std::ranges::find_if(tables.times, [&](const DsTimeRecord& known) { return known.market == it.market && known.key == key; });
        if (time == tables.times.end())
            time = tables.times.insert(time, TimesOf(it.market, ExtendedHours()[static_cast<size_t>(it.timeRecord)], key));
        DsCodeRecord row {};
        row.kind = static_cast<std::uint8_t>(it.classNumber);
        row.market = it.market;
        row.decimals = static_cast<std::uint8_t>(it.decimals);
        text::SetField(row.code, it.code);
        text::SetField(row.name, it.name);
        row.lotSize = static_cast<float>(it.ToldLotSize());
        row.amountFactor = 1;
        // The place in the list built here, not the instrument's own number: hours number 7 that
        // are met first get place 0.
        row.timeRecord = static_cast<std::int16_t>(time - tables.times.begin());
        row.multiplier = it.multiplier;
        // In hundredths, and only for instruments with a limit: a tick of 20 at a divisor of 100
        // gives 20.
        row.firstRatio = static_cast<std::int16_t>(it.limit > 0 ? it.tick * 100 / it.divisor : 0); // the step of the price
        row.secondRatio = static_cast<std::int8_t>(it.limit);
        tables.codes.push_back(row);
    }
    text::SetField(tables.header.host, "localhost");
    tables.header.codeVersion = day.Date();
    tables.header.timeVersion = 1;
    tables.header.codeCount = static_cast<std::int32_t>(tables.codes.size());
    tables.header.timeCount = static_cast<std::int32_t>(tables.times.size());
    return tables;
}
