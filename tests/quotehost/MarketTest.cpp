/*
 * Checks the generated market against itself, so that no prices have to be stored here as expected
 * results. Most tests take the shared SmallMarket, turn a date into a day number with its
 * calendar, and walk through All(), asking HistoryOf for the bars up to that day. CDayPath then
 * breaks a bar down into minutes and trades, whose sums must give the bar again. Other tests
 * compare related instruments, or a second market with the same seed and a later date. Counters
 * such as pairs or changed make a test fail when its loop met nothing to check.
 */
#include "quotehost/Finance.h"
#include "tests/quotehost/SmallMarket.h"

#include <gtest/gtest.h>

#include <cmath>

TEST(Market, HoldsEveryDayWithinItsLimits)
{
    const auto& market = SmallMarket();
    const int last = market.Calendar().DayOf(20261224);
    // Both counts are checked at the end, as the assertions in the loop would also hold for a
    // market with no bars, or for one whose prices never came near a limit.
    int atLimit = 0, bars = 0;
    for (const auto& it : market.All()) {
        int before = 0;
        for (const auto& bar : market.HistoryOf(it, last).bars) {
            ASSERT_LE(bar.low, std::min(bar.open, bar.close)) << it.code << " day " << bar.day;
            ASSERT_GE(bar.high, std::max(bar.open, bar.close)) << it.code << " day " << bar.day;
            ASSERT_GT(bar.low, 0) << it.code;
            // LimitOn is asked with true for the highest price of the day and with false for the
            // lowest. Other kinds of instruments are left out of this comparison.
            if (it.kind == InstrumentKind::Share || it.kind == InstrumentKind::Warrant) {
                ASSERT_LE(bar.high, CMarket::LimitOn(it, bar, true)) << it.code << " day " << bar.day;
                ASSERT_GE(bar.low, CMarket::LimitOn(it, bar, false)) << it.code << " day " << bar.day;
                atLimit += bar.close == CMarket::LimitOn(it, bar, true);
            }
            before = bar.close;
            ++bars;
        }
        // before is still 0 when the history has no bars, and that is allowed for an instrument
        // that isn't listed on the last day.
        ASSERT_TRUE(before > 0 || !market.IsListed(it, last)) << it.code;
    }
    EXPECT_GT(atLimit, 10);
    EXPECT_GT(bars, 100000);
}

TEST(Market, DayIsTheSumOfItsMinutesAndMinutesOfTheirTrades)
{
    const auto& market = SmallMarket();
    const int last = market.Calendar().DayOf(20261224);
    for (const auto& it : market.All()) {
        const auto history = market.HistoryOf(it, last);
        if (history.bars.empty() || it.IsOpenFund())
            continue;
        const auto& bar = history.bars.back();
        const CDayPath path(market, it, bar);
        // The extremes start where the first minute replaces both of them: prices are above 0 and
        // below INT32_MAX.
        int high = 0, low = INT32_MAX;
        std::uint64_t volume = 0;
        double amount = 0;
        for (int i = 0; i < std::ssize(path.Minutes()); ++i) {
            const auto& minute = path.Minute(i);
            high = std::max(high, minute.high);
            low = std::min(low, minute.low);
            volume += minute.volume;
            amount += minute.amount;
            std::uint64_t traded = 0;
            const auto trades = path.TradesOf(i);
            for (const auto& trade : trades) {
                traded += trade.volume;
                ASSERT_TRUE(trade.price >= minute.low && trade.price <= minute.high) << it.code << " minute " << i;
            }
            // A minute without trades must have a volume of 0, as traded then stays 0. Its close
            // has no trade to be compared with, hence the condition below.
            ASSERT_EQ(traded, minute.volume) << it.code << " minute " << i;
            if (!trades.empty()) {
                ASSERT_EQ(trades.back().price, minute.close) << it.code << " minute " << i;
            }
        }
        EXPECT_EQ(path.Minutes().back().close, bar.close) << it.code;
        EXPECT_EQ(high, bar.high) << it.code;
        EXPECT_EQ(low, bar.low) << it.code;
        EXPECT_EQ(volume, bar.volume) << it.code;
        // Amounts are sums of doubles, so they may differ by rounding, here by a billionth of the
        // day's amount. Prices and volumes are whole numbers and must match exactly.
        EXPECT_NEAR(amount, bar.amount, bar.amount * 1e-9) << it.code;
    }
}

// Also for a share's first day, which ends at its limit, and for cheap ones whose day has two prices.
TEST(Market, WhatADayOfTradesWasWorthIsWhatItsBarKeeps)
{
    const auto& market = SmallMarket();
    const int last = market.Calendar().DayOf(20261224);
    constexpr int days = 40;
    for (const auto& it : market.All()) {
        if (it.IsExtended() || it.IsOpenFund())
            continue;
        const auto bars = market.HistoryOf(it, last).bars;
        const size_t step = it.isNew ? 1 : 8;
        // New instruments are checked on all their days, others on every eighth of the last 40:
        // with 300 bars these are 260, 268, 276, 284 and 292. The inner minimum keeps the unsigned
        // subtraction from wrapping when there are fewer than 40 bars.
        for (size_t i = bars.size() - std::min<size_t>(bars.size(), it.isNew ? bars.size() : days); i < bars.size(); i += step) {
            CDayPath path(market, it, bars[i]);
            path.CountTrades();
            double amount = 0;
            for (const auto& minute : path.Minutes())
                amount += minute.amount;
            EXPECT_NEAR(amount, bars[i].amount, bars[i].amount * 1e-9) << it.code << " day " << bars[i].day;
        }
    }
}

TEST(Market, HSharesStayNearTheirAShares)
{
    const auto& market = SmallMarket();
    const int last = market.Calendar().DayOf(20261224);
    int pairs = 0;
    for (const auto& it : market.All()) {
        // A negative aShare means that there is no such counterpart; otherwise it is an index into
        // All().
        if (it.aShare < 0)
            continue;
        const auto price = [&](const Instrument& one) { return 1.0 * market.HistoryOf(one, last).bars.back().close / one.divisor; };
        // Both prices are first divided by their own divisor, as they are kept in whole units.
        // With 10 for the A share and 10 for the other one the premium is 10 / 8.7 - 1, about
        // 0.15.
        const double premium = price(market.All()[static_cast<size_t>(it.aShare)]) / (price(it) * 0.87) - 1;
        EXPECT_GT(premium, -0.4) << it.code;
        EXPECT_LT(premium, 1.2) << it.code;
        ++pairs;
    }
    EXPECT_GT(pairs, 0);
}

TEST(Market, WarrantsFollowWhatTheyAreWrittenOn)
{
    const auto& market = SmallMarket();
    const int last = market.Calendar().DayOf(SmallMarketDate);
    int onIndex = 0, onShare = 0, onMainland = 0;
    for (const Instrument& it : market.All()) {
        if (!it.IsWarrant())
            continue;
        const Instrument& underlying = market.All()[static_cast<size_t>(it.underlying)];
        const bool isOfHongKong = it.kind == InstrumentKind::HongKongWarrant;
        ++(underlying.IsIndex() ? onIndex : isOfHongKong ? onShare : onMainland);
        const auto days = market.HistoryOf(underlying, last).bars, bars = market.HistoryOf(it, last).bars;
        // Bars of the underlying are taken to follow each other without a gap in day numbers: if
        // they begin at day 100 and the warrant was listed on day 130, its first day is element
        // 30. From there day[i] and bars[i] are the same day, which the assertion on bars.front()
        // secures for the warrant's side.
        const DayBar* day = &days[static_cast<size_t>(it.listedDay - days.front().day)];
        EXPECT_NEAR(it.strike, static_cast<double>(day->close) / underlying.divisor, it.strike * (isOfHongKong ? 0.15 : 0.7)) << it.code;
        ASSERT_EQ(bars.front().day, it.listedDay) << it.code;
        // A put has 认沽 in its name and must move against its underlying, so its sign is turned.
        const int way = it.name.find("认沽") == std::string::npos ? 1 : -1;
        for (size_t i = 1; i < bars.size(); ++i) {
            if (it.HasLimits() && bars[i - 1].close == bars[i - 1].highest)
                continue; // it still has to catch up
            // The product is negative only if the warrant went the wrong way. For a put whose
            // underlying gained 5 while it lost 2 it is 5 * -1 * -2 = 10. A price that stood still
            // gives 0 and passes.
            EXPECT_GE((day[i].close - day[i].reference) * way * (bars[i].close - bars[i - 1].close), 0) << it.code << " " << i;
        }
    }
    EXPECT_GT(onMainland, 0);
    EXPECT_GT(onIndex, 0);
    EXPECT_GT(onShare, 0);
}

// Terminals fetch them anew only when their version is another one.
TEST(Market, NewTermsOfAWarrantHaveANewVersion)
{
    const auto& market = SmallMarket();
    int changed = 0;
    for (const Instrument& it : market.All()) {
        if (it.kind != InstrumentKind::Warrant)
            continue;
        const Instrument& share = market.All()[static_cast<size_t>(it.underlying)];
        for (const CapitalChange& change : market.HistoryOf(share, market.Calendar().DayOf(SmallMarketDate)).changes) {
            const int day = change.day;
            // Changes up to the listing day can't alter terms that terminals already hold, and
            // many a change may leave the strike as it was. What remains are days on which the
            // strike differs from the day before.
            if (day <= it.listedDay || market.TermsOf(it, day).strike == market.TermsOf(it, day - 1).strike)
                continue;
            EXPECT_NE(FinanceVersion(market, it, day, 0), FinanceVersion(market, it, day - 1, 0)) << it.code << " day " << day;
            ++changed;
        }
    }
    EXPECT_GT(changed, 0);
}

// A terminal keeps what it has, and the host is started again in another year.
TEST(Market, ItsInstrumentsAndTheirPastAreTheSameInAnyYear)
{
    // Seed and size are those of a small market; the date is what differs, so differences found
    // below come from the date.
    const CMarket later({ .seed = 7, .isSmall = true, .date = 20270104 });
    const int last = SmallMarketDay().Day();
    for (const Instrument& it : SmallMarket().All()) {
        const Instrument* then = later.Find(it.market, it.code);
        // Futures may be gone by the later date, as their contracts end. For other kinds a missing
        // instrument is a failure.
        if (!then) {
            EXPECT_EQ(it.kind, InstrumentKind::Future) << it.code << " hasn't ended";
            continue;
        }
        EXPECT_EQ(std::tie(then->name, then->listingDate, then->strike), std::tie(it.name, it.listingDate, it.strike)) << it.code;
        // The same day number is used for both markets, so their calendars must number the days
        // alike.
        const auto bars = SmallMarket().HistoryOf(it, last).bars, barsThen = later.HistoryOf(*then, last).bars;
        // This has to stop the test, since the loop below uses one index for both lists.
        ASSERT_EQ(barsThen.size(), bars.size()) << it.code;
        for (size_t i = 0; i < bars.size(); ++i)
            ASSERT_EQ(std::tie(barsThen[i].close, barsThen[i].volume), std::tie(bars[i].close, bars[i].volume)) << it.code << " " << i;
    }
}

TEST(Market, DividendsArePaidAsTheyWereAnnounced)
{
    const auto& market = SmallMarket();
    int announced = 0;
    for (const int date : { 20260520, 20260615, 20261210 }) {
        const int today = market.Calendar().DayOf(date);
        for (const auto& it : market.All()) {
            for (const CapitalChange& told : market.HistoryOf(it, today).announced) {
                EXPECT_GT(told.day, today);
                // A history ends at the day it is asked for, so the later one is taken 20 days
                // after the announced day, where the announcement must have become a change on
                // that very day.
                const auto paid = market.HistoryOf(it, told.day + 20).changes;
                const auto found = std::ranges::find(paid, told.day, &CapitalChange::day);
                // Must be an assertion that ends the test, as found is dereferenced in the next
                // line.
                ASSERT_NE(found, paid.end()) << it.code;
                EXPECT_TRUE(std::ranges::equal(found->values, told.values)) << it.code;
                ++announced;
            }
        }
    }
    EXPECT_GT(announced, 0);
}

// Whoever held a fund over the night holds as much money in the morning, in more units or in fewer.
TEST(Market, ASplitTakesNothingFromWhoHoldsTheFund)
{
    const auto& market = SmallMarket();
    // The number is how many units one old unit becomes: 2 for a split, 0.5 when two are merged
    // into one.
    for (const auto& [code, units] : { std::pair("159919", 2.0), { "159937", 0.5 } }) {
        const Instrument& fund = *market.Find(0, code);
        const History history = market.HistoryOf(fund, SmallMarketDay().Day());
        // One event is kept as two changes, first the ratio and then the number of units before
        // and after it. Both are read by their position below.
        ASSERT_EQ(history.changes.size(), 2u) << code;
        const CapitalChange &split = history.changes[0], &capital = history.changes[1];
        EXPECT_EQ(split.values[2], units);
        // day[-1] is read below, so the split must not fall on the fund's first bar.
        const auto day = std::ranges::find(history.bars, split.day, &DayBar::day);
        // Reference prices are whole numbers, and rounding one by up to 1 moves the product by up
        // to units. From a close of 3001 with 2 units a reference of 1500 gives 3000, which is
        // near enough.
        EXPECT_NEAR(day->reference * units, day[-1].close, units) << code;
        EXPECT_EQ(day->totalShares, day[-1].totalShares * units) << code;
        EXPECT_EQ(capital.values[1], day[-1].totalShares) << code;
        EXPECT_EQ(capital.values[3], day->totalShares) << code;
        EXPECT_NEAR(day->close, day->reference, day->reference * 0.1) << code;
    }
}

TEST(Market, CandlesHaveShadows)
{
    for (auto [number, code] : { std::pair { 1, "999999" }, { 0, "399001" }, { 47, "IFL0" }, { 30, "CUL9" }, { 1, "600000" } }) {
        double bodies = 0, ranges = 0;
        // Bodies and ranges are summed before they are divided, so a day without any movement
        // can't cause a division by zero. A candle from 100 to 106 with a range from 95 to 107
        // would count 6 against 12.
        for (const auto& bar : SmallMarket().HistoryOf(*SmallMarket().Find(number, code), SmallMarketDay().Day()).bars)
            bodies += std::abs(bar.close - bar.open), ranges += bar.high - bar.low;
        EXPECT_LT(bodies / ranges, 0.6) << code;
    }
}

TEST(Market, IndexFollowsItsMembers)
{
    const auto& market = SmallMarket();
    const int last = market.Calendar().DayOf(20261224);
    const auto& index = *market.Find(1, "999999");
    const auto bars = market.HistoryOf(index, last).bars;
    double before = 0, now = 0;
    int rising = 0;
    for (int number : market.MembersOf(index)) {
        const auto& it = market.All()[static_cast<size_t>(number)];
        const auto history = market.HistoryOf(it, last);
        // Members listed for less than about eleven days are left out of both sums and of the
        // rising count, so the index must leave them out too.
        if (!market.IsListed(it, last - 11))
            continue;
        const auto& bar = history.bars.back();
        // Each member weighs by its price times its total shares. Both sums use today's number of
        // shares, so that a change of capital alone doesn't move the ratio.
        before += static_cast<double>(bar.reference) / it.divisor * bar.totalShares;
        now += static_cast<double>(bar.close) / it.divisor * bar.totalShares;
        rising += bar.close > bar.reference;
    }
    EXPECT_NEAR(static_cast<double>(bars.back().close) / bars.back().reference, now / before, 1e-4);
    EXPECT_EQ(bars.back().rising, rising);
    // The index is listed under two codes, and both must close alike.
    EXPECT_EQ(market.HistoryOf(*market.Find(1, "000001"), last).bars.back().close, bars.back().close);
}

// Also from minute to minute: the chart of an index and the counts of its rising members tell the same story.
TEST(Market, IndexMovesWithItsMembersAllDay)
{
    const auto& market = SmallMarket();
    const auto& day = SmallMarketDay();
    const auto& index = *day.Find(1, "999999");
    double distance = 0;
    for (int i = 0; i < StockHours.Minutes(); ++i) {
        double now = 0, before = 0;
        // Find gives null for a member that isn't part of this day; it then counts neither now nor
        // before.
        for (int number : market.MembersOf(index.Of()))
            if (const auto* member = day.Find(number))
                now += static_cast<double>(member->Path().Minute(i).close) * member->Bar().totalShares,
                    before += static_cast<double>(member->Bar().reference) * member->Bar().totalShares;
        // The distance is between two ratios to the reference, so 0.003 means that the chart may
        // be off by 0.3 percent on the average of all minutes, though more in a single one.
        distance += std::fabs(now / before - static_cast<double>(index.Path().Minute(i).close) / index.Bar().reference);
    }
    EXPECT_LT(distance / StockHours.Minutes(), 0.003);
}
