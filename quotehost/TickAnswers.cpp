// Trades, books and orders of one instrument, one by one.

#include "data/records/ExchangeTradedFunds.h"
#include "quotehost/DayView.h"
#include "quotehost/QuoteEntries.h"

namespace
{

constexpr size_t LargestTick = 30;

// Funds whose trades come with their net value instead of the number of deals.
bool HasNetValue(const Instrument& it)
{
    const auto isIt = [&](const EtfEntry& etf) { return it.market == etf.market && it.code == etf.code; };
    return it.kind == InstrumentKind::Fund
        && (it.code.starts_with("1599") || it.code.starts_with("16") || std::ranges::any_of(KnownEtfs, isIt));
}

// In trade details shares count singly, and indexes by their amount.
std::int64_t TickVolume(const DayView& view, const Trade& trade)
{
    const auto& it = view.Of();
    if (!it.IsIndex())
        return std::int64_t(trade.volume) * (it.CountsShares() ? it.lotSize : 1);
    return std::llround(trade.amount / 100);
}

void PutTicks(HostRequest& request, const DayView& view, size_t start, size_t count)
{
    const auto trades = view.day->TradesAt(view.second);
    const auto shown = Newest(trades, start, std::min(count, (wire::MaxReplyBody - 6) / LargestTick));
    const auto& it = view.Of();
    std::int64_t before = 0;
    for (const auto& trade : shown) {
        request.reply.Put(static_cast<std::uint16_t>(trade.second / 60));
        request.reply.PutPacked(trade.price - before);
        request.reply.PutPacked(TickVolume(view, trade));
        request.reply.PutPacked(HasNetValue(it) ? Thousandths(static_cast<double>(trade.price) / it.divisor * 1.001)
                : it.IsIndex()                  ? 0
                                                : trade.deals);
        request.reply.Put(static_cast<std::uint16_t>(trade.side));
        before = trade.price;
    }
    request.SetCount(shown.size());
}

void AnswerTrades(HostRequest& request)
{
    const auto asked = request.Read<wire::DetailRequest>();
    request.reply.Put<std::uint16_t>(0);
    if (const auto view = TodayOf(request, asked.instrument))
        PutTicks(request, view, asked.start, asked.count);
}

void AnswerPastTrades(HostRequest& request)
{
    const auto asked = request.Read<wire::HistoryDetailRequest>();
    const auto view = PastDayOf(request, asked.instrument, asked.date);
    request.reply.Put<std::uint16_t>(0);
    request.reply.Put(view ? view.Reference() : 0.0f);
    if (view)
        PutTicks(request, view, asked.start, asked.count);
}

void PutBooks(HostRequest& request, const DayView& view, size_t start, size_t count)
{
    constexpr size_t LargestBook = 130;
    const auto trades = view.day->TradesAt(view.second);
    const auto shown = Newest(trades, start, std::min(count, (wire::MaxReplyBody - 6) / LargestBook));
    std::int64_t before = 0;
    for (const auto& trade : shown) {
        const auto book = view.day->BookAt(trade.second, view.day->At(trade.second));
        request.reply.Put(static_cast<std::uint16_t>(trade.second / 60));
        request.reply.PutPacked(trade.price - before);
        request.reply.PutPacked(trade.volume);
        for (int level = 0; level < 5; ++level) {
            request.reply.PutPacked(book.bid[level] - trade.price);
            request.reply.PutPacked(book.bidVolume[level]);
            request.reply.PutPacked(book.ask[level] - trade.price);
            request.reply.PutPacked(book.askVolume[level]);
        }
        request.reply.Put(trade.side);
        before = trade.price;
    }
    request.SetCount(shown.size());
}

void AnswerBooks(HostRequest& request)
{
    const auto asked = request.Read<wire::DetailRequest>();
    request.reply.Put<std::uint16_t>(0);
    if (const auto view = TodayOf(request, asked.instrument); view && !view.Of().IsIndex())
        PutBooks(request, view, asked.start, asked.count);
}

void AnswerPastBooks(HostRequest& request)
{
    const auto asked = request.Read<wire::HistoryDetailRequest>();
    const auto view = PastDayOf(request, asked.instrument, asked.date);
    request.reply.Put<std::uint16_t>(0);
    request.reply.Put(view ? view.Reference() : 0.0f);
    if (view && !view.Of().IsIndex())
        PutBooks(request, view, asked.start, asked.count);
}

// What the exchange publishes: a trade of the list above was made of several deals, and each of these of two orders.
struct Deal
{
    int second;
    int price;
    std::uint32_t volume;
    std::uint8_t side;
};
std::vector<Deal> DealsOf(const DayView& view)
{
    constexpr std::uint32_t MostPieces = 4;
    std::vector<Deal> deals;
    for (const auto& trade : view.day->TradesAt(view.second)) {
        const auto pieces = std::clamp<std::uint32_t>(trade.deals, 1, std::min(MostPieces, trade.volume));
        for (std::uint32_t i = 0; i < pieces; ++i)
            deals.push_back({ trade.second, trade.price, trade.volume / pieces + (i < trade.volume % pieces), trade.side });
    }
    return deals;
}

struct Order
{
    int second;
    int price;
    std::uint32_t volume;
    char side;
};
std::vector<Order> OrdersOf(const DayView& view)
{
    std::vector<Order> orders;
    CChance chance(CChance::Mix(view.Of().seed, static_cast<std::uint64_t>(view.day->Bar().day) + 1366));
    for (const auto& deal : DealsOf(view)) {
        // The passive side was there a little earlier; some orders were larger than what they got.
        const int earlier = deal.second;
        const auto larger = deal.volume
            + (chance.Hits(0.3) ? static_cast<std::uint32_t>(chance.Below(static_cast<int>(std::min<std::uint32_t>(deal.volume, 5000)) + 5))
                                : 0);
        orders.push_back({ earlier, deal.price, larger, deal.side == 0 ? 'S' : 'B' });
        orders.push_back({ deal.second, deal.price + (deal.side == 0 ? chance.Below(3) : -std::min(chance.Below(3), deal.price - 1)),
            deal.volume, deal.side == 0 ? 'B' : 'S' });
    }
    return orders;
}

constexpr int FirstSecond = SecondOf(6, 0); // from which these records count

template <typename Entry, typename Put>
void PutPage(HostRequest& request, const std::vector<Entry>& all, const wire::TickPageRequest& asked, bool fromNewest, Put put)
{
    constexpr size_t LargestEntry = 18;
    const size_t room = std::min<size_t>(asked.count, (wire::MaxReplyBody - 6) / LargestEntry);
    const size_t first = std::min<size_t>(asked.start, all.size());
    const auto shown =
        fromNewest ? Newest(all, asked.start, room) : std::span<const Entry>(all).subspan(first, std::min(room, all.size() - first));
    std::int64_t before = 0;
    for (const auto& entry : shown) {
        request.reply.Put(static_cast<std::uint16_t>(entry.second - FirstSecond));
        request.reply.PutPacked(entry.price - before);
        request.reply.PutPacked(entry.volume);
        put(entry);
        before = entry.price;
    }
    request.SetCount(shown.size());
    request.reply.Set(2, static_cast<std::uint32_t>(shown.data() + shown.size() - all.data()));
}

// Prices of these records are in ten-thousandths.
template <typename Entry>
std::vector<Entry> InTenThousandths(const Instrument& it, std::vector<Entry> entries)
{
    for (auto& entry : entries)
        entry.price = static_cast<int>(std::int64_t(entry.price) * 10000 / it.divisor);
    return entries;
}

void AnswerDealPage(HostRequest& request)
{
    const auto asked = request.Read<wire::TickPageRequest>();
    request.reply.PutZeros(6);
    const auto view = TodayOf(request, asked.instrument);
    if (!view || view.Of().IsIndex())
        return;
    PutPage(request, InTenThousandths(view.Of(), DealsOf(view)), asked, request.type == wire::TypeTradesBack, [&](const Deal& deal) {
        request.reply.Put<std::uint8_t>(0);
        request.reply.Put(deal.side);
    });
}

void AnswerOrderPage(HostRequest& request)
{
    const auto asked = request.Read<wire::TickPageRequest>();
    request.reply.PutZeros(6);
    const auto view = TodayOf(request, asked.instrument);
    if (!view || view.Of().IsIndex())
        return;
    PutPage(request, InTenThousandths(view.Of(), OrdersOf(view)), asked, request.type == wire::TypeOrdersBack, [&](const Order& order) {
        request.reply.Put<std::uint8_t>(0);
        request.reply.Put('0');
        request.reply.Put(order.side);
    });
}

void AnswerCount(HostRequest& request)
{
    const auto asked = request.Read<wire::TickCountRequest>();
    request.reply.Put(asked.instrument);
    const auto view = TodayOf(request, asked.instrument);
    const size_t count = !view || view.Of().IsIndex() ? 0
        : request.type == wire::TypeTradeCount        ? DealsOf(view).size()
                                                      : OrdersOf(view).size();
    request.reply.Put(static_cast<std::uint32_t>(count));
}

constexpr Answer answers[] = {
    { wire::TypeTradeDetail, AnswerTrades },
    { wire::TypeTradeDetailOld, AnswerTrades },
    { wire::TypeHistoryTrades, AnswerPastTrades },
    { wire::TypeFundHistoryTrades, AnswerPastTrades },
    { wire::TypeBidAskDetail, AnswerBooks },
    { wire::TypeHistoryBidAsk, AnswerPastBooks },
    { wire::TypeTradesBack, AnswerDealPage },
    { wire::TypeTradesOn, AnswerDealPage },
    { wire::TypeOrdersBack, AnswerOrderPage },
    { wire::TypeOrdersOn, AnswerOrderPage },
    { wire::TypeTradeCount, AnswerCount },
    { wire::TypeOrderCount, AnswerCount },
};

} // namespace

std::span<const Answer> TickAnswers() { return answers; }
