#pragma once

// The values of one bar, in the window of its day.

#include "data/panels/SideUnit.h"
#include "data/store/reference/HqCacheStore.h"

class CFutSnapUnit : public CSideUnit
{
public:
    using CSideUnit::CSideUnit;

private:
    void Load(bool mayRequest) override;
    void PaintSheet(CTextSheet& sheet) override;

    ShareCapital m_capital; // of that day
};
