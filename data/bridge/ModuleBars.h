#pragma once

// Bars of the store as outside modules and the formula engine take them.

#include "data/records/HistoryRecords.h"
#include "data/records/Records.h"
#include "modules/formulacalc/CalcRecords.h"

#include <span>

using ModuleBarRecord = CalcBarRecord; // one for all modules

// One row for each bar, as far as the room reaches; how many there are.
int ConvertRecordsForModule(const CodeRecord* code, int period, std::span<const DayRecord> bars, std::span<ModuleBarRecord> rows);
