/*
 * Opens reports by typing their numbers, as a user would, and compares what the grid exports or
 * shows with the settings, formulas and figures behind it. The tests on Terminal run offline and
 * look at pages, titles and columns. The one on Life runs a host of its own and adds up the blocks
 * again from the single stocks. Reports are computed after the input that causes it, so most
 * checks wait until the page shows the result. Settings that a report starts from are made before
 * its number is typed.
 */
#include "data/formula/indicators/FormulaRun.h"
#include "data/grids/GridView.h"
#include "data/grids/reports/HisView.h"
#include "data/ids/FrameCommands.h"
#include "data/pages/PageServices.h"
#include "data/pages/unit/UnitMessages.h"
#include "data/store/history/ExdayStore.h"
#include "data/store/blocks/BlockCategories.h"
#include "data/store/settings/GlobalState.h"
#include "data/store/table/DsMarkets.h"
#include "modules/formulacalc/CalcInterface.h"
#include "platform/base/Clock.h"
#include "tests/data/shell/Life.h"

TEST_F(Terminal, AReportOpensByItsNumberAndStaysWhileWorkRuns)
{
    Start({ "offline" });
    HearMessages();
    Find(".404");
    auto* page = dynamic_cast<CHisView*>(g_viewList.ActiveView());
    ASSERT_TRUE(page);
    EXPECT_TRUE(page->GetReport().MakeExportText(false, false).starts_with("区间分析报表--换手率排名"));
    Find(".402");
    // Another number does not open a second page: the same view stays and only its mode changes.
    EXPECT_EQ(g_viewList.ActiveView(), page);
    EXPECT_EQ(page->GetMode(), CHisView::Strength);

    // Closing the page from within its own work must be put off, as the work still uses it: the
    // count stays 1 here and falls to 0 only after Run has returned. From then on the pointer is
    // no longer valid.
    CLongWork(page, "").Run(1, [this](std::int64_t) {
        CloseViewByName("His");
        robot.Rest();
        EXPECT_EQ(g_viewList.GetOpenCount<CHisView>(), 1);
    });
    EXPECT_TRUE(robot.WaitUntil([] { return g_viewList.GetOpenCount<CHisView>() == 0; }));
}

TEST_F(Terminal, TheReportFollowsTheFormulasThatItSortsBy)
{
    Start({ "offline" });
    HearMessages();
    g_settings.indicatorSorts = 1;
    g_settings.sortIndicators = { "MA" };
    Find(".401");
    auto* page = dynamic_cast<CHisView*>(g_viewList.ActiveView());
    ASSERT_TRUE(page);
    const auto shows = [page](const char* text) {
        return text::Find(page->GetReport().MakeExportText(false, true), text) != std::string::npos;
    };
    ASSERT_TRUE(shows("MA5"));
    tag_INDEXINFO& average = *g_formulas->GetIndexInfo(IndicatorFormula, "MA");
    // Kept this way, the new value reaches the open report without any message from the test.
    KeepParameterValues(average, DaySlot, std::array { 7.0f });
    EXPECT_TRUE(robot.WaitUntil([&] { return shows("MA7"); }));

    // Written straight into the formula, which tells nobody, so the message has to follow.
    average.parameters[0].values[DaySlot] = 8;
    frame->SendMessage(WM_UNIT_FORMULASCHANGED); // as the manager of formulas tells it
    EXPECT_TRUE(robot.WaitUntil([&] { return shows("MA8"); }));
}

TEST_F(Terminal, TheListOfFundsOpensAmongTheQuotesAlsoFromAReport)
{
    Start({ "offline" });
    HearMessages();
    Find(".402");
    // Both flags are set while the report is in front, so the command has to change the kind of
    // page as well as open the list.
    g_state.hasExtendedMarkets = g_dsOptions.hasFunds = true;
    frame->SendMessage(WM_COMMAND, CommandFundPlatform);
    robot.Rest();
    EXPECT_TRUE(dynamic_cast<CGridView*>(g_viewList.ActiveView()));
}

TEST_F(Life, TodaysBlocksFollowTheHostInAnyTimeZone)
{
    constexpr int nameColumn = 0, amountColumn = 3, firstFlowColumn = 9;
    constexpr int ahead = 9 * 3600; // here the exchange would have closed
    // The clock here runs 9 hours ahead of the exchange: 10 * 3600 puts it at 19:00, 11 * 3600 at
    // 20:00. The factor turns seconds into milliseconds.
    const auto setClock = [](int second) { clocks::SetForTest((DateToCTime(MadeMarketDate) + second + ahead) * 1000); };
    setClock(10 * 3600);
    StartHost();
    host->SetBehaviour({ .offer = HostOffer::All });
    Start({ "connect" });
    HearMessages();
    ASSERT_TRUE(robot.WaitUntil(IsBack, patience));
    // Without the days before there were no sums over many days.
    for (const auto& [market, code] : { std::pair(Shenzhen, 1), std::pair(Shanghai, 600000) }) {
        const ExdayRecord past { .flow = { .date = 20261224, .scaleA = 1e6F, .groupA = { 500 } }, .code = code };
        // The batch only points at the bytes of past, which therefore has to live until the call
        // has returned.
        ASSERT_TRUE(g_exdayStore->MergeBatch(
            market, std::array { ExdayBatch { past.flow.date, { reinterpret_cast<const char*>(&past), sizeof past } } }));
    }
    g_settings.currentBlock = CHotBlockReportGrid::RegionKind;
    Find(".400");
    auto& page = dynamic_cast<CHisView&>(*g_viewList.ActiveView());
    const CReportGrid& report = page.GetReport();
    ASSERT_EQ(report.GetRowCount(), RegionCount);
    ASSERT_EQ(report.GetColumnCount(), firstFlowColumn + 4);

    // Adds up every region anew and compares it with the report: the amounts come from the host's
    // board, the flows from the program's own table. Any difference gives false, so that it can be
    // asked again until the report has caught up.
    const auto isFresh = [&] {
        const auto board = host->Market().Board();
        bool hasFlows = false;
        for (int region = 0; region < RegionCount; ++region) {
            EXPECT_EQ(report.GetCell(region, nameColumn).shown.text, GetCategoryName(CategoryBlocks, BlockRegion + region));
            double amount = 0, flows[4] = {};
            const IndexList members = GetCategoryCodes(BlockRegion + region, CategoryBlocks);
            for (const int stock : members) {
                const CodeRecord& code = *g_stockTable->GetCodeRecord(stock);
                const MultiDayStatRecord own = *g_stockTable->GetMultiDayStats(code.market, code.index);
                amount += board->QuoteOf(*board->Find(code.market, code.code)).amount;
                // In the order of the four columns from firstFlowColumn on; the loop below relies
                // on it.
                flows[0] += own.todayNet, flows[1] += own.net[0], flows[2] += own.net[1], flows[3] += own.todayDifference;
            }
            const auto shows = [&](int column, double sum) {
                // The allowance is 100 plus a ten-thousandth of the sum: for 1000000 it is 200. A
                // region without members passes whatever its cells hold.
                return members.empty() || std::abs(report.GetCell(region, column).shown.number - sum) <= 100 + std::abs(sum) * 1e-4;
            };
            // Sums that are all zero would also match a report that has no flows yet, so at least
            // one region must have some.
            hasFlows = hasFlows || flows[0] != 0;
            for (int flow = 0; flow < 4; ++flow) {
                if (!shows(amountColumn, amount) || !shows(firstFlowColumn + flow, flows[flow]))
                    return false;
            }
        }
        return hasFlows;
    };
    EXPECT_TRUE(robot.WaitUntil(isFresh, patience));

    setClock(11 * 3600);
    host->Clock().Set(MadeMarketDate, 11 * 3600, 0);
    // The host has moved on an hour and the report has not, so the comparison must fail; this also
    // shows that it can tell old figures from new ones.
    EXPECT_FALSE(isFresh());
    // Waits for the running computation to end, so that the timer sent next does not meet it.
    ASSERT_TRUE(robot.WaitUntil([&] { return !page.IsComputing(); }, patience));
    page.SendMessage(WM_TIMER, CHisView::RefreshTimer);
    EXPECT_TRUE(robot.WaitUntil(isFresh, patience));
}
