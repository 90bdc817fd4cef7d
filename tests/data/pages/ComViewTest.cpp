/*
 * Drives a whole chart page by keys, commands, typed text and drags, and checks which mode, units
 * and instrument it ends up with. A page mode is a sum of the kind of page, what lies beside the
 * chart and the number of a tab; changing it replaces units in their slots. Page keys step through
 * a list that was handed over, or through the store where the list doesn't reach. Pages of many
 * charts add cells, a marked one among them, and a remembered way back. Settings and chart states
 * are global and are reset for each test.
 */
#include "data/ids/ChartCommands.h"
#include "data/ids/FrameCommands.h"
#include "data/ids/Functions.h"
#include "data/ids/Messages.h"
#include "data/pages/ChartStates.h"
#include "data/pages/unit/ChartUnit.h"
#include "data/quote/UserRights.h"
#include "data/store/ShellServices.h"
#include "data/store/settings/UserSettings.h"
#include "platform/base/Files.h"
#include "tests/data/pages/PageFrame.h"
#include "tests/data/pages/SortingHost.h"

namespace
{

// A bare chart that notes what it is told: the last period, the last indicator and how many
// notices came. Each message still goes on to CUnit, so the base class behaves as usual.
class CPeriodChart : public CUnit, public ChartUnit
{
public:
    using CUnit::CUnit;
    int ProcessMsg(std::uint32_t message, WPARAM wParam, LPARAM lParam) override
    {
        if (message == WM_FXT_SETPERIOD)
            m_period = static_cast<int>(wParam);
        if (message == WM_UNIT_APPLYINDEX)
            indicator = static_cast<int>(wParam);
        notices += message == g_registeredMessages[ReReadNoticeMessage];
        return CUnit::ProcessMsg(message, wParam, lParam);
    }
    int GetPeriod() const override { return m_period; }

    int indicator = -1;
    int notices = 0; // of notes in the diary

private:
    int m_period = -1;
};
// Makes the page create this class wherever it asks for an FXT_UNIT, which is why the casts in the
// tests succeed.
const UnitClass<CPeriodChart> chart(FXT_UNIT);

class ComView : public testing::Test
{
protected:
    // Runs after the members are built, so the hooks saved here include whatever the market and
    // the page have set up. TearDown puts them back because a test may install its own message
    // box.
    void SetUp() override
    {
        g_settings = {};
        g_charts = {};
        m_before = g_shell;
    }
    void TearDown() override { g_shell = m_before; }

    int Index(const char* code, int id) { return g_stockTable->GetCodeIndex(code, id); }

    CMadeMarket market;
    CPageFrame pages;

private:
    ShellServices m_before;
};

TEST_F(ComView, OpensTheShellsInstrumentWithItsPanels)
{
    ASSERT_TRUE(pages.page);
    EXPECT_EQ(pages.page->PageMode, KlinePage + LowerChart + 1);
    EXPECT_EQ(pages.page->GetCurrentStock(), GetActiveViewCodeIndex());
    EXPECT_EQ(pages.page->UnitTypes[MainSlot], FXT_UNIT);
    EXPECT_EQ(pages.page->UnitTypes[QuoteSlot], HQ_UNIT);
    EXPECT_EQ(pages.page->UnitTypes[LowerSlot], ZST_UNIT);

    ASSERT_TRUE(pages.page->OpenCode("600000", 1));
    for (const int slot : { MainSlot, QuoteSlot, LowerSlot })
        EXPECT_EQ(pages.IndexOf(slot), Index("600000", 1));
    EXPECT_FALSE(pages.page->OpenCode("nothing", 1));
    EXPECT_EQ(pages.page->StockIndex, Index("600000", 1));
}

TEST_F(ComView, ChangingTheChartKeepsThePanels)
{
    CComView& page = *pages.page;
    page.SetPageMode(KlinePage + LowerTrades + 1);
    // A new unit may get the address of a freed one, so the old ones are told by a mark.
    constexpr int mark = 4711;
    page.GetUnit(QuoteSlot)->Option3 = page.GetUnit(MainSlot)->Option3 = mark;
    page.SetPageMode(IntradayPage + LowerTrades + 1);
    // The mark is still there, so the quote panel is the same unit as before, while the chart was
    // replaced by one of another type.
    EXPECT_EQ(page.GetUnit(QuoteSlot)->Option3, mark);
    EXPECT_EQ(page.UnitTypes[MainSlot], ZST_UNIT);
    EXPECT_NE(page.GetUnit(MainSlot)->Option3, mark);
}

TEST_F(ComView, TheChosenTabBesideTheChartComesBackAfterAShareOfHongKong)
{
    g_state.hasExtendedMarkets = true;
    LoadDsTables();
    g_UserRights.hongKong = 1;
    CComView& page = *pages.page;
    ASSERT_TRUE(page.OpenCode("600000", 1));
    page.SetPageMode(IntradayPage + LowerPrices + 1);
    // Prices aren't offered for this market, so the page falls back to trades. The user's own
    // choice is kept aside and returns with the next share that allows it.
    ASSERT_TRUE(page.OpenCode("00001", 31));
    EXPECT_EQ(page.PageMode, IntradayPage + LowerTrades + 1) << "it has trades alone";
    ASSERT_TRUE(page.OpenCode("000001", 0));
    EXPECT_EQ(page.PageMode, IntradayPage + LowerPrices + 1);

    page.SetPageMode(KlinePage + LowerChart + 2);
    ASSERT_TRUE(page.OpenCode("00001", 31));
    // The kind of page changes while the other market shows. Tab 2 was chosen beside the bars, and
    // it is still tab 2 beside the day's chart afterwards.
    page.SendMessage(WM_PAGE_FUNCTION, FunctionIntraday);
    ASSERT_TRUE(page.OpenCode("600000", 1));
    EXPECT_EQ(page.PageMode, IntradayPage + LowerTrades + 2) << "the day's chart has a tab of its own";
    g_UserRights = {};
}

TEST_F(ComView, FunctionsLeadToTheirPages)
{
    struct Case
    {
        int function;
        std::uint32_t mode;
    };
    // One page runs through all the rows, so each starts from the mode before it. That is why 902
    // stands twice, first opening the main force and then leading back to the trades, and why 300
    // gives one chart of bars after 502 but many of them after 900.
    for (const Case& one : { Case { 501, IntradayPage + LowerTrades + 1 }, { 300, KlinePage + LowerChart + 1 }, { 502, TradesPage },
             { 902, IntradayPage + LowerMainForce + 1 }, { 902, IntradayPage + LowerTrades + 1 }, { 801, KlinePage + LowerChart + 1 },
             { 900, MultiIntradayPage }, { 300, MultiKlinePage } }) {
        pages.page->SendMessage(WM_PAGE_FUNCTION, static_cast<WPARAM>(one.function));
        EXPECT_EQ(pages.page->PageMode, one.mode) << one.function;
    }
    for (const auto& [function, pane] : { std::pair(FunctionVolumeRatio, 2), { FunctionBuySellForce, 3 } }) {
        pages.page->SetPageMode(IntradayPage + LowerPrices + 1); // the tab beside the chart changes with it
        pages.page->SendMessage(WM_PAGE_FUNCTION, FunctionLightning);
        EXPECT_EQ(pages.page->UnitTypes[MainSlot], TICKZST_UNIT);
        pages.page->SetPageMode(IntradayPage + LowerPrices + 1);
        pages.page->SendMessage(WM_PAGE_FUNCTION, static_cast<WPARAM>(function));
        EXPECT_EQ(pages.page->UnitTypes[MainSlot], ZST_UNIT) << function;
        EXPECT_EQ(pages.page->IntradayPane, pane) << function;
    }
    for (const auto& [function, pane] : { std::pair(105, 3), { 106, 2 }, { 112, 3 }, { 113, 2 } }) { // an index, and what lies below it
        pages.page->SendMessage(WM_PAGE_FUNCTION, static_cast<WPARAM>(function));
        EXPECT_EQ(pages.page->GetUnit(MainSlot)->Style, pane) << function;
    }
    pages.page->SendMessage(WM_PAGE_FUNCTION, FunctionShenzhenIndex);
    EXPECT_EQ(pages.page->StockIndex, Index("399001", 0));
    EXPECT_EQ(ShellCurrentCode.code, "399001");
    ShellCurrentCode = {};
}

TEST_F(ComView, PageKeysStepThroughTheStoreAndWrap)
{
    CComView& page = *pages.page;
    const int last = g_stockTable->GetCount(MainCount) - 1;
    page.OpenIndex(last);
    pages.Key(VK_NEXT);
    EXPECT_EQ(page.StockIndex, 0);
    EXPECT_EQ(pages.IndexOf(MainSlot), 0);
    pages.Key(VK_PRIOR);
    EXPECT_EQ(page.StockIndex, last);

    // The page has shown last, then 0, then last again. Backspace goes one back in that history,
    // to 0, and with Shift one forward again.
    pages.Key(VK_BACK); // the instrument before
    EXPECT_EQ(page.StockIndex, 0);
    pages.Key(VK_BACK, CRobot::Shift);
    EXPECT_EQ(page.StockIndex, last);
}

TEST_F(ComView, PageKeysStepThroughAList)
{
    CComView& page = *pages.page;
    struct Case
    {
        int length;
        int first;
        int filled;
    };
    // From the first instrument, a page back wraps to the end. 90 codes fill ten pages of nine, so
    // the last begins at 81; 95 leave five over, which begin at 90. cells keeps its nine entries
    // either way, and a page forward wraps to 0.
    for (const Case& one : { Case { 90, 81, 9 }, { 95, 90, 5 } }) {
        BrowseList list { .current = 0 };
        for (int i = 0; i < one.length; ++i)
            list.codes.push_back(static_cast<std::int16_t>(i));
        page.SetMultiGpData(list);
        std::vector<int> cells;
        int first = -1;
        EXPECT_EQ(page.PageList(cells, 9, false, first), one.filled);
        EXPECT_EQ(first, one.first);
        EXPECT_EQ(cells.size(), 9u);
        page.PageList(cells, 9, true, first);
        EXPECT_EQ(first, 0);
    }
    g_handOver.stepping = { 5, 20, 7 };
    // In the codes given above, 20 is followed by 21, so reaching 7 shows that single steps go by
    // the list handed over for stepping.
    page.ShowInstrument(20);
    pages.Key(VK_NEXT);
    EXPECT_EQ(page.StockIndex, 7);
    page.ShowInstrument(9); // not in the list: the store follows
    pages.Key(VK_NEXT);
    EXPECT_EQ(page.StockIndex, 10);
    page.ShowInstrument(5); // back among the list's
    pages.Key(VK_NEXT);
    EXPECT_EQ(page.StockIndex, 20);
}

TEST_F(ComView, AListGoesOnWhereTheUserHasSteppedThoughHeGlancesAtOthers)
{
    constexpr int steppedTo = 20, outside = 9;
    CComView& page = *pages.page;
    page.SetMultiGpData({ .codes = { 5, steppedTo, 7 }, .current = 5 });
    page.OpenIndex(5);
    pages.Key(VK_NEXT);
    // Going to an index or showing an instrument outside the list is only a glance: a step from
    // there goes through the store, and the place in the list stays at 20.
    page.SendMessage(WM_PAGE_FUNCTION, FunctionShenzhenIndex);
    EXPECT_EQ(page.GetSteppedTo(), steppedTo);
    page.ShowInstrument(outside);
    pages.Key(VK_NEXT);
    ASSERT_EQ(page.StockIndex, outside + 1);
    EXPECT_EQ(page.GetSteppedTo(), steppedTo);

    CView other;
    g_viewList.AddView("", &other);
    page.OnActivateView(true, &page, &other);
    EXPECT_EQ(page.GetSteppedTo(), -1) << "these charts were opened anew";
    // The view is a local variable, so the list must let go of it before the test returns.
    g_viewList.RemoveView(&other);
}

TEST_F(ComView, PagesThroughALiveRankingShowEachInstrumentOnce)
{
    constexpr int rowCount = 60, shownRows = 20, cellCount = 9;
    IndexList all;
    for (std::int16_t stock = 0; stock < rowCount; ++stock)
        all.push_back(stock);
    for (const bool forward : { true, false }) {
        CSortingHost host({ all.rbegin(), all.rend() });
        const GridRowList list = host.HandOver(0, shownRows);
        pages.page->SetMultiGpData({ .codes = list.rows, .current = list.rows.front(), .page = &list });
        IndexList seen;
        // Forwards, the first nine are on the screen already and count as seen, so the loop starts
        // at 1 and turns six pages: 9 + 5 * 9 + 6 = 60. Backwards it starts at 0 and turns seven.
        if (forward)
            seen.assign(list.rows.begin(), list.rows.begin() + cellCount);
        for (int turned = forward; turned <= rowCount / cellCount; ++turned) {
            constexpr int risen = 5; // from the end of the ranking to its top
            // Puts the last five rows on top before each turn. Paging by row number alone would
            // then repeat some instruments and miss others; the sorted comparison below catches
            // both.
            std::ranges::rotate(host.order, host.order.end() - risen);
            std::vector<int> cells;
            int first = -1;
            pages.page->PageList(cells, cellCount, forward, first);
            std::ranges::copy_if(cells, std::back_inserter(seen), [](int stock) { return stock >= 0; });
        }
        std::ranges::sort(seen);
        EXPECT_EQ(seen, all) << forward;
    }
}

// The ranking runs against the codes, and the list knows its first rows alone.
TEST_F(ComView, TheNextOneBehindATypedCodeIsItsNeighbourInTheRanking)
{
    // Instrument 100 stands in row 79, counted from 0 and beyond the 20 rows handed over, so its
    // neighbours have to come from the host. Down the ranking 99 follows it, while the store would
    // give 101.
    constexpr int rowCount = 180, shownRows = 20, typed = 100;
    IndexList downwards;
    for (std::int16_t stock = rowCount - 1; stock >= 0; --stock)
        downwards.push_back(stock);
    const CSortingHost host(downwards);
    const GridRowList list = host.HandOver(0, shownRows);
    CComView& page = *pages.page;
    for (const auto& [key, neighbour] : { std::pair(VK_NEXT, typed - 1), { VK_PRIOR, typed + 1 } }) {
        page.SetMultiGpData({ .codes = list.rows, .current = list.rows.front(), .page = &list });
        page.OpenIndex(list.rows.front());
        page.ShowInstrument(typed);
        pages.Key(key);
        EXPECT_EQ(page.StockIndex, neighbour);
    }
    page.ShowInstrument(typed / 2);
    page.SetPageMode(MultiIntradayPage);
    ASSERT_EQ(page.GetCurrentStock(), typed / 2);
    EXPECT_TRUE(std::ranges::is_sorted(page.MultiCells, std::greater())) << "many charts show its neighbours, too";
}

// 31 is typed into the first charts. Meanwhile the host turns its order round, which the second round shows.
TEST_F(ComView, EachRoundThroughARankingIsInTheHostsOrder)
{
    constexpr int rowCount = 180, shownRows = 20, cellCount = 9, typed = 31;
    IndexList all;
    for (std::int16_t stock = 0; stock < rowCount; ++stock)
        all.push_back(stock);
    CSortingHost host(all);
    const GridRowList list = host.HandOver(0, shownRows);
    CComView& page = *pages.page;
    page.SetMultiGpData({ .codes = list.rows, .current = 0, .page = &list });
    page.OpenIndex(0);
    page.SetPageMode(MultiIntradayPage);
    const CodeRecord* code = g_stockTable->GetCodeRecord(typed);
    page.AutoPage = true;
    ASSERT_TRUE(page.SetCodeInMultiPage(text::Field(code->code), code->market, -1));
    EXPECT_FALSE(page.AutoPage) << "the user looks at that one";
    EXPECT_EQ(page.GetSteppedTo(), typed) << "the ranking goes on from there";
    std::vector<int> cells;
    int first = 0;
    for (int place = cellCount; place < rowCount; place += cellCount) {
        page.PageList(cells, cellCount, true, first);
        for (int cell = 0; cell < cellCount; ++cell) {
            // The typed 31 took the place of 0, so it is left out where it used to stand: place 30
            // shows 30, place 31 shows 32, and so on. The last place, 179, would give 180, which
            // is past the end, and shows 0 instead.
            const int next = place + cell + (place + cell >= typed);
            EXPECT_EQ(cells[static_cast<size_t>(cell)], next == rowCount ? 0 : next) << "the one that was replaced comes last";
        }
    }
    // The round is complete, so the next page starts a new one and takes up the order that the
    // host has by now, which begins with 179.
    std::ranges::reverse(host.order);
    page.PageList(cells, cellCount, true, first);
    EXPECT_EQ(first, rowCount - 1);
}

TEST_F(ComView, AShareTypedIntoOneOfManyChartsChangesPlacesWithTheOneThatStoodThere)
{
    CComView& page = *pages.page;
    page.SetMultiGpData({ .codes = { 0, 1, 2, 3, 4, 5, 6, 7, 8, 9 }, .current = 0 });
    page.OpenIndex(0);
    page.SetPageMode(MultiIntradayPage);
    const CodeRecord* fifth = g_stockTable->GetCodeRecord(4);
    ASSERT_TRUE(page.SetCodeInMultiPage(text::Field(fifth->code), fifth->market, 0));
    // Instrument 4 was already in cell 4, so typing it into cell 0 swaps the two, and no cell
    // repeats what another shows.
    const std::vector<int> shown { 4, 1, 2, 3, 0, 5, 6, 7, 8 };
    EXPECT_EQ(page.MultiCells, shown);
    EXPECT_EQ(pages.IndexOf(0), 4);
    EXPECT_EQ(pages.IndexOf(4), 0);
    page.SendMessage(WM_PAGE_FUNCTION, FunctionMultiIntraday);
    EXPECT_EQ(page.MultiCells, shown);
}

TEST_F(ComView, ManyChartsAndBack)
{
    CComView& page = *pages.page;
    page.OpenIndex(13);
    pages.Command(CommandMultiInstruments);
    EXPECT_EQ(page.PageMode, MultiKlinePage);
    EXPECT_EQ(page.Units.count, 9);
    // 13 lies on the second page of nine, which begins at 9, so its cell is 13 - 9 = 4.
    EXPECT_EQ(page.MultiSelIndex, 4);
    EXPECT_EQ(page.FocusSlot, 4) << "commands for a chart are for the marked one";
    EXPECT_EQ(page.GetCurrentStock(), 13);
    EXPECT_EQ(pages.IndexOf(0), 9);

    // Moves the mark to cell 5, which holds 9 + 5 = 14, and opens that one alone.
    pages.Key(VK_RIGHT);
    pages.Key(VK_RETURN);
    EXPECT_EQ(KindOf(page.PageMode), KlinePage);
    EXPECT_EQ(page.StockIndex, 14);
    pages.Key(VK_ESCAPE);
    EXPECT_EQ(page.PageMode, MultiKlinePage);
    pages.Key(VK_NEXT);
    EXPECT_EQ(page.MultiCells[0], 18);

    pages.Command(CommandMultiInstruments);
    pages.Command(CommandMultiPeriods);
    EXPECT_TRUE(page.MultiPeriod);
    EXPECT_EQ(page.Units.count, 6);
    EXPECT_EQ(pages.IndexOf(5), page.StockIndex);

    pages.Key(VK_RIGHT);
    pages.Key(VK_RETURN); // the period of the second cell alone, and back
    EXPECT_EQ(page.PendingPeriod, Period5Minutes);
    pages.Key(VK_ESCAPE);
    EXPECT_EQ(page.PageMode, MultiKlinePage);
    EXPECT_EQ(page.Units.count, 6);
    EXPECT_EQ(page.MultiSel, 1);

    pages.Key(VK_RETURN);
    page.GetUnit(MainSlot)->ProcessMsg(WM_FXT_SETPERIOD, Period60Minutes, 0);
    pages.Command(CommandMultiPeriods);
    EXPECT_EQ(page.MultiSel, 4) << "the period one comes from is marked, and leads back";
    pages.Command(CommandMultiPeriods);

    // So does one that no cell shows, unless the user chooses a cell, even the marked one.
    const auto periodShown = [&page] { return dynamic_cast<ChartUnit&>(*page.GetUnit(MainSlot)).GetPeriod(); };
    // No cell shows years, so this period is remembered apart from the cells and comes back when
    // the command is given twice. Return, further down, is a choice of the marked cell, still the
    // one of 60 minutes, and so brings that period instead.
    page.GetUnit(MainSlot)->ProcessMsg(WM_FXT_SETPERIOD, PeriodYear, 0);
    pages.Command(CommandMultiPeriods);
    pages.Command(CommandMultiPeriods);
    EXPECT_EQ(periodShown(), PeriodYear);
    pages.Command(CommandMultiPeriods);
    pages.Key(VK_RETURN);
    EXPECT_EQ(periodShown(), Period60Minutes);
}

// Its period came back to the usual one with the next change of a setting.
TEST_F(ComView, BarsThatShowAlreadyKeepTheirPeriodWhenTheUserAsksForThem)
{
    CComView& page = *pages.page;
    const auto periodShown = [&page] { return dynamic_cast<ChartUnit&>(*page.GetUnit(MainSlot)).GetPeriod(); };
    page.SendMessage(WM_PAGE_FUNCTION, FunctionIntraday);
    page.SendMessage(WM_PAGE_FUNCTION, static_cast<WPARAM>(FunctionFirstPeriod + PeriodToDataPeriod(PeriodWeek)));
    ASSERT_EQ(periodShown(), PeriodWeek);
    // Bars show already, so this must leave the week alone. The change of settings that follows
    // would bring out a period that had been reset unnoticed.
    page.SendMessage(WM_PAGE_FUNCTION, FunctionKline);
    page.OnSettingsChanged();
    EXPECT_EQ(periodShown(), PeriodWeek);

    page.SendMessage(WM_PAGE_FUNCTION, FunctionIntraday);
    page.SendMessage(WM_PAGE_FUNCTION, FunctionKline);
    EXPECT_EQ(periodShown(), g_settings.defaultPeriod);
}

TEST_F(ComView, EscLeadsFromManyPeriodsToTheirChartAndOnAsFromThere)
{
    CComView& page = *pages.page;
    // The first round starts from a single chart, the second goes through many instruments first.
    // Only in the second does a further Esc find something to go back to; otherwise OnEscape
    // returns false and the page stays as it is.
    for (const bool comesFromMany : { false, true }) {
        if (comesFromMany) {
            pages.Command(CommandMultiInstruments);
            pages.Key(VK_RETURN);
        }
        pages.Command(CommandMultiPeriods);
        pages.Key(VK_RETURN); // one period alone, and back to all
        pages.Key(VK_ESCAPE);
        ASSERT_TRUE(page.MultiPeriod && IsMultiPage(page.PageMode));
        EXPECT_TRUE(page.OnEscape());
        EXPECT_EQ(KindOf(page.PageMode), KlinePage);
        EXPECT_EQ(page.OnEscape(), comesFromMany) << "else the page in front before";
        EXPECT_EQ(IsMultiPage(page.PageMode), comesFromMany);

        if (comesFromMany)
            pages.Key(VK_RETURN);
        pages.Command(CommandMultiPeriods);
        page.SendMessage(WM_PAGE_FUNCTION, FunctionIntraday); // which has no such periods
        ASSERT_EQ(KindOf(page.PageMode), IntradayPage);
        EXPECT_EQ(page.OnEscape(), comesFromMany);
        EXPECT_EQ(IsMultiPage(page.PageMode), comesFromMany);
        page.SetPageMode(KlinePage + LowerChart + 1);
    }
}

TEST_F(ComView, AnInstrumentOfAnotherKindEndsTheWayBackToManyCharts)
{
    g_state.hasExtendedMarkets = true;
    LoadDsTables();
    CComView& page = *pages.page;
    pages.Command(CommandMultiInstruments);
    pages.Key(VK_RETURN);
    // Return left a way back to the many charts. An instrument of another kind cancels it, so Esc
    // stays on the bars.
    ASSERT_TRUE(page.OpenIndex(FirstExtendedIndex));
    pages.Key(VK_ESCAPE);
    EXPECT_EQ(KindOf(page.PageMode), KlinePage);
}

TEST_F(ComView, AnInstrumentOfAnotherKindBringsItsOwnTabsToManyPeriods)
{
    g_state.hasExtendedMarkets = true;
    LoadDsTables();
    CComView& page = *pages.page;
    pages.robot.Type("`");
    pages.robot.Rest();
    ASSERT_TRUE(page.ExtOpenKline);
    pages.Command(CommandMultiPeriods);
    const CodeRecord& other = *g_stockTable->GetCodeRecord(FirstExtendedIndex);
    ASSERT_TRUE(page.SetCodeInMultiPage(text::Field(other.code), other.market, -1));
    EXPECT_FALSE(page.ExtOpenKline);
    EXPECT_EQ(page.PageMode, MultiKlinePage);
    EXPECT_EQ(pages.IndexOf(5), FirstExtendedIndex);
}

TEST_F(ComView, ManyPeriodsGoOnFromTheShareThatTheUserChose)
{
    CComView& page = *pages.page;
    page.SetMultiGpData({ .codes = { 5, 20, 7, 30 }, .current = 5 });
    page.OpenIndex(5);
    pages.Command(CommandMultiPeriods);
    constexpr int outside = 9;
    // Each step counts from the typed instrument, not from where the last step ended: 7 leads to
    // 30 in the list, 9 is outside and leads to 10 in the store, and 5 finds the list again.
    for (const auto& [typed, next] : { std::pair(7, 30), { outside, outside + 1 }, { 5, 20 } }) {
        const CodeRecord* code = g_stockTable->GetCodeRecord(static_cast<std::int16_t>(typed));
        ASSERT_TRUE(page.SetCodeInMultiPage(text::Field(code->code), code->market, -1));
        pages.Key(VK_NEXT);
        EXPECT_EQ(page.StockIndex, next) << "behind " << typed;
    }

    page.GoOnFrom(7, {}); // chosen in the texts that lay over the charts
    EXPECT_EQ(page.PageMode, MultiKlinePage);
    EXPECT_EQ(pages.IndexOf(5), 7);
    EXPECT_EQ(page.GetSteppedTo(), 7);
    // With -1 nothing was chosen, so the page stays on its instrument.
    page.GoOnFrom(-1, {});
    EXPECT_EQ(page.StockIndex, 7);
}

TEST_F(ComView, TheListOfDaysLeadsBackToWhatLayBesideTheBars)
{
    CComView& page = *pages.page;
    page.SetPageMode(KlinePage + LowerValues + 1);
    g_handOver.isDailyReport = true;
    page.SetPageMode(TradesPage);
    // Applying the same mode a second time must not store the table itself as the way back, or Esc
    // would no longer reach the bars.
    page.ApplyMode(TradesPage); // as another kind of instrument does
    EXPECT_EQ(page.UnitTypes[MainSlot], KLIST_UNIT);
    pages.Key(VK_ESCAPE);
    EXPECT_EQ(page.PageMode, KlinePage + LowerValues + 1);
}

TEST_F(ComView, WhatLiesBelowTheQuotesFitsTheChartAndTheUsersWish)
{
    CComView& page = *pages.page;
    // Keeping the layout would carry the panel over from the bars to the day's chart, but costs
    // can't go along, so trades take their place.
    g_settings.keepLayout = true;
    page.SetPageMode(KlinePage + LowerCosts + 1);
    page.SendMessage(WM_PAGE_FUNCTION, FunctionShanghaiIndex);
    EXPECT_EQ(page.PageMode, IntradayPage + LowerTrades + 1); // costs need bars

    // Assigning a whole new value also puts keepLayout back to its default. With tick trades
    // wanted and the push right given, ticks come up where plain trades stood before.
    g_settings = { .deepIntraday = true, .deepKline = true, .tickTrades = true };
    g_UserRights.shanghaiPush = true;
    page.OpenCode("600000", 1, KlinePage + LowerChart + 1);
    page.SendMessage(WM_PAGE_FUNCTION, FunctionIntraday);
    EXPECT_EQ(page.PageMode, IntradayPage + LowerTicks + 1);
    g_UserRights = {};
}

TEST_F(ComView, ManyChartsOpenFromATableThatFillsThePage)
{
    pages.page->SetPageMode(TradesPage);
    pages.Command(CommandMultiInstruments);
    EXPECT_TRUE(IsMultiPage(pages.page->PageMode));
}

TEST_F(ComView, TheAreaBelowTheChartOpensByKeysAndTabs)
{
    CComView& page = *pages.page;
    const int whole = page.UnitRects[MainSlot].Height();
    pages.robot.Type("`");
    pages.robot.Rest();
    EXPECT_TRUE(page.ExtOpenKline);
    EXPECT_EQ(page.UnitRects[ExtensionSlot].Height(), 262); // and a line above it
    EXPECT_LT(page.UnitRects[MainSlot].Height(), whole);
    const CPoint edge(page.UnitRects[ExtensionSlot].CenterPoint().x, page.UnitRects[ExtensionSlot].top);
    // The edge can be taken from 22 pixels above the top of the area to 4 below it. One pixel
    // further, at -23 and 5, the drag does nothing, and the height stays at the 240 of the second
    // round. The drop point lies 18 pixels higher than the wanted height because the tabs take
    // that much.
    for (const auto& [from, height] : { std::pair(-22, 200), { 4, 240 }, { -23, 240 }, { 5, 240 } }) { // what is taken of it
        const int bottom = page.GetClientRect().bottom;
        const int y = page.UnitRects[ExtensionSlot].top + from;
        pages.robot.Drag(page, { edge.x, y }, { edge.x, bottom - height - 18 });
        pages.robot.Rest();
        EXPECT_EQ(page.UnitRects[ExtensionSlot].Height(), height) << from;
    }
    pages.Command(CommandFirstExtensionTab); // the tab that is open
    EXPECT_FALSE(page.ExtOpenKline);
    EXPECT_EQ(page.UnitRects[MainSlot].Height(), whole);
}

TEST_F(ComView, TheSidePanelIsDraggedAndHidden)
{
    CComView& page = *pages.page;
    const int right = page.GetClientRect().right;
    const int edge = page.UnitRects[QuoteSlot].left;
    pages.robot.Drag(page, { edge, 300 }, { right - 250, 300 });
    pages.robot.Rest();
    EXPECT_EQ(page.UnitRects[QuoteSlot].Width(), 250);
    EXPECT_EQ(page.FocusSlot, MainSlot);
    EXPECT_EQ(g_settings.sidePanelWidth, 250);
    pages.Command(CommandToggleSidePanel);
    EXPECT_EQ(page.UnitRects[MainSlot].right, right);
}

TEST_F(ComView, ASecondInstrumentIsTypedAndSharesThePage)
{
    CComView& page = *pages.page;
    const int whole = page.UnitRects[MainSlot].Height();
    // The command returns only when the input for the code has closed, so the keys are queued
    // before it is sent.
    pages.robot.Later([this] {
        pages.robot.Type("600000");
        pages.robot.Key(VK_RETURN);
    });
    page.SendMessage(WM_COMMAND, CommandSecondInstrument);
    EXPECT_EQ(page.SecondIndex, Index("600000", 1));
    EXPECT_EQ(pages.IndexOf(SecondChartSlot), page.SecondIndex);
    EXPECT_EQ(page.UnitRects[MainSlot].Height(), whole / 2);
    page.FocusSlot = SecondChartSlot;
    EXPECT_EQ(page.GetCurrentStock(), page.SecondIndex);
    pages.Key(VK_NEXT);
    EXPECT_EQ(page.GetCurrentStock(), page.StockIndex) << "the user looks at the new one";
    page.SetPageMode(KlinePage + LowerChart + 1);
    // The quote panel takes neither a period nor an indicator, so with the focus there both go to
    // the main chart. The focus is set again before the indicator because the first function may
    // have moved it.
    for (const auto& [focus, meant] : { std::pair(SecondChartSlot, SecondChartSlot), std::pair(QuoteSlot, MainSlot) }) {
        page.FocusSlot = focus;
        page.SendMessage(WM_PAGE_FUNCTION, FunctionFirstPeriod); // a typed period is for the chart with the focus
        EXPECT_EQ(page.FocusSlot, meant);
        page.FocusSlot = focus;
        // The slot number doubles as the indicator's offset, so each round sends another value and
        // one left from before can't pass.
        page.SendMessage(WM_PAGE_FUNCTION, static_cast<WPARAM>(FunctionFirstIndicator + focus)); // so is an indicator
        EXPECT_EQ(dynamic_cast<CPeriodChart&>(*page.GetUnit(meant)).indicator, focus);
    }
    pages.Command(CommandSecondInstrument);
    EXPECT_EQ(page.SecondIndex, -1);
    EXPECT_EQ(page.UnitRects[MainSlot].Height(), whole);
}

TEST_F(ComView, BothChartsHearOfANewNote)
{
    CComView& page = *pages.page;
    g_registeredMessages[ReReadNoticeMessage] = RegisterWindowMessage(RegisteredMessageNames[ReReadNoticeMessage]);
    page.SecondIndex = Index("600000", 1);
    // The mode is the one that shows already, so the second argument is needed to have the page
    // built again with the second chart.
    page.SetPageMode(KlinePage + LowerChart + 1, true);
    page.SendMessage(g_registeredMessages[ReReadNoticeMessage]);
    for (const int slot : { MainSlot, SecondChartSlot })
        EXPECT_EQ(dynamic_cast<CPeriodChart&>(*page.GetUnit(slot)).notices, 1) << slot;
}

TEST_F(ComView, TheTableOfASecondInstrumentThatIsDelistedGoesOnWithTheFirst)
{
    CComView& page = *pages.page;
    page.SecondIndex = Index("600000", 1);
    page.SetPageMode(KlinePage + LowerChart + 1, true);
    page.SetFocusSlot(SecondChartSlot);
    // The table takes the instrument of the chart with the focus, here the second.
    page.SetPageMode(TradesPage);
    ASSERT_EQ(pages.IndexOf(MainSlot), page.SecondIndex);
    // Imitates a delisting: the unit loses its code, then the new numbering maps the second
    // instrument to -1 and leaves the others. The page has to turn to the first instrument.
    page.GetUnit(MainSlot)->ProcessMsg(WM_UNIT_SETCODE, static_cast<WPARAM>(-1), 0);
    page.RenumberInstruments([&](int before) { return before == Index("600000", 1) ? -1 : before; });
    EXPECT_EQ(pages.IndexOf(MainSlot), page.StockIndex);
    EXPECT_EQ(page.GetCurrentStock(), page.StockIndex);
}

TEST_F(ComView, AFailedExportIsNoSuccess)
{
    std::vector<std::string> messages;
    std::string path = "nowhere\\at all\\page.png";
    g_shell.messageBox = [&](HWND, std::string_view text, std::uint32_t, std::string_view) {
        return messages.emplace_back(text), int(IDCANCEL);
    };
    g_pageServices.askExport = [&](CWnd*, std::string_view, ExportChoice& choice, bool) {
        choice = { .format = ExportChoice::Picture, .path = path };
        return true;
    };
    pages.Command(CommandExport);
    ASSERT_EQ(messages.size(), 1u);
    EXPECT_TRUE(messages[0].starts_with("导出失败"));

    // The hook holds path by reference, so the second export goes to this file without installing
    // the hook again. The size check rules out an empty picture.
    path = market.UserFile("page.png");
    pages.Command(CommandExport);
    ASSERT_EQ(messages.size(), 2u);
    EXPECT_TRUE(messages[1].starts_with("导出成功"));
    EXPECT_GT(files::GetSize(path), 1000u);
}

} // namespace
