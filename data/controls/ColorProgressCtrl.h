#pragma once

// A progress bar whose colour changes along its length.

#include "platform/ui/ControlOptions.h"
#include "platform/ui/Controls.h"

class CColorProgressCtrl : public CProgressCtrl
{
public:
    void SetColors(COLORREF start, COLORREF end) { SetBarColors(start, end); }
    void SetShowPercent(bool show) { ShowPercent(*this, show); }
    void PreSubclassWindow() override;
};
