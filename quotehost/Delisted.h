#pragma once

// Companies that have left the exchanges. No code list knows them; a host still has their day bars.

#include "data/records/HistoryRecords.h"
#include "quotehost/TradingDay.h"

// Lines of market, code and name: all that were gone by that day.
std::string DelistedTable(const CTradingDay& day);

// Oldest first; none for any other code.
std::vector<DayRecord> DelistedBarsOf(const CTradingDay& day, int market, std::string_view code);
