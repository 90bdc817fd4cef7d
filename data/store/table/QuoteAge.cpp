#include "data/store/table/QuoteAge.h"

#include "data/store/LinkState.h"

#include <unordered_map>

static std::unordered_map<const CodeRecord*, int> g_fresh; // and the link that each came over

int GetQuoteDate(const DsQuoteExtraRecord& extra) { return extra.date > 0 ? extra.date : g_nHostToday; }

bool IsQuoteFresh(const CodeRecord* record) { return g_fresh.contains(record); }
void NoteFreshQuote(const CodeRecord* record) { g_fresh[record] = record->index >= FirstExtendedIndex ? 1 : 0; }

void ForgetFreshQuotes(int link)
{
    std::erase_if(g_fresh, [link](const auto& quote) { return quote.second == link; });
}

void ForgetFreshQuotes() { g_fresh.clear(); }
