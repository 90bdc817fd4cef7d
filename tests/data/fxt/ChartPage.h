#pragma once

// A page with K-line charts.

#include "data/fxt/FxtUnit.h"
#include "data/pages/UnitView.h"
#include "data/store/settings/UserSettings.h"
#include "modules/formulacalc/CalcInterface.h"
#include "platform/ui/Robot.h"
#include "tests/MadeMarket.h"

class CChartPage : public CUnitView
{
public:
    explicit CChartPage(CSize size = { 1200, 800 }) : CUnitView(false), m_size(size)
    {
        m_frame.CreateEx(0, "View", "", WS_POPUP | WS_VISIBLE, { 0, 0, size.cx, size.cy }, nullptr, 0);
        CreateInFrame(&m_frame, nullptr, 1);
    }
    bool IsSlotShown(int, int) const override { return true; }
    void OnDraw(CDC*) override {}

    CFxtUnit& AddChart(int style = 100)
    {
        const int slot = Units.count;
        const UnitCreateBlock block { .Host = this, .UnitTable = &Units, .UnitId = slot, .Type = FXT_UNIT, .Style = style };
        UnitTypes[static_cast<size_t>(slot)] = FXT_UNIT;
        auto unit = std::make_unique<CFxtUnit>(&block);
        CFxtUnit& chart = *unit;
        SetUnit(slot, std::move(unit));
        chart.ProcessMsg(WM_UNIT_PLACE, 0, MAKELPARAM(m_size.cx, m_size.cy));
        return chart;
    }
    static void Show(CFxtUnit& chart, int codeIndex)
    {
        chart.ProcessMsg(WM_UNIT_SETCODE, static_cast<WPARAM>(codeIndex), 0);
        chart.ProcessMsg(WM_UNIT_RELOAD, 0, 0);
        chart.ProcessMsg(WM_PAINT, 0, 0);
    }

private:
    CSize m_size;
    CWnd m_frame;
};
