// What the user chose for one chart and the next: overlays, templates, trade systems, special charts.

#include "data/bridge/CursorData.h"
#include "data/bridge/ModuleEntries.h"
#include "data/formula/indicators/FormulaRun.h"
#include "data/formula/indicators/IndexChooseDlg.h"
#include "data/formula/signals/StrategySignals.h"
#include "data/ids/ChartCommands.h"
#include "data/pages/IndicatorTemplates.h"
#include "data/pages/PageServices.h"
#include "data/quote/AccountCaches.h"
#include "data/records/MinuteDate.h"
#include "data/store/MineTitles.h"
#include "data/store/ShellServices.h"
#include "modules/api/TradeRecords.h"
#include "platform/base/Files.h"
#include "platform/base/Text.h"
#include "tests/data/OwnFormula.h"
#include "tests/data/fxt/ChartFixture.h"

#include <set>

namespace
{

class KlineChoices : public KlineChart
{
protected:
    KlineChoices()
    {
        OverlayMemory = {};
        g_shell.messageBox = [this](HWND, std::string_view text, std::uint32_t, std::string_view) {
            asked.emplace_back(text);
            return IDYES;
        };
    }
    ~KlineChoices() override
    {
        g_shell = m_shellBefore;
        g_pageServices = m_pagesBefore;
        g_templates.clear();
        g_templateBinds.clear();
        OverlayMemory = {};
    }
    static int Index(const char* code, int id) { return g_stockTable->GetCodeIndex(code, id); }
    static std::string NameOf(const CTestChart& chart, int pane)
    {
        return chart.m_layout.m_panes[static_cast<size_t>(pane)].series.at(0)->name;
    }
    static int Number(int kind, const char* name) { return g_formulas->GetIndexNo(kind, name); }

    std::vector<std::string> asked;

private:
    ShellServices m_shellBefore = g_shell;
    PageServices m_pagesBefore = g_pageServices;
};

TemplateRecord Template(const char* name, std::initializer_list<const char*> indicators, int period = -1)
{
    TemplateRecord record {};
    text::SetField(record.name, name);
    record.period = static_cast<std::int16_t>(period);
    for (const char* indicator : indicators)
        text::SetField(record.indicators[record.paneCount++], indicator);
    return record;
}

} // namespace

TEST_F(KlineChoices, TheNextChartHasTheSameOverlays)
{
    CChartPage page;
    CTestChart& chart = page.AddChart();
    page.Show(chart, Index("000001", 0));
    const auto choose = [&](int index) {
        g_pageServices.chooseInstrument = [index](CWnd*) { return index; };
        asked.clear();
        chart.ProcessMsg(WM_UNIT_OVERLAYPICK, 0, 0);
    };
    choose(Index("000001", 0));
    EXPECT_EQ(asked, std::vector<std::string> { "当前品种已经存在该品种!" });
    choose(Index("999999", 1));
    EXPECT_EQ(chart.GetOverlays().size(), 1u);
    EXPECT_EQ(chart.m_layout.m_axisMode, PercentScale);
    chart.ProcessMsg(WM_UNIT_SETPERIOD, PeriodDays, 0);
    choose(Index("600000", 1));
    EXPECT_EQ(asked, std::vector<std::string> { "当前周期不支持叠加!" });
    chart.ProcessMsg(WM_UNIT_SETPERIOD, PeriodWeek, 0);
    choose(Index("600000", 1));

    CChartPage otherPage;
    CTestChart& other = otherPage.AddChart();
    otherPage.Show(other, Index("399001", 0));
    ASSERT_EQ(other.GetOverlays().size(), 2u);
    EXPECT_EQ(text::Field(other.GetOverlays()[1]->code), "600000");
    EXPECT_EQ(other.m_layout.m_axisMode, PercentScale);

    OverlayMemory.codes = { { 0, "399001" } };                     // laid over another chart since
    chart.ProcessMsg(WM_UNIT_SETCODE, static_cast<WPARAM>(-1), 0); // a new login
    page.Show(chart, Index("000001", 0));
    ASSERT_EQ(chart.GetOverlays().size(), 2u);
    EXPECT_EQ(text::Field(chart.GetOverlays()[1]->code), "600000");
    chart.ProcessMsg(WM_UNIT_DELOVERLAY, 0, 0);
    EXPECT_TRUE(OverlayMemory.codes.empty());
    EXPECT_EQ(chart.m_layout.m_axisMode, OrdinaryScale);
}

TEST_F(KlineChoices, OverlaysAndTheirScaleShowOnlyWhereTheyCanBeDrawn)
{
    OverlayMemory = { .axisMode = PercentScale, .codes = { { Shenzhen, "399001" } } };
    CChartPage page;
    CTestChart& chart = page.AddChart();
    const struct { const char* code; int period, style; size_t overlays; int axis; } steps[] = {
        { "000001", PeriodDay, 0, 1, PercentScale }, { "000001", Period5Minutes, 0, 0, OrdinaryScale },
        { "000001", PeriodWeek, 0, 1, PercentScale }, { "399001", PeriodWeek, 0, 0, OrdinaryScale },
        { "000541", PeriodWeek, 0, 1, PercentScale }, { "000541", PeriodWeek, 1, 0, OrdinaryScale },
        { "000541", PeriodWeek, 0, 1, PercentScale },
    };
    for (const auto& step : steps) {
        if (const int index = Index(step.code, Shenzhen); index != chart.StockIndex)
            page.Show(chart, index);
        chart.ProcessMsg(WM_UNIT_SETPERIOD, static_cast<WPARAM>(step.period), 0);
        chart.SetKlineStyle(step.style);
        EXPECT_EQ(chart.GetOverlays().size(), step.overlays) << step.code << " " << step.period;
        EXPECT_EQ(chart.m_layout.m_axisMode, step.axis) << step.code << " " << step.period;
    }
}

TEST_F(KlineChoices, ADeletedMainIndicatorLeavesOneSetOfAverages)
{
    for (IndicatorGroup& group : g_charts.indicators)
        group.paneNames[0] = "DELETED";
    for (const char* chosen : { "KDJ", "RSI", "WR" }) {
        CChartPage page;
        CTestChart& chart = page.AddChart();
        page.Show(chart, Index("000001", 0));
        ASSERT_EQ(chart.m_layout.m_panes[0].series.size(), 2u) << chosen;
        EXPECT_EQ(chart.m_layout.m_panes[0].series[1]->name, "MA");
        chart.SetPaneIndicatorByName(chosen, 2);
    }

    g_charts.indicators[0].paneNames[0] = "DELETED";
    g_charts.hasKlineIndicator = false; // hidden when it was deleted
    CChartPage page;
    CTestChart& chart = page.AddChart();
    page.Show(chart, Index("000001", 0));
    chart.ProcessMsg(WM_KEYDOWN, VK_TAB, 0);
    EXPECT_EQ(chart.m_layout.m_panes[0].series.back()->name, "MA");
}

TEST_F(KlineChoices, NothingLiesOverThePricesOfAFund)
{
    LoadExtendedMarkets();
    const int fund = g_stockTable->GetIndexByKey("33#000001"), share = Index("000001", Shenzhen);
    g_shell.activeIndex = [fund] { return fund; };
    for (const int style : { 100, int { CompactStyle } }) {
        CChartPage page;
        CTestChart& chart = page.AddChart(style);
        for (const auto& [index, names] : { std::pair(fund, "STANDK"), { share, "STANDK MA" }, { fund, "STANDK" } }) {
            page.Show(chart, index);
            std::string shown;
            for (const FxtSeriesPtr& series : chart.m_layout.m_panes[0].series)
                shown += (shown.empty() ? "" : " ") + series->name;
            EXPECT_EQ(shown, names) << style;
        }
    }
}

TEST_F(KlineChoices, TheUsersNumberOfBarsWinsOverThatOfALayout)
{
    constexpr int inLayout = 1;
    g_charts.InitShowNum = 90;
    for (const auto& [setting, bars] : { std::pair(0, 90), { 60, 60 }, { 19, 90 } }) {
        g_settings.firstBarsMulti = setting;
        CChartPage page;
        CTestChart& chart = page.AddChart(100, inLayout);
        page.Show(chart, Index("000001", Shenzhen));
        EXPECT_EQ(chart.m_layout.m_barsShown, bars) << setting;
    }
}

TEST_F(KlineChoices, ATemplateComesWithItsInstrumentAndGoesWithIt)
{
    g_templates = { Template("量价", { "BOLL", "VOL" }, PeriodWeek), Template("多指标", { "", "MACD", "KDJ", "RSI" }) };
    TemplateBindRecord bind { 1, {}, {} };
    text::SetField(bind.code, "600000");
    text::SetField(bind.templateName, "量价");
    g_templateBinds = { bind };

    CChartPage page;
    CTestChart& chart = page.AddChart();
    page.Show(chart, Index("000001", 0));
    page.Show(chart, Index("600000", 1));
    EXPECT_EQ(chart.m_layout.m_paneCount, 2);
    EXPECT_EQ(chart.m_layout.m_panes[0].series.at(1)->name, "BOLL");
    EXPECT_EQ(chart.GetPeriod(), PeriodWeek);
    g_templateBinds.push_back({ 0, "000001", "多指标" }); // it has no period of its own
    page.Show(chart, Index("000001", 0));
    EXPECT_EQ(chart.m_layout.m_paneCount, 4);
    EXPECT_EQ(chart.GetPeriod(), PeriodDay);
    g_templateBinds.pop_back();
    page.Show(chart, Index("600000", 1));
    page.Show(chart, Index("000001", 0));
    EXPECT_EQ(chart.m_layout.m_paneCount, 3);
    EXPECT_EQ(chart.m_layout.m_panes[0].series.at(1)->name, "MA");
    EXPECT_EQ(chart.GetPeriod(), PeriodDay);

    chart.ProcessMsg(WM_UNIT_APPLYTEMPLATE, 0, 1);
    EXPECT_EQ(chart.GetPeriod(), PeriodWeek);
    chart.ProcessMsg(WM_UNIT_APPLYTEMPLATE, 1, 1); // chosen by the user it stays
    EXPECT_EQ(chart.GetPeriod(), PeriodDay) << "it has none, and the other's went with that";
    CTestChart& next = page.AddChart();
    page.Show(next, Index("000001", 0));
    for (const CTestChart* shown : { &chart, &next }) {
        EXPECT_EQ(shown->m_layout.m_paneCount, 4);
        EXPECT_EQ(NameOf(*shown, 3), "RSI");
        EXPECT_EQ(shown->m_layout.m_panes[0].series.size(), 1u);
    }
}

TEST_F(KlineChoices, FormulasThatWereDeletedLeaveNoValuesToTheNextInstrument)
{
    CChartPage page;
    CTestChart& chart = page.AddChart();
    page.Show(chart, Index("000001", 0));
    tag_INDEXINFO& system = *g_formulas->GetIndexInfo(SystemFormula, "MA交易");
    chart.ProcessMsg(WM_UNIT_INDEXNOTE, 1, system.number);
    ASSERT_TRUE(chart.HasSignalSeries());
    const FxtSeries& macd = *chart.m_layout.m_panes[2].series.at(0);
    ASSERT_FALSE(IsNoValue(macd.lines.at(0).at(static_cast<size_t>(chart.m_bars.GetCount()) - 1)));
    tag_INDEXINFO& info = *g_formulas->GetIndexInfo(IndicatorFormula, "MACD");
    const auto before = info.status;
    info.status |= DeletedFormula;
    system.status |= DeletedFormula;
    chart.ProcessMsg(WM_UNIT_FORMULASCHANGED, 0, 0);
    EXPECT_FALSE(chart.HasSignalSeries());
    EXPECT_TRUE(std::ranges::all_of(macd.lines.at(0), [](float value) { return IsNoValue(value); }));
    info.status = before;
    system.status &= ~static_cast<std::uint32_t>(DeletedFormula);
}

TEST_F(KlineChoices, AFormulaThatWasDeletedAndImportedAgainIsDrawnAgain)
{
    const int number = ImportFormula("[OWN]\r\nkind=indicator\r\nformula=\r\n    TWICE:C*2;\r\n");
    ASSERT_GE(number, 0);
    CChartPage page;
    CTestChart& chart = page.AddChart();
    page.Show(chart, Index("000001", 0));
    FxtSeries& series = *chart.m_layout.m_panes[2].series.at(0);
    const tag_INDEXINFO deleted { .code = "OWN", .status = DeletedFormula };
    series.info = &deleted;
    series.name = "OLD";            // it had got another name before
    chart.m_panes.ShowPaneAlone(1); // the other panes hear of it when they come back
    chart.ProcessMsg(WM_UNIT_FORMULASCHANGED, 0, 0);
    chart.m_panes.ShowPaneAlone(1);
    EXPECT_EQ(series.indexNo, number);
    EXPECT_EQ(series.lines.at(0).at(0), chart.m_bars.GetBar(0).close * 2);
}

// As the manager of formulas does it.
void Rename(const char* before, const char* after)
{
    constexpr int codeEdit = 101;
    CRobot robot;
    robot.Later([&] {
        CWnd& window = *CWnd::GetActiveWindow();
        window.SetDlgItemText(codeEdit, after);
        robot.Click(*window.GetDlgItem(IDOK));
    });
    ASSERT_TRUE(g_formulas->PopupDlg(IndicatorFormula, g_formulas->GetIndexNo(IndicatorFormula, before), DaySlot));
}

TEST_F(KlineChoices, ARenamedIndicatorComesBackWhereItWasOutOfSight)
{
    g_formulas->onChanged = AnnounceFormulaChanged;
    const auto import = [](const char* name, const char* flags) {
        const std::string file = g_strUserPath + "own.txt";
        files::Replace(file, text::Format("[%s]\r\nkind=indicator\r\nflags=%s\r\nformula=\r\n    X:C;\r\n", name, flags));
        g_formulas->ImportFormulas(file, [](const std::string&) { return FormulaDouble::Replace; });
    };
    import("ZZA", "main");
    import("ZZB", "");
    import("ZZC", "");
    for (IndicatorGroup& group : g_charts.indicators)
        group.paneNames = { "ZZA", "ZZB", "ZZC" };
    g_templates = { Template("量价", { "BOLL", "VOL", "MACD" }) };
    g_templateBinds = { { Shenzhen, "000001", "量价" } };
    const int bound = Index("000001", Shenzhen), other = Index("600000", Shanghai);

    CChartPage page;
    CTestChart &chart = page.AddChart(), &inLayout = page.AddChart(100, 1);
    page.Show(inLayout, bound);
    page.Show(chart, other);
    const auto describe = [](const CTestChart& shown) {
        std::string names;
        for (int pane = 0; pane < shown.m_layout.m_paneCount; ++pane)
            names += shown.m_layout.m_panes[static_cast<size_t>(pane)].series.back()->name + " ";
        return names;
    };
    ASSERT_EQ(describe(chart), "ZZA ZZB ZZC ");
    chart.ProcessMsg(WM_KEYDOWN, VK_TAB, 0);
    chart.OnPanesChanged(chart.m_panes.SetPaneCount(2));
    for (const auto& [before, after] : { std::pair("ZZA", "ZZM"), { "ZZC", "ZZT" }, { "ZZB", "ZZC" }, { "ZZT", "ZZB" } }) // two exchanged
        Rename(before, after);
    for (CTestChart* shown : { &chart, &inLayout })
        shown->ProcessMsg(WM_UNIT_FORMULASCHANGED, 0, 0);
    chart.OnPanesChanged(chart.m_panes.SetPaneCount(3));
    EXPECT_EQ(describe(chart), "STANDK ZZC ZZB ");
    chart.ProcessMsg(WM_KEYDOWN, VK_TAB, 0);
    EXPECT_EQ(describe(chart), "ZZM ZZC ZZB ");
    EXPECT_EQ(describe(inLayout), "BOLL VOL MACD ");
    page.Show(inLayout, other);
    EXPECT_EQ(describe(inLayout), "ZZM ZZC ZZB ");

    import("ZZM", ""); // it has lost its place over the prices
    EXPECT_EQ(describe(chart), "MA ZZC ZZB ");
    EXPECT_EQ(describe(inLayout), "MA ZZC ZZB ");
    chart.ProcessMsg(WM_KEYDOWN, VK_TAB, 0);
    EXPECT_EQ(describe(chart), "STANDK ZZC ZZB ");
    EXPECT_EQ(g_charts.indicators[0].paneNames[0], "MA");
}

TEST_F(KlineChoices, EveryChartIsDrawnWithTheValuesThatTheUserConfirms)
{
    CChartPage page, other;
    CTestChart* charts[] = { &page.AddChart(), &page.AddChart(), &other.AddChart() };
    g_viewList.AddView("", &page);
    g_viewList.AddView("", &other);
    tag_INDEXINFO& macd = *g_formulas->GetIndexInfo(IndicatorFormula, "MACD");
    const auto newest = [](const CTestChart& chart) {
        return chart.m_layout.m_panes[2].series.at(0)->lines.at(0).at(static_cast<size_t>(chart.m_bars.GetCount()) - 1);
    };
    for (CTestChart* chart : charts)
        page.Show(*chart, Index("000001", 0));
    const float before = newest(*charts[0]);
    page.FocusSlot = 0;
    KeepParameterValues(macd, EverySlot, std::array { 5.0f });
    CRobot().Rest();
    EXPECT_NE(newest(*charts[0]), before);
    for (const CTestChart* chart : charts)
        EXPECT_EQ(newest(*chart), newest(*charts[0]));
    g_viewList.RemoveView(&page);
    g_viewList.RemoveView(&other);
}

TEST_F(KlineChoices, AMainIndicatorThatIsChosenAgainGoesUnlessItGotOtherNumbers)
{
    CChartPage page;
    CTestChart& chart = page.AddChart();
    page.Show(chart, Index("000001", 0));
    CRobot robot;
    for (const auto& [typed, shown] : { std::pair("7", 2u), { "", 1u } }) {
        robot.Later([&] {
            auto& chooser = dynamic_cast<CIndexChooseDlg&>(*CWnd::GetActiveWindow());
            constexpr int firstEdit = 1397;
            if (*typed)
                chooser.GetDlgItem(CDescFormDlg::ChildId)->SetDlgItemText(firstEdit, typed);
            chooser.OnOK();
        });
        chart.ProcessMsg(WM_UNIT_INDEXCMD, CommandReplaceMainIndicator, 0);
        EXPECT_EQ(chart.m_layout.m_panes[0].series.size(), shown) << typed;
    }
}

TEST_F(KlineChoices, TemplatesAreReadWithCare)
{
    std::vector<TemplateRecord> stored { Template("一", { "MA", "没有" }, 3), Template("一", { "MA" }), Template("", { "MA" }),
        Template("二", { "MA", "" }), Template("三", { "EQUVOL", "TOW" }, 99) };
    stored.push_back(stored[0]);
    text::SetField(stored.back().name, "四");
    stored.back().paneCount = 11;
    const std::string_view bytes(reinterpret_cast<const char*>(stored.data()), stored.size() * sizeof(TemplateRecord));
    files::Replace(g_strUserPath + "PriPack.dat", bytes);
    LoadPriPack();
    ASSERT_EQ(g_templates.size(), 2u);
    EXPECT_STREQ(g_templates[0].indicators[1], "MACD"); // in place of one that is unknown
    EXPECT_EQ(g_templates[0].period, 2);
    EXPECT_STREQ(g_templates[1].indicators[1], "TOW");
    ASSERT_TRUE(SavePriPack());
    const std::vector<TemplateRecord> before = g_templates;
    LoadPriPack();
    ASSERT_EQ(g_templates.size(), 2u);
    EXPECT_EQ(g_templates[0].period, before[0].period);
    files::Replace(g_strUserPath + "PriPack.dat", bytes.substr(1));
    LoadPriPack();
    EXPECT_TRUE(g_templates.empty());
}

HTREEITEM FindFormula(CTreeCtrl& tree, HTREEITEM item, const std::string& name)
{
    for (; item; item = tree.GetNextSiblingItem(item)) {
        if (tree.GetItemText(item).starts_with(name + " "))
            return item;
        if (const HTREEITEM below = FindFormula(tree, tree.GetChildItem(item), name))
            return below;
    }
    return nullptr;
}

// In the chooser that opens next. It is cancelled where it doesn't offer the formula.
void ChooseLater(const std::string& name)
{
    CRobot().Later([name] {
        auto* tree = dynamic_cast<CTreeCtrl*>(CWnd::GetFocus());
        const HTREEITEM item = tree ? FindFormula(*tree, tree->GetRootItem(), name) : nullptr;
        CRobot().Key(item && tree->SelectItem(item) ? VK_RETURN : VK_ESCAPE);
    });
}

TEST_F(KlineChoices, ChoosersReplaceAndAdd)
{
    CChartPage page;
    CTestChart& chart = page.AddChart();
    page.Show(chart, Index("000001", 0));
    struct Case
    {
        std::uint32_t message;
        int command;
        const char* chosen;
        int pane;
        size_t count;
        const char* last;
    };
    chart.m_panes.TouchPane(1);
    for (const Case& one : { Case { WM_UNIT_INDEXCMD, CommandReplaceMainIndicator, "EXPMA", 0, 2, "EXPMA" },
             { WM_UNIT_INDEXCMD, CommandAddMainIndicator, "MA", 0, 3, "MA" },
             { WM_UNIT_INDEXCMD, CommandReplaceMainIndicator, "MACD", 0, 3, "MA" /* not over the bars */ },
             { WM_UNIT_INDEXCMD, CommandAddMainIndicator, "MACD", 0, 4, "MACD" },
             { WM_UNIT_INDEXMENU, CommandReplacePaneIndicator, "KDJ", 1, 1, "KDJ" },
             { WM_UNIT_INDEXMENU, CommandAddPaneIndicator, "RSI", 1, 2, "RSI" }, { WM_UNIT_PICKINDEX, 0, "TOW", 1, 2, "RSI" },
             { WM_UNIT_PICKINDEX, 0, "", 1, 2, "RSI" } }) {
        ChooseLater(one.chosen);
        chart.ProcessMsg(one.message, static_cast<WPARAM>(one.command), 0);
        const std::vector<FxtSeriesPtr>& series = chart.m_layout.m_panes[static_cast<size_t>(one.pane)].series;
        EXPECT_EQ(series.size(), one.count) << one.chosen;
        EXPECT_EQ(series.back()->name, one.last) << one.chosen;
    }
    EXPECT_EQ(NameOf(chart, 1), "TOW");
    CTestChart& next = page.AddChart(); // with what was added as well
    page.Show(next, Index("000001", 0));
    EXPECT_EQ(next.m_layout.m_panes[1].series.size(), 2u);
}

TEST_F(KlineChoices, TradeSystemsAreChosenLikeIndicators)
{
    CChartPage page;
    CTestChart& chart = page.AddChart();
    page.Show(chart, Index("000001", 0));
    const auto choose = [&chart](const char* name) {
        ChooseLater(name);
        chart.ProcessMsg(WM_UNIT_INDEXCMD, CommandTradeSystems, 0);
    };
    choose("KDJ"); // no trade system
    EXPECT_FALSE(chart.HasSignalSeries());
    choose("MA交易");
    ASSERT_TRUE(chart.HasSignalSeries());
    EXPECT_EQ(chart.m_layout.m_panes[0].series.back()->name, "MA交易");
}

TEST_F(KlineChoices, NamesChooseIndicatorsAndUnknownOnesChangeNothing)
{
    CChartPage page;
    CTestChart& chart = page.AddChart();
    page.Show(chart, Index("000001", 0));
    EXPECT_EQ(chart.SetPaneIndicatorByName("VOL", -1), -1);
    EXPECT_EQ(chart.SetPaneIndicatorByName("NOSUCH", 0), 0);
    chart.SetPaneIndicatorByName("", 0);
    ASSERT_EQ(chart.m_layout.m_paneCount, 3);
    chart.SetPaneIndicatorByName("KDJ", 1);
    EXPECT_EQ(NameOf(chart, 1), "KDJ");
    for (const bool isShown : { true, false }) {
        chart.SetPaneIndicatorByName(g_formulas->GetIndexInfo(ColorBarFormula, 0)->code, -1);
        EXPECT_EQ(chart.HasSignalSeries(), isShown);
    }
}

TEST_F(KlineChoices, AFormulaIsSentAsAFile)
{
    CChartPage page;
    CTestChart& chart = page.AddChart();
    page.Show(chart, Index("000001", 0));
    EXPECT_FALSE(chart.TakesCommand(WM_UNIT_SENDINDEX));
    static int s_id;
    UQJ_TransSpecialData = [](int id, int) { return s_id = id; };
    page.SendMessage(WM_COMMAND, CommandSendIndicator);
    UQJ_TransSpecialData = nullptr;
    const std::string record = files::Read(g_strHomePath + "QJMisc\\tmp_out\\" + std::to_string(s_id) + ".swp").value_or("");
    ASSERT_EQ(record.size(), 2322u);
    EXPECT_EQ(record[0], 3);
    EXPECT_NE(files::Read(record.c_str() + 4).value_or("").find("MACD"), std::string::npos);
}

TEST_F(KlineChoices, SignalsAreSelectedByTheirMarks)
{
    CChartPage page;
    CTestChart& chart = page.AddChart();
    page.Show(chart, Index("000001", 0));
    const int belowTitle = chart.m_layout.m_panes[0].rcPlot.top;
    chart.ProcessMsg(WM_UNIT_INDEXNOTE, 1, Number(SystemFormula, "MACD交易"));
    chart.ProcessMsg(WM_PAINT, 0, 0);
    ASSERT_TRUE(chart.HasSignalSeries());
    EXPECT_GE(chart.m_layout.m_panes[0].rcPlot.top, belowTitle + 16); // the title would hide the mark of the highest bar
    const FxtSeries& system = *chart.m_layout.m_panes[0].series.back();
    int marked = 0;
    for (int i = 10; i < chart.m_layout.m_barsShown - 5 && !marked; ++i) {
        const auto bar = static_cast<size_t>(chart.m_layout.m_firstBar + i);
        if (!(system.lines[0][bar] > 0.1f) || IsNoValue(system.lines[0][bar]))
            continue;
        const CPoint at { chart.m_layout.m_middles[static_cast<size_t>(i)],
            chart.m_layout.ValueToY(0, static_cast<double>(chart.Bars()[bar].low), 0) + 8 };
        std::string tip;
        EXPECT_TRUE(chart.m_picture.BuildCursorTip(at, tip));
        EXPECT_EQ(tip, "MACD交易:多头买入");
        chart.ProcessMsg(WM_LBUTTONDOWN, 0, MAKELPARAM(at.x, at.y));
        chart.ProcessMsg(WM_LBUTTONUP, 0, MAKELPARAM(at.x, at.y));
        ++marked;
    }
    ASSERT_EQ(marked, 1);
    chart.ProcessMsg(WM_KEYDOWN, VK_DELETE, 0);
    EXPECT_FALSE(chart.HasSignalSeries());
    EXPECT_EQ(chart.ProcessMsg(WM_UNIT_INDEXNOTE, 2, 9999), 0); // there is none
}

TEST_F(KlineChoices, NoPriceLiesOverTheMarksOfATradeSystem)
{
    g_state.isOffline = true; // prices are dim while a host is missed
    CChartPage page({ 700, 400 });
    CTestChart& chart = page.AddChart();
    page.Show(chart, Index("000001", 0));
    chart.ProcessMsg(WM_UNIT_INDEXNOTE, 1, Number(SystemFormula, "MACD交易"));
    chart.ProcessMsg(WM_PAINT, 0, 0);
    // Behind the lowest price, bars end just above its label and have their marks beside it.
    const auto lowest = static_cast<size_t>(chart.m_layout.m_firstBar + chart.m_layout.m_barsShown / 2);
    auto& bars = chart.m_layout.m_main->bars;
    bars[lowest].low *= 0.7f;
    chart.m_layout.LayoutBars();
    const int bottom = chart.m_layout.ValueToY(0, static_cast<double>(bars[lowest].low), 0);
    std::vector<float>& buys = chart.m_layout.m_panes[0].series.back()->lines[0];
    std::ranges::fill(buys, 0.0f);
    for (size_t bar = lowest + 1; bar < lowest + 8; ++bar) {
        bars[bar].low = static_cast<float>(chart.m_layout.YToValue(0, bottom - 8));
        buys[bar] = 1;
    }
    const auto takePicture = [&](bool hasPrices) {
        g_charts.tokens[HighLowToken] = hasPrices;
        chart.ProcessMsg(WM_UNIT_REPAINTALL, 0, 0);
        CBitmap picture;
        CRobot().TakePicture(page, &picture);
        return picture;
    };
    CBitmap plain = takePicture(false), whole = takePicture(true);
    CDC before, after;
    before.CreateCompatibleDC(nullptr);
    after.CreateCompatibleDC(nullptr);
    before.SelectObject(&plain);
    after.SelectObject(&whole);
    int beside = 0; // the price has to stand somewhere
    for (int x = 0; x < 700; ++x)
        beside += after.GetPixel(x, bottom) != before.GetPixel(x, bottom);
    EXPECT_GT(beside, 10);
    for (size_t bar = lowest + 2; bar < lowest + 8; ++bar) {
        const int x = chart.m_layout.XOfBar(static_cast<int>(bar));
        EXPECT_EQ(after.GetPixel(x, bottom), g_scheme[SchemeRise]) << bar - lowest;
    }
}

TEST_F(KlineChoices, SpecialChartsDrawEveryBarThereIs)
{
    g_state.isOffline = true; // prices are dim while a host is missed
    CChartPage page({ 500, 400 });
    CTestChart& chart = page.AddChart();
    page.Show(chart, Index("000001", 0));
    chart.ProcessMsg(WM_UNIT_WINDOWS, 2, 0);
    chart.m_panes.TouchPane(1);
    const auto ink = [&] {
        CBitmap picture;
        CRobot().TakePicture(page, &picture);
        CDC dc;
        dc.CreateCompatibleDC(nullptr);
        dc.SelectObject(&picture);
        const CRect plot = chart.m_layout.m_panes[1].rcPlot;
        int count = 0;
        for (int x = plot.left + 5; x < plot.right - 5; ++x)
            for (int y = plot.top + 2; y < plot.bottom - 2; ++y)
                count += dc.GetPixel(x, y) == g_scheme[SchemeRise] || dc.GetPixel(x, y) == g_scheme[SchemeFallBar]
                    || dc.GetPixel(x, y) == g_scheme[SchemeFall] || dc.GetPixel(x, y) == g_scheme[SchemeText];
        return count;
    };
    for (const tag_INDEXINFO& special : GetSpecialCharts()) {
        chart.ProcessMsg(WM_UNIT_APPLYINDEX2, static_cast<WPARAM>(special.number), 0);
        EXPECT_EQ(NameOf(chart, 1), special.code);
        EXPECT_GT(ink(), 15) << special.code; // a steady trend is a single column of marks
    }
    for (DayRecord& bar : chart.m_rawBars)
        bar.volume = 0;
    chart.ProcessMsg(WM_UNIT_RIGHTSMODE, 0, 0);
    for (int i = -1; i < 9; ++i)
        chart.ProcessMsg(WM_UNIT_APPLYINDEX2, static_cast<WPARAM>(i), 0);
    EXPECT_EQ(NameOf(chart, 1), "TOW");

    // The chooser marks no other in its place.
    CRobot robot;
    robot.Later([] {
        CWnd& chooser = *CWnd::GetActiveWindow();
        EXPECT_FALSE(chooser.GetDlgItem(IDOK)->IsWindowEnabled());
        chooser.SendMessage(WM_COMMAND, IDCANCEL);
    });
    chart.ProcessMsg(WM_UNIT_PICKINDEX, 0, 0);
}

TEST_F(KlineChoices, OutsideModulesAreToldOfTheNewestBar)
{
    CChartPage page;
    CTestChart& chart = page.AddChart();
    page.Show(chart, Index("600000", 1));
    chart.ProcessMsg(WM_UNIT_CURSORDATA, 0, 0);
    EXPECT_EQ(g_cursorData.market, 1);
    EXPECT_STREQ(g_cursorData.code, "600000");
    float sum = 0;
    for (int i = 1; i <= 5; ++i)
        sum += chart.Bars()[static_cast<size_t>(chart.m_bars.GetCount() - i)].close;
    EXPECT_NEAR(g_cursorData.values[0], sum / 5, 0.001);
}

// ---- Marks of events

TEST(KlineMines, BelongToTheBarOfTheirTime)
{
    const auto day = [](int date) {
        DayRecord bar {};
        bar.date = date;
        return bar;
    };
    const auto minute = [](int month, int dayOfMonth, int at) {
        DayRecord bar {};
        bar.dateWord = MakeMinuteDate(20260000 + month * 100 + dayOfMonth);
        bar.minute = static_cast<std::uint16_t>(at);
        return bar;
    };
    const DayRecord days[] = { day(20260102), day(20260105), day(20260106) };
    const DayRecord minutes[] = { minute(1, 5, 600), minute(1, 5, 605), minute(1, 6, 575) };
    const MineRecord records[] = { { 20251230 }, { 20260102 }, { 20260103 }, { 20260105 }, { 20260106 }, { 20260201 } };
    struct Case
    {
        std::span<const DayRecord> bars;
        int period;
        bool toBarBefore;
        std::vector<std::pair<int, int>> expected;
    };
    for (const Case& one :
        { Case { days, PeriodDay, false, { { 1, 1 }, { 2, 2 }, { 4, 1 } } }, { days, PeriodDay, true, { { 1, 2 }, { 3, 1 }, { 4, 2 } } },
            { minutes, Period5Minutes, false, { { 3, 1 }, { -1, 0 }, { 4, 1 } } }, { {}, PeriodDay, true, {} } }) {
        const std::vector<MinesOfBar> assigned = AssignMines(records, one.bars, one.period, one.toBarBefore);
        ASSERT_EQ(assigned.size(), one.expected.size());
        for (size_t i = 0; i < assigned.size(); ++i) {
            EXPECT_EQ(assigned[i].first, one.expected[i].first) << i;
            EXPECT_EQ(assigned[i].count, one.expected[i].second) << i;
        }
    }
}

TEST_F(KlineChoices, DividendsAreToldAtTheirMark)
{
    CChartPage page;
    CTestChart& chart = page.AddChart();
    int found = 0;
    for (int index = 0; index < g_stockTable->GetCount(MainCount) && !found; ++index) {
        const CodeRecord* code = g_stockTable->GetCodeRecord(index);
        if (!code || g_stockTable->GetCapitalChanges(code, true).empty())
            continue;
        page.Show(chart, index);
        for (int i = 0; i < chart.m_layout.m_barsShown && !found; ++i) {
            if (!chart.FindMine(GbbqMine)->HasMineAt(chart.m_layout.m_firstBar + i))
                continue;
            std::string tip;
            const int x = chart.m_layout.m_middles[static_cast<size_t>(i)];
            EXPECT_TRUE(chart.m_picture.BuildCursorTip({ x, chart.m_layout.m_panes[0].rcPane.bottom - 10 }, tip));
            EXPECT_TRUE(tip.starts_with("权息资料变动\n")) << tip;
            chart.m_picture.BuildCursorTip({ x, chart.m_layout.m_panes[0].rcPlot.top + 1 }, tip);
            EXPECT_FALSE(tip.starts_with("权息资料变动\n")) << tip;
            ++found;
        }
    }
    EXPECT_EQ(found, 1);
}

TEST_F(KlineChoices, NewsStandAtTheirDay)
{
    files::CreateFolder(g_strUserPath + "news");
    CChartPage page;
    CTestChart& chart = page.AddChart();
    page.Show(chart, Index("000001", 0));
    const int bar = chart.m_layout.m_lastBar - 3;
    const int date = chart.Bars()[static_cast<size_t>(bar)].date;
    files::Replace(
        g_strUserPath + "news\\a.txt", text::Format("[%d 100000 000001] 签订合同\r\n[%d 110000 000001] 股东大会\r\n", date, date));
    INFO_Init(g_strUserPath.c_str(), g_strUserPath.c_str());
    chart.ProcessMsg(WM_UNIT_SETPERIOD, PeriodDay, 0);
    const CKlineInfoMine& news = *chart.FindMine(ThunderMine);
    EXPECT_TRUE(news.HasMineAt(bar));
    EXPECT_FALSE(news.HasMineAt(bar - 1));
    std::string tip;
    EXPECT_TRUE(chart.m_picture.BuildCursorTip(
        { chart.m_layout.m_middles[static_cast<size_t>(bar - chart.m_layout.m_firstBar)], chart.m_layout.m_panes[0].rcPlot.top - 8 }, tip));
    EXPECT_NE(tip.find("签订合同"), tip.npos) << tip;
    EXPECT_LT(tip.find("股东大会"), tip.find("签订合同")) << tip;

    const int dayBefore = chart.Bars()[static_cast<size_t>(bar - 1)].date;
    files::Replace(g_strUserPath + "news\\b.txt", text::Format("[%d 100000 000001] 补充公告\r\n", dayBefore));
    for (const bool isLater : { false, true }) {
        g_klineMineTitles[IdOf(*chart.Code)].fetched -= isLater * 60;
        chart.ProcessMsg(WM_UNIT_SETPERIOD, PeriodDay, 0);
        EXPECT_EQ(news.HasMineAt(bar - 1), isLater);
        EXPECT_TRUE(news.HasMineAt(bar));
    }
    ClearCodeDataCache();
}

// Marks are wider than the bars and cover those beside them.
TEST_F(KlineChoices, TheTipOverAMarkTellsTheDayUnderTheMouse)
{
    CChartPage page;
    CTestChart& chart = page.AddChart();
    page.Show(chart, Index("000001", 0));
    constexpr int reach = 8;
    ASSERT_LT(chart.m_layout.BarStep(), 2 * reach);
    const int bar = chart.m_layout.m_lastBar - 10;
    const auto dateOf = [&](int at) { return int { chart.Bars()[static_cast<size_t>(at)].date }; };
    for (const char* folder : { "news", "notes" }) {
        files::CreateFolder(g_strUserPath + folder);
        std::string marks;
        for (int i = -1; i <= 1; ++i)
            marks += text::Format("[%d 100000 000001] %s%d\r\n", dateOf(bar + i), folder, i);
        files::Replace(g_strUserPath + folder + "\\a.txt", marks);
    }
    INFO_Init(g_strUserPath.c_str(), g_strUserPath.c_str());
    chart.ProcessMsg(WM_UNIT_SETPERIOD, PeriodDay, 0);
    const FxtPane& pane = chart.m_layout.m_panes[0];
    for (const auto& [folder, y] : { std::pair("news", pane.rcPlot.top - 8), { "notes", pane.rcPane.bottom - 10 } }) {
        std::set<int> opened; // by a double click
        for (int i = -1; i <= 1; ++i) {
            const CPoint at { chart.m_layout.XOfBar(bar + i), y };
            std::string tip;
            EXPECT_TRUE(chart.m_picture.BuildCursorTip(at, tip));
            EXPECT_TRUE(tip.ends_with(folder + std::to_string(i))) << i << tip;
            opened.insert(chart.m_picture.HitTest(at).item);
        }
        EXPECT_EQ(opened.size(), 3u) << folder;
    }
    ClearCodeDataCache();
}

TEST_F(KlineChoices, LinesAreNamedAfterTheValuesOfTheirOwnPeriod)
{
    tag_INDEXINFO& formula = *g_formulas->GetIndexInfo(IndicatorFormula, "RSI");
    formula.parameters[0].values[CalcInterface::SlotOfPeriod(Period5Minutes)] = 14;
    CChartPage page;
    CTestChart& chart = page.AddChart();
    page.Show(chart, Index("000001", 0));
    chart.OnPanesChanged(chart.m_panes.SetPaneIndex(1, formula.number, IndicatorFormula, CFxtPanes::Replace));
    chart.Repaint();
    std::vector<float> line;
    const auto bars = chart.m_bars.GetEngineBars(); // another chart takes them for minutes
    CalcInterface::Allocfloat(line, static_cast<int>(bars.size()));
    g_formulas->InputData("000001", 0, Period5Minutes, bars.data(), static_cast<int>(bars.size()), 0);
    ASSERT_EQ(g_formulas->Calc(IndicatorFormula, formula.number, std::array { line.data() }), 0);

    const FxtSeries& series = *chart.m_panes.GetSeries(1).at(0);
    const int last = chart.m_layout.m_lastBar;
    std::string tip;
    chart.m_picture.BuildCursorTip(
        { chart.m_layout.XOfBar(last), chart.m_layout.ValueToY(1, static_cast<double>(series.lines[0][static_cast<size_t>(last)]), 0) },
        tip);
    EXPECT_TRUE(tip.starts_with("RSI(RSI6):")) << tip;
    const std::string path = g_strUserPath + "bars.txt";
    ASSERT_TRUE(chart.ExportText(path, 0));
    EXPECT_NE(files::Read(path).value_or("").find("RSI.RSI6"), std::string::npos);
}

TEST_F(KlineChoices, NotesOfDaysToComeStandAtTheLastBar)
{
    files::CreateFolder(g_strUserPath + "notes");
    files::Replace(g_strUserPath + "notes\\a.txt", "[20400107 100000 000001] 到期卖出\r\n");
    INFO_Init(g_strUserPath.c_str(), g_strUserPath.c_str());
    CChartPage page;
    CTestChart& chart = page.AddChart();
    page.Show(chart, Index("000001", 0));
    std::string tip;
    chart.FindMine(GgbwMine)->BuildTipText(chart.m_layout.m_panes[0].rcPane.bottom - 10, chart.m_layout.m_lastBar, tip);
    EXPECT_EQ(tip, "投资日记:2040/01/07/六\r\n到期卖出");

    // The first quote of a new day takes them along to its bar.
    const int before = chart.m_layout.m_lastBar;
    g_nHostToday = g_state.tradingDate = 20261228;
    g_state.isTableStale = false;
    QuoteRecord quote { .prevClose = chart.Code->prevClose };
    quote.last = quote.open = quote.high = quote.low = quote.prevClose;
    g_stockTable->SetQuote(Shenzhen, chart.Code->index, &quote);
    chart.ProcessMsg(WM_UNIT_TICK, 0, 0);
    ASSERT_EQ(chart.m_layout.m_lastBar, before + 1);
    EXPECT_TRUE(chart.FindMine(GgbwMine)->HasMineAt(before + 1));
    EXPECT_FALSE(chart.FindMine(GgbwMine)->HasMineAt(before));
    ClearCodeDataCache();
}

TEST_F(KlineChoices, SignalsOfStrategiesStandAtTheirBar)
{
    CChartPage page;
    CTestChart& chart = page.AddChart();
    page.Show(chart, Index("000001", 0));
    const int bar = chart.m_layout.m_lastBar - 3;
    const DayRecord day = chart.Bars()[static_cast<size_t>(bar)];
    const std::string date = FormatDateSep(day.date, '/');
    const auto tipAt = [&](float price, int below) {
        chart.ProcessMsg(WM_UNIT_MARKSCHANGED, 0, 0);
        std::string tip;
        chart.FindMine(SignMine)->BuildTipText(chart.m_layout.ValueToY(0, price, 0) + below, bar, tip);
        return tip;
    };
    g_strategySignals.records = { { 0, 1, 1, day.date, StrategySignalRecord::Buy }, { 0, 1, 2, day.date, StrategySignalRecord::Sell } };
    EXPECT_EQ(tipAt(day.low, 10), date + "\n1号策略\n买入信号"); // the second strategy is switched off
    g_strategySignals.shown.fill(true);
    EXPECT_EQ(tipAt(day.high, -10), date + ",1号策略,买入信号\n" + date + ",2号策略,卖出信号");
    g_strategySignals = {};
}

TEST_F(KlineChoices, EachStrategyHasItsOwnMarks)
{
    CChartPage page;
    CTestChart& chart = page.AddChart();
    page.Show(chart, Index("000001", 0));
    const int bar = chart.m_layout.m_lastBar - 3;
    const DayRecord day = chart.Bars()[static_cast<size_t>(bar)];
    const int middle = chart.m_layout.GetMiddle(bar - chart.m_layout.m_firstBar);
    g_strategySignals.shown.fill(true);
    for (const auto& [kind, top] : { std::pair(StrategySignalRecord::Buy, chart.m_layout.ValueToY(0, day.low, 0) + 2),
             { StrategySignalRecord::Sell, chart.m_layout.ValueToY(0, day.high, 0) - 26 } }) {
        std::set<std::vector<COLORREF>> marks;
        for (const int strategy : { 0, 1, 2, 3 }) { // 0: no mark
            g_strategySignals.records.clear();
            if (strategy > 0)
                g_strategySignals.records.push_back({ 0, 1, static_cast<std::int16_t>(strategy), day.date, kind });
            chart.ProcessMsg(WM_UNIT_MARKSCHANGED, 0, 0);
            CBitmap picture;
            CRobot().TakePicture(page, &picture);
            CDC dc;
            dc.CreateCompatibleDC(nullptr);
            dc.SelectObject(&picture);
            std::vector<COLORREF> mark;
            for (int y = top; y < top + 24; ++y)
                for (int x = middle - 8; x < middle + 8; ++x)
                    mark.push_back(dc.GetPixel(x, y));
            marks.insert(mark);
        }
        EXPECT_EQ(marks.size(), 4u) << kind;
    }
    g_strategySignals = {};
}

TEST_F(KlineChoices, TradesAreToldAtTheirDay)
{
    CChartPage page;
    CTestChart& chart = page.AddChart();
    page.Show(chart, Index("000001", 0));
    const int bar = chart.m_layout.m_lastBar - 3;
    static int s_dealDate;
    s_dealDate = chart.Bars()[static_cast<size_t>(bar)].date;
    TC_GetJyStatus = [](char*, int*, int) { return 1; };
    TC_DoPellamGN = [](int request, const void* query, int, void* answer, int* length, int) {
        TradeDealRecord deal { .year = s_dealDate / 10000,
            .month = s_dealDate / 100 % 100,
            .day = s_dealDate % 100,
            .hour = 9,
            .minute = 31,
            .direction = 1,
            .price = 10.5,
            .quantity = 300 };
        const bool isAskedFor = request == TradeDeals && static_cast<const TradeQueryRecord*>(query)->lastDate >= s_dealDate;
        *length = isAskedFor ? sizeof deal : 0;
        std::memcpy(answer, &deal, static_cast<size_t>(*length));
        return 1;
    };
    constexpr std::int64_t week = 7 * 24 * 3600 * 1000;
    clocks::SetForTest(clocks::NowMilliseconds() - week); // the market's day counts, not this machine's
    TradeDetailEnabled = 1;
    chart.ProcessMsg(WM_UNIT_INFONOTIFY, 4, 0);
    TradeDetailEnabled = 0;
    TC_GetJyStatus = nullptr;
    TC_DoPellamGN = nullptr;
    EXPECT_TRUE(chart.FindMine(CjmxMine)->HasMineAt(bar));
    EXPECT_FALSE(chart.FindMine(CjmxMine)->HasMineAt(bar + 1));
    std::string tip;
    const int x = chart.m_layout.m_middles[static_cast<size_t>(bar - chart.m_layout.m_firstBar)];
    for (int y = chart.m_layout.m_panes[0].rcPane.top; y < chart.m_layout.m_panes[0].rcPane.bottom && tip.find("卖出") == tip.npos; ++y)
        chart.m_picture.BuildCursorTip({ x, y }, tip);
    EXPECT_NE(tip.find("09:31):10.50 300"), tip.npos) << tip;
}

TEST_F(KlineChoices, TheNextChartShowsWhatWasLeftInEachPane)
{
    const auto namesOf = [](const CTestChart& chart) {
        std::string names;
        for (int pane = 0; pane < chart.m_layout.m_paneCount; ++pane) {
            for (const FxtSeriesPtr& series : chart.m_layout.m_panes[static_cast<size_t>(pane)].series)
                names += series->name + " ";
            names += "| ";
        }
        return names;
    };
    const auto add = [](CTestChart& chart, int pane, const char* name) {
        chart.OnPanesChanged(chart.m_panes.SetPaneIndex(pane, Number(IndicatorFormula, name), IndicatorFormula, CFxtPanes::Add));
    };
    g_templates = { Template("two", { "", "VOL", "RSI" }) };
    const struct { std::function<void(CTestChart&)> change; const char* names; } cases[] = {
        { [](CTestChart&) {}, "STANDK MA | VOL | MACD KDJ | " },
        { [](CTestChart& chart) { chart.OnPanesChanged(chart.m_panes.RemoveSeries(1, 0)); }, "STANDK MA | MACD KDJ | " },
        { [](CTestChart& chart) { chart.OnPanesChanged(chart.m_panes.RemoveSeries(2, 0)); }, "STANDK MA | VOL | KDJ | " },
        { [](CTestChart& chart) { chart.ApplyTemplate(0, true); }, "STANDK | VOL | RSI | " },
        { [](CTestChart& chart) { chart.ApplyTemplate(0, false); chart.TakeTemplateOff(); }, "STANDK MA | VOL | MACD KDJ | " },
        { [&](CTestChart& chart) { add(chart, 0, "EXPMA"); chart.OnPanesChanged(chart.m_panes.RemoveSeries(0, 1)); }, "STANDK EXPMA | VOL | MACD KDJ | " },
        { [&](CTestChart& chart) { add(chart, 0, "EXPMA"); chart.ProcessMsg(WM_KEYDOWN, VK_TAB, 0); }, "STANDK | VOL | MACD KDJ | " },
        { [](CTestChart& chart) { chart.OnPanesChanged(chart.m_panes.SetPaneIndex(1, TowerChart, SpecialSeries, CFxtPanes::Add)); chart.OnPanesChanged(chart.m_panes.RemoveSeries(1, 1)); }, "STANDK MA | VOL | MACD KDJ | " },
        { [](CTestChart& chart) { chart.OnPanesChanged(chart.m_panes.RemoveSeries(1, 0)); chart.OnPanesChanged(chart.m_panes.SetPaneCount(3)); }, "STANDK MA | MACD KDJ | VOL | " },
    };
    for (const auto& one : cases) {
        g_charts = {};
        CChartPage page, later;
        CTestChart& chart = page.AddChart();
        page.Show(chart, Index("000001", 0));
        add(chart, 2, "KDJ");
        one.change(chart);
        EXPECT_EQ(namesOf(chart), one.names);
        CTestChart& next = later.AddChart();
        later.Show(next, Index("000001", 0));
        EXPECT_EQ(namesOf(next), one.names);
    }
}

// The lines of a formula are good for seven digits; the volume of a Hong Kong share has more.
TEST_F(KlineChoices, AFormulasValueEndsWhereItsPrecisionDoes)
{
    const struct { const char *name, *formula, *tip; } cases[] = {
        { "LOTS", "C*0+183343500", "LOTS(LINE):183343500.00" },
        { "TINY", "C*0+0.0123", "TINY(LINE):0.0123" }, // as MACD of a cheap share
    };
    for (const auto& [name, formula, shown] : cases) {
        const int number = ImportFormula(text::Format("[%s]\r\nkind=indicator\r\nformula=\r\n    LINE:%s;\r\n", name, formula));
        ASSERT_GE(number, 0);
        CChartPage page;
        CTestChart& chart = page.AddChart();
        page.Show(chart, Index("000001", 0));
        chart.OnPanesChanged(chart.m_panes.SetPaneIndex(1, number, IndicatorFormula, CFxtPanes::Replace));
        chart.ProcessMsg(WM_PAINT, 0, 0);
        std::string tip;
        const CRect& pane = chart.m_layout.m_panes[1].rcPlot;
        for (int y = pane.top; y < pane.bottom && tip.find("LINE") == tip.npos; ++y)
            chart.m_picture.BuildCursorTip({ chart.m_layout.m_middles[5], y }, tip);
        EXPECT_EQ(tip, shown);
    }
}

TEST_F(KlineChoices, TheVolumeOfABarIsToldToTheLastLot)
{
    CChartPage page;
    CTestChart& chart = page.AddChart();
    page.Show(chart, Index("999999", 1));
    chart.m_rawBars.back().volume = 25000001;
    chart.m_bars.Rebuild();
    chart.m_panes.CalcAllSeries();
    chart.m_layout.LayoutBars();
    std::string tip;
    const CRect& pane = chart.m_layout.m_panes[1].rcPlot;
    for (int y = pane.top; y < pane.bottom && tip.find("VOLUME") == tip.npos; ++y)
        chart.m_picture.BuildCursorTip({ chart.m_layout.m_middles.back(), y }, tip);
    EXPECT_EQ(tip, "VOL(VOLUME):25000001");
}

TEST_F(KlineChoices, WhatAFormulaDrawsHasNoColumnInTheExport)
{
    const std::string path = g_strUserPath + "bars.txt";
    const int number = ImportFormula("[OWN]\r\nkind=indicator\r\nformula=\r\n    DRAWTEXT(C>O,L,'x');TWICE:C*2;\r\n");
    ASSERT_GE(number, 0);
    CChartPage page;
    CTestChart& chart = page.AddChart();
    page.Show(chart, Index("000001", 0));
    chart.OnPanesChanged(chart.m_panes.SetPaneIndex(1, number, IndicatorFormula, CFxtPanes::Add));
    ASSERT_TRUE(chart.ExportText(path, 0));
    const std::string table = files::Read(path).value_or("");
    const std::vector<std::string_view> rows = text::Split(table, '\n');
    const auto heads = text::Split(rows.at(2), '\t'), last = text::Split(rows.at(2 + chart.Bars().size()), '\t');
    EXPECT_EQ(table.find("NOTEXT"), std::string::npos);
    const auto twice = std::ranges::find(heads, "OWN.TWICE", [](std::string_view one) { return text::Trim(one); }) - heads.begin();
    EXPECT_NEAR(text::ToDouble(last.at(static_cast<size_t>(twice))), 2 * chart.Bars().back().close, 0.001);
}

TEST_F(KlineChoices, ExportedFiguresStandBelowTheirHeads)
{
    CChartPage page;
    CTestChart& chart = page.AddChart();
    page.Show(chart, Index("000001", 0));
    ASSERT_TRUE(chart.m_panes.AddOverlay(Index("999999", 1)));
    DayRecord& newest = chart.m_layout.m_main->bars.back();
    newest.volume = 50'000'000; // a day's shares that a record can't count are kept as lots
    newest.tail.volumeFactor = 100;
    newest.tail.marker = VolumeFactorMarker;
    const std::string path = g_strUserPath + "bars.txt";
    ASSERT_TRUE(chart.ExportText(path, 0));
    const std::string table = files::Read(path).value_or("");
    const std::vector<std::string_view> rows = text::Split(table, '\n');
    constexpr size_t headRow = 2, overlayColumns = 5;
    ASSERT_GT(rows.size(), headRow + chart.Bars().size());
    const auto heads = text::Split(rows[headRow], '\t'), first = text::Split(rows[headRow + 1], '\t');
    const auto last = text::Split(rows[headRow + chart.Bars().size()], '\t');
    ASSERT_EQ(last.size(), heads.size() + overlayColumns);
    const auto column = [&](std::string_view head) {
        return std::ranges::find(heads, head, [](std::string_view one) { return text::Trim(one); }) - heads.begin();
    };
    EXPECT_NEAR(text::ToDouble(last.at(column("收盘"))), +chart.Bars().back().close, 0.001);
    EXPECT_EQ(text::Trim(last.at(column("成交量"))), "5000000000");
    EXPECT_NEAR(text::ToDouble(last.at(column("MACD.DIF"))), chart.m_layout.m_panes[2].series[0]->lines[0][chart.Bars().size() - 1], 0.001);
    EXPECT_EQ(first.at(column("成交量") + 1), std::string(11, ' ')) << "one bar has no average";

    const struct
    {
        float value;
        const char* shown;
    } values[] = { { 1000856.94f, "1000856.9400" }, { -0.0025f, "-0.0025" } }; // the first lies there as 1000856.9375
    for (const auto& [value, shown] : values) {
        chart.m_layout.m_panes[2].series[0]->lines[0][chart.Bars().size() - 1] = value;
        ASSERT_TRUE(chart.ExportText(path, 0));
        const std::string written = files::Read(path).value_or("");
        EXPECT_EQ(text::Trim(text::Split(text::Split(written, '\n')[headRow + chart.Bars().size()], '\t').at(column("MACD.DIF"))), shown);
    }

    chart.SetPeriod(PeriodWeek);
    chart.m_layout.m_main->bars.back().volume = 50'000'000; // hundreds
    ASSERT_TRUE(chart.ExportText(path, 0));
    const std::string weeks = files::Read(path).value_or("");
    EXPECT_EQ(text::Trim(text::Split(text::Split(weeks, '\n')[headRow + chart.Bars().size()], '\t').at(column("成交量"))), "5000000000");

    EXPECT_FALSE(chart.ExportText(path + "\\below a file.txt", 0));
    ASSERT_EQ(asked.size(), 1u);
    EXPECT_TRUE(asked[0].starts_with("文件创建错误!\n"));
}
