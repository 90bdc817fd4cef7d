#pragma once

// The entries of replies, one by one. Each reads from the place where the last one ended; a body that ends inside an entry
// leaves the reader failed, and the entry does not count.

#include "data/quote/ReplyRecords.h"
#include "data/records/HistoryRecords.h"
#include "modules/wire/PackedNumbers.h"
#include "modules/wire/Requests.h"
#include "platform/base/Reader.h"

#include <span>

// What the numbers of an instrument mean on the wire.
struct PriceScale
{
    int divisor = 100;
    bool isIndex = false;
    bool isFund = false;       // listed funds carry their net value
    bool countsShares = false; // trade details come in shares, indexes' in hundredths

    float Price(std::int64_t steps) const { return static_cast<float>(static_cast<double>(steps) / divisor); }
    std::int64_t Thousandths(std::int64_t steps) const;
};

wire::ListItem UnpackInstrument(CByteReader& reader);

// Read what follows the instrument in an entry. Entries of lists have no deeper levels: depth is null for them.
bool UnpackQuoteRecord(CByteReader& reader, const PriceScale& scale, QuoteRecord& quote, QuoteDepthRecord* depth);
bool UnpackListTail(CByteReader& reader, bool withFlow, DeliveredListQuote& entry);
bool UnpackOrderQueue(CByteReader& reader, const PriceScale& scale, OrderQueueRecord& queue);
bool UnpackPartialQuote(CByteReader& reader, const PriceScale& scale, PartialQuote& quote);

// False for a code that can't be one. The record keeps what the list does not say.
bool UnpackCodeListEntry(const wire::CodeListEntry& entry, CodeRecord& record);

// Series. Each fills at most the room with at most the announced entries and returns how many are whole.
enum class MinuteForm { Plain, WithForces, WithIopv };
int UnpackMinuteRecords(CByteReader& reader, const PriceScale& scale, MinuteForm form, int count, std::span<ZstMinuteRecord> out);
int UnpackAux1306(CByteReader& reader, int count, std::span<PriceVolumeRow> out);
int UnpackAux1307(CByteReader& reader, int count, std::span<ZstMinuteRecord> out);
int UnpackAux1308(CByteReader& reader, int count, std::span<float> out);
bool UnpackAux1322(CByteReader& reader, PivotValues& out);
int UnpackAux1380(CByteReader& reader, int count, std::span<ZstFlowRecord> out);
int UnpackAux1381(CByteReader& reader, int count, std::span<ZstFlowRecord> out);
int UnpackFlowGroup(CByteReader& reader, int group, int count, std::span<FlowStatRecord> out); // types 1391-1393
int UnpackTradeTicks(CByteReader& reader, const PriceScale& scale, int count, std::span<TickRecord> out);
int UnpackBidAskDetail(CByteReader& reader, const PriceScale& scale, int count, std::span<BidAskDetailRecord> out);
int UnpackTickTrades(CByteReader& reader, int count, std::span<TickTradeRecord> out);
int UnpackTickOrders(CByteReader& reader, int count, std::span<TickOrderRecord> out);
int UnpackBars(CByteReader& reader, int count, std::span<DayRecord> out);
