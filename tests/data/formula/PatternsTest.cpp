/*
 * Checks candle shapes, the bar on which a pattern completes, and the smart screening with its
 * cache and dialog. The pattern tests work on days from MakeDays; the SmartScreening tests run
 * CPatternSelector over the made-up market, where AllHits turns a whole selection into one list,
 * so that two runs can be compared. What is expected comes from a plain second calculation or from
 * an earlier run. The connection, the refresh queue, the clock and the time zone are global, so
 * the tests that change them put them back at their end.
 */
#include "data/bridge/ModuleServices.h"
#include "data/formula/indicators/FormulaTree.h"
#include "data/formula/select/Patterns.h"
#include "data/formula/select/SmartSelectDlg.h"
#include "data/quote/RefreshQueue.h"
#include "data/store/table/HostClock.h"
#include "platform/base/ClockLeap.h"
#include "platform/base/LocalTime.h"
#include "tests/data/formula/ScreeningFixture.h"

using namespace candles;

namespace
{

// Behind twenty days without a move.
std::vector<DayRecord> MakeDays(std::initializer_list<std::pair<float, float>> opensAndCloses)
{
    // The flat days have the indexes 0 to 19, so the first day given lies at 20. High and low go
    // one beyond the body: 100 to 104 gets a high of 105 and a low of 99.
    std::vector<DayRecord> days(20, DayRecord { {}, 100, 100, 100, 100 });
    for (const auto& [open, close] : opensAndCloses)
        days.push_back({ {}, open, std::max(open, close) + 1, std::min(open, close) - 1, close });
    return days;
}

// Searches by id, while FindPattern counts by number and may return null for some numbers. The id
// has to exist, since nothing else ends the loop.
const Pattern& PatternOf(int id)
{
    const Pattern* found = nullptr;
    for (int number = 0; !found || found->id != id; ++number)
        found = FindPattern(number);
    return *found;
}

TEST(Candles, HaveTheirShadows)
{
    // Open, high, low and close. With 10, 15, 9, 11 the upper shadow is 4, the lower 1 and the
    // body 1, which makes LongUpper; a high of 13 leaves an upper shadow of 2, which is just
    // UpperDominant. Without a body, shadows of 3 and 1 still count as EqualShadows.
    const std::pair<Candle, Shadow> cases[] = {
        { { 10, 10, 10, 10 }, Bare },
        { { 10, 10, 9, 10 }, LowerOnly },
        { { 10, 12, 10, 11 }, UpperOnly },
        { { 10, 13, 9, 10 }, EqualShadows },
        { { 10, 15, 9, 11 }, LongUpper },
        { { 10, 12, 6, 11 }, LongLower },
        { { 10, 13, 9, 11 }, UpperDominant },
        { { 10, 12, 8, 11 }, OtherShadows },
    };
    for (const auto& [candle, shadow] : cases)
        EXPECT_EQ(candle.CandleShadow(), shadow);
    EXPECT_EQ((Candle { 98, 100, 98, 100 }).CandleBody(), Medium);
    EXPECT_EQ((Candle { 92, 100, 92, 100 }).CandleBody(), Medium);
}

TEST(Patterns, CompleteOnTheirLastBarAndNoLater)
{
    const std::pair<int, std::vector<DayRecord>> cases[] = {
        { 4, MakeDays({ { 100, 104 }, { 101, 105 }, { 100, 104 } }) },
        { 13, MakeDays({ { 110, 106 }, { 108, 104 }, { 106, 102 }, { 104, 100 }, { 100, 110 } }) },
        { 17, MakeDays({ { 100, 90 }, { 88, 78 }, { 76, 66 } }) },
        { 24, MakeDays({ { 100, 97 }, { 96, 101 } }) },
        { 28, MakeDays({ { 100, 94 }, { 97, 97 } }) },
        { 32, MakeDays({ { 104, 100 }, { 98, 103 }, { 103, 99 } }) },
        { 35, MakeDays({ { 110, 106 }, { 108, 100 }, { 100, 104 }, { 102, 106 }, { 104, 108 }, { 108, 104 }, { 106, 102 } }) },
        { 42, MakeDays({ { 100, 101 }, { 101, 103 }, { 103, 106 } }) },
        { 58, MakeDays({ { 100, 110 }, { 109, 106 }, { 107, 104 }, { 105, 102 }, { 103, 112 } }) },
        { 60, MakeDays({ { 110, 106 }, { 108, 104 }, { 106, 102 }, { 102, 108 }, { 105, 112 } }) },
        { 74, MakeDays({ { 110, 106 }, { 108, 104 }, { 104, 109 }, { 109, 105 }, { 107, 103 } }) },
        { 91, MakeDays({ { 100, 102 }, { 104, 115 }, { 103, 101 } }) },
        { 101, MakeDays({ { 100, 110 }, { 112, 104 } }) },
        { 111, MakeDays({ { 110, 106 }, { 108, 104 }, { 102, 98 }, { 100, 96 } }) },
        { 132, MakeDays({ { 100, 99 }, { 99, 90 }, { 90, 89 } }) },
    };
    for (auto [id, days] : cases) {
        const int last = static_cast<int>(days.size()) - 1;
        // The first case has 23 days, so the key bar must be 22. With the first 22 days alone
        // there must be no bar at all, which shows that the last day really is needed.
        EXPECT_EQ(PatternOf(id).findKeyBar(CCandles(days)), last) << id;
        EXPECT_EQ(PatternOf(id).findKeyBar(CCandles(std::span(days).first(last))), NoBar) << id;
        // One more flat day at 100 follows. The pattern may be lost by it, but its key bar may not
        // move on to the new day. The loop copies each case, so the days can grow here.
        days.push_back(days.front());
        EXPECT_LE(PatternOf(id).findKeyBar(CCandles(days)), last) << id;
    }
}

TEST(Patterns, CountOnlyInTheirPosition)
{
    const std::vector<DayRecord> days = MakeDays({ { 100, 96 }, { 90, 86 }, { 80, 76 }, { 70, 66 }, { 66, 60 }, { 59, 67 } });
    std::vector<float> turns(days.size());
    // One turn, on the last flat day, divides the days into the two legs expected below.
    turns[19] = 1;
    PositionStatistics position = MeasurePosition(days, turns);
    // 71 is the mean of the last five closes, 86, 76, 66, 60 and 67. The lowest close is 60, and
    // 40 is the distance from there to the highest, 100.
    EXPECT_FLOAT_EQ(position.level, (71.0f - 60) / 40);
    // From the close of 100 at the turn to 67 is a change of -33. Divided by 100 and by the seven
    // days 19 to 25, both counted, this gives -33 / 700.
    EXPECT_FLOAT_EQ(position.rate, -33.0f / 700);
    EXPECT_EQ(position.legCount, 2);
    EXPECT_EQ(RecognizePatterns(days, position), &PatternOf(24));
    EXPECT_FALSE(TestPattern(PatternOf(24), days, position, CombinedLevels));
    // The bars stay the same and only the level is raised, so the other pattern found now is due
    // to the position alone.
    position.level = 0.9f;
    EXPECT_EQ(RecognizePatterns(days, position), &PatternOf(94));
}

class SmartScreening : public ScreeningFixture
{
protected:
    // Puts the hits of all buy signals and pattern ids one behind the other. The inner insert
    // returns the place of the new -1 and the outer one puts the hits before it, so -1 ends each
    // list and a hit that moves to another list makes a difference.
    static IndexList AllHits(const CPatternSelector& selector)
    {
        IndexList hits;
        const auto add = [&hits](const IndexList& more) { hits.insert(hits.insert(hits.end(), -1), more.begin(), more.end()); };
        for (const SmartKind& kind : GetBuySignalKinds())
            add(selector.GetKindHits(kind));
        for (int id = 1; id <= GetPatterns(3).back().id; ++id)
            add(selector.GetPatternHits(id));
        return hits;
    }
    static CPatternSelector Select(int date)
    {
        CPatternSelector selector;
        // ASSERT_TRUE would return without a value, which GoogleTest allows in void functions
        // only.
        EXPECT_TRUE(selector.Select(date));
        return selector;
    }
};

TEST_F(SmartScreening, KindsAndSignalsAgreeWithTheirDefinitions)
{
    const CPatternSelector selector = Select(MadeMarketDate);
    ExpectHits(selector.GetKindHits(GetCompanyKinds().back()),
        [](const CodeRecord& code) { return code.finance.undistributedProfit >= 0.5 * code.finance.totalShares; });
    ExpectHits(selector.GetKindHits(GetCompanyKinds()[9]), [](const CodeRecord& code) {
        // The profit is stretched to a full year: 9000 after nine months counts as 12000, which is
        // 0.6 for each of 20000 shares and just enough.
        return code.floatShares > 15000 && code.finance.netProfit * 12 / code.reportMonths / code.finance.totalShares >= 0.6f;
    });

    constexpr int date = 20261211;
    ExpectHits(Select(date).GetKindHits(GetBuySignalKinds()[4]), [](const CodeRecord& code) {
        const Days days = ReadDaysUpTo(code, date, 500);
        // MACD with 12, 26 and 9 days, started at the first close. A hit needs the lead over the
        // signal line to turn positive on the very last day. Without days both leads stay 0, which
        // is no hit.
        double fast = days.empty() ? 0 : days[0].close, slow = fast, signal = 0, lead = 0, leadBefore = 0;
        for (const DayRecord& day : days) {
            fast += (day.close - fast) * 2 / 13;
            slow += (day.close - slow) * 2 / 27;
            signal += (fast - slow - signal) * 2 / 10;
            leadBefore = std::exchange(lead, fast - slow - signal);
        }
        return leadBefore <= 0 && lead > 0;
    });
}

TEST_F(SmartScreening, AHolidayMeansTheTradingDayBefore)
{
    constexpr int friday = 20261211, sunday = 20261213, monday = 20261214;
    EXPECT_EQ(AllHits(Select(sunday)), AllHits(Select(friday)));
    // Without this, a selection that ignores its date would pass the line above.
    EXPECT_NE(AllHits(Select(sunday)), AllHits(Select(monday)));
}

TEST_F(SmartScreening, TheCacheIsMatchedByCodeAndYieldsToNewBars)
{
    constexpr size_t headerSize = 9, recordSize = 12;
    const std::string path = market.UserFile("tmp\\clecache.tmp");
    const IndexList computed = AllHits(Select(MadeMarketDate));
    // Takes out the first record, so those behind it move up by one place. Whoever matched the
    // records by position would now give each share the patterns of another.
    std::string bytes = files::Read(path).value().erase(headerSize, recordSize); // as before a new listing
    files::Replace(path, bytes);
    EXPECT_EQ(AllHits(Select(MadeMarketDate)), computed);

    constexpr int neverFound = 10;
    // A pattern that no share has is forged into what is now the first record, that of the second
    // share. Finding it there proves that the result was read from the cache and not computed.
    bytes[headerSize + recordSize - 2] = neverFound;
    files::Replace(path, bytes);
    EXPECT_EQ(Select(MadeMarketDate).GetPatternHits(neverFound), IndexList { Shares()[1] });
    // Writing a day file, even with no days to add, has to make the cache outdated: the forged
    // pattern is gone again.
    WriteDayFile(&Code(Shares()[0]), std::span<const DayRecord>());
    EXPECT_EQ(AllHits(Select(MadeMarketDate)), computed);
}

TEST_F(SmartScreening, ResultsOfIncompleteQuotesAreNotKept)
{
    // Incomplete comes first, because the file left by a complete refresh would still be there in
    // the other round.
    for (const RefreshEnd end : { RefreshEnd::Incomplete, RefreshEnd::Complete }) {
        const CRefreshThatEnds refresh(end);
        ASSERT_TRUE(RefreshQuotesToScreen(0, false));
        Select(MadeMarketDate);
        EXPECT_EQ(files::Exists(market.UserFile("tmp\\clecache.tmp")), end == RefreshEnd::Complete);
    }
}

TEST_F(SmartScreening, TheCacheYieldsToOtherParameters)
{
    const IndexList standard = AllHits(Select(MadeMarketDate));
    {
        // The guard holds the faster values only within this block. The selection behind it must
        // not take over what was found with them.
        const CParameterGuard faster(Formula(ConditionFormula, "MACD买入"), DaySlot, std::array { 2.f, 5.f, 2.f });
        EXPECT_NE(AllHits(Select(MadeMarketDate)), standard);
    }
    EXPECT_EQ(AllHits(Select(MadeMarketDate)), standard);
}

TEST_F(SmartScreening, TheDialogListsTheHitsOfTheChosenCondition)
{
    const CPatternSelector selector = Select(20261211);
    CSmartSelectDlg dialog;
    ASSERT_TRUE(dialog.Create(nullptr));
    dialog.ShowWindow(SW_SHOW);
    dialog.SetResults(selector, 20261211);
    EXPECT_EQ(dialog.GetWindowText(), "智能选股 2026-12-11");

    auto& tabs = dynamic_cast<CTabCtrl&>(*dialog.GetDlgItem(CSmartSelectDlg::Tabs));
    CRect companies;
    tabs.GetItemRect(4, &companies);
    // A real click, because in Win32 setting the current tab from code sends no notification of
    // the change.
    robot.Click(tabs, companies.CenterPoint());
    SelectRow(dynamic_cast<CListCtrl&>(*dialog.GetDlgItem(CSmartSelectDlg::ConditionList)), 15);
    const IndexList hits = selector.GetKindHits(GetCompanyKinds()[15]);
    const auto& results = dynamic_cast<CListCtrl&>(*dialog.GetDlgItem(CSmartSelectDlg::ResultList));
    EXPECT_EQ(dialog.GetDlgItemText(CSmartSelectDlg::CountLabel), text::Format("选出%zu支", hits.size()));
    EXPECT_EQ(results.GetItemText(0, 0), Code(hits.at(0)).code);
    EXPECT_EQ(results.GetItemText(0, 2), text::Format("%.2f", g_stockTable->GetLastPrice(&Code(hits[0]))));
}

TEST_F(SmartScreening, OverNightTheDialogKeepsTheChoiceAndTellsItsDate)
{
    const CPatternSelector selector = Select(MadeMarketDate);
    CSmartSelectDlg dialog;
    ASSERT_TRUE(dialog.Create(nullptr));
    dialog.ShowWindow(SW_SHOW);
    dialog.SetResults(selector, MadeMarketDate);
    EXPECT_TRUE(dialog.GetWindowText().starts_with("智能选股 (计算于"));
    auto& tabs = dynamic_cast<CTabCtrl&>(*dialog.GetDlgItem(CSmartSelectDlg::Tabs));
    CRect companies;
    tabs.GetItemRect(4, &companies);
    robot.Click(tabs, companies.CenterPoint());
    auto& conditions = dynamic_cast<CListCtrl&>(*dialog.GetDlgItem(CSmartSelectDlg::ConditionList));
    auto& results = dynamic_cast<CListCtrl&>(*dialog.GetDlgItem(CSmartSelectDlg::ResultList));
    const IndexList hits = selector.GetKindHits(GetCompanyKinds()[15]);
    ASSERT_GT(hits.size(), 2u);
    SelectRow(conditions, 15);
    SelectRow(results, 2);

    SetHostToday(MadeMarketDate + 1);
    // The first hit is mapped to -1 and leaves the list, so the share chosen in row 2 moves to row
    // 1. The selection has to follow the share and not the row.
    dialog.Renumber([delisted = hits[0]](int before) { return before == delisted ? -1 : before; });
    // Sent by hand, so that the test need not wait for the timer. Now that the host has a new day,
    // the title must name the day of the results.
    dialog.SendMessage(WM_TIMER, 17);
    EXPECT_TRUE(dialog.GetWindowText().starts_with("智能选股 2026-12-25 (计算于"));
    EXPECT_EQ(GetSelectedRow(conditions), 15);
    EXPECT_EQ(dialog.GetDlgItemText(CSmartSelectDlg::CountLabel), text::Format("选出%zu支", hits.size() - 1));
    EXPECT_EQ(results.GetItemText(GetSelectedRow(results), 0), Code(hits[2]).code);
}

// No page shows these instruments, so nobody else asks for them.
TEST_F(SmartScreening, TheDialogKeepsTheQuotesInSightFresh)
{
    CQuoteRefreshQueue queue;
    g_moduleServices.refreshQueue = &queue;
    g_bHqConnected = 1;
    CSmartSelectDlg dialog;
    ASSERT_TRUE(dialog.Create(nullptr));
    dialog.ShowWindow(SW_SHOW);
    dialog.SetResults(Select(MadeMarketDate), MadeMarketDate);
    auto& tabs = dynamic_cast<CTabCtrl&>(*dialog.GetDlgItem(CSmartSelectDlg::Tabs));
    CRect companies;
    tabs.GetItemRect(4, &companies);
    robot.Click(tabs, companies.CenterPoint());
    SelectRow(dynamic_cast<CListCtrl&>(*dialog.GetDlgItem(CSmartSelectDlg::ConditionList)), 15);

    auto& results = dynamic_cast<CListCtrl&>(*dialog.GetDlgItem(CSmartSelectDlg::ResultList));
    results.EnsureVisible(results.GetItemCount() - 1);
    RefreshJob job;
    // Empties the queue of what opening and scrolling asked for, so that the next job comes from
    // the timer.
    while (queue.TakeJob(job)) {}
    dialog.SendMessage(WM_TIMER, 17);
    ASSERT_TRUE(queue.TakeJob(job));
    // Fewer instruments than rows, and the last of them in the last row: just the rows in sight
    // are asked for.
    EXPECT_LT(job.indexes.size(), static_cast<size_t>(results.GetItemCount()));
    EXPECT_EQ(Code(job.indexes.back()).code, results.GetItemText(results.GetItemCount() - 1, 0));

    CodeRecord& last = Code(job.indexes.back());
    const QuoteRecord fresh { .prevClose = 10, .last = 12.34f };
    g_stockTable->SetQuote(last.market, last.index, &fresh);
    // Plays the answer to the job, upon which the dialog has to show the new price from the table.
    dialog.SendMessage(job.message, job.wParam, job.lParam);
    EXPECT_EQ(results.GetItemText(results.GetItemCount() - 1, 2), "12.34");
    // The queue is a local object, so the global pointer must not outlive it.
    g_moduleServices.refreshQueue = nullptr;
    g_bHqConnected = 0;
}

TEST_F(SmartScreening, HitsServeForAnHourButNotBeyondTheCloseAndTheTitleTellsTheirTime)
{
    const std::time_t midnight = DateToCTime(MadeMarketDate);
    CSmartSelectDlg dialog;
    ASSERT_TRUE(dialog.Create(nullptr));
    g_HostOptions.isClockKnown = 1;
    // Results of 10:00 still serve at 10:50. At 10:51 the machine's clock was put three hours
    // ahead and shows 13:51, but the known leap is deducted. At 11:10 the hour is over. Those of
    // 14:40 are only half an hour old at 15:10, but the market has closed at 15:00 in between.
    const struct
    {
        int minute, setBy; // of the machine's clock, which somebody may set
        bool wasCurrent;   // what was found before
        const char* title;
    } cases[] = { { 600, 0, false, "智能选股 (计算于10:00)" }, { 650, 0, true, "智能选股 (计算于10:00)" },
        { 651, 180, true, "智能选股 (计算于10:00)" }, { 670, 180, false, "智能选股 (计算于11:10)" },
        { 880, 0, false, "智能选股 (计算于14:40)" }, { 910, 0, false, "智能选股 (计算于15:10)" } };
    for (const auto& [minute, setBy, wasCurrent, title] : cases) {
        clocks::SetForTest((midnight + (minute + setBy) * 60) * 1000);
        clocks::SetLeapForTest(setBy * 60 * 1000);
        EXPECT_EQ(dialog.GetWindowText().starts_with("智能选股 (") && dialog.IsCurrent(), wasCurrent) << minute;
        dialog.SetResults(Select(MadeMarketDate), MadeMarketDate);
        EXPECT_EQ(dialog.GetWindowText(), title) << minute;
    }
    clocks::SetLeapForTest(0);

    // The host's time goes on where summer begins over night.
    const char* const set = std::getenv("TZ");
    // Copied, because setenv may invalidate what getenv returned.
    const std::optional<std::string> before = set ? std::optional<std::string>(set) : std::nullopt;
    const auto signInAtMidnight = [](const char* zone) {
        zone ? setenv("TZ", zone, 1) : unsetenv("TZ");
        tzset();
        g_HostOptions.isClockKnown = 0;
        // Midnight depends on the zone, so it is taken after tzset. The clock is set before
        // FollowHostTime, which compares the host's time with it.
        const std::time_t now = DateToCTime(MadeMarketDate);
        clocks::SetForTest(now * 1000);
        FollowHostTime(ToLocalTime(now));
        return now;
    };
    // In this zone summer time begins on day 359, the 25th of December, at two o'clock. Ten hours
    // after midnight a local clock shows 11:00, but the host's time has simply gone on to 10:00.
    clocks::SetForTest((signInAtMidnight("CET-1CEST,J359,J360") + 600 * 60) * 1000);
    dialog.SetResults(Select(MadeMarketDate), MadeMarketDate);
    EXPECT_EQ(dialog.GetWindowText(), "智能选股 (计算于10:00)");
    signInAtMidnight(before ? before->c_str() : nullptr);
    clocks::SetForTest({});
    g_HostOptions.isClockKnown = 0;
}

} // namespace
