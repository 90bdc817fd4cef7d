/*
 * Runs the back-tests and writes their figures into the list. OnOK checks the input and then
 * either tests the typed parameters or searches for the best ones; both build the rows anew and
 * hand RunTest a function that handles one row per step. The performance chart and the detail of
 * one instrument repeat the test to get its trades instead of its figures. GetTest and
 * TakeTypedValues use the formula without a null check, so CheckFormula must have succeeded before
 * them.
 */
#include "data/formula/select/ScreeningDlg.h"
#include "data/formula/test/ParamTestDlg.h"
#include "data/formula/test/ProfitDetailDlg.h"
#include "data/formula/test/ResultColumns.h"
#include "data/formula/test/TestChartWnd.h"
#include "data/store/RefreshChecks.h"
#include "platform/base/Text.h"
#include "platform/base/TypedNumber.h"

namespace
{

constexpr std::int64_t MostCombinations = 100'000'000;
constexpr int QuotesHoldSeconds = 300;

bool IsCount(int figure) { return figure == ResultColumn::Trades || figure == ResultColumn::Wins || figure == ResultColumn::Losses; }

// As it is shown: a count, or per cent.
double GetFigure(const TestResult& result, int figure)
{
    // Apart from the named cases, the figure is an index into the targets. ChosenTarget and
    // Parameters must therefore be resolved before the call, as WriteResult does.
    switch (figure) {
    case ResultColumn::Trades: return result.trades;
    case ResultColumn::Wins: return result.wins;
    case ResultColumn::Losses: return result.losses;
    case ResultColumn::PeriodChange: return ToPercent(result.periodChange);
    default: return ToPercent(result.targets[figure]);
    }
}

} // namespace

ParamTest CParamTestDlg::GetTest() const
{
    return { m_kind, GetFormula()->number, GetSpan(), IsDlgButtonChecked(CostsRadio) != 0, m_windowLength };
}

// An entry without a number gives way to the formula's own value.
TestedValues CParamTestDlg::TakeTypedValues()
{
    TestedValues values;
    for (int i = 0; i < std::min(GetFormula()->parameterCount, MostTestedParameters); ++i) {
        // Text that isn't a number is overwritten in the edit with the formula's own value, and
        // the edit is then read again. With "abc" typed and an own value of 12, the edit shows 12
        // and the test uses 12, so screen and run agree.
        if (!ReadTypedNumber<float>(GetDlgItemText(FirstParameterEdit + i)))
            ShowParameter(i);
        values.push_back(ReadTypedNumber<float>(GetDlgItemText(FirstParameterEdit + i)).value_or(0));
    }
    return values;
}

bool CParamTestDlg::RefreshQuotes() const
{
    // The list must not be empty, since std::ranges::max needs at least one element; OnOK has
    // refused an empty list by then. One instrument from FirstExtendedIndex on is enough to make
    // the second argument true.
    return RefreshQuotesToScreen(QuotesHoldSeconds, std::ranges::max(m_instruments) >= FirstExtendedIndex);
}

void CParamTestDlg::OnOK()
{
    if (!IsIdle())
        return;
    ShowNoTest();
    // UpdateData takes over the window length, and CheckFormula must pass before the formula is
    // dereferenced below.
    if (!UpdateData() || !CheckDates() || !CheckFormula())
        return;
    const CCombinations combinations(*GetFormula());
    if (m_isBestMode && GetFormula()->parameterCount == 0)
        Refuse("该专家系统没有参数，不能探索最佳参数!", MB_ICONWARNING);
    else if (m_instruments.empty())
        Refuse("请加入测试品种！");
    else if (!CheckPeriodAndData(m_instruments))
        return;
    else if (m_isBestMode && combinations.GetCount() > MostCombinations)
        Refuse("参数值相差太远,迭代次数太多,不能进行测试!");
    else if (m_isBestMode)
        FindBestValues(combinations);
    else
        TestTypedValues();
}

void CParamTestDlg::TestTypedValues()
{
    const ParamTest test = GetTest();
    const TestedValues values = TakeTypedValues();
    std::vector<TestResult> results;
    const auto testRow = [&](std::int64_t step) {
        const int row = static_cast<int>(step);
        const CodeRecord* code = GetRowInstrument(row);
        const auto result = code ? test.RunParameterSet(*code, values) : std::nullopt;
        // Counted before the early return, so that instruments without a result move the progress
        // on too.
        ++m_testsDone;
        if (!result)
            return;
        WriteResult(row, *result);
        // Results without a trade stay out of the sums, but WriteAverages still divides by the
        // number of all instruments.
        if (result->trades > 0)
            results.push_back(*result);
    };
    // Puts the rows back into the order of m_instruments and removes an old average row, so that
    // steps and rows match.
    FillInstrumentRows();
    if (!RunTest(std::ssize(m_instruments), std::ssize(m_instruments), testRow, [this] { return RefreshQuotes(); }))
        return;
    if (m_instruments.size() > 1)
        WriteAverages(results);
    ShowDone(RunningColor, "测试完毕", test.kind, { &test.number, 1 });
}

void CParamTestDlg::FindBestValues(const CCombinations& combinations)
{
    const ParamTest test = GetTest();
    const int target = m_targets.GetCurSel();
    // Shared by all rows: FindBest gets it for one instrument after another, and the best set over
    // the whole list is read from it at the end.
    CCombinationTotals totals;
    const auto goOn = [this] {
        ++m_testsDone;
        return m_work.GoOn();
    };
    const auto testRow = [&](std::int64_t step) {
        const int row = static_cast<int>(step);
        const CodeRecord* code = GetRowInstrument(row);
        // Set anew for each row, because a row may be skipped or end early. With 50 combinations,
        // the row of step 3 starts at 150 whatever happened before.
        m_testsDone = step * combinations.GetCount();
        if (const auto best = code ? test.FindBest(*code, combinations, target, totals, goOn) : std::nullopt)
            WriteResult(row, *best);
    };
    FillInstrumentRows();
    // 30000 instruments with 100 million combinations make 3,000,000,000,000 steps, far beyond 32
    // bits.
    if (!RunTest(
            std::ssize(m_instruments), std::ssize(m_instruments) * combinations.GetCount(), testRow, [this] { return RefreshQuotes(); }))
        return;
    const auto best = totals.DecodeBestParams(combinations);
    ShowDone(DoneColor, "测试完毕:最优参数为 " + (best ? FormatTestedValues(*best, " ,") : NoResult), test.kind, { &test.number, 1 });
}

void CParamTestDlg::WriteResult(int row, const TestResult& result)
{
    if (result.trades == 0) {
        // Just the first column behind the name is filled. The others stay empty, which
        // ShowStockDetail takes as a sign that there are no best values.
        m_list.SetItemText(row, 1, NoResult);
        return;
    }
    int place = 0;
    for (const ResultColumn& column : GetShownColumns()) {
        const int figure = column.figure == ResultColumn::ChosenTarget ? m_targets.GetCurSel() : column.figure;
        if (figure == ResultColumn::Parameters)
            m_list.SetItemText(row, ++place, FormatTestedValues(result.values));
        else
            m_list.SetItemText(row, ++place, FormatDecimals(GetFigure(result, figure), IsCount(figure) ? 0 : 1));
    }
}

// Instruments without a trade count as zero.
void CParamTestDlg::WriteAverages(std::span<const TestResult> results)
{
    const int row = m_list.InsertItem(m_list.GetItemCount(), "综合平均", 0);
    // This mark makes GetRowInstrument return null for the row, and makes renumbering and removal
    // pass over it.
    m_list.SetItemData(row, AverageRow);
    if (results.empty())
        return;
    int place = 0;
    for (const ResultColumn& column : GetShownColumns()) {
        double sum = 0;
        for (const TestResult& result : results)
            sum += GetFigure(result, column.figure);
        // If two of four instruments traded, with 10 and 20 per cent, the average is 30 / 4 =
        // 7.50.
        m_list.SetItemText(row, ++place, FormatDecimals(sum / static_cast<double>(m_instruments.size()), 2));
    }
}

void CParamTestDlg::ShowStockDetail()
{
    const int row = GetSelectedRow(m_list);
    const CodeRecord* code = GetRowInstrument(row);
    if (!IsIdle() || !code || !CheckFormula())
        return;
    TestedValues values = TakeTypedValues();
    if (m_isBestMode) {
        // In best mode the values come from the row's last column and not from the edits. A cell
        // with "5,10" yields 5 and 10.
        const std::string best = m_list.GetItemText(row, m_list.GetColumnCount() - 1);
        if (best.empty())
            return;
        values.clear();
        for (const std::string_view value : text::Split(best, ','))
            values.push_back(static_cast<float>(text::ToDouble(value)));
    }
    if (auto events = GetTest().ListEvents(*code, values))
        CProfitDetailDlg::Open(this, GetFormula()->code + ": " + m_list.GetItemText(row, 0), std::move(*events));
}

void CParamTestDlg::OnPerfChart()
{
    if (!IsIdle() || m_isBestMode || !CheckLocalData(m_instruments, false) || !CheckFormula())
        return;
    const ParamTest test = GetTest();
    const TestedValues values = TakeTypedValues();
    // Asked after TakeTypedValues, which may have rewritten an edit. If the settings are
    // unchanged, the rows stay as they are, even sorted, since listRow finds the instrument
    // through the row.
    if (HasOtherSettings())
        ListInstruments(); // the figures would pass for those of this run
    TestTradeRecords records;
    const auto listRow = [&](std::int64_t row) {
        const CodeRecord* code = GetRowInstrument(static_cast<int>(row));
        if (const auto events = code ? test.ListEvents(*code, values) : std::nullopt)
            records.insert(records.end(), events->begin(), events->end());
        ++m_testsDone;
    };
    if (!RunTest(std::ssize(m_instruments), std::ssize(m_instruments), listRow))
        return;
    ShowDone(RunningColor, "测试完毕！", test.kind, { &test.number, 1 });
    m_progress.SetPos(0);
    // Purchases alone give the chart no points, so it opens only if there is some other record.
    if (std::ranges::any_of(records, [](const TestTradeRecord& record) { return record.kind != TestTradeRecord::Buy; }))
        CTestPerfChartDlg(this, std::move(records)).DoModal();
}
