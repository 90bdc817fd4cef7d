/*
 * Checks the sums of large orders over past days and the figures of today that come from live
 * data. The fixture stores four day bars and five days of packed flow records for 600000 and sets
 * windows of 3 and 6 days; UpdateMultiDayStats then fills the record that Sums() reads. Past days
 * are kept once they are read, so a test must change a window or call MarkPastDaysDue to have them
 * read again. Some tests replace the progress window to interfere in the middle of an update.
 */
#include "data/store/history/ExdayStore.h"
#include "data/store/Progress.h"
#include "tests/data/store/SmallMarket.h"

namespace
{

constexpr float CountsAsTheyAre = 50000; // the scale under which a packed count is its own value

// A day on which large orders bought and sold so many lots.
ExdayRecord Day(int date, int buys, int sells)
{
    ExdayRecord record {};
    record.code = 600000;
    record.flow.date = date;
    record.flow.scaleA = record.flow.scaleC = CountsAsTheyAre;
    // The buys are spread over two slots, so 300 is stored as 250 and 50 and the sum is right only
    // if both are read. Fewer than 50 buys would wrap around in the unsigned field.
    record.flow.groupA[0] = static_cast<std::uint16_t>(buys - 50);
    record.flow.groupA[4] = 50;
    record.flow.groupA[1] = static_cast<std::uint16_t>(sells);
    record.flow.groupC[1] = 500;
    return record;
}

void Merge(const std::vector<ExdayRecord>& days)
{
    std::vector<ExdayBatch> batch;
    // Each record goes in as raw bytes beside its own date. A later batch with the same date takes
    // the place of the earlier record.
    for (const ExdayRecord& day : days)
        batch.push_back({ day.flow.date, { reinterpret_cast<const char*>(&day), sizeof day } });
    ASSERT_TRUE(g_exdayStore->MergeBatch(Shanghai, batch));
}

class DayStats : public testing::Test
{
protected:
    DayStats()
    {
        g_exdayStore = std::make_unique<CExdayStore>(g_strHistoryPath);
        Find("1600000")->floatShares = 1000;
        // The windows include today, so 3 covers two past days and 6 covers five.
        g_state.shortWindow = 3;
        g_state.longWindow = 6;
        // The bars start a day after the flow records and the price doubles on the last day, so
        // that the sums show which price each day was given.
        const std::vector<DayRecord> bars = { CSmallMarket::Bar(20120607, 10), CSmallMarket::Bar(20120608, 10),
            CSmallMarket::Bar(20120611, 10), CSmallMarket::Bar(20120612, 20) };
        WriteDayFile(Find("1600000"), std::span(bars));
        Merge({ Day(20120606, 300, 100), Day(20120607, 100, 300), Day(20120608, 200, 100), Day(20120611, 200, 100),
            Day(20120612, 200, 100) });
    }

    // Looks the record up afresh on each call. A reference kept from it is good only while
    // g_stockTable stays the same object.
    const MultiDayStatRecord& Sums() { return *g_stockTable->GetMultiDayStats(Shanghai, Find("1600000")->index); }

    CSmallMarket market;
};

} // namespace

TEST_F(DayStats, PastDaysAreSummedOverBothWindows)
{
    UpdateMultiDayStats();
    const MultiDayStatRecord& sums = Sums();
    // Net buys of 100 on each of two days, over 1000 float shares: 200 / 1000 = 0.2.
    EXPECT_FLOAT_EQ(sums.pastRatio[0], 0.2f);               // two days before today
    EXPECT_FLOAT_EQ(sums.pastRatio[1], 0.3f - 0.2f + 0.2f); // five
    EXPECT_FLOAT_EQ(sums.pastActivity[0], 2 * 0.15f);
    EXPECT_FLOAT_EQ(sums.pastNet[0], 100 * (20 + 10) * 100);                              // by each day's price
    // The 6th is older than every bar but still counts, at a price of 10.
    EXPECT_FLOAT_EQ(sums.pastNet[1], (100 * (20 + 10 + 10) - 200 * 10 + 200 * 10) * 100); // the first day has no bar
    EXPECT_FLOAT_EQ(sums.pastPercent[0], 2 * 1.0f);
    // The run goes back over the 12th, 11th and 8th and ends at the 7th, when sells prevailed.
    // pastDays counts the buying days in the whole window, so the 6th makes it 4.
    EXPECT_EQ(sums.pastRunDays, 3);
    EXPECT_EQ(sums.pastDays, 4);
    EXPECT_EQ(sums.runDays, 0); // nobody bought today
    EXPECT_FLOAT_EQ(sums.ratio[0], sums.pastRatio[0]);

    // Without float shares there is nothing to measure by.
    Find("1600000")->floatShares = 0;
    // The sums are already there, so without this the update would not measure them again. Ratios
    // turn 0 rather than being divided by zero, while the net amount needs no float shares.
    g_stockTable->MarkPastDaysDue();
    UpdateMultiDayStats();
    EXPECT_EQ(sums.pastRatio[1], 0);
    EXPECT_EQ(sums.todayActivity, 0);
    EXPECT_FLOAT_EQ(sums.pastNet[0], 100 * (20 + 10) * 100);
}

TEST_F(DayStats, ThePackageServesWhereAnInstrumentHasNoFileOfItsOwn)
{
    g_HostOptions.secondCodeSet = 1; // and no right to more
    UpdateMultiDayStats();
    // The option matters during the update alone, as Sums() only reads the finished record.
    g_HostOptions = {};
    EXPECT_FLOAT_EQ(Sums().pastRatio[0], 0.2f);
}

TEST_F(DayStats, PastDaysAreReadAgainForOtherWindows)
{
    UpdateMultiDayStats();
    // Replaces the newest past day by one with net buys of 1000. The old 0.2 stays until the
    // window changes; a window of 2 then covers this day alone, and 1000 / 1000 = 1.
    Merge({ Day(20120612, 1000, 0) });
    UpdateMultiDayStats();
    EXPECT_FLOAT_EQ(Sums().pastRatio[0], 0.2f);
    g_state.shortWindow = 2;
    UpdateMultiDayStats();
    EXPECT_FLOAT_EQ(Sums().pastRatio[0], 1);
}

// What lies before a gap is no part of the last days: neither sum may be taken for the whole one.
TEST_F(DayStats, SumsAreUnknownWhereStatisticsEndBeforeTheDayBars)
{
    // Statistics were merged for Shanghai only, so Shenzhen is taken out of the question and put
    // back at the end.
    g_state.hasFlowStatistics[Shenzhen] = false;
    const DayRecord index[] = { CSmallMarket::Bar(20120612, 10), CSmallMarket::Bar(20120613, 10) };
    // The statistics end on the 12th. For the 13th that is the day before and the sums are known;
    // for the 14th the index has a bar of the 13th that the statistics lack, and the sum must be
    // 0, not a partial one.
    for (const int today : { 20120613, 20120614 }) {
        g_state.tradingDate = today;
        files::Replace(GetDayFileName(Shanghai, "000001"), { reinterpret_cast<const char*>(index), sizeof index });
        g_stockTable->MarkPastDaysDue();
        UpdateMultiDayStats();
        EXPECT_EQ(g_stockTable->KnowsPastDays(), today == 20120613);
        EXPECT_EQ(Sums().pastActivity[0] > 0, today == 20120613);
    }
    g_state.hasFlowStatistics[Shenzhen] = true;
}

// Where both end before the last working day, that was a holiday or was never downloaded.
TEST_F(DayStats, TheIndexTellsAMissingDayFromAHoliday)
{
    market.WriteCodes({ { 0, "000001" }, { 1, "000001" }, { 1, "600000" }, { 1, "999999" } });
    ASSERT_TRUE(market.Load());
    g_state.hasFlowStatistics[Shenzhen] = false;
    g_state.tradingDate = 20120614;
    const DayRecord bar = CSmallMarket::Bar(20120612, 3277.96f);
    ASSERT_TRUE(WriteDayFile(Find("1000001"), std::span(&bar, 1)));
    // KnowsPastDays tells the outcome of the last update, so the update has to run first.
    const auto isKnown = [] {
        UpdateMultiDayStats();
        return g_stockTable->KnowsPastDays();
    };
    EXPECT_FALSE(isKnown()) << "no quote has come yet";
    // The last bar closes at 3277.96. A previous close of 3278.5 means that the 13th was traded
    // and is missing. A difference of 0.01 still counts as the same close, so that rounding does
    // not turn a holiday into a gap.
    for (const auto& [before, wasHoliday] : { std::pair(3278.5f, false), { 3277.96f, true }, { 3277.97f, true } }) {
        const QuoteRecord quote { .prevClose = before };
        g_stockTable->SetQuote(Shanghai, Find("1999999")->index, &quote);
        g_stockTable->MarkPastDaysDue();
        EXPECT_EQ(isKnown(), wasHoliday) << before;
    }
    g_state.hasFlowStatistics[Shenzhen] = true;
}

TEST_F(DayStats, TodayComesFromTheLiveFigures)
{
    FlowStatHeader header { .buyPlaced = 7 };
    FlowStatRecord flow {};
    // With this factor the packed counts stand for themselves, as in Day().
    flow.factors[0] = flow.factors[1] = flow.factors[2] = CountsAsTheyAre;
    // The last two indexes are laid out flat, four to a row: [1][2] becomes groupA[6] and [3][3]
    // becomes groupB[15]. The 5 and 6 add up to the 11 in groupC[3].
    flow.counts[0][1][2] = 11;
    flow.counts[1][2][1] = 5;
    flow.counts[1][3][1] = 6;
    flow.counts[2][3][3] = 13;
    QuoteRecord quote {};
    QuoteDepthRecord depth {};
    depth.totalBidVolume = 17;
    g_stockTable->SetQuote(Shanghai, Find("1600000")->index, &quote, &depth);
    g_stockTable->SetFlowStats(Shanghai, Find("1600000")->index, &header, &flow);

    // Five stored days and today make six rows; the limit of 3 keeps the 11th, the 12th and today.
    const std::vector<DayStatRecord> rows = g_stockTable->GetDayStats(Find("1600000"), 3); // the oldest make room
    ASSERT_EQ(rows.size(), 3u);
    EXPECT_EQ(rows[0].date, 20120611);
    const DayStatRecord& today = rows[2];
    EXPECT_EQ(today.date, CSmallMarket::Today);
    EXPECT_FLOAT_EQ(today.groupA[6], 11);
    EXPECT_FLOAT_EQ(today.groupC[3], 11);
    EXPECT_FLOAT_EQ(today.groupB[15], 13);
    EXPECT_EQ(today.restBuy, 17);
}

TEST_F(DayStats, ALoginWhileTheUserLooksOnIsSurvived)
{
    class CLogin : public IProgressWindow
    {
    public:
        void Step(std::string_view) override {}
        bool HandleMessages() override
        {
            // Destroys the table in the middle of the update, so pointers to its records are dead
            // once HandleMessages returns. The sums in the new table stay 0.
            g_stockTable = std::make_unique<CStockTable>();
            return g_stockTable->LoadCodeTables(true);
        }
    };
    g_openProgress = [](auto, auto) { return std::make_unique<CLogin>(); };
    UpdateMultiDayStats();
    EXPECT_EQ(Sums().pastRatio[0], 0);
    // The next update must not log in again. It is checked by the net amount, since the float
    // shares were set by hand on the old table.
    g_openProgress = {};
    UpdateMultiDayStats();
    EXPECT_FLOAT_EQ(Sums().pastNet[0], 100 * (20 + 10) * 100);
}

TEST_F(DayStats, AWindowThatAsksMeanwhileDoesNotReadThePastDaysAgain)
{
    struct CAsking : IProgressWindow
    {
        void Step(std::string_view) override {}
        // Calls the update from within itself. If the inner call started reading again, it would
        // open another window, and so on without end.
        bool HandleMessages() override { return UpdateMultiDayStats() != 0; }
    };
    int opened = 0;
    g_openProgress = [&](auto, auto) { return ++opened, std::make_unique<CAsking>(); };
    UpdateMultiDayStats();
    EXPECT_LE(opened, 2) << "once for each market";
    EXPECT_FLOAT_EQ(Sums().pastNet[0], 100 * (20 + 10) * 100);
}
