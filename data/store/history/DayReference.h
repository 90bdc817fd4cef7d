#pragma once

#include "data/records/HistoryRecords.h"
#include "data/records/Records.h"

// What a day's change counts from: the close before it, as dividends, new shares and splits of the day have left it. Where the days are
// adjusted, events that this has evened out count no more.
double GetReferenceClose(const CodeRecord& code, const DayRecord& before, const DayRecord& day, int adjustType = 0);
