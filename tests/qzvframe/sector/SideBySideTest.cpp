/*
 * Checks the window class that gives each sector a row and each pair of indicator and period a
 * column, and the dialog that picks the periods. Open fills the tables, waits for the newest data
 * date and adds two sectors. An indicator then takes the default period if BkhbUseDefaultsId was
 * pressed, or else opens a dialog whose clicks AddThroughDialog arms beforehand. After a fetch the
 * rows are compared as text. The last two tests run the dialog alone under a set clock.
 */
#include "tests/qzvframe/sector/SectorWindow.h"

namespace
{

constexpr char ClassName[] = "CQzvBkhbContainer";

// These must equal the numbers the dialogs give their controls, since clicks and list choices look
// controls up by them.
enum DialogControl {
    CustomQuarterList = 3035,
    MultiCheck = 3037,
    FirstYearList = 3039,
    LastYearList = 3041,
    HalfYearCheck = 3045,
    AnnualCheck = 3049,
    DatePicker = 3051,
    CustomDateButton = 3055,
    LastAnnualButton = 3095,
    CustomPeriodButton = 3100,
    CustomYearList = 3101,
};

class SideBySide : public SectorTest
{
protected:
    void Open()
    {
        UseFourSectors();
        window.emplace(ClassName);
        // This is the newest date in DataDateTable. 市值 takes it as its default, so a test that ran
        // on sooner could miss it.
        window->robot.WaitUntil([this] { return window->Get<CDefaultParameterBar>().GetLatestDate() == "20261201"; }, Patience);
        window->AddSector("甲");
        window->AddSector("乙");
    }

    // Unless the defaults are switched on, this opens a dialog, so a test without them goes
    // through AddThroughDialog.
    void Add(const char* indicator) { window->Activate(BkhbIndicatorTreeId, indicator); }

    void AddThroughDialog(const char* indicator, std::vector<int> buttons, const std::function<void(CDialog&)>& work = {})
    {
        window->InNextDialog(std::move(buttons), work);
        Add(indicator);
    }

    void ClickCell(int row, int column) { window->robot.Click(window->Grid(), window->Grid().GetCellRect(row, column).CenterPoint()); }
    std::string Rows() { return window->Cells(0, 1); }

    std::optional<CSectorWindow> window;
};

// List boxes and combo boxes both fit, as each has FindString and SetCurSel. The search from -1
// covers the whole list, and the entry has to be in it.
template <typename List>
void Choose(CDialog& dialog, int id, const char* entry)
{
    List* list = FindInside<List>(dialog, id);
    list->SetCurSel(list->FindString(-1, entry));
}

void ChooseYears(CDialog& dialog, const char* first, const char* last)
{
    Choose<CListBox>(dialog, FirstYearList, first);
    Choose<CListBox>(dialog, LastYearList, last);
}

TEST_F(SideBySide, DefaultParametersAreTakenOnceAndConditionsHold)
{
    Open();
    window->AddSector("丙");
    window->Press(BkhbUseDefaultsId);
    // The second 利润 has the same default period as the first and brings the notice instead of a
    // column. 无参 adds no column either.
    for (const char* indicator : { "利润", "市值", "无参", "中等", "利润" })
        Add(indicator);
    EXPECT_EQ(notices.Take(), "默认参数已添加!");

    auto& periods = window->Get<CComboBox>(BkhbDefaultPeriodId);
    periods.SetCurSel(periods.FindString(-1, "2025中期"));
    Add("利润");
    window->Fetch(BkhbFetch);
    // 利润 of 2025 was added last but stands beside the first 利润. 中等 wants T005 above 1 and below 3:
    // at 20260930 甲 has 1 and 丙 has 3, so both are blank, and 乙 with 2 shows its 9.
    EXPECT_EQ(window->Cells(),
        "板块名称 利润\r\n[报告期] : 20260930 利润\r\n[报告期] : 20250630 市值\r\n[日期]: 20261201 中等\r\n[报告期] : 20260930; "
        "丙 30 - - -; 乙 9 - 6 9; 甲 100 99 5 -");
}

TEST_F(SideBySide, TheDefaultsAreSeenWholeInNarrowWindows)
{
    Open();
    for (const int width : { 1200, 1000, 800 }) {
        window->container->MoveWindow(0, 0, width, 700);
        const CWnd& bar = window->Get<CDefaultParameterBar>();
        CRect defaults, grid;
        bar.GetWindowRect(&defaults);
        window->Grid().GetWindowRect(&grid);
        // The bar may neither reach past the grid's right edge nor cover its top; the width is
        // printed to tell which round failed.
        EXPECT_LE(defaults.right, grid.right) << width;
        EXPECT_LE(defaults.bottom, grid.top) << width;
    }
}

TEST_F(SideBySide, TheDialogsAddTheirPeriodsAndDates)
{
    Open();
    AddThroughDialog("比率", { IDCANCEL }, [](CDialog& dialog) { EXPECT_EQ(dialog.GetWindowText(), "比率"); });
    AddThroughDialog("利润", { LastAnnualButton, IDOK });
    AddThroughDialog("市值", { IDOK }, [](CDialog& dialog) { EXPECT_FALSE(dialog.GetDlgItem(DatePicker)->IsWindowEnabled()); });
    AddThroughDialog("市值", { CustomDateButton, IDOK }, [](CDialog& dialog) { FindInside<CDateTimeCtrl>(dialog)->SetDate(20261130); });
    // Half years and year ends of 2024 and 2025 make four periods, but 20251231 is already there
    // from LastAnnualButton, so three columns are added.
    AddThroughDialog(
        "利润", { MultiCheck, HalfYearCheck, AnnualCheck, IDOK }, [](CDialog& dialog) { ChooseYears(dialog, "2024", "2025"); });
    window->Fetch(BkhbFetch);
    // The first four figures belong to 利润 at 20251231, 20240630, 20241231 and 20250630, the last
    // two to 市值 at 20261201 and 20261130. The cancelled 比率 left nothing.
    EXPECT_EQ(Rows(), "乙 22 - - - 6 -; 甲 12 - 11 99 5 4");
}

TEST_F(SideBySide, SortedRowsKeepTheirFiguresThroughEveryChange)
{
    Open();
    window->Press(BkhbUseDefaultsId);
    Add("比率");
    Add("利润");
    window->Fetch(BkhbFetch);
    // Two clicks on the title end in falling order, 100 before 9. Unsorted rows would start with
    // 乙, so the check can tell the difference.
    ClickCell(0, 2);
    ClickCell(0, 2);
    EXPECT_EQ(Rows(), "甲 1 100; 乙 2 9");
    EXPECT_NE(window->Grid().GetItem(0, 2)->color, SchemeColor);
    // A click on a figure takes the mark off the title but leaves the order as it is.
    ClickCell(1, 1);
    EXPECT_EQ(window->Grid().GetItem(0, 2)->color, SchemeColor);

    // Without figures 丙 goes to the end; the next fetch sorts it in between, as 30 lies between
    // 100 and 9.
    window->AddSector("丙");
    EXPECT_EQ(Rows(), "甲 1 100; 乙 2 9; 丙 - -");
    window->Fetch(BkhbFetch);
    EXPECT_EQ(Rows(), "甲 1 100; 丙 3 30; 乙 2 9");

    EXPECT_FALSE(window->ChooseFromMenu(0, 0, DeleteIndicator));
    EXPECT_FALSE(window->ChooseFromMenu(1, 1, DeleteIndicator));
    window->ChooseFromMenu(0, 1, DeleteIndicator);
    EXPECT_EQ(Rows(), "甲 100; 丙 30; 乙 9");
    window->ChooseFromMenu(3, 0, DeleteSector);
    EXPECT_EQ(Rows(), "甲 100; 丙 30");
    // With no column left to sort by, the rows return to their usual order, 丙 before 甲.
    window->ChooseFromMenu(0, 1, DeleteAllIndicators);
    EXPECT_EQ(Rows(), "丙; 甲");
    window->ChooseFromMenu(1, 0, DeleteAllSectors);
    EXPECT_EQ(window->Cells(), "板块名称");
}

TEST_F(SideBySide, TwoSectorsOfOneNameAreToldApart)
{
    Open();
    window->AddSector("甲", "申银万国行业");
    window->Press(BkhbUseDefaultsId);
    Add("利润");
    window->Fetch(BkhbFetch);
    // The addition to the name lasts as long as two rows share it: once sector 4 is deleted, the
    // other is plain 甲 again.
    EXPECT_EQ(Rows(), "甲_申万二级 40; 乙 9; 甲_Orvelle新行业 100");
    window->ChooseFromMenu(1, 0, DeleteSector);
    EXPECT_EQ(Rows(), "乙 9; 甲 100");
}

TEST_F(SideBySide, AnIndustryIsToldApartFromItsGroupOfTheSameName)
{
    UseFourSectors();
    // T004 of the second row names T04 as its parent, so one 建材 lies inside the other. Name and
    // list are equal for both, and the titles need a number as well.
    data.WriteTable(CodeListTable, "T001\tT002\tT003\tT004\n964\tT04\t建材\t0\n964\tT0401\t建材\tT04");
    data.WriteTable(SectorTable, "T001\tT002\tT003\tT006\n建材\t1\t2\tT04\n建材\t2\t2\tT0401");
    window.emplace(ClassName);
    window->AddSector("建材");
    window->AddSector("建材", "建材");
    window->Press(BkhbUseDefaultsId);
    Add("利润");
    window->Fetch(BkhbFetch);
    EXPECT_EQ(Rows(), "建材_Orvelle新行业_2 9; 建材_Orvelle新行业_1 100");
}

TEST_F(SideBySide, ASectorOfNewerTablesCanBeChosenAtOnce)
{
    Open();
    // Written while the window is open, so the tree has to pick up 新 by itself; the wait below
    // covers that delay.
    data.WriteTable(CodeListTable, "T001\tT002\tT003\tT004\n964\ta\t甲\t0\n964\tz\t新\t0");
    data.WriteTable(SectorTable, "T001\tT002\tT003\tT006\n甲\t1\t2\ta\n新\t3\t2\tz");
    ASSERT_TRUE(window->robot.WaitUntil([this] { return FindItem(window->Get<CCodeListTree>(), "新") != nullptr; }, Patience));
    window->AddSector("新");
    window->Press(BkhbUseDefaultsId);
    Add("利润");
    window->Fetch(BkhbFetch);
    // 乙 is missing from the newer tables, yet the row chosen earlier stays and still gets its
    // figure.
    EXPECT_EQ(Rows(), "新 30; 乙 9; 甲 100");
}

TEST_F(SideBySide, ATemplateKeepsTheColumnsThatAreLeftAndFetchesAtOnce)
{
    Open();
    AddThroughDialog("利润", { MultiCheck, AnnualCheck, IDOK }, [](CDialog& dialog) { ChooseYears(dialog, "2023", "2025"); });
    // Column 1 is 20231231, the first of three year ends, so the template must hold the other two.
    window->ChooseFromMenu(0, 1, DeleteIndicator);
    window->SaveTemplate(BkhbSaveTemplate, "我的");
    EXPECT_NE(files::Read(BkhbUserTemplatePath)->find(R"(<Index indexStr="利润" time="T003$20241231$20251231" />)"), std::string::npos);

    // No sector is added here: the rows come from the choice remembered by the window before.
    window.emplace(ClassName);
    window->Activate(BkhbTemplateTreeId, "我的");
    window->WaitForFigures();
    EXPECT_EQ(Rows(), "乙 - 22; 甲 11 12");
    window->Press(BkhbNewTemplate);
    EXPECT_EQ(window->Cells(), "板块名称");
}

TEST_F(SideBySide, AHandEditedTemplateGivesOnlyDates)
{
    // One date survives, 20251231, and counts once. The pair joined by a comma, month 13, the x
    // and the empty part are dropped, as are the entries without a date or with an unknown name.
    files::Replace(BkhbUserTemplatePath, R"(<Boards><board name="手写">
        <Index indexStr="利润" time="T005 from 8$20251231$$20251231$20241231,20250630$20251399$x"/>
        <Index indexStr="比率" time="T0"/><Index indexStr="市值"/><Index indexStr="没有" time="T003$20251231"/><Index/>
        </board></Boards>)");
    Open();
    window->Activate(BkhbTemplateTreeId, "手写");
    window->WaitForFigures();
    EXPECT_EQ(Rows(), "乙 22; 甲 12");
    EXPECT_EQ(notices.Take(), "");
}

TEST(ReportType, StartsAtTheNewestPublishedPeriod)
{
    // The days lie on both sides of the change: on 10 April the year end is still the newest
    // period, on 11 April the quarter ended 31 March takes over.
    const std::pair<int, const char*> cases[] = {
        { 20110110, "20100930" },
        { 20110410, "20101231" },
        { 20110411, "20110331" },
        { 20110711, "20110630" },
        { 20111231, "20110930" },
    };
    for (const auto& [today, period] : cases) {
        const CMorningClock clock(today);
        CReportType dialog(nullptr, "利润");
        CRobot robot;
        // Queued before DoModal, which does not return until the dialog closes. Return accepts
        // what the dialog starts with.
        robot.Later([&] { robot.Key(VK_RETURN); });
        EXPECT_EQ(dialog.DoModal(), IDOK);
        EXPECT_EQ(dialog.Periods, std::vector<std::string> { period });
    }
}

TEST(ReportType, RefusesARangeWithoutPeriodsAndTakesACustomOne)
{
    const CMorningClock clock(20110615);
    CNotices notices;
    CReportType dialog(nullptr, "利润");
    CRobot robot;
    const auto click = [&](int id) {
        dialog.SetActiveWindow();
        robot.Click(*dialog.GetDlgItem(id), { 8, 8 });
    };
    // One script for a single run of the dialog: each refused IDOK has to leave it open, or the
    // clicks that follow would find nothing.
    robot.Later([&] {
        click(CustomPeriodButton);
        click(MultiCheck);
        EXPECT_FALSE(dialog.GetDlgItem(CustomYearList)->IsWindowEnabled());
        click(IDOK);
        EXPECT_EQ(notices.Take(), "请选择报告期!");
        ChooseYears(dialog, "2011", "2010");
        click(IDOK);
        EXPECT_EQ(notices.Take(), "起始时间不能大于结束时间!");

        // Leaving the range mode brings back the custom period chosen by the first click, so its
        // lists are enabled again. 1991 with the third quarter gives 19910930.
        click(MultiCheck);
        EXPECT_TRUE(dialog.GetDlgItem(CustomYearList)->IsWindowEnabled());
        Choose<CComboBox>(dialog, CustomYearList, "1991");
        Choose<CComboBox>(dialog, CustomQuarterList, "三季度");
        click(IDOK);
    });
    EXPECT_EQ(dialog.DoModal(), IDOK);
    EXPECT_EQ(dialog.Periods, std::vector<std::string> { "19910930" });
}

} // namespace
