#pragma once

// On which days an instrument was traded.

#include "data/records/Records.h"

#include <vector>

std::vector<int> GetTradingDatesBefore(const CodeRecord* record, int date, int count); // the nearest first

// The day of the 深沪 markets before the one of the tables. After a holiday it is known once the index has a quote and the local day bars
// reach it; until then it is the last working day.
int GetPrevTradingDate();
