/*
 * Drives the window class that sets sectors, indicators and year ends against each other in one
 * grid with a chart, and checks both as text. Open writes the tables and a template before it
 * makes a window; OpenWithFigures then adds two sectors, activates the template and fetches. The
 * tests go on with robot input and compare Cells for the grid and Series for the chart. A dialog
 * has to be armed before the press that opens it.
 */
#include "tests/qzvframe/sector/SectorWindow.h"

#include <ranges>

namespace
{

constexpr char ClassName[] = "CTbkCwzbContainer";
// Indexed by the style given to ChooseStyle, so the order must agree with IndicatorsDown,
// PeriodsDown and the styles array below: entry 0 puts periods down the rows, entry 3 indicators.
constexpr int StyleButtons[] = { 3089, 3091, 3090, 3019 };

class OverTheYears : public SectorTest
{
protected:
    void Open()
    {
        UseFourSectors();
        // Four names give two indicators: 没有 is in no index and the second 利润 is a repeat, so 利润
        // and 比率 are left.
        files::Replace(
            BkzbUserTemplatePath, R"(<Boards><board name="两年" time="20241231,20251231" indexStr="利润$没有$比率$利润"/></Boards>)");
        window.emplace(ClassName);
    }

    // Two indicators of two sectors in two years.
    void OpenWithFigures()
    {
        Open();
        window->AddSector("甲");
        window->AddSector("乙");
        window->Activate(BkzbTemplateTreeId, "两年");
        window->Fetch(BkzbFetch);
    }

    void ChooseStyle(int style)
    {
        window->InNextDialog({ StyleButtons[style], IDOK });
        window->Press(BkzbChooseStyle);
    }

    // "name x=y x=y; name ..."
    std::string Series()
    {
        const CSeriesChart& chart = window->Get<CSeriesChart>();
        std::vector<std::string> all;
        for (const auto& serie : chart.GetSeries() | std::views::drop(1)) { // behind the zero line
            all.push_back(serie->GetName());
            // x is the place of the period counted from the oldest. A period without a figure has
            // no point: 利润 of 乙 gives " 1=22", as its 2024 is blank.
            for (const auto& point : serie->GetPoints())
                all.back() += text::Format(" %g=%g", point.x, point.y);
        }
        return JoinTexts(all, "; ");
    }

    // Destroyed before data and notices of the base fixture, so the window closes while both still
    // exist. A second emplace also destroys the old window before it builds the new one.
    std::optional<CSectorWindow> window;
};

TEST_F(OverTheYears, TheChartAnswersBeforeThereAreFigures)
{
    Open();
    auto& tabs = window->Get<CSwitchEx>(BkzbViewTabsId);
    window->robot.Click(tabs, tabs.GetLabelRect(1).CenterPoint());
    bool hasOpened = false;
    // Set from inside the dialog, so it stays false if none opens.
    window->InNextDialog({ IDCANCEL }, [&](CDialog&) { hasOpened = true; });
    window->Press(BkzbSaveChart);
    EXPECT_TRUE(hasOpened);
}

// Does without UseFourSectors and reads the expected figures from the tables themselves, so no
// figure is fixed here.
TEST_F(OverTheYears, ShowsTheMarketsFiguresOfTheLastFiveYears)
{
    window.emplace(ClassName);
    window->Fetch(BkzbFetch);
    EXPECT_EQ(notices.Take(), "请先选取指标!");
    window->Activate(BkzbIndicatorTreeId, "净利润(亿元)");
    // The second activation must not add the indicator again: the three rows expected below are
    // two title rows and one indicator.
    window->Activate(BkzbIndicatorTreeId, "净利润(亿元)");
    window->Fetch(BkzbFetch);
    EXPECT_EQ(notices.Take(), "请选取板块数据!");

    window->AddSector("金融行业");
    window->Fetch(BkzbFetch);
    const SysIndicatorRec& profit = *window->Get<CTreeWnd>().FindIndicator("净利润(亿元)");
    const std::string bank = data.Cell(SectorTable, "T002", "T001='金融行业' and T003=2");
    ASSERT_EQ(window->Grid().GetRowCount(), 3);
    ASSERT_EQ(window->Grid().GetColumnCount(), 7);
    // Columns 0 and 1 hold number and name, so 2021 to 2025 take columns 2 to 6, seven columns in
    // all.
    for (int year = 2021, column = 2; year <= 2025; ++year, ++column) {
        const std::string figure = data.Cell(210201000, profit.ValueField(), text::Format("T001=%s and T003=%d1231", bank.c_str(), year));
        EXPECT_NE(figure, "");
        EXPECT_EQ(window->Grid().GetItemText(0, column), text::Format("%d-12-31", year));
        EXPECT_EQ(window->Grid().GetItemText(2, column), figure);
    }
}

TEST_F(OverTheYears, EveryStyleKeepsEachFigureUnderItsNames)
{
    const char* const styles[] = {
        "- - 利润 - 比率 -; 序号 时间 乙 甲 乙 甲; 1 2024-12-31 - 11 0.3 0.1; 2 2025-12-31 22 12 0.4 0.2",
        "- - 利润 - 比率 -; 序号 板块名 2024-12-31 2025-12-31 2024-12-31 2025-12-31; 1 乙 - 22 0.3 0.4; 2 甲 11 12 0.1 0.2",
        "- - 2024-12-31 - 2025-12-31 -; 序号 板块名 利润 比率 利润 比率; 1 乙 - 0.3 22 0.4; 2 甲 11 0.1 12 0.2",
        "- - 2024-12-31 - 2025-12-31 -; 序号 指标名 乙 甲 乙 甲; 1 利润 - 11 22 12; 2 比率 0.3 0.1 0.4 0.2",
    };
    OpenWithFigures();
    EXPECT_EQ(window->Cells(), styles[IndicatorsDown]);
    for (int style = 0; style < std::ssize(styles); ++style) {
        ChooseStyle(style);
        EXPECT_EQ(window->Cells(), styles[style]);
    }

    // The loop ends with indicators down the rows. The new sector shows there without a fetch: 丙
    // gets a blank column under each period, and the other figures stay with their names.
    window->AddSector("丙");
    EXPECT_EQ(window->Cells(1, 1), "指标名 丙 乙 甲 丙 乙 甲; 利润 - - 11 - 22 12; 比率 - 0.3 0.1 - 0.4 0.2");
}

TEST_F(OverTheYears, ThePeriodsComeInThePickersOrderAndTheChartKeepsAGap)
{
    constexpr int descending = 3012, parentCompany = 3020;
    OpenWithFigures();
    window->InNextDialog({ descending, IDOK }, [](CDialog& picker) { EXPECT_FALSE(picker.GetDlgItem(parentCompany)->IsWindowEnabled()); });
    window->Press(BkzbChoosePeriods);
    EXPECT_EQ(window->Cells(1), "- 2025-12-31 - 2024-12-31 -; 指标名 乙 甲 乙 甲; 利润 22 12 - 11; 比率 0.4 0.2 0.3 0.1");
    // The grid now runs from 2025 back to 2024, but the chart still counts from 2024: 甲 has 11 at
    // 0 and 12 at 1.
    EXPECT_EQ(Series(), "利润(乙_Orvelle新行业) 1=22; 利润(甲_Orvelle新行业) 0=11 1=12");
}

TEST_F(OverTheYears, TheMenuDeletesWhatWasClickedFromGridAndChart)
{
    OpenWithFigures();
    EXPECT_FALSE(window->ChooseFromMenu(0, 2, DeleteIndicator)); // a period
    EXPECT_FALSE(window->ChooseFromMenu(2, 2, DeleteIndicator)); // a figure

    ChooseStyle(PeriodsDown);
    EXPECT_TRUE(window->ChooseFromMenu(0, 3, DeleteIndicator)); // the blank half of a merged title
    EXPECT_TRUE(window->ChooseFromMenu(1, 2, DeleteSector));
    EXPECT_EQ(window->Cells(1), "- 比率; 时间 甲; 2024-12-31 0.1; 2025-12-31 0.2");
    EXPECT_EQ(Series(), "比率(甲_Orvelle新行业) 0=0.1 1=0.2");

    // Without sectors the indicator keeps one blank column. Its blank title has no sector to
    // delete, so no menu opens there.
    window->ChooseFromMenu(1, 2, DeleteAllSectors);
    EXPECT_EQ(window->Cells(1), "- 比率; 时间 -; 2024-12-31 -; 2025-12-31 -");
    EXPECT_EQ(Series(), "");
    EXPECT_FALSE(window->ChooseFromMenu(1, 2, DeleteSector));
    window->ChooseFromMenu(0, 2, DeleteIndicator);
    EXPECT_EQ(window->Grid().GetColumnCount(), 2);
    EXPECT_EQ(notices.Take(), "");
}

TEST_F(OverTheYears, ASecondFetchTakesThePlaceOfOneThatIsOut)
{
    OpenWithFigures();
    auto& indicators = window->Get<CTreeWnd>();
    // This request asks for both indicators, the next for 比率 alone. The earlier answer must not
    // bring 利润 back.
    indicators.FetchData();
    indicators.RemoveIndicator("利润");
    indicators.FetchData();
    window->WaitForFigures();
    EXPECT_EQ(window->Cells(1, 2), "比率 0.3 0.1 0.4 0.2");

    indicators.FetchData();
    window.reset(); // with the answer still to come
    EXPECT_TRUE(CRobot().Rest());
}

TEST_F(OverTheYears, AMissingTableIsToldAndTheOthersShow)
{
    Open();
    window->AddSector("甲");
    window->Activate(BkzbIndicatorTreeId, "无表");
    window->Activate(BkzbIndicatorTreeId, "利润");
    // UseFourSectors writes no table 9, which 无表 reads from. No periods were chosen, so five year
    // ends appear: blank for 2021 to 2023, then 11 and 12.
    window->Fetch(BkzbFetch);
    EXPECT_TRUE(notices.Take().starts_with("提取数据失败!\n无表: "));
    EXPECT_EQ(window->Cells(1, 2), "无表 - - - - -; 利润 - - - 11 12");
}

TEST_F(OverTheYears, ATemplateKeepsIndicatorsAndPeriods)
{
    OpenWithFigures();
    window->SaveTemplate(BkzbSaveTemplate, "我的");
    window->Press(BkzbNewTemplate);
    EXPECT_EQ(window->Cells(), "- -; 序号 时间");
    EXPECT_EQ(Series(), "");

    // A new window has to read the template from what was saved. No sectors come with it, so each
    // period has one blank column.
    window.emplace(ClassName);
    window->Activate(BkzbTemplateTreeId, "我的");
    EXPECT_EQ(window->Cells(1), "- 2024-12-31 2025-12-31; 指标名 - -; 利润 - -; 比率 - -");
}

TEST_F(OverTheYears, SectorsAreChosenOnceAndRemembered)
{
    const std::string file = data.UserFile("cwzb_user\\SelBKzbInfo.ini");
    const std::string handWritten = "[A]\r\nx=1$旧名\r\ny=nothing\r\n[B]\r\nx=1$甲\r\n";
    files::Replace(file, handWritten);
    UseFourSectors();
    window.emplace(ClassName, false);
    window.reset(); // closed before its sectors came
    EXPECT_EQ(files::Read(file), handWritten);

    window.emplace(ClassName);
    // 丙 counts once, and 无, 空 and the last name add no column. The result does not follow the
    // clicks: 甲 came from the file yet stands last, in line with falling T002 numbers 3, 2, 1.
    for (const char* name : { "丙", "丙", "乙", "无", "空", "Orvelle地域" })
        window->AddSector(name);
    EXPECT_EQ(window->Cells(2, 1), "丙 乙 甲");
    // Read while the window is still open, so the choice has to be stored when it is made, not at
    // closing.
    EXPECT_EQ(ini::GetText(file, "MAIN", "板块1"), "3$丙");
    EXPECT_EQ(ini::GetText(file, "MAIN", "板块3"), "1$甲");
    EXPECT_EQ(ini::GetText(file, "A", "x"), "");

    window.emplace(ClassName);
    EXPECT_EQ(window->Cells(2, 1), "丙 乙 甲");
    EXPECT_EQ(CSectorWindow("CQzvBkhbContainer").Cells(), "板块名称");
}

} // namespace
