#pragma once

// A progress bar whose colour changes along its length.

#include "platform/ui/Controls.h"

class CColorProgressCtrl : public CProgressCtrl
{
public:
    void SetColors(COLORREF start, COLORREF end) { SetBarColors(start, end); }
    void PreSubclassWindow() override;
};
