#include "data/quote/Unpackers.h"

#include "modules/utilkit/UtilKit.h"
#include "platform/base/Files.h"
#include "platform/base/Text.h"

#include <cmath>
#include <limits>

namespace
{

using wire::ReadPacked;

template <typename Number>
Number Clip(std::int64_t value)
{
    return static_cast<Number>(std::clamp<std::int64_t>(value, std::numeric_limits<Number>::min(), std::numeric_limits<Number>::max()));
}

std::int32_t ReadInt(CByteReader& reader) { return Clip<std::int32_t>(ReadPacked(reader)); }
std::uint32_t ReadCount(CByteReader& reader) { return Clip<std::uint32_t>(ReadPacked(reader)); }
float ReadThousandths(CByteReader& reader) { return static_cast<float>(static_cast<double>(ReadPacked(reader)) * 0.001); }

// Sums of differences from outside may leave the range of any number.
std::int64_t Add(std::int64_t a, std::int64_t b)
{
    std::int64_t sum = 0;
    return __builtin_add_overflow(a, b, &sum) ? 0 : sum;
}

// Entries until the count, the room or the body ends.
template <typename Record, typename Unpack>
int UnpackSeries(CByteReader& reader, int count, std::span<Record> out, Unpack unpack)
{
    const int most = std::clamp(count, 0, static_cast<int>(out.size()));
    for (int i = 0; i < most; ++i) {
        unpack(out[static_cast<size_t>(i)]);
        if (!reader.Ok()) {
            out[static_cast<size_t>(i)] = {};
            return i;
        }
    }
    return most;
}

// Five levels of a book, first into aligned arrays: the records are packed.
template <typename Book>
void UnpackLevels(CByteReader& reader, const PriceScale& scale, std::int64_t last, Book& book)
{
    float bid[5], ask[5];
    std::int32_t bidVolume[5], askVolume[5];
    for (int level = 0; level < 5; ++level) {
        bid[level] = scale.Price(Add(last, ReadPacked(reader)));
        ask[level] = scale.Price(Add(last, ReadPacked(reader)));
        bidVolume[level] = ReadInt(reader);
        askVolume[level] = ReadInt(reader);
    }
    std::memcpy(&book.bid, bid, sizeof bid);
    std::memcpy(&book.bidVolume, bidVolume, sizeof bidVolume);
    std::memcpy(&book.ask, ask, sizeof ask);
    std::memcpy(&book.askVolume, askVolume, sizeof askVolume);
}

// Indexes have figures of their own in the place of the book.
void UnpackIndexFigures(CByteReader& reader, QuoteRecord& quote)
{
    for (int i = 0; i < 5; ++i)
        quote.bid[i] = reader.Read<float>();
    for (int i = 0; i < 5; ++i)
        quote.bidVolume[i] = ReadInt(reader);
    for (int i = 0; i < 5; ++i)
        quote.ask[i] = reader.Read<float>();
    for (int i = 0; i < 5; ++i)
        quote.askVolume[i] = ReadInt(reader);
}

} // namespace

std::int64_t PriceScale::Thousandths(std::int64_t steps) const
{
    if (divisor <= 1000)
        return std::abs(steps) < std::numeric_limits<std::int64_t>::max() / 10 ? steps * (1000 / divisor) : 0;
    return std::llround(static_cast<double>(steps) * 1000 / divisor);
}

wire::ListItem UnpackInstrument(CByteReader& reader) { return reader.Read<wire::ListItem>(); }

bool UnpackQuoteRecord(CByteReader& reader, const PriceScale& scale, QuoteRecord& quote, QuoteDepthRecord* depth)
{
    quote = {};
    quote.serial = reader.Read<std::uint16_t>();
    const auto last = ReadPacked(reader);
    quote.last = scale.Price(last);
    quote.open = scale.Price(Add(last, ReadPacked(reader)));
    quote.high = scale.Price(Add(last, ReadPacked(reader)));
    quote.low = scale.Price(Add(last, ReadPacked(reader)));
    quote.prevClose = scale.Price(Add(last, ReadPacked(reader)));
    quote.stamp = reader.Read<std::uint32_t>();
    quote.netValue = ReadThousandths(reader);
    quote.volume = ReadInt(reader);
    quote.currentVolume = ReadInt(reader);
    quote.amount = reader.Read<float>();
    quote.innerVolume = ReadInt(reader);
    quote.outerVolume = ReadInt(reader);
    quote.jump = scale.Price(ReadPacked(reader));
    quote.referencePrice = ReadThousandths(reader);

    if (scale.isIndex)
        UnpackIndexFigures(reader, quote);
    else
        UnpackLevels(reader, scale, last, quote);
    quote.flags = reader.Read<std::uint16_t>();
    quote.tradeCount = reader.Read<std::int32_t>();
    quote.hasExtra = reader.Read<std::int32_t>();
    if (depth) {
        UnpackLevels(reader, scale, last, *depth);
        depth->averageBid = ReadThousandths(reader);
        depth->averageAsk = ReadThousandths(reader);
        depth->totalBidVolume = ReadInt(reader);
        depth->totalAskVolume = ReadInt(reader);
    }
    return reader.Ok();
}

bool UnpackListTail(CByteReader& reader, bool withFlow, DeliveredListQuote& entry)
{
    entry.speed = reader.Read<float>();
    entry.activity = reader.Read<std::uint16_t>();
    if (withFlow) {
        if (const auto flow = reader.ReadBytes(sizeof entry.flow); !flow.empty())
            std::memcpy(entry.flow, flow.data(), flow.size());
    }
    return reader.Ok();
}

bool UnpackOrderQueue(CByteReader& reader, const PriceScale& scale, OrderQueueRecord& queue)
{
    constexpr std::int64_t Kept = 50;
    queue = {};
    queue.time = reader.Read<std::int32_t>();
    queue.bid = scale.Price(ReadPacked(reader));
    queue.ask = scale.Price(ReadPacked(reader));
    queue.bidCount = Clip<std::uint16_t>(ReadPacked(reader));
    queue.askCount = Clip<std::uint16_t>(ReadPacked(reader));
    for (std::int64_t i = 0; i < std::min<std::int64_t>(queue.bidCount, Kept); ++i)
        queue.bidOrders[i] = Clip<std::int16_t>(ReadPacked(reader));
    for (std::int64_t i = 0; i < std::min<std::int64_t>(queue.askCount, Kept); ++i)
        queue.askOrders[i] = Clip<std::int16_t>(ReadPacked(reader));
    return reader.Ok();
}

bool UnpackPartialQuote(CByteReader& reader, const PriceScale& scale, PartialQuote& quote)
{
    const auto last = ReadPacked(reader);
    quote.last = scale.Price(last);
    quote.open = scale.Price(Add(last, ReadPacked(reader)));
    quote.high = scale.Price(Add(last, ReadPacked(reader)));
    quote.low = scale.Price(Add(last, ReadPacked(reader)));
    quote.volume = ReadInt(reader);
    quote.amount = reader.Read<float>();
    return reader.Ok();
}

bool UnpackCodeListEntry(const wire::CodeListEntry& entry, CodeRecord& record)
{
    const auto code = text::Field(entry.code, sizeof entry.code);
    if (!files::IsSafeName(code)) // codes become file names
        return false;
    text::SetField(record.code, code);
    text::SetField(record.name, text::Field(entry.name, sizeof entry.name));
    record.lotSize = entry.lotSize;
    record.minuteVolume = entry.averageVolume;
    record.decimals = entry.decimals;
    record.prevClose = entry.previousClose;
    record.baseDataVersion = entry.baseDataVersion;
    record.capitalChangeVersion = entry.capitalChangeVersion;
    if (!record.pinyin[0])
        text::SetField(record.pinyin, GetPYStr(text::Field(record.name), sizeof record.pinyin - 1));
    return true;
}

int UnpackMinuteRecords(CByteReader& reader, const PriceScale& scale, MinuteForm form, int count, std::span<ZstMinuteRecord> out)
{
    std::int64_t price = 0;
    return UnpackSeries(reader, count, out, [&](ZstMinuteRecord& minute) {
        minute = {};
        price = Add(price, ReadPacked(reader));
        minute.price = scale.Price(price);
        minute.average = static_cast<float>(static_cast<double>(Add(scale.Thousandths(price), ReadPacked(reader))) * 0.001);
        minute.volume = ReadCount(reader);
        if (form == MinuteForm::WithForces) {
            minute.buyForce = ReadCount(reader);
            minute.sellForce = ReadCount(reader);
        }
        if (form == MinuteForm::WithIopv)
            minute.iopv = ReadThousandths(reader);
    });
}

int UnpackAux1306(CByteReader& reader, int count, std::span<PriceVolumeRow> out)
{
    std::int64_t price = 0;
    return UnpackSeries(reader, count, out, [&](PriceVolumeRow& row) {
        price = Add(price, ReadPacked(reader));
        row.price = Clip<std::int32_t>(price);
        row.volume = ReadInt(reader);
        row.activeBuys = ReadInt(reader);
        row.activeSells = ReadInt(reader);
    });
}

int UnpackAux1307(CByteReader& reader, int count, std::span<ZstMinuteRecord> out)
{
    // The forces join minutes that are there already, so an entry cut off leaves the rest of its minute alone.
    const int most = std::clamp(count, 0, static_cast<int>(out.size()));
    for (int i = 0; i < most; ++i) {
        const auto buy = ReadCount(reader);
        const auto sell = ReadCount(reader);
        if (!reader.Ok())
            return i;
        out[static_cast<size_t>(i)].buyForce = buy;
        out[static_cast<size_t>(i)].sellForce = sell;
    }
    return most;
}

int UnpackAux1308(CByteReader& reader, int count, std::span<float> out)
{
    return UnpackSeries(reader, count, out, [&](float& value) { value = ReadThousandths(reader); });
}

bool UnpackAux1322(CByteReader& reader, PivotValues& out)
{
    struct [[gnu::packed]] Delivered
    {
        float levels[5];
        std::uint8_t trend;
        float orders[3];
    };
    const auto delivered = reader.Read<Delivered>();
    if (!reader.Ok())
        return false;
    std::memcpy(&out, &delivered.levels, sizeof delivered.levels);
    out.trend = delivered.trend;
    std::memcpy(&out.balanceLevel, &delivered.orders, sizeof delivered.orders);
    return true;
}

int UnpackAux1380(CByteReader& reader, int count, std::span<ZstFlowRecord> out)
{
    return UnpackSeries(reader, count, out, [&](ZstFlowRecord& flow) {
        flow.value6 = ReadInt(reader);
        flow.totalBuy = ReadCount(reader);
        flow.value14 = ReadInt(reader);
        flow.totalSell = ReadCount(reader);
    });
}

int UnpackAux1381(CByteReader& reader, int count, std::span<ZstFlowRecord> out)
{
    const auto value = [&] { return static_cast<float>(ReadPacked(reader)); };
    return UnpackSeries(reader, count, out, [&](ZstFlowRecord& flow) {
        flow.buyAdded = value();
        flow.buyCancelled = value();
        flow.sellAdded = value();
        flow.sellCancelled = value();
    });
}

int UnpackFlowGroup(CByteReader& reader, int group, int count, std::span<FlowStatRecord> out)
{
    const int most = std::clamp(count, 0, static_cast<int>(out.size()));
    for (int i = 0; i < most; ++i) {
        const auto factor = reader.Read<float>();
        const auto counts = reader.ReadBytes(sizeof out[0].counts[0]);
        if (!reader.Ok())
            return i;
        auto& record = out[static_cast<size_t>(i)];
        record.factors[group] = factor;
        std::memcpy(&record.counts[group], counts.data(), counts.size());
    }
    return most;
}

int UnpackTradeTicks(CByteReader& reader, const PriceScale& scale, int count, std::span<TickRecord> out)
{
    std::int64_t price = 0;
    return UnpackSeries(reader, count, out, [&](TickRecord& tick) {
        tick.minute = reader.Read<std::int16_t>();
        price = Add(price, ReadPacked(reader));
        tick.price = Clip<std::int32_t>(scale.Thousandths(price));
        const auto volume = ReadPacked(reader);
        tick.volume = Clip<std::int32_t>(scale.countsShares || scale.isIndex ? volume / 100 : volume);
        tick.value = ReadInt(reader);
        tick.nature = reader.Read<std::uint16_t>();
    });
}

int UnpackBidAskDetail(CByteReader& reader, const PriceScale& scale, int count, std::span<BidAskDetailRecord> out)
{
    std::int64_t price = 0;
    return UnpackSeries(reader, count, out, [&](BidAskDetailRecord& detail) {
        detail = {};
        detail.minute = reader.Read<std::uint16_t>();
        price = Add(price, ReadPacked(reader));
        detail.price = scale.Price(price);
        detail.volume = ReadInt(reader);
        for (int level = 0; level < 5; ++level) {
            detail.bid[level] = scale.Price(Add(price, ReadPacked(reader)));
            detail.bidVolume[level] = ReadInt(reader);
            detail.ask[level] = scale.Price(Add(price, ReadPacked(reader)));
            detail.askVolume[level] = ReadInt(reader);
        }
        detail.direction = reader.Read<std::uint8_t>();
    });
}

int UnpackTickTrades(CByteReader& reader, int count, std::span<TickTradeRecord> out)
{
    std::int64_t price = 0;
    return UnpackSeries(reader, count, out, [&](TickTradeRecord& trade) {
        trade.time = reader.Read<std::uint16_t>();
        price = Add(price, ReadPacked(reader));
        trade.price = Clip<std::uint32_t>(price);
        trade.volume = ReadCount(reader);
        trade.oddPart = reader.Read<std::uint8_t>();
        trade.side = reader.Read<std::uint8_t>();
    });
}

int UnpackTickOrders(CByteReader& reader, int count, std::span<TickOrderRecord> out)
{
    std::int64_t price = 0;
    return UnpackSeries(reader, count, out, [&](TickOrderRecord& order) {
        order.time = reader.Read<std::uint16_t>();
        price = Add(price, ReadPacked(reader));
        order.price = Clip<std::uint32_t>(price);
        order.volume = ReadInt(reader);
        order.fraction = reader.Read<std::uint8_t>();
        order.kind = reader.Read<char>();
        order.side = reader.Read<char>();
    });
}

int UnpackBars(CByteReader& reader, int count, std::span<DayRecord> out)
{
    std::int64_t close = 0;
    const auto price = [](std::int64_t thousandths) { return static_cast<float>(static_cast<double>(thousandths) * 0.001); };
    return UnpackSeries(reader, count, out, [&](DayRecord& bar) {
        bar.date = reader.Read<std::int32_t>();
        const auto open = Add(close, ReadPacked(reader));
        close = Add(open, ReadPacked(reader));
        bar.open = price(open);
        bar.close = price(close);
        bar.high = price(Add(open, ReadPacked(reader)));
        bar.low = price(Add(open, ReadPacked(reader)));
        bar.volume = ReadCount(reader);
        bar.amount = reader.Read<float>();
        bar.tailWord = reader.Read<std::uint32_t>();
    });
}
