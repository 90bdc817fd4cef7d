#pragma once

#include "data/pages/unit/Unit.h"
#include "data/pages/unit/UnitTypes.h"

// The wheel turns instruments. With Ctrl it shows more or fewer bars of the K-line chart below it. False: this is not one.
inline bool ZoomByWheel(CUnit* unit, int type, unsigned keys, short delta, CPoint at)
{
    return unit && type == FXT_UNIT && keys & MK_CONTROL
        && unit->ProcessMsg(WM_MOUSEWHEEL, MAKEWPARAM(static_cast<int>(keys), delta), MAKELPARAM(at.x, at.y));
}
