#include "qzvframe/fund/LogicalExpression.h"
#include "tests/EnvironmentVariable.h"
#include "tests/FullDisk.h"
#include "tests/qzvframe/fund/FundWindow.h"

#include <gtest/gtest.h>

namespace
{

class Screening : public FundWindowTest
{};

} // namespace

TEST(LogicalExpression, IsParsedWholeWithOneParameterForEachRow)
{
    EXPECT_EQ(ParseLogicalExpression("( #1 OR #2 ) and  #3", 4).value().body, "return (param1 or param2) and param3 ");
    EXPECT_EQ(ParseLogicalExpression("#1 and (#2 or (#3 and #4))", 4).value().body, "return param1 and (param2 or (param3 and param4)) ");
    EXPECT_EQ(ParseLogicalExpression("(#3 and #2) or (#3 and #1)", 3).value().ExprParamNumbers, (std::vector { 3, 2, 1 }));
    for (const std::string& text : std::vector<std::string> { "#1 and", "#1 xor #2", "#a1 and #2", "(#1 and #2", "#1) or (#2", "#0 or #1",
             "12 and #2", "#1 #2", "#5", "#99999999999", "()", "#1;exit()", std::string(100000, '(') })
        EXPECT_FALSE(ParseLogicalExpression(text, 4)) << text.substr(0, 20);
}

TEST_F(Screening, TheExpressionCombinesRowsByTheirNumbers)
{
    window->Add("规模", "大于", "5");
    window->Add("收入", "小于等于", "12");
    window->Add("费用", "等于", "3");
    window->Add("费用", "等于", "3");
    EXPECT_EQ(window->Expression().GetWindowText(), "#1 or #2 or #3");
    EXPECT_EQ(window->Fetch(), "甲 10.0000 - -; 乙 - 8.0000 -; 丙 - 12.0000 3");

    window->Expression().SetWindowText("#3 and (#1 or #2)");
    EXPECT_EQ(window->Fetch(), "丙 - 12.0000 3");
    EXPECT_EQ(window->Get<CStatic>(ResultStatusId).GetWindowText(), "选中数量:1,总数:3,选中比例:33.33%");

    window->Press(CommandIntersection);
    EXPECT_EQ(window->Fetch(), "");
    EXPECT_EQ(window->Get<CGridCtrl>(ResultGridId).hint, "没有符合条件的基金");
    window->Expression().SetWindowText(" ");
    EXPECT_EQ(window->Fetch(), "甲 10.0000 - -; 乙 - 8.0000 -; 丙 - 12.0000 3");
    EXPECT_EQ(notices.Take(), "");
}

TEST_F(Screening, EachChangeOfTheRowsJoinsThemAnew)
{
    window->Add("规模");
    window->Add("收入");
    window->Press(CommandIntersection);
    EXPECT_EQ(window->Expression().GetWindowText(), "#1 and #2");
    window->Add("费用");
    EXPECT_EQ(window->Expression().GetWindowText(), "#1 or #2 or #3");
    EXPECT_TRUE(window->Get<CButton>(CommandUnion).GetCheck());

    window->Expression().SetWindowText("#2");
    CGridCtrl& grid = window->Conditions();
    window->robot.Later([&] {
        window->robot.Key(VK_DOWN);
        window->robot.Key(VK_RETURN);
    });
    window->robot.Click(grid, grid.GetCellRect(1, NameColumn).CenterPoint(), VK_RBUTTON);
    window->robot.Rest();
    EXPECT_EQ(grid.GetItemText(1, NumberColumn) + grid.GetItemText(1, NameColumn), "1收入");
    EXPECT_EQ(window->Expression().GetWindowText(), "#1 or #2");
    EXPECT_EQ(window->Fetch(), "甲 30.0000 2; 乙 8.0000 0; 丙 12.0000 3");
}

TEST_F(Screening, EveryKindOfValueIsCompared)
{
    const struct
    {
        const char *indicator, *comparison, *value, *shown, *notice = "";
    } cases[] = {
        { "成立", "大于", "2004-12-31", "乙 20050101; 丙 20090101" },
        { "公司", "", "", "甲 东方; 丙 东方" },
        { "公司", "包括", "东", "甲 东方; 丙 东方" },
        { "公司", "不包括", "东 and T011=2", "甲 东方; 丙 东方" },
        { "公司", "不包括", "方", "" },
        { "重仓", "小于", "5", "乙 2" },
        { "规模", "包括", "0", "甲 10.0000" },
        { "规模", "包括", ".0", "" },
        { "规模", "大于", "+4.", "甲 10.0000" },
        { "规模", "大于", "5 and T011=2", "甲 10.0000", "数值不合法" },
        { "公司", "等于", "x' and T024!='x", "甲 10.0000", "数值不合法" },
        { "成立", "等于", "2011-13-01", "甲 10.0000", "数值不合法" },
        { "无表", "", "", "", "无表" },
    };
    for (const auto& one : cases) {
        window->Press(CommandNewConditions);
        window->Add(one.indicator, one.comparison, one.value);
        EXPECT_EQ(window->Fetch(), one.shown) << one.value;
        const std::string said = notices.Take();
        EXPECT_TRUE(*one.notice ? said.find(one.notice) != std::string::npos : said.empty()) << one.value << text::ToUtf8(said);
    }
}

TEST_F(Screening, OnlyAnEmptyCellIsUnknown)
{
    data.WriteTable(120201000, "T001\tT002\tT004\n01\t20260930\t0.00\n02\t20260930\t\n03\t20260930\t12");
    window->Add("收入", "小于", "12");
    EXPECT_EQ(window->Fetch(), "甲 0.0000");
}

TEST_F(Screening, ParametersComeFromTheDefaultsTheDialogAndTheDateCell)
{
    ASSERT_TRUE(window->robot.WaitUntil([&] { return window->Get<CDefaultParameterBar>().GetDate() == "20261201"; }));
    window->Add("净值", "大于", "1");
    window->Add("重仓");
    EXPECT_EQ(window->Conditions().GetItemText(2, ParameterColumn), "2026三季;待选");
    EXPECT_EQ(window->Fetch(), "甲 1.5000 9; 乙 - 2");

    window->Conditions().SetDateCell(1, ParameterColumn, 20261130);
    window->EditParameters(2, { { 3, "第二名" } });
    window->EditParameters(2, { { 1, "2020" } }, IDCANCEL);
    EXPECT_EQ(window->Conditions().GetItemText(2, ParameterColumn), "2026三季;第二名");

    window->Press(UseDefaultsId);
    auto& periods = window->Get<CComboBox>(DefaultPeriodId);
    periods.SetCurSel(periods.FindString(-1, "2025年度"));
    window->Add("收入");
    EXPECT_EQ(window->Fetch(), "甲 1.4000 3 1.0000; 乙 - 1 2.0000");
}

TEST_F(Screening, ADateWithoutFiguresGivesTheDayBefore)
{
    ASSERT_TRUE(window->robot.WaitUntil([&] { return window->Get<CDefaultParameterBar>().GetDate() == "20261201"; }));
    window->Add("净值");
    window->Conditions().SetDateCell(1, ParameterColumn, 20261206); // a Sunday
    EXPECT_EQ(window->Fetch(), "甲 1.5000; 乙 0.5000");
    EXPECT_EQ(window->Conditions().GetItemText(1, ParameterColumn), "2026-12-01");
}

TEST_F(Screening, AnOpenWindowFollowsNewerTables)
{
    auto& defaults = window->Get<CDefaultParameterBar>();
    const auto offersNewer = [&] { return window->Get<CStatic>(ResultStatusId).GetWindowText().ends_with("已有新数据，点“提取数据”更新"); };
    ASSERT_TRUE(window->robot.WaitUntil([&] { return defaults.GetDate() == "20261201"; }));
    window->Add("成立");
    window->Fetch();
    data.WriteTable(FundTable, "T001\tT002\tT003\tT005\tT011\tT012\tT023\tT024\n05\t05\t戊\t003001\t1\t1\t20261130\t东方");
    data.WriteTable(DataDateTable, "T002\n20261201\n20261202");
    EXPECT_TRUE(window->robot.WaitUntil([&] { return defaults.GetDate() == "20261202"; }));
    EXPECT_TRUE(offersNewer());
    EXPECT_EQ(window->Fetch(), "戊 20261130");
    EXPECT_FALSE(offersNewer());

    window->Press(CommandNewConditions);
    window->Add("净值");
    window->Fetch();
    data.WriteTable(DataDateTable, "T002\n20261202\n20261203");
    EXPECT_TRUE(window->robot.WaitUntil([&] { return defaults.GetDate() == "20261203"; }));
    EXPECT_FALSE(offersNewer()) << "the figures of a chosen day stay";
}

TEST_F(Screening, ATableOfFundsNeedNotTellTheKeysOfTheTerminal)
{
    data.WriteTable(FundTable, "T001\tT002\tT003\tT005\tT011\tT012\tT023\tT024\n01\t01\t甲\t003001\t1\t1\t20010101\t东方");
    Reopen();
    window->Add("成立");
    EXPECT_EQ(window->Fetch(), "甲 20010101");
}

TEST_F(Screening, TheFoundFundsAreSortedByAHeadingAndOpenedByADoubleClick)
{
    static std::string opened;
    opened.clear();
    SetCallbackFunc(nullptr, [](char*, short, char* link, long, short, short, unsigned long) -> long { return opened = link, 0; });
    window->Add("收入");
    window->Fetch();
    CGridCtrl& grid = window->Get<CGridCtrl>(ResultGridId);
    window->robot.Click(grid, grid.GetCellRect(0, 3).CenterPoint());
    EXPECT_EQ(window->AwaitResult(), "乙 8.0000; 丙 12.0000; 甲 30.0000");
    EXPECT_EQ(grid.GetItemText(1, 0), "1") << "a number says where the row stands";
    window->robot.DoubleClick(grid, grid.GetCellRect(1, 2).CenterPoint());
    EXPECT_TRUE(opened.ends_with("breed_4")) << opened; // its key in the table of funds
    SetCallbackFunc(nullptr);
}

TEST_F(Screening, NothingIsExportedWhileFiguresAreOnTheirWay)
{
    window->Add("规模");
    window->Get<CModifyParemWnd>().StartFetch();
    window->Get<CModifyParemWnd>().SendMessage(WM_COMMAND, CommandExport);
    EXPECT_TRUE(notices.Take().starts_with("正在提取数据"));
    EXPECT_EQ(window->AwaitResult(), "甲 10.0000; 乙 4.0000");
}

TEST_F(Screening, WhatCannotRunSaysSo)
{
    window->Fetch();
    EXPECT_EQ(notices.Take(), "请先选取指标!");
    window->Add("规模");
    {
        const CFullDisk full;
        window->Fetch();
    }
    EXPECT_NE(notices.Take(), "");
    window->Expression().SetWindowText("#1 and #2");
    EXPECT_EQ(window->Fetch(), "");
    EXPECT_EQ(notices.Take(), "执行语句不合法");

    window->Press(CommandUnion);
    const CEnvironmentVariable path("PATH", "/nowhere");
    EXPECT_EQ(window->Fetch(), "");
    EXPECT_TRUE(notices.Take().starts_with("执行语句不合法\n"));
}

TEST_F(Screening, AnAnswerThatIsOutNeverReachesAnotherRun)
{
    window->Add("规模");
    window->Get<CModifyParemWnd>().StartFetch();
    window->Get<CModifyParemWnd>().DeleteAllConditions();
    window->Get<CModifyParemWnd>().AddSystemIndicators({ window->Get<CIndexWnd>().FindIndicator("费用") });
    window->Get<CModifyParemWnd>().StartFetch();
    EXPECT_EQ(window->AwaitResult(), "甲 2; 乙 0; 丙 3");

    window->Get<CModifyParemWnd>().StartFetch();
    Reopen();
    window->robot.Rest();
    EXPECT_EQ(window->Get<CGridCtrl>(ResultGridId).GetRowCount(), 1);
}

TEST_F(Screening, CheckedClassesChooseTheFundsAndAreRemembered)
{
    const auto toggle = [&](const char* name) {
        auto& tree = window->Get<CCodeListTree>();
        tree.SelectItem(FindItem(tree, name));
        tree.SetFocus();
        window->robot.Key(VK_SPACE);
    };
    window->Add("成立");
    toggle("ETF");
    toggle("开放式基金");
    toggle("投资类型"); // a mere heading
    window->Fetch();
    EXPECT_TRUE(notices.Take().starts_with("基金数据为空!\n请先在左侧勾选"));

    toggle("封闭式基金");
    toggle("混合型");
    Reopen();
    window->Add("成立");
    EXPECT_EQ(window->Fetch(), "乙 20050101; 丁 20120101");
}

TEST_F(Screening, TemplatesAreSavedAppliedAndDeleted)
{
    const auto save = [&](const char* name) {
        window->InDialog([&] { window->Press(CommandSaveTemplate); },
            [&](CDialog& dialog) {
                window->robot.Type(name);
                window->robot.Key(VK_RETURN);
                dialog.EndDialog(notices.Take().empty() ? IDOK : IDCANCEL);
            });
    };
    window->Add("费用");
    window->Add("规模");
    files::Delete(JJUserTemplatePath);
    save("方案");
    save("方案");
    save("");

    Reopen();
    auto& templates = window->Get<TListTree>(TemplateTreeId);
    EXPECT_EQ(templates.GetCount(), 1);
    window->Press(CommandDeleteTemplate);
    EXPECT_EQ(notices.Take(), "请先选择要删除的模板!");

    window->Add("收入");
    window->Get<CIndexWnd>().SendMessage(WM_COMMAND, CommandTemplatesTab);
    window->Activate(templates, "方案");
    EXPECT_EQ(window->Fetch(), "甲 2 10.0000; 乙 0 4.0000; 丙 3 -");

    window->Press(CommandDeleteTemplate);
    Reopen();
    EXPECT_EQ(window->Get<TListTree>(TemplateTreeId).GetCount(), 0);
}

TEST_F(Screening, TheExportTakesTheFormThatIsChosenAndTellsOfAFailure)
{
    constexpr int nameEdit = 105, kindList = 106;
    const auto exportAs = [&](int kind) {
        window->InDialog([&] { window->Press(CommandExport); },
            [&](CDialog& dialog) {
                CComboBox& kinds = *FindInside<CComboBox>(dialog, kindList);
                kinds.SetCurSel(kind);
                dialog.SendMessage(WM_COMMAND, MAKEWPARAM(kindList, CBN_SELCHANGE), static_cast<LPARAM>(kinds.m_hWnd));
                dialog.SetDlgItemText(nameEdit, data.UserFile("out"));
                dialog.SendMessage(WM_COMMAND, IDOK);
            });
    };
    window->Add("规模");
    window->Fetch();
    {
        const CFullDisk full;
        exportAs(0);
    }
    EXPECT_TRUE(notices.Take().starts_with("数据导出失败!"));

    exportAs(0);
    exportAs(1);
    EXPECT_NE(files::Read(data.UserFile("out.xls")).value().find("<Data ss:Type=\"Number\">10</Data>"), std::string::npos);
    EXPECT_TRUE(files::Read(data.UserFile("out.xlsx")).value().starts_with("PK"));
}

TEST_F(Screening, PinyinFindsAnIndicator)
{
    auto& field = window->Get<CEdit>(IndexSearchId);
    field.SetFocus();
    window->robot.Type("fy");
    window->robot.Key(VK_RETURN);
    const auto& tree = window->Get<TListTree>(IndicatorTreeId);
    EXPECT_EQ(tree.GetItemText(tree.GetSelectedItem()), "费用");
    EXPECT_EQ(field.GetWindowText(), "");
}

TEST(FundWindow, EveryShippedIndicatorHasFiguresAtItsDefaults)
{
    const CFundData data;
    CFundWindow window;
    const std::string newest = data.Cell(DataDateTable, "T002", "T002>0 order by T002 desc");
    ASSERT_TRUE(window.robot.WaitUntil([&] { return window.Get<CDefaultParameterBar>().GetDate() == newest; }));
    for (const SysIndicatorRec& indicator : window.Get<CIndexWnd>().GetIndicators().indicators) {
        window.Press(CommandNewConditions);
        window.Add(indicator.Title());
        window.Expression().SetWindowText({});
        EXPECT_NE(window.Fetch(), "") << text::ToUtf8(indicator.Key());
    }
}
