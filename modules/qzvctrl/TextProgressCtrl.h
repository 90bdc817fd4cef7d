#pragma once

// A progress bar that writes the share that is done. It may take over a bar of a template.

#include "platform/ui/Controls.h"

#include "platform/ui/ControlOptions.h"

class CTextProgressCtrl : public CProgressCtrl
{
public:
    void PreSubclassWindow() override { ShowPercent(*this, true); }
};
