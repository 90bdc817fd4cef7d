/*
 * Builds a small stock table in a test's own folder: it fixes the host's day and the clock, writes
 * ten codes of two markets and loads them. The static helpers make records in memory, and a test
 * writes those it needs after construction, then reads them back through the table. The day and
 * the clock are global state, so the constructor must set them before the load, and a later market
 * sets them anew.
 */
#pragma once

// A stock table of a few instruments, after the close of a day, with what tests of its history need.

#include "data/store/history/BarFiles.h"
#include "data/store/settings/GlobalState.h"
#include "data/store/LinkState.h"
#include "data/store/own/LocalCodeStore.h"
#include "data/store/table/TradingTime.h"
#include "modules/utilkit/Blowfish.h"
#include "platform/base/Base.h"
#include "tests/data/store/TableFolder.h"

#include <gtest/gtest.h>

// Compares bytes, not numbers: a float field may carry the bits of an integer, and two such
// patterns must not pass as equal through rounding, nor differ for being NaN.
inline bool operator==(const DayRecord& a, const DayRecord& b) { return std::memcmp(&a, &b, sizeof a) == 0; }

class CSmallMarket : public CTableFolder
{
public:
    explicit CSmallMarket(int hostToday = Today)
    {
        g_nHostToday = hostToday;
        // Sixteen hours past the start of the day, in milliseconds; the 64-bit start keeps the
        // product from overflowing an int.
        clocks::SetForTest((std::int64_t { DateToCTime(hostToday) } + 16 * 3600) * 1000);
        WriteCodes({ { 0, "000001" }, { 0, "000002" }, { 0, "131800" }, { 0, "159915" }, { 0, "200002" }, { 0, "399001" }, { 1, "000001" },
            { 1, "600000" }, { 1, "600036" }, { 1, "900901" } });
        EXPECT_TRUE(Load());
    }

    // One event: market, code, date, category and its four values.
    struct Change
    {
        int market;
        const char* code;
        int date;
        int category;
        float values[4];
    };
    static std::string CapitalChanges(const std::vector<Change>& changes) // the whole file
    {
        std::string bytes = BytesOf(static_cast<std::int32_t>(changes.size()));
        for (const Change& change : changes) {
            GbbqRecord record {};
            record.market = static_cast<std::uint8_t>(change.market);
            text::SetField(record.code, change.code);
            record.date = change.date;
            record.category = static_cast<std::uint8_t>(change.category);
            std::memcpy(record.values, change.values, sizeof change.values);
            // Each record is enciphered by itself and only over its first GbbqEncipheredBytes, so
            // the fields must be filled before this step. The count in front stays plain.
            CBlowfish("518846195530", 12).Encrypt(&record, GbbqEncipheredBytes);
            bytes += BytesOf(record);
        }
        return bytes;
    }
    void WriteCapitalChanges(const std::vector<Change>& changes) { Write("hq_cache\\gbbq", CapitalChanges(changes)); }

    static DayRecord Bar(int date, float price, std::uint32_t volume = 1000)
    {
        DayRecord bar {};
        bar.date = date;
        bar.open = bar.high = bar.low = bar.close = price;
        bar.amount = price * static_cast<float>(volume);
        bar.volume = volume;
        return bar;
    }

    // Bars of every weekday from one date to another; the price rises by a hundredth a day.
    static std::vector<DayRecord> Bars(int first, int last, float price = 10)
    {
        std::vector<DayRecord> bars;
        // Weekends are stepped over, so 20120604 to 20120612 gives seven bars, priced 10.00 to
        // 10.06. A last date before the first gives none.
        for (int date = first; date <= last; date = NextWorkdayDate(date))
            bars.push_back(Bar(date, price + static_cast<float>(bars.size()) / 100));
        return bars;
    }
};

// An index of one's own and one of its members.
inline CompositeCodeRecord Composite(int weighting, int baseDate)
{
    CompositeCodeRecord record {};
    text::SetField(record.code, "393001");
    text::SetField(record.name, "Mine");
    record.weighting = static_cast<std::int16_t>(weighting);
    record.baseDate = baseDate;
    record.baseValue = 1000;
    return record;
}
inline CompositeMemberRecord Member(int market, const char* code)
{
    CompositeMemberRecord member {};
    member.market = static_cast<std::int16_t>(market);
    text::SetField(member.code, code);
    return member;
}

inline std::vector<int> DatesOf(std::span<const DayRecord> bars)
{
    std::vector<int> dates;
    for (const DayRecord& bar : bars)
        dates.push_back(bar.date);
    return dates;
}
