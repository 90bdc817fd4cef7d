#pragma once

// Charts that are drawn from the bars themselves. Lists of indicators offer them beside the formulas.

#include "modules/formulacalc/IndexInfo.h"

#include <span>
#include <string_view>

constexpr std::uint8_t SpecialChartKind = 6;
enum SpecialChartNumber { EquivolumeChart, EquivolumeKlines, CompressedChart, OxChart, OxHighLowChart, TpoChart, LineBoxChart, TowerChart };

std::span<const tag_INDEXINFO> GetSpecialCharts();                 // by number
const tag_INDEXINFO* FindSpecialChart(std::string_view shortName); // in any letter case; null when there is none
