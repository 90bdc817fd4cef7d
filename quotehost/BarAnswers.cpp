// Bars of charts, downloads of history, and order-flow statistics of past days.

#include "quotehost/Bars.h"
#include "quotehost/Delisted.h"
#include "quotehost/Flows.h"
#include "quotehost/HostRequest.h"
#include "quotehost/MarketFiles.h"
#include "quotehost/QuoteEntries.h"

namespace
{

// Each bar's close is the base of the next one's open.
void PutBars(HostRequest& request, const std::vector<DayRecord>& bars)
{
    constexpr size_t LargestBar = 70;
    auto& reply = request.reply;
    reply.Put<std::uint16_t>(0);
    // A page that doesn't fit keeps its newest bars.
    const size_t room = (wire::MaxReplyBody - reply.Size()) / LargestBar;
    const size_t first = bars.size() > room ? bars.size() - room : 0;
    std::int64_t base = 0;
    for (size_t i = first; i < bars.size(); ++i) {
        const auto& bar = bars[i];
        const auto open = Thousandths(bar.open), close = Thousandths(bar.close);
        reply.Put(static_cast<std::int32_t>(bar.date));
        reply.PutPacked(open - base);
        reply.PutPacked(close - open);
        reply.PutPacked(Thousandths(bar.high) - open);
        reply.PutPacked(Thousandths(bar.low) - open);
        reply.PutPacked(bar.volume);
        reply.Put(static_cast<float>(bar.amount));
        reply.Put(static_cast<std::uint32_t>(bar.tailWord));
        base = close;
    }
    request.SetCount(bars.size() - first);
}

constexpr int MostBars = 800;
constexpr int MinuteBarsPerDay = 48;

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
    const auto end = std::max<std::ptrdiff_t>(std::ssize(bars) - asked.offset, 0);
    PutBars(request, { bars.begin() + std::max<std::ptrdiff_t>(end - count, 0), bars.begin() + end });
}

// The 5-minute bars of these days, without those that are still to come.
std::string MinutesSoFar(const CQuoteBoard& board, const CInstrumentDay& today, std::span<const DayBar> days)
{
    const bool reachesToday = !days.empty() && days.back().day == board.Day().Day();
    std::string bytes = CMarketFiles::MinuteFile(board.Day().Market(), today.Of(), days.first(days.size() - reachesToday));
    if (!reachesToday)
        return bytes;
    for (const DayRecord& bar : BarsOf(board, today, Period5Minutes, 1, 0, MinuteBarsPerDay))
        if (bar.dateWord == DateWord(board.Day().Date()))
            bytes.append(reinterpret_cast<const char*>(&bar), sizeof bar);
    return bytes;
}

// As the client's own files hold them. What doesn't fit is left to the next request, which begins behind the last date.
void AnswerBarsDownload(HostRequest& request)
{
    const auto asked = request.Read<wire::BarsDownloadRequest>();
    auto& reply = request.reply;
    reply.Put(asked.period);
    reply.Put<std::uint32_t>(0);
    const auto* day = request.Find(asked.instrument);
    if (!day)
        return;
    const auto& market = request.board.Day().Market();
    const auto room = (wire::MaxReplyBody - reply.Size()) / sizeof(DayRecord);
    auto bars = DaysBetween(request.board, *day, static_cast<int>(asked.from), static_cast<int>(asked.to));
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
    constexpr std::uint16_t ShenzhenPack = 10, ShanghaiPack = 11;
    const auto asked = request.Read<wire::DayStatisticsRequest>();
    auto& reply = request.reply;
    reply.Put(asked.kind);
    reply.PutZeros(8);
    if (asked.kind != ShenzhenPack && asked.kind != ShanghaiPack)
        return;
    const auto pack = request.market.DayStatistics(request.board, asked.kind - ShenzhenPack, static_cast<int>(asked.date));
    if (!pack)
        return;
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
    const size_t count = std::min<size_t>({ bars.size(), asked.count, 340 });
    reply.Put(asked.market);
    reply.PutField({ asked.code, 7 }, 17);
    reply.Put(static_cast<std::uint16_t>(count));
    reply.Put(static_cast<std::uint32_t>(count * sizeof(CahRecord)));
    for (size_t i = bars.size() - count; i < bars.size(); ++i)
        reply.Put(DayStatisticsOf(market, day->Of(), bars[i]).flow);
}

constexpr Answer answers[] = {
    { wire::TypeBars, AnswerBars },
    { wire::TypeDelistedBars, AnswerDelistedBars },
    { wire::TypeBarsDownload, AnswerBarsDownload },
    { wire::TypeDayStatistics, AnswerDayStatistics },
    { wire::TypeExdayCache, AnswerExdayCache },
};

} // namespace

std::span<const Answer> BarAnswers() { return answers; }
