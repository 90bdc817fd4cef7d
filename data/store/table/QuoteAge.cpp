#include "data/store/table/QuoteAge.h"

#include "data/store/LinkState.h"
#include "data/store/table/StockTable.h"
#include "platform/base/Clock.h"

#include <cstdlib>
#include <unordered_map>

namespace
{

struct Arrival
{
    int link;
    std::time_t time;
};
std::unordered_map<const CodeRecord*, Arrival> g_fresh;

} // namespace

int GetQuoteDate(const DsQuoteExtraRecord& extra) { return extra.date > 0 ? extra.date : GetHostQuoteDate(); }

int GetQuoteDate(const CodeRecord& code)
{
    QuoteRecord quote {};
    DsQuoteExtraRecord extra {};
    g_stockTable->GetQuote(&code, &quote, nullptr, &extra);
    return GetQuoteDate(extra);
}

bool IsQuoteFresh(const CodeRecord* record) { return g_fresh.contains(record); }

bool IsQuoteNew(const CodeRecord* record)
{
    constexpr std::time_t longest = 10; // seconds: some periods in which what is shown, ordered or watched is asked for
    const auto arrival = g_fresh.find(record);
    return arrival != g_fresh.end() && std::abs(clocks::Now() - arrival->second.time) <= longest; // the clock may be set back
}

void NoteFreshQuote(const CodeRecord* record) { g_fresh[record] = { record->index >= FirstExtendedIndex ? 1 : 0, clocks::Now() }; }

void ForgetFreshQuotes(int link)
{
    std::erase_if(g_fresh, [link](const auto& quote) { return quote.second.link == link; });
}

void ForgetFreshQuotes() { g_fresh.clear(); }
