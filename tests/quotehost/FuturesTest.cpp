/*
 * Checks that the made-up futures agree with themselves wherever the same fact is told twice.
 * QuoteOf reads the shared small market day, and the tests compare continuous series with month
 * contracts, months with their index, trades with open interest, and quotes with day and minute
 * bars. The last test needs no market: it checks how a trade's change of interest survives being
 * sent as a per mille.
 */
#include "data/records/FuturesTrades.h"
#include "quotehost/Bars.h"
#include "tests/quotehost/SmallMarket.h"

#include <gtest/gtest.h>

#include <bit>
#include <cmath>

namespace
{

struct Product
{
    int market;
    std::string code;
    std::vector<std::string> months; // on the market's date
};
// The months must be complete and begin with the nearest: the first two are taken for L0 and L1,
// and the sum over all of them is compared with L9.
const Product products[] = {
    { 47, "IF", { "2701", "2702", "2703", "2706" } },
    { 30, "CU", { "2701", "2702", "2703", "2704", "2705", "2706", "2707", "2708" } },
    { 29, "M", { "2701", "2702", "2703", "2704", "2705", "2706", "2707", "2708" } },
};
// The first moment lies within a minute, the second on a full one, and the third takes the
// finished day.
constexpr int moments[] = { SecondOf(10, 2, 20), SecondOf(14, 10), EndOfDay };

// The result of Find is dereferenced at once, so the product and series must exist in the small
// market.
QuoteRecord QuoteOf(const Product& product, const std::string& series, int second)
{
    return SmallMarketDay().QuoteAt(*SmallMarketDay().Find(product.market, product.code + series), second);
}

} // namespace

TEST(Futures, ContinuousSeriesAreMonthContracts)
{
    for (const auto& product : products)
        for (int second : moments) {
            // The busiest month is chosen by the volume of the whole day even for the earlier
            // moments, so L4 and L8 must not change their contract during the day.
            const auto busiest =
                std::ranges::max(product.months, {}, [&](const auto& month) { return int { QuoteOf(product, month, EndOfDay).volume }; });
            for (const auto& [series, month] :
                { std::pair { "L0", product.months[0] }, { "L1", product.months[1] }, { "L4", busiest }, { "L8", busiest } }) {
                const auto quote = QuoteOf(product, series, second), same = QuoteOf(product, month, second);
                // Comparing the raw bytes covers the whole record, so a field added to QuoteRecord
                // is checked as well.
                EXPECT_EQ(std::memcmp(&quote, &same, sizeof quote), 0) << product.code << series << " at " << second;
            }
        }
}

TEST(Futures, AMonthIsNoOlderThanItsContract)
{
    const auto firstDate = [](int market, const char* code) {
        const CMarket& all = SmallMarket();
        return all.Calendar().DateOf(all.HistoryOf(*all.Find(market, code), SmallMarketDay().Day()).bars.front().day);
    };
    EXPECT_EQ(firstDate(47, "IF2701"), 20261123); // the Monday after the third Friday
    EXPECT_EQ(firstDate(47, "IF2703"), 20260720); // a quarter's end comes earlier
    // Eight months are listed at a time: the eight that end with 2701 begin with 2606, so this
    // contract enters in the middle of May 2026.
    EXPECT_EQ(firstDate(30, "CU2701"), 20260518);
    // The continuous series outlives its contracts and reaches back to the first day of the
    // calendar.
    EXPECT_EQ(firstDate(30, "CUL0"), CTradingCalendar::FirstDate);
}

TEST(Futures, MonthsMoveTogetherAndAddUpToTheirIndex)
{
    for (const auto& product : products)
        for (int second : moments) {
            const auto index = QuoteOf(product, "L9", second);
            double volume = 0, interest = 0;
            for (const auto& month : product.months) {
                const auto quote = QuoteOf(product, month, second);
                volume += quote.volume;
                interest += quote.openInterest;
                // Comparing the ratio to the previous close, not the price, lets months at
                // different price levels be measured against one index.
                EXPECT_NEAR(quote.last / quote.prevClose, index.last / index.prevClose, 0.003) << product.code << month << " at " << second;
            }
            // At the end of the day the allowance is 0, so the sums must match exactly; earlier
            // they may differ by 2 percent.
            const double within = second == EndOfDay ? 0 : 0.02; // within a minute each has its own trades
            EXPECT_NEAR(index.volume, volume, volume * within) << product.code << " at " << second;
            EXPECT_NEAR(index.openInterest, interest, interest * within) << product.code << " at " << second;
        }
}

TEST(Futures, ThePremiumIsWhatAContractCostsAboveItsIndex)
{
    const CTradingDay& day = SmallMarketDay();
    for (int second : moments) {
        const double above = QuoteOf(products[0], "2703", second).last - day.QuoteAt(*day.Find(1, "000300"), second).last;
        EXPECT_NEAR(float { day.ExtraAt(*day.Find(47, "IF2703"), second).premium }, above, 0.005) << second;
    }
}

// Files are made on one date, and the host runs on another.
TEST(Futures, PastDoesNotDependOnTheDateOfTheMarket)
{
    const CMarket later({ .seed = 7, .isSmall = true, .date = 20270120 });
    const int day = SmallMarketDay().Day();
    for (const char* code : { "CUL0", "CUL9", "CU2703" }) {
        // Both histories are asked for up to the same day, so their last bars describe the same
        // date although one market runs on into January. By then L0 may stand for another month,
        // which must not alter what it was on this day.
        const auto now = SmallMarket().HistoryOf(*SmallMarket().Find(30, code), day).bars.back(),
                   then = later.HistoryOf(*later.Find(30, code), day).bars.back();
        EXPECT_EQ(std::tie(now.close, now.volume, now.openInterest), std::tie(then.close, then.volume, then.openInterest)) << code;
    }
}

TEST(Futures, OpenInterestIsWhatTheTradesOpenedAndClosed)
{
    const auto& today = SmallMarketDay();
    for (const auto& day : today.Market(2)) {
        const auto& it = day->Of();
        if (it.kind != InstrumentKind::Future)
            continue;
        for (int second : moments) {
            const auto quote = today.QuoteAt(*day, second);
            const auto extra = today.ExtraAt(*day, second);
            const auto trades = day->TradesAt(second);
            int change = 0;
            for (const auto& trade : trades) {
                // A trade can open or close no more interest than it has volume.
                ASSERT_LE(std::abs(trade.interestChange), static_cast<int>(trade.volume)) << it.code;
                change += trade.interestChange;
            }
            ASSERT_EQ(quote.openInterest - extra.prevOpenInterest, change) << it.code;
            ASSERT_EQ(int { quote.interestChange }, trades.back().interestChange) << it.code;

            // Buyers either open longs or close shorts, and both views of the change must agree.
            // With 5 longs opened, 2 closed, 6 shorts opened and 3 closed, buyers have 5 + 3 = 8
            // and the change is 5 - 2 = 6 - 3 = 3. Where countedSides is 2, volume and change are
            // told as 16 and 6, but openedVolume stays 11.
            const int longsOpened = extra.longsOpened, longsClosed = extra.longsClosed;
            const int shortsOpened = extra.shortsOpened, shortsClosed = extra.shortsClosed;
            ASSERT_EQ(longsOpened + shortsOpened, int { quote.openedVolume }) << it.code;
            ASSERT_EQ((longsOpened + shortsClosed) * it.countedSides, int { quote.volume }) << it.code;
            ASSERT_EQ((longsOpened - longsClosed) * it.countedSides, change) << it.code;
            ASSERT_EQ((shortsOpened - shortsClosed) * it.countedSides, change) << it.code;
        }
        const auto bars = SmallMarket().HistoryOf(it, today.Day()).bars;
        const auto closed = today.QuoteAt(*day, EndOfDay);
        EXPECT_EQ(int { closed.openInterest }, bars.back().openInterest) << it.code;
        // The day record keeps the settlement as the bits of a float in tailWord, so the bits are
        // compared and no rounding is forgiven.
        EXPECT_EQ(std::bit_cast<std::uint32_t>(float { closed.settlement }), DayBarOf(SmallMarket(), it, bars.back()).tailWord)
            << it.code << " settles at one price in the evening and at another for the next day";
        EXPECT_EQ(day->Bar().interestBefore, bars[bars.size() - 2].openInterest) << it.code;

        const auto minuteBars = MinuteBarsOf(it, day->Path(), today.Date(), day->Path().Minutes(), 5);
        // For futures the amount field of a minute bar carries the open interest as the bits of an
        // integer; read as a float it would mean nothing.
        EXPECT_EQ(std::bit_cast<int>(float { minuteBars.back().amount }), bars.back().openInterest) << it.code;
        const auto minutes = day->Path().Minutes();
        // Interest has to move both ways within the day, not drift steadily to its final value.
        EXPECT_GT(std::ranges::count_if(minutes, [](const auto& minute) { return minute.interestChange > 0; }), 5) << it.code;
        EXPECT_GT(std::ranges::count_if(minutes, [](const auto& minute) { return minute.interestChange < 0; }), 5) << it.code;
    }
}

// Terminals work the closed sides out of the per mille and name the trade by them.
TEST(Futures, NatureOfATradeFitsItsChangeOfInterest)
{
    for (int contracts : { 1, 2, 7, 333, 500, 4001 })
        for (int change : { -contracts, 1 - contracts, -1, 0, 1, contracts - 1, contracts }) {
            // The per mille is of both sides, twice the contracts, and the division rounds down.
            // With 4001 contracts and a change of 1, 500 would read as 4001 closed and no change,
            // while 499 reads as 3992 closed and a change of 9. The exact change is lost, so only
            // its sign and the two extremes are required to survive.
            const int closed = ClosingPerMille(contracts, change) * 2 * contracts / 1000;
            const int read = contracts - closed;
            EXPECT_TRUE((read <=> 0) == (change <=> 0)) << change << " of " << contracts;
            EXPECT_EQ(read == contracts, change == contracts) << change << " of " << contracts;
            EXPECT_EQ(read == -contracts, change == -contracts) << change << " of " << contracts;
        }
}
