// Quotes, pages and lists of the main host. The decoders write into the stock table; instruments that it does not know are
// read over.

#include "data/quote/ProtocolLists.h"
#include "data/store/settings/UserSettings.h"
#include "data/store/history/OrderFlow.h"
#include "data/store/table/Instruments.h"
#include "data/store/LinkState.h"
#include "data/store/LinkRules.h"
#include "modules/api/IsGiven.h"
#include "platform/base/Text.h"

namespace
{

using wire::ListHead;

std::uint16_t Count(size_t number) { return static_cast<std::uint16_t>(number); }

// Markets above Shanghai are turned down before the table is asked. After a null the decoders must
// still read the rest of the entry, since the next one begins right behind it.
CodeRecord* Find(const wire::ListItem& item)
{
    return item.market <= Shanghai ? g_stockTable->FindCodeRecord({ item.code, sizeof item.code }, item.market) : nullptr;
}

PriceScale ScaleOf(const wire::ListItem& item, const CodeRecord* record)
{
    return ScaleOf(item.market, std::string_view(item.code, sizeof item.code), record);
}

// The stamp stays 0 when the instrument is unknown or the table has no quote of it.
wire::StampedItem StampedOf(const wire::ListItem& item)
{
    wire::StampedItem stamped { item.market, {}, 0 };
    std::memcpy(stamped.code, item.code, sizeof item.code);
    QuoteRecord quote;
    if (const auto* record = Find(item); record && g_stockTable->GetQuote(record, &quote))
        stamped.stamp = quote.stamp;
    return stamped;
}

// The code comes as six bytes without a closing zero; the delivered array has a seventh place for
// it. Serves the various delivered types, which share the names market and code.
template <typename Delivered>
void SetInstrument(Delivered& delivered, const wire::ListItem& item)
{
    delivered.market = item.market;
    std::memcpy(delivered.code, item.code, sizeof item.code);
    delivered.code[6] = 0;
}

} // namespace

int CQuoteProtocol::RequestSingleQuote(const CodeRecord* code)
{
    if (!code)
        return 0;
    const auto item = StampedOf(ItemOf(code));
    return SendList(0, ListHead { wire::TypeQuotes, 1 }, std::span(&item, 1));
}

int CQuoteProtocol::RequestQuotes(std::span<const wire::ListItem> items)
{
    // The array is sized without the head and the count with it, so the count cannot exceed the
    // array. Items beyond it are not asked for.
    std::array<wire::StampedItem, wire::MaxRequestBody / sizeof(wire::StampedItem)> stamped;
    const size_t count = std::min(items.size(), (wire::MaxRequestBody - sizeof(ListHead)) / sizeof stamped[0]);
    std::transform(items.begin(), items.begin() + static_cast<std::ptrdiff_t>(count), stamped.begin(), StampedOf);
    return SendList(0, ListHead { wire::TypeQuotes, Count(count) }, std::span<const wire::StampedItem>(stamped.data(), count));
}

int CQuoteProtocol::RequestSortedPage(int category, int column, int firstRow, int count, int order)
{
    return Send(0,
        wire::SortedPageRequest { g_HostOptions.secondCodeSet ? wire::TypeSortedPage2 : wire::TypeSortedPage,
            static_cast<std::uint16_t>(category), static_cast<std::uint16_t>(column), static_cast<std::uint16_t>(firstRow),
            static_cast<std::uint16_t>(count), static_cast<std::uint16_t>(order), static_cast<std::uint16_t>(g_settings.riseMinutes), {} });
}

int CQuoteProtocol::RequestQuoteList(std::span<const wire::ListItem> items)
{
    items = Fitting(items, sizeof(wire::QuoteListHead));
    // DecodeQuoteList looks at the same option to know whether flow figures follow each quote. It
    // must not change between the question and its reply.
    const wire::QuoteListHead head { g_HostOptions.secondCodeSet ? wire::TypeQuoteList2 : wire::TypeQuoteList,
        static_cast<std::uint16_t>(g_settings.riseMinutes), {}, Count(items.size()) };
    return SendList(0, head, items);
}

int CQuoteProtocol::RequestOrderQueue(std::span<const wire::StampedItem> items, bool withSessionByte)
{
    if (!IsHqLinkUsable())
        return 0;
    // One byte is set aside for the session byte even when it is not sent, so the number of items
    // does not depend on it.
    items = Fitting(items, sizeof(ListHead) + 1);
    const char sessionByte = static_cast<char>(m_s5);
    // The tail has length 1 or 0. The byte is the m_s5 that DecodeSessionKeys stored, so that
    // reply has to come first if the byte is wanted.
    return SendList(0, ListHead { wire::TypeOrderQueue, Count(items.size()) }, items, { &sessionByte, withSessionByte ? 1u : 0u });
}

int CQuoteProtocol::RequestBatchCodeData(std::span<const std::int16_t> indexes, int mode)
{
    // Indexed by mode, so the order has to match the BatchOf values. The range check below also
    // keeps this index in bounds.
    constexpr wire::MainType types[] = { wire::TypeFlowHeaders, wire::TypeFlowRecords, wire::TypeFlowHistory };
    if (!g_HostOptions.secondCodeSet || mode < BatchOfHeaders || mode > BatchOfHistory)
        return 0;

    std::vector<wire::StampedItem> stamped;
    std::vector<wire::ListItem> plain;
    for (const auto index : indexes) {
        const auto* code = g_stockTable->GetCodeRecord(index);
        if (!code)
            continue;
        plain.push_back(ItemOf(code));
        // Both start at zero, so what GetFlowStats does not fill goes out as a zero stamp.
        FlowStatHeader header {};
        FlowStatRecord flow {};
        g_stockTable->GetFlowStats(code, &header, &flow);
        wire::StampedItem item { code->market, {}, header.reserved };
        std::memcpy(item.code, code->code, sizeof item.code);
        // For records the stamp carries the leading bytes of factors[0] as they lie in memory,
        // copied and not converted to a number. For headers it is header.reserved.
        if (mode == BatchOfRecords)
            std::memcpy(&item.stamp, &flow.factors[0], sizeof item.stamp);
        stamped.push_back(item);
    }
    if (plain.empty())
        return 0;
    // History is asked for without stamps, from the plain list that was filled side by side with
    // the stamped one.
    if (mode == BatchOfHistory) {
        const auto items = Fitting(std::span<const wire::ListItem>(plain), sizeof(ListHead));
        return SendList(0, ListHead { types[mode], Count(items.size()) }, items);
    }
    const auto items = Fitting(std::span<const wire::StampedItem>(stamped), sizeof(ListHead));
    return SendList(0, ListHead { types[mode], Count(items.size()) }, items);
}

int CQuoteProtocol::RequestCode4029(std::span<const wire::ListItem> items)
{
    items = Fitting(items, sizeof(ListHead));
    return SendList(0, ListHead { wire::TypePartialQuotes, Count(items.size()) }, items);
}

int CQuoteProtocol::RequestRanking(int kind, int count, const std::uint8_t* nineKinds)
{
    const auto kindByte = static_cast<std::uint8_t>(kind), countByte = static_cast<std::uint8_t>(count);
    const auto minutes = static_cast<std::uint16_t>(g_settings.riseMinutes);
    if (!g_HostOptions.secondCodeSet || !nineKinds)
        return Send(0, wire::RankingRequest { wire::TypeRanking, kindByte, minutes, {}, countByte });
    wire::Ranking2Request request { wire::TypeRanking2, kindByte, minutes, 2, {}, {}, countByte };
    // Copies as many bytes as the request has kinds; the caller's array must be at least that
    // long.
    std::memcpy(request.kinds, nineKinds, sizeof request.kinds);
    return Send(0, request);
}

int CQuoteProtocol::DecodeQuotes(std::span<DeliveredQuote> out)
{
    // Has to come before Body(0), which reads the same reply. The order queues and the batches
    // each have a key of their own.
    g_replies[0].Unscramble(wire::S1);
    auto body = Body(0);
    // The smaller of what the host announces and what the caller has room for; entries beyond that
    // are left unread.
    const size_t count = std::min<size_t>(body.Read<std::uint16_t>(), out.size());
    bool statusChanged = false;
    size_t decoded = 0;
    for (; decoded < count; ++decoded) {
        auto& entry = out[decoded];
        // The instrument has to be known before its figures are unpacked, because the price scale
        // depends on it.
        const auto item = UnpackInstrument(body);
        auto* record = Find(item);
        SetInstrument(entry, item);
        // Entries carry no length, so after a failed one the start of the next is unknown and the
        // loop ends. The failed entry is not counted, though its instrument is already written to
        // out.
        if (!UnpackQuoteRecord(body, ScaleOf(item, record), entry.quote, &entry.depth))
            break;
        // An unknown instrument is still delivered to the caller and counted; only the table does
        // without it.
        if (!record)
            continue;
        g_stockTable->SetQuote(record->market, record->index, &entry.quote, &entry.depth);
        statusChanged |= IsSpecialRequestCode(record);
    }
    // Raised once behind the loop, so the listener finds the whole reply in the table and is not
    // called for each entry.
    if (statusChanged && events.statusQuotesChanged)
        events.statusQuotesChanged();
    return static_cast<int>(decoded);
}

// The result is taken from the table and not from the reply. If the reply is empty or names
// another instrument, the caller gets what the table held for this code, and the return value is 1
// all the same.
int CQuoteProtocol::DecodeSingleQuote(const CodeRecord* code, QuoteRecord* quote, QuoteDepthRecord* depth)
{
    DeliveredQuote delivered;
    DecodeQuotes({ &delivered, 1 });
    g_stockTable->GetQuote(code, quote, depth);
    return 1;
}

int CQuoteProtocol::DecodeQuoteList(std::span<DeliveredListQuote> out)
{
    auto body = Body(0);
    const bool withFlow = g_HostOptions.secondCodeSet;
    const size_t count = std::min<size_t>(body.Read<std::uint16_t>(), out.size());
    for (size_t i = 0; i < count; ++i) {
        auto& entry = out[i];
        const auto item = UnpackInstrument(body);
        auto* record = Find(item);
        // Emptied before the instrument is set, so that no figures remain from an earlier use of
        // the caller's array.
        entry = {};
        SetInstrument(entry, item);
        if (!UnpackQuoteRecord(body, ScaleOf(item, record), entry.quote, nullptr) || !UnpackListTail(body, withFlow, entry))
            return static_cast<int>(i);
        if (!record)
            continue;
        g_stockTable->SetQuote(record->market, record->index, &entry.quote);
        record->speed = entry.speed;
        record->activity = entry.activity;
        // Copied in one piece from flowFactor onwards, so the members behind it must lie in the
        // order and size of entry.flow. Without the second code set the reply has no flow figures
        // and the stored ones stay.
        if (auto* extra = withFlow ? g_stockTable->GetCodeExtra(record->market, record->index) : nullptr)
            std::memcpy(&extra->flowFactor, entry.flow, sizeof entry.flow);
    }
    return static_cast<int>(count);
}

int CQuoteProtocol::DecodeOrderQueue(std::span<DeliveredQueue> out)
{
    g_replies[0].Unscramble(wire::S2);
    auto body = Body(0);
    const size_t count = std::min<size_t>(body.Read<std::uint16_t>(), out.size());
    for (size_t i = 0; i < count; ++i) {
        const auto item = UnpackInstrument(body);
        const auto* record = Find(item);
        SetInstrument(out[i], item);
        // A queue that fails ends the decoding, and the return value counts the complete ones
        // before it.
        if (!UnpackOrderQueue(body, ScaleOf(item, record), out[i].queue))
            return static_cast<int>(i);
        if (record)
            g_stockTable->SetOrderQueue(record->market, record->index, &out[i].queue);
    }
    return static_cast<int>(count);
}

int CQuoteProtocol::DecodeBatchCodeData(int type, std::vector<std::int16_t>* indexes, int room)
{
    g_replies[0].Unscramble(wire::BatchScramble);
    auto body = Body(0);
    const int announced = body.Read<std::uint16_t>();
    // Taken once, so that all rows of one reply carry the same time.
    const std::uint16_t now = GetFlowStamp();
    int known = 0;
    for (int i = 0; i < std::min(announced, room); ++i) {
        const auto item = UnpackInstrument(body);
        auto* record = Find(item);
        // The data is read as the argument of the call, before this test. The bytes of an unknown
        // instrument are thus consumed and the reader stands at the next entry. A read that ran
        // past the end is not stored.
        const auto store = [&](const auto& data) {
            if (!record || !body.Ok())
                return;
            using Data = std::remove_cvref_t<decltype(data)>;
            // The type of the data picks the place in the table. Headers and records each note
            // their time; history has none.
            if constexpr (std::is_same_v<Data, FlowStatHeader>) {
                g_stockTable->SetFlowStats(record->market, record->index, &data, nullptr);
                record->flowHeaderTime = now;
            } else if constexpr (std::is_same_v<Data, FlowStatRecord>) {
                g_stockTable->SetFlowStats(record->market, record->index, nullptr, &data);
                record->flowRecordTime = now;
            } else
                g_stockTable->SetCodeExtraBlock(record, &data);
        };
        switch (type) {
        case wire::TypeFlowHeaders: store(body.Read<FlowStatHeader>()); break;
        case wire::TypeFlowRecords: store(body.Read<FlowStatRecord>()); break;
        case wire::TypeFlowHistory: store(body.Read<CodeExtraBlock>()); break;
        default: return 0;
        }
        if (!body.Ok())
            return indexes ? known : i;
        if (record && indexes) {
            indexes->push_back(static_cast<std::int16_t>(g_stockTable->GetGlobalIndex(record)));
            ++known;
        }
    }
    // With three entries of which the second is unknown, a caller with indexes gets two of them
    // and 2 as the result; without indexes the result is 3.
    return indexes ? known : std::min(announced, room);
}

int CQuoteProtocol::DecodeCode4029()
{
    auto body = Body(0);
    int decoded = 0;
    for (int left = body.Read<std::uint16_t>(); left > 0; --left, ++decoded) {
        const auto item = UnpackInstrument(body);
        const auto* record = Find(item);
        PartialQuote news {};
        if (!UnpackPartialQuote(body, ScaleOf(item, record), news))
            break;
        // These replies bring only six figures. The stored quote is read, those six are replaced
        // and the whole is written back, so the other members keep their values. Without a stored
        // quote there is nothing to complete and the entry is passed over.
        QuoteRecord quote;
        if (!record || !g_stockTable->GetQuote(record, &quote))
            continue;
        quote.open = news.open;
        quote.high = news.high;
        quote.low = news.low;
        quote.last = news.last;
        quote.volume = news.volume;
        quote.amount = news.amount;
        g_stockTable->SetQuote(record->market, record->index, &quote);
    }
    // Entries that were passed over count too; only one that could not be unpacked ends the count.
    return decoded;
}

int CQuoteProtocol::DecodeRanking(std::span<RankingGroup, 9> groups) { return DecodeRankingGroups(0, groups, true); }

int CQuoteProtocol::DecodeRankingGroups(int channel, std::span<RankingGroup, 9> groups, bool onlyPriced)
{
    struct [[gnu::packed]] Entry
    {
        wire::ListItem instrument;
        float last;
        float value;
    };
    static_assert(sizeof(Entry) == 15);

    for (auto& group : groups)
        group = {};
    auto body = Body(channel);
    // Read as a signed byte: with zero or a negative number the loop does not run, so the division
    // by perGroup below cannot meet a zero.
    const int perGroup = body.Read<std::int8_t>();
    for (int position = 0; position < 9 * perGroup; ++position) {
        const auto entry = body.Read<Entry>();
        if (!body.Ok())
            break;
        // The groups lie one behind the other: with 10 entries per group, position 25 belongs to
        // groups[2].
        auto& group = groups[static_cast<size_t>(position / perGroup)];
        const auto code = std::string_view(entry.instrument.code, sizeof entry.instrument.code);
        // The code is cut at its first zero byte, as codes shorter than six characters are filled
        // up with zeros here.
        const auto* record = g_stockTable->FindCodeRecord(code.substr(0, code.find('\0')), entry.instrument.market);
        // An entry passed over still uses up its position, so the borders between the groups hold.
        // The kept ones close ranks, and a full group drops the rest.
        if (!record || (onlyPriced && !IsGiven(record->prevClose)) || group.count == RankingGroup::Room)
            continue;
        auto& kept = group.entries[group.count++];
        SetInstrument(kept, entry.instrument);
        kept.last = entry.last;
        kept.value = entry.value;
    }
    return 1;
}
