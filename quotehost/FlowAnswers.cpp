// Order-flow statistics, for many instruments at once or for one.

#include "quotehost/Flows.h"
#include "quotehost/HostRequest.h"

namespace
{

// One record for each instrument of a list that exists.
template <typename Item, typename Make>
void AnswerBatch(HostRequest& request, Make make)
{
    const size_t asked = request.Read<wire::ListHead>().count;
    // Holds the place of the count until SetCount, since instruments may be skipped on the way.
    request.reply.Put<std::uint16_t>(0);
    size_t count = 0;
    // The count comes from the request, so it is clipped against the items that the body can hold.
    for (size_t i = request.body.ClipCount(asked, sizeof(Item)); i > 0; --i) {
        const auto item = request.Read<Item>();
        const auto* day = request.board.Find(item.market, { item.code, 6 });
        // Skipped without an empty record. The reader must therefore match records by their market
        // and code, not by position.
        if (!day || day->Of().IsExtended())
            continue;
        const auto record = make(*day, request.board.QuoteOf(*day));
        // The 7 are the market byte and the six characters of the code. Stopping here leaves a
        // shorter but complete batch, as a record is written whole or not at all.
        if (!request.HasRoomFor(7 + sizeof record))
            break;
        request.reply.Put(item.market);
        request.reply.PutField({ item.code, 6 }, 6);
        request.reply.Put(record);
        ++count;
    }
    request.SetCount(count);
}

void AnswerHeaders(HostRequest& request)
{
    // The header needs only quote and depth, unlike the other two batches, which work from the
    // instrument's day.
    AnswerBatch<wire::StampedItem>(
        request, [&](const CInstrumentDay& day, const QuoteRecord& quote) { return FlowHeaderAt(quote, request.board.DepthOf(day)); });
}

void AnswerRecords(HostRequest& request)
{
    AnswerBatch<wire::StampedItem>(
        request, [&](const CInstrumentDay& day, const QuoteRecord&) { return FlowRecordAt(request.board, day); });
}

void AnswerHistory(HostRequest& request)
{
    AnswerBatch<wire::ListItem>(
        request, [&](const CInstrumentDay& day, const QuoteRecord&) { return FlowHistoryOf(request.board.Day(), day); });
}

void AnswerRecord(HostRequest& request)
{
    const auto asked = request.Read<wire::InstrumentRequest>();
    const auto* day = request.Find(asked.instrument);
    // This reply has neither count nor code, so an unknown instrument is answered with a zeroed
    // record to keep its size.
    request.reply.Put(day ? FlowRecordAt(request.board, *day) : FlowStatRecord {});
}

constexpr Answer answers[] = {
    { wire::TypeFlowHeaders, AnswerHeaders },
    { wire::TypeFlowRecords, AnswerRecords },
    { wire::TypeFlowHistory, AnswerHistory },
    { wire::TypeFlowRecord, AnswerRecord },
};

} // namespace

std::span<const Answer> FlowAnswers() { return answers; }
