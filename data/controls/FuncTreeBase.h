#pragma once

// The tree of which the function, instrument, indicator and link trees are made. Its container shows the terminal's own scroll
// bar beside it, and hears of every paint when to set it anew.

#include "platform/ui/ControlOptions.h"

constexpr unsigned WM_FUNCTREE_PAINTED = 2174; // posted to the parent

class CFuncTreeBase : public CTreeCtrl
{
public:
    explicit CFuncTreeBase(bool hasOwnGround = false) : m_hasOwnGround(hasOwnGround) {} // painted by DrawBackground

    void PreSubclassWindow() override;

protected:
    virtual void DrawBackground(CDC*, const CRect&) {}

private:
    bool m_hasOwnGround;
};
