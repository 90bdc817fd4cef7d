#pragma once

// The small strips below a chart: windows of its page that speak to the unit.

#include "data/controls/VrlnSwitchEx.h"
#include "data/pages/unit/Unit.h"

#include <memory>

std::unique_ptr<CVrlnSwitchEx> MakeUnitStrip(const CUnit& unit, int id, int style);
std::unique_ptr<CVrlnSwitchEx> MakeUnitButton(
    const CUnit& unit, int id, const char* caption, const char* tip, std::uint32_t message); // sent to the unit
