#include "tests/qzvframe/stock/StockWindow.h"

#include "qzvframe/stock/BoardSelDlg.h"

namespace
{

enum RowMenu { DeleteRow, DeleteAllRows, MoveUp, MoveDown };
enum GrowthBox {
    YearGrowthBox = 3064,
    YearRateBox,
    QuarterGrowthBox,
    QuarterRateBox,
    FixedGrowthBox,
    FixedRateBox,
    AverageBox = 3072,
    SumBox
};

void ChooseGrowth(CStockWindow& window, std::initializer_list<int> boxes, int baseYear = 0)
{
    window.InDialog(GrowthAnalysisId, [&](CDialog& dialog) {
        auto& year = *FindInside<CDateTimeCtrl>(dialog);
        for (const int box : boxes)
            window.robot.Click(*dialog.GetDlgItem(box), { 8, 8 });
        EXPECT_EQ(year.IsWindowEnabled(), dialog.IsDlgButtonChecked(FixedGrowthBox) || dialog.IsDlgButtonChecked(FixedRateBox));
        if (baseYear) {
            year.SetDate(baseYear * 10000 + 101);
            FindInside<CComboBox>(dialog)->SetCurSel(3);
        }
        window.robot.Click(*dialog.GetDlgItem(IDOK));
    });
}

TEST_F(StockTest, ShowsOneShareOrSeveralWithEachValueUnderItsName)
{
    CStockWindow window;
    EXPECT_EQ(window.Rows(), "指标名称 20221231 20231231 20241231 20251231");
    window.Extract();
    EXPECT_EQ(notices.Take(), "请先选取指标!");
    window.Add("利润");
    window.Add("利润");
    window.Extract();
    EXPECT_EQ(notices.Take(), "请选取股票!");

    window.TypeCode("600001", 1);
    window.TypeCode("600000", 1);
    window.Extract();
    EXPECT_EQ(window.Rows(), "乙 20221231 20231231 20241231 20251231; 利润 10 - 15 12");

    window.TypeCode("000001", 0); // of the same name as the first
    window.Press(MultiStockId);
    window.Extract();
    EXPECT_TRUE(window.Rows(1).starts_with("指标名称 甲000001 甲600001 乙 甲000001 "));
    EXPECT_EQ(window.Rows(2), "利润 - - 10 70 - - - - 15 - 90 12");
    EXPECT_EQ(window.Get<CSeriesChart>().GetSeries().at(2)->GetName(), "利润(乙)") << "colours go by code";
    window.ChooseFromRowMenu(2, DeleteAllRows);
    EXPECT_EQ(window.Get<CGridCtrl>().GetRowCount(), 2);
}

TEST_F(StockTest, TakesPeriodsOrderAndStatementFromThePicker)
{
    CStockWindow window;
    window.Add("利润");
    window.TypeCode("600000", 1);
    window.InDialog(ChoosePeriodsId, [&](CDialog& dialog) {
        for (const int button : { 3020, 3012, +IDOK }) // the parent company's, newest first
            window.robot.Click(*dialog.GetDlgItem(button), { 8, 8 });
    });
    window.Extract();
    EXPECT_EQ(window.Rows(), "乙 20251231 20241231 20231231 20221231 20211231; 利润 - - - 9 -");
}

TEST_F(StockTest, ThePickerOpensWithTheSpanOfANewTemplate)
{
    constexpr int lastTenYears = 3001;
    CStockWindow window;
    window.Add("利润");
    window.InDialog(ChoosePeriodsId, [&](CDialog& dialog) {
        for (const int button : { lastTenYears, +IDOK })
            window.robot.Click(*dialog.GetDlgItem(button), { 8, 8 });
    });
    window.Press(NewTemplateId);
    window.InDialog(ChoosePeriodsId, [&](CDialog& dialog) { window.robot.Click(*dialog.GetDlgItem(IDOK)); });
    window.Add("利润");
    window.TypeCode("600000", 1);
    window.Extract();
    EXPECT_EQ(window.Rows(), "乙 20221231 20231231 20241231 20251231; 利润 10 - 15 12");
}

TEST_F(StockTest, ReckonsGrowthAgainstTheYearTheQuarterAndExactlyTheBase)
{
    CStockWindow window;
    window.Add("利润");
    window.TypeCode("600000", 1);
    ChooseGrowth(window, { YearRateBox, QuarterGrowthBox, FixedGrowthBox, AverageBox, SumBox }, 2015);
    EXPECT_EQ(window.Rows(2), "利润(同比增长率(%)) - - - - - -; 利润(环比增长) - - - - - -; 利润(定基比增长) - - - - - -");
    window.Extract();
    EXPECT_EQ(window.Rows(),
        "乙 20221231 20231231 20241231 20251231 平均 合计; 利润 10 - 15 12 12.33 37.00; 利润(同比增长率)(%) 25.00 - - -20.00 2.50 5.00; "
        "利润(环比增长) 10.00 - 15.00 1.00 8.67 26.00; 利润(定基比增长) 5.00 - 10.00 7.00 7.33 22.00");

    ChooseGrowth(window, { YearRateBox, QuarterGrowthBox, AverageBox, SumBox }, 2016); // off again, and a base without a figure
    EXPECT_EQ(window.Rows(1), "利润 10 - 15 12; 利润(定基比增长) - - - -");
    window.Extract();
    EXPECT_EQ(window.Rows(2), "利润(定基比增长) - - - -");
}

TEST_F(StockTest, MovesAndDeletesAnIndicatorWithItsGrowthRowsAndNoOthers)
{
    CStockWindow window;
    window.Add("利润");
    window.TypeCode("600000", 1);
    ChooseGrowth(window, { YearGrowthBox });
    window.Extract();
    window.Add("利润率");
    const std::string profit = "利润 10 - 15 12; 利润(同比增长) 2.00 - 15.00 -3.00", margin = "利润率 - - - -; 利润率(同比增长) - - - -";
    EXPECT_EQ(window.Rows(1), profit + "; " + margin);

    window.ChooseFromRowMenu(2, MoveUp);
    EXPECT_EQ(notices.Take(), "已为第一条(组)指标,不能上移!");
    window.ChooseFromRowMenu(2, MoveDown);
    EXPECT_EQ(window.Rows(1), margin + "; " + profit);
    window.ChooseFromRowMenu(3, MoveDown);
    EXPECT_EQ(notices.Take(), "已为最后一条(组)指标,不能下移!");

    window.Press(ClearStocksId);
    window.ChooseFromRowMenu(2, DeleteRow);
    EXPECT_EQ(window.Rows(1), profit);
    EXPECT_EQ(window.Get<CGridCtrl>().GetItemText(2, 0), "2");
    EXPECT_EQ(window.Get<CSeriesChart>().GetSeries().at(1)->GetName(), "利润(乙)");
}

TEST_F(StockTest, SurvivesASecondPressAFailureAndAClosingWhileAnAnswerIsOut)
{
    CStockWindow window;
    window.Add("利润");
    window.Add("利润率");
    window.TypeCode("600000", 1);
    window.Command(ExtractDataId);
    window.Command(ExtractDataId);
    window.Extract();
    const std::string figures = "利润 10 - 15 12; 利润率 1 - 3 4";
    EXPECT_EQ(window.Rows(1), figures);

    window.Add("无表");
    window.Extract();
    EXPECT_EQ(notices.Take(), "提取数据失败!\n无法读取数据表8");
    EXPECT_EQ(window.Rows(1), figures + "; 无表 - - - -");

    window.Command(ExtractDataId);
    window.container.reset();
    window.robot.Rest();
    EXPECT_EQ(notices.Take(), "");
}

TEST_F(StockTest, TemplatesKeepIndicatorsPeriodsAndGrowth)
{
    {
        CStockWindow window;
        window.Add("利润率");
        window.Add("利润");
        ChooseGrowth(window, { YearGrowthBox, FixedGrowthBox, FixedRateBox }, 2008);
        window.InDialog(SaveTemplateId, [&](CDialog&) {
            window.robot.Type("我的");
            window.robot.Key(VK_RETURN);
        });
        window.Press(NewTemplateId);
        EXPECT_EQ(window.Rows(1), "");
    }
    EXPECT_NE(files::Read(GpzbUserTemplatePath)->find(R"(indexStr="利润率$利润" zbfxInfo="1,0,0,0,1,1,20081231,0,0")"), std::string::npos);

    files::Replace(GpzbUserTemplatePath,
        R"(<Boards><board n="手改" t="20251231,2025 or 1,20250931" i="不存在$利润" z="1,0,0,0,1,1,1 and T004>0,0,0"/>
        <board n="八项" t="20241231" i="利润率" z="0,0,0,0,0,0,20081231,0"/></Boards>)");
    CStockWindow window;
    window.TypeCode("600000", 1);
    window.Get<CPaTreeWnd>().SendMessage(WM_COMMAND, ShowTemplatesCommand);
    window.Activate(StockTemplateTreeId, "手改");
    window.Extract();
    EXPECT_EQ(window.Rows(), "乙 20251231; 利润 12; 利润(同比增长) -3.00");
    window.Activate(StockTemplateTreeId, "八项");
    EXPECT_EQ(window.Rows(), "指标名称 20241231; 利润率 -; 利润率(同比增长) -");
}

TEST_F(StockTest, TheListTakesOnlySharesAndIsKept)
{
    {
        CStockWindow window;
        for (const auto& [code, market] : { std::pair { "510050", 1 }, { "000001", 1 } }) { // a fund, an index
            window.TypeCode(code, static_cast<std::int16_t>(market));
            EXPECT_EQ(notices.Take(), "该品种没有财务数据,请选择深沪Ａ股!");
        }
        window.Press(DeleteStockId);
        EXPECT_EQ(notices.Take(), "未选择要删除的股票，删除失败!");
        for (const char* code : { "600001", "600000", "600001", "" })
            window.TypeCode(code, 1);
        EXPECT_EQ(window.Get<CEdit>(StockCodeId).GetWindowText(), "");
    }
    const std::string file = data.UserFile("cwzb_user\\SelGPInfo.ini");
    EXPECT_EQ(ini::GetText(file, "MAIN", "选中股票"), "600001.[甲]");

    auto second = std::make_unique<CStockWindow>();
    CStockWindow window;
    second.reset();
    EXPECT_EQ(window.Stocks().GetEntries(), (std::vector<std::string> { "600000.[乙]", "600001.[甲]" }));
    EXPECT_EQ(window.Stocks().GetCurSel(), 1);
    window.TypeCode("000001", 0);
    window.Press(MultiStockId);
    window.container->DestroyWindow();
    EXPECT_EQ(ini::GetText(file, "MAIN", "选中股票"), "str");
    EXPECT_EQ(ini::GetText(file, "PARAM", "股票1"), "000001.[甲]");
}

TEST_F(StockTest, KnowsTheSharesAndNamesOfTheNewestTables)
{
    auto first = std::make_unique<CStockWindow>();
    first->TypeCode("600001", 1);
    data.WriteTable(SecurityTable, "T001\tT002\tT003\tT004\n3\t600001\t丁\t1\n5\t600002\t新\t1");
    EXPECT_TRUE(first->robot.WaitUntil([&] { return first->Stocks().GetEntries().front() == "600001.[丁]"; }, 60000));
    first->TypeCode("600002", 1);
    EXPECT_EQ(notices.Take(), "");
    EXPECT_EQ(first->Stocks().GetEntries(), (std::vector<std::string> { "600001.[丁]", "600002.[新]" }));
    first.reset();
    CStockWindow window;
    EXPECT_EQ(window.Stocks().GetEntries(), (std::vector<std::string> { "600001.[丁]", "600002.[新]" }));
    EXPECT_EQ(window.Stocks().GetCurSel(), 1);
}

TEST_F(StockTest, ThePickerMovesASectorsSharesIntoTheListUpToTwenty)
{
    enum Control {
        Candidates = 2711,
        Selected = 2713,
        Choose = 3013,
        ChooseAll = 3015,
        ReturnAll = 3016,
        CandidateCount = 3022,
        SelectedCount
    };
    std::string securities = "T001\tT002\tT003\tT004", members = "T001\tT002";
    for (int code = 600000; code < 600022; ++code) {
        securities += text::Format("\n%d\t%d\t股%d\t1", code, code, code % 100);
        members += text::Format("\n880301\t%d", code);
    }
    data.WriteTable(SecurityTable, securities);
    data.WriteTable(SectorMemberTable, members);

    CStockWindow window;
    window.InDialog(ChooseStocksId, [&](CDialog& dialog) {
        const auto counts = [&] { return dialog.GetDlgItemText(CandidateCount) + "/" + dialog.GetDlgItemText(SelectedCount); };
        const auto press = [&](int id) { return window.robot.Click(*dialog.GetDlgItem(id)), counts(); };
        auto& boards = *FindInside<CTreeCtrl>(dialog);
        boards.SetFocus();
        boards.SelectItem(FindItem(boards, "金融行业"));
        window.robot.Key(VK_SPACE);
        EXPECT_EQ(press(Choose), "22/0");
        window.robot.DoubleClick(*dialog.GetDlgItem(Candidates), { 20, 28 });
        EXPECT_EQ(counts(), "21/1");
        EXPECT_EQ(FindInside<CListBox>(dialog, Selected)->GetText(0), "600001.[股1]");
        EXPECT_EQ(press(ReturnAll), "22/0");
        window.robot.Key(VK_RETURN);
        EXPECT_EQ(press(ChooseAll), "0/22");
        press(IDOK);
    });
    EXPECT_EQ(notices.Take(), "最多可以选取20种股票!");
    EXPECT_EQ(window.Stocks().GetCount(), 20);
    window.TypeCode("600021", 1);
    EXPECT_EQ(notices.Take(), "最多可以选取20种股票!");
}

TEST_F(StockTest, TheChartTabTakesTheWholeWindow)
{
    CStockWindow window;
    window.Add("利润");
    window.Add("利润率");
    window.TypeCode("600000", 1);
    window.Extract();
    EXPECT_FALSE(window.Get<CButton>(SaveChartId).IsWindowEnabled());

    auto& tabs = window.Get<CSwitchEx>(ViewTabsId);
    window.robot.Click(tabs, tabs.GetLabelRect(1).CenterPoint());
    EXPECT_FALSE(window.Get<CPaTreeWnd>().IsWindowVisible() || window.Get<CButton>(ExtractDataId).IsWindowVisible());
    EXPECT_TRUE(window.Get<CSeriesChart>().IsWindowVisible() && window.Get<CButton>(SaveChartId).IsWindowEnabled());
    EXPECT_EQ(window.Get<CSeriesChart>().GetSeries().size(), 2u); // the zero line and the first indicator

    window.robot.Click(tabs, tabs.GetLabelRect(0).CenterPoint());
    EXPECT_EQ(window.Get<CPaTreeWnd>().GetClientRect().Width(), 250);
}

} // namespace
