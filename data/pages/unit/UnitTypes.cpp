/*
 * Translates unit types between numbers and names, and keeps the table of functions that make
 * units. UnitClass objects fill that table through RegisterUnitClass while the program starts;
 * MakeUnit later looks up the block's type there and calls the function it finds. Names and makers
 * are independent: a type can have a name and yet no class.
 */
#include "data/pages/unit/UnitTypes.h"

#include <map>

namespace
{

struct TypeName
{
    int type;
    std::string_view name;
};
constexpr TypeName typeNames[] = {
    { ZST_UNIT, "ZST_UNIT" }, { FXT_UNIT, "FXT_UNIT" }, { HQ_UNIT, "HQ_UNIT" }, { TICK_UNIT, "TICK_UNIT" }, { FJB_UNIT, "FJB_UNIT" },
    { FSB_UNIT, "FSB_UNIT" }, { CDP_UNIT, "CDP_UNIT" }, { MMP_UNIT, "MMP_UNIT" }, { HQGRID_UNIT, "HQGRID_UNIT" }, { CB_UNIT, "CB_UNIT" },
    { HISK_UNIT, "HISK_UNIT" }, { BIGVOL_UNIT, "BIGVOL_UNIT" }, { KLIST_UNIT, "KLIST_UNIT" }, { ZHSORT_UNIT, "ZHSORT_UNIT" },
    { RADAR_UNIT, "RADAR_UNIT" }, { LOWHQ_UNIT, "LOWHQ_UNIT" }, { WEB_UNIT, "WEB_UNIT" }, { TICKSTAT_UNIT, "TICKSTAT_UNIT" },
    { TICKZST_UNIT, "TICKZST_UNIT" }, { SEAT_UNIT, "SEAT_UNIT" }, { GLHQ_UNIT, "GLHQ_UNIT" }, { F10_UNIT, "F10_UNIT" },
    { RMREPORT_UNIT, "RMREPORT_UNIT" }, { CWCT_UNIT, "CWCT_UNIT" }, { INFO_UNIT, "INFO_UNIT" }, { ORDER_UNIT, "ORDER_UNIT" },
    { HQ10_UNIT, "HQ10_UNIT" }, { TICK2_UNIT, "TICK2_UNIT" }, { QUEUE_UNIT, "QUEUE_UNIT" }, { TV_UNIT, "TV_UNIT" }, { WTFB_UNIT, "WTFB_UNIT" },
    { ZLGJT_UNIT, "ZLGJT_UNIT" }, { ZLFXB_UNIT, "ZLFXB_UNIT" }, { GP_PJPAGE_UNIT, "GP_PJPAGE_UNIT" }, { HY_PJPAGE_UNIT, "HY_PJPAGE_UNIT" },
    { GPPAGE_UNIT, "GPPAGE_UNIT" }, { HYPAGE_UNIT, "HYPAGE_UNIT" }, { OBPAGE_UNIT, "OBPAGE_UNIT" }, { KHFX_UNIT, "KHFX_UNIT" }, { GRCG_UNIT, "GRCG_UNIT" },
};

// Names of this range are composed, not listed, and count from 1: type 50 is "EXTERN1_UNIT", type
// 149 "EXTERN100_UNIT".
constexpr std::string_view externPrefix = "EXTERN";
constexpr std::string_view externSuffix = "_UNIT";

std::map<int, UnitMaker>& Makers()
{
    // Being local, the map is built on the first call, so static objects of other source files can
    // register in whatever order they are initialised.
    static std::map<int, UnitMaker> makers; // filled before main begins
    return makers;
}

} // namespace

std::string GetUnitTypeName(int type)
{
    if (type >= EXTERN1_UNIT && type <= EXTERN100_UNIT)
        return std::string(externPrefix) + std::to_string(type - EXTERN1_UNIT + 1) + std::string(externSuffix);
    for (const TypeName& entry : typeNames) {
        if (entry.type == type)
            return std::string(entry.name);
    }
    return {};
}

int FindUnitType(std::string_view name)
{
    for (const TypeName& entry : typeNames) {
        if (entry.name == name)
            return entry.type;
    }
    // Comparing with composed names accepts only the exact spelling: "EXTERN7_UNIT" gives 56,
    // "EXTERN07_UNIT" gives -1.
    for (int type = EXTERN1_UNIT; type <= EXTERN100_UNIT; ++type) {
        if (GetUnitTypeName(type) == name)
            return type;
    }
    return -1;
}

// Registering a type again replaces its earlier maker.
void RegisterUnitClass(int type, UnitMaker maker) { Makers()[type] = maker; }

bool HasUnitClass(int type) { return Makers().contains(type); }

std::unique_ptr<CUnit> MakeUnit(const UnitCreateBlock& block)
{
    // Unlike the index operator, find adds no empty entry for an unknown type, which HasUnitClass
    // would then report as present.
    const auto maker = Makers().find(block.Type);
    return maker == Makers().end() ? nullptr : maker->second(block);
}
