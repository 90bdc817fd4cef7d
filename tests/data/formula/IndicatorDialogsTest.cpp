#include "data/formula/alarms/AlarmEditDlgs.h"
#include "data/formula/indicators/FormulaManagerDlg.h"
#include "data/formula/indicators/IndexChooseDlg.h"
#include "data/formula/indicators/IndexDialogs.h"
#include "data/formula/indicators/TemplateMgrDlg.h"
#include "data/formula/select/CombineSelectDlg.h"
#include "data/formula/select/CondSelectDlg.h"
#include "tests/data/UnitPage.h"
#include "tests/data/formula/ScreeningFixture.h"
#include "tests/data/pages/HeardUnit.h"

namespace
{

using IndicatorDialogs = ScreeningFixture;

enum { FirstEdit = 1397, FirstSpin = 1270, DefaultsButton = 1617 };
enum { TemplateList = 1938, NameEdit = 1940, PeriodCheck = 1941, DeleteButton = 2223, NameButton = 2225, DownButton = 2227 };

struct CCountingChart : CWnd
{
    CCountingChart() { Create("Chart", "", WS_POPUP, {}, nullptr, 0); }
    LRESULT WindowProc(std::uint32_t message, WPARAM wParam, LPARAM lParam) override
    {
        changes += message == WM_INDEXPARAM_CHANGED;
        return CWnd::WindowProc(message, wParam, lParam);
    }
    int changes = 0;
};

CDescFormDlg& FormOf(CDialog& holder) { return dynamic_cast<CDescFormDlg&>(*holder.GetDlgItem(CDescFormDlg::ChildId)); }

TEST(FormLayout, KeepsCharactersAndEditsWhole)
{
    const FormLayout layout = LayOutForm("a均线取Param#1日\r\n\r\nParam#2", 6, 3);
    EXPECT_EQ(layout.rows, (std::vector<std::string> { "a均线", "取   ", "日", "   " }));
    EXPECT_EQ(layout.places, (std::vector<FormLayout::Place> { { 1, 2 }, { 3, 0 } }));
    EXPECT_EQ(LayOutForm("abcdParam#1", 6, 3).places[0], (FormLayout::Place { 1, 0 }));

    std::string ten;
    for (int i = 1; i <= 10; ++i)
        ten += "Param#" + std::to_string(i);
    EXPECT_EQ(LayOutForm(ten + "5", 80, 1).rows[0], std::string(10, ' ') + "5");
}

TEST_F(IndicatorDialogs, TypedValuesCountAtOnceInTheirPeriodAlone)
{
    constexpr int weekSlot = 6;
    tag_INDEXINFO& macd = Formula(IndicatorFormula, "MACD");
    FormulaParameter& fast = macd.parameters[0];
    CCountingChart chart;
    CIndexParamDlg dialog;
    dialog.SetIndex(IndicatorFormula, macd.number, weekSlot, &chart);
    robot.Later([&] {
        CDescFormDlg& form = FormOf(dialog);
        EXPECT_EQ(dialog.GetWindowText(), "[MACD]指标参数调整");
        EXPECT_EQ(CWnd::GetFocus(), form.GetDlgItem(FirstEdit));
        form.SetDlgItemText(FirstEdit, "12.00001");
        EXPECT_EQ(chart.changes, 0);
        form.SetDlgItemText(FirstEdit, "99999");
        EXPECT_EQ(fast.values[weekSlot], fast.maximum);
        EXPECT_EQ(fast.values[DaySlot], fast.standard);
        EXPECT_EQ(chart.changes, 1);
        CWnd other;
        other.Create("", "", WS_POPUP | WS_VISIBLE, { 0, 0, 50, 50 }, nullptr, 0);
        other.SetFocus();
        EXPECT_EQ(form.GetDlgItemText(FirstEdit), "99999") << "he only looks elsewhere, and may type on";
        form.GetDlgItem(FirstEdit)->SetFocus();
        robot.Key(VK_TAB);
        EXPECT_EQ(form.GetDlgItemText(FirstEdit), FormatParameter(fast.maximum)); // what is used, not what was typed
        robot.Click(*form.GetDlgItem(FirstSpin), { 6, 3 });
        EXPECT_EQ(fast.values[weekSlot], fast.minimum); // up from the maximum
        dialog.SendMessage(WM_COMMAND, DefaultsButton);
        EXPECT_EQ(form.GetDlgItemText(FirstEdit), "12");
        form.GetDlgItem(FirstEdit)->SetFocus();
        form.SetDlgItemText(FirstEdit, "7.125");
        robot.Key(VK_RETURN);
    });
    EXPECT_EQ(dialog.DoModal(), IDOK);
    EXPECT_EQ(fast.values[weekSlot], 7.125f);
}

TEST_F(IndicatorDialogs, TheFormHandsBackValuesWhateverItShows)
{
    tag_INDEXINFO& macd = Formula(IndicatorFormula, "MACD");
    CIndexParamDlg dialog;
    dialog.SetIndex(IndicatorFormula, macd.number, DaySlot, nullptr);
    robot.Later([&] {
        CDescFormDlg& form = FormOf(dialog);
        const ParameterValues given { macd.parameters[0].minimum, -1, 7 }, taken { given[0], 26, 7 };
        ParameterValues values;
        form.SetIndex(IndicatorFormula, macd.number, DaySlot, false, true, given.data());
        form.GetParams(values.data());
        EXPECT_EQ(values, taken);
        form.GetDlgItem(FirstEdit)->SetFocus();
        robot.Key(VK_ESCAPE);

        macd.formText.clear();
        values.fill(-1);
        form.SetIndex(IndicatorFormula, macd.number, DaySlot, false, true, given.data());
        form.GetParams(values.data());
        EXPECT_EQ(values, taken);
    });
    EXPECT_EQ(dialog.DoModal(), IDCANCEL);
}

// What the charts draw with, now and after the next start. The settings are written whenever the user's hand rests, so also with the
// dialog open.
TEST_F(IndicatorDialogs, WhatIsTypedBecomesTheUsersOwnOnlyWhereHeConfirmsItForAChart)
{
    tag_INDEXINFO& kdj = Formula(IndicatorFormula, "KDJ");
    tag_INDEXINFO& buys = Formula(ConditionFormula, "KDJ买入");
    const auto expect = [&](const tag_INDEXINFO& formula, float now, float afterStart) {
        EXPECT_EQ(formula.parameters[0].values[DaySlot], now);
        EXPECT_TRUE(g_formulas->SaveParameters());
        CalcInterface next;
        next.Init(g_strHomePath, g_strUserPath, "");
        EXPECT_EQ(next.GetIndexInfo(formula.kind, formula.code)->parameters[0].values[DaySlot], afterStart);
    };
    const auto work = [&](
                          auto&& dialog, int end, bool isShownByTheChart, const std::function<void()>& choose = [] {}) {
        const float before = kdj.parameters[0].values[DaySlot], typed = before + 20;
        robot.Later([&] {
            choose();
            FormOf(dialog).SetDlgItemText(FirstEdit, FormatParameter(typed));
            expect(kdj, isShownByTheChart ? typed : before, before);
            dialog.SendMessage(WM_COMMAND, static_cast<WPARAM>(end));
        });
        dialog.DoModal();
        const float after = end == IDOK ? typed : before;
        expect(kdj, after, after);
    };
    CCountingChart chart;
    for (const int end : { IDCANCEL, IDOK }) {
        CIndexParamDlg parameters;
        parameters.SetIndex(IndicatorFormula, kdj.number, DaySlot, &chart);
        work(parameters, end, true);
        CIndexChooseDlg chooser;
        chooser.SetChooseOptions(IndicatorFormula, DaySlot, "KDJ", CFormulaTree::InPanes);
        work(chooser, end, false);
        CSortIndexDlg ranking;
        work(ranking, end, false, [&] {
            auto& list = dynamic_cast<CListCtrl&>(*ranking.GetDlgItem(1254));
            SelectRow(list, list.FindItem("KDJ"));
        });
    }
    kdj.parameters[0].values[DaySlot] = 9;
    g_formulas->KeepParameters(kdj.kind, kdj.number);

    CCombineSelectDlg combined(nullptr);
    combined.Create(nullptr);
    combined.GetTree().Choose({ IndicatorCondition, kdj.number });
    CCondSelectDlg conditions;
    conditions.Create(nullptr);
    auto& formulas = dynamic_cast<CComboBox&>(*conditions.GetDlgItem(CCondSelectDlg::FormulaCombo));
    formulas.SetCurSel(formulas.FindString(-1, "KDJ买入"));
    conditions.SendMessage(WM_COMMAND, MAKEWPARAM(CCondSelectDlg::FormulaCombo, CBN_SELCHANGE), formulas.m_hWnd);
    for (CScreeningDlg* dialog : { static_cast<CScreeningDlg*>(&combined), static_cast<CScreeningDlg*>(&conditions) }) {
        FormOf(*dialog).SetDlgItemText(FirstEdit, "40");
        dialog->SendMessage(WM_COMMAND, CScreeningDlg::AddButton);
        EXPECT_NE(dynamic_cast<CListBox&>(*dialog->GetDlgItem(CScreeningDlg::ConditionList)).GetText(0).find("(40,"), std::string::npos);
        dialog->SendMessage(WM_COMMAND, CScreeningDlg::RunButton);
    }
    CFormulaWarnDlg alarm({ .number = buys.number, .code = "KDJ买入" }, nullptr);
    robot.Later([&] {
        FormOf(alarm).SetDlgItemText(FirstEdit, "41");
        alarm.OnOK();
    });
    alarm.DoModal();
    EXPECT_EQ(alarm.m_record.values[0], 41);
    expect(kdj, 9, 9);
    expect(buys, 9, 9);
}

TEST_F(IndicatorDialogs, AnIndicatorThatIsChosenAsItIsKeepsTheValuesOfOtherPeriods)
{
    constexpr int minuteSlot = 0;
    tag_INDEXINFO& kdj = Formula(IndicatorFormula, "KDJ");
    KeepParameterValues(kdj, minuteSlot, std::array { 5.0f });
    for (const char* typed : { "", "20" }) {
        CIndexChooseDlg chooser;
        chooser.SetChooseOptions(IndicatorFormula, DaySlot, "KDJ", CFormulaTree::InPanes);
        robot.Later([&] {
            if (*typed)
                FormOf(chooser).SetDlgItemText(FirstEdit, typed);
            chooser.OnOK();
        });
        ASSERT_EQ(chooser.DoModal(), IDOK);
        EXPECT_EQ(kdj.parameters[0].values[minuteSlot], *typed ? 20 : 5);
    }
}

TEST_F(IndicatorDialogs, ARunLeavesTheUsersValues)
{
    tag_INDEXINFO& averages = Formula(IndicatorFormula, "MA");
    const CodeRecord& code = Code(Shares()[0]);
    CFormulaOutput output;
    ASSERT_GT(LoadBars(code, { .isAdjusted = false }), 2);
    output.Calc(averages, DaySlot);
    ASSERT_TRUE(output.Calc(averages, DaySlot, std::array { 2.0f }));
    EXPECT_FLOAT_EQ(output.Last(0), (Close(DaysOf(code)) + Close(DaysOf(code), 1)) / 2);
    EXPECT_EQ(averages.parameters[0].values[DaySlot], 5);
}

TEST_F(IndicatorDialogs, AnIndicatorRanksWithTheValuesThatTheChartsUse)
{
    const tag_INDEXINFO& last = *ListFormulas(IndicatorFormula).back();
    CSortIndexDlg dialog;
    robot.Later([&] {
        auto& list = dynamic_cast<CListCtrl&>(*dialog.GetDlgItem(1254));
        SelectRow(list, list.GetItemCount() - 1);
        FormOf(dialog).SetDlgItemText(FirstEdit, "7.9");
        dialog.OnOK();
    });
    ASSERT_EQ(dialog.DoModal(), IDOK);
    EXPECT_EQ(dialog.m_entry.number, last.number);
    EXPECT_EQ(dialog.m_entry.values[0], 7.9f);
    EXPECT_EQ(last.parameters[0].values[DaySlot], 7.9f);
}

TEST_F(IndicatorDialogs, OneAnswerMayServeAllDoublesOfAFileAndTheResultIsTold)
{
    const auto write = [&](const char* name, int count, const char* text) {
        std::string file = "[NO.NAME]\r\nformula=\r\n    X:C;\r\n";
        for (int i = 0; i < count; ++i)
            file += text::Format("[OWN%d]\r\nkind=condition\r\nformula=\r\n    %s\r\n", i, text);
        files::Replace(market.UserFile(name), file);
        return market.UserFile(name);
    };
    g_formulas->ImportFormulas(write("old.txt", 3, "X:C>O;"), {});
    const std::string file = write("new.txt", 40, "X:C>O AND V>0;");
    CFormulaManagerDlg manager;
    robot.Later([&] {
        robot.Later([&] {     // the file
            robot.Later([&] { // the first double
                dynamic_cast<CFormulaDoubleDlg&>(*CWnd::GetActiveWindow()).CheckDlgButton(CFormulaDoubleDlg::AllCheck, BST_CHECKED);
                robot.Key(VK_RETURN);
            });
            robot.Type(file);
            robot.Key(VK_RETURN);
        });
        robot.Key('I', CRobot::Alt);
        manager.EndDialog(IDCANCEL);
    });
    manager.DoModal();
    EXPECT_EQ(told, std::vector<std::string> { "新增37个公式,\r\n替换3个,\r\n1个因名称过长或含有不允许的字符不能导入." });
    EXPECT_TRUE(manager.m_isChanged);
    const CodeRecord& code = Code(Shares()[0]);
    CFormulaOutput output;
    ASSERT_GT(LoadBars(code, {}), 0);
    for (const char* name : { "OWN0", "OWN39" })
        EXPECT_TRUE(output.Calc(Formula(ConditionFormula, name), DaySlot)) << name;
}

class TemplateManager : public ScreeningFixture
{
protected:
    TemplateManager()
    {
        g_templates = { { "短线", 2, -1, { "", "KDJ" } }, { "Long", 1, PeriodWeek, { "MA" } } };
        g_templateBinds = { { 1, "600000", "短线" }, { 0, "000001", "LONG" } };
    }
    ~TemplateManager() override
    {
        g_templates.clear();
        g_templateBinds.clear();
    }

    // What it leaves is read from the disk again.
    void Work(CTemplateMgrDlg& dialog, const std::function<void(CListCtrl&)>& work)
    {
        robot.Later([&] {
            work(dynamic_cast<CListCtrl&>(*dialog.GetDlgItem(TemplateList)));
            dialog.SendMessage(WM_COMMAND, IDOK);
        });
        ASSERT_EQ(dialog.DoModal(), IDOK);
        LoadPriPack();
        LoadPriBand();
    }
};

TEST_F(TemplateManager, BindingsFollowTheirTemplates)
{
    CTemplateMgrDlg dialog;
    Work(dialog, [&](CListCtrl& list) {
        EXPECT_EQ(list.GetItemText(0, 1), "周期:未绑定 主:无 副:KDJ,");
        EXPECT_EQ(list.GetItemText(1, 1), "周期:周线 主:MA 副:无");
        SelectRow(list, 0);
        dialog.SendMessage(WM_COMMAND, DownButton);
        for (const char* name : { "long", " 波段 " }) {
            dialog.SetDlgItemText(NameEdit, name);
            dialog.SendMessage(WM_COMMAND, NameButton);
        }
        SelectRow(list, 0);
        dialog.SendMessage(WM_COMMAND, DeleteButton);
        EXPECT_EQ(g_templates.size(), 2u);
    });
    EXPECT_EQ(told, std::vector<std::string> { "已有同名的模板,请输入其它名称!" });
    ASSERT_EQ(g_templates.size(), 1u);
    ASSERT_EQ(g_templateBinds.size(), 1u);
    EXPECT_STREQ(g_templateBinds[0].templateName, "波段");
}

TEST_F(TemplateManager, ChartsOfAllPagesHearOfAnotherOrder) // the rows below them apply templates by their places
{
    CUnitPage page;
    const UnitCreateBlock block { .Host = &page, .UnitTable = &page.Units, .UnitId = 0, .Type = FXT_UNIT };
    page.UnitTypes[0] = FXT_UNIT;
    page.SetUnit(0, std::make_unique<CHeardUnit>(&block));
    g_viewList.AddView("", &page);
    CTemplateMgrDlg dialog;
    Work(dialog, [&](CListCtrl& list) {
        SelectRow(list, 0);
        dialog.SendMessage(WM_COMMAND, DownButton);
    });
    EXPECT_EQ(dynamic_cast<CHeardUnit&>(*page.GetUnit(0)).Count(WM_UNIT_TEMPLATESCHANGED), 1);
    g_viewList.RemoveView(&page);
}

TEST_F(TemplateManager, BindingAgainReplacesTheRow)
{
    const CodeRecord& code = *g_stockTable->FindCodeRecord("600000", 1);
    CTemplateMgrDlg dialog;
    dialog.SetOpenMode(CTemplateMgrDlg::Bind);
    dialog.SetCodeRecord(code);
    Work(dialog, [&](CListCtrl&) { // by keys alone
        robot.Key(VK_DOWN);
        robot.Key(VK_DOWN);
    });
    EXPECT_EQ(g_templateBinds.size(), 2u);
    EXPECT_EQ(FindBoundTemplate(&code), 1);
}

TEST_F(TemplateManager, SavingUnderAKnownNameReplacesAndKeepsThePeriodOnRequest)
{
    CTemplateMgrDlg dialog;
    dialog.SetOpenMode(CTemplateMgrDlg::SaveAs);
    dialog.SetCurrentTemplate({ "", 2, PeriodDay, { "BOLL", "RSI" } });
    Work(dialog, [&](CListCtrl&) {
        dialog.CheckDlgButton(PeriodCheck, BST_CHECKED);
        dialog.SetDlgItemText(NameEdit, "LONG");
        dialog.SendMessage(WM_COMMAND, NameButton);
    });
    ASSERT_EQ(g_templates.size(), 2u);
    EXPECT_STREQ(g_templates[1].name, "Long");
    EXPECT_STREQ(g_templates[1].indicators[0], "BOLL");
    EXPECT_EQ(int { g_templates[1].period }, PeriodDay);
}

TEST_F(TemplateManager, EnterSavesUnderATypedNameAndElseReplacesTheChosenOne)
{
    for (const bool isTyped : { false, true }) {
        CTemplateMgrDlg dialog;
        dialog.SetOpenMode(CTemplateMgrDlg::SaveAs);
        dialog.SetCurrentTemplate({ "", 2, PeriodDay, { "BOLL", "RSI" } });
        robot.Later([&] {
            if (isTyped) {
                robot.Type("new");
            } else {
                dialog.GetDlgItem(TemplateList)->SetFocus();
                robot.Key(VK_DOWN);
            }
            robot.Key(VK_RETURN);
        });
        ASSERT_EQ(dialog.DoModal(), IDOK);
        EXPECT_EQ(dialog.GetSavedName(), isTyped ? "new" : "短线");
    }
    EXPECT_EQ(told, std::vector<std::string> { "确定要替换吗?" });
}

TEST_F(TemplateManager, LoadingWritesTheCleanedTablesBack)
{
    text::SetField(g_templates[1].indicators[0], "没有");
    g_templates[0].paneCount = 11;
    SavePriPack();
    SavePriBand();
    LoadPriPack();
    LoadPriBand();
    EXPECT_EQ(files::GetSize(market.UserFile("PriPack.dat")), sizeof(TemplateRecord));
    EXPECT_EQ(files::GetSize(market.UserFile("PriBand.dat")), sizeof(TemplateBindRecord));
}

} // namespace
