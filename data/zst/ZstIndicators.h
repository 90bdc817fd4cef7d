#pragma once

// The two formulas of an intraday chart: the one in the pane below and the one over the prices.

#include "data/zst/ZstIndicator.h"
#include "data/zst/ZstMinutes.h"

class CZstIndicators
{
public:
    void Calc(const CUnit& unit, const CZstMinutes& minutes); // those that show
    CZstIndicator* GetMain() { return m_showsMain ? &m_main : nullptr; }
    int GetStart() const { return m_calcStart; } // minutes of the days shown that come before the first value

    CZstIndicator m_pane, m_main;
    bool m_showsMain = false;

private:
    void BuildCalcInput(const CUnit& unit, const CZstMinutes& minutes);

    std::vector<CalcBarRecord> m_calcBars;
    int m_calcStart = 0;
};
