/*
 * Makes switch windows as children of a unit's host; a button is such a strip with a single item
 * that sends its message to the unit.
 */
#include "data/charts/UnitStrips.h"

std::unique_ptr<CVrlnSwitchEx> MakeUnitStrip(const CUnit& unit, int id, int style)
{
    auto bar = std::make_unique<CVrlnSwitchEx>(unit.Host, unit.Host);
    bar->SetStyle(style);
    bar->UseScheme(12);
    bar->SetRoomy();
    // Neither WS_VISIBLE nor a size is given here: placing and showing are left to the caller.
    bar->Create("VRLN_SwitchEx", "", static_cast<std::uint32_t>(WS_CHILD), {}, unit.Host, id);
    return bar;
}

std::unique_ptr<CVrlnSwitchEx> MakeUnitButton(const CUnit& unit, int id, const char* caption, const char* tip, std::uint32_t message)
{
    auto bar = MakeUnitStrip(unit, id, SwitchFlatEqual);
    bar->InsertItemWithTip(0, caption, tip, WM_UNIT_BYSLOT, message, unit.UnitId, ItemActsAgain);
    bar->SetCurSel(CVrlnSwitchEx::NoSelection);
    return bar;
}
