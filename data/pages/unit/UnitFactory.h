#pragma once

// What every page does when it makes a unit, around MakeUnit.

#include "data/pages/unit/UnitTypes.h"

// The block then describes the plug-in's unit. False when that plug-in isn't loaded.
bool UsePlugIn(UnitCreateBlock& block, std::string_view name);
bool UsePlugInOfType(UnitCreateBlock& block);

std::unique_ptr<CUnit> MakeBlankUnit(const UnitCreateBlock& block); // it shows its ground and nothing else

// Tell a unit, before it gets its instrument, which kind of list or page it is. Pages lie in the installation; "%d" is the unit's number.
void ConfigureUnit(CUnit& unit, int type); // as its type has it
void ConfigureUnit(CUnit& unit, int variant, const char* page);

// For a new K-line chart: a period, and a common indicator by its function. -1: as the chart has it.
void ApplyChartWishes(CUnit& kline, int period, int indicatorFunction);
