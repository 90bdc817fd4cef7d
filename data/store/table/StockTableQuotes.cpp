// Quotes and companion records: read by the windows, written by the decoders.

#include "data/store/table/StockTable.h"

#include "data/records/ExtendedMarkets.h"
#include "data/store/settings/GlobalState.h"
#include "data/store/table/Instruments.h"
#include "data/store/table/QuoteAge.h"
#include "modules/api/IsGiven.h"

#include <algorithm>
#include <cmath>

// HasQuoteChanged treats price moves up to this size as none.
constexpr float SmallestPrice = 0.0001f;

// The result is the whole market's set of tables, not one row. A non-null result proves that the
// index lies below codeCount, so callers use the same index on it without a further check. Other
// markets give null.
CStockTable::MarketRows* CStockTable::RowsAt(int market, int index)
{
    if (market != Shenzhen && market != Shanghai)
        return nullptr;
    return index >= 0 && index < m_markets[market].codeCount ? &m_markets[market] : nullptr;
}

// Gives null for a null record and for records of extended markets alike, so one test in the
// callers covers both.
CStockTable::MarketRows* CStockTable::RowsOf(const CodeRecord* record) { return record ? RowsAt(record->market, record->index) : nullptr; }

// Takes null, so that optional outputs can be cleared without a check at each call.
template <typename Record>
static void Clear(Record* record)
{
    if (record)
        *record = {};
}

// The outputs are zeroed before the record is looked at, so a failed read leaves zeros and not the
// quote of another instrument. For an extended market true doesn't promise a quote: where the
// tables hold none, the zeros stay.
bool CStockTable::GetQuote(const CodeRecord* record, QuoteRecord* quote, QuoteDepthRecord* depth, DsQuoteExtraRecord* extra)
{
    if (!quote)
        return false;
    Clear(quote);
    Clear(depth);
    Clear(extra);
    if (!record)
        return false;

    // The index alone decides between the two sets of tables. Only the extended ones fill extra;
    // for Shenzhen and Shanghai it stays zero.
    if (record->index >= FirstExtendedIndex) {
        GetDsQuote(record, quote, depth, extra);
    } else {
        const MarketRows* rows = RowsOf(record);
        if (!rows)
            return false;
        *quote = rows->quotes[record->index];
        if (depth)
            *depth = rows->depths[record->index];
    }

    // Here a read also writes: a currency without a previous close gets it from its quote. The
    // record passed in is const, so the writable one is fetched from the table by index.
    if (record->kind == CurrencyClass && !IsGiven(record->prevClose)) {
        if (CodeRecord* own = GetDsRecord(record->index))
            own->prevClose = quote->prevClose;
    }
    return true;
}

bool CStockTable::GetQuoteByCode(QuoteRecord* quote, std::string_view code, int market, QuoteDepthRecord* depth, DsQuoteExtraRecord* extra)
{
    return GetQuote(FindCodeRecord(code, market), quote, depth, extra);
}

// Leaves the outputs untouched when it finds no row. Callers must zero them first, as GetQuote
// does.
void CStockTable::GetDsQuote(const CodeRecord* record, QuoteRecord* quote, QuoteDepthRecord* depth, DsQuoteExtraRecord* extra)
{
    // An index below FirstExtendedIndex gives a negative difference, which wraps to a huge size_t,
    // and a null record gets the size itself. One comparison then refuses both along with
    // positions past the end.
    const size_t position = record ? static_cast<size_t>(record->index - FirstExtendedIndex) : m_dsQuotes.size();
    if (position >= m_dsQuotes.size())
        return;
    if (quote)
        *quote = m_dsQuotes[position];
    if (depth)
        *depth = m_dsDepths[position];
    if (extra)
        *extra = m_dsExtras[position];
}

// The queue is zeroed first, so false never leaves old orders in it.
bool CStockTable::GetOrderQueue(const CodeRecord* record, OrderQueueRecord* queue) const
{
    Clear(queue);
    const MarketRows* rows = RowsOf(record);
    if (!rows || !queue)
        return false;
    *queue = rows->queues[record->index];
    return true;
}

bool CStockTable::GetCodeCounter(const CodeRecord* record, int* counter) const
{
    if (counter)
        *counter = 0; // nothing counts the ticks of an instrument
    return RowsOf(record) != nullptr;
}

// Unlike GetQuote it clears nothing on failure, so callers must look at the result before they use
// header or flow.
bool CStockTable::GetFlowStats(const CodeRecord* record, FlowStatHeader* header, FlowStatRecord* flow) const
{
    const MarketRows* rows = RowsOf(record);
    if (!rows)
        return false;
    if (header)
        *header = rows->flowHeaders[record->index];
    if (flow)
        *flow = rows->flows[record->index];
    return true;
}

// Tries the main tables, then the extended ones, and returns 0 when neither has the record.
float CStockTable::GetPrevClose(const CodeRecord* record) const
{
    if (const MarketRows* rows = RowsOf(record))
        return rows->quotes[record->index].prevClose;
    const size_t position = record ? static_cast<size_t>(record->index - FirstExtendedIndex) : m_dsQuotes.size();
    return position < m_dsQuotes.size() ? m_dsQuotes[position].prevClose : 0;
}

float CStockTable::GetLastPrice(const CodeRecord* record)
{
    QuoteRecord quote;
    return GetQuote(record, &quote) ? quote.last : 0;
}

// Points into the table itself: what a caller writes there is stored at once.
CodeExtraRecord* CStockTable::GetCodeExtra(int market, int index)
{
    MarketRows* rows = RowsAt(market, index);
    return rows ? &rows->extras[index] : nullptr;
}

MultiDayStatRecord* CStockTable::GetMultiDayStats(int market, int index)
{
    MarketRows* rows = RowsAt(market, index);
    return rows ? &rows->multiDay[index] : nullptr;
}

std::array<float, 4> CStockTable::SumMultiDayStats(std::span<const std::int16_t> indexes)
{
    std::array<float, 4> sums {};
    for (int index : indexes) {
        // These indexes run through both main markets as one list, and GetCodeRecord turns each
        // into a market and a row. Those out of range add nothing; a repeated one is added again.
        if (index < 0 || index >= GetCount(MainCount))
            continue;
        const CodeRecord* record = GetCodeRecord(index);
        const MultiDayStatRecord& stats = m_markets[record->market].multiDay[record->index];
        sums[0] += stats.todayNet;
        sums[1] += stats.net[0];
        sums[2] += stats.net[1];
        sums[3] += stats.todayDifference;
    }
    return sums;
}

bool CStockTable::HasQuoteChanged(
    const CodeRecord* record, const QuoteRecord& quote, bool byAmount, float previousPrice, double previousValue)
{
    if (!record || !IsGiven(quote.last))
        return false;
    // previousValue must come in the same unit as this: with byAmount an amount of 25,000,000 is
    // compared as 2,500.
    const double value = byAmount ? quote.amount * 0.0001 : GetCodeVolume(record, quote);
    // Only growth counts. A total that falls is no change by itself.
    if (value > previousValue + 0.0001)
        return true;
    // In the two main markets a new price counts even when nothing was added to the total;
    // elsewhere the total alone decides.
    return record->market <= Shanghai && std::fabs(quote.last - previousPrice) > SmallestPrice;
}

// What the hosts deliver

void CStockTable::SetQuote(int market, int index, const QuoteRecord* quote, const QuoteDepthRecord* depth)
{
    // Without a quote the depth is dropped too.
    if (!quote)
        return;
    if (MarketRows* rows = RowsAt(market, index)) {
        // Kept before the assignment below overwrites it, for the case that no depth came along.
        const std::uint32_t stamp = rows->quotes[index].stamp;
        rows->quotes[index] = *quote;
        NoteFreshQuote(&rows->codes[index]);
        if (depth)
            rows->depths[index] = *depth;
        else
            rows->quotes[index].stamp = stamp; // else the host, when asked for the depth, would answer that nothing has changed
    } else if (index >= FirstExtendedIndex) {
        // An index between codeCount and FirstExtendedIndex reaches neither branch and is dropped.
        // The null leaves the stored extra as it was.
        SetDsQuote(GetCodeRecord(index), quote, depth, nullptr);
    }
}

// False means only that there was no record. True is also returned when the tables have no place
// for it and nothing was stored.
bool CStockTable::SetDsQuote(
    const CodeRecord* record, const QuoteRecord* quote, const QuoteDepthRecord* depth, const DsQuoteExtraRecord* extra)
{
    CodeRecord* own = record ? GetDsRecord(record->index) : nullptr;
    if (!own)
        return record != nullptr;
    // Quotes, depths and extras share the order of m_dsCodes, so the place of the code record is
    // the place of its rows.
    const size_t position = own - m_dsCodes.data();
    if (position >= m_dsQuotes.size())
        return true;
    if (quote) {
        m_dsQuotes[position] = *quote;
        // Keeps the code record in step with the quote, for those who read the previous close from
        // there.
        own->prevClose = quote->prevClose;
        NoteFreshQuote(own);
    }
    if (depth)
        m_dsDepths[position] = *depth;
    if (extra)
        m_dsExtras[position] = *extra;
    return true;
}

void CStockTable::SetOrderQueue(int market, int index, const OrderQueueRecord* queue)
{
    MarketRows* rows = RowsAt(market, index);
    if (rows && queue)
        rows->queues[index] = *queue;
}

// Header and flow are stored independently: a null one leaves its old value in place.
void CStockTable::SetFlowStats(int market, int index, const FlowStatHeader* header, const FlowStatRecord* flow)
{
    MarketRows* rows = RowsAt(market, index);
    if (!rows)
        return;
    if (header)
        rows->flowHeaders[index] = *header;
    if (flow)
        rows->flows[index] = *flow;
}

// Replaces just the flow part of the extras; the other fields keep their values.
void CStockTable::SetCodeExtraBlock(const CodeRecord* record, const CodeExtraBlock* block)
{
    MarketRows* rows = RowsOf(record);
    if (rows && block)
        rows->extras[record->index].flow = *block;
}
