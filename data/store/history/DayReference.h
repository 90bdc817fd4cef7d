#pragma once

#include "data/records/HistoryRecords.h"
#include "data/records/Records.h"

// What a day's change counts from: the close before it, as dividends, new shares and splits of the day have left it.
double GetReferenceClose(const CodeRecord& code, const DayRecord& before, const DayRecord& day);
