#include "data/bridge/ModuleServices.h"
#include "data/grids/GridMessages.h"
#include "data/grids/GridView.h"
#include "data/ids/Functions.h"
#include "data/ids/Messages.h"
#include "data/pages/PageServices.h"
#include "data/quote/RefreshQueue.h"
#include "data/store/CalcBusy.h"
#include "data/store/RefreshChecks.h"
#include "data/store/ShellServices.h"
#include "data/store/blocks/UserBlocks.h"
#include "data/store/table/DsMarkets.h"
#include "data/store/table/HostClock.h"
#include "data/store/table/Instruments.h"
#include "tests/MorningClock.h"
#include "tests/data/grids/ReportFixture.h"

namespace
{

class ReportPage : public ReportFixture
{
protected:
    ~ReportPage() override { g_pageServices = m_services; }

    CPoint TitleOf(int column)
    {
        int width = 0;
        const int x = Shown().GetColumnX(column, width);
        return { x + width / 2, Shown().GetCornerRect().bottom - 10 };
    }

    // A computation handles messages before its first row.
    void WhileComputing(std::function<void()> action, int command)
    {
        struct CVisitor : CWnd
        {
            LRESULT WindowProc(std::uint32_t message, WPARAM wParam, LPARAM lParam) override
            {
                if (message == WM_USER && g_bCalcBusy)
                    std::exchange(visit, {})();
                return CWnd::WindowProc(message, wParam, lParam);
            }
            std::function<void()> visit;
        } visitor;
        visitor.Create("Visitor", "", WS_POPUP, {}, nullptr, 0);
        visitor.visit = std::move(action);
        visitor.PostMessage(WM_USER);
        Command(command);
        EXPECT_FALSE(visitor.visit);
    }

private:
    PageServices m_services = g_pageServices;
};

TEST_F(ReportPage, KeysMoveThroughRowsAndColumns)
{
    Command(CommandRangeChangeReport);
    page.SetFocus();
    const int rows = static_cast<int>(Shown().GetPageItems().size()), last = Shown().GetRowCount() - 1;
    ASSERT_GT(last, 2 * rows);
    const struct { int key, modifiers, first, current, column; } cases[] = {
        { VK_UP, 0, 0, 0, 0 }, { VK_DOWN, 0, 0, 1, 0 }, { VK_NEXT, 0, rows, rows + 1, 0 }, { VK_UP, 0, rows, rows, 0 },
        { VK_UP, 0, rows - 1, rows - 1, 0 }, { VK_PRIOR, 0, 0, 0, 0 }, { VK_PRIOR, 0, last + 1 - rows, last + 1 - rows, 0 },
        { VK_NEXT, 0, 0, 0, 0 }, { VK_END, CRobot::Control, last, last, 0 }, { VK_HOME, CRobot::Control, 0, 0, 0 },
        { VK_RIGHT, 0, 0, 0, 1 }, { VK_END, 0, 0, 0, 10 }, { VK_LEFT, CRobot::Control, 0, 0, 0 },
    };
    for (const auto& one : cases) {
        robot.Key(one.key, one.modifiers);
        robot.Rest();
        EXPECT_EQ(std::tuple(Shown().GetFirstRow(), Shown().GetCurrentItem(), Shown().GetFirstColumn()),
            std::tuple(one.first, int { Shown().GetRows().at(static_cast<size_t>(one.current)) }, one.column))
            << &one - cases;
    }
    robot.Type("\t");
    robot.Rest();
    EXPECT_TRUE(Heading().starts_with("热门板块分析"));
}

TEST_F(ReportPage, TitlesSortAndRowsOpen)
{
    std::vector<int> opened;
    IndexList stepping;
    g_pageServices.openCodeInComView = [&](const CodeRecord* code, const BrowseList* list, bool) {
        opened.push_back(g_stockTable->GetGlobalIndex(code));
        stepping = list->codes;
    };
    ReplaceDays(Code(Shares()[3]), {});
    Command(CommandHistoryReport);
    Command(CommandPreviousDay);
    for (const bool descending : { true, false }) {
        robot.Click(page, TitleOf(7));
        ExpectSortedBy("MA5", descending);
        ExpectCell(Rows().back(), "MA5", {});
    }
    EXPECT_EQ(g_settings.reportIndicator, 7);
    Command(CommandAutoPage);
    robot.DoubleClick(page, TitleOf(0));
    EXPECT_EQ(Shown().GetRows(), Shares());
    EXPECT_TRUE(opened.empty());
    robot.DoubleClick(page, TitleOf(0) + CPoint(0, 45));
    EXPECT_EQ(opened, std::vector<int> { Shares()[1] });
    page.SendMessage(WM_TIMER, GridPageTimer);
    EXPECT_EQ(page.GetCurrentStock(), opened[0]) << "pages that turned would take the chosen row along";
    EXPECT_EQ(stepping, Shares());

    CGridView grid;
    grid.CreateInFrame(&frame, nullptr, 2);
    g_pageServices.activateViewByName = [&](std::string_view) { return &grid; };
    Command(CommandHotBlockReport);
    Command(CommandFirstBlockKind + CHotBlockReportGrid::RegionKind);
    EXPECT_EQ(Shown().GetRowCount(), RegionCount);
    page.SendMessage(WM_KEYDOWN, VK_RETURN);
    EXPECT_EQ(grid.GetUnit().GetCategoryTitle(), Rows()[0].at("板块名称"));
    g_userBlocks.push_back({ std::string(49, 'W'), "LONG", {} });
    Command(CommandFirstBlockKind + CHotBlockReportGrid::UserKind);
    int width = 0;
    EXPECT_LT(Shown().GetColumnX(1, width), 400) << "a long name pushes the figures aside";
    for (int row = 0; row < Shown().GetRowCount(); ++row) {
        Shown().SetCurrentRow(row);
        Command(CommandOpenBlock);
        EXPECT_EQ(grid.GetUnit().GetCategoryTitle(), Rows()[static_cast<size_t>(row)].at("板块名称"));
    }
}

TEST_F(ReportPage, TheChosenBlockStaysSoWhenItMoves)
{
    CGridView grid;
    grid.CreateInFrame(&frame, nullptr, 2);
    g_pageServices.activateViewByName = [&](std::string_view) { return &grid; };
    const auto openedBlock = [&] { return Command(CommandOpenBlock), grid.GetUnit().GetCategoryTitle(); };
    const auto setRise = [this](int place, float rise) {
        const CodeRecord& code = Code(Shares()[static_cast<size_t>(place)]);
        QuoteRecord quote {};
        g_stockTable->GetQuote(&code, &quote);
        quote.last = quote.prevClose * (1 + rise);
        g_stockTable->SetQuote(code.market, code.index, &quote);
    };
    g_userBlocks = { { "甲", "JIA", {} }, { "乙", "YI", {} }, { "丙", "BING", {} } };
    for (int i = 0; i < 3; ++i) {
        WriteBlockCodes(FirstOwnBlock + i, IndexList { Shares()[static_cast<size_t>(i)] });
        setRise(i, i == 1 ? 0.05f : 0.01f);
    }
    Command(CommandHotBlockReport);
    Command(CommandFirstBlockKind + CHotBlockReportGrid::UserKind);
    ASSERT_EQ(Rows()[0].at("板块名称"), "乙");

    frame.EnableWindow(false); // as below a dialog
    setRise(1, -0.05f);
    page.SendMessage(WM_RANKING_READY);
    frame.EnableWindow(true);
    ASSERT_NE(Rows()[0].at("板块名称"), "乙");
    EXPECT_EQ(openedBlock(), "乙");

    Command(CommandStrengthReport);
    page.ShowCategory(CategoryBlocks, 1);
    g_userBlocks.erase(g_userBlocks.begin());
    page.SendMessage(WM_GRID_RESETTABS);
    EXPECT_TRUE(text::Find(Heading(), "市场:乙") != std::string::npos) << Heading();
    EXPECT_EQ(g_settings.historyBlock, 0);
    Command(CommandHotBlockReport);
    EXPECT_EQ(openedBlock(), "乙");
    g_userBlocks.erase(g_userBlocks.begin());
    page.SendMessage(WM_GRID_RESETTABS);
    EXPECT_EQ(g_settings.historyCategory, CategoryAShares) << "the next report is not of the next block";
    Command(CommandStrengthReport);
    EXPECT_EQ(Shown().GetRowCount(), std::ssize(Shares())) << "the one that was there is not of a block that is gone";
    g_userBlocks.clear();
}

TEST_F(ReportPage, HotBlocksAskForMembersOfAllMarkets)
{
    g_state.hasExtendedMarkets = true;
    LoadDsTables();
    const int foreign = GetCategoryCodes(-1, CategoryExtended).at(0);
    g_userBlocks = { { "甲", "JIA", {} } };
    WriteBlockCodes(FirstOwnBlock, IndexList { Shares()[0], static_cast<std::int16_t>(foreign) });
    const ShellServices shell = g_shell;
    bool isAskedFor = false;
    const auto hear = [&](std::span<const std::int16_t> stocks) {
        return isAskedFor = isAskedFor || std::ranges::find(stocks, foreign) != stocks.end(), true;
    };
    g_shell.isFrameShown = [] { return true; };
    g_shell.sendToFrame = [&](std::uint32_t, WPARAM, LPARAM) { return g_refreshList ? hear(*g_refreshList) - 1 : LRESULT(0); };
    g_shell.queueRefresh = [&](int, HWND, std::span<const std::int16_t> stocks, LPARAM, LPARAM) { return hear(stocks); };
    g_bHqConnected = g_bDsConnected = 1;
    for (const int command : { CommandHotBlockReport, CommandFirstBlockKind + CHotBlockReportGrid::UserKind }) {
        ResetRefreshStamps();
        Command(command);
        EXPECT_TRUE(std::exchange(isAskedFor, false)) << command;
    }
    const int closedDay = std::exchange(g_HostOptions.closedDay, 1);
    Shown<CHotBlockReportGrid>().Recalculate();
    isAskedFor = false;
    Shown<CHotBlockReportGrid>().RefreshByTimer();
    EXPECT_TRUE(isAskedFor) << "it trades while the shares rest";
    g_HostOptions.closedDay = closedDay;
    g_bHqConnected = g_bDsConnected = 0;
    g_shell = shell;
    g_userBlocks.clear();
}

TEST_F(ReportPage, HotBlocksSumTheFlowsForWhichAnotherListHasAsked)
{
    const ShellServices shell = g_shell;
    const UserRightsRecord rights = g_UserRights;
    const int closedDay = std::exchange(g_HostOptions.closedDay, 1);
    CQuoteRefreshQueue queue;
    g_moduleServices.refreshQueue = &queue;
    g_shell.queueRefresh = [&queue](int kind, HWND requester, std::span<const std::int16_t> stocks, LPARAM, LPARAM) {
        return queue.AddJob(requester, WM_STATISTICS_REFRESHED, 0, 0, kind, stocks) != 0;
    };
    g_HostOptions.secondCodeSet = g_UserRights.mainForce = true;
    g_bHqConnected = 1;
    g_userBlocks = { { "甲", "JIA", {} } };
    WriteBlockCodes(FirstOwnBlock, IndexList { Shares()[0] });
    Command(CommandHotBlockReport);
    Command(CommandFirstBlockKind + CHotBlockReportGrid::UserKind);
    ResetRefreshStamps();
    EXPECT_TRUE(QueueAllStatisticsRequestIfDue(1, frame.m_hWnd));
    Shown<CHotBlockReportGrid>().Recalculate();
    const FlowStatHeader header {};
    FlowStatRecord today { .factors = { 1e6F, 1e6F, 1e6F } };
    today.counts[2][0][0] = 500;
    const CodeRecord& share = Code(Shares()[0]);
    g_stockTable->SetFlowStats(share.market, share.index, &header, &today);
    queue.DropJobsOf(frame.m_hWnd);
    Shown<CHotBlockReportGrid>().RefreshByTimer();
    EXPECT_GT(std::stod(Rows().at(0).at("主力净买")), 0);
    g_bHqConnected = 0;
    g_moduleServices.refreshQueue = nullptr;
    g_HostOptions.closedDay = closedDay;
    g_HostOptions.secondCodeSet = false;
    g_UserRights = rights;
    g_shell = shell;
    g_userBlocks.clear();
}

TEST_F(ReportPage, AMarketWithoutFiguresShowsNoBareCodesAndIsNotKept)
{
    g_state.hasExtendedMarkets = true;
    LoadDsTables();
    ASSERT_FALSE(GetCategoryCodes(-1, CategoryExtended).empty());
    Command(CommandStrengthReport);
    page.ShowCategory(CategoryExtended, -1);
    EXPECT_EQ(Shown().GetCategory(), (CategoryChoice { CategoryExtended, -1 }));
    EXPECT_EQ(Shown().GetRowCount(), 0);
    for (const int next : { CommandHistoryReport, CommandStrengthReport, CommandRangeChangeReport, CommandRangeTurnoverReport }) {
        Command(next);
        EXPECT_EQ(Shown().GetCategory(), (CategoryChoice { CategoryAShares, -1 })) << next;
        EXPECT_EQ(Shown().GetRowCount(), std::ssize(Shares())) << next;
        page.ShowCategory(CategoryExtended, -1);
    }
}

TEST_F(ReportPage, TheFrameChoosesTheList)
{
    Command(CommandStrengthReport);
    const struct { int kind, number; CategoryChoice list; } cases[] = {
        { 0, 2, { CategorySzAShares, -1 } }, { 1, 5, { -1, 5 } }, { 2, 3, { -1, 403 } }, { 6, 2, { -1, 502 } },
        { 0, CategoryExtended, { -1, 502 } }, // there are no such markets
    };
    for (const auto& one : cases) {
        page.SendMessage(WM_GRID_SHOWCATEGORY, static_cast<WPARAM>(MAKELPARAM(one.number, one.kind)));
        EXPECT_EQ(Shown().GetCategory(), one.list);
        EXPECT_EQ(Shown().GetRows(), Sorted(GetCategoryCodes(one.list.block, one.list.category)));
        robot.Rest();
    }
}

TEST_F(ReportPage, PagesKeepTheirBlockWhereverItStands)
{
    const auto choose = [](std::initializer_list<const char*> names) {
        g_userBlocks.clear();
        for (const char* name : names)
            g_userBlocks.push_back({ name, name, {} });
    };
    const auto shown = [](CHisView& report) { return report.GetReport().GetCategory(); };
    choose({ "甲", "乙", "丙" });
    CGridView grid;
    grid.CreateInFrame(&frame, nullptr, 2);
    grid.OnInitialUpdate();
    grid.GetUnit().SwitchCategory({ CategoryBlocks, 1 });
    Command(CommandStrengthReport);
    page.ShowCategory(CategoryBlocks, 1);

    choose({ "甲", "丁", "乙", "丙" });
    CHisView nextReport;
    nextReport.CreateInFrame(&frame, nullptr, 3);
    nextReport.OnInitialUpdate();
    nextReport.SwitchMode(CHisView::Interval);
    EXPECT_EQ(shown(nextReport), (CategoryChoice { CategoryBlocks, 2 }));
    CGridView nextGrid;
    nextGrid.CreateInFrame(&frame, nullptr, 4);
    nextGrid.OnInitialUpdate();
    EXPECT_EQ(nextGrid.GetUnit().GetCategoryTitle(), "乙");

    choose({ "甲" });
    nextReport.SendMessage(WM_GRID_RESETTABS);
    nextReport.SwitchMode(CHisView::Strength);
    EXPECT_EQ(shown(nextReport), (CategoryChoice { CategoryAShares, -1 })) << "its block has gone";
    g_userBlocks.clear();
}

TEST_F(ReportPage, AnExportIsCalledASuccessOnlyWhenItIsOne)
{
    ExportChoice wanted { ExportChoice::Sheet, market.UserFile("report.xls"), true };
    g_pageServices.askExport = [&](CWnd*, std::string_view, ExportChoice& choice, bool) { return choice = wanted, true; };
    g_shell.open = {};
    Command(CommandRangeChangeReport);
    text::SetField(g_stockTable->GetCodeRecord(Shares().front())->name, "=\"甲\"");
    Command(CommandExport);
    const std::string written = text::FromUtf8(files::Read(wanted.path).value_or(""));
    EXPECT_EQ(text::Split(text::Replace(written, "<Row>", "\t"), '\t').size(), Shares().size() + 3);
    const std::string text = "<Cell><Data ss:Type=\"String\">";
    EXPECT_NE(text::Find(written, "<Row>" + text + "000001</Data></Cell>" + text + "=&quot;甲&quot;<"), std::string::npos)
        << "a code keeps its zeros, and a host's name is no formula";
    EXPECT_NE(text::Find(written, "<Data ss:Type=\"Number\">"), std::string::npos);
    EXPECT_EQ(text::Find(written, "万<"), std::string::npos) << "a sheet can't add up shortened figures";
    EXPECT_TRUE(told.at(0).starts_with("导出成功"));

    wanted.path += "\\below-a-file";
    for (const auto format : { ExportChoice::Text, ExportChoice::Picture }) {
        wanted.format = format;
        Command(CommandExport);
        EXPECT_TRUE(told.back().starts_with("文件创建错误!"));
    }
}

TEST_F(ReportPage, WhatWasNotComputedShowsNoFigures)
{
    WhileComputing([this] { page.PostMessage(WM_KEYDOWN, VK_ESCAPE); }, CommandStrengthReport);
    EXPECT_EQ(told, std::vector<std::string> { "计算被取消,报表数据不完整！" });
    ExpectCell(Rows().back(), "5日强", {});
    EXPECT_FALSE(page.IsComputing());
}

TEST_F(ReportPage, AnIndicatorThatFailsKeepsItsColumns)
{
    g_settings.indicatorSorts = 2;
    g_settings.sortIndicators = { "KDJ", "MA" };
    Command(CommandHistoryReport);
    const Row before = RowOf(Shares().back());
    ASSERT_NE(before.at("K"), "");
    WhileComputing([] { Formula(IndicatorFormula, "KDJ").status |= DeletedFormula; }, CommandRecalculate);
    EXPECT_EQ(RowOf(Shares().back()).at("K"), "");
    EXPECT_EQ(RowOf(Shares().back()).at("MA5"), before.at("MA5"));
}

TEST_F(ReportPage, CommandsWaitForTheComputation)
{
    const auto interrupt = [this] {
        page.SendMessage(WM_HOSTVIEW_OPEN, FunctionRangeTurnoverReport);
        Command(CommandSzAShares);
        EXPECT_EQ(page.GetMode(), CHisView::Strength);
    };
    WhileComputing(interrupt, CommandStrengthReport);
    EXPECT_TRUE(robot.WaitUntil([this] { return Heading().starts_with("区间分析报表--换手率排名 市场:深证Ａ股"); }));
    EXPECT_TRUE(told.empty());
}

TEST_F(ReportPage, ItsWindowMayGoWhileItComputes)
{
    WhileComputing([this] { page.DestroyWindow(); }, CommandRangeChangeReport);
    EXPECT_FALSE(g_bCalcBusy);
    EXPECT_TRUE(told.empty());
}

TEST_F(ReportPage, FiguresFollowTheirInstrumentsOverANewLogin)
{
    Command(CommandRangeChangeReport);
    const int first = Shares()[0], second = Shares()[1], gone = Shares()[2];
    const std::string closes[] = { RowOf(first).at("收盘"), RowOf(second).at("收盘") };
    page.RenumberInstruments([&](int before) {
        return before == first ? second : before == second ? first : before == gone ? -1 : before;
    });
    EXPECT_EQ(RowOf(second).at("收盘"), closes[0]);
    EXPECT_EQ(RowOf(first).at("收盘"), closes[1]);
    EXPECT_EQ(Rows().size(), Shares().size() - 1);
}

TEST_F(ReportPage, OnTheNextTradingDayFiguresAreComputedAnew)
{
    const int share = Shares()[0];
    const Days days = DaysOf(Code(share));
    const auto signInOn = [this](int date) {
        SetHostToday(date);
        page.RenumberInstruments([](int before) { return before; });
    };
    signInOn(days[days.size() - 2].date);
    for (const int command : { CommandHistoryReport, CommandStrengthReport })
        Command(command);
    Shown<CStrengthReportGrid>().SetBase(share);
    Shown().SortBy({ 3, true });
    Days later = days;
    later.back().close = later.back().high = days.back().close + 1;
    ReplaceDays(Code(share), later);

    signInOn(days.back().date);
    for (const int command : { CommandHistoryReport, CommandStrengthReport }) {
        Command(command);
        robot.Rest();
        EXPECT_NE(text::Find(Heading(), FormatDateWithWeekday(days.back().date)), std::string::npos) << Heading();
        ExpectCell(RowOf(share), "收盘", Close(later));
    }
    ExpectCell(RowOf(share), "3日强", 0);
    EXPECT_EQ(Shown().GetSort().column, 3) << "the user's base and order stay";
}

TEST_F(ReportPage, WhatWasComputedBeforeTheOpeningOrTheCloseIsComputedAnewAfterIt)
{
    const int share = Shares()[0];
    const Days days = DaysOf(Code(share));
    const int today = days.back().date;
    g_state.tradingDate = today;
    SetHostToday(today);
    g_bHqConnected = true; // else the hour says nothing
    Days later = days;
    const auto rise = [&] {
        later.back().close = later.back().high = later.back().close + 1;
        ReplaceDays(Code(share), later);
    };
    for (const int hour : { 9, 10, 16 }) {
        const CMorningClock clock(today, hour);
        Command(CommandHistoryReport);
        ExpectCell(RowOf(share), "收盘", Close(later));
        rise();
    }

    // The hot blocks of an interval that ends today, too; and the user can ask for it at any time.
    std::vector<Row> before;
    for (const int hour : { 10, 16 }) {
        const CMorningClock clock(today, hour);
        hour == 10 ? page.ShowHotBlocks({ days[days.size() - 20].date, today }) : Command(CommandHotBlockReport);
        EXPECT_NE(std::exchange(before, Rows()), Rows());
        rise();
    }
    Command(CommandRecalculate);
    EXPECT_NE(Rows(), before);
    g_bHqConnected = false;
}

TEST_F(ReportPage, WhoAsksForAReportHoursLaterOrPressesF8SeesTodaysPricesAsTheyAreNow)
{
    const int share = Shares()[0], chosen = Shares()[3];
    Days days = DaysOf(Code(share));
    const int today = days.back().date;
    g_state.tradingDate = today;
    SetHostToday(today);
    g_bHqConnected = true;
    const auto rise = [&] {
        days.back().close = days.back().high = days.back().close + 1;
        ReplaceDays(Code(share), days);
    };
    for (const int report : { CommandHistoryReport, CommandStrengthReport, CommandRangeChangeReport }) {
        for (const int hour : { 10, 14 }) {
            const CMorningClock clock(today, hour);
            Command(report);
            ExpectCell(RowOf(share), "收盘", Close(days));
            Shown().SortBy({ 3, false });
            page.ShowInstrument(chosen);
            rise();
            page.OnActivateView(true, &page, nullptr);
            page.SendMessage(WM_TIMER, CHisView::WaitingTimer);
            ExpectCell(RowOf(share), "收盘", Close(days) - 1); // who only comes back from a chart goes on with his list
            Command(CommandRecalculate);
            ExpectCell(RowOf(share), "收盘", Close(days));
            EXPECT_EQ(Shown().GetCurrentItem(), chosen);
            EXPECT_EQ(Shown().GetSort().column, 3);
            rise();
        }
    }
    g_bHqConnected = false;
}

TEST_F(ReportPage, AListThatIsComputedAnewBeginsWithThoseThatLeadNow)
{
    Command(CommandStrengthReport);
    Shown().SortBy({ 2, true });
    for (const size_t place : { 0, 1 }) { // of the chosen row
        const int leader = Shown().GetRows()[place];
        Shown().SelectStock(leader);
        Days days = DaysOf(Code(leader));
        days.back().close = days.back().low = days.back().close / 2;
        ReplaceDays(Code(leader), days);
        Command(CommandRecalculate);
        EXPECT_NE(Shown().GetRows()[place], leader);
        EXPECT_EQ(Shown().GetPageItems().front(), Shown().GetRows().front()) << place;
    }
}

TEST_F(ReportPage, ABaseThatIsChosenHoursLaterIsOfTheSameTimeAsTheRows)
{
    const int share = Shares()[0];
    Command(CommandStrengthReport);
    Days later = DaysOf(Code(share));
    later.back().close = later.back().high = later.back().close + 1;
    ReplaceDays(Code(share), later);
    page.ShowInstrument(share);
    Command(CommandMakeBase);
    ExpectCell(RowOf(share), "今日强", 0);
    Shown<CStrengthReportGrid>().SetBase(g_stockTable->GetCodeIndex("399001", Shenzhen)); // it has no row
    ExpectCell(RowOf(share), "收盘", Close(later));
    EXPECT_EQ(Shown().GetCurrentItem(), share);
}

// Else changes would count from the day before the missing one.
TEST_F(ReportPage, ANewDayAfterOneThatWasNeverDownloadedAsksTheUser)
{
    Command(CommandStrengthReport);
    told.clear();
    constexpr int dayAfterNext = MadeMarketDate + 4;
    g_state.tradingDate = dayAfterNext;
    g_state.isDayDataComplete = false;
    SetHostToday(dayAfterNext);
    bool isUserThere = false, hasLooked = false;
    g_shell.isUserThere = [&] { return hasLooked = true, isUserThere; };
    page.OnMarketsChanged();
    ASSERT_TRUE(robot.WaitUntil([&] { return hasLooked; }, 30000));
    robot.Rest();
    EXPECT_TRUE(told.empty()) << "a question that nobody sees would hold up the next login";
    isUserThere = true;
    ASSERT_TRUE(robot.WaitUntil([&] { return !told.empty(); }, 30000));
    EXPECT_TRUE(told[0].starts_with("本地日线数据不全"));

    // Figures of the close are others, but the same days are missing.
    g_bHqConnected = true;
    for (const int hour : { 10, 16 }) {
        const CMorningClock clock(dayAfterNext, hour);
        robot.Rest();
        told.clear();
        page.OnActivateView(true, &page, nullptr);
        page.SendMessage(WM_TIMER, CHisView::WaitingTimer);
        EXPECT_TRUE(told.empty()) << hour;
    }
    g_bHqConnected = false;

    // Who asks for another report is asked once, and doesn't get the one before in its place.
    page.OnMarketsChanged();
    SetHostToday(dayAfterNext + 1);
    page.OnActivateView(true, &page, nullptr);
    told.clear();
    g_shell.messageBox = [this](HWND, std::string_view text, std::uint32_t, std::string_view) {
        return told.emplace_back(text), int { IDCANCEL };
    };
    page.SendMessage(WM_HOSTVIEW_OPEN, FunctionRangeChangeReport);
    page.SendMessage(WM_TIMER, CHisView::WaitingTimer);
    EXPECT_EQ(told.size(), 1u);
}

// The question may have been answered for another report, or for this one long ago.
TEST_F(ReportPage, FiguresThatLackDaysSaySoUntilTheDaysAreThere)
{
    const CodeRecord& reference = Code(g_stockTable->GetCodeIndex("000001", Shanghai));
    const Days days = DaysOf(reference);
    const auto warns = [this] { return text::Find(Heading(), "本地日线数据不全") != std::string::npos; };
    const int reports[] = { CommandHistoryReport, CommandStrengthReport, CommandRangeChangeReport };
    g_state.tradingDate = days.back().date;
    SetHostToday(days.back().date);
    for (const int missing : { 3, 0 }) {
        ReplaceDays(reference, Days(days.begin(), days.end() - missing));
        for (const int report : reports) {
            Command(report);
            EXPECT_EQ(warns(), missing > 0) << Heading();
        }
        page.ShowHotBlocks({ days[days.size() - 20].date, days.back().date });
        EXPECT_EQ(warns(), missing > 0) << Heading();
        Command(CommandHotBlocksOfToday);
        EXPECT_FALSE(warns()) << "quotes suffice";
    }
    ReplaceDays(reference, Days(days.begin(), days.end() - 3));
    for (const size_t daysAgo : { 10, 4, 3 }) {
        page.ShowInterval({ CategoryAShares, -1 }, { days[days.size() - 20].date, days[days.size() - daysAgo].date }, 0);
        EXPECT_EQ(warns(), daysAgo == 3) << "all days of the others are there";
    }

    // The day before is the last one here: with the link the quotes make up for the rest.
    ReplaceDays(reference, Days(days.begin(), days.end() - 1));
    Command(CommandStrengthReport);
    EXPECT_TRUE(warns());
    EXPECT_FALSE(Shown().HasOldFigures());
    g_bHqConnected = 1;
    EXPECT_TRUE(Shown().HasOldFigures());
    g_bHqConnected = 0;
}

// The host has another day while a question is open; its tables come only after that.
TEST_F(ReportPage, TheReportFollowsTheTablesOfTheDay)
{
    constexpr int nextDay = MadeMarketDate + 3;
    g_state.tradingDate = MadeMarketDate;
    SetHostToday(nextDay);
    Command(CommandHistoryReport);
    ASSERT_NE(text::Find(Heading(), FormatDateWithWeekday(MadeMarketDate)), std::string::npos) << Heading();
    g_state.tradingDate = nextDay;
    SetHostToday(nextDay);
    page.RenumberInstruments([](int before) { return before; });
    EXPECT_TRUE(robot.WaitUntil([&] { return text::Find(Heading(), FormatDateWithWeekday(nextDay)) != std::string::npos; }, 30000));
}

TEST_F(ReportPage, DaysThatWereDownloadedMeanwhileCount)
{
    const int share = Shares()[0], reference = g_stockTable->GetCodeIndex("000001", Shanghai);
    const Days days = DaysOf(Code(share)), ofReference = DaysOf(Code(reference));
    ReplaceDays(Code(reference), Days(ofReference.begin(), ofReference.end() - 2));
    Command(CommandStrengthReport);
    Days later = days;
    later.back().close = later.back().high = days.back().close + 1;
    ReplaceDays(Code(share), later);
    ReplaceDays(Code(reference), ofReference);
    Command(CommandStrengthReport);
    ExpectCell(RowOf(share), "收盘", Close(later));
    const std::string closeBefore = RowOf(share).at("收盘");

    // The one in front follows by itself.
    ReplaceDays(Code(share), days);
    ReplaceDays(Code(reference), Days(ofReference.begin(), ofReference.end() - 1));
    const int last = Shown().GetRows().back();
    Shown().SelectStock(last);
    page.OnMarketsChanged();
    EXPECT_TRUE(robot.WaitUntil([&] { return RowOf(share).at("收盘") != closeBefore; }, 30000));
    EXPECT_EQ(Shown().GetCurrentItem(), last);

    // Who asks for it begins at the top.
    ReplaceDays(Code(reference), ofReference);
    Command(CommandStrengthReport);
    EXPECT_EQ(Shown().GetPageItems().front(), Shown().GetRows().front());
}

TEST_F(ReportPage, WhatTheUserAddsToItsListIsThere)
{
    const int first = Shares()[0], second = Shares()[1];
    const auto keep = [](const IndexList& shares) { WriteBlockCodes(FavoritesBlock, shares); };
    keep({ Shares()[0] });
    Command(CommandStrengthReport);
    page.ShowCategory(CategoryFavorites, -1);
    Command(CommandMakeBase);
    Shown().SortBy({ 2, true });
    keep({ Shares()[0], Shares()[1] });
    Command(CommandStrengthReport);
    ASSERT_EQ(Shown().GetRows().size(), 2u);
    EXPECT_EQ(Shown().GetCurrentItem(), first);
    ExpectCell(RowOf(first), "今日强", 0);
    EXPECT_EQ(Shown().GetSort().column, 2) << "the user's base and order stay";
    ExpectCell(RowOf(second), "收盘", Close(DaysOf(Code(second))));

    // The one in front follows by itself.
    keep({ Shares()[1] });
    page.SendMessage(WM_REFRESH_VIEWS);
    EXPECT_TRUE(robot.WaitUntil([&] { return Shown().GetRows() == IndexList { Shares()[1] }; }, 30000));

    for (const auto kind : { CHotBlockReportGrid::UserKind, CHotBlockReportGrid::AllKinds }) {
        const auto members = [this] {
            const std::vector<Row> rows = Rows();
            return std::ranges::find(rows, "自选股", [](const Row& row) { return row.at("板块名称"); })->at("涨股比").substr(2);
        };
        keep({ Shares()[1] });
        Command(CommandHotBlockReport);
        Command(CommandFirstBlockKind + kind);
        ASSERT_EQ(members(), "1");
        keep({ Shares()[0], Shares()[1] });
        Command(CommandHotBlockReport);
        EXPECT_EQ(members(), "2") << kind;
        keep({ Shares()[2], Shares()[3] });
        const std::vector<Row> before = Rows();
        Command(CommandHotBlockReport);
        EXPECT_NE(Rows(), before) << "two others";
    }
}

TEST_F(ReportPage, OnADayWithoutTradingItShowsTheLastOne)
{
    const CMorningClock sunday(MadeMarketDate + 2);
    SetHostToday(MadeMarketDate + 2); // as without a host
    const int lastDay = DaysOf(Code(Shares()[0])).back().date;
    for (const int command : { CommandStrengthReport, CommandHistoryReport }) {
        Command(command);
        EXPECT_NE(text::Find(Heading(), FormatDateWithWeekday(lastDay)), std::string::npos) << Heading();
        ExpectCell(RowOf(Shares()[0]), "收盘", Close(DaysOf(Code(Shares()[0]))));
    }
    Command(CommandHotBlockReport);
    EXPECT_TRUE(Heading().ends_with("今日:2026-12-25,五")) << Heading();
}

TEST_F(ReportPage, TheFirstIntervalReachesTheHostsDay)
{
    const CMorningClock inTheWest(MadeMarketDate - 1);
    Command(CommandRangeChangeReport);
    EXPECT_TRUE(Heading().ends_with(" - 2026-12-25,五")) << Heading();

    // It goes on to the next one, unless the user has chosen another.
    SetHostToday(MadeMarketDate + 3);
    Command(CommandRangeChangeReport);
    EXPECT_TRUE(Heading().ends_with(" - 2026-12-28,一")) << Heading();
    Shown<CIntervalReportGrid>().SetDateRange({ MadeMarketDate - 2, MadeMarketDate });
    SetHostToday(MadeMarketDate + 4);
    Command(CommandRangeChangeReport);
    EXPECT_TRUE(Heading().ends_with(" - 2026-12-25,五")) << Heading();
}

TEST_F(ReportPage, TheLargestMarketHasFiguresToItsLastInstrument)
{
    const std::string key = GetInstrumentKey(&Code(Shares().back()));
    const std::string path = market.UserFile("hq_cache\\szex.tnf");
    const int missing = FirstExtendedIndex - g_stockTable->GetCount(MainCount);
    g_stockTable = std::make_unique<CStockTable>();
    std::string table = files::Read(path).value();
    for (int i = 0; i < missing; ++i) {
        CodeRecord share {};
        text::SetField(share.code, text::Format("%06d", 300000 + 9999 - i));
        table.append(reinterpret_cast<const char*>(&share), sizeof share);
    }
    ASSERT_TRUE(files::Replace(path, table) && market.Load());
    const int stock = g_stockTable->GetIndexByKey(key);
    ASSERT_GT(stock, GridRowMaximum);

    for (const int command : { CommandHistoryReport, CommandStrengthReport, CommandRangeChangeReport }) {
        Command(command);
        Command(CommandShAShares);
        ExpectCell(RowOf(stock), "收盘", Close(DaysOf(Code(stock))));
    }
    Command(CommandAShares);
    EXPECT_EQ(Shown().GetRowCount(), GridRowMaximum);
}

TEST_F(ReportPage, AfterANightTheHotBlocksAreThoseOfTheNewDay)
{
    const CMorningClock evening(MadeMarketDate, 18);
    const auto options = g_HostOptions;
    g_HostOptions.closedDay = 1; // nothing else computes them again
    g_state.tradingDate = MadeMarketDate;
    NoteHostHeard(0);
    Command(CommandHotBlockReport);
    const std::vector<Row> before = Rows();
    const QuoteRecord untraded { .prevClose = 10 };
    for (const int share : Shares())
        g_stockTable->SetQuote(Code(share).market, share, &untraded);

    g_bHqConnected = true;
    Shown<CHotBlockReportGrid>().RefreshByTimer();
    EXPECT_EQ(Rows(), before);
    g_state.tradingDate = MadeMarketDate + 3;
    const auto queueRefresh = std::exchange(g_shell.queueRefresh, [](auto&&...) { return true; });
    ResetRefreshStamps();
    Shown<CHotBlockReportGrid>().RefreshByTimer();
    EXPECT_EQ(Rows(), before) << "most quotes of the day are still to come";
    page.SendMessage(WM_QUOTES_REFRESHED);
    EXPECT_NE(Rows(), before);

    // A new login on the same day doesn't wait for them.
    const std::vector<Row> untradedRows = Rows();
    const QuoteRecord traded { .prevClose = 10, .open = 11, .high = 11, .low = 11, .last = 11 };
    for (const int share : Shares())
        g_stockTable->SetQuote(Code(share).market, share, &traded);
    ResetRefreshStamps();
    page.RenumberInstruments([](int stock) { return stock; });
    EXPECT_TRUE(robot.WaitUntil([&] { return Rows() != untradedRows; }, 5000));
    g_shell.queueRefresh = queueRefresh;
    g_bHqConnected = false;
    g_HostOptions = options;
}

TEST_F(ReportPage, AfterTheCloseTheHotBlocksAreThoseOfTheWholeDay)
{
    const CMorningClock morning;
    const auto options = g_HostOptions;
    g_HostOptions.closedDay = 0;
    Command(CommandHotBlockReport);
    const std::vector<Row> before = Rows();
    const QuoteRecord untraded { .prevClose = 10 };
    for (const int share : Shares())
        g_stockTable->SetQuote(Code(share).market, share, &untraded);

    g_HostOptions.closedDay = 1; // as after the close: nothing is computed any more
    g_bHqConnected = true;
    Shown<CHotBlockReportGrid>().RefreshByTimer();
    EXPECT_NE(Rows(), before);
    g_bHqConnected = false;
    g_HostOptions = options;
}

TEST_F(ReportPage, WhoComesBackToTheHotBlocksSeesThemAsTheyAreNow)
{
    const CMorningClock morning;
    const auto options = g_HostOptions;
    g_HostOptions.closedDay = 0;
    Command(CommandHotBlockReport);
    const std::vector<Row> before = Rows();
    page.OnActivateView(false, nullptr, &page);
    const QuoteRecord untraded { .prevClose = 10 };
    for (const int share : Shares())
        g_stockTable->SetQuote(Code(share).market, share, &untraded);

    g_bHqConnected = true;
    page.OnActivateView(true, &page, nullptr);
    page.SendMessage(WM_HOSTVIEW_OPEN, FunctionHotBlockReport);
    page.SendMessage(WM_TIMER, CHisView::WaitingTimer);
    EXPECT_NE(Rows(), before);
    g_bHqConnected = false;
    g_HostOptions = options;
}

TEST_F(ReportPage, WithoutHistoryTheUserIsAskedFirst)
{
    for (const int stock : GetCategoryCodes(-1, CategoryIndexes))
        ReplaceDays(Code(stock), {});
    g_state.isDayDataComplete = false;
    g_state.isTableStale = true;
    g_state.tradingDate = MadeMarketDate;
    int answer = IDCANCEL;
    g_shell.messageBox = [&](HWND, std::string_view text, std::uint32_t, std::string_view) { return told.emplace_back(text), answer; };
    Command(CommandHistoryReport);
    EXPECT_TRUE(told.at(0).starts_with("本地日线数据不全"));
    EXPECT_EQ(page.GetMode(), CHisView::HotBlocks);

    answer = IDOK;
    Command(CommandHistoryReport);
    Command(CommandPreviousDay);
    EXPECT_EQ(told.back(), "没有可用的数据,请下载数据!");
}

} // namespace
