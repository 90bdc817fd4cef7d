#include "data/store/table/QuoteAge.h"

#include "data/store/LinkState.h"

#include <unordered_set>

static std::unordered_set<const CodeRecord*> g_fresh;

int GetQuoteDate(const DsQuoteExtraRecord& extra) { return extra.date > 0 ? extra.date : g_nHostToday; }

bool IsQuoteFresh(const CodeRecord* record) { return g_fresh.contains(record); }
void NoteFreshQuote(const CodeRecord* record) { g_fresh.insert(record); }
void ForgetFreshQuotes() { g_fresh.clear(); }
