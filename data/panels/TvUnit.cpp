// An empty panel with the borders of the side units, for a slot that has nothing to show.

#include "data/pages/unit/UnitTypes.h"
#include "data/panels/SideUnit.h"

namespace
{

class CTvUnit : public CSideUnit
{
public:
    using CSideUnit::CSideUnit;

private:
    void Load(bool) override {}
    void PaintSheet(CTextSheet&) override {}
};

const UnitClass<CTvUnit> isRegistered(TV_UNIT);

} // namespace
