#pragma once

// How old the quotes of the stock table are. Used on the window thread only.

#include "data/records/HistoryRecords.h"
#include "data/records/Records.h"

// The day of the quote that this stands beside: abroad it may be another one than here.
int GetQuoteDate(const DsQuoteExtraRecord& extra);
int GetQuoteDate(const CodeRecord& code);

// Whether it came over the link that is open now. One from before a break, or from a file, may be any age.
bool IsQuoteFresh(const CodeRecord* record);
bool IsQuoteNew(const CodeRecord* record); // and in the last seconds: what nobody has looked at since may be hours old
constexpr unsigned QuickAnswer = 250;      // milliseconds that an old quote stays live: a page of a quick host doesn't flicker
void NoteFreshQuote(const CodeRecord* record);
void ForgetFreshQuotes(int link); // it was opened (0 main, 1 second host); the quotes of the other one stay fresh
void ForgetFreshQuotes();         // other records follow
