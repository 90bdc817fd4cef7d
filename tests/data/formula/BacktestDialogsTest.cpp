/*
 * Presses the buttons of the backtest dialogs and compares the texts of their lists and status
 * lines with results reckoned from the same bars. Open makes a dialog with a formula and some
 * instruments; a test then sets entries or parameter ranges, presses IDOK and reads the rows. The
 * formulas are global records, so limits set on them reach dialog and engine alike. A modal window
 * or a long search keeps Press from returning, so whatever must happen meanwhile is arranged
 * beforehand, with robot.Later or the timer of CInterruption.
 */
#include "data/formula/indicators/EditFormula.h"
#include "data/formula/test/BestIndexDlg.h"
#include "data/formula/test/Exploration.h"
#include "data/formula/test/ParamTestDlg.h"
#include "data/formula/test/ProfitDetailDlg.h"
#include "data/formula/test/TestChartWnd.h"
#include "data/pages/unit/UnitMessages.h"
#include "data/store/CalcBusy.h"
#include "data/store/NumberText.h"
#include "data/store/settings/GlobalState.h"
#include "data/store/table/DsMarkets.h"
#include "platform/base/Files.h"
#include "platform/base/Text.h"
#include "tests/data/formula/ScreeningFixture.h"
#include "tests/data/formula/ToolDialogs.h"

namespace
{

using Dlg = CParamTestDlg;

class BacktestDialogs : public ToolDialogs
{
protected:
    void Open(FormulaKind kind, std::string_view formula, int shares = 3)
    {
        // A second call builds the new dialog before the old one is destroyed, so tests may call
        // Open in a loop.
        dialog = std::make_unique<Dlg>(nullptr, kind);
        ASSERT_TRUE(dialog->Create(nullptr));
        dialog->ShowWindow(SW_SHOW);
        Pick(*dialog, Dlg::FormulaCombo, Item<CComboBox>(*dialog, Dlg::FormulaCombo).FindString(-1, formula));
        // The same list is kept for the tests, which reckon the figures of a row from the
        // instrument at the same position.
        instruments = GetBlockRefCodes({}, shares);
        dialog->AddInstruments(instruments);
    }
    CListCtrl& List() { return Item<CListCtrl>(*dialog, Dlg::ResultList); }
    std::string Status() const { return dialog->GetDlgItemText(Dlg::StatusLabel); }
    static tag_INDEXINFO& Averages() { return *g_formulas->GetIndexInfo(SystemFormula, "MA交易"); }
    static void Limit(FormulaParameter& parameter, float minimum, float maximum, float step)
    {
        parameter.minimum = minimum;
        parameter.maximum = maximum;
        parameter.step = step;
    }

    // The total return of two crossing averages in per cent, at the costs of Shanghai. The averages know the bars before the first day.
    static double Reckon(std::span<const CalcBarRecord> bars, int firstDay, size_t fast, size_t slow)
    {
        constexpr double noise = 1e-5; // averages of prices in cents are often equal
        double total = 0;
        double cost = 0;
        double shares = 0;
        // A binary search, so the bars must be in order of date. It finds the first bar that is
        // not before firstDay.
        const auto first = std::ranges::lower_bound(bars, firstDay, {}, &CalcBarRecord::Date) - bars.begin();
        // The averages of bar i - 1 need slow bars up to and including it, so slow is the lowest
        // index that can be judged. Bars before the first day feed the averages but start no
        // trade.
        for (size_t i = std::max(static_cast<size_t>(first), slow); i < bars.size(); ++i) {
            const double now = Average(bars, i, fast) - Average(bars, i, slow);
            const double before = Average(bars, i - 1, fast) - Average(bars, i - 1, slow);
            if (now > noise && before <= noise) {
                // One yuan's worth is bought, with 0.65 % costs on top. If the difference sinks to
                // about zero without turning negative and rises again, a second yuan is added to
                // the open position, which is why both sums use +=.
                cost += 1.0065;
                shares += 1.0 / bars[i].close;
            }
            // Everything is sold at once, at the latest on the last bar. Bought at 10 and sold at
            // 11, a yuan brings 1.1 * 0.9935 / 1.0065 - 1 = 8.6 %. The exchanges clear the
            // position for the next purchase, and the returns are added, not compounded.
            if (cost > 0 && (now < -noise || i + 1 == bars.size()))
                total += std::exchange(shares, 0) * bars[i].close * 0.9935 / std::exchange(cost, 0) - 1;
        }
        return total * 100;
    }

    IndexList instruments;
    std::unique_ptr<Dlg> dialog;
};

TEST_F(BacktestDialogs, ReturnsAgreeWithAPlainReckoningAndEndAtTheChosenDay)
{
    constexpr int sunday = 20261011;
    Open(SystemFormula, "MA交易");
    // The instrument is in the list already and must not get a second row: three instruments and
    // their average make four.
    dialog->AddInstruments({ instruments[0] });
    dialog->SetDlgItemText(Dlg::FirstParameterEdit, "3");
    dialog->SetDlgItemText(Dlg::FirstParameterEdit + 1, "11");
    // No market trades on a Sunday, so the last bar has to be one from before the chosen day.
    Item<CDateTimeCtrl>(*dialog, Dlg::EndPicker).SetDate(sunday);
    Press(*dialog, IDOK);

    ASSERT_EQ(List().GetItemCount(), 4);
    double sum = 0;
    const int firstDay = AddDays(MadeMarketDate, -365);
    for (int row = 0; row < 3; ++row) {
        // The reckoning gets all bars up to the end, as the averages look back beyond the first
        // day. The plain change of price in column 1 compares the first and last close within the
        // span, hence the second, shorter set.
        const double gain = Reckon(BarsOf(instruments[row], 0, sunday), firstDay, 3, 11);
        const auto bars = BarsOf(instruments[row], firstDay, sunday);
        sum += gain;
        EXPECT_EQ(List().GetItemText(row, 1), FormatDecimals((bars.back().close / bars[0].close - 1) * 100, 1));
        EXPECT_EQ(List().GetItemText(row, 2), FormatDecimals(gain, 1));
    }
    EXPECT_EQ(List().GetItemText(3, 0), "综合平均");
    EXPECT_EQ(List().GetItemText(3, 2), FormatDecimals(sum / 3, 2));
    EXPECT_EQ(Averages().parameters[0].values[DaySlot], 5) << "the user's own value";

    // A click on the header of column 2, with no item; the returns then stand in falling order.
    NMLISTVIEW click { { List().m_hWnd, Dlg::ResultList, LVN_COLUMNCLICK }, -1, 2 };
    dialog->SendMessage(WM_NOTIFY, Dlg::ResultList, reinterpret_cast<LPARAM>(&click));
    EXPECT_GT(text::ToDouble(List().GetItemText(0, 2)), text::ToDouble(List().GetItemText(1, 2)));
    EXPECT_GT(text::ToDouble(List().GetItemText(1, 2)), text::ToDouble(List().GetItemText(2, 2)));
    const std::string removed = List().GetItemText(List().GetNextItem(-1, LVNI_SELECTED), 0);
    Press(*dialog, Dlg::RemoveButton);
    // Four rows become two: the average goes along with the removed instrument, for which it no
    // longer holds.
    EXPECT_EQ(List().GetItemCount(), 2);
    EXPECT_EQ(List().FindItem(removed), -1);
}

TEST_F(BacktestDialogs, ATestThatLacksItsDataIsNotCalledDone)
{
    Open(SystemFormula, "MA交易");
    Press(*dialog, IDOK);
    ASSERT_TRUE(Status().starts_with("测试完毕"));
    {
        // It governs the refresh for the length of this block. The earlier run had succeeded, so
        // its words must give way to those of the stopped one.
        const CRefreshThatEnds refresh(RefreshEnd::Stopped);
        Press(*dialog, IDOK);
        EXPECT_EQ(Status(), "测试中断!");
    }
    // The day data is now incomplete and a week behind, and the question about it is answered with
    // cancel. The run then never starts, which has another status than one that was stopped.
    g_state.isDayDataComplete = false;
    SetHostToday(g_state.tradingDate = AddDays(MadeMarketDate, 7));
    g_shell.messageBox = [](auto...) { return IDCANCEL; };
    Press(*dialog, IDOK);
    EXPECT_EQ(Status(), "本次没有测试!");
}

TEST_F(BacktestDialogs, AnEntryWithoutANumberGivesWayToTheFormulasValue)
{
    Open(SystemFormula, "MA交易");
    dialog->SetDlgItemText(Dlg::FirstParameterEdit, "3");
    // The first parameter keeps the typed 3, and the second falls back to the formula's 20. "5,5"
    // begins with a number, but the 5 must not be taken from it.
    const double gain = Reckon(BarsOf(instruments[0], 0, MadeMarketDate), AddDays(MadeMarketDate, -365), 3, 20);
    for (const char* typed : { "abc", "5,5" }) {
        dialog->SetDlgItemText(Dlg::FirstParameterEdit + 1, typed);
        Press(*dialog, IDOK);
        EXPECT_EQ(dialog->GetDlgItemText(Dlg::FirstParameterEdit + 1), "20.00");
        EXPECT_EQ(List().GetItemText(0, 2), FormatDecimals(gain, 1));
    }
}

TEST_F(BacktestDialogs, BestParametersAreThoseOfAPlainSearch)
{
    // Ranges of 2, 4, 6 and 10, 20, 30 leave nine combinations, few enough to be searched again
    // below.
    Limit(Averages().parameters[0], 2, 6, 2);
    Limit(Averages().parameters[1], 10, 30, 10);
    Open(SystemFormula, "MA交易");
    Press(*dialog, Dlg::BestModeRadio);
    Press(*dialog, IDOK);

    std::map<std::string, double> totals;
    for (int row = 0; row < 3; ++row) {
        const auto bars = BarsOf(instruments[row], 0, MadeMarketDate);
        const int firstDay = AddDays(MadeMarketDate, -365);
        // The map is sorted by return, so its last entry is the best combination of this
        // instrument.
        std::map<double, std::string> byReturn;
        for (const int fast : { 2, 4, 6 }) {
            for (const int slow : { 10, 20, 30 }) {
                byReturn.emplace(Reckon(bars, firstDay, fast, slow), text::Format("%d,%d", fast, slow));
                totals[text::Format("%d ,%d", fast, slow)] += Reckon(bars, firstDay, fast, slow);
            }
        }
        EXPECT_EQ(List().GetItemText(row, 1), FormatDecimals(byReturn.rbegin()->first, 1));
        EXPECT_EQ(List().GetItemText(row, 4), byReturn.rbegin()->second);
    }
    // The status names the combination with the highest sum over all three instruments, which need
    // not be the best of any single row. The keys of totals have a space before the comma because
    // the status writes them so.
    EXPECT_EQ(Status(), "测试完毕:最优参数为 " + std::ranges::max_element(totals, {}, [](const auto& one) { return one.second; })->first);
}

TEST_F(BacktestDialogs, DetailTradesWithTheFractionThatWasTested)
{
    tag_INDEXINFO& bands = *g_formulas->GetIndexInfo(SystemFormula, "BOLL交易");
    // Each range holds a single value, so the search can find nothing but 10 and 1.5. If the
    // detail window cut the fraction off, its trades would differ from those in the row.
    Limit(bands.parameters[0], 10, 10, 1);
    Limit(bands.parameters[1], 1.5, 1.5, 0.5);
    Open(SystemFormula, "BOLL交易", 1);
    Press(*dialog, Dlg::BestModeRadio);
    Press(*dialog, IDOK);
    EXPECT_EQ(List().GetItemText(0, 4), "10,1.5");

    Press(*dialog, Dlg::DetailButton);
    robot.Rest();
    auto* detail = dynamic_cast<CProfitDetailDlg*>(CWnd::GetActiveWindow());
    ASSERT_TRUE(detail);
    EXPECT_EQ(detail->GetWindowText(), "BOLL交易: " + List().GetItemText(0, 0) + "交易明细");
    const auto& events = Item<CListCtrl>(*detail, CProfitDetailDlg::EventList);
    // Every event that is no purchase ends a trade, so their number must equal columns 2 and 3 of
    // the row taken together.
    int sales = 0;
    for (int row = 0; row < events.GetItemCount(); ++row)
        sales += events.GetItemText(row, 1) != "买入";
    EXPECT_EQ(sales, text::ToInt(List().GetItemText(0, 2)) + text::ToInt(List().GetItemText(0, 3)));

    // The plain handle is kept because the pointer to the detail dialog may be of no use once its
    // owner is gone.
    const HWND window = detail->m_hWnd;
    dialog.reset();
    robot.Rest();
    EXPECT_FALSE(IsWindow(window)) << "it goes with its owner";
}

TEST_F(BacktestDialogs, BestValuesDontOutliveTheirFormulasText)
{
    ASSERT_GE(
        ImportFormula("[OWN]\r\nkind=system\r\nparameter=N,5,5,6,1\r\nformula=\r\n    B:CROSS(C,MA(C,N));S:CROSS(MA(C,N),C);\r\n"), 0);
    Open(SystemFormula, "OWN", 1);
    Press(*dialog, Dlg::BestModeRadio);
    Press(*dialog, IDOK);
    ASSERT_NE(List().GetItemText(0, 4), "");

    // Queued first, as the edit window opens within Press and has to be filled in and closed
    // before that returns.
    robot.Later([&] {
        robot.Type("X:=1;");
        CWnd::GetActiveWindow()->SendMessage(WM_COMMAND, IDOK);
    });
    Press(*dialog, Dlg::EditButton);
    EXPECT_EQ(List().GetItemText(0, 4), "");
}

TEST_F(BacktestDialogs, AParameterThatIsNewBesideTheOpenDialogShowsAndCounts)
{
    const std::string own = "[OWN]\r\nkind=system\r\nparameter=N,5,5,60,1\r\n", text = "formula=\r\n    B:C>O;S:C<O;\r\n";
    ASSERT_GE(ImportFormula(own + text), 0);
    Open(SystemFormula, "OWN", 1);
    dialog->SetDlgItemText(Dlg::FirstParameterEdit + 1, "20"); // left over from another system
    tag_INDEXINFO& formula = *g_formulas->GetIndexInfo(SystemFormula, "OWN");
    // A second parameter is added behind the dialog's back as a copy of the first, so its value is
    // 5 too. The 20 that stood in the hidden entry must not be used for it.
    formula.parameters[formula.parameterCount++] = formula.parameters[0];
    dialog->SetDlgItemText(Dlg::FirstParameterEdit, "44");
    dialog->SendMessage(WM_UNIT_FORMULASCHANGED);
    EXPECT_EQ(dialog->GetDlgItemText(Dlg::FirstParameterEdit), "5.00");
    EXPECT_TRUE(dialog->GetDlgItem(Dlg::FirstParameterEdit + 1)->IsWindowVisible());
    EXPECT_EQ(dialog->GetDlgItemText(Dlg::FirstParameterEdit + 1), "5.00");
    EXPECT_TRUE(Item<CComboBox>(*dialog, Dlg::FormulaCombo).GetWindowText().starts_with("OWN"));

    dialog->SetDlgItemText(Dlg::FirstParameterEdit, "44");
    // Nothing about this formula has changed since the last message, so the typed 44 has to stay.
    // The first message did reset it, because the parameters had become others.
    dialog->SendMessage(WM_UNIT_FORMULASCHANGED); // of another formula
    EXPECT_EQ(dialog->GetDlgItemText(Dlg::FirstParameterEdit), "44");
}

TEST_F(BacktestDialogs, AFormulaThatKnowsTheFutureIsCalledThatWithEachResult)
{
    const std::string warning = " 注意:OWN用到未来数据,收益不可信!";
    // REFX reads the close N bars ahead, so the system buys where the next close is higher. The
    // gain is real within the test and the warning has to follow it in both modes and in the
    // explorer.
    ASSERT_GE(
        ImportFormula("[OWN]\r\nkind=system\r\nparameter=N,1,1,2,1\r\nformula=\r\n    EXITLONG:REFX(C,N)<C;ENTERLONG:REFX(C,N)>C;\r\n"), 0);
    Open(SystemFormula, "OWN", 1);
    Press(*dialog, IDOK);
    EXPECT_EQ(Status(), "测试完毕" + warning);
    EXPECT_GT(text::ToDouble(List().GetItemText(0, 2)), 0) << "it buys before each rise";
    Press(*dialog, Dlg::BestModeRadio);
    Press(*dialog, IDOK);
    EXPECT_TRUE(Status().ends_with(warning)) << Status();

    CBestIndexDlg explorer(nullptr);
    ASSERT_TRUE(explorer.Create(nullptr));
    auto& list = Item<CListCtrl>(explorer, CTestDlg::ResultList);
    list.SetCheck(list.FindItem("OWN"));
    Press(explorer, IDOK);
    EXPECT_EQ(explorer.GetDlgItemText(CTestDlg::StatusLabel), "测试完毕!" + warning);
}

// Without a word it would look like a system that never buys.
TEST_F(BacktestDialogs, AFormulaThatDoesNotCompileIsNamed)
{
    // The closing bracket of MA is missing. The import accepts the text all the same, so the
    // mistake first shows when the test runs.
    ASSERT_GE(ImportFormula("[OWN]\r\nkind=system\r\nformula=\r\n    ENTERLONG:C>MA(C,5;\r\n"), 0);
    Open(SystemFormula, "OWN", 1);
    Press(*dialog, IDOK);
    EXPECT_EQ(Status(), "测试完毕 注意:OWN不能通过编译,没有测试!");
}

TEST_F(BacktestDialogs, ANewDialogHasNoInstruments)
{
    Open(SystemFormula, "MA交易");
    dialog = std::make_unique<Dlg>(nullptr, SystemFormula);
    ASSERT_TRUE(dialog->Create(nullptr));
    // The first dialog had three instruments; none may reach the second through anything the two
    // share.
    EXPECT_EQ(List().GetItemCount(), 0);
}

TEST_F(BacktestDialogs, AFormulaKnowsAllBarsBeforeTheSpan)
{
    const int system = ImportFormula("[OWN]\r\nkind=system\r\nformula=\r\n    ENTERLONG:REF(C,300)>0;\r\n");
    const CodeRecord& code = *g_stockTable->GetCodeRecord(14);
    std::vector<DayRecord> days(400, { .open = 10, .high = 10, .low = 10, .close = 10, .volume = 100 });
    // Filled from the end, because each date is reckoned from the one after it; the last is the
    // market's own day.
    for (size_t i = days.size(); i-- > 0;)
        days[i].date = i + 1 == days.size() ? MadeMarketDate : AddDays(days[i + 1].date, -1);
    ASSERT_TRUE(WriteDayFile(&code, days));
    // The span begins at day 350 and has 50 bars. REF(C,300) on its first bar asks for day 50, far
    // before the span, so a buy there is possible only if the earlier bars are loaded.
    CTestedBars bars(code, { .from = days[350].date, .to = MadeMarketDate });
    const auto run = bars.Run(SystemFormula, system, {});
    ASSERT_TRUE(run);
    EXPECT_EQ(run->bars.size(), 50u);
    EXPECT_TRUE(run->IsBuy(0));
}

TEST_F(BacktestDialogs, AFundsPricesKeepTheTenthsOfACentThatItsProfitComesFrom)
{
    TestTradeRecords events;
    for (const char* code : { "510050", "600000" }) {
        const auto instrument = static_cast<std::int32_t>(g_stockTable->GetCodeIndex(code, Shanghai));
        events.push_back({ .instrument = instrument, .kind = TestTradeRecord::Buy, .price = 1.234f });
    }
    CProfitDetailDlg detail(nullptr, "", events);
    ASSERT_TRUE(detail.Create(CProfitDetailDlg::IDD, nullptr));
    EXPECT_EQ(Item<CListCtrl>(detail, CProfitDetailDlg::EventList).GetItemText(0, 2), "1.234");
    EXPECT_EQ(Item<CListCtrl>(detail, CProfitDetailDlg::EventList).GetItemText(1, 2), "1.23");
}

TEST_F(BacktestDialogs, TheChartEndsAtTheSumOfTheTableAndOpensTheTradeUnderTheMouse)
{
    Open(SystemFormula, "MA交易", 6);
    Press(*dialog, IDOK);
    double sum = 0;
    for (int row = 0; row < 6; ++row)
        sum += text::ToDouble(List().GetItemText(row, 2));

    // The two captions start out different, so the test fails if the chart never opens.
    std::string caption, expectedCaption = "a chart";
    const std::function<void()> readChart = [&] {
        auto* open = dynamic_cast<CTestPerfChartDlg*>(CWnd::GetActiveWindow());
        if (!open)
            return robot.Later(readChart);
        CTestChartWnd& window = open->GetChartWindow();
        // Six returns rounded to one decimal are each off by up to 0.05, together by up to 0.3.
        EXPECT_NEAR(window.GetChart().GetPoints().back().close, sum, 0.3);
        expectedCaption = g_stockTable->GetNameByIndex(window.GetChart().GetPoints()[2].sale.instrument) + std::string("单次交易明细");
        robot.Key(VK_HOME);
        robot.Key(VK_ESCAPE); // the cross-hair goes, not the dialog
        robot.MoveTo(window, window.GetPlace(2));
        robot.Click(window, window.GetPlace(2));
        robot.Rest();
        caption = CWnd::GetActiveWindow()->GetWindowText();
        // The chart has to be closed from here, or the Press that opened it would not return.
        open->EndDialog(IDCANCEL);
    };
    robot.Later(readChart);
    Press(*dialog, Dlg::ChartButton);
    EXPECT_EQ(caption, expectedCaption);
}

TEST_F(BacktestDialogs, OthersMayUseTheEngineBetweenTwoRuns)
{
    Limit(Averages().parameters[0], 2, 6, 2);
    Limit(Averages().parameters[1], 10, 30, 10);
    instruments = GetBlockRefCodes({}, 2);
    const ParamTest test { SystemFormula, Averages().number };
    const auto search = [&](const std::function<bool()>& between) {
        CCombinationTotals totals;
        return *test.FindBest(*g_stockTable->GetCodeRecord(instruments[0]), CCombinations(Averages()), MaxLoss, totals, between);
    };
    const TestResult alone = search([] { return true; });
    // Between two runs another instrument's bars are loaded for another period. If the search
    // relied on bars left in the engine, the rest of its runs would use the wrong ones. The
    // callback also checks that the formula's own value is not replaced while others may read it.
    const TestResult disturbed = search([&] {
        EXPECT_EQ(Averages().parameters[1].values[DaySlot], 20);
        return LoadBars(*g_stockTable->GetCodeRecord(instruments[1]), { .slot = DaySlot + 1 }) > 0;
    });
    EXPECT_GT(alone.trades, 0);
    EXPECT_EQ(disturbed.targets, alone.targets);
    EXPECT_EQ(disturbed.values, alone.values);
}

TEST_F(BacktestDialogs, ConditionFiguresStandUnderTheirOwnHeaders)
{
    Open(ConditionFormula, "MACD买入", 1);
    // The keys wait for the menu that opens within Press and holds it up; they choose an entry and
    // close it.
    robot.Later([&] {
        for (const int key : { VK_DOWN, VK_DOWN, VK_RETURN })
            robot.Key(key);
    });
    Press(*dialog, Dlg::MoreColumnsButton);
    robot.Rest();
    dialog->SendMessage(WM_COMMAND, Dlg::CommandFirstConditionColumn + int { EndTotal });
    dialog->SetDlgItemText(Dlg::WindowEdit, "7");
    Press(*dialog, IDOK);

    const ParamTest test { ConditionFormula, 0, { DaySlot, AddDays(MadeMarketDate, -365), MadeMarketDate } };
    const auto signals = *test.ListEvents(*g_stockTable->GetCodeRecord(instruments[0]), {});
    const auto bars = BarsOf(instruments[0]);
    double total = 0;
    for (const TestTradeRecord& signal : signals)
        total +=
            std::ranges::next(std::ranges::find(bars, signal.Date(), &CalcBarRecord::Date), 7, bars.end() - 1)->close / signal.price - 1;
    ASSERT_EQ(List().GetItemCount(), 1) << "no average of one";
    ASSERT_EQ(List().GetColumnCount(), 7);
    EXPECT_EQ(List().GetColumnText(5), "统计周期总盈亏(%)");
    EXPECT_EQ(List().GetItemText(0, 5), FormatDecimals(total * 100, 1));
}

TEST_F(BacktestDialogs, WhatCannotBeTestedIsRefused)
{
    const std::pair<std::function<void()>, const char*> cases[] = {
        { [&] { Item<CDateTimeCtrl>(*dialog, Dlg::EndPicker).SetDate(20000101); }, "起始日期应在终至日期之前!" },
        { [&] { Press(*dialog, Dlg::RemoveAllButton); }, "请加入测试品种！" },
        { [&] { Pick(*dialog, Dlg::PeriodCombo, 8); }, "暂不支持此周期,请选择其它周期!" },
        { [&] { Limit(Averages().parameters[0], 1, 100001, 1); }, "参数值相差太远,迭代次数太多,不能进行测试!" },
        { [&] { Averages().parameterCount = 0; }, "该专家系统没有参数，不能探索最佳参数!" },
        { [&] { Averages().status |= DeletedFormula; }, "该公式已被删除,请重新选择!" },
    };
    // Each round opens a fresh dialog, but changes to the formula itself stay. The cases that
    // spoil it therefore stand last, and each of them has to be noticed ahead of those before it.
    for (const auto& [spoil, message] : cases) {
        Open(SystemFormula, "MA交易");
        Press(*dialog, Dlg::BestModeRadio);
        spoil();
        Press(*dialog, IDOK);
        EXPECT_EQ(TakeMessage(), message);
        EXPECT_EQ(Status(), "本次没有测试!");
    }
}

TEST_F(BacktestDialogs, MissingDaysOfEachMarketAreToldBeforeTheyCountAsNoTrade)
{
    ASSERT_TRUE(g_stockTable->LoadDsCodeTable());
    Open(SystemFormula, "MA交易");
    g_dsOptions.name = "扩展行情";
    for (const char* market : { "sh\\lday", "sz\\lday", "ds\\lday" })
        files::DeleteFolder(g_strHistoryPath + market);
    dialog->AddInstruments({ static_cast<std::int16_t>(FirstExtendedIndex) });
    Press(*dialog, IDOK);
    // Shanghai and Shenzhen lack their files both, yet share one message; the extended market has
    // its own. Each may be told once, not once for each instrument.
    for (const char* missing : { "本地日线数据不全", "本地扩展行情日线数据不全" })
        EXPECT_EQ(std::ranges::count_if(messages, [&](const std::string& told) { return told.starts_with(missing); }), 1) << missing;
}

// Once the run has begun in earnest.
class CInterruption : public CWnd
{
public:
    explicit CInterruption(std::function<void()> action) : m_action(std::move(action))
    {
        Create("Interruption", "", WS_POPUP, {}, nullptr, 0);
        SetTimer(1, 50);
    }

private:
    LRESULT WindowProc(std::uint32_t message, WPARAM wParam, LPARAM lParam) override
    {
        // The timer goes on until a calculation is under way. It is stopped before the action
        // runs, so the action happens once, even if it handles messages itself. It relies on the
        // calculation letting window messages through.
        if (message == WM_TIMER && g_bCalcBusy && KillTimer(wParam))
            m_action();
        return CWnd::WindowProc(message, wParam, lParam);
    }

    std::function<void()> m_action;
};

TEST_F(BacktestDialogs, AnEndlessSearchEndsWithItsStopOrItsWindow)
{
    Limit(Averages().parameters[0], 1, 100000, 1);
    Open(SystemFormula, "MA交易");
    Press(*dialog, Dlg::BestModeRadio);
    // While a test runs, the cancel button stops it and does not close the dialog, as its changed
    // caption says.
    const CInterruption stop([&] {
        EXPECT_EQ(dialog->GetDlgItemText(IDCANCEL), "中止测试");
        Press(*dialog, IDCANCEL);
    });
    Press(*dialog, IDOK);
    EXPECT_EQ(Status(), "测试中断!");
    EXPECT_EQ(List().GetItemText(0, 1), "") << "half a search is no result";

    // The window goes in the middle of the run, but the object stays with the fixture, so the run
    // can return to it. The first interruption has stopped its timer and doesn't interfere.
    // Afterwards the busy mark must be off and the parameter back at 5.
    const CInterruption end([&] { dialog->DestroyWindow(); });
    Press(*dialog, IDOK);
    EXPECT_FALSE(g_bCalcBusy);
    EXPECT_EQ(Averages().parameters[0].values[DaySlot], 5);
}

TEST_F(BacktestDialogs, NoFormulaIsEditedUnderARun)
{
    Limit(Averages().parameters[0], 1, 100000, 1);
    Open(SystemFormula, "MA交易");
    Press(*dialog, Dlg::BestModeRadio);
    const CInterruption edit([&] {
        EditFormula(SystemFormula, 0, DaySlot);
        EXPECT_EQ(TakeMessage(), "正在进行其它计算,请稍后再试!");
        // The search would go on for very long, so it is stopped once the refusal has been seen.
        Press(*dialog, IDCANCEL);
    });
    Press(*dialog, IDOK);
    EXPECT_EQ(Status(), "测试中断!");

    robot.Later([&] {
        // The other way round: with a formula window open, no test may start. The window is
        // remembered before the attempt and then cancelled, which lets EditFormula return.
        CWnd* window = CWnd::GetActiveWindow();
        dialog->SendMessage(WM_COMMAND, IDOK);
        EXPECT_EQ(TakeMessage(), "请先关闭公式窗口!");
        window->SendMessage(WM_COMMAND, IDCANCEL);
    });
    EditFormula(SystemFormula, 0, DaySlot);
}

TEST_F(BacktestDialogs, ResultsGoWithTheirFormula)
{
    ASSERT_GE(ImportFormula("[OWN]\r\nkind=system\r\nformula=\r\n    B:C>O;S:C<O;\r\n"), 0);
    const std::function<void()> changes[] = {
        [&] { Pick(*dialog, Dlg::FormulaCombo, 0); },
        [&] {
            // This stands last because the mark stays on the formula, and each round has to open
            // it anew.
            g_formulas->GetIndexInfo(SystemFormula, "OWN")->status |= DeletedFormula;
            dialog->SendMessage(WM_UNIT_FORMULASCHANGED);
        },
    };
    for (const auto& change : changes) {
        Open(SystemFormula, "OWN");
        Press(*dialog, IDOK);
        ASSERT_NE(List().GetItemText(0, 1), "");
        change();
        EXPECT_EQ(List().GetItemCount(), std::ssize(instruments)) << "without an average";
        EXPECT_EQ(List().GetItemText(0, 1), "");
        EXPECT_EQ(Status(), "本次没有测试!");
    }
}

TEST_F(BacktestDialogs, AResultIsCalledOlderThanTheSettingsOnceTheyAreOthers)
{
    constexpr int sunday = 20261011;
    const std::pair<const char*, std::function<void()>> changes[] = {
        { "a value", [&] { dialog->SetDlgItemText(Dlg::FirstParameterEdit, "4"); } },
        { "the costs", [&] { Press(*dialog, Dlg::NoCostsRadio); } },
        { "the period", [&] { Pick(*dialog, Dlg::PeriodCombo, DaySlot + 1); } },
        { "a new day",
            [&] {
                SetHostToday(g_state.tradingDate = AddDays(MadeMarketDate, 3));
                // The indices keep their numbers. The call serves to make the dialog look at the
                // date, which is three days on for just that moment; the result stays marked as
                // old after the date is set back.
                dialog->Renumber([](int index) { return index; });
                SetHostToday(g_state.tradingDate = MadeMarketDate);
            } },
    };
    for (const auto& [what, change] : changes) {
        Open(SystemFormula, "MA交易");
        Press(*dialog, IDOK);
        const std::string gain = List().GetItemText(0, 2);
        // Selecting a row is no change of the settings and must not mark the result as old.
        List().SetItemState(1, LVIS_SELECTED, LVIS_SELECTED);
        EXPECT_EQ(Status(), "测试完毕") << what;
        change();
        EXPECT_EQ(Status(), "此前的结果:测试完毕") << what;
        EXPECT_EQ(List().GetItemText(0, 2), gain) << what;
    }
    Press(*dialog, IDOK);
    EXPECT_EQ(Status(), "测试完毕");
    dialog->SetDlgItemText(Dlg::FirstParameterEdit, "4");
    // Back at the tested value, the result counts as current again: the settings are compared, not
    // the fact that somebody typed.
    dialog->SetDlgItemText(Dlg::FirstParameterEdit, "5.00");
    EXPECT_EQ(Status(), "测试完毕") << "as it was";

    Press(*dialog, Dlg::BestModeRadio);
    Press(*dialog, Dlg::SeveralModeRadio);
    EXPECT_EQ(Status(), "本次没有测试!") << "its figures are gone";

    // The chart computes with what stands in the dialog: no other figures may stand beside it.
    Press(*dialog, IDOK);
    dialog->SetDlgItemText(Dlg::FirstParameterEdit, "4");
    Item<CDateTimeCtrl>(*dialog, Dlg::EndPicker).SetDate(sunday);
    const std::function<void()> closeChart = [&] {
        auto* open = dynamic_cast<CTestPerfChartDlg*>(CWnd::GetActiveWindow());
        open ? open->EndDialog(IDCANCEL) : robot.Later(closeChart);
    };
    robot.Later(closeChart);
    Press(*dialog, Dlg::ChartButton);
    EXPECT_EQ(Status(), "测试完毕！");
    EXPECT_EQ(List().GetItemText(0, 2), "");
}

TEST_F(BacktestDialogs, TypedValuesAreTestedHoweverManyOthersThereAre)
{
    // Two such ranges would give ten thousand million combinations. Outside the search for the
    // best values they don't matter, as each instrument is run once with what was typed.
    for (FormulaParameter& parameter : std::span(Averages().parameters, 2))
        Limit(parameter, 1, 100000, 1);
    Open(SystemFormula, "MA交易");
    Press(*dialog, IDOK);
    EXPECT_EQ(Status(), "测试完毕");
    EXPECT_EQ(TakeMessage(), "");
}

TEST_F(BacktestDialogs, ExplorationFillsTheRowsOfCheckedSystems)
{
    Limit(Averages().parameters[0], 2, 6, 2);
    Limit(Averages().parameters[1], 10, 30, 10);
    // A limit of 500 is out of reach, so this system makes no trade and shows dashes instead of a
    // score.
    Limit(g_formulas->GetIndexInfo(SystemFormula, "BIAS交易")->parameters[1], 500, 500, 1);
    CBestIndexDlg explorer(nullptr);
    ASSERT_TRUE(explorer.Create(nullptr));
    auto& list = Item<CListCtrl>(explorer, CTestDlg::ResultList);
    for (const char* code : { "MA交易", "BIAS交易", "红三兵" })
        list.SetCheck(list.FindItem(code));
    Press(explorer, IDOK);

    // The comparison holds because the explorer tests the same instrument, over the same default
    // span.
    CTestedBars bars(*g_stockTable->GetCodeRecord(14), {});
    std::map<double, std::string> byScore;
    for (const float fast : { 2, 4, 6 }) {
        for (const float slow : { 10, 20, 30 })
            byScore.emplace(
                ScoreSystem(*bars.Run(SystemFormula, 0, std::array { fast, slow }), TotalReturn)->score, text::Format("%g,%g", fast, slow));
    }
    const auto cell = [&](const char* code, int column) { return list.GetItemText(list.FindItem(code), column); };
    EXPECT_EQ(cell("MA交易", CBestIndexDlg::ScoreColumn), FormatDecimals(byScore.rbegin()->first * 100, 1));
    EXPECT_EQ(cell("MA交易", CBestIndexDlg::ParametersColumn), byScore.rbegin()->second);
    EXPECT_EQ(cell("BIAS交易", CBestIndexDlg::ScoreColumn), "--  ");
    EXPECT_NE(cell("红三兵", CBestIndexDlg::WinsColumn), "");
    EXPECT_EQ(cell("KDJ交易", CBestIndexDlg::ScoreColumn), "");
    // Nine runs are the combinations of MA交易, three by three; the other checked systems account
    // for the rest.
    EXPECT_EQ(explorer.GetDlgItemText(CBestIndexDlg::TestsEdit), std::to_string(9 + 249));
    EXPECT_EQ(explorer.GetDlgItemText(CTestDlg::StatusLabel), "测试完毕!");
    // Checking further systems must not clear the rows that have results already.
    Press(explorer, CBestIndexDlg::SelectAllButton);
    EXPECT_NE(cell("红三兵", CBestIndexDlg::WinsColumn), "") << "it stays";
}

} // namespace
