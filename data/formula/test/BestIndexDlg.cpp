/*
 * Searches the parameters of each checked trade system for the combination that scores best on one
 * instrument. OnOK checks the input, refills the list, adds up the tests and hands RunTest one
 * step per system. ExploreSystem runs all combinations of its system over the same bars and writes
 * the winner into that system's row. Rows are tied to systems by the formula number in their item
 * data, not by position. The total in OnOK and m_testsDone must count by the same rule, or the
 * progress shown won't end at the total.
 */
#include "data/formula/test/BestIndexDlg.h"

#include "data/formula/test/Exploration.h"
#include "data/formula/test/TestLists.h"
#include "data/pages/ViewList.h"
#include "data/store/RefreshChecks.h"
#include "modules/formulacalc/CalcInterface.h"

namespace
{

constexpr int MostSystems = 50;
constexpr int InstrumentWithoutPage = 14;
constexpr int QuotesHoldSeconds = 600;
constexpr TestColumn Columns[] = { { "指标名称", 80 }, { "目标收益(%)", 80 }, { "盈利交易", 70 }, { "亏损交易", 70 }, { "指标参数", 100 } };

} // namespace

BEGIN_MESSAGE_MAP(CBestIndexDlg, CTestDlg)
    ON_BN_CLICKED(SelectAllButton, OnSelectAll)
    ON_CBN_SELCHANGE(PeriodCombo, OnPeriodChanged)
    ON_BN_CLICKED(AllDataRadio, OnRangeModeChanged)
    ON_BN_CLICKED(SpanRadio, OnRangeModeChanged)
END_MESSAGE_MAP()

bool CBestIndexDlg::OnInitDialog()
{
    CTestDlg::OnInitDialog();
    SetRowIcon(m_list, FolderIcon);
    m_list.SetExtendedStyle(LVS_EX_CHECKBOXES | LVS_EX_FULLROWSELECT);
    for (const TestColumn& column : Columns)
        AppendColumn(m_list, column);
    RefillSystemList([](int) { return false; });
    // Fits the width to the header and the names present, so it has to follow the filling.
    m_list.SetColumnWidth(NameColumn, LVSCW_AUTOSIZE_USEHEADER); // a name shares its cell with box and icon
    for (const char* name : TradeTargetNames)
        m_targets.AddString(name);
    // The position in this box is passed on as the target, so the names must stay in the order of
    // the target numbers.
    m_targets.SetCurSel(TotalReturn);
    SetDlgItemInt(InstrumentsEdit, 1);

    m_instrument = GetActiveViewCodeIndex() >= 0 ? GetActiveViewCodeIndex() : InstrumentWithoutPage;
    const char* name = g_stockTable->GetNameByIndex(m_instrument);
    SetWindowText(std::string("探索最佳指标--") + (name ? name : ""));
    CheckDlgButton(AllDataRadio, BST_CHECKED);
    // Checking a button from code sends no click, so the date pickers have to be set by hand.
    OnRangeModeChanged();
    return true;
}

void CBestIndexDlg::Renumber(const InstrumentHolder::Numbering& numberOf)
{
    CTestDlg::Renumber(numberOf);
    m_instrument = numberOf(m_instrument);
}

void CBestIndexDlg::OnSelectAll()
{
    // Follows the button's own last state and not the boxes: after ticking some by hand, the first
    // click still selects all.
    m_areAllSelected = !m_areAllSelected;
    SetDlgItemText(SelectAllButton, m_areAllSelected ? "全部取消" : "全部选中");
    for (int row = 0; row < m_list.GetItemCount(); ++row)
        m_list.SetCheck(row, m_areAllSelected);
}

void CBestIndexDlg::OnPeriodChanged()
{
    const bool hasDays = IsDaysSlot(m_periods.GetCurSel());
    EnableDlgItem(SpanRadio, hasDays);
    // A span of dates is offered for periods in days alone. Any other period forces the choice
    // back to all data, as a disabled button could otherwise stay checked and OnOK would read it.
    if (!hasDays) {
        CheckDlgButton(SpanRadio, BST_UNCHECKED);
        CheckDlgButton(AllDataRadio, BST_CHECKED);
    }
    OnRangeModeChanged();
}

void CBestIndexDlg::OnRangeModeChanged()
{
    for (const int picker : { StartPicker, EndPicker })
        EnableDlgItem(picker, IsDlgButtonChecked(SpanRadio));
}

void CBestIndexDlg::UpdateControls()
{
    EnableDlgItem(TargetCombo, IsIdle());
    EnableDlgItem(SelectAllButton, IsIdle());
}

void CBestIndexDlg::ShowProgress()
{
    CTestDlg::ShowProgress();
    SetDlgItemText(DoneEdit, std::to_string(m_testsDone));
}

std::string CBestIndexDlg::ReadSettings() const
{
    std::string all = ReadControls({ PeriodCombo, TargetCombo, StartPicker, EndPicker, SpanRadio });
    // Describes the formula of every row, checked or not, so an edited formula changes the text
    // even if no control was touched.
    for (int row = 0; row < m_list.GetItemCount(); ++row)
        all += DescribeFormula(g_formulas->GetIndexInfo(SystemFormula, static_cast<int>(m_list.GetItemData(row))));
    return all;
}

std::vector<int> CBestIndexDlg::GetCheckedSystems() const
{
    std::vector<int> systems;
    for (int row = 0; row < m_list.GetItemCount(); ++row) {
        if (m_list.GetCheck(row))
            systems.push_back(static_cast<int>(m_list.GetItemData(row)));
    }
    return systems;
}

// Reads the formulas afresh, up to MostSystems of them. The caller's test decides about each box,
// because deleting the rows also loses their check marks.
void CBestIndexDlg::RefillSystemList(const std::function<bool(int)>& isChecked)
{
    m_list.DeleteAllItems();
    for (const tag_INDEXINFO* system : ListFormulas(SystemFormula)) {
        if (m_list.GetItemCount() == MostSystems)
            break;
        const int row = m_list.InsertItem(m_list.GetItemCount(), system->code, 0);
        m_list.SetItemData(row, static_cast<std::uintptr_t>(system->number));
        m_list.SetCheck(row, isChecked(system->number));
    }
    m_list.SetFocus();
}

void CBestIndexDlg::OnOK()
{
    if (!IsIdle())
        return;
    ShowNoTest();
    const bool hasSpan = IsDlgButtonChecked(SpanRadio);
    // The dates matter only with a span; otherwise their check is skipped.
    if ((hasSpan && !CheckDates()) || !CheckPeriodAndData({ static_cast<std::int16_t>(m_instrument) }))
        return;
    // Taken before the refill, which empties the list. The numbers that reappear are checked
    // again.
    const std::vector<int> checked = GetCheckedSystems();
    RefillSystemList([&](int system) { return std::ranges::count(checked, system) > 0; });
    const std::vector<int> systems = GetCheckedSystems(); // without those that were deleted meanwhile

    std::int64_t tests = 0;
    for (const int system : systems) {
        // May be used without a null check, as the numbers come from the list just refilled.
        const tag_INDEXINFO& formula = *g_formulas->GetIndexInfo(SystemFormula, system);
        // A system without parameters still gets its run but adds nothing to the total.
        // ExploreSystem leaves it out of m_testsDone in the same way.
        tests += formula.parameterCount > 0 ? CCombinations(formula).GetCount() : 0;
    }
    SetDlgItemText(TestsEdit, std::to_string(tests));

    // Without a span just the period is passed on, and the dates keep the defaults of TestSpan.
    const TestSpan span = hasSpan ? GetSpan() : TestSpan { GetSpan().slot };
    const int target = m_targets.GetCurSel();
    const auto explore = [&](std::int64_t step) { ExploreSystem(systems[step], span, target); };
    // The steps are systems, while the second number is the sum of their combinations: two systems
    // with 20 and 30 make 2 steps and 50 tests. The closing message appears only if RunTest
    // reports success.
    if (RunTest(std::ssize(systems), tests, explore,
            [this] { return RefreshQuotesToScreen(QuotesHoldSeconds, m_instrument >= FirstExtendedIndex); }))
        ShowDone(DoneColor, "测试完毕!", SystemFormula, systems);
}

void CBestIndexDlg::ExploreSystem(int system, const TestSpan& span, int target)
{
    const tag_INDEXINFO* formula = g_formulas->GetIndexInfo(SystemFormula, system);
    const CodeRecord* code = g_stockTable->GetCodeRecord(m_instrument);
    if (!formula || !code)
        return;
    const CCombinations combinations(*formula);
    CTestedBars bars(*code, span);
    if (bars.GetBars().empty()) {
        // Without bars the combinations are counted as done all the same, so the progress can
        // still reach the total. The row stays as it is.
        m_testsDone += formula->parameterCount > 0 ? combinations.GetCount() : 0;
        return;
    }

    std::optional<ExploredScore> best;
    TestedValues bestValues;
    for (std::int64_t combination = 0; combinations.CanBeRun() && combination < combinations.GetCount(); ++combination) {
        const TestedValues values = combinations.Decode(combination);
        const auto run = bars.Run(SystemFormula, system, values);
        const auto result = run ? ScoreSystem(*run, target) : std::nullopt;
        // A later combination has to be strictly better; on equal scores the earlier one stays.
        // Runs that fail or can't be scored are passed over.
        if (result && (!best || result->score > best->score)) {
            best = result;
            bestValues = values;
        }
        m_testsDone += values.empty() ? 0 : 1;
        // Asked after each run, so a stop takes effect within a system too. The row then gets no
        // result, since the best so far comes from an incomplete search.
        if (!m_work.GoOn())
            return;
    }

    const int row = m_list.FindItemData(static_cast<std::uintptr_t>(system));
    // If no combination could be scored, the row says so and its other columns stay empty.
    m_list.SetItemText(row, ScoreColumn, best ? FormatReturn(best->score) : NoResult);
    if (!best)
        return;
    m_list.SetItemText(row, WinsColumn, std::to_string(best->wins));
    m_list.SetItemText(row, LossesColumn, std::to_string(best->losses));
    m_list.SetItemText(row, ParametersColumn, FormatTestedValues(bestValues));
}
