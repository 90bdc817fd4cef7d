#pragma once

// The styles of units by the names that layout files give them.

#include "data/pages/unit/UnitTypes.h"

#include <optional>
#include <string>

// Quote grids that show a single kind of list.
enum GridStyleCode : int {
    HQGRID_AG = HQGRID_ALL + 1,
    HQGRID_BG,
    HQGRID_QZ,
    HQGRID_ZQ,
    HQGRID_JJ,
    HQGRID_SB,
    HQGRID_SPEC,
    HQGRID_ZX,
    HQGRID_DY,
    HQGRID_HY,
    HQGRID_GN,
    HQGRID_FG,
    HQGRID_ZS,
    HQGRID_ZH,
    HQGRID_ZD,
    HQGRID_ZJHHY,
    HQGRID_CCG,
    HQGRID_SHAG,
    HQGRID_SZAG,
    HQGRID_ZXB,
    HQGRID_CYB,
    HQGRID_AJH,
    HQGRID_HKRELATE,
};
static_assert(HQGRID_HKRELATE + 1 == HQGRID_SYSBK);

constexpr int BlankUnit = -1; // its type and its style

std::string GetUnitStyleName(int style); // empty for one without a name
std::optional<int> FindUnitStyle(std::string_view name);
