#pragma once

// Bars of the chart made into other bars.

#include "data/records/HistoryRecords.h"

#include <span>
#include <string>
#include <vector>

bool IsEmptyBar(const DayRecord& bar); // without any price, or damaged

bool IsMinutePeriod(int period);
bool IsSamePeriodBar(int dateA, int dateB, int period); // never for minutes

// An overlaid instrument's bars, one below each of the chart's; gap bars where it has none.
void AlignBars(std::span<const DayRecord> chart, std::span<const DayRecord> others, int period, std::vector<DayRecord>& aligned);

const char* GetWeekdayName(int date); // "日", "一" ...
std::string FormatBarDate(int date);  // "2023/05/06/六"
