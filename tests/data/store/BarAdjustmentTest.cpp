/*
 * Checks how series of price bars are rewritten around cash dividends, bonus and rights shares,
 * splits and fund payouts. The tests build bars by hand, let the adjusting functions change them
 * in place, and compare the results with prices worked out beforehand. Forward adjustment keeps
 * the prices after an event and moves the earlier ones to their level; backward keeps the earlier
 * ones and moves the later. The series argument carries the bars with the inclusive indexes of the
 * first and last bar looked at. The later tests turn to weekly bars, where one bar can hold prices
 * from both sides of an event.
 */
#include "data/store/history/BarAdjustment.h"
#include "tests/data/store/SmallMarket.h"

namespace
{

// The values count per 10 shares in category 1: a is cash, b the price of a rights share, c the
// bonus shares, d the rights shares. Category 11 uses c alone, as the factor by which the share
// count grows.
GbbqRecord Event(int date, int category, float a, float b, float c, float d)
{
    GbbqRecord event {};
    event.date = date;
    event.category = static_cast<std::uint8_t>(category);
    event.values[0] = a;
    event.values[1] = b;
    event.values[2] = c;
    event.values[3] = d;
    return event;
}

// Only closes are compared here, so a test that cares for open, high, low or volume must check
// them itself.
std::vector<float> Closes(std::span<const DayRecord> bars)
{
    std::vector<float> closes;
    for (const DayRecord& bar : bars)
        closes.push_back(bar.close);
    return closes;
}

// Dates are plain yyyymmdd numbers, so adding days works only while the result stays inside the
// month, as it does here from Monday - 1 to Monday + 3.
constexpr int Monday = 20120604;

} // namespace

TEST(BarAdjustment, EventsMovePricesOnTheirSide)
{
    // Rights, traced: 3 shares at 5 for 10 held at 18 give (180 + 15) / 13 = 15. Backward
    // therefore turns 15 into 15 * 1.3 - 1.5 = 18. Types 3 and 4 move prices in the same
    // directions as 1 and 2.
    const struct
    {
        const char* what;
        GbbqRecord event;
        int type;
        std::vector<float> before;
        std::vector<float> after;
    } cases[] = {
        { "10 yuan for 10 shares, forward", Event(Monday + 1, 1, 10, 0, 0, 0), 1, { 20, 19, 19 }, { 19, 19, 19 } },
        { "the same backward", Event(Monday + 1, 1, 10, 0, 0, 0), 2, { 20, 19, 19 }, { 20, 20, 20 } },
        { "10 for 10", Event(Monday + 2, 1, 0, 0, 10, 0), 3, { 20, 22, 11 }, { 10, 11, 11 } },
        { "3 rights for 10 at 5, backward", Event(Monday + 2, 1, 0, 5, 0, 3), 4, { 18, 18, 15 }, { 18, 18, 18 } },
        { "expansion", Event(Monday + 1, 11, 0, 0, 2, 0), 1, { 20, 10, 10 }, { 10, 10, 10 } },
        { "two become one", Event(Monday + 1, 11, 0, 0, 0.5f, 0), 1, { 20, 40, 40 }, { 40, 40, 40 } },
        { "two become one, backward", Event(Monday + 1, 11, 0, 0, 0.5f, 0), 2, { 20, 40, 40 }, { 20, 20, 20 } },
        { "expansion of 1 is none", Event(Monday + 1, 11, 0, 0, 1, 0), 1, { 20, 10, 10 }, { 20, 10, 10 } },
        { "capital changes don't move prices", Event(Monday + 1, 5, 1, 1, 2, 2), 1, { 20, 10, 10 }, { 20, 10, 10 } },
        { "before the first bar, backward", Event(Monday - 1, 1, 10, 0, 0, 0), 2, { 20, 19, 19 }, { 20, 19, 19 } },
        { "after the last bar", Event(Monday + 3, 1, 10, 0, 0, 0), 1, { 20, 19, 19 }, { 20, 19, 19 } },
        { "damaged: 10 shares become none", Event(Monday + 1, 1, 10, 0, -10, 0), 1, { 20, 19, 19 }, { 20, 19, 19 } },
        { "damaged: no number", Event(Monday + 1, 1, NAN, 0, 0, 0), 2, { 20, 19, 19 }, { 20, 19, 19 } },
    };
    for (const auto& one : cases) {
        std::vector<DayRecord> bars;
        for (float price : one.before)
            bars.push_back(CSmallMarket::Bar(Monday + static_cast<int>(bars.size()), price));
        // The event's day already trades at the new price: an event on Monday + 1 moves only bar 0
        // forward, but bars 1 and 2 backward.
        AdjustDaySeries({ bars, 0, 2 }, { &one.event, 1 }, one.type, PeriodDay, {});
        EXPECT_EQ(Closes(bars), one.after) << one.what;
    }
}

TEST(BarAdjustment, VolumesFollowOnlyWhenAsked)
{
    // Prices go through both events in order: 20 becomes (20 - 0.5) / 2 = 9.75 on Tuesday's level
    // and 4.875 on Wednesday's.
    const GbbqRecord events[] = { Event(Monday + 1, 1, 5, 0, 10, 0), Event(Monday + 2, 11, 0, 0, 2, 0) };
    std::vector<DayRecord> bars { CSmallMarket::Bar(Monday, 20, 100), CSmallMarket::Bar(Monday + 1, 10, 200),
        CSmallMarket::Bar(Monday + 2, 5, 400) };
    AdjustDaySeries({ bars, 0, 2 }, events, AdjustForward, PeriodDay, {});
    EXPECT_EQ(bars[0].volume, 100u);

    // The first call changed the prices of these two bars in place, so they are rebuilt. The last
    // bar lies on the day of the later event and forward adjustment left it alone.
    bars[0] = CSmallMarket::Bar(Monday, 20, 100);
    bars[1] = CSmallMarket::Bar(Monday + 1, 10, 200);
    AdjustDaySeries({ bars, 0, 2 }, events, AdjustForward, PeriodDay, { .volumes = true });
    EXPECT_EQ(bars[0].volume, 400u); // 10 for 10, then halved shares
    // The amount loses the cash paid on the 100 shares traded, 50 in all. 1950 over 400 shares is
    // 4.875, the adjusted price, so amount and volume still agree.
    EXPECT_EQ(bars[0].amount, 2000 - 100 * 0.5f);
    EXPECT_EQ(bars[1].volume, 400u);
    EXPECT_EQ(bars[2].volume, 400u);
}

TEST(BarAdjustment, StartDateLimitsEvents)
{
    // Each event pays 1 a share. The start date itself is included, so the events of 2011 and 2012
    // count and the one of 2010 doesn't: 20 - 2 = 18 forward, 20 + 2 = 22 backward.
    const GbbqRecord events[] = { Event(20100104, 1, 10, 0, 0, 0), Event(20110104, 1, 10, 0, 0, 0), Event(20120104, 1, 10, 0, 0, 0) };
    for (auto [type, first, last] : { std::tuple { AdjustForward, 18.f, 20.f }, std::tuple { AdjustBackward, 20.f, 22.f } }) {
        std::vector<DayRecord> bars { CSmallMarket::Bar(20090105, 20), CSmallMarket::Bar(20100104, 20), CSmallMarket::Bar(20110104, 20),
            CSmallMarket::Bar(20120104, 20) };
        AdjustDaySeries({ bars, 0, 3 }, events, type, PeriodDay, { .mode = 3, .startDate = 20110104 });
        EXPECT_EQ(bars.front().close, first);
        EXPECT_EQ(bars.back().close, last);
    }
}

TEST(BarAdjustment, ABarOfSeveralDaysOpensBeforeTheEventInItsMiddle)
{
    const GbbqRecord event = Event(20120613, 1, 10, 0, 0, 0); // in the middle of the second week
    std::vector<DayRecord> weeks { CSmallMarket::Bar(20120608, 20), CSmallMarket::Bar(20120615, 19), CSmallMarket::Bar(20120622, 19.5f) };
    // Monday and Tuesday traded at 20, before the payment of 1; low and close stay at 19 from the
    // days after it. One shift for the whole bar would put either pair on the wrong level.
    weeks[1].open = weeks[1].high = 20;
    auto forward = weeks;
    AdjustDaySeries({ forward, 0, 2 }, { &event, 1 }, AdjustForward, PeriodWeek, {});
    EXPECT_EQ(forward[0].close, 19);
    EXPECT_EQ(forward[1].open, 19) << "the week opened before the event, at 20";
    EXPECT_EQ(forward[1].high, 19);
    EXPECT_EQ(forward[1].low, 19);
    EXPECT_EQ(forward[1].close, 19);

    auto newest = weeks;
    // The same week as the last bar of the series, with no later bar to follow it, must give the
    // same result.
    AdjustDaySeries({ std::span(newest).first(2), 0, 1 }, { &event, 1 }, AdjustForward, PeriodWeek, {});
    EXPECT_EQ(newest[1].open, 19);
    EXPECT_EQ(newest[1].high, 19);

    // After weeks without trades the first price is one with the event.
    const GbbqRecord doubling = Event(20120613, 1, 0, 0, 10, 0);
    // The earlier bar is halved to 10. The second opened at 10 already, and halving it because the
    // event falls inside its week would give 5.
    std::vector<DayRecord> resumed { CSmallMarket::Bar(20120601, 20), CSmallMarket::Bar(20120615, 10) };
    AdjustDaySeries({ resumed, 0, 1 }, { &doubling, 1 }, AdjustForward, PeriodWeek, {});
    EXPECT_EQ(resumed[0].open, 10);
    EXPECT_EQ(resumed[1].open, 10);

    // The event in the first bar: nobody knows what was before.
    const GbbqRecord friday = Event(20120615, 1, 10, 0, 0, 0);
    // The series now begins with the week that ends on the event's day. Its close is a price with
    // the event, so backward still adds 1 to both closes, unlike an event dated before the first
    // bar.
    auto backward = std::vector(weeks.begin() + 1, weeks.end());
    AdjustDaySeries({ backward, 0, 1 }, { &friday, 1 }, AdjustBackward, PeriodWeek, {});
    EXPECT_EQ(Closes(backward), (std::vector<float> { 20, 20.5f }));
}

TEST(BarAdjustment, MinutesKnowTheirYearFromTheRange)
{
    // The date word holds just month * 100 + day here, so 1227 is 27 December and the year has to
    // come from the caller.
    const auto minute = [](int monthDay, float price) {
        DayRecord bar = CSmallMarket::Bar(0, price);
        bar.dateWord = static_cast<std::uint16_t>(monthDay);
        bar.minute = 900;
        return bar;
    };
    const GbbqRecord events[] = { Event(20111228, 1, 10, 0, 0, 0), Event(20120106, 1, 10, 0, 0, 0) };
    std::vector<DayRecord> bars { minute(1227, 20), minute(1229, 19), minute(105, 19), minute(106, 18) };
    // The range ends on 29 December 2011, so the event of January 2012 isn't applied yet and only
    // the first bar falls, from 20 to 19.
    AdjustMinuteSeries({ bars, 0, 1 }, events, AdjustForward, 2011, {});
    EXPECT_EQ(Closes(bars), (std::vector<float> { 19, 19, 19, 18 }));
    // The range limits which events count, not which bars move: January's event lowers the two
    // December bars as well. December's event isn't applied a second time, which would leave the
    // first bar at 17.
    AdjustMinuteSeries({ bars, 2, 3 }, events, AdjustForward, 2012, {});
    EXPECT_EQ(Closes(bars), (std::vector<float> { 18, 18, 18, 18 }));
}

TEST(BarAdjustment, SideEventsOfHongKongAndFunds)
{
    // Factor and amount are running totals, not values of one event: price * factor + amount gives
    // the backward level. The last bar has 9.5 * 2 + 1 = 20, and forward turns 20 into (20 - 1) /
    // 2 = 9.5.
    std::vector<SideEventRecord> hongKong(3);
    hongKong[0].date = 20120605;
    hongKong[0].factor = 2;
    hongKong[1].date = 20120606; // damaged: must not become a divisor
    hongKong[2].date = 20120607;
    hongKong[2].factor = 2;
    hongKong[2].amount = 1;
    const std::vector<DayRecord> bars { CSmallMarket::Bar(20120604, 20), CSmallMarket::Bar(20120605, 10), CSmallMarket::Bar(20120606, 10),
        CSmallMarket::Bar(20120607, 9.5f) };
    auto adjusted = bars;
    AdjustHkSeries({ adjusted, 0, 3 }, hongKong, AdjustForward, PeriodDay);
    EXPECT_EQ(Closes(adjusted), (std::vector<float> { 9.5f, 9.5f, 9.5f, 9.5f }));
    adjusted = bars;
    // This call has no date to adjust to, and the prices stay as they are.
    AdjustHkSeries({ adjusted, 0, 3 }, hongKong, AdjustForwardToDate, PeriodDay);
    EXPECT_EQ(Closes(adjusted), Closes(bars));

    // Fund events stand for themselves, with cash per 100 units: (20 - 1) / 2 = 9.5.
    std::vector<SideEventRecord> fund(1);
    fund[0].date = 20120605;
    fund[0].cash = 100; // 1 a unit
    fund[0].ratio = 2;
    adjusted = bars;
    AdjustFundSeries({ adjusted, 0, 3 }, fund, AdjustForward, PeriodDay);
    EXPECT_EQ(adjusted[0].close, 9.5f);
    EXPECT_EQ(adjusted[1].close, 10);
}

TEST(BarAdjustment, ADividendAndALaterSplitLeaveOneLevel)
{
    // The same history in both forms. Hong Kong repeats the amount of 1 in the second record
    // because it is a total; the fund's first record has cash and no ratio, which must count as no
    // split instead of wiping out the price.
    std::vector<SideEventRecord> hongKong(2);
    std::vector<SideEventRecord> fund(2);
    hongKong[0].date = fund[0].date = 20120605;
    hongKong[0].factor = 1;
    hongKong[0].amount = 1;
    fund[0].cash = 100;
    hongKong[1].date = fund[1].date = 20120607;
    hongKong[1].factor = 2;
    hongKong[1].amount = 1;
    fund[1].ratio = 2;

    const std::vector<DayRecord> bars { CSmallMarket::Bar(20120604, 20), CSmallMarket::Bar(20120605, 19), CSmallMarket::Bar(20120606, 19),
        CSmallMarket::Bar(20120607, 9.5f) };
    const std::pair<int, float> levels[] = { { AdjustForward, 9.5f }, { AdjustBackward, 20.0f } };
    for (const auto& [type, level] : levels) {
        auto adjusted = bars;
        AdjustHkSeries({ adjusted, 0, 3 }, hongKong, type, PeriodDay);
        EXPECT_EQ(Closes(adjusted), std::vector<float>(4, level)) << "Hong Kong, type " << type;
        adjusted = bars;
        AdjustFundSeries({ adjusted, 0, 3 }, fund, type, PeriodDay);
        EXPECT_EQ(Closes(adjusted), std::vector<float>(4, level)) << "fund, type " << type;
    }
}

TEST(BarAdjustment, AWeekWithASplitInItsMiddleDoesNotStandOut)
{
    std::vector<SideEventRecord> split(1);
    split[0].date = 20120613;
    split[0].factor = 2;
    const struct
    {
        int type, weeks;
        float level;
    } cases[] = { { AdjustForward, 2, 10 }, { AdjustForward, 3, 10 }, { AdjustBackward, 2, 20 }, { AdjustBackward, 3, 20 } };
    // With two weeks the split week is the newest bar, with three another follows. Forward halves
    // its open and high from 20 to 10, backward doubles its close from 10 to 20.
    for (const auto& [type, weeks, level] : cases) {
        std::vector<DayRecord> bars { CSmallMarket::Bar(20120608, 20), CSmallMarket::Bar(20120615, 10), CSmallMarket::Bar(20120621, 10) };
        bars[1].open = bars[1].high = 20;
        bars.resize(static_cast<size_t>(weeks));
        AdjustHkSeries({ bars, 0, weeks - 1 }, split, type, PeriodWeek);
        for (const float price : { bars[1].open, bars[1].high, bars[1].close })
            EXPECT_FLOAT_EQ(price, level) << type << ", " << weeks;
    }
}

TEST(BarAdjustment, BackwardTheRunningWeekKeepsWhatWasTradedBeforeTheEvent)
{
    const GbbqRecord split = Event(20120613, 1, 0, 0, 10, 0);
    std::vector<DayRecord> weeks { CSmallMarket::Bar(20120608, 20), CSmallMarket::Bar(20120614, 10.5f) };
    weeks[1].open = 20;
    weeks[1].high = 21;
    weeks[1].low = 10;
    // Open and high were traded before the split and stay; low and close come after it and double,
    // 10 to 20 and 10.5 to 21. Doubling the whole bar would show a high of 42.
    AdjustDaySeries({ weeks, 0, 1 }, { &split, 1 }, AdjustBackward, PeriodWeek, {});
    EXPECT_EQ(weeks[1].open, 20);
    EXPECT_EQ(weeks[1].high, 21);
    EXPECT_EQ(weeks[1].low, 20);
    EXPECT_EQ(weeks[1].close, 21);
}

TEST(BarAdjustment, AWeekThatBeginsWithTheEventHoldsNoDayBeforeIt)
{
    const GbbqRecord monday = Event(20120611, 1, 10, 0, 0, 0);
    for (const size_t weeks : { 2, 3 }) {
        for (const auto& [type, cash] : { std::pair(AdjustForward, 0.f), std::pair(AdjustBackward, 1.f) }) {
            std::vector<DayRecord> bars { CSmallMarket::Bar(20120608, 20), CSmallMarket::Bar(20120615, 19),
                CSmallMarket::Bar(20120622, 23) };
            // A high above the previous close of 20 must not be taken for a price from before the
            // event, since the event falls on the week's first day. All prices of the bar move
            // together: by 0 forward, by 1 backward.
            bars[1].high = 22;
            bars.resize(weeks);
            AdjustDaySeries({ bars, 0, static_cast<int>(weeks) - 1 }, { &monday, 1 }, type, PeriodWeek, {});
            EXPECT_EQ(bars[1].open, 19 + cash) << weeks;
            EXPECT_EQ(bars[1].high, 22 + cash) << weeks;
            EXPECT_EQ(bars[1].low, 19 + cash) << weeks;
        }
    }
}
