#pragma once

// Companies that have left the exchanges. No code list knows them; a host still has their day bars.

#include "data/records/HistoryRecords.h"
#include "data/records/ReferenceRecords.h"
#include "quotehost/TradingDay.h"

// Lines of market, code and name: all that were gone by that day.
std::string DelistedTable(const CTradingDay& day);

// Oldest first; none for any other code.
std::vector<DayRecord> DelistedBarsOf(const CTradingDay& day, int market, std::string_view code);

// Of all that were gone by that day: a terminal keeps what it learned while they were listed.
std::vector<GbbqRecord> DelistedCapitalRecords(const CTradingDay& day);
