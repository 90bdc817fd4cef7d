// Bars of charts, downloads of history, and order-flow statistics of past days.

#include "quotehost/Bars.h"
#include "data/records/MinuteDate.h"
#include "modules/wire/ReplyLimits.h"
#include "quotehost/Delisted.h"
#include "quotehost/Flows.h"
#include "quotehost/HostRequest.h"
#include "quotehost/MarketFiles.h"
#include "quotehost/QuoteEntries.h"

namespace
{

// Each bar's close is the base of the next one's open.
wire::CWireWriter PackBars(std::span<const DayRecord> bars)
{
    wire::CWireWriter packed;
    // With a base of 0 the first open is sent whole. Bars of 9.90 to 10.00 and then from 10.05
    // give 9900 and 100, then 50 for the second open. High and low are relative to the open of
    // their own bar.
    std::int64_t base = 0;
    for (const auto& bar : bars) {
        const auto open = Thousandths(bar.open), close = Thousandths(bar.close);
        packed.Put(static_cast<std::int32_t>(bar.date));
        packed.PutPacked(open - base);
        packed.PutPacked(close - open);
        packed.PutPacked(Thousandths(bar.high) - open);
        packed.PutPacked(Thousandths(bar.low) - open);
        packed.PutPacked(bar.volume);
        packed.Put(static_cast<float>(bar.amount));
        packed.Put(static_cast<std::uint32_t>(bar.tailWord));
        base = close;
    }
    return packed;
}

// A short page tells the terminal that there are no older bars: only one that really doesn't fit loses its oldest.
void PutBars(HostRequest& request, std::span<const DayRecord> bars)
{
    // Packed numbers differ in length, so the size is known only after packing. Each round drops
    // the 50 oldest, at the front: 800, 750 and so on. All is packed again because the new first
    // bar needs its open in full. The smaller of both sizes keeps subspan within the bars when
    // fewer than 50 are left.
    constexpr size_t step = 50;
    wire::CWireWriter packed = PackBars(bars);
    while (!request.HasRoomFor(sizeof(std::uint16_t) + packed.Size())) {
        bars = bars.subspan(std::min(bars.size(), step));
        packed = PackBars(bars);
    }
    request.reply.Put(static_cast<std::uint16_t>(bars.size()));
    request.reply.PutBytes(packed.Bytes());
}

constexpr int MostBars = 800;
// Five minutes each, so 240 minutes of trading.
constexpr int MinuteBarsPerDay = 48;

// For an unknown instrument nothing is added to the reply, not even a count of 0.
void AnswerBars(HostRequest& request)
{
    const auto asked = request.Read<wire::BarsRequest>();
    if (const auto* day = request.Find(asked.instrument))
        PutBars(request, BarsOf(request.board, *day, asked.period, asked.periodValue, asked.offset, std::min<int>(asked.count, MostBars)));
}

// An instrument that is still here is answered all the same.
void AnswerDelistedBars(HostRequest& request)
{
    const auto asked = request.Read<wire::DelistedBarsRequest>();
    const int count = std::min<int>(asked.count, MostBars);
    if (const auto* day = request.Find(asked.instrument))
        return PutBars(request, BarsOf(request.board, *day, PeriodDay, 1, asked.offset, count));

    const auto bars = DelistedBarsOf(request.board.Day(), asked.instrument.market, text::Field(asked.instrument.code));
    // The offset counts back from the newest bar. Of 500 bars, an offset of 100 and a count of 300
    // leave the first 400 and take the last 300 of those: bars 100 to 399. An offset beyond the
    // oldest bar gives an empty page.
    const auto end = std::max<std::ptrdiff_t>(std::ssize(bars) - asked.offset, 0);
    PutBars(request, std::span(bars).first(static_cast<size_t>(end)).last(static_cast<size_t>(std::min<std::ptrdiff_t>(end, count))));
}

// The 5-minute bars of these days, without those that are still to come.
std::string MinutesSoFar(const CQuoteBoard& board, const CInstrumentDay& today, std::span<const DayBar> days)
{
    // Used as a number below: if the last day is the board's own, it is left out of the file's
    // part and its bars come from the board instead.
    const bool reachesToday = !days.empty() && days.back().day == board.Day().Day();
    std::string bytes = CMarketFiles::MinuteFile(board.Day().Market(), today.Of(), days.first(days.size() - reachesToday));
    if (!reachesToday)
        return bytes;
    // The newest 48 bars may reach back into the day before, so the date decides which belong to
    // today.
    for (const DayRecord& bar : BarsOf(board, today, Period5Minutes, 1, 0, MinuteBarsPerDay))
        if (bar.dateWord == MakeMinuteDate(board.Day().Date()))
            bytes.append(reinterpret_cast<const char*>(&bar), sizeof bar);
    return bytes;
}

// As the client's own files hold them. What doesn't fit is left to the next request, which begins behind the last date.
void AnswerBarsDownload(HostRequest& request)
{
    const auto asked = request.Read<wire::BarsDownloadRequest>();
    auto& reply = request.reply;
    reply.Put(asked.period);
    // Holds the place of the byte count, which is set at offset 2 at the end. It stays 0 for an
    // unknown instrument.
    reply.Put<std::uint32_t>(0);
    const auto* day = request.Find(asked.instrument);
    if (!day)
        return;
    const auto& market = request.board.Day().Market();
    const auto room = (wire::MaxReplyBody - reply.Size()) / sizeof(DayRecord);
    auto bars = DaysBetween(request.board, *day, static_cast<int>(asked.from), static_cast<int>(asked.to));
    // Room is counted in records, and a day of 5-minute bars takes 48 of them: room for 1000
    // records is room for 20 such days.
    const size_t most = asked.period == PeriodDay ? room : room / MinuteBarsPerDay;
    if (bars.size() > most)
        bars.erase(bars.begin(), bars.end() - static_cast<std::ptrdiff_t>(most));
    const auto bytes = asked.period == PeriodDay ? CMarketFiles::DayFile(market, day->Of(), bars) : MinutesSoFar(request.board, *day, bars);
    reply.PutBytes(bytes);
    reply.Set(2, static_cast<std::uint32_t>(bytes.size()));
}

// The order flow of all shares of a market on one day, in pieces.
void AnswerDayStatistics(HostRequest& request)
{
    const auto asked = request.Read<wire::DayStatisticsRequest>();
    auto& reply = request.reply;
    reply.Put(asked.kind);
    // Two sizes go here later: that of the whole at offset 2, that of this piece at 6. Both stay 0
    // if there is nothing to send.
    reply.PutZeros(8);
    // The kind carries the market, as its distance from the first kind.
    const int market = asked.kind - wire::FirstDayStatistics;
    if (market != Shenzhen && market != Shanghai)
        return;
    const auto pack = request.market.DayStatistics(request.board, market, static_cast<int>(asked.date));
    if (!pack)
        return;
    // An offset at or behind the end gives an empty piece; substr would throw for one beyond it.
    const auto piece = asked.offset < pack->size()
        ? std::string_view(*pack).substr(asked.offset, std::min<size_t>(asked.count, wire::FileChunk))
        : std::string_view();
    reply.Set(2, static_cast<std::uint32_t>(pack->size()));
    reply.Set(6, static_cast<std::uint32_t>(piece.size()));
    reply.PutBytes(piece);
}

void AnswerExdayCache(HostRequest& request)
{
    const auto asked = request.Read<wire::ExdayCacheRequest>();
    const auto* day = request.board.Find(asked.market, text::Field(asked.code));
    if (!day)
        return;
    auto& reply = request.reply;
    const auto& market = request.board.Day().Market();
    const auto bars = market.HistoryOf(day->Of(), request.board.Day().Day() - 1).bars;
    // The newest ones, oldest first: with 500 bars and 400 asked for, count is 340 and the loop
    // runs from 160 to 499. The size in bytes is announced before the records, so the loop must
    // write exactly count of them.
    const size_t count = std::min<size_t>({ bars.size(), asked.count, 340 });
    reply.Put(asked.market);
    reply.PutField({ asked.code, 7 }, 17);
    reply.Put(static_cast<std::uint16_t>(count));
    reply.Put(static_cast<std::uint32_t>(count * sizeof(CahRecord)));
    for (size_t i = bars.size() - count; i < bars.size(); ++i)
        reply.Put(DayStatisticsOf(market, day->Of(), bars[i]).flow);
}

// A new kind of request needs its line here to be answered.
constexpr Answer answers[] = {
    { wire::TypeBars, AnswerBars },
    { wire::TypeDelistedBars, AnswerDelistedBars },
    { wire::TypeBarsDownload, AnswerBarsDownload },
    { wire::TypeDayStatistics, AnswerDayStatistics },
    { wire::TypeExdayCache, AnswerExdayCache },
};

} // namespace

// The table lasts as long as the program, so the span may be kept.
std::span<const Answer> BarAnswers() { return answers; }
