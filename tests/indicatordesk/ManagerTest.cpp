// The real library file, called by the report module's container.

#include "indicatordesk/IndicatorDesk.h"
#include "modules/reportkit/DeskWnd.h"
#include "modules/reportkit/ScriptIndicators.h"
#include "platform/base/Text.h"
#include "platform/ui/Robot.h"
#include "tests/FullDisk.h"
#include "tests/TemporaryFolder.h"

#include <gtest/gtest.h>

#include <deque>

namespace
{

constexpr int ReportDialog = 21043;
using enum CIndicatorDesk::Control;

// Reads every question and report, and answers as planned; else with OK.
class CAnswers : public CWnd
{
public:
    CAnswers()
    {
        Create("CAnswers", {}, WS_POPUP, {}, nullptr, 0);
        SetTimer(1, 5);
    }
    LRESULT WindowProc(std::uint32_t message, WPARAM wParam, LPARAM lParam) override
    {
        auto* dialog = message == WM_TIMER ? dynamic_cast<CDialog*>(GetActiveWindow()) : nullptr;
        if (dialog && dialog->m_hWnd != m_answered && (dialog->GetTemplateId() == 0 || dialog->GetTemplateId() == ReportDialog)) {
            for (CWnd* child = dialog->GetFirstChild(); child; child = child->GetNextSibling())
                heard += child->GetClassName() == "Button" ? "" : child->GetWindowText();
            m_answered = dialog->m_hWnd;
            dialog->EndDialog(planned.empty() ? IDOK : planned.front());
            if (!planned.empty())
                planned.pop_front();
        }
        return CWnd::WindowProc(message, wParam, lParam);
    }
    std::deque<int> planned;
    std::string heard;

private:
    HWND m_answered = 0;
};

class Manager : public testing::Test
{
protected:
    void Work(const std::function<void()>& work)
    {
        robot.Later([&] {
            dialog = dynamic_cast<CDialog*>(CWnd::GetActiveWindow());
            ASSERT_TRUE(dialog);
            work();
            dialog->EndDialog(IDCANCEL);
        });
        container->Manage(answers);
    }
    std::string Press(int button, std::deque<int> planned = {}) // all that was said
    {
        answers.planned = std::move(planned);
        dialog->SendMessage(WM_COMMAND, button);
        return std::exchange(answers.heard, {});
    }
    std::string Save(const std::string& name, const std::string& formula, std::deque<int> planned = {})
    {
        dialog->SetDlgItemText(NameEdit, name);
        dialog->SetDlgItemText(Editor, formula);
        static_cast<CComboBox*>(dialog->GetDlgItem(DataTypeList))->SetCurSel(IndexBase::Floating);
        return Press(SaveButton, std::move(planned));
    }
    CTreeCtrl& Tree(int list) { return *static_cast<CTreeCtrl*>(dialog->GetDlgItem(list)->GetFirstChild()); }
    std::string Listed(int list, HTREEITEM folder = nullptr)
    {
        std::string names;
        CTreeCtrl& tree = Tree(list);
        for (HTREEITEM item = folder ? tree.GetChildItem(folder) : tree.GetRootItem(); item; item = tree.GetNextSiblingItem(item))
            names += tree.GetItemText(item) + (tree.GetChildItem(item) ? "(" + Listed(list, item) + ")" : ",");
        return names;
    }
    void OpenOwn(int row)
    {
        Tree(UserList).SetFocus();
        robot.Key(VK_END);
        robot.Key(VK_HOME);
        while (row-- > 0)
            robot.Key(VK_DOWN);
        robot.Key(VK_RETURN);
        robot.Rest();
    }
    std::string ValueOf(const std::string& name)
    {
        FigureSource share;
        const float last = 10.5f, shares = 4;
        std::memcpy(reinterpret_cast<char*>(&share.quote) + figures[0].offset, &last, sizeof last);
        std::memcpy(share.finance.data() + figures[1].offset, &shares, sizeof shares);
        return std::make_shared<CScriptIndicators>(folder / "scripts", figures)->Evaluate(name, { &share, 1 }).at(0).text;
    }

    CRobot robot;
    CAnswers answers;
    CTemporaryFolder folder;
    const std::vector<DeskIndex> figures { { "行情", "现价", DeskIndex::QuoteRecord, 20 },
        { "财务\\股本", "流通股", DeskIndex::FinanceRecord, 48 } };
    std::shared_ptr<CScriptIndicators> container = std::make_shared<CScriptIndicators>(folder / "scripts", figures);
    CDialog* dialog = nullptr;
};

} // namespace

TEST_F(Manager, WritesChecksSavesRenamesAndDeletes)
{
    Work([&] {
        EXPECT_EQ(Press(SaveButton), "指标名不能为空");
        EXPECT_NE(Save("市值", "a = 1\nreturn {现价_1} *").find("SyntaxError: invalid syntax (line 2)"), std::string::npos);
        EXPECT_NE(Save("市值", "return {没有_1}").find("没有这个指标: 没有"), std::string::npos);
        for (const char* formula : { "return {现价}*2", "return {1:5,2:6}[1]" })
            EXPECT_NE(Save("市值", formula).find("引用应写成{指标名_序号}: {"), std::string::npos) << text::ToUtf8(formula);
        EXPECT_EQ(Save("市值", "# 乗 ends in a backslash\nreturn {流通股_1} * 100 - {现价_1}"), "");
        EXPECT_EQ(Press(CheckButton), "表达式编译通过");
        EXPECT_EQ(ValueOf("市值"), "389.50");

        EXPECT_TRUE(Save("Half", "return {市值_1} / 2", { IDYES }).starts_with("你已重新命名了指标名"));
        EXPECT_EQ(ValueOf("Half"), "194.75");
        Save("Third", "return {市值_1} // 3", { IDNO });
        EXPECT_EQ(Listed(UserList), "市值,Third,");
        EXPECT_EQ(Listed(IndicatorList), "我的指标(市值,Third,)即时行情(现价,)财务(股本(流通股,))");
        EXPECT_EQ(ValueOf("Half"), "--");

        Press(NewButton);
        EXPECT_EQ(Save("THIRD", "return 1"), "新指标的指标名与现有指标名冲突，请修改.");
        answers.planned = { IDNO };
        OpenOwn(1);
        EXPECT_EQ(dialog->GetDlgItemText(Editor), "return {市值_1} // 3");
        answers.heard.clear();
        EXPECT_EQ(Press(DeleteButton, { IDNO }), "是否确定删除");
        EXPECT_EQ(Press(SaveButton), ""); // it is still the loaded one
        Press(DeleteButton, { IDYES });
        EXPECT_EQ(Listed(UserList), "市值,");
    });
    EXPECT_EQ(files::Find(folder / "scripts\\*.py").size(), 1u);
    EXPECT_EQ(ValueOf("市值"), "389.50");
}

TEST_F(Manager, FormulasFollowAnIndicatorThatIsRenamedAndAreNamedBeforeItIsDeleted)
{
    Work([&] {
        Save("甲", "return {现价_1}");
        Press(NewButton);
        Save("乙", "return {甲_1} + {现价_1} * {甲_2}");
        OpenOwn(0);
        EXPECT_TRUE(Save("丙", "return {现价_1} * 2", { IDNO }).starts_with("你已重新命名了指标名"));
        EXPECT_EQ(ValueOf("乙"), "241.50");
        OpenOwn(1);
        EXPECT_EQ(dialog->GetDlgItemText(Editor), "return {丙_1} + {现价_1} * {丙_2}");
        OpenOwn(0);
        EXPECT_EQ(Press(DeleteButton, { IDNO }), "是否确定删除\r\n引用它的指标将不再有数值: 乙");
    });
}

TEST_F(Manager, DeletesTheIndicatorThatItShows)
{
    Work([&] {
        Save("A", "return 1");
        Press(NewButton);
        Save("B", "return 2");
        OpenOwn(0);
        Save("C", "return 3", { IDYES });
        Press(DeleteButton, { IDYES });
        EXPECT_EQ(Listed(UserList), "A,B,");

        OpenOwn(1);
        Press(NewButton);
        EXPECT_EQ(Press(DeleteButton), "");
        EXPECT_EQ(Listed(UserList), "A,B,");
    });
}

TEST_F(Manager, AnIndicatorSavedFromTheDesksPageIsItsColumnAlsoNextTime)
{
    files::Replace(folder / "quotes.ini", "[行情]\r\n现价=102,20,price\r\n");
    const CMarketReader market;
    for (const bool isFirstTime : { true, false }) {
        CDeskFigures desk;
        CDeskWnd page(desk, market, nullptr);
        ASSERT_TRUE(page.Open(WS_POPUP | WS_VISIBLE, CRect(0, 0, 700, 300), nullptr, 0));
        ASSERT_TRUE(page.Load(folder / "quotes.ini", "", folder / "own.ini", "", folder / "scheme.ini"));
        if (isFirstTime) {
            robot.Later([&] {
                dialog = dynamic_cast<CDialog*>(CWnd::GetActiveWindow());
                EXPECT_EQ(Save("答案", "return 6 * 7"), "");
                Press(ExitButton);
            });
            robot.Click(*page.GetDlgItem(DeskManageButton));
        }
        auto& grid = *static_cast<CValueGrid*>(page.GetDlgItem(3));
        grid.SetInstruments({ MarketInstrument {} }, market);
        EXPECT_EQ(grid.GetItemText(0, 3), "42.00");
    }
}

TEST_F(Manager, ThePageAndItsDeskMayBeDeletedBehindIt)
{
    files::Replace(folder / "quotes.ini", "[行情]\r\n现价=102,20,price\r\n");
    const CMarketReader market;
    CWnd program;
    program.Create("Program", {}, WS_POPUP | WS_VISIBLE, CRect(0, 0, 700, 300), nullptr, 0);
    auto desk = std::make_unique<CDeskFigures>();
    auto page = std::make_unique<CDeskWnd>(*desk, market, nullptr);
    ASSERT_TRUE(page->Open(WS_CHILD | WS_VISIBLE, CRect(0, 0, 700, 300), &program, 0));
    ASSERT_TRUE(page->Load(folder / "quotes.ini", "", folder / "own.ini", "", folder / "scheme.ini"));
    robot.Later([&] {
        dialog = dynamic_cast<CDialog*>(CWnd::GetActiveWindow());
        page.reset();
        desk.reset();
        EXPECT_EQ(Save("答案", "return 6 * 7"), "");
        Press(ExitButton);
    });
    robot.Click(*page->GetDlgItem(DeskManageButton));
    EXPECT_FALSE(page);
}

TEST_F(Manager, APickTakesThePlaceOfTheTypedLettersAndOfNothingElse)
{
    Work([&] {
        CWnd& editor = *dialog->GetDlgItem(Editor);
        editor.SetFocus();
        robot.Type("1+xj");
        robot.Key(VK_RETURN);
        robot.Type("*xj");
        robot.Key(VK_RETURN);
        EXPECT_EQ(editor.GetWindowText(), "1+{现价_1}*{现价_2}");
        EXPECT_EQ(Tree(IndicatorList).GetItemText(Tree(IndicatorList).GetSelectedItem()), "现价");

        robot.Type("#xj");
        robot.Key(VK_RETURN);
        EXPECT_EQ(editor.GetWindowText(), "1+{现价_1}*{现价_2}#xj\n");
        for (int i = 0; i < 4; ++i)
            robot.Key(VK_BACK);

        robot.Type("+lt");
        editor.SendMessage(SCI_GOTOPOS, 2);
        dialog->GetDlgItem(SearchEdit)->SetFocus();
        robot.Type("ltg");
        robot.Key(VK_RETURN);
        EXPECT_EQ(editor.GetWindowText(), "1+{流通股_1}{现价_1}*{现价_2}+lt");
        EXPECT_EQ(dialog->GetDlgItemText(SearchEdit), "");

        dialog->GetDlgItem(NameEdit)->SetFocus();
        robot.Key(VK_ESCAPE);
        EXPECT_EQ(answers.heard, "");
        EXPECT_EQ(Press(IDCANCEL, { IDYES }), "指标已经改变,是否保存?指标名不能为空");
    });
}

TEST_F(Manager, ACutScriptOrAFullDiskCostsNoOtherIndicator)
{
    Work([&] {
        Save("甲", "return 1");
        Save("乙", "return 2", { IDYES });
        files::Replace(
            folder / "scripts\\" + static_cast<UsrIndex*>(container->Find("甲"))->scriptName + ".py", "#BEGIN_PSEUDOCODE\r\n#ret");
        OpenOwn(0);
        EXPECT_EQ(std::exchange(answers.heard, {}), "甲: 脚本文件不完整");
        EXPECT_EQ(dialog->GetDlgItemText(NameEdit) + dialog->GetDlgItemText(Editor), "乙return 2");

        Save("现价", "return 3", { IDNO }); // the container refuses this name
        std::string said;
        {
            const CFullDisk full;
            said = Save("丙", "return 3");
        }
        EXPECT_NE(said, "");
        EXPECT_EQ(Listed(UserList), "甲,乙,");
    });
    EXPECT_EQ(ValueOf("甲") + ValueOf("乙"), "--2.00");
}

TEST_F(Manager, AFormulaThatNeverGivesAValueIsRefusedWithTheReason)
{
    Work([&] {
        for (const auto& [formula, reason] : { std::pair { "return {现价_1} + {流通股_1} * prize", "prize" },
                 { "return math.sqr({现价_1})", "sqr" }, { "while True: pass", "超时" } })
            EXPECT_NE(Save("甲", formula).find(reason), std::string::npos) << reason;
        EXPECT_EQ(Listed(UserList), "");
        EXPECT_EQ(Save("甲", "return math.sqrt({现价_1} - 10.25)"), "") << "it fails for small prices alone";
    });
    EXPECT_EQ(ValueOf("甲"), "0.50");
}

// It passes the check, and never ends where there is no price.
TEST_F(Manager, ThePageTellsOfAFormulaThatWasStoppedAndTriesItAnewWithTheNextList)
{
    files::Replace(folder / "quotes.ini", "[行情]\r\n现价=102,20,price\r\n");
    const CMarketReader market;
    CDeskFigures desk;
    CDeskWnd page(desk, market, nullptr);
    ASSERT_TRUE(page.Open(WS_POPUP | WS_VISIBLE, CRect(0, 0, 700, 300), nullptr, 0));
    ASSERT_TRUE(page.Load(folder / "quotes.ini", "", folder / "own.ini", "", folder / "scheme.ini"));
    robot.Later([&] {
        dialog = dynamic_cast<CDialog*>(CWnd::GetActiveWindow());
        EXPECT_EQ(Save("甲", "while {现价_1} is None: pass\nreturn 1"), "");
        Press(ExitButton);
    });
    robot.Click(*page.GetDlgItem(DeskManageButton));

    auto& grid = *static_cast<CValueGrid*>(page.GetDlgItem(DeskTable));
    for (const bool isNextList : { false, true }) {
        constexpr int lists = 1;
        if (isNextList)
            page.SendMessage(WM_COMMAND, MAKEWPARAM(lists, CBN_SELCHANGE), page.GetDlgItem(lists)->m_hWnd);
        grid.SetInstruments({ MarketInstrument {} }, market);
        for (const char* told : { "以下指标没有取得数值:\n甲: 脚本运行超时或异常结束,已被终止", "" }) {
            page.SendMessage(WM_TIMER, 1);
            EXPECT_EQ(std::exchange(answers.heard, {}), told);
        }
    }
}

TEST_F(Manager, IndicatorsThatFailOrNeedEachOtherShowNoValue)
{
    Work([&] {
        Save("甲", "return 1 / ({现价_1} - 10.5)");
        EXPECT_EQ(ValueOf("甲"), "--");
        Save("乙", "return {甲_1}", { IDYES });
        OpenOwn(0);
        EXPECT_EQ(Save("甲", "return {乙_1}"), "");
    });
    EXPECT_EQ(ValueOf("甲"), "--");
}
