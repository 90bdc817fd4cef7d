#pragma once

// How units get their instrument's quote, and the trade that two quotes in a row stand for.

#include "data/pages/unit/Unit.h"
#include "data/quote/ReplyRecords.h"

#include <optional>

// Before the first trades are asked for: counted from an old quote, the next trade would hold all that was traded since. The reply
// is a push for the whole page.
void RequestPushedQuote(const CUnit& unit);
void TakeQuoteReply(const CUnit& unit); // of RequestSingleQuote: into the stock table, and to all who show the instrument

// All that was traded between the two, as one trade; nothing when the quote has not moved.
std::optional<TickRecord> MakeTickOfQuotes(const CUnit& unit, const QuoteRecord& before, const QuoteRecord& now);
