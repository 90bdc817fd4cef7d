#pragma once

// The bar of the running day, made from the live quote.

#include "data/records/HistoryRecords.h"
#include "data/records/Records.h"

// Volume, amount and the last four bytes of a day bar. A volume in lots becomes shares, unless that is too much for the
// field: then the lot size stands in the last bytes.
void PackBarVolume(const CodeRecord* code, DayRecord& bar, const QuoteRecord& quote, double volume, bool inLots, bool withCounts);

// Prices, too: what the quote does not have yet becomes the last price, or the previous close.
void RebuildLiveBar(const CodeRecord* code, DayRecord& bar, const QuoteRecord& quote, double volume);
