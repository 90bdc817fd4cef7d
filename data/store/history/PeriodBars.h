#pragma once

// Bars made into longer ones.

#include "data/records/HistoryRecords.h"
#include "data/records/Records.h"

#include <span>
#include <vector>

// Two days belong to the same bar when their keys are equal. For weeks, months, quarters and years.
int PeriodKey(int period, int date);

// Each rewrites the front of the bars with bars of the longer period and returns how many there are.
int GroupBars(std::span<DayRecord> bars, int size, const CodeRecord* record, bool keepsRest = false); // from the first bar on
int BuildPeriodBars(std::span<DayRecord> days, int period, const CodeRecord* record, int count = 1);

// Replaces the bars of a period by bars made from adjusted days, as far as these cover them whole. Without "replaceNewest"
// the last one stays as it is.
void MergeBars(std::span<DayRecord> periodBars, std::span<const DayRecord> days, int period, const CodeRecord* record, bool replaceNewest);

// As long as the close goes on in one direction, all bars become one.
std::vector<DayRecord> MakeRiseFallBars(std::span<const DayRecord> bars, const CodeRecord* record);
