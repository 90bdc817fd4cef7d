#include "data/bridge/ModuleCallbacks.h"
#include "data/bridge/ModuleEntries.h"
#include "data/controls/MyToolTipCtrl.h"
#include "data/controls/TextInputDlg.h"
#include "data/fxt/FxtUnit.h"
#include "data/formula/indicators/IndexChooseDlg.h"
#include "data/grids/HqGridUnit.h"
#include "data/grids/list/GlhqUnit.h"
#include "data/grids/reports/ReportCommands.h"
#include "data/ids/ChartCommands.h"
#include "data/ids/FrameCommands.h"
#include "data/ids/Functions.h"
#include "data/ids/GridCommands.h"
#include "data/info/web/CodePageUnits.h"
#include "data/layouts/ComView2.h"
#include "data/layouts/LayoutActions.h"
#include "data/layouts/LayoutCommands.h"
#include "data/layouts/LayoutManagerDlg.h"
#include "data/layouts/LayoutMenus.h"
#include "data/layouts/SaveLayoutDlg.h"
#include "data/layouts/components/ReportHolder.h"
#include "data/manage/AddToBlockDlg.h"
#include "data/manage/BlockEditing.h"
#include "data/pages/InstrumentMenu.h"
#include "data/pages/IndicatorTemplates.h"
#include "data/pages/PageServices.h"
#include "data/pages/RenamedFormulas.h"
#include "data/pages/com/ComView.h"
#include "data/panels/BigVolUnit.h"
#include "data/panels/TickUnit.h"
#include "data/shell/KeyWizard.h"
#include "data/records/TemplateRecords.h"
#include "data/shell/PageKinds.h"
#include "data/shell/settings/SettingsSheet.h"
#include "data/store/blocks/BlockCategories.h"
#include "data/store/blocks/Marks.h"
#include "data/store/blocks/SystemBlocks.h"
#include "data/store/blocks/UserBlocks.h"
#include "data/store/history/OrderFlow.h"
#include "data/store/own/LocalCodeStore.h"
#include "data/store/StoreFiles.h"
#include "modules/api/MarketReader.h"
#include "modules/api/TradeRecords.h"
#include "platform/base/Text.h"
#include "platform/ui/FindInside.h"
#include "platform/ui/Theme.h"
#include "tests/WebServer.h"
#include "tests/WithBrowser.h"
#include "tests/data/shell/Terminal.h"

namespace
{

constexpr int AllMarketsGrid = 33370, IntradayChart = 33404, KlineChart = 33414, ShanghaiKline = 33415, PlayingChart = 33411;
constexpr int Patience = 30000;
constexpr int AddressEdit = 1036; // of the dialog that asks for a page

class Layouts : public Terminal
{
protected:
    void StartLive()
    {
        ini::SetInt(g_strHomePath + "Revazez.dll", "HQHOST", "Port01", TheHost().MainPort());
        ini::SetInt(g_strHomePath + "Revazez.dll", "DSHOST", "Port01", TheHost().SecondPort());
        Start({ "connect" });
        ASSERT_TRUE(robot.WaitUntil([] { return g_bHqConnected != 0; }, Patience));
        HearMessages();
    }
    // The first of the user's own, with the steps given.
    void StartWith(const std::string& head, const std::vector<std::string>& steps, bool isLive = false)
    {
        std::string file = text::Format("[DEAFULTGP]\nName=看盘\nUnitNum=%zu\n", steps.size()) + head;
        for (int step = 0; step < std::ssize(steps); ++step)
            file += "\n[" + GetStepName(step) + "]\n" + text::Replace(steps[step], " ", "\n");
        files::CreateFolder(market.UserFile("pad"));
        files::Replace(Path(), file + "\n");
        isLive ? StartLive() : Start({ "offline" });
        HearMessages();
        beforeOpening();
        Command(CommandFirstCustomLayout);
        ASSERT_TRUE(Page());
    }
    std::string Path(const std::string& name = "KP") const { return market.UserFile("pad\\" + name + ".sp"); }

    static CComView2* Page() { return dynamic_cast<CComView2*>(g_viewList.ActiveView()); }
    static CHqGridUnit& Grid(int slot = 0) { return dynamic_cast<CHqGridUnit&>(*Page()->GetUnit(slot)); }
    static std::string CodeOf(int slot) { return Page()->GetUnit(slot)->Code ? Page()->GetUnit(slot)->Code->code : ""; }
    static std::string ChosenCode(int slot = 0) // empty: no row is marked
    {
        const CodeRecord* code = RecordOf(Grid(slot).GetCurrentStock());
        return code ? code->code : "";
    }
    static CPoint Row(int row) { return Grid().Rect.TopLeft() + CPoint(120, 36 + 23 * row); }

    void Command(int id)
    {
        frame->SendMessage(WM_COMMAND, static_cast<WPARAM>(id));
        robot.Rest();
    }
    // In the menu of the right button: so many entries down in each of its levels.
    void Choose(int slot, std::vector<int> downs)
    {
        robot.Later([this, downs] {
            for (size_t level = 0; level < downs.size(); ++level) {
                for (int i = 0; i < downs[level]; ++i)
                    robot.Key(VK_DOWN);
                robot.Key(level + 1 < downs.size() ? VK_RIGHT : VK_RETURN);
            }
        });
        robot.Click(*Page(), Page()->UnitRects[slot].CenterPoint(), VK_RBUTTON);
        robot.Rest();
    }
    void Name(const std::string& name)
    {
        InDialog<CSaveLayoutDlg>([this, name](CSaveLayoutDlg& dialog) {
            dialog.SetDlgItemText(CSaveLayoutDlg::NameEdit, "");
            robot.Type(name);
            robot.Key(VK_RETURN);
        });
    }
    static std::string TextsIn(CWnd& window)
    {
        std::string shown = window.GetWindowText() + "|";
        for (CWnd* child = window.GetFirstChild(); child; child = child->GetNextSibling())
            shown += TextsIn(*child);
        return shown;
    }
    std::function<void()> beforeOpening = [] {};

    bool Follows(int slot)
    {
        return robot.WaitUntil([slot] { return CodeOf(slot) == ChosenCode(); }, Patience);
    }
};

TEST_F(Layouts, TheFirstChartBesideAListOfOneKindShowsItsChosenRow)
{
    Start({ "offline" });
    HearMessages();
    Command(CommandNewLayout);
    Command(CommandInsertRight);
    Choose(0, { 1, 0, 4 }); // bonds
    ASSERT_TRUE(Grid().IsSingleRow());
    Choose(1, { 1, 1, 0 }); // an intraday chart
    EXPECT_EQ(CodeOf(1), ChosenCode());
}

TEST_F(Layouts, OneMadeThroughTheMenusIsThereAgainAfterARestartAndLive)
{
    StartLive();
    Command(CommandNewLayout);
    ASSERT_TRUE(Page() && Page()->IsEditing());
    Choose(0, { 1, 0, 0 }); // a grid of all markets
    Command(CommandInsertRight);
    Choose(1, { 1, 1, 0 }); // an intraday chart
    EXPECT_EQ(CodeOf(1), ChosenCode());
    Command(CommandInsertAbove);
    Choose(2, { 1, 2, 0 }); // a K-line chart
    Command(CommandFirstPeriod + 7);
    Command(CommandSzAShares);
    const CRect left = Page()->UnitRects[0];
    robot.Drag(*Page(), { left.right, 200 }, { left.right * 2 * 30 / 100, 200 });
    Name("看盘");
    Command(CommandEditLayout);
    ASSERT_FALSE(Page()->IsEditing());
    Command(CommandStartWithLayout);

    robot.Click(*Page(), Row(2));
    ASSERT_TRUE(Follows(1) && Follows(2));
    const std::string chosen = ChosenCode();
    const auto places = Page()->UnitRects;
    EXPECT_LT(places[0].right, left.right - 50);
    EXPECT_LT(places[2].top, places[1].top);

    TearDown();
    StartLive();
    ASSERT_TRUE(Page());
    ASSERT_EQ(Page()->Units.count, 3);
    auto* kline = dynamic_cast<CFxtUnit*>(Page()->GetUnit(1)); // the upper one is made first now
    ASSERT_TRUE(kline);
    EXPECT_EQ(kline->GetPeriod(), PeriodWeek);
    EXPECT_EQ(Page()->UnitTypes[2], ZST_UNIT);
    EXPECT_EQ(Grid().GetCategory().category, CategorySzAShares);
    EXPECT_NEAR(Page()->UnitRects[0].right, places[0].right, Page()->GetClientRect().Width() / 100 + 1);
    EXPECT_EQ(CodeOf(1), chosen);
    EXPECT_EQ(CodeOf(2), chosen);
    EXPECT_EQ(ChosenCode(), chosen);

    const auto board = TheHost().Market().Board();
    const auto truth = board->QuoteOf(*board->Find(Shenzhen, chosen));
    const auto isLive = [&] {
        QuoteRecord quote {};
        return g_stockTable->GetQuote(kline->Code, &quote) && quote.volume == truth.volume && !kline->IsLoading()
            && !dynamic_cast<ChartUnit&>(*Page()->GetUnit(2)).IsLoading();
    };
    EXPECT_TRUE(robot.WaitUntil(isLive, Patience));

    // However fast the keys go through the list, the charts end at its chosen row.
    for (int i = 0; i < 5; ++i)
        robot.Key(VK_DOWN);
    EXPECT_TRUE(Follows(1) && Follows(2));

    // Also where only the host knows what stands on the next page.
    Page()->SendMessage(WM_PAGE_FUNCTION, FunctionFirstRiseRanking + CategoryAShares);
    robot.Click(*Page(), Row(2));
    for (int page = 0; page < 3; ++page) {
        robot.Key(VK_NEXT);
        ASSERT_TRUE(robot.WaitUntil([] { return !Grid().GetGrid().IsRowGuessed(); }, Patience));
        EXPECT_TRUE(Follows(1) && Follows(2));
        EXPECT_EQ(std::ranges::count(Grid().GetStockList(false), Grid().GetCurrentStock()), 1);
    }
}

TEST_F(Layouts, ANewOneStaysInFrontUntilItHasAName)
{
    Start({ "offline" });
    HearMessages();
    Command(CommandNewLayout);
    EXPECT_EQ(CodeInFront(), "") << "an order would be for what it doesn't show";
    Command(CommandInsertRight);
    InDialog<CSaveLayoutDlg>([this](CSaveLayoutDlg&) { robot.Key(VK_ESCAPE); });
    Command(CommandFirstSystemLayout);
    EXPECT_TRUE(Page()->IsEditing());
    EXPECT_EQ(Page()->Units.count, 2);

    Name("看盘");
    Command(CommandFirstSystemLayout);
    EXPECT_EQ(Page()->GetLayoutNumber(), 0);
    EXPECT_TRUE(files::Exists(Path()));
}

TEST_F(Layouts, OneThatIsBeingSetCanBeSavedWhenTheProgramEnds)
{
    Start({ "offline" });
    HearMessages();
    Command(CommandNewLayout);
    Command(CommandInsertRight);
    const auto leave = [this](int choice) {
        answer = choice;
        frame->asksBeforeLeaving = frame->startsAgain = true; // he has chosen to sign in anew
        frame->SendMessage(WM_CLOSE);
        frame->asksBeforeLeaving = false;
    };
    leave(IDCANCEL);
    ASSERT_TRUE(Page());
    EXPECT_EQ(Page()->Units.count, 2);
    EXPECT_FALSE(frame->startsAgain);

    Name("看盘");
    leave(IDYES);
    EXPECT_FALSE(Page());
    EXPECT_EQ(ini::GetInt(Path(), LayoutSection, "UnitNum"), 2);
    frame->startsAgain = false;
}

TEST_F(Layouts, OneThatIsBeingSetIsKeptWhenTheSessionEnds)
{
    for (const int expected : { 2, 3 }) {
        Start({ "offline" });
        HearMessages();
        Command(expected == 2 ? CommandNewLayout : CommandFirstCustomLayout);
        if (expected == 3)
            Command(CommandEditLayout);
        ASSERT_TRUE(Page() && Page()->IsEditing());
        Command(CommandInsertRight);
        app->ExitInstance(); // as behind a quit message: nobody closes the frame
        app.reset();
        g_settings = {};
        EXPECT_EQ(ini::GetInt(Path("NEW1"), LayoutSection, "UnitNum"), expected);
    }
    g_shell = {};
}

TEST_F(Layouts, GroupsKeepToThemselves)
{
    StartWith("GPSetCode_Code1=1_600000\nGPSetCode_Code2=0_000001",
        { "UnitType=HQGRID_UNIT UnitStyle=HQGRID_ALL GPType=2", "UnitType=ZST_UNIT",
            "UnitType=FXT_UNIT UnitStyle=FXT_BIG HowToSplit=-1 ShowGpNo=2", "UnitType=FXT_UNIT UnitStyle=FXT_SHDP SplitWhich=1",
            "UnitType=HQ_UNIT SplitWhich=2 IsLocked=1" });
    const auto codes = [] { return std::vector { CodeOf(1), CodeOf(2), CodeOf(3), CodeOf(4) }; };
    using Codes = std::vector<std::string>;
    EXPECT_EQ(codes(), (Codes { "600000", "000001", "999999", "600000" }));

    Find("399001");
    EXPECT_EQ(codes(), (Codes { "399001", "000001", "999999", "600000" }));
    robot.Click(*Page(), Page()->UnitRects[4].CenterPoint());
    EXPECT_EQ(CodeInFront(), "600000"); // an order is for what the locked unit shows

    // By double clicks alone; then the charts page through the list that led them.
    Command(CommandFirstLayoutClickMode);
    robot.Click(*Page(), Row(3));
    EXPECT_EQ(CodeOf(1), "399001");
    robot.DoubleClick(*Page(), Row(3));
    ASSERT_TRUE(Follows(1));
    robot.Click(*Page(), Page()->UnitRects[1].CenterPoint());
    robot.Key(VK_NEXT);
    EXPECT_EQ(CodeOf(1), RecordOf(Grid().CopyRowStocks()[4])->code);

    // The group reaches the row at which the hand has stopped, even if it goes to another unit at once.
    Command(CommandFirstLayoutClickMode + LinkByClick);
    for (const int row : { 1, 2 })
        robot.Click(*Page(), Row(row));
    robot.Click(*Page(), Page()->UnitRects[2].CenterPoint());
    ASSERT_TRUE(Follows(1));
    Command(CommandFirstGroup);
    EXPECT_EQ(CodeOf(2), CodeOf(1));

    // F5 takes the chart along to its own page; from a pinned one a typed code leads there, too.
    Command(CommandFirstPeriod + 8);
    const std::string shown = CodeOf(2);
    robot.Key(VK_F5);
    robot.Rest();
    auto* single = dynamic_cast<CComView*>(g_viewList.ActiveView());
    ASSERT_TRUE(single);
    EXPECT_EQ(CodeInFront(), shown);
    EXPECT_EQ(dynamic_cast<ChartUnit&>(*single->GetUnit(0)).GetPeriod(), PeriodMonth);
    Find(".001");
    ASSERT_TRUE(Page());
    robot.Click(*Page(), Page()->UnitRects[3].CenterPoint());
    Find("000001");
    EXPECT_EQ(g_viewList.ActiveView(), single);
    EXPECT_EQ(CodeInFront(), "000001");
}

TEST_F(Layouts, AlarmsAndOrdersAreForTheInstrumentThatWasTyped)
{
    StartWith("GPSetCode_Code1=1_600000", { "UnitType=HQGRID_UNIT UnitStyle=HQGRID_ALL", "UnitType=FXT_UNIT" });
    robot.Click(*Page(), Row(3));
    ASSERT_TRUE(Follows(1));
    const std::string listed = RecordOf(Grid().CopyRowStocks()[5])->code;
    for (const std::string& typed : { listed, std::string("399001") }) {
        Find(typed);
        EXPECT_EQ(CodeOf(1), typed);
        EXPECT_EQ(CodeInFront(), typed);
    }
    EXPECT_EQ(ChosenCode(), "") << "it isn't in the grid";
}

TEST_F(Layouts, TheChartsFollowTheMarkOfAListThatShowsAnotherBlockAndStayWhereItIsSorted)
{
    StartWith("GPSetCode_Code1=1_600000", { "UnitType=HQGRID_UNIT UnitStyle=HQGRID_ALL", "UnitType=FXT_UNIT" });
    CHqGrid& list = Grid().GetGrid();
    const std::string before = CodeOf(1);
    robot.Click(*Page(), Row(-1)); // on a column's title
    robot.Rest();
    EXPECT_EQ(CodeOf(1), before);
    EXPECT_EQ(CodeInFront(), before);
    robot.Click(*Page(), Row(3));
    ASSERT_TRUE(Follows(1));
    const std::string chosen = CodeOf(1);
    robot.Click(*Page(), Row(-1));
    robot.Rest();
    EXPECT_EQ(ChosenCode(), chosen) << "the mark goes with it";
    EXPECT_EQ(CodeInFront(), chosen);
    g_settings.layoutLinkMode = LinkByDoubleClick;
    robot.Click(*Page(), Row(1));
    EXPECT_NE(CodeInFront(), chosen);
    robot.Click(*Page(), Row(-1));
    EXPECT_EQ(CodeInFront(), chosen) << "no order is for a row that neither shows nor stands in the charts";
    g_settings.layoutLinkMode = LinkByClickAndKeys;
    Command(CommandBonds);
    ASSERT_TRUE(Follows(1));
    EXPECT_NE(CodeOf(1), before);
    EXPECT_EQ(CodeInFront(), CodeOf(1));
    EXPECT_EQ(list.GetCurrentStock(), list.GetStockList(true).front());
    // Where the quotes move the rows, the mark goes with the instrument.
    list.SetSortColumn(NameColumn, list.GetStockList(true).front() == Page()->GetCurrentStock());
    list.SortRows();
    EXPECT_NE(list.GetCurrentStock(), list.GetStockList(true).front());
    EXPECT_EQ(ChosenCode(), CodeOf(1));
    EXPECT_EQ(CodeInFront(), CodeOf(1));
}

TEST_F(Layouts, AlarmsAndOrdersBesideAPageOfTheWebAreForTheMarkedRow)
{
    StartWith("GPSetCode_Code1=1_600000", { "UnitType=HQGRID_UNIT UnitStyle=HQGRID_ALL", "UnitType=WEB_UNIT Url=a.htm" });
    robot.Click(*Page(), Row(-1)); // on a column's title
    EXPECT_NE(ChosenCode(), "600000");
    EXPECT_EQ(CodeInFront(), ChosenCode());

    robot.Click(*Page(), Row(3));
    Page()->FocusSlot = 1; // a click into the page
    EXPECT_EQ(CodeInFront(), ChosenCode());
}

TEST_F(Layouts, TheKeysOfAChartsMenuAreForTheChart)
{
    StartWith("GPSetCode_Code1=1_600000", { "UnitType=HQGRID_UNIT UnitStyle=HQGRID_ALL", "UnitType=FXT_UNIT" });
    for (const char* key : { "16", "17" }) {
        Page()->FocusSlot = 0;
        EXPECT_EQ(MatchKeyWizardInput(key).at(0).kind, GridFunction) << key;
        Page()->FocusSlot = 1;
        EXPECT_EQ(MatchKeyWizardInput(key).at(0).kind, PageSwitch) << key;
    }
}

TEST_F(Layouts, AlarmsAndOrdersBesideAListWithoutAShareAreForTheCharts)
{
    StartWith("GPSetCode_Code1=1_600000", { "UnitType=RMREPORT_UNIT", "UnitType=FXT_UNIT", "UnitType=RADAR_UNIT" });
    const int shown = g_stockTable->GetCodeIndex("000001", Shenzhen);
    Page()->FocusSlot = 1;
    Page()->ShowInstrument(shown);
    for (const int list : { 0, 2 }) {
        Page()->FocusSlot = list;
        EXPECT_EQ(Page()->GetCurrentStock(), shown) << list;
    }
    Page()->FocusSlot = 0;
    Page()->OpenCurrentInChart();
    EXPECT_TRUE(dynamic_cast<CComView*>(g_viewList.ActiveView()));
    EXPECT_EQ(GetActiveViewCodeIndex(), shown);
}

TEST_F(Layouts, AlarmsAndOrdersLeaveARowOnceTheChartsShowAnotherInstrument)
{
    beforeOpening = [] {
        for (const char* code : { "000001", "000061", "399001" })
            AddCodeToFavorites(g_stockTable->GetCodeIndex(code, Shenzhen));
    };
    StartWith("GPSetCode_Code1=1_600000",
        { "UnitType=HQGRID_UNIT UnitStyle=HQGRID_ZX", "UnitType=FXT_UNIT", "UnitType=BIGVOL_UNIT HowToSplit=-1" });
    g_deepWarnRecords = { { Shanghai, "600000", BigTrade } };
    g_viewList.PostToAll(WM_RADAR_SIGNAL);
    robot.Rest();
    const CRect place = Page()->UnitRects[2];
    const auto& list = dynamic_cast<CBigVolUnit&>(*Page()->GetUnit(2)).GetList();
    int y = 1;
    while (y < place.Height() && list.HitTestDeepWarnItem({ 40, y }) < 0)
        ++y;
    robot.Click(*Page(), place.TopLeft() + CPoint(40, y + 3));
    EXPECT_EQ(CodeInFront(), "600000");
    Page()->LeaveRows();
    EXPECT_TRUE(list.SelectedCode()) << "an order is for it";
    Find("399001");
    EXPECT_EQ(CodeOf(1), "399001");
    EXPECT_EQ(CodeInFront(), "399001");
    robot.Wheel(*Page(), place.CenterPoint(), -1); // which gives the monitor the focus
    EXPECT_EQ(CodeInFront(), "399001");
    robot.Key(VK_RETURN);
    robot.Rest();
    EXPECT_FALSE(Page());
    EXPECT_EQ(CodeInFront(), "399001");
    robot.Key(VK_ESCAPE);
    robot.Rest();
    ASSERT_TRUE(Page());

    robot.Click(*Page(), Row(0));
    ASSERT_TRUE(Follows(1));
    for (const auto& remove : std::vector<std::function<void()>> {
             [this] { robot.Key(VK_DELETE); },
             [this] { // in a dialog
                 RemoveCodeFromBlock(CategoryFavorites, -1, Grid().GetCurrentStock());
                 g_state.RaiseBlockChange();
                 frame->SendMessage(WM_REFRESH_VIEWS);
             },
         }) {
        const std::string removed = CodeOf(1);
        remove();
        robot.Rest();
        EXPECT_NE(ChosenCode(), removed);
        ASSERT_TRUE(Follows(1));
        EXPECT_EQ(CodeInFront(), ChosenCode());
    }
    Command(CommandAddToFavorites);
    EXPECT_EQ(std::ranges::count(GetCategoryCodes(-1, CategoryFavorites), Page()->GetCurrentStock()), 1);
}

TEST_F(Layouts, WhoComesBackFromAChartFindsTheListAndItsChartsAtTheInstrumentThatHeHasSteppedTo)
{
    StartWith("GPSetCode_Code1=1_600000", { "UnitType=HQGRID_UNIT UnitStyle=HQGRID_ALL", "UnitType=FXT_UNIT" });
    const int second = Grid().GetStockList(false).at(1), fourth = Grid().GetStockList(false).at(3);
    robot.DoubleClick(*Page(), Row(1));
    robot.Rest();
    ASSERT_FALSE(Page());
    ASSERT_EQ(GetActiveViewCodeIndex(), second);
    for (const int key : { VK_NEXT, VK_NEXT, VK_ESCAPE })
        robot.Key(key);
    robot.Rest();
    ASSERT_TRUE(Page());
    EXPECT_EQ(Grid().GetCurrentStock(), fourth);
    EXPECT_TRUE(Follows(1));

    Command(CommandAShares);
    robot.Click(*Page(), Row(1));
    ASSERT_TRUE(Follows(1));
    Command(CommandAShares); // it begins at its top again, where no row is marked
    ASSERT_EQ(ChosenCode(), "");
    for (const int key : { VK_RETURN, VK_PRIOR, VK_ESCAPE })
        robot.Key(key);
    robot.Rest();
    EXPECT_EQ(Grid().GetCurrentStock(), Grid().GetStockList(false).front());
    EXPECT_TRUE(Follows(1));
}

TEST_F(Layouts, ACodeTypedIntoAListThatTheHostSortsIsMarkedInSight)
{
    StartWith("GPSetCode_Code1=1_600000", { "UnitType=HQGRID_UNIT UnitStyle=HQGRID_ALL", "UnitType=FXT_UNIT" }, true);
    CHqGrid& list = Grid().GetGrid();
    Command(CommandSzAShares);
    robot.Click(*Page(), Row(2));
    list.SetSortColumn(ChangeColumn);
    list.Redraw();
    ASSERT_TRUE(robot.WaitUntil([&] { return list.KnowsOnlyRowsInSight() && list.GetRowListInfo().fullPageRows > 0; }, Patience));
    const std::string typed = RecordOf(list.GetStockList(true).back())->code;
    Find(typed);
    list.Redraw();
    robot.Rest();
    EXPECT_EQ(ChosenCode(), typed);
    EXPECT_EQ(std::ranges::count(list.GetStockList(false), list.GetCurrentStock()), 1);
}

TEST_F(Layouts, TheWheelTurnsTheChartBelowItNotTheListThatWasClicked)
{
    StartWith("GPSetCode_Code1=1_600000", { "UnitType=HQGRID_UNIT UnitStyle=HQGRID_ALL", "UnitType=FXT_UNIT" });
    robot.Click(*Page(), Row(0));
    robot.Rest();
    const IndexList rows = Grid().CopyRowStocks();
    const std::string next = RecordOf(*std::next(std::ranges::find(rows, Grid().GetCurrentStock())))->code;
    robot.Wheel(*Page(), Page()->GetUnit(1)->Rect.CenterPoint(), -1);
    EXPECT_TRUE(robot.WaitUntil([&] { return CodeOf(1) == next; }, Patience));
    EXPECT_EQ(ChosenCode(), next) << "the mark goes along";
}

TEST_F(Layouts, WhatIsDeletedOrOpenedInAListIsTheShareInTheCharts)
{
    beforeOpening = [] {
        for (const char* code : { "000001", "000061", "399001" })
            AddCodeToFavorites(g_stockTable->GetCodeIndex(code, Shenzhen));
    };
    StartWith("GPSetCode_Code1=1_600000", { "UnitType=HQGRID_UNIT UnitStyle=HQGRID_ZX", "UnitType=FXT_UNIT" });
    const auto deleteAfterTyping = [this](const std::string& typed, bool marksOthers = false) {
        robot.Click(*Page(), Row(0));
        if (marksOthers)
            robot.Click(*Page(), Row(2), VK_LBUTTON, CRobot::Control);
        robot.Rest();
        robot.Click(*Page(), Page()->UnitRects[1].CenterPoint());
        Find(typed);
        EXPECT_EQ(CodeOf(1), typed);
        robot.Click(*Page(), Row(-1)); // on a column's title: the keys are the list's
        robot.Key(VK_DELETE);
        robot.Rest();
        return GetCategoryCodes(-1, CategoryFavorites);
    };
    const IndexList all = GetCategoryCodes(-1, CategoryFavorites);
    EXPECT_EQ(deleteAfterTyping("600000"), all);
    EXPECT_EQ(messages, std::vector<std::string>());
    EXPECT_EQ(deleteAfterTyping("000061", true), (IndexList { all[0], all[2] }));

    Find("600000");
    robot.Click(*Page(), Row(-1));
    EXPECT_EQ(ChosenCode(), "");
    Command(CommandAddToFavorites);
    EXPECT_EQ(ChosenCode(), "600000") << "now it is there";
    Find("000061");
    robot.Click(*Page(), Row(-1));
    robot.Key(VK_RETURN);
    EXPECT_FALSE(Page());
    EXPECT_EQ(CodeInFront(), "000061");
}

TEST_F(Layouts, AFavoriteAddedInOneListShowsInTheOneBesideIt)
{
    StartWith("GPSetCode_Code1=1_600000", { "UnitType=HQGRID_UNIT UnitStyle=HQGRID_ALL", "UnitType=HQGRID_UNIT UnitStyle=HQGRID_ZX" });
    constexpr int below = 3; // the commands about blocks, up to the menu's end
    robot.Later([this] {
        for (int i = 0; i <= below; ++i)
            robot.Key(VK_UP);
        robot.Key(VK_RETURN);
    });
    robot.Click(*Page(), Row(1), VK_RBUTTON);
    robot.Rest();
    const auto added = static_cast<std::int16_t>(Grid().GetCurrentStock()), next = static_cast<std::int16_t>(added + 1);
    EXPECT_EQ(GetCategoryCodes(-1, CategoryFavorites), IndexList { added });
    EXPECT_EQ(Grid(1).GetGrid().GetStockList(true), IndexList { added });

    InDialog<CAddToBlockDlg>([this](CAddToBlockDlg&) { robot.Key(VK_RETURN); }); // begins on the favorites
    EXPECT_TRUE(AddToChosenBlock(frame, { next }));
    robot.Rest();
    EXPECT_EQ(Grid(1).GetGrid().GetStockList(true), (IndexList { added, next }));
}

TEST_F(Layouts, AColumnDeletedInOneListIsGoneFromTheOneBesideIt)
{
    StartWith("GPSetCode_Code1=1_600000", { "UnitType=HQGRID_UNIT UnitStyle=HQGRID_ALL", "UnitType=HQGRID_UNIT UnitStyle=HQGRID_ALL" });
    robot.Later([this] { robot.Key(VK_ESCAPE); });
    robot.Click(*Page(), Grid().GetGrid().GetRect().TopLeft() + CPoint(40 + 64 + 88 + 20, 12), VK_RBUTTON); // its title's menu
    const ColumnList before = Grid().GetGrid().GetColumns();
    Command(CommandDeleteColumn);
    EXPECT_EQ(Grid().GetGrid().GetColumns().size(), before.size() - 1);
    EXPECT_EQ(Grid(1).GetGrid().GetColumns(), Grid().GetGrid().GetColumns());
}

TEST_F(Layouts, ARowThatIsLitBesideTheChartsGoesIntoTheFavorites)
{
    StartWith("GPSetCode_Code1=1_600000", { "UnitType=FXT_UNIT", "UnitType=GLHQ_UNIT" });
    const auto& list = dynamic_cast<const CGlhqUnit&>(*Page()->GetUnit(1));
    const int chart = Page()->GetUnit(0)->StockIndex;
    const int row = list.GetStocks().front() == chart ? 1 : 0;
    const IndexList expected { list.GetStocks().at(static_cast<size_t>(row)), static_cast<std::int16_t>(chart) };
    robot.Click(*Page(), list.GetCellRect(row, NameColumn).CenterPoint());
    Command(CommandAddToFavorites);
    robot.Click(*Page(), Page()->UnitRects[0].CenterPoint());
    EXPECT_EQ(list.GetLitStock(), -1);
    Command(CommandAddToFavorites);
    EXPECT_EQ(GetBlockCodes(FavoritesBlock), expected);
}

TEST_F(Layouts, ANoteShowsOnlyWhereItsShareStands)
{
    StartWith("GPSetCode_Code1=1_600000", { "UnitType=HQ_UNIT", "UnitType=FXT_UNIT" });
    WriteCodeTip(g_stockTable->FindCodeRecord("600000", Shanghai), "等回调");
    Page()->Invalidate();
    robot.Rest();
    const auto showsAt = [this](CPoint at) {
        robot.MoveTo(*Page(), at);
        for (CWnd* child = frame->GetFirstChild(); child; child = child->GetNextSibling()) {
            const auto* tip = dynamic_cast<CMyToolTipCtrl*>(child);
            if (tip && tip->IsActive() && tip->GetText(Page()).find("等回调") != std::string::npos)
                return true;
        }
        return false;
    };
    const CRect panel = Page()->UnitRects[0];
    CPoint mark = panel.TopLeft();
    while (!showsAt(mark) && mark.y < panel.top + 60)
        mark = mark.x + 10 < panel.right ? mark + CPoint(10, 0) : CPoint(panel.left, mark.y + 10);
    ASSERT_TRUE(showsAt(mark));
    EXPECT_FALSE(showsAt(Page()->UnitRects[1].CenterPoint()));
    EXPECT_TRUE(showsAt(mark));
    Find("000001");
    EXPECT_FALSE(showsAt(mark + CPoint(0, 6)));
    EXPECT_FALSE(showsAt(mark));
}

TEST_F(Layouts, OrdersStayWithTheChartsWhereTheirRowIsScrolledAway)
{
    StartWith("GPSetCode_Code1=1_600000", { "UnitType=HQGRID_UNIT UnitStyle=HQGRID_ALL", "UnitType=FXT_UNIT" });
    Grid().GetGrid().SetFirstRow(0);
    robot.Click(*Page(), Row(0));
    robot.Click(*Page(), Row(2), VK_LBUTTON, CRobot::Control);
    Grid().GetGrid().SetFirstRow(Grid().GetGrid().GetLastFirstRow());
    robot.Click(*Page(), Row(1), VK_LBUTTON, CRobot::Control);
    ASSERT_TRUE(Follows(1));
    Grid().GetGrid().SetFirstRow(0);
    EXPECT_EQ(CodeInFront(), CodeOf(1));
    Find("000061");
    EXPECT_EQ(ChosenCode(), "000061");
    EXPECT_TRUE(Grid().GetGrid().GetMarks().empty());
}

TEST_F(Layouts, OrdersStayWithTheChartsWhereAListWithMarkedRowsIsSorted)
{
    beforeOpening = [] {
        for (const char* code : { "000001", "000061", "399001", "600000" })
            AddCodeToFavorites(g_stockTable->GetCodeIndex(code, Shenzhen));
    };
    StartWith("GPSetCode_Code1=1_600000", { "UnitType=HQGRID_UNIT UnitStyle=HQGRID_ZX", "UnitType=FXT_UNIT" });
    g_settings.layoutLinkMode = LinkByClickAndKeys;
    robot.Click(*Page(), Row(0));
    robot.Click(*Page(), Row(1), VK_LBUTTON, CRobot::Control);
    robot.Key(VK_DOWN);
    ASSERT_TRUE(Follows(1));
    const std::string shown = CodeOf(1);
    ASSERT_EQ(Grid().GetGrid().GetMarks().size(), 2u);
    ASSERT_EQ(CodeInFront(), shown);
    robot.Click(*Page(), Row(-1)); // on a column's title
    robot.Rest();
    EXPECT_EQ(CodeInFront(), shown);
    EXPECT_EQ(CodeOf(1), shown);
}

TEST_F(Layouts, OpenAtTheRowOfTheInstrumentThatTheirChartsShow)
{
    StartWith("GPSetCode_Code1=0_000061", { "UnitType=HQGRID_UNIT UnitStyle=HQGRID_ALL", "UnitType=FXT_UNIT" });
    EXPECT_EQ(CodeOf(1), "000061");
    EXPECT_EQ(ChosenCode(), "000061");
}

TEST_F(Layouts, OpenAtTheRowOfTheirInstrumentHoweverFarDownItStands)
{
    StartWith("GPSetCode_Code1=1_600000", { "UnitType=HQGRID_UNIT UnitStyle=HQGRID_ALL", "UnitType=FXT_UNIT" });
    EXPECT_EQ(CodeOf(1), "600000");
    EXPECT_EQ(ChosenCode(), "600000");
    const IndexList inSight = Grid().GetGrid().GetStockList(false);
    EXPECT_EQ(std::ranges::count(inSight, Grid().GetCurrentStock()), 1);
    EXPECT_NE(inSight.front(), Grid().GetGrid().GetStockList(true).front());
}

TEST_F(Layouts, IsNeverWrittenBackPoorerThanItWasRead)
{
    StartWith("GPSetCode_Code1=31_NOWHERE\nShowShortCut=0",
        { "UnitType=HQGRID_UNIT UnitStyle=HQGRID_ALL GPType=250 WhichGUI=1", "UnitType=EXTERN9_UNIT Own=7",
            "UnitType=FXT_UNIT UnitStyle=FXT_BIG WndNum=2 FXPeriod=5 Formula01=MA Formula02=FRIENDS SplitRatio=1 Fixed_Width=150",
            "UnitType=HQGRID_UNIT UnitStyle=HQGRID_ELSEWHERE SplitWhich=0 HowToSplit=-1" });
    EXPECT_EQ(Grid().GetCategory().category, CategoryAShares);
    EXPECT_EQ(Page()->UnitTypes[1], BlankUnit);
    Command(CommandLockHeight); // something to save
    Name("期货");
    Command(CommandEditLayoutInfo);
    TearDown();

    EXPECT_FALSE(files::Exists(Path()));
    const std::string path = Path("QH");
    const LayoutContent content = ReadLayoutFile(path).value();
    ASSERT_EQ(content.steps.size(), 4u);
    EXPECT_GT(content.steps[0].Fixed.cy, 0);
    EXPECT_EQ(content.groups[0], "31_NOWHERE");
    EXPECT_EQ(ini::GetInt(path, LayoutSection, "ShowShortCut", 1), 0);
    for (const auto& [key, value] : { std::pair { "GPType", "250" }, { "WhichGUI", "1" }, { "UnitType", "EXTERN9_UNIT" }, { "Own", "7" },
             { "Formula02", "FRIENDS" }, { "UnitStyle", "HQGRID_ELSEWHERE" } }) {
        EXPECT_TRUE(std::ranges::any_of(content.steps, [&, key = key, value = value](auto& step) {
            return step.keys.GetText(key) == value;
        })) << key;
    }
}

TEST_F(Layouts, KeepTheZoomOfAChartWhoseHistoryIsShorter)
{
    StartWith("GPSetCode_Code1=1_600000", { "UnitType=FXT_UNIT InitShowNum=400", "UnitType=HQ_UNIT" });
    Command(CommandPeriodWeek);
    TearDown();
    EXPECT_EQ(ReadLayoutFile(Path()).value().steps[0].keys.GetInt("InitShowNum"), 400);
}

// Over night the layout stays open.
TEST_F(Layouts, ANewLoginEmptiesTheListOfTheMainForce)
{
    StartWith({}, { "UnitType=BIGVOL_UNIT" });
    const auto countRows = [] { return dynamic_cast<CBigVolUnit&>(*Page()->GetUnit(0)).GetList().Count(); };
    g_deepWarnRecords = { { Shanghai, "600000", BigTrade } };
    g_viewList.PostToAll(WM_RADAR_SIGNAL);
    robot.Rest();
    ASSERT_EQ(countRows(), 1);
    frame->OnRelogin();
    robot.Rest();
    EXPECT_EQ(countRows(), 0);
}

TEST_F(Layouts, TheListOfHeldSharesFollowsTheDeals)
{
    StartWith("GPSetCode_Code1=1_600000", { "UnitType=HQGRID_UNIT UnitStyle=HQGRID_CCG", "UnitType=FXT_UNIT" });
    const auto hold = [this](std::vector<ShellServices::TradeCode> held) {
        g_shell.tradeCache = [held] { return held; };
        frame->SendMessage(WM_TRADE_NOTIFY, TradeDealsChanged);
    };
    const auto bank = static_cast<std::int16_t>(g_stockTable->GetCodeIndex("600000", Shanghai));
    const auto other = static_cast<std::int16_t>(g_stockTable->GetCodeIndex("000001", Shenzhen));
    hold({ { .code = "600000" }, { .code = "000001" } });
    EXPECT_EQ(Grid().GetStockList(true), (IndexList { bank, other }));
    Page()->FocusSlot = 0;
    ASSERT_EQ(Page()->GetCurrentStock(), bank);
    hold({ { .code = "000001" } });
    EXPECT_EQ(Grid().GetStockList(true), IndexList { other });
    EXPECT_EQ(Page()->GetCurrentStock(), bank) << "orders are for the share that the chart shows";
}

TEST_F(Layouts, BesideAListTheOnlyChartOfItsKindTakesTheCommands)
{
    StartWith({}, { "UnitType=HQGRID_UNIT", "UnitType=FXT_UNIT", "UnitType=ZST_UNIT HowToSplit=-1" });
    const auto periodOf = [](int slot) { return dynamic_cast<ChartUnit&>(*Page()->GetUnit(slot)).GetPeriod(); };
    Page()->FocusSlot = 0;
    Command(CommandPeriodWeek);
    EXPECT_EQ(periodOf(1), PeriodWeek);
    Page()->FocusSlot = 2;
    Command(CommandPeriodDay);
    EXPECT_EQ(periodOf(1), PeriodWeek) << "the chart with the focus has no periods";

    Page()->SendMessage(WM_COMMAND, KlineChart);
    Page()->FocusSlot = 0;
    Command(CommandPeriodMonth);
    EXPECT_EQ(periodOf(1), PeriodWeek) << "either could be meant";
    EXPECT_EQ(periodOf(2), PeriodDay);
}

TEST_F(Layouts, ATypedIndicatorIsForTheChartWithTheFocus)
{
    StartWith({}, { "UnitType=HQGRID_UNIT", "UnitType=FXT_UNIT" });
    Page()->FocusSlot = 1;
    const std::string often = "KDJ", seldom = "ATR";
    ASSERT_TRUE(std::ranges::count(g_settings.commonIndicators, often) && !std::ranges::count(g_settings.commonIndicators, seldom));
    for (const std::string& name : { often, seldom }) {
        Find(name);
        ASSERT_TRUE(Page()) << name;
        EXPECT_TRUE(dynamic_cast<ChartUnit&>(*Page()->GetUnit(1)).ShowsIndicator(FindIndicator(name))) << name;
    }
}

TEST_F(Layouts, GridsFindTheirBlockByItsName)
{
    LoadConceptBlocks();
    g_userBlocks = { { "乙", "YI", {} }, { "丙", "BING", {} } };
    SaveBlockConfig();
    const std::string grid = "UnitType=HQGRID_UNIT UnitStyle=HQGRID_ALL GPType=-1 BlockFlag=";
    StartWith({},
        { grid + "620 ConceptBlockName=" + g_conceptBlocks.at(2).name, grid + "1 OwnBlockName=乙", grid + "602 ConceptBlockName=gone",
            grid + "602" });
    EXPECT_EQ(Grid().GetCategory().block, 602);
    EXPECT_EQ(Grid(1).GetCategory().block, 0);
    EXPECT_EQ(Grid(2).GetCategory().category, CategoryAShares) << "it isn't the block that has its number";
    EXPECT_EQ(Grid(3).GetCategory().block, 602);
}

TEST_F(Layouts, OneThatIsNotOpenKeepsToTheUsersBlockWhenHeRenamesOrDeletesBlocks)
{
    g_userBlocks = { { "甲", "JIA", {} }, { "乙", "YI", {} }, { "丙", "BING", {} } };
    SaveBlockConfig();
    StartWith({}, { "UnitType=HQGRID_UNIT UnitStyle=HQGRID_ALL GPType=-1 BlockFlag=1" }); // an old file, without a name
    Command(CommandFirstSystemLayout);
    InDialog<CNewBlockDlg>([](CNewBlockDlg& dialog) {
        constexpr int nameEdit = 1290;
        dialog.SetDlgItemText(nameEdit, "丁");
        dialog.SendMessage(WM_COMMAND, IDOK);
    });
    ASSERT_TRUE(RenameUserBlock(*frame, FirstOwnBlock + 1) && DeleteUserBlock(*frame, FirstOwnBlock));
    Command(CommandFirstCustomLayout);
    EXPECT_EQ(Grid().GetCategoryTitle(), "丁");

    Command(CommandFirstSystemLayout);
    ASSERT_TRUE(DeleteUserBlock(*frame, FirstOwnBlock));
    Command(CommandFirstCustomLayout);
    EXPECT_EQ(Grid().GetCategory().category, CategoryAShares) << "it isn't the next block";
}

TEST_F(Layouts, EveryUnitCanBePlacedHoweverSmallItsPlace)
{
    ini::SetInt(g_strHomePath + "Revazez.dll", "Other", "HasKHFX", 1);
    ini::SetInt(g_strHomePath + "Revazez.dll", "Version", "InfoCenter", 1);
    StartWith("GPSetCode_Code1=0_000001", { "", "SplitRatio=1", "SplitWhich=0 HowToSplit=-1 SplitRatio=1" }, true);
    g_settings.researchPage = true;
    g_UserRights.mainForce = g_HostOptions.secondCodeSet = 1;
    g_HostOptions.pushRights = 0;
    for (int command = CommandFirstUnitType; command <= CommandLastUnitType; ++command) {
        const std::optional<UnitChoice> choice = FindUnitOfCommand(command);
        if (!choice || choice->type >= EXTERN1_UNIT)
            continue;
        const bool isPage = choice->type == WEB_UNIT || (choice->type >= GP_PJPAGE_UNIT && choice->type <= OBPAGE_UNIT);
        for (int slot = 0; slot < (isPage ? 1 : 3); ++slot) {
            Page()->FocusSlot = slot;
            Page()->SendMessage(WM_COMMAND, static_cast<WPARAM>(command));
            EXPECT_EQ(Page()->UnitTypes[slot], choice->type) << command;
            robot.Key(VK_DOWN);
        }
        robot.Rest();
    }
    EXPECT_EQ(messages, std::vector<std::string>());
}

TEST_F(Layouts, FiftyUnitsAreTheMost)
{
    std::vector<std::string> steps;
    for (int step = 0; step < 60; ++step)
        steps.push_back(text::Format("UnitType=ZST_UNIT SplitWhich=%d HowToSplit=%d", step / 2, step % 2 ? 1 : -1));
    StartWith({}, steps);
    EXPECT_EQ(Page()->Units.count, UnitSlotCount);
    Command(CommandInsertLeft);
    EXPECT_EQ(messages, std::vector<std::string>(2, "不要再乱折腾啦,偶受不了的啦!"));
    EXPECT_TRUE(files::Exists(Path() + ".bad")); // with the units that found no place

    Command(CommandDeleteUnit);
    TearDown();
    EXPECT_EQ(ini::GetInt(Path(), LayoutSection, "UnitNum"), UnitSlotCount - 1);
}

TEST_F(Layouts, ChartsPlayTheFavoritesAndPagesTurn)
{
    StartWith(
        "GPSetCode_Code1=1_600000", { "UnitType=ZST_UNIT UnitStyle=ZST_ZXG1", "UnitType=FXT_UNIT UnitStyle=FXT_ZXG2", "UnitType=HQ_UNIT" });
    for (const int index : { 20, 21, 22, 23 })
        AddCodeToFavorites(index);
    const IndexList favorites = GetCategoryCodes(-1, CategoryFavorites);
    const auto tick = [this](std::uintptr_t timer) {
        Page()->SendMessage(WM_TIMER, timer);
        return std::vector { Page()->GetUnit(0)->StockIndex, Page()->GetUnit(1)->StockIndex, Page()->GetUnit(2)->StockIndex };
    };
    Page()->KillTimer(CComView2::PlayTimer);
    Page()->KillTimer(AutoPageTimer);
    const int share = Page()->GetUnit(2)->StockIndex;
    EXPECT_EQ(tick(CComView2::PlayTimer), (std::vector<int> { favorites[2], favorites[3], share }));
    Command(CommandAutoPage);
    EXPECT_EQ(tick(AutoPageTimer), (std::vector<int> { favorites[2], favorites[3], share + 1 }));

    // One that is put in place by hand plays at once.
    Command(CommandEditLayout);
    robot.Click(*Page(), Page()->UnitRects[2].CenterPoint());
    Command(PlayingChart);
    Command(CommandEditLayout);
    EXPECT_EQ(Page()->GetUnit(2)->StockIndex, favorites[0]);
    EXPECT_EQ(tick(CComView2::PlayTimer), (std::vector<int> { favorites[0], favorites[1], favorites[1] }));
}

TEST_F(Layouts, AChartThatPlaysTheFavoritesStaysWithThemAsSoonAsItIsPlaced)
{
    StartWith("GPSetCode_Code1=1_600000", { "UnitType=HQ_UNIT", "UnitType=FXT_UNIT" });
    AddCodeToFavorites(20);
    Command(CommandEditLayout);
    robot.Click(*Page(), Page()->UnitRects[1].CenterPoint());
    Command(PlayingChart);
    Command(CommandFirstGroup);
    Command(CommandEditLayout);
    const std::string played = CodeOf(1);
    robot.Click(*Page(), Page()->UnitRects[0].CenterPoint());
    Find("399001");
    EXPECT_EQ(CodeOf(0), "399001");
    EXPECT_EQ(CodeOf(1), played) << "as after the next start";
}

TEST_F(Layouts, BesideAPlayingChartAnOrderIsForNothingThatShowsNowhere)
{
    StartWith(
        "GPSetCode_Code1=1_600000", { "UnitType=HQGRID_UNIT UnitStyle=HQGRID_ALL ShowGpNo=20", "UnitType=FXT_UNIT UnitStyle=FXT_ZXG0" });
    AddCodeToFavorites(20);
    Find("399001"); // no row of the list
    Page()->SendMessage(WM_TIMER, CComView2::PlayTimer);
    robot.Click(*Page(), Page()->UnitRects[0].TopLeft() + CPoint(200, 8)); // a title
    EXPECT_NE(CodeInFront(), "399001");
}

TEST_F(Layouts, PagesThatTurnByThemselvesStopTogetherAndAtTheShareThatTheUserOpens)
{
    StartWith("GPSetCode_Code1=1_600000", { "UnitType=HQGRID_UNIT UnitStyle=HQGRID_ALL", "UnitType=FXT_UNIT" });
    const auto turn = [] {
        Page()->SendMessage(WM_TIMER, AutoPageTimer);
        return std::pair(Grid().GetGrid().GetFirstRow(), CodeOf(1));
    };
    const auto open = [this] { Page()->SendMessage(WM_LAYOUT_OPEN, static_cast<WPARAM>(Page()->GetLayoutNumber()), 1); };
    Command(CommandAutoPage);
    const auto first = turn();
    EXPECT_NE(turn().first, first.first);
    Find("000001");
    const auto found = turn();
    EXPECT_EQ(found.second, "000001");
    EXPECT_EQ(turn(), found);

    Command(CommandAutoPage);
    open(); // its lists are made anew
    EXPECT_NE(turn(), turn());
    Command(CommandAutoPage);
    EXPECT_EQ(turn(), turn());

    g_settings.layoutLinkMode = LinkByDoubleClick;
    Command(CommandAutoPage);
    EXPECT_NE(turn(), turn());
    robot.Click(*Page(), Row(2)); // an order is for this one, though the charts show another
    EXPECT_EQ(turn(), turn());

    Command(CommandAutoPage);
    EXPECT_NE(turn(), turn());
    files::Copy(Path(), Path("OTHER"));
    NotifyLayoutsChanged();
    Page()->SendMessage(WM_LAYOUT_OPEN, static_cast<WPARAM>(FindLayoutByFile("OTHER", ScreenLayoutRecord::Custom)));
    EXPECT_EQ(turn(), turn()) << "nobody has asked for it there";
}

TEST_F(Layouts, AClickTurnsWhatAKeyTurns)
{
    StartWith("GPSetCode_Code1=1_600000", { "UnitType=HQGRID_UNIT UnitStyle=HQGRID_ALL", "UnitType=TICK_UNIT" });
    ASSERT_FALSE(Page()->GetCurrentStock() == Grid().GetGrid().GetStockList(false).at(2));
    robot.Click(*Page(), Row(2));
    EXPECT_TRUE(Follows(1));
}

TEST_F(Layouts, AListKeepsTheUsersOrderAndPlaceWhenOtherMarketsCome)
{
    StartWith("GPSetCode_Code1=1_600000", { "UnitType=HQGRID_UNIT UnitStyle=HQGRID_ALL", "UnitType=FXT_UNIT" });
    robot.Click(*Page(), Grid().GetGrid().GetRect().TopLeft() + CPoint(40 + 64 + 88 + 20, 12)); // a column's title
    robot.Rest();
    constexpr int scrolledTo = 7;
    Grid().GetGrid().SetFirstRow(scrolledTo);
    const GridSort sort = Grid().GetGrid().GetSort();
    const IndexList inSight = Grid().GetGrid().GetStockList(false);
    ASSERT_TRUE(sort.IsOn());
    dynamic_cast<InstrumentView*>(Page())->OnMarketsChanged();
    robot.Rest();
    EXPECT_EQ(Grid().GetGrid().GetSort().column, sort.column);
    EXPECT_EQ(Grid().GetGrid().GetStockList(false), inSight);
}

TEST_F(Layouts, WhatIsTypedBehindPageDownIsForWhatTheChartsShowAndTheyStay)
{
    StartWith("GPSetCode_Code1=1_600000", { "UnitType=HQGRID_UNIT UnitStyle=HQGRID_ALL", "UnitType=FXT_UNIT" }, true);
    Page()->SendMessage(WM_PAGE_FUNCTION, FunctionFirstRiseRanking + CategoryAShares);
    constexpr int redFlag = CommandRemoveMark + 3;
    for (const int command : { 0, redFlag, int { CommandAddToFavorites } }) {
        robot.Click(*Page(), Row(2));
        ASSERT_TRUE(Follows(1));
        const std::string shown = CodeOf(1);
        const auto stock = static_cast<std::int16_t>(Page()->GetUnit(1)->StockIndex);
        Page()->SendMessage(WM_KEYDOWN, VK_NEXT);
        ASSERT_TRUE(Grid().GetGrid().IsRowGuessed());
        if (command)
            Command(command);
        else
            Page()->LeaveRows(); // as each order does
        EXPECT_EQ(CodeInFront(), shown);
        ASSERT_TRUE(robot.WaitUntil([] { return Grid().GetRowListInfo().fullPageRows > 0; }, Patience));
        robot.Rest();
        EXPECT_EQ(CodeOf(1), shown);
        EXPECT_EQ(ChosenCode(), "");
        EXPECT_EQ(RecordOf(stock)->mark, command == redFlag ? 3 : 0);
        EXPECT_EQ(GetBlockCodes(FavoritesBlock), command == CommandAddToFavorites ? IndexList { stock } : IndexList());
    }
}

TEST_F(Layouts, TheTemplateOfABoundShareStaysWithTheShare)
{
    beforeOpening = [] {
        TemplateRecord weeks { .paneCount = 2, .period = PeriodWeek };
        text::SetField(weeks.name, "WK");
        text::SetField(weeks.indicators[1], "RSI");
        g_templates = { weeks };
        TemplateBindRecord bind { Shanghai, {}, {} };
        text::SetField(bind.code, "600000");
        text::SetField(bind.templateName, "WK");
        g_templateBinds = { bind };
    };
    StartWith("GPSetCode_Code1=1_600000", { "UnitType=FXT_UNIT UnitStyle=FXT_BIG WndNum=2 FXPeriod=5 Formula01=MA Formula02=VOL" });
    const auto describe = [] {
        const auto& chart = dynamic_cast<CFxtUnit&>(*Page()->GetUnit(0));
        return std::pair(chart.GetPeriod(), chart.GetLayout().GetPane(1).series.front()->name);
    };
    const std::pair ofShare(int { PeriodWeek }, std::string("RSI")), ofLayout(int { PeriodDay }, std::string("VOL"));
    EXPECT_EQ(describe(), ofShare);
    for (int i = 0; i < 2; ++i) {
        Find("000001");
        EXPECT_EQ(describe(), ofLayout);
        Find("600000");
        EXPECT_EQ(describe(), ofShare);
        Command(CommandFirstSystemLayout);
        Command(CommandFirstCustomLayout);
    }
    g_templates.clear();
    g_templateBinds.clear();
}

TEST_F(Layouts, OneThatIsNotOpenKeepsTheIndicatorThatTheUserRenames)
{
    StartWith({}, { "UnitType=FXT_UNIT WndNum=2 Formula01=MA Formula02=ZZA" });
    Command(CommandFirstSystemLayout);
    AnnounceFormulaChanged({ .kind = ConditionFormula, .code = "MA" }, { .kind = ConditionFormula, .code = "ZZC" });
    AnnounceFormulaChanged({ .code = "ZZA" }, { .code = "ZZB" });
    EXPECT_EQ(ini::GetText(Path(), "STEP0", "Formula01"), "MA");
    EXPECT_EQ(ini::GetText(Path(), "STEP0", "Formula02"), "ZZB");
}

TEST_F(Layouts, TheHotBlocksLeadTheGridOfTheirGroup)
{
    StartWith({},
        { "UnitType=HQGRID_UNIT UnitStyle=HQGRID_ALL", "UnitType=RMREPORT_UNIT",
            "UnitType=HQGRID_UNIT UnitStyle=HQGRID_ALL ShowGpNo=2 SplitWhich=0" });
    const auto findHolder = [] {
        constexpr int childId = 33658;
        return dynamic_cast<CReportHolder*>(Page()->GetDlgItem(childId)->GetFirstChild());
    };
    const auto markedBlock = [&] { return findHolder()->GetGrid().GetCell(findHolder()->GetGrid().GetCurrentItem(), 0).shown.text; };
    auto* holder = findHolder();
    ASSERT_TRUE(holder && holder->GetGrid().GetRowCount() > 2);
    robot.Click(*holder, { 100, 80 });
    EXPECT_EQ(Grid(0).GetCategory().category, CategoryBlocks);
    EXPECT_EQ(Grid(2).GetCategory().category, CategoryAShares);

    // Opened again, it marks the block that the grid still lists.
    const std::string marked = markedBlock();
    Page()->SendMessage(WM_LAYOUT_OPEN, static_cast<WPARAM>(Page()->GetLayoutNumber()), 1);
    robot.Rest();
    holder = findHolder();
    EXPECT_EQ(markedBlock(), marked);
    const auto listedBlock = [] { return GetCategoryName(Grid(0).GetCategory().category, Grid(0).GetCategory().block); };
    EXPECT_EQ(listedBlock(), marked);

    // It goes on to do so when the list is scrolled or sorts itself anew. Another kind begins with its first block.
    holder->SendMessage(WM_VRLN_VSCROLL, 1);
    EXPECT_EQ(markedBlock(), marked);
    for (const int kind : { CHotBlockReportGrid::RegionKind, CHotBlockReportGrid::AllKinds }) {
        holder->SendMessage(WM_COMMAND, static_cast<WPARAM>(CommandFirstBlockKind + kind));
        ASSERT_EQ(holder->GetGrid().GetCurrentItem(), holder->GetGrid().GetRows().front());
        const std::string first = markedBlock();
        EXPECT_EQ(listedBlock(), first);
        const QuoteRecord fallen { .prevClose = 10, .open = 10, .high = 10, .low = 9, .last = 9 };
        for (const int stock : Grid(0).GetStockList(true))
            g_stockTable->SetQuote(RecordOf(stock)->market, RecordOf(stock)->index, &fallen);
        holder->GetGrid().Recalculate();
        ASSERT_NE(holder->GetGrid().GetCurrentItem(), holder->GetGrid().GetRows().front());
        EXPECT_EQ(markedBlock(), first);
    }

    // While the layout is edited the mouse reaches the page.
    Command(CommandEditLayout);
    EXPECT_TRUE(holder->GetParent()->GetClientRect().IsRectEmpty());
    Command(CommandEditLayout);
    EXPECT_FALSE(holder->GetParent()->GetClientRect().IsRectEmpty());
}

TEST_F(Layouts, AListThatTheHotBlocksFillMarksNoRowUntilOneIsChosen)
{
    StartWith("GPSetCode_Code1=0_399001",
        { "UnitType=RMREPORT_UNIT", "UnitType=FXT_UNIT", "UnitType=HQGRID_UNIT UnitStyle=HQGRID_ALL SplitWhich=0 HowToSplit=-1" });
    const auto openBlock = [this](int row) {
        constexpr int childId = 33658;
        robot.Click(*Page()->GetDlgItem(childId)->GetFirstChild(), { 100, 57 + 23 * row });
        EXPECT_EQ(ChosenCode(2), "");
        EXPECT_EQ(CodeInFront(), "399001");
    };
    openBlock(1);
    Command(CommandFirstLayoutClickMode);
    robot.Click(*Page(), Grid(2).Rect.TopLeft() + CPoint(120, 36));
    EXPECT_EQ(CodeInFront(), ChosenCode(2));
    Command(CommandFirstLayoutClickMode + LinkByClickAndKeys);
    openBlock(2);

    const IndexList rows = Grid(2).GetStockList(true);
    ASSERT_GT(rows.size(), 1u);
    Page()->FocusSlot = 2;
    robot.Key(VK_DOWN);
    EXPECT_EQ(Grid(2).GetCurrentStock(), rows[0]);
    EXPECT_TRUE(robot.WaitUntil([&] { return Page()->GetUnit(1)->StockIndex == rows[0]; }, Patience));
}

TEST_F(Layouts, ComponentsShowWhatTheFileNamesAndNothingOutsideTheirFolder)
{
    ini::SetInt(g_strHomePath + "Revazez.dll", "Other", "HasKHFX", 1);
    files::CreateFolder(g_strFiguresPath + "py");
    files::Replace(g_strFiguresPath + "py\\own.qzv", "the page");
    files::Replace(g_strFiguresPath + "secret.qzv", "the secret");
    beforeOpening = [this] {
        InDialog<CTextInputDlg>([this](CTextInputDlg&) { // the topic is missing
            robot.Type("12");
            robot.Key(VK_RETURN);
        });
    };
    StartWith({},
        { "UnitType=CWCT_UNIT PyName=own", "UnitType=CWCT_UNIT PyName=..\\secret", "UnitType=INFO_UNIT HowToSplit=-1",
            "UnitType=GRCG_UNIT SplitWhich=0 HowToSplit=-1" });
    const std::string shown = TextsIn(*Page());
    EXPECT_NE(shown.find("the page"), shown.npos);
    EXPECT_EQ(shown.find("the secret"), shown.npos);
    EXPECT_NE(shown.find("交易未登录,无持股信息"), shown.npos);
    EXPECT_EQ(ini::GetInt(Path(), "STEP2", "Topic"), 12);

    // A module that makes no window leaves its place empty, and the program running.
    const auto create = std::exchange(CreateGRCGWnd, [](HWND, int, int) -> ICustomerWnd* { return nullptr; });
    Page()->SendMessage(WM_LAYOUT_OPEN, static_cast<WPARAM>(Page()->GetLayoutNumber()), 1);
    CreateGRCGWnd = create;
    EXPECT_EQ(messages, std::vector<std::string> { "组件创建失败!请检查文件的完整性!" });
    EXPECT_EQ(Page()->Units.count, 4);
}

TEST_F(Layouts, APageOfAHostHasItsLinksOpenedAsTheHosts)
{
    ini::SetInt(g_strHomePath + "Revazez.dll", "Version", "ReportEnginePages", 1);
    const std::string package = market.UserFile(HostPackageFolder);
    files::CreateFolder(package);
    files::Replace(package + "graphts.qzv", "<cards title='a'><card title='prize' link='http://a.cn/?qzv_password'/></cards>");
    beforeOpening = [this] {
        InDialog<CTextInputDlg>([this](CTextInputDlg&) { robot.Key(VK_ESCAPE); }); // no script: the page is about the instrument
    };
    StartWith("GPSetCode_Code1=1_600000", { "UnitType=CWCT_UNIT", "UnitType=FXT_UNIT" });
    std::string opened;
    g_shell.openLink = [&opened](std::string_view link, int, Origin origin) {
        opened = std::string(link) + (origin == Origin::Outside ? " from outside" : "");
    };
    auto* card = FindInside<CButton>(*Page(), 1);
    ASSERT_TRUE(card);
    card->Click();
    EXPECT_EQ(opened, "http://a.cn/?qzv_password from outside");
}

TEST_F(Layouts, ManyChartsLeadBackToWhatLayBesideTheOne)
{
    Start({ "offline" });
    g_settings.keepLayout = true;
    g_settings.multiCount = 16;
    Find("000001");
    auto& page = dynamic_cast<CComView&>(*g_viewList.ActiveView());
    page.SetPageMode(KlinePage + LowerPrices + 1);
    Command(CommandMultiInstruments);
    const int before = page.MultiSelIndex;
    robot.Key(VK_DOWN);
    EXPECT_EQ(page.MultiSelIndex, (before + 4) % 16);
    robot.Key(VK_RETURN);
    EXPECT_EQ(page.UnitTypes[LowerSlot], FJB_UNIT);
}

TEST_F(Layouts, OfManyChartsAFunctionShowsTheChosenOne)
{
    Start({ "offline" });
    Find("000001");
    Command(CommandShowKline);
    Command(CommandMultiInstruments);
    auto& page = dynamic_cast<CComView&>(*g_viewList.ActiveView());
    robot.Key(VK_F5);
    EXPECT_EQ(KindOf(page.PageMode), MultiIntradayPage);
    for (const int command : { CommandShowPrices, CommandFirstPeriod + 7 }) {
        robot.Key(VK_RIGHT);
        const int chosen = page.GetCurrentStock();
        ASSERT_NE(chosen, page.StockIndex);
        Command(command);
        EXPECT_FALSE(IsMultiPage(page.PageMode));
        EXPECT_EQ(page.GetCurrentStock(), chosen);
        Command(CommandShowIntraday);
        Command(CommandMultiInstruments);
    }
}

TEST_F(Layouts, ATypedInstrumentTakesThePlaceOfTheOneInAllPeriods)
{
    StartLive();
    Find("000001");
    Command(CommandShowKline);
    Command(CommandMultiPeriods);
    Find("600000");
    auto& page = dynamic_cast<CComView&>(*g_viewList.ActiveView());
    ASSERT_EQ(page.Units.count, 6);
    page.ForEachUnit([this](int slot, CUnit& chart) {
        EXPECT_STREQ(chart.Code->code, "600000");
        EXPECT_TRUE(robot.WaitUntil([&chart] { return !dynamic_cast<CFxtUnit&>(chart).Bars().empty(); }, Patience)) << slot;
    });
}

TEST_F(Layouts, AReplayOfSeveralDaysBeginsWithThePanelsAtTheFirstAndWithoutTodaysOrders)
{
    StartLive();
    g_settings.deepIntraday = true;
    Find("600000");
    Command(CommandShowIntraday);
    auto& page = dynamic_cast<CComView&>(*g_viewList.ActiveView());
    const auto hasLoaded = [&page] { return !dynamic_cast<ChartUnit&>(*page.GetUnit(MainSlot)).IsLoading(); };
    ASSERT_TRUE(robot.WaitUntil(hasLoaded, Patience));
    Command(CommandFirstDayCount + 1);
    ASSERT_TRUE(robot.WaitUntil(hasLoaded, Patience));

    int day = 0;
    const auto hasOrders = [&page] { return page.GetUnit(DetailSlot1)->Code && page.GetUnit(DetailSlot2)->Code; };
    ASSERT_TRUE(hasOrders());
    const auto dialog = std::exchange(g_pageServices.runReplay, [&](CWnd*) { day = page.GetUnit(LowerSlot)->Value; });
    Command(CommandReplay);
    EXPECT_GT(day, 0);
    EXPECT_FALSE(page.GetUnit(DetailSlot1)->Code || page.GetUnit(DetailSlot2)->Code);
    Command(CommandReplay); // ends it
    EXPECT_TRUE(hasOrders());

    // Of the panels below the quote only the trades replay with the chart. The others show nothing meanwhile, and then what they showed
    // before.
    for (const std::uint32_t lower : { LowerTrades, LowerPrices, LowerTicks, LowerChart, LowerIndex }) {
        page.SetPageMode(IntradayPage + lower);
        CUnit* panel = page.GetUnit(LowerSlot);
        const int before = panel->StockIndex;
        Command(CommandReplay);
        EXPECT_EQ(panel->Code != nullptr, lower == LowerTrades) << lower;
        Command(CommandReplay);
        EXPECT_EQ(panel->StockIndex, before) << lower;
    }
    g_pageServices.runReplay = dialog;
}

TEST_F(Layouts, TheSecondColumnStandsOnlyBesideTheChartThatHasIt)
{
    StartLive();
    g_settings.keepLayout = true;
    g_settings.deepIntraday = true;
    g_settings.deepKline = false;
    Find("600000");
    Command(CommandShowIntraday);
    auto& page = dynamic_cast<CComView&>(*g_viewList.ActiveView());
    ASSERT_FALSE(page.UnitRects[DetailSlot1].IsRectEmpty());
    Command(CommandFirstPeriod + 7);
    EXPECT_EQ(page.UnitTypes[MainSlot], FXT_UNIT);
    EXPECT_TRUE(page.UnitRects[DetailSlot1].IsRectEmpty());
}

TEST_F(Layouts, TheMenuMarksTheTableThatFillsThePage)
{
    Start({ "offline" });
    Find("000001");
    Command(CommandShowPrices);
    EXPECT_EQ(dynamic_cast<CComView&>(*g_viewList.ActiveView()).UnitTypes[MainSlot], FJB_UNIT);
    CMenu menu;
    for (int id = CommandFirstChartKind; id <= CommandLastChartKind; ++id)
        menu.AppendMenu(MF_STRING, id, "");
    menu.UpdateItems(frame);
    for (int id = CommandFirstChartKind; id <= CommandLastChartKind; ++id)
        EXPECT_EQ((menu.GetMenuState(id, MF_BYCOMMAND) & MF_CHECKED) != 0, id == CommandShowPrices) << id;
}

TEST_F(Layouts, AGridOfOneRegionShowsThatItsTabHasAMenu)
{
    constexpr int categoryRow = 211;
    StartWith({}, { "UnitType=HQGRID_UNIT UnitStyle=HQGRID_DY" });
    auto* tabs = dynamic_cast<CVrlnSwitchEx*>(Page()->GetDlgItem(categoryRow));
    ASSERT_TRUE(tabs && tabs->GetItem(0));
    EXPECT_EQ(tabs->GetItem(0)->text, GetCategoryName(Grid().GetCategory().category, Grid().GetCategory().block) + "▲");
}

TEST_F(Layouts, TheirMenuMarksHowAClickLeadsTheGroup)
{
    StartWith({}, { "UnitType=FXT_UNIT" });
    Command(CommandFirstLayoutClickMode);
    CMenu menu, modes;
    for (int id = CommandFirstLayoutClickMode; id <= CommandLastLayoutClickMode; ++id)
        modes.AppendMenu(MF_STRING, id, "mode");
    menu.AppendMenu(MF_POPUP, std::move(modes), "modes");
    robot.Later([this] { robot.Key(VK_ESCAPE); });
    TrackPageMenu(menu, {}, Page());
    for (int id = CommandFirstLayoutClickMode; id <= CommandLastLayoutClickMode; ++id)
        EXPECT_EQ((menu.GetMenuState(id, MF_BYCOMMAND) & MF_CHECKED) != 0, id == CommandFirstLayoutClickMode) << id;
}

TEST_F(Layouts, TheMenuOfAListMarksHowThatOneIsSorted)
{
    StartWith({}, { "UnitType=HQGRID_UNIT UnitStyle=HQGRID_ALL", "UnitType=HQGRID_UNIT UnitStyle=HQGRID_ZQ" });
    ASSERT_TRUE(Grid(1).IsSingleRow());
    Grid(1).GetGrid().SetSortColumn(ChangeColumn);
    for (const int slot : { 0, 1 }) {
        Page()->FocusSlot = slot;
        CCmdUI unsorted;
        unsorted.m_nID = CommandFirstSort;
        ASSERT_TRUE(Page()->OnCmdMsg(CommandFirstSort, 0, &unsorted));
        EXPECT_EQ(unsorted.m_check, slot == 0) << slot;
    }
}

TEST_F(Layouts, NoButtonIsMarkedForAListThatAnotherLayoutShows)
{
    StartWith({}, { "UnitType=FXT_UNIT" });
    CCmdUI button;
    button.m_check = 1; // by the layout before
    ASSERT_TRUE(frame->OnCmdMsg(CommandFavorites, 0, &button));
    EXPECT_EQ(button.m_check, 0);
}

TEST_F(Layouts, EachPageTellsOfTheInstrumentOfItsOwnGroup)
{
    StartWith("GPSetCode_Code1=1_600000\nGPSetCode_Code2=0_000001",
        { "UnitType=GPPAGE_UNIT", "UnitType=GPPAGE_UNIT ShowGpNo=2", "UnitType=GP_PJPAGE_UNIT ShowGpNo=2 SplitWhich=0",
            "UnitType=HYPAGE_UNIT" },
        true);
    for (int slot = 0; slot < 4; ++slot) {
        const auto& unit = dynamic_cast<CWebPageUnit&>(*Page()->GetUnit(slot));
        const std::string_view name = Page()->UnitTypes[slot] == HYPAGE_UNIT ? "" : text::Field(unit.Code->name);
        const auto tellsOfIt = [&] { return files::Read(unit.GetUrl()).value_or("").find(name) != std::string::npos; };
        EXPECT_TRUE(robot.WaitUntil([&] { return files::Exists(unit.GetUrl()) && tellsOfIt(); }, Patience)) << slot;
    }
}

TEST_F(Layouts, WithoutALinkNoPageOfAnotherInstrumentStays)
{
    StartWith("GPSetCode_Code1=1_600000", { "UnitType=GPPAGE_UNIT", "UnitType=HYPAGE_UNIT" });
    for (int slot = 0; slot < 2; ++slot) {
        auto& unit = dynamic_cast<CWebPageUnit&>(*Page()->GetUnit(slot));
        ASSERT_TRUE(files::Replace(unit.GetUrl(), "old news"));
        unit.ProcessMsg(WM_UNIT_SETCODE, static_cast<WPARAM>(g_stockTable->GetCodeIndex("000001", Shenzhen)), 0);
        unit.ProcessMsg(WM_UNIT_RELOAD, 0, 0);
        EXPECT_NE(files::Read(unit.GetUrl()), "old news") << slot;
    }
}

TEST_F(Layouts, OneBehindTakesNewSettingsWithoutDisturbingThePageInFront)
{
    StartWith("GPSetCode_Code1=1_600000", { "UnitType=ZST_UNIT", "UnitType=TICK_UNIT UnitStyle=TICK_SMALL" }, true);
    robot.Key(VK_F5);
    const auto hasTrades = [] {
        auto* page = dynamic_cast<CComView*>(g_viewList.ActiveView());
        const auto* list = page ? dynamic_cast<const CTickUnit*>(page->GetUnit(LowerSlot)) : nullptr;
        return list && !list->GetTicks().empty();
    };
    ASSERT_TRUE(robot.WaitUntil(hasTrades, Patience));
    InDialog<CSettingsSheet>([](CSettingsSheet& sheet) { sheet.PressButton(IDOK); });
    Command(CommandSettings);
    EXPECT_TRUE(robot.WaitUntil(hasTrades, Patience));
}

TEST_F(Layouts, OneInFrontKeepsItsRowWithNewSettings)
{
    StartWith({}, { "UnitType=HQGRID_UNIT" });
    robot.Click(*Page(), Row(3));
    robot.Rest();
    const std::string chosen = ChosenCode();
    InDialog<CSettingsSheet>([](CSettingsSheet& sheet) { sheet.PressButton(IDOK); });
    Command(CommandSettings);
    EXPECT_EQ(ChosenCode(), chosen);
}

TEST_F(Layouts, OneThatWasEditedKeepsItsRowsAndTheChosenUnitWithNewSettings)
{
    StartWith({},
        { "UnitType=HQGRID_UNIT UnitStyle=HQGRID_ALL", "UnitType=FXT_UNIT",
            "UnitType=HQGRID_UNIT UnitStyle=HQGRID_ALL ShowGpNo=2 HowToSplit=-1" });
    for (const auto& [edited, command] : { std::pair(0, CommandInsertBelow), { 1, CommandDeleteUnit } }) {
        Command(CommandEditLayout);
        Page()->FocusSlot = edited;
        Command(command);
        Command(CommandEditLayout);
        const auto findSecond = [] {
            int slot = Page()->Units.count - 1;
            while (slot > 0 && (Page()->GetGroup(slot) != FirstUserGroup + 1 || !Page()->IsSlotShown(slot, UsableSlot)))
                --slot;
            return slot;
        };
        robot.Click(*Page(), Row(4));
        robot.Click(*Page(), Grid(findSecond()).Rect.TopLeft() + CPoint(120, 36 + 23 * 2));
        const auto chosen = [&] { return std::vector { CodeInFront(), ChosenCode(findSecond()), ChosenCode() }; };
        const auto before = chosen();
        ASSERT_NE(before[1], before[2]);
        InDialog<CSettingsSheet>([](CSettingsSheet& sheet) { sheet.PressButton(IDOK); });
        Command(CommandSettings);
        EXPECT_EQ(chosen(), before) << command;
    }
}

TEST_F(Layouts, TwoTopicsShowSideBySide)
{
    StartWith({}, { "UnitType=INFO_UNIT Topic=101", "UnitType=INFO_UNIT Topic=201" });
    const std::string shown = TextsIn(*Page());
    EXPECT_NE(shown.find("|资讯|"), shown.rfind("|资讯|"));
}

TEST_F(Layouts, TheCostsShowWhereverTheirChartLies)
{
    StartWith("GPSetCode_Code1=1_600000", { "UnitType=CB_UNIT", "UnitType=FXT_UNIT UnitStyle=FXT_BIG FXPeriod=5 HowToSplit=-1" }, true);
    const auto hasCosts = [] {
        constexpr int buttons = 22, figures = 110;
        const CRect place = Page()->GetUnit(0)->Rect;
        CClientDC dc(Page());
        for (int y = place.top + buttons; y < place.bottom - figures; ++y) {
            if (dc.GetPixel(place.left + 1, y) != g_scheme[SchemeBackground])
                return true;
        }
        return false;
    };
    EXPECT_TRUE(robot.WaitUntil(hasCosts, Patience));
}

TEST_F(Layouts, AListOfTradesTellsTheOrderFlowWithoutAPanelBesideIt)
{
    StartWith("GPSetCode_Code1=1_600000", { "UnitType=HQGRID_UNIT UnitStyle=HQGRID_ALL", "UnitType=TICK_UNIT UnitStyle=TICK_SMALL" }, true);
    const auto valueOf = [](std::string_view label) {
        CClientDC dc(Page());
        CTextSheet sheet(&dc);
        dynamic_cast<CTickUnit&>(*Page()->GetUnit(1)).FillSheet(sheet);
        const auto texts = sheet.Texts();
        const auto found = std::ranges::find(texts, label, &SheetText::text);
        return texts.end() - found > 1 ? found[1].text : "--";
    };
    for (const char* label : { "净流入额", "5日净流入额" }) {
        EXPECT_TRUE(robot.WaitUntil([&] { return valueOf(label) != "--"; }, Patience)) << label;
        EXPECT_FALSE(valueOf(label).starts_with("0.00")) << "it has not come yet";
    }
}

TEST_F(Layouts, AChartInANarrowPlaceStillHasItsPicture)
{
    for (const char* chart : { "ZST_UNIT", "FXT_UNIT" }) {
        StartWith("GPSetCode_Code1=1_600000", { "UnitType=HQGRID_UNIT UnitStyle=HQGRID_ALL", std::string("UnitType=") + chart }, true);
        const CRect before = Page()->UnitRects[1];
        robot.Drag(*Page(), { before.left, 200 }, { before.right - 70, 200 });
        const CRect place = Page()->UnitRects[1];
        ASSERT_LT(place.Width(), 100);
        const auto hasPicture = [&] {
            int drawn = 0;
            CClientDC dc(Page());
            for (int x = place.left + 5; x < place.right - 5; ++x) {
                for (int y = place.top + 40; y < place.CenterPoint().y; ++y)
                    drawn += dc.GetPixel(x, y) != g_scheme[SchemeBackground];
            }
            return drawn > 50;
        };
        EXPECT_TRUE(robot.WaitUntil(hasPicture, Patience)) << chart;
        TearDown();
    }
}

TEST_F(Layouts, NoAxisTellsOfTheMouseOnceItHasLeftThePage)
{
    StartWith("GPSetCode_Code1=1_600000", { "UnitType=FXT_UNIT UnitStyle=FXT_BIG" }, true);
    const CRect place = Page()->UnitRects[0];
    const CPoint at(place.CenterPoint().x, place.top + place.Height() / 4);
    const auto showsPrice = [&] {
        CClientDC dc(Page());
        int marked = 0;
        for (int x = place.right - AxisColumnWidth; x < place.right; ++x)
            marked += dc.GetPixel(x, at.y) == GetTheme().chosen;
        return marked > 0;
    };
    int moves = 0;
    const auto followsMouse = [&] { // once its bars have come
        robot.MoveTo(*Page(), { at.x + ++moves % 2, at.y });
        return showsPrice();
    };
    ASSERT_TRUE(robot.WaitUntil(followsMouse, Patience));
    Page()->SendMessage(WM_MOUSELEAVE);
    EXPECT_TRUE(robot.WaitUntil([&] { return !showsPrice(); }, Patience));
}

TEST_F(Layouts, APageThatIsNotThereSaysSo)
{
    for (const std::string address : { " Url=C:\\nowhere\\a.htm", "" }) {
        StartWith("GPSetCode_Code1=1_600000", { "UnitType=WEB_UNIT" + address, "UnitType=FXT_UNIT" });
        if (address.empty()) {
            InDialog<CTextInputBrowseDlg>([this](CTextInputBrowseDlg& dialog) {
                dialog.SetDlgItemText(AddressEdit, "/nowhere/a.htm");
                robot.Key(VK_RETURN);
            });
            robot.Click(*Page()->GetDlgItem(CommandSetWebUrl));
        }
        const CRect place = Page()->GetUnit(0)->Rect;
        const auto hasWords = [&] {
            int drawn = 0;
            CClientDC dc(Page());
            for (int x = place.left + 5; x < place.right - 5; ++x)
                drawn += dc.GetPixel(x, place.CenterPoint().y) != g_scheme[SchemeBackground];
            return drawn > 10 && drawn < place.Width() / 2; // an empty page would cover all of it
        };
        EXPECT_TRUE(robot.WaitUntil(hasWords, Patience)) << address;
        TearDown();
    }
}

TEST_F(Layouts, WhileTheyAreEditedTheirPagesOfTheWebLeaveTheMouseToTheMenu)
{
    CWebServer server([](const std::string&) { return CWebServer::Page("<link rel=icon href=data:,>page"); });
    StartWith("GPSetCode_Code1=1_600000", { "UnitType=WEB_UNIT Url=" + server.Address("/a"), "UnitType=FXT_UNIT" });
    const auto isShown = [] { return dynamic_cast<CWebPageUnit*>(Page()->GetUnit(0))->GetBrowser()->IsWindowVisible(); };
    for (const bool isEdited : { false, true, false }) {
        EXPECT_EQ(isShown(), !isEdited);
        Command(CommandEditLayout);
    }
}

TEST_F(Layouts, APageLearnsOfTheUserWhereHeHasTypedItsAddress)
{
    CWebServer server([](const std::string&) { return CWebServer::Page("<link rel=icon href=data:,>page"); });
    const auto heard = [&](size_t pages) {
        EXPECT_TRUE(robot.WaitUntil([&] { return server.GetPaths().size() >= pages; }, Patience));
        EXPECT_TRUE(dynamic_cast<CWebPageUnit*>(Page()->GetUnit(0))->GetBrowser()->WaitUntilShown(Patience))
            << "else it isn't asked for anew";
        return server.GetPaths().back();
    };
    const auto answerDialog = [&](const std::string& typed) {
        InDialog<CTextInputBrowseDlg>([this, typed](CTextInputBrowseDlg&) {
            if (!typed.empty())
                robot.Key('A', CRobot::Control), robot.Type(typed);
            robot.Key(VK_RETURN);
        });
        robot.Click(*Page()->GetDlgItem(CommandSetWebUrl));
    };
    // The file may be somebody else's, and the tab can't be seen.
    StartWith("GPSetCode_Code1=1_600000", { "UnitType=WEB_UNIT Url=\"" + server.Address("/$$$$") + "\t\"", "UnitType=FXT_UNIT" });
    EXPECT_EQ(heard(1), "/$$$$");
    answerDialog("");
    EXPECT_EQ(heard(2), "/$$$$") << "the user has only looked at the address";
    for (const auto& [typed, asked] : { std::pair("/$$$$", "/0000"), { "/own$$$$", "/own0000" } }) { // what stood there, first
        answerDialog(server.Address(typed));
        EXPECT_EQ(heard(server.GetPaths().size() + 1), asked);
    }
    TearDown();

    Start({ "offline" });
    Command(CommandFirstCustomLayout);
    EXPECT_EQ(heard(5), "/own0000");
}

TEST_F(Layouts, APageThatTheInstallationBringsKnowsTheUserAlsoInHisCopy)
{
    CWebServer server([](const std::string&) { return CWebServer::Page("<link rel=icon href=data:,>page"); });
    files::CreateFolder(g_strHomePath + "funcs");
    files::Replace(
        g_strHomePath + "funcs\\0WEB.sp", "[DEAFULTGP]\nUnitNum=1\n[STEP0]\nUnitType=WEB_UNIT\nUrl=" + server.Address("/$$$$") + "\n");
    Start({ "offline" });
    HearMessages();
    Command(CommandFirstSystemLayout);
    EXPECT_TRUE(robot.WaitUntil([&] { return !server.GetPaths().empty(); }, Patience));
    Name("网页");
    ASSERT_TRUE(CopyLayout(frame, g_layouts[0]));
    const size_t asked = server.GetPaths().size();
    Command(CommandFirstCustomLayout);
    EXPECT_TRUE(robot.WaitUntil([&] { return server.GetPaths().size() > asked; }, Patience));
    EXPECT_EQ(server.GetPaths(), std::vector<std::string>(server.GetPaths().size(), "/0000"));

    // What a user has changed in it lies in a file of his, which he can pass on as well.
    files::CreateFolder(g_strHomePath + "changed");
    files::Replace(g_strHomePath + "changed\\0WEB.sp", "[STEP0]\nUrl=" + server.Address("/other$$$$") + "\n");
    ini::SetOverlayFolder(g_strHomePath + "funcs\\", g_strHomePath + "changed\\");
    Command(CommandFirstSystemLayout);
    EXPECT_TRUE(robot.WaitUntil([&] { return server.GetPaths().back().starts_with("/other"); }, Patience));
    EXPECT_EQ(server.GetPaths().back(), "/other$$$$");
    ini::SetOverlayFolder("", "");
}

TEST_F(Layouts, TheFileOfAPageIsNamedAsTheDesktopNamesIt)
{
    StartWith("GPSetCode_Code1=1_600000", { "UnitType=WEB_UNIT Url=\\nowhere\\a.htm", "UnitType=FXT_UNIT" });
    const auto* page = dynamic_cast<const CWebPageUnit*>(Page()->GetUnit(0));
    for (const std::string typed : { "/nowhere/b.htm", "http://127.0.0.1:9/a/b" }) {
        InDialog<CTextInputBrowseDlg>([&](CTextInputBrowseDlg& dialog) {
            EXPECT_EQ(dialog.GetDlgItemText(AddressEdit), typed[0] == '/' ? "/nowhere/a.htm" : "/nowhere/b.htm");
            dialog.SetDlgItemText(AddressEdit, typed);
            robot.Key(VK_RETURN);
        });
        robot.Click(*Page()->GetDlgItem(CommandSetWebUrl));
        EXPECT_EQ(page->GetUrl(), typed[0] == '/' ? "\\nowhere\\b.htm" : typed) << "the layout's file keeps its form";
    }
}

TEST_F(Layouts, PlugInsTellTheSameOrderFlowAsThePanels)
{
    const auto built = std::filesystem::read_symlink("/proc/self/exe").parent_path() / "bin/GNPlugins";
    files::CreateFolder(g_strHomePath + "GNPlugins");
    for (const std::string name : { "TE_FlowBySize.dll", "TE_FlowByDays.dll" })
        ASSERT_TRUE(files::Copy(files::FromNativePath(built / name), g_strHomePath + "GNPlugins\\" + name));
    StartWith("GPSetCode_Code1=1_600000", { "UnitType=HQ_UNIT", "UnitType=EXTERN1_UNIT", "UnitType=EXTERN2_UNIT HowToSplit=-1" }, true);
    EXPECT_NE(TextsIn(*Page()).find("资金流向分布|"), std::string::npos);
    EXPECT_NE(TextsIn(*Page()).find("资金驱动力|"), std::string::npos);

    CMarketReader reader;
    reader.Use(OnModuleDataRequest);
    std::optional<MarketFlow> read;
    const auto hasAll = [&] { return (read = reader.GetOrderFlow({ .code = "600000", .market = Shanghai })) && read->past[1].traded > 0; };
    ASSERT_TRUE(robot.WaitUntil(hasAll, Patience));

    constexpr int largestSoldToday = 43, boughtInFiveDays = 66;
    const CodeRecord* code = Page()->GetUnit(0)->Code;
    FlowStatRecord flow {};
    ASSERT_TRUE(g_stockTable->GetFlowStats(code, nullptr, &flow));
    const CodeExtraBlock past = g_stockTable->GetCodeExtra(code->market, code->index)->flow;
    EXPECT_NEAR(read->today.bySize[0].sold, GetFlowStatValue(flow, largestSoldToday), 1);
    EXPECT_NEAR(read->today.SumOfLargest(MarketFlow::SizeCount).bought + read->past[1].SumOfLargest(MarketFlow::SizeCount).bought,
        SumFlowStatValue(flow, past, boughtInFiveDays), 1);
}

TEST_F(Layouts, TheManagerCopiesAndDeletesButNotTheFirstOne)
{
    StartWith({}, { "UnitType=ZST_UNIT" });
    const int shipped = CountLayouts(ScreenLayoutRecord::System);
    InDialog<CLayoutManagerDlg>([&](CLayoutManagerDlg& manager) {
        const auto press = [&](int control) { manager.SendMessage(WM_COMMAND, static_cast<WPARAM>(control)); };
        Name("大盘");
        press(CLayoutManagerDlg::CopyButton); // one of the installation
        press(CLayoutManagerDlg::FirstCheck);
        press(CLayoutManagerDlg::TabCheck);
        press(CLayoutManagerDlg::DeleteButton);
        press(IDCANCEL);
    });
    Command(CommandManageLayouts);
    EXPECT_EQ(messages, std::vector<std::string> { "您设置的初始版面不能删除!" });
    ASSERT_EQ(std::ssize(g_layouts), shipped + 2);
    EXPECT_FALSE(g_layouts[shipped].showsTab);
    EXPECT_EQ(frame->GetMenuBar()->GetMenu().GetMenuString(CommandFirstCustomLayout, MF_BYCOMMAND), "大盘\t.002");

    // The open one is another number now, and its page goes on with the first one.
    Command(CommandDeleteLayout);
    EXPECT_EQ(messages.back(), "您确定删除当前版面[看盘]吗?");
    ASSERT_TRUE(Page());
    EXPECT_GT(Page()->Units.count, 3);

    // The page with which the program began stays, so it shows another one.
    g_firstPage = Page()->m_hWnd;
    Command(CommandFirstCustomLayout);
    g_settings.firstLayout.clear();
    Command(CommandDeleteLayout);
    ASSERT_TRUE(Page());
    EXPECT_EQ(Page()->GetLayoutNumber(), 0);
    EXPECT_GT(Page()->Units.count, 0);
    TearDown();
    EXPECT_FALSE(files::Exists(Path()));
}

TEST_F(Layouts, AnOverlayStaysTheSameInstrumentWhenOthersMove)
{
    beforeOpening = [] { OverlayMemory.codes = { { Shanghai, "601398" } }; };
    StartWith("GPSetCode_Code1=1_600000", { "UnitType=FXT_UNIT UnitStyle=FXT_BIG" });
    const auto& chart = dynamic_cast<CFxtUnit&>(*Page()->GetUnit(0));
    ASSERT_TRUE(robot.WaitUntil([&] { return !chart.GetOverlays().empty(); }, Patience));

    // An own instrument lies in front of all of Shanghai.
    g_pageServices.renumberInstruments([] {
        ExternCodeRecord own {};
        text::SetField(own.code, "397001");
        g_localCodes->AddExtern(own);
        g_stockTable->AppendLocalCodes(Shenzhen, true);
    });
    ASSERT_TRUE(robot.WaitUntil([&] { return !chart.GetOverlays().empty(); }, Patience));
    EXPECT_STREQ(chart.GetOverlays()[0]->code, "601398");
    OverlayMemory.codes.clear();
}

} // namespace
