#pragma once

// A progress bar whose colour changes along its length.

#include "platform/ui/ControlOptions.h"
#include "platform/ui/Controls.h"

#include <utility>

class CColorProgressCtrl : public CProgressCtrl
{
public:
    void SetColors(COLORREF start, COLORREF end) { SetBarColors(start, end); }
    void SetShowPercent(bool show) { ShowPercent(*this, show); }
    void SetRange(int lower, int upper); // and begins anew
    void SetRange32(int lower, int upper) { SetRange(lower, upper); }
    int SetStep(int step) { return std::exchange(m_step, step); }
    int StepIt() { return SetPos(GetPos() + m_step); } // stays full past the end
    void PreSubclassWindow() override;

private:
    int m_step = 10;
};
