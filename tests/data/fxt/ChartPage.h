#pragma once

// A page with K-line charts.

#include "data/fxt/FxtUnit.h"
#include "data/store/settings/UserSettings.h"
#include "modules/formulacalc/CalcInterface.h"
#include "platform/ui/Robot.h"
#include "tests/MadeMarket.h"
#include "tests/data/UnitPage.h"

// A chart whose parts a test can reach.
class CTestChart : public CFxtUnit
{
public:
    using CFxtUnit::ApplyTemplate;
    using CFxtUnit::CFxtUnit;
    using CFxtUnit::FindMine;
    using CFxtUnit::m_bars;
    using CFxtUnit::m_layout;
    using CFxtUnit::m_marks;
    using CFxtUnit::m_panes;
    using CFxtUnit::m_picture;
    using CFxtUnit::NeedsExdayCache;
    using CFxtUnit::OnBars;
    using CFxtUnit::OnPanesChanged;
    using CFxtUnit::Repaint;
    using CFxtUnit::SetPeriod;
    using CFxtUnit::TakeTemplateOff;

    std::vector<DayRecord>& m_rawBars = m_bars.m_rawBars;
    bool& m_isAwaiting = m_bars.m_isAwaiting;
    bool& m_isMovedAway = m_bars.m_isMovedAway;
};

class CChartPage : public CUnitPage
{
public:
    using CUnitPage::CUnitPage;

    CTestChart& AddChart(int style = 100, int hostOption = 0)
    {
        RegisterUnitClass(
            FXT_UNIT, [](const UnitCreateBlock& block) -> std::unique_ptr<CUnit> { return std::make_unique<CTestChart>(&block); });
        return Add<CTestChart>(FXT_UNIT, {}, style, hostOption);
    }
    static void Show(CFxtUnit& chart, int codeIndex)
    {
        chart.ProcessMsg(WM_UNIT_SETCODE, static_cast<WPARAM>(codeIndex), 0);
        chart.ProcessMsg(WM_UNIT_RELOAD, 0, 0);
        chart.ProcessMsg(WM_PAINT, 0, 0);
    }
};
