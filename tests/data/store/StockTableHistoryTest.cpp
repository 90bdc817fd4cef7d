/*
 * Checks how stored days and minutes become the bars a caller reads. The tests write day, minute
 * or cache records, put quotes into the table and compare what comes back: ReadDataFile reads the
 * files, ReadLocalRecords joins today's quote to them, and GetHistory adjusts bars in place for
 * capital changes. Global flags such as isTableStale and isOffline steer these paths, so a test
 * sets them after making its market and before reading.
 */
#include "data/records/ExtendedMarkets.h"
#include "data/store/history/PeriodBars.h"
#include "data/store/table/Instruments.h"
#include "data/store/table/TradingDates.h"
#include "tests/data/store/SmallMarket.h"

#include <bit>

namespace
{

// A last price of 0 leaves open, high and low at 0 too, which is how an instrument looks before
// its first trade. Lots and amount are set even then, so a reader must go by the price. The key
// must be of Shenzhen, since its index is used within that market.
void SetLast(std::string_view key, float last, int lots = 10)
{
    QuoteRecord quote {};
    quote.prevClose = 10;
    if (last > 0)
        quote.open = quote.high = quote.low = quote.last = last;
    quote.volume = lots;
    quote.amount = 5000;
    g_stockTable->SetQuote(Shenzhen, Find(key)->index, &quote);
}

// Makes the five-minute bar of a given number on a day of June 2012. The low eleven bits of the
// date word hold month and day, 612 for day 12; the time counts minutes from midnight, so number 0
// is 575, or 9:35, and number 2 is 585, or 9:45. The price is 10 plus the number, which tells in a
// merged bar where its open and close came from.
DayRecord Minute(int day, int number)
{
    DayRecord bar = CSmallMarket::Bar(0, 10 + static_cast<float>(number));
    bar.dateWord = static_cast<std::uint16_t>(8 << 11 | (600 + day));
    bar.minute = static_cast<std::uint16_t>(575 + 5 * number);
    return bar;
}

} // namespace

// Ten bars of five minutes make three of fifteen. Groups are laid from the start of the day, not
// back from the newest bar; otherwise asking for fewer bars would shift their borders.
TEST(StockTableHistory, MinuteBarsAreWholeGroups)
{
    CSmallMarket market;
    std::vector<DayRecord> minutes;
    for (int i = 0; i < 10; ++i)
        minutes.push_back(Minute(12, i));
    ASSERT_TRUE(WriteMinuteFile(Find("0000001"), minutes));

    const auto bars = g_stockTable->ReadDataFile(Find("0000001"), 100, Period15Minutes);
    ASSERT_EQ(bars.size(), 3u); // the tenth is left over
    // Bars 0 to 2 went in: the open of the first is 10, the close of the third is 12, three times
    // 1000 are traded, and the time is that of the third, 9:45.
    EXPECT_EQ(bars[0].open, 10);
    EXPECT_EQ(bars[0].close, 12);
    EXPECT_EQ(bars[0].high, 12);
    EXPECT_EQ(bars[0].volume, 3000u);
    EXPECT_EQ(bars[0].minute, 585);

    // Fewer bars are the same bars.
    EXPECT_EQ(g_stockTable->ReadDataFile(Find("0000001"), 2, Period15Minutes), std::vector(bars.begin() + 1, bars.end()));
    EXPECT_EQ(g_stockTable->ReadDataFile(Find("0000001"), 4, Period5Minutes).size(), 4u);
    // The count is 4 where reading gives 3: the unfinished group is counted here, so it is an
    // upper bound for this file and not the number of bars to expect.
    EXPECT_EQ(g_stockTable->GetLocalRecordCount(Find("0000001"), Period15Minutes), 4);
    // The five-minute bars don't serve a request for one-minute bars. This and the missing
    // instrument give an empty result, not an error.
    EXPECT_TRUE(g_stockTable->ReadDataFile(Find("0000001"), 100, Period1Minute).empty());
    EXPECT_TRUE(g_stockTable->ReadDataFile(nullptr, 100, PeriodDay).empty());
}

// Each day has five bars, so a group of three and a rest of two. The rest of the first day becomes
// a bar of its own, because a later day follows; the rest of the second is held back until that
// day is known to be over.
TEST(StockTableHistory, NoMinuteBarTakesInTwoDays)
{
    CSmallMarket market;
    std::vector<DayRecord> minutes;
    for (const int day : { 11, 12 }) {
        for (int i = 0; i < 5; ++i)
            minutes.push_back(Minute(day, i));
    }
    // Takes the minutes by reference, so each call writes the file as the list stands at that
    // moment. The second call below relies on it.
    const auto read = [&] {
        EXPECT_TRUE(WriteMinuteFile(Find("0000001"), minutes));
        return g_stockTable->ReadDataFile(Find("0000001"), 100, Period15Minutes);
    };
    const auto bars = read();
    ASSERT_EQ(bars.size(), 3u); // the second day still goes on
    EXPECT_EQ(bars[1].dateWord, minutes[4].dateWord);
    EXPECT_EQ(bars[1].close, minutes[4].close);
    EXPECT_EQ(bars[1].volume, 2000u);
    EXPECT_EQ(bars[2].open, minutes[5].open);
    // A last bar stamped 15:00 ends the day, so its rest of two now counts as a bar: four instead
    // of three.
    minutes.back().minute = 15 * 60;
    EXPECT_EQ(read().size(), 4u);
}

// A minute's bar tells no year. In America it is still yesterday while the market trades.
TEST(StockTableHistory, MinutesAreOfTheMarketsYear)
{
    CSmallMarket market(20120613);
    // The year matters because the event lies between the two bars. With the right year the bar of
    // the 12th falls from 10 to 9 and that of the 13th stays at 10; with a wrong one both would
    // land on the same side of the event.
    market.WriteCapitalChanges({ { 0, "000001", 20120613, 1, { 10, 0, 0, 0 } } }); // one yuan a share
    ASSERT_TRUE(market.Load());
    g_state.tradingDate = 20120613;
    // Pairs of the machine's day and the host's day. In the first the bar of the 13th lies in the
    // machine's future, and taking it for one of the year before would be wrong. In the last both
    // days are the 12th, and only the trading date set above still names the 13th.
    for (const auto& [machineToday, hostToday] :
        { std::pair(20120612, 20120613), { 20120613, 20120613 }, { 20120614, 20120613 }, { 20120612, 20120612 } }) { // the last: offline
        clocks::SetForTest(std::int64_t { DateToCTime(machineToday) } * 1000);
        g_nHostToday = hostToday;
        std::vector<DayRecord> bars = { Minute(12, 0), Minute(13, 0) };
        g_stockTable->GetHistory(Find("0000001"), bars, 0, 1, AdjustForward, Period5Minutes);
        EXPECT_FLOAT_EQ(bars[0].close, 9) << machineToday;
        EXPECT_EQ(bars[1].close, 10) << machineToday;
    }
}

// The file ends on Tuesday 20120612 with its 51st bar at 10.50. Each case puts a quote of ten lots
// on top and tells what the newest two bars must be.
TEST(StockTableHistory, TodayComesFromTheQuote)
{
    const struct
    {
        const char* what;
        int period;
        int today;
        float last;
        std::vector<int> newestDates; // of the last two bars
        float close;
        float high;
        // A day's bar counts shares, longer periods count hundreds. One day is thus 1000 or 10:
        // the two days of the running week give 20, the eight of June give 80, and today's lots
        // add 10. In the case of many days the last bar holds the 12th and the 18th, 10 + 10.
        std::uint32_t volume;
    } cases[] = {
        { "a new day", PeriodDay, 20120613, 12, { 20120612, 20120613 }, 12, 12, 1000 },
        { "not traded yet", PeriodDay, 20120613, 0, { 20120611, 20120612 }, 10.50f, 10.50f, 1000 },
        { "a week without a trade yet", PeriodWeek, 20120618, 0, { 20120608, 20120612 }, 10.50f, 10.50f, 20 },
        { "in the week's bar", PeriodWeek, 20120613, 12, { 20120608, 20120613 }, 12, 12, 20 + 10 },
        { "the next week", PeriodWeek, 20120618, 12, { 20120612, 20120618 }, 12, 12, 10 },
        { "in the month's bar", PeriodMonth, 20120613, 9, { 20120531, 20120613 }, 9, 10.50f, 80 + 10 },
        { "many days take it in", PeriodDays, 20120618, 12, { 20120611, 20120618 }, 12, 12, 10 + 10 },
        { "there already", PeriodDay, 20120612, 12, { 20120611, 20120612 }, 10.50f, 10.50f, 1000 },
    };
    for (const auto& one : cases) {
        CSmallMarket market(one.today);
        // Must come after the market is made and before reading: while the table counts as stale,
        // the quote is not joined to the file.
        g_state.isTableStale = false;
        ASSERT_TRUE(WriteDayFile(Find("0000001"), CSmallMarket::Bars(20120403, 20120612)));
        SetLast("0000001", one.last);
        const auto bars = g_stockTable->ReadLocalRecords(Find("0000001"), 500, one.period, nullptr, 1);
        ASSERT_GE(bars.size(), 2u);
        EXPECT_EQ(DatesOf(std::span(bars).last(2)), one.newestDates) << one.what;
        EXPECT_EQ(bars.back().close, one.close) << one.what;
        EXPECT_EQ(bars.back().high, one.high) << one.what;
        EXPECT_EQ(bars.back().volume, one.volume) << one.what;

        // A full output gives up its oldest bar.
        EXPECT_EQ(g_stockTable->ReadLocalRecords(Find("0000001"), 2, one.period, nullptr, 1), std::vector(bars.end() - 2, bars.end()))
            << one.what;
        // The same quote is now left out, and the bars end with the last day of the file,
        // whichever period is asked for.
        g_state.isTableStale = true;
        EXPECT_EQ(g_stockTable->ReadLocalRecords(Find("0000001"), 2, one.period, nullptr, 1).back().date, 20120612) << one.what;
    }
}

// With closedDay set, the quote's bar is dated by the host's tradingDate and not by the holiday
// itself. Without it the quote makes no bar, and the file's last day stays the newest.
TEST(StockTableHistory, OnAHolidayTheQuotesStillMakeTheLastDay)
{
    constexpr int before = 20120612, holiday = 20120614;
    CSmallMarket market;
    ASSERT_TRUE(WriteDayFile(Find("0000001"), CSmallMarket::Bars(20120403, before)));
    SetLast("0000001", 12);
    for (const int closed : { 1, 0 }) {
        g_HostOptions = { .closedDay = closed, .tradingDate = CSmallMarket::Today };
        SetHostToday(holiday);
        const DayRecord last = g_stockTable->ReadLocalRecords(Find("0000001"), 500, PeriodDay).back();
        EXPECT_EQ(last.date, closed ? int { CSmallMarket::Today } : before);
    }
    // These options are global, so they are put back lest later tests inherit them.
    g_HostOptions = {};
}

// The file has a full week and two days of the next; the quote adds the third. Risers and fallers
// are summed over the week like volume, 2 * 500 + 700 = 1700 and 2 * 300 + 100 = 700.
TEST(StockTableHistory, AnIndexesWeekCountsTodaysRisesToo)
{
    CSmallMarket market(20120613);
    g_state.isTableStale = false;
    std::vector<DayRecord> days = CSmallMarket::Bars(20120604, 20120612);
    for (DayRecord& day : days)
        day.tail = { .advancing = 500, .declining = 300 };
    ASSERT_TRUE(WriteDayFile(Find("1000001"), days));
    QuoteRecord quote {};
    quote.prevClose = quote.open = quote.high = quote.low = quote.last = 10;
    // In an index's quote the first bid and ask volumes carry the numbers of rising and falling
    // shares, not orders.
    quote.bidVolume[0] = 700;
    quote.askVolume[0] = 100;
    g_stockTable->SetQuote(Shanghai, Find("1000001")->index, &quote);

    const auto weeks = g_stockTable->ReadLocalRecords(Find("1000001"), 9, PeriodWeek);
    ASSERT_EQ(DatesOf(weeks), (std::vector { 20120608, 20120613 }));
    EXPECT_EQ(int { weeks[1].tail.advancing }, 2 * 500 + 700);
    EXPECT_EQ(int { weeks[1].tail.declining }, 2 * 300 + 100);
}

// The tail's bytes serve two uses: rise and fall counts for an index, a volume factor with its
// marker for others. The instrument has to decide which, for a large count can look like a marker.
TEST(StockTableHistory, AnIndexesMonthKeepsItsVolumeHoweverManyHaveFallen)
{
    CSmallMarket market;
    std::vector<DayRecord> days = CSmallMarket::Bars(20120501, 20120531);
    for (DayRecord& day : days) {
        day.volume = 100;
        // May 2012 has 23 weekdays, so each day gets 50,000 / 23 = 2173 and the sum is 49,979,
        // which still fits 16 bits.
        day.tail.declining = static_cast<std::uint16_t>(50'000 / days.size()); // the sum has the high byte of a volume factor
    }
    const size_t count = days.size();
    ASSERT_EQ(BuildPeriodBars(days, PeriodMonth, Find("1000001")), 1);
    // 23 days of 100 are 23 hundreds, the number of days. A factor read out of the fallers would
    // multiply this.
    EXPECT_EQ(GetScaledCount(days[0]), count);
}

// Open interest and settlement price are levels, not flows. A longer bar takes those of its last
// day, whereas volume would be summed.
TEST(StockTableHistory, OpenInterestIsThatOfTheEnd)
{
    CodeRecord future {};
    future.market = IndexFuturesMarket;
    future.kind = FuturesClass;
    std::vector<DayRecord> days = CSmallMarket::Bars(20120528, 20120612);
    for (size_t i = 0; i < days.size(); ++i) {
        // For a future the amount field holds the bits of an integer and the tail word those of a
        // float. They must be copied as bits; converting or adding them as numbers would spoil
        // them.
        days[i].amount = std::bit_cast<float>(40000 + static_cast<int>(i));
        days[i].tailWord = std::bit_cast<std::uint32_t>(days[i].close);
    }
    const auto expectEnds = [&](const DayRecord& bar, size_t lastDay) {
        EXPECT_EQ(std::bit_cast<int>(float { bar.amount }), 40000 + static_cast<int>(lastDay));
        EXPECT_EQ(std::bit_cast<float>(std::uint32_t { bar.tailWord }), days[lastDay].close); // the settlement price
    };
    std::vector<DayRecord> weeks = days;
    // Twelve days from Monday 20120528 make weeks of 5, 5 and 2 days, so the weeks end at days 4,
    // 9 and 11.
    ASSERT_EQ(BuildPeriodBars(weeks, PeriodWeek, &future), 3);
    expectEnds(weeks[0], 4);
    expectEnds(weeks[1], 9);

    weeks.resize(3);
    std::vector<DayRecord> merged = weeks;
    // Cleared first, so that the check proves MergeBars filled it in again: 40,011, the figure of
    // day 11.
    merged[2].amount = 0;
    MergeBars(merged, weeks, days, days, &future);
    expectEnds(merged[2], 11);

    std::vector<DayRecord> groups = days;
    // Twelve days in threes make four groups; the second holds days 3 to 5 and so ends with day 5.
    ASSERT_EQ(GroupBars(groups, 3, &future), 4);
    expectEnds(groups[1], 5);
}

// Before the first trade the quote has no open interest or settlement of its own, and the running
// week must keep yesterday's 40,000 and 9.5. Once there is a price, the quote's figures replace
// them.
TEST(StockTableHistory, TheRunningWeekOfAFutureTellsItsNewestFigures)
{
    CSmallMarket market(20120613);
    market.WriteExtended({ { IndexFuturesMarket, "股指期货" } }, { { IndexFuturesMarket, "IF1206", "IF1206", FuturesClass } });
    ASSERT_TRUE(market.Load(true));
    g_state.isTableStale = false;
    const CodeRecord* future = Find("47#IF1206");
    std::vector<DayRecord> days = CSmallMarket::Bars(20120611, 20120612);
    for (DayRecord& day : days) {
        day.amount = std::bit_cast<float>(40000);
        day.tailWord = std::bit_cast<std::uint32_t>(9.5f);
    }
    ASSERT_TRUE(WriteDayFile(future, days));
    struct { float last; int openInterest; float settlement; } const cases[] = {
        { 0, 40000, 9.5f }, // before the first trade
        { 10, 50000, 9.9f },
    };
    for (const auto& now : cases) {
        QuoteRecord quote {};
        quote.prevClose = 10;
        quote.open = quote.high = quote.low = quote.last = now.last;
        // Zero as long as nothing is traded, so that a reader who took the quote blindly would
        // wipe out the file's figures.
        quote.openInterest = now.last > 0 ? now.openInterest : 0;
        quote.settlement = now.last > 0 ? now.settlement : 0;
        g_stockTable->SetDsQuote(future, &quote, nullptr, nullptr);
        const auto weeks = g_stockTable->ReadLocalRecords(future, 9, PeriodWeek);
        ASSERT_EQ(weeks.size(), 1u);
        EXPECT_EQ(std::bit_cast<int>(float { weeks[0].amount }), now.openInterest);
        EXPECT_EQ(std::bit_cast<float>(std::uint32_t { weeks[0].tailWord }), now.settlement);
    }
}

// The file already has a bar for today, made at a volume of 1000. A quote with more volume is
// newer and replaces that bar; one with less is older and must not take the bar back.
TEST(StockTableHistory, ADayDownloadedWhileItRunsGoesOnWithTheQuote)
{
    CSmallMarket market(20120613);
    market.WriteExtended({ { IndexFuturesMarket, "股指期货" } }, { { IndexFuturesMarket, "IF1206", "IF1206", FuturesClass } });
    ASSERT_TRUE(market.Load(true));
    g_state.isTableStale = false;
    const CodeRecord* future = Find("47#IF1206");
    ASSERT_TRUE(WriteDayFile(future, std::vector { CSmallMarket::Bar(20120612, 10, 4000), CSmallMarket::Bar(20120613, 10, 1000) }));
    QuoteRecord quote {};
    quote.prevClose = quote.open = quote.low = 10;
    quote.high = quote.last = 12;
    for (const int volume : { 3000, 500 }) { // newer, and one that is older than the download
        quote.volume = volume;
        g_stockTable->SetDsQuote(future, &quote, nullptr, nullptr);
        const bool isNewer = volume > 1000;
        for (const int period : { PeriodDay, PeriodWeek }) {
            const auto bars = g_stockTable->ReadLocalRecords(future, 9, period);
            ASSERT_EQ(bars.size(), period == PeriodDay ? 2u : 1u);
            EXPECT_EQ(bars.back().close, isNewer ? 12 : 10);
            const int today = isNewer ? 3000 : 1000;
            // Today's part is replaced, not added: the week is 4000 + 3000 = 7000 with the newer
            // quote and 4000 + 1000 = 5000 with the older, never 8000.
            EXPECT_EQ(bars.back().volume, static_cast<std::uint32_t>(period == PeriodDay ? today : 4000 + today));
        }
    }
}

// The table is stale in both calls, yet a bar can be added: for an index abroad the date in the
// quote's extra record decides. If it equals the file's last day nothing is added, and a later
// date makes a new bar.
TEST(StockTableHistory, AnIndexAbroadEndsWithTheDayOfItsQuote)
{
    CSmallMarket market(20120613);
    market.WriteExtended({ { WorldIndexMarket, "环球指数" } }, { { WorldIndexMarket, "DJI", "道琼斯", IndexClass } });
    ASSERT_TRUE(market.Load(true));
    g_state.isTableStale = true; // by night, until the hosts have those of the new day
    const CodeRecord* index = Find("12#DJI");
    ASSERT_TRUE(WriteDayFile(index, CSmallMarket::Bars(20120608, 20120612)));
    // The prices are the same for both dates, so the difference in the result comes from the date
    // alone.
    const auto datesAt = [&](int quoted) {
        QuoteRecord quote {};
        quote.prevClose = quote.open = quote.high = quote.low = quote.last = 10;
        DsQuoteExtraRecord extra {};
        extra.date = quoted;
        g_stockTable->SetDsQuote(index, &quote, nullptr, &extra);
        return DatesOf(g_stockTable->ReadLocalRecords(index, 9, PeriodDay));
    };
    EXPECT_EQ(datesAt(20120612), (std::vector { 20120608, 20120611, 20120612 })); // not open yet
    EXPECT_EQ(datesAt(20120613), (std::vector { 20120608, 20120611, 20120612, 20120613 }));
}

TEST(StockTableHistory, TodaysBarOfHongKongCountsShares)
{
    CSmallMarket market(20120613);
    market.WriteExtended({ { HongKongMainBoard, "香港主板" } }, { { HongKongMainBoard, "00005", "汇丰控股", HongKongClass } });
    ASSERT_TRUE(market.Load(true));
    g_state.isTableStale = false;
    QuoteRecord quote {};
    quote.prevClose = quote.open = quote.high = quote.low = quote.last = 60;
    quote.volume = 25;
    // Bit 13 says that the volume counts hundreds, and the bits from 6 on hold the odd shares
    // beyond them: 25 * 100 + 7 = 2507. No day file is written, so the one bar is made from the
    // quote alone.
    quote.flags = 1 << 13 | 7 << 6; // in hundreds, and seven shares
    const CodeRecord* share = Find("31#00005");
    g_stockTable->SetDsQuote(share, &quote, nullptr, nullptr);
    const auto bars = g_stockTable->ReadLocalRecords(share, 9, PeriodDay);
    ASSERT_EQ(bars.size(), 1u);
    EXPECT_EQ(bars[0].volume, 2507u);
}

// Sums must be made in a type wider than the 32-bit field, and the factor of a day applied before
// adding. Four days of 1,000,000,000 and one of 50,000,000 * 100 are 9,000,000,000 shares, or
// 90,000,000 hundreds, while the field ends at 4,294,967,295.
TEST(StockTableHistory, AWeekTakesInDaysOfBillionsOfShares)
{
    std::vector<DayRecord> days = CSmallMarket::Bars(20120604, 20120608);
    for (DayRecord& day : days)
        day.volume = 1'000'000'000;
    days[2].volume = 50'000'000; // lots
    days[2].tail.volumeFactor = 100;
    days[2].tail.marker = VolumeFactorMarker;
    // An empty record is neither an index nor a future, so its tail is read as a volume factor and
    // its weeks count hundreds.
    const CodeRecord fund {};
    ASSERT_EQ(BuildPeriodBars(days, PeriodWeek, &fund), 1);
    EXPECT_EQ(GetScaledCount(days[0]), 90'000'000); // hundreds
}

// A repo's bars count lots singly, so a week isn't shortened to hundreds and can outgrow the
// field. Four days of the file and today's quote make 5 * 1,500,000,000 = 7,500,000,000, which
// only GetBarVolume, given instrument and period, can tell.
TEST(StockTableHistory, AWeekOfARepoTakesInMoreLotsThanABarCounts)
{
    constexpr int lots = 1'500'000'000;
    CSmallMarket market(20120608);
    g_state.isTableStale = false;
    const CodeRecord* repo = Find("0131800");
    std::vector<DayRecord> days = CSmallMarket::Bars(20120604, 20120607);
    for (DayRecord& day : days)
        day.volume = lots;
    ASSERT_TRUE(WriteDayFile(repo, days));
    QuoteRecord quote { .prevClose = 2, .open = 2, .high = 2, .low = 2 };
    quote.last = 2;
    quote.volume = lots;
    g_stockTable->SetQuote(Shenzhen, repo->index, &quote);
    const auto weeks = g_stockTable->ReadLocalRecords(repo, 9, PeriodWeek);
    ASSERT_EQ(weeks.size(), 1u);
    // The factor is 5.0 so that the product is a double; in int it would overflow.
    EXPECT_EQ(GetBarVolume(repo, weeks[0], PeriodWeek), 5.0 * lots);
}

// Rounding to hundreds has to come after the sum. Five days of 65 shares are 325, so 3 hundreds;
// rounding each day down first would give 0. Futures and repos count single lots and keep 325.
TEST(StockTableHistory, AWeekHoldsItsQuietDaysToo)
{
    CodeRecord share {}, future { .kind = FuturesClass }, repo {};
    future.market = IndexFuturesMarket;
    text::SetField(repo.code, "131800");
    for (const auto& [record, volume] :
        { std::pair(&share, 3u), { &future, 325u }, { &repo, 325u } }) { // hundreds of shares, but single lots
        std::vector<DayRecord> days = CSmallMarket::Bars(20120528, 20120608);
        for (DayRecord& day : days)
            day.volume = 65;
        std::vector<DayRecord> weeks = days;
        ASSERT_EQ(BuildPeriodBars(weeks, PeriodWeek, record), 2);
        EXPECT_EQ(weeks[1].volume, volume);
        weeks.resize(2);
        std::vector<DayRecord> merged = weeks;
        // Cleared so that MergeBars has to work it out from the days, with the same rounding as
        // BuildPeriodBars.
        merged[1].volume = 0;
        MergeBars(merged, weeks, days, days, record);
        EXPECT_EQ(merged[1].volume, volume);
    }
}

// Asking for only three bars must still give whole ones: the oldest bar returned has to hold each
// of its days, not begin where reading happened to start. The volumes prove it, at 10 hundreds a
// day: 21 weekdays in April 2012 give 210, 65 in the last quarter of 2011 give 650, and 260 in
// 2010 from 4 January give 2600.
TEST(StockTableHistory, LongPeriodsHoldWholePeriods)
{
    CSmallMarket market;
    ASSERT_TRUE(WriteDayFile(Find("0000001"), CSmallMarket::Bars(20100104, 20120612)));
    const struct
    {
        int period;
        int count;
        std::vector<int> dates;
        std::uint32_t volume; // of the first, in hundreds
    } cases[] = {
        { PeriodWeek, 0, { 20120601, 20120608, 20120612 }, 50 },
        { PeriodMonth, 0, { 20120430, 20120531, 20120612 }, 210 },
        { PeriodQuarter, 0, { 20111230, 20120330, 20120612 }, 650 },
        { PeriodYear, 0, { 20101231, 20111230, 20120612 }, 2600 },
        { PeriodDays, 3, { 20120604, 20120607, 20120612 }, 30 },
    };
    for (const auto& one : cases) {
        const auto bars = g_stockTable->ReadDataFile(Find("0000001"), 3, one.period, one.count);
        EXPECT_EQ(DatesOf(bars), one.dates) << one.period;
        EXPECT_EQ(bars[0].volume, one.volume) << one.period;
        // Prices rise by 0.01 a day, so the next bar opens 0.01 above the close before it. A day
        // lost or taken twice at the border would show here.
        EXPECT_NEAR(bars[1].open, bars[0].close + 0.01f, 0.001) << one.period;
    }
}

// The file has seven days. ReadLastRecords first skips the newest ones and then takes up to the
// maximum, so skipping six leaves the oldest and skipping seven leaves nothing.
TEST(StockTableHistory, WindowsAndRanges)
{
    CSmallMarket market;
    g_state.isTableStale = true;
    ASSERT_TRUE(WriteDayFile(Find("0000001"), CSmallMarket::Bars(20120604, 20120612)));
    const auto last = [](int maximum, int skip) {
        return DatesOf(g_stockTable->ReadLastRecords(Find("0000001"), maximum, PeriodDay, skip));
    };
    EXPECT_EQ(last(2, 0), (std::vector { 20120611, 20120612 }));
    EXPECT_EQ(last(2, 6), (std::vector { 20120604 }));
    EXPECT_EQ(last(2, 7), std::vector<int>());

    const auto range = [](int from, int to, int maximum) {
        return DatesOf(g_stockTable->ReadRecordsInRange(Find("0000001"), maximum, from, to, PeriodDay));
    };
    EXPECT_EQ(range(20120603, 20120605, 9), (std::vector { 20120604, 20120605 }));
    EXPECT_EQ(range(20120608, 20120610, 9), (std::vector { 20120608, 20120611 })); // the first one on or after the end
    // When the range holds more than the maximum, the newest are kept.
    EXPECT_EQ(range(0, 20990101, 1), (std::vector { 20120612 }));
    EXPECT_EQ(range(20120613, 20990101, 9), std::vector<int>());
    EXPECT_TRUE(g_stockTable->ReadRecordsInRange(Find("0000001"), 9, 0, 20990101, Period5Minutes).empty());

    // A chart whose host is gone shows what it was sent, too.
    WriteCacheRecords(Find("0000001"), CSmallMarket::Bars(20120531, 20120605), 1);
    // The cache adds 20120531 and 20120601 in front and shares two days with the file. Shared days
    // count once: nine in all, and three are left after skipping six.
    EXPECT_EQ(last(9, 6), (std::vector { 20120531, 20120601, 20120604 }));
    EXPECT_EQ(DatesOf(g_stockTable->ReadLastRecords(Find("0000001"), 9, PeriodWeek, 0)), (std::vector { 20120601, 20120608, 20120612 }));
}

TEST(StockTableHistory, DaysThatWereNeverDownloadedCountToo)
{
    constexpr int today = 20120613;
    CSmallMarket market(today);
    ASSERT_TRUE(WriteDayFile(Find("0000001"), CSmallMarket::Bars(20120601, 20120608)));
    SetLast("0000001", 12);
    // Newest first, without today itself. The file ends on Friday 20120608, and the weekdays since
    // then are taken for trading days.
    EXPECT_EQ(GetTradingDatesBefore(Find("0000001"), today, 4), (std::vector { 20120612, 20120611, 20120608, 20120607 }));

    // The host knows of a holiday, also before today's first trade.
    std::vector<DayRecord> sent;
    // The sent bars lack 20120612, and what was sent outweighs the calendar: that day now counts
    // as a holiday and drops out of the answer.
    for (const int date : { 20120608, 20120611 })
        sent.push_back(CSmallMarket::Bar(date, 10));
    WriteCacheRecords(Find("0000001"), sent, 1);
    EXPECT_EQ(GetTradingDatesBefore(Find("0000001"), today, 3), (std::vector { 20120611, 20120608, 20120607 }));
}

// Adjusting weeks must give the closes of adjusted days. Both events fall on a Wednesday, so a
// week holds prices from before and after, and one factor for the whole bar would be wrong.
TEST(StockTableHistory, AdjustedWeeksAreThoseOfAdjustedDays)
{
    // The first event pays 10 for ten shares, the second gives ten new shares for ten. Adjusted
    // forward, the first day's 20 becomes (20 - 1) / 2 = 9.5; in the other order it would be 9.
    CSmallMarket::Change events[] = { { 0, "000001", 20120418, 1, { 10, 0, 0, 0 } }, { 0, "000001", 20120530, 1, { 0, 0, 10, 0 } } };
    for (bool offline : { true, false }) {
        for (int type : { AdjustForward, AdjustBackward }) {
            CSmallMarket market;
            market.WriteCapitalChanges({ events[0], events[1] });
            g_state.isOffline = offline;
            g_state.isTableStale = true;
            g_state.isDayDataComplete = true;
            ASSERT_TRUE(WriteDayFile(Find("0000001"), CSmallMarket::Bars(20120326, 20120608, 20)));
            std::vector<DayRecord> days = g_stockTable->ReadDataFile(Find("0000001"), 500, PeriodDay);
            // The two indexes are the first and last bar, both included, and the result is the
            // number of bars.
            EXPECT_EQ(g_stockTable->GetHistory(Find("0000001"), days, 0, static_cast<int>(days.size()) - 1, type, PeriodDay),
                static_cast<int>(days.size()));
            std::vector<DayRecord> weeks = g_stockTable->ReadDataFile(Find("0000001"), 500, PeriodWeek);
            ASSERT_EQ(g_stockTable->GetHistory(Find("0000001"), weeks, 0, static_cast<int>(weeks.size()) - 1, type, PeriodWeek), 11);
            for (const DayRecord& week : weeks) {
                const auto day = std::find_if(days.begin(), days.end(), [&](const DayRecord& bar) { return bar.date == week.date; });
                EXPECT_NEAR(week.close, day->close, 0.0001) << week.date << (offline ? " offline " : " online ") << type;
                EXPECT_GE(week.high, week.low);
            }
        }
    }
}

// The first bar returned has no bar before it, yet an event inside it, or soon after, must be
// handled as in later bars. Six weeks back from 20120608 begin with the week ending 20120504, so
// the event of 20120508 falls into the second.
TEST(StockTableHistory, TheFirstBarsAreAdjustedWholeToo)
{
    const std::pair<int, int> cases[] = { { PeriodYear, 100 }, { PeriodWeek, 6 } }; // an event in the first year, and in the second week
    for (const auto& [period, maximum] : cases) {
        CSmallMarket market;
        market.WriteCapitalChanges({ { 0, "000001", 20110516, 1, { 0, 0, 10, 0 } }, { 0, "000001", 20120508, 1, { 0, 0, 10, 0 } } });
        g_state.isTableStale = g_state.isDayDataComplete = true;
        ASSERT_TRUE(WriteDayFile(Find("0000001"), CSmallMarket::Bars(20110301, 20120608, 20)));
        std::vector<DayRecord> adjusted[2];
        for (const bool offline : { false, true }) { // offline every bar is made from adjusted days
            auto& bars = adjusted[offline] = g_stockTable->ReadDataFile(Find("0000001"), maximum, period);
            // Set between reading and adjusting, so that it is GetHistory which works by the flag.
            // Both rounds must then agree to the last byte.
            g_state.isOffline = offline;
            g_stockTable->GetHistory(Find("0000001"), bars, 0, static_cast<int>(bars.size()) - 1, AdjustForward, period);
        }
        EXPECT_EQ(adjusted[0], adjusted[1]) << period;
    }
}

// Bars of the host have all days; the files and the cache of charts often lack some.
TEST(StockTableHistory, AdjustedBarsAreRightWhereverTheKnownDaysBeginAndEnd)
{
    const CSmallMarket::Change events[] = { { 0, "000001", 20100616, 1, { 0, 0, 10, 0 } }, { 0, "000001", 20110518, 1, { 10, 0, 0, 0 } },
        { 0, "000001", 20120611, 1, { 0, 0, 5, 0 } }, { 0, "000001", 20120613, 1, { 5, 0, 0, 0 } } };
    // What the day file and the cache hold, as first and last dates. A range of zeros holds no
    // days.
    const struct
    {
        const char* what;
        int fileFrom, fileTo, cacheFrom, cacheTo;
    } cases[] = {
        { "all", 20100304, 20120614, 0, 0 },
        { "none", 0, 0, 0, 0 },
        { "since the middle of a year", 20110706, 20120614, 0, 0 },
        { "up to a day before two events", 20100304, 20120516, 0, 0 },
        { "those of charts", 0, 0, 20120404, 20120614 },
        { "with a gap", 20100304, 20110406, 20120404, 20120614 },
    };
    for (const auto& known : cases) {
        CSmallMarket market(20120614);
        market.WriteCapitalChanges({ std::begin(events), std::end(events) });
        g_state.isTableStale = true;
        const CodeRecord* share = Find("0000001");
        std::vector<DayRecord> days = CSmallMarket::Bars(20100304, 20120614, 20);
        const auto between = [&](int from, int to) {
            std::vector<DayRecord> some;
            std::ranges::copy_if(days, std::back_inserter(some), [&](const DayRecord& day) { return day.date >= from && day.date <= to; });
            return some;
        };
        ASSERT_TRUE(WriteDayFile(share, between(known.fileFrom, known.fileTo)));
        WriteCacheRecords(share, between(known.cacheFrom, known.cacheTo), 1);
        // One source alone must cover the bar from end to end; days of a bar split between file
        // and cache don't count as known.
        const auto isKnown = [&](int from, int to) { // by one of both
            return (from >= known.fileFrom && to <= known.fileTo) || (from >= known.cacheFrom && to <= known.cacheTo);
        };

        for (const int period : { PeriodWeek, PeriodMonth, PeriodQuarter, PeriodYear }) {
            // Bars as a host would send them: built from the full list of unadjusted days,
            // whatever the files lack.
            std::vector<DayRecord> sent = days;
            sent.resize(BuildPeriodBars(sent, period, share));
            for (const int type : { AdjustForward, AdjustBackward }) {
                // The measure to compare with: the single days are adjusted first and only then
                // joined into bars.
                std::vector<DayRecord> right = days;
                g_stockTable->GetHistory(share, right, 0, static_cast<int>(right.size()) - 1, type, PeriodDay);
                // Backward prices begin with the first bar's end.
                const auto firstEnd = std::ranges::find(days, int { sent[0].date }, [](const DayRecord& day) { return +day.date; });
                const size_t end = static_cast<size_t>(firstEnd - days.begin());
                // Backward adjustment leaves its first bar's end unchanged, and that end is a
                // later day for years than for days. In the first year the doubling of 20100616
                // has already raised the adjusted days at 20101231, so the level is 2 and dividing
                // by it brings both to one base.
                const float level = type == AdjustBackward ? right[end].close / days[end].close : 1;
                right.resize(BuildPeriodBars(right, period, share));

                std::vector<DayRecord> bars = sent;
                g_stockTable->GetHistory(share, bars, 0, static_cast<int>(bars.size()) - 1, type, period);
                for (size_t i = 0; i < bars.size(); ++i) {
                    const int from = i ? NextWorkdayDate(sent[i - 1].date) : days[0].date;
                    // An event on the bar's first day is not inside: the whole bar then lies after
                    // it and needs no splitting. The event of Monday 20120611 is such a case for
                    // its week.
                    const auto isInside = [&](const CSmallMarket::Change& one) { return one.date > from && one.date <= sent[i].date; };
                    const std::string where = text::Format("%s, %d, %d, %d", known.what, period, type, +sent[i].date);
                    // The close is checked in every case, since the bar's end date alone tells
                    // which events apply to it. Open, high and low need the days before an event
                    // inside the bar.
                    EXPECT_NEAR(bars[i].close, right[i].close / level, 0.0001) << where;
                    if (std::ranges::any_of(events, isInside) && !isKnown(from, sent[i].date))
                        continue; // can only be estimated
                    EXPECT_NEAR(bars[i].open, right[i].open / level, 0.0001) << where;
                    EXPECT_NEAR(bars[i].high, right[i].high / level, 0.0001) << where;
                    EXPECT_NEAR(bars[i].low, right[i].low / level, 0.0001) << where;
                    EXPECT_EQ(bars[i].volume, sent[i].volume) << where;
                }
            }
        }
    }
}

// The chart's start date is global, and only the two types that name a date may heed it; plain
// forward and backward adjustment must ignore it.
TEST(StockTableHistory, AStartDateOfTheChartsLeavesOthersTheWholeAdjustment)
{
    CSmallMarket market;
    market.WriteCapitalChanges({ { 0, "000001", 20120601, 1, { 0, 0, 10, 0 } } });
    // Type, then the closes of both days. The event doubles the shares between them, so forward
    // halves the first to 10 and backward doubles the second to 40. It lies after the start date,
    // so forward to that date changes nothing.
    const std::tuple<AdjustType, float, float> cases[] = { { AdjustForward, 10.f, 20.f }, { AdjustBackward, 20.f, 40.f },
        { AdjustForwardToDate, 20.f, 20.f }, { AdjustBackwardFromDate, 20.f, 40.f } };
    g_state.adjustment = { .mode = 3, .startDate = 20120101 };
    for (const auto& [type, first, last] : cases) {
        std::vector<DayRecord> days { CSmallMarket::Bar(20120531, 20), CSmallMarket::Bar(20120601, 20) };
        g_stockTable->GetHistory(Find("0000001"), days, 0, 1, type, PeriodDay);
        EXPECT_EQ(days.front().close, first) << type;
        EXPECT_EQ(days.back().close, last) << type;
    }
}
