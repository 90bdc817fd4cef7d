#include "tests/modules/formulacalc/Engine.h"

#include "platform/ui/Robot.h"
#include "tests/FullDisk.h"

namespace
{

class FormulaWindow : public testing::Test
{
protected:
    // Opens the window and works it; the answer is what the caller of the engine gets.
    int Open(int kind, int number, const std::function<void()>& work)
    {
        robot.Later([&] {
            dialog = CWnd::GetActiveWindow();
            ASSERT_TRUE(dialog);
            work();
            static_cast<CDialog*>(dialog)->EndDialog(IDCANCEL); // should it still be open
        });
        return engine.calc.PopupDlg(kind, number, 5);
    }
    void Press(int id) { robot.Click(*dialog->GetDlgItem(id)); }
    void Fill(int id, std::string_view text)
    {
        dialog->GetDlgItem(id)->SetFocus();
        robot.Key('A', CRobot::Control);
        robot.Type(text);
    }

    Engine engine;
    CRobot robot;
    CWnd* dialog = nullptr;
};

TEST_F(FormulaWindow, AFormulaIsWrittenCheckedAndComputed)
{
    std::string said;
    const int changed = Open(IndicatorFormula, 0, [&] {
        Press(153); // a new one
        Fill(101, "my");
        Fill(102, "我的均线");
        Fill(200, "n");
        Fill(201, "3");
        Fill(105, "20, 80,");
        Fill(121, "A:MA(C,N);B:A*M;");
        Press(150);
        said = dialog->GetDlgItemText(130);
        robot.Key('Z', CRobot::Control);
        EXPECT_NE(dialog->GetDlgItemText(121), "A:MA(C,N);B:A*M;");
        robot.Key('Y', CRobot::Control);
        EXPECT_EQ(dialog->GetDlgItemText(121), "A:MA(C,N);B:A*M;");
        robot.Later([&] { robot.Key('N', CRobot::Alt); }); // whether to keep it all the same: no
        Press(IDOK);
        Fill(121, "A:MA(C,N);B:A*2;");
        Press(IDOK);
    });
    EXPECT_EQ(said, "× 第1行第15列：\"M\"没有定义");
    EXPECT_NE(changed, 0);
    const tag_INDEXINFO* info = engine.calc.GetIndexInfo(IndicatorFormula, "MY");
    ASSERT_TRUE(info);
    EXPECT_EQ(info->name, "我的均线");
    EXPECT_EQ(info->parameters[0].values[5], 3);
    ASSERT_EQ(info->referenceCount, 2);
    EXPECT_EQ(info->references[1], 80);
    const auto bars = MakeBars(10);
    engine.Give(bars);
    EXPECT_NEAR(engine.Compute(IndicatorFormula, "MY")[1][2], (bars[0].close + bars[1].close + bars[2].close) * 2 / 3, 1e-4);
}

TEST_F(FormulaWindow, AFormulaThatTheDiskRefusedIsKeptByTheNextTry)
{
    const int changed = Open(ConditionFormula, -1, [&] {
        Fill(101, "MY");
        Fill(121, "X:C>O;");
        {
            const CFullDisk full;
            robot.Later([&] { robot.Key(VK_RETURN); }); // the failure is told
            Press(IDOK);
        }
        Press(IDOK);
    });
    EXPECT_NE(changed, 0);
    EXPECT_NE(files::Read(engine.folder / "formula.txt").value_or("").find("X:C>O;"), std::string::npos);
}

TEST_F(FormulaWindow, AFormulaThatAnotherProgramHasKeptMeanwhileIsNotReplaced)
{
    const std::string file = engine.folder / "formula.txt", other = "[MY]\r\nkind=condition\r\nnumber=501\r\nformula=\r\n    Y:C<O;\r\n";
    files::Replace(engine.folder / "first.txt", "[FIRST]\r\nkind=condition\r\nformula=\r\n    X:C;\r\n");
    engine.calc.ImportFormulas(engine.folder / "first.txt", {});
    Open(ConditionFormula, -1, [&] {
        Fill(101, "MY");
        Fill(121, "X:C>O;");
        files::Replace(file, files::Read(file).value_or("") + other);
        robot.Later([&] { robot.Key(VK_RETURN); }); // the failure is told
        Press(IDOK);
        Press(IDOK);
    });
    EXPECT_NE(files::Read(file).value_or("").find("Y:C<O;"), std::string::npos);
}

TEST_F(FormulaWindow, TheCheckTellsWhatTheLinesAreTakenFor)
{
    const struct
    {
        FormulaKind kind;
        const char* text;
        const char* said;
    } cases[] = {
        { IndicatorFormula, "A:C;B:O;", "测试通过！" },
        { SystemFormula, "EXITLONG:C<O;ENTERLONG:C>O;", "测试通过！多头买入：ENTERLONG，多头卖出：EXITLONG。" },
        { SystemFormula, "C>O;X:C<O;", "测试通过！多头买入：第1条输出线，多头卖出：X。" },
        { SystemFormula, "ENTERLONG:REFX(C,1)>C;", "测试通过！多头买入：ENTERLONG。注意：用到未来数据，历史信号在当时并不存在！" },
        { ConditionFormula, "X:C>O;", "测试通过！" },
        { ConditionFormula, "X:C>O;M:MA(C,5);", "测试通过！以\"X\"为选股条件。" },
    };
    for (const auto& one : cases) {
        Open(one.kind, -1, [&] {
            dialog->SetDlgItemText(121, one.text);
            Press(150);
            EXPECT_EQ(dialog->GetDlgItemText(130), one.said);
            dialog->SetDlgItemText(121, "");
        });
    }
}

TEST_F(FormulaWindow, WithoutItsFirstParameterAFormulaKeepsTheOthers)
{
    const std::string path = engine.folder / "own.txt";
    std::string text = "[OWN]\r\nkind=indicator\r\n";
    for (const char* name : { "A", "B", "D", "E" })
        text += std::string("parameter=") + name + ",5,1,100,1\r\n";
    text += "parameter=F,5,1,1234567,1\r\n";
    ASSERT_TRUE(files::Replace(path, text + "formula=\r\n    X:MA(C,F);\r\n"));
    int kind = 0, number = -1;
    ASSERT_EQ(engine.calc.AutoImportExport(0, path, kind, number), 1);
    constexpr int weeks = 6;
    engine.calc.GetIndexInfo(kind, number)->parameters[1].values[weeks] = 7;
    std::string renamed;
    engine.calc.onChanged = [&](const tag_INDEXINFO& before, const tag_INDEXINFO& after) { renamed = before.code + " " + after.code; };
    Open(kind, number, [&] {
        Fill(101, "MINE");
        dialog->SetDlgItemText(200, "");
        Fill(211, "500"); // beyond the maximum
        Press(150);
        EXPECT_EQ(dialog->GetDlgItemText(201), "100");
        Press(IDOK);
    });
    const tag_INDEXINFO* info = engine.calc.GetIndexInfo(kind, number);
    ASSERT_EQ(info->parameterCount, 4);
    EXPECT_EQ(info->parameters[3].name, "F");
    EXPECT_EQ(info->parameters[3].maximum, 1234567);
    EXPECT_EQ(info->parameters[0].name, "B");
    EXPECT_EQ(info->parameters[0].values[weeks], 7);
    EXPECT_EQ(renamed, "OWN MINE");
}

TEST_F(FormulaWindow, ACopyIsDescribedAsItsOriginalUntilItComputesSomethingElse)
{
    Open(ConditionFormula, 0, [&] {
        Press(152); // copies it
        Fill(101, "MY");
        Press(IDOK);
    });
    const std::string original = engine.calc.GetIndexInfo(ConditionFormula, 0)->formText;
    const int copy = engine.calc.GetIndexNo(ConditionFormula, "MY");
    ASSERT_GE(copy, 0);
    EXPECT_EQ(engine.calc.GetIndexInfo(ConditionFormula, copy)->formText, original);

    Open(ConditionFormula, copy, [&] {
        Fill(121, "X:C<MA(C,SHORT);");
        Press(IDOK);
    });
    EXPECT_EQ(engine.calc.GetIndexInfo(ConditionFormula, copy)->formText, "SHORT：Param#1\r\nLONG：Param#2\r\nMID：Param#3");
}

TEST_F(FormulaWindow, ANewStandardValueCountsInAllPeriodsWhoseValueNobodyHasChanged)
{
    constexpr int days = 5, weeks = 6;
    Open(IndicatorFormula, -1, [&] {
        Fill(101, "MY");
        Fill(121, "A:MA(C,N);");
        Fill(200, "N");
        Press(150); // before there is a standard value
        Fill(201, "20");
        Press(IDOK);
    });
    tag_INDEXINFO* info = engine.calc.GetIndexInfo(IndicatorFormula, "MY");
    ASSERT_TRUE(info);
    for (const float value : info->parameters[0].values)
        EXPECT_EQ(value, 20);

    info->parameters[0].values[weeks] = 7;
    Open(IndicatorFormula, info->number, [&] {
        Fill(201, "30");
        Fill(205, "25");
        Press(IDOK);
    });
    const auto& values = engine.calc.GetIndexInfo(IndicatorFormula, "MY")->parameters[0].values;
    EXPECT_EQ(values[days], 25);
    EXPECT_EQ(values[weeks], 7);
    EXPECT_EQ(values[weeks + 1], 30);
}

TEST_F(FormulaWindow, WhatIsTypedTakesThePlaceOfOneValueAfterTheOtherAndLettersAreRefused)
{
    Open(IndicatorFormula, 0, [&] {
        robot.Type("8");
        robot.Key(VK_TAB);
        robot.Type("a1b5.5天\n");
    });
    const tag_INDEXINFO* info = engine.calc.GetIndexInfo(IndicatorFormula, "MACD");
    EXPECT_EQ(info->parameters[0].values[5], 8);
    EXPECT_EQ(info->parameters[1].values[5], 15.5f);
}

TEST_F(FormulaWindow, OfAShippedFormulaOnlyTheValuesChange)
{
    EXPECT_EQ(Open(IndicatorFormula, 0, [&] { Press(IDOK); }), 0) << "nothing changed";
    const int changed = Open(IndicatorFormula, 0, [&] {
        for (int id : { 101, 102, 121, 201, 211 }) {
            const std::string before = dialog->GetDlgItemText(id);
            Fill(id, "3");
            EXPECT_EQ(dialog->GetDlgItemText(id), before) << id;
        }
        Fill(205, "8");
        Fill(215, "1000"); // beyond the maximum
        Press(IDOK);
    });
    EXPECT_NE(changed, 0);
    const tag_INDEXINFO* info = engine.calc.GetIndexInfo(IndicatorFormula, "MACD");
    EXPECT_EQ(info->parameters[0].values[5], 8);
    EXPECT_EQ(info->parameters[1].values[5], 200);
    EXPECT_EQ(info->parameters[0].values[0], 12);
    EXPECT_EQ(info->lineCount, 3);
}

} // namespace
