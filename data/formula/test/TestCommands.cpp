/*
 * Ties the back-test dialogs to the frame's commands and supplies the tour that tries them out.
 * The commands, the menu entry and the tour stops are constants at namespace scope, so
 * constructing them at program start is all that sets them up. Each stop opens its dialog, presses
 * its buttons as a user would and returns whether results appeared.
 */
#include "data/formula/select/WithoutTraces.h"
#include "data/formula/test/BestIndexDlg.h"
#include "data/formula/test/ParamTestDlg.h"
#include "data/formula/test/ProfitDetailDlg.h"
#include "data/formula/test/TestChartWnd.h"
#include "data/frame/FrameCommand.h"
#include "data/frame/TourStop.h"
#include "data/ids/FrameCommands.h"
#include "data/store/blocks/BlockCategories.h"

namespace
{

using CSystemTestDlg = CParamTestDlgOf<SystemFormula>;
using CConditionTestDlg = CParamTestDlgOf<ConditionFormula>;

// A template, so that each dialog type yields a plain function that fits a FrameCommand.
template <typename Dialog>
void Show(CWnd& frame)
{
    g_modelessDialogs.Show<Dialog>(&frame);
}

bool HasFormulas() { return g_formulas != nullptr; }

const FrameCommand testsSystem(CommandTestTradeSystem, Show<CSystemTestDlg>, {}, HasFormulas);
const FrameCommand testsCondition(CommandTestCondition, Show<CConditionTestDlg>, {}, HasFormulas);
const FrameCommand findsBestIndicator(CommandBestIndicator, Show<CBestIndexDlg>, {}, HasFormulas);
const MenuEntry bestIndicatorEntry(CommandBestIndicator, "探索最佳指标", CommandTestTradeSystem);

// ---- The tour

void Press(CWnd& dialog, int button) { dialog.SendMessage(WM_COMMAND, static_cast<WPARAM>(button)); }
CListCtrl& ResultsOf(CTestDlg& dialog) { return dynamic_cast<CListCtrl&>(*dialog.GetDlgItem(CTestDlg::ResultList)); }

bool TestSomeShares(CParamTestDlg& dialog)
{
    constexpr int shares = 8;
    dialog.AddInstruments(GetBlockRefCodes({}, shares));
    Press(dialog, IDOK);
    // The eight shares take rows 0 to 7, so row 8 must be the average of them all, and its first
    // figure must be filled.
    return ResultsOf(dialog).GetItemText(shares, 0) == "综合平均" && !ResultsOf(dialog).GetItemText(shares, 1).empty();
}

bool WorkSystemTest(CTour& tour, CParamTestDlg& dialog)
{
    const auto readLastTrade = [&](CTestPerfChartDlg& chart) {
        tour.robot.Key(VK_END);
        // End should put the cross-hair on the last trade. A position above 0 needs at least two
        // trades in view. Enter must then open that trade's details.
        return chart.GetChartWindow().GetChart().GetCursor() > 0 && tour.InDialog<CProfitDetailDlg>([&] { tour.robot.Key(VK_RETURN); });
    };
    return TestSomeShares(dialog) && tour.InDialog<CTestPerfChartDlg>([&] { Press(dialog, CParamTestDlg::ChartButton); }, readLastTrade)
        && tour.InDialog<CProfitDetailDlg>([&] { Press(dialog, CParamTestDlg::DetailButton); });
}

// Those with a few thousand combinations at most.
bool ExploreSmallSystems(CBestIndexDlg& dialog)
{
    constexpr int mostTests = 3000;
    CListCtrl& list = ResultsOf(dialog);
    int lastChecked = -1;
    for (int row = 0; row < list.GetItemCount(); ++row) {
        // Testing every combination of a large formula would take too long here, so only the small
        // ones are checked.
        if (CCombinations(*g_formulas->GetIndexInfo(SystemFormula, list.GetItemText(row, 0))).GetCount() <= mostTests)
            list.SetCheck(lastChecked = row);
    }
    Press(dialog, IDOK);
    // Looks at the last checked row only, as a sample for all.
    return !list.GetItemText(lastChecked, CBestIndexDlg::ScoreColumn).empty();
}

bool VisitSystems(CTour& tour)
{
    return tour.InDialog<CSystemTestDlg>(CommandTestTradeSystem, [&](CSystemTestDlg& dialog) { return WorkSystemTest(tour, dialog); });
}
bool VisitConditions(CTour& tour) { return tour.InDialog<CConditionTestDlg>(CommandTestCondition, TestSomeShares); }
bool VisitBest(CTour& tour) { return tour.InDialog<CBestIndexDlg>(CommandBestIndicator, ExploreSmallSystems); }

const TourStop systemStop(429, "backtest-system", WithoutTraces<VisitSystems>);
const TourStop conditionStop(430, "backtest-condition", WithoutTraces<VisitConditions>);
const TourStop bestStop(431, "backtest-best", WithoutTraces<VisitBest>);

} // namespace
