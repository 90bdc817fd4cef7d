#pragma once

// A page with K-line charts.

#include "data/fxt/FxtUnit.h"
#include "data/store/settings/UserSettings.h"
#include "modules/formulacalc/CalcInterface.h"
#include "platform/ui/Robot.h"
#include "tests/MadeMarket.h"
#include "tests/data/UnitPage.h"

class CChartPage : public CUnitPage
{
public:
    using CUnitPage::CUnitPage;

    CFxtUnit& AddChart(int style = 100) { return Add<CFxtUnit>(FXT_UNIT, {}, style); }
    static void Show(CFxtUnit& chart, int codeIndex)
    {
        chart.ProcessMsg(WM_UNIT_SETCODE, static_cast<WPARAM>(codeIndex), 0);
        chart.ProcessMsg(WM_UNIT_RELOAD, 0, 0);
        chart.ProcessMsg(WM_PAINT, 0, 0);
    }
};
