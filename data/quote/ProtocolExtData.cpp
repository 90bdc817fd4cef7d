// One instrument of the second host: minutes, trades, bars, brokers, files.

#include "data/quote/AskedDays.h"
#include "data/quote/LiveBar.h"
#include "data/quote/ProtocolLists.h"
#include "data/records/ExtendedMarkets.h"
#include "data/store/history/BarFiles.h"
#include "data/store/table/DsMarkets.h"
#include "data/store/table/Instruments.h"
#include "data/store/history/IntradayCache.h"
#include "data/store/LinkState.h"
#include "modules/api/IsGiven.h"
#include "platform/base/Text.h"

namespace
{

constexpr float NoPrice = 0.0001f;
constexpr float ShortMinutesAbove = 2.155f; // the host's protocol version
constexpr float NewMinutesAbove = 2.179f;
constexpr size_t DayMinutes = IntradayBlockSize / sizeof(ZstMinuteRecord);

std::span<const char> BytesOf(std::span<const ZstMinuteRecord> minutes)
{
    return { reinterpret_cast<const char*>(minutes.data()), minutes.size_bytes() };
}

// Into a whole day's block; returns how many minutes came.
int ReadMinutes(CByteReader& body, int announced, std::span<ZstMinuteRecord> day)
{
    if (g_secondHostVersion <= ShortMinutesAbove)
        return static_cast<int>(body.ReadRecords(static_cast<size_t>(announced), day));
    const size_t count = std::min(body.ClipCount(static_cast<size_t>(announced), sizeof(ShortMinuteRecord)), day.size());
    for (auto& minute : day.first(count)) {
        const auto delivered = body.Read<ShortMinuteRecord>();
        minute = { delivered.minute, delivered.price, delivered.average, static_cast<std::uint32_t>(delivered.volume), 0, 0, {} };
        minute.openInterest = static_cast<std::uint32_t>(delivered.openInterest);
    }
    return static_cast<int>(count);
}

void SetMinutes(std::span<ZstMinuteRecord> day, const SessionTable& table, int count)
{
    for (int i = 0; i < std::min<int>(count, static_cast<int>(day.size())); ++i)
        day[static_cast<size_t>(i)].minute = static_cast<std::int16_t>(BarIndexToMinute(i, 1, table));
}

// Minutes without trades take their prices from the minute before, the first one from the previous close.
void FillGaps(std::span<ZstMinuteRecord> day, float previousClose, bool isFuture)
{
    ZstMinuteRecord before {};
    before.price = before.average = previousClose;
    for (auto& minute : day) {
        if (!IsGiven(minute.price)) {
            const auto at = minute.minute;
            minute = {};
            minute.minute = at;
            minute.price = before.price;
            minute.average = before.average;
        } else if (!IsGiven(minute.average))
            minute.average = before.average;
        if (isFuture && minute.openInterest == 0)
            minute.openInterest = before.openInterest;
        before = minute;
    }
}

void RepairBars(std::span<DayRecord> bars)
{
    for (size_t i = 0; i < bars.size(); ++i) {
        auto& bar = bars[i];
        if (i >= 2 && (!IsGiven(bar.open) || !IsGiven(bar.close) || !IsGiven(bar.high) || !IsGiven(bar.low))) {
            const float close = bars[i - 1].close;
            const int date = bar.date; // searches by date rely on their order
            bar = {};
            bar.date = date;
            bar.open = bar.high = bar.low = bar.close = close;
        }
        if (bar.high < bar.close - NoPrice)
            bar.high = bar.close;
        if (bar.low > bar.close + NoPrice)
            bar.low = bar.close;
    }
}

// Of futures in weeks and longer, which other hosts tell in hundreds.
void CountLots(std::span<DayRecord> bars)
{
    for (DayRecord& bar : bars)
        bar.volume = bar.volume & wire::SingleLots ? bar.volume & ~wire::SingleLots : std::min(+bar.volume, UINT32_MAX / 100) * 100;
}

int Hand(std::span<const ZstMinuteRecord> day, int count, std::span<ZstMinuteRecord> out)
{
    const auto kept = std::min<size_t>(static_cast<size_t>(count), out.size());
    std::copy_n(day.begin(), kept, out.begin());
    return static_cast<int>(kept);
}

bool IsReplyFor(const wire::ExtInstrument& item, const CodeRecord* code)
{
    return code && item.market == code->market && text::Field(item.code, sizeof item.code) == text::Field(code->code, sizeof code->code);
}

} // namespace

int CQuoteProtocol::RequestExtTradeDetail(const CodeRecord* code, std::uint32_t start, int count)
{
    return code ? Send(1, wire::ExtDetailRequest { wire::ExtTradeDetail, ExtInstrumentOf(code), start, static_cast<std::uint16_t>(count) })
                : 0;
}

int CQuoteProtocol::RequestExtHistoryTradeDetail(const CodeRecord* code, int date, std::uint32_t start, int count)
{
    if (!code)
        return 0;
    return Send(1,
        wire::ExtHistoryDetailRequest {
            wire::ExtHistoryTrades, static_cast<std::uint32_t>(date), ExtInstrumentOf(code), start, static_cast<std::uint16_t>(count) });
}

int CQuoteProtocol::RequestExtTickChartData(const CodeRecord* code, int date, std::uint32_t start, int count)
{
    if (!code)
        return 0;
    return Send(1,
        wire::ExtHistoryDetailRequest {
            wire::ExtTickChart, static_cast<std::uint32_t>(date), ExtInstrumentOf(code), start, static_cast<std::uint16_t>(count) });
}

int CQuoteProtocol::RequestExtMinuteData(
    const CodeRecord* code, int* minuteCount, ZstMinuteRecord* minutes, const SessionTable* table, int cacheStamp)
{
    if (!code)
        return 0;
    std::vector<ZstMinuteRecord> day(DayMinutes);
    if (ReadCachedMinutes(code, day, cacheStamp, minuteCount, minutes, table))
        return 1;
    const auto type = g_secondHostVersion > NewMinutesAbove ? wire::ExtMinutesNew
        : g_secondHostVersion > ShortMinutesAbove           ? wire::ExtMinutes
                                                            : wire::ExtMinutesOld;
    return Send(1, wire::ExtInstrumentRequest { type, ExtInstrumentOf(code) });
}

int CQuoteProtocol::RequestExtHistoryMinuteData(const CodeRecord* code, int date)
{
    if (!code)
        return 0;
    return Send(1,
        wire::ExtHistoryMinutesRequest { g_secondHostVersion > ShortMinutesAbove ? wire::ExtHistoryMinutes : wire::ExtHistoryMinutesOld,
            static_cast<std::uint32_t>(date), ExtInstrumentOf(code) });
}

int CQuoteProtocol::RequestExtBars(const CodeRecord* code, int period, int periodValue, int offset, int count, std::span<DayRecord> bars)
{
    if (!code)
        return 0;
    const int most = std::clamp(count, 0, static_cast<int>(bars.size()));
    const auto hand = [&](const std::vector<DayRecord>& local) {
        std::copy(local.begin(), local.end(), bars.begin());
        return static_cast<int>(local.size());
    };
    if (!bars.empty() && !g_bDsConnected)
        return hand(g_stockTable->ReadLastRecords(code, most, period, offset, GetPeriodUnitCount(period)));
    if (!bars.empty() && period == PeriodDay && !IsInRange8To11(code->kind)) {
        auto cached = ReadCacheRecords(code, most, GetCacheBlockAt(offset));
        QuoteRecord quote {};
        DsQuoteExtraRecord extra {};
        g_stockTable->GetDsQuote(code, &quote, nullptr, &extra);
        // Before the next login a new day may have begun, as it does in the evening: the last one went on after it was kept.
        const bool isOutdated = offset == 0 && !cached.empty() && cached.back().date < extra.date;
        if (isOutdated)
            files::Delete(GetDayCacheName(code->market, text::Field(code->code)));
        else if (!cached.empty()) {
            if (cached.back().date == extra.date && IsGiven(quote.prevClose))
                RebuildLiveBar(code, cached.back(), quote, GetCodeVolume(code, quote));
            return hand(cached);
        }
    }
    return Send(1,
               wire::ExtBarsRequest { wire::ExtBars, ExtInstrumentOf(code), static_cast<std::uint16_t>(period),
                   static_cast<std::uint16_t>(periodValue), static_cast<std::uint32_t>(offset), static_cast<std::uint16_t>(count) })
        ? 0
        : -1;
}

int CQuoteProtocol::RequestExtBarsDownload(const CodeRecord* code, int from, int to, int period)
{
    if (!code)
        return 0;
    g_askedDays[1] = { from, to };
    return Send(1,
        wire::ExtBarsDownloadRequest { wire::ExtBarsDownload, ExtInstrumentOf(code), static_cast<std::uint16_t>(period),
            static_cast<std::uint32_t>(from), static_cast<std::uint32_t>(to) });
}

int CQuoteProtocol::RequestExt9217(const CodeRecord* code)
{
    return code ? Send(1, wire::ExtInstrumentRequest { wire::ExtPriceTable, ExtInstrumentOf(code) }) : 0;
}

int CQuoteProtocol::RequestExt9218(const CodeRecord* code, int a, int b)
{
    return code ? Send(1,
               wire::ExtBrokerQueuesRequest {
                   wire::ExtBrokerQueues, static_cast<std::uint8_t>(a), static_cast<std::uint8_t>(b), ExtInstrumentOf(code) })
                : 0;
}

int CQuoteProtocol::RequestExt9420(int seat)
{
    return Send(1, wire::ExtBrokersRequest { wire::ExtBrokers, 1, static_cast<std::uint16_t>(seat) });
}

int CQuoteProtocol::RequestExt9225(int market, int count)
{
    return Send(1, wire::ExtRankingRequest { wire::ExtRanking, static_cast<std::uint8_t>(market), {}, static_cast<std::uint8_t>(count) });
}

int CQuoteProtocol::RequestExt9304(std::string_view name)
{
    wire::FileInfoRequest request { wire::ExtFileInfo, {} };
    text::SetField(request.name, name);
    return Send(1, request);
}

int CQuoteProtocol::RequestExt9305(std::string_view name, std::uint32_t offset)
{
    wire::ExtFileChunkRequest request { wire::ExtFileChunk, offset, wire::FileChunk, {} };
    text::SetField(request.name, name);
    return Send(1, request);
}

int CQuoteProtocol::RequestExtRankingList(
    int kind, int value, int a, int b, std::string_view first, std::string_view second, std::string_view third)
{
    wire::ExtRankingListRequest request { wire::ExtRankingList, static_cast<std::uint8_t>(kind), value, static_cast<std::uint16_t>(a),
        static_cast<std::uint16_t>(b), {}, {}, {}, {} };
    text::SetField(request.first, first);
    text::SetField(request.second, second);
    text::SetField(request.third, third);
    return Send(1, request);
}

int CQuoteProtocol::DecodeExtTradeDetail(std::span<TickRecord> ticks)
{
    auto body = Body(1);
    body.Skip(14);
    const size_t announced = body.Read<std::uint16_t>();
    return static_cast<int>(body.ReadRecords(announced, ticks));
}

int CQuoteProtocol::DecodeExtTickChartData(std::span<TickRecord> ticks, float* previousClose, std::uint32_t* openInterest)
{
    auto body = Body(1);
    body.Skip(14);
    const auto close = body.Read<float>();
    const auto interest = body.Read<std::uint32_t>();
    if (previousClose)
        *previousClose = close;
    if (openInterest)
        *openInterest = interest;
    body.Skip(4);
    const size_t announced = body.Read<std::uint16_t>();
    return static_cast<int>(body.ReadRecords(announced, ticks));
}

int CQuoteProtocol::DecodeExtMinuteData(
    const CodeRecord* code, std::span<ZstMinuteRecord> minutes, const SessionTable* table, int count, int cacheStamp)
{
    if (!code)
        return 0;
    auto body = Body(1);
    body.Skip(10);
    const int announced = body.Read<std::uint16_t>();
    std::vector<ZstMinuteRecord> day(DayMinutes);
    const int came = ReadMinutes(body, announced, day);
    if (table)
        SetMinutes(day, *table, count);
    if (came > 0 && CanBeMinutesOf(code, day))
        WriteIntradayCache(code, 0, cacheStamp, BytesOf(day));
    return Hand(day, came, minutes);
}

int CQuoteProtocol::DecodeExtHistoryMinuteData(
    const CodeRecord* code, std::span<ZstMinuteRecord> minutes, float* previousClose, int date, const SessionTable* table, int count)
{
    if (!code)
        return 0;
    auto body = Body(1);
    body.Skip(14);
    const auto close = body.Read<float>();
    if (previousClose)
        *previousClose = close;
    const int announced = body.Read<std::uint16_t>();
    std::vector<ZstMinuteRecord> day(DayMinutes);
    const int came = ReadMinutes(body, announced, day);
    if (table) {
        SetMinutes(day, *table, count);
        FillGaps(std::span(day).first(static_cast<size_t>(came)), close, code->kind == FuturesClass);
    }
    std::int32_t stamp;
    std::memcpy(&stamp, &close, sizeof stamp);
    if (came > 0 && CanBeMinutesOf(code, day, close))
        WriteIntradayCache(code, date, stamp, BytesOf(day));
    return Hand(day, came, minutes);
}

int CQuoteProtocol::DecodeExtBars(const CodeRecord* code, std::span<DayRecord> bars, int period, int offset)
{
    auto body = Body(1);
    body.Skip(18);
    const int announced = std::max<int>(body.Read<std::int16_t>(), 0);
    const size_t count = body.ReadRecords(static_cast<size_t>(announced), bars);
    RepairBars(bars.first(count));
    if (HasOpenInterest(code) && IsLongPeriod(period))
        CountLots(bars.first(count));
    if (count > 0 && code && period == PeriodDay && offset >= 0)
        WriteCacheRecords(code, bars.first(count), GetCacheBlockAt(offset));
    if (period == PeriodDay || IsLongPeriod(period))
        EmptyImpossibleDays(bars.first(count));
    return static_cast<int>(count);
}

int CQuoteProtocol::DecodeExtBarsDownload(const CodeRecord* code)
{
    auto body = Body(1);
    const auto item = body.Read<wire::ExtInstrument>();
    if (!IsReplyFor(item, code))
        return 0;
    const int period = body.Read<std::uint16_t>();
    const size_t count = body.ClipCount(body.Read<std::uint16_t>(), sizeof(DayRecord));
    if (period != PeriodDay || count == 0)
        return 1;
    std::vector<StoredDayRecord> rows(count); // as they lie in the file
    body.ReadRecords(count, std::span(rows));
    std::erase_if(rows, [](const StoredDayRecord& row) { return !g_askedDays[1].Hold(row.date); });
    // The running day would stand there as a finished one. Until it is over its quote makes up for it.
    const DsTimeRecord* hours = g_stockTable->GetDsTimeRecord(code->timeSlot);
    if (hours && !rows.empty() && !IsDsDayFinal(*hours, rows.back().date))
        rows.pop_back();
    return WriteDayFile(code, std::span<const StoredDayRecord>(rows));
}

int CQuoteProtocol::DecodeExt9217(std::span<PriceVolumeRow> rows)
{
    auto body = Body(1);
    body.Skip(10);
    const size_t announced = body.Read<std::uint16_t>();
    return static_cast<int>(body.ReadRecords(announced, rows));
}

int CQuoteProtocol::DecodeExt9218(std::span<BrokerEntry> first, std::span<BrokerEntry> second, int* firstCount, int* secondCount)
{
    auto body = Body(1);
    body.Skip(11);
    const size_t announcedFirst = body.Read<std::uint8_t>();
    const size_t announcedSecond = body.Read<std::uint8_t>();
    const int firsts = static_cast<int>(body.ReadRecords(announcedFirst, first));
    const int seconds = static_cast<int>(body.ReadRecords(announcedSecond, second));
    for (auto entries : { first.first(static_cast<size_t>(firsts)), second.first(static_cast<size_t>(seconds)) })
        for (auto& entry : entries)
            entry.text[sizeof entry.text - 1] = 0;
    if (firstCount)
        *firstCount = firsts;
    if (secondCount)
        *secondCount = seconds;
    return firsts + seconds;
}

int CQuoteProtocol::DecodeExt9420(std::span<BrokerQueueRecord> records)
{
    auto body = Body(1);
    const int announced = std::max<int>(body.Read<std::int16_t>(), 0);
    body.Skip(2);
    return static_cast<int>(body.ReadRecords(static_cast<size_t>(announced), records));
}

int CQuoteProtocol::DecodeExt9225(std::span<RankingGroup, 9> groups) { return DecodeRankingGroups(1, groups, false); }
int CQuoteProtocol::DecodeExt9304(int* flag, std::string* digest) { return DecodeDigest(1, flag, digest); }

int CQuoteProtocol::DecodeExt9305(std::string* data)
{
    auto body = Body(1);
    body.Skip(4); // the offset
    const size_t announced = body.Read<std::uint16_t>();
    const auto chunk = body.Rest().substr(0, std::min(announced, wire::FileChunk));
    data->append(chunk);
    return static_cast<int>(chunk.size());
}

int CQuoteProtocol::DecodeExtRankingList(std::span<TitleRecord> records, int* value)
{
    auto body = Body(1);
    *value = body.Read<std::int32_t>();
    body.Skip(4);
    const int announced = std::max<int>(body.Read<std::int16_t>(), 0);
    return static_cast<int>(body.ReadRecords(static_cast<size_t>(announced), records));
}
