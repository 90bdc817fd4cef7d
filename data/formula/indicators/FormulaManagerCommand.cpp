/*
 * Hooks the formula manager into the frame as a command and a tour stop. The command runs the
 * dialog modally and afterwards tells the frame to compute again if a formula was changed; it is
 * greyed while a calculation runs.
 */
#include "data/formula/indicators/FormulaManagerDlg.h"
#include "data/frame/FrameCommand.h"
#include "data/frame/TourStop.h"
#include "data/ids/FrameCommands.h"
#include "data/pages/ChartStates.h"
#include "data/pages/unit/UnitMessages.h"
#include "data/store/CalcBusy.h"
#include "modules/formulacalc/CalcInterface.h"

namespace
{

// Charts compute again with what was changed.
void ManageFormulas(CWnd& frame)
{
    if (!g_formulas || g_bCalcBusy)
        return;
    CFormulaManagerDlg manager(&frame);
    // Held for the whole dialog, so that CheckNoWorkRuns turns away calculations that need the
    // formulas unchanged.
    g_charts.isEngineDialogOpen = true;
    manager.DoModal();
    g_charts.isEngineDialogOpen = false;
    if (manager.m_isChanged)
        frame.SendMessage(WM_UNIT_FORMULASCHANGED);
}

const FrameCommand managesFormulas(
    CommandFormulas, ManageFormulas, [](CCmdUI& state) { state.Enable(!g_bCalcBusy); }, [] { return g_formulas != nullptr; });

const TourStop formulaStop(100, "formulas", [](CTour& tour) { return tour.InDialog<CFormulaManagerDlg>(CommandFormulas); });

} // namespace
