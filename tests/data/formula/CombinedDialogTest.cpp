#include "data/formula/select/CombineSelectDlg.h"
#include "data/formula/select/CustomFields.h"
#include "data/pages/unit/UnitMessages.h"
#include "data/store/blocks/UserBlocks.h"
#include "platform/base/Files.h"
#include "tests/data/formula/ToolDialogs.h"

namespace
{

using Dlg = CCombineSelectDlg;

class CombinedDialog : public ToolDialogs
{
protected:
    CombinedDialog()
    {
        dialog.Create(nullptr);
        dialog.ShowWindow(SW_SHOW);
    }
    void Choose(ConditionKind kind, std::string_view code)
    {
        ASSERT_TRUE(dialog.GetTree().Choose({ kind, g_formulas->GetIndexNo(kind, code) }));
    }
    void TypeFirstParameter(std::string_view value)
    {
        constexpr int firstEdit = 1397;
        auto& edit = Item<CEdit>(*dialog.GetDlgItem(CDescFormDlg::ChildId), firstEdit);
        edit.SetFocus();
        edit.SetSel(0, -1);
        robot.Type(value);
    }
    void Add(ConditionOperator operation, std::string_view right)
    {
        Pick(dialog, Dlg::OperatorCombo, operation);
        dialog.SetDlgItemText(Dlg::RightCombo, right);
        Press(dialog, Dlg::AddButton);
    }
    std::vector<std::string> Texts()
    {
        std::vector<std::string> texts;
        for (int row = 0; row < List().GetCount(); ++row)
            texts.push_back(List().GetText(row));
        return texts;
    }
    CListBox& List() { return Item<CListBox>(dialog, Dlg::ConditionList); }
    void AnswerNextDialog()
    {
        robot.Later([this] { robot.Key(VK_RETURN); });
    }

    Dlg dialog { nullptr };
};

TEST_F(CombinedDialog, TwoConditionsOnOneFormulaKeepTheirValuesAndDaysThroughAScheme)
{
    constexpr int day = 20261120;
    Item<CDateTimeCtrl>(dialog, Dlg::DatePicker).SetDate(day);
    Choose(IndicatorCondition, "MA");
    Pick(dialog, Dlg::LineCombo, ClosePrice);
    TypeFirstParameter("7");
    Add(OperatorAbove, "MA7");
    TypeFirstParameter("33");
    Add(OperatorAbove, "MA33");
    const std::vector<std::string> texts = Texts();
    ASSERT_EQ(texts.size(), 2u) << TakeMessage();
    EXPECT_TRUE(texts[0].starts_with("26-11-20 MA(7,10,") && texts[0].ends_with("):收盘价大于MA7")) << texts[0];

    IndexList both, either;
    for (const std::int16_t index : GatherBlockCodes(GetScreeningDomains(), MostCandidates, true)) {
        const auto bars = BarsOf(index, 0, day);
        const auto isAbove = [&](size_t length) {
            return bars.size() >= length && bars.back().close > static_cast<float>(Average(bars, bars.size() - 1, length));
        };
        if (isAbove(7) && isAbove(33))
            both.push_back(index);
        if (isAbove(7) || isAbove(33))
            either.push_back(index);
    }
    ASSERT_TRUE(!both.empty() && both != either);
    Press(dialog, Dlg::RunButton);
    EXPECT_EQ(GetBlockCodes(ConditionBlock), both);

    g_shell.messageBox = [](HWND, std::string_view, std::uint32_t type, std::string_view) { return type & MB_YESNO ? IDNO : IDOK; };
    Press(dialog, Dlg::AnyRadio);
    constexpr int weeks = 5;
    Pick(dialog, Dlg::PeriodCombo, weeks);
    for (const char* name : { "my1.czs", "my2.czs" }) {
        AnswerNextDialog();
        Press(dialog, Dlg::SaveButton);
        ASSERT_TRUE(files::Exists(market.UserFile(name)));
    }
    Press(dialog, Dlg::AllRadio);
    Pick(dialog, Dlg::PeriodCombo, DaySlot);
    Press(dialog, Dlg::DeleteButton);
    EXPECT_FALSE(dialog.GetDlgItem(Dlg::AnyRadio)->IsWindowEnabled());
    TypeFirstParameter("2");
    AnswerNextDialog();
    Press(dialog, Dlg::LoadButton);
    EXPECT_EQ(Texts(), texts);
    EXPECT_TRUE(dialog.IsDlgButtonChecked(Dlg::AnyRadio));
    EXPECT_EQ(Item<CComboBox>(dialog, Dlg::PeriodCombo).GetCurSel(), weeks);
    Pick(dialog, Dlg::PeriodCombo, DaySlot);
    Press(dialog, Dlg::RunButton);
    EXPECT_EQ(GetBlockCodes(ConditionBlock), either);

    files::Replace(market.UserFile("my1.czs"), "cut");
    AnswerNextDialog();
    Press(dialog, Dlg::LoadButton);
    EXPECT_EQ(Texts(), texts);
}

TEST_F(CombinedDialog, WhatAFormulaDrawsIsNoLineToCompare)
{
    ASSERT_GE(ImportFormula("[OWN]\r\nkind=indicator\r\nformula=\r\n    DRAWTEXT(C>O,L,'x');MARK:DRAWICON(C>O,L,1);UP:C>O;\r\n"), 0);
    NMHDR tabChange { dialog.GetDlgItem(Dlg::Tabs)->m_hWnd, Dlg::Tabs, TCN_SELCHANGE };
    dialog.SendMessage(WM_NOTIFY, Dlg::Tabs, reinterpret_cast<LPARAM>(&tabChange)); // lists the new one
    Choose(IndicatorCondition, "OWN");
    EXPECT_EQ(Item<CComboBox>(dialog, Dlg::LineCombo).GetCount(), 1);
    Add(OperatorEquals, "1");
    Press(dialog, Dlg::RunButton);
    IndexList risen;
    for (const std::int16_t index : GatherBlockCodes(GetScreeningDomains(), MostCandidates, true)) {
        if (const auto bars = BarsOf(index); bars.size() > 4 && bars.back().close > bars.back().open)
            risen.push_back(index);
    }
    EXPECT_EQ(GetBlockCodes(ConditionBlock), risen);
}

TEST_F(CombinedDialog, AParameterThatIsNewBesideTheOpenDialogHasItsOwnValue)
{
    ASSERT_GE(ImportFormula("[OWN]\r\nkind=condition\r\nparameter=N,5,1,60,1\r\nformula=\r\n    C>O;\r\n"), 0);
    NMHDR tabChange { dialog.GetDlgItem(Dlg::Tabs)->m_hWnd, Dlg::Tabs, TCN_SELCHANGE };
    dialog.SendMessage(WM_NOTIFY, Dlg::Tabs, reinterpret_cast<LPARAM>(&tabChange));
    Choose(FormulaCondition, "OWN");
    tag_INDEXINFO& formula = *g_formulas->GetIndexInfo(ConditionFormula, "OWN");
    formula.parameters[formula.parameterCount++] = formula.parameters[0];
    dialog.SendMessage(WM_UNIT_FORMULASCHANGED);
    Press(dialog, Dlg::AddButton);
    EXPECT_EQ(Texts(), std::vector<std::string> { "26-12-25 OWN (5,5)" });
}

TEST_F(CombinedDialog, WhatWasTypedStaysWhileAnotherFormulaIsRenamed)
{
    Choose(FormulaCondition, "RSI买入");
    TypeFirstParameter("9");
    g_formulas->GetIndexInfo(ConditionFormula, "KDJ买入")->name = "改名";
    dialog.SendMessage(WM_UNIT_FORMULASCHANGED);
    Press(dialog, Dlg::AddButton);
    EXPECT_EQ(Texts(), std::vector<std::string> { "26-12-25 RSI买入 (9,20)" });
}

TEST_F(CombinedDialog, OnlySoundConditionsComeIntoTheList)
{
    const std::string wrong = "条件设置有误，请在下面的条件设置中设置正确的值！";
    dialog.GetTree().SelectItem(dialog.GetTree().GetRootItem());
    Press(dialog, Dlg::AddButton);
    Press(dialog, Dlg::RunButton);
    EXPECT_EQ(TakeMessage(), "请设定选股条件!");

    dialog.GetTree().Choose({ FieldCondition, FieldTotalShares });
    EXPECT_EQ(Item<CComboBox>(dialog, Dlg::OperatorCombo).GetCount(), 6);
    for (const auto& [operation, right, message] : {
             std::tuple<ConditionOperator, const char*, std::string>(OperatorAbove, "5000", ""),
             { OperatorAbove, "5000", "添加的条件已有重复，请重新设置！" },
             { OperatorAbove, "", wrong },
             { OperatorAbove, "五千", wrong },
             { OperatorRankFirst, "10.5", wrong },
             { OperatorRankFirst, "10", "" },
         }) {
        Add(operation, right);
        EXPECT_EQ(TakeMessage(), message) << right;
    }
    Choose(IndicatorCondition, "MACD");
    Add(OperatorTurnsUp, "DEA");
    Choose(FormulaCondition, "RSI买入");
    Press(dialog, Dlg::AddButton);
    EXPECT_EQ(Texts(),
        (std::vector<std::string> {
            "26-12-25 总股本大于5000万股", "26-12-25 总股本排名前10", "26-12-25 MACD(12,26,9):DIF上拐", "26-12-25 RSI买入 (6,20)" }));

    tag_INDEXINFO& formula = *g_formulas->GetIndexInfo(FormulaCondition, "RSI买入");
    formula.status |= FaultyFormula; // the user has changed it since, in the formula manager
    Press(dialog, Dlg::RunButton);
    EXPECT_EQ(TakeMessage(), "有的条件公式不能通过编译,不能选股!");
    formula.status |= DeletedFormula;
    Press(dialog, Dlg::RunButton);
    EXPECT_EQ(TakeMessage(), "组合条件中有不存在的条件!");
    for (const int row : { 3, 2, 0 }) {
        List().SetCurSel(row);
        Press(dialog, Dlg::DeleteButton);
    }
    Press(dialog, Dlg::RunButton);
    EXPECT_EQ(GetBlockCodes(ConditionBlock).size(), 10u);
    EXPECT_TRUE(dialog.GetDlgItemText(Dlg::HitCount).starts_with("10/"));
}

TEST_F(CombinedDialog, OnANewDayConditionsOfTodayAreOfTheNewOne)
{
    dialog.GetTree().Choose({ FieldCondition, FieldTotalShares });
    Add(OperatorAbove, "5000");
    EXPECT_TRUE(dialog.CanStay());
    const auto beginDay = [this](int date) {
        SetHostToday(g_state.tradingDate = date);
        dialog.Renumber({});
    };
    beginDay(20261228);
    Add(OperatorRankFirst, "10");
    EXPECT_EQ(Texts(), (std::vector<std::string> { "26-12-28 总股本大于5000万股", "26-12-28 总股本排名前10" }));
    Press(dialog, Dlg::DeleteButton);

    auto& date = Item<CDateTimeCtrl>(dialog, Dlg::DatePicker);
    date.SetDate(20261225);
    Add(OperatorBelow, "9000");
    beginDay(20261229);
    EXPECT_EQ(Texts(), (std::vector<std::string> { "26-12-28 总股本大于5000万股", "26-12-25 总股本小于9000万股" })) << "days of his own";
    EXPECT_EQ(date.GetDate(), 20261225);
}

} // namespace
