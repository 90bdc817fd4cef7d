#pragma once

// The kinds of units, by the numbers and names that layout files use. A unit registers its class with one line in its own
// file:
//
//     static const UnitClass<CZstUnit> intradayChart(ZST_UNIT);

#include "data/pages/unit/Unit.h"

#include <memory>
#include <string_view>

enum UnitTypeCode : int {
    ZST_UNIT = 0,
    FXT_UNIT = 1,
    HQ_UNIT = 2,
    TICK_UNIT = 3,
    FJB_UNIT = 4,
    FSB_UNIT = 5,
    CDP_UNIT = 6,
    MMP_UNIT = 7,
    HQGRID_UNIT = 8,
    CB_UNIT = 9,
    HISK_UNIT = 10,
    BIGVOL_UNIT = 11,
    KLIST_UNIT = 12,
    ZHSORT_UNIT = 13,
    RADAR_UNIT = 15,
    LOWHQ_UNIT = 16,
    WEB_UNIT = 17,
    TICKSTAT_UNIT = 18,
    TICKZST_UNIT = 19,
    SEAT_UNIT = 20,
    EXTENSION_UNIT = 21 /* the page's current extension tab */,
    GLHQ_UNIT = 22,
    F10_UNIT = 24,
    RMREPORT_UNIT = 25,
    CWCT_UNIT = 26,
    ROZUVU_UNIT = 27,
    INFO_UNIT = 28,
    ORDER_UNIT = 29,
    HQ10_UNIT = 30,
    TICK2_UNIT = 31,
    QUEUE_UNIT = 32,
    TV_UNIT = 37,
    WTFB_UNIT = 38,
    ZLGJT_UNIT = 39,
    ZLFXB_UNIT = 40,
    GP_PJPAGE_UNIT = 42,
    HY_PJPAGE_UNIT = 43,
    GPPAGE_UNIT = 44,
    HYPAGE_UNIT = 45,
    OBPAGE_UNIT = 46,
    ZNJPAGE_UNIT = 47,
    KHFX_UNIT = 48,
    GRCG_UNIT = 49,
    EXTERN1_UNIT = 50,
    EXTERN100_UNIT = 149,
};

// What a unit is within its kind. Charts pinned to an index or to a member of the user's set, small and large tables; from
// HQGRID_ALL on, the first category of a quote grid.
enum UnitStyleCode : int {
    ZST_BIG = 0,
    ZST_CELL = 50,
    ZST_SIDE = 51,
    ZST_SIDEINDEX = 52,
    ZST_SHDP = 53,
    ZST_SZDP,
    ZST_HS300,
    ZST_ZXB,
    ZST_CYB,
    ZST_HSI,
    ZST_ZXG0,
    ZST_ZXG1,
    ZST_ZXG2,
    FXT_BIG = 100,
    FXT_CELL = 101,
    FXT_SHDP = 102,
    FXT_SZDP,
    FXT_HS300,
    FXT_ZXB,
    FXT_CYB,
    FXT_HSI,
    FXT_ZXG0,
    FXT_ZXG1,
    FXT_ZXG2,
    TICK_BIG = 300,
    TICK_SMALL = 301,
    FJB_BIG = 400,
    FJB_SMALL = 401,
    FSB_BIG = 500,
    FSB_SMALL = 501,
    MMP_BIG = 700,
    MMP_SMALL = 701,
    HQGRID_ALL = 800,
    HQGRID_SYSBK = 824,
    HQGRID_EXTENDED = 832,
};

std::string GetUnitTypeName(int type);   // "ZST_UNIT"; empty for a number that stands for nothing
int FindUnitType(std::string_view name); // -1 when there is none

using UnitMaker = std::unique_ptr<CUnit> (*)(const UnitCreateBlock&);
void RegisterUnitClass(int type, UnitMaker maker);
bool HasUnitClass(int type);

// By the type in the block; null for a kind without a class.
std::unique_ptr<CUnit> MakeUnit(const UnitCreateBlock& block);

template <typename Unit>
struct UnitClass
{
    explicit UnitClass(int type)
    {
        RegisterUnitClass(type, [](const UnitCreateBlock& block) -> std::unique_ptr<CUnit> { return std::make_unique<Unit>(&block); });
    }
};
