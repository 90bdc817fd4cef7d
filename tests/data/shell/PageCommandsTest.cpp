/*
 * Sends commands, typed codes and keys to the main window of an offline terminal and checks which
 * commands a page takes and what it keeps when the user moves between lists and charts. Whether a
 * command is enabled is asked by passing a CCmdUI through OnCmdMsg; to carry it out, it is sent as
 * WM_COMMAND. Results are read from the active view after a cast to its page class, so a wrong
 * page fails the test as well. Where a step may leave work behind, the robot rests before the
 * result is read.
 */
#include "data/formula/indicators/IndexChooseDlg.h"
#include "data/grids/GridView.h"
#include "data/ids/ChartCommands.h"
#include "data/ids/Functions.h"
#include "data/ids/FrameCommands.h"
#include "data/ids/GridCommands.h"
#include "data/ids/Messages.h"
#include "data/pages/PageServices.h"
#include "data/pages/ViewList.h"
#include "data/pages/com/ComView.h"
#include "data/pages/unit/ChartUnit.h"
#include "data/shell/Openers.h"
#include "data/store/blocks/BlockCategories.h"
#include "data/store/blocks/UserBlocks.h"
#include "platform/base/Text.h"
#include "tests/data/shell/Terminal.h"

TEST_F(Terminal, APageEnablesOnlyWhatItsChartTakes)
{
    constexpr struct
    {
        int page, command;
        bool isEnabled;
    } cases[] = {
        { FunctionIntraday, CommandEditFormula, false },
        { FunctionIntraday, CommandIndicatorUsage, false },
        { FunctionIntraday, CommandResetLightning, false },
        { FunctionIntraday, CommandIndicatorParameters, false }, // no indicator is shown
        { FunctionIntraday, CommandRangeStatistics, true },
        { FunctionIntraday, CommandChooseOverlay, true },
        { FunctionKline, CommandEditFormula, true },
        { FunctionKline, CommandIndicatorUsage, true },
        { FunctionKline, CommandClearSignals, false },
    };
    Start({ "offline" });
    Find("600000");
    for (const auto& [page, command, isEnabled] : cases) {
        RunFunction(PageFunction, page);
        robot.Rest();
        CCmdUI state;
        state.m_nID = command;
        // Being taken and being enabled are two answers: the return value tells that someone knows
        // the command, m_enabled whether it can be used now. Editing a formula on the intraday
        // page gives true and then false.
        ASSERT_TRUE(frame->OnCmdMsg(command, 0, &state));
        EXPECT_EQ(state.m_enabled, isEnabled) << page << ' ' << command;
    }
    // Here the view is asked directly and not the frame, so the page has to take the command by
    // itself.
    for (const int page : { FunctionIntraday, FunctionKline }) {
        RunFunction(PageFunction, page);
        robot.Rest();
        EXPECT_TRUE(g_viewList.ActiveView()->OnCmdMsg(CommandDiary, 0, nullptr)) << page;
    }
}

TEST_F(Terminal, TheMenuOffersExportAndPrintingOnlyWhereThePageHasThem)
{
    Start({ "offline" });
    for (const auto& [page, canExport, canPrint] :
        { std::tuple("Grid", true, true), std::tuple("Com", true, true), std::tuple("Txt", false, false) }) {
        ActivateViewByName(page);
        for (const auto& [command, isOffered] : { std::pair(CommandExport, canExport), std::pair(CommandPrint, canPrint) }) {
            // A fresh state for each command keeps the answer to the one before from showing
            // through. The return value is left aside, because a page without export or printing
            // need not know the command.
            CCmdUI state;
            state.m_nID = command;
            frame->OnCmdMsg(command, 0, &state);
            EXPECT_EQ(state.m_enabled, isOffered) << page << ' ' << command;
        }
    }
}

TEST_F(Terminal, TheMenuNamesTheKeyOfAListOnlyWhereItOpensTheList)
{
    Start({ "offline" });
    for (const auto& [page, entry] : { std::pair("Com", "条件股"), std::pair("Grid", "条件股\t17") }) {
        ActivateViewByName(page);
        CMenu menu;
        // The entry starts without a text, so what is read below comes from UpdateItems. The tab
        // in the expected text divides the name from the key.
        menu.AppendMenu(MF_STRING, CommandConditionStocks, "");
        menu.UpdateItems(frame);
        EXPECT_EQ(menu.GetMenuString(CommandConditionStocks, MF_BYCOMMAND), entry);
    }
}

TEST_F(Terminal, TheChartTakesItsCommandsAlsoWhileAPanelBesideItHasTheFocus)
{
    Start({ "offline" });
    Find("600000");
    RunFunction(PageFunction, FunctionKline);
    robot.Rest();
    auto* page = dynamic_cast<CComView*>(g_viewList.ActiveView());
    ASSERT_TRUE(page);
    // The two periods differ on purpose: the first round leaves the chart on weeks, so the day
    // period in the second round shows that the command worked from that panel, too.
    for (const auto& [slot, period] : { std::pair(int { QuoteSlot }, CommandPeriodWeek), std::pair(int { LowerSlot }, CommandPeriodDay) }) {
        robot.Click(*page, page->UnitRects[slot].CenterPoint());
        EXPECT_EQ(page->FocusSlot, slot);
        for (const int command : { period, CommandFirstAdjustment + 1, CommandFirstDrawLine, CommandEditFormula }) {
            CCmdUI state;
            state.m_nID = command;
            EXPECT_TRUE(frame->OnCmdMsg(command, 0, &state));
            // With the focus in the quote panel all four commands go to the main chart. In the
            // lower slot the formula command is meant for the small chart and is disabled, while
            // the other three still reach the main one.
            const bool isForFocus = slot == LowerSlot && command == CommandEditFormula; // the small chart's menu has it, too
            EXPECT_EQ(state.m_enabled, !isForFocus) << slot << ' ' << command;
        }
        frame->SendMessage(WM_COMMAND, static_cast<WPARAM>(period));
        EXPECT_EQ(dynamic_cast<ChartUnit&>(*page->GetUnit(MainSlot)).GetPeriod(), period == CommandPeriodWeek ? PeriodWeek : PeriodDay);
    }
}

TEST_F(Terminal, AChartAmongManyIsEnlargedFromItsOwnMenu)
{
    Start({ "offline" });
    Find("600000");
    robot.Key('M', CRobot::Control);
    robot.Rest();
    auto* page = dynamic_cast<CComView*>(g_viewList.ActiveView());
    ASSERT_TRUE(page && IsMultiPage(page->PageMode));
    // The keys are put off before the click, because the menu runs its own message loop and the
    // click does not return until an entry is chosen. Down marks the first entry and Return takes
    // it.
    robot.Later([this] {
        robot.Key(VK_DOWN);
        robot.Key(VK_RETURN);
    });
    robot.Click(*page, { 100, 100 }, VK_RBUTTON);
    robot.Rest();
    EXPECT_FALSE(IsMultiPage(page->PageMode));
}

TEST_F(Terminal, ChartsThatAreOpenedAnewKeepNoListForLater)
{
    Start({ "offline" });
    constexpr int outside = 9, inList = 20;
    // In this list 7 follows 20, while by number 21 does. The last check can thus tell a forgotten
    // list from one that is still in use.
    const BrowseList list { .codes = { 5, inList, 7 }, .current = 5 };
    OpenCodeInComView(RecordOf(5), &list);
    robot.Key(VK_ESCAPE);
    ASSERT_FALSE(dynamic_cast<CComView*>(g_viewList.ActiveView()));
    // The first share is not in the old list, the second is. Neither is opened with a list, so
    // Page Down has to go from 20 to 21 and not to 7.
    for (const int stock : { outside, inList })
        OpenCodeInComView(RecordOf(stock));
    robot.Key(VK_NEXT);
    EXPECT_EQ(GetActiveViewCodeIndex(), inList + 1);
}

TEST_F(Terminal, BehindATypedCodeComesTheNextOneOfTheListInWhichItWasTyped)
{
    Start({ "offline" });
    const IndexList shares = GetCategoryCodes(-1, CategorySzAShares, 4);
    WriteBlockCodes(FavoritesBlock, IndexList { shares[0], shares[2], shares[3] });
    constexpr auto all = "3", favorites = "06";
    // The numbers are positions in shares, of which the favorites hold 0, 2 and 3. After 0 comes 2
    // in the favorites but 1 in the full list, so the same code typed in both shows which list is
    // used. Share 1 is no favorite and is followed by 2 all the same.
    for (const auto& [list, typed, next] :
        { std::tuple(favorites, 0, 2), { all, 0, 1 }, { favorites, 2, 3 }, { favorites, 1, 2 }, { all, 2, 3 } }) {
        Find(list);
        // The row the list has chosen by itself. A code that is typed over the list must not move
        // it, so Escape has to lead back to this row.
        const int chosen = GetActiveViewCodeIndex();
        const std::string code = RecordOf(shares[typed])->code;
        Find(code);
        ASSERT_EQ(CodeInFront(), code);
        robot.Key(VK_ESCAPE);
        EXPECT_EQ(GetActiveViewCodeIndex(), chosen) << "steps in another list are none in this one";
        Find(code);
        robot.Key(VK_NEXT);
        EXPECT_EQ(GetActiveViewCodeIndex(), shares[next]) << list << ' ' << code;
        // Back to the list, so that the next round starts from a list and not from a chart.
        robot.Key(VK_ESCAPE);
    }
}

TEST_F(Terminal, AnIndicatorThatIsTypedLeavesTheBarsTheirPeriod)
{
    Start({ "offline" });
    Find("600000");
    RunFunction(PageFunction, FunctionKline);
    frame->SendMessage(WM_COMMAND, CommandPeriodWeek);
    Find("KDJ");
    auto* page = dynamic_cast<CComView*>(g_viewList.ActiveView());
    ASSERT_TRUE(page);
    // The cast of a reference throws if the main slot holds something else, which fails the test
    // without a separate check.
    auto& chart = dynamic_cast<ChartUnit&>(*page->GetUnit(MainSlot));
    EXPECT_TRUE(chart.ShowsIndicator(FindIndicator("KDJ")));
    EXPECT_EQ(chart.GetPeriod(), PeriodWeek);
}

TEST_F(Terminal, AnIndicatorThatIsTypedBesideManyChartsStaysWhereTheOneChartHasIt)
{
    Start({ "offline" });
    Find("600000");
    RunFunction(PageFunction, FunctionKline);
    frame->SendMessage(WM_COMMAND, CommandFirstPaneCount + 2);
    Find("MACD");
    // Each of the three is on the single chart before it is typed. Coming from the page of many
    // charts, it must lead back to that chart without pushing out one of the other two.
    for (const char* typed : { "MA", "VOL", "MACD" }) {
        frame->SendMessage(WM_COMMAND, CommandMultiPeriods);
        Find(typed);
        auto* page = dynamic_cast<CComView*>(g_viewList.ActiveView());
        ASSERT_TRUE(page && page->UnitTypes[MainSlot] == FXT_UNIT && !IsMultiPage(page->PageMode)) << typed;
        for (const char* shown : { "MA", "VOL", "MACD" })
            EXPECT_TRUE(dynamic_cast<ChartUnit&>(*page->GetUnit(MainSlot)).ShowsIndicator(FindIndicator(shown))) << typed << ' ' << shown;
    }
}

TEST_F(Terminal, MarkedRowsOfAListStayMarkedWhileTheUserLooksAtOtherPages)
{
    Start({ "offline" });
    HearMessages();
    const IndexList members = GetCategoryCodes(-1, CategorySzAShares, 3);
    // Fills the block with three shares, marks the first and the third row, lets the caller wander
    // off and then deletes. The result is the number of shares that are gone: 2 if both marks were
    // kept, 1 if just one row was left. The block is written anew at the start because the round
    // before has emptied it in part.
    const auto deletes = [&](const std::function<void()>& goAndComeBack) {
        WriteBlockCodes(FavoritesBlock, members);
        Find("06");
        auto* page = dynamic_cast<CGridView*>(g_viewList.ActiveView());
        // The first row is clicked 32 pixels below the top of the grid and each further one 23
        // lower, so position 2 lies at 78.
        const auto row = [page](int position) { return page->GetUnit().GetGrid().GetRect().TopLeft() + CPoint(100, 32 + 23 * position); };
        robot.Click(*page, row(0));
        robot.Click(*page, row(2), VK_LBUTTON, CRobot::Control);
        goAndComeBack();
        robot.Rest();
        EXPECT_EQ(g_viewList.ActiveView(), page);
        // Questions that came up on the way are dropped, so that what remains belongs to the
        // deletion below.
        messages.clear();
        robot.Key(VK_DELETE);
        robot.Rest();
        return std::ssize(members) - std::ssize(GetBlockCodes(FavoritesBlock));
    };
    const std::function<void()> turnsAway[] = {
        [&] { Find("600000"), robot.Key(VK_ESCAPE); },
        [&] { robot.Key(VK_RETURN), robot.Key(VK_ESCAPE); },
        [&] { robot.Key(VK_F10), Find("06"); },
    };
    // The difference of the two addresses is the index of the way that failed.
    for (const auto& turn : turnsAway)
        EXPECT_EQ(deletes(turn), 2) << &turn - turnsAway;

    // A refused deletion counts as a way to turn aside as well: it must leave both rows marked for
    // the next one. The answer is set back, or the deletion that follows would be refused, too.
    const auto cancelled = [&] {
        answer = IDCANCEL;
        robot.Key(VK_DELETE);
        robot.Rest();
        answer = IDOK;
    };
    EXPECT_EQ(deletes(cancelled), 2);
    ASSERT_EQ(messages.size(), 1u);
    for (const int deleted : { members[0], members[2] })
        EXPECT_NE(text::Find(messages[0], g_stockTable->GetCodeRecord(deleted)->code), std::string::npos) << messages[0];
}

TEST_F(Terminal, WhoeverWritesABlockHasItShownAnewOnceAlsoBehindTheChart)
{
    struct CPage : CView
    {
        LRESULT WindowProc(std::uint32_t message, WPARAM wParam, LPARAM lParam) override
        {
            // The comparison adds 1 for the refresh message and 0 for others, and the message then
            // goes on to the base class as usual.
            refreshes += message == WM_REFRESH_VIEWS;
            return CView::WindowProc(message, wParam, lParam);
        }
        int refreshes = 0;
    };
    Start({ "offline" });
    frame->SendMessage(WM_COMMAND, CommandFavorites);
    // The reference is taken while the list is in front and used while the chart covers it, which
    // is how the test sees the hidden list.
    const auto& list = dynamic_cast<CGridView&>(*g_viewList.ActiveView()).GetUnit().GetGrid();
    Find("600000");
    ASSERT_TRUE(dynamic_cast<CComView*>(g_viewList.ActiveView()));
    CPage page;
    page.Create("", "", WS_CHILD, CRect(), frame, 0);
    g_viewList.AddView("", &page);
    const IndexList shares = GetCategoryCodes(-1, CategoryAShares, 20);
    // The first writer adds twenty shares one by one and may still cause just one refresh, so the
    // single writes have to be gathered until the robot rests. The later writers build on the
    // block that it leaves.
    for (const auto& write : std::vector<std::function<void()>> {
             [&] { std::ranges::for_each(shares, AddCodeToFavorites); },
             [&] { RemoveCodeFromBlock(CategoryFavorites, -1, shares[3]); },
             [&] { SwapCodesInBlock(FavoritesBlock, shares[4], shares[7]); },
             [&] {
                 WriteBlockCodes(FavoritesBlock, IndexList { shares[5], shares[2] });
             },
         }) {
        page.refreshes = 0;
        write();
        robot.Rest();
        EXPECT_EQ(list.GetStockList(true), GetBlockCodes(FavoritesBlock));
        EXPECT_EQ(page.refreshes, 1);
    }
    // The page lives on the stack, so the view list must let go of its pointer before the test
    // returns.
    g_viewList.RemoveView(&page);
}
