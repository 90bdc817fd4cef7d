// One instrument's day on the main host: minutes, side series, trade details, ticks.

#include "data/quote/ProtocolLists.h"
#include "data/store/table/HostClock.h"
#include "data/store/table/Instruments.h"
#include "data/store/history/IntradayCache.h"
#include "data/store/LinkRules.h"
#include "data/store/LinkState.h"
#include "data/store/table/ListedFunds.h"
#include "modules/api/IsGiven.h"
#include "platform/base/Text.h"

#include <bit>
#include <utility>

namespace
{

constexpr int MorningOpen = 570;
constexpr int AfternoonOpen = 780;
constexpr int MorningMinutes = 120;
static_assert(wire::MinutesPerDay * sizeof(ZstMinuteRecord) == IntradayTodayBlockSize);

std::span<char> BytesOf(std::span<ZstMinuteRecord> minutes) { return { reinterpret_cast<char*>(minutes.data()), minutes.size_bytes() }; }

// Charts want the start of each minute, whatever the host counted.
void WriteTimeAxis(std::span<ZstMinuteRecord> minutes)
{
    for (size_t i = 0; i < minutes.size(); ++i) {
        const int at = static_cast<int>(i);
        minutes[i].minute = static_cast<std::int16_t>(at < MorningMinutes ? MorningOpen + at : AfternoonOpen + at - MorningMinutes);
    }
}

MinuteForm FormOf(const CodeRecord* code)
{
    if (IsCheapListedFund(code))
        return MinuteForm::WithIopv;
    return g_HostOptions.altMinuteCodes ? MinuteForm::WithForces : MinuteForm::Plain;
}

std::span<ZstMinuteRecord> OneDay(std::span<ZstMinuteRecord> minutes)
{
    return minutes.first(std::min<size_t>(minutes.size(), wire::MinutesPerDay));
}

// A count of a reply; negative ones are nothing.
int ReadCount(CByteReader& body) { return std::max<int>(body.Read<std::int16_t>(), 0); }

// Numbers that were spoilt on the way mostly end before or behind the end of the body.
bool IsReadWhole(const CByteReader& body) { return body.Ok() && body.Left() == 0; }

template <typename Record>
void Clear(std::span<Record> records)
{
    std::fill(records.begin(), records.end(), Record {});
}

} // namespace

bool CanBeMinutesOf(const CodeRecord* code, std::span<const ZstMinuteRecord> minutes, std::optional<float> previousClose)
{
    constexpr float margin = 1.1f; // the quote may be a little older than the minutes
    constexpr float largestMove = 3;
    QuoteRecord quote {};
    if (!previousClose)
        g_stockTable->GetQuote(code, &quote);
    const float low = previousClose ? *previousClose / largestMove : quote.low / margin;
    const float high = previousClose ? *previousClose * largestMove : quote.high * margin;
    return !IsGiven(high) || std::ranges::all_of(minutes, [low, high](const ZstMinuteRecord& minute) {
        return !IsGiven(minute.price) || (minute.price >= low && minute.price <= high);
    });
}

int CQuoteProtocol::RequestAux(std::uint16_t type, const CodeRecord* code)
{
    return code ? Send(0, wire::InstrumentRequest { type, InstrumentOf(code) }) : 0;
}

bool ReadCachedMinutes(const CodeRecord* code, std::span<ZstMinuteRecord> day, int stamp, int* minuteCount, ZstMinuteRecord* minutes,
    const SessionTable* table)
{
    if (!minuteCount)
        return false;
    const int count = std::exchange(*minuteCount, -1);
    if (!minutes || !table || count < 1 || count > static_cast<int>(day.size())) // a longer session than the cache keeps
        return false;
    if (!ReadIntradayCache(code, 0, &stamp, BytesOf(day)) || day[0].minute < 1)
        return false;
    // The last wanted minute must be there with a price, counted from where the cached day begins.
    const int bar = count + day[0].minute - BarIndexToMinute(0, 1, *table) - 1;
    const auto& newest = day[static_cast<size_t>(count - 1)];
    if (bar < 0 || newest.minute != BarIndexToMinute(bar, 1, *table) || !IsGiven(newest.price))
        return false;
    std::copy_n(day.begin(), count, minutes);
    *minuteCount = count;
    return true;
}

int CQuoteProtocol::RequestMinuteData(const CodeRecord* code, int* minuteCount, ZstMinuteRecord* minutes, const SessionTable* table)
{
    if (!code)
        return 0;
    std::array<ZstMinuteRecord, wire::MinutesPerDay> day {};
    if (ReadCachedMinutes(code, day, 0, minuteCount, minutes, table))
        return 1;
    constexpr wire::MainType types[] = { wire::TypeMinutes, wire::TypeMinutesAlt, wire::TypeFundMinutes };
    return Send(0, wire::MinutesRequest { types[static_cast<int>(FormOf(code))], InstrumentOf(code), {} });
}

int CQuoteProtocol::RequestHistoryMinuteData(const CodeRecord* code, int date)
{
    constexpr wire::MainType types[] = { wire::TypeHistoryMinutes, wire::TypeHistoryMinutesAlt, wire::TypeFundHistoryMinutes };
    if (!code)
        return 0;
    return Send(0, wire::HistoryMinutesRequest { types[static_cast<int>(FormOf(code))], static_cast<std::uint32_t>(date), ItemOf(code) });
}

int CQuoteProtocol::RequestIntradayAux1385(const CodeRecord* code, int first, int count)
{
    if (!code)
        return 0;
    return Send(0,
        wire::AuctionRequest {
            wire::TypeAuction, InstrumentOf(code), static_cast<std::uint32_t>(first), static_cast<std::uint32_t>(count) });
}

int CQuoteProtocol::RequestCode4024(const CodeRecord* code, int date)
{
    return code
        ? Send(0, wire::HistoryPriceTableRequest { wire::TypeHistoryPriceTable, static_cast<std::uint32_t>(date), InstrumentOf(code) })
        : 0;
}

int CQuoteProtocol::RequestTradeDetail(const CodeRecord* code, int start, int count, int otherKind)
{
    if (!code)
        return 0;
    return Send(0,
        wire::DetailRequest { otherKind ? wire::TypeTradeDetail : wire::TypeTradeDetailOld, InstrumentOf(code),
            static_cast<std::uint16_t>(start), static_cast<std::uint16_t>(count) });
}

int CQuoteProtocol::RequestHistoryTradeDetail(const CodeRecord* code, int date, int start, int count)
{
    if (!code)
        return 0;
    return Send(0,
        wire::HistoryDetailRequest { IsCheapListedFund(code) ? wire::TypeFundHistoryTrades : wire::TypeHistoryTrades,
            static_cast<std::uint32_t>(date), InstrumentOf(code), static_cast<std::uint16_t>(start), static_cast<std::uint16_t>(count) });
}

int CQuoteProtocol::RequestBidAskDetail(const CodeRecord* code, int start, int count)
{
    if (!code)
        return 0;
    return Send(0,
        wire::DetailRequest {
            wire::TypeBidAskDetail, InstrumentOf(code), static_cast<std::uint16_t>(start), static_cast<std::uint16_t>(count) });
}

int CQuoteProtocol::RequestHistoryBidAskDetail(const CodeRecord* code, int date, int start, int count)
{
    if (!code)
        return 0;
    return Send(0,
        wire::HistoryDetailRequest { wire::TypeHistoryBidAsk, static_cast<std::uint32_t>(date), InstrumentOf(code),
            static_cast<std::uint16_t>(start), static_cast<std::uint16_t>(count) });
}

int CQuoteProtocol::RequestCode1360(const CodeRecord* code, std::uint32_t value)
{
    if (!code || !IsHqLinkUsable())
        return 0;
    return Send(0,
        wire::TickCountRequest { wire::TypeTradeCount, InstrumentOf(code), value, static_cast<std::uint8_t>(code->market == Shenzhen), 0 });
}

int CQuoteProtocol::RequestCode1365(const CodeRecord* code, std::uint32_t value)
{
    if (!code || !IsHqLinkUsable())
        return 0;
    return Send(0, wire::TickCountRequest { wire::TypeOrderCount, InstrumentOf(code), value, m_s5, 0 });
}

int CQuoteProtocol::RequestTickTrades(const CodeRecord* code, std::uint32_t start, int count, bool fromNewest)
{
    if (!code || !IsHqLinkUsable())
        return 0;
    return Send(0,
        wire::TickPageRequest {
            fromNewest ? wire::TypeTradesBack : wire::TypeTradesOn, InstrumentOf(code), start, static_cast<std::uint16_t>(count) });
}

int CQuoteProtocol::RequestTickOrders(const CodeRecord* code, std::uint32_t start, int count, bool fromNewest)
{
    if (!code || !IsHqLinkUsable())
        return 0;
    return Send(0,
        wire::TickPageRequest {
            fromNewest ? wire::TypeOrdersBack : wire::TypeOrdersOn, InstrumentOf(code), start, static_cast<std::uint16_t>(count) });
}

int CQuoteProtocol::DecodeMinuteData(const CodeRecord* code, std::span<ZstMinuteRecord> minutes)
{
    if (!code)
        return 0;
    auto body = Body(0);
    const int announced = ReadCount(body);
    body.Skip(2);
    std::array<ZstMinuteRecord, wire::MinutesPerDay> day {};
    const int count = UnpackMinuteRecords(body, ScaleOf(code), FormOf(code), announced, day);
    WriteTimeAxis(std::span(day).first(static_cast<size_t>(count)));
    if (count > 0) {
        if (IsReadWhole(body) && CanBeMinutesOf(code, day))
            WriteIntradayCache(code, 0, 0, BytesOf(day));
        if (const ZstMinuteRecord& newest = day[static_cast<size_t>(count - 1)]; newest.volume > 0)
            FollowHostMinute(newest.minute);
    }
    const auto out = OneDay(minutes);
    const auto kept = std::min<size_t>(static_cast<size_t>(count), out.size());
    std::copy_n(day.begin(), kept, out.begin());
    return static_cast<int>(kept);
}

int CQuoteProtocol::DecodeHistoryMinuteData(const CodeRecord* code, std::span<ZstMinuteRecord> minutes, float* previousClose, int date)
{
    if (!code)
        return 0;
    auto body = Body(0);
    const int announced = ReadCount(body);
    const auto close = body.Read<std::int32_t>(); // the bytes of a float; the cache keeps them as the day's stamp
    if (previousClose)
        std::memcpy(previousClose, &close, sizeof close);
    std::vector<ZstMinuteRecord> day(IntradayBlockSize / sizeof(ZstMinuteRecord));
    const int count = UnpackMinuteRecords(body, ScaleOf(code), FormOf(code), announced, OneDay(day));
    WriteTimeAxis(std::span(day).first(static_cast<size_t>(count)));
    if (count > 0 && IsReadWhole(body) && CanBeMinutesOf(code, day, std::bit_cast<float>(close)))
        WriteIntradayCache(code, date, close, BytesOf(day));
    const auto out = OneDay(minutes);
    const auto kept = std::min<size_t>(static_cast<size_t>(count), out.size());
    std::copy_n(day.begin(), kept, out.begin());
    return static_cast<int>(kept);
}

int CQuoteProtocol::DecodeIntradayAux1306(const CodeRecord*, std::span<PriceVolumeRow> rows)
{
    auto body = Body(0);
    const int count = ReadCount(body);
    for (int i = 0; i < 3; ++i)
        wire::ReadPacked(body);
    return UnpackAux1306(body, count, rows);
}

int CQuoteProtocol::DecodeCode4024(const CodeRecord*, std::span<PriceVolumeRow> rows, float* previousClose)
{
    auto body = Body(0);
    const int count = ReadCount(body);
    const auto close = body.Read<float>();
    if (previousClose)
        *previousClose = close;
    return UnpackAux1306(body, count, rows);
}

int CQuoteProtocol::DecodeIntradayAux1307(std::span<ZstMinuteRecord> minutes)
{
    auto body = Body(0);
    const int count = ReadCount(body);
    return UnpackAux1307(body, count, minutes);
}

int CQuoteProtocol::DecodeIntradayAux1308(const CodeRecord* code, std::span<float> values)
{
    auto body = Body(0);
    const int count = ReadCount(body);
    return code ? UnpackAux1308(body, count, values) : 0;
}

int CQuoteProtocol::DecodeIntradayAux1322(CodeRecord* code)
{
    auto body = Body(0);
    return code && UnpackAux1322(body, code->pivot);
}

int CQuoteProtocol::DecodeIntradayAux1385(std::span<ZstAuctionRecord> records)
{
    auto body = Body(0);
    const int count = ReadCount(body);
    return static_cast<int>(body.ReadRecords(static_cast<size_t>(count), records));
}

int CQuoteProtocol::DecodeIntradayAux1380(std::span<ZstFlowRecord> records)
{
    auto body = Body(0);
    const int count = ReadCount(body);
    return UnpackAux1380(body, count, records);
}

int CQuoteProtocol::DecodeIntradayAux1381(std::span<ZstFlowRecord> records)
{
    auto body = Body(0);
    const int count = ReadCount(body);
    return UnpackAux1381(body, count, records);
}

int CQuoteProtocol::DecodeIntradayAux1391(std::span<FlowStatRecord> records)
{
    auto body = Body(0);
    const int count = ReadCount(body);
    return UnpackFlowGroup(body, 2, count, records);
}

int CQuoteProtocol::DecodeIntradayAux1392(std::span<FlowStatRecord> records)
{
    constexpr float leastFactor = 0.0001f; // in a minute that has some flow
    auto body = Body(0);
    const int announced = ReadCount(body);
    const int count = UnpackFlowGroup(body, 1, announced, records);
    for (size_t i = 1; i < static_cast<size_t>(count); ++i)
        if (records[i].factors[1] < leastFactor)
            records[i] = records[i - 1];
    return count;
}

int CQuoteProtocol::DecodeIntradayAux1393(std::span<FlowStatRecord> records)
{
    auto body = Body(0);
    const int count = ReadCount(body);
    return UnpackFlowGroup(body, 0, count, records);
}

int CQuoteProtocol::DecodeIntradayAux1394(FlowStatRecord* record)
{
    *record = Body(0).Read<FlowStatRecord>();
    return 1;
}

int CQuoteProtocol::DecodeTradeDetail(const CodeRecord* code, std::span<TickRecord> ticks)
{
    Clear(ticks);
    auto body = Body(0);
    const int announced = ReadCount(body);
    const int count = code ? UnpackTradeTicks(body, ScaleOf(code), announced, ticks) : 0;
    if (count > 0)
        FollowHostMinute(ticks[static_cast<size_t>(count - 1)].minute);
    return count;
}

int CQuoteProtocol::DecodeHistoryTradeDetail(const CodeRecord* code, std::span<TickRecord> ticks, float* previousClose)
{
    Clear(ticks);
    auto body = Body(0);
    const int count = ReadCount(body);
    const auto close = body.Read<float>();
    if (previousClose)
        *previousClose = close;
    return code ? UnpackTradeTicks(body, ScaleOf(code), count, ticks) : 0;
}

int CQuoteProtocol::DecodeBidAskDetail(const CodeRecord* code, std::span<BidAskDetailRecord> records)
{
    Clear(records);
    auto body = Body(0);
    const int count = ReadCount(body);
    return code ? UnpackBidAskDetail(body, ScaleOf(code), count, records) : 0;
}

int CQuoteProtocol::DecodeHistoryBidAskDetail(const CodeRecord* code, std::span<BidAskDetailRecord> records, float* previousClose)
{
    Clear(records);
    auto body = Body(0);
    const int count = ReadCount(body);
    const auto close = body.Read<float>();
    if (previousClose)
        *previousClose = close;
    return code ? UnpackBidAskDetail(body, ScaleOf(code), count, records) : 0;
}

int CQuoteProtocol::DecodeTickTradeState(const CodeRecord* code, std::uint32_t* total)
{
    auto body = Body(0);
    const auto instrument = body.Read<wire::Instrument>();
    const auto value = body.Read<std::uint32_t>();
    if (!code || !body.Ok() || instrument.market != code->market || std::memcmp(instrument.code, code->code, sizeof instrument.code) != 0)
        return 0;
    *total = value;
    return 1;
}

int CQuoteProtocol::DecodeTickTrades(const CodeRecord* code, std::span<TickTradeRecord> trades, std::uint32_t* nextStart)
{
    g_replies[0].Unscramble(wire::S3);
    Clear(trades);
    auto body = Body(0);
    const int count = ReadCount(body);
    *nextStart = body.Read<std::uint32_t>();
    return code ? UnpackTickTrades(body, count, trades) : 0;
}

int CQuoteProtocol::DecodeTickOrders(const CodeRecord* code, std::span<TickOrderRecord> orders, std::uint32_t* nextStart)
{
    g_replies[0].Unscramble(m_s4);
    Clear(orders);
    auto body = Body(0);
    const int count = ReadCount(body);
    *nextStart = body.Read<std::uint32_t>();
    return code ? UnpackTickOrders(body, count, orders) : 0;
}
