/*
 * Runs the engine's formula window under a flag that makes CheckNoWorkRuns refuse other work
 * meanwhile, and posts word to the frame only when something was changed.
 */
#include "data/formula/indicators/EditFormula.h"

#include "data/formula/indicators/FormulaRun.h"
#include "data/pages/ChartStates.h"
#include "data/pages/PageServices.h"
#include "data/pages/unit/UnitMessages.h"
#include "modules/formulacalc/CalcInterface.h"

bool EditFormula(int kind, int number, int slot)
{
    if (!CheckNoWorkRuns(0))
        return false;
    g_charts.isEngineDialogOpen = true;
    const bool isChanged = g_formulas->PopupDlg(kind, number, slot) != 0;
    g_charts.isEngineDialogOpen = false;
    if (isChanged)
        PostToFrame(WM_UNIT_FORMULASCHANGED);
    return isChanged;
}
