#include "qzvframe/fund/MultiIndexCal.h"
#include "tests/FullDisk.h"
#include "tests/qzvframe/fund/FundWindow.h"

#include <gtest/gtest.h>

namespace
{

constexpr int ErrorDialog = 2723;
enum DataType { Floating, Date, Integer, Text };

class UserIndicators : public FundWindowTest
{
protected:
    UserIndicators() : FundWindowTest(ErrorDialog) {}

    template <typename Work>
    void InCalculator(Work work)
    {
        window->InDialog([&] { window->Press(CommandManageIndicators); },
            [&](CDialog& dialog) {
                work(dialog, *FindInside<CScintillaWnd>(dialog));
                dialog.EndDialog(IDCANCEL);
            });
    }

    // What the dialog said.
    std::string Define(const char* name, const char* formula, DataType type = Floating)
    {
        InCalculator([&](CDialog& dialog, CScintillaWnd& editor) {
            dialog.SetDlgItemText(NameEditId, name);
            dialog.SetDlgItemText(AliasEditId, "别名");
            FindInside<CComboBox>(dialog)->SetCurSel(type);
            editor.SetText(formula);
            dialog.SendMessage(WM_COMMAND, IDOK);
        });
        return notices.Take();
    }

    UserIndicatorList& List() { return window->Get<CIndexWnd>().GetUserIndicators(); }
    size_t ScriptCount() const { return files::Find(data.UserFile("adv_user\\script\\*.py")).size(); }
};

} // namespace

TEST(ScriptFile, KeepsTheFormulaAboveItsFunction)
{
    EXPECT_EQ(BuildScriptText("return {A}+{ B }+{A}", "f"),
        "#BEGIN_PSEUDOCODE\r\n#return {A}+{ B }+{A}\r\n#END_PSEUDOCODE\r\n\r\n"
        "import time,math\r\ndef f(param1,param2,param3):\r\n\treturn param1+param2+param1");
    for (const char* formula : { "x = {A} # half\n\nif x:\n\treturn x\n", "END_PSEUDOCODE\nreturn {A}" })
        EXPECT_EQ(ReadFormula(BuildScriptText(formula, "f")), formula);
    const char* savedByAnotherEditor = "#BEGIN_PSEUDOCODE\r\n#x = {A}\r\n#return x\r\n#END_PSEUDOCODE\r\nimport time,math\r\n";
    EXPECT_EQ(ReadFormula(savedByAnotherEditor), "x = {A}\nreturn x");
    EXPECT_EQ(ReadFormula(BuildFunctionText("f", {}, "return 1")), std::nullopt);
    EXPECT_EQ(FindReferences("{\x81{}+{\x81}}"), (std::vector<std::string> { "\x81{", "\x81}" })); // braces as second bytes
}

TEST_F(UserIndicators, TheRowComparesTheResultOfTheFormula)
{
    EXPECT_EQ(Define("差", "return {费用}-{收入}+{费用}", Integer), "");
    EXPECT_EQ(Define("比", "x = {收入}\nreturn x/{费用}", Text), "");
    Reopen();
    window->Add("差");
    window->Add("比", "大于", "5");
    window->Add("规模", "小于", "5");
    EXPECT_EQ(window->Conditions().GetItemText(1, ParameterColumn), "2026三季;2026三季;");
    EXPECT_EQ(window->Fetch(), "甲 - -26 15.0; 乙 4.0000 -8 -; 丙 - -6 -"); // 乙 divides by zero
    window->Expression().SetWindowText("#2 or #3");
    EXPECT_EQ(window->Fetch(), "甲 - -26 15.0; 乙 4.0000 -8 -");
    EXPECT_EQ(notices.Take(), "");
}

TEST_F(UserIndicators, ADateWithoutFiguresGivesTheDayBefore)
{
    ASSERT_EQ(Define("两倍", "return {净值}*2"), "");
    Reopen();
    ASSERT_TRUE(window->robot.WaitUntil([&] { return window->Get<CDefaultParameterBar>().GetDate() == "20261201"; }));
    window->Add("两倍", "大于", "0");
    window->EditParameters(1, { { 1, "2026-12-06" } }); // a Sunday
    EXPECT_EQ(window->Fetch(), "甲 3.000000; 乙 1.000000");
    EXPECT_EQ(window->Conditions().GetItemText(1, ParameterColumn), "2026-12-01;");
}

TEST_F(UserIndicators, AreTriedWithValuesThatFundsMayHave)
{
    for (const char* formula : { "return 1/math.sqrt({收入}-{费用})", "return 1/math.sqrt({费用}-{收入})",
             "return 2027-time.strptime(str({成立}),'%Y%m%d').tm_year", "return 1/({成立}-20010101+{收入}-{费用})" })
        EXPECT_EQ(Define(std::to_string(ScriptCount()).c_str(), formula), "") << text::ToUtf8(formula);
}

TEST_F(UserIndicators, DatesHaveNoDecimals)
{
    Define("日", "return {成立}", Date);
    Define("字", "return {成立}", Text);
    window->Add("日", "大于", "2005-01-01");
    window->Add("字");
    EXPECT_EQ(window->Fetch(), "甲 - 20010101; 乙 - 20050101; 丙 20090101 20090101");
}

TEST_F(UserIndicators, AFundThatLacksANumberOfTheFormulaHasNoValue)
{
    EXPECT_EQ(Define("差", "return {规模}-{费用}", Integer), "");
    EXPECT_EQ(Define("字", "return len({公司})+{规模}", Integer), "");
    window->Add("差");
    window->Add("字");
    window->Add("费用");
    EXPECT_EQ(window->Fetch(), "甲 2 8 12; 乙 0 4 4; 丙 3 - -"); // 乙 has no company, 丙 no size
}

TEST_F(UserIndicators, AFormulaReckonsWithAFigureThatIsReallyZero)
{
    data.WriteTable(120201000, "T001\tT002\tT004\tT005\n01\t20260930\t0\t2\n02\t20260930\t\t0");
    Define("和", "return {收入}+{费用}", Integer);
    window->Add("和");
    EXPECT_EQ(window->Fetch(), "甲 2"); // 乙 has no income
}

TEST_F(UserIndicators, TheirScriptsLieWhereTheFileSays)
{
    Define("一", "return {收入}");
    const std::string name = List().Find("一")->CodeFile;
    window.reset();
    const auto pathIn = [&](const char* folder) { return data.UserFile("adv_user\\" + std::string(folder) + name + ".py"); };
    files::Replace(pathIn(""), *files::Read(pathIn("script\\")));
    files::Delete(pathIn("script\\"));
    ini::SetText(JJUserIndexPath, "MAIN", "脚本路径", "");
    Reopen();
    EXPECT_TRUE(List().Find("一")) << "beside the file itself";
}

TEST_F(UserIndicators, FaultyOnesAreRefusedWithTheReason)
{
    ASSERT_EQ(Define("有", "return {收入}/({规模}-{费用})"), "");
    const struct
    {
        const char *name, *formula, *said;
    } cases[] = {
        { " ", "return {收入}", "不能为空" },
        { "a{", "return {收入}", "'{'" },
        { "a$b", "return {收入}", "'$'" },
        { "有", "return {收入}", "自定义指标重名" },
        { "收入", "return {收入}", "原始指标同名" },
        { "a", "return 1", "没有引用" },
        { "a", "return {没有}", "未定义指标" },
        { "a", "return {收入}+", "SyntaxError" },
        { "a", "x = {收入}\nreturn x+\n# 完", "(line 2)" },
        { "a", "x = {收入}\nreturn x/0", "division by zero (line 2)" },
    };
    for (const auto& one : cases)
        EXPECT_NE(Define(one.name, one.formula).find(one.said), std::string::npos) << text::ToUtf8(one.said);
    EXPECT_EQ(List().GetAll().size(), 1u);
    EXPECT_EQ(ScriptCount(), 1u);
}

TEST_F(UserIndicators, AScriptThatFailsLeavesItsOwnColumnEmpty)
{
    for (const char* name : { "坏", "无", "好" })
        Define(name, "return {费用}", Integer);
    Define("久", "while {费用} == 3:\n  pass\nreturn 1", Integer);
    files::Replace(List().ScriptPath(List().Find("坏")->CodeFile), "def (");
    files::Delete(List().ScriptPath(List().Find("无")->CodeFile));
    for (const char* name : { "坏", "无", "久", "好" })
        window->Add(name);

    EXPECT_EQ(window->Fetch(), "甲 - - - 2; 乙 - - - 0; 丙 - - - 3");
    const std::string said = notices.Take();
    for (const char* name : { "坏: ", "无: ", "久: " })
        EXPECT_NE(said.find(name), std::string::npos) << text::ToUtf8(said);
}

TEST_F(UserIndicators, ReferencesComeFromTheTreeAndFromTypedLetters)
{
    InCalculator([&](CDialog& dialog, CScintillaWnd& editor) {
        window->robot.Type("return sr");
        window->robot.Key(VK_RETURN);
        window->robot.Type("/");
        window->Activate(*FindInside<TListTree>(dialog, SystemTreeId), "费用");
        window->robot.Type("+");
        dialog.GetDlgItem(PinyinEditId)->SetFocus();
        window->robot.Type("gm");
        window->robot.Key(VK_RETURN);
        window->Activate(*FindInside<TListTree>(dialog, SystemTreeId), "费用");
        EXPECT_EQ(notices.Take(), "该指标已添加!");
        EXPECT_EQ(editor.GetText(), "return {收入}/{费用}+{规模}");

        dialog.SendMessage(WM_COMMAND, CommandCheckSyntax);
        EXPECT_EQ(notices.Take(), "表达式编译通过");
    });
    Reopen();
    EXPECT_EQ(ScriptCount(), 0u);
}

TEST_F(UserIndicators, TwoWindowsShareOneListAndADeletedOneTakesItsCondition)
{
    Define("旧", "return {收入}");
    CFundWindow other;
    other.Add("旧");
    window->frame.SetActiveWindow();
    Define("新", "return {费用}");
    InCalculator([&](CDialog& dialog, CScintillaWnd& editor) {
        window->Activate(*FindInside<TListTree>(dialog, UserTreeId), "新");
        dialog.SendMessage(WM_COMMAND, CommandNewIndicator);
        dialog.SendMessage(WM_COMMAND, CommandDeleteIndicator);
        EXPECT_EQ(notices.Take(), "请选中指标");
        window->Activate(*FindInside<TListTree>(dialog, UserTreeId), "旧");
        EXPECT_EQ(editor.GetText(), "return {收入}");
        dialog.SendMessage(WM_COMMAND, CommandDeleteIndicator);
    });
    window.reset();

    EXPECT_EQ(other.Conditions().GetRowCount(), 1);
    EXPECT_FALSE(FindItem(other.Get<TListTree>(IndicatorTreeId), "旧"));
    EXPECT_TRUE(FindItem(other.Get<TListTree>(IndicatorTreeId), "新"));
    EXPECT_EQ(ini::Sections(JJUserIndexPath).size(), 2u);
}

TEST_F(UserIndicators, DeletingOneAsksAndNamesItsTemplatesWhichThenSayWhatTheyLack)
{
    Define("旧", "return {收入}");
    CBoardTemplates(JJUserTemplatePath, BoardKind::Fund).Add({ .name = "我的方案", .keys = { "规模" }, .userKeys = { "旧" } });
    Reopen();
    InCalculator([&](CDialog& dialog, CScintillaWnd&) {
        window->Activate(*FindInside<TListTree>(dialog, UserTreeId), "旧");
        dialog.SendMessage(WM_COMMAND, CommandDeleteIndicator);
    });
    const std::string question = notices.Take();
    EXPECT_TRUE(text::Find(question, "要删除指标旧吗") != question.npos && text::Find(question, "我的方案") != question.npos)
        << text::ToUtf8(question);

    window->Get<CIndexWnd>().SendMessage(WM_COMMAND, CommandTemplatesTab);
    window->Activate(window->Get<TListTree>(TemplateTreeId), "我的方案");
    EXPECT_EQ(window->Conditions().GetRowCount(), 2);
    EXPECT_TRUE(notices.Take().ends_with("\n旧"));
}

TEST_F(UserIndicators, AnotherTerminalKeepsWhatThisOneAdded)
{
    Define("一", "return {收入}");
    {
        UserIndicatorList otherTerminal(JJUserIndexPath);
        Define("二", "return {费用}");
        otherTerminal.Remove("一");
    }
    Reopen();
    EXPECT_TRUE(!List().Find("一") && List().Find("二"));
}

TEST_F(UserIndicators, NothingOfTheUsersIsLostWithADamagedFile)
{
    Define("一", "return {收入}");
    Define("二", "return {费用}");
    const std::string first = List().ScriptPath(List().Find("一")->CodeFile);
    const std::string second = List().ScriptPath(List().Find("二")->CodeFile);
    const std::string foreign = List().ScriptPath("mine");
    window.reset();
    files::Replace(foreign, "print(1)");
    ini::SetText(JJUserIndexPath, "指标1", "指标引用个数", "9");
    const std::string whole = *files::Read(JJUserIndexPath);
    files::Replace(JJUserIndexPath, whole.substr(0, whole.size() - 20));

    Reopen();
    EXPECT_TRUE(List().GetAll().empty());
    Define("三", "return {规模}");
    bool isRemoved = false;
    {
        const CFullDisk full;
        isRemoved = List().Remove("三");
    }
    EXPECT_FALSE(isRemoved);
    window.reset();
    EXPECT_TRUE(files::Exists(first) && files::Exists(second + ".bad") && files::Exists(foreign));

    ini::SetText(JJUserIndexPath, "指标2", "指标引用个数", "1");
    Reopen();
    EXPECT_TRUE(List().Find("一") && List().Find("三"));
}
