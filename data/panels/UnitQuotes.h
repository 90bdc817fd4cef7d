#pragma once

// How units get their instrument's quote, and the trade that two quotes in a row stand for.

#include "data/controls/ColorScheme.h"
#include "data/pages/unit/Unit.h"
#include "data/quote/ReplyRecords.h"

#include <cstdint>
#include <ctime>
#include <optional>
#include <span>

class CHqUnit;

// Before the first trades are asked for: counted from an old quote, the next trade would hold all that was traded since. The reply
// is a push for the whole page.
void RequestPushedQuote(const CUnit& unit);
const CHqUnit* FindQuotePanel(const CUnit& unit); // of the same instrument in its page: it asks for the quote and the order flow, too
void TakeQuoteReply(const CUnit& unit);           // of RequestSingleQuote: into the stock table, and to all who show the instrument

// Until the host answers, a panel has the quote of an earlier visit, which may be hours old. While the market trades that is painted dim,
// but not for the moment that a quick host needs.
class COldQuote
{
public:
    void Begin(const CUnit& unit); // of another instrument
    void End() { m_isShown = false; }
    bool IsDim(const CUnit& unit);
    std::optional<CPriceColors> UseColors(const CUnit& unit); // for as long as it lives

private:
    std::uint64_t m_since = 0;
    bool m_isShown = false;
};

// The order flow of the day, and that of the days before where it is missing. Both replies are pushes for the whole page.
void RequestOrderFlow(const CUnit& unit, int recordReply, int historyReply);
void TakeOrderFlow(const CUnit& unit, int type);

// In which minute a trade stands that a quote has just told of
int GetTradeMinute(const CUnit& unit);

// All that was traded between the two, as one trade; nothing when the quote has not moved.
std::optional<TickRecord> MakeTickOfQuotes(const CUnit& unit, const QuoteRecord& before, const QuoteRecord& now);

// Quotes are seconds apart. After a pause, as when the machine has slept, one may stand for many trades, and only the host can tell
// them apart.
class CQuotePause
{
public:
    void Begin(); // the host is asked for the trades

    // How many of the trades that the host has just told the quote knows. The host may have traded since it told the quote: the next one
    // brings these trades, and they would stand twice.
    size_t CountTradesOfQuote(const CUnit& unit, const QuoteRecord& quote, std::span<const TickRecord> trades);

    void OnQuote(); // with each quote, before its trade is made
    bool HidesTrades(const CUnit& unit, const TickRecord& tick, const QuoteRecord& now);

private:
    std::time_t m_heardAt = 0;
    bool m_isLong = false;
    bool m_isBeforeTrades = false; // the quote may be older than all that the host has told
};
