#pragma once

// The tree of which the function, instrument, indicator and link trees are made.

#include "platform/ui/Controls.h"

class CFuncTreeBase : public CTreeCtrl
{
public:
    HTREEITEM GetItemByRow(int row) const; // of those in view by their branches, from 0; three levels count
};
