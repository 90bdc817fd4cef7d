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

// One bar of a long period.
DayRecord JoinDays(std::span<const DayRecord> days, const CodeRecord* record);

// An event in the middle of a bar can only be estimated there. Where the days are known that make up the bar that the host sent, it is
// made of these days, adjusted. They begin with the first bar's.
void MergeBars(std::span<DayRecord> bars, std::span<const DayRecord> sent, std::span<const DayRecord> days,
    std::span<const DayRecord> adjustedDays, const CodeRecord* record);

// As long as the close goes on in one direction, all bars become one.
std::vector<DayRecord> MakeRiseFallBars(std::span<const DayRecord> bars, const CodeRecord* record);
